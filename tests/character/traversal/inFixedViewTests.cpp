#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/flySystem.h"
#include "tests/support/playerScene.h"

/// A player whom the level shows from the side or from above: his own rig goes on unseen, and nothing may go by where that looks.
class inFixedView : public playerScene {
protected:
    void begin(std::string_view its, std::string_view more) {
        world().clear(true);
        makePlayer("character",
                R"({ "name": "view", "lockedCameraSystem": { "lockedCameraList": [ { "cameraTransformList": [ {
            "lockedCameraPivot": "pivot", "axis": "pivot/axis", "cameraPosition": "pivot/axis/camera", "startGameWithThisView": true, )"
                        + std::string(its) + R"( } ] } ] }, "children": [
            { "name": "pivot", "children": [ { "name": "axis", "localPosition": [0, 2, -8], "children": [ { "name": "camera" } ] }, { "name": "look", "children": [ { "name": "point" } ] } ] } ] }, )"
                        + std::string(more));
        seconds(0.5f);
        his = body->get<playerController>();
        part<playerCamera>()->object().transform.turn({0, 130, 0});
    }

    vector3 at() const { return body->transform.position(); }

    ref<playerController> his;
    const char* fromTheSide =
            R"("use2_5dView": true, "moveInXAxisOn2_5d": true, "pivot2_5d": "pivot/look", "lookDirection2_5d": "pivot/look/point")";
    const char* fromAbove = R"("useTopDownView": true, "topDownPivot": "pivot/look", "topDownLookDirection": "pivot/look/point")";
};

TEST_F(inFixedView, oneSwimsAndFliesToWhereTheKeysPoint) {
    for (const bool swims : {true, false}) {
        SCOPED_TRACE(swims ? "swims" : "flies");
        begin(fromTheSide,
                swims ? R"({ "template": "pool", "localPosition": [0, 4, 0], "children": [ { "name": "volume", "boxCollider": { "center": [0, -2.4, 0], "size": [30, 3.2, 8] } } ] })"
                      : R"({ "name": "sky" })");
        if (!swims) part<flySystem>()->enableOrDisableFlyingMode(true), hold({keyCode::Space}, 0.5f);
        seconds(1.5f);
        EXPECT_TRUE(swims ? his->swimModeActive : his->flyModeActive);
        const float from = at().x;
        hold({keyCode::D}, 2);
        EXPECT_GT(at().x - from, 1.5f);
        EXPECT_GT(body->transform.forward().x, 0.9f);
        if (swims) hold({keyCode::C}, 0.5f);  // to the bottom
        for (const bool up : {true, false}) {
            const float before = at().y;
            hold({up ? keyCode::W : keyCode::S}, 0.8f);
            EXPECT_GT((at().y - before) * (up ? 1.f : -1.f), 0.3f);
            seconds(0.5f);
        }
    }
}

TEST_F(inFixedView, oneFloatsToWhereTheKeysPoint) {
    for (const char* view : {fromTheSide, fromAbove}) {
        SCOPED_TRACE(view);
        begin(view, R"({ "name": "sky" })");
        his->setZeroGravityModeOnState(true);
        hold({keyCode::Space}, 0.3f);
        for (const bool rises : {false, true}) {
            const vector3 from = at();
            rises ? hold({keyCode::D, keyCode::W}, 1) : hold({keyCode::D}, 1);
            EXPECT_GT(at().x - from.x, 0.5f);
            EXPECT_GT(body->transform.forward().x, 0.7f);
        }
    }
}

TEST_F(inFixedView, whoFliesFacesWhereHeGoesAndIsAsFastAsInAFreeView) {
    begin(fromAbove, R"({ "name": "sky" })");
    part<flySystem>()->enableOrDisableFlyingMode(true);
    hold({keyCode::Space}, 0.5f);
    hold({keyCode::D}, 1.5f);
    EXPECT_GT(at().x, 9);
    EXPECT_GT(body->transform.forward().x, 0.9f);
}

