#include "dictionary/concepts/subtype_catalogue.hpp"

#include "dictionary/company_database.hpp"

#include <algorithm>

namespace dictionary {

Status SubtypeCatalogue::load()
{
    clear();
    if (!database_.is_open())
        return Status::done;
    database::ValueRows rows;
    if (database_.query_values({"select tip,subtip,ico,cod,res,rolacc,roledi,cladef from consubtip "
                                "WHERE emp IN (0,?) order by tip,pos",
                                database_.current_company()},
                               rows) != 0)
        return Status::failed;
    for (auto& row : rows)
        subtypes_.push_back({row[0].to_int(), row[1].to_int(), row[2].to_text(), row[3].to_text(),
                             row[4].to_text(), row[5].to_text(), row[6].to_text(), row[7].to_int()});
    stamp_ = database_.stamp();
    return Status::done;
}

const ConceptSubtype* SubtypeCatalogue::find(int type, int subtype)
{
    if (stamp_ != database_.stamp() && !load())
        database_.count_failed_read();
    auto found = std::ranges::find_if(subtypes_, [&](const ConceptSubtype& entry) {
        return entry.type == type && entry.subtype == subtype;
    });
    return found == subtypes_.end() ? nullptr : &*found;
}

void SubtypeCatalogue::clear()
{
    subtypes_.clear();
    stamp_ = 0;
}

} // namespace dictionary
