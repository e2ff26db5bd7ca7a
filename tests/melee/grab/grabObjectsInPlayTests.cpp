#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/behaviours/outlineObjectSystem.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/usingDevicesSystem.h"
#include "melee/grab/attrackObjectsSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabObjectsPowerSystem.h"
#include "melee/grab/gravityGun.h"
#include "platform/input/scriptedInput.h"
#include "platform/physics/rigidBody.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiText.h"
#include "tests/weapons/armed.h"

/// A player of the game with a loose thing three metres before him, or a crate for the hands at his feet.
class whatOneCarries : public armedTests {
protected:
    void begin(bool firstPerson = false) {
        world().clear(true);
        makePlayer();
        hands = body->get<grabObjects>();
        eye = hands->mainCameraTransform;
        if (firstPerson) hands->playerCameraManager->changeCameraToThirdOrFirstView(true), seconds(1);
    }

    ref<sceneObject> loose(const std::string& more = R"("name": "thing")") {
        const auto thing = build(
                R"({ "tag": "box", "localPosition": [0, 0.25, 3], "boxCollider": { "size": [0.5, 0.5, 0.5] }, "rigidBody": { "mass": 8 }, )"
                + more + "}");
        seconds(0.2f);
        return thing;
    }

    /// It stays where it was put.
    ref<sceneObject> fixed(vector3 place, const std::string& more = R"("name": "thing")") {
        const auto thing = loose(more);
        thing->get<rigidBody>()->setKinematic(true);
        thing->transform.setPosition(place);
        return thing;
    }

    ref<sceneObject> crate(const std::string& more = R"("name": "crate")") {
        const auto thing = build(R"({ "template": "playground/carrying/crate", "localPosition": [0, 0.3, 1], )" + more + "}");
        seconds(0.3f);
        return thing;
    }

    void take(const ref<sceneObject>& thing) {
        hands->grabPhysicalObjectExternally(thing);
        ASSERT_EQ(hands->objectHeld, thing);
        seconds(1);
    }

    void drawTool(const char* name) {
        arms->enableWeaponByName(name);
        arms->changeCurrentWeaponByName(name);
        seconds(1);
        arms->drawOrKeepWeapon(true);
        seconds(2);
        ASSERT_TRUE(arms->isUsingWeapons());
    }

    void sleep(float time) { body->setActive(false), seconds(time), body->setActive(true); }

    ref<grabObjects> hands;
    ref<transform> eye;
    scriptedInput keys;
};

TEST_F(whatOneCarries, whatStandsForItselfIsFoundAgain) {
    begin();
    const auto vase = loose(R"("name": "vase", "grabObjectParent": {})");
    take(vase);
    hands->dropObject();
    EXPECT_EQ(vase->layer(), 0);
}

