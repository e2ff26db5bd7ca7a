#include "benchmarks/compare.h"
#include "benchmarks/platform/savedRecords.h"
#include "platform/storage/nrbf.h"

using players = std::vector<shared<savedPlayer>>;

/// 10 MB in a file.
static players bigSave() {
    players all;
    for (int p = 0; p < 100; ++p) {
        auto player = std::make_shared<savedPlayer>();
        for (int i = 0; i < 250; ++i) {
            const std::string n = std::to_string(i);
            player->missions.push_back(std::make_shared<savedMission>(savedMission{p, i, false, true, true, "The long way down " + n,
                    "Find the switch behind the waterfall and open the gate to the lower city.", "Lower city", "300 credits",
                    {true, false, false}}));
        }
        for (int i = 0; i < 700; ++i)
            player->objects.push_back(std::make_shared<savedObject>(savedObject{
                    "Ammunition box " + std::to_string(i), i, "Ammunition box", 3, i, false, 12.5f, false, -1}));
        all.push_back(player);
    }
    return all;
}

static players copied(const players& from) {
    players to;
    to.reserve(from.size());
    for (auto& p : from) {
        to.push_back(std::make_shared<savedPlayer>(*p));
        for (auto& m : to.back()->missions) m = std::make_shared<savedMission>(*m);
        for (auto& o : to.back()->objects) o = std::make_shared<savedObject>(*o);
    }
    return to;
}

/// A large request joins what was freed in small pieces; the next turn shall not pay for that.
static void tidyHeap() { benchmark::DoNotOptimize(std::string(100'000, 'x').data()); }

static void writingASave(benchmark::State& state) {
    const players save = bigSave();
    std::string stream;
    players copy;
    compare(
            state, 4, [&] { stream = toNrbf(save); }, [&] { copy = copied(save); }, [&] { copy.clear(), tidyHeap(); });
    state.counters["MB"] = static_cast<double>(stream.size()) / 1e6;
}

BENCHMARK(writingASave)->UseManualTime()->Unit(benchmark::kMillisecond);

static void readingASave(benchmark::State& state) {
    const players save = bigSave();
    const std::string stream = toNrbf(save);
    players read, copy;
    std::string fault;
    compare(
            state, 4,
            [&] {
                std::string_view data = stream;
                read = fromNrbf<players>(data, fault).value();
            },
            [&] { copy = copied(save); }, [&] { copy.clear(), read.clear(), tidyHeap(); });
}

BENCHMARK(readingASave)->UseManualTime()->Unit(benchmark::kMillisecond);
