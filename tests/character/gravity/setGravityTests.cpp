#include "tests/support/testScene.h"
#include "character/gravity/artificialObjectGravity.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/objectToUseArtificialGravitySystem.h"
#include "character/gravity/setGravity.h"
#include "character/gravity/zeroGravityRoomSystem.h"
#include "character/locomotion/playerController.h"
#include "melee/grab/grabbedObjectState.h"
#include "npc/movement/AINavMeshMoveInfo.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"

/// Crates, balls and a friend without a camera, on a wide floor.
class gravityZones : public testScene {
protected:
    void SetUp() override { build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "localScale": [60, 1, 60], "boxCollider": {} })"); }

    ref<gravitySystem> makeFriend(vector3 place) {
        const auto o = build(R"({ "template": "characterBody", "tag": "friend", "playerController": { "usedByAI": true } })");
        o->transform.setPosition(place);
        seconds(0.5f);
        return o->get<gravitySystem>();
    }

    static void go(gravitySystem& who, vector3 way) {
        const auto info = std::make_shared<AINavMeshMoveInfo>();
        info->moveInput = way;
        who.playerControllerManager->Move(info);
    }

    ref<sceneObject> crate(vector3 place) {
        const auto o = build(R"({ "name": "crate", "boxCollider": {}, "rigidBody": {} })");
        o->transform.setPosition(place);
        return o;
    }

    static vector3 placeOf(const component& c) { return c.object().transform.position(); }

    static float leanFrom(vector3 up, const component& c) { return angleBetween(c.object().transform.up(), up); }

    // it begins at z = 8
    void wallAhead() { build(R"({ "name": "wall", "localPosition": [0, 10, 8.5], "localScale": [60, 40, 1], "boxCollider": {} })"); }

    /// Pulls whatever it is told to toward that wall.
    ref<setGravity> pull(const std::string& more = "") {
        return build(
                R"({ "setGravity": { "useWithNPC": true, "useWithAnyRigidbody": true, "useCustomGravityDirection": true, "customGravityDirection": [0, 0, 1])"
                + more + " } }")
                ->get<setGravity>();
    }

    /// The same for friends and crates in a box, as long as they are in there.
    void pullFrom(vector3 middle, vector3 size) {
        const auto o = build(R"({ "boxCollider": { "isTrigger": true },
            "setGravity": { "useWithNPC": true, "useWithAnyRigidbody": true, "typeOfTrigger": "exit", "setRegularGravity": true },
            "setGravity#2": { "useWithNPC": true, "useWithAnyRigidbody": true, "changeGravityDirectionActive": true, "preservePlayerVelocity": false, "useCustomGravityDirection": true, "customGravityDirection": [0, 0, 1] } })");
        o->transform.setPosition(middle);
        o->transform.setLocalScale(size);
    }
};

TEST_F(gravityZones, turnWhoComesInAndWhoGoesOut) {
    const auto friendly = makeFriend({0, 0, -4});
    build(R"({ "name": "wall", "localPosition": [0, 5, 5.5], "localScale": [20, 10, 1], "boxCollider": {} })");
    build(R"([{ "localPosition": [0, 5, 2], "boxCollider": { "size": [20, 10, 6], "isTrigger": true },
        "setGravity": { "useWithNPC": true, "changeGravityDirectionActive": true, "useCustomGravityDirection": true, "customGravityDirection": [0, 0, 1], "preservePlayerVelocity": false },
        "setGravity#2": { "useWithNPC": true, "typeOfTrigger": "exit", "setRegularGravity": true } }])");
    go(*friendly, {0, 0, 1});
    seconds(1.5f);
    EXPECT_LT(angleBetween(friendly->object().transform.up(), vector3::back), 1);
    go(*friendly, {0, 1, 0});  // up the wall, which is its floor
    seconds(1);
    EXPECT_TRUE(friendly->onGround);
    EXPECT_NEAR(placeOf(*friendly).z, 5, 0.1f);
    const float high = placeOf(*friendly).y;
    EXPECT_GT(high, 2);
    go(*friendly, {1, 0, 0});  // out at the side
    seconds(4);
    go(*friendly, {});
    seconds(1);
    EXPECT_LT(angleBetween(friendly->object().transform.up(), vector3::up), 1);
    EXPECT_NEAR(placeOf(*friendly).y, 0, 0.05f);
}

