/*
 * Parses the schema text line by line, then checks the tables against one another. read_schema
 * feeds each line to a Reader, which fills one Schema; the Checker then works on that same Schema.
 * A line without indentation opens a table, and the indented lines after it add to the last table.
 * The Checker may start only after the last line, since a table can refer to one further down.
 * Neither throws at a mistake: both add it with its line number to Schema::mistakes, so a caller
 * has to look there before using the tables.
 */
#include "schema_text.hpp"

#include <algorithm>
#include <charconv>
#include <istream>
#include <map>
#include <optional>
#include <set>

namespace schema {

namespace {

// Both bounds of the key count are included, so a detail table takes one or two key columns and a
// relation exactly two.
struct Kind {
    std::string_view word;
    std::string_view enumerator;
    int fewest_keys;
    int most_keys;
};

// Table::kind keeps a view of the enumerator, which stays valid after reading because string
// literals live as long as the program.
constexpr Kind kinds[] = {
    {"system", "system", 0, 0},    {"plain", "plain", 0, 0},           {"code", "code", 1, 1},
    {"typed", "typed_code", 2, 2}, {"master", "concept_master", 2, 2}, {"subtype", "concept_subtype", 0, 0},
    {"detail", "detail", 1, 2},    {"relation", "relation", 2, 2},
};

struct Type {
    std::string_view word;
    std::string_view enumerator;
};

// Searched before a word is tried as a text length, so an entry made of t and a number would hide
// that length.
constexpr Type types[] = {
    {"small", "small_integer"},
    {"real", "real"},
    {"amount", "amount"},
    {"price", "price"},
    {"quantity", "quantity"},
    {"quantity2", "second_quantity"},
    {"percentage", "percentage"},
    {"date", "integer_date"},
    {"time", "integer_time"},
    {"datetime", "date_time"},
    {"modified", "modification_time"},
    {"shortcode", "small_code"},
    {"memo", "memo"},
    {"binary", "binary"},
};

std::string quoted(std::string_view text)
{
    return '"' + std::string{text} + '"';
}

// Cuts the text before the next separator off.
std::string_view take_until(std::string_view& text, char separator)
{
    // Without a separator the whole rest is the part and text ends up empty: "a|b" gives "a" and
    // leaves "b", and the next call gives "b" and leaves nothing. Loops over lists end on that
    // empty rest.
    auto end = std::min(text.find(separator), text.size());
    auto part = text.substr(0, end);
    text.remove_prefix(std::min(end + 1, text.size()));
    return part;
}

std::string_view trimmed(std::string_view text)
{
    // The carriage return counts as blank, so lines ending in CR LF read like the others. The
    // result is a view into the given text and must not outlive it.
    auto begin = text.find_first_not_of(" \t\r");
    if (begin == text.npos)
        return {};
    return text.substr(begin, text.find_last_not_of(" \t\r") - begin + 1);
}

// Blanks in front go first, so several spaces count as one and an empty result means that nothing
// is left; the loops over words stop on that. Only a space ends a word, while a tab inside stays
// part of it.
std::string_view take_word(std::string_view& text)
{
    text = trimmed(text);
    return take_until(text, ' ');
}

bool is_name(std::string_view text)
{
    // Plain ranges keep the result independent of the locale and refuse accented letters. A digit
    // may stand first.
    return !text.empty() && std::ranges::all_of(text, [](char letter) {
        return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') ||
               (letter >= '0' && letter <= '9') || letter == '_';
    });
}

// Fills the schema, which must outlive it. Names are copied into strings, because the views used
// here point into a line that read_schema overwrites with the next one.
class Reader {
public:
    explicit Reader(Schema& schema)
        : schema_(schema)
    {
    }

    void read_line(std::string_view line)
    {
        // Counted before blank lines and comments are skipped, so the numbers match the file and
        // start at 1.
        ++line_;
        auto text = trimmed(line);
        if (text.empty() || text.front() == '#')
            return;
        // Tests the untrimmed line, since the indentation decides. The text is not empty here, so
        // the line has a first character.
        if (line.front() != ' ')
            read_table(text);
        else if (schema_.tables.empty())
            mistake("columns without a table");
        else if (text.starts_with("index "))
            read_index(text.substr(6));
        else if (text.starts_with("like "))
            schema_.tables.back().like = trimmed(text.substr(5));
        else
            while (!text.empty())
                read_column(trimmed(take_until(text, ',')));
    }

private:
    void mistake(std::string message) { schema_.mistakes.push_back({line_, std::move(message)}); }

