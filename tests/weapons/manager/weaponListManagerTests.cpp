#include "abilities/effects/timeBullet.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "melee/grab/grabObjects.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/input/scriptedInput.h"
#include "platform/ui/uiText.h"
#include "tests/weapons/armed.h"
#include "ui/menuPause.h"
#include "weapons/attachments/simpleSniperSightSystem.h"
#include "weapons/manager/weaponListManager.h"
#include <functional>

class wheelTests : public armedTests {
protected:
    void makePlayer() {
        build(R"({ "template": "slowMotion" })");
        armedTests::makePlayer();
        wheel = body->get<weaponListManager>();
        view = world().find("player/rig")->get<playerCamera>();
    }

    /// From the middle of the screen; up is 0, and it goes round against the clock like the places.
    void pointTo(float degrees, float pixels) {
        const float angle = degrees * degreesToRadians;
        hands.placeMouse(vector2{640, 360} + vector2{-std::sin(angle), std::cos(angle)} * pixels);
        frames(3);
    }

    std::string chosen() const { return arms->weaponsList[arms->choosedWeapon]->getWeaponSystemName(); }

    ref<weaponListManager> wheel;
    ref<playerCamera> view;
};

TEST_F(wheelTests, theWeaponThatIsPointedAtComesToHandWhenTheWheelCloses) {
    makePlayer();
    hands.press(keyCode::U);
    frames(3);
    ASSERT_TRUE(wheel->selectingWeapon);
    const int count = arms->getNumberOfWeaponsAvailable();
    ASSERT_GT(count, 1);
    for (std::size_t i = 0; i < wheel->weaponSlotInfoList.size(); ++i) {
        const auto& slot = *wheel->weaponSlotInfoList[i];
        EXPECT_EQ(slot.slotActive, static_cast<int>(i) < count);
        if (slot.slotActive) EXPECT_NEAR(slot.slot->transform.localEulerAngles().z, 360.f / count * i, 0.01f);
    }
    EXPECT_LT(gameTime().scale, 1);
    pointTo(360.f / count, 10);  // too near to mean anything
    EXPECT_FALSE(wheel->slotArrow->object().isActive());
    pointTo(360.f / count, 150);
    EXPECT_TRUE(wheel->slotArrow->object().isActive());
    EXPECT_EQ(chosen(), "Rifle");
    hands.release(keyCode::U);
    seconds(2);
    EXPECT_EQ(chosen(), "Pistol");
    EXPECT_TRUE(arms->isPlayerCarringWeapon());
    EXPECT_EQ(gameTime().scale, 1);
    EXPECT_FALSE(body->get<playerController>()->playerMenuActive);
}

TEST_F(wheelTests, whoPointsBackToWhatHeHoldsKeepsThat) {
    makePlayer();
    draw();
    const std::string held = chosen();
    wheel->selectWeaponOnMenuClose = false;
    hands.press(keyCode::U), frames(3);
    for (const float place : {1.f, 0.f}) pointTo(place * 360 / arms->getNumberOfWeaponsAvailable(), 150);
    hands.release(keyCode::U), seconds(4);
    EXPECT_EQ(chosen(), held);
    EXPECT_TRUE(weapon().carryingWeapon);
}

/// He had both in his hands.
TEST_F(wheelTests, whoTakesAFirearmLetsGoOfWhatHeCarries) {
    for (const std::string thing : {"playground/carrying/crate", "blades/sword"}) {
        makePlayer();
        const auto carrying = body->get<grabObjects>();
        carrying->grabPhysicalObjectExternally(build(R"({ "template": ")" + thing + R"(", "localPosition": [0, 0.3, 1] })")), seconds(1);
        ASSERT_TRUE(carrying->isGrabbedObject());
        hands.press(keyCode::U), frames(3), pointTo(360.f / arms->getNumberOfWeaponsAvailable(), 150);
        hands.release(keyCode::U), seconds(3);
        EXPECT_TRUE(arms->isUsingWeapons());
        EXPECT_FALSE(carrying->isGrabbedObject()) << thing;
        world().clear(true);
    }
}

