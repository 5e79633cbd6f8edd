#include "exchange/ftp/ftp_entry.hpp"

#include "core/dates/date_text.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"

#include <charconv>
#include <span>
#include <vector>

namespace exchange {

using namespace core;

namespace {

int month_number(std::string_view name)
{
    constexpr std::string_view months = "JanFebMarAprMayJunJulAugSepOctNovDec";
    std::size_t position = name.size() == 3 ? months.find(name) : months.npos;
    return position == months.npos ? 0 : static_cast<int>(position / 3 + 1);
}

// Without a year it is the last such day; tomorrow may have begun where the server stands.
int latest_date(int day, int month, int today)
{
    int year = today / 10000;
    return date_make(day, month, date_make(day, month, year) > date_add(today, 1) ? year - 1 : year);
}

std::vector<std::string_view> words_of(std::string_view line)
{
    std::vector<std::string_view> words;
    while (std::optional<std::string_view> word = str_token(line, 0))
        words.push_back(*word);
    return words;
}

// Which words of a line are what.
struct ListedForm {
    std::size_t size, date, name;
};
constexpr ListedForm listed_forms[] = {
    {4, 5, 8},  // -rw-r--r-- 1 ana obras 120 Jan 12 10:23 name
    {3, 4, 7},  // -rw-r--r-- 1 ana 120 Jan 12 10:23 name
    {2, 3, 6},  // -rw-r--r-- 1 120 Jan 12 10:23 name
    {5, 6, 9},  // -rw-r--r-- 1 ana domain users 120 Jan 12 10:23 name
    {2, 0, 3},  // 01-12-19 10:23PM 120 name
    {6, 7, 10}, // -rw-r--r-- 1 ana ruiz domain users 120 Jan 12 10:23 name
};

// Months are named in any language, before or after the day: "Jan 12 10:23", "12 ene 2019", "01-12-19".
bool is_listed_date(std::span<const std::string_view> words)
{
    if (words[0].size() >= 8 && words[0][2] == '-')
        return str_is_digits(words[0].substr(0, 2));
    const bool is_day_first = str_is_digits(words[0]);
    const std::string_view day = words[!is_day_first], month = words[is_day_first], hour = words[2];
    return str_is_digits(day) && day.size() <= 2 && month.find_first_of("0123456789") == month.npos &&
           (hour.find(':') != hour.npos || (hour.size() == 4 && str_is_digits(hour)));
}

std::optional<ListedForm> form_of(std::span<const std::string_view> words)
{
    for (const ListedForm& form : listed_forms)
        if (form.name < words.size() && (str_is_digits(words[form.size]) || words[form.size] == "<DIR>") &&
            is_listed_date(words.subspan(form.date)))
            return form;
    return std::nullopt;
}

} // namespace

void read_listed_time(std::string_view text, int today, FtpEntry& entry)
{
    std::string_view first = str_token(text, 0).value_or("");
    std::string_view second = str_token(text, 0).value_or("");
    if (first.size() >= 8 && first[2] == '-') {
        entry.date = date_make(text_to_int_plain(first.substr(3, 2)), text_to_int_plain(first.substr(0, 2)),
                               text_to_int_plain(first.substr(6)));
        bool is_afternoon = second.ends_with("PM");
        int time = time_parse(second.substr(0, 5));
        bool is_twelve = time / 10000 == 12;
        entry.time = time + (is_afternoon && !is_twelve ? 120000 : 0) -
                     (second.ends_with("AM") && is_twelve ? 120000 : 0);
        return;
    }

    int month = month_number(first);
    int day = text_to_int_plain(second);
    std::string_view third = str_token(text, 0).value_or("");
    if (month == 0 || day == 0 || third.empty())
        return;
    if (third.find(':') == third.npos) {
        entry.date = date_make(day, month, text_to_int_plain(third));
        return;
    }
    entry.date = latest_date(day, month, today);
    entry.time = time_parse(third);
}

std::optional<FtpEntry> read_listed_entry(std::string_view line, int today)
{
    const std::vector<std::string_view> words = words_of(line);
    const std::optional<ListedForm> form = form_of(words);
    if (!form)
        return std::nullopt;
    const std::string_view size = words[form->size];
    // One blank stands before the name; others are its own.
    std::string_view name{
        form->size < form->date ? words[form->name - 1].end() + 1 : words[form->name].begin(), line.end()};
    FtpEntry entry{
        .name = {}, .is_folder = line.starts_with('d') || size == "<DIR>", .is_link = line.starts_with('l')};
    entry.name = entry.is_link ? name.substr(0, name.find(" -> ")) : name;
    std::from_chars(size.begin(), size.end(), entry.size);
    read_listed_time({words[form->date].begin(), line.end()}, today, entry);
    return entry;
}

} // namespace exchange
