#include "platform/animation/inside/animatorState.h"
#include "platform/scene/scene.h"
#include <algorithm>

// The limbs are worked out in the body's frame; only the bones that turn are written.

void animatorState::passIk() {
    const auto& others = owner.object().components();
    if (!body || std::none_of(others.begin(), others.end(), [](component* c) { return c->type().overridesCallback(callback::ikPass); })) return;
    goals = {};
    hints = {};
    look = {};
    callBack(owner.object(), callback::ikPass);
    bool reaches[4], any = look.placed && look.weight > 0;
    for (int limb = 0; limb < 4; ++limb) {
        goal& g = goals[limb];
        if (!g.placed) g.positionWeight = 0;
        if (!g.turned) g.rotationWeight = 0;
        reaches[limb] = g.positionWeight > 0 || g.rotationWeight > 0 || hints[limb].weight > 0;
        any = any || reaches[limb];
    }
    if (!any) return;
    for (int b = 0; b < bodyBoneCount; ++b) placeBone(b);
    if (look.placed && look.weight > 0) lookAt();
    for (int limb = 0; limb < 4; ++limb) if (reaches[limb]) reachGoal(limb);
}

/// Where a bone is in the body's frame, from its parent's place and its own turn.
void animatorState::placeBone(int b) {
    if (b == 0) { places[0] = {pose.hips, pose.turn(0)}; return; }
    const bonePlace& above = places[indexOfParent(b)];
    places[b] = {above.position + above.turn * body->offsets[b], above.turn * pose.turn(b)};
}
/// Gives a bone another rotation in the body's frame.
void animatorState::turnBone(int b, rotation turned) {
    rotation local = b ? inverse(places[indexOfParent(b)].turn) * turned : turned;
    const float longer = 1.5f - 0.5f * (local.x * local.x + local.y * local.y + local.z * local.z + local.w * local.w);   // long products lose a little
    local = {local.x * longer, local.y * longer, local.z * longer, local.w * longer};
    pose.setTurn(b, local);
    places[b].turn = turned;
    if (transform* t = bones[b].get()) t->setSoundLocalPose(t->localPosition(), local);
}

void animatorState::reachGoal(int limb) {
    const transform& root = owner.object().transform;
    const int upper = limbStart[limb], lower = upper + 1, end = upper + 2;
    if (!body->has[upper] || !body->has[lower] || !body->has[end]) return;
    const goal& g = goals[limb];
    const hint& h = hints[limb];
    rotation turned = places[end].turn;
    if (g.positionWeight > 0 || h.weight > 0) {
        const vector3 start = places[upper].position, joint = places[lower].position, stop = places[end].position;
        const vector3 target = g.positionWeight > 0 ? lerp(stop, root.pointToLocal(g.position), g.positionWeight) : stop;
        const limbTurns turns = bend(start, joint, stop, target, places[upper].turn * vector3::right);
        rotation first = turns.upper, second = turns.lower;
        if (h.weight > 0) {                           // the joint moves round the line from start to end
            const rotation round = roundToward(start, start + first * (joint - start), target, root.pointToLocal(h.position), h.weight);
            first = round * first, second = round * second;
        }
        turnBone(upper, first * places[upper].turn);
        turnBone(lower, second * places[lower].turn);
        if (limb >= 2) turned = places[lower].turn * pose.turn(end);   // hands go with their arm, feet stay flat
    }
    turnBone(end, g.rotationWeight > 0 ? slerp(turned, inverse(root.rotation()) * g.turn, g.rotationWeight) : turned);
}

/// Turns two bones in a row, the first one by its share.
void animatorState::turnBoth(int first, int second, rotation by, float share) {
    if (!body->has[second]) return;
    const rotation end = by * places[second].turn;
    if (body->has[first]) turnBone(first, slerp(rotation::identity, by, share) * places[first].turn);
    turnBone(second, end);
}
void animatorState::lookAt() {
    const int head = index(bodyBone::head);
    if (!body->has[head]) return;
    vector3 way = owner.object().transform.pointToLocal(look.position) - places[head].position;
    if (lengthSquared(way) < 1e-8f) return;
    const float most = 180 * (1 - look.clamp);
    if (angleBetween(vector3::forward, way) > most) way = turnToward(vector3::forward, normalized(way), most, 0);
    const auto missing = [&](float weight) { return slerp(rotation::identity, rotation::between(places[head].turn * vector3::forward, way), look.weight * weight); };
    if (look.body > 0) {
        turnBoth(index(bodyBone::spine), index(bodyBone::chest), missing(look.body), 0.5f);
        for (int b = index(bodyBone::neck); b <= index(bodyBone::rightThumb); ++b) placeBone(b);
    }
    if (look.head > 0) turnBoth(index(bodyBone::neck), head, missing(look.head), 0.4f);
}
