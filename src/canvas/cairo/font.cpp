/*
 * Answers questions about fonts and texts from a cache of loaded fonts that each thread keeps for
 * itself. The measuring functions go through loaded_font(), which finds or loads the entry, and
 * the rest is done by LoadedFont. Caret positions need no font, and the list of faces comes from
 * the thread's font map.
 */
#include "canvas/font.hpp"

#include "canvas/cairo/loaded_font.hpp"
#include "core/text/characters.hpp"

#include <list>

namespace canvas {

namespace {

constexpr std::size_t fonts_kept = 128;

// Pango's objects belong to one thread.
class ThreadFonts {
public:
    ThreadFonts()
    {
        // Measures that follow the size exactly are the same on screen and paper.
        cairo_font_options_t* options = cairo_font_options_create();
        cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_SLIGHT);
        cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
        pango_cairo_context_set_font_options(context_.get(), options);
        cairo_font_options_destroy(options);
        pango_context_set_round_glyph_positions(context_.get(), false);
    }

    PangoFontMap* map() const { return map_.get(); }

    // The reference stays good while other fonts are found, since list entries do not move. It
    // ends when the entry is dropped, which takes fonts_kept other fonts used after it.
    LoadedFont& find(const Font& font)
    {
        auto found = std::ranges::find(fonts_, font, &Entry::font);
        if (found != fonts_.end()) {
            fonts_.splice(fonts_.begin(), fonts_, found);
        } else {
            // The last entry is the one unused for longest.
            if (fonts_.size() == fonts_kept)
                fonts_.pop_back();
            fonts_.push_front({font, LoadedFont{context_.get(), font}});
        }
        return fonts_.front().loaded;
    }

private:
    struct Entry {
        Font font;
        LoadedFont loaded;
    };

    // The order of these members matters: the context is made from the map, and the fonts made
    // from the context are destroyed first.
    Shared<PangoFontMap> map_{pango_cairo_font_map_new()};
    Shared<PangoContext> context_{pango_font_map_create_context(map_.get())};
    std::list<Entry> fonts_; // the one used last comes first
};

ThreadFonts& thread_fonts()
{
    thread_local ThreadFonts fonts;
    return fonts;
}

} // namespace

LoadedFont& loaded_font(const Font& font)
{
    if (font.escapement == 0)
        return thread_fonts().find(font);
    // Texts at different angles thus share one entry, and their measures are those of the level
    // font.
    Font level = font; // texts are turned when they are drawn
    level.escapement = 0;
    return thread_fonts().find(level);
}

FontMetrics font_metrics(const Font& font)
{
    return loaded_font(font).metrics();
}

int text_width(const Font& font, std::string_view text)
{
    return loaded_font(font).width(text);
}

int character_width(const Font& font, char32_t character)
{
    std::string text;
    core::append_character(text, character);
    return text_width(font, text);
}

std::vector<int> text_advances(const Font& font, std::string_view text)
{
    // One advance for each character, not for each byte.
    return loaded_font(font).shape(text).advances;
}

std::vector<bool> caret_stops(std::string_view text)
{
    std::string valid;
    // Decoding and encoding again gives Pango valid UTF-8. A null character becomes U+0001 instead
    // of vanishing, so the stops still match the characters of the text.
    for (std::size_t position = 0; position < text.size();)
        core::append_character(valid, std::max<char32_t>(core::next_character(text, position), 1));
    // There is a position before each character and one after the last: "ab" has three, an empty
    // text one.
    std::vector<PangoLogAttr> attributes(core::character_count(valid) + 1);
    pango_get_log_attrs(valid.data(), static_cast<int>(valid.size()), -1, nullptr, attributes.data(),
                        static_cast<int>(attributes.size()));
    std::vector<bool> stops;
    for (const PangoLogAttr& attribute : attributes)
        stops.push_back(attribute.is_cursor_position);
    return stops;
}

std::vector<std::string> installed_faces()
{
    PangoFontFamily** families = nullptr;
    int count = 0;
    pango_font_map_list_families(thread_fonts().map(), &families, &count);
    std::vector<std::string> names;
    for (PangoFontFamily* family : std::span{families, static_cast<std::size_t>(count)})
        names.emplace_back(pango_font_family_get_name(family));
    // The array is the caller's to free, but the families in it belong to the map. The names have
    // been copied by now.
    g_free(families);
    std::ranges::sort(names);
    return names;
}

} // namespace canvas
