#pragma once
#include "core/behaviours/followObjectPositionSystem.h"

/// Follows in each frame.
class followObjectPositionUpdateSystem : public followObjectPositionSystem {
public:
    void setObjectToFollow(ref<transform> newObject) { objectToFollow = newObject; }

protected:
    void step() override {}

    void frame() override { follow(); }
};
