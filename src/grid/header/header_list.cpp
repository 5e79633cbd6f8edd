/*
 * Runs the window of the headings: it reads options, takes column definitions, applies the stored
 * layout and passes window messages on to the methods for painting, mouse, marks and menu. The
 * widths, order and edges live in headings_, and a change there shows up only after relayout,
 * which computes the edges again, does the same for the headers above and redraws the served list.
 * Changes by resizing or moving a column are also written to the stored layout at once. The mark
 * of sorting is a signed position, so whatever changes the order has to adjust or clear it.
 */
#include "grid/header/header_list.hpp"

#include "drawing/interface_style.hpp"
#include "forms/form.hpp"
#include "forms/layout/options.hpp"

namespace grid {

namespace {

constexpr int highest_id = 99999;

constexpr forms::OptionLetter letters[] = {
    {'l', 0, 1, 0, 5, "interface font"},
    {'o', 1, 0, 0, 4,
     "sorting in its menu: 0 none, 1 with no order, 2 always some order, 3 by a dialog, 4 by its grid"},
    {'b', 1, 1, 0, 6, "frame around it"},
    {'H', 0, 1, 0, 1, "widths are pixels, and the headings scroll"},
    {'M', 0, 1, 0, 1, "headings can be moved"},
    {'V', 0, 0, 0, highest_id, "id of the grid whose headings it groups"},
    {'C', 0, 0, 0, highest_id, "id of the headings that group its own"},
    {'B', 0, 0, 0, 999, "headings that stay when the others scroll"},
    {'i', 0, 0, 0, 1, "its menu offers filters"},
    {'I', 0, 0, 0, highest_id, "id of the list that it serves"},
};

int option(std::string_view text, char letter)
{
    return forms::OptionReader{letters, text}(letter);
}

} // namespace

CvenH::CvenH(Cvencon& parent, int id, std::string_view options, std::string_view)
    : Cveni(parent, id, 'H', 'S')
    , font_(option(options, 'l'))
    , sort_mode_(static_cast<SortMode>(option(options, 'o')))
    , movable_(option(options, 'M') != 0)
    , offers_filters_(option(options, 'i') != 0)
    , grouped_id_(option(options, 'V'))
    , groups_id_(option(options, 'C'))
    , list_id_(option(options, 'I'))
{
    border = option(options, 'b');
    headings_.scrolls = option(options, 'H') != 0;
    headings_.fixed = option(options, 'B');
    // Holds until the first paint, which lays the headings out once more; up to then arrange does
    // not fit the widths to the room.
    headings_.room_is_final = false; // a form has several sizes before it is seen
    create_window();
}

CvenH::~CvenH()
{
    write_layout();
}

void CvenH::apply_layout(std::string_view text, int)
{
    define(Headings::read(text));
}

void CvenH::define(std::vector<HeaderColumn> columns)
{
    headings_.define(std::move(columns));
    layout_.control = get_name();
    std::vector<std::string> names;
    // The names travel by the address of a local vector, so they have to be filled in before
    // handle_event returns. Without a parent the vector stays empty.
    EventMessage request = forms::command_event(header_code::field_names, list_id_, 0, &names);
    request.window = window();
    if (parent)
        parent->handle_event(request);
    layout_.field_names = std::move(names);
    // The list holds signed columns of the former definition, which mean nothing for the new one.
    sort_list_.clear();
    read_stored_layout(Widths::stored);
}

void CvenH::measure()
{
    const drawing::Cdibfon& font = drawing::interface_font(font_);
    set_inner_size(-8 * font.average_width(), font.line_height() + 5);
}

void CvenH::read_layout(std::string_view name)
{
    layout_.name = name;
    read_stored_layout(Widths::stored);
}

// Order comes before widths, and the parent is told of the order between the two. With
// Widths::by_default the defined order and the default widths are used instead of the stored ones.
void CvenH::read_stored_layout(Widths widths)
{
    window::HandlerRunning running{window()};
    if (widths == Widths::stored)
        layout_.read_order(headings_);
    else
        headings_.restore_order();
    tell(header_code::order_read);
    if (widths == Widths::stored)
        layout_.read_widths(headings_);
    else
        layout_.take_default_widths(headings_);
    // The mark is a position, and another heading may stand there now.
    sort_column_ = 0;
    relayout(NarrowOnes::stay);
    notify(header_code::columns_shown);
}

void CvenH::write_layout() const
{
    // Without this test a header destroyed before its columns were defined would write an empty
    // layout.
    if (headings_.count() > 0)
        layout_.write(headings_);
}

int CvenH::copy_widths_from(int header_id)
{
    CvenH* other = find_header(header_id);
    if (!other)
        return 1;
    // Another number of columns leaves the widths alone, yet the result is 0 as after a copy; 1
    // means only that there is no such header.
    if (other->column_count() != column_count())
        return 0;
    for (Position position : headings_.positions())
        headings_.set_width(position, other->column_offset(position.value + 1, 0));
    relayout();
    return 0;
}

void CvenH::set_caption(Position position, std::string_view caption)
{
    if (HeaderColumn* column = headings_.find(position))
        column->caption = caption;
    invalidate();
}

void CvenH::set_text_colour(std::optional<Position> position, Colour colour)
{
    for (Position each : headings_.positions()) {
        // Without a position, value_or gives back the heading itself, so every one matches.
        if (each == position.value_or(each))
            headings_.find(each)->text_colour = colour;
    }
    invalidate();
}

void CvenH::set_visible(Position position, bool visible)
{
    if (HeaderColumn* column = headings_.find(position)) {
        column->suppressed = !visible;
        show_column(position, visible);
    }
}

// A hidden heading is one of width 0, so its former width is lost and Headings::show works out a
// new one. A call that asks for the present state returns early and sends no notification; hiding
// does not send columns_shown either.
void CvenH::show_column(Position position, bool shown)
{
    if (!headings_.has(position) || headings_[position].is_shown() == shown)
        return;
    window::HandlerRunning running{window()};
    if (shown)
        headings_.show(position);
    else
        headings_.set_width(position, 0);
    relayout();
    if (shown)
        notify(header_code::columns_shown);
}

void CvenH::take_weighted_widths()
{
    for (Position position : headings_.positions()) {
        // Hidden headings are passed over, as a weighted width would bring them back.
        if (headings_[position].is_shown())
            headings_.set_weighted_width(position, width_unit(headings_));
    }
    window::HandlerRunning running{window()};
    relayout();
    notify(header_code::columns_shown);
}

void CvenH::resize_column(Position position, int pixels)
{
    headings_.resize(position, pixels);
    relayout();
    write_layout();
}

// The offset counts to the right from 0 and the origin to the left: an offset of 120 gives an
// origin of -120. Headings that do not scroll are kept at 0 by Headings::arrange.
void CvenH::scroll_to(int offset)
{
    if (offset == -headings_.origin())
        return;
    headings_.arrange(-offset);
    invalidate();
    if (CvenH* above = groups()) {
        above->headings_.arrange(-offset); // for one that is not aligned to this
        above->arrange(NarrowOnes::stay);
    }
}

// A header over a grid's headings takes its edges from them, so those must have been arranged
// first. Narrow headings are hidden only in a header that has its own widths.
void CvenH::arrange(NarrowOnes narrow_ones)
{
    headings_.room = window().client().width();
    if (CvenH* below = grouped()) {
        headings_.align_to(below->headings_);
    } else {
        headings_.arrange();
        if (narrow_ones == NarrowOnes::are_hidden)
            headings_.hide_narrow_ones();
    }
    invalidate();
}

// Goes from this header up through the ones that group it, as each copies its edges from the one
// below. Every one on the way notifies that its layout changed, and the served list is redrawn
// last.
void CvenH::relayout(NarrowOnes narrow_ones)
{
    constexpr int longest_chain = 8; // headers may name each other
    window::HandlerRunning running{window()};
    CvenH* header = this;
    for (int link = 0; header && link < longest_chain; ++link, header = header->groups()) {
        header->arrange(narrow_ones);
        header->notify(header_code::layout_changed);
    }
    if (Cveni* served = list())
        served->invalidate();
}

void CvenH::move_column(Position from, Position before)
{
    // The target counts the headings with the moved one still in place. Moving 1 before 4 ends at
    // 3, and moving 1 before 1 or 2 changes nothing. The notification carries both numbers, here 3
    // << 16 | 1 = 196609.
    Position to = before > from ? before - 1 : before;
    if (headings_.has(from) && headings_.has(to) && to != from)
        change_order([&] { headings_.move(from, before); }, to.value << 16 | from.value);
}

// The mark of sorting stays with its heading, wherever that goes.
void CvenH::change_order(const std::function<void()>& reorder, int change)
{
    window::HandlerRunning running{window()};
    // The column is looked up before the reordering and its position after it. With a mark of -3
    // the column at position 2 is sorted; if it moves to the front the mark becomes -1, the sign
    // being kept.
    int sorted = headings_.index_at(Position{std::abs(sort_column_) - 1});
    reorder();
    if (sort_column_ != 0)
        sort_column_ = (sort_column_ < 0 ? -1 : 1) * (headings_.position_of(sorted).value + 1);
    relayout();
    write_layout();
    notify(header_code::layout_changed, change);
}

CvenH* CvenH::find_header(int header_id)
{
    forms::Cven* form = header_id != 0 && window().is_alive() ? get_window() : nullptr;
    CvenH* found = form ? form->get_child_interface<CvenH>(header_id) : nullptr;
    // A header that names itself counts as none, so it is never aligned to its own edges.
    return found == this ? nullptr : found;
}

CvenH* CvenH::groups()
{
    return find_header(groups_id_);
}

std::string CvenH::group_of(Position position)
{
    CvenH* above = groups();
    return above ? above->headings_.group_of(position) : std::string{};
}

CvenH* CvenH::grouped()
{
    return find_header(grouped_id_);
}

Cveni* CvenH::list()
{
    // Its own grid is not yet among the controls of the form while that is being made.
    for (Cveni* around = parent; around; around = around->parent) {
        // A container around the header may bear the same id as the list, so it is passed over.
        if (around->id == list_id_ && around->role() != forms::Role::container)
            return around;
    }
    forms::Cven* form = list_id_ != 0 && window().is_alive() ? get_window() : nullptr;
    return form ? form->find_by_id(list_id_) : nullptr;
}

int CvenH::tell(int code, int lparam, std::any data)
{
    EventMessage event = forms::command_event(code, id, lparam, std::move(data));
    // Only the message kind is changed; code, id and data stay as in a command, and the parent's
    // answer is returned.
    event.message = message::value;
    return tell_parent(event);
}

int CvenH::handle_command(EventMessage& event)
{
    constexpr int first_of_parent = 26000, last_of_parent = 26019;
    if (event.wparam >= first_of_parent && event.wparam <= last_of_parent)
        return parent ? parent->handle_event(event) : 0;
    // Code 0 is a choice from the menu, with the position in lparam. The scrolling code only sets
    // the flag, which counts from the next layout on.
    if (event.code() == 0)
        run_command(event.wparam, event.lparam);
    else if (event.code() == header_code::scrolling)
        set_scrolling(event.lparam != 0);
    return 0;
}

int CvenH::handle_message(EventMessage& event)
{
    switch (event.message) {
    case message::paint:
        // The exchange gives the old flag, so only the first paint lays out again, now with the
        // final room, before anything is drawn.
        if (!std::exchange(headings_.room_is_final, true))
            relayout(NarrowOnes::stay);
        paint();
        return 0;
    case message::size:
        relayout(NarrowOnes::stay);
        return 0;
    case message::command:
        return handle_command(event);
    case message::value:
        return handle_marks(event);
    case message::horizontal_scroll:
        if (event.other)
            scroll_to(event.other->bar(Axis::horizontal).position);
        return 0;
    case message::set_cursor:
        window().cursor = cursor_at(event.point.x);
        break;
    case message::mouse_move:
        start_hover();
        return 0;
    case message::mouse_leave:
    case message::destroy:
        end_hover();
        break;
    case message::left_double_click:
        // A double click on a border fits that column; anywhere else it falls through and counts
        // as one more press.
        if (auto hit = headings_.hit_test(event.point.x); hit && hit->is_border) {
            fit_to_content(hit->position);
            return 0;
        }
        [[fallthrough]];
    case message::left_down:
    case message::middle_down:
        press(event.point);
        return 0;
    case message::right_down:
        show_menu(event.point);
        return 0;
    }
    return default_processing(event);
}

forms::ControlType header_type()
{
    return {forms::make_control<CvenH>, "the headings of a list", letters};
}

} // namespace grid
