#include "benchmarks/compare.h"
#include "platform/animation/inside/animationSystem.h"
#include "platform/animation/inside/animatorInternals.h"
#include "platform/animation/limbReach.h"
#include "platform/graphics/camera.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"

/// A hundred figures that walk, run and strafe, with hands and feet that reach for a place each.
static std::vector<ref<animator>> crowd(vector3 from, int reachingLimbs = 4) {
    std::vector<ref<animator>> all;
    for (int i = 0; i < 100; ++i) {
        const scene::callbackDeferral complete;
        const auto o = world().copy(templateNamed("figure"), from + vector3{static_cast<float>(i % 10), 0, static_cast<float>(i / 10)});
        for (int limb = 0; limb < reachingLimbs; ++limb) {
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

/// The clips that a crowd plays, to be sampled and blended into poses as its states ask, without anything else.
class bareClips {
public:
    explicit bareClips(const std::vector<ref<animator>>& crowd) {
        for (const auto& a : crowd) {
            const animatorInternals& s = animatorInternals::of(*a);
            figure& f = all_.emplace_back();
            f.clips = s.clips;
            for (std::size_t l = 0; l < s.layers.size(); ++l)
                if (s.layers[l].clipCount) f.layers.push_back({s.layers[l].firstClip, s.layers[l].clipCount, &s.machine->layers[l]});
        }
    }

    void sample() {
        bodyPose upper;
        for (figure& f : all_) {
            for (blendedClip& c : f.clips) c.normalizedTime += c.progressPerFrame;
            for (const layer& l : f.layers) {
                const bool first = &l == f.layers.data();
                blendClips(&f.clips[l.first], l.count, first ? f.pose : upper);
                if (!first) blendToward(f.pose, upper, l.data->mask, l.data->weight);
            }
        }
    }

private:
    struct layer {
        int first, count;
        const stateMachine::layer* data;
    };

    struct figure {
        std::vector<blendedClip> clips;
        std::vector<layer> layers;
        bodyPose pose;
    };

    std::vector<figure> all_;
};

/// What drawing does with the bones. It is not timed, but makes the next write dearer, as in a game.
static void readBones(const std::vector<ref<animator>>& crowd) {
    for (const auto& a : crowd)
        for (const auto& b : animatorInternals::of(*a).bones)
            if (b) benchmark::DoNotOptimize(b->pose());
}

/// The whole turn of the animation, with limbs that reach, beside sampling the same clips into bare poses: the least that
/// anybody could do. Bones that are things in the scene cost more than that; the goal keeps it from growing.
static void figuresBesideBareClips(benchmark::State& state) {
    world().clear(true);
    const auto all = crowd({});
    for (int i = 0; i < 3; ++i) world().runFrame(0.016f);
    bareClips clips(all);
    // The blending that both do is a quarter of the instructions; a third reaches, nearly a third writes the bones.
    compare(
            state, 5.5, [] { animation().animate(0.016f); }, [&] { clips.sample(); }, [&] { readBones(all); });
}

BENCHMARK(figuresBesideBareClips)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// With hands and feet that reach for a place each, beside the same figures that only play their clips.
static void figuresThatReach(benchmark::State& state) {
    world().clear(true);
    const auto reaching = crowd({}), plain = crowd({20, 0, 0}, 0);
    for (int i = 0; i < 3; ++i) world().runFrame(0.016f);
    const auto turn = [](const std::vector<ref<animator>>& all) {
        for (const auto& a : all) a->advance(0.016f);
    };
    compare(
            state, 2, [&] { turn(reaching); }, [&] { turn(plain); }, [&] { readBones(reaching), readBones(plain); });
}

BENCHMARK(figuresThatReach)->UseManualTime()->Unit(benchmark::kMicrosecond);

/// Behind the camera, beside the same figures in sight.
static void figuresUnseen(benchmark::State& state) {
    world().clear(true);
    world().create("eye")->add<camera>();
    crowd({0, 0, -30});
    const auto seen = crowd({0, 0, 5});
    for (int i = 0; i < 3; ++i) world().runFrame(0.016f);
    for (auto& a : seen) a->setEnabled(false);
    // Their states and clips go on: that is two thirds of what is left.
    compare(
            state, 0.15, [] { animation().animate(0.016f); },
            [&] {
                for (auto& a : seen) a->advance(0.016f);
            },
            [&] { readBones(seen); });
}

BENCHMARK(figuresUnseen)->UseManualTime()->Unit(benchmark::kMicrosecond);
