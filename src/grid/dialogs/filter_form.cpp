#include "grid/dialogs/filter_form.hpp"

#include "core/text/collation.hpp"
#include "core/text/text.hpp"
#include "core/text/text_printf.hpp"
#include "forms/utilities.hpp"
#include "grid/dialogs/small_form.hpp"
#include "window/anchor.hpp"
#include "window/presenter.hpp"

#include <algorithm>

namespace grid {

namespace {

using canvas::rgb;
using window::Corner;
using window::Slide;

template <typename Range, typename Projection = std::identity>
int index_in_any_case(const Range& range, std::string_view text, Projection projection = {})
{
    auto found = std::ranges::find_if(
        range, [&](const std::string& each) { return core::same_in_any_case(each, text); }, projection);
    return found == range.end() ? -1 : static_cast<int>(found - range.begin());
}

class Cautofiltro : public SmallForm {
public:
    Cautofiltro(CvenH& header, const FilterColumn& column, FilterRequest& request)
        : header_(header)
        , request_(request)
        , values_(column.values())
        , comparison_(column.comparison())
    {
    }
    FilterChoice run();
    int handle_event(EventMessage& event) override;

private:
    enum : int { operator_list = 90, value_field, value_list = 100, count_field };
    enum : int { accept_button = first_button, no_filter_button, cancel_button };
    enum : int { equal, unequal, range = 6 }; // operators that take several values

    Position position() const { return Position{request_.column - 1}; }
    std::string layout() const;
    void place_under_heading();
    void follow_mouse(const EventMessage& press);
    void control_used(int id) override;
    void fill_cell(int, forms::CellRequest& request) override;
    void row_reported(int, const forms::CellReport& report) override;
    void put_value(std::string_view value);
    void accept();
    std::shared_ptr<Condition> condition_on(std::span<const int> rows, int operator_number) const;

