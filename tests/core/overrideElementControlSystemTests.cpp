#include "camera/overrideCameraController.h"
#include "character/gravity/artificialObjectGravity.h"
#include "character/gravity/parentAssignedSystem.h"
#include "character/locomotion/playerController.h"
#include "core/objectToOverrideSystem.h"
#include "core/overrideController.h"
#include "core/overrideElementControlSystem.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/usingDevicesSystem.h"
#include "input/overrideInputManager.h"
#include "input/playerInputManager.h"
#include "melee/grab/grabObjects.h"
#include "platform/physics/rigidBody.h"
#include "tests/camera/viewTest.h"
#include "tests/devices/seat.h"
#include "tests/support/witness.h"

/// A player, and two loose crates before him on a floor.
class remoteControl : public viewTest {
protected:
    void makeThings() {
        const auto loose = [](const std::string& name, float x) {
            return R"({ "name": ")" + name + R"(", "localPosition": [)" + toText(x)
                    + R"(, 0.4, 6], "boxCollider": { "size": [0.8, 0.8, 0.8] }, "rigidBody": { "mass": 12 }, "objectToOverrideSystem": {} })";
        };
        makePlayer(R"({ "name": "shelf", "children": [ )" + loose("crate", 0) + ", " + loose("box", 3) + " ] }, ");
        control = body().object().get<overrideElementControlSystem>();
        crate = world().find("shelf/crate");
        box = world().find("shelf/box");
        weight = crate->get<rigidBody>();
        parent = eye().parent();
    }

    bool isCarried(const ref<sceneObject>& thing) const { return !thing->get<rigidBody>()->isEnabled(); }

    /// As if nothing had been.
    void expectAllIsBack() {
        const playerController& c = *control->playerControllerManager;
        EXPECT_TRUE(eye().parent() == parent && length(eye().localPosition()) < 0.1f);
        EXPECT_TRUE(c.canMove && !c.usingDevice && !c.overridingElement && rig->cameraCanBeUsedActive()
                && rig->playerInput->inputCurrentlyActive);
        EXPECT_TRUE(!control->usingOverride && !control->launchingCamera && !control->playerComponentsPaused && !control->currentCharacter);
        for (const auto& thing : {crate, box})
            if (thing) EXPECT_TRUE(!isCarried(thing) && thing->parent() == world().find("shelf"));
    }

    ref<overrideElementControlSystem> control;
    ref<sceneObject> crate, box;
    ref<rigidBody> weight;
    ref<transform> parent;
};

TEST_F(remoteControl, aLooseThingRollsJumpsAndIsGivenBack) {
    atAllRates([&] {
        makeThings();
        weight->setVelocity({2, 0, 0});
        EXPECT_TRUE(control->overrideElementControl(crate));
        EXPECT_NEAR(control->currentCharacter->get<rigidBody>()->velocity().x, 2, 0.1f);
        EXPECT_FALSE(control->usingOverride);
        play(2);
        ASSERT_TRUE(control->usingOverride);
        EXPECT_LT(distance(eye().position(), crate->transform.position()), 5.5f);
        EXPECT_TRUE(isInPicture(crate->transform.position()));

        const vector3 from = crate->transform.position(), stood = body().position();
        hands.press(keyCode::W);
        play(1.5f);
        hands.release(keyCode::W);
        const vector3 speed = control->currentCharacter->get<rigidBody>()->velocity();
        EXPECT_GT(crate->transform.position().z, from.z + 3);
        EXPECT_LT(distance(body().position(), stood), 0.05f);
        hands.tap(keyCode::E);
        play(0.02f);
        EXPECT_NEAR(weight->velocity().z, speed.z, 1);
        play(2);
        expectAllIsBack();
    });
}

