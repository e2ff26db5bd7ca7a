#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "damage/health.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/texture.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/asset.h"
#include "platform/scene/scene.h"
#include "platform/ui/uiRawImage.h"
#include "tests/weapons/armed.h"
#include "ui/menuPause.h"
#include "world/map/playerScreenObjectivesSystem.h"
#include <functional>

/// People are on a layer of their own, which nobody thinks of who names their tag and a distance.
TEST_F(armedTests, aWeaponThatHeedsTagsHeedsPeople) {
    for (const std::string what : {"fires by itself", "spares them", "marks them"}) {
        makePlayer("armedPlayer", R"({ "name": "guard", "template": "npc/asleep", "localPosition": [0, 0.05, 10] })");
        arms->playerCameraManager->inputChangeCameraView(), seconds(1);
        playerWeaponSystem& its = gun();
        weaponInfo& how = its.weaponSettings;
        how.autoShootOnTag = what == "fires by itself", how.avoidShootAtTag = what == "spares them",
        its.canMarkTargets = arms->canMarkTargets = what == "marks them";
        how.autoShootTagList = how.avoidShootTagList = its.tagListToMarkTargets = {"enemy"};
        how.maxDistanceToRaycast = how.avoidShootMaxDistanceToRaycast = its.maxDistanceToMarkTargets = 50;
        its.canMarkTargetsOnFirstPerson = true, its.markTargetName = "Enemy";
        draw();
        EXPECT_TRUE(its.getProjectilesInMagazine() < 30 || arms->avoidShootCurrentlyActive
                || !arms->playerScreenObjectivesManager->objectiveList.empty())
                << what;
        world().clear(true);
    }
}

/// Others ask at any time: the last wish counts, and one weapon is in hand.
TEST_F(armedTests, aWishDuringAChangeReplacesItsGoal) {
    makePlayer();
    for (const float wait : {0.02f, 0.2f, 0.5f, 0.8f, 1.2f})
        for (const char* second : {"Rifle", "Pistol"}) {
            SCOPED_TRACE(toText(wait) + " s, then " + second);
            arms->selectWeaponByName("Rifle", true);
            seconds(3);
            ASSERT_TRUE(weapon().carryingWeapon);
            arms->changeCurrentWeaponByName("Pistol");
            seconds(wait);
            arms->changeCurrentWeaponByName(second);
            seconds(4);
            EXPECT_EQ(arms->currentWeaponName, second);
            EXPECT_EQ(std::count_if(arms->weaponsList.begin(), arms->weaponsList.end(),
                              [](const auto& w) { return w->carryingWeapon || w->moving; }),
                    1);
            EXPECT_TRUE(weapon().carryingWeapon);
            EXPECT_LT(handsOff(), 0.05f);
            EXPECT_FALSE(arms->weaponsAreMoving());
        }
}

TEST_F(armedTests, whoFiresOrLoadsAsHeChangesMeansWhatComesUp) {
    makePlayer();
    const std::pair<bool, keyCode> cases[] = {{false, keyCode::R}, {false, keyCode::Mouse0}, {true, keyCode::Mouse0}};
    for (const auto& [toPair, key] : cases)
        for (const float wait : {0.02f, 0.2f, 0.4f, 0.6f, 0.8f}) {
            arms->selectWeaponByName("Rifle", true), seconds(3);
            const auto pistol = arms->getWeaponSystemByName("Pistol"), rifle = arms->getWeaponSystemByName("Rifle");
            pistol->weaponSettings.clipSize = rifle->weaponSettings.clipSize = 3;
            toPair ? arms->changeDualWeapons("Pistol", "Rifle") : arms->changeCurrentWeaponByName("Pistol");
            seconds(wait), tap(key), seconds(4);
            EXPECT_EQ(pistol->getProjectilesInMagazine(), key == keyCode::R ? 12 : 2) << wait << (toPair ? " s, to a pair" : " s");
            EXPECT_EQ(rifle->getProjectilesInMagazine(), 3) << wait;
        }
}

