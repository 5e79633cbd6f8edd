#pragma once

#include <functional>
#include <string>
#include <string_view>

namespace core {

// The drawn width of a text in some font.
using TextMeasure = std::function<int(std::string_view)>;

// The text, or as much of it as fits in front of "...". Lines are fitted one by one.
std::string text_fit_width(std::string_view text, int width, const TextMeasure& measure);

struct TextSize {
    int width = 0;
    int height = 0;
};
TextSize text_block_size(std::string_view text, int line_height, const TextMeasure& measure);

} // namespace core
