/*
 * Collects what several clips do to the same scene object and applies it in one go. Each call of
 * add puts a weighted share on top of the part's sums, and write turns them into a local position,
 * rotation and scale relative to the rest pose. It must run after the last add of a frame, since
 * it also resets the sums.
 */
#include "platform/animation/inside/partPoses.h"
#include "platform/animation/inside/smoothCurve.h"

partPoses::part* partPoses::find(sceneObject& from, const std::string& path) {
    // Paths are compared one by one, so the cost grows with the number of parts.
    std::size_t i = 0;
    while (i < parts_.size() && parts_[i].path != path) ++i;
    const bool isNew = i == parts_.size();
    if (isNew) parts_.emplace_back().path = path;
    part& p = parts_[i];
    if (!p.object) {                                  // or it was destroyed: there may be another one by now
        const auto object = from.transform.find(path);
        // Taken anew whenever an object is found, so a replacement brings its own rest pose.
        if (object) p = {path, object, object->localPosition(), object->localScale(), object->localRotation(), {{}, {}, vector3::one}, {}};
        else if (isNew) logWarning("a clip moves '" + path + "', which is not there", &from);
    }
    return p.object ? &p : nullptr;
}

void partPoses::add(sceneObject& from, const animationClip& clip, float t, float weight) {
    for (auto& track : clip.parts) {
        part* p = find(from, track.path);
        if (!p) continue;
        const auto at = [&](vector3 animationClip::partKey::*what, float vector3::*axis) {
            // Each axis is a curve of its own over the keys' times.
            return smoothAt(static_cast<int>(track.keys.size()), [&](int i) { return curvePoint{track.keys[i].at, track.keys[i].*what.*axis}; }, t, clip.loops);
        };
        const auto all = [&](vector3 animationClip::partKey::*what) { return vector3{at(what, &vector3::x), at(what, &vector3::y), at(what, &vector3::z)} * weight; };
        p->now.move += all(&animationClip::partKey::position);
        p->now.angles += all(&animationClip::partKey::turn);
        p->now.size += all(&animationClip::partKey::scale);
        p->weight += weight;
    }
}

/// What others have set stays, unless the clip changes that very thing.
void partPoses::write() {
    for (part& p : parts_) {
        if (p.weight <= 0) continue;
        if (p.object) {
            // With a total weight of 0.5 and a size of 3, this gives 1.5 + 0.5 = 2, halfway from
            // rest. Weights above one add nothing here.
            p.now.size += vector3::one * (1 - std::min(1.f, p.weight));
            if (!(p.now.move == p.last.move)) p.object->setLocalPosition(p.position + (p.last.move = p.now.move));
            // The turn is applied on the right of the rest rotation, thus in the part's own frame
            // at rest.
            if (!(p.now.angles == p.last.angles)) p.object->setLocalRotation(p.turn * rotation::fromEuler(p.last.angles = p.now.angles));
            if (!(p.now.size == p.last.size)) p.object->setLocalScale(scaled(p.scale, p.last.size = p.now.size));
        }
        // The sums must start from zero, size included; the rest share of the size is added only
        // above.
        p.now = {};
        p.weight = 0;
    }
}
