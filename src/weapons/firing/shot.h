#pragma once
#include "platform/math/shapes.h"
#include "platform/physics/queries.h"
#include "platform/scene/ref.h"
#include <functional>
#include <span>

class artificialObjectGravity;
class playerCamera;
class playerScreenObjectivesSystem;
class projectileSystem;
struct projectileInfo;
struct shotSettings;

/// What a weapon decides about its shots. How a projectile is made, aimed and launched is the same for firearms, their twins,
/// what hangs below a barrel, vehicles and powers. The settings and muzzles are the weapon's own; they last for the shot.
class shotRequest {
public:
    const shotSettings& settings;
    std::span<const ref<transform>> muzzles;
    int projectilesPerMuzzle = 1;
    ref<sceneObject> projectileTemplate;
    bool usesPool = true;
    int poolSize = 30;

    ray viewRay;                  ///< Where one looks.
    rotation projectileRotation;  ///< Each projectile begins with it.
    vector3 gripPosition;         ///< A barrel that sticks through a wall shoots from here.
    ref<sceneObject> owner;       ///< Is not in the way.
    layerMask layers = layerMask::all;
    std::span<const std::string> ignoredTags;  ///< Its rounds pass through who has one of these tags, so nobody aims at him.
    float reach = endless;
    bool firesAlongMuzzle = false;  ///< Along the muzzle, whatever one looks at.
    bool isFirstPerson = false;     ///< Then a muzzle that sticks through a wall shoots from the eye.
    float muzzleProbeLength = 0;    ///< A wall this near is hit along the muzzle.
    bool showsTrailOnMiss = false;

    // Thrown ones
    bool landsAtAimPoint = false;
    ref<transform> throwDirectionTransform;  ///< Otherwise: along this, or the view.
    float maxThrowDistance = 0;              ///< Where nothing is to be seen it goes so far; 0: straight on, fast.
    vector3 up = vector3::up;                ///< The owner's.
    vector3 groundNormal = vector3::up;      ///< Of the ground that the thrower stands on: it falls there, too.
    float radialGravity = 0;                 ///< Above 0: toward the middle of what he walks around.

    // Asked as the shot goes on
    std::function<bool()> canContinue;  ///< Before each projectile: a hit may have killed the shooter; a muzzle may lack its round.
    std::function<vector3()> spread;    ///< Degrees.
    std::function<const projectileInfo&()> getProjectileInfo;
    std::function<void(projectileSystem&, int muzzle)> prepareProjectile;
    std::function<void()> onMuzzleFired;                        ///< Also without a projectile.
    std::function<void(projectileSystem&)> onMuzzleProjectile;  ///< Only with a projectile: its last one.
};

void fire(const shotRequest&);
/// The shooter's line of sight. In third person it begins level with his hand: what stands behind him is not in the way. Whom he
/// has locked on to he means, though the view trails behind or, nose to nose, passes over him.
ray shotAimRay(const transform& eye, vector3 hand, bool isFirstPerson, const ref<playerCamera>& rig);
/// Which way a throw is bent: up, but not where the thrower floats, since nothing falls there.
vector3 arcUpAxis(const ref<sceneObject>& thrower, vector3 up);
/// What was thrown falls toward the ground that its thrower stands on; none: the world's gravity does it.
ref<artificialObjectGravity> giveOwnGravity(sceneObject& thrown, vector3 normal);

/// Whether shots end there: in whatever is solid, in zones that can be hurt or want to know, and never in the shooter.
bool stopsShots(const ref<collider>&, const ref<sceneObject>& owner);
/// The first such thing on the way.
bool castLineOfFire(const ray&, const ref<sceneObject>& owner, rayHit&, float length = endless, layerMask = raycastLayers,
        std::span<const std::string> ignoredTags = {});
/// Where on `hitObject` the projectile has arrived, looked for from so far behind it. If those layers lack it, whatever is solid there.
bool findImpactPoint(const ref<transform>& projectile, const ref<sceneObject>& hitObject, float backOffset, rayHit&, float length,
        layerMask);
/// Where to hit whom one looks at, if he lives, has one of those tags and is not the shooter.
ref<sceneObject> findTaggedTarget(const ray& view, const ref<sceneObject>& owner, float reach, layerMask,
        const std::vector<std::string>& tags);
/// Whether what fires by itself would now: at whoever lives and has one of those tags, perhaps at all else that these layers hold.
bool shouldAutoFire(const ray& view, const ref<sceneObject>& owner, float reach, layerMask, const std::vector<std::string>& tags,
        bool atAnyObject);
/// A marked target that is dead, gone or switched off.
bool isTargetLost(const ref<sceneObject>& target);
/// Whom one looks at joins the marked ones if there is room for him, and the lost ones go. His screen shows them.
void updateMarkedTargets(std::vector<ref<sceneObject>>& marked, const ref<sceneObject>& newTarget, std::size_t maxCount,
        const ref<playerScreenObjectivesSystem>& screenObjectives, const std::string& icon);
void clearMarkedTargets(std::vector<ref<sceneObject>>& marked, const ref<playerScreenObjectivesSystem>& screenObjectives);
