#pragma once

#include <array>
#include <concepts>
#include <span>
#include <string>
#include <string_view>
#include <variant>

namespace core {

// An argument of a format: a whole number, a real one or a text.
struct PrintfArgument {
    std::variant<long long, unsigned long long, double, std::string_view> value;

    template <std::signed_integral Number>
    PrintfArgument(Number number)
        : value(static_cast<long long>(number))
    {
    }
    template <std::unsigned_integral Number>
    PrintfArgument(Number number)
        : value(static_cast<unsigned long long>(number))
    {
    }
    PrintfArgument(double number)
        : value(number)
    {
    }
    PrintfArgument(std::string_view text)
        : value(text)
    {
    }
    PrintfArgument(const std::string& text)
        : value(std::string_view{text})
    {
    }
    PrintfArgument(const char* text)
        : value(std::string_view{text ? text : ""})
    {
    }
};

// A format stands in the program. What was made at run time, such as a translation, may not fit the
// arguments, so a std::string is none: `translate_printf` takes the Spanish format.
struct PrintfFormat {
    std::string_view text;

    constexpr PrintfFormat(const char* format)
        : text(format)
    {
    }
    constexpr PrintfFormat(std::string_view format)
        : text(format)
    {
    }
    PrintfFormat(const std::string&) = delete;
};

std::string text_vprintf(std::string_view format, std::span<const PrintfArgument> arguments);

// The one way to format a text, printf-style. Nothing throws and nothing is cut: types are
// checked as it runs, and a format that does not fit its arguments comes back as it stands.
// A lone "%" stays; widths and precisions of texts count characters.
template <typename... Arguments>
std::string text_printf(PrintfFormat format, const Arguments&... arguments)
{
    return text_vprintf(format.text, std::array<PrintfArgument, sizeof...(arguments)>{arguments...});
}

// Whether the conversions of a format (a translated one, say) can print these arguments.
bool format_fits(std::string_view format, std::span<const PrintfArgument> arguments);

} // namespace core
