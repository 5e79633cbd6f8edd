// schema_compiler company.schema company_tables.cpp
//
// Checks the text and writes it as constant arrays. A mistake ends the build with its line.

#include "schema_text.hpp"

#include <algorithm>
#include <fstream>
#include <iostream>
#include <map>
#include <numeric>

namespace {

using namespace schema;

std::string quoted(std::string_view text)
{
    return '"' + std::string{text} + '"'; // captions hold neither quotes nor backslashes
}

// Writes the arrays that make up the tables. Each table takes a range of them, named by where
// it begins and how long it is.
class Writer {
public:
    // Keeps references to the stream and the tables, so both have to outlive the writer. The
    // numbers are filled in here because address looks tables up from the first array on. Names
    // are stored in lower case, so a reference may be spelled in any case.
    Writer(std::ostream& out, const std::vector<Table>& tables)
        : out_(out)
        , tables_(tables)
    {
        for (std::size_t number = 0; number < tables.size(); ++number)
            numbers_[lower_case(tables[number].name)] = number;
    }

    // The order matters. Fields and referrers point into tables, which is therefore declared ahead
    // with its size, and referrers point into fields. write_referrers also has to run before
    // write_tables, which needs its counts.
    void write()
    {
        out_ << "// Written by schema_compiler from company.schema: change that.\n\n"
                "#include \"dictionary/company_schema.hpp\"\n\n"
                "namespace dictionary {\n\n"
                "using namespace database;\n\n"
                "namespace {\n\n"
                "extern const TableRecord tables["
             << tables_.size() << "];\n\n";
        write_fields();
        write_indexes();
        write_referrers();
        write_tables();
        write_names();
        out_ << "} // namespace\n\n"
                "const Schema company_schema{tables, by_name};\n\n"
                "} // namespace dictionary\n";
    }

private:
    // One row for each column, table after table. write_tables cuts its ranges from this order, so
    // both have to walk the tables alike.
    void write_fields()
    {
        out_ << "constexpr FieldRecord fields[] = {\n";
        for (auto& table : tables_)
            for (auto& column : table.columns) {
                // The stream prints a bool as 1 or 0, which is valid for the generated array.
                out_ << '{' << quoted(column.name) << ", FieldType::" << column.type << ", " << column.length
                     << ", " << (column.reference.empty() ? "nullptr" : address(column.reference)) << ", "
                     << quoted(column.alternatives) << ", " << column.required << ", "
                     << column.plain_on_access << ", " << column.secret << "},\n";
            }
        out_ << "};\n\n";
    }

    void write_indexes()
    {
        out_ << "constexpr IndexRecord indexes[] = {\n";
        for (auto& table : tables_)
            for (auto& index : table.indexes)
                out_ << '{' << quoted(index.name) << ", " << quoted(index.columns) << ", " << index.unique
                     << "},\n";
        out_ << "};\n\n";
    }

    // Turns the references round: for each table, the fields elsewhere or in itself that point to
    // it. If the first table has three columns and the first column of the second refers to it,
    // the first list gets {&tables[1], &fields[3]}.
    void write_referrers()
    {
        std::vector<std::vector<std::string>> referrers(tables_.size());
        std::size_t field = 0;
        for (auto& table : tables_)
            for (auto& column : table.columns) {
                if (!column.reference.empty())
                    referrers[numbers_.at(lower_case(column.reference))].push_back(
                        '{' + address(table.name) + ", &fields[" + std::to_string(field) + "]}");
                // Counts columns without a reference too, since it is the position in the array
                // fields.
                ++field;
            }
        out_ << "constexpr ReferenceRecord referrers[] = {\n";
        for (auto& list : referrers) {
            // A table that nothing refers to gets a 0, so that the counts can be looked up by
            // table number.
            referrer_counts_.push_back(list.size());
            for (auto& referrer : list)
                out_ << referrer << ",\n";
        }
        out_ << "};\n\n";
    }

    void write_tables()
    {
        out_ << "constexpr TableRecord tables[] = {\n";
        // These three run on through the whole loop: the range of a table begins where that of the
        // one before ended.
        std::size_t field = 0;
        std::size_t index = 0;
        std::size_t referrer = 0;
        for (std::size_t number = 0; number < tables_.size(); ++number) {
            auto& table = tables_[number];
            out_ << '{';
            // The values are matched by position, so a change of this order needs the same change
            // in TableRecord.
            for (auto& text : {table.name, table.caption, table.base})
                out_ << quoted(text) << ", ";
            out_ << "TableKind::" << table.kind << ", ";
            for (auto& text : {table.key1, table.key2, table.order, table.parent})
                out_ << quoted(text) << ", ";
            out_ << table.unique << ", " << table.has_private_rows << ", " << table.lists_own_rows;
            write_range("fields", field, table.columns.size());
            write_range("indexes", index, table.indexes.size());
            write_range("referrers", referrer, referrer_counts_[number]);
            out_ << "},\n";
        }
        out_ << "};\n\n";
    }

    // Writes the range and moves begin behind it. Sizes 3 and 2 give {fields + 0, 3} and then
    // {fields + 3, 2}; an empty range leaves begin where it is.
    void write_range(std::string_view array, std::size_t& begin, std::size_t size)
    {
        out_ << ", {" << array << " + " << begin << ", " << size << '}';
        begin += size;
    }

    // The map runs through its lower-case names in ascending order, while the numbers still follow
    // the text. With tables B and A in that order, this writes &tables[1] and then &tables[0].
    void write_names()
    {
        out_ << "constexpr const TableRecord* by_name[] = {\n";
        for (auto& [name, number] : numbers_)
            out_ << "&tables[" << number << "],\n";
        out_ << "};\n\n";
    }

    // A name that is not among the tables makes at throw, so no wrong address is written.
    std::string address(std::string_view table) const
    {
        return "&tables[" + std::to_string(numbers_.at(lower_case(table))) + ']';
    }

    std::ostream& out_;
    const std::vector<Table>& tables_;
    std::map<std::string, std::size_t> numbers_; // sorted as Schema::by_name wants it
    std::vector<std::size_t> referrer_counts_;
};

} // namespace

// Ends with 2 for a wrong command line, 1 for any other failure and 0 when the file has been
// written.
int main(int count, char** arguments)
{
    if (count != 3) {
        std::cerr << "usage: schema_compiler company.schema company_tables.cpp\n";
        return 2;
    }
    std::ifstream text{arguments[1]};
    if (!text) {
        std::cerr << arguments[1] << ": cannot be read\n";
        return 1;
    }
    auto schema = read_schema(text);
    // Prints every mistake found, not just the first, in the form file:line: error: that compilers
    // use.
    for (auto& mistake : schema.mistakes)
        std::cerr << arguments[1] << ':' << mistake.line << ": error: " << mistake.message << '\n';
    // Returns before the output is opened, so a faulty schema does not overwrite the file of an
    // earlier run.
    if (!schema.mistakes.empty())
        return 1;

    std::ofstream out{arguments[2]};
    Writer{out, schema.tables}.write();
    // Closing writes out what is still buffered. A failure there, such as a full disk, shows in
    // the stream afterwards, so the check has to follow it.
    out.close();
    if (!out) {
        std::cerr << arguments[2] << ": cannot be written\n";
        return 1;
    }
}
