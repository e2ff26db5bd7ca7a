// While it hangs, its hands lie on the edge and its feet stand against the wall, wherever the clips have them.
#include "character/locomotion/playerController.h"
#include "character/traversal/climbLedgeSystem.h"
#include "platform/animation/animator.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"

static constexpr float limbThickness = 0.022f;  // of a palm, and of the sole under the toes

/// Full while the clip keeps the limb near its hold; none once the clip has moved it away.
static float ikWeightFor(float gap, float fadeStart = 0.15f) { return clamp01(2 - gap / fadeStart); }

void climbLedgeSystem::ikPass() {
    if (!isAttached() || !heldSurface || playerControllerManager->isPlayerOnFirstPerson()) return;
    for (const bool isRight : {false, true}) {
        if (climbingLedge) placeHandOnEdge(isRight);
        else placeOnWall(isRight ? ikGoal::rightHand : ikGoal::leftHand);
        placeOnWall(isRight ? ikGoal::rightFoot : ikGoal::leftFoot);
    }
}

/// From below, fingers hook over the edge; once the shoulders are above it, the palm presses down.
void climbLedgeSystem::placeHandOnEdge(bool isRight) {
    const transform& surface = heldSurface->object().transform;
    grip& g = grips[isRight];
    if (currentState == phase::hanging) g = findGrip(isRight, surface);
    if (!g.found) return;
    const vector3 edge = surface.pointToWorld(g.edge);
    const rotation edgeRotation = surface.rotation() * g.orientation;
    const vector3 shoulder = animator->bone(isRight ? bodyBone::rightUpperArm : bodyBone::leftUpperArm)->position();
    const float hookFraction = clamp01(dot(edge - shoulder, edgeRotation * vector3::up) / 0.25f);
    const rotation handRotation = edgeRotation * rotation::about(vector3::left, 75 * hookFraction);
    const vector3 wrist = edge + handRotation * vector3{0, limbThickness, -lerp(0.03f, 0.09f, hookFraction)};
    const ikGoal hand = isRight ? ikGoal::rightHand : ikGoal::leftHand;
    animator->setIkGoal(hand, wrist, handRotation, ikWeightFor(distance(wrist, animator->ikPosition(hand))));
}

/// A shoulder's width apart, or less where the edge ends: there both may lie on the same side.
climbLedgeSystem::grip climbLedgeSystem::findGrip(bool isRight, const transform& surface) const {
    const vector3 up = playerTransform->up(), ahead = playerTransform->forward();
    for (const float aside : {0.21f, 0.12f, 0.04f, -0.05f}) {
        const vector3 topProbe = playerTransform->position() + playerTransform->right() * (isRight ? aside : -aside) + up * 2.3f
                + ahead * (0.07f - holdOnLedgeOffset.z);
        rayHit top, wall;
        if (!findSolid(topProbe, -up, top, 1, layerMaskToCheck)
                || !findSolid(top.point - up * 0.04f - ahead * 0.5f, ahead, wall, 0.6f, layerMaskToCheck))
            continue;
        // Where the line up the wall meets the plane of the top.
        const vector3 edge = wall.point + up * (dot(top.point - wall.point, top.normal) / dot(up, top.normal));
        return {true, surface.pointToLocal(edge),
                inverse(surface.rotation()) * rotation::looking(projectOnPlane(-wall.normal, top.normal), top.normal)};
    }
    return {};
}

/// Below an overhang the wall lies further away than in the clip.
void climbLedgeSystem::placeOnWall(ikGoal limb) {
    const vector3 position = animator->ikPosition(limb), ahead = playerTransform->forward();
    rayHit wall;
    if (!findSolid(position - ahead * 0.4f, ahead, wall, 1, layerMaskToCheck)) return;
    const bool isHand = limb == ikGoal::leftHand || limb == ikGoal::rightHand;
    const rotation limbRotation = isHand ? rotation::looking(projectOnPlane(playerTransform->up(), wall.normal), wall.normal)
                                         : rotation::between(-ahead, wall.normal) * animator->ikRotation(limb);
    const vector3 contactOffset = isHand
            ? vector3()
            : limbRotation * animator->bone(limb == ikGoal::leftFoot ? bodyBone::leftToes : bodyBone::rightToes)->localPosition();
    const float correction = limbThickness - dot(position + contactOffset - wall.point, wall.normal);
    animator->setIkGoal(limb, position + wall.normal * correction, limbRotation, correction > 0 ? 1 : ikWeightFor(-correction, 0.3f));
}
