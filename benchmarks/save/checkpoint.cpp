#include "benchmarks/compare.h"
#include "blocks/saveFolder.h"
#include "platform/graphics/image.h"
#include "platform/platform.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "save/saveGameSystem.h"
#include <filesystem>
#include <unistd.h>

/// All that a checkpoint does in its frame but for drawing the picture, beside an ordinary frame of the playground. Both together have
/// to fit into one of the screen's. The goal was 4 until things at rest slept:
/// now the ordinary frame takes half as long, the checkpoint what it took.
static void checkpoint(benchmark::State& state) {
    const std::string kept = persistentFolder(),
                      ours = std::filesystem::temp_directory_path().string() + "/antipode-checkpoints-" + std::to_string(getpid());
    setPersistentFolder(ours);
    loadScene(findOrListScene("playground"));
    for (int i = 0; i < 50; ++i) world().runFrame(0.02f);
    const auto saves = world().find("players/Player 1")->get<saveGameSystem>();
    image seen{240, 135, std::vector<std::uint8_t>(240 * 135 * 4)};
    for (std::size_t i = 0; i < seen.pixels.size(); ++i) seen.pixels[i] = static_cast<std::uint8_t>(i / 7 + i % 13 * (i / 960));
    int number = 0;
    compare(
            state, 5.5,
            [&] {
                saves->saveGameCheckpoint(nullptr, ++number, 1, true, false);
                benchmark::DoNotOptimize(encodePng(seen));
            },
            [] { world().runFrame(0.02f); }, nothingToTidy, [&] { saveFolder::of(saves->currentSaveDataPath).waitForJournalDeletion(); });
    world().clear(true);
    std::filesystem::remove_all(ours);
    setPersistentFolder(kept);
}

BENCHMARK(checkpoint)->UseManualTime()->Iterations(100)->Unit(benchmark::kMillisecond);
