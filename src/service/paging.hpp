#pragma once

#include "service/api_common.hpp"

#include <string>
#include <vector>

namespace service {

enum class Direction { ascending, descending, natural };
std::string_view direction_sql(Direction direction); // " DESC"

struct Order {
    std::string name; // of a column
    Direction direction = Direction::ascending;
};

// Of [{"nombre": "codigo", "tipo": "D"}], the entries that name a column plainly, each name once.
std::vector<Order> read_order(const vti::ivarray& entries);
std::string build_order_by(const vti::ivarray& entries); // "cod DESC,res"
// An order clause for Oracle: by the names of the result, with empty values where others have them.
std::string order_by_sql(std::string_view order);

struct Page {
    int limit;
    int offset;

    static Page asked_for(const vti::ibundle& parameters, database::EngineType engine);
    std::string clause(database::EngineType engine) const; // follows the order clause
    void describe(vti::ibundle& meta, int count) const;    // "count", "limit" and "offset"
};

// The statement that reads one page of any query; counts its rows and describes the page.
Statement paging_sql(ApiCommon& api, const Statement& query, std::string_view order, Page page,
                     vti::ibundle& meta);
Statement query_page(ApiCommon& api, const Statement& query, std::string_view order,
                     const vti::ibundle& parameters, vti::ibundle& meta);

} // namespace service
