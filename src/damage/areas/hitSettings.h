#pragma once
#include "blocks/hitInfo.h"

/// How something hurts, besides how much: what areas, blades, thrown things and powers have in common.
struct hitSettings {
    bool ignoreShield = false;
    bool canActivateReactionSystemTemporally = false;
    int damageReactionID = -1;  ///< -1: the one hit chooses how to react.
    int damageTypeID = -1;      ///< Below 1: no kind in particular.

    hitInfo withHitSettings(hitInfo) const;  ///< With these settings.
};

/// The hit of something that is its own projectile; it surrounds whom it hurts, so no spot of him is weaker.
hitInfo makeWholeBodyHit(const hitSettings&, const ref<sceneObject>& attacker, const ref<sceneObject>& target, float damageAmount);
