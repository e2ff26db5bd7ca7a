#include "melee/closecombat/sliceObject.h"
#include "melee/closecombat/sliceSystem.h"
#include "melee/closecombat/surfaceToSlice.h"
#include "melee/grab/grabObjects.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/hurtable.h"
#include "tests/support/testScene.h"

class cutThings : public testScene {
protected:
    /// A level cut that pushes to the right.
    ref<sliceSystem> blade(vector3 place) {
        const auto cut = build(
                R"({ "name": "blade", "sliceSystem": { "cutOverlapBoxSize": [2, 0.1, 2], "activateDamageOnSlice": true, "damageAmountToApplyOnSlice": 5, "applyForcesOnObjectsDetected": true,
            "addForceMultiplier": 3, "forceMode": "impulse", "cutPositionTransform": ".", "cutDirectionTransform": ".", "planeDefiner1": ".", "planeDefiner2": "ahead", "planeDefiner3": "aside" },
            "children": [{ "name": "ahead", "localPosition": [0, 0, 1] }, { "name": "aside", "localPosition": [1, 0, 0] }] })")
                                 ->get<sliceSystem>();
        cut->targetToDamageLayer = layerMask::all;
        cut->object().transform.setPosition(place);
        return cut;
    }

    ref<sceneObject> crate(vector3 place, const std::string& more) {
        const auto thing = build(
                R"({ "name": "crate", "tag": "box", "meshRenderer": { "mesh": "box 0.5 0.5 0.5" }, "boxCollider": { "size": [0.5, 0.5, 0.5] }, )"
                + more + "}");
        thing->transform.setPosition(place);
        return thing;
    }
};

TEST_F(cutThings, whatHasTwoCollidersIsOneThing) {
    const struct {
        const char* surface;
        int hits;
        float speed;
    } cases[] = {{"", 1, 3}, {R"("surfaceToSlice": {}, )", 0, 0}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.surface);
        const auto thing = crate({0, 1, 0}, std::string(c.surface) + R"("rigidBody": { "useGravity": false }, "hurtable": {})");
        thing->add<boxCollider>()->setSize({0.6f, 0.4f, 0.1f});
        seconds(0.4f);
        blade({0, 1, 0})->activateCut();
        frames(2);
        EXPECT_EQ(thing->get<hurtable>()->hits, c.hits);
        if (c.speed > 0) EXPECT_NEAR(thing->get<rigidBody>()->velocity().x, c.speed, 0.1f);
        world().clear(true);
    }
}

TEST_F(cutThings, piecesOfWhatIsHeldCanBeTakenAgain) {
    build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "template": "input/actions" }, { "name": "player", "template": "character" } ])");
    const auto thing = crate({0, 0.3f, 1.5f}, R"("rigidBody": { "mass": 5 }, "surfaceToSlice": {})");
    const int layer = thing->layer();
    seconds(1);
    world().find("player/body")->get<grabObjects>()->grabPhysicalObjectExternally(thing);
    seconds(1);
    EXPECT_NE(thing->layer(), layer);
    blade(thing->transform.position())->activateCut();
    seconds(0.5f);
    const auto pieces = world().all<surfaceToSlice>();
    ASSERT_EQ(pieces.size(), 2u);
    for (const auto& piece : pieces) {
        EXPECT_EQ(piece->object().layer(), layer);
        EXPECT_EQ(piece->object().tag(), "box");
    }
}

TEST_F(cutThings, piecesFallTheWayTheWholeDid) {
    build(R"({ "name": "ceiling", "localPosition": [0, 3, 0], "boxCollider": { "size": [20, 1, 20] } })");

    const struct {
        const char *what, *gravity;
        float height;
    } cases[] = {
            {"nowhere", "", 1.5f},
            {"to the ceiling", R"("artificialObjectGravity": { "normal": [0, 1, 0] }, )", 2.25f},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        crate({0, c.height, 0}, std::string(c.gravity) + R"("rigidBody": { "useGravity": false }, "surfaceToSlice": {})");
        seconds(0.4f);
        blade({0, c.height, 0})->activateCut();
        seconds(1);
        const auto pieces = world().all<surfaceToSlice>();
        EXPECT_EQ(pieces.size(), 2u);
        for (const auto& piece : pieces) {
            EXPECT_NEAR(piece->object().transform.position().y, c.height, 0.3f);
            world().destroyNow(&piece->object());
        }
    }
}

TEST_F(cutThings, aSawCutsAllThatItMeets) {
    for (const bool multiple : {true, false}) {
        SCOPED_TRACE(multiple);
        const auto saw = build(
                R"({ "name": "saw", "localPosition": [0, 1, 0], "rigidBody": { "isKinematic": true }, "boxCollider": { "isTrigger": true, "enabled": false, "size": [0.5, 0.1, 0.5] },
            "sliceObject": { "triggerCollider": ".", "cutDirectionTransform": ".", "targetToDamageLayer": ["Default"] } })")
                                 ->get<sliceObject>();
        saw->cutMultipleTimesActive = multiple;
        for (const float x : {1.f, 2.f}) crate({x, 1, 0}, R"("rigidBody": { "useGravity": false }, "surfaceToSlice": {})");
        seconds(0.4f);
        saw->setSliceActiveState(true);
        for (int i = 0; i < 30; ++i) saw->object().transform.move({0.1f, 0, 0}), frames(1);
        EXPECT_EQ(world().all<surfaceToSlice>().size(), 4u);
        world().clear(true);
    }
}
