#include "benchmarks/player.h"
#include "damage/health.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "platform/graphics/window.h"
#include "platform/scene/frameHooks.h"
#include "platform/scene/loading.h"
#include <benchmark/benchmark.h>
#include <cstdio>
#include <filesystem>
#include <map>

/// Which subject a class belongs to: the folder of its header.
static std::string subjectOf(std::string_view who) {
    static const std::map<std::string, std::string, std::less<>> folders = [] {
        std::map<std::string, std::string, std::less<>> all;
        for (const auto& f : std::filesystem::recursive_directory_iterator("src")) {
            if (f.path().extension() != ".h") continue;
            auto part = f.path().begin();
            std::string folder = *++part;
            if (folder == "platform") folder = *++part;
            all[f.path().stem()] = folder;
        }
        return all;
    }();
    who.remove_prefix(who.rfind(':') + 1);  // its namespace
    auto i = folders.find(who);
    if (i == folders.end() && who.ends_with("System")) i = folders.find(who.substr(0, who.size() - 6));
    return i == folders.end() ? std::string(who) : i->second;
}

static std::map<std::string_view, double> spent;
static std::string_view currentClass;
static double startedAt;

static void switchTo(std::string_view who) {
    const double now = milliseconds();
    if (!currentClass.empty()) spent[currentClass] += now - startedAt;
    currentClass = who.substr(std::min(who.find_first_not_of("0123456789"), who.size()));  // a type's name begins with its length
    startedAt = now;
}

constexpr float plenty = 1e6f;  // of health: nobody falls

static void strengthen(health& who) { who.healthAmount = who.maxHealthAmount = who.auxHealthAmount = plenty; }

/// Thirty of two sides in the arena's camp, in the place of its own people, and both players among them.
static void beginFight() {
    loadScene(findOrListScene("arenaForTwo"));
    world().runFrame(0.02f);
    world().find("campFoes")->setActive(false);
    const scene::callbackDeferral complete;
    const char *kinds[] = {"npc/withRifle", "npc/withFists", "npc/withSword"}, *sides[] = {"Guards", "Friends", "Guards"};
    for (int i = 0; i < 30; ++i) {
        buildFromText("{ \"template\": \"" + std::string(kinds[i / 3 % 3]) + "\" }");
        const auto root = world().roots().back();
        root->setPosition({3.4f * static_cast<float>(i % 6) - 6.5f, 0.1f, 4 * static_cast<float>(i / 6) + 20});
        root->setRotation(rotation::fromEuler(0, 137 * static_cast<float>(i), 0));
        root->object().getBelow<characterFactionManager>(true)->factionName = sides[i % 3];
        strengthen(*root->object().getBelow<health>(true));
    }
    float z = 14;
    for (const char* name : {"Player 1", "Player 2"}) {
        const auto body = world().find("players/" + std::string(name) + "/body");
        strengthen(*body->get<health>());
        body->transform.setPosition({3.7f, 0.1f, z += 8});
    }
}

/// What a player's machine has to do in the thick of a fight besides the picture, and which subject takes how much of it.
static void arena(benchmark::State& state) {
    for (auto _ : state) {
        world().clear(true);
        setDrawing(false);
        beginFight();
        scriptedInput hands;
        for (int i = 0; i < 240; ++i) frame(hands);
        std::vector<double> frames;
        for (int i = 0; i < 600; ++i) {
            const double start = milliseconds();
            frame(hands);
            frames.push_back(milliseconds() - start);
        }
        std::sort(frames.begin(), frames.end());
        constexpr int profiledFrames = 300;
        onProfilerSection = switchTo;
        for (int i = 0; i < profiledFrames; ++i) frame(hands);
        onProfilerSection = nullptr;

        int busy = 0;
        for (const auto& brain : world().all<findObjectivesSystem>()) busy += brain->isOnSpotted();
        float harm = 0;
        for (const auto& who : world().all<health>())
            if (who->maxHealthAmount == plenty) harm += plenty - who->healthAmount;
        const double half = frames[frames.size() / 2], most = frames[frames.size() * 95 / 100];
        char text[160];
        std::snprintf(text, sizeof text, "%.1f ms (goal 4), 95th percentile %.1f (goal 6)%s; %d fight and take %.0f damage", half, most,
                half > 4 || most > 6 ? " MISSED" : "", busy, harm);
        std::string label = text;

        std::map<std::string, double> subjects;
        std::vector<std::pair<double, std::string>> order, classes;
        for (const auto& [who, time] : spent)
            subjects[subjectOf(who)] += time / profiledFrames, classes.emplace_back(time / profiledFrames, std::string(who));
        for (const auto& [subject, time] : subjects) order.push_back({time, subject});
        for (auto* list : {&order, &classes}) {
            std::sort(list->rbegin(), list->rend());
            for (std::size_t i = 0; i < list->size() && i < 16; ++i) {
                std::snprintf(text, sizeof text, "%s%s %.2f", i ? ", " : "\n    ", (*list)[i].second.c_str(), (*list)[i].first);
                label += text;
            }
        }
        state.SetLabel(label);
        world().clear(true);
    }
}

BENCHMARK(arena)->Iterations(1)->Unit(benchmark::kSecond);

/// What an act of the journey takes to begin, and its frames while one drives and walks through it.
static void act(benchmark::State& state, const char* name) {
    for (auto _ : state) {
        world().clear(true);
        setDrawing(false);
        const double start = milliseconds();
        loadScene(findOrListScene(name));
        world().runFrame(0.02f);
        const double loading = milliseconds() - start;
        scriptedInput hands;
        std::vector<double> frames;
        for (int i = 0; i < 1800; ++i) {
            const double before = milliseconds();
            frame(hands);
            frames.push_back(milliseconds() - before);
        }
        std::sort(frames.begin(), frames.end());
        const double most = frames[frames.size() * 95 / 100];
        char text[120];
        std::snprintf(text, sizeof text, "begins in %.0f ms (goal 1000), 95th percentile of its frames %.1f ms (goal 8)%s", loading, most,
                loading > 1000 || most > 8 ? " MISSED" : "");
        state.SetLabel(text);
        world().clear(true);
    }
}

BENCHMARK_CAPTURE(act, first, "arena")->Iterations(1)->Unit(benchmark::kSecond);
BENCHMARK_CAPTURE(act, second, "valley")->Iterations(1)->Unit(benchmark::kSecond);
