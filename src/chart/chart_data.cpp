/*
 * Keeps the series, categories and looks of a chart, and turns texts and indices into colours,
 * greys and widths. Setters accept loose text and drop what they cannot read. The drawing code
 * asks is_complete first and may then index the values of each series by category.
 */
#include "chart/chart_data.hpp"

#include "canvas/matrix.hpp"
#include "core/text/splitting.hpp"

#include <cmath>
#include <limits>

namespace chart {

using canvas::rgb;

namespace {

constexpr Colour default_colours[] = {0x0000FF, 0x00FF00, 0xFF0000, 0x00FFFF, 0xFFFF00, 0xFF00FF, 0x000080,
                                      0x008000, 0x800000, 0x008080, 0x808000, 0x800080, 0xFFFFFF};

// For one series, for two, and so on.
constexpr int few_greys[][7] = {{128},
                                {128, 224},
                                {128, 192, 224},
                                {128, 192, 224, 255},
                                {0, 128, 192, 224, 255},
                                {0, 128, 160, 192, 224, 255},
                                {0, 64, 128, 160, 192, 224, 255}};

} // namespace

void Cdibgrf::clear()
{
    series.clear();
    categories.clear();
    reset_options();
}

// The reference lasts until the next series is added, which may move them all.
ChartSeries& Cdibgrf::add_series(std::string_view name)
{
    return series.emplace_back(ChartSeries{std::string{name}});
}

const ChartSeries& Cdibgrf::series_at(int index) const
{
    // Signed arithmetic lets negative indices wrap too: of three series, -1 gives the last and 4
    // the second. The empty series is static so that the reference outlives the call.
    static const ChartSeries none;
    const auto count = std::ssize(series);
    return count == 0 ? none : series[(index % count + count) % count];
}

void Cdibgrf::set_palette(std::string_view text)
{
    // Pieces without exactly three numbers are skipped. If none is left, series_color goes back to
    // the default colours.
    palette_.clear();
    for (const std::string& piece : core::split_to_list(text, '|'))
        if (std::vector<int> channels = core::split_to_ints(piece); channels.size() == 3)
            palette_.push_back(rgb(channels[0], channels[1], channels[2]));
}

void Cdibgrf::set_background_color(std::string_view text)
{
    constexpr std::string_view digits = "0123456789ABCDEF";
    // Reading stops at the first character that is not a digit or a capital from A to F, so an
    // empty text gives black.
    text = text.substr(0, std::min<std::size_t>(6, text.find_first_not_of(digits)));
    int channels[3] = {};
    for (std::size_t i = 0; i < text.size(); ++i) {
        const int value = (i % 2 == 0 ? 0 : channels[i / 2] * 16) + static_cast<int>(digits.find(text[i]));
        // Each digit also fills the channels after its own: "FF80" ends as 255, 128, 128.
        std::fill(channels + i / 2, channels + 3, value);
    }
    options.background = rgb(channels[0], channels[1], channels[2]);
}

void Cdibgrf::set_spacing(double millimetres)
{
    // The limit keeps an infinite spacing from reaching the layout as infinity.
    constexpr double limit = std::numeric_limits<float>::max();
    options.spacing = std::clamp(millimetres, -limit, limit) * 2.835;
}

Colour Cdibgrf::series_color(int index) const
{
    const std::span<const Colour> colours =
        palette_.empty() ? std::span<const Colour>{default_colours} : palette_;
    // Colours repeat once used up: with the 13 default ones, index 13 has the first again.
    return index < 0 ? canvas::black : colours[index % colours.size()];
}

Colour Cdibgrf::fill_colour(int index, int count) const
{
    return options.in_colour ? series_color(index) : gray_level(index, count);
}

int Cdibgrf::line_width() const
{
    // A thickness of about zero means one pixel; others lose their fraction, so 2.9 gives 2.
    return std::abs(options.thickness) < 1e-5 ? 1 : canvas::rounded(std::trunc(options.thickness));
}

bool Cdibgrf::is_complete() const
{
    return !categories.empty() && !series.empty() && std::ranges::all_of(series, [&](const ChartSeries& one) {
        return one.values.size() == categories.size();
    });
}

Colour gray_level(int index, int count)
{
    if (index < 0 || index >= count)
        return canvas::black;
    // Up to seven series have chosen greys. Beyond that they are spread evenly: of nine, index 4
    // gives 128, and index 8 would give 256, so it is held at 255.
    const int grey = count <= std::ssize(few_greys)
                         ? few_greys[count - 1][index]
                         : static_cast<int>(std::min(255LL, index * 256LL / (count - 1)));
    return rgb(grey, grey, grey);
}

} // namespace chart