TEST_F(gravityZones, leadToAWallInManyWays) {
    atAllRates([&] {
        for (const char* way : {"", R"(, "changeGravityDirectionActive": true)", R"(, "rotateToSurfaceSmoothly": false)",
                     R"(, "movePlayerToGravityPosition": true)"}) {
            SCOPED_TRACE(way);
            SetUp();
            wallAhead();
            const auto friendly = makeFriend({0, 0, 0});
            const auto zone = pull(way);
            zone->raycastPositionToGetGravityPosition = &build(R"({ "localPosition": [0, 3, 0] })")->transform;
            build(R"({ "localPosition": [0, 3, 4], "boxCollider": { "isTrigger": true } })");  // not in the way
            zone->checkObjectGravityOnEnter(&friendly->object());
            seconds(4);
            EXPECT_LT(leanFrom(vector3::back, *friendly), 1);
            EXPECT_NEAR(placeOf(*friendly).z, 8, 0.05f);
            EXPECT_TRUE(friendly->onGround);
            world().clear(true);
        }
    });
}

TEST_F(gravityZones, leaveAloneWhoOnlyTouchesThem) {
    atAllRates([&] {
        SetUp();
        wallAhead();
        pullFrom({0, 6.7f, 4}, {20, 8, 8});  // it begins above the head
        const auto friendly = makeFriend({0, 0, 0});
        friendly->playerControllerManager->activateJump();
        float highest = 0;
        for (int i = 0; i < 20; ++i) seconds(0.1f), highest = std::max(highest, placeOf(*friendly).y);
        EXPECT_GT(highest, 1);
        EXPECT_LT(leanFrom(vector3::up, *friendly), 1);
        EXPECT_NEAR(placeOf(*friendly).y, 0, 0.05f);
    });
}

TEST_F(gravityZones, letGoOfWhomTheyHoldWhenTheyAreSwitchedOff) {
    wallAhead();
    pullFrom({0, 5, 5}, {20, 10, 6});
    const auto who = makeFriend({0, 5, 5});
    seconds(1.5f);
    ASSERT_NEAR(leanFrom(-vector3::forward, *who), 0, 5) << "he stands on the wall";
    world().first<setGravity>()->object().setActive(false);
    seconds(2);
    EXPECT_NEAR(leanFrom(vector3::up, *who), 0, 5);
    EXPECT_LT(placeOf(*who).y, 0.5f);
}

/// Two lie over each other, as those of a corridor do where it bends.
TEST_F(gravityZones, leaveToTheNextWhoIsInBothWhenOneIsSwitchedOff) {
    for (const int off : {0, 1}) {
        SetUp();
        wallAhead();
        pullFrom({0, 5, 5}, {20, 10, 6});
        pullFrom({4, 5, 5}, {20, 10, 6});
        const auto who = makeFriend({2, 5, 5});
        const auto box = crate({1, 5, 6});
        seconds(1.5f);
        ASSERT_NEAR(leanFrom(-vector3::forward, *who), 0, 5);
        const auto zones = world().all<setGravity>();
        zones[off ? zones.size() - 1 : 0]->object().setActive(false);
        seconds(2);
        EXPECT_NEAR(leanFrom(-vector3::forward, *who), 0, 5) << off;
        EXPECT_GT(placeOf(*who).y, 2) << off;
        EXPECT_GT(box->transform.position().y, 2) << off;
        world().clear(true);
    }
}

