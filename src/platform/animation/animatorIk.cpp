#include "platform/animation/inside/animatorState.h"
#include "platform/animation/inside/lanes.h"
#include "platform/scene/scene.h"
#include <algorithm>

void animatorState::passIk() {
    if (!body || !somebodyHears(callback::ikPass)) return;
    goals = {};
    hints = {};
    look = {};
    callBack(owner.object(), callback::ikPass);
    if (look.placed && look.weight > 0) lookAt();
    bool any = false;
    for (int limb = 0; limb < 4; ++limb) {
        goal& g = goals[limb];
        if (!g.placed) g.positionWeight = 0;
        if (!g.turned) g.rotationWeight = 0;
        any = any || g.positionWeight > 0 || g.rotationWeight > 0 || hints[limb].weight > 0;
    }
    if (any) reachGoals();
}

/// Gives a bone another rotation below its parent.
void animatorState::turnBone(int b, rotation local) {
    pose.setTurn(b, local);
    if (transform* t = bones[b].get()) t->setSoundLocalPose(t->localPosition(), local);
}

/// Turns two bones in a row by a turn in the body's frame, the first one by its share.
void animatorState::turnBoth(int first, int second, rotation by, float share) {
    if (!body->has[second]) return;
    const rotation end = by * placeOf(pose, *body, second).turn;
    if (body->has[first]) {
        const rotation above = placeOf(pose, *body, indexOfParent(first)).turn;
        turnBone(first, normalized(inverse(above) * slerp(rotation::identity, by, share) * above * pose.turn(first)));
    }
    turnBone(second, normalized(inverse(placeOf(pose, *body, indexOfParent(second)).turn) * end));
}
void animatorState::lookAt() {
    const int head = index(bodyBone::head);
    if (!body->has[head]) return;
    const vector3 point = frame().pointToLocal(look.position);
    const auto missing = [&](float weight) {          // how far the face is turned away from where it should look
        const bonePlace face = placeOf(pose, *body, head);
        vector3 way = point - face.position;
        const float most = 180 * (1 - look.clamp);
        if (lengthSquared(way) < 1e-8f) return rotation::identity;
        if (angleBetween(vector3::forward, way) > most) way = turnToward(vector3::forward, normalized(way), most, 0);
        return slerp(rotation::identity, rotation::between(face.turn * vector3::forward, way), look.weight * weight);
    };
    if (look.body > 0) turnBoth(index(bodyBone::spine), index(bodyBone::chest), missing(look.body), 0.5f);
    if (look.head > 0) turnBoth(index(bodyBone::neck), head, missing(look.head), 0.4f);
}

/// All four limbs at once, a lane each, in the body's frame.
void animatorState::reachGoals() {
    const transform::worldPose& w = frame().world();
    const vector3 yz = cross(w.y, w.z), zx = cross(w.z, w.x), xy = cross(w.x, w.y);
    const float volume = dot(w.x, yz);
    if (std::fabs(volume) < 1e-12f) return;           // flat bodies reach for nothing
    const auto inBody = [&](vector3 p) {
        const vector3 d = p - w.position;
        return vector3{dot(d, yz), dot(d, zx), dot(d, xy)} / volume;
    };

    // Where the clips have the limbs
    const bonePlace hips{pose.hips, pose.turn(0)}, chest = placeOf(pose, *body, index(bodyBone::chest));
    const auto shoulder = [&](int b) { return bonePlace{chest.position + chest.turn * body->offsets[b], chest.turn * pose.turn(b)}; };
    const bonePlace above[4] = {hips, hips, shoulder(index(bodyBone::leftShoulder)), shoulder(index(bodyBone::rightShoulder))};
    vectors place, offsets[3], goal, toward;
    rotations parent, turns[3], wanted;
    four placed, turned, hinted;
    for (int limb = 0; limb < 4; ++limb) {
        place.set(limb, above[limb].position);
        parent.set(limb, above[limb].turn);
        for (int i = 0; i < 3; ++i) offsets[i].set(limb, body->offsets[limbStart[limb] + i]), turns[i].set(limb, pose.turn(limbStart[limb] + i));
        const auto& g = goals[limb];
        const auto& h = hints[limb];
        goal.set(limb, g.positionWeight > 0 ? inBody(g.position) : vector3{});
        wanted.set(limb, g.rotationWeight > 0 ? inverse(w.turn) * g.turn : rotation());
        toward.set(limb, h.weight > 0 ? inBody(h.position) : vector3{});
        placed[limb] = g.positionWeight, turned[limb] = g.rotationWeight, hinted[limb] = h.weight;
    }
    const vectors start = place + parent * offsets[0];
    const rotations upper = parent * turns[0], lower = upper * turns[1], end = lower * turns[2];
    const vectors a = upper * offsets[1], b = lower * offsets[2], stop = start + a + b;

    // Fold the limb until it is as long as the way, about the line across both bones, or of a straight one about its hinge
    const vectors way = stop + (goal - stop) * placed - start, across = cross(a, b);
    const four aa = dot(a, a), bb = dot(b, b), both = root(aa * bb) + each(1e-20f), slack = most(aa, bb) * 1e-4f;
    const vectors hinge = normalized(either(dot(across, across) < 1e-6f * aa * bb, upper * vectors{each(1), each(0), each(0)}, across));
    const auto cosineFor = [&](four square) { return most(least((square - aa - bb) / (2 * both), each(0.9999f)), each(-0.9999f)); };
    const four before = cosineFor(dot(a + b, a + b)), after = cosineFor(most(dot(way, way), slack));
    const four cosine = least(before * after + root(1 - before * before) * root(1 - after * after), each(1));
    const vectors axis = hinge * (root((1 - cosine) / 2) * (after < before ? each(1) : each(-1)));
    const rotations fold{axis.x, axis.y, axis.z, root((1 + cosine) / 2)};

    // Swing it toward the goal, then round that line until the joint points to its hint
    rotations swing = between(a + fold * b, way, hinge);
    if (isAny(hinted)) {
        const vectors line = normalized(way), now = swing * a, asked = toward - start;
        const rotations round = between(now - line * dot(now, line), asked - line * dot(asked, line), line);
        swing = lerp(rotations{each(0), each(0), each(0), each(1)}, round, hinted) * swing;
    }

    const rotations newUpper = swing * upper, newLower = swing * fold * lower;
    const auto isArm = four{0, 0, 1, 1} > 0;          // hands go with their arm, feet stay flat
    rotations newEnd = either(isArm, newLower * turns[2], end);
    if (isAny(turned)) newEnd = lerp(newEnd, wanted, turned);
    const rotations result[3] = {mended(inverse(parent) * newUpper), mended(inverse(newUpper) * newLower), mended(inverse(newLower) * newEnd)};
    for (int limb = 0; limb < 4; ++limb) {
        if (placed[limb] <= 0 && turned[limb] <= 0 && hinted[limb] <= 0) continue;
        for (int i = 0, b = limbStart[limb]; i < 3; ++i, ++b) if (transform* t = bones[b].get()) t->setSoundLocalPose(body->offsets[b], result[i].get(limb));
    }
}