TEST_F(wheelTests, whoHasFoundAllWeaponsFindsThemOnTheWheel) {
    makePlayer();
    for (const auto& weapon : arms->weaponsList) weapon->setWeaponEnabledState(true);
    hands.press(keyCode::U), frames(3);
    EXPECT_EQ(std::ranges::count_if(wheel->weaponSlotInfoList, [](const auto& slot) { return slot->slotActive; }),
            arms->weaponsList.size());
    EXPECT_GT(wheel->weaponSlotInfoList.size(), arms->weaponsList.size()) << "a scene's own weapon has a place, too";
    for (const auto& slot : wheel->weaponSlotInfoList)
        if (slot->slotActive)
            EXPECT_EQ(slot->weaponAmmoText->text().empty(), !slot->weaponSystem->weaponSettings.weaponUsesAmmo) << slot->Name;
}

TEST_F(wheelTests, whoLetsGoWhileTheHandsAreBusyGetsTheWeaponAfterwards) {
    makePlayer();
    hands.press(keyCode::U);
    frames(3);
    pointTo(360.f / arms->getNumberOfWeaponsAvailable(), 150);
    arms->drawOrKeepWeapon(true);
    frames(12);
    hands.release(keyCode::U);
    seconds(3);
    EXPECT_EQ(chosen(), "Pistol");
    EXPECT_TRUE(arms->isPlayerCarringWeapon());
}

TEST_F(wheelTests, twoWeaponsArePointedAtHandByHand) {
    makePlayer();
    arms->storePickedWeaponsOnInventory = true;
    const float each = 360.f / arms->getNumberOfWeaponsAvailable();
    const auto choose = [&](float right, float left) {
        hands.press(keyCode::U);
        frames(3);
        hands.tap(keyCode::X);
        frames(3);
        pointTo(right, 150);
        hands.tap(keyCode::Z);
        frames(3);
        pointTo(left, 150);
        hands.release(keyCode::U);
        seconds(4);
    };
    choose(each, each * 2);  // nobody holds a bow beside a pistol
    EXPECT_FALSE(arms->isUsingDualWeapons() || wheel->usingDualWepaon);
    EXPECT_EQ(chosen(), "Bow");
    choose(each, 0);
    EXPECT_TRUE(arms->isUsingDualWeapons() && wheel->usingDualWepaon);
    EXPECT_EQ(arms->currentRighWeaponName + " " + arms->currentLeftWeaponName, "Pistol Rifle");
    EXPECT_TRUE(arms->isPlayerCarringWeapon());
    hands.press(keyCode::U);  // the left one into the right hand: it alone
    frames(3);
    pointTo(0, 150);
    hands.release(keyCode::U);
    seconds(4);
    EXPECT_FALSE(arms->isUsingDualWeapons() || wheel->usingDualWepaon);
    EXPECT_EQ(chosen(), "Rifle");
    EXPECT_TRUE(arms->isPlayerCarringWeapon());
    EXPECT_LT(handsOff(), 0.05f);
}

TEST_F(wheelTests, nothingOfAnOpenWheelOutlivesItsPlayer) {
    makePlayer();
    hands.press(keyCode::U);
    frames(3);
    pointTo(120, 150);
    for (const auto& weapon : arms->weaponsList) weapon->setWeaponEnabledState(false);
    body->get<health>()->killByButton();
    seconds(0.5f);
    EXPECT_FALSE(wheel->selectingWeapon);
    EXPECT_EQ(gameTime().scale, 1);
    EXPECT_FALSE(world().find("player/menus")->get<menuPause>()->isIngameMenuOpened("Weapon List Manager"));
}

TEST_F(wheelTests, aFingerLiftedInAPauseOpensNothingAfterwards) {
    hands.setTouchPlatform(true);
    build(R"({ "name": "game", "gameManager": {} })");
    makePlayer();
    const auto menus = world().find("player/menus")->get<menuPause>();
    if (!menus->isUsingTouchControls()) menus->switchControls();
    const auto hold = [&](bool itsButton) {
        if (itsButton) wheel->setTouchingMenuPanelState(true);
        hands.placeFinger({700, 500});
        seconds(0.5f);
    };
    hold(true);
    EXPECT_TRUE(wheel->selectingWeapon);
    menus->setMenuPausedState(true);
    ASSERT_TRUE(menus->isGamePaused());
    frames(2);
    hands.liftFinger();
    frames(2);
    menus->setMenuPausedState(false);
    frames(2);
    hold(false);
    EXPECT_FALSE(wheel->selectingWeapon);
    hands.liftFinger();
    frames(2);
    hold(true);
    EXPECT_TRUE(wheel->selectingWeapon);
}

