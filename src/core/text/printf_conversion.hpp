#pragma once

#include <algorithm>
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
    constexpr PrintfArgument(Number number)
        : value(static_cast<long long>(number))
    {
    }
    template <std::unsigned_integral Number>
    constexpr PrintfArgument(Number number)
        : value(static_cast<unsigned long long>(number))
    {
    }
    constexpr PrintfArgument(double number)
        : value(number)
    {
    }
    constexpr PrintfArgument(std::string_view text)
        : value(text)
    {
    }
    PrintfArgument(const std::string& text)
        : value(std::string_view{text})
    {
    }
    constexpr PrintfArgument(const char* text)
        : value(std::string_view{text ? text : ""})
    {
    }

    template <typename Type>
    constexpr bool is() const
    {
        return std::holds_alternative<Type>(value);
    }
};

// The conversion at the start of a text, such as "%-08.*lx".
struct PrintfConversion {
    static constexpr int not_given = -1;
    static constexpr int from_argument = -2;

    std::string_view flags;
    int width = not_given;
    int precision = not_given;
    char letter = '%'; // of "%%", and of a lone one, which stays
    std::size_t length = 1;

    constexpr explicit PrintfConversion(std::string_view text)
    {
        if (text.starts_with("%%")) {
            length = 2;
            return;
        }
        std::string_view rest = text.substr(1);
        auto take = [&](std::string_view letters) {
            std::string_view taken = rest.substr(0, rest.find_first_not_of(letters));
            rest.remove_prefix(taken.size());
            return taken;
        };
        auto take_size = [&](int size) {
            constexpr int largest = 1'000'000;
            if (!take("*").empty())
                return from_argument;
            for (char digit : take("0123456789"))
                size = std::min(std::max(size, 0) * 10 + (digit - '0'), largest);
            return size;
        };
        flags = take("-+#0");
        width = take_size(not_given);
        if (!take(".").empty())
            precision = take_size(0);
        take("hlLzjt");
        if (rest.empty() || std::string_view{"diuoxXcsfFeEgG"}.find(rest[0]) == rest.npos)
            return;
        letter = rest[0];
        length = text.size() - rest.size() + 1;
    }

    constexpr bool prints(const PrintfArgument& argument) const
    {
        if (letter == 's')
            return argument.is<std::string_view>();
        if (std::string_view{"fFeEgG"}.find(letter) != std::string_view::npos)
            return argument.is<double>();
        return argument.is<long long>() || argument.is<unsigned long long>();
    }
};

// How many of the arguments a format prints, or -1 when it does not fit them.
constexpr int printed_arguments(std::string_view format, std::span<const PrintfArgument> arguments)
{
    std::size_t next = 0;
    for (std::size_t start = format.find('%'); start < format.size(); start = format.find('%', start)) {
        const PrintfConversion conversion{format.substr(start)};
        start += conversion.length;
        if (conversion.letter == '%')
            continue;
        for (int size : {conversion.width, conversion.precision})
            if (size == conversion.from_argument &&
                (next == arguments.size() || !arguments[next++].is<long long>()))
                return -1;
        if (next == arguments.size() || !conversion.prints(arguments[next++]))
            return -1;
    }
    return static_cast<int>(next);
}

} // namespace core
