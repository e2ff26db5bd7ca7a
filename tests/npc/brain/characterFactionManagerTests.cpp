#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/usingDevicesSystem.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/factionSystem.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/brain/hideCharacterFixedPlaceSystem.h"
#include "npc/brain/hideFromEnemiesSystem.h"
#include "npc/brain/noiseSystem.h"
#include "npc/turrets/manageAITarget.h"
#include "tests/camera/viewTest.h"
#include "tests/support/witness.h"

/// Guards, thieves who are their foes, and townsmen, whom they like until somebody hits.
class factionTest : public testScene {
protected:
    factionTest() {
        build(R"([ { "name": "factions", "factionSystem": { "factionList": [
            { "Name": "Guards", "turnToEnemyIfAttack": true, "turnFactionToEnemy": true, "relationWithFactions": [ { "factionName": "Thieves", "relation": "enemy" } ] },
            { "Name": "Thieves", "friendlyFireTurnIntoEnemies": true, "relationWithFactions": [ { "factionName": "Guards", "relation": "enemy" }, { "factionName": "Gone" } ] },
            { "Name": "Townsmen" } ] } },
          { "name": "guard", "characterFactionManager": { "factionName": "Guards" } },
          { "name": "mate", "localPosition": [5, 0, 0], "characterFactionManager": { "factionName": "Guards" } },
          { "name": "thief", "characterFactionManager": { "factionName": "Thieves" } } ])");
        frames(1);
        system = world().first<factionSystem>();
    }

    static ref<characterFactionManager> who(const char* name) { return world().find(name)->get<characterFactionManager>(); }

    ref<factionSystem> system;
};

TEST_F(factionTest, relationsSayWhoIsAFoe) {
    const struct {
        const char *from, *to;
        bool friendly, enemy, neutral;
    } cases[] = {
            {"guard", "Guards", true, false, false},
            {"guard", "Thieves", false, true, false},
            {"guard", "Townsmen", true, false, false},
            {"guard", "Nobody", false, true, true},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.from) + " to " + c.to);
        EXPECT_EQ(who(c.from)->isCharacterFriendly(c.to), c.friendly);
        EXPECT_EQ(who(c.from)->isCharacterEnemy(c.to), c.enemy);
        EXPECT_EQ(who(c.from)->isCharacterNeutral(c.to), c.neutral);
    }
    who("thief")->factionIndex = 7;
    EXPECT_FALSE(who("thief")->isCharacterEnemy("Guards"));
}

TEST_F(factionTest, aBlowFromAFriendMakesAFoe) {
    EXPECT_FALSE(who("guard")->isAttackerEnemy("Guards"));
    EXPECT_TRUE(who("thief")->isAttackerEnemy("Thieves"));
    who("guard")->checkForFriendlyFactionAttackers = false;
    EXPECT_FALSE(who("guard")->isAttackerEnemy("Townsmen"));
    who("guard")->checkForFriendlyFactionAttackers = true;
    who("guard")->changeFactionRelationWithFriendlyAttackers = false;
    EXPECT_TRUE(who("guard")->isAttackerEnemy("Townsmen"));
    EXPECT_FALSE(who("mate")->isCharacterEnemy("Townsmen"));
    EXPECT_TRUE(who("mate")->isAttackerEnemy("Townsmen"));
    EXPECT_TRUE(who("guard")->isCharacterEnemy("Townsmen"));
    EXPECT_TRUE(system->isCharacterFriendly(2, "Guards"));
}

/// It saw him come in again in each step, and never leave.
TEST_F(factionTest, aZoneThatChangesHisSideLetsHimGo) {
    build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [40, 1, 40] } },
        { "name": "zone", "witness": {}, "template": "arena/place", "boxCollider": { "size": [4, 4, 4] }, "eventTriggerSystem": { "callFunctionEveryTimeTriggered": true, "triggerEventType": "both", "eventList": [],
            "enterEventList": [ { "useEventFunction": true, "eventFunction": [ { "on": "scene:convert", "call": "changeCharacterToFactionAndCleanTargetListIngame", "with": "Guards" }, { "call": "hear", "with": "in" } ] } ],
            "exitEventList": [ { "useEventFunction": true, "eventFunction": [ { "call": "hear", "with": "out" } ] } ] } },
        { "name": "convert", "template": "characterBody", "tag": "Player", "playerController": { "usedByAI": true }, "characterFactionManager": { "factionName": "Thieves" } } ])");
    seconds(0.5f);
    world().find("convert")->transform.setPosition({10, 0.05f, 0});
    seconds(0.3f);
    const std::string heard = world().find("zone")->get<witness>()->heard;
    EXPECT_LT(heard.size(), 10u) << heard;
    EXPECT_TRUE(heard.ends_with("out")) << heard;
}