TEST_F(wheelTests, aScopeShowsFarThingsForAsLongAsOneAims) {
    for (const bool firstPerson : {false, true}) {
        SCOPED_TRACE(firstPerson);
        makePlayer();
        if (firstPerson) view->changeCameraToThirdOrFirstView();
        draw();
        gun().weaponSettings.sniperSightFirstPersonEnabled = gun().weaponSettings.sniperSightThirdPersonEnabled = true;
        const auto sight = body->get<simpleSniperSightSystem>();
        const float usual = view->getMainCameraCurrentFov();
        aim();
        EXPECT_TRUE(sight->sniperSightPanelSceneObject->isActive());
        EXPECT_NEAR(view->getMainCameraCurrentFov(), 10, 0.01f);
        for (const char* const cross : {"regular", "close"})
            EXPECT_FALSE(world().find(std::string("player/hud/sights/") + cross)->isActive());  // the scope has its own
        arms->aimCurrentWeapon(true);                                                           // again
        if (firstPerson) {                                                                      // lower, but still through the scope
            body->get<playerController>()->crouch();
            seconds(0.5f);
            EXPECT_NEAR(view->getMainCameraCurrentFov(), 10, 0.01f);
            EXPECT_LT(view->pivotCameraTransform->localPosition().y, 1.2f);
            body->get<playerController>()->crouch();
            seconds(0.5f);
        }
        const transform& eye = view->mainCamera->object().transform;
        const auto plate = build(
                R"({ "name": "plate", "meshRenderer": { "mesh": "sphere 0.15" }, "sphereCollider": { "radius": 0.15 }, "health": {} })");
        plate->transform.setPosition(eye.position() + eye.forward() * 11);
        frames(2);
        gun().weaponSettings.automatic = false;
        arms->inputHoldOrReleaseShootWeapon(true);
        frames(3);
        arms->inputHoldOrReleaseShootWeapon(false);
        seconds(0.5f);
        EXPECT_LT(plate->get<health>()->healthAmount, 100);  // where the cross lies
        arms->inputStartOrStopAimWeapon(false);
        seconds(1);
        EXPECT_FALSE(sight->sniperSightPanelSceneObject->isActive());
        EXPECT_EQ(view->getCurrentStateName(), firstPerson ? "First Person" : "Third Person");
        EXPECT_NEAR(view->getMainCameraCurrentFov(), usual, 0.01f);
        world().clear(true);
    }
}

TEST_F(wheelTests, aScopeMayCloseInSmoothly) {
    makePlayer();
    draw();
    gun().weaponSettings.sniperSightThirdPersonEnabled = true;
    const auto sight = body->get<simpleSniperSightSystem>();
    sight->changeFovSmoothly = true, sight->changeFovSpeed = 50;
    arms->inputStartOrStopAimWeapon(true), seconds(0.4f);
    EXPECT_GT(view->getMainCameraCurrentFov(), 20);
    seconds(1.5f);
    EXPECT_NEAR(view->getMainCameraCurrentFov(), 10, 0.01f);
}

