#include "drawing/dxf/hatch_paths.hpp"

#include <clipper.hpp>

#include <cmath>

namespace drawing {

namespace {

// Texts that lie across thousands of edges each would leave millions of pieces.
bool is_too_intricate(const DxfHatch& hatch, const std::vector<std::vector<Vertex>>& text_boxes)
{
    constexpr int most_crossings = 30'000;
    int crossings = 0;
    for (const std::vector<Vertex>& box : text_boxes) {
        const auto [left, right] = std::ranges::minmax(box, {}, &Vertex::x);
        const auto [low, high] = std::ranges::minmax(box, {}, &Vertex::y);
        for (auto rest = std::span{hatch.corners}; int size : hatch.paths) {
            for (int i = 1; i < size; ++i) {
                const auto [from_x, to_x] = std::minmax(rest[i - 1].x, rest[i].x);
                const auto [from_y, to_y] = std::minmax(rest[i - 1].y, rest[i].y);
                crossings += from_x <= right.x && to_x >= left.x && from_y <= high.y && to_y >= low.y;
            }
            rest = rest.subspan(size);
        }
        if (crossings > most_crossings)
            return true;
    }
    return false;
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

    ClipperLib::Path path(std::span<const Vertex> corners) const
    {
        auto whole = [&](double way) {
            constexpr double furthest = (1 << 30) - 1;
            return std::llround(std::fmax(-furthest, std::fmin(way / step_, furthest)));
        };
        ClipperLib::Path path;
        for (Vertex corner : corners)
            path.emplace_back(whole(corner.x - origin_.x), whole(corner.y - origin_.y));
        return path;
    }

    std::vector<Vertex> corners(const ClipperLib::Path& path) const
    {
        std::vector<Vertex> corners;
        for (const ClipperLib::IntPoint& point : path)
            corners.push_back({origin_.x + point.X * step_, origin_.y + point.Y * step_});
        return corners;
    }

private:
    Vertex origin_;
    double step_;
};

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
    if (is_too_intricate(hatch, text_boxes)) {
        for (const std::vector<Vertex>& box : text_boxes)
            add_path(hatch, box); // what it covers twice is hatched again
        return;
    }
    const Grid grid{hatch.corners};
    ClipperLib::Clipper clipper;
    for (auto rest = std::span{hatch.corners}; int size : hatch.paths) {
        ClipperLib::Path path = grid.path(rest.first(size));
        clipper.AddPath(path, ClipperLib::ptSubject, true);
        if (size > 0 && hatch.pattern.empty()) { // areas that touch become one, but their outlines are seen
            path.push_back(path.front());
            clipper.AddPath(path, ClipperLib::ptSubject, false);
        }
        rest = rest.subspan(size);
    }
    for (const std::vector<Vertex>& box : text_boxes) {
        ClipperLib::Path path = grid.path(box);
        if (!ClipperLib::Orientation(path)) // or two over each other might cancel out
            ClipperLib::ReversePath(path);
        clipper.AddPath(path, ClipperLib::ptClip, true);
    }
    // The library forgets a level line when nothing lies below it.
    clipper.AddPath({{0, -3}, {2, -3}, {1, -2}}, ClipperLib::ptClip, true);
    ClipperLib::PolyTree remaining;
    if (!clipper.Execute(ClipperLib::ctDifference, remaining, ClipperLib::pftEvenOdd, ClipperLib::pftNonZero))
        return;
    hatch.corners.clear();
    hatch.paths.clear();
    for (const ClipperLib::PolyNode* node = remaining.GetFirst(); node; node = node->GetNext()) {
        std::vector<Vertex> corners = grid.corners(node->Contour);
        for (std::size_t i = corners.size(); node->IsOpen() && --i > 1;) // there and back
            corners.push_back(corners[i - 1]);
        add_path(hatch, corners);
    }
}

} // namespace drawing
