#pragma once

#include "core/text/printf_conversion.hpp"

#include <array>
#include <concepts>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>

namespace core {

// A format that stands in the program. It does not build when its conversions and its arguments do
// not match.
template <typename... Arguments>
struct CheckedFormat {
    std::string_view text;

    template <std::convertible_to<std::string_view> Text>
    consteval CheckedFormat(const Text& format)
        : text(format)
    {
        const std::array<PrintfArgument, sizeof...(Arguments)> samples{sample<Arguments>()...};
        if (printed_arguments(text, samples) != sizeof...(Arguments))
            throw "the conversions of the format do not match its arguments";
    }

private:
    template <typename Argument>
    static constexpr PrintfArgument sample()
    {
        if constexpr (std::convertible_to<Argument, std::string_view>)
            return std::string_view{};
        else
            return Argument{};
    }
};

// The format of a function's arguments; they alone decide what it must print.
template <typename... Arguments>
using PrintfFormat = CheckedFormat<std::type_identity_t<Arguments>...>;

// For a format that is known only as the program runs, such as a translation. One that does not fit
// its arguments comes back as it stands.
std::string text_vprintf(std::string_view format, std::span<const PrintfArgument> arguments);

// The one way to format a text, printf-style. Nothing throws and nothing is cut. A lone "%" stays;
// widths and precisions of texts count characters.
template <typename... Arguments>
std::string text_printf(PrintfFormat<Arguments...> format, const Arguments&... arguments)
{
    return text_vprintf(format.text, std::array<PrintfArgument, sizeof...(arguments)>{arguments...});
}

} // namespace core
