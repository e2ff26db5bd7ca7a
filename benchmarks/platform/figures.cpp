#include "benchmarks/beside.h"
#include "platform/animation/animator.h"
#include "platform/animation/inside/animationSystem.h"
#include "platform/animation/limbReach.h"
#include "platform/graphics/camera.h"
#include "platform/scene/loading.h"
#include "platform/platform.h"

/// A hundred figures that walk, run and strafe.
static std::vector<ref<animator>> crowd(vector3 from, bool reach) {
    std::vector<ref<animator>> all;
    for (int i = 0; i < 100; ++i) {
        const scene::construction complete;
        const auto o = world().copy(templateNamed("figure"), from + vector3{static_cast<float>(i % 10), 0, static_cast<float>(i / 10)});
        for (int limb = 0; reach && limb < 4; ++limb) {
            static constexpr vector3 places[] = {{-0.1f, 0.15f, 0.2f}, {0.12f, 0.1f, -0.1f}, {-0.3f, 1.1f, 0.4f}, {0.3f, 1.3f, 0.3f}};
            const auto place = world().create("place", o);
            place->transform.setLocalPosition(places[limb]);
            const auto r = o->add<limbReach>();
            r->limb = static_cast<ikGoal>(limb);
            r->target = ref<transform>(&place->transform);
        }
        all.push_back(o->get<animator>());
    }
    for (std::size_t i = 0; i < all.size(); ++i) {
        all[i]->useRootMotion = false;
        all[i]->setFloat("Forward", 0.2f + 0.015f * static_cast<float>(i));
        all[i]->setFloat("Turn", 0.3f);
    }
    return all;
}

/// With hands and feet that reach for a place each, beside the same clips alone.
static void figuresThatReach(benchmark::State& state) {
    world().clear(true);
    const auto ours = crowd({}, true), plain = crowd({20, 0, 0}, false);
    beside(state, 2, [&] { for (auto& a : ours) a->advance(0.016f); }, [&] { for (auto& a : plain) a->advance(0.016f); });
}
BENCHMARK(figuresThatReach)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// Behind the camera, beside the same figures in sight.
static void figuresUnseen(benchmark::State& state) {
    world().clear(true);
    const auto eye = world().create("eye")->add<camera>();
    crowd({0, 0, -30}, true);
    const auto seen = crowd({0, 0, 5}, true);
    for (int i = 0; i < 3; ++i) world().oneFrame(0.016f);
    for (auto& a : seen) a->setEnabled(false);
    beside(state, 0.1, [&] { animation().animate(0.016f); }, [&] { for (auto& a : seen) a->advance(0.016f); });
}
BENCHMARK(figuresUnseen)->UseManualTime()->Unit(benchmark::kMicrosecond);
