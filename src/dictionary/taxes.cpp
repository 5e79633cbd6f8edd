#include "dictionary/taxes.hpp"

#include "core/text/text_printf.hpp"
#include "dictionary/company_database.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_lookup.hpp"
#include "dictionary/concepts/concept_types.hpp"

namespace dictionary {

using namespace core;
using database::LookupCache;

namespace {

constexpr int most_replacements = 20; // records may go round in a circle

// The rate that the works contract or else the work asks for.
Read<int> vat_of_work(const VatOfLine& line, LookupCache& cache)
{
    for (auto [table, id] : {std::pair{"obrctr", line.work_contract}, {"obr", line.work}}) {
        Cvar vat;
        if (id != 0 && !cache.lookup(table, "ivaide", id, vat))
            return Read<int>::failed();
        if (vat.to_int() != 0)
            return vat.to_int();
    }
    return 0;
}

Read<int> vat_of_entity(CompanyDatabase& database, Trade trade, int entity)
{
    Cvar vat;
    if (!read_concept_subtype_column(database, entity, "ivaide", vat))
        return Read<int>::failed();
    if (vat.to_int() != 0)
        return vat.to_int();
    std::string_view code = trade == Trade::sales ? "cuevenivacod" : "cuecomivacod";
    return find_concept_by_code(database, database.parameters().get_parameter_text(code),
                                type_code::vat_rate);
}

} // namespace

Read<int> vat_for_line(CompanyDatabase& database, Trade trade, const VatOfLine& line, LookupCache& cache)
{
    Read<int> vat = vat_of_work(line, cache);
    const bool may_be_outdated = vat && *vat != 0;
    if (vat && *vat == 0)
        vat = vat_of_entity(database, trade, line.entity);
    if (!vat || *vat == 0 || line.date == 0)
        return vat;
    if (may_be_outdated) {
        const Read<int> later = vat_in_force_forward(*vat, line.date, cache);
        if (!later)
            return later;
        if (*later != 0)
            vat = later;
    }
    const Read<int> earlier = vat_replacement_at(*vat, line.date, cache);
    return !earlier || *earlier != 0 ? earlier : vat;
}

Read<int> vat_in_force_forward(int vat, int date, LookupCache& cache)
{
    int in_force = 0;
    for (int step = 0; step < most_replacements; ++step) {
        Cvar next;
        Cvar since;
        if (!cache.lookup("iva", "nueivaide", vat, next) || !cache.lookup("iva", "nueivafec", vat, since))
            return Read<int>::failed();
        if (next.to_int() == 0 || since.to_int() >= date)
            break;
        in_force = vat = next.to_int();
    }
    return in_force;
}

Read<int> vat_replacement_at(int vat, int date, LookupCache& cache)
{
    int in_force = 0;
    for (int step = 0; step < most_replacements; ++step) {
        Cvar replaced;
        if (!cache.lookup_sql(
                text_printf("ivant.%d.%d", vat, date),
                {"select ide from iva where nueivaide=? and nueivafec>0 and ?<=nueivafec", vat, date},
                replaced))
            return Read<int>::failed();
        if (replaced.to_int() == 0)
            break;
        in_force = vat = replaced.to_int();
    }
    return in_force;
}

bool uses_typed_tax_ids(CompanyDatabase& database)
{
    std::string country = database.parameters().get_parameter_text("pais_cod");
    return database::same_name(country, "mx") || database::same_name(country, "pe");
}

} // namespace dictionary
