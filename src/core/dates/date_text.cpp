#include "core/dates/date_text.hpp"

#include "core/dates/date_pattern.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"

#include <algorithm>
#include <array>
#include <vector>

namespace core {

namespace {

DisplayPatterns display_patterns;
thread_local std::string_view date_pattern_of_thread;

constexpr std::array weekdays{"Lunes", "Martes", "Miércoles", "Jueves", "Viernes", "Sábado", "Domingo"};
constexpr std::array months{"Enero", "Febrero", "Marzo",      "Abril",   "Mayo",      "Junio",
                            "Julio", "Agosto",  "Septiembre", "Octubre", "Noviembre", "Diciembre"};

struct PatternPart {
    char letter; // 0 for literal text
    int length = 0;
    std::string_view text = {};
};

// Splits a pattern into runs of its letters and the text between them; quotes are left out. A
// run may go on with "d" where that is not a letter of its own.
std::vector<PatternPart> split_pattern(std::string_view pattern, std::string_view letters)
{
    std::vector<PatternPart> parts;
    bool has_days = letters.find('d') != std::string_view::npos;
    for (std::size_t i = 0; i < pattern.size();) {
        char c = pattern[i];
        std::size_t start = i++;
        if (letters.find(c) != std::string_view::npos) {
            bool goes_on = !has_days && (c == 's' || c == 'x');
            while (i < pattern.size() && (pattern[i] == c || (goes_on && pattern[i] == 'd')))
                ++i;
            parts.push_back({c, static_cast<int>(i - start)});
        } else if (c == '\'' || c == '"') {
            std::size_t end = std::min(pattern.find(c, i), pattern.size());
            parts.push_back({0, 0, pattern.substr(i, end - i)});
            i = end + 1;
        } else {
            parts.push_back({0, 0, pattern.substr(start, 1)});
        }
    }
    return parts;
}

// A number without zeros in front, or with two digits.
std::string digits(int number, bool two_digits)
{
    return text_printf("%0*d", two_digits ? 2 : 1, number);
}

// A day's or month's name, or its first three letters.
std::string written_name(const std::string& name, bool is_short)
{
    return is_short ? text_printf("%.3s", name) : name;
}

std::string day_or_month(int number, int letters, const std::string& name)
{
    return letters > 2 ? written_name(name, letters == 3) : digits(number, letters == 2);
}

std::string date_part(int date, PatternPart part)
{
    int year = date / 10'000, month = date / 100 % 100, day = date % 100;
    if (part.letter == 'a')
        return year == 0 ? "" : part.length == 2 ? digits(year % 100, true) : digits(year, false);
    if (part.letter == 'm')
        return month == 0 ? "" : day_or_month(month, part.length, month_name(month));
    return day == 0 ? "" : day_or_month(day, part.length, weekday_name(date));
}

// One letter of `date_format` with its modifier, 0 for none.
std::string formatted_part(char letter, char modifier, int date, int time)
{
    int year = date / 10'000, month = date / 100 % 100, day = date % 100;
    bool two_digits = modifier == '0';
    switch (letter) {
    case 'd':
        if (day == 0)
            return "";
        if (modifier == 'a')
            return digits(date_day_of_year(date), false);
        if (modifier == 's')
            return digits(date_weekday(date), false);
        if (modifier == 'c' || modifier == 'l')
            return written_name(weekday_name(date), modifier == 'c');
        return digits(day, two_digits);
    case 'm':
        if (month == 0)
            return "";
        if (modifier == 'c' || modifier == 'l')
            return written_name(month_name(month), modifier == 'c');
        return digits(month, two_digits);
    case 'a':
        if (year == 0)
            return "";
        return modifier == '2' ? digits(year % 100, true)
                               : text_printf("%0*d", modifier == '4' ? 4 : 1, year);
    case 'h':
        return digits(time / 10'000, two_digits);
    case 'i':
        return digits(time / 100 % 100, two_digits);
    case 's':
        return digits(time % 100, two_digits);
    case 'q':
        return day < 15 ? "1" : "2";
    case 't':
        return digits((month + 2) / 3, false);
    default:
        return digits((month + 3) / 4, false); // c
    }
}

} // namespace

void set_display_patterns(DisplayPatterns patterns)
{
    display_patterns = std::move(patterns);
}

DatePatternScope::DatePatternScope(std::string_view pattern)
    : Temporarily(date_pattern_of_thread, pattern)
{
}

bool is_month_first()
{
    const std::string& pattern = display_patterns.date;
    std::size_t month = pattern.find('m'), day = pattern.find('d'), year = pattern.find('a');
    return month < day && day < year;
}

std::string weekday_name(int weekday_or_date)
{
    bool is_weekday = weekday_or_date >= 0 && weekday_or_date < 7;
    return translate(weekdays[is_weekday ? weekday_or_date : date_weekday(weekday_or_date)]);
}

std::string month_name(int month_or_date)
{
    int month = month_or_date >= 1 && month_or_date <= 12 ? month_or_date : month_or_date / 100 % 100;
    return month >= 1 && month <= 12 ? translate(months[month - 1]) : "";
}

std::string date_to_text(int date, std::string_view pattern)
{
    if (date == 0)
        return {};
    if (pattern.empty())
        pattern = date_pattern_of_thread;
    if (pattern.empty())
        pattern = display_patterns.date.empty() ? "dd/mm/aaaa" : std::string_view{display_patterns.date};
    std::string text;
    bool is_missing = false;
    for (PatternPart part : split_pattern(pattern, "dma")) {
        if (part.letter) {
            std::string value = date_part(date, part);
            is_missing = value.empty();
            text += value;
        } else if (!is_missing) {
            text += part.text;
        }
    }
    return text;
}

std::string time_to_text(int time, std::string_view pattern)
{
    if (pattern.empty())
        pattern = display_patterns.time.empty() ? "h:mmxx" : std::string_view{display_patterns.time};
    int hours = time / 10'000, minutes = time / 100 % 100, seconds = time % 100;
    std::string text;
    for (PatternPart part : split_pattern(pattern, "hmsx")) {
        bool two_digits = part.length > 1;
        if (!part.letter)
            text += part.text;
        else if (part.letter != 'x')
            text += digits(part.letter == 'h' ? hours : part.letter == 'm' ? minutes : seconds, two_digits);
        else if (seconds != 0)
            text += ":" + digits(seconds, two_digits);
    }
    return text;
}

std::string date_format(std::string_view pattern, int date, int time)
{
    if (date == 0)
        return {};
    if (pattern.empty())
        pattern = "d/m/a";
    struct Letter {
        char letter;
        std::string_view modifiers;
    };
    constexpr Letter letters[] = {{'d', "0ascl"}, {'m', "0cl"}, {'a', "24"}, {'h', "0"}, {'i', "0"},
                                  {'s', "0"},     {'q', ""},    {'t', ""},   {'c', ""}};
    auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };

