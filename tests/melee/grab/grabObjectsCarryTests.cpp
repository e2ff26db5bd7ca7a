#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/setGravity.h"
#include "character/traversal/climbLedgeSystem.h"
#include "character/traversal/playerLadderSystem.h"
#include "character/traversal/swimSystem.h"
#include "damage/breaking/destroyableObject.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "melee/grab/grabObjects.h"
#include "platform/input/scriptedInput.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/sphereCollider.h"
#include "tests/character/testCharacter.h"
#include "tests/weapons/armed.h"

/// Somebody with a place for crates before the chest, and a box there that bumps for them.
class hands : public characterScene {
protected:
    ref<grabObjects> makeBearer(vector3 place) {
        const scene::callbackDeferral complete;
        makeCharacter(place);
        const ref<sceneObject> body = &character->object();
        const auto its = body->add<grabObjects>();
        const auto carried = world().create("place to carry", body), bumper = world().create("box for the thing", body);
        carried->transform.setLocalPosition({0, 1.1f, 0.7f});
        bumper->setLayer(2);
        bumper->add<boxCollider>();
        its->placeToCarryPhysicalObjectsThirdPerson = its->placeToCarryPhysicalObjectsFirstPerson = &carried->transform;
        its->grabbedObjectClonnedColliderTransform = &bumper->transform;
        its->grabObjectsEnabled = true;
        its->ableToGrabTags = {"box", "held"};
        its->grabbedObjectTag = "held";
        return its;
    }

    ref<grabPhysicalObjectSystem> makeCrate(vector3 place) {
        const auto crate =
                build(R"({ "name": "crate", "tag": "box", "rigidBody": { "mass": 20 }, "boxCollider": { "size": [0.5, 0.5, 0.5] },
            "grabPhysicalObjectSystem": { "layerForUsers": ["Ignore Raycast"], "colliderScale": [0.5, 0.5, 0.5], "setRigidbodyMassValue": true, "grabObjectTrigger": "zone" },
            "children": [ { "name": "zone", "sphereCollider": { "radius": 1.5, "isTrigger": true } } ] })");
        crate->transform.setPosition(place);
        return crate->get<grabPhysicalObjectSystem>();
    }

    /// By the key's way: it must have been found first.
    void take(grabObjects& who) {
        seconds(0.2f);
        who.grabObject();
        ASSERT_TRUE(who.carryingPhysicalObject);
        seconds(1);
    }
};

TEST_F(hands, carryWithoutShakingAndGiveBackWhatTheyTook) {
    atAllRates([&] {
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        const auto who = makeBearer({});
        const auto crate = makeCrate({0, 0.25f, 1});
        take(*who);
        const auto body = crate->object().get<rigidBody>();
        EXPECT_EQ(body->mass, 1);
        const transform &thing = crate->object().transform, &place = *who->placeToCarryPhysicalObjectsThirdPerson;
        go({1, 0, 1});
        for (int i = 0; i < 40; ++i) {
            frames(1);
            EXPECT_LT(distance(thing.position(), place.position()), 0.001f);
        }
        EXPECT_GT(length(position()), 0.5f);
        EXPECT_NEAR(position().y, 0, 0.03f);
        go({});
        seconds(0.5f);
        who->dropObject();
        EXPECT_EQ(body->mass, 20);
        EXPECT_EQ(crate->object().layer(), 0);
        const vector3 stood = position();
        seconds(1.5f);
        EXPECT_NEAR(thing.position().y, 0.25f, 0.02f);
        EXPECT_LT(distance(position(), stood), 0.05f);
        take(*who);  // it is found again
    });
}

TEST_F(hands, areFreeHoweverTheThingGoes) {
    makeBox({0, -0.5f, 0}, {40, 1, 40});
    const auto other = makeBearer({0, 0, 2}), who = makeBearer({});
    const std::pair<const char*, std::function<void(grabPhysicalObjectSystem&)>> ways[]{
            {"destroyed", [](auto& its) { world().destroyNow(&its.object()); }},
            {"broken",
                    [](auto& its) {
                        its.object().template add<meshRenderer>();
                        its.object().template add<destroyableObject>()->destroyObject();
                    }},
            {"switched off", [](auto& its) { its.object().setActive(false); }},
            {"no longer for hands", [](auto& its) { its.disableGrabPhysicalObjectComponent(); }},
            {"taken by somebody else", [&](auto& its) { other->grabCurrenObject(&its.object()); }}};
    for (const auto& [name, goes] : ways) {
        SCOPED_TRACE(name);
        const auto crate = makeCrate({0, 0.25f, 1});
        take(*who);
        goes(*crate);
        frames(1);
        EXPECT_FALSE(who->isGrabbedObject() || who->carryingPhysicalObject || who->getCurrentPhysicalObjectGrabbed());
        EXPECT_FALSE(who->grabbedObjectClonnedColliderTransform->object().isActive());
        if (crate && !crate->objectGrabed) world().destroyNow(&crate->object());
    }
    EXPECT_TRUE(other->carryingPhysicalObject);
}

