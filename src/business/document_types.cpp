#include "business/document_types.hpp"

#include "dictionary/concepts/line_tables.hpp"

namespace business {

std::string line_table_name(int document_type, std::string_view suffix)
{
    const dictionary::LineTable* lines = dictionary::find_line_table(document_type);
    return lines ? std::string{lines->name}.append(suffix) : std::string{};
}

} // namespace business
