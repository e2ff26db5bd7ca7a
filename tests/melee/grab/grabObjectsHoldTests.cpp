#include "ai/support/common/Trigger.h"
#include "camera/playerCamera.h"
#include "character/gravity/artificialObjectGravity.h"
#include "core/behaviours/eventTriggerSystem.h"
#include "inventory/pickups/pickUpObject.h"
#include "melee/grab/grabObjectProperties.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabbedObjectState.h"
#include "platform/input/scriptedInput.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"
#include "tests/character/testCharacter.h"
#include "weapons/manager/playerWeaponsManager.h"

/// Somebody with a will of iron, and a crate three metres before him.
class holdTests : public characterScene {
protected:
    void begin() {
        makeBox({0, -0.5f, 0}, {100, 1, 100});
        character = makeCharacter();
        eye = world().create("eye", &character->object());
        eye->transform.setLocalPosition({0, 1.5f, 0});
        hands = handsOf(character, eye);
        crate = build(
                R"({ "name": "crate", "tag": "box", "localPosition": [0, 0.3, 3], "localScale": [0.6, 0.6, 0.6], "boxCollider": {}, "rigidBody": {} })");
        seconds(0.5f);
    }

    void beginAsPlayer() {
        makeBox({0, -0.5f, 0}, {200, 1, 200});
        build(R"([ { "template": "input/actions" }, { "name": "player", "template": "armedPlayer", "localPosition": [0, 0.05, 0] } ])");
        character = world().find("player/body")->get<playerController>();
        eye = &character->mainCameraTransform->object();
        hands = handsOf(character, eye);
    }

    ref<grabObjects> handsOf(const ref<playerController>& who, const ref<sceneObject>& its) {
        const auto h = who->object().getOrAdd<grabObjects>();
        h->mainCameraTransform = &its->transform;
        h->grabObjectsEnabled = h->aiming = true;
        h->ableToGrabTags = {"box", "held"};
        h->grabbedObjectTag = "held";
        h->grabbedObjectLayer = "Held";
        return h;
    }

    void lookAt(vector3 place) { eye->transform.lookAt(place); }

    void take() {
        lookAt(crate->transform.position());
        seconds(0.1f);
        hands->inputGrabObject();
        ASSERT_EQ(hands->objectHeld, crate);
        lookAt(eye->transform.position() + vector3::forward);
        seconds(1.5f);
    }

    bool isFree() const { return !hands->isGrabbedObject() && !hands->regularObject && !hands->grabbed; }

    ref<sceneObject> eye, crate;
    ref<grabObjects> hands;
};

TEST_F(holdTests, AHeldThingFollowsTheViewSmoothlyAtAnyRate) {
    atAllRates([&] {
        begin();
        take();
        EXPECT_LT(distance(crate->transform.position(), vector3(0, 1.5f, 3.6f)), 0.05f);
        // A steady turn: it swings along as steadily.
        const float time = frameTime();
        vector3 last = crate->transform.position(), lastSpeed;
        float roughest = 0;
        for (float passed = 0; passed < 2; passed += time) {
            eye->transform.turnInWorld({0, 60 * time, 0});
            frames(1);
            const vector3 speed = (crate->transform.position() - last) / time;
            if (passed > 1) roughest = std::max(roughest, length(speed - lastSpeed));
            last = crate->transform.position();
            lastSpeed = speed;
        }
        EXPECT_LT(roughest, 0.3f);                // of 3.8 metres a second
        eye->transform.turnInWorld({0, 180, 0});  // it goes around him, not through
        for (float passed = 0; passed < 1; passed += time) {
            frames(1);
            ASSERT_GT(length(projectOnPlane(crate->transform.position(), vector3::up)), 1);
        }
        EXPECT_LT(distance(crate->transform.position(), eye->transform.position() + eye->transform.forward() * 3.6f), 0.05f);
        EXPECT_EQ(hands->objectHeld, crate);
    });
}

TEST_F(holdTests, AHeldThingFallsWithItsHolder) {
    atAllRates([&] {
        begin();
        take();
        for (sceneObject* o : {&character->object(), crate.get()}) o->transform.move({0, 200, 0});
        seconds(2.8f);
        ASSERT_GT(length(character->mainRigidbody->velocity()), 24);
        EXPECT_EQ(hands->objectHeld, crate);
    });
}

