#include "service/calendar.hpp"

namespace service {

namespace {

// A month with fewer letters than are asked for is damaged, and gives no days.
void expand_month(const vti::ibundle& row, const vti::idate& from, const vti::idate& to,
                  const DayCollector& collect, std::string_view letters)
{
    std::string days = row.get_string("dias");
    std::erase(days, '*');
    vti::idate day{row.get_long("ano"), row.get_long("mes") - 1, 1};
    vti::idate last = vti::idate::last_day_of_month(day);
    if (day.is_before(from))
        day = vti::idate::from_yyyymmdd(from.yyyymmdd());
    if (to.is_before(last))
        last = to;
    if (std::ssize(days) < last.get(vti::DatePart::day))
        return;
    for (; !last.is_before(day); day.next_day())
        if (char letter = days[day.get(vti::DatePart::day) - 1]; letters.find(letter) != letters.npos)
            collect({letter, day});
}

} // namespace

int date_in(const vti::ibundle& fields, std::string_view name)
{
    int date = fields.get_long(name);
    if (vti::idate::from_yyyymmdd(date).yyyymmdd() != date)
        throw property_incorrect_exception(name);
    return date;
}

vti::ivarray read_calendar(ApiCommon& api, int calendar, const vti::idate& from, const vti::idate& to,
                           const DayCollector& collect, std::string_view letters)
{
    if (to.is_before(from))
        throw property_incorrect_exception(
            core::text_printf("hasta: %d menor que desde: %d", to.yyyymmdd(), from.yyyymmdd()));
    return api.query_rows({"select dias, ano, mes, subtip from calmes "
                           "where calcabide = ? and ano * 100 + mes between ? and ? order by ano, mes",
                           calendar, from.yyyymmdd() / 100, to.yyyymmdd() / 100},
                          [&](vti::ibundle& row) {
                              if (collect)
                                  expand_month(row, from, to, collect, letters);
                          });
}

} // namespace service
