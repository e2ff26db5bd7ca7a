#include "platform/animation/animationClip.h"
#include "platform/graphics/mesh.h"
#include "tests/support/testScene.h"

class meshTests : public testScene {};

/// All faces look outward exactly when the volume under them is right; stairs and ramps included.
TEST_F(meshTests, solidsAreClosedAndAsLargeAsTheirNamesSay) {
    const struct {
        const char* name;
        float volume;
        vector3 size;
    } cases[] = {
            {"box", 1, {1, 1, 1}},
            {"box 2 1 4", 8, {2, 1, 4}},
            {"ramp 2 1 4", 4, {2, 1, 4}},
            {"stairs 2 1 4", 4.8f, {2, 1, 4}},
            {"sphere 0.5", 0.51f, {1, 1, 1}},
            {"capsule 0.4 1.8", 0.76f, {0.8f, 1.8f, 0.8f}},
            {"cylinder 0.5 2", 1.55f, {1, 2, 1}},
            {"cone 0.5 3", 0.77f, {1, 3, 1}},
            {"models/scenery.glb#battlement", 1.73f, {14, 0.6f, 0.4f}},
    };

    for (const auto& c : cases) {
        const auto m = assetNamed<mesh>(c.name);
        const meshShape& s = m->shape();
        float volume = 0;
        for (std::size_t i = 0; i < s.submeshIndices[0].size(); i += 3) {
            const vector3 a = s.positions[s.submeshIndices[0][i]], b = s.positions[s.submeshIndices[0][i + 1]],
                          d = s.positions[s.submeshIndices[0][i + 2]], n = cross(b - a, d - a);
            volume += dot(a, cross(b, d)) / 6;
            EXPECT_GT(dot(n, s.normals[s.submeshIndices[0][i]]), 0) << c.name;
        }
        EXPECT_NEAR(volume, c.volume, c.volume * 0.03f) << c.name;
        EXPECT_LT(distance(m->box().halfSize * 2, c.size), 0.01f) << c.name;
    }
}

/// Artists' files are right-handed; here x points the other way, and what was seen from the front still is.
TEST_F(meshTests, aModelIsMirroredWithItsMovements) {
    const auto whole = assetNamed<mesh>("../tests/data/gate.gltf"), leaf = assetNamed<mesh>("../tests/data/gate.gltf#leaf");
    const meshShape& s = whole->shape();
    ASSERT_EQ(s.submeshIndices.size(), 1u);
    EXPECT_LT(distance(whole->box().low(), {-3, 0, 3}), 1e-4f) << "together the parts lie as in the file";
    EXPECT_LT(distance(leaf->box().low(), {-1, 0, 0}), 1e-4f) << "one alone lies in its own frame";
    EXPECT_GT(s.normals[s.submeshIndices[0][0]].z, 0.9f);
    const auto look = whole->materials().at(0);
    EXPECT_EQ(look->mainColor(), color::red);

    const auto open = assetNamed<animationClip>("../tests/data/gate.gltf#open");
    ASSERT_EQ(open->parts.size(), 1u);
    const auto& part = open->parts[0];
    EXPECT_EQ(part.path, "gate/leaf");
    EXPECT_FLOAT_EQ(open->length, 2);
    ASSERT_EQ(part.keys.size(), 3u);
    EXPECT_LT(distance(part.keys[1].position, {-1, 0, -3}), 1e-4f);
    EXPECT_LT(distance(part.keys[1].turn, {0, -90, 0}), 0.01f);
}

TEST_F(meshTests, aMaterialFileFillsTheShadersProperties) {
    expectLog("did you mean _Color?");
    expectLog("texture nowhere.png is missing");
    const auto m = assetNamed<material>("../tests/data/odd.json");
    EXPECT_EQ(m->mainColor(), color::white);
    EXPECT_EQ(m->color("_OutlineColor"), color::green);
    EXPECT_FLOAT_EQ(m->number("_Outline"), 0.5f);
    EXPECT_EQ(m->textureScale(), (vector2{2, 3}));
    m->setShader(shaderNamed("standard"));
    EXPECT_FALSE(m->has("_Outline"));
    m->setShader(shaderNamed("outline"));
    EXPECT_FLOAT_EQ(m->number("_Outline"), 0.5f) << "another shader keeps the properties";
}