TEST_F(hands, sleepWithWhatTheyHoldAndLeaveItBehind) {
    makeBox({0, -0.5f, 0}, {40, 1, 40});
    const auto who = makeBearer({});
    const auto crate = makeCrate({0, 0.25f, 1});
    take(*who);
    who->object().setActive(false);
    seconds(0.5f);
    who->object().setActive(true);
    frames(2);
    EXPECT_TRUE(who->carryingPhysicalObject && crate->objectGrabed);
    world().destroyNow(&who->object());
    seconds(1);
    ASSERT_TRUE(crate);
    EXPECT_NEAR(crate->object().transform.position().y, 0.25f, 0.02f);
}

TEST_F(hands, stowWhatTheyHoldWhileTheyAreNeeded) {
    makeBox({0, -0.5f, 0}, {40, 1, 40});
    const auto who = makeBearer({});
    const auto crate = makeCrate({0, 0.25f, 1});
    const auto back = world().create("back", &who->object());
    back->transform.setLocalPosition({0, 1, -0.4f});
    who->positionToKeepObject = &back->transform;
    take(*who);
    const transform& thing = crate->object().transform;
    who->keepOrCarryGrabbebObject(true);
    EXPECT_LT(distance(thing.position(), back->transform.position()), 0.001f);
    who->checkPhysicalObjectGrabbedPosition(true);
    EXPECT_LT(distance(thing.position(), back->transform.position()), 0.001f);
    who->keepOrCarryGrabbebObject(false);
    EXPECT_LT(distance(thing.position(), who->placeToCarryPhysicalObjectsThirdPerson->position()), 0.001f);
}

TEST_F(hands, reachUpToALedge) {
    makeBox({0, -0.5f, 0}, {40, 1, 40});
    const auto who = makeBearer({});
    for (const float height : {1.2f, 1.6f, 1.9f}) {
        SCOPED_TRACE(height);
        const auto ledge = makeBox({0, height / 2, 1.1f}, {2, height, 1});
        const auto crate = makeCrate({0, height + 0.25f, 0.9f});
        take(*who);
        world().destroyNow(&crate->object());
        world().destroyNow(&*ledge);
    }
}

TEST_F(hands, keepThingsOutOfWallsAndStayOnTheGround) {
    atAllRates([&] {
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        makeBox({0, 1, 3}, {10, 4, 0.2f});
        const auto who = makeBearer({});
        const auto crate = makeCrate({0, 0.25f, 1});
        take(*who);
        go({0, 0, 1});
        float farthest = 0, highest = 0;
        for (int i = 0; i < 100; ++i) {
            frames(1);
            farthest = std::max(farthest, crate->object().transform.position().z);
            highest = std::max(highest, position().y);
        }
        EXPECT_LT(farthest, 2.7f);
        who->placeToCarryPhysicalObjectsThirdPerson->setLocalPosition({0, 0.1f, 0.7f});  // into the floor
        seconds(1);
        EXPECT_LT(std::max(highest, position().y), 0.05f);
        who->placeToCarryPhysicalObjectsThirdPerson->setLocalPosition({0, 1.1f, 1.5f});  // through the wall
        frames(1);
        who->dropObject();
        seconds(1);
        EXPECT_LT(crate->object().transform.position().z, 2.7f);
    });
}

