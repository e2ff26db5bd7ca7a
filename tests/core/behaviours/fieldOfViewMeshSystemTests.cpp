#include "core/behaviours/fieldOfViewMeshSystem.h"
#include "tests/support/testScene.h"

/// A fan of 90 degrees and 4 metres, a ray every 5 degrees.
class viewFan : public testScene {
protected:
    ref<fieldOfViewMeshSystem> fan(std::string_view more = "") {
        return build(
                R"({ "name": "eyes", "localPosition": [0, 1, 0], "meshRenderer": {}, "fieldOfViewMeshSystem": { "fieldOfViewActive": true, "viewRadius": 4, "viewAngle": 90,
            "meshResolution": 0.2, "edgeResolveIterations": 8, "edgeDstThreshold": 0.5, "obstacleMask": ["Default"], "useObstacleRaycast": true)"
                + std::string(more) + "} }")
                ->get<fieldOfViewMeshSystem>();
    }

    /// Headings in degrees and distances of the outline, seen from its object.
    static std::vector<vector2> outline(fieldOfViewMeshSystem& f) {
        std::vector<vector2> seen;
        for (const vector3 p : f.viewPoints) {
            const vector3 l = f.object().transform.pointToLocal(p);
            EXPECT_NEAR(l.y, 0, 1e-4f);
            seen.push_back({std::atan2(l.x, l.z) * radiansToDegrees, length(l)});
        }
        return seen;
    }
};

TEST_F(viewFan, isRoundWhereNothingHides) {
    const auto f = fan();
    frames(1);
    const auto seen = outline(*f);
    ASSERT_EQ(seen.size(), 19u);
    for (std::size_t i = 0; i < seen.size(); ++i) {
        EXPECT_NEAR(seen[i].x, -45 + 5 * static_cast<float>(i), 0.01f);
        EXPECT_NEAR(seen[i].y, 4, 1e-3f);
    }
    const meshShape& shape = f->mainMeshRenderer->mesh()->shape();
    EXPECT_EQ(shape.positions.size(), 20u);
    EXPECT_EQ(shape.submeshIndices[0].size(), 54u);
    EXPECT_GT(shape.normals[0].y, 0.99f);
    EXPECT_NEAR(length(shape.positions[10]), 4.1f, 1e-3f);
}

TEST_F(viewFan, endsAtObstaclesAndFindsTheirEdges) {
    for (const vector3 turned : {vector3{}, vector3{0, 0, 90}, vector3{180, 0, 0}}) {  // on the floor, a wall and the ceiling
        const auto f = fan();
        const rotation turn = rotation::fromEuler(turned);
        f->object().transform.setRotation(turn);
        const auto wall = build(R"({ "boxCollider": { "size": [2, 2, 0.2] } })");  // hides what is to the right
        wall->transform.setPose(f->object().transform.position() + turn * vector3{1.07f, 0, 2.1f}, turn);
        frames(2);
        const auto seen = outline(*f);
        bool found = false;
        for (std::size_t i = 1; i < seen.size(); ++i) {
            if (seen[i - 1].y < 3.9f || seen[i].y > 3) continue;
            found = true;
            EXPECT_NEAR(seen[i].x, std::atan2(0.07f, 2.2f) * radiansToDegrees, 0.1f);
            EXPECT_LT(seen[i].x - seen[i - 1].x, 0.1f);
        }
        EXPECT_TRUE(found) << toText(turned.x) << " " << toText(turned.z);
        f->useObstacleRaycast = false;
        frames(1);
        EXPECT_EQ(f->viewPoints.size(), 19u);
        f->object().setActive(false);
        wall->setActive(false);
    }
}

TEST_F(viewFan, isShownAndColouredOnDemand) {
    const auto f = fan(R"(, "originalColor": "#00ff00")");
    frames(1);
    const auto shown = [&] { return f->mainMeshRenderer->useOwnMaterial()->mainColor(); };
    EXPECT_EQ(shown(), color::green);
    f->setAlertColor();
    EXPECT_EQ(shown(), color::red);
    const auto alarmed = fan();
    alarmed->setAlertColor();  // before its first frame
    frames(1);
    EXPECT_EQ(alarmed->mainMeshRenderer->useOwnMaterial()->mainColor(), color::red);
    f->setActiveState(false);
    EXPECT_FALSE(f->object().isActive());
    f->setActiveState(true);
    EXPECT_TRUE(f->object().isActive());
    const auto blind = build(R"({ "meshRenderer": {}, "fieldOfViewMeshSystem": {} })");
    frames(1);
    EXPECT_FALSE(blind->isActive());
    blind->get<fieldOfViewMeshSystem>()->setActiveState(true);
    EXPECT_FALSE(blind->isActive());
}