TEST_F(holdTests, APlayerWhoWalksSeesItAtRest) {
    atAllRates([&] {
        beginAsPlayer();
        crate = build(
                R"({ "name": "crate", "tag": "box", "localPosition": [0.5, 0.3, 3], "localScale": [0.6, 0.6, 0.6], "boxCollider": {}, "rigidBody": {} })");
        seconds(0.5f);
        hands->grabCurrenObject(crate);
        ASSERT_EQ(hands->objectHeld, crate);
        scriptedInput hand;
        hand.press(keyCode::W);
        seconds(2);
        const auto seen = [&] { return eye->transform.pointToLocal(crate->transform.position()); };
        const float time = frameTime();
        const vector3 before = seen();
        float farthest = 0;
        for (float passed = 0; passed < 1; passed += time) {
            frames(1);
            farthest = std::max(farthest, distance(before, seen()));
        }
        EXPECT_LT(farthest, 0.005f);
        EXPECT_EQ(hands->objectHeld, crate);
    });
}

TEST_F(holdTests, AHeldThingNeverPassesAWallNorLiftsItsHolder) {
    atAllRates([&] {
        begin();
        take();
        makeBox({0, 2, -1.5f}, {20, 4, 0.1f});
        for (int i = 0; i < 100; ++i) {  // round and round, through the wall, and under his feet
            lookAt(eye->transform.position() + rotation::fromEuler({i % 7 * 14.f, i * 47.f, 0}) * vector3::forward);
            seconds(0.1f);
            ASSERT_GT(crate->transform.position().z, -1.2f);
            ASSERT_GT(crate->transform.position().y, 0.2f);
            ASSERT_LT(std::fabs(position().y), 0.05f);
        }
        EXPECT_EQ(hands->objectHeld, crate);
        hands->dropObject();
        seconds(1);
        EXPECT_LT(length(position()), 0.05f);
        EXPECT_NEAR(crate->transform.position().y, 0.3f, 0.02f);
    });
}

TEST_F(holdTests, WhateverHappensToAHeldThingTheHandsAreFree) {
    const std::pair<const char*, std::function<void()>> ends[] = {
            {"dropped", [&] { hands->dropObject(); }},
            {"asked for", [&] { hands->checkIfDropObject(crate); }},
            {"destroyed", [&] { world().destroyNow(crate); }},
            {"pooled", [&] { crate->setActive(false); }},
            {"its holder sleeps", [&] { character->object().setActive(false); }},
            {"led by the game", [&] { hands->setUsedByAIState(true); }},
            {"behind a wall",
                    [&] {
                        crate->transform.setPosition({0, 0.3f, -30});
                    }},
            {"taken by another",
                    [&] {
                        const auto other = makeCharacter({2, 0, 0});
                        const auto its = handsOf(other, eye);
                        its->grabCurrenObject(crate);
                        EXPECT_EQ(its->objectHeld, crate);
                        EXPECT_EQ(crate->get<grabbedObjectState>()->currentHolder, &other->object());
                        its->dropObject();
                    }},
    };
    for (const auto& [name, end] : ends) {
        SCOPED_TRACE(name);
        begin();
        take();
        EXPECT_EQ(crate->layer(), layerIndexNamed("Held"));
        end();
        frames(2);
        EXPECT_TRUE(isFree());
        if (crate) {
            const auto body = crate->get<rigidBody>();
            EXPECT_TRUE(crate->hasTag("box") && crate->layer() == 0 && body->useGravity && !body->freezeRotation
                    && !crate->get<grabbedObjectState>());
        }
        if (crate && crate->isActive()) {
            character->object().setActive(true);
            hands->setUsedByAIState(false);
            hands->grabCurrenObject(crate);
            EXPECT_EQ(hands->objectHeld, crate);
        }
        world().clear(true);
    }
}