TEST_F(hands, carrySomebodyWhoGetsUpWhereHeIsLaidDown) {
    makeBox({0, -0.5f, 0}, {40, 1, 40});
    const auto bearer = build(R"([
        { "name": "bearer", "template": "characterBody", "playerController": { "usedByAI": true }, "grabObjects": { "ableToGrabTags": ["friend"], "useInfiniteStrength": true } },
        { "name": "victim", "id": "victim", "tag": "friend", "template": "characterBody", "localPosition": [0, 0, 1], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true }, "children": [
            { "name": "gravityCenter", "children": [ { "name": "COM", "children": [ { "name": "model", "children": [ { "name": "hips", "children": [
                { "name": "for hands", "grabPhysicalObjectSystem": { "objectIsCharacter": true, "character": "#victim", "objectToGrabParent": "..", "IKSystemEnabled": false } } ] } ] } ] } ] } ] } ])")
                                ->get<grabObjects>();
    const auto limbs = world().find("victim")->get<ragdollActivator>();
    const ref<transform> hips = limbs->getRootMotion(), hungOn = hips->parent();
    seconds(0.5f);
    limbs->pushCharacterWithoutForce();
    seconds(1.5f);
    bearer->grabPhysicalObjectExternally(&hips->object());
    ASSERT_TRUE(bearer->carryingPhysicalObject);
    seconds(10);
    EXPECT_TRUE(limbs->isRagdollActive());
    EXPECT_GT(hips->position().y, 0.6f);
    bearer->object().transform.setPosition({5, 0, 5});
    seconds(1);
    bearer->dropObject();
    EXPECT_EQ(hips->parent(), hungOn);
    seconds(10);
    EXPECT_TRUE(limbs->canMove);
    EXPECT_LT(distance(limbs->object().transform.position(), {5, 0, 5}), 1.5f);
    EXPECT_NEAR(hips->position().y, 0.95f, 0.07f);
}

/// With the playground's crates.
class handsThatShoot : public armedTests {
protected:
    void take(const std::string& crate) {
        const auto its = build(R"({ "name": "crate", "template": "playground/carrying/crate", "localPosition": )" + crate + " }");
        seconds(0.2f);
        hands = body->get<grabObjects>();
        hands->grabPhysicalObjectExternally(its);
        ASSERT_TRUE(hands->carryingPhysicalObject);
        seconds(0.3f);
    }

    ref<grabObjects> hands;
};

TEST_F(handsThatShoot, takeUpTheirFirearmOnceTheyAreFreeForGood) {
    atAllRates([&] {
        makePlayer();
        draw();
        take("[0, 0.3, 1]");
        seconds(1);
        EXPECT_FALSE(arms->isUsingWeapons());
        hands->dropObject();
        seconds(0.2f);
        take("[1, 0.3, 0]");
        seconds(2);
        EXPECT_FALSE(arms->isUsingWeapons());
        hands->dropObject();
        seconds(2.5f);
        EXPECT_TRUE(weapon().carryingWeapon);

        take("[-1, 0.3, 0]");
        body->get<ragdollActivator>()->pushCharacterWithoutForce();
        EXPECT_FALSE(hands->isGrabbedObject());
        seconds(1.5f);
        EXPECT_FALSE(arms->isUsingWeapons());
        seconds(10);
        EXPECT_TRUE(weapon().carryingWeapon);
    });
}

TEST_F(handsThatShoot, holdTheirThingClearOfTheBodyWhereverItGoes) {
    makePlayer();
    take("[0, 0.3, 1]");
    const transform& crate = hands->getGrabbedObject()->transform;
    body->get<playerController>()->crouch();
    seconds(1);
    EXPECT_GT(crate.position().y, 0.6f);  // not in the ground
    body->get<playerController>()->crouch();
    seconds(1);
    body->get<gravitySystem>()->inputSetGravityPowerState(true);
    seconds(3);
    EXPECT_LT(body->transform.position().y, 4);  // it doesn't push him up
    EXPECT_TRUE(hands->carryingPhysicalObject);
}

TEST_F(handsThatShoot, keepTheirThingWhicheverWayItWouldFall) {
    for (const bool isPutDownInside : {false, true}) {
        SCOPED_TRACE(isPutDownInside);
        makePlayer();
        const std::string forThings = R"("useWithAnyRigidbody": true, "dropObjectOnlyIfNotGrabbedPhysically": true)";
        const auto aside = build(R"({ "setGravity": { )" + forThings
                + R"(, "useCustomGravityDirection": true, "customGravityDirection": [1, 0, 0] } })")
                                   ->get<setGravity>();
        const auto regular = build(R"({ "setGravity": { )" + forThings + R"(, "setRegularGravity": true } })")->get<setGravity>();
        take("[0, 0.3, 1]");
        seconds(1);
        sceneObject& crate = *hands->getGrabbedObject();
        const int layer = crate.layer();
        const vector3 place = crate.transform.position();
        aside->checkObjectGravityOnEnter(&crate);
        seconds(1);
        EXPECT_LT(distance(crate.transform.position(), place), 0.05f);
        if (!isPutDownInside) regular->checkObjectGravityOnEnter(&crate);
        seconds(1);
        EXPECT_LT(distance(crate.transform.position(), place), 0.05f);
        EXPECT_EQ(crate.layer(), layer);
        hands->dropObject();
        seconds(1);
        EXPECT_EQ(crate.transform.position().x > 2, isPutDownInside);
    }
}