    void read_table(std::string_view text)
    {
        // Added at once, so that after a mistake in the head the indented lines still have a table
        // to go to. The reference stays valid because nothing else is added to tables before this
        // method returns.
        Table& table = schema_.tables.emplace_back();
        table.line = line_;
        table.name = take_word(text);
        if (!is_name(table.name))
            mistake(quoted(table.name) + " is no name of a table");
        text = trimmed(text);
        // Without both quotes there is no telling where the kind starts, so the rest of the line
        // stays unread. A bad name alone does not stop the reading.
        if (!text.starts_with('"') || text.find('"', 1) == text.npos)
            return mistake("table " + table.name + " has no caption in quotes");
        text.remove_prefix(1);
        table.caption = take_until(text, '"');

        // If the line ends after the caption, the word is empty and is reported as an unknown
        // kind.
        auto word = take_word(text);
        auto kind = std::ranges::find(kinds, word, &Kind::word);
        if (kind == std::end(kinds))
            return mistake("unknown kind of table " + quoted(word));
        table.kind = kind->enumerator;
        while (!(word = take_word(text)).empty())
            read_attribute(table, word);

        // Each test counts as 0 or 1: "key=emp|tip" gives 2 and "key=emp" gives 1. The attributes
        // must have been read by now.
        int keys = !table.key1.empty() + !table.key2.empty();
        if (keys < kind->fewest_keys || keys > kind->most_keys)
            mistake("a " + std::string{kind->word} + " table has " + std::to_string(kind->fewest_keys) +
                    " key columns, " + table.name + " has " + std::to_string(keys));
        // No column line has been read yet, so ide comes first. A line that names ide again is
        // reported by the Checker as a duplicate.
        if (table.kind != "system")
            table.columns.push_back({.name = "ide", .type = "integer", .required = true, .line = line_});
    }

    void read_attribute(Table& table, std::string_view text)
    {
        // take_until moves value behind the '=', while text keeps the whole word. The flags are
        // compared with text, so "unique=1" is an unknown word.
        std::string_view value = text;
        auto name = take_until(value, '=');
        if (name == "base") {
            table.base = value;
        } else if (name == "key") {
            table.key1 = take_until(value, '|');
            table.key2 = value;
        } else if (name == "order") {
            // "order=fec/emp" gives the order fec and the parent emp; without a slash the parent
            // is empty.
            table.order = take_until(value, '/');
            table.parent = value;
        } else if (text == "unique") {
            table.unique = true;
        } else if (text == "private") {
            table.has_private_rows = true;
        } else if (text == "apart") {
            table.lists_own_rows = true;
        } else {
            mistake("unknown word " + quoted(text));
        }
    }

    void read_index(std::string_view text)
    {
        Index index{.line = line_};
        index.name = take_word(text);
        index.columns = take_word(text);
        auto word = take_word(text);
        index.unique = word == "unique";
        // The index is added even if it is malformed, so the Checker still judges its name and
        // columns.
        if (!is_name(index.name) || index.columns.empty() || (!word.empty() && !index.unique))
            mistake("an index is written: index NAME COLUMN|COLUMN [unique]");
        schema_.tables.back().indexes.push_back(std::move(index));
    }

    void read_column(std::string_view text)
    {
        // "cliente >cli(ref|pro) required" gives the name cliente, the reference cli, the
        // alternatives ref|pro and the property required. The alternatives are joined by '|'
        // because read_line has already cut the line at its commas.
        Column column{.type = "integer", .line = line_};
        auto reference = text.find('>');
        std::string_view before = text.substr(0, reference);
        std::string_view behind = reference == text.npos ? std::string_view{} : text.substr(reference + 1);
        column.name = take_word(before);
        if (!is_name(column.name))
            mistake(quoted(column.name) + " is no name of a column");
        if (!behind.empty()) {
            auto tables = take_word(behind);
            column.reference = take_until(tables, '(');
            column.alternatives = take_until(tables, ')');
        }
        // Properties may stand on either side of the reference. The name and the tables are
        // already cut off, and the pointers let take_word use up the views themselves.
        for (auto* words : {&before, &behind})
            for (auto word = take_word(*words); !word.empty(); word = take_word(*words))
                read_column_word(column, word);
        schema_.tables.back().columns.push_back(std::move(column));
    }

    void read_column_word(Column& column, std::string_view word)
    {
        if (word == "required") {
            column.required = true;
        } else if (word == "plain") {
            column.plain_on_access = true;
        } else if (word == "secret") {
            column.secret = true;
        } else if (auto type = std::ranges::find(types, word, &Type::word); type != std::end(types)) {
            column.type = type->enumerator;
        } else if (auto length = text_length(word)) {
            column.type = "text";
            column.length = *length;
        } else {
            mistake("unknown word " + quoted(word) + " at column " + column.name);
        }
    }

    // 24 of "t24"
    static std::optional<int> text_length(std::string_view word)
    {
        // Stays 0 when from_chars finds no digits or a number too large for int, so the lower
        // bound also refuses "t" and "t99999999999". Comparing the end pointer refuses leftovers,
        // as in "t24x".
        int length = 0;
        auto end = word.data() + word.size();
        if (!word.starts_with('t') || std::from_chars(word.data() + 1, end, length).ptr != end ||
            length < 1 || length > 4000)
            return {};
        return length;
    }

