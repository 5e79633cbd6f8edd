/*
 * Turns a caught ado::Error into text for the error record. The three reporters differ in wording
 * and in whether a window is shown, but each ends in error_text with the caller's source location
 * and passes its answer on. system_message explains a code by its numeric range, while error_name
 * serves report_ado_error when the connection's own error list does not account for the error.
 */
#include "database/com_error.hpp"

#include "ado/connection.hpp"
#include "core/error_record.hpp"
#include "core/text/text_printf.hpp"
#include "core/translation/translation.hpp"
#include "core/user_interface.hpp"

namespace database {

using namespace core;

namespace {

// The formats below print the code as eight hexadecimal digits and compare it with ranges above
// 0x80000000, so it has to be unsigned.
unsigned code_of(const ado::Error& error)
{
    return static_cast<unsigned>(error.code);
}

// What the component system says of a code.
std::string system_message(const ado::Error& error)
{
    constexpr unsigned first_interface_code = 0x80040200;
    constexpr unsigned last_interface_code = 0x8004FFFF;
    unsigned code = code_of(error);
    if (error.code == ado::ErrorCode::other)
        return "Unspecified error";
    // The number shown is the distance from the start of the range: 0x80040E14 less 0x80040200 is
    // 0xC14, which reads "IDispatch error #3092".
    if (code >= first_interface_code && code <= last_interface_code)
        return text_printf("IDispatch error #%d", code - first_interface_code);
    return text_printf("Unknown error 0x%08lX", code);
}

// Codes without a name here fall back on the description of the error, and on a translated text
// when that is empty too, so the result is not blank.
std::string error_name(const ado::Error& error)
{
    switch (error.code) {
    case ado::ErrorCode::no_current_record:
        return "ErrNoCurrentRecord";
    case ado::ErrorCode::not_updatable:
        return "ErrFeatureNotAvailable";
    case ado::ErrorCode::no_such_field:
        return "ErrItemNotFound";
    case ado::ErrorCode::object_closed:
        return "ErrObjectClosed";
    case ado::ErrorCode::object_open:
        return "ErrObjectOpen";
    case ado::ErrorCode::provider_not_found:
        return "ErrProviderNotFound";
    default:
        return error.description.empty() ? translate("(Error Desconocido)") : error.description;
    }
}

// An empty context adds nothing, not even line breaks, so callers can append the result without a
// test.
std::string context_lines(std::string_view context)
{
    return context.empty() ? std::string{} : text_printf("\n%s\n", context);
}

} // namespace

int report_com_error(const ado::Error& error, std::string_view context, std::source_location where)
{
    return error_text(text_printf("[COM Error]\n%08lx\n%s\n%s\n%s\n", code_of(error), system_message(error),
                                  error.source, error.description) +
                          context_lines(context),
                      where);
}

int show_com_error(const ado::Error& error, std::string_view place, std::string_view context,
                   std::source_location where)
{
    // The place goes to the window alone; the record made afterwards gets the context and the
    // source location.
    user_interface().show_fault({.place = std::string{place},
                                 .description = context.empty()
                                                    ? error.description
                                                    : text_printf("%s\n%s", error.description, context),
                                 .code = text_printf("%08lx", code_of(error)),
                                 .meaning = system_message(error),
                                 .source = error.source});
    return report_com_error(error, context, where);
}

int report_ado_error(const ado::Connection& connection, const ado::Error& error, std::string_view context,
                     std::source_location where)
{
    const std::vector<ado::Error>& raised = connection.errors();
    // Only the last error in the connection's list is compared, by code. With another code it
    // belongs to some other call, and its source and words would mislead.
    bool by_provider = !raised.empty() && raised.back().code == error.code;
    // The number in brackets is the low half of the code: 0x800A0BCD gives 0x0BCD, printed as
    // 3021.
    std::string lines = by_provider ? text_printf("[ADO Error]\n%08lx\n%s\n%s\n", code_of(error),
                                                  raised.back().source, raised.back().description)
                                    : text_printf("[ADO]\n%08lx\n%s (%d)\n", code_of(error),
                                                  error_name(error), code_of(error) & 0xFFFF);
    return error_text(lines + context_lines(context), where);
}

} // namespace database
