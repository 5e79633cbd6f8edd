#include "exchange/ftp/ftp_entry.hpp"

#include "core/dates/date_text.hpp"
#include "core/text/numbers.hpp"
#include "core/text/tokens.hpp"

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

} // namespace exchange
