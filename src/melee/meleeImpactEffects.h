#pragma once
#include "blocks/timestamp.h"
#include "melee/surfaceInfoOnMeleeAttack.h"

class meleeAttackSurfaceInfo;
class soundSource;

/// What the blows of a fighter sound like, and what sprays where they land; weapons and fists have one each.
class meleeImpactEffects {
public:
    using effectList = std::vector<shared<surfaceInfoOnMeleeAttack>>;

    /// What a thing that was met is made of.
    struct surface {
        bool isIgnored = false;            ///< Nothing is heard of it at all.
        bool isFound = false;              ///< Otherwise it sounds like a blow into the air.
        ref<meleeAttackSurfaceInfo> info;  ///< Its own, or that of the character or vehicle it belongs to. None: it has no name.
        std::string nameOr(const std::string& fallback) const;
    };

    static surface surfaceOf(ref<sceneObject> hitObject);
    static vector3 nearestPointOnBounds(ref<sceneObject> hitObject, vector3 point);  ///< `point` when it has no collider.

    /// Where and how a blow lands.
    struct impact {
        bool surfaceLocated = false;  ///< Only then it sprays and throws back.
        vector3 position, normal;     ///< No spray at position 0.
        bool ignoreBounceEvent = false, ignoreSound = false;
    };

    void forgetLastSurface() { lastSurfaceIndex = -1; }  ///< What it meets first is heard, however short ago something was.

    /// True: the blow ends there.
    bool playAndCheckBlowEnd(const effectList&, const std::string& surfaceName, const impact&, ref<soundSource>);

private:
    int lastSurfaceIndex = -1;  // whose sound was heard, and when
    timestamp lastSoundTime;
};
