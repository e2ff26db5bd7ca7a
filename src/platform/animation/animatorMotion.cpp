/*
 * Works out how far the first layer's clips carry the object in this frame, and bends that motion
 * so that a part of the body arrives at a wanted place in time. updateRootMotion starts from the
 * object's world pose, adds the blended movement of the clips and, while a target is active, has
 * matchTarget correct the sum. The result is left in rootMotion; the object itself is not moved
 * here.
 */
#include "platform/animation/inside/animatorInternals.h"

using rootPose = bakedClip::rootPose;

/// Where `b` lies as seen from `a`.
static rootPose relative(rootPose a, rootPose b) {
    // Undoing a's heading makes the step independent of where a stands, and compose(a, relative(a,
    // b)) gives b again.
    return {rotation::about(vector3::up, -a.heading) * (b.position - a.position), b.heading - a.heading};
}

static rootPose compose(rootPose a, rootPose b) {
    return {a.position + rotation::about(vector3::up, a.heading) * b.position, a.heading + b.heading};
}

/// How far a clip brings its object between two moments, as seen from the first.
static rootPose rootDelta(const blendedClip& c, float from, float to) {
    if (!c.baked || c.baked->rootPoses.empty()) return {};
    if (!c.clip->loops) return relative(c.baked->rootPoseAt(from), c.baked->rootPoseAt(to));
    // Goes round by round, since the pose jumps back where the clip repeats. From 0.9 to 1.2 it
    // adds 0.9 to 1, starts again from the empty pose and adds the way to 0.2. The second loop
    // serves clips that run backwards.
    rootPose currentPose = c.baked->rootPoseAt(from - std::floor(from)), sum;
    const float loopCount = std::floor(to) - std::floor(from);
    for (float i = 0; i < loopCount; ++i) sum = compose(sum, relative(currentPose, c.baked->rootPoseAt(1))), currentPose = {};
    for (float i = 0; i > loopCount; --i) sum = compose(sum, relative(currentPose, {})), currentPose = c.baked->rootPoseAt(1);
    return compose(sum, relative(currentPose, c.baked->rootPoseAt(to - std::floor(to))));
}

/// Of the first layer's clips, by weight. `firstFrameOffset` and `lastFrameOffset` count in frames as long as this one: -1 to 0 is this frame.
rootPose animatorInternals::blendedRootDelta(float firstFrameOffset, float lastFrameOffset) const {
    rootPose sum;
    const layer& l = layers[0];
    for (int i = l.firstClip; i < l.firstClip + l.clipCount; ++i) {
        const blendedClip& c = clips[i];
        // At time 0.5 with 0.02 a frame, offsets -1 and 0 cover 0.48 to 0.5.
        const rootPose r = rootDelta(c, c.normalizedTime + firstFrameOffset * c.progressPerFrame,
                c.normalizedTime + lastFrameOffset * c.progressPerFrame);
        sum.position += r.position * c.weight;
        sum.heading += r.heading * c.weight;
    }
    return sum;
}

bool animatorInternals::updateRootMotion() {
    const transform& ownTransform = owner.object().transform;
    const auto& worldPose = ownTransform.pose();
    // Set before the early returns, so that after false it still holds the present pose.
    rootMotion = {{}, {}, worldPose.position, worldPose.orientation};
    if (!owner.useRootMotion || layers.empty()) return false;
    const rootPose r = blendedRootDelta(-1, 0);
    // An active target goes on even when the clips stand still, as the correction alone may have
    // to move the object.
    if (!targetMatching.isActive && r.position == vector3::zero && r.heading == 0) return false;  // most clips stay where they are
    rootMotion.deltaPosition = ownTransform.vectorToWorld(r.position);
    rootMotion.deltaRotation = rotation::about(ownTransform.up(), r.heading);
    rootMotion.rootPosition += rootMotion.deltaPosition;
    rootMotion.rootRotation = rootMotion.deltaRotation * rootMotion.rootRotation;
    if (targetMatching.isActive) matchTarget();
    return true;
}

/// Spreads what the clip would miss its target by over the frames that are left.
void animatorInternals::matchTarget() {
    layer& layerState = layers[0];
    const animator::targetMatch& target = targetMatching.target;
    const float clipProgress = static_cast<float>(layerState.newestState().normalizedTime - targetMatching.startLoop),
                progressPerFrame = layerState.clipCount ? std::fabs(clips[layerState.firstClip].progressPerFrame) : 0;
    // Compares the progress of one frame ago with `to`, so the frame that crosses the end still
    // gets its correction.
    if (layerState.fadeTime > 0 || layerState.newestState().state != targetMatching.state || clipProgress - progressPerFrame >= target.to)
        targetMatching.isActive = false;
    const float start = std::max(clipProgress - progressPerFrame, target.from);
    if (!targetMatching.isActive || clipProgress <= target.from || progressPerFrame <= 0) return;
    // This frame's share of the window that is left. From 0.2 to 0.6 in steps of 0.1 it is 0.25,
    // 0.33, 0.5 and 1, which spreads a constant miss evenly.
    const float lerpFactor = clamp01((clipProgress - start) / (target.to - start)),
                remainingProgress = std::max(target.to - clipProgress, 0.f);

    // Counts from 0 because rootMotion already contains this frame; 0.3 left at 0.1 a frame makes
    // 3 frames.
    const rootPose remainingMotion = blendedRootDelta(0, remainingProgress / progressPerFrame);
    bonePose partPose;
    if (skeleton && target.part != matchedPart::root) {
        static constexpr bodyBone partBones[] = {
                bodyBone::hips, bodyBone::hips, bodyBone::leftFoot, bodyBone::rightFoot, bodyBone::leftHand, bodyBone::rightHand};
        // A copy, so that looking ahead leaves the times of the playing clips alone.
        std::vector<blendedClip> endClips(clips.begin() + layerState.firstClip,
                clips.begin() + layerState.firstClip + layerState.clipCount);
        for (auto& c : endClips) c.normalizedTime += remainingProgress / progressPerFrame * c.progressPerFrame;
        bodyPose endPose;
        blendClips(endClips.data(), static_cast<int>(endClips.size()), endPose);
        partPose = bonePoseOf(endPose, *skeleton, boneIndex(partBones[static_cast<int>(target.part)]));
    }
    const transform& ownTransform = owner.object().transform;
    const rotation endOrientation = rootMotion.rootRotation * rotation::about(vector3::up, remainingMotion.heading);
    const vector3 scale = ownTransform.worldScale();
    // Where the part would be at `to` if nothing were corrected: the root now, the rest of the
    // clips' movement, and the part's offset in the pose of that moment.
    const vector3 predicted = rootMotion.rootPosition + rootMotion.rootRotation * scaled(scale, remainingMotion.position)
            + endOrientation * scaled(scale, partPose.position);

    const vector3 correction = scaled(target.position - predicted, target.positionWeights) * lerpFactor;
    // Delta and root pose take the same correction, or they would describe different movements.
    rootMotion.deltaPosition += correction;
    rootMotion.rootPosition += correction;
    const rotation rotationCorrection = slerp(rotation::identity, target.orientation * inverse(endOrientation * partPose.orientation),
            lerpFactor * target.rotationWeight);
    rootMotion.deltaRotation = rotationCorrection * rootMotion.deltaRotation;
    rootMotion.rootRotation = rotationCorrection * rootMotion.rootRotation;
}