    CvenH& header_;
    FilterRequest& request_;
    std::vector<CountedValue> values_;
    TextKind comparison_;
    std::vector<std::string> operators_ = filter_operator_names();
    std::string value_, shown_value_; // the field shows no line ends
    std::vector<int> chosen_;         // rows of the value list
};

FilterChoice Cautofiltro::run()
{
    if (!open(header_.window(), "Pt0b2s1", "autofiltro", "Autofiltrado", layout()))
        return FilterChoice::cancelled;
    set_child_back_color(value_list, rgb(225, 255, 255));
    set_list_count(value_list, std::ssize(values_),
                   index_in_any_case(values_, request_.setting.value, &CountedValue::text));
    put_value(request_.setting.value);
    set_list_items(operator_list, operators_,
                   std::max(index_in_any_case(operators_, request_.setting.operator_name), 0));
    get_child_interface<CvenH>(value_list)->set_sort_column(2);
    show(false); // gives it its size
    place_under_heading();
    return static_cast<FilterChoice>(std::max(run_modal(), 0));
}

std::string Cautofiltro::layout() const
{
    std::string text;
    if (!request_.items.empty()) {
        text = core::text_printf("1 Sl2,%s\n1 Sl0,%s\n", label("Filtros previos"),
                                 forms::quote_caption(describe_filters(header_.headings(), request_.items)));
    }
    return text + core::text_printf("1,TH,,,:0 Sl2e1,%s 90:CL,,15x:m ES,,-4:m 99:Sl0j2e1,,:m:d\n"
                                    "1,TH,,,:2m:m 100:VCAMfL1O4c99,,:::350,:::350\n"
                                    "100 %s,28 %s,100\n"
                                    "1,THl0,,,:0 1000:PAC B,%s:'¡J0BAR1' N PC PA\n",
                                    forms::quote_caption(header_.headings()[position()].caption),
                                    label("Ocurrencias"), label("Valor de filtrado"), label("Sin filtro"));
}

// Or above it, where the screen leaves no room for a few rows below.
void Cautofiltro::place_under_heading()
{
    constexpr int least_height = 160;
    Rect header = header_.window().screen_rect();
    Span heading = header_.headings().visible(position());
    canvas::Size size = window().rect().size();
    int left = header.left + heading.left;
    if (left + size.width > forms::screen_width())
        left = std::max(header.left + heading.right - size.width, 0);
    int room_below = forms::screen_height() - header.bottom;
    const bool upwards = room_below < least_height;
    if (!upwards)
        window().move(Rect::at({left, header.bottom}, {size.width, std::min(size.height, room_below)}));
    else
        window().move(Rect::at({left, std::max(header.top - size.height, 0)}, size));
    anchor_corner(window(), upwards ? Corner::bottom_left : Corner::top_left);
    this_desktop().presenter().slide(
        window(), {.across = heading.left < header.width() / 2 ? Slide::forwards : Slide::backwards,
                   .down = upwards ? Slide::backwards : Slide::forwards});
}

int Cautofiltro::handle_event(EventMessage& event)
{
    Cveni* control = forms::control_of(event.window.get());
    if (event.message == message::left_down && control &&
        core::is_one_of(control->role(), forms::Role::container, forms::Role::background))
        follow_mouse(event);
    else if (event.message == message::left_double_click && event.id == value_list)
        accept();
    else
        return SmallForm::handle_event(event);
    return handled;
}

// It has no caption, and is moved by its background.
void Cautofiltro::follow_mouse(const EventMessage& press)
{
    Point grip = window().from_screen(press.window->to_screen(press.point));
    this_desktop().track_mouse(window(), [&](EventMessage& event) {
        if (message::is_mouse(event.message))
            window().move(window().rect().moved(event.point - grip));
        return event.message != message::left_up;
    });
}

void Cautofiltro::control_used(int id)
{
    if (id == accept_button)
        accept();
    else if (id == no_filter_button)
        answer_with(static_cast<int>(FilterChoice::no_filter));
    else if (id == cancel_button)
        answer_with(static_cast<int>(FilterChoice::cancelled));
}

void Cautofiltro::put_value(std::string_view value)
{
    value_ = value;
    set_child_text(value_field, value);
    shown_value_ = get_child_text(value_field);
}

void Cautofiltro::accept()
{
    const std::string text = get_child_text(value_field);
    const bool is_edited = text != shown_value_;
    std::string value = is_edited ? text : value_;
    std::vector<int> chosen = is_edited ? std::vector<int>{} : chosen_;
    if (int row = get_list_selection(value_list); value.empty() && row >= 0 && row < std::ssize(values_)) {
        value = values_[row].text;
        chosen = {row};
    }
    const int operator_number = std::max(get_list_selection(operator_list), 0);
    FilterSetting filter{operators_[operator_number], std::move(value)};
    if (!chosen.empty() && core::is_one_of(operator_number, equal, unequal, range))
        filter.condition = condition_on(chosen, operator_number);
    if (!chosen.empty() || !filter.reads_like(request_.setting)) // else it keeps its meaning
        request_.setting = std::move(filter);
    answer_with(static_cast<int>(FilterChoice::condition));
}

// On the values themselves: their texts may look like patterns, and hold bars.
std::shared_ptr<Condition> Cautofiltro::condition_on(std::span<const int> rows, int operator_number) const
{
    std::vector<std::string> texts;
    for (int row : rows) {
        const CountedValue& value = values_[row];
        texts.push_back(value.text);
        if (operator_number != range) // which only has ends
            texts.insert(texts.end(), value.other_spellings.begin(), value.other_spellings.end());
    }
    return std::make_shared<Condition>(texts, operators_[operator_number]);
}

void Cautofiltro::fill_cell(int, forms::CellRequest& request)
{
    const CountedValue& value = values_[request.row];
    bool is_count = request.field == count_field;
    request.value = is_count ? core::text_printf("(%d)  ", value.rows) : value.text;
    if (is_count || comparison_ == TextKind::number)
        request.alignment = 2;
    if (request.context && !request.selected) {
        request.context->fill(
            {request.cell.left, request.cell.top, request.cell.right - 1, request.cell.bottom - 1},
            request.row % 2 != 0 ? rgb(223, 255, 255) : rgb(196, 255, 255));
    }
}

void Cautofiltro::row_reported(int, const forms::CellReport& report)
{
    if (report.field != row_event::activated && report.field != row_event::became_current &&
        report.field != row_event::none_selected)
        return;
    chosen_ = *get_list_selected(value_list);
    std::ranges::sort(chosen_);
    std::string text;
    for (int row : chosen_)
        text += (row == chosen_.front() ? "" : "|") + values_[row].text;
    put_value(text);
}

} // namespace

FilterChoice ask_for_filter(CvenH& header, const FilterColumn& column, FilterRequest& request)
{
    return Cautofiltro{header, column, request}.run();
}

} // namespace grid
