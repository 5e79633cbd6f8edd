#include "business/works/budgets.hpp"
#include "dictionary/concepts/concept_lookup.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <algorithm>

namespace business {

namespace type_code = dictionary::type_code;

namespace {

// What a line names both by its id and by its code: a concept of a type, or a row of a table of codes.
struct CodedColumn {
    std::string_view column;
    std::string_view table;
    int concept_type;
    int BudgetLine::*id;
    std::string BudgetLine::*code;
    std::string BudgetLine::*description = nullptr;
};

constexpr CodedColumn coded_columns[] = {
    {"proide", "con", type_code::product, &BudgetLine::proide, &BudgetLine::proidecod},
    {"cenide", "con", type_code::cost_centre, &BudgetLine::cenide, &BudgetLine::cenidecod},
    {"caaide", "con", type_code::analytic_account, &BudgetLine::caaide, &BudgetLine::caaidecod},
    {"entide", "con", type_code::supplier, &BudgetLine::entide, &BudgetLine::entidecod},
    {"natide", "auxpronat", 0, &BudgetLine::natide, &BudgetLine::natidecod, &BudgetLine::natideres},
    {"famide", "auxfam", 0, &BudgetLine::famide, &BudgetLine::famidecod, &BudgetLine::famideres},
    {"gpcide", "auxgpc", 0, &BudgetLine::gpcide, &BudgetLine::gpcidecod, &BudgetLine::gpcideres},
};

core::Read<int> find_id(CompanyDatabase& database, const CodedColumn& column, std::string_view code)
{
    if (column.concept_type != 0)
        return dictionary::find_concept_by_code(database, code, column.concept_type);
    database::TableDefinition table = database.table(column.table);
    return table.record().kind == database::TableKind::typed_code ? table.find_id_by_code_in_company(code)
                                                                  : table.find_id_by_code(code);
}

} // namespace

Status Budget::find_ids(BudgetLine& line)
{
    for (const CodedColumn& column : coded_columns) {
        const std::string& code = line.*column.code;
        if (line.*column.id != 0 || code.empty())
            continue;
        const core::Read<int> id = find_id(database_, column, code);
        if (!id)
            return Status::failed;
        line.*column.id = *id;
    }
    return Status::done;
}

Status Budget::read_code(BudgetLine& line, std::string_view column)
{
    auto coded = std::ranges::find(coded_columns, column, &CodedColumn::column);
    if (coded == std::end(coded_columns))
        return Status::done;
    const database::Readings readings{database_};
    line.*coded->code = cache_.get(coded->table, "cod", line.*coded->id).to_text();
    if (coded->description)
        line.*coded->description = cache_.get(coded->table, "res", line.*coded->id).to_text();
    return readings.status();
}

} // namespace business
