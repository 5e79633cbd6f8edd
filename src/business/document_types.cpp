#include "business/document_types.hpp"

#include "core/text/text_printf.hpp"
#include "dictionary/concepts/concept_types.hpp"

namespace business {

std::string line_table_name(int document_type, std::string_view suffix)
{
    const dictionary::ConceptType* known = dictionary::find_concept_type(document_type);
    return known && !known->table.empty() ? core::text_printf("%spro%s", known->table, suffix)
                                          : std::string{};
}

} // namespace business
