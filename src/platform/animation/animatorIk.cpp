#include "platform/animation/inside/animatorInternals.h"
#include "platform/animation/inside/limbs.h"
#include <bit>

void animatorInternals::runIk() {
    if (!skeleton || !(objectCallbacks() & reflection::bit(callbackKind::ikPass))) return;
    goals = {};
    hints = {};
    look = {};
    callBack(owner.object(), callbackKind::ikPass);
    if (look.hasPosition && look.weight > 0) lookAt();
    bool needsSolving = false;
    for (int limb = 0; limb < 4; ++limb) {
        goal& g = goals[limb];
        if (!g.hasPosition) g.positionWeight = 0;
        if (!g.hasRotation) g.rotationWeight = 0;
        needsSolving = needsSolving || g.positionWeight > 0 || g.rotationWeight > 0 || hints[limb].weight > 0;
    }
    if (needsSolving) solveLimbs();
}

void animatorInternals::setBoneRotation(int b, rotation local) {
    pose.setLocalRotation(b, local);
    if (transform* t = bones[b].get()) t->setLocalPoseUnchecked(t->localPosition(), local);
}

/// Turns two bones in a row by `delta`, in the body's frame, the first one by its share.
void animatorInternals::turnBonePair(int first, int second, rotation delta, float firstShare) {
    if (!skeleton->hasBone[second]) return;
    const rotation finalRotation = delta * bonePoseOf(pose, *skeleton, second).orientation;
    if (skeleton->hasBone[first]) {
        const rotation parentRotation = bonePoseOf(pose, *skeleton, indexOfParent(first)).orientation;
        setBoneRotation(first,
                normalized(inverse(parentRotation) * slerp(rotation::identity, delta, firstShare) * parentRotation
                        * pose.localRotation(first)));
    }
    setBoneRotation(second, normalized(inverse(bonePoseOf(pose, *skeleton, indexOfParent(second)).orientation) * finalRotation));
}

void animatorInternals::lookAt() {
    const int head = boneIndex(bodyBone::head);
    if (!skeleton->hasBone[head]) return;
    const vector3 point = hipsParent().pointToLocal(look.position);
    const auto remainingRotation = [&](float weight) {  // how far the face is turned away from where it should look
        const bonePose face = bonePoseOf(pose, *skeleton, head);
        vector3 direction = point - face.position;
        const float maxAngle = 180 * (1 - look.clampWeight);
        if (lengthSquared(direction) < 1e-8f) return rotation::identity;
        if (angleBetween(vector3::forward, direction) > maxAngle)
            direction = turnToward(vector3::forward, normalized(direction), maxAngle, 0);
        return slerp(rotation::identity, rotation::between(face.orientation * vector3::forward, direction), look.weight * weight);
    };
    if (look.bodyWeight > 0) turnBonePair(boneIndex(bodyBone::spine), boneIndex(bodyBone::chest), remainingRotation(look.bodyWeight), 0.5f);
    if (look.headWeight > 0) turnBonePair(boneIndex(bodyBone::neck), head, remainingRotation(look.headWeight), 0.4f);
}