TEST_F(remoteControl, whateverEndsItAllIsBack) {
    const struct {
        const char* what;
        std::function<void()> ends;
        bool lives = true;
    } cases[] = {
            {"the key", [&] { hands.tap(keyCode::E); }},
            {"the thing itself", [&] { control->currentCharacter->get<overrideInputManager>()->stopOverride(); }},
            {"the thing is shot", [&] { world().destroyNow(crate); }},
            {"the thing is put away", [&] { crate->setActive(false); }},
            {"its place is gone", [&] { world().destroyNow(control->currentCharacter); }},
            {"the game leads the character", [&] { body().object().broadcast("setUsedByAIState", true); }},
            {"another body comes",
                    [&] {
                        const auto player = body().object().parent();
                        player->setActive(false);
                        EXPECT_EQ(eye().parent(), parent);
                        player->setActive(true);
                    }},
            {"a fall",
                    [&] {
                        body().object().get<ragdollActivator>()->pushCharacter({0, 0, 5});
                        play(0.1f);
                        EXPECT_FALSE(isCarried(crate) || rig->playerInput->inputCurrentlyActive);
                        play(4);
                    }},
            {"death",
                    [&] {
                        const auto life = body().object().get<health>();
                        life->killByButton();
                        play(1);
                        EXPECT_TRUE(life->dead && !isCarried(crate) && eye().parent() == parent);
                        life->resurrect();
                        play(4);
                    }},
    };

    for (const float after : {0.1f, 2.f})
        for (const auto& c : cases) {
            SCOPED_TRACE(c.what + (" after " + toText(after)));
            makeThings();
            ASSERT_TRUE(control->overrideElementControl(crate));
            play(after);
            if (!control->usingOverride && (c.what == cases[0].what || c.what == cases[1].what)) play(2);  // the camera arrives first
            c.ends();
            play(3);
            expectAllIsBack();
            world().clear(true);
        }
}

TEST_F(remoteControl, anotherThingTakesThePlaceOfTheFirst) {
    makeThings();
    for (const float after : {0.1f, 2.f}) {
        ASSERT_TRUE(control->overrideElementControl(crate));
        play(after);
        ASSERT_TRUE(control->overrideElementControl(box));
        EXPECT_TRUE(!isCarried(crate) && isCarried(box));
        play(2);
        EXPECT_TRUE(control->usingOverride && isInPicture(box->transform.position()));
        control->stopCurrentOverrideControl();
        play(0.1f);
    }
    play(2);
    expectAllIsBack();
}

TEST_F(remoteControl, whoeverDoesNotFitIsLeftAlone) {
    makeThings();
    crate->get<objectToOverrideSystem>()->canBeOverriden = false;
    const auto floor = world().find("floor");
    const auto second = world().copy(body().object().parent(), {5, 0, 0})->getBelow<overrideElementControlSystem>();
    play(0.5f);
    ASSERT_TRUE(second->overrideElementControl(box));
    // the box is another player's
    for (const auto& thing : {ref<sceneObject>(), floor, crate, box}) EXPECT_FALSE(control->overrideElementControl(thing));
    EXPECT_TRUE(!isCarried(crate) && isCarried(box) && control->playerControllerManager->canMove);
    second->letGo();
    expectAllIsBack();

    crate->get<objectToOverrideSystem>()->canBeOverriden = true;
    build(R"({ "name": "zone", "localPosition": [0, 0.4, 3.5], "boxCollider": { "isTrigger": true } })");
    const auto pointer = build(R"({ "name": "pointer", "localPosition": [0, 0.4, 2] })");
    control->checkElementToControl(&pointer->transform);
    EXPECT_TRUE(isCarried(crate));
}

TEST_F(remoteControl, aSecurityCameraIsSeenThroughItsOwnLens) {
    makeThings();
    const auto lookout = build(
            R"({ "name": "lookout", "localPosition": [0, 3, 8], "securityCamera": { "baseY": "turns", "clampTiltY": [60, 60] }, "objectToOverrideSystem": {},
        "overrideInputManager": { "overrideCameraControllerManager": ".", "startOverrideFunction": [ { "call": "securityCamera.startOverride" } ], "stopOverrideFunction": [ { "call": "securityCamera.stopOverride" } ] },
        "overrideCameraController": { "cameraControllerEnabled": false, "cameraTransform": "turns/lens" }, "children": [ { "name": "turns", "children": [ { "name": "lens", "camera": {} } ] } ] })");
    ASSERT_TRUE(control->overrideElementControl(lookout));
    play(2);
    EXPECT_LT(distance(eye().position(), lookout->transform.position()), 0.1f);
    hands.moveMouse({200, 0});
    play(0.5f);
    EXPECT_GT(eye().forward().x, 0.1f);
    control->letGo();
    expectAllIsBack();
}

TEST_F(remoteControl, aLeverLeadsThereAndItsKeyBack) {
    for (const bool smooth : {true, false}) {
        makeThings();
        control->useSmoothTransition = smooth;
        const auto lever = build(
                R"({ "name": "lever", "tag": "device", "localPosition": [0, 1, 1], "boxCollider": { "isTrigger": true, "size": [4, 2, 4] }, "deviceStringAction": {},
            "seat": { "keeps": false, "onUse": [ { "on": "scene:player/body", "call": "overrideElementControl", "with": "scene:shelf/crate" } ] } })");
        play(0.3f);
        const auto devices = body().object().get<usingDevicesSystem>();
        for (int times = 1; times <= 2; ++times) {
            EXPECT_EQ(devices->objectToUse, lever);
            hands.tap(keyCode::E);
            play(2);
            EXPECT_TRUE(control->usingOverride);
            hands.tap(keyCode::E);
            play(2);
            expectAllIsBack();
            EXPECT_EQ(lever->get<seat>()->uses, times);
        }
        world().clear(true);
    }
}

