#include "platform/animation/inside/animatorState.h"
#include "platform/scene/scene.h"
#include <algorithm>

void animatorState::passIk() {
    const auto& others = owner.object().components();
    if (!body || std::none_of(others.begin(), others.end(), [](component* c) { return c->type().overridesCallback(callback::ikPass); })) return;
    goals = {};
    hints = {};
    look = {};
    callBack(owner.object(), callback::ikPass);
    if (look.weight > 0 && look.placed) lookAt();
    for (int limb = 0; limb < 4; ++limb) reachGoal(limb);
}

void animatorState::reachGoal(int limb) {
    goal& g = goals[limb];
    if (!g.placed) g.positionWeight = 0;
    if (!g.turned) g.rotationWeight = 0;
    const hint& h = hints[limb];
    const int first = limbStart[limb];
    transform *upper = bones[first].get(), *lower = bones[first + 1].get(), *end = bones[first + 2].get();
    if (!upper || !lower || !end || (g.positionWeight <= 0 && g.rotationWeight <= 0 && h.weight <= 0)) return;
    const rotation turned = end->rotation();
    if (g.positionWeight > 0 || h.weight > 0) {
        const float forward = limb < 2 ? 1.f : -1.f;
        const vector3 start = upper->position(), joint = lower->position(), stop = end->position();
        const vector3 bent = projectOnPlane(joint - start, stop - start) + upper->forward() * (forward * 0.01f);  // also when the limb is straight
        const float upperLength = distance(start, joint), lowerLength = distance(joint, stop);
        const vector3 target = lerp(stop, g.position, g.positionWeight);
        const vector3 toward = lerp(normalized(bent), normalized(projectOnPlane(h.position - start, target - start)), h.weight);
        const auto before = reach(start, upperLength, lowerLength, stop, start + bent, forward);
        const auto now = reach(start, upperLength, lowerLength, target, start + toward, forward);
        const rotation newUpper = now.upper * inverse(before.upper) * upper->rotation(), newLower = now.lower * inverse(before.lower) * lower->rotation();
        upper->setRotation(newUpper);
        lower->setRotation(newLower);
    }
    end->setRotation(g.rotationWeight > 0 ? slerp(turned, g.turn, g.rotationWeight) : turned);
}

/// Turns two bones in a row, the first one by its share.
static void turnBoth(transform* first, transform* second, rotation by, float share) {
    if (!second) return;
    const rotation end = by * second->rotation();
    if (first) first->setRotation(slerp(rotation::identity, by, share) * first->rotation());
    second->setRotation(end);
}
void animatorState::lookAt() {
    const auto bone = [this](bodyBone b) { return bones[index(b)].get(); };
    transform* head = bone(bodyBone::head);
    if (!head) return;
    const vector3 ahead = owner.object().transform.forward();
    vector3 way = look.position - head->position();
    if (lengthSquared(way) < 1e-8f) return;
    const float most = 180 * (1 - clamp01(look.clamp));
    if (angleBetween(ahead, way) > most) way = turnToward(ahead, normalized(way), most, 0);
    const auto missing = [&](float weight) { return slerp(rotation::identity, rotation::between(head->forward(), way), clamp01(look.weight * weight)); };
    if (look.body > 0) turnBoth(bone(bodyBone::spine), bone(bodyBone::chest), missing(look.body), 0.5f);
    if (look.head > 0) turnBoth(bone(bodyBone::neck), head, missing(look.head), 0.4f);
}
