#pragma once
#include "core/behaviours/followObjectPositionSystem.h"

/// The same in every frame.
class followObjectPositionUpdateSystem : public followObjectPositionSystem {
public:
    void setObjectToFollow(ref<transform> newObject) { objectToFollow = newObject; }

protected:
    void step() override {}

    void frame() override { follow(); }
};