/// A turret went on shooting at a spy whom it had seen before, and friends never forgave him his uniform.
TEST_F(factionTest, everybodyJudgesAnewWhoChangesSides) {
    build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [40, 1, 40] } }, { "name": "turret", "template": "npc/turret", "localPosition": [0, 0.5, 0] },
        { "name": "spy", "template": "characterBody", "localPosition": [0, 0.05, 8], "playerController": { "usedByAI": true }, "characterFactionManager": { "factionName": "Thieves" } } ])");
    const auto isFoe = [&] { return seconds(0.5f), !world().find("turret")->get<manageAITarget>()->enemies.empty(); };
    for (const bool isDisguised : {false, true, false}) {
        who("spy")->changeCharacterToFactionAndCleanTargetListIngame(isDisguised ? "Guards" : "Thieves");
        EXPECT_NE(isFoe(), isDisguised);
    }
    who("guard")->setFriendRelationWithFactionByName("Thieves");
    EXPECT_FALSE(isFoe()) << "they made peace";
}

TEST_F(factionTest, nobodyStaysNoticedByWhoIsGone) {
    const auto thief = world().find("thief");
    const auto noticed = [&] { return who("thief")->isCharacterDetectedAsEnemyByOtherFaction(thief); };

    const struct {
        const char* what;
        void (*ends)(ref<sceneObject>);
    } cases[] = {
            {"loses him",
                    [](ref<sceneObject> o) { o->get<characterFactionManager>()->removeDetectedEnemyFromFaction(world().find("thief")); }},
            {"dies", [](ref<sceneObject> o) { o->get<characterFactionManager>()->removeCharacterDeadFromFaction(); }},
            {"goes to the pool", [](ref<sceneObject> o) { o->setActive(false); }},
            {"is destroyed", [](ref<sceneObject> o) { world().destroyNow(o); }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const auto guard = build(R"({ "name": "other", "characterFactionManager": { "factionName": "Guards" } })");
        frames(1);
        for (int twice = 2; twice--;) guard->get<characterFactionManager>()->addDetectedEnemyFromFaction(thief);
        who("mate")->addDetectedEnemyFromFaction(thief);
        who("mate")->clearDetectedEnemyFromFaction();
        EXPECT_TRUE(noticed());
        c.ends(guard);
        EXPECT_FALSE(noticed());
        if (guard) world().destroyNow(guard);
    }
}

/// Who hides from a guard, in the playground's body.
class hidingTest : public viewTest {
protected:
    void make(const std::string& place) {
        makePlayer(R"({ "name": "factions", "factionSystem": { "factionList": [ { "Name": "Guards" }, { "Name": "Player" } ] } },
            { "name": "guard", "characterFactionManager": { "factionName": "Guards" } }, )"
                + place + ", ");
        devices = body().object().get<usingDevicesSystem>();
    }

    bool isSeen() const { return rig->playerControllerManager->isCharacterVisibleToAI(); }

    void notice(bool state) {
        const auto guard = world().find("guard")->get<characterFactionManager>();
        state ? guard->addDetectedEnemyFromFaction(&body().object()) : guard->removeDetectedEnemyFromFaction(&body().object());
    }

    ref<usingDevicesSystem> devices;
};

