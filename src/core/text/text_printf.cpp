#include "core/text/text_printf.hpp"

#include "core/text/characters.hpp"

#include <algorithm>
#include <cstdio>
#include <optional>

namespace core {

namespace {

// One conversion such as "%-08.*lx": its flags, sizes and letter; sizes are -1 when not given.
struct Conversion {
    std::string flags;
    int width = -1;
    int precision = -1;
    char letter = 0;
};

class Printer {
public:
    Printer(std::string_view format, std::span<const PrintfArgument> arguments)
        : format_(format)
        , arguments_(arguments)
    {
    }

    std::optional<std::string> print()
    {
        while (position_ < format_.size()) {
            if (format_[position_] != '%') {
                std::size_t next = std::min(format_.find('%', position_), format_.size());
                result_ += format_.substr(position_, next - position_);
                position_ = next;
            } else if (format_.substr(position_, 2) == "%%") {
                result_ += '%';
                position_ += 2;
            } else if (!print_conversion()) {
                return std::nullopt;
            }
        }
        return std::move(result_);
    }

private:
    bool print_conversion()
    {
        std::size_t start = position_++;
        Conversion conversion;
        while (position_ < format_.size() &&
               std::string_view{"-+#0"}.find(format_[position_]) != std::string_view::npos)
            conversion.flags += format_[position_++];
        if (!read_size(conversion.width))
            return false;
        if (position_ < format_.size() && format_[position_] == '.') {
            ++position_;
            conversion.precision = 0;
            if (!read_size(conversion.precision))
                return false;
        }
        while (position_ < format_.size() &&
               std::string_view{"hlLzjt"}.find(format_[position_]) != std::string_view::npos)
            ++position_;
        conversion.letter = position_ < format_.size() ? format_[position_] : '\0';
        if (!conversion.letter ||
            std::string_view{"diuoxXcsfFeEgG"}.find(conversion.letter) == std::string_view::npos)
        {
            result_ += '%'; // a lone one
            position_ = start + 1;
            return true;
        }
        ++position_;
        return next_ < arguments_.size() && print_argument(conversion, arguments_[next_++]);
    }

    bool read_size(int& size)
    {
        if (position_ < format_.size() && format_[position_] == '*') {
            ++position_;
            if (next_ >= arguments_.size() || !std::holds_alternative<long long>(arguments_[next_].value))
                return false;
            size = static_cast<int>(std::get<long long>(arguments_[next_++].value));
            return true;
        }
        for (; position_ < format_.size() && format_[position_] >= '0' && format_[position_] <= '9';
             ++position_)
            size = std::min(std::max(size, 0) * 10 + (format_[position_] - '0'), 1'000'000);
        return true;
    }

    bool print_argument(const Conversion& conversion, const PrintfArgument& argument)
    {
        bool whole = std::string_view{"diuoxXc"}.find(conversion.letter) != std::string_view::npos;
        if (const auto* text = std::get_if<std::string_view>(&argument.value))
            return conversion.letter == 's' && print_text(conversion, *text);
        if (conversion.letter == 's')
            return false;
        if (const double* number = std::get_if<double>(&argument.value))
            return !whole && print_number(conversion, "", *number);
        if (!whole)
            return false;
        if (const auto* number = std::get_if<long long>(&argument.value))
            return print_number(conversion, conversion.letter == 'c' ? "" : "ll", *number);
        return print_number(conversion, conversion.letter == 'c' ? "" : "ll",
                            std::get<unsigned long long>(argument.value));
    }

    template <typename Number>
    bool print_number(const Conversion& conversion, const char* size, Number number)
    {
        std::string single = "%" + conversion.flags;
        if (conversion.width >= 0)
            single += std::to_string(conversion.width);
        if (conversion.precision >= 0)
            single += "." + std::to_string(conversion.precision);
        single += size;
        single += conversion.letter;
        char buffer[512];
        int length = std::snprintf(buffer, sizeof buffer, single.c_str(), number);
        if (length < static_cast<int>(sizeof buffer)) {
            result_.append(buffer, std::max(length, 0));
            return true;
        }
        std::size_t end = result_.size();
        result_.resize(end + length + 1);
        std::snprintf(result_.data() + end, length + 1, single.c_str(), number);
        result_.pop_back();
        return true;
    }

    bool print_text(const Conversion& conversion, std::string_view text)
    {
        if (conversion.precision >= 0)
            text = text.substr(0, character_position(text, conversion.precision));
        int missing = conversion.width > 0 ? conversion.width - static_cast<int>(character_count(text)) : 0;
        std::string padding(std::max(missing, 0), ' ');
        bool left = conversion.flags.find('-') != std::string::npos;
        result_ += left ? "" : padding;
        result_ += text;
        result_ += left ? padding : "";
        return true;
    }

    std::string_view format_;
    std::span<const PrintfArgument> arguments_;
    std::size_t position_ = 0;
    std::size_t next_ = 0;
    std::string result_;
};

} // namespace

std::string text_vprintf(std::string_view format, std::span<const PrintfArgument> arguments)
{
    return Printer(format, arguments).print().value_or(std::string{format});
}

bool format_fits(std::string_view format, std::span<const PrintfArgument> arguments)
{
    return Printer(format, arguments).print().has_value();
}

} // namespace core
