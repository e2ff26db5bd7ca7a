#pragma once
#include "platform/scene/component.h"

class surfaceToSlice;

/// Cuts a body of several parts where a plane meets one of its colliders.
class simpleSliceSystem : public component {
public:
    ref<sceneObject> objectToSlice;  ///< The body; its own object when empty.
    ref<surfaceToSlice> mainSurfaceToSlice;
    std::vector<ref<transform>> severables;  ///< Its parts: found below it when none are given.

    void activateSlice(ref<collider> objectCollider, vector3 newNormalInWorldSpaceValue, vector3 positionInWorldSpace,
            vector3 slicePosition);
    void searchBodyParts();
    void setTagOnBodyParts(const std::string& newTag);

protected:
    void dataLoaded() override {
        if (severables.empty()) searchBodyParts();
    }

    void created() override;
};