/// He has something else in mind then.
TEST_F(armedTests, whatComesBetweenForgetsWhatIsAskedOfTheNextWeapon) {
    const std::pair<const char*, std::function<void()>> all[] = {
            {"a pause", [&] { tap(keyCode::Escape), seconds(0.5f), tap(keyCode::Escape); }},
            {"the pockets", [&] { tap(keyCode::I), seconds(0.5f), tap(keyCode::I); }},
            {"a photograph", [&] { tap(keyCode::P), seconds(0.5f), tap(keyCode::P); }},
            {"a roll", [&] { tap(keyCode::LeftControl); }},
            {"death", [&] { part<health>()->killCharacter(), seconds(3), part<health>()->resurrect(); }},
            {"another change", [&] { arms->changeCurrentWeaponByName("Rifle"); }},
    };
    for (const float wait : {0.1f, 0.5f, 0.9f})
        for (const auto& [name, comes] : all) {
            world().clear(true), makePlayer();
            SCOPED_TRACE(toText(wait) + " s, then " + name);
            arms->selectWeaponByName("Rifle", true), seconds(3);
            const auto rifle = arms->getWeaponSystemByName("Rifle"), pistol = arms->getWeaponSystemByName("Pistol");
            const int before = rifle->getProjectilesInMagazine() + pistol->getProjectilesInMagazine();
            arms->changeCurrentWeaponByName("Pistol"), seconds(wait);
            hands.tap(keyCode::Mouse0), frames(2);
            comes(), seconds(5);
            EXPECT_EQ(rifle->getProjectilesInMagazine() + pistol->getProjectilesInMagazine(), before);
        }
}

TEST_F(armedTests, aWeaponMadeWhileAnotherIsInHandLeavesItThere) {
    for (const bool first : {false, true}) {
        SCOPED_TRACE(first);
        makePlayer();
        const auto hidden = build(
                R"({ "name": "Musket", "active": false, "children": [ { "name": "Musket", "template": "weapons/rifle", "children": [ { "name": "weapon", "playerWeaponSystem": { "weaponSettings": { "Name": "Musket", "numberKey": 5 } } } ] } ] })");
        arms->useUsableWeaponTemplateInfoList = true;
        arms->usableWeaponTemplateInfoList = {std::make_shared<playerWeaponsManagerSettings::usableWeaponTemplateInfo>(
                playerWeaponsManagerSettings::usableWeaponTemplateInfo{"Musket", &hidden->transform.children()[0]->object()})};
        if (first) arms->playerCameraManager->inputChangeCameraView(), seconds(1);
        EXPECT_EQ(arms->isThirdPersonView, !first);
        draw();
        if (first) seconds(1);
        const auto size = arms->weaponsList.size();
        const vector3 where = weapon().weaponTransform->localPosition();
        ASSERT_TRUE(weapon().carryingWeapon);
        EXPECT_TRUE(arms->checkIfWeaponCanBePicked("Musket"));
        ASSERT_EQ(arms->weaponsList.size(), size + 1);
        seconds(0.5f);
        EXPECT_LT(distance(weapon().weaponTransform->localPosition(), where), 0.02f);
        EXPECT_TRUE(weapon().mainWeaponMeshTransform->object().isActiveInScene());
        if (!first) EXPECT_LT(handsOff(), 0.01f);
        const auto musket = arms->getIKWeaponSystem("Musket");
        EXPECT_FALSE(musket->weaponEnabled);
        EXPECT_TRUE(musket->mainWeaponMeshTransform);
        EXPECT_FALSE(musket->mainWeaponMeshTransform && musket->mainWeaponMeshTransform->object().isActiveInScene());
        EXPECT_TRUE(arms->pickWeapon("Musket"));
        seconds(4);
        EXPECT_EQ(arms->currentWeaponName, "Musket");
        EXPECT_TRUE(weapon().carryingWeapon);
        EXPECT_TRUE(musket->mainWeaponMeshTransform && musket->mainWeaponMeshTransform->object().isActiveInScene());
        if (!first) EXPECT_LT(handsOff(), 0.01f);
        if (first) arms->playerCameraManager->inputChangeCameraView(), seconds(1);
        arms->drawOrKeepWeapon(false);
        seconds(2);
        EXPECT_LT(distance(weapon().weaponTransform->position(), arms->getIKWeaponSystem("Rifle")->weaponTransform->position()), 0.02f)
                << "on the back";
        world().clear(true);
    }
}

TEST_F(armedTests, whoCrouchedAsTheViewChangedHoldsItWithBothHandsOnceUp) {
    makePlayer();
    const auto who = body->get<playerController>();
    arms->playerCameraManager->inputChangeCameraView(), seconds(1);
    draw(), seconds(1);
    who->inputCrouch(), seconds(1);
    EXPECT_TRUE(who->crouching);
    arms->playerCameraManager->inputChangeCameraView(), seconds(1);
    EXPECT_TRUE(weapon().carryingWeapon);
    EXPECT_TRUE(who->crouching);
    who->inputCrouch(), seconds(1.5f);
    EXPECT_FALSE(who->crouching);
    EXPECT_LT(handsOff(), 0.01f);
    aim();
    seconds(0.5f);
    EXPECT_LT(handsOff(), 0.01f);
}

