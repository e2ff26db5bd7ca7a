#include "camera/playerCamera.h"
#include "character/gravity/artificialObjectGravity.h"
#include "damage/health.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/gravityGun.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/input/scriptedInput.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/ui/uiSlider.h"
#include "tests/character/testCharacter.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// A player of the game and a light crate.
class throwingTests : public characterScene {
protected:
    void begin() {
        makeBox({0, -0.5f, 0}, {200, 1, 200});
        build(R"([ { "template": "input/actions" }, { "name": "player", "template": "armedPlayer", "localPosition": [0, 0.05, 0] },
            { "name": "crate", "tag": "box", "localPosition": [0, 0.3, 3], "boxCollider": { "size": [0.5, 0.5, 0.5] }, "rigidBody": { "mass": 8 } } ])");
        body = world().find("player/body");
        hands = body->get<grabObjects>();
        crate = world().find("crate");
        seconds(0.5f);
        hands->grabCurrenObject(crate);
        seconds(1);
        ASSERT_TRUE(hands->grabbed);
    }

    void charge(float time) {
        input.press(keyCode::E);
        seconds(time);
    }

    /// How far the crate gets from the line on its way to the line's end.
    float farthestFrom(const std::vector<vector3>& arc) {
        float farthest = 0;
        for (int i = 0; i < 500 && distance(crate->transform.position(), arc.back()) > 0.3f; ++i) {
            seconds(frameTime());
            const vector3 place = crate->transform.position();
            float nearest = endless;
            for (std::size_t k = 1; k < arc.size(); ++k) {
                const vector3 part = arc[k] - arc[k - 1];
                const float share = clamp(dot(place - arc[k - 1], part) / std::max(lengthSquared(part), 1e-6f), 0, 1);
                nearest = std::min(nearest, distance(place, arc[k - 1] + part * share));
            }
            farthest = std::max(farthest, nearest);
        }
        return farthest;
    }

    ref<sceneObject> body, crate;
    ref<grabObjects> hands;
    scriptedInput input;
};

/// From before the view and from the hands.
TEST_F(throwingTests, aThingFliesAlongTheArcThatWasShown) {
    for (const char* thing : {"crate", "ball"})
        atAllRates([&] {
            begin();
            if (crate->name != thing) {
                crate = build(R"({ "template": "playground/carrying/ball", "localPosition": [0, 0.3, 1] })");
                hands->grabCurrenObject(crate);
                seconds(0.5f);
            }
            charge(1.2f);
            ASSERT_TRUE(hands->throwArc->isEnabled());
            const std::vector<vector3> arc = hands->throwArc->points;
            EXPECT_GT(distance(arc.front(), arc.back()), 2.9f);
            input.release(keyCode::E);
            seconds(frameTime());
            EXPECT_FALSE(hands->isGrabbedObject());
            EXPECT_LT(farthestFrom(arc), 0.1f) << thing;
            EXPECT_LT(distance(crate->transform.position(), arc.back()), 0.31f) << thing;
            EXPECT_FALSE(hands->throwArc->isEnabled());
        });
}

TEST_F(throwingTests, aTapPutsItDownAndALateReleaseThrowsNothing) {
    begin();
    hands->setGrabObjectsInputPausedState(true);  // a menu came up after the press
    hands->inputReleaseToLaunchObject();
    hands->setGrabObjectsInputPausedState(false);
    EXPECT_TRUE(hands->isGrabbedObject());
    charge(1);
    hands->setGrabObjectsInputPausedState(true);
    input.release(keyCode::E);
    seconds(0.1f);
    EXPECT_TRUE(hands->isGrabbedObject());
    EXPECT_FALSE(hands->holdingLaunchInputActive);
    hands->setGrabObjectsInputPausedState(false);
    const vector3 place = crate->transform.position();
    charge(0.05f);
    input.release(keyCode::E);
    seconds(1);
    EXPECT_FALSE(hands->isGrabbedObject());
    EXPECT_LT(length(projectOnPlane(crate->transform.position() - place, vector3::up)), 0.3f);
}

TEST_F(throwingTests, theClickThatLeavesATalkOrAShopThrowsNothing) {
    begin();
    const auto who = body->get<playerController>();
    who->setPlayerMenuActiveState(true);
    input.press(keyCode::Mouse0);
    seconds(0.1f);
    who->setPlayerMenuActiveState(false);
    input.release(keyCode::Mouse0);
    seconds(0.1f);
    EXPECT_TRUE(hands->isGrabbedObject());
}

/// Who runs into him has it between them.
TEST_F(throwingTests, aThingThatLeansAgainstSomebodyHurtsHimWhenItIsThrown) {
    begin();
    hands->grabCurrenObject(build(R"({ "template": "playground/carrying/crate", "localPosition": [0, 0.3, 1] })"));
    seconds(0.5f);
    health& his =
            *build(R"({ "template": "npc/asleep", "localPosition": [0, 0.05, 2.5], "localRotation": [0, 180, 0] })")->getBelow<health>();
    seconds(0.5f);
    input.press(keyCode::W);
    seconds(1);
    charge(1.5f);
    input.release(keyCode::E);
    seconds(0.5f);
    EXPECT_LT(his.healthAmount, his.maxHealthAmount);
}

