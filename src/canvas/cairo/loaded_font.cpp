/*
 * Loads one font through Pango, measures texts with it and places their glyphs for Cairo.
 * Characters that do not depend on their neighbours are measured once and then taken from a cache;
 * a text with any other character is shaped as a whole by shape_run(). Both ways give whole-pixel
 * advances, one per character, and glyphs that know their character. place() turns these into runs
 * of glyphs near the clip, and draw_lines() adds underline and strike-out over the stretch that
 * place() found.
 */
#include "canvas/cairo/loaded_font.hpp"

#include "core/text/characters.hpp"
#include "core/text/encoding.hpp"

#include <cmath>

namespace canvas {

namespace {

constexpr double largest_size = 8000;
constexpr double largest_cached_size = 200; // a screen's larger letters are filled as outlines

// Faces that documents name, and those of the same measures that stand in for them.
constexpr std::pair<std::string_view, std::string_view> substitutes[] = {
    {"arial", "Liberation Sans"},   {"helvetica", "Liberation Sans"},
    {"times", "Liberation Serif"},  {"times new roman", "Liberation Serif"},
    {"courier", "Liberation Mono"}, {"courier new", "Liberation Mono"},
    {"calibri", "Carlito"},         {"verdana", "DejaVu Sans"},
};

std::string families_of(const Font& font)
{
    std::string name = core::str_lower(font.face);
    for (auto [face, substitute] : substitutes)
        if (name == face)
            return std::string{substitute};
    std::string fallback = font.fixed_pitch ? "Liberation Mono" : "Liberation Sans";
    // Pango tries the names in turn, so an unknown face ends at the fallback: "Foo" with fixed
    // pitch gives "Foo,Liberation Mono".
    return name.empty() ? fallback : core::as_utf8(font.face) + "," + fallback;
}

bool shows_nothing(char32_t character)
{
    return character < ' ' || (character >= 0x7F && character < 0xA0) || character == 0x2028 ||
           character == 0x2029;
}

// Latin, Greek, Cyrillic, punctuation and signs: no accent of their own, no joining, no direction.
bool stands_alone(char32_t character)
{
    // The gaps leave out joiners and direction marks. Control characters and line separators do
    // pass, as letter() mends them one at a time.
    return character < 0x300 || (character >= 0x370 && character < 0x483) ||
           (character >= 0x2010 && character < 0x202A) || (character >= 0x2030 && character < 0x205F) ||
           (character >= 0x20A0 && character < 0x20D0) || (character >= 0x2100 && character < 0x2600);
}

// Invalid UTF-8 would stop Pango, and a line end would begin a second line: a blank of no width
// takes the place of what shows nothing.
std::string mended(std::string_view text)
{
    std::string result;
    for (std::size_t position = 0; position < text.size();) {
        char32_t character = core::next_character(text, position);
        // One character is put in for one, so the advances still match the text: "a", a line end
        // and "b" give three.
        core::append_character(result, shows_nothing(character) ? U'\u200B' : character);
    }
    return result;
}

int whole_pixels(double length)
{
    // Up to a quarter of a pixel is let go before rounding up: 12.2 gives 12, and 12.3 gives 13.
    return static_cast<int>(std::ceil(length - 0.25));
}

} // namespace

LoadedFont::LoadedFont(PangoContext* context, const Font& font)
    : font_(font)
    , layout_(pango_layout_new(context))
{
    PangoAttrList* attributes = pango_attr_list_new();
    // Without kerning and ligatures a text is as wide as its letters one by one. The cache of
    // letters depends on that.
    pango_attr_list_insert(attributes, pango_attr_font_features_new("kern=0,liga=0,clig=0,calt=0"));
    pango_layout_set_attributes(layout_.get(), attributes);
    pango_attr_list_unref(attributes);
    // Otherwise the first strong letter of a text would decide its base direction.
    pango_layout_set_auto_dir(layout_.get(), false);

    cairo_font_extents_t extents = load(font.height == 0 ? 13 : std::abs(1.0 * font.height));
    // A positive height means ascent and descent together, so the first load serves to find the
    // ratio. For a height of 20 with extents of 23, the size becomes 400 / 23, about 17.4. A
    // negative height is the size itself. Without a font the extents are zero and the division is
    // skipped.
    if (font.height > 0 && extents.ascent + extents.descent > 0)
        extents = load(size_ * size_ / (extents.ascent + extents.descent));
    metrics_.ascent = whole_pixels(extents.ascent);
    metrics_.descent = whole_pixels(extents.descent);
    metrics_.internal_leading = std::max(0, metrics_.height() - static_cast<int>(std::lround(size_)));
    metrics_.external_leading = std::max(0L, std::lround(extents.height - extents.ascent - extents.descent));

    constexpr std::string_view alphabet = "abcdefghijklmnopqrstuvwxyz";
    int alphabet_width = 0;
    for (int advance : shape_run(std::string{alphabet}).advances)
        alphabet_width += advance;
    // At least 1, as it is a divisor below, and without a font the letters have no width.
    double average = std::max(1.0, 1.0 * alphabet_width / alphabet.size());
    // Set after the alphabet is measured, since shape_run() multiplies by it. A width of 10 over
    // an average of 8 stretches by 1.25. As size_ is at most 8000, the upper limit is at least 2
    // and stays above the lower one.
    if (font.width != 0)
        stretch_ =
            std::clamp(std::abs(1.0 * font.width) / average, 0.05, std::min(20.0, 2 * largest_size / size_));
    metrics_.average_width = std::max(1L, std::lround(average * stretch_));
}

cairo_font_extents_t LoadedFont::load(double size)
{
    size_ = std::clamp(size, 1.0, largest_size);
    std::unique_ptr<PangoFontDescription, Release<pango_font_description_free>> description{
        pango_font_description_new()};
    pango_font_description_set_family(description.get(), families_of(font_).c_str());
    pango_font_description_set_absolute_size(description.get(), size_ * PANGO_SCALE);
    pango_font_description_set_weight(description.get(),
                                      font_.weight >= 600 ? PANGO_WEIGHT_BOLD : PANGO_WEIGHT_NORMAL);
    pango_font_description_set_style(description.get(),
                                     font_.italic ? PANGO_STYLE_ITALIC : PANGO_STYLE_NORMAL);
    pango_layout_set_font_description(layout_.get(), description.get());

    cairo_font_extents_t extents{};
    // Shaping a letter shows which face Pango really chose, and the extents are taken from that
    // one.
    ShapedText sample = shape_run("x");
    if (!sample.glyphs.empty()) // a machine may have no font at all
        cairo_scaled_font_extents(sample.glyphs.front().face, &extents);
    return extents;
}

cairo_scaled_font_t* LoadedFont::face_of(PangoFont* font)
{
    if (font == nullptr)
        return nullptr;
    // Glyphs keep a bare pointer to the scaled font, which belongs to the Pango font. Holding a
    // reference here keeps it alive as long as this object.
    if (std::ranges::find(faces_, font, &Shared<PangoFont>::get) == faces_.end())
        faces_.emplace_back(static_cast<PangoFont*>(g_object_ref(font)));
    return pango_cairo_font_get_scaled_font(reinterpret_cast<PangoCairoFont*>(font));
}

ShapedText LoadedFont::shape_run(const std::string& text)
{
    // Pango counts in bytes, the advances in characters. In "éa" the second letter begins at byte
    // 2, where this holds 1. The text must be valid and a single line, which mended() sees to.
    std::vector<std::size_t> character_at(text.size()); // by the byte at which it begins
    std::size_t count = 0;
    for (std::size_t position = 0; position < text.size(); core::next_character(text, position))
        character_at[position] = count++;

    ShapedText shaped{std::vector<int>(count), {}};
    std::vector<double> widths(count);
    pango_layout_set_text(layout_.get(), text.data(), static_cast<int>(text.size()));
    for (GSList* runs = pango_layout_get_line_readonly(layout_.get(), 0)->runs; runs; runs = runs->next) {
        auto& [item, glyphs, y_offset, start_offset, end_offset] = *static_cast<PangoGlyphItem*>(runs->data);
        cairo_scaled_font_t* face = face_of(item->analysis.font);
        for (int i = 0; i < glyphs->num_glyphs; ++i) {
            const PangoGlyphInfo& glyph = glyphs->glyphs[i];
            std::size_t character = character_at[item->offset + glyphs->log_clusters[i]];
            // Several glyphs of one character follow one another by the width gathered so far.
            // When characters merge into a cluster, the first gets the whole width and the others
            // zero. Offsets stay unstretched, because place() stretches them.
            Vertex offset{widths[character] + pango_units_to_double(glyph.geometry.x_offset),
                          pango_units_to_double(glyph.geometry.y_offset)};
            // An empty glyph still adds its width below. A character unknown to the font is drawn
            // as glyph 0, the sign for a missing one.
            if (face && glyph.glyph != PANGO_GLYPH_EMPTY)
                shaped.glyphs.push_back(
                    {face, glyph.glyph & PANGO_GLYPH_UNKNOWN_FLAG ? 0 : glyph.glyph, character, offset});
            widths[character] += pango_units_to_double(glyph.geometry.width);
        }
    }
    std::ranges::transform(widths, shaped.advances.begin(),
                           [&](double width) { return std::lround(width * stretch_); });
    return shaped;
}

const LoadedFont::Letter& LoadedFont::letter(char32_t character)
{
    Letter& known = character < latin_letters_.size() ? latin_letters_[character] : other_letters_[character];
    // A negative advance marks a letter not yet measured. What is stored is at least zero, so a
    // letter is not measured twice.
    if (known.advance < 0) {
        std::string text;
        core::append_character(text, character);
        ShapedText shaped = shape_run(mended(text));
        known = {shaped.glyphs.empty() ? Glyph{} : shaped.glyphs.front(),
                 std::max(0, shaped.advances.front())};
    }
    return known;
}

int LoadedFont::width(std::string_view text)
{
    std::int64_t total = 0;
    for (std::size_t position = 0; position < text.size();) {
        char32_t character = core::next_character(text, position);
        if (!stands_alone(character)) {
            // The sum so far is dropped and the whole text measured again, because this character
            // may change its neighbours.
            total = 0;
            for (int advance : shape_run(mended(text)).advances)
                total += advance;
            break;
        }
        total += letter(character).advance;
    }
    return saturated(total);
}

ShapedText LoadedFont::shape(std::string_view text)
{
    ShapedText shaped;
    shaped.advances.reserve(text.size());
    shaped.glyphs.reserve(text.size());
    for (std::size_t position = 0; position < text.size();) {
        char32_t character = core::next_character(text, position);
        if (!stands_alone(character))
            return shape_run(mended(text));
        const Letter& known = letter(character);
        if (known.glyph.face)
            shaped.glyphs.push_back(
                {known.glyph.face, known.glyph.index, shaped.advances.size(), known.glyph.offset});
        shaped.advances.push_back(known.advance);
    }
    return shaped;
}

void LoadedFont::draw_lines(cairo_t* cairo, const cairo_matrix_t& placement, double from, double to) const
{
    // At size 40 the lines are 3 thick, the underline starts 4 below the baseline and the
    // strike-out 13 above it. Heights count from the top of the text, so the baseline lies at the
    // ascent.
    const double thickness = std::max(1.0, std::round(size_ / 14));
    cairo_save(cairo);
    cairo_transform(cairo, &placement);
    cairo_set_antialias(cairo, CAIRO_ANTIALIAS_DEFAULT);
    cairo_set_fill_rule(cairo, CAIRO_FILL_RULE_WINDING);
    if (font_.underline)
        cairo_rectangle(cairo, from, metrics_.ascent + std::max(1.0, std::round(size_ / 10)), to - from,
                        thickness);
    if (font_.strike_out)
        cairo_rectangle(cairo, from, metrics_.ascent - std::round(size_ * 0.33), to - from, thickness);
    cairo_fill(cairo);
    cairo_restore(cairo);
}

PlacedText LoadedFont::place(const ShapedText& text, const cairo_matrix_t& placement, Rect clip) const
{
    // Where each character begins, and the end of the last one.
    std::vector<double> starts(text.advances.size() + 1);
    for (std::size_t i = 0; i < text.advances.size(); ++i)
        starts[i + 1] = starts[i] + text.advances[i];

    // Only the stretch of the line that comes near the clip is drawn.
    auto along = [&](double x) {
        return Vertex{placement.x0 + x * placement.xx, placement.y0 + x * placement.yx};
    };
    // Advances may be negative, so the ends need not be the first and last start: 5, -8 and 6
    // reach from -3 to 5.
    auto [least, most] = std::ranges::minmax(starts);
    Vertex first = along(least), last = along(most);
    // The line tested runs along the top of the text. The margin makes room for the letters'
    // height and for parts that stick out.
    auto margin = static_cast<int>(2 * size_ * std::max(1.0, stretch_)) + 2;
    if (!clip_segment(first, last, clip.grown(margin, margin)))
        return {};
    auto distance = [&](Vertex point) {
        // Projects a point back onto the line. This works because the placement only moves and
        // turns, so its axes have length 1. Rounding removes what the calculation left over.
        return std::round((point.x - placement.x0) * placement.xx + (point.y - placement.y0) * placement.yx);
    };
    PlacedText placed{distance(first), distance(last)};

    GlyphRun run{
        .system = {placement.xx * stretch_, placement.yx * stretch_, placement.xy, placement.yy, 0, 0},
        .is_large = size_ * std::max(1.0, stretch_) > largest_cached_size};
    // The system of a run turns and stretches but does not move, so the corner is turned back into
    // it and added to the glyphs' positions.
    const Vertex origin{placement.x0 * placement.xx + placement.y0 * placement.yx,
                        placement.x0 * placement.xy + placement.y0 * placement.yy};
    for (const Glyph& glyph : text.glyphs) {
        const double x = starts[glyph.character];
        if (x < placed.from || x > placed.to)
            continue;
        // A run has a single face, so a change of face begins a new one.
        if (placed.runs.empty() || placed.runs.back().face != glyph.face) {
            run.face = glyph.face;
            placed.runs.push_back(run);
            placed.runs.back().glyphs.reserve(text.glyphs.size());
        }
        // The system stretches x again, hence the division: with a stretch of 2, a corner at 100
        // and a start of 30, 65 is stored and 130 drawn. The glyph's own offset is not divided and
        // does get stretched.
        placed.runs.back().glyphs.push_back({glyph.index, (origin.x + x) / stretch_ + glyph.offset.x,
                                             origin.y + metrics_.ascent + glyph.offset.y});
    }
    return placed;
}

} // namespace canvas
