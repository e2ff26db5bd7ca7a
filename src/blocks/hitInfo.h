#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"

class sceneObject;

/// One blow, shot, fall or burn, as all who deal it, pass it on and take it see it.
struct hitInfo {
    float damageAmount = 0;
    /// From the one hit to where the blow came from; the killed fall the other way. An explosion that only hurts gives the way it pushes.
    vector3 fromDirection = vector3::forward;
    vector3 damagePosition;
    ref<sceneObject> attacker, projectile;
    bool damageConstant = false;  ///< It may repeat in each frame, as fire does; else each launch of a projectile counts once.
    bool searchClosestWeakSpot = false;
    bool ignoreShield = false;
    bool ignoreDamageInScreen = false;  ///< No number floats up.
    bool damageCanBeBlocked = true;
    bool canActivateReactionSystemTemporally = false;
    int damageReactionID = -1;  ///< -1: the one hit chooses how to react.
    int damageTypeID = -1;      ///< Below 1: no kind in particular.
};
