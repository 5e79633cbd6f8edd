#include "business/documents/document.hpp"

#include "business/documents/document_fields.hpp"
#include "core/error_record.hpp"
#include "core/text/splitting.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/taxes.hpp"

#include <algorithm>

namespace business {

using namespace core;
using namespace document_type;
using database::DbCursor;

namespace {

Statement chosen_lines(const Document& document)
{
    Statement condition{" where d.docide=?", document.header.ide};
    if (!document.source_lines.empty()) {
        condition.add(" and d.linoriide in (-1");
        for (int line : document.source_lines)
            condition.add(",?", line);
        condition.add(")");
    }
    return condition.add(" order by d.pos");
}

// The lines with what their planning, their requisition and their contract say of them.
Statement lines_of(const Document& document)
{
    std::string lines = document.table_name("pro");
    if (document.is_sales_side())
        return Statement{text_printf("select d.* from %s d", lines)}.add(chosen_lines(document));
    std::string columns = "d.*";
    std::string joins = "left join dncpro n on n.ide=d.dncproide";
    if (document.type() != purchase_offer)
        columns += ",n.ao";
    if (document.type() == purchase_delivery) {
        columns += ",o.can as ORIcan,o.canser as ORIcanser,o.pre as ORIpre,o.dto as ORIdto,o.tot as ORItot,"
                   "o.tar as ORItar,o.tardiv as ORItardiv,o.totdiv as ORItotdiv";
        joins += " left join ctrpro o on o.ide=d.linoriide";
    }
    if (document_stage(document.type()) == Stage::offer) {
        std::string_view requisition = document.type() == purchase_contract
                                           ? "case when d.rqsproide<>0 then d.rqsproide else n.rqsproide end"
                                           : "n.rqsproide";
        columns += ",r.ide as rqslin,r.rev,c.cod as rqscod,c.res as rqsres,"
                   "f.ide as famide,f.cod as famcod,f.res as famres";
        joins += text_printf(" left join auxfam f on f.ide=n.famide left join rqspro r on r.ide=%s"
                             " left join con c on c.ide=r.rqside",
                             requisition);
    }
    return Statement{text_printf("select %s from %s d %s", columns, lines, joins)}.add(
        chosen_lines(document));
}

} // namespace

Status Document::load_document(int id)
{
    lines.clear();
    surcharges.clear();
    header = {};
    has_changed_header = false;
    loaded_exchange_rate = 0;
    needs_vat_operation_ = false;
    cache_.clear();
    if (id == 0)
        return Status::done;
    int type = 0;
    if (!dictionary::read_concept_type(database_, id, type))
        return Status::failed;
    if (!is_commercial_document_type(type))
        return error_printf("%s (conide=%d)", translate("Error al obtener el tipo del documento"), id);
    header.ide = id;
    header.tip = type;
    const database::Readings readings{database_};
    if (!read_parameters() || !read_header() || !read_lines() || !read_surcharges())
        return Status::failed;
    return readings.status();
}

Status Document::read_parameters()
{
    keeps_more_price_decimals = parameter(is_sales_side() ? "divisa_decvmas" : "divisa_decpmas") != 0;
    groups_lines = parameter("dcp_agr_uni") != 0;
    keeps_weights = parameter("ges_manpes") != 0;
    has_line_retentions = is_invoice_type(type()) && parameter("des_imp_lin") != 0;
    uses_direct_analytics = parameter("ana_directa") != 0;
    analytic_rules.clear();
    if (!uses_direct_analytics || parameter("ana_directam") == 0)
        return Status::done;
    std::string rules;
    if (!database_.parameters().get_parameter_long_text("ana_directamm", rules))
        return Status::failed;
    analytic_rules = split_lines(rules);
    return Status::done;
}

// Without its row a document still has its lines.
Status Document::read_header()
{
    DbCursor row{database_};
    if (!table().open_by_id(header.ide, row))
        return Status::failed;
    if (row.at_end())
        return Status::done;
    read_record(header, row, header_fields, type());
    loaded_exchange_rate = header.divcam;
    if (dictionary::uses_typed_tax_ids(database_))
        update_sii_flag(header.entcifpai, header.entcif);
    return Status::done;
}

Status Document::read_lines()
{
    DbCursor row{database_};
    if (row.open_cursor(lines_of(*this)) != 0)
        return Status::failed;
    for (; !row.at_end(); row.move_next())
        read_record<LineRecord>(*lines.emplace_back(std::make_unique<DocumentLine>(*this)), row, line_fields,
                                type());
    if (parameter("desesp_act") == 0) // special breakdowns are not in use
        for (const auto& line : lines)
            line->desesp = 0;
    return Status::done;
}

Status Document::read_surcharges()
{
    DbCursor row{database_};
    if (row.open_cursor({text_printf("select * from %s where docide=? order by pos", table_name("rec")),
                         header.ide}) != 0)
        return Status::failed;
    for (; !row.at_end(); row.move_next())
        read_record<SurchargeRecord>(*surcharges.emplace_back(std::make_unique<DocumentSurcharge>(*this)),
                                     row, surcharge_fields, type());
    return Status::done;
}

int Document::line_index_by_id(int id) const
{
    auto found = std::ranges::find(lines, id, [](const auto& line) { return line->ide; });
    return found == lines.end() ? -1 : static_cast<int>(found - lines.begin());
}

} // namespace business
