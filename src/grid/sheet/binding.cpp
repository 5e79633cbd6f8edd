#include "grid/sheet/sheet.hpp"

#include "core/text/numbers.hpp"
#include "core/text/tokens.hpp"
#include "grid/sheet/tabbed_row_source.hpp"
#include "grid/sheet/window_row_source.hpp"

namespace grid {

void Csheet::apply_layout(std::string_view line, int)
{
    window::HandlerRunning running{window()};
    line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
    if (line.starts_with('@'))
        order_.set_columns(line.substr(1));
    else if (line.starts_with('&'))
        order_.set_initial_text(line.substr(1));
    else if (line.starts_with(':'))
        add_tabs(line.substr(1));
    else if (!line.empty())
        add_source(line);
}

void Csheet::add_source(std::string_view line)
{
    bool joins_tabs = bars_.have_tabs() && source_;
    int row_set = joins_tabs ? source_->source_count() : 0;
    if (line.starts_with('$'))
        row_set = core::text_to_int(core::str_token(line, 0)->substr(1));
    auto source = std::make_shared<WindowRowSource>(*this, line);
    if (!joins_tabs) {
        if (!source_) // the lines of the order may have come first
            source->view_state().order = order_;
        else if (row_sets_ != std::vector{row_set}) // else the new columns would get the widths of the old
            write_settings();
        row_sets_ = {row_set};
        bind(source);
        return;
    }
    write_settings();
    auto tabs = std::dynamic_pointer_cast<TabbedRowSource>(source_);
    if (!tabs)
        tabs = std::make_shared<TabbedRowSource>(source_);
    while (std::ssize(row_sets_) < tabs->source_count())
        row_sets_.push_back(std::ssize(row_sets_));
    tabs->add(source);
    row_sets_.push_back(row_set);
    bind(tabs);
}

bool Csheet::bind_row_source(std::shared_ptr<SheetRowSource> source)
{
    window::HandlerRunning running{window()};
    entry_.drop();
    if (!source)
        write_settings();
    row_sets_.clear();
    if (source)
        return bind(std::move(source));
    source_.reset();
    set_view_state({std::make_shared<SheetColumnSet>(*this)});
    recount();
    layout_columns();
    return true;
}

bool Csheet::bind(std::shared_ptr<SheetRowSource> source)
{
    entry_.drop();
    source_ = source;
    read_settings();
    if (!rebind_columns())
        return false;
    if (!tab_captions_.empty() && !bars_.have_tabs()) {
        tab_ = 0;
        bars_.show_tabs(tab_captions_);
    }
    if (bars_.have_tabs())
        source->activate(tab_);
    SheetRequest request{Code::read_rows};
    if (!source->handle_request_all(request)) {
        EventMessage event{.message = message::notify, .wparam = id, .data = &request};
        tell_parent(event);
    }
    return true;
}

bool Csheet::rebind_columns()
{
    window::HandlerRunning running{window()};
    SheetRequest request{.code = Code::bind, .own_record_text = own_record_text_};
    if (ask(request) == 0 || !source_)
        return false;
    own_record_text_ = request.own_record_text;
    set_view_state(
        {.columns = request.columns ? request.columns : view_.columns, .order = source_->view_state().order});
    source_->save_view_state();
    tell({Code::opened});
    recount();
    layout_columns();
    return true;
}

SheetViewState Csheet::view_state() const
{
    return {view_.columns, view_.rows, first_row(), current_row_, order_};
}

void Csheet::set_view_state(const SheetViewState& state)
{
    view_.columns = state.columns ? state.columns : view_.columns;
    view_.rows = state.rows;
    view_.start_at_row(state.first_row);
    current_row_ = std::max(state.current_row, 0);
    current_row_fell_ = false;
    order_ = state.order;
    sort_direction_ = columns().sorted_direction();
    view_.start_at_column(columns().first_visible());
    drag_ = Drag::none;
}

void Csheet::add_tabs(std::string_view captions)
{
    bars_.remove_tabs();
    while (std::optional<std::string_view> caption = core::str_token_quoted(captions, 0))
        tab_captions_.push_back(forms::caption_text(caption->substr(caption->starts_with(':'))));
}

void Csheet::show_tab(int tab)
{
    // The entry belongs to the rows of the tab that is left.
    bool may_leave = entry_.finish_row();
    if (!bars_.have_tabs())
        return;
    bars_.choose_tab(may_leave ? tab : tab_);
    if (!may_leave)
        return;
    tab_ = tab;
    if (std::shared_ptr<SheetRowSource> source = source_) {
        source->save_view_state();
        source->activate(tab);
    }
    tell({.code = Code::tab_changed, .tab = tab});
    invalidate();
}

void Csheet::show_next_tab()
{
    if (bars_.have_tabs())
        show_tab((tab_ + 1) % std::ssize(tab_captions_));
}

} // namespace grid