TEST_F(armedTests, startsWithOneInHand) {
    for (const bool draws : {false, true}) {
        SCOPED_TRACE(draws);
        playerScene::makePlayer("armedPlayer", "",
                R"("children": [ { "name": "body", "playerWeaponsManager": { "startGameWithCurrentWeapon": true, "weaponToStartName": "Pistol" } } ])");
        arms = body->get<playerWeaponsManager>();
        arms->drawInitialWeaponSelected = draws;
        seconds(3);
        EXPECT_EQ(arms->currentWeaponName, "Pistol");
        EXPECT_EQ(weapon().carryingWeapon, draws);
        if (draws) EXPECT_LT(handsOff(), 0.01f);
        world().clear(true);
    }
}

/// Whoever writes a scene tries these by their names.
TEST_F(armedTests, settingsOfWeaponsDoWhatTheySay) {
    const auto make = [&](const char* player, const std::string& settings) {
        world().clear(true);
        playerScene::makePlayer(player, "", R"("children": [ { "name": "body", "playerWeaponsManager": { )" + settings + " } } ]");
        arms = body->get<playerWeaponsManager>();
        seconds(1);
    };
    make("armedPlayer", R"("drawAndAimWeaponIfFireButtonPressed": true)");
    hands.press(keyCode::Mouse0), seconds(2);
    EXPECT_TRUE(arms->isUsingWeapons() && arms->isAimingWeapons()) << "the trigger draws and raises it";
    hands.release(keyCode::Mouse0);

    make("playgroundPlayer", R"("startGameWithCurrentWeapon": true, "startWithFirstWeaponAvailable": true)");
    EXPECT_EQ(weapon().getWeaponSystemKeyNumber(), 1);

    for (const char* const player : {"armedPlayer", "playgroundPlayer"})
        for (const keyCode key : {keyCode::Alpha1, keyCode::L, keyCode::G}) {
            make(player, R"("generalWeaponsInputActive": false)");
            for (int i = 0; i < 2; ++i) tap(key), seconds(1.5f);
            EXPECT_FALSE(arms->isUsingWeapons()) << player << ": no key draws, " << static_cast<int>(key);
        }
}

TEST_F(armedTests, anEventChoosesOnlyWhatHeHasAndPutsTheOldOneAway) {
    makePlayer();
    draw();
    const auto expectOnly = [&](const std::string& name) {
        for (const auto& each : arms->weaponsList) EXPECT_EQ(each->carryingWeapon, each->getWeaponSystemName() == name);
    };
    arms->changeSingleWeapon("Bow"), seconds(3), expectOnly("Bow");
    arms->setWeaponByName("Pistol"), seconds(3), expectOnly("Pistol");
    arms->changeCurrentWeaponByName("Marksman"), seconds(3);
    EXPECT_EQ(arms->currentWeaponName, "Pistol");
}

/// The next one, which waited for the new view, came up in its place.
TEST_F(armedTests, whoThrowsOneAwayAndAsksForAnotherHasThatAlone) {
    makePlayer();
    arms->selectWeaponByName("Pistol", true), seconds(3);
    arms->playerCameraManager->inputChangeCameraView();
    arms->dropWeapon();
    arms->changeCurrentWeaponByName("Rifle"), seconds(3);
    EXPECT_EQ(arms->currentWeaponName, "Rifle");
}

TEST_F(armedTests, whoLowersItMayChangeItAtOnce) {
    makePlayer();
    draw(), aim();
    arms->inputStartOrStopAimWeapon(false), frames(2);
    ASSERT_TRUE(weapon().moving);
    arms->inputNextOrPreviousWeaponByButton(true);
    EXPECT_TRUE(arms->changingWeapon);
}