TEST_F(gravityZones, holdOnToWhateverFallsBack) {
    atAllRates([&] {
        SetUp();
        build(R"({ "tag": "sphere", "localPosition": [0, 20, 0], "sphereCollider": { "radius": 3 }, "children": [ { "name": "pull", "sphereCollider": { "radius": 4.6, "isTrigger": true },
            "setGravity": { "useWithNPC": true, "useWithAnyRigidbody": true, "useCenterPoint": true, "useCenterPointForRigidbodies": true, "changeGravityDirectionActive": true, "setCircumnavigateSurfaceState": true, "circumnavigateSurfaceState": true },
            "setGravity#2": { "useWithNPC": true, "useWithAnyRigidbody": true, "typeOfTrigger": "exit", "setRegularGravity": true, "setCircumnavigateSurfaceState": true } } ] })");
        const auto friendly = makeFriend({0, 15, 0});  // beneath it, so falling off is falling down
        const auto leapt = crate({4.5f, 20, 0}), thrown = crate({-4.5f, 20, 0});
        frames(2);
        leapt->get<rigidBody>()->setVelocity({8, 0, 0});
        thrown->get<rigidBody>()->setVelocity({-20, 0, 0});
        seconds(2);
        ASSERT_LT(leanFrom(vector3::down, *friendly), 5);
        friendly->playerControllerManager->useJumpPlatform({2, -8, 0}, forceMode::velocityChange);
        seconds(5);
        EXPECT_NEAR(distance(placeOf(*friendly), {0, 20, 0}), 3, 0.1f);
        EXPECT_LT(distance(leapt->transform.position(), {0, 20, 0}), 4);
        EXPECT_LT(thrown->transform.position().y, 1);
    });
}

TEST_F(gravityZones, sideBySideHoldLikeOne) {
    atAllRates([&] {
        SetUp();
        wallAhead();
        pullFrom({-5, 6, 5}, {10.5f, 12, 6});
        pullFrom({5, 6, 5}, {10.5f, 12, 6});
        const auto friendly = makeFriend({-3, 0, 5});
        seconds(1);
        const auto walk = [&](vector3 way, float time) {
            go(*friendly, way);
            seconds(time);
            go(*friendly, {});
            EXPECT_LT(leanFrom(vector3::back, *friendly), 1);
        };
        walk({0, 1, 0}, 0.5f);
        walk({1, 0, 0}, (-placeOf(*friendly).x) / 4);  // into both …
        walk({-1, 0, 0}, 0.6f);                        // … and back
        walk({1, 0, 0}, 1.5f);
        EXPECT_GT(placeOf(*friendly).x, 1);
        const auto thing = crate({-2, 6, 4});
        frames(2);
        thing->get<rigidBody>()->setVelocity({6, 0, 0});  // on the way from one into the other
        seconds(2);
        EXPECT_GT(thing->transform.position().x, 1);
        EXPECT_NEAR(thing->transform.position().z, 7.5f, 0.05f);
        EXPECT_GT(thing->transform.position().y, 5);
    });
}

/// He floated on in the next one, and wherever he went from there.
TEST_F(gravityZones, endTheFloatingThatAnotherGave) {
    atAllRates([&] {
        SetUp();
        wallAhead();
        build(R"({ "localPosition": [-5, 6, 5], "boxCollider": { "size": [10.5, 12, 6], "isTrigger": true }, "setGravity": { "useWithNPC": true, "setZeroGravity": true },
            "setGravity#2": { "useWithNPC": true, "typeOfTrigger": "exit", "setRegularGravity": true } })");
        pullFrom({5, 6, 5}, {10.5f, 12, 6});
        const auto friendly = makeFriend({-2, 3, 5});
        ASSERT_TRUE(friendly->zeroGravityModeOn);
        friendly->playerControllerManager->useJumpPlatform({5, 0, 0}, forceMode::velocityChange);
        seconds(4);
        EXPECT_FALSE(friendly->zeroGravityModeOn);
        EXPECT_LT(leanFrom(vector3::back, *friendly), 1);
        EXPECT_TRUE(friendly->onGround);
    });
}

