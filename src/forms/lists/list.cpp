#include "forms/lists/list.hpp"

#include "core/error_record.hpp"
#include "core/text/collation.hpp"
#include "drawing/interface_style.hpp"
#include "forms/form.hpp"
#include "forms/layout/options.hpp"
#include "forms/utilities.hpp"

namespace forms {

namespace {

enum Look { highlight_and_frame, frame_only, unmarked };
enum OwnerDraw { texts, fixed_rows, variable_rows };
constexpr int filler_height = 16;

constexpr OptionLetter letters[] = {
    {'t', 0, 0, 0, 2, "selected rows: 0 coloured and framed, 1 framed, 2 unmarked"},
    {'l', 1, 2, 0, 5, "interface font"},
    {'l', -1, -1, 0, 256, "height of a row; without it that of the font, at least 16 with o", 1},
    {'d', -1, 2, -1, 3, "other font, to which the form can switch"},
    {'d', -1, -1, 0, 256, "height of a row in it", 1},
    {'s', 0, 1, 0, 1, "rows in alphabetical order"},
    {'o', 0, 1, 0, 2, "the form draws the rows: 1 of one height, 2 each of its own"},
    {'v', 1, 0, 0, 1, "keeps its scroll bar when all rows are in view"},
    {'c', 0, 0, 0, 99999, "id of a control that shows which rows are selected, of how many: \"2 / 4\""},
    {'c', 0, 0, -9, 9, "is added to the number of rows there", 1},
    {'a', 2, 1, 0, 2, "enabled: 0 never, 1 always, 2 as its container is"},
    {'f', 1, 1, 0, 1, "takes the focus"},
    {'r', 0, 0, 0, 1, "hands a drag over to the form"},
    {'H', 0, 1, 0, 2, "scrolls sideways: 1 yes, 2 once the user switches it on"},
    {'V', 1, 0, 0, 1, "vertical scroll bar"},
    {'A', 0, 0, 0, 999, "height of all rows that the form draws"},
    {'n', 0, 0, 0, 1, "tells the form of steps to the next and previous row"},
    {'X', 0, 0, 0, 2, "fills its height with empty rows"},
    {'J', 0, 0, 0, 99, "the form hears each move of the pointer"},
    {'F', 0, 1, 0, 1, "Ctrl+A selects the last row too"},
};

} // namespace

CvenL::Options CvenL::read_options(std::string_view text)
{
    take_kind(text, "SM", 'S');
    const OptionReader option{letters, text};
    const int owner_draw = option('o'), least_height = owner_draw ? 16 : 0;
    auto height = [&](char letter, int usual) { return option(letter, 1) < 0 ? usual : option(letter, 1); };
    return {.look = option('t'),
            .font = option('l'),
            .owner_draw = owner_draw,
            .row_height = height('l', least_height),
            .alternate_font = option('d'),
            .alternate_row_height = height('d', 2 * least_height),
            .sorted = option('s'),
            .keeps_bar = option('v'),
            .companion = option('c'),
            .companion_offset = option('c', 1),
            .focusable = option('f'),
            .hands_drag_over = option('r'),
            .sideways = option('H'),
            .vertical_bar = option('V'),
            .fixed_row_height = option('A'),
            .tells_steps = option('n'),
            .fills = option('X'),
            .tells_moves = option('J'),
            .selects_last_too = option('F')};
}

CvenL::CvenL(Cvencon& parent, int id, std::string_view options, std::string_view caption)
    : ListControl(parent, id, 'L', options.starts_with('M') ? 'M' : 'S')
    , options_(read_options(options))
    , box_(create_window<window::ListBox>())
    , companion_offset_(options_.companion_offset)
{
    if (options_.owner_draw != texts)
        box_.paint_row = [this](int row, Rect area) { draw_row(row, area); };
    box_.on_selection = [this] { selection_changed(); };
    box_.on_double_click = [this] { report(most_recent()); };
    apply_style();
    box_.set_bar(Axis::horizontal, {options_.sideways == 1 ? window::ScrollBar::Shown::when_needed
                                                           : window::ScrollBar::Shown::never});
    set_activity(OptionReader{letters, options}('a'));
    if (caption.find('|') != caption.npos)
        set_items(rows_of_caption(caption), -1);
}

CvenL::~CvenL()
{
    close_tip();
}

const drawing::Cdibfon& CvenL::font() const
{
    return drawing::interface_font(uses_alternate_font_ ? options_.alternate_font : options_.font);
}

void CvenL::apply_style()
{
    using enum window::ScrollBar::Shown;
    const int natural = std::max(drawing::interface_font(options_.font).character_height(),
                                 uses_alternate_font_ ? options_.alternate_row_height : options_.row_height);
    box_.set_style({.font = font().value(),
                    .text_colour = text_colour,
                    .background = back_colour != 0 ? back_colour : system_colour::window,
                    .row_height = options_.fixed_row_height != 0 && options_.owner_draw != texts
                                      ? options_.fixed_row_height
                                      : natural,
                    .multiple = kind == 'M',
                    .bar = !options_.vertical_bar ? never
                           : options_.keeps_bar   ? always
                                                  : when_needed});
}

int CvenL::measured_height(int row)
{
    MeasureItem item{id, row, box_.style().row_height};
    EventMessage event{.message = message::measure_item, .wparam = id, .data = &item};
    tell_parent(event);
    return item.height;
}

void CvenL::draw_row(int row, Rect area)
{
    Cdibdc context{box_.canvas()};
    context.font = font();
    context.text_colour = text_colour;
    context.brush.alta(box_.style().background);
    DrawItem item{id,
                  row,
                  area,
                  &context,
                  box_.is_selected(row) && options_.look == highlight_and_frame,
                  box_.has_focus() && row == box_.caret_row()};
    paint_item_background(context, area, item.selected);
    EventMessage event{.message = message::draw_item, .wparam = id, .data = &item};
    tell_parent(event);
    if (item.focused && options_.look != unmarked)
        context.focus_frame(area);
}

void CvenL::measure()
{
    const drawing::Cdibfon& normal = drawing::interface_font(options_.font);
    set_inner_size(-8 * normal.average_width(), -8 * normal.character_height());
    if (!std::exchange(is_measured_, true))
        inner_w += (inner_w < 0 ? -1 : 1) * (scroll_bar_thickness + 3);
    tab_stop = options_.focusable ? TabStop::always : TabStop::never;
    if (options_.companion != 0 && !companion_)
        set_companion(options_.companion, companion_offset_);
}

int CvenL::select(int row, int mode)
{
    if (mode < 0)
        box_.set_top_row(-std::max(mode, -INT32_MAX));
    if (mode == select_mode::none || mode == select_mode::only)
        box_.clear_selection();
    if (mode == select_mode::add)
        std::erase(*selection_, row);
    if (mode != select_mode::none || kind != 'M') {
        box_.select(row);
        scroll_into_view(row);
    }
    if (mode != select_mode::add_quietly)
        bring_in_step(mode == select_mode::add || control_held() ? Order::kept : Order::anew);
    show_selection();
    return 0;
}

// With one row to spare below it.
void CvenL::scroll_into_view(int row)
{
    box_.bring_into_view(row >= 0 && row < count() - 1 ? row + 1 : row);
    box_.bring_into_view(row);
}

void CvenL::bring_in_step(Order order)
{
    std::vector<int>& list = *selection_;
    if (order == Order::anew)
        list.clear();
    std::erase_if(list, [&](int row) { return !box_.is_selected(row); });
    const std::set<int> known(list.begin(), list.end());
    std::ranges::set_difference(box_.selected_rows(), known, std::back_inserter(list));
    if (!list.empty() && box_.caret_row() < list.back()) // it grew upwards
        std::reverse(list.end() - (box_.selected_rows().size() - known.size()), list.end());
}

void CvenL::selection_changed()
{
    bring_in_step(control_held() ? Order::kept : Order::anew);
    show_selection();
    notify(notification::selection_changed, most_recent());
}

int CvenL::get_selection()
{
    return box_.is_selected(box_.caret_row()) ? box_.caret_row() : -1;
}

int CvenL::step(int direction)
{
    const int before = get_selection();
    if (before + direction < 0 || before + direction >= count())
        return -1;
    select(before + direction);
    if (options_.tells_steps)
        notify(notification::selection_changed, before);
    return 0;
}

std::string CvenL::get_text(int row)
{
    return row >= 0 && row < std::ssize(box_.texts()) ? box_.texts()[row] : "";
}

int CvenL::set_items(std::span<const std::string> given, int row)
{
    std::vector<std::string> rows;
    for (int index : order_of(given, options_.sorted))
        rows.push_back(given[index]);
    box_.set_texts(std::move(rows));
    selection_->clear();
    return select(row);
}

int CvenL::set_count(int rows, int row, int flags)
{
    if (flags >= keep_remembered_count)
        flags -= keep_remembered_count;
    else
        remembered_count_ = rows;
    if (options_.fills) {
        rows = std::max(rows, box_.client().height() / filler_height - 1);
        row = std::min(std::max(get_selection(), 0), remembered_count_ - 1);
        flags = keep_view;
    }
    std::vector<int> heights;
    for (int i = 0; options_.owner_draw == variable_rows && i < rows; ++i)
        heights.push_back(measured_height(i));
    if (flags != keep_view && rows < count())
        box_.set_top_row(0);
    box_.set_count(rows, std::move(heights));
    selection_->clear();
    return select(row);
}

int CvenL::refresh_item(int row, bool reselect)
{
    row = row < 0 ? get_selection() : row;
    if (row < 0 || row >= count())
        return core::error_text("LB_ERR");
    box_.invalidate_row(row);
    if (row == 0 && reselect && selection_ != &own_selection_) {
        box_.clear_selection();
        for (int listed : *selection_)
            box_.select(listed);
    }
    return 0;
}

void CvenL::show_selection()
{
    if (companion_)
        companion_->set_text(
            format_number_list(*selection_, canvas::saturated(1LL * count() + companion_offset_)));
}

void CvenL::set_companion(int companion, int offset)
{
    if (Cven* form = get_window(); form && companion >= 0)
        companion_ = form->get_child_hwnd(companion);
    companion_offset_ = offset;
}

void CvenL::set_alternate_font(bool on)
{
    uses_alternate_font_ = on && options_.alternate_font >= 0;
    apply_style();
}

void CvenL::set_drag_zone(int first, int second)
{
    drag_zone_ = second != 0 ? std::min(first, second) : first;
}

void CvenL::reinsert_row(int row)
{
    if (row < 0 || row >= count())
        return;
    box_.set_row_height(row, measured_height(row));
    if (box_.is_selected(row))
        select(row, select_mode::add);
}

void CvenL::measure_rows()
{
    if (options_.owner_draw != variable_rows)
        return;
    for (int row = 0; row < count(); ++row)
        box_.set_row_height(row, measured_height(row));
}

int CvenL::insert_string(std::string_view text, int row)
{
    auto comes_before = [&](const std::string& other) {
        return !options_.sorted || core::str_compare(other, text, core::CompareMode::ignore_case) <= 0;
    };
    if (row < 0 || row > count())
        row = options_.owner_draw != texts
                  ? count()
                  : static_cast<int>(std::ranges::find_if_not(box_.texts(), comes_before) -
                                     box_.texts().begin());
    box_.insert_row(row, std::string{text});
    bring_in_step(Order::anew);
    show_selection();
    return row;
}

void CvenL::delete_string(int row)
{
    box_.delete_row(row);
    bring_in_step(Order::anew);
    show_selection();
}

ControlType list_type()
{
    return {make_control<CvenL>, "a list of which one row can be selected (S) or several (M)", letters};
}

} // namespace forms
