/*
 * Does the arithmetic of flat affine maps: joining, inverting and applying them, and rounding the
 * results to whole coordinates. Moving, scaling and turning each build a small matrix and pass it
 * to matrix_multiply as the second step. The functions keep no state and leave their arguments
 * alone, and matrix_invert is the one that can fail.
 */
#include "canvas/matrix.hpp"

#include "core/error_record.hpp"
#include "core/translation/translation.hpp"

#include <cmath>

namespace canvas {

int rounded(double value)
{
    // The cast drops the fraction, so a half is added away from zero first: 2.5 becomes 3 and -2.5
    // becomes -3. NaN is sorted out beforehand, because clamp lets it through and converting it to
    // an int is undefined.
    return std::isnan(value)
               ? 0
               : static_cast<int>(std::clamp(value + std::copysign(0.5, value), -2147483647.0, 2147483647.0));
}

Point rounded(Vertex point)
{
    return {rounded(point.x), rounded(point.y)};
}

Matrix matrix_multiply(const Matrix& second, const Matrix& first)
{
    // The axes are directions and ignore the move of the second matrix; the origin is a point and
    // takes it.
    Vertex x_axis = transform_direction(second, {first.xx, first.yx});
    Vertex y_axis = transform_direction(second, {first.xy, first.yy});
    Vertex origin = transform_point(second, {first.dx, first.dy});
    return {x_axis.x, y_axis.x, origin.x, x_axis.y, y_axis.y, origin.y};
}

Matrix matrix_translate(const Matrix& matrix, double dx, double dy)
{
    return matrix_multiply({.dx = dx, .dy = dy}, matrix);
}

Matrix matrix_scale(const Matrix& matrix, double x, double y)
{
    return matrix_multiply({.xx = x, .yy = y}, matrix);
}

Matrix matrix_rotate(const Matrix& matrix, double radians)
{
    double cosine = std::cos(radians), sine = std::sin(radians);
    return matrix_multiply({cosine, -sine, 0, sine, cosine, 0}, matrix);
}

Matrix matrix_view(const Matrix& matrix, Vertex first_move, Vertex scale, double radians, Vertex second_move)
{
    auto or_one = [](double factor) { return std::abs(factor) < 1e-5 ? 1 : factor; };
    Matrix placement =
        matrix_scale({.dx = first_move.x, .dy = first_move.y}, or_one(scale.x), or_one(scale.y));
    // A tiny angle is left out entirely, so that xy and yx stay exactly 0 where keeps_axes
    // compares them.
    if (std::abs(radians) >= 1e-5)
        placement = matrix_rotate(placement, radians);
    return matrix_multiply(matrix, matrix_translate(placement, second_move.x, second_move.y));
}

double matrix_determinant(const Matrix& matrix)
{
    return matrix.xx * matrix.yy - matrix.xy * matrix.yx;
}

double matrix_mean_scale(const Matrix& matrix)
{
    return std::sqrt(std::abs(matrix_determinant(matrix)));
}

// Flat is relative: a large plan on a screen has a tiny determinant and is sound.
std::optional<Matrix> matrix_invert(const Matrix& matrix)
{
    double determinant = matrix_determinant(matrix);
    double products = std::abs(matrix.xx * matrix.yy) + std::abs(matrix.xy * matrix.yx);
    if (!std::isnormal(determinant) || std::abs(determinant) < 1e-12 * products) {
        core::error_text(core::translate("Matriz sin determinante"));
        return std::nullopt;
    }
    // The move is taken back first, then the scaling and turning. With xx = 2 and dx = 6, an x of
    // 10 becomes 10 - 6 = 4 and then 2.
    Matrix inverse =
        matrix_scale({matrix.yy, -matrix.xy, 0, -matrix.yx, matrix.xx, 0}, 1 / determinant, 1 / determinant);
    return matrix_multiply(inverse, {.dx = -matrix.dx, .dy = -matrix.dy});
}

Vertex transform_direction(const Matrix& matrix, Vertex direction)
{
    return {matrix.xx * direction.x + matrix.xy * direction.y,
            matrix.yx * direction.x + matrix.yy * direction.y};
}

Vertex transform_point(const Matrix& matrix, Vertex point)
{
    Vertex turned = transform_direction(matrix, point);
    return {turned.x + matrix.dx, turned.y + matrix.dy};
}

Point transform_point_int(const Matrix& matrix, Vertex point)
{
    return rounded(transform_point(matrix, point));
}

} // namespace canvas