TEST_F(remoteControl, takesAThingOutOfTheHands) {
    makeThings();
    const auto carried =
            build(R"({ "template": "playground/carrying/crate", "localPosition": [0, 0.5, 1.2], "objectToOverrideSystem": {} })");
    const auto grabber = body().object().get<grabObjects>();
    grabber->grabCurrenObject(carried);
    play(1);
    ASSERT_TRUE(grabber->isGrabbedObject());
    control->overrideElementControl(carried);
    play(2);
    EXPECT_TRUE(isCarried(carried) && carried->parent() == control->currentCharacter);
    control->letGo();
    EXPECT_FALSE(isCarried(carried) || carried->parent());
}

TEST_F(remoteControl, whoRolledAsALooseThingStandsUp) {
    makeThings();
    const auto man = build(R"({ "template": "npc/friend", "localPosition": [2, 0, 4] })")->getBelow<playerController>();
    man->object().add<objectToOverrideSystem>()->objectToOverride = &man->object();
    play(0.5f);
    control->overrideElementControl(&man->object());
    play(2);
    hold({keyCode::W}, 1);
    ASSERT_LT(man->object().transform.up().y, 0.5f);
    control->letGo();
    play(1);
    EXPECT_GT(man->object().transform.up().y, 0.99f);
}

TEST_F(remoteControl, usesNothingBesideThePlayerMeanwhile) {
    makeThings();
    const auto sofa = build(
            R"({ "tag": "device", "localPosition": [0, 1, 1], "boxCollider": { "isTrigger": true, "size": [4, 2, 4] }, "deviceStringAction": {}, "seat": {} })");
    play(0.3f);
    control->overrideElementControl(crate);
    play(0.1f);
    hands.tap(keyCode::E);  // the camera is on its way
    play(2);
    EXPECT_EQ(sofa->get<seat>()->uses, 0);
    hands.tap(keyCode::E);
    play(2);
    expectAllIsBack();
}

TEST_F(remoteControl, anAbilityThatBeganItIsAskedFirst) {
    makeThings();
    control->setCurrentOverrideActivatedByAbilityState(true);
    control->overrideElementControl(crate);
    play(2);
    control->stopCurrentOverrideControl();
    EXPECT_TRUE(control->usingOverride);
    control->stopCurrentOverrideControl();
    EXPECT_FALSE(control->usingOverride);
}

TEST_F(remoteControl, whoIsGoneLeavesNothingBehind) {
    makeThings();
    control->overrideElementControl(crate);
    play(2);
    world().destroyNow(body().object().parent());
    frames(2);
    EXPECT_FALSE(world().first<camera>() || world().first<overrideController>());
    EXPECT_FALSE(isCarried(crate));
}

TEST_F(remoteControl, inFirstPersonOneSeesOneself) {
    makeThings();
    rig->changeCameraToThirdOrFirstView(true);
    play(1);
    const auto& figure = control->playerControllerManager->characterMeshSceneObject;
    ASSERT_FALSE(figure->isActive());
    control->overrideElementControl(crate);
    EXPECT_TRUE(figure->isActive());
    play(2);
    control->stopOverride();
    play(2);
    EXPECT_FALSE(figure->isActive());
    expectAllIsBack();
}

TEST_F(remoteControl, theViewTurnsAsFarAtAnyRateAndKeepsOffWalls) {
    atAllRates([&] {
        makeThings();
        control->overrideElementControl(crate);
        play(2);
        const auto seen = [&] { return distance(eye().position(), crate->transform.position()); };
        const float far = seen();
        const auto wall = build(R"({ "localPosition": [0, 2, 4], "boxCollider": { "size": [4, 4, 0.2] } })");
        play(0.05f);
        EXPECT_GT(eye().position().z, 4.1f);
        world().destroyNow(wall);
        play(0.1f);
        EXPECT_TRUE(seen() < far - 0.5f && seen() > 1.8f);
        play(2);
        EXPECT_NEAR(seen(), far, 0.05f);

        const float before = heading();
        for (int i = 0; i < 6; ++i) {
            hands.moveMouse({60, 0});
            play(0.1f);
        }
        play(1);
        EXPECT_NEAR(heading() - before, 90, 1);
        EXPECT_TRUE(isInPicture(crate->transform.position()));
    });
}