TEST_F(holdTests, ItTurnsWithTheViewAndComesNearerAndBack) {
    for (const bool isFixed : {false, true})
        atAllRates([&] {
            SCOPED_TRACE(isFixed);
            begin();
            hands->grabInFixedPosition = isFixed;
            hands->rotateToCameraInFixedPosition = hands->rotateToCameraInFreePosition = hands->canUseZoomWhileGrabbed = true;
            hands->rotationSpeed = 10;
            hands->zoomSpeed = 10;
            hands->minZoomDistance = 1, hands->maxZoomDistance = 6;
            take();
            const auto away = [&] { return distance(eye->transform.position(), crate->transform.position()); };
            const float usual = away();
            for (int i = 0; i < 5; ++i) hands->inputZoomObject(true);
            eye->transform.turnInWorld({0, 80, 0});
            seconds(1.5f);
            EXPECT_NEAR(away(), usual + 1, 0.05f);
            EXPECT_LT(angleBetween(crate->transform.rotation(), eye->transform.rotation()), 1);
            hands->inputResetFixedGrabedTransformPosition();
            seconds(2);
            EXPECT_NEAR(away(), isFixed ? 3 : usual, 0.05f);
        });
}

TEST_F(holdTests, TheLookSwingsADoorThatIsHeldAsFarAsItGoes) {
    atAllRates([&] {
        beginAsPlayer();
        const auto door = build(
                R"({ "name": "door", "tag": "box", "localPosition": [1, 1.1, 2], "rigidBody": {}, "hingeJoint": {}, "movableDoor": { "rotationSpeed": 10, "limitXAxis": [90, 300] },
            "children": [ { "name": "leaf", "localPosition": [-0.5, 0, 0], "boxCollider": { "size": [1, 2, 0.1] } } ] })");
        seconds(0.5f);
        hands->grabCurrenObject(door);
        ASSERT_TRUE(hands->usingDoor);
        const vector3 view = eye->transform.forward();
        scriptedInput hand;
        const auto swing = [&](float way) {
            for (int i = 0; i < 30; ++i) hand.moveMouse({way, way}), frames(1);
            return door->transform.localEulerAngles().y;
        };
        EXPECT_NEAR(swing(100), 30, 0.1f);
        EXPECT_NEAR(swing(400), 90, 0.1f);
        EXPECT_NEAR(swing(-1000), 300, 0.1f);
        EXPECT_LT(angleBetween(view, eye->transform.forward()), 1);
        hands->dropObject();
        swing(5);
        EXPECT_GT(angleBetween(view, eye->transform.forward()), 10);
    });
}

TEST_F(holdTests, AThingFromAWallFallsTowardThatWallAgain) {
    begin();
    const auto pull = crate->add<artificialObjectGravity>();
    pull->setCurrentGravity(vector3::right);
    makeBox({8, 5, 0}, {1, 10, 20});
    take();
    EXPECT_NEAR(crate->transform.position().x, 0, 0.05f);
    hands->dropObject();
    seconds(3);
    EXPECT_NEAR(crate->transform.position().x, 7.2f, 0.05f);
    EXPECT_GT(crate->transform.position().y, 1.3f);
}

TEST_F(holdTests, WhatCannotComeIsLetGo) {
    begin();
    crate->transform.setPosition({0, 0.3f, 9});
    makeBox({0, 2, 8}, {20, 4, 0.2f});
    hands->grabCurrenObject(crate);
    seconds(1);
    EXPECT_EQ(hands->objectHeld, crate);
    seconds(3);
    EXPECT_TRUE(isFree());
    EXPECT_GT(crate->transform.position().z, 8);
}

TEST_F(holdTests, OnlyWhoIsStrongEnoughTakesIt) {
    begin();
    const auto settings = crate->add<grabObjectProperties>();
    hands->useInfiniteStrength = false;
    hands->strengthAmount = 20;
    settings->objectWeight = 20.5f;
    hands->grabCurrenObject(crate);
    EXPECT_TRUE(isFree());
    settings->objectWeight = 20;
    hands->grabCurrenObject(crate);
    EXPECT_EQ(hands->objectHeld, crate);
}

