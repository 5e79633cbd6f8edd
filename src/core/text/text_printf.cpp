#include "core/text/text_printf.hpp"

#include "core/text/characters.hpp"

#include <algorithm>
#include <cstdio>

namespace core {

namespace {

// Prints a format that fits its arguments.
class Printer {
public:
    explicit Printer(std::span<const PrintfArgument> arguments)
        : next_(arguments.begin())
    {
    }

    std::string print(std::string_view format)
    {
        while (!format.empty()) {
            if (format[0] != '%') {
                std::size_t end = std::min(format.find('%'), format.size());
                result_ += format.substr(0, end);
                format.remove_prefix(end);
                continue;
            }
            PrintfConversion conversion{format};
            format.remove_prefix(conversion.length);
            if (conversion.letter == '%')
                result_ += '%';
            else
                print_conversion(conversion);
        }
        return std::move(result_);
    }

private:
    void print_conversion(PrintfConversion conversion)
    {
        for (int* size : {&conversion.width, &conversion.precision})
            if (*size == conversion.from_argument)
                *size = static_cast<int>(std::get<long long>((next_++)->value));
        std::visit([&](auto value) { print_value(conversion, value); }, (next_++)->value);
    }

    template <typename Number>
    void print_value(const PrintfConversion& conversion, Number number)
    {
        std::string single = "%" + std::string{conversion.flags};
        if (conversion.width >= 0)
            single += std::to_string(conversion.width);
        if (conversion.precision >= 0)
            single += "." + std::to_string(conversion.precision);
        if (std::integral<Number> && conversion.letter != 'c')
            single += "ll";
        single += conversion.letter;
        char buffer[512];
        int length = std::snprintf(buffer, sizeof buffer, single.c_str(), number);
        if (length < static_cast<int>(sizeof buffer)) {
            result_.append(buffer, std::max(length, 0));
            return;
        }
        std::size_t end = result_.size();
        result_.resize(end + length + 1);
        std::snprintf(result_.data() + end, length + 1, single.c_str(), number);
        result_.pop_back();
    }

    void print_value(const PrintfConversion& conversion, std::string_view text)
    {
        if (conversion.precision >= 0)
            text = text.substr(0, character_position(text, conversion.precision));
        int missing = conversion.width > 0 ? conversion.width - static_cast<int>(character_count(text)) : 0;
        std::string padding(std::max(missing, 0), ' ');
        bool left = conversion.flags.find('-') != std::string::npos;
        result_ += left ? "" : padding;
        result_ += text;
        result_ += left ? padding : "";
    }

    std::span<const PrintfArgument>::iterator next_;
    std::string result_;
};

} // namespace

std::string text_vprintf(std::string_view format, std::span<const PrintfArgument> arguments)
{
    return printed_arguments(format, arguments) < 0 ? std::string{format} : Printer{arguments}.print(format);
}

} // namespace core