/// All four limbs at once, a lane each, in the frames that they hang on.
void animatorInternals::solveLimbs() {
    const transform::worldPose& w = hipsParent().pose();
    const vector3 yz = cross(w.yAxis, w.zAxis), zx = cross(w.zAxis, w.xAxis), xy = cross(w.xAxis, w.yAxis);
    const float volume = dot(w.xAxis, yz);
    if (std::fabs(volume) < 1e-12f) return;  // scaled to nothing, it has no inverse
    const limbs current(pose, *skeleton);
    const rotationLanes fromBody = inverse(current.parentRotations);
    const auto gather = [](auto&& valueOf) { return float4{valueOf(0), valueOf(1), valueOf(2), valueOf(3)}; };
    const auto toLimb = [&](auto&& worldPosition) {  // from where a limb starts to a place in the world
        const vectorLanes d = vectorLanes{gather([&](int i) { return worldPosition(i).x; }),
                                      gather([&](int i) { return worldPosition(i).y; }), gather([&](int i) { return worldPosition(i).z; })}
                - splat(w.position);
        return fromBody
                * (vectorLanes{dot(d, splat(yz)), dot(d, splat(zx)), dot(d, splat(xy))} * splat(1 / volume) - current.rootPositions);
    };
    const float4 positionWeights = gather([this](int i) { return goals[i].positionWeight; }),
                 rotationWeights = gather([this](int i) { return goals[i].rotationWeight; }),
                 hintWeights = gather([this](int i) { return hints[i].weight; });

    // Fold the limb until it is as long as the way to its target: about the line across both bones, or about x if it is straight
    const vectorLanes &a = current.jointOffsets, b = current.localRotations[1] * current.endOffsets,
                      toEnd = current.localRotations[0] * (a + b), across = cross(a, b);
    const vectorLanes target = toEnd + (toLimb([this](int i) { return goals[i].position; }) - toEnd) * positionWeights;
    const float4 aa = dot(a, a), bb = dot(b, b), product = sqrt(aa * bb) + splat(1e-20f), minLengthSquared = max(aa, bb) * 1e-4f;
    const vectorLanes hinge = normalized(select(dot(across, across) < 1e-6f * aa * bb, vectorLanes{splat(1), splat(0), splat(0)}, across));
    // |a + b|² = a² + b² + 2|a||b| cos θ; the limb folds by the difference of both θ, a quaternion by the half-angle formulas
    const auto cosineFor = [&](float4 squaredLength) {
        return max(min((squaredLength - aa - bb) / (2 * product), splat(0.9999f)), splat(-0.9999f));
    };
    const float4 currentCosine = cosineFor(dot(toEnd, toEnd)), wantedCosine = cosineFor(max(dot(target, target), minLengthSquared));
    const float4 foldCosine =
            min(currentCosine * wantedCosine + sqrt((1 - currentCosine * currentCosine) * (1 - wantedCosine * wantedCosine)), splat(1));
    const vectorLanes vectorPart = hinge * (sqrt((1 - foldCosine) / 2) * (wantedCosine < currentCosine ? splat(1) : splat(-1)));
    const rotationLanes second =
            rotationLanes{vectorPart.x, vectorPart.y, vectorPart.z, sqrt((1 + foldCosine) / 2)} * current.localRotations[1];

    // Swing it toward the goal, then round that line until the joint points to its hint
    rotationLanes first =
            rotationBetween(current.localRotations[0] * (a + second * current.endOffsets), target, current.localRotations[0] * hinge)
            * current.localRotations[0];
    if (any(hintWeights)) {
        const vectorLanes line = normalized(target), joint = first * a, toHint = toLimb([this](int i) { return hints[i].position; });
        const rotationLanes swivel = rotationBetween(joint - line * dot(joint, line), toHint - line * dot(toHint, line), line);
        first = lerp(rotationLanes{splat(0), splat(0), splat(0), splat(1)}, swivel, hintWeights) * first;
    }

    // Hands go with their arm, feet stay as flat as they were
    const rotationLanes inverseParent = inverse(first * second);
    const auto isArm = float4{0, 0, 1, 1} > 0;
    rotationLanes third = select(isArm, current.localRotations[2],
            inverseParent * (current.localRotations[0] * (current.localRotations[1] * current.localRotations[2])));
    if (any(rotationWeights)) {
        rotationLanes goalRotations;
        for (int i = 0; i < 4; ++i) goalRotations.set(i, goals[i].orientation);
        third = lerp(third, inverseParent * (inverse(splat(w.orientation) * current.parentRotations) * goalRotations), rotationWeights);
    }
    const float4 totalWeights = positionWeights + rotationWeights + hintWeights;
    float4 boneRotations[3][4] = {
            {first.x, first.y, first.z, first.w}, {second.x, second.y, second.z, second.w}, {third.x, third.y, third.z, third.w}};
    for (auto& m : boneRotations) transpose(m[0], m[1], m[2], m[3]);  // now each is the rotation of one bone
    for (int limb = 0; limb < 4; ++limb) {
        if (totalWeights[limb] <= 0) continue;
        for (int i = 0, b = limbRootBone[limb]; i < 3; ++i, ++b)
            if (transform* t = bones[b].get())
                t->setLocalPoseUnchecked(skeleton->offsets[b], std::bit_cast<rotation>(boneRotations[i][limb]));
    }
}
