// Every business change, with each of its calls to the database made to fail in turn.

#include "business/documents/document.hpp"
#include "business/line_rules.hpp"
#include "business/master_data/xml_import.hpp"
#include "business/stock/stock.hpp"
#include "business/works/work_magnitudes.hpp"
#include "core/files/standard_folders.hpp"
#include "core/text/text.hpp"
#include "database/failing_driver.hpp"
#include "database/transaction_scope.hpp"
#include "dictionary/concepts/concept_by_code.hpp"
#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/concepts/concept_deletion.hpp"
#include "dictionary/new_company.hpp"
#include "dictionary/store_all.hpp"

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <map>

namespace business {
namespace {

using namespace document_type;
using core::is_one_of;
using core::last_error;
using database::ColumnValues;

struct Change {
    const char* name;
    std::function<Status()> run;
};

// Rows of another company, one for each table, as an import finds them.
struct XmlFiles {
    XmlFiles(std::initializer_list<std::pair<const char*, ColumnValues>> rows)
    {
        for (const auto& [table, values] : rows) {
            std::string schema, row;
            for (const auto& [column, value] : values) {
                schema += core::text_printf(
                    "<s:AttributeType name='%s'><s:datatype dt:type='%s'/></s:AttributeType>", column,
                    value.type() == core::Cvar::Type::text ? "string" : "int");
                row += core::text_printf(" %s='%s'", column, value.to_text());
            }
            paths.push_back(core::temp_path(core::text_printf("%s_%d", table, batch), "xml"));
            std::ofstream{paths.back()}
                << "<xml xmlns:s='schema' xmlns:dt='types' xmlns:rs='rowset' xmlns:z='row'><s:Schema>"
                << "<s:ElementType name='row'>" << schema << "</s:ElementType></s:Schema><rs:data><z:row"
                << row << "/></rs:data></xml>";
        }
    }
    ~XmlFiles()
    {
        for (const std::string& path : paths)
            std::filesystem::remove(path);
    }

    const int batch = getpid(); // the folder of the files is shared with other programs
    std::vector<std::string> paths;
};

// A complete company, in which each change goes on from what the one before it has stored.
class FailingChangesTest : public dictionary::NewCompanyTest {
protected:
    FailingChangesTest()
    {
        install_line_rules();
        for (auto [code, value] : {std::pair{"cue_nivel1", "8"},
                                   {"grunueauto", "1"},
                                   {"sii_est_obl_pre", "1"},
                                   {"var_documento", "1"}})
            EXPECT_TRUE(database.parameters().set_parameter(code, value));
        EXPECT_TRUE(database.table("sercon").create_record(
            {{"tip", sales_invoice}, {"cod", "F"}, {"estini", 3}, {"act", 1}}));
        database.close();
        FailingDriver::insert(dictionary::connection_string(file));
        EXPECT_TRUE(reopen()) << last_error().message;
        EXPECT_TRUE(observer_.open_company_database(dictionary::connection_string(file)));
    }
    ~FailingChangesTest() override { dictionary::set_line_rules({}); }

    int add(int type, const char* code, const ColumnValues& own = {})
    {
        const core::Read<int> id =
            dictionary::create_concept(database, {.type = type,
                                                  .code = code,
                                                  .date = 20240115,
                                                  .checks = dictionary::ConceptRequest::Checks::none});
        EXPECT_TRUE(id && dictionary::table_of_concept_type(database, type).write_columns(*id, own))
            << code << last_error().message;
        return *id;
    }

    void add_row(std::string_view table, ColumnValues values)
    {
        EXPECT_TRUE(database.table(table).create_record(std::move(values))) << last_error().message;
    }

    static Status done(core::Verdict verdict)
    {
        return verdict == core::Verdict::allowed ? Status::done : Status::failed;
    }

    // All that tables hold but times of the day and the log, which also tells what failed.
    using Contents = std::map<std::string_view, std::string>;
    static Contents contents(CompanyDatabase& company)
    {
        Contents all;
        for (const database::TableRecord& table : company.schema().tables) {
            database::ValueRows rows;
            if (table.name == "log" || table.kind == database::TableKind::system)
                continue;
            EXPECT_EQ(
                company.query_values(core::text_printf("select * from %s order by ide", table.name), rows),
                0);
            for (const auto& row : rows) {
                std::string& text = all[table.name];
                text += "\n" + row.front().to_text();
                for (std::size_t column = 1; column < row.size(); ++column)
                    text += is_time(table.fields[column - 1].type) ? "" : " " + row[column].to_text();
            }
        }
        return all;
    }

    // Changes when anything is committed.
    std::string state() const { return observer_.connection_property("Data State"); }

    static void expect_same(const Contents& now, const Contents& before, const std::string& where)
    {
        for (const auto& [table, rows] : now)
            EXPECT_EQ(rows, before.contains(table) ? before.at(table) : "") << table << ", " << where;
        for (const auto& [table, rows] : before)
            EXPECT_TRUE(now.contains(table)) << table << ", " << where;
    }