    Schema& schema_;
    int line_ = 0;
};

// What can only be judged with all tables at hand.
class Checker {
public:
    explicit Checker(Schema& schema)
        : schema_(schema)
    {
        // The first table of a name keeps its place in the map, and lookups find that one. The map
        // points into schema.tables, so no table may be added or removed while the Checker is in
        // use.
        for (auto& table : schema.tables)
            if (!tables_.emplace(lower_case(table.name), &table).second)
                mistake(table.line, "table " + table.name + " stands twice");
    }

    // Needs two passes: columns taken over from another table must be in place before keys, orders
    // and indexes are looked up among them.
    void check()
    {
        for (auto& table : schema_.tables)
            take_columns_of_like(table);
        for (auto& table : schema_.tables)
            check(table);
    }

private:
    void mistake(int line, std::string message) { schema_.mistakes.push_back({line, std::move(message)}); }

    void take_columns_of_like(Table& table)
    {
        if (table.like.empty())
            return;
        auto other = tables_.find(lower_case(table.like));
        // Refusing a table that is itself like another also refuses one that is like itself, and
        // makes the result independent of the order in which tables get their columns.
        if (other == tables_.end() || !other->second->like.empty())
            return mistake(table.line, table.name + " cannot be like " + quoted(table.like));
        table.columns.insert(table.columns.end(), other->second->columns.begin() + 1,
                             other->second->columns.end());
    }

    void check(const Table& table)
    {
        std::set<std::string> names;
        for (auto& column : table.columns) {
            // Columns taken over keep the line of the table they come from, so a clash with one of
            // them is reported at that line.
            if (!names.insert(lower_case(column.name)).second)
                mistake(column.line, "column " + table.name + "." + column.name + " stands twice");
            check_tables(column, column.reference);
            check_tables(column, column.alternatives);
        }
        if (names.size() < 2)
            mistake(table.line, "table " + table.name + " has no columns");
        if (!table.base.empty() && !tables_.contains(lower_case(table.base)))
            mistake(table.line, "unknown table " + quoted(table.base));

        for (auto& column : {table.key1, table.key2, table.order, table.parent})
            check_column(table, column, table.line);
        // Either flag demands a column numemp, whether the table's own or one taken over.
        if (table.has_private_rows || table.lists_own_rows)
            check_column(table, "numemp", table.line);
        // Index names need to differ only within their table, so the set starts empty for each
        // one.
        std::set<std::string> index_names;
        for (auto& index : table.indexes) {
            if (!index_names.insert(lower_case(index.name)).second)
                mistake(index.line, "index " + index.name + " of " + table.name + " stands twice");
            // "emp|tip" checks emp, then tip. The loop uses up a view, and index.columns itself
            // stays whole.
            for (std::string_view columns = index.columns; !columns.empty();)
                check_column(table, take_until(columns, '|'), index.line);
        }
    }

    void check_tables(const Column& column, std::string_view names)
    {
        // The view is a copy, so the column keeps its list. An empty list, as in a column without
        // a reference, checks nothing.
        while (!names.empty()) {
            auto name = take_until(names, '|');
            if (!tables_.contains(lower_case(name)))
                mistake(column.line,
                        "column " + column.name + " refers to the unknown table " + quoted(name));
            if (column.type != "integer")
                mistake(column.line, "column " + column.name + " refers to a table and is no integer");
        }
    }

    void check_column(const Table& table, std::string_view name, int line)
    {
        // An empty name passes, so callers can hand over keys, order and parent without testing
        // whether the table has them.
        if (!name.empty() && std::ranges::find(table.columns, name, &Column::name) == table.columns.end())
            mistake(line, "table " + table.name + " has no column " + quoted(name));
    }

    Schema& schema_;
    std::map<std::string, const Table*> tables_;
};

} // namespace

// Changes ASCII letters only; other bytes stay as they are. The Checker uses the result as the key
// of its map and sets.
std::string lower_case(std::string_view name)
{
    std::string lower{name};
    for (char& letter : lower)
        if (letter >= 'A' && letter <= 'Z')
            letter += 'a' - 'A';
    return lower;
}

Schema read_schema(std::istream& text)
{
    Schema schema;
    Reader reader{schema};
    for (std::string line; std::getline(text, line);)
        reader.read_line(line);
    Checker{schema}.check();
    // The Checker adds its mistakes after all those of the Reader, so the two runs are merged by
    // line here. The stable sort keeps mistakes of one line in the order they were found.
    std::ranges::stable_sort(schema.mistakes, {}, &Mistake::line);
    return schema;
}

} // namespace schema
