#include "drawing/dxf/outline_reader.hpp"

#include "drawing/angles.hpp"

#include <cmath>

namespace drawing {

namespace {

constexpr double degrees_of_a_piece = 2;
constexpr int pieces_between_knots = 12;
constexpr int highest_degree = 15;

// What stands in these entities under other codes than in an edge. Code 0 is none.
constexpr struct {
    std::string_view entity;
    int code;
    int in_edge;
} own_codes[] = {
    {"ELLIPSE", 41, 50}, {"ELLIPSE", 42, 51}, {"SPLINE", 71, 94}, {"SPLINE", 41, 42},
    {"SPLINE", 42, 0},   {"SPLINE", 72, 0},   {"LEADER", 72, 0},  {"LEADER", 40, 0},
};

// De Boor's algorithm; the weight is a third coordinate.
struct Weighted {
    double x, y, weight;
};

Vertex spline_point(std::span<const double> knots, std::span<const Weighted> controls, int degree, int from,
                    double at)
{
    std::vector<Weighted> points(controls.begin() + from - degree, controls.begin() + from + 1);
    for (int round = 1; round <= degree; ++round)
        for (int i = degree; i >= round; --i) {
            const double first = knots[from - degree + i], last = knots[from + 1 + i - round];
            const double part = (at - first) / (last - first);
            points[i] = {std::lerp(points[i - 1].x, points[i].x, part),
                         std::lerp(points[i - 1].y, points[i].y, part),
                         std::lerp(points[i - 1].weight, points[i].weight, part)};
        }
    const auto [x, y, weight] = points.back();
    return {x / weight, y / weight};
}

} // namespace

DxfOutlineReader::DxfOutlineReader(int path_flags)
    : is_polyline_(path_flags & 2)
{
    if (is_polyline_)
        edge_ = Edge{Kind::polyline};
}

DxfOutlineReader::DxfOutlineReader(std::string_view entity)
    : entity_(entity)
    , edge_(Edge{entity == "ELLIPSE" ? Kind::ellipse : Kind::spline})
{
}

int DxfOutlineReader::code_in_edge(int code) const
{
    for (const auto& own : own_codes)
        if (own.code == code && own.entity == entity_)
            return own.in_edge;
    // A spline without knots is given by points that it passes.
    const bool is_passed_point = entity_ == "SPLINE" && edge_->numbers.empty() && (code == 11 || code == 21);
    return is_passed_point ? code - 1 : code;
}

void DxfOutlineReader::turn_over()
{
    if (edge_)
        edge_->is_clockwise = true;
}

void DxfOutlineReader::read(const DxfGroup& group)
{
    const int code = entity_.empty() ? group.code : code_in_edge(group.code);
    if (code == 72 && !is_polyline_) {
        end_edge();
        if (const int kind = group.whole(); kind >= 1 && kind <= 4)
            edge_ = Edge{Kind{kind}};
        return;
    }
    if (!edge_)
        return;
    // clang-format off
    switch (code) {
    case 10: edge_->corners.push_back({{group.real(), 0}}); break;
    case 20: if (!edge_->corners.empty()) edge_->corners.back().at.y = group.real(); break;
    case 42: if (!edge_->corners.empty()) edge_->corners.back().number = group.real(); break;
    case 11: edge_->other.x = group.real(); break;
    case 21: edge_->other.y = group.real(); break;
    case 40: edge_->numbers.push_back(group.real()); break;
    case 50: edge_->angles.start = group.real(); break;
    case 51: edge_->angles.end = group.real(); break;
    case 73: edge_->is_clockwise = group.whole() == 0; break;
    case 94: edge_->degree = group.whole(); break;
    }
    // clang-format on
}

std::vector<Vertex> DxfOutlineReader::end()
{
    end_edge();
    return std::move(outline_);
}

void DxfOutlineReader::end_edge()
{
    const std::optional<Edge> edge = std::exchange(edge_, std::nullopt);
    if (!edge || edge->corners.empty())
        return;
    if (edge->kind == Kind::polyline)
        return add_polyline(*edge);
    if (edge->kind == Kind::spline)
        return add_spline(*edge);
    Arc angles = edge->angles;
    if (!entity_.empty()) { // in radians
        const double turn = (angles.end - angles.start) / radians_of_a_degree;
        angles.start /= radians_of_a_degree;
        angles.end = angles.start + (std::abs(turn) > 359.999 ? 360 : turn);
    }
    const Vertex first = edge->corners.front().at;
    const double number = edge->numbers.empty() ? 0 : edge->numbers.front();
    if (edge->kind == Kind::line)
        return static_cast<void>(outline_.insert(outline_.end(), {first, edge->other}));
    const int direction = edge->is_clockwise ? -1 : 1; // in which its angles count
    const bool is_arc = edge->kind == Kind::arc;
    add_curve(first, is_arc ? Vertex{number, 0} : edge->other, is_arc ? 1 : number, direction * angles.start,
              direction * angles.sweep());
}

void DxfOutlineReader::add_polyline(const Edge& edge)
{
    const std::vector<Corner>& corners = edge.corners;
    for (std::size_t i = 0; i < corners.size(); ++i) {
        const auto [from, bulge] = corners[i];
        outline_.push_back(from);
        if (std::optional<Arc> arc = bulge_to_arc(bulge, from, corners[(i + 1) % corners.size()].at))
            add_curve(arc->centre, {arc->radius, 0}, 1, bulge > 0 ? arc->start : arc->end,
                      std::copysign(arc->sweep(), bulge));
    }
}

void DxfOutlineReader::add_curve(Vertex centre, Vertex long_axis, double ratio, double start, double sweep)
{
    const int pieces = 1 + static_cast<int>(std::abs(sweep) / degrees_of_a_piece);
    for (int i = 0; i <= pieces; ++i) {
        const double angle = (start + sweep * i / pieces) * radians_of_a_degree;
        const double along = std::cos(angle), aside = ratio * std::sin(angle);
        outline_.push_back({centre.x + along * long_axis.x - aside * long_axis.y,
                            centre.y + along * long_axis.y + aside * long_axis.x});
    }
}

// A tangent is as steep as the way between the two neighbours of its point.
void DxfOutlineReader::add_curve_through(std::span<const Corner> points)
{
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        const Vertex from = points[i].at, to = points[i + 1].at;
        const Vertex before = points[std::max<std::size_t>(i, 1) - 1].at,
                     behind = points[std::min(i + 2, points.size() - 1)].at;
        for (int piece = 0; piece <= pieces_between_knots; ++piece) {
            const double t = 1.0 * piece / pieces_between_knots, s = 1 - t;
            auto mixed = [&](double Vertex::*axis) {
                const double start = (to.*axis - before.*axis) / 2, end = (behind.*axis - from.*axis) / 2;
                return s * s * ((1 + 2 * t) * from.*axis + t * start) +
                       t * t * ((1 + 2 * s) * to.*axis - s * end);
            };
            outline_.push_back({mixed(&Vertex::x), mixed(&Vertex::y)});
        }
    }
}

// One that makes no sense is taken as straight pieces between its points.
void DxfOutlineReader::add_spline(const Edge& edge)
{
    const std::vector<Corner>& corners = edge.corners;
    const std::vector<double>& knots = edge.numbers;
    const int degree = edge.degree;
    if (knots.empty() && entity_ == "SPLINE")
        return add_curve_through(corners);
    if (degree < 1 || degree > highest_degree || corners.size() <= static_cast<std::size_t>(degree) ||
        knots.size() != corners.size() + degree + 1 || !std::ranges::is_sorted(knots))
    {
        for (const Corner& corner : corners)
            outline_.push_back(corner.at);
        return;
    }
    std::vector<Weighted> controls;
    for (const auto& [at, given] : corners) {
        const double weight = given == 0 ? 1 : given;
        controls.push_back({at.x * weight, at.y * weight, weight});
    }
    for (int from = degree; from < std::ssize(corners); ++from)
        for (int i = 0; i <= pieces_between_knots && knots[from] < knots[from + 1]; ++i)
            outline_.push_back(
                spline_point(knots, controls, degree, from,
                             std::lerp(knots[from], knots[from + 1], 1.0 * i / pieces_between_knots)));
}

} // namespace drawing
