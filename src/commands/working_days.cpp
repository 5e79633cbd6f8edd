#include "commands/working_days.hpp"

#include "core/dates/date.hpp"
#include "core/text/characters.hpp"
#include "service/calendar.hpp"
#include "service/call.hpp"

#include <map>

namespace commands {

using namespace service;
using enum ParameterType;
using enum Presence;

namespace {

constexpr ErrorText exit_before_entry_exception{428, 11, "¿Sales antes que entras?"};
constexpr ErrorText date_range_exception{428, 12, "Fecha desde mayor que hasta"};
constexpr ErrorText year_period_exception{428, 13, "El año es incompatible conlas fecha del periodo"};

constexpr HttpParam id_parameter{
    "ide", "Clave primaria", integer, optional, "Clave primaria de la jornada", accepts_empty_or_number};
constexpr HttpParam code_parameter{
    "codigo", "Código", text, required, "Código exclusivo de la jornada", accepts_sql_free_1_48};
constexpr HttpParam description{
    "resumen", "Resumen", text, required, "Resumen descriptivo de la jornada", accepts_sql_free_1_255};
constexpr HttpParam entry_time{
    "hora_entrada", "Hora Entrada", time, required, "Hora de comienzo de la jornada", accepts_time};
constexpr HttpParam exit_time{
    "hora_salida", "Hora Salida", time, required, "Hora de finalización de la jornada", accepts_time};
constexpr HttpParam rest_minutes{"minutos_descanso", "Minutos Descanso",   integer,
                                 optional,           "Tiempo de descanso", accepts_text48};
constexpr HttpParam overtime_begin{"hora_comienzo_extras",
                                   "Comienzo extras",
                                   time,
                                   optional,
                                   "Hora de comienzo de la contabilización de horas extras",
                                   accepts_time};
constexpr HttpParam overtime_end{"hora_termina_extras",
                                 "Termina extras",
                                 time,
                                 optional,
                                 "Hora de finalización de la contabilización de horas extras",
                                 accepts_time};

constexpr Undeclared courtesy_minutes{"minutos_cortesia"}; // declared with an accent

constexpr HttpParam put_parameters[] = {
    id_parameter,
    code_parameter,
    description,
    entry_time,
    exit_time,
    rest_minutes,
    {"minutos_cortesía", "Minutos Cortesía", integer, optional, "Minutos de cortesía para entradas y salidas",
     accepts_text48},
    overtime_begin,
    overtime_end,
};

constexpr int minutes_of_day = 24 * 60;

bool is_time_of_day(int time)
{
    return time / 10000 < 24 && time / 100 % 100 < 60 && time % 100 < 60;
}

bool is_part_of_day(int minutes)
{
    return minutes < minutes_of_day;
}

// The declarations let any number of the right length pass.
void check_times(const Call& call)
{
    constexpr std::pair<ParameterName, bool (*)(int)> checks[] = {
        {entry_time, is_time_of_day},   {exit_time, is_time_of_day},    {overtime_begin, is_time_of_day},
        {overtime_end, is_time_of_day}, {rest_minutes, is_part_of_day}, {courtesy_minutes, is_part_of_day},
    };
    for (auto [name, is_right] : checks)
        if (std::string value = call.text(name);
            !value.empty() && !(accepts_non_negative.accepts(value) && is_right(call.integer(name))))
            throw property_incorrect_exception(name.text);
}

// Hours are kept as hhmmss numbers. What the request leaves out stays as it is.
void write_working_day(Call& call)
{
    int id = call.integer(id_parameter), entry = call.integer(entry_time), exit = call.integer(exit_time);
    if (entry > exit)
        throw exit_before_entry_exception();
    std::string code = call.text(code_parameter);
    if (id == 0 && call.query_long({"select count(*) from e_jor where cod = ?", code}) > 0)
        throw already_exists_exception(code);

    vti::ibundle stored =
        call.read_row({"select hordes, horcor, horcomexe, horcomext from e_jor where ide = ?", id});
    int rest = stored.get_long("hordes"), courtesy = stored.get_long("horcor");
    if (call.has(rest_minutes))
        rest = core::time_make(0, call.integer(rest_minutes), 0);
    if (call.has(courtesy_minutes)) // as they are: lists answer the same number
        courtesy = call.integer(courtesy_minutes);
    int work = core::time_to_seconds(exit) - core::time_to_seconds(entry) - core::time_to_seconds(rest);

    database::ColumnValues values{
        {"res", call.text(description)},
        {"horent", entry},
        {"horsal", exit},
        {"hordes", rest},
        {"horcor", courtesy},
        {"horcomexe", call.integer(overtime_begin, stored.get_long("horcomexe"))},
        {"horcomext", call.integer(overtime_end, stored.get_long("horcomext"))},
        {"horteo", core::seconds_to_time(std::max(work, 0))},
    };
    if (id == 0)
        values.set("cod", code);
    call.save_record("e_jor", id, values);
}

void put(Call& call)
{
    check_times(call);
    // The declaration lets more pass than the table takes.
    if (!accepts_text48.accepts(call.text(description)))
        throw property_incorrect_exception("Resumen");
    call.in_transaction([&] { write_working_day(call); });
}

void list(Call& call)
{
    call.reply().data_array() = call.query_rows(
        "select ide as ide, cod as codigo, res as resumen, horent as hora_entrada, horsal as hora_salida, "
        "hordes as hora_descanso, horcor as minutos_cortesia, horcomexe as hora_comienzo_extras, "
        "horcomext as hora_termina_extras, horteo as horas_teoricas from e_jor order by ide");
}

constexpr HttpParam period_fields[] = {
    {"jornada_ide", "Clave primaria de la jornada", integer, required, "Clave primaria de la jornada",
     accepts_non_negative},
    {"fecha_desde", "Fecha Desde", date, optional, "Fecha inicio del periodo", accepts_date},
    {"fecha_hasta", "Fecha Hasta", date, optional, "Fecha fin del periodo", accepts_date},
    {"fecha", "Fecha", date, optional, "Fecha de un día único. Tendrá preferencia", accepts_date},
    {"mes", "Mes", integer, optional, "Mes al que se desea aplicar la oferta", accepts_month},
    {"dia_semana", "Dia", none, optional,
     "Aplica la jornada a todos los días de la semana equivalentes LMXJVSD", accepts_weekday_letter},
};

constexpr HttpParam calendar_parameter{"calendario_ide",
                                       "Clave primaria del calendario",
                                       integer,
                                       required,
                                       "Clave primaria del calendario para realizar actualizaciones",
                                       accepts_text48};
constexpr HttpParam year_parameter{
    "ano", "Año", integer, required, "Año en el que se van a realizar los cambios", accepts_year};
constexpr HttpParam periods{"periodos",    "Periodos",   array, optional, "Listado de periodos para asignar",
                            accepts_array, period_fields};

constexpr HttpParam assign_parameters[] = {
    calendar_parameter,
    year_parameter,
    periods,
};

struct Days {
    int from; // yyyymmdd
    int to;
    int step = 1;
};

// One day, the days between two, or else those of a month or of the year: all, or the same day of
// every week.
Days days_of(const vti::ibundle& period, int year)
{
    if (int date = date_in(period, "fecha"); date != 0)
        return {date, date};
    Days days{date_in(period, "fecha_desde"), date_in(period, "fecha_hasta")};
    if (days.from != 0 && days.to != 0)
        return days;

    int month = period.get_long("mes");
    if (month < 1)
        days = {core::date_make(1, 1, year), core::date_make(31, 12, year)};
    else
        days = {core::date_make(1, month, year),
                core::date_make(core::days_in_month(month, year), month, year)};
    std::string letter = core::str_upper(period.get_string("dia_semana").substr(0, 1));
    if (letter.empty())
        return days;
    int weekday = static_cast<int>(std::string_view{"LMXJVSD"}.find(letter));
    if (weekday < 0)
        throw property_incorrect_exception("dia_semana");
    days.from = core::date_add(days.from, (weekday - core::date_weekday(days.from) + 7) % 7);
    days.step = 7;
    return days;
}

// The rows of those dates of a year that have one.
std::map<int, int> assigned_dates(Call& call, int calendar, int year)
{
    std::map<int, int> rows;
    call.each_row({"select fec, ide from caljor where calcabide = ? and reside = 0 and fec between ? and ?",
                   calendar, core::date_make(1, 1, year), core::date_make(31, 12, year)},
                  [&](const RowReader& row) {
                      rows[row.value(0).to_long()] = row.value(1).to_long();
                      return true;
                  });
    return rows;
}

// A period that says nothing, or nothing that can be read, would stand for the whole year.
const vti::ibundle& checked_period(const vti::avariant& element)
{
    const vti::ibundle* period = element.get_if<vti::ibundle>();
    if (!period)
        throw property_incorrect_exception("Periodos");
    validate_parameters(*period, period_fields);
    return *period;
}

// The working day of each date that the periods name; of two periods the later one counts.
std::map<int, int> wanted_dates(Call& call, int year)
{
    std::map<int, int> wanted;
    for (const vti::avariant& element : call.array(periods)) {
        const vti::ibundle& period = checked_period(element);
        Days days = days_of(period, year);
        if (days.to < days.from)
            throw date_range_exception();
        if (days.from / 10000 != year || days.to / 10000 != year)
            throw year_period_exception();
        int working_day = period.get_long("jornada_ide");
        if (working_day != 0)
            call.require_row({"select count(*) from e_jor where ide = ?", working_day}, "jornada");
        for (int date = days.from; date <= days.to; date = core::date_add(date, days.step))
            wanted[date] = working_day;
    }
    return wanted;
}

void assign(Call& call)
{
    int calendar = call.integer(calendar_parameter), year = call.integer(year_parameter);
    // Dates that point at no row would fall to whoever gets its id later.
    call.require_row({"select count(*) from calcab where ide = ?", calendar}, "calendario");
    std::map<int, int> wanted = wanted_dates(call, year);
    call.in_transaction([&] {
        std::map<int, int> rows = assigned_dates(call, calendar, year);
        for (auto [date, working_day] : wanted)
            call.save_record(
                "caljor", rows[date],
                {{"calcabide", calendar}, {"joride", working_day}, {"reside", 0}, {"fec", date}});
    });
}

} // namespace

const Command put_working_day{
    .title = "Agrega/modifica un registro de jornadas a la base de datos",
    .description = "Agrega/modifica un registro de jornadas a la base de datos",
    .parameters = put_parameters,
    .execute = put,
};

const Command working_day_list{
    .title = "Listado de jorandas definidas en base de datos",
    .description = "Listado de jornadas definidas en base de datos",
    .data = ReplyData::array,
    .execute = list,
};

const Command assign_working_days{
    .title = "Asigna jornadas al calendario",
    .description = "Asigna jornadas al calendario",
    .parameters = assign_parameters,
    .execute = assign,
};

} // namespace commands
