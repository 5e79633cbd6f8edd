/*
 * Builds the grid and keeps its parts in line with one another. The constructor creates the window
 * and its content, find_parts then ties header, list and strip together, and build_columns fills
 * them from the layout text. From then on the header decides where columns lie: sizing, painting
 * and scrolling all end in follow_headings, which carries its positions over to the scroll bar,
 * the drag zone and the editors. Columns are addressed by index as defined, by position as shown,
 * or by a number from 1.
 */
#include "grid/list/grid.hpp"

#include "core/settings/state.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "forms/container.hpp"
#include "forms/form.hpp"
#include "forms/lists/list.hpp"

#include <algorithm>

namespace grid {

CvenVCAM::CvenVCAM(Cvencon& parent, int id, std::string_view options)
    : Cvencom(parent, id, 'V', 'C')
    , options_(options)
{
    lines_.may_append = options_.no_appending_line == 0;
    create_window();
    create_content("TV", options_.content_layout(id));
}

// A grid with a part missing is destroyed here and the caller gets null. find_parts must run
// before the grid is used, because the constructor does not connect the parts.
std::unique_ptr<Cveni> create_grid(Cvencon& parent, int id, std::string_view options, std::string_view)
{
    auto grid = std::make_unique<CvenVCAM>(parent, id, options);
    return grid->find_parts() ? std::move(grid) : nullptr;
}

bool CvenVCAM::find_parts()
{
    bool has_own_header = options_.outside_header_id == 0;
    CvenH* headings = has_own_header ? content->get_child_interface<CvenH>(grid_part::header)
                                     : get_window()->get_child_interface<CvenH>(options_.outside_header_id);
    auto* list = content->get_child_interface<forms::CvenL>(grid_part::list);
    auto* strip = content->get_child_interface<forms::CvenT>(grid_part::strip);
    // Nothing is stored until all three are found, so a null `list_` reliably means that the grid
    // is not ready; handle_event and handle_message test it.
    if (!headings || !list || !strip)
        return false;

    header_ = headings->window();
    list_ = list;
    list_->border = 1;
    editors_.use_strip(*strip);
    headings->set_marker_list(list_->window());
    if (has_own_header) {
        // The order must match MenuItem in events.cpp: the number of the chosen item is cast to
        // that type.
        for (std::string_view text : {"Buscar", "Busqueda incremental", "Reemplazar"})
            headings->add_menu_item(core::translate(text, "..."));
        headings->add_menu_item(core::translate("Calcular totales", "..."), "¡:2BAR3");
    }
    set_companion(-1, 0);
    show_strip();
    return true;
}

void CvenVCAM::apply_layout(std::string_view text, int)
{
    // Trimmed first, so that blanks before "@" or "&" do not make the line pass for columns.
    text = core::trim_view(text);
    if (text.starts_with('@'))
        sort_order_.set_columns(text.substr(1));
    else if (text.starts_with('&'))
        sort_order_.set_initial_text(text.substr(1));
    else
        build_columns(text);
}

void CvenVCAM::build_columns(std::string_view text)
{
    window::HandlerRunning running{window()};
    ColumnLayout layout{text, id};
    // Emptied before the editors are replaced, so that a lookup in between finds the empty column
    // and not one with an old editor.
    columns_.clear();
    editors_.define(std::move(layout.editors), layout.editor_items);
    columns_ = std::move(layout.columns);
    // The option alone decided until now; a line for appending also needs editors to type in.
    lines_.may_append = options_.no_appending_line == 0 && editors_.are_defined();
    set_companion(-1, 0);
    show_strip();
    if (CvenH* own = header())
        own->define(std::move(layout.headings));
    if (is_filtered()) // the marks of its filters went with the old headings
        show_all_rows();
    sort_order_.set_saved_text(core::state_get("venVCAM", order_key()));
}

void CvenVCAM::measure()
{
    // Works once only. A second run would take the size of the whole content, stored below in
    // inner_w and inner_h, for that of the rows.
    if (std::exchange(measured_, true))
        return;
    // The size that the layout asks for is that of the rows.
    list_->inner_w = inner_w != forms::unset ? inner_w : list_->inner_w;
    list_->inner_h = inner_h != forms::unset ? inner_h : list_->inner_h;
    // Unset, so that the content works out its size from the list; the grid then takes over the
    // result.
    content->inner_w = content->inner_h = forms::unset;
    content->measure();
    inner_w = content->inner_w;
    inner_h = content->inner_h;
    tab_stop = content->tab_stop;
}

Cveni* CvenVCAM::find_by_id(int wanted)
{
    return wanted == id ? this : content->find_by_id(wanted);
}

Cveni* CvenVCAM::find_by_hwnd(const Window* wanted)
{
    return wanted == &window() ? this : content->find_by_hwnd(wanted);
}

Cveni* CvenVCAM::find_first_focus(forms::FocusCandidates& candidates)
{
    return content->find_first_focus(candidates);
}

bool CvenVCAM::focus_next(int after, forms::TabOrder order)
{
    // Zero enters the grid from outside. After one of its own controls the search goes on in the
    // parent, from the grid's id, so that it leaves the grid.
    if (after == 0)
        return content->focus_next(0, order);
    return parent && parent->focus_next(id, order);
}

std::vector<forms::Interface*> CvenVCAM::lent_interfaces()
{
    return {header()};
}

int CvenVCAM::handle_message(EventMessage& event)
{
    if (!list_)
        return Cvencom::handle_message(event);
    // The answer is a view row. The point arrives in screen coordinates and place_at needs those
    // of the list.
    if (event.message == row_from_point_message)
        return place_at(list_->window().from_screen(event.point)).row.value;
    if (event.message == message::size) {
        // The content gets its new size first, because the positions that follow_headings hands
        // out depend on it.
        fit_content();
        follow_headings();
    } else if (event.message == message::set_focus) {
        list_->window().set_focus();
    } else if (event.message == message::paint) {
        // Copied at each paint, so a colour changed on the grid reaches the list without further
        // notice.
        list_->text_colour = text_colour;
        list_->back_colour = back_colour;
        follow_headings(); // an outside header tells only the form of its changes
    }
    return Cvencom::handle_message(event);
}

bool CvenVCAM::chooses_by_letter() const
{
    return header() && header()->sort_column() != 0;
}

CvenH* CvenVCAM::header() const
{
    return dynamic_cast<CvenH*>(forms::control_of(header_.get()));
}

const Headings& CvenVCAM::headings() const
{
    // Stands in once the header is closed, so callers can ask for positions without testing for
    // null. Being static, it outlives the reference returned.
    static const Headings none;
    CvenH* own = header();
    return own ? own->headings() : none;
}

const GridColumn& CvenVCAM::column(int index) const
{
    static const GridColumn none{.field = FieldId{-1}};
    // Callers may pass the -1 that index_at gives for a missing position; they get a column with
    // field -1.
    return index >= 0 && index < std::ssize(columns_) ? columns_[index] : none;
}

int CvenVCAM::column_of_field(FieldId field) const
{
    auto found = std::ranges::find(columns_, field, &GridColumn::field);
    return found == columns_.end() ? -1 : static_cast<int>(found - columns_.begin());
}

// The scroll bar, the zone for dragging and the editors all lie where the headings say.
void CvenVCAM::follow_headings()
{
    CvenH* own = header();
    if (!own)
        return;
    if (headings().scrolls) {
        window::ScrollBar bar = list_->window().bar(Axis::horizontal);
        // The last pixel, not the width: an extent of 800 gives 799.
        bar.maximum = std::max(headings().extent() - 1, 0);
        bar.page = headings().room;
        // The origin is negative once scrolled: -120 means position 120. If the columns have
        // become narrower, clamping can lower the position, and then the list is redrawn and the
        // header moved to match.
        bar.position = bar.clamped(-headings().origin());
        list_->window().set_bar(Axis::horizontal, bar);
        if (bar.position != -headings().origin())
            list_->invalidate();
        own->scroll_to(bar.position);
    }
    if (auto [number, limit] = drag_zone_; number != 0)
        list_->set_drag_zone(own->column_offset(number, 1), limit);
    // Comes last, as the editors must be placed after the header has scrolled.
    editors_.place();
}

void CvenVCAM::scroll_to(int offset)
{
    if (!headings().scrolls)
        return;
    // The header moves first, because follow_headings reads its origin back to set the bar.
    header()->scroll_to(list_->window().bar(Axis::horizontal).clamped(offset));
    list_->invalidate();
    follow_headings();
}

void CvenVCAM::scroll_to_column(int number)
{
    // Puts the column just right of the fixed ones. With origin -100, left edge 150 and 50 of
    // fixed width, the offset is 150 + 100 - 50 = 200, which brings the left edge to 50.
    if (Position position{number - 1}; headings().has(position))
        scroll_to(headings()[position].span.left - headings().origin() - headings().fixed_width());
}

void CvenVCAM::reveal(Position position)
{
    if (!headings().has(position) || headings().is_fixed(position))
        return;
    Span span = headings().placed(position);
    // The smallest move that shows the column. With room 300 and 50 fixed, a column from 280 to
    // 360 shifts by 60, and one from 20 to 100 by -30. One too wide, from 100 to 500, shifts by 50
    // only, so that its left edge stays in sight.
    int shift = std::min(span.left - headings().fixed_width(), std::max(span.right - headings().room, 0));
    if (shift != 0)
        scroll_to(shift - headings().origin());
}

} // namespace grid