TEST_F(holdTests, TheViewIsWideAgainWhenTheAimingKeyIsLetGo) {
    for (const bool onFixedView : {false, true}) {
        SCOPED_TRACE(onFixedView);
        beginAsPlayer();
        hands->setAimingState(false);
        crate = build(
                R"({ "name": "crate", "tag": "box", "localPosition": [0, 1, 5], "localScale": [0.6, 0.6, 0.6], "boxCollider": {}, "rigidBody": { "useGravity": false } })");
        scriptedInput hand;
        seconds(0.5f);
        const auto view = hands->playerCameraManager;
        if (onFixedView) {
            const auto corner = std::make_shared<cameraAxis>();
            corner->axis = &build(R"({ "name": "corner", "localPosition": [0, 3, -6], "children": [ { "name": "camera" } ] })")->transform;
            corner->cameraPosition = corner->axis->find("camera");
            corner->canUseZoom = true;
            corner->zoomValue = 30;
            view->setCameraToFreeOrLocked(playerCamera::typeOfCamera::locked, corner);
        }
        const float wide = view->getOriginalCameraFov();
        for (const bool takes : {false, true, true}) {  // the last time it is already there
            SCOPED_TRACE(takes);
            hand.press(keyCode::Mouse1);
            seconds(0.5f);
            EXPECT_LT(view->getMainCameraCurrentFov(), wide);
            if (takes && !hands->isGrabbedObject()) hands->grabCurrenObject(crate);
            hand.release(keyCode::Mouse1);
            seconds(0.5f);
            EXPECT_EQ(view->getMainCameraCurrentFov(), wide);
            EXPECT_FALSE(hands->aiming);
            EXPECT_EQ(hands->isGrabbedObject(), takes);
        }
        world().clear(true);
    }
}

TEST_F(holdTests, HisOwnEyesAimWhateverTheKeyDoesUntilAFirearmIsOut) {
    beginAsPlayer();
    hands->setAimingState(false);
    scriptedInput hand;
    seconds(0.5f);
    hand.tap(keyCode::V);
    seconds(0.5f);
    hand.press(keyCode::Mouse1);
    seconds(0.5f);
    hand.release(keyCode::Mouse1);
    seconds(0.5f);
    EXPECT_TRUE(hands->aiming);
    const vector3 ahead = eye->transform.position() + eye->transform.forward() * 3;
    makeBox(ahead, {0.5f, 0.5f, 0.5f})->setTag("box");
    frames(3);
    EXPECT_TRUE(hands->objectFocus);
    hand.tap(keyCode::G);
    seconds(1.5f);
    EXPECT_TRUE(hands->weaponsManager->isUsingWeapons());
    EXPECT_FALSE(hands->objectFocus);
}

/// Put down in a weightless room it floats, and falls as soon as it is outside.
TEST_F(holdTests, WhatWasPutDownInAWeightlessRoomFallsOutside) {
    for (const bool inHands : {false, true}) {
        SCOPED_TRACE(inHands);
        beginAsPlayer();
        build(R"({ "name": "room", "children": [
            { "name": "corners", "children": [ { "name": "a", "localPosition": [-3, 0, -3] }, { "name": "b", "localPosition": [3, 0, -3] }, { "name": "c", "localPosition": [3, 0, 3] }, { "name": "d", "localPosition": [-3, 0, 3] },
                { "name": "low", "localPosition": [0, -1, 0] }, { "name": "high", "localPosition": [0, 5, 0] } ] },
            { "name": "air", "localPosition": [0, 2.5, 0], "boxCollider": { "size": [6, 5, 6], "isTrigger": true },
              "eventTriggerSystem": { "justCallOnTrigger": true, "callFunctionEveryTimeTriggered": true, "dontUseDelay": true, "triggerEventType": "both",
                "enterEventList": [ { "sendObjectDetected": true, "sendObjectDetectedByEvent": true, "eventToSendObjectDetected": [ { "on": "..", "call": "checkObjectToAdd" } ] } ],
                "exitEventList": [ { "sendObjectDetected": true, "sendObjectDetectedByEvent": true, "eventToSendObjectDetected": [ { "on": "..", "call": "checkObjectToRemove" } ] } ] } } ],
            "zeroGravityRoomSystem": { "roomHasZeroGravity": true, "charactersTagList": ["Player"], "nonAffectedObjectsTagList": ["Player"],
              "roomPointsList": ["corners/a", "corners/b", "corners/c", "corners/d"], "lowestPointPosition": "corners/low", "highestPointPoisition": "corners/high" } })");
        crate = build(R"({ "name": "crate", "template": "playground/carrying/crate", "localPosition": [0, 1, 1.2] })");
        seconds(1);
        hands->grabObjectsPhysicallyEnabled = inHands;
        hands->grabCurrenObject(crate);
        ASSERT_EQ(hands->objectHeld, crate);
        ASSERT_EQ(hands->carryingPhysicalObject, inHands);
        seconds(1);
        hands->dropObject();
        seconds(1);
        const auto body = crate->get<rigidBody>();
        EXPECT_GT(crate->transform.position().y, 0.4f);
        EXPECT_TRUE(!body->useGravity && crate->get<grabbedObjectState>());
        body->setVelocity({0, 0, 6});
        seconds(2);
        EXPECT_TRUE(body->useGravity);
        EXPECT_LT(crate->transform.position().y, 0.4f);
        world().clear(true);
    }
}

