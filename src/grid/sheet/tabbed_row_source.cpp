#include "grid/sheet/tabbed_row_source.hpp"

namespace grid {

SheetRowSource& TabbedRowSource::source_of(int tab)
{
    return *sources_[std::clamp(tab, 0, source_count() - 1)];
}

bool TabbedRowSource::handle_request_all(SheetRequest& request)
{
    // The window may add a tab while it answers.
    for (const std::shared_ptr<SheetRowSource>& source : std::vector{sources_})
        source->handle_request(request);
    return true;
}

std::shared_ptr<Window> TabbedRowSource::create_editor(const SheetColumn& column)
{
    return shown_source().create_editor(column);
}

void TabbedRowSource::forget_view_state()
{
    for (const std::shared_ptr<SheetRowSource>& source : sources_)
        source->forget_view_state();
}

void TabbedRowSource::activate(int tab)
{
    tab_ = tab;
    shown_source().activate(tab);
    set_current_row(-1);
}

} // namespace grid
