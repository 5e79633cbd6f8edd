#include "upgrade/migrations/coefficients_upgrade.hpp"

#include "business/works/standard_coefficients.hpp"
#include "core/text/splitting.hpp"
#include "core/text/text_search.hpp"
#include "upgrade/upgrade.hpp"

namespace upgrade {

using namespace core;

namespace {

struct OldCoefficients {
    std::string_view table;
    std::string_view work;    // the column with the id of the work
    std::string_view columns; // a number for each, or one text "gg=13;bi=6"
};
constexpr std::string_view numbers = "coeact,coegen,coeben,coebaj,coe1,coe2,coe3,coe4";
constexpr OldCoefficients old_coefficients[] = {
    {"obr", "ide", numbers},
    {"obrctr", "obride", numbers},
    {"obrfasamb", "obride", "coeficval"},
};

business::StandardCoefficients standard_coefficients(std::span<const Cvar> columns)
{
    business::StandardCoefficients values{};
    if (columns.size() == values.size()) {
        std::ranges::transform(columns, values.begin(), &Cvar::to_double);
        return values;
    }
    constexpr std::string_view names[] = {"gg", "bi", "ba", "c1", "c2", "c3", "c4"};
    for (std::size_t i = 0; i < std::size(names); ++i)
        values[i + 1] = business::coefficient_text_value(columns[0].to_text(), names[i]);
    return values;
}

// Answers how many rows have coefficients.
int convert_table(Upgrade& upgrade, const OldCoefficients& old)
{
    CompanyDatabase& database = upgrade.database;
    std::string key = old.work == "ide" ? "ide" : text_printf("ide,%s", old.work);
    ValueRows rows;
    upgrade.report(
        database.query_values(
            text_printf("select ide,(select con.emp from con where con.ide=o.%s),%s from %s o order by ide",
                        old.work, old.columns,
                        upgrade.with_columns(old.table, text_printf("%s,%s", key, old.columns))),
            rows),
        old.table);
    int changed = 0;
    for (const std::vector<Cvar>& row : rows)
        upgrade.convert_row(row_name(old.table, row[0].to_int()), [&]() -> Status {
            std::vector<business::CoefficientEntry> entries;
            if (!read_standard_coefficients(database, row[1].to_int(),
                                            standard_coefficients(std::span{row}.subspan(2)), entries))
                return Status::failed;
            if (entries.empty())
                return Status::done;
            ++changed;
            return database.table(old.table).write_column(row[0].to_int(), "coestr",
                                                          business::coefficients_text(entries));
        });
    return changed;
}

} // namespace

void convert_coefficients(Upgrade& upgrade)
{
    for (const OldCoefficients& old : old_coefficients) {
        if (upgrade.count(text_printf("select count(*) from %s where coestr is not null", old.table)) != 0)
            continue;
        int changed = convert_table(upgrade, old);
        upgrade.log(text_printf("%s: %s (%d)", old.table, translate("Chequeo coeficientes"), changed));
    }
}

void drop_old_coefficients(Upgrade& upgrade)
{
    if (!upgrade.counts_none(text_printf("select count(*) from %s o where coestr is null and (%s<>0)",
                                         upgrade.with_columns("obr", text_printf("coestr,%s", numbers)),
                                         str_replace(numbers, ",", "<>0 or "))))
        return trace_printf("%s: %s\n", translate("AVISO"),
                            translate("Obras con coeficientes sin convertir: se conservan sus columnas"));
    for (const std::string& column : split_at(numbers, ','))
        upgrade.drop_column(column, "obr");
}

} // namespace upgrade
