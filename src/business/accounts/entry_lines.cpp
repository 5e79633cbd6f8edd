#include "business/accounts/entry_lines.hpp"

#include "business/record_fields.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_columns.hpp"

#include <algorithm>
#include <array>

namespace business {

using namespace core;

namespace {

constexpr RecordField<EntryLine> fields[] = {
    {"ide", &EntryLine::ide},       {"asiide", &EntryLine::asiide}, {"paside", &EntryLine::paside},
    {"fec", &EntryLine::fec},       {"cod", &EntryLine::cod},       {"cueide", &EntryLine::cueide},
    {"cuecod", &EntryLine::cuecod}, {"cueres", &EntryLine::cueres}, {"cuefecbaj", &EntryLine::cuefecbaj},
    {"deb", &EntryLine::deb},       {"hab", &EntryLine::hab},       {"res", &EntryLine::res},
    {"tex", &EntryLine::tex},       {"pun", &EntryLine::pun},       {"concil", &EntryLine::concil},
    {"cenide", &EntryLine::cenide}, {"empide", &EntryLine::empide}, {"anacueide", &EntryLine::anacueide},
    {"cencod", &EntryLine::cencod}, {"cenres", &EntryLine::cenres}, {"empcod", &EntryLine::empcod},
    {"empres", &EntryLine::empres}, {"anacod", &EntryLine::anacod}, {"anares", &EntryLine::anares},
    {"pexide", &EntryLine::pexide}, {"pdpide", &EntryLine::pdpide}, {"pcaide", &EntryLine::pcaide},
    {"pcatip", &EntryLine::pcatip}, {"claasi", &EntryLine::claasi}, {"doc", &EntryLine::doc},
    {"jus", &EntryLine::jus},       {"info", &EntryLine::info},     {"doctip", &EntryLine::doctip},
    {"docser", &EntryLine::docser}, {"docnum", &EntryLine::docnum}, {"cptide", &EntryLine::cptide},
    {"fecven", &EntryLine::fecven}, {"canal", &EntryLine::canal},   {"fec1", &EntryLine::fec1},
    {"num1", &EntryLine::num1},     {"tex1", &EntryLine::tex1},
};

Status read_lines(CompanyDatabase& database, std::string_view query, int id, LoadedEntry& entry)
{
    entry = {id, {}};
    return id == 0 ? Status::done : read_records(database, {query, id}, entry.lines, fields);
}

} // namespace

Status load_journal_entry(CompanyDatabase& database, int id, LoadedEntry& entry)
{
    return read_lines(database,
                      "select l.*,a.cod as cuecod,a.res as cueres,a.fecbaj as cuefecbaj,"
                      "c.cod as cencod,c.res as cenres,e.cod as empcod,e.res as empres,"
                      "n.cod as anacod,n.res as anares from apu l left join con a on a.ide=l.cueide"
                      " left join con c on c.ide=l.cenide left join con e on e.ide=l.empide"
                      " left join con n on n.ide=l.anacueide where l.asiide=? order by l.pos",
                      id, entry);
}

Status load_budget_entry(CompanyDatabase& database, int id, LoadedEntry& entry)
{
    return read_lines(database,
                      "select l.*,a.cod as cuecod,a.res as cueres from pasapu l"
                      " left join con a on a.ide=l.pcaide where l.paside=? order by l.pos",
                      id, entry);
}

bool is_special_entry(CompanyDatabase& database, std::string_view code)
{
    return std::ranges::any_of(
        std::array{"asiapecod", "asiregcod", "asiciecod", "asig89cod"}, [&](std::string_view parameter) {
            std::string beginning = database.parameters().get_parameter_text(parameter);
            return !beginning.empty() && code.starts_with(beginning);
        });
}

bool is_locked(CompanyDatabase& database, int entry, const EntryLine& line, SpecialEntries special)
{
    auto is_on = [&](std::string_view code) { return database.parameters().get_parameter_int(code) != 0; };
    bool is_kept = (line.pun != 0 && is_on("may_nomodpun")) || (line.concil != 0 && is_on("may_nomodcon"));
    if (!is_kept || (special == SpecialEntries::exempt && is_special_entry(database, line.cod)))
        return false;
    error_printf("%s\n\n%s\n(%s)",
                 translate("El apunte está punteado o conciliado, no se puede eliminar ni modificar.\n"
                           "Debe antes eliminar el punteo desde la ventana de mayor"),
                 dictionary::concept_code_and_description(database, entry),
                 dictionary::concept_code_and_description(database, line.cueide));
    return true;
}

} // namespace business
