#include "forms/dialogs/date_selection.hpp"

#include "core/dates/date_text.hpp"
#include "core/system/help.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "forms/dialogs.hpp"
#include "forms/dialogs/dialog.hpp"

namespace forms {

using namespace core;

namespace {

enum Id {
    month_list = 2100,
    year_field,
    next_year,
    previous_year,
    first_weekday,
    day_panel = 2115,
    first_day_button = 2120,
    accept = first_button,
    cancel,
    help
};

constexpr int week = 7;
constexpr int day_buttons = 6 * week;
constexpr std::pair<int, int> steps_in_days[] = {
    {key::left, -1}, {key::right, 1}, {key::up, -week}, {key::down, week}};

class Cfecsel : public Cven {
public:
    explicit Cfecsel(int date)
        : year_(date / 10000)
        , month_(std::clamp(date / 100 % 100, 1, 12))
        , day_(date % 100)
    {
    }

    int run()
    {
        std::string months, weekdays;
        for (int month = 1; month <= 12; ++month)
            months += (month > 1 ? "|" : "") + month_name(month);
        for (int weekday = 0; weekday < week; ++weekday)
            weekdays += text_printf(" %d:Sl0j1,%s", first_weekday + weekday,
                                    quote_caption(str_lower(str_left(weekday_name(weekday), 3))));
        const std::string layout =
            text_printf("1,T 2100:CLl0,%s,-3 2101:ESl0,,-2:m 2103:BP,:'¡¡02031010BAR10',18,18 "
                        "2102:BP,:'¡¡03031010BAR10',18,18\n"
                        "1,T%s\n1 2115:TV\n%s1,THl0,,:m:m,:m:m 1000:PAC PCA PA",
                        quote_caption(months), weekdays, day_rows());
        if (create({}, "Pm0s1b3", "fecsel2", layout) != 0)
            return 0;
        set_title(translate("Seleccione una fecha"));
        show_date();
        keep_on_top(*this);
        show();
        focus_child(button_of(day_));
        return std::max(run_modal(), 0);
    }

    int handle_event(EventMessage& event) override
    {
        const bool is_of_day = event.id >= button_of(1) && event.id <= button_of(length());
        if (event.message == message::key_down && is_of_day)
            for (auto [arrow, days] : steps_in_days)
                if (event.wparam == arrow)
                    return go_to(date_add(first_of_month(), event.id - button_of(1) + days));
        if (event.message == message::left_down && is_of_day) {
            const int day = event.id - button_of(0);
            commit_focused_edit(); // another year moves the days under the mouse
            if (!event.window)
                return go_to(first_of_month() + std::min(day, length()) - 1);
        }
        const int pressed = event.message == message::value ? event.id : 0;
        if (pressed == accept || event.is_key_down(key::enter) || event.message == message::left_double_click)
            return answer_with(last_chosen_date() = day_ > 0 ? first_of_month() + day_ - 1 : 0);
        if (pressed == cancel)
            return answer_with(modal_answer::escape);
        if (pressed == help) {
            show_help(list_help);
        } else if (pressed != 0 && is_of_day) {
            day_ = pressed - button_of(0);
            show_date();
        } else if (pressed >= month_list && pressed <= previous_year) {
            int typed = text_to_int_plain(get_child_text(year_field));
            if (typed > 0 && typed < 100)
                typed = date_make(1, 1, typed) / 10000; // as in a typed date
            month_ = std::max(get_list_selection(month_list), 0) + 1;
            year_ = std::clamp(
                std::clamp(typed, 0, 9999) + (pressed == next_year) - (pressed == previous_year), 0, 9999);
            day_ = std::min(day_, length());
            rebuild_container(day_panel, day_rows());
            show_date();
        }
        return pass_on;
    }

private:
    int go_to(int date)
    {
        const bool turns_page = date / 100 != first_of_month() / 100;
        year_ = date / 10000;
        month_ = date / 100 % 100;
        day_ = date % 100;
        if (turns_page)
            rebuild_container(day_panel, day_rows());
        show_date();
        focus_child(button_of(day_));
        return handled;
    }

    int first_of_month() const { return year_ * 10000 + month_ * 100 + 1; }
    int length() const { return days_in_month(month_, year_); }
    int button_of(int day) const
    {
        return first_day_button + std::clamp(date_weekday(first_of_month()), 0, week - 1) + day - 1;
    }

    std::string day_rows() const
    {
        const int length_before = month_ == 1 ? 31 : days_in_month(month_ - 1, year_);
        std::string lines;
        for (int place = 0; place < day_buttons; ++place) {
            const int button = first_day_button + place, day = button - button_of(0);
            const bool is_inside = day >= 1 && day <= length();
            lines += text_printf("%s %d:%s,'%d'%s", place % week == 0 ? "2115,T" : "", button,
                                 is_inside ? "BPl0b2j1D1" : "BPl0b0j1a0",
                                 is_inside ? day
                                 : day < 1 ? length_before + day
                                           : day - length(),
                                 place % week == week - 1 ? "\n" : "");
        }
        return lines;
    }

    void show_date()
    {
        select_list_item(month_list, month_ - 1);
        set_child_text(year_field, year_ != 0 ? std::to_string(year_) : "");
        for (int weekday = 0; weekday < week; ++weekday) {
            set_child_back_color(first_weekday + weekday, 0xC08000);
            set_child_text_color(first_weekday + weekday, canvas::white);
        }
        for (int place = 0; place < day_buttons; ++place) {
            const int button = first_day_button + place, day = button - button_of(0);
            const bool is_inside = day >= 1 && day <= length(), is_chosen = is_inside && day == day_;
            set_child_back_color(button, is_chosen ? 0xC00000 : 0);
            set_child_text_color(button, is_chosen           ? 0xC0FFFF
                                         : !is_inside        ? 0x808080
                                         : place % week >= 5 ? 0x0000C0
                                                             : 0);
            find_by_id(button)->tab_stop = is_chosen ? TabStop::always : TabStop::in_group;
            if (is_inside)
                send_to_child(button, message::set_hint, 0, 0,
                              str_lower(text_printf("%s, %d de %s de %d", weekday_name(place % week), day,
                                                    month_name(month_), year_)));
        }
    }

    int year_;
    int month_;
    int day_;
};

} // namespace

int& last_chosen_date()
{
    thread_local int date = 0;
    return date;
}

int choose_date()
{
    if (last_chosen_date() == 0)
        last_chosen_date() = date_today_cached();
    return Cfecsel{last_chosen_date()}.run();
}

} // namespace forms
