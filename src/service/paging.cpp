#include "service/paging.hpp"

#include "core/text/text.hpp"
#include "service/validators.hpp"
#include "variant/text_utilities.hpp"

#include <algorithm>
#include <cctype>

namespace service {

using database::EngineType;

namespace {

bool is_plain_name(std::string_view name)
{
    return !name.empty() &&
           std::ranges::all_of(name, [](unsigned char c) { return std::isalnum(c) || c == '_'; });
}

bool is_column_name(std::string_view name)
{
    std::size_t point = name.find('.');
    return is_plain_name(name.substr(0, point)) &&
           (point == name.npos || is_plain_name(name.substr(point + 1)));
}

Direction direction_of(std::string_view letter)
{
    return core::is_one_of(letter, "A", "a")   ? Direction::ascending
           : core::is_one_of(letter, "D", "d") ? Direction::descending
                                               : Direction::natural;
}

} // namespace

std::string_view direction_sql(Direction direction)
{
    return direction == Direction::ascending ? " ASC" : direction == Direction::descending ? " DESC" : "";
}

std::vector<Order> read_order(const vti::ivarray& entries)
{
    std::vector<Order> order;
    for (const vti::avariant& element : entries) {
        const vti::ibundle* entry = element.get_if<vti::ibundle>();
        std::string name = entry ? entry->get_string("nombre") : "";
        std::string letter = entry ? entry->get_string("tipo") : "";
        if (is_column_name(name) && accepts_sql_free_nonempty.accepts(name) &&
            accepts_one_char.accepts(letter) && std::ranges::none_of(order, [&](const Order& item) {
                return database::same_name(item.name, name);
            }))
            order.push_back({name, direction_of(letter)});
    }
    return order;
}

std::string build_order_by(const vti::ivarray& entries)
{
    std::string text;
    for (const Order& item : read_order(entries))
        text.append(text.empty() ? "" : ",").append(item.name).append(direction_sql(item.direction));
    return text;
}

std::string order_by_sql(std::string_view order)
{
    constexpr std::string_view words = "ORDER BY ";
    if (std::size_t start = order.find(words); start != order.npos)
        order.remove_prefix(start + words.size());
    std::string items;
    for (const std::string& part : dutil::split(order, ",")) {
        std::string_view item = core::trim_view(part);
        std::size_t blank = item.find(' ');
        std::string_view direction = blank == item.npos ? "ASC" : core::trim_view(item.substr(blank));
        std::string column{item.substr(0, blank)};
        column.erase(0, column.find('.') + 1);
        std::erase(column, '"');
        if (column.empty())
            continue;
        items += (items.empty() ? "\"" : ",\"") + column + "\" ";
        items += direction == "DESC" ? "DESC NULLS LAST" : direction == "ASC" ? "ASC NULLS FIRST" : "";
    }
    return items.empty() ? items : " ORDER BY" + items;
}

// Where a list does not declare them, nothing has checked them yet: "abc" would bring the first page again.
Page Page::asked_for(const vti::ibundle& parameters, EngineType engine)
{
    for (std::string_view name : {"limit", "offset"})
        if (const vti::avariant* value = parameters.find(name);
            value && !value->is_empty_text() && !accepts_non_negative.accepts(*value))
            throw property_incorrect_exception(name);
    return {parameters.get_long("limit", engine == EngineType::oracle ? 30 : 50),
            parameters.get_long("offset")};
}

std::string Page::clause(EngineType engine) const
{
    switch (engine) {
    case EngineType::mysql:
    case EngineType::sqlite:
    case EngineType::mariadb:
        return core::text_printf(" LIMIT %d OFFSET %d", limit, offset);
    case EngineType::sql_server:
    case EngineType::local_db:
    case EngineType::oracle:
        return core::text_printf(" OFFSET %d ROWS FETCH NEXT %d ROWS ONLY", offset, limit);
    default:
        throw vti::unhandled_exception("El motor de la base de datos no permite listados por páginas");
    }
}

void Page::describe(vti::ibundle& meta, int count) const
{
    meta["count"] = count;
    meta["limit"] = limit;
    meta["offset"] = offset;
}

Statement paging_sql(ApiCommon& api, const Statement& query, std::string_view order, Page page,
                     vti::ibundle& meta)
{
    EngineType engine = api.database().engine_type();
    page.describe(meta, api.query_long(Statement{"select count(*) from ("}.add(query).add(") tab")));
    if (engine == EngineType::oracle)
        return Statement{"select * from ("}.add(query).add(") tab" + order_by_sql(order) +
                                                           page.clause(engine));
    return Statement{query}.add(" " + std::string{order} + page.clause(engine));
}

Statement query_page(ApiCommon& api, const Statement& query, std::string_view order,
                     const vti::ibundle& parameters, vti::ibundle& meta)
{
    return paging_sql(api, query, order, Page::asked_for(parameters, api.database().engine_type()), meta);
}

} // namespace service
