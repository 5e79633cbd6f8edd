/*
 * Checks which index statements are derived from the description of a table, without running them.
 * The first test varies the kind of the table while its keys stay the same. The second covers the
 * indexes that come from the order, from declared indexes and from references.
 */
#include "database/schema/automatic_indexes.hpp"

#include <gtest/gtest.h>

namespace database {
namespace {

TEST(AutomaticIndexes, FollowTheKindOfTheTable)
{
    struct {
        TableKind kind;
        std::vector<std::string> statements;
    } cases[] = {
        {TableKind::plain, {}},
        {TableKind::code, {"CREATE UNIQUE INDEX t_a ON t([a])"}},
        {TableKind::typed_code, {"CREATE INDEX t_a ON t([a])", "CREATE UNIQUE INDEX t_ab ON t([a],[b])"}},
        {TableKind::concept_master,
         {"CREATE INDEX t_a ON t([a])", "CREATE INDEX t_ab ON t([a],[b])",
          "CREATE INDEX t_empa ON t([emp],[a])", "CREATE UNIQUE INDEX t_empab ON t([emp],[a],[b])"}},
        {TableKind::detail, {"CREATE INDEX t_a ON t([a])"}},
        {TableKind::relation,
         {"CREATE INDEX t_a ON t([a])", "CREATE INDEX t_b ON t([b])",
          "CREATE UNIQUE INDEX t_ab ON t([a],[b])"}},
    };
    for (const auto& it : cases) {
        // Both keys and unique_key are set for each kind, so the kind alone makes the difference.
        // A detail uses just its first key, and the unique index, where there is one, is the one
        // with the most columns.
        const TableRecord table{.name = "t", .kind = it.kind, .key1 = "a", .key2 = "b", .unique_key = true};
        EXPECT_EQ(automatic_index_statements(table, EngineType::sqlite), it.statements);
    }
}

TEST(AutomaticIndexes, CoverOrderDeclaredIndexesAndReferences)
{
    static constexpr TableRecord other{.name = "other"};
    // "parent" is covered by the index on the order and "declared" by its own unique index, so
    // neither gets a second one for its reference. "number" refers to nothing and gets none.
    const FieldRecord fields[] = {
        {.name = "parent", .type = FieldType::integer, .reference = &other},
        {.name = "declared", .type = FieldType::integer, .reference = &other},
        {.name = "reference", .type = FieldType::integer, .reference = &other},
        {.name = "plain", .type = FieldType::integer, .reference = &other, .plain_on_access = true},
        {.name = "number", .type = FieldType::integer},
    };
    const IndexRecord indexes[] = {{.name = "d", .columns = "declared", .unique = true}};
    const TableRecord table{
        .name = "t", .order = "pos", .parent = "parent", .fields = fields, .indexes = indexes};

    const std::vector<std::string> on_access{"CREATE INDEX t_posparent ON t([pos],[parent])",
                                             "CREATE UNIQUE INDEX t_d ON t([declared])",
                                             "CREATE INDEX t_reference ON t([reference])"};
    // The order of the statements counts in the comparison. Access leaves out the last one because
    // of plain_on_access.
    const std::vector<std::string> elsewhere{on_access[0], on_access[1], on_access[2],
                                             "CREATE INDEX t_plain ON t([plain])"};
    EXPECT_EQ(automatic_index_statements(table, EngineType::access), on_access);
    EXPECT_EQ(automatic_index_statements(table, EngineType::sql_server), elsewhere);
}

} // namespace
} // namespace database
