#include "platform/animation/inside/animatorInternals.h"
#include "platform/animation/inside/lanes.h"
#include <bit>

static void collectBones(transform& t, std::array<ref<transform>, bodyPose::paddedBoneCount>& bones) {
    for (int b = 0; b < bodyBoneCount; ++b)
        if (!bones[b] && t.object().name == boneNames[b]) bones[b] = &t;
    for (transform* c : t.children()) collectBones(*c, bones);
}

void animatorInternals::findBones() {
    bones = {};
    collectBones(owner.object().transform, bones);
    std::array<vector3, bodyBoneCount> offsets;
    std::array<bool, bodyBoneCount> hasBone;
    for (int b = 0; b < bodyBoneCount; ++b) {
        hasBone[b] = bool(bones[b]);
        if (hasBone[b]) offsets[b] = bones[b]->localPosition();
        restPose.setLocalRotation(b, hasBone[b] ? bones[b]->localRotation() : rotation::identity);
    }
    restPose.hipsPosition = offsets[0];
    bodyRenderer = owner.object().getBelow<renderer>(true);
    skeleton = bones[0] ? &sharedSkeleton(offsets, hasBone) : nullptr;
    for (int foot : {0, 1})
        if (skeleton) restPose.ankleHeights[foot] = bonePoseOf(restPose, *skeleton, limbRootBone[foot] + 2).position.y;
    pose = restPose;
}

const transform& animatorInternals::hipsParent() const {
    const auto above = bones[0] ? bones[0]->parent() : nullptr;
    return above ? *above : owner.object().transform;
}

void animatorInternals::blendPose() {
    static bodyPose layerPose;  // clearing it would take longer than to blend a clip
    for (std::size_t l = 0; l < layers.size(); ++l) {
        const layer& layerState = layers[l];
        float bakedWeight = 0;  // a layer in an empty state shows those below
        for (int i = layerState.firstClip; i < layerState.firstClip + layerState.clipCount; ++i) {
            if (clips[i].baked) bakedWeight += clips[i].weight;
            if (!clips[i].clip->parts.empty())
                movedObjects.addWeightedPose(owner.object(), *clips[i].clip, clips[i].normalizedTime, clips[i].weight * layerState.weight);
        }
        if (!skeleton) continue;
        const bool hidesRestPose = l == 0 && bakedWeight > 0.98f;  // blends leave out what counts for almost nothing
        if (l == 0 && !hidesRestPose) pose = restPose;
        if (bakedWeight <= 0) continue;
        blendClips(&clips[layerState.firstClip], layerState.clipCount, hidesRestPose ? pose : layerPose);
        if (!hidesRestPose) blendToward(pose, layerPose, machine->layers[l].mask, std::min(bakedWeight, 1.f) * (l ? layerState.weight : 1));
        if (l == 0 && (layerState.clipCount > 1 || !hidesRestPose)) liftHips(pose, *skeleton);
    }
}

void animatorInternals::writeBones() {
    movedObjects.writeParts();
    if (!skeleton) return;
    for (int i = 0; i < bodyPose::paddedBoneCount; i += 4) {  // from the hips, whose move is that of all below
        float4 boneRotations[4] = {lanesAt(pose.x, i), lanesAt(pose.y, i), lanesAt(pose.z, i), lanesAt(pose.w, i)};
        transpose(boneRotations[0], boneRotations[1], boneRotations[2], boneRotations[3]);
        for (int k = 0; k < 4; ++k)
            if (transform* t = bones[i + k].get())
                t->setLocalPoseUnchecked(i + k ? skeleton->offsets[i + k] : pose.hipsPosition, std::bit_cast<rotation>(boneRotations[k]));
    }
}
