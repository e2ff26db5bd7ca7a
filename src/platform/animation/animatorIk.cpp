#include "platform/animation/inside/animatorState.h"
#include "platform/animation/inside/limbs.h"
#include <bit>

void animatorState::passIk() {
    if (!body || !(callbacksHeard() & reflection::on(callback::ikPass))) return;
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

/// All four limbs at once, a lane each, in the frames that they hang on.
void animatorState::reachGoals() {
    const transform::worldPose& w = frame().world();
    const vector3 yz = cross(w.y, w.z), zx = cross(w.z, w.x), xy = cross(w.x, w.y);
    const float volume = dot(w.x, yz);
    if (std::fabs(volume) < 1e-12f) return;           // flat bodies reach for nothing
    const limbs now(pose, *body);
    const rotations fromBody = inverse(now.parent);
    const auto lanes = [](auto&& of) { return four{of(0), of(1), of(2), of(3)}; };
    const auto wayTo = [&](auto&& place) {            // from where a limb starts to a place in the world
        const vectors d = vectors{lanes([&](int i) { return place(i).x; }), lanes([&](int i) { return place(i).y; }), lanes([&](int i) { return place(i).z; })} - all(w.position);
        return fromBody * (vectors{dot(d, all(yz)), dot(d, all(zx)), dot(d, all(xy))} * each(1 / volume) - now.start);
    };
    const four placed = lanes([this](int i) { return goals[i].positionWeight; }), turned = lanes([this](int i) { return goals[i].rotationWeight; }),
               hinted = lanes([this](int i) { return hints[i].weight; });

    // Fold the limb until it is as long as the way, about the line across both bones, or of a straight one about its hinge
    const vectors &a = now.upper, b = now.turns[1] * now.lower, before = now.turns[0] * (a + b), across = cross(a, b);
    const vectors way = before + (wayTo([this](int i) { return goals[i].position; }) - before) * placed;
    const four aa = dot(a, a), bb = dot(b, b), both = root(aa * bb) + each(1e-20f), slack = most(aa, bb) * 1e-4f;
    const vectors hinge = normalized(either(dot(across, across) < 1e-6f * aa * bb, vectors{each(1), each(0), each(0)}, across));
    // |a + b|² = a² + b² + 2|a||b| cos θ; the limb folds by the difference of both θ, a quaternion by the half-angle formulas
    const auto cosineFor = [&](four square) { return most(least((square - aa - bb) / (2 * both), each(0.9999f)), each(-0.9999f)); };
    const four bent = cosineFor(dot(before, before)), wanted = cosineFor(most(dot(way, way), slack));
    const four cosine = least(bent * wanted + root((1 - bent * bent) * (1 - wanted * wanted)), each(1));
    const vectors axis = hinge * (root((1 - cosine) / 2) * (wanted < bent ? each(1) : each(-1)));
    const rotations second = rotations{axis.x, axis.y, axis.z, root((1 + cosine) / 2)} * now.turns[1];

    // Swing it toward the goal, then round that line until the joint points to its hint
    rotations first = between(now.turns[0] * (a + second * now.lower), way, now.turns[0] * hinge) * now.turns[0];
    if (isAny(hinted)) {
        const vectors line = normalized(way), joint = first * a, asked = wayTo([this](int i) { return hints[i].position; });
        const rotations round = between(joint - line * dot(joint, line), asked - line * dot(asked, line), line);
        first = lerp(rotations{each(0), each(0), each(0), each(1)}, round, hinted) * first;
    }

    // Hands go with their arm, feet stay as flat as they were
    const rotations above = inverse(first * second);
    const auto isArm = four{0, 0, 1, 1} > 0;
    rotations third = either(isArm, now.turns[2], above * (now.turns[0] * (now.turns[1] * now.turns[2])));
    if (isAny(turned)) {
        rotations inWorld;
        for (int i = 0; i < 4; ++i) inWorld.set(i, goals[i].turn);
        third = lerp(third, above * (inverse(all(w.turn) * now.parent) * inWorld), turned);
    }
    const four asked = placed + turned + hinted;
    four made[3][4] = {{first.x, first.y, first.z, first.w}, {second.x, second.y, second.z, second.w}, {third.x, third.y, third.z, third.w}};
    for (auto& m : made) transpose(m[0], m[1], m[2], m[3]);    // now each is the rotation of one bone
    for (int limb = 0; limb < 4; ++limb) {
        if (asked[limb] <= 0) continue;
        for (int i = 0, b = limbStart[limb]; i < 3; ++i, ++b) if (transform* t = bones[b].get()) t->setSoundLocalPose(body->offsets[b], std::bit_cast<rotation>(made[i][limb]));
    }
}
