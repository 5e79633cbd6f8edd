#include "core/dates/date_text.hpp"

#include "core/text/characters.hpp"
#include "core/text/text.hpp"
#include "core/user_interface.hpp"

#include <algorithm>

namespace core {

namespace {

constexpr std::string_view digit_set = "0123456789";

// The digits at the start, 0 without any; longer numbers than a date can hold stop growing.
int leading_number(std::string_view text)
{
    int number = 0;
    for (char c : text.substr(0, text.find_first_not_of(digit_set)))
        number = std::min(number * 10 + (c - '0'), 9'999'999);
    return number;
}

bool can_be_month(int number)
{
    return number <= 12;
}

struct Number {
    int value = 0;
    bool is_given = false;
};

bool is_letter(char32_t character)
{
    return lower_character(character) != upper_character(character);
}

// The letters at the start.
std::string_view leading_word(std::string_view text)
{
    std::size_t end = 0;
    for (std::size_t next = 0; next < text.size() && is_letter(next_character(text, next));)
        end = next;
    return text.substr(0, end);
}

// "marzo" and "mar" are 3; 0 for any other word.
int month_of(std::string_view word)
{
    const std::string name = str_lower(word);
    for (int month = 1; month <= 12; ++month) {
        const std::string known = str_lower(month_name(month));
        if (name == known || name == known.substr(0, character_position(known, 3)))
            return month;
    }
    return 0;
}

// The three numbers of a date in the order in which they are written. All are 0 where another word than a
// month's name stands before or between them; what follows them does not count.
struct DateNumbers {
    Number first, second, third;
    int month = 0; // given by its name, beside two numbers

    explicit DateNumbers(std::string_view text)
    {
        Number* const numbers[] = {&first, &second, &third};
        bool is_date = true;
        for (std::size_t count = 0;
             count + (month != 0 && first.is_given) < std::size(numbers) && !text.empty();) {
            const std::string_view word = leading_word(text);
            std::size_t end = std::min(text.find_first_not_of(digit_set), text.size());
            if (end > 0 && !is_date) {
                first = second = third = {};
                return;
            }
            if (end > 0) {
                *numbers[count++] = {leading_number(text), true};
            } else {
                count = std::max<std::size_t>(count, 1); // the first one is missing: /3/2024, mar 2024
                if (word.empty()) {
                    next_character(text, end);
                } else {
                    end = word.size();
                    month = month == 0 ? month_of(word) : month;
                    // 5 de marzo de 2024, but not 3 de 5
                    const bool joins = is_one_of(str_lower(word), "de", "del");
                    is_date = month != 0 && (joins ? is_date || first.is_given : month == month_of(word));
                }
            }
            text.remove_prefix(end);
        }
        // Before a whole date in figures, the name is short for a weekday: mar 16/04/2024.
        if (month != 0 && !first.is_given && can_be_month(third.value) && text.find_first_of("/-.") == 0 &&
            text.find_first_of(digit_set) == 1)
            second = third = {};
    }

    // 5-mar-2024, 5 mar, mar 2024, mar 5 2024, 2024-mar-05
    void place_month(PartialDate partial)
    {
        constexpr int last_day = 31;
        if (!first.is_given && (third.is_given || is_month_first())) {
            first = second;
            second = third;
        }
        if (first.value > last_day || (!second.is_given && partial == PartialDate::month_and_year))
            std::swap(first, second);
        third = second;
        second = {month, true};
    }

    // Several parts may be written as one number: 1503, 15/0320, 1503/2020, or a year alone or behind its
    // month: 5/2023. A year may also stand first: 2023-03-15, 2023-03.
    void separate()
    {
        int start = first.value;
        bool is_alone = second.value == 0 && third.value == 0;
        bool starts_with_year = start > 3112 || !can_be_month(is_month_first() ? start / 100 : start % 100);
        if (is_alone && start >= 10'000) {
            first.value = start / 10'000;
            second = {start / 100 % 100, true};
            third = {start % 100, true};
        } else if (third.value == 0 && start >= 1000 && starts_with_year) {
            first.value = 0;
            second.is_given = true;
            third = {start, true};
            return;
        } else if (start >= 100 && third.value == 0) {
            third = second;
            second = {start % 100, true};
            first.value = start / 100;
        } else if (start >= 1000) {
            std::swap(first, third);
            return;
        } else if (third.value == 0 && second.value >= 1000 && !is_month_first() &&
                   !can_be_month(second.value / 100)) {
            third = second;
            second = {start, true};
            first.value = 0;
        } else if (second.value >= 100 && third.value == 0) {
            third = {second.value % 100, true};
            second.value /= 100;
        }
        if (is_month_first())
            std::swap(first.value, second.value);
    }

