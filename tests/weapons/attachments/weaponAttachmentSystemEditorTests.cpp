#include "blocks/screenPoint.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "damage/health.h"
#include "platform/graphics/camera.h"
#include "platform/input/scriptedInput.h"
#include "platform/ui/canvas.h"
#include "tests/weapons/armed.h"
#include "ui/menuPause.h"
#include "weapons/attachments/weaponAttachmentSystem.h"

class editorTests : public armedTests {
protected:
    void makeArmed(bool firstPerson = false) {
        makePlayer();
        if (firstPerson) arms->playerCameraManager->changeTypeView(), seconds(0.5f);
        draw();
    }

    void open() { arms->inputEditWeaponAttachments(), seconds(2); }

    weaponAttachmentSystem& fitted() const { return *weapon().getWeaponAttachmentSystem(); }

    ref<sceneObject> sheet() const { return world().find("player/attachments/Weapon Attachments Menu (Rifle)"); }

    ref<transform> eyesParent() const { return arms->mainCamera->object().transform.parent(); }

    void expectOpen(bool state) const {
        const menuPause& menus = *arms->pauseManager;
        EXPECT_EQ(arms->isEditinWeaponAttachments(), state);
        EXPECT_EQ(weapon().editingAttachments, state);
        EXPECT_EQ(sheet() && sheet()->isActive(), state);
        EXPECT_EQ(menus.isIngameMenuOpened("Player Weapons Manager"), state);
        EXPECT_EQ(menus.playerMenuActive, state);
        if (!arms->playerIsDead)
            for (const auto what : {playerController::held::movement, playerController::held::headTracking})
                EXPECT_EQ(arms->playerManager->isHeld(what), state);
        EXPECT_FALSE(weapon().moving);
    }
};

TEST_F(editorTests, howeverItEndsAllIsAsBefore) {
    struct {
        const char* name;
        std::function<void()> end;
        bool stays;
    } const ends[] = {{"closed", [&] { arms->editWeaponAttachments(); }, true},
            {"paused", [&] { arms->pauseManager->pauseGame(), frames(2), arms->pauseManager->pauseGame(); }, true},
            {"put away", [&] { arms->disableCurrentWeapon(); }, false},
            {"another weapon", [&] { arms->changeCurrentWeaponByName("Pistol"), seconds(3); }, false},
            {"the other view",
                    [&] { arms->playerCameraManager->changeTypeView(), seconds(2), arms->playerCameraManager->changeTypeView(); }, true},
            {"weapons off", [&] { arms->setEnabled(false), frames(1), arms->setEnabled(true); }, true},
            {"dead", [&] { body->get<health>()->killCharacter(); }, false}};

    for (const bool firstPerson : {false, true})
        for (const bool half : {false, true})
            for (const auto& each : ends) {
                SCOPED_TRACE(std::string(each.name) + (firstPerson ? ", first person" : "") + (half ? ", half open" : ""));
                makeArmed(firstPerson);
                const vector3 carried = weapon().weaponTransform->localPosition();
                const ref<transform> home = eyesParent();
                open();
                expectOpen(true);
                EXPECT_GT(distance(weapon().weaponTransform->localPosition(), carried), 0.1f);
                EXPECT_EQ(eyesParent() == home, firstPerson);
                if (half) arms->inputEditWeaponAttachments(), seconds(2), arms->inputEditWeaponAttachments(), frames(3);
                each.end();
                seconds(2);
                expectOpen(false);
                EXPECT_EQ(eyesParent(), home);
                if (each.stays) {
                    EXPECT_LT(length(arms->mainCamera->object().transform.localPosition()), 0.001f);
                    EXPECT_LT(distance(weapon().weaponTransform->localPosition(), carried), 0.001f);
                    if (!firstPerson) EXPECT_LT(handsOff(), 0.02f);
                }
                world().clear(true);
            }
}

TEST_F(editorTests, aPlacesKeyGoesThroughWhatOneHas) {
    makeArmed();
    attachmentPlace& place = *fitted().attachmentInfoList[1];
    for (const char* name : {"Locked", "Long"}) {
        const auto& more = place.attachmentPlaceInfoList.emplace_back(std::make_shared<attachmentInfo>());
        more->Name = name;
        more->attachmentEnabled = more->Name != "Locked";
    }
    open();
    for (const int next : {1, 3, 0, 1}) {
        hands.press(keyCode::Alpha2), frames(1), hands.release(keyCode::Alpha2), frames(1);
        EXPECT_EQ(place.currentAttachmentSelectedIndex, next);
        EXPECT_EQ(place.attachmentIconManager->notAttachmentButton->attachmentSelectedIcon->isActive(), next == 0);
    }
}

TEST_F(editorTests, aPanelWithoutAPlaceBesideTheWeaponLiesOnTheFitting) {
    makeArmed();
    attachmentPlace& place = *fitted().attachmentInfoList[1];
    place.offsetAttachmentPlaceTransform = nullptr;
    open();
    const attachmentIcon& panel = *place.attachmentIconManager;
    const vector2 fitting =
            screenPoint(place.attachmentPlaceTransform->position(), arms->getMainCamera(), sheet()->getAbove<canvas>()).canvasPosition;
    EXPECT_LT(length(panel.iconRectTransform->anchoredPosition() - fitting), 1);
    EXPECT_FALSE(panel.attachmentLineTransform->object().isActive());
}

