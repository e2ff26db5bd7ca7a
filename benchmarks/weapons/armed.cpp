#include "benchmarks/compare.h"
#include "character/ik/upperBodyRotationSystem.h"
#include "character/locomotion/playerController.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// A hundred characters on a field. Armed ones aim their rifles at a point that moves.
static void gather(bool armed) {
    world().clear(true);
    buildFromText(
            R"([ { "boxCollider": { "size": [200, 1, 200] }, "localPosition": [0, -0.5, 0] }, { "name": "target", "localPosition": [0, 2, 60] } ])");
    const ref<transform> target = world().roots().back();
    std::vector<ref<playerWeaponsManager>> all;
    for (int i = 0; i < 100; ++i) {
        buildFromText(
                armed ? R"({ "template": "characterBody", "playerController": { "usedByAI": true }, "children": [ { "name": "gravityCenter", "children": [ { "name": "COM", "children": [ { "name": "model", "children": [ { "name": "hips", "children": [
            { "name": "spine", "children": [ { "name": "chest", "children": [ { "name": "weaponsPlace", "children": [ { "name": "weapons", "children": [ { "name": "rifle", "template": "weapons/rifle", "IKWeaponSystem": { "weaponEnabled": true } } ] } ] } ] } ] } ] } ] } ] } ] } ] })"
                      : R"({ "template": "characterBody", "playerController": { "usedByAI": true } })");
        world().roots().back()->setPosition({3 * static_cast<float>(i % 10), 0, 3 * static_cast<float>(i / 10)});
        const sceneObject& body = world().roots().back()->object();
        body.get<upperBodyRotationSystem>()->objectToFollow = target;
        all.push_back(body.get<playerWeaponsManager>());
    }
    for (int i = 0; i < 150; ++i) {
        if (armed && i == 5)
            for (const auto& arms : all) arms->drawOrKeepWeapon(true);
        if (armed && i == 110)
            for (const auto& arms : all) arms->aimCurrentWeapon(true);
        world().runFrame(0.02f);
    }
}

static double timeOfFrames() {
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 50; ++i) world().runFrame(0.02f);
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count() / 50;
}

/// By instructions they take a third more than those without weapons; their arms fill the cache besides.
/// They can't stand in one scene with those without weapons, so both are gathered anew in turns.
static void armedOnes(benchmark::State& state) {
    double own = 0, other = 0;
    int aiming = 0;
    for (auto _ : state) {
        gather(true);
        const double t = timeOfFrames();
        own += t;
        for (transform* root : world().roots())
            if (const auto arms = root->object().get<playerWeaponsManager>()) aiming += arms->aimingInThirdPerson;
        gather(false);
        other += timeOfFrames();
        state.SetIterationTime(t);
    }
    if (aiming != 100 * static_cast<int>(state.iterations())) return state.SkipWithError("one of them does not aim");
    state.counters["ratio"] = own / other;
    char text[80];
    std::snprintf(text, sizeof text, "ours / yardstick = %.2f (goal 3.2)%s", own / other, own / other > 3.2 ? " MISSED" : "");
    state.SetLabel(text);
}

BENCHMARK(armedOnes)->Iterations(8)->UseManualTime()->Unit(benchmark::kMicrosecond);  // gathering them takes a thousand times as long
