#include "richtext/layout/measures.hpp"

#include "core/text/characters.hpp"

#include <cmath>

namespace richtext {

namespace {

// Loading a font takes a millisecond: a text that asks for more gets the nearest of those that it has.
constexpr std::size_t most_fonts = 120;

constexpr char32_t first_combining_character = 0x300;

} // namespace

MeasuredFont::MeasuredFont(canvas::Font font)
    : font_(std::move(font))
    , metrics_(canvas::font_metrics(font_))
{
    latin_advances_.fill(-1);
}

void MeasuredFont::measure(std::string_view text, std::u32string& characters, std::vector<int>& advances)
{
    const std::size_t start = advances.size();
    bool needs_shaping = false;
    for (std::size_t position = 0; position < text.size();) {
        const char32_t character = core::next_character(text, position);
        characters += character;
        needs_shaping |= character >= first_combining_character;
        if (character >= latin_advances_.size()) {
            advances.push_back(needs_shaping ? 0 : canvas::character_width(font_, character));
            continue;
        }
        std::int16_t& advance = latin_advances_[character];
        if (advance < 0)
            advance = static_cast<std::int16_t>(canvas::character_width(font_, character));
        advances.push_back(advance);
    }
    if (needs_shaping) {
        std::vector<int> shaped = canvas::text_advances(font_, text);
        std::copy_n(shaped.begin(), std::min(shaped.size(), advances.size() - start), &advances[start]);
    }
}

void Measures::set_options(const LayoutOptions& options)
{
    options_ = options;
    fonts_.clear();
    std::erase_if(pictures_, [](const auto& entry) { return entry.first.use_count() == 1; });
}

int Measures::pixels(double twips) const
{
    return static_cast<int>(std::lround(twips * options_.dots_per_inch / twips_per_inch));
}

MeasuredFont& Measures::font(const CharacterFormat& format)
{
    const auto key = std::tie(format.size, format.bold, format.italic, format.face);
    auto found = fonts_.lower_bound(key);
    if (found != fonts_.end() && found->first == key)
        return found->second;
    if (fonts_.size() == most_fonts)
        return (found == fonts_.end() ? std::prev(found) : found)->second;
    canvas::Font font{.face = format.face,
                      .height = -std::max(1, pixels(format.size)),
                      .weight = format.bold ? 700 : 400,
                      .italic = format.italic};
    return fonts_.emplace_hint(found, key, MeasuredFont{font})->second;
}

} // namespace richtext
