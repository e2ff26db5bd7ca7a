#include "platform/animation/inside/partPoses.h"
#include "platform/animation/inside/smoothCurve.h"
#include "platform/scene/sceneObject.h"

partPoses::part* partPoses::find(sceneObject& from, const animationClip::part& wanted) {
    for (auto& [asked, place] : known_) if (asked == &wanted) return place < 0 ? nullptr : &parts_[place];
    const auto object = from.transform.find(wanted.path);
    int place = object ? 0 : -1;
    if (object) {
        while (place < static_cast<int>(parts_.size()) && parts_[place].object != object) ++place;
        if (place == static_cast<int>(parts_.size())) {
            part& made = parts_.emplace_back();
            made.object = object, made.position = object->localPosition(), made.scale = object->localScale(), made.turn = object->localRotation();
        }
    } else logWarning("a clip moves '" + wanted.path + "', which is not there", &from);
    known_.push_back({&wanted, place});
    return place < 0 ? nullptr : &parts_[place];
}

void partPoses::add(sceneObject& from, const animationClip& clip, float t, float weight) {
    for (auto& track : clip.parts) {
        part* p = find(from, track);
        if (!p) continue;
        const auto at = [&](vector3 animationClip::partKey::*what, float vector3::*axis) {
            return smoothAt(static_cast<int>(track.keys.size()), [&](int i) { return curvePoint{track.keys[i].at, track.keys[i].*what.*axis}; }, t, clip.loops);
        };
        const auto all = [&](vector3 animationClip::partKey::*what) { return vector3{at(what, &vector3::x), at(what, &vector3::y), at(what, &vector3::z)} * weight; };
        p->move += all(&animationClip::partKey::position);
        p->angles += all(&animationClip::partKey::turn);
        p->size += all(&animationClip::partKey::scale);
        p->weight += weight;
    }
}

void partPoses::write() {
    for (part& p : parts_) {
        if (p.weight <= 0) continue;
        if (p.object) {
            p.object->setLocalPosition(p.position + p.move);
            p.object->setLocalRotation(p.turn * rotation::fromEuler(p.angles));
            const vector3 size = p.size + vector3::one * (1 - std::min(1.f, p.weight));
            if (!(size == p.lastSize)) p.object->setLocalScale(scaled(p.scale, p.lastSize = size));  // what code has set stays, unless the clip changes it
        }
        p.move = p.angles = p.size = {};
        p.weight = 0;
    }
}