TEST_F(hidingTest, whoHidesInAClosetIsGoneUntilHeComesOut) {
    const struct {
        const char* what;
        std::function<void()> ends;
        bool visible = true;
    } cases[] = {
            {"he leaves", [&] { devices->useDevice(); }},
            {"it is destroyed", [&] { world().destroyNow(world().find("closet")); }},
            {"he dies", [&] { applyDamage::killCharacter(&body().object()); }},
            {"another character takes his place",
                    [&] {
                        const auto player = body().object().parent();
                        player->setActive(false);
                        player->setActive(true);
                    }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        make(R"({ "name": "closet", "tag": "device", "localPosition": [0, 0, 1.5], "boxCollider": { "isTrigger": true, "size": [4, 2, 4], "center": [0, 1, 0] },
            "deviceStringAction": { "deviceAction": "Hide", "showIcon": true }, "moveCameraToDevice": { "cameraPosition": "pivot/view", "unlockCursor": false },
            "electronicDevice": { "useMoveCameraToDevice": true, "activateEventOnTriggerEnter": true, "triggerEnterEvent": [ { "call": "checkIfDetected" } ],
              "functionToUseDevice": [ { "call": "enableOrDisableHideState" } ] },
            "hideCharacterFixedPlaceSystem": { "pivotTransform": "pivot", "cameraTransform": "pivot/view", "activateActionScreen": false, "rangeAngleY": [-45, 45], "cameraCanMove": false, "setHiddenFov": true, "hiddenFov": 40, "zoomEnabled": true, "zoomSpeed": 200 },
            "children": [ { "name": "pivot", "localPosition": [0, 1.5, 0], "children": [ { "name": "view" } ] } ] },
          { "name": "grassAround", "boxCollider": { "isTrigger": true, "size": [9, 4, 9] }, "hideFromEnemiesSystem": { "layerToCharacters": ["Ignore Raycast"], "characterNeedToCrouch": true } })");
        const vector3 stood = body().position();
        const float fov = rig->getMainCameraCurrentFov();
        devices->useDevice();
        play(1);
        EXPECT_FALSE(isSeen() || rig->playerControllerManager->isMainColliderEnabled());
        EXPECT_NEAR(rig->getMainCameraCurrentFov(), 40, 0.1f);
        hands.moveMouse({2000, 0});
        play(2);
        EXPECT_NEAR(heading(), 45, 1);
        EXPECT_LT(distance(body().position(), stood), 0.01f);
        c.ends();
        play(1);
        EXPECT_TRUE(isSeen());
        if (c.what != cases[2].what) EXPECT_TRUE(rig->playerControllerManager->isMainColliderEnabled());
        EXPECT_NEAR(rig->getMainCameraCurrentFov(), fov, 0.1f);
        world().clear(true);
    }
}

TEST_F(hidingTest, aNotchOfTheWheelIsAlwaysSixDegrees) {
    atAllRates([&] {
        make(R"({ "name": "closet", "template": "playground/camp/closet", "localPosition": [0, 0, 1.2], "hideCharacterFixedPlaceSystem": { "activateActionScreen": false } })");
        devices->useDevice();
        play(1.5f);
        const float fov = rig->getMainCameraCurrentFov();
        hands.turnWheel(1);
        play(0.3f);
        EXPECT_NEAR(rig->getMainCameraCurrentFov(), fov - 6, 0.01f);
    });
}

TEST_F(hidingTest, theViewOutOfAClosetSlidesAsOneSteers) {
    make(R"({ "name": "closet", "template": "playground/camp/closet", "localPosition": [0, 0, 1.2], "hideCharacterFixedPlaceSystem": { "activateActionScreen": false, "cameraCanMove": true, "moveCameraLimitsX": [-0.3, 0.3] } })");
    devices->useDevice();
    play(2);
    const vector3 before = eye().position();
    hands.press(keyCode::D);
    play(0.5f);
    EXPECT_NEAR(dot(eye().position() - before, eye().right()), 0.3f, 0.01f);
}

TEST_F(hidingTest, aClosetRefusesWhoIsNoticedWhoeverElseStandsThere) {
    make(R"({ "name": "second", "tag": "Player", "localPosition": [5, 0, 0], "sphereCollider": {}, "characterFactionManager": { "factionName": "Player" }, "playerComponentsManager": { "mainCharacterFactionManager": "." } },
        { "name": "closet", "template": "playground/camp/closet", "localPosition": [0, 0, 1.2], "hideCharacterFixedPlaceSystem": { "activateActionScreen": false } })");
    notice(true);
    play(0.5f);
    world().find("closet")->get<electronicDevice>()->setPlayerManually(world().find("second"));
    devices->useDevice();
    play(0.5f);
    EXPECT_TRUE(isSeen());
}

