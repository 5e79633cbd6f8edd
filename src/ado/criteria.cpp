#include "ado/criteria.hpp"

#include "ado/error.hpp"
#include "core/text/text.hpp"
#include "core/translation/translation.hpp"

#include <compare>
#include <cstdlib>

namespace ado {

using core::str_trim;

Criteria::Criteria(std::string_view text)
{
    std::size_t begin = text.find_first_of("=<>");
    std::size_t end = std::min(text.find_first_not_of("=<>", begin), text.size());
    if (begin == text.npos)
        throw Error(ErrorCode::other, "ado",
                    core::translate_printf("Criterio de búsqueda incorrecto: %s", text));
    field = str_trim(text.substr(0, begin));
    if (field.starts_with('[') && field.ends_with(']'))
        field = field.substr(1, field.size() - 2);
    comparison = text.substr(begin, end - begin);
    std::string literal{str_trim(text.substr(end))};
    if (!literal.starts_with('\'')) {
        value = std::strtod(literal.c_str(), nullptr);
        return;
    }
    std::string content;
    for (std::size_t at = 1; at + 1 < literal.size(); ++at) {
        content += literal[at];
        at += literal[at] == '\'' && literal[at + 1] == '\''; // two of them stand for one
    }
    value = content;
}

bool Criteria::is_met_by(const core::Cvar& cell) const
{
    if (cell.is_empty())
        return false;
    std::partial_ordering order = value.type() == core::Cvar::Type::text
                                      ? std::partial_ordering{cell.to_text() <=> value.text()}
                                      : cell.to_double() <=> value.to_double();
    return (order == 0 && comparison.find('=') != comparison.npos) ||
           (order < 0 && comparison.find('<') != comparison.npos) ||
           (order > 0 && comparison.find('>') != comparison.npos);
}

} // namespace ado
