#pragma once
#include "platform/scene/component.h"

/// Plays the clips of a weapon in first person.
class weaponAnimatorSystem : public component {
public:
    float drawDuration = 0.8f, holsterDuration = 0.8f;
    // What the rig still moves itself
    bool useAimExtraMovement = true, useWalkRunExtraMovement = false;
    bool useAnimationForRecoilWithoutAim = false, useAnimationForRecoilWithAim = false;
    bool useReloadPosition = false;
    ref<transform> reloadPosition;

    void setIdleState(bool state);
    void setWalkState(bool state);
    void setRunState(bool state);
    void setShootState(bool state);
    void setReloadState(bool state);
    void setAimState(bool state);
    void setDrawState(bool state);
    void setHolsterState(bool state);
    void setWeaponInFirstPersonStateActiveState(bool state);
};