TEST_F(hidingTest, aClosetShowsTheSameAfterAPause) {
    make(R"({ "name": "closet", "template": "playground/camp/closet", "localPosition": [0, 0, 1.2], "hideCharacterFixedPlaceSystem": { "activateActionScreen": false } })");
    devices->useDevice();
    play(2);
    const float before = heading();
    hands.tap(keyCode::Escape);
    play(0.2f);
    hands.moveMouse({600, 0});
    play(0.5f);
    hands.tap(keyCode::Escape);
    play(1);
    EXPECT_NEAR(heading(), before, 1);
}

TEST_F(hidingTest, whoIsNoticedFindsNoCloset) {
    make(R"({ "name": "closet", "tag": "device", "localPosition": [0, 0, 11.5], "boxCollider": { "isTrigger": true, "size": [4, 2, 4], "center": [0, 1, 0] },
        "deviceStringAction": { "deviceAction": "Hide", "showIcon": true }, "witness": {},
        "electronicDevice": { "useMoveCameraToDevice": true, "activateEventOnTriggerEnter": true, "triggerEnterEvent": [ { "call": "checkIfDetected" } ],
          "functionToUseDevice": [ { "call": "enableOrDisableHideState" } ], "activateEventIfUnableToUseDevice": true, "unableToUseDeviceEvent": [ { "call": "hearNothing" } ] },
        "moveCameraToDevice": { "cameraMovementActive": false }, "hideCharacterFixedPlaceSystem": { "activateActionScreen": false, "checkIfDetectedWhileHidden": true } })");
    const auto closet = world().find("closet");
    notice(true);
    closet->transform.setPosition({0, 0, 1.5f});
    play(0.2f);
    devices->useDevice();
    play(0.2f);
    EXPECT_TRUE(isSeen());
    EXPECT_EQ(closet->get<witness>()->take(), "-");
    notice(false);
    closet->get<hideCharacterFixedPlaceSystem>()->checkIfDetected();
    devices->useDevice();
    play(0.2f);
    EXPECT_FALSE(isSeen());
    notice(true);
    play(0.2f);
    EXPECT_TRUE(isSeen());
    EXPECT_FALSE(rig->playerControllerManager->isUsingDevice());
}

TEST_F(hidingTest, tallGrassHidesWhoCrouchesAndHasShakenThemOff) {
    // A polygon on the ground.
    make(R"({ "name": "grass", "localPosition": [0, 0.3, 0], "localRotation": [90, 0, 0],
        "hideFromEnemiesSystem": { "layerToCharacters": ["Ignore Raycast"], "characterNeedToCrouch": true, "timeDelayToHidenAgainIfDiscovered": 1, "vertexPosition": ["1", "2", "3", "4"] },
        "children": [ { "name": "1", "localPosition": [-3, -3, 0] }, { "name": "2", "localPosition": [3, -3, 0] }, { "name": "3", "localPosition": [3, 3, 0] }, { "name": "4", "localPosition": [-3, 3, 0] } ] })");
    const auto crouch = [&](bool state) {
        if (rig->playerControllerManager->isCrouching() != state) rig->playerControllerManager->crouch();
        play(0.3f);
    };
    EXPECT_EQ(world().first<hideFromEnemiesSystem>()->hiddenCharacterInfoList.size(), 1u);
    EXPECT_TRUE(isSeen());
    crouch(true);
    EXPECT_FALSE(isSeen());
    notice(true);
    play(0.3f);
    EXPECT_FALSE(isSeen());
    crouch(false);
    crouch(true);
    EXPECT_TRUE(isSeen());
    notice(false);
    play(0.5f);
    EXPECT_TRUE(isSeen());
    play(1.2f);
    EXPECT_FALSE(isSeen());
    body().setPosition({20, 0.1f, 0});
    play(0.2f);
    EXPECT_TRUE(isSeen());
    body().setPosition({0, 0.1f, 0});
    play(0.2f);
    EXPECT_FALSE(isSeen());
    world().destroyNow(world().find("grass"));
    EXPECT_TRUE(isSeen());
}

