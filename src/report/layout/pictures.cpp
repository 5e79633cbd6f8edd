/*
 * Loads the pictures that cells name and draws them fitted into an area. load() has to come first,
 * since natural_size() and draw_picture() work on the picture that it leaves in the cell. Icons go
 * another way: load() passes over them, their size follows from their text, and they are drawn
 * afresh at each call.
 */
#include "report/layout/pictures.hpp"

#include "core/files/file.hpp"
#include "core/files/standard_folders.hpp"
#include "core/text/characters.hpp"
#include "drawing/geometry.hpp"

namespace report {

using namespace drawing;

namespace {

constexpr std::string_view icon_mark = "<ICO>";
constexpr std::size_t most_known = 32;

bool is_icon(const BandCell& cell)
{
    return cell.kind == BandCell::Kind::picture &&
           core::str_upper(cell.text.substr(0, icon_mark.size())) == icon_mark;
}

std::string_view icon_of(const BandCell& cell)
{
    return std::string_view{cell.text}.substr(icon_mark.size());
}

int icon_side(std::string_view icon)
{
    return icon.starts_with('?') || icon.starts_with("»") || icon.starts_with("¿") ? 32 : 16;
}

int draw_icon(Cdibdc& context, std::string_view icon, Rect area)
{
    const int side = icon_side(icon);
    Cdibdc sheet;
    if (sheet.bitmap(side, side) != 0)
        return -1;
    sheet.fill({0, 0, side, side}, canvas::white);
    sheet.draw_icon(icon, 0, 0);
    const Rect square = fit_rect_aspect(area, {0, 0, side, side}, Fit::shrink);
    context.stretch_bitmap(sheet.picture(), square.corner(), square.size());
    return 0;
}

} // namespace

int Pictures::load(BandCell& cell)
{
    if (cell.kind != BandCell::Kind::picture || cell.picture || cell.text.empty() || is_icon(cell))
        return 0;
    auto picture = std::make_shared<Cimagen>();
    // The clipboard is read again for such a cell and stays out of the list, which knows pictures
    // by the bytes of a file.
    if (cell.text == "*") {
        if (picture->from_clipboard() != 0)
            return -1;
        cell.picture = picture;
        return 0;
    }
    const std::string path = core::graphics_path(cell.text);
    std::string bytes;
    if (core::file_read(path, bytes) != 0)
        return -1;
    // The bytes are read even for a known picture, as the same name may have new content. Found or
    // new, the picture ends up at the front, where the cell takes it from.
    if (auto found = std::ranges::find(known_, bytes, &Known::bytes); found != known_.end())
        known_.splice(known_.begin(), known_, found);
    else if (picture->open(path, {}, &target_) == 0)
        known_.push_front({std::move(bytes), picture});
    else
        return -1;
    // A 33rd picture pushes out the one unused for longest; cells that hold it keep it alive.
    known_.resize(std::min(known_.size(), most_known));
    cell.picture = known_.front().picture;
    return 0;
}

Size natural_size(const BandCell& cell)
{
    if (is_icon(cell))
        return {icon_side(icon_of(cell)), icon_side(icon_of(cell))};
    return cell.picture ? Size{cell.picture->width(), cell.picture->height()} : Size{};
}

int draw_picture(Cdibdc& context, const BandCell& cell, Rect area)
{
    const Rect natural = Rect::at({}, natural_size(cell));
    if (area.empty() || natural.empty())
        return 0;
    if (is_icon(cell))
        return draw_icon(context, icon_of(cell), area);
    Rect fitted = fit_rect_aspect(area, natural, Fit::shrink);
    // In an area from 0 to 100, a picture fitted from 20 to 80 moves by -20 for left and by 20 for
    // right.
    if (const Alignment side{int{cell.box.horizontal}}; side != Alignment::centre)
        fitted =
            fitted.moved({side == Alignment::left ? area.left - fitted.left : area.right - fitted.right, 0});
    return cell.picture->draw(context, cell.picture->extents(), fitted);
}

} // namespace report
