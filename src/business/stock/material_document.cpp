#include "business/stock/material_document.hpp"

#include "business/features.hpp"
#include "business/record_fields.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/concepts/line_tables.hpp"

#include <algorithm>

namespace business {

using namespace core;

namespace {

constexpr RecordField<MaterialHeader> header_fields[] = {
    {"tipdoc", &MaterialHeader::tipdoc},
    {"tip1", &MaterialHeader::tip1},
    {"alm1", &MaterialHeader::alm1},
    {"tip2", &MaterialHeader::tip2},
    {"alm2", &MaterialHeader::alm2},
    {"almide", &MaterialHeader::almide},
    {"obride", &MaterialHeader::obride},
    {"entide", &MaterialHeader::entide},
    {"empide", &MaterialHeader::empide},
    {"ctaide", &MaterialHeader::ctaide},
    {"tex", &MaterialHeader::tex},
    {"empidetec", &MaterialHeader::empidetec},
    {"empidesup", &MaterialHeader::empidesup},
    {"fecemi", &MaterialHeader::fecemi},
    {"fecrev", &MaterialHeader::fecrev},
    {"fecplan", &MaterialHeader::fecplan},
    {"fecpre", &MaterialHeader::fecpre},
    {"rev", &MaterialHeader::rev},
    {"famide", &MaterialHeader::famide},
    {"cbswbs", &MaterialHeader::cbswbs},
};

constexpr RecordField<MaterialLine> line_fields[] = {
    {"ide", &MaterialLine::ide},
    {"pos", &MaterialLine::pos},
    {"proide", &MaterialLine::proide},
    {"procod", &MaterialLine::procod},
    {"prores", &MaterialLine::prores},
    {"fabref", &MaterialLine::fabref},
    {"codbar", &MaterialLine::codbar},
    {"pronumser", &MaterialLine::pronumser},
    {"protipinv", &MaterialLine::protipinv},
    {"can", &MaterialLine::can},
    {"pre", &MaterialLine::pre},
    {"tot", &MaterialLine::tot},
    {"serdes", &MaterialLine::serdes},
    {"res", &MaterialLine::res},
    {"tex", &MaterialLine::tex},
    {"cod2", &MaterialLine::cod2},
    {"dto", &MaterialLine::dto},
    {"unimed", &MaterialLine::unimed},
    {"almide", &MaterialLine::almide},
    {"obride", &MaterialLine::obride},
    {"nueusa", &MaterialLine::nueusa},
    {"lot", &MaterialLine::lot},
    {"preven", &MaterialLine::preven},
    {"cancan", &MaterialLine::cancan},
    {"ctaide", &MaterialLine::ctaide},
    {"tipven", &MaterialLine::tipven},
    {"tipane", &MaterialLine::tipane},
    {"fac", &MaterialLine::fac},
    {"usufuetip", &MaterialLine::usufuetip},
    {"formul1", &MaterialLine::formul1},
    {"formul2", &MaterialLine::formul2},
    {"formul3", &MaterialLine::formul3},
    {"formul4", &MaterialLine::formul4},
    {"pre1", &MaterialLine::pre1},
    {"pre2", &MaterialLine::pre2},
    {"pre3", &MaterialLine::pre3},
    {"pre4", &MaterialLine::pre4},
    {"canaco", &MaterialLine::canaco},
    {"canteo", &MaterialLine::canteo},
    {"canbru", &MaterialLine::canbru},
    {"kilom", &MaterialLine::kilom},
    {"paride", &MaterialLine::paride},
    {"cenide", &MaterialLine::cenide},
    {"caaide", &MaterialLine::caaide},
    {"reside", &MaterialLine::reside},
    {"natide", &MaterialLine::natide},
    {"dncide", &MaterialLine::dncide},
    {"dncproide", &MaterialLine::dncproide},
    {"sercod", &MaterialLine::sercod},
    {"texcom", &MaterialLine::texcom},
    {"ubi1", &MaterialLine::ubi1},
    {"ubi2", &MaterialLine::ubi2},
    {"ubi3", &MaterialLine::ubi3},
    {"ubi4", &MaterialLine::ubi4},
    {"ubi5", &MaterialLine::ubi5},
    {"serfec", &MaterialLine::serfec},
    {"tipval", &MaterialLine::tipval},
    {"tipman", &MaterialLine::tipman},
    {"calant", &MaterialLine::calant},
    {"calent", &MaterialLine::calent},
    {"calsal", &MaterialLine::calsal},
    {"calpre", &MaterialLine::calpre},
    {"modcan", &MaterialLine::modcan},
    {"modpre", &MaterialLine::modpre},
    {"rev", &MaterialLine::rev},
    {"famide", &MaterialLine::famide},
    {"prvide", &MaterialLine::prvide},
    {"fec", &MaterialLine::fec},
    {"cbswbs", &MaterialLine::cbswbs},
    {"ao", &MaterialLine::ao},
    {"com", &MaterialLine::com},
    {"divcod", &MaterialLine::divcod},
    {"divcam", &MaterialLine::divcam},
    {"divpre", &MaterialLine::divpre},
};

} // namespace

Status MaterialDocument::load(int id)
{
    header = {};
    lines.clear();
    links.clear();
    rental = {};
    decimals = {};
    if (id == 0)
        return Status::done;
    Cvar type, code, description;
    if (!database_.table("con").read_by_id(id, "tip,cod,res", {&type, &code, &description}))
        return Status::failed;
    if (!is_material_document_type(type.to_int()))
        return error_printf("%s (conide=%d)", translate("Error al obtener el tipo del documento"), id);
    header.ide = id;
    header.tip = type.to_int();
    header.cod = code.to_text();
    header.res = description.to_text();
    if (!read_rental_options() || !read_header() || !read_work_decimals() || !read_lines())
        return Status::failed;
    return read_material_links(database_, header.tip, id, links);
}

Status MaterialDocument::read_rental_options()
{
    if (!is_one_of(header.tip, dictionary::type_code::rental_report, dictionary::type_code::rental_contract))
        return Status::done;
    auto& parameters = database_.parameters();
    const database::Readings readings{database_};
    const std::string role = parameters.get_parameter_text("cta_rolsalvaltip");
    rental.uses_contracts = parameters.get_parameter_int("cta_activo") != 0;
    rental.has_feature = query_feature("[06]");
    Cerror_mute lacking_it_is_no_error;
    rental.has_role = rental.has_feature && !role.empty() && check_role(database_.user(), role);
    return readings.status();
}

Status MaterialDocument::read_header()
{
    database::DbCursor row{database_};
    if (!dictionary::table_of_concept_type(database_, header.tip).open_by_id(header.ide, row))
        return Status::failed;
    if (!row.at_end())
        read_record(header, row, header_fields);
    return Status::done;
}

Status MaterialDocument::read_work_decimals()
{
    if (header.tip != dictionary::type_code::consumption_report)
        return Status::done;
    const database::Readings readings{database_};
    database::LookupCache cache{database_};
    decimals = read_decimals(database_, cache, header.obride);
    return readings.status();
}

Status MaterialDocument::read_lines()
{
    const dictionary::LineTable& table = *dictionary::find_line_table(header.tip);
    std::string products = database_.table(table.name).record().find_field("proide") ? "l.proide" : "0";
    database::DbCursor row{database_};
    if (row.open_cursor(
            {text_printf("select l.*,c.cod as procod,c.res as prores,p.tipcns as pronumser,"
                         "p.tipinv as protipinv,p.fabref,p.codbar from %s l left join con c on c.ide=%s"
                         " left join pro p on p.ide=%s where l.%s=? order by l.pos",
                         table.name, products, products, table.owner),
             header.ide}) != 0)
        return Status::failed;
    for (; !row.at_end(); row.move_next())
        read_record(lines.emplace_back(), row, line_fields);
    return Status::done;
}

bool MaterialDocument::has_links(const MaterialLine& line) const
{
    return std::ranges::any_of(links, [&](const MaterialLink& link) { return link.holds(line.ide); });
}

double MaterialDocument::passed_on(const MaterialLine& line) const
{
    double sum = 0;
    for (const MaterialLink& link : links)
        if (link.holds(line.ide))
            sum += link.quantity;
    return sum;
}

Verdict MaterialDocument::delete_line(std::size_t index)
{
    if (index >= lines.size())
        return Verdict::allowed;
    Verdict verdict = run_asking(database_, owner_, [&] {
        return delete_material_line(database_, header.tip, header.ide, lines[index].ide);
    });
    if (verdict == Verdict::allowed)
        lines.erase(lines.begin() + static_cast<std::ptrdiff_t>(index));
    return verdict;
}

} // namespace business
