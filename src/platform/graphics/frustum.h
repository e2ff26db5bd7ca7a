#pragma once
#include "platform/graphics/inside/sceneUniforms.h"
#include "platform/math/shapes.h"

/// What a camera or the sun's shadow sees.
class frustum {
public:
    explicit frustum(const matrix4& toClip);
    enum class overlap { none, some, all };
    overlap test(const bounds&) const;  ///< "Some" may also be said of a box just outside.

private:
    friend class batches;
    sceneUniforms::vec4 rows_[4], absRows_[4];  // of the matrix; the same without signs
};
