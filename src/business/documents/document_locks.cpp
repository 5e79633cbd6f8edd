#include "business/documents/document_locks.hpp"

#include "business/document_types.hpp"
#include "core/text/text_printf.hpp"

#include <map>
#include <set>

namespace business {

using core::text_printf;

namespace {

// "(3,7)": an invoice may have more sources than a statement may have values.
std::string id_list(const std::set<int>& ids)
{
    std::string list;
    for (int id : ids)
        list += text_printf("%c%d", list.empty() ? '(' : ',', id);
    return list + ')';
}

} // namespace

Status lock_with_sources(dictionary::CompanyDatabase& database, int type, int document)
{
    if (!is_commercial_document_type(type) || document == 0)
        return Status::done;
    std::set<int> documents{document};
    std::map<int, std::set<int>> unread{{type, {document}}}; // by their type
    while (!unread.empty()) {
        const auto next = unread.extract(unread.begin());
        database::ValueRows sources;
        if (database.query_values(
                text_printf("select distinct docoritip,docoriide from %s where docide in %s",
                            line_table_name(next.key()), id_list(next.mapped())),
                sources) != 0)
            return Status::failed;
        for (const auto& row : sources) {
            const int source_type = row[0].to_int(), source = row[1].to_int();
            if (is_commercial_document_type(source_type) && source != 0 && documents.insert(source).second)
                unread[source_type].insert(source);
        }
    }
    return database.execute_sql("update con set tip=tip where ide in " + id_list(documents));
}

} // namespace business
