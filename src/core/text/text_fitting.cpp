#include "core/text/text_fitting.hpp"

#include "core/text/text.hpp"

#include <algorithm>

namespace core {

namespace {

// Takes the next line off a text, without its line end.
std::string_view take_line(std::string_view& rest)
{
    std::size_t end = std::min(rest.find('\n'), rest.size());
    std::string_view line = rest.substr(0, end);
    rest.remove_prefix(std::min(end + 1, rest.size()));
    return line.substr(0, line.size() - line.ends_with('\r'));
}

void remove_last_character(std::string_view& text)
{
    do
        text.remove_suffix(1);
    while (!text.empty() && (text.data()[text.size()] & 0xC0) == 0x80);
}

std::string_view first_half(std::string_view text)
{
    std::size_t size = text.size() / 2;
    while (size > 0 && (text[size] & 0xC0) == 0x80)
        --size;
    return text.substr(0, size);
}

std::string points_that_fit(int width, const TextMeasure& measure)
{
    int three = measure("...");
    if (width >= three)
        return "...";
    return width >= three * 2 / 3 ? ".." : width >= three / 3 ? "." : "";
}

std::string fitted_line(std::string_view line, int width, const TextMeasure& measure)
{
    if (measure(line) <= width)
        return std::string{line};
    // By halves first, or a very long line would be measured once for each of its characters.
    for (std::string_view half = first_half(line); !half.empty() && measure(half) > width;
         half = first_half(half))
        line = half;
    while (!line.empty()) {
        remove_last_character(line);
        if (line.empty() || line.back() == '.' || line.back() == ' ')
            continue;
        std::string cut = std::string{line} + "...";
        if (measure(cut) <= width)
            return cut;
    }
    return points_that_fit(width, measure);
}

} // namespace

std::string text_fit_width(std::string_view text, int width, const TextMeasure& measure)
{
    if (text.find('\n') == text.npos)
        return fitted_line(text, width, measure);
    std::string result;
    while (!text.empty()) {
        result += fitted_line(str_rtrim(take_line(text)), width, measure);
        if (!text.empty())
            result += "\r\n";
    }
    return result;
}

TextSize text_block_size(std::string_view text, int line_height, const TextMeasure& measure)
{
    int lines = str_count_lines(text);
    TextSize size{0, lines * line_height};
    while (!text.empty())
        size.width = std::max(size.width, measure(take_line(text)));
    return size;
}

} // namespace core
