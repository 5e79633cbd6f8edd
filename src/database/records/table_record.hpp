#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace database {

// The constant description of the tables of a database. The data dictionary is made of these,
// built by the compiler and shared by every thread; tests may write a few by hand.

enum class TableKind : std::uint8_t {
    system = 0,          // no keys and no ide
    plain = 1,           // no keys
    code = 2,            // key1 is the code
    typed_code = 3,      // key1 groups the rows, key2 is the code
    concept_master = 4,  // only "con": key1 tip, key2 cod
    concept_subtype = 5, // shares the ide of its concept
    detail = 6,          // key1 is the id of the parent row
    relation = 7,        // key1 and key2 are the two related ids
};

enum class FieldType : std::int16_t {
    none = 0,
    small_integer = 2,
    integer = 4,
    real = 7,
    date = 8,
    text = 10,
    binary = 11,
    memo = 12,
    date_time = 23,
    amount = 1000,
    price = 1001,
    quantity = 1002,
    percentage = 1008,
    integer_date = 1010,
    modification_time = 1011,
    second_quantity = 1012,
    small_code = 1013,
    integer_time = 1014,
};

// Whether two names of tables or columns are the same: letter case does not count.
bool same_name(std::string_view left, std::string_view right);

struct TableRecord;

struct FieldRecord {
    std::string_view name = {};
    FieldType type = FieldType::none;
    std::uint16_t length = 0;               // characters of a text
    const TableRecord* reference = nullptr; // the table whose ide this column holds
    std::string_view alternatives = {};     // further tables that it may refer to, "cli|ref"
    bool required = false;                  // NOT NULL
    bool plain_on_access = false;           // Access gets no index for this reference
    bool secret = false;                    // a password, a key, a connection: no log, error or list shows it
};

struct IndexRecord {
    std::string_view name = {};
    std::string_view columns; // "emp|tip|fec"
    bool unique = false;
};

// A column somewhere that refers to a table.
struct ReferenceRecord {
    const TableRecord* table;
    const FieldRecord* field;
};

struct TableRecord {
    std::string_view name = {};
    std::string_view description = {};
    std::string_view base = {}; // "con" for a concept subtype
    TableKind kind = TableKind::plain;
    std::string_view key1 = {};
    std::string_view key2 = {};
    std::string_view order = {};   // holds a row's position in its list
    std::string_view parent = {};  // names the list when positions count per parent
    bool unique_key = false;       // the last automatic key index is unique
    bool has_private_rows = false; // a company may have rows of its own beside the shared ones
    bool lists_own_rows = false;   // lists leave out the rows of other companies
    std::span<const FieldRecord> fields = {};
    std::span<const IndexRecord> indexes = {};
    // Every column that refers to this table, in dictionary order.
    std::span<const ReferenceRecord> referrers = {};

    const FieldRecord* find_field(std::string_view name) const; // in any letter case
};

// All tables of a database, in the order in which they are created.
struct Schema {
    std::span<const TableRecord> tables = {};
    std::span<const TableRecord* const> by_name = {}; // sorted in lower case; tests may leave it empty

    const TableRecord* find_table(std::string_view name) const; // in any letter case
};

} // namespace database
