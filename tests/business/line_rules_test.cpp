#include "business/line_rules.hpp"

#include "business/documents/document.hpp"
#include "business/documents/document_links.hpp"
#include "business/stock/stock.hpp"
#include "business/user_at_screen.hpp"
#include "database/transaction_scope.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_creation.hpp"
#include "dictionary/concepts/concept_deletion.hpp"
#include "dictionary/concepts/concept_types.hpp"
#include "dictionary/concepts/line_tables.hpp"
#include "dictionary/new_company.hpp"

namespace business {
namespace {

using core::last_error;
using core::Verdict;
using database::ColumnValues;
using dictionary::delete_concept;

// On a complete database with all rules, as requests meet them.
class LineRulesTest : public dictionary::NewCompanyTest {
protected:
    LineRulesTest() { install_line_rules(); }
    ~LineRulesTest() { dictionary::set_line_rules({}); }

    int create(int type, const std::string& code, const ColumnValues& own = {})
    {
        int id = *dictionary::create_concept(
            database, {.type = type, .code = code, .checks = dictionary::ConceptRequest::Checks::none});
        EXPECT_GT(id, 0) << type << last_error().message;
        EXPECT_TRUE(dictionary::table_of_concept_type(database, type).write_columns(id, own))
            << last_error().message;
        return id;
    }

    int add(std::string_view table, ColumnValues values)
    {
        int id = *database.table(table).create_record(std::move(values));
        EXPECT_GT(id, 0) << last_error().message;
        return id;
    }

    int count(const database::Statement& rows) { return database.query_int(rows); }

    // A row that names another one, belongs to a concept, and otherwise is like no other.
    int add_naming(const database::ReferenceRecord& reference, int named, std::string_view of_type = "",
                   int owner = 0)
    {
        std::string columns = "ide", values = std::to_string(++last_row);
        for (const database::FieldRecord& field : reference.table->fields) {
            if (field.name == "ide")
                continue;
            const bool is_owner = field.reference && field.reference->name == of_type;
            columns += core::text_printf(",[%s]", field.name);
            values += core::text_printf(",%d", &field == reference.field ? named
                                               : is_owner                ? owner
                                                                         : last_row);
        }
        EXPECT_EQ(database.execute_sql(core::text_printf("insert into %s (%s) values (%s)",
                                                         reference.table->name, columns, values)),
                  0)
            << last_error().message;
        return last_row;
    }

