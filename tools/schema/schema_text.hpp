#pragma once

#include <iosfwd>
#include <string>
#include <string_view>
#include <vector>

// Reads and checks company.schema; the head of that file explains its form.
namespace schema {

struct Column {
    std::string name = {};
    std::string_view type; // an enumerator of database::FieldType
    int length = 0;
    std::string reference = {};
    std::string alternatives = {}; // "cli|ref"
    bool required = false;
    bool plain_on_access = false;
    bool secret = false;
    int line = 0;
};

struct Index {
    std::string name = {};
    std::string columns = {}; // "emp|tip|fec"
    bool unique = false;
    int line = 0;
};

struct Table {
    std::string name = {};
    std::string caption;
    std::string_view kind; // an enumerator of database::TableKind
    std::string base;
    std::string key1;
    std::string key2;
    std::string order;
    std::string parent;
    bool unique = false;
    bool has_private_rows = false;
    bool lists_own_rows = false;
    std::string like; // the table whose columns this one has too
    std::vector<Column> columns;
    std::vector<Index> indexes;
    int line = 0;
};

struct Mistake {
    int line;
    std::string message;
};

struct Schema {
    std::vector<Table> tables;
    std::vector<Mistake> mistakes; // in the order of their lines
};

Schema read_schema(std::istream& text);

std::string lower_case(std::string_view name); // names of tables and columns are equal in any letter case

} // namespace schema