    void complete_from_today()
    {
        int today = date_today_cached();
        if (!second.is_given)
            second.value = today / 100 % 100;
        if (!third.is_given)
            third.value = today / 10'000;
    }

    void align_to_year()
    {
        if (!second.is_given) {
            second.value = first.value;
            first.value = 0;
        }
        if (!third.is_given) {
            third.value = second.value;
            second.value = first.value;
            first.value = 0;
        }
    }
};

// Parts beyond a month or a year would be carried over to the next.
int existing_date(int day, int month, int year)
{
    int date = date_make(day, month, year, MissingParts::first);
    bool exists = year < 10'000 && can_be_month(month) && (day == 0 || month == 0 || date % 100 == day);
    return exists ? date : 0;
}

int compact_date(std::string_view text, PartialDate partial)
{
    int day = leading_number(text.substr(0, 2)), month = leading_number(text.substr(2, 2));
    int year = leading_number(text.substr(4)) + (text.size() == 6 ? 2000 : 0);
    if (is_month_first())
        std::swap(day, month);
    if (partial == PartialDate::raw)
        return year * 10'000 + month * 100 + day;
    return existing_date(day, month, year);
}

// A date may have blanks of its own, and its time then has a colon: 15 mar 2024 10:30.
std::size_t end_of_date(std::string_view text)
{
    const std::size_t colon = text.find(':'), first_blank = text.find(' ');
    if (colon != text.npos && first_blank < colon)
        return text.rfind(' ', colon);
    const std::string_view start = text.substr(0, first_blank);
    const bool is_day = start.size() <= 2 && str_is_digits(start);
    return is_day || month_of(start) != 0 ? text.size() : std::min(first_blank, text.size());
}

bool is_today(std::string_view text)
{
    return text == "." || text == "today" || text == "now" ||
           std::ranges::equal(text, std::string_view{"hoy"}, {}, [](char c) { return c | 0x20; });
}

} // namespace

int date_parse(std::string_view text, PartialDate partial)
{
    text = trim_view(text);
    if (is_today(text))
        return date_today_cached();
    if (text == "*" && partial != PartialDate::raw)
        return user_interface().choose_date();
    if (str_is_digits(text) && (text.size() == 6 || text.size() == 8))
        return compact_date(text, partial);

    DateNumbers numbers{text};
    if (numbers.first.value == 0 && numbers.second.value == 0 && numbers.third.value == 0)
        return 0;
    if (numbers.month != 0)
        numbers.place_month(partial);
    else
        numbers.separate();
    if (partial == PartialDate::month_and_year)
        numbers.align_to_year();
    else
        numbers.complete_from_today();

    int day = numbers.first.value, month = numbers.second.value, year = numbers.third.value;
    if (year == 0)
        year = 2000;
    if (partial != PartialDate::raw)
        return existing_date(day, month, year);
    year += year < 50 ? 2000 : year < 100 ? 1900 : 0;
    return year % 10'000 * 10'000 + month * 100 + day;
}

int time_parse(std::string_view text)
{
    text = trim_view(text);
    if (str_is_digits(text) && text.size() <= 6) {
        int number = leading_number(text);
        if (text.size() <= 2)
            number *= 100;
        if (text.size() <= 4)
            number *= 100;
        return time_make(number / 10'000, number / 100 % 100, number % 100);
    }
    text = text.substr(0, text.find_first_of("+-", text.find(':'))); // the time zone
    int parts[3] = {};
    for (int& part : parts) {
        part = leading_number(text);
        text.remove_prefix(
            std::min(std::min(text.find_first_not_of(digit_set), text.size()) + 1, text.size()));
    }
    return time_make(parts[0], parts[1], parts[2]);
}

double datetime_parse(std::string_view text)
{
    text = trim_view(text);
    const std::size_t end = end_of_date(text);
    return datetime_join(date_parse(text.substr(0, end)), time_parse(text.substr(end)));
}

bool date_text_is_valid(std::string_view text)
{
    if (text.size() != 8 && text.size() != 10)
        return false;
    for (std::size_t i = 0; i < text.size(); ++i) {
        std::string_view allowed = i == 2 || i == 5 ? " -./" : digit_set;
        if (allowed.find(text[i]) == std::string_view::npos)
            return false;
    }
    return true;
}

} // namespace core