TEST_F(whatOneCarries, whoIsRevivedInSomebodysPowerStandsOnHisFeet) {
    for (const bool inHands : {true, false}) {
        SCOPED_TRACE(inHands);
        begin();
        const auto mate = build(
                R"({ "name": "friend", "template": "characterBody", "localPosition": [0, 0.05, 4], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
        const auto limbs = mate->get<ragdollActivator>();
        const ref<sceneObject> hips = &limbs->getRootMotion()->object();
        mate->get<health>()->killByButton();
        seconds(1);
        hands->grabObjectsPhysicallyEnabled = inHands;
        take(hips);
        mate->get<health>()->resurrect();
        seconds(8);
        EXPECT_FALSE(hands->isGrabbedObject());
        EXPECT_TRUE(limbs->canMove);
        EXPECT_NEAR(hips->transform.position().y - mate->transform.position().y, 0.95f, 0.1f);
    }
}

TEST_F(whatOneCarries, whatComesNearerStaysBeforeTheView) {
    begin();
    hands->grabInFixedPosition = hands->canUseZoomWhileGrabbed = true;
    hands->closestHoldDistanceInFixedPosition = 1;
    const auto thing = loose();
    thing->transform.setPosition({0, 0.3f, 8});
    take(thing);
    for (const bool wasReset : {false, true}) {
        SCOPED_TRACE(wasReset);
        if (wasReset) hands->inputResetFixedGrabedTransformPosition(), seconds(2);
        for (int notch = 0; notch < 100; ++notch) hands->inputZoomObject(false), frames(1);
        seconds(1);
        EXPECT_GT(eye->pointToLocal(thing->transform.position()).z, 0.5f);
    }
}

TEST_F(whatOneCarries, whatTheGameHasSomebodyTakeDoesNotHangInTheAir) {
    begin();
    const auto mate = build(
            R"({ "name": "friend", "template": "characterBody", "localPosition": [3, 0.05, 0], "playerController": { "usedByAI": true } })");
    const auto thing = loose();
    thing->transform.setPosition({3, 1.5f, 2});
    mate->get<grabObjects>()->grabCurrenObject(thing);
    seconds(1);
    mate->transform.setPosition({20, 0.05f, 0});
    seconds(1);
    EXPECT_TRUE(thing->transform.position().y < 0.4f || distance(thing->transform.position(), mate->transform.position()) < 5);
}

TEST_F(whatOneCarries, whatHasItsPlaceStaysThere) {
    begin(true);
    for (const std::string kind :
            {R"("name": "cart", "railMechanism": {})", R"("name": "wheel", "rotatoryGear": { "rotationEnabled": true })"}) {
        SCOPED_TRACE(kind);
        const auto thing = fixed({0, 1.5f, 3}, kind);
        take(thing);
        hands->dropObject();
        seconds(1);
        EXPECT_NEAR(thing->transform.position().y, 1.5f, 0.01f);
        world().destroyNow(thing);
    }
}

TEST_F(whatOneCarries, aLookAtTheCartStopsItThroughAZone) {
    begin(true);
    build(R"({ "name": "zone", "localPosition": [0, 1.5, 2], "boxCollider": { "size": [8, 4, 1], "isTrigger": true } })");
    const auto cart = fixed({0, 1.5f, 4}, R"("localRotation": [0, 90, 0], "railMechanism": {})");
    take(cart);
    keys.moveMouse({150, 0});
    seconds(2);
    const auto lookAtIt = [&] {
        const vector3 seen = eye->pointToLocal(cart->transform.position());
        keys.moveMouse({clamp(seen.x / seen.z * 100, -30, 30), clamp(seen.y / seen.z * 100, -30, 30)});
        frames(1);
    };
    for (int i = 0; i < 50; ++i) lookAtIt();
    const vector3 place = cart->transform.position();
    for (int i = 0; i < 50; ++i) lookAtIt();
    EXPECT_LT(distance(place, cart->transform.position()), 0.05f);
}

TEST_F(whatOneCarries, whatIsTakenAgainAtOnceStillPassesItsHolder) {
    begin();
    const auto power = body->get<grabObjectsPowerSystem>();
    for (const bool wasCarried : {false, true})
        for (const bool byPower : {true, false}) {
            SCOPED_TRACE(std::string(wasCarried ? "put down before, " : "") + (byPower ? "lifted" : "floats"));
            const auto box = crate();
            hands->grabObjectsPhysicallyEnabled = true;
            if (wasCarried) take(box), hands->dropObject(), seconds(0.1f);
            hands->grabObjectsPhysicallyEnabled = false;
            byPower ? power->grabCloseObjects() : hands->grabCurrenObject(box);
            seconds(1);
            const vector3 stood = body->transform.position();
            box->transform.setPosition(stood + vector3{0, 0.8f, 0.2f});
            seconds(0.06f);
            EXPECT_LT(distance(stood, body->transform.position()), 0.01f);
            world().destroyNow(box);
            seconds(0.3f);
        }
}

TEST_F(whatOneCarries, aCrateWeighsOnItsBearerUntilItIsPutDown) {
    begin();
    take(crate());
    playerController& walker = *hands->playerControllerManager;
    ASSERT_NEAR(walker.walkSpeed, 0.6f, 0.01f);
    walker.increaseWalkSpeedEnabled = true;
    for (const bool isDown : {true, false}) walker.inputSetIncreaseMovementSpeedState(isDown), frames(2);
    EXPECT_NEAR(walker.walkSpeed, 0.6f, 0.01f);
    walker.setWalkSpeedValue(0.8f);  // a zone in which one walks slowly
    hands->dropObject();
    EXPECT_EQ(walker.walkSpeed, 0.8f);
}

/// Who has no place for it on his back laid it down, and took nothing.
TEST_F(whatOneCarries, aCrateTakesThePlaceOfABlade) {
    begin();
    const auto sword = build(R"({ "template": "blades/sword", "localPosition": [0.5, 0.5, 0] })"), box = crate();
    take(sword);
    keys.tap(keyCode::E), seconds(1);
    EXPECT_EQ(hands->objectHeld, box);
    EXPECT_TRUE(sword->isActiveInScene());
}

/// It and his limbs pushed each other through the sky.
TEST_F(whatOneCarries, aCrateIsNotGivenToWhoLies) {
    begin();
    const auto box = crate();
    body->get<ragdollActivator>()->pushCharacterWithoutForceXAmountOfTime(1), seconds(0.1f);
    hands->grabPhysicalObjectExternally(box), seconds(3);
    EXPECT_FALSE(hands->isGrabbedObject());
    EXPECT_LT(length(body->transform.position()), 3);
}

/// His limbs flew apart with it in their way.
TEST_F(whatOneCarries, whoIsLedByTheGameLetsGoOfItAsHeFalls) {
    begin();
    build(R"({ "name": "porter", "template": "npc/friend", "localPosition": [5, 0, 0] })");
    const auto porter = world().find("porter/body");
    hands = porter->get<grabObjects>();
    const auto box = crate();
    take(box);
    porter->get<ragdollActivator>()->pushCharacterWithoutForce(), seconds(1);
    EXPECT_FALSE(hands->isGrabbedObject());
    EXPECT_LT(distance(porter->transform.position(), {5, 0, 0}), 3);
}

/// From afar, as a power takes it.
TEST_F(whatOneCarries, aVehicleFallsWhenItIsLetGo) {
    begin(true);
    build(R"({ "name": "bike", "template": "vehicles/bike", "localPosition": [0, 0.7, 4] })"), seconds(1);
    const auto bike = world().find("bike/body");
    const float height = bike->transform.position().y;
    tap(keyCode::E), seconds(1);
    ASSERT_EQ(hands->getGrabbedObject(), bike);
    EXPECT_GT(bike->transform.position().y, height + 0.3f);
    hands->dropObject(), seconds(2);
    EXPECT_NEAR(bike->transform.position().y, height, 0.1f);
}

/// What one hand holds stays in it as he climbs, and the box that bumps for it threw him over the houses.
TEST_F(whatOneCarries, aLampComesAlongIntoACar) {
    begin();
    build(R"({ "name": "car", "template": "vehicles/car", "localPosition": [-5, 0.7, 3] })");
    const auto lamp = build(
            R"({ "template": "playground/carrying/ball", "localPosition": [0, 0.3, 1], "grabPhysicalObjectSystem": { "IKSystemEnabled": false, "colliderScale": [0.1, 0.1, 0.1] } })");
    seconds(0.5f);
    take(lamp);
    body->get<usingDevicesSystem>()->useCurrentDevice(world().find("car/body")), seconds(2.5f);
    EXPECT_TRUE(body->get<playerController>()->isPlayerDriving());
    EXPECT_LT(body->transform.position().y, 2);
}

TEST_F(whatOneCarries, aCrateThatIsToldToDropFallsAndFreesTheHands) {
    begin();
    const auto box = crate();
    take(box);
    box->get<grabPhysicalObjectSystem>()->dropObject();
    seconds(1);
    EXPECT_FALSE(hands->isGrabbedObject() || hands->carryingPhysicalObject);
    EXPECT_LT(box->transform.position().y, 0.4f);
}

TEST_F(whatOneCarries, oneThingIsTakenAtATime) {
    begin();
    crate(R"("name": "next")");
    const auto first = loose(
            R"("name": "first", "grabObjectProperties": { "useEventsOnDropObject": true, "eventOnDropObject": [ { "on": "../player/body", "call": "grabObjects.grabPhysicalObjectExternally", "with": "../next" } ] })");
    take(first);
    hands->grabCurrenObject(loose());
    seconds(1);
    EXPECT_EQ(bool(hands->getCurrentPhysicalObjectGrabbed()), hands->carryingPhysicalObject);
}

TEST_F(whatOneCarries, aCrateCarriedOutOfTheBodyIsNoPartOfIt) {
    begin();
    const auto box = crate(R"("grabPhysicalObjectSystem": { "carryObjectOutOfPlayerBody": true })");
    take(box);
    EXPECT_FALSE(box->transform.isSameOrBelow(&body->transform));
    const vector3 inHands = body->transform.pointToLocal(box->transform.position());
    body->transform.setPosition({5, 0.05f, 0});
    frames(2);
    EXPECT_LT(distance(body->transform.pointToLocal(box->transform.position()), inHands), 0.1f);

    body->setActive(false);
    EXPECT_FALSE(box->isActiveInScene());
    body->setActive(true);
    frames(2);
    EXPECT_TRUE(hands->isGrabbedObject() && !box->transform.isSameOrBelow(&body->transform));
    hands->dropObject();
    frames(1);
    EXPECT_FALSE(world().find("Carried"));
}

TEST_F(whatOneCarries, eachToolIsAskedToLetGo) {
    begin();
    const auto magnet = body->add<attrackObjectsSystem>();  // beside the power that lifts things
    magnet->attractionPosition = eye;
    magnet->tagToLocate = {"box"};
    const auto thing = loose();
    magnet->grabCloseObjects();
    ASSERT_TRUE(magnet->carryingObjects);
    MVX_Utils::checkDropObject(thing);
    EXPECT_TRUE(thing->hasTag("box"));
}

// Asleep, or led by the game

TEST_F(whatOneCarries, whoSleepsLeavesNothingOfAHoldToBeSeen) {
    begin();
    take(loose());
    ASSERT_TRUE(hands->grabbedObjectCursor->isActiveInScene());
    body->setActive(false);
    seconds(0.1f);
    EXPECT_FALSE(hands->grabbedObjectCursor->isActiveInScene());

    begin(true);
    const auto box = crate();
    take(box);
    body->setActive(false);
    seconds(0.1f);
    EXPECT_FALSE(box->isActiveInScene());
}

TEST_F(whatOneCarries, whoWakesHasHisFirearm) {
    begin();
    draw();
    take(crate());
    hands->dropObject();
    seconds(0.2f);
    sleep(0.3f);
    seconds(2);
    EXPECT_TRUE(arms->isUsingWeapons());
}

TEST_F(whatOneCarries, theGravityGunWakesWithItsBearer) {
    begin();
    drawTool("Gravity Gun");
    sleep(0.3f);
    seconds(1);
    EXPECT_EQ(arms->isUsingWeapons(), arms->currentWeaponSystem->object().get<gravityGun>()->weaponActive);
}

TEST_F(whatOneCarries, whoIsLedByTheGameLetsGoOfWhatHisToolHolds) {
    for (const char* name : {"Gravity Gun", "Magnet"}) {
        SCOPED_TRACE(name);
        begin();
        drawTool(name);
        const auto thing = loose();
        thing->transform.setPosition({0, 1, 2});
        const sceneObject& tool = arms->currentWeaponSystem->object();
        if (const auto gun = tool.get<gravityGun>()) gun->grabCurrenObject(thing);
        else tool.get<attrackObjectsSystem>()->inputGrabObjects();
        seconds(1);
        ASSERT_FALSE(thing->get<rigidBody>()->useGravity);
        world().find("player")->broadcast("setUsedByAIState", true);
        seconds(1);
        EXPECT_TRUE(thing->get<rigidBody>()->useGravity);
        world().find("player")->broadcast("setUsedByAIState", false);
        if (const auto gun = tool.get<gravityGun>()) EXPECT_TRUE(gun->aiming);
    }
}

TEST_F(whatOneCarries, nothingIsOfferedToWhoCannotTakeIt) {
    begin();
    const auto box = crate();
    ASSERT_TRUE(hands->objectNameText->object().isActive() && box->getBelow<outlineObjectSystem>()->outlineActive);
    EXPECT_THAT(hands->objectNameText->text(), testing::StartsWith("Crate")) << "he knows what he takes";
    hands->setUsedByAIState(true);
    seconds(0.1f);
    EXPECT_FALSE(hands->objectNameText->object().isActive() || box->getBelow<outlineObjectSystem>()->outlineActive);

    begin(true);
    fixed(eye->position() + eye->forward() * 3);
    hands->setAimingState(true);
    seconds(0.1f);
    ASSERT_TRUE(hands->foundObjectToGrabCursor->isActive());
    hands->setGrabObjectsEnabledState(false);
    seconds(0.1f);
    EXPECT_FALSE(hands->foundObjectToGrabCursor->isActive());
}

TEST_F(whatOneCarries, theCursorOfAFixedViewStaysWhereItAims) {
    begin();
    build(R"({ "name": "canvas", "canvas": {}, "children": [ { "name": "cursor", "uiRect": {} }, { "name": "aimed", "uiRect": { "anchoredPosition": [100, 50] } } ] })");
    const auto cursor = world().find("canvas/cursor")->get<uiRect>(), aimed = world().find("canvas/aimed")->get<uiRect>();
    hands->cursorRectTransform = cursor;
    hands->playerCameraManager->currentLockedCameraCursor = aimed;
    hands->playerCameraManager->cameraType = playerCamera::typeOfCamera::locked;
    hands->setAimingState(true);
    for (const bool holds : {false, true}) {
        SCOPED_TRACE(holds);
        if (holds) take(loose());
        seconds(0.1f);
        EXPECT_EQ(cursor->position(), aimed->position());
    }
}

/// It lay at his feet, and nothing has told its zone since that he is far away.
TEST_F(whatOneCarries, whatFloatedAndWasThrownFarIsOutOfReach) {
    for (const bool byPower : {false, true}) {
        SCOPED_TRACE(byPower ? "with all around" : "alone");
        begin();
        const auto box = crate();
        ASSERT_EQ(hands->currentPhysicalObjectToGrabFound, box);
        const auto hold = [&](keyCode key, float time) { keys.press(key), seconds(time), keys.release(key); };
        if (byPower) hold(keyCode::End, 0.1f);
        else {
            hands->grabObjectsPhysicallyEnabled = false;
            hands->grabCurrenObject(box);
            hands->grabObjectsPhysicallyEnabled = true;
        }
        seconds(1.2f);
        hold(byPower ? keyCode::End : keyCode::Mouse0, 1);
        seconds(2);
        ASSERT_GT(box->transform.position().z, 5);
        hold(keyCode::E, 0.1f);
        EXPECT_FALSE(hands->isGrabbedObject());
    }
}
