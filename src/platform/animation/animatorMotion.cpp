#include "platform/animation/inside/animatorState.h"

using root = bakedClip::root;

/// Where `b` lies as seen from `a`.
static root relative(root a, root b) { return {rotation::about(vector3::up, -a.heading) * (b.position - a.position), b.heading - a.heading}; }
static root compose(root a, root b) { return {a.position + rotation::about(vector3::up, a.heading) * b.position, a.heading + b.heading}; }

/// How far a clip brings its object between two moments, as seen from the first.
static root rootDelta(const blendedClip& c, float from, float to) {
    if (!c.baked || c.baked->roots.empty()) return {};
    if (!c.clip->loops) return relative(c.baked->rootAt(from), c.baked->rootAt(to));
    root at = c.baked->rootAt(from - std::floor(from)), sum;
    const float rounds = std::floor(to) - std::floor(from);
    for (float i = 0; i < rounds; ++i) sum = compose(sum, relative(at, c.baked->rootAt(1))), at = {};
    for (float i = 0; i > rounds; --i) sum = compose(sum, relative(at, {})), at = c.baked->rootAt(1);
    return compose(sum, relative(at, c.baked->rootAt(to - std::floor(to))));
}
/// Of the first layer's clips, by weight. `from` and `to` count in frames as long as this one: -1 to 0 is this frame.
root animatorState::blendedRootDelta(float from, float to) const {
    root sum;
    const layer& l = layers[0];
    for (int i = l.firstClip; i < l.firstClip + l.clipCount; ++i) {
        const blendedClip& c = clips[i];
        const root r = rootDelta(c, c.time + from * c.advanced, c.time + to * c.advanced);
        sum.position += r.position * c.weight;
        sum.heading += r.heading * c.weight;
    }
    return sum;
}

bool animatorState::updateRootMotion() {
    const transform& pose = owner.object().transform;
    const auto& here = pose.pose();
    motion = {{}, {}, here.position, here.turn};
    if (!owner.useRootMotion || layers.empty()) return false;
    const root r = blendedRootDelta(-1, 0);
    if (!match.on && r.position == vector3::zero && r.heading == 0) return false;  // most clips stay where they are
    motion.deltaPosition = pose.vectorToWorld(r.position);
    motion.deltaRotation = rotation::about(pose.up(), r.heading);
    motion.rootPosition += motion.deltaPosition;
    motion.rootRotation = motion.deltaRotation * motion.rootRotation;
    if (match.on) matchTarget();
    return true;
}

/// Spreads what the clip would miss its target by over the frames that are left.
void animatorState::matchTarget() {
    layer& run = layers[0];
    const animator::targetMatch& wanted = match.wanted;
    const float now = static_cast<float>(run.newest().time - match.round), moved = run.clipCount ? std::fabs(clips[run.firstClip].advanced) : 0;
    if (run.fadeTime > 0 || run.newest().state != match.state || now - moved >= wanted.to) match.on = false;
    const float start = std::max(now - moved, wanted.from);
    if (!match.on || now <= wanted.from || moved <= 0) return;
    const float fraction = clamp01((now - start) / (wanted.to - start)), left = std::max(wanted.to - now, 0.f);

    const root remaining = blendedRootDelta(0, left / moved);
    bonePose part;
    if (skeleton && wanted.part != matchedPart::root) {
        static constexpr bodyBone bones[] = {bodyBone::hips, bodyBone::hips, bodyBone::leftFoot, bodyBone::rightFoot, bodyBone::leftHand, bodyBone::rightHand};
        std::vector<blendedClip> endClips(clips.begin() + run.firstClip, clips.begin() + run.firstClip + run.clipCount);
        for (auto& c : endClips) c.time += left / moved * c.advanced;
        bodyPose pose;
        blendClips(endClips.data(), static_cast<int>(endClips.size()), pose);
        part = bonePoseOf(pose, *skeleton, index(bones[static_cast<int>(wanted.part)]));
    }
    const transform& pose = owner.object().transform;
    const rotation turned = motion.rootRotation * rotation::about(vector3::up, remaining.heading);
    const vector3 size = pose.worldScale();
    const vector3 predicted = motion.rootPosition + motion.rootRotation * scaled(size, remaining.position) + turned * scaled(size, part.position);

    const vector3 correction = scaled(wanted.position - predicted, wanted.positionWeights) * fraction;
    motion.deltaPosition += correction;
    motion.rootPosition += correction;
    const rotation turn = slerp(rotation::identity, wanted.turn * inverse(turned * part.turn), fraction * wanted.rotationWeight);
    motion.deltaRotation = turn * motion.deltaRotation;
    motion.rootRotation = turn * motion.rootRotation;
}
