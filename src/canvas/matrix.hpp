#pragma once

#include "canvas/types.hpp"

#include <optional>

namespace canvas {

struct Vertex {
    double x = 0;
    double y = 0;
};

// Half away from zero and within the limits of an int; what is no number is 0.
int rounded(double value);
Point rounded(Vertex point);

// Takes (x, y) to (xx·x + xy·y + dx, yx·x + yy·y + dy).
struct Matrix {
    double xx = 1, xy = 0, dx = 0;
    double yx = 0, yy = 1, dy = 0;

    bool keeps_axes() const { return xy == 0 && yx == 0; }
};

constexpr Matrix matrix_identity;
constexpr Matrix matrix_zero{0, 0, 0, 0, 0, 0};

Matrix matrix_multiply(const Matrix& second, const Matrix& first);

// The new step comes after what the matrix did.
Matrix matrix_translate(const Matrix& matrix, double dx, double dy);
Matrix matrix_scale(const Matrix& matrix, double x, double y);
Matrix matrix_rotate(const Matrix& matrix, double radians);

// A point is moved, scaled (0 counts as 1), turned and moved again before the matrix gets it.
Matrix matrix_view(const Matrix& matrix, Vertex first_move, Vertex scale, double radians, Vertex second_move);

double matrix_determinant(const Matrix& matrix);
double matrix_mean_scale(const Matrix& matrix);
std::optional<Matrix> matrix_invert(const Matrix& matrix); // nothing, with a recorded error, when it is flat

Vertex transform_point(const Matrix& matrix, Vertex point);
Vertex transform_direction(const Matrix& matrix, Vertex direction);
Point transform_point_int(const Matrix& matrix, Vertex point);

} // namespace canvas
