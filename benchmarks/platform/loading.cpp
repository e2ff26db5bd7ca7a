/*
 * Writes a large scene into a temporary folder, makes that the data folder, and times adding the
 * scene beside reading and parsing the same file. The game's own data folder is put back at the
 * end and the temporary one removed.
 */
#include "benchmarks/compare.h"
#include "platform/scene/loading.h"
#include "platform/storage/dataTree.h"
#include "platform/storage/files.h"
#include <filesystem>
#include <unistd.h>

/// A file of 10,000 objects in 100 groups, each with its place, two components and a reference.
static std::string bigScene() {
    std::string text = "{ \"objects\": [";
    for (int group = 0; group < 100; ++group) {
        text += std::string(group ? ",\n" : "\n") + "  { \"name\": \"group" + std::to_string(group) + "\", \"children\": [";
        // With its group, 99 crates make 100 objects, and 100 groups make the 10,000.
        for (int i = 0; i < 99; ++i)
            text += std::string(i ? ",\n" : "\n") + "    { \"name\": \"crate" + std::to_string(i)
                    + "\", \"tag\": \"box\", \"localPosition\": [" + std::to_string(i * 2) + ", 0.5, " + std::to_string(group)
                    + "], \"localRotation\": [0, 45, 0],\n      \"lightSource\": { \"enabled\": false, \"range\": 5, \"color\": \"#ff8040\" }, \"clipPlayer\": { \"playAtStart\": false } }";
        text += " ] }";
    }
    return text + " ] }\n";
}

/// Until all creation callbacks have run, beside the parsing of the same file alone.
static void loadingTenThousandObjects(benchmark::State& state) {
    // The process number keeps two runs at the same time out of each other's folder.
    const std::string folder = std::filesystem::temp_directory_path() / ("antipode-benchmark-" + std::to_string(getpid())),
                      file = folder + "/big.json";
    // Taken before the folder is changed, since it is needed to restore it.
    const std::string gamesOwn = dataFolder();
    writeFileSafely(file, bigScene());
    setDataFolder(folder);
    int faults = 0;
    // Faults add up over the runs, so a single bad one is enough to fail the benchmark. The
    // yardstick reads the file again too, so both sides pay for that.
    compare(
            state, 3, [&] { faults += addSceneFile("big.json"); }, [&] { benchmark::DoNotOptimize(dataTree(*readFile(file)).root().size); },
            [] { world().clear(true); });
    if (faults) state.SkipWithError("the scene has faults");
    setDataFolder(gamesOwn);
    deleteFile(file);
    // Removes only an empty folder, so the file has to go first.
    rmdir(folder.c_str());
}

BENCHMARK(loadingTenThousandObjects)->UseManualTime()->Unit(benchmark::kMillisecond);