TEST_F(gravityZones, takeEachOtherTheirCharactersInTheMiddleOfATurn) {
    atAllRates([&] {
        SetUp();
        const auto friendly = makeFriend({0, 0, 0});
        for (const vector3 way : {vector3::forward, vector3::right}) {
            const auto zone = pull(R"(, "changeGravityDirectionActive": true)");
            zone->customGravityDirection = way;
            zone->checkObjectGravityOnEnter(&friendly->object());
            seconds(0.2f);
        }
        seconds(1);
        EXPECT_LT(leanFrom(vector3::left, *friendly), 1);
    });
}

TEST_F(gravityZones, whoHasNoCameraFliesAndFloatsToo) {
    build(R"({ "name": "wall", "localPosition": [0, 5, 12.5], "localScale": [20, 20, 1], "boxCollider": {} })");
    const auto friendly = makeFriend({0, 0, 0});
    const transform& body = friendly->object().transform;
    friendly->activateGravityPower();
    seconds(1.5f);
    EXPECT_TRUE(friendly->hovering);
    EXPECT_GT(body.position().y, 1);
    friendly->activateGravityPower();
    seconds(3);
    EXPECT_LT(angleBetween(body.up(), vector3::back), 1);
    EXPECT_NEAR(body.position().z, 12, 0.05f);
    EXPECT_TRUE(friendly->onGround);

    friendly->setZeroGravityModeOnStateWithOutRotation(true);
    friendly->teleportPlayer({0, 0.6f, 0}, 10, vector3::up, 2);
    seconds(2);
    EXPECT_LT(distance(body.position(), {0, 0, 0}), 0.7f);
    EXPECT_LT(angleBetween(body.up(), vector3::up), 2);
    friendly->setZeroGravityModeOnState(false);
    friendly->checkRotateToSurfaceWithoutParent(vector3::left, 3);
    seconds(1);
    EXPECT_LT(angleBetween(body.up(), vector3::left), 1);
}

TEST_F(gravityZones, pullTowardTheNearestOfSeveralPoints) {
    const auto zone = build(R"({ "children": [ { "name": "a", "localPosition": [10, 0, 0] }, { "name": "b", "localPosition": [0, 0, 10] } ],
        "setGravity": { "useCenterPoint": true, "useCenterPointList": true, "centerPointList": ["a", "b"], "useCenterIfPointListTooClose": false } })")
                              ->get<setGravity>();
    frames(1);
    EXPECT_LT(distance(zone->getGravityDirection({8, 0, 0}), vector3::right), 0.001f);
    EXPECT_LT(distance(zone->getGravityDirection({0, 0, 13}), vector3::back), 0.001f);
    zone->useCenterIfPointListTooClose = true;  // nearer than the zone's own middle: that one then
    EXPECT_LT(distance(zone->getGravityDirection({8, 0, 0}), vector3::left), 0.001f);
    zone->useCenterPointList = false;
    EXPECT_LT(distance(zone->getGravityDirection({0, 5, 0}), vector3::down), 0.001f);
    zone->useCenterPoint = false;
    EXPECT_EQ(zone->getGravityDirection({0, 5, 0}), vector3::up);
}

TEST_F(gravityZones, looseThingsFallTheirOwnWay) {
    build(R"({ "name": "wall", "localPosition": [8, 5, 0], "localScale": [1, 10, 20], "boxCollider": {} })");
    const auto sideways = build(
            R"({ "localPosition": [0, 3, 0], "setGravity": { "useWithAnyRigidbody": true, "useCustomGravityDirection": true, "customGravityDirection": [1, 0, 0] } })")
                                  ->get<setGravity>();
    const auto regular = build(R"({ "setGravity": { "useWithAnyRigidbody": true, "setRegularGravity": true } })")->get<setGravity>();
    const auto thing = crate({0, 4, 0});
    sideways->checkObjectGravityOnEnter(thing);
    seconds(3);
    EXPECT_NEAR(thing->transform.position().x, 7, 0.02f);
    EXPECT_NEAR(thing->transform.position().y, 4, 0.1f);
    EXPECT_TRUE(thing->get<artificialObjectGravity>()->onGround);
    EXPECT_EQ(sideways->artificialObjectGravityList.size(), 1u);
    regular->checkObjectGravityOnEnter(thing);
    seconds(2);
    EXPECT_FALSE(thing->get<artificialObjectGravity>());
    EXPECT_NEAR(thing->transform.position().y, 0.5f, 0.02f);
}

