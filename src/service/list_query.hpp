#pragma once

#include "service/call.hpp"
#include "service/paging.hpp"
#include "service/parameters.hpp"

#include <string>
#include <vector>

namespace service {

// A list that clients narrow and order as they like, and mostly read page by page. What they name is
// looked up: a name never reaches the SQL, and columns with passwords are refused.
//
//     ListQuery list{
//         .tables = {"sercon"},
//         .from = "sercon",
//         .columns = {{"sercon.ide", "ide"}, {"sercon.res", "resumen"}},
//         .where = {"sercon.tip = ?", type},
//         .order = {{"resumen"}},
//     };
//     list.apply_filter(call);
//     list.answer_page(call);
struct ListQuery {
    struct Column {
        std::string source; // "con.cod"
        std::string name;   // in the reply
    };

    std::vector<std::string> tables; // that "from" joins; the request may name their columns
    std::string from;
    std::vector<Column> columns; // the first one is the id, which decides between equal rows
    Statement where;
    std::vector<Order> order; // when the request asks for none
    std::vector<std::string> searched = {};

    // Adds the columns of a table that a request asks for, as {column: name in the reply}.
    void add_columns(CompanyDatabase& database, std::string_view table, const vti::ibundle& wanted);
    // Narrows to the rows whose columns have the values of the request's "filter".
    void apply_filter(const Call& call);
    // Narrows to the rows that contain the text of a parameter in one of the searched columns.
    void apply_search(const Call& call, ParameterName parameter);
    // Orders as a parameter asks: [{"nombre": "codigo", "tipo": "D"}].
    void apply_order(const Call& call, ParameterName parameter);
    // Orders by the names in the request's "ordenPor".
    void apply_order_names(const Call& call);

    // All rows, or into the reply the page that the request asks for: "items", and beside them
    // "count", "limit" and "offset". The visitor sees each row.
    vti::ivarray rows(Call& call, const ApiCommon::RowCallback& each = {}) const;
    void answer_page(Call& call, const ApiCommon::RowCallback& each = {}) const;

private:
    vti::ivarray read(Call& call, int count, const std::string& page,
                      const ApiCommon::RowCallback& each) const;
    std::string find_source(CompanyDatabase& database, std::string_view name) const;
};

// "column like ?" for rows that contain the text, whatever characters it has.
Statement contains(std::string_view column, std::string_view text, database::EngineType engine);

// "column in (?, ?)"; not for an empty list.
Statement is_among(std::string_view column, const vti::ivarray& values);

// For the rows of a table that have not left: those that leave today are gone or still there.
enum class LeavingToday { gone, present };
Statement present(std::string_view table, LeavingToday today = LeavingToday::gone);

// The parameters that lists have in common.
inline constexpr HttpParam filter_parameter{
    "filtro",
    "filtro",
    ParameterType::object,
    Presence::optional,
    "Objeto para construcción del filtro.Se construye clave nombre del campo igual al valor. Si se realizar "
    "una petición con un vector de datos se se interpreta como una sentencia IN",
    accepts_object};
inline constexpr HttpParam search_parameter{
    "busca",
    "Busca",
    ParameterType::text,
    Presence::optional,
    "Cadena de texto para buscar por contiene en los campos cod y res, siempre ascendente",
    accepts_any};
inline constexpr HttpParam order_names_parameter{"ordenPor",
                                                 "OrdenPor",
                                                 ParameterType::array,
                                                 Presence::optional,
                                                 "Listado de campos por los que se quiere ordenar",
                                                 accepts_array};

} // namespace service