TEST_F(hidingTest, aSleeperHearsWhoRunsAndWhatIsThrown) {
    const struct {
        const char* what;
        std::function<void()> happens;
        bool wakes;
    } cases[] = {
            {"a walk", [&] { hands.press(keyCode::W), play(1.5f), hands.release(keyCode::W); }, false},
            {"a run",
                    [&] {
                        hands.press(keyCode::W), hands.press(keyCode::LeftShift), play(1.5f), hands.release(keyCode::W),
                                hands.release(keyCode::LeftShift);
                    },
                    true},
            {"a ball put down", [&] { hands.tap(keyCode::E), play(1.5f), hands.tap(keyCode::E), play(1.5f); }, false},
            {"a ball thrown",
                    [&] { hands.tap(keyCode::E), play(1.5f), hands.press(keyCode::E), play(0.8f), hands.release(keyCode::E), play(1); },
                    true},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        makePlayer(
                R"({ "name": "sleeper", "template": "npc/asleep", "localPosition": [-5, 0, 4] }, { "name": "ball", "template": "playground/carrying/ball", "localPosition": [0.2, 0.2, 0.8] }, )");
        c.happens();
        const auto sleeper = world().first<findObjectivesSystem>();
        EXPECT_EQ(sleeper->checkingNoiseActive || sleeper->onSpotted, c.wakes);
        world().clear(true);
    }
}

TEST_F(hidingTest, whoeverIsNextInAFightIsNoticed) {
    makePlayer(
            R"({ "name": "guard", "template": "npc/guard", "localPosition": [0, 0, 7], "localRotation": [0, 180, 0] }, { "name": "friend", "template": "npc/friend", "localPosition": [1, 0, 4] }, )");
    const auto player = world().find("player/body");
    const auto isNoticed = [](const ref<sceneObject>& who) {
        return world().first<factionSystem>()->isCharacterDetectedAsEnemyByOtherFaction(who);
    };
    EXPECT_TRUE(isNoticed(world().find("friend/body")));
    EXPECT_FALSE(isNoticed(player));
    applyDamage::killCharacter(world().find("friend/body"));
    play(0.5f);
    EXPECT_TRUE(isNoticed(player));
}

using grassTest = testScene;

TEST_F(grassTest, itsCornersStandInOrder) {
    const auto zone =
            build(R"({ "name": "grass", "hideFromEnemiesSystem": { "newPositionOffset": [2, 1] } })")->get<hideFromEnemiesSystem>();
    for (const int after : {-1, -1, 0}) zone->addNewVertex(after);
    const auto corners = zone->vertexPosition;
    ASSERT_EQ(corners.size(), 3u);
    EXPECT_EQ(corners[1]->localPosition(), corners[0]->localPosition());
    EXPECT_EQ(corners[2]->localPosition(), vector3(2, 0, 1));
    for (int i = 0; i < 3; ++i) EXPECT_EQ(corners[i]->object().name + toText(corners[i]->siblingIndex()), "00" + toText(i + 1) + toText(i));
    zone->removeVertex(0);
    EXPECT_FALSE(corners[0]);
    EXPECT_EQ(zone->vertexPosition.size(), 2u);
}

using noiseTest = testScene;

TEST_F(noiseTest, aHardFallCarriesFurtherAndOnlyOnce) {
    build(R"([ { "name": "managers", "mainManagerAdministrator": {} }, { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [10, 1, 10] } },
        { "name": "bottle", "localPosition": [0, 8, 0], "sphereCollider": { "radius": 0.1 }, "rigidBody": {},
          "noiseSystem": { "useNoise": true, "usedOnRigidbody": true, "noiseRadius": 2, "noiseExpandSpeed": 3, "useRigidbodyCollisionSpeed": true, "maxCollisionSpeedValue": 5, "enableOnlyUsedByPlayer": true } },
        { "name": "shown", "noiseMeshSystem": { "noiseMeshTemplate": "../ball" } }, { "name": "ball", "localScale": [0, 0, 0] } ])");
    const auto bottle = world().find("bottle")->get<noiseSystem>();
    const auto parent = [] { return world().find("Noise Mesh Parent"); };
    float widest = 0;
    for (int i = 0; i < 150; ++i) {
        frames(1);
        for (const auto& child : parent()->transform.children()) widest = std::max(widest, child->localScale().x);
    }
    EXPECT_NEAR(widest, 7, 0.3f);  // 2 m, and 5 more
    EXPECT_FALSE(bottle->useNoise);
    EXPECT_TRUE(parent()->transform.children().empty());
}