/// It was thrown so that it lands where one looks: off a planet it fell beside that.
TEST_F(gravityZones, leaveAloneWhatIsOnItsWayToATarget) {
    const auto shot = build(R"({ "rigidBody": {}, "sphereCollider": { "radius": 0.1 }, "projectileSystem": {} })");
    pull()->checkObjectGravityOnEnter(shot);
    EXPECT_FALSE(shot->get<artificialObjectGravity>());
    shot->add<objectToUseArtificialGravitySystem>();
    pull()->checkObjectGravityOnEnter(shot);
    EXPECT_TRUE(shot->get<artificialObjectGravity>()) << "unless it is marked";
}

TEST_F(gravityZones, leaveAloneWhatSomebodySteersUnlessTheyAreForVehicles) {
    const auto planet = pull();
    for (const std::string kind : {"vehicles/car", "vehicles/flyer", "vehicles/plane", "steered/sphere"}) {
        SCOPED_TRACE(kind);
        const auto steered = build(R"({ "template": ")" + kind + R"(", "localPosition": [0, 0.8, 0] })");
        const auto body = steered->getBelow<rigidBody>();
        seconds(1);
        const vector3 place = placeOf(*body);
        const auto parent = body->object().transform.parent();
        planet->checkObjectGravityOnEnter(&body->object());
        seconds(1);
        EXPECT_LT(distance(placeOf(*body), place), 0.1f);
        EXPECT_EQ(body->object().transform.parent(), parent);
        steered->setActive(false);
    }
}

TEST_F(gravityZones, theLastOneCountsForCrates) {
    wallAhead();
    const auto planet = build(
            R"({ "localPosition": [0, 20, 0], "setGravity": { "useWithAnyRigidbody": true, "useCenterPoint": true, "useCenterPointForRigidbodies": true } })")
                                ->get<setGravity>();
    const auto regular = build(R"({ "setGravity": { "useWithAnyRigidbody": true, "setRegularGravity": true } })")->get<setGravity>();
    const auto wall = pull();
    for (const bool between : {false, true}) {  // out of one and into the next in the same step
        const auto thing = crate({0, 4, 0});
        frames(1);
        planet->checkObjectGravityOnEnter(thing);
        seconds(0.1f);
        if (between) regular->checkObjectGravityOnEnter(thing);
        wall->checkObjectGravityOnEnter(thing);
        seconds(2);
        EXPECT_NEAR(thing->transform.position().z, 7.5f, 0.05f) << between;
        thing->setActive(false);
    }
}

TEST_F(gravityZones, thrownThingsStickToWhatTheyHit) {
    build(R"({ "name": "wall", "localPosition": [4, 5, 0], "localScale": [1, 10, 20], "boxCollider": {} })");
    const auto thing = crate({0, 5, 0}), turret = crate({0, 5, 3}), forgotten = crate({-4, 2, 0});
    turret->setTag("turret");
    for (const auto& o : {thing, turret}) {
        o->add<artificialObjectGravity>()->enableGravity(layerMask::all, {}, vector3::forward);
        o->get<rigidBody>()->setVelocity({12, 0, 0});
    }
    forgotten->add<artificialObjectGravity>();  // nobody told it anything
    seconds(2);
    EXPECT_NEAR(thing->transform.position().x, 3, 0.05f);
    EXPECT_GT(thing->transform.position().y, 3);
    EXPECT_LT(angleBetween(turret->transform.up(), vector3::left), 1);
    EXPECT_NEAR(turret->transform.position().x, 3, 0.05f);
    EXPECT_TRUE(turret->get<rigidBody>()->isKinematic);
    EXPECT_FALSE(forgotten->get<artificialObjectGravity>());
    EXPECT_NEAR(forgotten->transform.position().y, 0.5f, 0.02f);
}

