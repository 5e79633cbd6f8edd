#include "exchange/ftp/ftp_entry.hpp"

#include "core/dates/date_text.hpp"
#include "core/text/numbers.hpp"
#include "core/text/text.hpp"
#include "core/text/tokens.hpp"

#include <charconv>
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

// "-rw-r--r-- 1 ana obras 120 Jan 12 10:23 name", with or without owner and group, where one blank stands
// before the name; or "01-12-19 10:23PM 120 name", with "<DIR>" for the size of a folder.
std::optional<FtpEntry> read_listed_entry(std::string_view line, int today)
{
    const std::vector<std::string_view> words = words_of(line);
    const bool begins_with_date = words.size() >= 4 && words[0].size() >= 8 && words[0][2] == '-' &&
                                  str_is_digits(words[0].substr(0, 2));
    std::size_t time = begins_with_date ? 0 : 2;
    auto begins_time = [&](std::size_t word) { // months are named in any language, before or after the day
        const bool is_day_first = str_is_digits(words[word]);
        const std::string_view day = words[word + !is_day_first], month = words[word + is_day_first];
        const std::string_view hour = words[word + 2];
        return str_is_digits(words[word - 1]) && str_is_digits(day) && day.size() <= 2 &&
               !str_is_digits(month) &&
               (hour.find(':') != hour.npos || (hour.size() == 4 && str_is_digits(hour)));
    };
    while (!begins_with_date && time + 3 < words.size() && !begins_time(time))
        ++time;
    if (time + 3 >= words.size())
        return std::nullopt;

    const std::string_view size = words[begins_with_date ? 2 : time - 1];
    std::string_view name{begins_with_date ? words[3].begin() : words[time + 2].end() + 1, line.end()};
    FtpEntry entry{
        .name = {}, .is_folder = line.starts_with('d') || size == "<DIR>", .is_link = line.starts_with('l')};
    entry.name = entry.is_link ? name.substr(0, name.find(" -> ")) : name;
    std::from_chars(size.begin(), size.end(), entry.size);
    read_listed_time({words[time].begin(), line.end()}, today, entry);
    return entry;
}

} // namespace exchange
