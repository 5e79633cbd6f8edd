#include "drawing/dxf/hatch_lines.hpp"

#include <cmath>
#include <map>
#include <numeric>

namespace drawing {

namespace {

constexpr int most_crossings = 200'000;
constexpr int most_repeats = 1000; // of the dashes in a line, which is else drawn through

double length_of(std::span<const double> dashes)
{
    return std::accumulate(dashes.begin(), dashes.end(), 0.0,
                           [](double sum, double dash) { return sum + std::abs(dash); });
}

} // namespace

HatchLines::HatchLines(const DxfHatchLines& lines)
    : lines_(lines)
    , along_(Arc{{}, 1}.point_at(lines.angle))
    , distance_(lines.offset.y * along_.x - lines.offset.x * along_.y)
    , shift_(lines.offset.x * along_.x + lines.offset.y * along_.y)
{
}

Vertex HatchLines::to_pattern(Vertex point) const
{
    const double x = point.x - lines_.base.x, y = point.y - lines_.base.y;
    return {x * along_.x + y * along_.y, (y * along_.x - x * along_.y) / distance_};
}

Vertex HatchLines::to_plan(Vertex point) const
{
    const double across = point.y * distance_;
    return {lines_.base.x + point.x * along_.x - across * along_.y,
            lines_.base.y + point.x * along_.y + across * along_.x};
}

std::vector<HatchLines::Piece> HatchLines::inside(const DxfHatch& hatch) const
{
    std::map<double, std::vector<double>> crossings; // of each line with the outline
    int count = 0;
    auto rest = std::span{hatch.corners};
    for (int size : hatch.paths) {
        const auto path = rest.first(size);
        rest = rest.subspan(size);
        for (std::size_t i = 0; i < path.size(); ++i) {
            Vertex low = to_pattern(path[i]), high = to_pattern(path[(i + 1) % path.size()]);
            if (low.y > high.y)
                std::swap(low, high);
            for (double line = std::ceil(low.y); line < high.y; ++line) {
                if (++count > most_crossings)
                    return {};
                crossings[line].push_back(std::lerp(low.x, high.x, (line - low.y) / (high.y - low.y)));
            }
        }
    }
    std::vector<Piece> pieces;
    for (auto& [line, places] : crossings) {
        std::ranges::sort(places);
        for (std::size_t i = 0; i + 1 < places.size(); i += 2)
            add_dashes(line, places[i], places[i + 1], pieces);
    }
    return pieces;
}

void HatchLines::add_dashes(double line, double from, double to, std::vector<Piece>& pieces) const
{
    const double length = length_of(lines_.dashes), repeats = (to - from) / length;
    if (!(repeats < most_repeats))
        return static_cast<void>(pieces.emplace_back(to_plan({from, line}), to_plan({to, line})));
    const double origin = line * shift_;
    double place = origin + std::floor((from - origin) / length) * length;
    for (int repeat = 0; repeat <= repeats + 1; ++repeat)
        for (double dash : lines_.dashes) {
            const double first = std::max(place, from), last = std::min(place + dash, to);
            if (dash >= 0 && first <= last)
                pieces.emplace_back(to_plan({first, line}), to_plan({last, line}));
            place += std::abs(dash);
        }
}

} // namespace drawing
