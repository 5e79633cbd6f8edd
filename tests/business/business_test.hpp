#pragma once

#include "dictionary/concepts/concept_columns.hpp"
#include "dictionary/test_company.hpp"

namespace business {

using database::ColumnValues;
using database::Cvar;
using database::EngineType;
using dictionary::all_engines;

// What prices are made from: a rule that reads one more table adds it here, for all tests whose lines have
// prices.
inline std::vector<std::string_view> with_price_tables(std::vector<std::string_view> tables = {})
{
    for (std::string_view table :
         {"pro",    "cli",       "prv",       "obr",       "tarcli", "tarprv", "taralq",
          "auxtar", "auxprolin", "auxtarcli", "auxtarprv", "entfam", "proprv", "amc",
          "amcpro", "amp",       "amppro",    "conextmul", "divmon", "divcam"})
        tables.push_back(table);
    return tables;
}

// A company with the tables that a test names, filled by hand: what rules find there, they do not
// make themselves.
class BusinessTest : public dictionary::CompanyTest {
protected:
    using CompanyTest::CompanyTest;

    int add_row(std::string_view table, ColumnValues values, int id = 0)
    {
        const core::Read<int> row = company.table(table).create_record(std::move(values), id);
        EXPECT_TRUE(row) << table << ": " << error();
        return row ? *row : 0;
    }

    // A concept with its code, and the row of its type's own table.
    int add_concept(int type, std::string_view code, ColumnValues own = {}, int date = 20240115)
    {
        int id = add_row("con", {{"emp", 0}, {"tip", type}, {"cod", code}, {"res", code}, {"fec", date}});
        auto table = dictionary::table_of_concept_type(company, type);
        if (table.name() != "con")
            add_row(table.name(), std::move(own), id);
        return id;
    }

    // A document and its parts. Tests create the tables that they name, such as dvf, dvfpro and dvfrec.
    int add_document(int type, ColumnValues header = {}, std::string_view code = "D1")
    {
        return add_concept(type, code, std::move(header));
    }
    int add_line(int document, ColumnValues values) { return add_part(document, "pro", std::move(values)); }
    int add_surcharge(int document, ColumnValues values)
    {
        return add_part(document, "rec", std::move(values));
    }

    // Whoever deletes a row of a table looks into all those that may name it.
    void create_referrers_of(std::string_view table)
    {
        for (auto& [referrer, field] : company.table(table).record().referrers)
            create_tables({referrer->name});
    }

    // A column of a row, as text.
    std::string value(std::string_view table, int id, std::string_view column)
    {
        return company.table(table).column(id, column).to_text();
    }

private:
    int add_part(int document, std::string_view suffix, ColumnValues values)
    {
        int type = dictionary::concept_type(company, document);
        values.set("docide", document);
        return add_row(std::string{dictionary::table_of_concept_type(company, type).name()}.append(suffix),
                       std::move(values));
    }
};

} // namespace business
