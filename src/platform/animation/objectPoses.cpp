/*
 * Blends the movements of single scene objects and writes the result to their transforms. During a
 * frame, addWeightedPose sums up weighted offsets from the rest pose for each part; writeParts
 * then applies the sums and clears them for the next frame. Parts are found by path and
 * remembered, together with the rest pose they had when their object was found.
 */
#include "platform/animation/inside/objectPoses.h"
#include "platform/animation/inside/monotoneCubic.h"

objectPoses::part* objectPoses::findOrAdd(sceneObject& root, const std::string& path) {
    std::size_t i = 0;
    while (i < parts_.size() && parts_[i].path != path) ++i;
    // An entry stays even if no object is found, so the warning comes once while later calls look
    // again.
    const bool isNew = i == parts_.size();
    if (isNew) parts_.emplace_back().path = path;
    part& p = parts_[i];
    if (!p.object) {  // or it was destroyed: there may be another one by now
        const auto object = root.transform.find(path);
        // The object's present place becomes the rest pose, and `lastWritten` starts as "nothing
        // changed".
        if (object) p = {path, object, object->localPosition(), object->localScale(), object->localRotation(), {{}, {}, vector3::one}, {}};
        else if (isNew) logWarning("a clip moves '" + path + "', which is not there", &root);
    }
    // Points into parts_, so it holds only until the next call that adds a part.
    return p.object ? &p : nullptr;
}

void objectPoses::addWeightedPose(sceneObject& root, const animationClip& clip, float normalizedTime, float weight) {
    for (auto& track : clip.parts) {
        part* p = findOrAdd(root, track.path);
        if (!p) continue;
        const auto sampleAxis = [&](vector3 animationClip::partKey::*channel, float vector3::*axis) {
            return monotoneCubicAt(
                    static_cast<int>(track.keys.size()),
                    [&](int i) {
                        return curvePoint{track.keys[i].at, track.keys[i].*channel.*axis};
                    },
                    normalizedTime, clip.loops);
        };
        const auto sampleWeighted = [&](vector3 animationClip::partKey::*channel) {
            return vector3{sampleAxis(channel, &vector3::x), sampleAxis(channel, &vector3::y), sampleAxis(channel, &vector3::z)} * weight;
        };
        p->current.offset += sampleWeighted(&animationClip::partKey::position);
        p->current.angles += sampleWeighted(&animationClip::partKey::turn);
        p->current.scale += sampleWeighted(&animationClip::partKey::scale);
        p->weight += weight;
    }
}

/// What others have set stays, unless the clip changes that very thing.
void objectPoses::writeParts() {
    for (part& p : parts_) {
        if (p.weight <= 0) continue;
        if (p.object) {
            // Sizes are factors, so the missing share is filled up with one: weight 0.25 at size 2
            // gives 0.5 + 0.75 = 1.25. Offsets and angles need no filling, since their rest is
            // zero.
            p.current.scale += vector3::one * (1 - std::min(1.f, p.weight));
            // Compared with what was last written, not with the object: a channel that the clips
            // hold still is not written again.
            if (!(p.current.offset == p.lastWritten.offset))
                p.object->setLocalPosition(p.restPosition + (p.lastWritten.offset = p.current.offset));
            if (!(p.current.angles == p.lastWritten.angles))
                p.object->setLocalRotation(p.restRotation * rotation::fromEuler(p.lastWritten.angles = p.current.angles));
            if (!(p.current.scale == p.lastWritten.scale))
                p.object->setLocalScale(scaled(p.restScale, p.lastWritten.scale = p.current.scale));
        }
        // Cleared even when the object is gone, or old sums would leak into a later frame.
        p.current = {};
        p.weight = 0;
    }
}
