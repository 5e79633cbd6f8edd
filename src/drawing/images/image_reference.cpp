/*
 * Turns short text references into a bitmap and the area of one cell in it, and draws that cell.
 * load_image_bitmap reads the form of the reference and passes the rest to the function for
 * strips, strip files, whole strips or picture files. The icon calls go through icon_of, which
 * removes the marks "@" and "*", and then draw_cell, which needs the original reference to act on
 * them. Strips are made once and kept; these and the registered bitmaps share one lock.
 */
#include "drawing/images/image_reference.hpp"

#include "core/files/standard_folders.hpp"
#include "core/text/characters.hpp"
#include "core/text/numbers.hpp"
#include "drawing/geometry.hpp"
#include "drawing/images/bitmap_file.hpp"
#include "drawing/images/icons.hpp"
#include "drawing/images/image.hpp"

#include <map>
#include <mutex>

namespace drawing {

using namespace core;

namespace {

constexpr int small_icon = 16;
constexpr int largest_plan_icon = 256;
// Read by the form "¡¡": column 00, row 00, width 10, height 10 of the strip BAR10.
constexpr std::string_view mark = "¡¡00001010BAR10";
constexpr std::string_view shrunk_form = "«";

// A kind of reference that starts with a prefix, then gives column and row, and ends with the name
// of a strip or, with has_key, the number of a registered bitmap.
struct CellForm {
    std::string_view prefix;
    int size; // 0: the reference says it
    bool has_key;
};
// The first match wins, so a longer prefix must stand before the shorter one that begins it: "¡¡"
// before "¡", and ">+" before ">".
constexpr CellForm cell_forms[] = {
    {"¡¡", 0, false}, {"!!", 0, false}, {">+", 0, true},  {"¡", 16, false}, {"!", 16, false},
    {">", 16, true},  {"¿", 32, false}, {"?", 32, false}, {"»", 32, true},  {shrunk_form, 32, true},
};

std::mutex bitmaps_lock;
std::map<std::string, Bitmap> strips;
std::vector<Bitmap> registered;

Bitmap cached(const std::string& key, auto make)
{
    // The lock is held while make runs, so make must not come back to cached or registered_bitmap:
    // this mutex can't be locked twice by one thread.
    std::lock_guard guard{bitmaps_lock};
    auto [strip, is_new] = strips.try_emplace(str_upper(key));
    // An empty result is kept as well, so a strip that failed isn't tried again.
    if (is_new)
        strip->second = make();
    return strip->second;
}

Bitmap registered_bitmap(std::string_view key)
{
    std::lock_guard guard{bitmaps_lock};
    const int number = text_to_int_plain(key);
    // Numbers start at 1, as register_bitmap gives them out; others give an empty bitmap.
    return number >= 1 && number <= std::ssize(registered) ? registered[number - 1] : Bitmap{};
}

int take_character(std::string_view& text)
{
    std::size_t size = 0;
    // One character can go beyond 9, as it counts on from "0" in character order: "A" is 65 - 48 =
    // 17. Empty text gives 0.
    const int value = text.empty() ? 0 : static_cast<int>(next_character(text, size)) - '0';
    text.remove_prefix(size);
    return value;
}

int take_two_digits(std::string_view& text)
{
    const std::string_view digits = text.substr(0, 2);
    text.remove_prefix(digits.size());
    return text_to_int_plain(digits);
}

ImageCell strip_cell(const CellForm& form, std::string_view rest, Point source)
{
    auto take = form.size == 0 ? take_two_digits : take_character;
    // Braces evaluate from left to right, which makes the column come before the row, and below
    // the width before the height. Parentheses would not promise that order.
    const Point cell{take(rest), take(rest)};
    const Size size = form.size == 0 ? Size{take(rest), take(rest)} : Size{form.size, form.size};
    // "¡¡02011010BAR10" is column 2, row 1 in cells of 10 × 10, so its area starts at 20, 10.
    const Rect area = Rect::at({cell.x * size.width, cell.y * size.height}, size);
    return {form.has_key ? registered_bitmap(rest) : load_resource_bitmap_cached(rest),
            form.size == 0 ? area : area.moved(source)};
}

ImageCell strip_file_cell(std::string_view rest)
{
    // Two digits of size, the file's name, a dot, then column and row: "16name.0203" gives the
    // cell at 32, 48.
    const int size = take_two_digits(rest);
    const std::size_t dot = rest.rfind('.');
    std::string_view cell = dot == rest.npos ? "" : rest.substr(dot + 1);
    std::string_view row = cell.substr(cell.size() - std::min<std::size_t>(cell.size(), 2));
    return {load_bitmap_cached(rest.substr(0, dot)),
            Rect::at({take_two_digits(cell) * size, take_two_digits(row) * size}, {size, size})};
}

ImageCell whole_strip(std::string_view name, Size size, Point source)
{
    Bitmap bitmap = load_resource_bitmap_cached(name);
    // A positive size in either direction selects an area at the source; otherwise the whole
    // bitmap is taken.
    if (size.width > 0 || size.height > 0)
        return {bitmap, Rect::at(source, size)};
    // Moves the area back by half or all of the bitmap: for a width of 16, -2 gives -8 and -3
    // gives -16.
    auto back = [](int wanted, int own) { return wanted == -2 ? -own / 2 : wanted == -3 ? -own : 0; };
    return {bitmap, Rect::at(source, bitmap.size())
                        .moved({back(size.width, bitmap.width()), back(size.height, bitmap.height())})};
}

Bitmap drawn(const Cimagen& image, Size size)
{
    const Rect natural = Rect::at({}, {image.width(), image.height()});
    // Without a full size, a picture up to 256 in both directions keeps its own, and a larger one
    // is shrunk to fit: 512 × 128 becomes 256 × 64.
    if (size.width <= 0 || size.height <= 0)
        size =
            std::max(image.width(), image.height()) <= largest_plan_icon
                ? natural.size()
                : fit_rect_aspect({0, 0, largest_plan_icon, largest_plan_icon}, natural, Fit::shrink).size();
    Bitmap bitmap{size};
    const std::unique_ptr<Canvas> canvas = canvas::bitmap_canvas(bitmap);
    Cdibdc context{*canvas};
    image.draw(context, image.extents(), bitmap.bounds());
    return bitmap;
}

ImageCell file_cell(std::string_view reference, Size size, std::string_view bytes)
{
    // Only a number is a cell: folders may have an "@" in their names.
    const std::size_t at = reference.rfind('@');
    const bool has_cell =
        at != reference.npos && reference.find_first_not_of("0123456789", at + 1) == reference.npos;
    const int cell = has_cell ? text_to_int_plain(reference.substr(at + 1)) : 0;
    Cimagen image;
    if (image.open(reference.substr(0, has_cell ? at : reference.npos), bytes) != 0 || !image.is_open())
        return {};
    // Metafiles and plans have no bitmap of their own, so they are drawn into one.
    const Bitmap bitmap = image.bitmap().empty() ? drawn(image, size) : image.bitmap();
    if (cell == 0)
        return {bitmap, bitmap.bounds()};
    // At least one column, or a bitmap narrower than 16 would divide by zero. With 4 columns, cell
    // 5 is column 1 of row 1, at 16, 16. Cell 0 has already returned the whole picture.
    const int columns = std::max(bitmap.width() / small_icon, 1);
    return {bitmap,
            Rect::at({cell % columns * small_icon, canvas::saturated(1LL * (cell / columns) * small_icon)},
                     {small_icon, small_icon})};
}

bool take_prefix(std::string_view& reference, char prefix)
{
    const bool has_it = reference.starts_with(prefix);
    reference.remove_prefix(has_it);
    return has_it;
}

// The cell as it is drawn, without its prefixes.
ImageCell icon_of(std::string_view reference, Size size = {}, Point source = {})
{
    // The order matters: "@*" loses both marks, but "*@" keeps its "@".
    take_prefix(reference, '@');
    take_prefix(reference, '*');
    ImageCell cell = load_image_bitmap(reference, size, source);
    if (!reference.starts_with(shrunk_form) || cell.bitmap.empty())
        return cell;
    // This form loads a cell of 32 and hands on a new bitmap of 16, so the area starts again at 0,
    // 0.
    return {shrink_bitmap(cell.bitmap.part(cell.area), {small_icon, small_icon}),
            {0, 0, small_icon, small_icon}};
}

int draw_cell(Cdibdc& context, std::string_view reference, const ImageCell& cell, Point at, IconMode mode)
{
    // Overrides the mode that the caller asked for.
    if (take_prefix(reference, '@'))
        mode = IconMode::disabled;
    if (cell.bitmap.empty() || context.draw_masked(cell.bitmap, at, cell.area, mode) != 0)
        return 1;
    // The mark is drawn last, over the icon. Its own reference has no "*", so this doesn't repeat.
    if (reference.starts_with('*'))
        context.draw_icon(mark, at.x, at.y, mode == IconMode::disabled ? mode : IconMode::normal);
    return 0;
}

} // namespace

ImageCell load_image_bitmap(std::string_view reference, Size size, Point source, std::string_view bytes)
{
    if (reference.empty())
        return {};
    // Must come before the prefixes, so that a path starting with one of them is still read as a
    // file.
    if (!bytes.empty() || reference.find_first_of("\\/") != reference.npos)
        return file_cell(reference, size, bytes);
    for (const CellForm& form : cell_forms)
        if (reference.starts_with(form.prefix))
            return strip_cell(form, reference.substr(form.prefix.size()), source);
    if (take_prefix(reference, '&'))
        return strip_file_cell(reference);
    // The rest is taken as a name without looking at its prefixes again.
    take_prefix(reference, '|');
    return whole_strip(reference, size, source);
}

Size image_reference_size(std::string_view reference)
{
    take_prefix(reference, '*');
    // The size of a shrunk icon is known, so nothing is loaded for it.
    return reference.starts_with(shrunk_form) ? Size{small_icon, small_icon} : icon_of(reference).area.size();
}

int register_bitmap(Bitmap bitmap)
{
    std::lock_guard guard{bitmaps_lock};
    registered.push_back(std::move(bitmap));
    return static_cast<int>(registered.size());
}

Bitmap shrink_bitmap(const Bitmap& bitmap, Size size)
{
    Bitmap result{size};
    // Magenta goes before the scaling, since a pixel mixed with its neighbours would no longer
    // match it.
    canvas::bitmap_canvas(result)->image(without_colour(bitmap, canvas::magenta), bitmap.bounds(),
                                         result.bounds());
    return result;
}

Bitmap load_resource_bitmap_cached(std::string_view name)
{
    return cached(std::string{name}, [&] { return make_icon_strip(name); });
}

Bitmap load_bitmap_cached(std::string_view name)
{
    Ctira strip{graphics_path(name, "BMP")};
    // The file is read inside the maker, so only when the path isn't in the cache yet.
    return cached(graphics_path(name, "BMP"), [&] { return strip.load() == 0 ? strip.bitmap() : Bitmap{}; });
}

int Ctira::load()
{
    // Reads the file at the first call only and remembers the outcome, failure included: -1 when
    // it couldn't be loaded, 1 when it held no picture, 0 when it is ready.
    if (!result_) {
        Cmapdib file;
        result_ = file.load(path_) != 0 ? -1 : file.to_bitmap().empty();
        const bool is_black_and_white = file.colour_count() == 2; // such a strip leaves out its white
        bitmap_ = without_colour(file.to_bitmap(), is_black_and_white ? canvas::white : canvas::magenta);
    }
    return *result_;
}

void Ctira::draw_cell(Cdibdc& context, int number, int x, int y)
{
    if (load() != 0)
        return;
    const int columns = bitmap_.width() / cell_size_;
    // Numbers start at 1: with 4 columns, 6 is column 1 of row 1. A strip narrower than a cell has
    // 0 columns, so no number passes and the divisions below never meet a zero.
    if (number >= 1 && number <= columns * (bitmap_.height() / cell_size_))
        context.draw_masked(
            bitmap_, {x, y},
            Rect::at({(number - 1) % columns * cell_size_, (number - 1) / columns * cell_size_},
                     {cell_size_, cell_size_}));
}

int Cdibdc::draw_icon(std::string_view reference, int x, int y, IconMode mode, Size size, int source_x)
{
    return draw_cell(*this, reference, icon_of(reference, size, {source_x, 0}), {x, y}, mode);
}

int Cdibdc::draw_icon_in_rect(Rect area, std::string_view reference, Alignment alignment, IconMode mode)
{
    const ImageCell cell = icon_of(reference);
    if (reference.starts_with(shrunk_form))
        alignment = Alignment::centre;
    // An area from 10 to 110 leaves 84 beside an icon of 16: left starts at 10, centre at 52 and
    // right at 94. An icon wider than the area makes this negative and sticks out.
    const std::int64_t spare = 1LL * area.width() - cell.area.width();
    const Point at{canvas::saturated(area.left + (alignment == Alignment::left    ? 0
                                                  : alignment == Alignment::right ? spare
                                                                                  : spare / 2)),
                   canvas::saturated((1LL * area.top + area.bottom - cell.area.height()) / 2)};
    return draw_cell(*this, reference, cell, at, mode);
}

int Cdibdc::draw_picture(std::string_view reference, Point at, Size size)
{
    // Only a path gets the size, to draw a plan or metafile at it; for a strip's name it would
    // select an area instead.
    const ImageCell cell =
        load_image_bitmap(reference, reference.find_first_of("\\/") != reference.npos ? size : Size{});
    const Bitmap picture = cell.bitmap.empty() ? Bitmap{} : cell.bitmap.part(cell.area);
    return stretch_bitmap(picture, at, size);
}

} // namespace drawing
