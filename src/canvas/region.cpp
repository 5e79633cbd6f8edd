/*
 * Works out sets of pixels by cutting the plane into rows at chosen heights and noting, with a
 * weight, where edges cross each row. Summing the weights from left to right tells which stretches
 * are inside, and these become rectangles. Filling contours and combining two regions share this
 * sweep and differ in their weights and in the test on the sum. A result with too many crossings
 * collapses to a bounding rectangle. Copies of a region share one unchanging list of rectangles,
 * and a guard object lends a region to a canvas for a while.
 */
#include "canvas/region.hpp"

#include <cmath>
#include <utility>

namespace canvas {

namespace {

constexpr int most_slanted_rows = 8192; // a taller region has coarser steps
constexpr std::size_t most_crossings = 500'000;

// Where a row enters or leaves something.
struct Crossing {
    int x;
    int weight;

    auto operator<=>(const Crossing&) const = default;
};

// The rows between some heights, and what crosses each.
class Rows {
public:
    explicit Rows(std::vector<int> heights)
        : heights_(std::move(heights))
    {
        std::ranges::sort(heights_);
        heights_.erase(std::unique(heights_.begin(), heights_.end()), heights_.end());
        // Row i reaches from height i to height i + 1, so the last entry stays empty.
        crossings_.resize(heights_.size());
    }

    bool is_too_intricate() const { return count_ > most_crossings; }

    // `x_at` gets the middle of each row.
    void add_edge(int top, int bottom, int weight, auto x_at)
    {
        // `top` and `bottom` should be among the heights; an edge that starts between two of them
        // is first noted in the row below. Equal ones add nothing, which drops horizontal edges.
        std::size_t row = std::ranges::lower_bound(heights_, top) - heights_.begin();
        for (; row + 1 < heights_.size() && heights_[row] < bottom && !is_too_intricate(); ++row, ++count_)
            crossings_[row].push_back({x_at((1.0 * heights_[row] + heights_[row + 1]) / 2), weight});
    }

    // `is_inside` gets the sum of the weights to the left of a pixel. Equal rows that touch become one.
    std::vector<Rect> pieces(auto is_inside)
    {
        std::vector<Rect> all;
        std::vector<int> before;
        for (std::size_t row = 0; row + 1 < heights_.size(); ++row) {
            std::vector<int> ends = ends_in(crossings_[row], is_inside);
            // Equal ends stretch the pieces of the row above instead of adding new ones. An empty
            // row empties `before` as well, so nothing is joined across a gap.
            if (ends == before)
                for (Rect& piece : std::span{all}.last(ends.size() / 2))
                    piece.bottom = heights_[row + 1];
            else
                for (std::size_t i = 1; i < ends.size(); i += 2)
                    all.push_back({ends[i - 1], heights_[row], ends[i], heights_[row + 1]});
            before = std::move(ends);
        }
        return all;
    }

private:
    static std::vector<int> ends_in(std::vector<Crossing>& crossings, auto is_inside)
    {
        std::ranges::sort(crossings);
        std::vector<int> ends;
        for (int sum = 0; const auto [x, weight] : crossings) {
            // An odd number of ends means that a stretch is open, so only a change between inside
            // and outside goes on. The weights of a row must add up to a sum that is outside, or
            // the last stretch would stay open.
            if (is_inside(sum += weight) == (ends.size() % 2 == 1))
                continue;
            // Two changes at the same x cancel. Stretches 0 to 10 and 10 to 20 give 0, then 10,
            // which is taken away again, then 20: one stretch from 0 to 20.
            if (!ends.empty() && ends.back() == x)
                ends.pop_back();
            else
                ends.push_back(x);
        }
        return ends;
    }