/// He went in a bow.
TEST_F(inFixedView, likeATankOneTurnsOnTheSpotInWaterAndAirToo) {
    for (const bool swims : {true, false}) {
        SCOPED_TRACE(swims ? "swims" : "flies");
        begin(R"("useTankControls": true)",
                swims ? R"({ "template": "pool", "localPosition": [0, 4, 0], "children": [ { "name": "volume", "boxCollider": { "center": [0, -2.4, 0], "size": [30, 3.2, 8] } } ] })"
                      : R"({ "name": "sky" })");
        if (!swims) part<flySystem>()->enableOrDisableFlyingMode(true), hold({keyCode::Space}, 0.5f);
        seconds(1.5f);
        EXPECT_TRUE(swims ? his->swimModeActive : his->flyModeActive);
        const vector3 from = at(), ahead = body->transform.forward();
        hold({keyCode::D}, 1);
        EXPECT_LT(distance(at(), from), 0.3f);
        EXPECT_GT(angleBetween(body->transform.forward(), ahead), 25);
    }
}

TEST_F(inFixedView, upLeadsUpALadderOnTheWallBehind) {
    begin(fromTheSide,
            R"({ "name": "wall", "localPosition": [0, 2, 1.9], "boxCollider": { "size": [8, 4, 2.3] } }, { "template": "ladder", "localPosition": [0, 0, 0.75] })");
    hold({keyCode::W}, 2);
    EXPECT_GT(at().y, 2);
}

TEST_F(inFixedView, theWayToALadderLeadsUpItAndTheWayBackDown) {
    const struct {
        const char* view;
        keyCode there, back;
        vector3 block;
        float turned;
    } cases[] = {{fromTheSide, keyCode::D, keyCode::A, {4, 2, 0}, 90}, {"\"canUseZoom\": false", keyCode::D, keyCode::A, {4, 2, 0}, 90},
            {"\"canUseZoom\": false", keyCode::S, keyCode::W, {0, 2, -4}, 180}};

    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.view) + " " + toText(c.turned));
        const vector3 ladder = c.block / 2;
        begin(c.view,
                R"({ "name": "block", "localPosition": [)" + toText(c.block.x) + ", 2, " + toText(c.block.z)
                        + R"(], "boxCollider": { "size": [4, 4, 4] } },
            { "template": "ladder", "localPosition": [)"
                        + toText(ladder.x) + ", 0, " + toText(ladder.z) + R"(], "localRotation": [0, )" + toText(c.turned) + R"(, 0] })");
        hold({c.there}, 3.2f);
        EXPECT_NEAR(at().y, 4, 0.05f);
        hold({c.back}, 4);
        EXPECT_LT(at().y, 1);
    }
}

TEST_F(inFixedView, oneRunsAlongWallsInAnyDirection) {
    begin(fromAbove, R"({ "name": "wall", "localPosition": [8, 3, 0.8], "boxCollider": { "size": [30, 6, 0.4] } })");
    hold({keyCode::D, keyCode::LeftShift}, 0.6f);
    hold({keyCode::D, keyCode::LeftShift, keyCode::Space}, 0.3f);
    hold({keyCode::D, keyCode::LeftShift}, 0.5f);
    EXPECT_TRUE(his->wallRunningActive);
}

TEST_F(inFixedView, whoBarelyReachesALadderHoldsItToTheTop) {
    for (int i = 0; i < 9; ++i) {  // he is taken at the end of one of his steps, of 9 cm
        SCOPED_TRACE(i);
        begin(fromTheSide,
                R"({ "name": "block", "localPosition": [4, 2, 0], "boxCollider": { "size": [4, 4, 4] } }, { "template": "ladder", "localPosition": [2, 0, 0], "localRotation": [0, 90, 0] })");
        body->transform.move({0.01f * static_cast<float>(i), 0, 0});
        hold({keyCode::D}, 0.8f);
        hold({keyCode::W}, 2.6f);
        EXPECT_GT(at().x, 2);
    }
}
