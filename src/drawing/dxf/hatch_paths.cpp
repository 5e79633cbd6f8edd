#include "drawing/dxf/hatch_paths.hpp"

#include <clipper.hpp>

#include <cmath>

namespace drawing {

namespace {

using ClipperLib::IntPoint;
using ClipperLib::IntRect;
using ClipperLib::Path;
using ClipperLib::Paths;

IntRect bounds_of(std::span<const IntPoint> corners)
{
    const auto [left, right] = std::ranges::minmax(corners, {}, &IntPoint::X);
    const auto [low, high] = std::ranges::minmax(corners, {}, &IntPoint::Y);
    return {left.X, low.Y, right.X, high.Y};
}

bool are_apart(const IntRect& one, const IntRect& other)
{
    return one.left > other.right || one.right < other.left || one.top > other.bottom ||
           one.bottom < other.top;
}

bool crosses(IntPoint from, IntPoint to, const IntRect& place)
{
    if (are_apart(bounds_of(std::array{from, to}), place))
        return false;
    const double x = to.X - from.X, y = to.Y - from.Y;
    auto beside = [&](auto across, auto up) { return (across - from.X) * y - (up - from.Y) * x; };
    const auto [first, last] =
        std::minmax({beside(place.left, place.top), beside(place.left, place.bottom),
                     beside(place.right, place.top), beside(place.right, place.bottom)});
    return first <= 0 && last >= 0;
}

// For more than half of the way across it.
bool is_hatched(const Paths& paths, const Path& text)
{
    const IntPoint from = text.front(), to = text[text.size() / 2];
    const double x = to.X - from.X, y = to.Y - from.Y, whole = x * x + y * y;
    auto ahead = [&](IntPoint point) { return (point.X - from.X) * x + (point.Y - from.Y) * y; };
    auto beside = [&](IntPoint point) { return (point.X - from.X) * y - (point.Y - from.Y) * x; };
    std::vector<double> crossings; // of the line that the way lies on
    for (const Path& path : paths)
        for (std::size_t i = 0; i < path.size(); ++i) {
            const IntPoint one = path[i], next = path[(i + 1) % path.size()];
            const double of_one = beside(one), of_next = beside(next);
            if ((of_one > 0) != (of_next > 0))
                crossings.push_back(std::lerp(ahead(one), ahead(next), of_one / (of_one - of_next)));
        }
    std::ranges::sort(crossings);
    double hatched = 0;
    for (std::size_t i = 1; i < crossings.size(); i += 2)
        hatched += std::clamp(crossings[i], 0.0, whole) - std::clamp(crossings[i - 1], 0.0, whole);
    return hatched > whole / 2;
}

// The library works on whole numbers up to a thousand million. Texts may lie beyond the hatch.
class Grid {
public:
    explicit Grid(const std::vector<Vertex>& corners)
    {
        const auto [left, right] = std::ranges::minmax(corners, {}, &Vertex::x);
        const auto [low, high] = std::ranges::minmax(corners, {}, &Vertex::y);
        origin_ = {left.x, low.y};
        step_ = std::max({right.x - left.x, high.y - low.y, 1e-9}) / (1 << 26);
    }

    Path path(std::span<const Vertex> corners) const
    {
        auto whole = [&](double way) {
            constexpr double furthest = (1 << 30) - 1;
            return std::llround(std::fmax(-furthest, std::fmin(way / step_, furthest)));
        };
        Path path;
        for (Vertex corner : corners)
            path.emplace_back(whole(corner.x - origin_.x), whole(corner.y - origin_.y));
        return path;
    }

    std::vector<Vertex> corners(const Path& path) const
    {
        std::vector<Vertex> corners;
        for (const IntPoint& point : path)
            corners.push_back({origin_.x + point.X * step_, origin_.y + point.Y * step_});
        return corners;
    }

private:
    Vertex origin_;
    double step_;
};

bool cut(Paths& paths, Paths& texts, bool shows_outlines, ClipperLib::PolyTree& remaining)
{
    ClipperLib::Clipper clipper;
    for (Path& path : paths) {
        clipper.AddPath(path, ClipperLib::ptSubject, true);
        if (shows_outlines) { // areas that touch become one, but the lines between them are seen
            path.push_back(path.front());
            clipper.AddPath(path, ClipperLib::ptSubject, false);
        }
    }
    for (Path& text : texts) {
        if (!ClipperLib::Orientation(text)) // or two over each other might cancel out
            ClipperLib::ReversePath(text);
        clipper.AddPath(text, ClipperLib::ptClip, true);
    }
    // The library forgets a level line when nothing lies below it.
    clipper.AddPath({{0, -3}, {2, -3}, {1, -2}}, ClipperLib::ptClip, true);
    return clipper.Execute(ClipperLib::ctDifference, remaining, ClipperLib::pftEvenOdd,
                           ClipperLib::pftNonZero);
}

} // namespace

void add_path(DxfHatch& hatch, std::span<const Vertex> corners)
{
    hatch.corners.insert(hatch.corners.end(), corners.begin(), corners.end());
    hatch.paths.push_back(static_cast<int>(corners.size()));
}

void leave_room(DxfHatch& hatch, const std::vector<std::vector<Vertex>>& text_boxes)
{
    if (text_boxes.empty() || hatch.corners.empty())
        return;
    const Grid grid{hatch.corners};
    Paths texts, near;
    std::vector<IntRect> places;
    for (const std::vector<Vertex>& box : text_boxes)
        places.push_back(bounds_of(texts.emplace_back(grid.path(box))));
    DxfHatch rest; // of the paths: the library takes minutes for thousands that lie side by side
    std::ptrdiff_t crossings = 0;
    for (auto corners = std::span{hatch.corners}; int size : hatch.paths) {
        if (size == 0)
            continue;
        const Path path = grid.path(corners.first(size));
        corners = corners.subspan(size);
        const IntRect bounds = bounds_of(path);
        const std::ptrdiff_t crossings_before = crossings;
        bool is_around = false;
        for (const IntRect& place : places) {
            if (are_apart(bounds, place))
                continue;
            is_around = is_around || ClipperLib::PointInPolygon({place.left, place.top}, path) != 0;
            for (int i = 0; i < size; ++i)
                crossings += crosses(path[i], path[(i + 1) % size], place);
        }
        if (is_around || crossings != crossings_before)
            near.push_back(path);
        else
            add_path(rest, grid.corners(path)); // so that edges which touch still do
    }
    // Texts that lie across thousands of edges each would leave millions of pieces.
    constexpr int most_crossings = 30'000;
    if (crossings > most_crossings) {
        for (std::size_t i = 0; i < texts.size(); ++i)
            if (is_hatched(near, texts[i]))
                add_path(hatch, text_boxes[i]); // what it covers twice is hatched again
        return;
    }
    ClipperLib::PolyTree remaining;
    if (!cut(near, texts, hatch.pattern.empty(), remaining))
        return;
    hatch.corners = std::move(rest.corners);
    hatch.paths = std::move(rest.paths);
    for (const ClipperLib::PolyNode* node = remaining.GetFirst(); node; node = node->GetNext()) {
        std::vector<Vertex> corners = grid.corners(node->Contour);
        for (std::size_t i = corners.size(); node->IsOpen() && --i > 1;) // there and back
            corners.push_back(corners[i - 1]);
        add_path(hatch, corners);
    }
}

} // namespace drawing
