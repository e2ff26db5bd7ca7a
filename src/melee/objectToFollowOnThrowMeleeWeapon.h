#pragma once
#include "platform/scene/component.h"

/// A thrown melee weapon flies after it.
class objectToFollowOnThrowMeleeWeapon : public component {
public:
    ref<transform> mainObjectToFollow;  ///< To there; its own place when empty.

    ref<transform> getMainObjectToFollow() const { return mainObjectToFollow ? mainObjectToFollow : ref<transform>(&object().transform); }
};