    std::string text;
    for (std::size_t i = 0; i < pattern.size(); ++i) {
        const Letter* known = std::ranges::find(letters, lower(pattern[i]), &Letter::letter);
        if (known == std::end(letters)) {
            text += pattern[i];
            continue;
        }
        char modifier = i + 1 < pattern.size() ? lower(pattern[i + 1]) : '\0';
        if (known->modifiers.find(modifier) == std::string_view::npos)
            modifier = 0;
        else
            ++i;
        text += formatted_part(known->letter, modifier, date, time);
    }
    return text;
}

std::string datetime_format(std::string_view pattern, double datetime)
{
    return date_format(pattern, datetime_to_date(datetime), datetime_to_time(datetime));
}

std::string datetime_to_text(DateTimeForm form, double datetime)
{
    DateTimeParts at = datetime_split(datetime);
    bool is_sql = form == DateTimeForm::access_sql || form == DateTimeForm::quoted_sql;
    if (at.year == 0 && !is_sql)
        return {};
    switch (form) {
    case DateTimeForm::short_date:
        return text_printf("%02d/%02d/%02d", at.day, at.month, at.year % 100);
    case DateTimeForm::date:
        return text_printf("%02d/%02d/%04d", at.day, at.month, at.year);
    case DateTimeForm::date_time:
        return text_printf("%02d/%02d/%04d %02d:%02d:%02d", at.day, at.month, at.year, at.hour, at.minute,
                           at.second);
    case DateTimeForm::time:
        return text_printf("%02d:%02d:%02d", at.hour, at.minute, at.second);
    case DateTimeForm::time_date:
        return text_printf("%02d:%02d:%02d %02d/%02d/%04d", at.hour, at.minute, at.second, at.day, at.month,
                           at.year);
    case DateTimeForm::access_sql:
    case DateTimeForm::quoted_sql: {
        std::string text =
            text_printf("%d/%d/%d %d:%d:%d", at.year, at.month, at.day, at.hour, at.minute, at.second);
        char quote = form == DateTimeForm::access_sql ? '#' : '\'';
        return quote + text + quote;
    }
    }
    return {};
}

} // namespace core