TEST_F(gravityZones, letNothingHangInTheAir) {
    build(R"({ "localPosition": [0, 20, 0], "sphereCollider": { "radius": 5 }, "children": [ { "sphereCollider": { "radius": 9, "isTrigger": true },
        "setGravity": { "useWithAnyRigidbody": true, "useCenterPoint": true, "useCenterPointForRigidbodies": true } } ] })");

    struct {
        const char *what, *parts;
        float lean, middle;
    } cases[] = {{"a crate on the slope", R"("boxCollider": {})", 45, 0.5f},
            {"a ball on the slope", R"("sphereCollider": { "radius": 0.3 })", 45, 0.3f},
            {"a box whose collider hangs below it", R"("children": [ { "boxCollider": { "size": [0.2, 0.2, 0.2] } } ])", 0, 0.1f},
            {"a jar that is placed by its foot", R"("boxCollider": { "center": [0, 0.5, 0] })", 0, 0}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const rotation turn = rotation::fromEuler(0, 0, c.lean);
        const auto thing = build(std::string(R"({ "rigidBody": {}, )") + c.parts + " }");
        thing->transform.setPose(vector3{0, 20, 0} + turn * vector3{0, 5 + c.middle, 0}, turn);
        seconds(1);
        thing->get<rigidBody>()->setVelocity(turn * vector3{0, 2, 0});
        seconds(3);
        EXPECT_NEAR(distance(thing->transform.position(), {0, 20, 0}), 5 + c.middle, 0.05f);
        thing->setActive(false);
    }
}

TEST_F(gravityZones, takeNoForceAlongFromTheZoneBefore) {
    for (const char* zone : {R"("localPosition": [-5, 15, 0], "setGravity": { "setCustomGravityForce": true, "customGravityForce": 1, )",
                 R"("localPosition": [5, 15, 0], "setGravity": { )"})
        build(std::string("{ ") + zone
                + R"("useWithAnyRigidbody": true, "useCustomGravityDirection": true, "customGravityDirection": [0, -1, 0] }, "boxCollider": { "size": [10, 30, 20], "isTrigger": true },
            "setGravity#2": { "useWithAnyRigidbody": true, "typeOfTrigger": "exit", "setRegularGravity": true } })");
    const auto thing = crate({-2, 25, 0});
    frames(2);
    thing->get<rigidBody>()->setVelocity({8, 0, 0});
    seconds(0.6f);
    thing->get<rigidBody>()->setVelocity({});
    const float high = thing->transform.position().y;
    seconds(1);
    EXPECT_NEAR(high - thing->transform.position().y, 4.9f, 0.3f);
}

TEST_F(gravityZones, aThingMayHaveItsGravityFromData) {
    const auto thing = build(
            R"({ "localPosition": [0, 10, 0], "boxCollider": {}, "rigidBody": {}, "artificialObjectGravity": { "normal": [1, 0, 0], "gravityForce": 2 } })");
    seconds(1);
    EXPECT_LT(distance(thing->transform.position(), {1, 10, 0}), 0.1f);
}

class gravityRooms : public gravityZones {
protected:
    void SetUp() override {
        gravityZones::SetUp();
        room = build(R"({ "name": "room", "children": [
              { "name": "a", "localPosition": [-5, 0, -5] }, { "name": "b", "localPosition": [5, 0, -5] }, { "name": "c", "localPosition": [5, 0, 5] }, { "name": "d", "localPosition": [0, 0, 0] },
              { "name": "e", "localPosition": [-5, 0, 5] }, { "name": "low", "localPosition": [0, -1, 0] }, { "name": "high", "localPosition": [0, 8, 0] }, { "name": "sideways", "localRotation": [0, 0, 270] } ],
            "zeroGravityRoomSystem": { "roomHasRegularGravity": true, "charactersTagList": ["friend"], "nonAffectedObjectsTagList": ["friend"], "roomPointsList": ["a", "b", "c", "d", "e"],
              "lowestPointPosition": "low", "highestPointPoisition": "high", "gravityDirectionTransform": "sideways" } })")
                       ->get<zeroGravityRoomSystem>();
        frames(1);
    }

    ref<zeroGravityRoomSystem> room;
};