    std::vector<int> heights_;
    std::vector<std::vector<Crossing>> crossings_;
    std::size_t count_ = 0;
};

// The first pixel whose centre is not before a coordinate.
int pixel_from(double coordinate, int least, int most)
{
    // 3.5 gives 3 and 3.6 gives 4. The inner `max` is there because `clamp` needs limits in order,
    // even for an inverted window.
    return std::clamp(rounded(std::ceil(coordinate - 0.5)), least, std::max(least, most));
}

void for_each_edge(const std::vector<Contour>& contours, auto visit)
{
    for (const Contour& contour : contours)
        for (std::size_t i = 0; i < contour.size(); ++i)
            visit(contour[i], contour[(i + 1) % contour.size()]);
}

std::vector<Rect> pieces_inside(const std::vector<Contour>& contours, FillRule rule, Rect within)
{
    // Edges beside the window are moved to its border and not dropped, so one to the left still
    // counts in the sums.
    auto column = [&](double x) { return pixel_from(x, within.left, within.right); };
    auto row = [&](double y) { return pixel_from(y, within.top, within.bottom); };
    std::vector<int> heights;
    Rect bounds, slanted;
    for_each_edge(contours, [&](Vertex from, Vertex to) {
        const Rect box = Rect{column(from.x), row(from.y), column(to.x), row(to.y)}.normalised();
        heights.push_back(row(from.y));
        // A vertical edge has a box without width, which `united` would ignore; one more column on
        // each side makes it count. `slanted` takes the box as it is, so upright and level edges
        // ask for no extra rows.
        bounds = bounds.united(box.grown(1, 0));
        slanted = slanted.united(box);
    });
    // Slanted edges need a row for each pixel, up to the limit: a height of 20000 gives steps of 1
    // + 20000 / 8192 = 3. The counter has 64 bits so that a step past the largest int cannot
    // overflow.
    for (std::int64_t y = slanted.top; y < slanted.bottom; y += 1 + slanted.height() / most_slanted_rows)
        heights.push_back(static_cast<int>(y));

    Rows rows{std::move(heights)};
    for_each_edge(contours, [&](Vertex from, Vertex to) {
        rows.add_edge(
            row(std::min(from.y, to.y)), row(std::max(from.y, to.y)), from.y < to.y ? 1 : -1,
            [&](double y) { return column(std::lerp(from.x, to.x, (y - from.y) / (to.y - from.y))); });
    });
    if (rows.is_too_intricate())
        return {bounds.intersected(within)};
    // Edges that run down weigh 1 and those that run up -1. The remainder of a negative odd sum is
    // -1, hence the comparison with 0 and not with 1.
    return rows.pieces([&](int turns) { return (rule == FillRule::winding ? turns : turns % 2) != 0; });
}

} // namespace

// Every empty area becomes the same zero rectangle, so empty regions compare equal.
Region::Region(Rect area)
    : bounds_(area.empty() ? Rect{} : area)
{
}

Region::Region(const std::vector<Contour>& contours, FillRule rule, Rect within)
    : Region(pieces_inside(contours, rule, within))
{
}

Region::Region(std::vector<Rect> pieces)
{
    for (Rect piece : pieces)
        bounds_ = bounds_.united(piece);
    // A single piece is held by the bounds alone; a null pointer therefore marks a rectangle or
    // nothing.
    if (pieces.size() > 1)
        pieces_ = std::make_shared<const std::vector<Rect>>(std::move(pieces));
}

std::span<const Rect> Region::pieces() const
{
    // For a rectangle the span points into this object, so it must not outlive the region.
    return pieces_ ? std::span{*pieces_} : std::span{&bounds_, bounds_.empty() ? 0u : 1u};
}

bool Region::contains(Point point) const
{
    const std::span all = pieces();
    // The search relies on the order of the pieces: it skips the rows above the point, then the
    // pieces to its left. The one found may still lie beyond a gap, so it is tested as well.
    const auto found = std::ranges::partition_point(all, [&](Rect piece) {
        return piece.bottom <= point.y || (piece.top <= point.y && piece.right <= point.x);
    });
    return found != all.end() && found->contains(point);
}

Region Region::combined(const Region& other, Combination how) const
{
    if (how == Combination::second)
        return other;
    // A rectangle that covers everything changes nothing, and returning this region keeps its
    // shared list, so the two still compare equal.
    if (how == Combination::both && other.is_rectangle() && other.bounds_.intersected(bounds_) == bounds_)
        return *this;
    std::vector<int> heights;
    for (const Region* region : {this, &other})
        for (Rect piece : region->pieces())
            heights.insert(heights.end(), {piece.top, piece.bottom});

    // Pieces of one region do not overlap, so the sum names the place: 0 neither, 1 first, 2
    // second, 3 both. Columns 0 to 10 and 5 to 15 give 1 from 0, 3 from 5, 2 from 10 and 0 from
    // 15; `both` keeps 5 to 10.
    constexpr int in_first = 1, in_second = 2;
    Rows rows{std::move(heights)};
    for (const auto& [region, weight] : {std::pair{this, in_first}, {&other, in_second}})
        for (Rect piece : region->pieces()) {
            rows.add_edge(piece.top, piece.bottom, weight, [&](double) { return piece.left; });
            rows.add_edge(piece.top, piece.bottom, -weight, [&](double) { return piece.right; });
        }
    // Each of these rectangles holds at least the true result.
    if (rows.is_too_intricate())
        return how == Combination::both         ? bounds_.intersected(other.bounds_)
               : how == Combination::first_only ? bounds_
                                                : bounds_.united(other.bounds_);
    return Region{rows.pieces([&](int place) {
        return how == Combination::both       ? place == in_first + in_second
               : how == Combination::either   ? place != 0
               : how == Combination::just_one ? place == in_first || place == in_second
                                              : place == in_first;
    })};
}

Region Region::moved(Point by) const
{
    std::vector<Rect> moved_pieces;
    for (Rect piece : pieces())
        if (const Rect there = piece.moved(by); !there.empty())
            moved_pieces.push_back(there);
    return Region{std::move(moved_pieces)};
}

ClippedToRegion::ClippedToRegion(Canvas& canvas, const Region& region)
    : saved_(canvas)
    , clipping_(dynamic_cast<RegionClipping*>(&canvas))
{
    // `saved_` is made before this call, so it precedes the change of the clip.
    canvas.clip(region.bounds());
    if (clipping_)
        before_ = std::exchange(clipping_->region_, region.is_rectangle() ? Region{} : region);
}

ClippedToRegion::~ClippedToRegion()
{
    // Guards on one canvas must end in the reverse order of their making, since each puts back the
    // region it found.
    if (clipping_)
        clipping_->region_ = before_;
}

} // namespace canvas
