/*
 * Builds a yard with 800 walls, draws 500 pairs of places in it, and times findPath for them
 * beside the same steps made directly with Detour on the same mesh. Both sides add up the corners
 * of their paths, and the ratio of the sums is reported to show whether they did like work. The
 * range sets how far apart the two places may lie.
 */
#include "benchmarks/compare.h"
#include "platform/navigation/inside/navigationSystem.h"
#include "platform/physics/boxCollider.h"
#include "platform/storage/files.h"
#include <filesystem>

/// Paths through a yard full of walls, beside Detour's own queries on the same mesh.
static void paths(benchmark::State& state, float range) {
    setPersistentFolder(std::filesystem::temp_directory_path() / "antipode-benchmarks");
    world().clear(true);
    // A fixed seed gives the same walls and ways whenever this runs.
    seedRandom(1);
    const auto box = [](vector3 at, vector3 size) {
        const auto o = world().create("box");
        o->transform.setPosition(at);
        o->add<boxCollider>()->setSize(size);
    };
    // The ground is 1 thick and centred at -0.5, so its top lies at 0, where the walls stand and
    // the ways begin.
    box({0, -0.5f, 0}, {200, 1, 200});
    for (int i = 0; i < 800; ++i)
        box({randomFloat(-100, 100), 1, randomFloat(-100, 100)},
                i % 2 ? vector3{randomFloat(1, 12), 2, 0.5f} : vector3{0.5f, 2, randomFloat(1, 12)});
    const walkableMesh& mesh = navigationSystem::get().mesh();

    struct way {
        vector3 from, to;
    };

    std::vector<way> ways;
    while (ways.size() < 500) {
        // A start keeps 5 from the edge, but an end may fall outside the yard: with a range of
        // 150, x can reach 95 + 150 = 245, while the ground stops at 100.
        const vector3 from{randomFloat(-95, 95), 0, randomFloat(-95, 95)},
                to = from + vector3{randomFloat(-range, range), 0, randomFloat(-range, range)};
        ways.push_back({from, to});
    }
    navigationPath path;
    std::size_t ours = 0, bare = 0;
    compare(
            state, 1.2,
            [&] {
                for (const way& w : ways) findPath(w.from, w.to, path), ours += path.corners.size();
            },
            [&] {
                // Detour takes half sizes, so the search covers a box of 2 by 4 by 2 around the
                // place. It reads three floats from the address of x, which needs x, y and z to
                // lie side by side.
                const float reach[] = {1, 2, 1};
                dtPolyRef polygons[512];
                float start[3], end[3], corners[512 * 3];
                for (const way& w : ways) {
                    dtPolyRef first = 0, last = 0;
                    int count = 0, found = 0;
                    mesh.query().findNearestPoly(&w.from.x, reach, &mesh.filter(), &first, start);
                    mesh.query().findNearestPoly(&w.to.x, reach, &mesh.filter(), &last, end);
                    // The reference stays 0 where no polygon is near, as for an end far outside
                    // the yard; such a way adds no corners.
                    if (!first || !last) continue;
                    mesh.query().findPath(first, last, start, end, &mesh.filter(), polygons, &count, 512);
                    // When the goal cannot be reached, or 512 polygons are too few, the path stops
                    // at another polygon. The end is then drawn back onto that one, so that the
                    // straight path stays within the polygons found.
                    if (count && polygons[count - 1] != last) mesh.query().closestPointOnPoly(polygons[count - 1], end, end, nullptr);
                    mesh.query().findStraightPath(start, end, polygons, count, corners, nullptr, nullptr, &found, 512);
                    bare += static_cast<std::size_t>(found);
                }
            });
    state.counters["corners"] = static_cast<double>(ours) / static_cast<double>(bare);
    world().clear(true);
}

BENCHMARK_CAPTURE(paths, near, 20.f)->UseManualTime();
BENCHMARK_CAPTURE(paths, far, 150.f)->UseManualTime();
