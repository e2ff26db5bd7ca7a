#pragma once
#include "platform/scene/sceneObject.h"

struct ray;
struct rayHit;

/// What a beam ends on: the same as shots, but for whatever it begins in, its own lamp or cube, and for whom it passes.
bool castBeam(const ray&, const ref<sceneObject>& ignored, rayHit&, float length, layerMask);
/// The player whom something belongs to: his limbs, the shield before him, what he carries. None: it is nobody's.
ref<sceneObject> playerOf(const ref<sceneObject>& thing);

/// The way of a beam that was led on from somebody's shield. He stands in it then, and does not cross it before he has once stepped out.
class redirectedBeam {
public:
    void ignore(const ref<sceneObject>& player) { ignored_ = player; }
    bool cast(const ray&, rayHit&, float length, layerMask);   ///< What it meets.

private:
    ref<sceneObject> ignored_;
};
