#pragma once

#include "core/error_record.hpp"
#include "exchange/xml/xml_document.hpp"

#include <string_view>

// What the checks of facturae_content.hpp share. A check answers 0, or the code of the rule that
// is broken with its reason recorded.
namespace exchange::facturae_rules {

// Without arguments the reason is text, not a format.
inline int broken(int code, std::string_view reason,
                  std::source_location where = std::source_location::current())
{
    core::error_text(reason, where);
    return code;
}

template <typename... Arguments>
requires(sizeof...(Arguments) > 0) int broken(int code, core::PositionedFormat<Arguments...> reason,
                                              const Arguments&... arguments)
{
    core::error_printf(reason, arguments...);
    return code;
}

template <typename Check>
int check_each(const Cxmlnodo& list, Check check)
{
    for (const Cxmlnodo& entry : list.elements())
        if (int code = check(entry))
            return code;
    return 0;
}

// Why an instalment is refused that does not name the account of its way of payment.
struct MissingAccount {
    std::string_view transfer;
    std::string_view direct_debit;
};
int check_instalments(const Cxmlnodo& instalments, int code, const MissingAccount& reasons);

// The lines, taxes, totals and payments of one invoice.
int check_invoice_amounts(const Cxmlnodo& invoice);

} // namespace exchange::facturae_rules
