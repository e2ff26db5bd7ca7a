#include "platform/math/matrix.h"
#include "platform/math/shapes.h"
#include <algorithm>
#include <utility>

matrix4 matrix4::operator*(const matrix4& b) const {
    // four numbers at once: each joint of each figure needs a product
    using column __attribute__((vector_size(16), aligned(4), may_alias)) = float;
    const auto columnAt = [this](int i) { return *reinterpret_cast<const column*>(&m[i * 4]); };
    matrix4 r;
    for (int i = 0; i < 4; ++i) {
        const float* factors = &b.m[i * 4];
        *reinterpret_cast<column*>(&r.m[i * 4]) =
                columnAt(0) * factors[0] + columnAt(1) * factors[1] + columnAt(2) * factors[2] + columnAt(3) * factors[3];
    }
    return r;
}

matrix4::point4 matrix4::operator*(vector3 point) const {
    const auto row = [&](int i) { return m[i] * point.x + m[4 + i] * point.y + m[8 + i] * point.z + m[12 + i]; };
    return {row(0), row(1), row(2), row(3)};
}

matrix4 matrix4::perspective(float verticalDegrees, float aspect, float nearest, float farthest) {
    const float y = 1 / std::tan(clamp(verticalDegrees, 0.01f, 179) * degreesToRadians / 2), depth = farthest - nearest;
    return {{y / std::max(aspect, 1e-6f), 0, 0, 0, 0, y, 0, 0, 0, 0, (farthest + nearest) / depth, 1, 0, 0, -2 * farthest * nearest / depth,
            0}};
}

matrix4 matrix4::orthographic(float left, float right, float bottom, float top, float nearest, float farthest) {
    const float w = right - left, h = top - bottom, d = farthest - nearest;
    return {{2 / w, 0, 0, 0, 0, 2 / h, 0, 0, 0, 0, 2 / d, 0, -(right + left) / w, -(top + bottom) / h, -(farthest + nearest) / d, 1}};
}

matrix4 matrix4::fromAxes(vector3 x, vector3 y, vector3 z, vector3 position) {
    return {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

matrix4 matrix4::viewFrom(vector3 position, rotation orientation) {
    const vector3 x = orientation * vector3::right, y = orientation * vector3::up, z = orientation * vector3::forward;
    return {{x.x, y.x, z.x, 0, x.y, y.y, z.y, 0, x.z, y.z, z.z, 0, -dot(x, position), -dot(y, position), -dot(z, position), 1}};
}

matrix4 inverse(const matrix4& a) {
    double rows[4][8];  // Gauss-Jordan elimination, with pivoting
    for (int r = 0; r < 4; ++r)
        for (int c = 0; c < 8; ++c) rows[r][c] = c < 4 ? a.m[c * 4 + r] : c - 4 == r;
    for (int i = 0; i < 4; ++i) {
        int pivotRow = i;
        for (int r = i + 1; r < 4; ++r)
            if (std::fabs(rows[r][i]) > std::fabs(rows[pivotRow][i])) pivotRow = r;
        if (std::fabs(rows[pivotRow][i]) < 1e-30) return {};
        std::swap(rows[i], rows[pivotRow]);
        const double pivot = rows[i][i];
        for (double& v : rows[i]) v /= pivot;
        for (int r = 0; r < 4; ++r) {
            const double f = rows[r][i];
            if (r != i)
                for (int c = 0; c < 8; ++c) rows[r][c] -= f * rows[i][c];
        }
    }
    matrix4 out;
    for (int r = 0; r < 4; ++r)
        for (int c = 0; c < 4; ++c) out.m[c * 4 + r] = static_cast<float>(rows[r][c + 4]);
    return out;
}

matrix4 lerp(const matrix4& a, const matrix4& b, float fraction) {
    matrix4 r;
    for (int i = 0; i < 16; ++i) r.m[i] = lerp(a.m[i], b.m[i], fraction);
    return r;
}

bool bounds::has(vector3 point) const {
    const vector3 d = point - center;
    return std::fabs(d.x) <= halfSize.x && std::fabs(d.y) <= halfSize.y && std::fabs(d.z) <= halfSize.z;
}

void bounds::include(vector3 point) {
    const vector3 a = low(), b = high();
    *this = between({std::min(a.x, point.x), std::min(a.y, point.y), std::min(a.z, point.z)},
            {std::max(b.x, point.x), std::max(b.y, point.y), std::max(b.z, point.z)});
}

void bounds::include(const bounds& o) {
    include(o.low());
    include(o.high());
}
