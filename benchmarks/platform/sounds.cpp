#include "benchmarks/compare.h"
#include "platform/audio/inside/soundChannel.h"
#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "platform/storage/files.h"
#include <thread>

/// Far more sounds than the device can play; most stay silent.
static void noise(int count) {
    const auto clip = assetNamed<soundClip>("sounds/" + filesIn("data/sounds").front());
    while (!clip->isReady()) std::this_thread::yield();
    for (int i = 0; i < count; ++i) {
        const auto s = world().create("sound")->add<soundSource>();
        s->clip = clip;
        s->spatial = false;
        s->loop = true;
        s->setVolume(randomFloat(0.1f, 1));
        s->play();
    }
    world().runFrame(0.02f);
}

/// A frame and the end of a scene with 4000 sounds, beside four times those with 1000: a sound costs the same among many.
static void soundsAmongMany(benchmark::State& state) {
    openSoundDevice(8000);
    const auto play = [](int count, int times) {
        while (times--) {
            noise(count);
            for (int i = 0; i < 10; ++i) world().runFrame(0.02f);
            world().clear(true);
        }
    };
    play(1000, 1);
    compare(
            state, 2.5, [&] { play(4000, 1); }, [&] { play(1000, 4); });
}

BENCHMARK(soundsAmongMany)->UseManualTime()->Unit(benchmark::kMillisecond)->Iterations(5);