TEST_F(wheelTests, whateverLowersTheWeaponTakesTheEyeFromTheScope) {
    const std::vector<std::pair<const char*, std::function<void()>>> cases{
            {"fixed view",
                    [&] {
                        const auto fixed = std::make_shared<cameraAxis>();
                        fixed->axis = fixed->cameraPosition =
                                ref<transform>(&build(R"({ "name": "fixed", "localPosition": [0, 3, -6] })")->transform);
                        view->setCameraToFreeOrLocked(playerCamera::typeOfCamera::locked, fixed);
                    }},
            {"death", [&] { body->get<health>()->killByButton(); }}, {"dropped", [&] { arms->dropWeapon(); }},
            {"put away", [&] { arms->drawOrKeepWeapon(false); }},
            {"wheel", [&] { hands.press(keyCode::U), frames(3), pointTo(120, 150), hands.release(keyCode::U); }},
            {"character off", [&] { body->get<playerWeaponsManager>()->setEnabled(false); }}};
    for (const bool firstPerson : {false, true})
        for (const auto& [name, lower] : cases) {
            SCOPED_TRACE(std::string(name) + (firstPerson ? " first" : " third"));
            makePlayer();
            if (firstPerson) view->changeCameraToThirdOrFirstView();
            draw();
            gun().weaponSettings.sniperSightFirstPersonEnabled = gun().weaponSettings.sniperSightThirdPersonEnabled = true;
            aim();
            const auto sight = body->get<simpleSniperSightSystem>();
            EXPECT_TRUE(sight->sniperSightActive);
            EXPECT_NEAR(view->getMainCameraCurrentFov(), 10, 0.01f);
            lower();
            seconds(2);
            EXPECT_FALSE(sight->sniperSightActive || sight->sniperSightPanelSceneObject->isActive());
            EXPECT_GT(view->getMainCameraCurrentFov(), 50);
            EXPECT_EQ(view->getCurrentStateName().find("Sniper"), std::string::npos);
            for (const auto& mesh : view->mainCamera->object().allBelow<meshRenderer>())
                EXPECT_TRUE(mesh->isEnabled()) << mesh->object().name;
            world().clear(true);
        }
}

TEST_F(wheelTests, theWheelCanBeAllowedLater) {
    build(R"([ { "template": "slowMotion" }, { "template": "input/actions" }, { "name": "player", "template": "armedPlayer", "children": [ { "name": "body", "weaponListManager": { "weaponListManagerEnabled": false } } ] } ])");
    seconds(0.5f);
    wheel = world().find("player/body")->get<weaponListManager>();
    wheel->setWeaponListManagerEnabledState(true);
    hands.press(keyCode::U), frames(3);
    EXPECT_TRUE(wheel->selectingWeapon);
}

TEST_F(wheelTests, switchedOffInTheMiddleItsPlacesAreAsLargeAsEver) {
    makePlayer();
    hands.press(keyCode::U), frames(3);
    for (const float x : {-130.f, 130.f}) hands.placeMouse({640 + x, 285}), seconds(0.1f);
    body->setActive(false), hands.release(keyCode::U), frames(2), body->setActive(true);
    seconds(1);
    for (const auto& slot : wheel->weaponSlotInfoList) EXPECT_EQ(slot->slotCenter->localScale().x, 1) << slot->Name;
}

TEST_F(wheelTests, aFingerRestsAsLongInSlowMotion) {
    hands.setTouchPlatform(true);
    build(R"({ "name": "game", "gameManager": {} })");
    makePlayer();
    const auto menus = world().find("player/menus")->get<menuPause>();
    if (!menus->isUsingTouchControls()) menus->switchControls();
    wheel->timeBulletManager->setBulletTimeState(true, 0.1f);
    wheel->setTouchingMenuPanelState(true);
    hands.placeFinger({700, 500});
    seconds(0.5f);
    EXPECT_TRUE(wheel->selectingWeapon);
}

TEST_F(wheelTests, aThumbChoosesByAShortPushFromWhereItRests) {
    hands.setTouchPlatform(true);
    build(R"({ "name": "game", "gameManager": {} })");
    makePlayer();
    const auto menus = world().find("player/menus")->get<menuPause>();
    if (!menus->isUsingTouchControls()) menus->switchControls();
    const float each = 360.f / arms->getNumberOfWeaponsAvailable() * degreesToRadians;
    const auto push = [&](float angle) {
        const vector2 rest{1024, 424};
        wheel->setTouchingMenuPanelState(true);
        hands.placeFinger(rest), seconds(0.5f);
        hands.placeFinger(rest + vector2{-std::sin(angle), std::cos(angle)} * 50), frames(5);
        hands.liftFinger(), seconds(3);
        return chosen();
    };
    EXPECT_EQ(push(each), "Pistol");  // on the left
    EXPECT_EQ(push(each * 2), "Bow");
}
