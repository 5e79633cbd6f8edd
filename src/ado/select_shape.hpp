#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace ado {

// What writing the rows of a SELECT back needs to know of its text.
struct SelectShape {
    struct Table {
        std::string written; // "dbo.[con]"
        std::string name;    // "con"
    };
    std::vector<Table> tables;   // after FROM
    std::size_t list_end = 0;    // where FROM begins
    bool is_compound = false;    // UNION or a query as a table: a row has no one table
    bool is_grouped = false;     // DISTINCT or GROUP BY: a further column would change the result
    bool may_select_ide = false; // by name or by "*"

    bool takes_key() const { return tables.size() == 1 && !is_compound && !is_grouped; }
};

SelectShape select_shape(std::string_view sql);

} // namespace ado
