#include "forms/backgrounds.hpp"

#include "core/error_record.hpp"
#include "core/files/standard_folders.hpp"
#include "core/settings/state.hpp"
#include "drawing/images/bitmap_file.hpp"
#include "drawing/images/image_reference.hpp"

#include <cmath>

namespace forms {

using namespace core;

namespace {

struct BackgroundSet {
    canvas::Bitmap texture;
    Colour colour = system_colour::button_face;
};

thread_local std::optional<BackgroundSet> background_sets[2];

BackgroundSet load_background_set(const std::string& suffix, std::string_view usual_texture)
{
    Cerror_mute quiet;
    drawing::Cmapdib file;
    if (const std::string name = state_get("estado", "fondo_textura" + suffix, usual_texture); !name.empty())
        file.load(graphics_path(name, "bmp"));
    return {file.to_bitmap(),
            drawing::parse_color(state_get("estado", "fondo_color" + suffix, "COLOR_BTNFACE"))};
}

const BackgroundSet& background_set(int style)
{
    std::optional<BackgroundSet>& set = background_sets[style == 2];
    if (!set)
        set = style == 2 ? load_background_set("2", "fondo_granito02")
                         : load_background_set("", "fondo_naranjasuave");
    return *set;
}

// Tiles have their corners at the origin and at every multiple of their size from it.
void tile(Cdibdc& context, Rect area, Point origin, const canvas::Bitmap& bitmap, Rect cell)
{
    if (!context.canvas() || cell.empty() || bitmap.empty())
        return;
    canvas::SavedState saved{*context.canvas()};
    context.canvas()->clip(area);
    auto first = [](int edge, int start, int step) {
        return edge - static_cast<int>(((1LL * edge - start) % step + step) % step);
    };
    for (int y = first(area.top, origin.y, cell.height()); y < area.bottom; y += cell.height())
        for (int x = first(area.left, origin.x, cell.width()); x < area.right; x += cell.width())
            context.canvas()->image(bitmap, cell, Rect::at({x, y}, cell.size()));
}

Point corner_of_top(const Window& window)
{
    const Window* top = &window;
    while (top->parent())
        top = top->parent();
    return window.from_screen(top->rect().corner());
}

} // namespace

void paint_control_background(int style, const Window& window, Cdibdc& context, Rect area, Colour colour)
{
    const BackgroundSet& set = background_set(style);
    if (colour != 0 || set.texture.empty())
        context.fill(area, colour != 0 ? colour : set.colour);
    else
        tile(context, area, corner_of_top(window), set.texture, set.texture.bounds());
}

void paint_control_background(Cveni& control, Cdibdc& context)
{
    paint_control_background(control.background_style(), control.window(), context,
                             control.window().paint_area(), control.back_colour);
}

void paint_background_rect(const Window& window, Cdibdc& context, Rect area, Colour colour)
{
    paint_control_background(0, window, context, area, colour);
}

void tile_image(Cdibdc& context, Rect area, std::string_view reference)
{
    const drawing::ImageCell image = drawing::load_image_bitmap(reference);
    tile(context, area, area.corner(), image.bitmap, image.area);
}

// Raised and sunken frames are drawn flat: one line, which hugs a field.
void paint_border(Cdibdc& context, Rect area, int style)
{
    constexpr int raised = 2, sunken = 3, groove = 4;
    if (!context.canvas() || style < raised || style > groove)
        context.frame_3d(area.left, area.top, area.right, area.bottom, style);
    else
        context.canvas()->shape({.box = area.grown(-1, -1)},
                                {.colour = style == sunken ? look::outline : look::faint_outline},
                                canvas::no_brush);
}

canvas::Bitmap smooth_disc(int diameter, Colour colour)
{
    canvas::Bitmap disc{{diameter, diameter}};
    const std::span<canvas::Pixel> pixels = disc.pixels_to_change();
    const double radius = diameter / 2.0;
    for (int y = 0; y < diameter; ++y)
        for (int x = 0; x < diameter; ++x) {
            const double cover =
                std::clamp(radius + 0.5 - std::hypot(x + 0.5 - radius, y + 0.5 - radius), 0.0, 1.0);
            auto part = [&](int value) { return static_cast<canvas::Pixel>(value * cover); };
            pixels[y * diameter + x] = part(255) << 24 | part(canvas::red_of(colour)) << 16 |
                                       part(canvas::green_of(colour)) << 8 | part(canvas::blue_of(colour));
        }
    return disc;
}

} // namespace forms
