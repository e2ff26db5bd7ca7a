#include "core/BezierSpline.h"
#include "core/MVX_Triangulator_Utils.h"
#include "tests/support/testScene.h"

TEST(polygons, areCoveredByTrianglesWhicheverWayTheyRun) {
    const std::vector<vector2> square{{0, 0}, {1, 0}, {1, 1}, {0, 1}}, arrow{{0, 0}, {2, 1}, {0, 2}, {1, 1}};
    const std::pair<std::vector<vector2>, std::size_t> cases[] = {{square, 2}, {{square.rbegin(), square.rend()}, 2}, {arrow, 2},
            {{arrow.rbegin(), arrow.rend()}, 2}, {{{0, 0}, {1, 1}, {2, 2}}, 0}, {{{0, 0}, {1, 0}}, 0}, {{}, 0}};
    for (const auto& [points, count] : cases) {
        const MVX_Triangulator_Utils polygon(points);
        const auto corners = polygon.Triangulate();
        ASSERT_EQ(corners.size(), count * 3) << points.size();
        float covered = 0;  // without gaps and overlaps
        for (std::size_t i = 0; i < corners.size(); i += 3)
            covered += std::fabs(MVX_Triangulator_Utils({points[corners[i]], points[corners[i + 1]], points[corners[i + 2]]}).Area());
        EXPECT_FLOAT_EQ(covered, count ? std::fabs(polygon.Area()) : 0);
    }
}

class splines : public testScene {
protected:
    ref<BezierSpline> path = build(
            R"({ "name": "path", "position": [10, 0, 0], "children": [ { "name": "a", "localRotation": [0, 90, 0] } ], "BezierSpline": {
        "points": [ [0, 0, 0], [0, 0, 1], [0, 0, 2], [0, 0, 3], [1, 0, 3], [2, 0, 3], [3, 0, 3] ], "modes": [ "Aligned", "Aligned", "Aligned" ],
        "lookDirectionList": [ "a" ] } })")
                                     ->get<BezierSpline>();
};

TEST_F(splines, areSampledFromEndToEnd) {
    const std::pair<float, vector3> cases[] = {
            {-1.f, {10, 0, 0}}, {0.25f, {10, 0, 1.5f}}, {0.5f, {10, 0, 3}}, {0.75f, {11.5f, 0, 3}}, {1.f, {13, 0, 3}}, {2.f, {13, 0, 3}}};
    for (const auto& [t, place] : cases) EXPECT_EQ(path->GetPoint(t), place) << t;
    EXPECT_EQ(path->GetDirection(0.1f), vector3::forward);
    EXPECT_EQ(path->GetDirection(0.9f), vector3::right);
    EXPECT_EQ(path->GetLookDirection(1), (vector3{0, 90, 0}));  // fewer looks than curves: the last one
    path->setInitialSplinePoint({10, 5, 0});
    EXPECT_EQ(path->GetPoint(0), (vector3{10, 5, 0}));

    const auto empty = world().create("empty")->add<BezierSpline>();
    EXPECT_TRUE(empty->GetPoint(0.5f) == vector3::zero && !empty->GetLookTransform(1) && empty->GetLookDirection(0) == vector3::zero);
}

TEST_F(splines, keepTheirHandlesInLine) {
    path->SetControlPoint(2, {1, 0, 3});  // the handle before the middle end; the one after it keeps its length
    EXPECT_EQ(path->points[4], (vector3{-1, 0, 3}));
    path->SetControlPointMode(4, BezierSpline::BezierControlPointMode::Mirrored);
    path->SetControlPoint(4, {0, 0, 5});
    EXPECT_EQ(path->points[2], (vector3{0, 0, 1}));
    path->SetControlPoint(3, {0, 1, 3});  // an end takes both along
    EXPECT_TRUE(path->points[2] == (vector3{0, 1, 1}) && path->points[4] == (vector3{0, 1, 5}));
    path->setLoop(true);
    EXPECT_EQ(path->points.back(), path->points.front());

    path->AddCurve(7, true);
    EXPECT_TRUE(path->CurveCount() == 3 && path->modes.size() == 4 && path->points.back() == path->points.front());
    path->removeCurve(9);
    path->removeCurve(3);
    EXPECT_TRUE(path->ControlPointCount() == 4 && path->modes.size() == 2 && !path->loop);
    path->removeCurve(3);
    EXPECT_EQ(path->ControlPointCount(), 4);
}