TEST_F(handsThatShoot, areEitherFullOrClimb) {
    makePlayer();
    build(R"({ "name": "wall", "localPosition": [0, 1.3, 3], "boxCollider": { "size": [6, 2.6, 1] } })");
    scriptedInput keys;
    const auto jumpsUp = [&](float x) {
        body->transform.setPosition({x, 0.05f, 1.8f});
        seconds(0.5f);
        keys.press(keyCode::W), keys.tap(keyCode::Space);
        bool hangs = false;
        for (int i = 0; i < 50; ++i) frames(1), hangs = hangs || body->get<climbLedgeSystem>()->climbingLedge;
        keys.release(keyCode::W);
        return hangs;
    };
    take("[0, 0.3, 1]");
    EXPECT_FALSE(jumpsUp(0));
    EXPECT_TRUE(hands->carryingPhysicalObject);
    body->get<swimSystem>()->eventOnStateEnabled();
    EXPECT_TRUE(hands->carryingPhysicalObject) << "it would sink, and be lost";
    body->get<playerLadderSystem>()->checkLadderEventsOnThirdPerson(true);
    EXPECT_FALSE(hands->carryingPhysicalObject);
    body->get<playerLadderSystem>()->checkLadderEventsOnThirdPerson(false);
    seconds(1);
    EXPECT_TRUE(jumpsUp(-2.2f));
}

TEST_F(handsThatShoot, putThingsBeforeTheirFeetThoughTheyLookDown) {
    makePlayer();
    take("[0, 0.3, 1]");
    playerCamera& eyes = *hands->playerCameraManager;
    eyes.changeCameraToThirdOrFirstView(true);
    eyes.setLookAngleValue({0, 80});
    seconds(0.5f);
    const transform& crate = hands->getGrabbedObject()->transform;
    EXPECT_LT(crate.position().z, 0.1f);  // under his eyes
    hands->dropObject();
    seconds(2);
    EXPECT_GT(crate.position().z, 0.4f);
    EXPECT_LT(length(body->transform.position()), 0.1f);
}

TEST_F(handsThatShoot, leanOnAWallWithTheirThingWithoutShaking) {
    atAllRates([&] {
        makePlayer();
        build(R"({ "name": "wall", "localPosition": [0, 2, 3], "boxCollider": { "size": [10, 4, 0.2] } })");
        take("[0, 0.3, 1]");
        scriptedInput keys;
        keys.press(keyCode::W), keys.press(keyCode::LeftShift);
        seconds(2);
        float nearest = 9, farthest = 0;
        for (int i = 0; i < 100; ++i) {
            frames(1);
            nearest = std::min(nearest, body->transform.position().z);
            farthest = std::max(farthest, body->transform.position().z);
        }
        EXPECT_GT(nearest, 1.9f);
        EXPECT_LT(farthest - nearest, 0.01f);
    });
}

TEST_F(handsThatShoot, stayBeforeAWallThatTheyTurnToAtOnce) {
    atAllRates([&] {
        makePlayer();
        take("[0, 0.3, 1]");
        hands->playerCameraManager->changeCameraToThirdOrFirstView(true);
        seconds(1);
        build(R"({ "name": "wall", "localPosition": [0, 2, -0.4], "boxCollider": { "size": [10, 4, 0.1] } })");
        scriptedInput keys;
        keys.moveMouse({720, 0});
        seconds(1);
        ASSERT_LT(dot(body->transform.forward(), vector3::forward), -0.9f);
        EXPECT_GT(hands->getGrabbedObject()->transform.position().z, -0.2f);
    });
}

TEST_F(handsThatShoot, putOneCrateOnTheOther) {
    makePlayer();
    take("[0, 0.3, 1]");
    const ref<sceneObject> upper = hands->getGrabbedObject();
    const auto lower = build(R"({ "name": "lower", "template": "playground/carrying/crate", "localPosition": [0, 0.28, 3] })");
    scriptedInput keys;
    keys.press(keyCode::W), seconds(2), keys.release(keyCode::W);
    seconds(0.5f);
    const vector3 stood = body->transform.position();
    hands->dropObject();
    seconds(2);
    EXPECT_LT(distance(upper->transform.position(), lower->transform.position() + vector3::up * 0.56f), 0.1f);
    EXPECT_LT(distance(body->transform.position(), stood), 0.03f);  // it doesn't shove him away
}