    void fail_each_call(const Change& change)
    {
        const Contents before = contents(observer_);
        Contents result;
        int calls = 0;
        {
            database::TransactionScope undone{database};
            ASSERT_EQ(undone.begin_transaction(), 0);
            calls = FailingDriver::calls_of(
                [&] { ASSERT_TRUE(change.run()) << change.name << ": " << last_error().message; });
            result = contents(database);
        }
        for (int call = 1; call < 1000; ++call) {
            const std::string where = core::text_printf("%s, call %d of %d", change.name, call, calls);
            const std::string state_before = state();
            FailingDriver::fail_at(call);
            const Status status = change.run();
            const bool has_failed = FailingDriver::has_failed();
            FailingDriver::fail_at(-1);
            if (status) {
                EXPECT_TRUE(!has_failed || call >= calls) << where << ": a failure was taken for an answer";
                return expect_same(contents(observer_), result, where);
            }
            EXPECT_TRUE(has_failed) << where << ": " << last_error().message;
            if (state() != state_before && contents(observer_) != before)
                return expect_same(contents(observer_), before, where);
        }
    }

private:
    static bool is_time(database::FieldType type)
    {
        using database::FieldType;
        return is_one_of(type, FieldType::modification_time, FieldType::integer_time, FieldType::date_time);
    }

    CompanyDatabase observer_;
};

TEST_F(FailingChangesTest, StoreNothingWrong)
{
    using dictionary::Withdrawal;
    const int warehouse = add(2, "W"), product = add(3, "P", {{"tipmov", 1}, {"tipinv", 1}, {"pvp", 10}});
    const int customer = add(4, "C"), other = add(4, "D"), supplier = add(5, "S"), work = add(42, "B");
    const int delivery = add(sales_delivery, "A", {{"almide", warehouse}}), invoice = add(sales_invoice, "I");
    const int scope = database.query_int("select min(ide) from auxobramb");
    EXPECT_TRUE(database.table("obr").write_columns(work, {{"ambact", scope}, {"fasact", 1}}));
    add_row("obrparpar", {{"obride", work}, {"tip", 1}});
    const XmlFiles files{{"con", {{"ide", 7}, {"emp", 0}, {"tip", 4}, {"cod", "X"}}},
                         {"cli", {{"ide", 7}, {"raz", "Gil"}}}};

    auto create = [&](const dictionary::ConceptRequest& request) {
        return [&, request] { return Status{dictionary::create_concept(database, request)}; };
    };
    auto set_withdrawn = [&](Withdrawal what) {
        return [&, what] { return done(dictionary::set_concept_withdrawn(database, other, what)); };
    };
    auto remove = [&](int id) {
        return [&, id] { return done(dictionary::delete_concept(database, id, {.is_audited = false})); };
    };
    auto in_document = [&](int id, const std::function<Status(Document&)>& change) {
        return [&, id, change]() -> Status {
            Document document{database};
            return document.load_document(id) ? change(document) : Status::failed;
        };
    };
    auto in_line = [&](const std::function<Status(DocumentLine&)>& change) {
        return in_document(delivery, [change](Document& own) {
            return own.lines.empty() ? Status::failed : change(*own.lines[0]);
        });
    };
    const LineMovement receipt{.document_type = purchase_delivery,
                               .document = add(purchase_delivery, "R"),
                               .line = 1,
                               .type = Movement::entry,
                               .product = product,
                               .origin = {supplier, 5},
                               .destination = {warehouse, 2},
                               .quantity = 5,
                               .price = 4};

    const Change changes[] = {
        {"a customer with an account", create({.type = 4, .code = "K*", .date = 20240115})},
        {"an invoice of a series", create({.type = sales_invoice, .code = "F*", .date = 20240115})},
        {"an expense sheet", create({.type = 34, .code = "H", .date = 20240115})},
        {"a work", create({.type = 42, .code = "O", .description = "Work"})},
        {"found or created",
         [&] { return Status{dictionary::find_or_create_concept(database, {.type = 43, .code = "E"})}; }},
        {"withdrawn", set_withdrawn(Withdrawal::withdraw)},
        {"recovered", set_withdrawn(Withdrawal::recover)},
        {"imported",
         [&] {
             return dictionary::store_all(database, [&] {
                 ImportedIds ids;
                 const ExportRecord record{&database.table("con").record(), 7};
                 return import_xml_records(database, files.batch, {&record, 1}, ids);
             });
         }},
        {"goods that come", [&] { return Status{StockMovements{database}.register_line_movement(receipt)}; }},
        {"customer of a delivery",
         in_document(delivery, [&](Document& own) { return Status{own.set_document_entity(customer)}; })},
        {"new line", in_document(delivery, [](Document& own) { return Status{own.add_line()}; })},
        {"product", in_line([&](DocumentLine& line) { return Status{line.replace_product(product, 2)}; })},
        {"quantity", in_line([](DocumentLine& line) { return Status{line.set_quantity(3)}; })},
        {"price", in_line([](DocumentLine& line) { return Status{line.reprice(7, 3)}; })},
        {"work of a delivery",
         in_document(delivery, [&](Document& own) { return Status{own.set_work(work)}; })},
        {"line deleted", in_document(delivery,
                                     [](Document& own) {
                                         return done(own.check_line_delete(0, Document::PassedOn::refuse));
                                     })},
        {"new surcharge", in_document(invoice, [](Document& own) { return Status{own.add_surcharge()}; })},
        {"price of a work's item",
         [&]() -> Status {
             Work own{database};
             return own.load_work(work) && item_magnitude(own, 0, 13) ? Status::done : Status::failed;
         }},
        {"goods that do not come",
         [&] {
             return Status{StockMovements{database}.delete_line_movements(receipt.document_type,
                                                                          receipt.document, receipt.line)};
         }},
        {"delivery deleted", remove(delivery)},
        {"work deleted", remove(work)},
        {"customer deleted", remove(customer)},
        {"parameter", [&] { return database.parameters().set_parameter("ges_tarinc", "2"); }},
    };
    for (const Change& change : changes)
        fail_each_call(change);
}

} // namespace
} // namespace business
