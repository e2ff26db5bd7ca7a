#include "platform/graphics/mesh.h"
#include "tests/support/testScene.h"

class meshTests : public testScene {};

/// All faces look outward exactly when the volume under them is right; stairs and ramps included.
TEST_F(meshTests, solidsAreClosedAndAsLargeAsTheirNamesSay) {
    const struct { const char* name; float volume; vector3 size; } cases[] = {
        {"box", 1, {1, 1, 1}}, {"box 2 1 4", 8, {2, 1, 4}}, {"ramp 2 1 4", 4, {2, 1, 4}}, {"stairs 2 1 4", 4.8f, {2, 1, 4}},
        {"sphere 0.5", 0.51f, {1, 1, 1}}, {"capsule 0.4 1.8", 0.76f, {0.8f, 1.8f, 0.8f}}, {"cylinder 0.5 2", 1.55f, {1, 2, 1}}, {"cone 0.5 3", 0.77f, {1, 3, 1}},
    };
    for (const auto& c : cases) {
        const auto m = assetNamed<mesh>(c.name);
        const meshShape& s = m->shape();
        float volume = 0;
        for (std::size_t i = 0; i < s.triangles[0].size(); i += 3) {
            const vector3 a = s.positions[s.triangles[0][i]], b = s.positions[s.triangles[0][i + 1]], d = s.positions[s.triangles[0][i + 2]], n = cross(b - a, d - a);
            volume += dot(a, cross(b, d)) / 6;
            EXPECT_GT(dot(n, s.normals[s.triangles[0][i]]), 0) << c.name;
        }
        EXPECT_NEAR(volume, c.volume, c.volume * 0.03f) << c.name;
        EXPECT_LT(distance(m->box().halfSize * 2, c.size), 0.01f) << c.name;
    }
}
