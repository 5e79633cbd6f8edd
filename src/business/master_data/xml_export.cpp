#include "business/master_data/xml_export.hpp"

#include "core/text/text_printf.hpp"
#include "database/cursor.hpp"
#include "dictionary/concepts/concept_columns.hpp"

#include <deque>
#include <set>

namespace business {

using namespace core;
using database::TableRecord;

namespace {

constexpr int farthest = 20; // references away from the first record

struct DetailTable {
    std::string_view master;
    std::string_view rows;
    std::string_view link; // their column with the id of the master
};

constexpr DetailTable detail_tables[] = {
    {"asi", "apu", "asiide"},
    {"dcf", "dcfpro", "docide"},
    {"dcf", "dcfrec", "docide"},
    {"inv", "iam", "invide"},
    {"inv", "ham", "invide"},
    {"auxcur", "e_concur", "curide"},
    {"e_cst", "e_cstcst", "cstide"},
    {"e_tbc", "e_bascot", "tbcide"},
    {"e_tbc", "e_hisbas", "tbcide"},
    {"e_ttc", "e_tipcot", "ttcide"},
    {"e_ttc", "e_histip", "ttcide"},
    {"e_ttc", "e_epicot", "ttcide"},
    {"e_ttc", "e_hisepi", "ttcide"},
    {"e_priact", "e_hispac", "priactide"},
    {"e_priocu", "e_hispoc", "priocuide"},
    {"auxmod", "e_porret", "modide"},
    {"e_bon", "e_bonpor", "bonide"},
    {"e_cnv", "e_cnvss", "cnvide"},
    {"e_cnv", "e_cnvac", "cnvide"},
    {"e_cnv", "e_cnvpag", "cnvide"},
    {"e_cnv", "e_cnvcon", "cnvide"},
    {"e_cnv", "e_cnvniv", "cnvide"},
    {"e_cnv", "e_cnvcso", "cnvide"},
    {"e_cnvniv", "e_nivcon", "nivide"},
    {"e_cnvniv", "e_nivcat", "nivide"},
    {"e_tre", "e_treele", "treide"},
    {"e_cso", "e_csotip", "csoide"},
    {"s_sii", "s_siiele", "siiide"},
    {"tbai", "tbaiele", "tbaiide"},
};

// Near records are collected first, so that the limit cuts nothing that a shorter way leads to.
class Collection {
public:
    Collection(CompanyDatabase& database, std::vector<ExportRecord>& records)
        : database_(database)
        , records_(records)
        , known_(records.begin(), records.end())
    {
    }

    Status collect(const ExportRecord& first)
    {
        add(first, 0, Details::with);
        for (; !waiting_.empty(); waiting_.pop_front())
            if (!follow(waiting_.front()))
                return Status::failed;
        return Status::done;
    }

private:
    enum class Details { with, without };
    struct Waiting {
        ExportRecord record;
        int distance;
        Details details;
    };

    void add(const ExportRecord& record, int distance, Details details)
    {
        if (record.id == 0 || distance >= farthest || !known_.insert(record).second)
            return;
        records_.push_back(record);
        waiting_.push_back({record, distance, details});
    }

    Status follow(const Waiting& from)
    {
        const auto& [table, id] = from.record;
        database::DbCursor row{database_};
        if (row.open_cursor({text_printf("select * from %s where ide=?", table->name), id}) != 0)
            return Status::failed;
        if (row.at_end())
            return Status::done;
        for (const database::FieldRecord& field : table->fields)
            if (field.reference) {
                int referred = row.value(field.name).to_int();
                add({field.reference, referred}, from.distance + 1, Details::with);
                if (!field.reference->base.empty())
                    add({&record_of(field.reference->base), referred}, from.distance + 1, Details::without);
            }
        if (from.details == Details::without)
            return Status::done;
        if (table->kind == database::TableKind::concept_master) {
            const TableRecord& own =
                dictionary::table_of_concept_type(database_, row.value("tip").to_int()).record();
            add({&own, id}, from.distance + 1, Details::without);
        }
        return add_details(from);
    }

    Status add_details(const Waiting& from)
    {
        for (const auto& [master, rows, link] : detail_tables) {
            if (master != from.record.table->name)
                continue;
            const TableRecord& table = record_of(rows);
            std::vector<int> ids;
            if (database_.query_int_list({text_printf("select ide from %s where %s=? order by %s", rows, link,
                                                      table.order.empty() ? "ide" : table.order),
                                          from.record.id},
                                         ids) != 0)
                return Status::failed;
            for (int id : ids)
                add({&table, id}, from.distance + 1, Details::with);
        }
        return Status::done;
    }

    const TableRecord& record_of(std::string_view name) { return database_.table(name).record(); }

    CompanyDatabase& database_;
    std::vector<ExportRecord>& records_;
    std::set<ExportRecord> known_;
    std::deque<Waiting> waiting_;
};

} // namespace

Status collect_export_records(CompanyDatabase& database, std::string_view table, int id,
                              std::vector<ExportRecord>& records)
{
    return Collection{database, records}.collect({&database.table(table).record(), id});
}

} // namespace business