/// It may come in the very first moment, when the hands don't put anything down yet.
TEST_F(throwingTests, aPowersShotSendsOffWhatTheHandsHaveJustTaken) {
    begin();
    hands->throwPower = 400;
    for (const auto mode : {grabObjects::grabMode::realistic, grabObjects::grabMode::powers}) {
        hands->currentGrabMode = mode;
        const auto ball = build(R"({ "template": "playground/carrying/ball", "localPosition": [0, 0.3, 1] })");
        hands->grabCurrenObject(ball);
        ASSERT_TRUE(hands->carryingPhysicalObject);
        const vector3 place = ball->transform.position();
        hands->checkGrabbedObjectAction();
        EXPECT_FALSE(hands->isGrabbedObject());
        seconds(1);
        EXPECT_GT(dot(ball->transform.position() - place, hands->mainCameraTransform->forward()), 1.5f);
        world().destroyNow(ball);
    }
}

TEST_F(throwingTests, whatIsPutDownGoesBeforeItsBearerWhereverHeLooks) {
    begin();
    hands->useForceWhenObjectDropped = hands->useForceWhenObjectDroppedOnThirdPerson = true;
    hands->forceWhenObjectDroppedOnThirdPerson = 200;
    for (const bool aims : {true, false}) {
        hands->useThrowObjectsLayer = aims;
        const auto ball = build(R"({ "template": "playground/carrying/ball", "localPosition": [0, 0.3, 1] })");
        hands->grabCurrenObject(ball);
        seconds(0.5f);
        body->transform.setRotation(rotation::fromEuler(0, 90, 0));
        hands->launchObject();
        seconds(0.04f);
        EXPECT_GT(dot(normalized(ball->get<rigidBody>()->velocity()), body->transform.forward()), 0.95f);
        world().destroyNow(ball);
    }
}

TEST_F(throwingTests, nothingIsShownOfAThrowThatNobodyEnds) {
    begin();
    for (const bool byAI : {true, false}) {
        const auto ball = build(R"({ "template": "playground/carrying/ball", "localPosition": [0, 0.3, 1] })");
        hands->grabCurrenObject(ball);
        seconds(0.5f);
        charge(1.2f);
        ASSERT_TRUE(hands->throwArc->isEnabled());
        byAI ? hands->setUsedByAIState(true) : body->setActive(false);
        input.release(keyCode::E);
        seconds(0.1f);
        byAI ? hands->setUsedByAIState(false) : body->setActive(true);
        seconds(0.1f);
        EXPECT_FALSE(hands->throwArc->isEnabled());
        EXPECT_FALSE(hands->powerSlider->object().isActive());
        EXPECT_EQ(hands->objectHeld, ball);
        world().destroyNow(ball);
    }
}

/// With the keys of a player who has one in hand.
TEST_F(throwingTests, theGravityGunHoldsOneThingAndShootsItAway) {
    begin();
    hands->checkIfDropObject();
    const auto arms = body->get<playerWeaponsManager>();
    arms->enableWeaponByName("Gravity Gun");
    arms->changeCurrentWeaponByName("Gravity Gun");
    seconds(1);
    arms->drawOrKeepWeapon(true);
    seconds(2);
    ASSERT_TRUE(arms->isUsingWeapons());
    const auto gun = arms->currentWeaponSystem->object().get<gravityGun>();
    ASSERT_TRUE(gun && gun->weaponActive);
    const auto rig = world().find("player/rig")->get<playerCamera>();
    rig->setLookAtTargetState(false, {});
    rig->setLookAtTargetStateManual(true, &crate->transform);
    seconds(1);
    rig->setLookAtTargetStateManual(false, {});
    const auto tap = [&](float time) {
        input.press(keyCode::Mouse0);
        seconds(time);
        input.release(keyCode::Mouse0);
        seconds(0.1f);
    };
    tap(0.5f);  // it comes up first
    if (!gun->isGrabbedObject()) tap(0.2f);
    ASSERT_EQ(gun->objectHeld, crate);
    seconds(1.5f);
    EXPECT_TRUE(gun->isCarryingObject());
    EXPECT_TRUE(hands->powerSlider->object().isActiveInScene());
    EXPECT_FALSE(hands->isGrabbedObject());
    const vector3 place = crate->transform.position();
    tap(1.5f);
    EXPECT_FALSE(gun->isGrabbedObject());
    seconds(0.5f);
    EXPECT_GT(distance(crate->transform.position(), place), 2);

    gun->currentGrabMode = grabObjects::grabMode::realistic;
    gun->grabCurrenObject(crate);
    gun->setNewGravityToGrabbedObject();
    ASSERT_TRUE(crate->get<artificialObjectGravity>());
    crate->get<artificialObjectGravity>()->removeGravity();

    gun->grabCurrenObject(crate);
    ASSERT_EQ(gun->objectHeld, crate);
    arms->drawOrKeepWeapon(false);
    seconds(2);
    arms->changeCurrentWeaponByName("Rifle");
    seconds(1);
    EXPECT_FALSE(gun->isGrabbedObject());
    EXPECT_TRUE(crate->get<rigidBody>()->useGravity);
    EXPECT_FALSE(hands->powerSlider->object().isActive());
}
