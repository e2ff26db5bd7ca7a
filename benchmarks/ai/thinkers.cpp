#include "ai/character/Character.h"
#include "ai/graph/elements/IAiGraphElement.h"
#include "benchmarks/compare.h"
#include "damage/health.h"
#include "platform/platform.h"
#include "platform/scene/frameHooks.h"
#include "platform/scene/loading.h"
#include <chrono>

using PlixVorhalAI::Character;

static constexpr float frameLength = 1 / 60.f;

static void second() {
    for (int i = 0; i < 60; ++i) world().runFrame(frameLength);
}

/// Two groups who see each other everywhere on a wide floor, and nobody falls: they look, choose, run, aim and strike all the time.
static ref<sceneObject> thinkers(int count) {
    const auto crowd = world().create("crowd");
    for (int i = 0; i < count; ++i) {
        const vector3 place{static_cast<float>(i % 14) * 6 - 40, 0, static_cast<float>(i / 14) * 6 - 40};
        const auto who = world().copy(templateNamed(i % 2 ? "playground/minds/red" : "playground/minds/blue"), place, {}, crowd);
        const auto body = who->get<Character>();
        body->showGuiInfo = false;
        body->maxHealth = body->health = 1e6f;
    }
    return crowd;
}

static ref<sceneObject> guards(int count) {
    const auto crowd = world().create("guards");
    for (int i = 0; i < count; ++i) {
        const auto who = world().copy(templateNamed("npc/withFists"),
                {static_cast<float>(i % 6) * 4 - 10, 0.1f, static_cast<float>(i / 6) * 4 - 10}, {}, crowd);
        const auto body = who->getBelow<health>(true);
        body->healthAmount = body->maxHealthAmount = 1e6f;
    }
    return crowd;
}

// What a class costs in its turns
static std::unordered_map<std::string, double> spent;
static std::string currentClass;
static std::chrono::steady_clock::time_point startedAt;

static void switchTo(std::string_view who) {
    const auto now = std::chrono::steady_clock::now();
    if (!currentClass.empty()) spent[currentClass] += std::chrono::duration<double, std::milli>(now - startedAt).count();
    currentClass = who;
    startedAt = std::chrono::steady_clock::now();
}

static bool thinks(const std::string& name) {
    const classInfo* const type = findClass(name);
    return type && (name == "AiGraph" || type->is(classOf<PlixModules::PlixCognet::IAiGraphElement>()));
}

static bool moves(const std::string& name) {
    for (const char* const system : {"navigation", "physics", "animation", "CharacterAnimation"})
        if (name.find(system) != name.npos) return true;
    return false;
}

/// A second of a hundred, or two hundred, who think by graphs, beside thirty guards. A hundred of them hold 60 frames a second
/// on one core, and their thoughts cost less than the bodies that they move: bodies that one can push, throw and run over.
static void secondOfThinkers(benchmark::State& state) {
    world().clear(true);
    buildFromText(
            R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [120, 1, 120] } }, { "template": "managers/minds" } ])");
    const auto ours = thinkers(static_cast<int>(state.range(0))), others = guards(30);
    const auto onStage = [&](bool we) {
        ours->setActive(we);
        others->setActive(!we);
        second();
    };
    onStage(true);
    // By instructions four and eight times: mends have halved what the guards take, of the thinkers a fifth. No cache holds 200.
    compare(
            state, state.range(0) == 100 ? 4.5 : 12, second, second, [&] { onStage(true); }, [&] { onStage(false); });
    spent.clear();
    currentClass.clear();
    onProfilerSection = switchTo;
    second();
    onProfilerSection = nullptr;
    double thoughts = 0, bodies = 0;
    for (const auto& [name, time] : spent) {
        if (thinks(name)) thoughts += time;
        else if (moves(name)) bodies += time;
    }
    state.counters["thoughts / bodies"] = thoughts / bodies;
    world().clear(true);
}

BENCHMARK(secondOfThinkers)->Arg(100)->Arg(200)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(4);