/// However the mouse's way falls on frames and physics steps.
TEST_F(holdTests, AKeyLetsTheMouseTurnItInsteadOfTheView) {
    atAllRates([&] {
        beginAsPlayer();
        crate = build(
                R"({ "name": "crate", "tag": "box", "localPosition": [0, 1, 3], "localScale": [0.6, 0.6, 0.6], "boxCollider": {}, "rigidBody": {} })");
        seconds(0.5f);
        hands->grabCurrenObject(crate);
        seconds(1);
        scriptedInput hand;
        hand.press(keyCode::R);
        frames(2);
        const vector3 view = eye->transform.forward();
        const rotation before = crate->transform.rotation();
        for (int i = 0; i < 10; ++i) hand.moveMouse({20, 0}), frames(1), seconds(0.05f);
        seconds(0.1f);
        EXPECT_LT(angleBetween(view, eye->transform.forward()), 0.5f);
        EXPECT_NEAR(angleBetween(before, crate->transform.rotation()), 70, 3);
        hand.release(keyCode::R);
        hand.moveMouse({200, 0});
        seconds(0.3f);
        EXPECT_GT(angleBetween(view, eye->transform.forward()), 10);
    });
}

TEST_F(holdTests, APickupOutlivesTheChestItWasTakenFrom) {
    begin();
    const auto chest = world().create("chest");
    crate->add<pickUpObject>();
    crate->transform.setParent(&chest->transform);
    take();
    world().destroyNow(chest);
    frames(2);
    EXPECT_TRUE(crate && hands->objectHeld == crate);
}

/// A zone that waits for boxes goes by their tag as they come, and in hands they wear another one.
TEST_F(holdTests, WhatIsPutDownInAZoneIsThereUntilItIsTaken) {
    begin();
    take();
    const auto place = build(
            R"({ "localPosition": [0, 1.2, 3.6], "boxCollider": { "size": [2, 3, 2], "isTrigger": true }, "Trigger": { "tags": ["box"] },
        "eventTriggerSystem": { "useTagToTrigger": true, "tagNeededToTrigger": "box", "triggerEventType": "both", "callFunctionEveryTimeTriggered": true } })");
    const auto zone = place->get<eventTriggerSystem>();
    const auto count = place->get<PlixModules::PlixCommonGameLibrary::Gameplay::Trigger>();
    const auto hasHeardOfIt = [&] { return std::exchange(zone->objectDetected, {}) == crate; };
    seconds(0.2f);
    EXPECT_TRUE(!hasHeardOfIt() && count->EntersCount() == 0);
    for (int i = 0; i < 2; ++i) {
        hands->dropObject();
        seconds(1);
        EXPECT_TRUE(hasHeardOfIt() && count->EntersCount() == 1);
        take();
        EXPECT_TRUE(hasHeardOfIt() && count->EntersCount() == 0);
    }
}

/// It wore the tag of what is in hands for good then, and nobody could take it again.
TEST_F(holdTests, WhatATrapMakesHimDropIsWhatItWas) {
    begin();
    build(R"({ "localPosition": [0, 1.2, 3], "boxCollider": { "size": [2, 3, 2], "isTrigger": true }, "eventTriggerSystem": { "useTagToTrigger": true, "tagNeededToTrigger": "box", "triggerEventType": "exit", "dontUseDelay": true,
        "eventList": [ { "useEventFunction": true, "eventFunction": [ { "on": "scene:)"
            + character->object().path() + R"(", "call": "grabObjects.dropObject" } ] } ] } })");
    seconds(0.2f);
    hands->grabPhysicalObjectExternally(crate);
    EXPECT_TRUE(isFree() && crate->tag() == "box");
    take();
}
