#pragma once
#include "platform/physics/rayHit.h"
#include "platform/scene/component.h"

class soundClip;

/// The marks, sparks and sounds of what is hit: each kind of surface has its own. One a scene; the last one that starts counts.
class decalManager : public component {
public:
    struct impactInfo {
        std::string name;
        bool decalEnabled = true;
        std::string surfaceName;
        ref<soundClip> impactSound;
        ref<sceneObject> scorch;  ///< The mark.
        float scorchScale = 1;
        bool fadeScorch = false;
        float timeToFade = 0;  ///< The speed of that.
        ref<sceneObject> impactParticles;
        bool checkTerrain = false;    ///< It stands for one texture of a landscape …
        int terrainTextureIndex = 0;  ///< … this one.
        bool useNoise = true;
    };

    static constexpr int noSurface = -1, terrainSurface = -2;

    bool fadeDecals = false;  ///< Marks of projectiles, where the surface has none of its own.
    float fadeSpeed = 0;
    std::vector<shared<impactInfo>> impactListInfo;
    ref<sceneObject> projectileImpactSoundTemplate;

    /// The names of its kinds, and an empty one for none of them.
    static std::vector<std::string> impactNames(const ref<decalManager>& manager);
    static int checkIfHasDecalImpact(ref<sceneObject> objectToCheck);
    /// The surface's own effects; false when it has none.
    static bool setImpactDecal(int impactIndex, ref<transform> projectile, ref<sceneObject> objectToDamage, float projectileRayDistance,
            layerMask projectilelayer, bool useSorch, bool projectilesPoolEnabled);
    static void setScorch(rotation heading, ref<sceneObject> scorch, const rayHit& hit, ref<sceneObject> collision,
            bool projectilesPoolEnabled);
    static void setScorchFromList(rotation heading, ref<sceneObject> scorch, const rayHit& hit, ref<sceneObject> collision,
            float scorchScale, bool fadeScorch, float vanishSpeed, bool projectilesPoolEnabled);
    static void setScorchParent(ref<transform> objectDetected, ref<sceneObject> newScorch, vector3 impactPosition);
    static bool placeProjectileInSurface(rotation heading, ref<transform> projectile, const rayHit& hit, ref<sceneObject> objectToDamage,
            bool attachToLimbs);
    static void setImpactSoundParent(ref<transform> impactSound);
    bool surfaceUseNoise(int surfaceIndex) const;

protected:
    void start() override;
};
