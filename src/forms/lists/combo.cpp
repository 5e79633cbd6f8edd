#include "forms/lists/combo.hpp"

#include "core/text/collation.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "drawing/interface_style.hpp"
#include "drawing/text_measures.hpp"
#include "forms/edit/field_keys.hpp"
#include "forms/form.hpp"
#include "forms/layout/options.hpp"

namespace forms {

using window::DropDown;

namespace {

constexpr int icon_size = 16;
constexpr int icon_room = 22;

constexpr OptionLetter letters[] = {
    {'l', 1, 2, 0, 5, "interface font"},
    {'b', 0, 3, -256, 255, "frame around it: 0 none, 1 to 6 a style"},
    {'s', 0, 1, 0, 1, "rows in alphabetical order"},
    {'o', 0, 1, 0, 1, "rows are records, with images and colours"},
    {'a', 2, 1, 0, 2, "enabled: 0 never, 1 always, 2 as its container is"},
    {'c', 0, 1, 0, 2,
     "records: 1 the key stands before the text, 2 the closed field shows the text up to its first middle "
     "dot"},
    {'Y', 0, 16, 0, 64, "height of a record"},
    {'r', 1, 1, 0, 1, "the wheel changes it while it has the focus"},
    {'W', 0, 1, 1, 800, "width of the open list in pixels; 1 that of the records"},
};

} // namespace

CvenC::CvenC(Cvencon& parent, int id, std::string_view options, std::string_view caption)
    : ListControl(parent, id, 'C', take_kind(options, "LDS", 'L'))
    , options_(options)
    , box_(create_window<DropDown>())
    , font_(drawing::interface_font(option('l')))
{
    border = option('b');
    if (option('o'))
        box_.paint_row = [this](canvas::Canvas& canvas, int row, Rect area, DropDown::Place place,
                                bool selected) {
            Cdibdc context{canvas};
            const bool in_field = place == DropDown::Place::field;
            draw_row({this->id, row, area, &context, selected, in_field && selected, in_field,
                      core::text_to_int_plain(get_text(row))});
        };
    box_.on_selection = [this] { report(get_selection()); };
    box_.set_kind(kind == 'L'   ? DropDown::Kind::choice
                  : kind == 'D' ? DropDown::Kind::editable
                                : DropDown::Kind::editable_and_open);
    box_.dropped_width = option('W');
    set_activity(option('a'));
    apply_style();
    if (!caption_text(caption).empty())
        set_items(rows_of_caption(caption), -1);
}

int CvenC::option(char letter) const
{
    return OptionReader{letters, options_}(letter);
}

void CvenC::apply_style()
{
    const Colour background = !box_.is_enabled() ? drawing::interface_colour(drawing::read_only_field_colour)
                              : back_colour != 0 ? back_colour
                                                 : drawing::interface_colour(drawing::editable_field_colour);
    const int own_height = option('Y');
    box_.set_style(
        {.font = font_.value(),
         .text_colour = text_colour != 0 || box_.is_enabled() ? text_colour : colour_to_read_on(background),
         .background = background,
         .row_height = !box_.paint_row   ? font_.line_height()
                       : own_height != 0 ? own_height
                                         : std::max(font_.character_height(), icon_size)});
}

void CvenC::measure()
{
    const int own_height = option('Y');
    set_inner_size(-8 * font_.average_width(), own_height != 0 ? own_height : font_.character_height());
    if (!std::exchange(is_measured_, true)) {
        inner_w += (inner_w < 0 ? -1 : 1) * (scroll_bar_thickness + 10);
        inner_h += (inner_h < 0 ? -1 : 1) * 8;
    }
    tab_stop = TabStop::always;
}

int CvenC::handle_message(EventMessage& event)
{
    switch (event.message) {
    case message::kill_focus:
        tell_parent(event);
        break;
    case message::key_down:
        if (box_.is_dropped() && !core::is_one_of(event.wparam, key::escape, key::function(4)) &&
            is_key_for_the_form(event.wparam, FieldLines::several))
        {
            EventMessage enter{.message = message::key_down, .wparam = key::enter};
            box_.handle(enter); // takes the marked row before the form hears the key
        }
        if (box_.is_dropped() && event.wparam == key::escape)
            use_up_escape();
        if (!box_.is_dropped() && tell_parent(event) == handled)
            return 0;
        break;
    case message::wheel:
        if (!option('r'))
            return box_.Window::handle(event);
        break;
    case message::set_hint:
        greyed_record_ = event.wparam;
        invalidate();
        return 0;
    }
    return ListControl::handle_message(event);
}

int CvenC::select_previous(bool)
{
    return get_selection() == 0 || select(std::max(get_selection() - 1, 0)) < 0 ? -1 : 0;
}

int CvenC::select_next(bool)
{
    return get_selection() + 1 >= count() || select(get_selection() + 1) < 0 ? -1 : 0;
}

std::string CvenC::get_text(int row)
{
    return row >= 0 && row < count() ? box_.texts()[row] : "";
}

// Answers which text each row has.
std::vector<int> CvenC::fill(std::span<const std::string> texts, int row)
{
    std::vector<int> order = order_of(texts, option('s'));
    std::vector<std::string> rows;
    for (int index : order)
        rows.push_back(texts[index]);
    box_.set_texts(std::move(rows));
    select(row);
    return order;
}

int CvenC::set_items(std::span<const std::string> texts, int row)
{
    fill(texts, row);
    record_of_row_.clear();
    return 0;
}

int CvenC::set_records(std::span<const ListRecord> records, int row)
{
    std::vector<ListRecord> translated(records.begin(), records.end());
    for (ListRecord& record : translated)
        record.text = core::translate_marked(record.text);
    return set_record_list(translated, row);
}

int CvenC::set_record_list(std::span<const ListRecord> records, int row)
{
    records_ = std::vector<ListRecord>(records.begin(), records.end());
    has_images_ =
        std::ranges::any_of(records_, [](const ListRecord& record) { return !record.image.empty(); });
    std::vector<std::string> texts;
    int widest = 0;
    key_width_ = 0;
    for (const ListRecord& record : records_) {
        texts.push_back(record.text);
        widest = std::max(widest, text_block_size_font(font_, record.text).width);
        key_width_ = std::max(key_width_, font_.text_width(record.key) + 2);
    }
    if (option('W') == 1)
        box_.dropped_width = widest + 10 + (has_images_ ? 20 : 0);
    record_of_row_ = fill(texts, row);
    return 0;
}

// A row that was given as a plain text belongs to the first record with that text.
const ListRecord* CvenC::record_of(int row) const
{
    if (row < 0 || row >= std::ssize(box_.texts()))
        return nullptr;
    if (row < std::ssize(record_of_row_))
        return &records_[record_of_row_[row]];
    auto found = std::ranges::find_if(records_, [&](const ListRecord& record) {
        return core::str_compare(record.text, box_.texts()[row]) == 0;
    });
    return found == records_.end() ? nullptr : &*found;
}

int CvenC::select_key(std::string_view key)
{
    int row = count() - 1;
    while (row >= 0 && !(record_of(row) && core::str_compare(record_of(row)->key, key) == 0))
        --row;
    select(row);
    return 0;
}

std::string CvenC::current_key()
{
    const ListRecord* record = record_of(get_selection());
    return record ? record->key : "";
}

void CvenC::draw_row(DrawItem item)
{
    Cdibdc& context = *item.context;
    context.font = font_;
    context.text_colour = text_colour;
    context.brush.alta_stock(drawing::StockBrush::none);
    paint_item_background(context, item.area, item.selected);
    // A plain text is drawn as the record whose number it begins with.
    const int index =
        item.row >= 0 && item.row < std::ssize(record_of_row_) ? record_of_row_[item.row] : item.data;
    if (item.row >= 0 && index >= 0 && index < std::ssize(records_)) {
        draw_record(item, records_[index]);
    } else {
        EventMessage event{.message = message::draw_item, .wparam = id, .data = &item};
        tell_parent(event);
    }
    if (item.focused)
        context.focus_frame(item.area);
}

void CvenC::draw_record(const DrawItem& item, const ListRecord& record)
{
    constexpr int format = drawing::text_format::expand_tabs | drawing::text_format::no_clip;
    Cdibdc& context = *item.context;
    if (record.colour != 0)
        context.text_colour = record.colour;
    if (&record - records_.data() == greyed_record_) {
        context.font.modify("c");
        context.text_colour = system_colour::button_shadow;
    }
    Rect area = item.area;
    if (has_images_)
        context.draw_icon(record.image, area.left + 4,
                          area.top + std::max(0, (area.height() - icon_size) / 2));
    area.left += 2 + (has_images_ ? icon_room : 0);
    const int keys = option('c');
    if (keys == before_the_text) {
        context.text_in_rect(area, record.key, "h0 s1", format);
        area.left += key_width_;
    }
    const bool is_cut = keys == cut_in_the_field && item.in_field;
    context.text_in_rect(area,
                         is_cut ? core::str_trim(record.text.substr(0, record.text.find("·"))) : record.text,
                         "h0 s1", format);
}

ControlType combo_type()
{
    return {make_control<CvenC>,
            "a choice from a list that drops down (L), with a field to type in (D), or open below that (S)",
            letters};
}

} // namespace forms
