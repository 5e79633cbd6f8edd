#include "service/list_query.hpp"

#include "database/schema/column_types.hpp"

#include <utility>

namespace service {

using database::EngineType;
using database::FieldRecord;
using database::same_name;

namespace {

// "con.cod" for a column that the table has and that may be shown; else nothing.
std::string column_of(CompanyDatabase& database, std::string_view table, std::string_view column)
{
    auto definition = database.find_table(table);
    const FieldRecord* field = definition ? definition->record().find_field(column) : nullptr;
    if (!field || field->secret)
        return {};
    return std::string{definition->name()} + "." + std::string{field->name};
}

// SQLite would put Á behind Z. No index serves the order of people, so the names of a long list keep that
// of their index: to sort 100,000 takes 50 times as long as to read a page of them.
std::string_view order_of_names(std::string_view column, EngineType engine, int rows)
{
    constexpr int most_sorted = 10'000;
    return engine == EngineType::sqlite && column.ends_with(".res") && rows <= most_sorted ? " COLLATE PEOPLE"
                                                                                           : "";
}

// Declared as "filtro", which is checked and not read.
constexpr Undeclared filter{"filter"};

// Whether a source is of texts: "con.cod", "empleado.cod" of a con that is joined under another name, or
// "(select cab.dat ...".
bool holds_texts(CompanyDatabase& database, std::string_view source)
{
    if (source.starts_with('('))
        return true;
    auto table = database.find_table(source.substr(0, source.find('.')));
    const FieldRecord* field =
        (table ? *table : database.table("con")).record().find_field(source.substr(source.rfind('.') + 1));
    return field && is_text_type(field->type);
}

// A number of more than 32 bits, such as a telephone's, is compared by its digits.
core::Cvar bound_value(const vti::ivariant& value)
{
    const std::int64_t* whole = value.get_if<std::int64_t>();
    if (!value.is_number() || (whole && !std::in_range<int>(*whole)))
        return value.to_string();
    if (const double* real = value.get_if<double>())
        return *real;
    return value.to_long();
}

} // namespace

Statement contains(std::string_view column, std::string_view text, EngineType engine)
{
    std::string pattern = "%";
    for (char c : text) {
        if (c == '%' || c == '_' || c == '!' || (c == '[' && engine == EngineType::sql_server))
            pattern += '!';
        pattern += c;
    }
    return {std::string{column} + " like ? escape '!'", pattern + "%"};
}

Statement is_among(std::string_view column, const vti::ivarray& values)
{
    Statement condition{std::string{column} + " in ("};
    for (const vti::avariant& value : values)
        condition.add(&value == &values.front() ? "?" : ", ?", bound_value(value));
    return condition.add(")");
}

Statement present(std::string_view table, LeavingToday today)
{
    Statement condition{core::text_printf("(%s.fecbaj is null or %s.fecbaj = 0 or %s.fecbaj %s ?)", table,
                                          table, table, today == LeavingToday::gone ? ">" : ">=")};
    condition.values.push_back(vti::idate{}.yyyymmdd());
    return condition;
}

void ListQuery::add_columns(CompanyDatabase& database, std::string_view table, const vti::ibundle& wanted)
{
    for (const auto& [column, name] : wanted) {
        if (column.empty() || name.is_empty_text())
            continue;
        std::string source = column_of(database, table, column);
        if (source.empty())
            throw property_incorrect_exception(column);
        columns.push_back({source, name.to_string()});
    }
}

// Names come as in the reply, "codigo", or as in the database, "cod" and "con.cod".
std::string ListQuery::find_source(CompanyDatabase& database, std::string_view name) const
{
    for (const Column& column : columns)
        if (same_name(column.name, name))
            return column.source;
    std::size_t point = name.find('.');
    for (const std::string& table : tables) {
        if (point != std::string_view::npos && !same_name(table, name.substr(0, point)))
            continue;
        std::string source =
            column_of(database, table, name.substr(point == std::string_view::npos ? 0 : point + 1));
        if (!source.empty())
            return source;
    }
    throw property_incorrect_exception(name);
}

void ListQuery::apply_filter(const Call& call)
{
    const vti::avariant* given = call.parameters().find(filter.name);
    if (given && !given->is<vti::ibundle>() && !is_left_empty(*given)) // else it would list everything
        throw property_incorrect_exception(filter.name);
    for (const auto& [name, value] : call.object(filter)) {
        std::string source = find_source(call.database(), name);
        const vti::ivarray* list = value.get_if<vti::ivarray>();
        vti::ivarray values = list ? *list : vti::ivarray::of(value);
        // Beside a number, some engines read each text as one, and "ES" is 0 then.
        if (holds_texts(call.database(), source))
            for (vti::avariant& one : values)
                if (!one.is<double>())
                    one = one.to_string();
        if (!values.empty())
            where.add(" and ").add(is_among(source, values));
    }
}

void ListQuery::apply_search(const Call& call, ParameterName parameter)
{
    std::string text = call.text(parameter);
    if (text.empty())
        return;
    for (const std::string& column : searched)
        where.add(column == searched.front() ? " and (" : " or ")
            .add(contains(column, text, call.database().engine_type()));
    where.add(")");
}

void ListQuery::apply_order(const Call& call, ParameterName parameter)
{
    if (std::vector<Order> wanted = read_order(call.array(parameter)); !wanted.empty())
        order = std::move(wanted);
}

void ListQuery::apply_order_names(const Call& call)
{
    const vti::ivarray names = call.array(order_names_parameter);
    if (!names.empty())
        order.clear();
    for (const vti::avariant& name : names)
        order.push_back({name.to_string()});
}

vti::ivarray ListQuery::read(Call& call, int count, const std::string& page,
                             const ApiCommon::RowCallback& each) const
{
    std::string selected;
    for (const Column& column : columns)
        selected += (selected.empty() ? "select " : ", ") + column.source;
    Statement statement{selected + " from " + from + " where "};
    statement.add(where).add(" ORDER BY ");
    for (const Order& item : order) {
        std::string source = find_source(call.database(), item.name);
        statement.add(source).add(order_of_names(source, call.database().engine_type(), count));
        statement.add(direction_sql(item.direction)).add(", ");
    }
    statement.add(columns.front().source + page);

    vti::ivarray rows;
    call.each_row(statement, [&](const RowReader& reader) {
        vti::ibundle row;
        for (std::size_t i = 0; i < columns.size(); ++i)
            row[columns[i].name] = reader.value(static_cast<int>(i));
        if (each)
            each(row);
        rows.add(std::move(row));
        return true;
    });
    return rows;
}

vti::ivarray ListQuery::rows(Call& call, const ApiCommon::RowCallback& each) const
{
    return read(call, 0, "", each);
}

void ListQuery::answer_page(Call& call, const ApiCommon::RowCallback& each) const
{
    EngineType engine = call.database().engine_type();
    Page page = Page::asked_for(call.parameters(), engine);
    int count = call.query_long(Statement{"select count(*) from " + from + " where "}.add(where));
    vti::ivarray items = read(call, count, page.clause(engine), each);

    vti::ibundle& data = call.reply().data();
    data["items"] = std::move(items);
    page.describe(data, count);
}

} // namespace service
