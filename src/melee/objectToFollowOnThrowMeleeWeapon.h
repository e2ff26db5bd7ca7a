#pragma once
#include "platform/scene/sceneObject.h"

/// A thrown melee weapon flies after this.
class objectToFollowOnThrowMeleeWeapon : public component {
public:
    ref<transform> mainObjectToFollow;                  ///< The point it flies to; none: this object.

    ref<transform> getMainObjectToFollow() {
        if (!mainObjectToFollow) mainObjectToFollow = &object().transform;
        return mainObjectToFollow;
    }
};
