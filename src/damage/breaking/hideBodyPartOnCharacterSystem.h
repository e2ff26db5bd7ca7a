#pragma once
#include "platform/scene/component.h"

/// A part of a body that is gone from one moment to the next, in slow motion if wanted.
class hideBodyPartOnCharacterSystem : public component {
public:
    bool useTimeBullet = true;
    float timeBulletDuration = 3;  ///< Seconds.
    float timeScale = 0.2f;
    ref<transform> currentBodyPartToHide;  ///< A bone.

    void hideBodyPart();
    void hideBodyPart(ref<transform> newBodyPart);
    void hideBodyPartWithoutBulletTimeCheck();
    void hideBodyPartWithoutBulletTimeCheck(ref<transform> newBodyPart);
};