TEST_F(gravityRooms, haveAFloorOfAnyShape) {
    EXPECT_TRUE(room->ContainsPoint({0, -2}));
    EXPECT_TRUE(room->ContainsPoint({3, 1}));
    EXPECT_FALSE(room->ContainsPoint({0, 2}));  // between the two arms
    EXPECT_FALSE(room->ContainsPoint({6, 0}));
    EXPECT_TRUE(room->checkInsideFarthestPosition({0, 7, 0}));
    EXPECT_FALSE(room->checkInsideFarthestPosition({0, 9, 0}));
}

TEST_F(gravityRooms, changeTheGravityOfAllInThem) {
    const auto friendly = makeFriend({0, 0, -3});
    const auto thing = crate({3, 0.5f, -1});
    build(R"({ "name": "wall", "localPosition": [8, 5, 0], "localScale": [1, 30, 20], "boxCollider": {} })");
    for (const auto& o : {ref<sceneObject>(&friendly->object()), thing}) room->addObjectToRoom(o);
    room->addForceToObjectsOnZeroGravityState = true;
    room->forceDirectionToObjectsOnZeroGravity = &room->object().transform;
    room->forceModeToObjectsOnZeroGravity = forceMode::velocityChange;
    room->setZeroGravityStateOnRoom();
    seconds(2);
    EXPECT_TRUE(friendly->zeroGravityModeOn);
    EXPECT_GT(thing->transform.position().y, 2);

    room->setCustomGravityStateOnRoom();  // to the right, as the room's arrow points
    seconds(1.5f);
    EXPECT_FALSE(friendly->zeroGravityModeOn);
    EXPECT_LT(angleBetween(friendly->object().transform.up(), vector3::left), 1);
    EXPECT_NEAR(thing->transform.position().x, 7, 0.02f);

    room->setRegularGravityStateOnRoom();
    seconds(3);
    EXPECT_LT(angleBetween(friendly->object().transform.up(), vector3::up), 1);
    EXPECT_NEAR(placeOf(*friendly).y, 0, 0.05f);
    EXPECT_NEAR(thing->transform.position().y, 0.5f, 0.02f);
}

TEST_F(gravityRooms, giveBackWhatIsOutside) {
    const auto friendly = makeFriend({0, 0, -3});
    friendly->playerControllerManager->fallDamageEnabled = false;  // it falls far
    const ref<sceneObject> who = &friendly->object();
    const auto thing = crate({3, 2, -3});
    room->setCustomGravityStateOnRoom();
    for (const auto& o : {who, thing}) room->checkObjectToAdd(o);
    frames(5);
    EXPECT_TRUE(friendly->isCharacterRotatingToSurface());
    room->checkObjectToRemove(who);  // still in it
    EXPECT_TRUE(friendly->currentZeroGravityRoom);
    who->transform.setPosition({20, 1, 0});  // carried out while it turns
    thing->transform.setPosition({20, 3, 3});
    for (const auto& o : {who, thing}) room->checkObjectToRemove(o);
    seconds(3);
    EXPECT_FALSE(friendly->currentZeroGravityRoom);
    EXPECT_TRUE(room->charactersInsideList.empty());
    EXPECT_LT(angleBetween(who->transform.up(), vector3::up), 1);
    EXPECT_NEAR(placeOf(*friendly).y, 0, 0.05f);
    EXPECT_FALSE(thing->get<artificialObjectGravity>());
    EXPECT_FALSE(thing->get<grabbedObjectState>()->insideZeroGravityRoom);
    EXPECT_NEAR(thing->transform.position().y, 0.5f, 0.02f);

    room->useNewGravityOutside = room->outsideHasZeroGravity = true;
    room->checkObjectToAdd(who);
    seconds(1);
    room->checkObjectToRemove(who);
    seconds(1);
    EXPECT_TRUE(friendly->zeroGravityModeOn);
}

