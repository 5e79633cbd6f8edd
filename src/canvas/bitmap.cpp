#include "canvas/bitmap.hpp"

namespace canvas {

namespace {

std::size_t area_of(Size size)
{
    return static_cast<std::size_t>(size.width) * size.height;
}

} // namespace

Bitmap::Bitmap(Size size, Pixel fill)
{
    if (size.width <= 0 || size.height <= 0 || size.width > longest_side || size.height > longest_side ||
        area_of(size) > most_pixels)
        return;
    size_ = size;
    data_ = std::make_shared_for_overwrite<Pixel[]>(area_of(size));
    std::fill_n(data_.get(), area_of(size), fill);
}

std::span<const Pixel> Bitmap::pixels() const
{
    return {data_.get(), empty() ? 0 : area_of(size_)};
}

std::span<Pixel> Bitmap::pixels_to_change()
{
    origin_.reset();
    if (data_.use_count() > 1) {
        auto own = std::make_shared_for_overwrite<Pixel[]>(area_of(size_));
        std::ranges::copy(pixels(), own.get());
        data_ = std::move(own);
    }
    return {data_.get(), pixels().size()};
}

Pixel Bitmap::pixel(int x, int y) const
{
    return !empty() && bounds().contains({x, y}) ? data_[static_cast<std::size_t>(y) * width() + x]
                                                 : transparent;
}

Bitmap Bitmap::part(Rect area) const
{
    if (area == bounds())
        return *this;
    Bitmap result{area.size()};
    if (result.empty() || empty())
        return result;
    Rect inside = area.intersected(bounds());
    for (std::ptrdiff_t y = inside.top; y < inside.bottom; ++y)
        std::copy_n(&data_[y * width() + inside.left], inside.width(),
                    &result.data_[(y - area.top) * result.width() + (inside.left - area.left)]);
    return result;
}

void Bitmap::set_origin(Origin origin)
{
    origin_ = std::make_shared<const Origin>(std::move(origin));
}

bool Bitmap::operator==(const Bitmap& other) const
{
    return size_ == other.size_ && (data_ == other.data_ || std::ranges::equal(pixels(), other.pixels()));
}

Bitmap without_colour(Bitmap bitmap, Colour colour)
{
    if (std::ranges::find(bitmap.pixels(), pixel_of(colour)) != bitmap.pixels().end())
        std::ranges::replace(bitmap.pixels_to_change(), pixel_of(colour), transparent);
    return bitmap;
}

} // namespace canvas