TEST_F(remoteControl, menusComeAndGoMeanwhile) {
    makeThings();
    control->overrideElementControl(crate);
    play(2);
    for (const keyCode key : {keyCode::Escape, keyCode::E, keyCode::Escape}) {  // in the menu E leaves nothing
        hands.tap(key);
        play(0.5f);
        EXPECT_TRUE(control->usingOverride);
    }
    hands.tap(keyCode::E);
    play(2);
    expectAllIsBack();
    hands.press(keyCode::W);
    play(1);
    EXPECT_GT(body().position().z, 1);
}

TEST_F(remoteControl, theLevelMayBeginWithIt) {
    build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [200, 1, 200] } }, { "template": "input/actions" },
        { "name": "crate", "template": "playground/harm/crate", "localPosition": [0, 0.5, 9], "objectToOverrideSystem": {} },
        { "name": "player", "template": "character", "children": [ { "name": "body", "playerController": { "playerID": 1 },
          "overrideElementControlSystem": { "startControllingCharacter": true, "characterToControlAtStart": "scene:crate" } } ] } ])");
    rig = world().first<playerCamera>();
    play(1.5f);
    control = world().first<overrideElementControlSystem>();
    EXPECT_TRUE(control->usingOverride);
    control->stopOverride();
    play(3);
    EXPECT_TRUE(!control->launchingCamera && control->playerControllerManager->canMove && rig->playerInput->inputCurrentlyActive);
    hands.press(keyCode::W);
    play(1);
    EXPECT_GT(body().position().z, 1);
}

TEST_F(remoteControl, aThingMayBringItsCarrierAndItsOwnGravity) {
    makeThings();
    const auto inside = world().copy(control->defaultOverrideController, crate->transform.position(), {}, crate);
    inside->get<rigidBody>()->setKinematic(true);
    crate->add<artificialObjectGravity>()->setCurrentGravity(vector3::forward);
    build(R"({ "localPosition": [0, 5, 12], "boxCollider": { "size": [20, 20, 1] } })");
    play(2);
    const vector3 lay = crate->transform.position();
    ASSERT_NEAR(lay.z, 11.1f, 0.05f);
    ASSERT_TRUE(control->overrideElementControl(crate));
    EXPECT_EQ(control->currentCharacter, inside);
    play(2);
    EXPECT_LT(distance(crate->transform.position(), lay), 0.1f);
    EXPECT_LT(length(crate->transform.localPosition()), 0.01f);
    control->stopOverride();
    play(2);
    EXPECT_TRUE(inside->parent() == crate && inside->get<rigidBody>()->isKinematic);
    EXPECT_LT(distance(crate->transform.position(), lay), 0.1f);
    expectAllIsBack();
}

TEST_F(remoteControl, theCameraMeetsAThingThatFalls) {
    atAllRates([&] {
        makeThings();
        crate->transform.setPosition({0, 12, 6});
        control->overrideElementControl(crate);
        const auto above = [&] { return eye().position().y - crate->transform.position().y; };
        while (!control->usingOverride) frames(1);
        const float met = above();
        play(0.1f);
        EXPECT_NEAR(above(), met, 0.1f);
    });
}

TEST_F(remoteControl, whatAnAbilityBeganEndsForGood) {
    makeThings();
    control->setCurrentOverrideActivatedByAbilityState(true);
    control->overrideElementControl(crate);
    play(2);
    world().destroyNow(crate);
    play(2);
    control->overrideElementControl(box);
    play(2);
    control->stopCurrentOverrideControl();
    EXPECT_FALSE(control->usingOverride);
}

TEST_F(remoteControl, aThingKeepsItsOwnMarkForRiders) {
    makeThings();
    crate->add<parentAssignedSystem>()->assignParent(box);
    for (const auto& thing : {crate, box}) {
        control->overrideElementControl(thing);
        control->letGo();
    }
    EXPECT_FALSE(box->get<parentAssignedSystem>());
    ASSERT_TRUE(crate->get<parentAssignedSystem>());
    EXPECT_EQ(crate->get<parentAssignedSystem>()->parentSceneObject, box);
}

TEST_F(remoteControl, onlyWhatWasSteeredIsUsedUp) {
    makeThings();
    const auto heard = build(R"({ "witness": {} })")->get<witness>();
    for (const float after : {0.1f, 2.f}) {
        control->overrideElementControl(crate);
        const auto input = control->currentCharacter->get<overrideInputManager>();
        if (!input->destroyObjectOnStopOverride) input->eventToDestroy.bind(heard, "hearNothing");
        input->destroyObjectOnStopOverride = true;
        play(after);
        control->letGo();
        EXPECT_EQ(heard->take(), after > 1 ? "-" : "");
    }
}