TEST_F(gravityRooms, takeWhoTurnsAsHeComesAndPassHimOn) {
    const auto friendly = makeFriend({0, 0, -3});
    const ref<sceneObject> who = &friendly->object();
    room->setZeroGravityStateOnRoom();
    friendly->changeGravityDirectionDirectly(vector3::left, false);
    seconds(0.1f);
    room->checkObjectToAdd(who);
    seconds(2);
    EXPECT_TRUE(friendly->zeroGravityModeOn);

    const auto next = build(
            R"({ "zeroGravityRoomSystem": { "roomHasRegularGravity": true, "charactersTagList": ["friend"], "nonAffectedObjectsTagList": ["friend"] } })")
                              ->get<zeroGravityRoomSystem>();
    next->checkObjectToAdd(who);  // the doorway belongs to both
    seconds(1);
    EXPECT_FALSE(friendly->zeroGravityModeOn);
    next->checkObjectToRemove(who);
    seconds(1);
    EXPECT_TRUE(friendly->zeroGravityModeOn);
}

TEST_F(gravityRooms, anyForceHoldsThingsAndPeopleDown) {
    room->gravityDirectionTransform->setEulerAngles({180, 0, 0});
    room->changeGravityForceForObjects = room->changeGravityForceForCharacters = true;
    room->newGravityForceForObjects = room->newGravityForceForCharacters = 3;
    room->setOriginalGravityDirectionStateOnRoom();
    const auto friendly = makeFriend({0, 0, -3});
    const auto thing = crate({3, 2, -3});
    for (const auto& o : {ref<sceneObject>(&friendly->object()), thing}) room->checkObjectToAdd(o);
    seconds(0.5f);
    friendly->playerControllerManager->activateJump();
    seconds(4);
    EXPECT_NEAR(placeOf(*friendly).y, 0, 0.05f);
    EXPECT_NEAR(thing->transform.position().y, 0.5f, 0.05f);
}

TEST_F(gravityRooms, whoWasInThemJumpsAsHighAsEver) {
    room->nonAffectedObjectsTagList.clear();  // one list of characters is enough
    const auto friendly = makeFriend({0, 0, -3});
    const auto jump = [&] {
        float highest = 0;
        friendly->playerControllerManager->activateJump();
        for (int i = 0; i < 75; ++i) frames(1), highest = std::max(highest, placeOf(*friendly).y);
        return highest;
    };
    const float before = jump();
    room->checkObjectToAdd(&friendly->object());
    seconds(0.5f);
    EXPECT_NEAR(jump(), before, 0.05f);
}

TEST_F(gravityZones, leaveWhatAMachineMovesOnIt) {
    pullFrom({0, 5, 0}, {20, 20, 20});
    const auto arm = build(
            R"({ "name": "arm", "localPosition": [0, 3, 0], "children": [ { "name": "gun", "localPosition": [3, 0, 0], "boxCollider": {}, "rigidBody": { "isKinematic": true } } ] })");
    const auto gun = arm->transform.find("gun");
    seconds(0.5f);
    arm->transform.setPosition({0, 5, 0});
    EXPECT_EQ(gun->position(), (vector3{3, 5, 0}));
}

TEST_F(gravityRooms, standInTheMiddleOfAZone) {
    wallAhead();
    pullFrom({0, 10, 0}, {30, 22, 16});
    room->setZeroGravityStateOnRoom();
    const auto friendly = makeFriend({-2, 0, -3});
    const auto thing = crate({3, 0.5f, -3});
    const auto both = {ref<sceneObject>(&friendly->object()), thing};
    for (const auto& o : both) room->checkObjectToAdd(o);
    seconds(1);
    ASSERT_TRUE(friendly->zeroGravityModeOn);
    for (const auto& o : both) o->transform.setPosition({o->transform.position().x, 3, 6}), room->checkObjectToRemove(o);
    seconds(2);
    EXPECT_GT(placeOf(*friendly).z, 7.5f) << "he falls to the wall that pulls around the room";
    EXPECT_GT(thing->transform.position().z, 7);
}