TEST_F(editorTests, canBringTheViewBeforeTheWeapon) {
    makeArmed();
    arms->setFirstPersonForAttachmentEditor = true;
    for (const bool cancels : {false, true}) {
        open();
        seconds(2);
        EXPECT_TRUE(arms->isFirstPersonActive());
        expectOpen(true);
        cancels ? arms->cancelWeaponAttachmentEditor(true) : arms->inputEditWeaponAttachments();
        seconds(3);
        EXPECT_FALSE(arms->isFirstPersonActive());
        expectOpen(false);
        EXPECT_TRUE(weapon().carryingWeapon);
        EXPECT_LT(handsOff(), 0.02f);
    }
}

TEST_F(editorTests, theViewOfAPairCanChangeForIt) {
    makeArmed();
    arms->changeDualWeapons("Pistol", "Rifle"), seconds(4);
    arms->setFirstPersonForAttachmentEditor = true;
    for (const bool cancels : {false, true}) {
        open();
        seconds(2);
        for (const auto& each : {arms->currentRightIKWeapon, arms->currentLeftIkWeapon})
            EXPECT_TRUE(arms->isFirstPersonActive() && each->editingAttachments && each->carryingWeapon);
        cancels ? arms->cancelWeaponAttachmentEditor(true) : arms->inputEditWeaponAttachments();
        seconds(4);
        for (const auto& each : {arms->currentRightIKWeapon, arms->currentLeftIkWeapon})
            EXPECT_TRUE(!arms->isFirstPersonActive() && !each->editingAttachments && each->carryingWeapon);
    }
}

TEST_F(editorTests, aBareWeaponMayHaveNothingToEdit) {
    makeArmed();
    fitted().canEditWeaponWithoutAttchments = false;
    open();
    expectOpen(false);
    fitted().setAttachmentState(true, 1, 0, "Silencer");
    open();
    expectOpen(true);
    fitted().setAttachmentState(false, 1, 0, "");
    open();  // it closes all the same
    expectOpen(false);
}

TEST_F(editorTests, inACrouchTheWeaponComesBackIntoTheHand) {
    makeArmed();
    arms->playerManager->crouch(), seconds(1);
    const vector3 carried = weapon().weaponTransform->localPosition();
    const ref<transform> hand = weapon().weaponTransform->parent();
    for (const bool cancels : {false, true}) {
        open();
        expectOpen(true);
        EXPECT_NE(weapon().weaponTransform->parent(), hand);
        cancels ? arms->cancelWeaponAttachmentEditor(true) : arms->inputEditWeaponAttachments();
        seconds(2);
        expectOpen(false);
        EXPECT_EQ(weapon().weaponTransform->parent(), hand);
        EXPECT_LT(distance(weapon().weaponTransform->localPosition(), carried), 0.001f);
    }
}

TEST_F(editorTests, theViewStandsStill) {
    makeArmed();
    open();
    const vector3 ahead = arms->mainCamera->object().transform.forward();
    float most = 0;
    for (int i = 0; i < 60; ++i) most = std::max(most, distance(arms->mainCamera->object().transform.forward(), ahead)), seconds(0.25f);
    EXPECT_LT(most, 0.05f);  // he breathes
}

TEST_F(editorTests, canOpenAtOnce) {
    makeArmed();
    fitted().useSmoothTransitionFreeCamera = false;
    const vector3 carried = weapon().weaponTransform->localPosition();
    for (const bool opens : {true, false}) {
        arms->inputEditWeaponAttachments(), frames(3);
        expectOpen(opens);
        EXPECT_LT(length(arms->mainCamera->object().transform.localPosition()), 0.001f);
        EXPECT_EQ(distance(weapon().weaponTransform->localPosition(), carried) > 0.1f, opens);
    }
}

TEST_F(editorTests, twoWeaponsAreEditedTogether) {
    makeArmed();
    arms->changeDualWeapons("Pistol", "Rifle"), seconds(4);
    ASSERT_TRUE(arms->usingDualWeapon && arms->isPlayerCarringWeapon());
    const ref<IKWeaponSystem> both[] = {arms->currentRightIKWeapon, arms->currentLeftIkWeapon};
    const ref<transform> home = eyesParent();
    for (const bool cancels : {false, true}) {
        const vector3 carried[] = {both[0]->weaponTransform->localPosition(), both[1]->weaponTransform->localPosition()};
        open();
        for (const auto& each : both)
            EXPECT_TRUE(each->editingAttachments
                    && world().find("player/attachments/Weapon Attachments Menu (" + each->getWeaponSystemName() + ")")->isActive());
        EXPECT_EQ(eyesParent(), both[0]->getThirdPersonAttachmentCameraPosition());
        cancels ? both[1]->getWeaponAttachmentSystem()->cancelWeaponAttachmentEditor() : arms->inputEditWeaponAttachments();
        seconds(2);
        EXPECT_FALSE(arms->isEditinWeaponAttachments() || arms->pauseManager->playerMenuActive);
        EXPECT_EQ(eyesParent(), home);
        for (int i = 0; i < 2; ++i)
            EXPECT_TRUE(!both[i]->editingAttachments && distance(both[i]->weaponTransform->localPosition(), carried[i]) < 0.001f);
    }
}
