#include "business/documents/document.hpp"

#include "core/error_record.hpp"
#include "core/translation/translation.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_states.hpp"
#include "dictionary/taxes.hpp"

// New lines and surcharges of a document.
namespace business {

using namespace core;

namespace {

Read<int> next_line_number(Document& document)
{
    const Statement query{
        text_printf("select max(numlin) from %s where docide=?", document.table_name("pro")),
        document.header.ide};
    const Read<int> last = database::read_value<int>(document.database(), query);
    return last ? *last + 1 : last;
}

Status set_vat_of_new_line(DocumentLine& line)
{
    const core::Read<int> vat = line.document().usual_vat(line.document().header.entide);
    return vat ? line.set_vat(*vat) : Status::failed;
}

// What nothing else follows from.
Status set_own_columns(DocumentLine& line)
{
    Document& document = line.document();
    ColumnValues values;
    if (document_stage(document.type()) == Stage::offer && !document.is_sales_side()) {
        const Read<int> number = next_line_number(document);
        if (!number)
            return Status::failed;
        values.set("numlin", *number);
    }
    if (document.is_sales_side()) {
        values.set("ageide", document.header.ageide);
        values.set("agecom", document.header.agecom);
    }
    if (document.parameter("fac_fecimp") != 0)
        values.set("fecimp", document.date());
    return line.save(values);
}

Status take_work(DocumentLine& line)
{
    const Document& document = line.document();
    const int work = document.header.obride;
    if (work == 0)
        return Status::done;
    Verdict is_open = dictionary::check_concept_state(document.database(), work, document.type());
    if (is_open != Verdict::refused)
        return is_open == Verdict::allowed ? line.set_work(work) : Status::failed;
    if (document.owner == Owner::user)
        warn_afterwards(translate("La obra está cerrada"),
                        text_printf("%s\n\n%s",
                                    translate("La obra está cerrada. Se deja en blanco en la nueva linea"),
                                    dictionary::concept_code_and_description(document.database(), work)));
    return Status::done;
}

// A new line takes from its document what the document has.
Status take_header(DocumentLine& line)
{
    Document& document = line.document();
    CompanyDatabase& database = document.database();
    const DocumentHeader& header = document.header;
    const core::Read<int> account = dictionary::account_for_entity(database, document.trade(), header.entide);
    if (!account || !set_vat_of_new_line(line) || !set_own_columns(line) ||
        !line.set_cost_centre(header.cenide, false) || !line.set_analytic_account(header.caaide, false) ||
        !line.set_account(*account) || !take_work(line) || !line.set_warehouse(header.almide))
        return Status::failed;
    if (document.is_sales_side())
        return Status::done;
    Cvar nature;
    if (!dictionary::read_concept_subtype_column(database, header.entide, "natide", nature))
        return Status::failed;
    return nature.to_bool() ? line.set_nature(nature.to_int()) : Status::done;
}

Status take_header(DocumentSurcharge&)
{
    return Status::done;
}

// Makes the row and its record, before the one at the position or at the end.
template <typename Part>
Status add_part(Document& document, const TableDefinition& table, std::vector<std::unique_ptr<Part>>& parts,
                int position)
{
    return document.store_change([&] {
        auto part = std::make_unique<Part>(document);
        const core::Read<int> id = table.create_with_keys(document.header.ide);
        bool is_inserted = position >= 0 && position < std::ssize(parts);
        if (!id || (is_inserted && !table.move_row(*id, parts[position]->ide, document.header.ide)))
            return Status::failed;
        part->ide = *id;
        return take_header(
            **parts.insert(is_inserted ? parts.begin() + position : parts.end(), std::move(part)));
    });
}

} // namespace

Read<int> Document::usual_vat(int entity) const
{
    dictionary::VatOfLine asked{.entity = entity, .date = date()};
    if (is_sales_side()) {
        asked.work_contract = header.ctride;
        asked.work = header.obride;
    }
    return dictionary::vat_for_line(database_, trade(), asked, cache_);
}

Status Document::add_line(int position)
{
    return is_loaded() ? add_part(*this, line_table(), lines, position) : error_text("E0802181252");
}

Status Document::add_surcharge(int position)
{
    return is_loaded() ? add_part(*this, surcharge_table(), surcharges, position) : error_text("E0802181252");
}

} // namespace business