TEST_F(armedTests, helpWithTheAimTurnsToAFoeOnceAndLeavesALockAlone) {
    for (const bool first : {false, true}) {
        SCOPED_TRACE(first);
        makePlayer("armedPlayer",
                R"({ "name": "foe", "template": "characterBody", "tag": "enemy", "localPosition": [1, 0.05, 8], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
        const playerCamera& view = *arms->playerCameraManager;
        if (first) arms->playerCameraManager->inputChangeCameraView(), seconds(1);
        arms->useAimAssistInFirstPerson = arms->useAimAssistInThirdPerson = true;
        draw(), aim(), seconds(1);
        const transform& eye = view.mainCamera->object().transform;
        EXPECT_LT(angleBetween(eye.forward(), vector3{1, 1, 8} - eye.position()), 2);
        EXPECT_FALSE(view.lookingAtTarget);
        arms->inputStartOrStopAimWeapon(false), tap(keyCode::Tab), aim(), seconds(1);
        EXPECT_TRUE(view.lookingAtTarget);
        world().clear(true);
    }
}

TEST_F(armedTests, twoWeaponsOnOneKeyTakeTurnsInHand) {
    makePlayer();
    arms->getWeaponSystemByName("Pistol")->setNumberKey(1);
    const auto press = [&] {
        tap(keyCode::Alpha1), seconds(2.5f);
        return arms->isUsingWeapons() ? arms->currentWeaponName : "";
    };
    EXPECT_EQ(press(), "");
    for (const char* const name : {"Rifle", "Pistol", "Rifle"}) EXPECT_EQ(press(), name);
}

/// With its own reticle there is one; it took away the usual one and showed nothing.
TEST_F(armedTests, aWeaponsOwnPicturesAreOnTheScreen) {
    makePlayer();
    weaponInfo& how = gun().weaponSettings;
    how.useCustomReticle = true;
    how.regularCustomReticle = how.weaponIConHUD = assetNamed<texture>("textures/signs/pull.png");
    draw();
    const auto shows = [&](const ref<sceneObject>& part) { return part && part->isActiveInScene(); };
    EXPECT_TRUE(shows(arms->weaponCustomReticle) || shows(arms->weaponCursorRegular));
    EXPECT_TRUE(arms->currentWeaponIcon && shows(&arms->currentWeaponIcon->object()));
}

/// A thumb on the panel of weapons, while the other one walks.
TEST_F(armedTests, aSwipeAsideChangesTheWeapon) {
    hands.setTouchPlatform(true);
    makePlayer();
    arms->pauseManager->useTouchControls = true;
    arms->getIKWeaponSystem("Bow")->setWeaponEnabledState(false);
    draw();
    const auto swipe = [&](float way) {
        hands.placeFinger({100, 100}, 0);
        frames(2);
        hands.placeFinger({600, 100}, 1);
        arms->setTouchingMenuPanelState(true);
        frames(3);
        hands.placeFinger({600 + way, 100}, 1);
        frames(3);
        hands.liftFinger(1);
        frames(3);
        hands.liftFinger(0);
        seconds(4);
        return arms->currentWeaponName;
    };
    EXPECT_EQ(swipe(0), "Rifle") << "a tap";
    EXPECT_EQ(swipe(80), "Rifle") << "too short";
    EXPECT_EQ(swipe(81), "Pistol");
    EXPECT_TRUE(weapon().carryingWeapon);
    EXPECT_EQ(swipe(-81), "Rifle");
}

TEST_F(armedTests, theDelayToPutItAwayBeginsAfterADevice) {
    makePlayer();
    arms->keepWeaponAfterDelayThirdPerson = true;
    arms->keepWeaponDelay = 2;
    draw();
    body->get<playerController>()->setUsingDeviceState(true);
    seconds(3);
    arms->setUsingDeviceState(false);
    body->get<playerController>()->setUsingDeviceState(false);
    seconds(1);
    EXPECT_TRUE(arms->isUsingWeapons());
    aim();
    seconds(3);
    EXPECT_TRUE(arms->isUsingWeapons());
    arms->inputStartOrStopAimWeapon(false);
    seconds(4);
    EXPECT_FALSE(arms->isUsingWeapons());
}

TEST_F(armedTests, whoHasNoOtherWeaponInReachKeepsItInHand) {
    makePlayer();
    arms->getIKWeaponSystem("Bow")->setWeaponEnabledState(false);
    arms->getWeaponSystemByName("Pistol")->setNumberKey(40);
    draw();
    for (const bool next : {true, false}) {
        arms->inputNextOrPreviousWeaponByButton(next);
        frames(2);
        EXPECT_TRUE(arms->isPlayerCarringWeapon() && !arms->weaponsAreMoving());
    }
}

/// A ledge, a fall, a device.
TEST_F(armedTests, handsNeededDuringAChangeStayFreeUntilTheyAreGivenBack) {
    for (const bool atOnce : {false, true})
        for (const float wait : {0.f, 0.02f, 0.3f, 0.6f, 0.9f, 1.2f, 1.6f}) {
            SCOPED_TRACE((atOnce ? "at once " : "") + toText(wait));
            makePlayer();
            draw();
            arms->selectWeaponByName("Pistol", true);
            seconds(wait);
            EXPECT_TRUE(arms->isUsingWeapons() || arms->changingWeapon);
            atOnce ? arms->checkIfDisableCurrentWeapon() : arms->checkIfKeepSingleOrDualWeapon();
            for (int i = 0; i < 60; ++i) {
                frames(5);
                ASSERT_FALSE(arms->isUsingWeapons());
            }
            const auto inHand = [&] {
                return std::count_if(arms->weaponsList.begin(), arms->weaponsList.end(),
                        [](const auto& w) { return w->carryingWeapon || w->moving || w->carrying; });
            };
            EXPECT_EQ(inHand(), 0);
            arms->checkIfDrawSingleOrDualWeapon();
            seconds(3);
            EXPECT_EQ(inHand(), 1);
            EXPECT_EQ(arms->currentWeaponName, "Pistol");
            EXPECT_TRUE(weapon().carryingWeapon);
            EXPECT_LT(handsOff(), 0.05f);
            world().clear(true);
        }
}
