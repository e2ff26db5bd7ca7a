#pragma once
#include "platform/scene/sceneObject.h"

struct ray;
struct rayHit;

/// What stops shots stops a beam, but for `ignored` and for what it begins in, its own lamp or cube.
bool castBeam(const ray&, const ref<sceneObject>& ignored, rayHit&, float length, layerMask);
/// The player whom something belongs to: his limbs, the shield before him, what he carries. None: it is nobody's.
ref<sceneObject> playerOf(const ref<sceneObject>& object);

/// A beam that goes through the player whom it ignores, until he has once stepped out of it.
class passThroughBeam {
public:
    void ignore(const ref<sceneObject>& player) { ignoredPlayer_ = player; }

    bool cast(const ray&, rayHit&, float length, layerMask);  ///< What it meets.

private:
    ref<sceneObject> ignoredPlayer_;
};
