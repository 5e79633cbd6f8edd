#include "commands/calendars.hpp"

#include "core/text/characters.hpp"
#include "service/calendar.hpp"
#include "service/call.hpp"

#include <map>

namespace commands {

using namespace service;
using enum ParameterType;
using enum Presence;

namespace {

// One letter for each day of a month, as table calmes keeps them: L a working day, S a Saturday,
// D a Sunday, N A F C holidays, and "*" up to 31 for days that the month has not.
using Days = std::string;

constexpr std::string_view holidays = "NAFC";
constexpr std::string_view kinds_of_days = "LSDNAFC";

std::string_view day_name(char letter)
{
    switch (letter) {
    case 'N':
        return "NationalHoliday";
    case 'A':
        return "AutonomousHoliday";
    case 'F':
        return "LocalHoliday";
    default:
        return "AgreementHoliday";
    }
}

char plain_letter(const vti::idate& day)
{
    constexpr int sunday = 0, saturday = 6;
    return day.weekday() == sunday ? 'D' : day.weekday() == saturday ? 'S' : 'L';
}

Days plain_month(int year, int month)
{
    Days days(31, '*');
    vti::idate day{year, month - 1, 1};
    int last = vti::idate::last_day_of_month(day).get(vti::DatePart::day);
    for (int i = 0; i < last; ++i, day.next_day())
        days[i] = plain_letter(day);
    return days;
}

void write_month(Call& call, int calendar, int year, int month, const Days& days)
{
    auto count = [&](char letter) { return static_cast<int>(std::count(days.begin(), days.end(), letter)); };
    int working = count('L');
    database::ColumnValues values{
        {"calcabide", calendar}, {"ano", year},        {"mes", month},
        {"dias", days},          {"dlab", working},    {"dnolab", 31 - count('*') - working},
        {"dsab", count('S')},    {"ddom", count('D')}, {"fnac", count('N')},
        {"faut", count('A')},    {"floc", count('F')}, {"fcon", count('C')},
    };
    int ide = call.query_long(
        {"select ide from calmes where calcabide = ? and ano = ? and mes = ?", calendar, year, month});
    call.save_record("calmes", ide, values);
}

constexpr HttpParam event_fields[] = {
    {"dia", "Día", date, required, "Día relevante en el calendario", accepts_date},
    {"evento", "Evento", text, optional, "Señalar el tipo de día del calendario", accepts_empty_or_one_char},
};

constexpr HttpParam calendar_id{"calendario_ide",
                                "Clave primaria del calendario",
                                integer,
                                optional,
                                "Clave primaria del calendario para realizar actualizaciones",
                                accepts_empty_or_number};
constexpr HttpParam year_parameter{
    "ano", "Año", integer, required, "Año del calendario que se va a actualizar", accepts_year};

constexpr HttpParam code_parameter{"codigo",           "Código", text, required, "Código de calendario",
                                   accepts_sql_free_48};
constexpr HttpParam description{"resumen",       "resumen", text, optional, "Nombre del calendario",
                                accepts_sql_free};
constexpr HttpParam events{"eventos",     "Eventos",   array, optional, "Listado de eventos de calendario",
                           accepts_array, event_fields};

constexpr HttpParam put_parameters[] = {
    calendar_id, code_parameter, description, year_parameter, events,
};

// The months of a year with the days that a request marks in them. Days of other years are passed over,
// but one that cannot be read would leave the year without its holiday.
std::map<int, Days> marked_months(const vti::ivarray& events, int year)
{
    std::map<int, Days> months;
    for (const vti::avariant& element : events) {
        const vti::ibundle* event = element.get_if<vti::ibundle>();
        if (!event)
            throw property_incorrect_exception("Eventos");
        validate_parameters(*event, event_fields);
        int date = date_in(*event, "dia");
        if (date == 0)
            throw property_incorrect_exception("dia");
        if (date / 10000 != year)
            continue;
        vti::idate day = vti::idate::from_yyyymmdd(date);
        int month = date / 100 % 100;
        Days& days = months.try_emplace(month, plain_month(year, month)).first->second;
        char& letter = days[date % 100 - 1];
        letter = plain_letter(day);
        std::string mark = core::str_upper(event->get_string("evento"));
        if (mark.empty() || mark == "*")
            continue;
        if (kinds_of_days.find(mark) == kinds_of_days.npos)
            throw property_incorrect_exception("evento");
        letter = mark[0];
    }
    return months;
}

void put(Call& call)
{
    int calendar = call.integer(calendar_id), year = call.integer(year_parameter);
    call.in_transaction([&] {
        vti::ibundle stored = call.read_row({"select ide, cod, res from calcab where ide = ?", calendar});
        std::string code = call.text(code_parameter, stored.get_string("cod"));
        if (call.query_long({"select count(*) from calcab where ide <> ? and cod = ?", calendar, code}) > 0)
            throw already_exists_exception(code);
        calendar = call.save_record(
            "calcab", calendar, {{"cod", code}, {"res", call.text(description, stored.get_string("res"))}});
        std::map<int, Days> marked = marked_months(call.array(events), year);
        for (int month = 1; month <= 12; ++month) {
            auto days = marked.find(month);
            write_month(call, calendar, year, month,
                        days != marked.end() ? days->second : plain_month(year, month));
        }
    });
}

constexpr HttpParam read_parameters[] = {calendar_id, year_parameter};

// A company without any calendar gets its first one here.
vti::ivarray all_calendars(Call& call)
{
    constexpr std::string_view query =
        "select ide as ide, cod as codigo, res as resumen from calcab order by ide";
    vti::ivarray calendars = call.query_rows(query);
    if (!calendars.empty())
        return calendars;
    call.in_transaction([&] {
        std::string code = call.query_string({"select cod from auxemp where numemp = ?", call.company()});
        if (call.query_rows(query).empty())
            call.save_record("calcab", 0, {{"cod", code}, {"res", "Global"}});
    });
    return call.query_rows(query);
}

int chosen_calendar(const vti::ivarray& calendars, int wanted)
{
    for (const vti::avariant& element : calendars)
        if (int calendar = element.get<vti::ibundle>().get_long("ide"); wanted < 1 || calendar == wanted)
            return calendar;
    throw record_not_found_exception("calendario");
}

std::vector<int> missing_months(Call& call, int calendar, int year)
{
    std::vector<int> missing{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12};
    for (const vti::avariant& month :
         call.query_values({"select mes from calmes where calcabide = ? and ano = ?", calendar, year}))
        std::erase(missing, month.to_long());
    return missing;
}

// A year that is complete is only read, and waits for no writer.
void add_missing_months(Call& call, int calendar, int year)
{
    if (missing_months(call, calendar, year).empty())
        return;
    call.in_transaction([&] {
        for (int month : missing_months(call, calendar, year))
            write_month(call, calendar, year, month, plain_month(year, month));
    });
}

vti::ivarray holidays_of_year(Call& call, int calendar, int year)
{
    vti::ivarray found;
    auto add = [&](const CalendarDay& day) {
        int date = day.date.yyyymmdd();
        found.add(vti::ibundle{{"fechaDesde", date}, {"fechaHasta", date}, {"tipo", day_name(day.letter)}});
    };
    service::read_calendar(call, calendar, {year, 0, 1}, {year, 11, 31}, add, holidays);
    return found;
}

void read(Call& call)
{
    int year = call.integer(year_parameter);
    vti::ivarray calendars = all_calendars(call);
    int calendar = chosen_calendar(calendars, call.integer(calendar_id));
    add_missing_months(call, calendar, year);
    vti::ibundle& data = call.reply().data();
    data["calendarios"] = std::move(calendars);
    data["Calendario"] = holidays_of_year(call, calendar, year);
    data["jornadas"] = call.query_rows(
        {"select caljor.ide as ide, caljor.fec as fecha, e_jor.ide as jornada_ide, e_jor.cod as "
         "jornada_codigo, "
         "e_jor.res as jornada_resumen, e_jor.horent as jornada_hora_entrada, e_jor.horsal as "
         "jornada_hora_salida, "
         "e_jor.hordes as jornada_hora_descanso, e_jor.horcor as jornada_minutos_cortesia, "
         "e_jor.horcomexe as jornada_hora_comienzo_extras, e_jor.horcomext as jornada_hora_termina_extras, "
         "e_jor.horteo as jornada_horas_teoricas "
         "from caljor inner join e_jor on e_jor.ide = caljor.joride "
         "where caljor.calcabide = ? and caljor.fec between ? and ? order by caljor.fec",
         calendar, year * 10000 + 101, year * 10000 + 1231});
}

} // namespace

const Command put_calendar{
    .title = "Añadir/Actualizar un calendario",
    .description = "Agrega o actualiza un calendario",
    .parameters = put_parameters,
    .execute = put,
};

const Command read_calendar{
    .title = "Lectura de un calendario",
    .description = "Si sólo hubiese un calendario se devolvería ese calendario. Si no existiese el "
                   "calendario se crearía "
                   "uno nuevo",
    .parameters = read_parameters,
    .execute = read,
};

} // namespace commands
