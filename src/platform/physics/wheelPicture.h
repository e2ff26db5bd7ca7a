#pragma once
#include "platform/physics/wheelCollider.h"

/// What one sees of a wheel: its object stands where the wheel does, steered and turned like it.
class wheelPicture : public component {
public:
    ref<wheelCollider> wheel;

protected:
    void beforeDrawing() override;

private:
    vector3 lastPosition_;
    rotation lastOrientation_;
};