    int last_row = 1'000'000;
};

TEST_F(LineRulesTest, LetConceptsOfEveryTypeGo)
{
    for (auto& type : dictionary::concept_types())
        EXPECT_EQ(delete_concept(database, create(type.type, "A")), Verdict::allowed)
            << type.name << ": " << last_error().message;
}

// Ids are given out again: whoever names a row that is gone would soon name another one.
TEST_F(LineRulesTest, LeaveNobodyWhoNamesAPartOfADeletedConcept)
{
    struct Name {
        database::ReferenceRecord by;
        const database::TableRecord* table;
        int row;
    };
    int pairs = 0;
    for (auto& type : dictionary::concept_types()) {
        database::TransactionScope undone{database};
        ASSERT_EQ(undone.begin_transaction(), 0);
        const int id = create(type.type, "A");
        const dictionary::LineTable* lines = dictionary::find_line_table(type.type);
        std::vector<Name> names;
        for (auto& part : database.table(type.table).record().referrers) {
            if (part.table->kind == database::TableKind::concept_subtype ||
                (lines && lines->name == part.table->name)) // whoever names a line may keep it
                continue;
            const int row = add_naming(part, id);
            for (auto& other : part.table->referrers) {
                if (other.table->name == type.table)
                    continue;
                add_naming(other, row, type.table, id);
                names.push_back({other, part.table, row});
            }
        }
        EXPECT_EQ(delete_concept(database, id, {.follows_rules = false}), Verdict::allowed)
            << type.table << last_error().message;
        for (auto& [by, table, row] : names) {
            const bool is_gone = database.row_exists(table->name, "ide", row) == 0;
            EXPECT_FALSE(is_gone && database.row_exists(by.table->name, by.field->name, row) != 0)
                << type.table << " " << table->name << " " << by.table->name << "." << by.field->name;
        }
        pairs += names.size();
    }
    EXPECT_GT(pairs, 1000);
}

// Ids are given out again, so what named a line would name the next one.
TEST_F(LineRulesTest, LeaveNothingThatNamesADeletedLine)
{
    for (int type : {8, 9, 10, 11, 12, 13, 14, 15, 44, 54}) {
        const int id = create(type, "D");
        const database::TableRecord& lines = database.table(line_table_name(type)).record();
        const int line = add(lines.name, {{"docide", id}});
        auto naming = [&](const database::ReferenceRecord& reference) {
            return count({core::text_printf("select count(*) from %s where %s=?", reference.table->name,
                                            reference.field->name),
                          line});
        };
        int named = 0;
        for (const database::ReferenceRecord& reference : lines.referrers) {
            if (reference.table->name == "ort")
                continue; // keeps the line
            ColumnValues values;
            values.set(reference.table->key1, id);
            values.set(reference.field->name, line);
            add(reference.table->name, std::move(values));
            named += naming(reference);
        }
        EXPECT_GE(named, 4) << lines.name;
        Document document{database};
        ASSERT_TRUE(document.load_document(id)) << last_error().message;
        ASSERT_EQ(document.check_line_delete(document.line_index_by_id(line), Document::PassedOn::refuse),
                  Verdict::allowed)
            << lines.name << last_error().message;
        for (const database::ReferenceRecord& reference : lines.referrers)
            EXPECT_EQ(naming(reference), 0) << reference.table->name << "." << reference.field->name;
    }
}

// The warehouse, the order and the deliveries tell the same story before and after.
TEST_F(LineRulesTest, DeleteADeliveryWithAllThatItDid)
{
    int warehouse = create(2, "W");
    int product = create(3, "P", {{"tipmov", 1}, {"tipinv", 1}, {"tipcns", 1}});
    int order = create(document_type::purchase_order, "O");
    int ordered = add("dcppro", {{"docide", order}, {"proide", product}, {"can", 10.0}});

    std::array<int, 2> deliveries{};
    for (int number = 0; int& delivery : deliveries) {
        double quantity = ++number == 1 ? 6 : 4;
        delivery =
            create(document_type::purchase_delivery, "D" + std::to_string(number), {{"almide", warehouse}});
        int line = add("dcapro", {{"docide", delivery},
                                  {"proide", product},
                                  {"almide", warehouse},
                                  {"can", quantity},
                                  {"serdes", quantity},
                                  {"docoritip", document_type::purchase_order},
                                  {"docoriide", order},
                                  {"linoriide", ordered}});
        add("dcpprodes", {{"docproide", ordered},
                          {"can", quantity},
                          {"docdestip", document_type::purchase_delivery},
                          {"docdeside", delivery},
                          {"lindeside", line}});
        SerialRecord batch;
        batch.ser = "L" + std::to_string(number);
        batch.can = quantity;
        add("dcaproser", {{"docproide", line}, {"ser", batch.ser}, {"can", quantity}});
        EXPECT_TRUE(apply_serial_movement(
            database,
            {.type = Movement::entry, .product = product, .destination = warehouse, .quantity = quantity},
            batch, SerialEffect::apply))
            << last_error().message;
        EXPECT_TRUE(StockMovements{database}.register_line_movement(
            {.document_type = document_type::purchase_delivery,
             .document = delivery,
             .line = line,
             .type = Movement::entry,
             .product = product,
             .origin = {},
             .destination = {.id = warehouse, .type = 2},
             .quantity = quantity,
             .price = 5}))
            << last_error().message;
    }
    ASSERT_TRUE(update_pending_quantities(
        database, {.type = document_type::purchase_order, .document = order, .line = ordered}))
        << last_error().message;

    auto story = [&] {
        return core::text_printf(
            "%g in stock, %g in batches, %g delivered of the order (%d)",
            database.query_double({"select canact from pro where ide=?", product}),
            database.query_double({"select sum(can) from proalmser where proide=?", product}),
            database.query_double({"select canser from dcppro where ide=?", ordered}),
            count({"select estser from dcp where ide=?", order}));
    };
    EXPECT_EQ(story(), "10 in stock, 10 in batches, 10 delivered of the order (1)");

    EXPECT_EQ(delete_concept(database, order), Verdict::refused) << "its lines went on";
    EXPECT_EQ(delete_concept(database, deliveries[0]), Verdict::allowed) << last_error().message;
    EXPECT_EQ(story(), "4 in stock, 4 in batches, 4 delivered of the order (0)");
    EXPECT_EQ(count({"select count(*) from con where ide=?", deliveries[0]}), 0);
    for (std::string_view rows : {"dcapro", "dcaproser", "dcpprodes", "mov"})
        EXPECT_EQ(count(core::text_printf("select count(*) from %s", rows)), 1) << rows;

    EXPECT_EQ(delete_concept(database, deliveries[1]), Verdict::allowed) << last_error().message;
    EXPECT_EQ(delete_concept(database, order), Verdict::allowed) << last_error().message;
    EXPECT_EQ(count("select count(*) from dcppro"), 0);
}

TEST_F(LineRulesTest, KeepWhatOthersBuildOn)
{
    int contract = create(55, "C");
    int line = add("ctapro", {{"docide", contract}});
    int report = create(50, "R", {{"tipdoc", 1}});
    add("dmmpro", {{"dmmide", report}, {"ctaide", contract}, {"ctaproide", line}});
    EXPECT_EQ(delete_concept(database, contract), Verdict::refused);
    EXPECT_EQ(last_error().message,
              "No se puede eliminar el contrato ya que alguna de sus líneas tiene enlaces (Nº lin. 1)");
    EXPECT_EQ(count({"select count(*) from con where ide=?", contract}), 1);
}

TEST_F(LineRulesTest, AskAboutADepartmentWhileNothingIsLocked)
{
    int account = create(75, "100");
    int department = create(78, "DEP");
    int entry = create(76, "A");
    int other = create(76, "B");
    for (auto [of, share, amount] :
         {std::tuple{entry, department, 60}, {other, department, -40}, {other, 0, 500}})
        add("pasapu",
            {{"paside", of}, {"pcaide", account}, {"pdpide", share}, {"fec", 20240310}, {"deb", amount}});
    UserAtScreen user{database};
    for (auto [button, verdict] : {std::pair{1, core::Verdict::refused}, {0, core::Verdict::allowed}}) {
        user.button = button;
        EXPECT_EQ(delete_concept(database, entry), verdict) << last_error().message;
        EXPECT_TRUE(user.seen().ends_with("¿Desea continuar?"));
        EXPECT_EQ(count({"select count(*) from pasapu where paside=?", entry}), button);
    }
}

} // namespace
} // namespace business
