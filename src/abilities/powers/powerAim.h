#pragma once
#include "abilities/powers/otherPowers.h"
#include "blocks/aimRay.h"
#include "character/locomotion/playerController.h"
#include "platform/physics/queries.h"

// Where the owner of a power looks, for powers that do something to the world.

inline transform& ownerTransform(const component& power) {
    const auto character = power.object().getAbove<playerController>();
    return (character ? character->object() : power.object()).transform;
}

/// Past his shoulder, but never from behind a wall beside him.
inline ray aimRayOf(const component& power, const transform& eye, layerMask layers) {
    transform& owner = ownerTransform(power);
    const vector3 chest = owner.position() + owner.up();
    const ray view = aimRay(eye, chest);
    rayHit hit;
    if (!findSolid(chest, view.origin - chest, hit, distance(chest, view.origin), layers, {&owner})) return view;
    const bool seesSomething = findSolid(view.origin, view.direction, hit, endless, layers, {&owner});
    return {chest, seesSomething ? normalized(hit.point - chest) : view.direction};
}

/// Tells the player why nothing happened.
inline void reportNothingThere(const component& power) {
    if (const auto powers = ownerTransform(power).object().get<otherPowers>()) powers->reportNothingDone("Nothing there");
}

/// The first solid thing in view, but for himself.
inline bool findAimed(const component& power, const ref<transform>& eye, layerMask layers, rayHit& aimHit) {
    if (!eye) return false;
    const ray view = aimRayOf(power, *eye, layers);
    return findSolid(view.origin, view.direction, aimHit, endless, layers, {&ownerTransform(power)});
}
