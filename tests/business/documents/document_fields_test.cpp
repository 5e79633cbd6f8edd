#include "business/documents/document_fields.hpp"

#include "dictionary/company_schema.hpp"
#include "dictionary/concepts/concept_types.hpp"

#include <gtest/gtest.h>

#include <set>

namespace business {
namespace {

// A misspelt column would read as 0 without a word.
template <typename Record>
void expect_columns(RecordFields<Record> fields, std::string_view suffix,
                    const std::set<std::string_view>& joined = {})
{
    for (const RecordField<Record>& field : fields) {
        bool is_known = joined.contains(field.column) || field.column.starts_with("ORI");
        for (const dictionary::ConceptType& type : dictionary::concept_types())
            if (field.types.has(type.type))
                is_known |= dictionary::company_schema.find_table(std::string{type.table}.append(suffix))
                                ->find_field(field.column) != nullptr;
        EXPECT_TRUE(is_known) << suffix << '.' << field.column;
    }
}

TEST(DocumentFields, NameColumnsOfTheDictionary)
{
    expect_columns(header_fields, "");
    expect_columns(line_fields, "pro",
                   {"ao", "rqslin", "rev", "rqscod", "rqsres", "famide", "famcod", "famres"});
    expect_columns(surcharge_fields, "rec");
}

} // namespace
} // namespace business
