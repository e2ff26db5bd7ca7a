#include "camera/playerCamera.h"
#include "input/playerInputManager.h"
#include "inventory/inventoryManager.h"
#include "platform/animation/animatorController.h"
#include "platform/input/scriptedInput.h"
#include "tests/support/hurtable.h"
#include "tests/weapons/armed.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/building/objectTransformData.h"
#include "weapons/building/weaponTransformInfoSystem.h"
#include "weapons/manager/weaponAnimatorSystem.h"

/// What two hands do with one weapon, or each with its own.
class gripsTests : public armedTests {
protected:
    void make(bool first = false) {
        makePlayer();
        if (first) arms->playerCameraManager->inputChangeCameraView(), seconds(1);
    }

    void makeWithPockets() {
        playerScene::makePlayer("playgroundPlayer");
        arms = body->get<playerWeaponsManager>();
        seconds(1);
    }

    void takeTwo() { arms->changeDualWeapons("Pistol", "Rifle"), seconds(4); }

    void edit(float time) { arms->inputEditWeaponAttachments(), seconds(time); }
};

/// Whoever opens a menu meanwhile finds two weapons in his hands afterwards, as he would find one.
TEST_F(gripsTests, aPairComesUpAlsoBehindAMenu) {
    const auto pockets = [&](bool state) { arms->playerInventoryManager->openOrCloseInventory(state); };
    const std::pair<const char*, std::function<void()>> cases[] = {
            {"asked for, then the pockets",
                    [&] { draw(), arms->drawDualWeaponsIfNotCarryingWeapons(), seconds(0.2f), pockets(true), seconds(3), pockets(false); }},
            {"an act ends behind them",
                    [&] {
                        takeTwo(), arms->checkIfKeepSingleOrDualWeapon(), seconds(2), pockets(true), arms->checkIfDrawSingleOrDualWeapon(),
                                seconds(1), pockets(false);
                    }},
            {"asked for while fittings are changed", [&] { draw(), edit(2), takeTwo(); }}};
    for (const auto& [what, happens] : cases) {
        SCOPED_TRACE(what);
        makeWithPockets();
        happens();
        seconds(3);
        EXPECT_TRUE(arms->usingDualWeapon && arms->isPlayerCarringWeapon());
        world().clear(true);
    }
}

/// Two weapons are put away for something else; what he has chosen, or still has, comes up after it.
TEST_F(gripsTests, afterAPairComesWhatIsChosenByThen) {
    for (const bool sells : {false, true}) {
        SCOPED_TRACE(sells ? "one is sold" : "the bow is chosen");
        make();
        takeTwo();
        arms->checkIfKeepSingleOrDualWeapon(), seconds(2);
        sells ? arms->unequipWeapon("Pistol", false) : arms->changeCurrentWeaponByName("Bow");
        const std::string chosen = arms->currentWeaponName;
        arms->checkIfDrawSingleOrDualWeapon(), seconds(3);
        EXPECT_TRUE(arms->isPlayerCarringWeapon() && !arms->usingDualWeapon);
        EXPECT_EQ(arms->currentWeaponName, chosen);
        world().clear(true);
    }
}

TEST_F(gripsTests, oneOfAPairIsPutAwayAndTheOtherOneFires) {
    for (const bool first : {false, true}) {
        SCOPED_TRACE(first ? "first person" : "third person");
        make(first);
        takeTwo();
        arms->drawRightWeapon(), seconds(2);
        IKWeaponSystem &gone = *arms->currentRightIKWeapon, &stays = *arms->currentLeftIkWeapon;
        ASSERT_TRUE(!gone.carryingWeapon && stays.carryingWeapon);
        EXPECT_TRUE(arms->weaponCursorRegular->isActiveInScene());
        const int holstered = gone.getProjectilesInMagazine(), held = stays.getProjectilesInMagazine();
        arms->inputHoldOrReleaseShootRightWeapon(true), seconds(0.6f), arms->inputHoldOrReleaseShootRightWeapon(false);
        arms->inputHoldOrReleaseShootLeftWeapon(true), seconds(0.6f), arms->inputHoldOrReleaseShootLeftWeapon(false);
        EXPECT_EQ(gone.getProjectilesInMagazine(), holstered);
        EXPECT_LT(stays.getProjectilesInMagazine(), held);
        world().clear(true);
    }
}

TEST_F(gripsTests, aWeaponMadeForTheLeftHandAloneStaysInBoth) {
    make();
    arms->setWeaponByName("Pistol");
    weapon().thirdPersonWeaponInfo->rightHandDualWeaopnInfo = {};
    draw();
    arms->inputSetCurrentWeaponAsOneOrTwoHandsWield(), seconds(1);
    aim();
    EXPECT_LT(handsOff(), 0.03f);
}

/// In one hand it may hang down until it is aimed.
TEST_F(gripsTests, whatIsLeftOfAPairIsHeldAsWhatItIsNow) {
    make();
    for (const auto& each : arms->weaponsList)
        each->thirdPersonWeaponInfo->rightHandDualWeaopnInfo.deactivateIKIfNotAiming =
                each->thirdPersonWeaponInfo->leftHandDualWeaponInfo.deactivateIKIfNotAiming = true;
    takeTwo();
    arms->unequipWeapon("Pistol", true), seconds(4);
    ASSERT_TRUE(weapon().carryingWeapon && !arms->usingDualWeapon);
    EXPECT_LT(handsOff(), 0.03f);
}

/// Their reserve lies there, so what is given goes there.
TEST_F(gripsTests, roundsForWhoHasThemInThePocketsGoThere) {
    makeWithPockets();
    arms->addAmmoToCurrentWeapon(10);
    EXPECT_EQ(weapon().getAmmoText(), "30/130");
    arms->addAmmoForAllWeapons(5);
    EXPECT_EQ(weapon().getAmmoText(), "30/135");
    EXPECT_EQ(arms->playerInventoryManager->getInventoryObjectAmountByName("Rifle Ammo"), 135);
}

TEST_F(gripsTests, roundsCanBeTakenAwayButNotMoreThanThereAre) {
    for (const bool fromPockets : {false, true}) {
        world().clear(true);
        fromPockets ? makeWithPockets() : make();
        arms->addAmmoToCurrentWeapon(-30);
        EXPECT_EQ(weapon().getAmmoText(), "30/90");
        arms->addAmmoToCurrentWeapon(-300);
        EXPECT_EQ(weapon().getAmmoText(), "30/0");
    }
}

/// By an object that stands above the player in the scene, at its start.
TEST_F(gripsTests, theFirstWeaponIsThereForWhoeverStartsBefore) {
    playerScene::makePlayer("armedPlayer");
    arms = world().find("player/body")->get<playerWeaponsManager>();
    arms->addAmmoToCurrentWeapon(10);
    arms->enableAllAttachmentsInCurrentWeapon();
    seconds(1);
    EXPECT_EQ(weapon().getAmmoText(), "30/130");
    EXPECT_FALSE(weapon().pickupAttachment("Scope")) << "it is there";
}

// While fittings are changed

TEST_F(gripsTests, theFreeHandComesBackWithAllThatIsOnIt) {
    make();
    draw();
    edit(2), edit(0.02f);
    body->setActive(false), frames(2), body->setActive(true), seconds(1);
    EXPECT_LT(length(weapon().thirdPersonWeaponInfo->leftHandMesh->transform.localPosition()), 0.001f) << "switched off on its way";
    world().clear(true);

    make(true);
    draw();
    IKWeaponInfo& info = *weapon().firstPersonWeaponInfo;
    const auto watch = build(R"({ "name": "watch" })");
    info.extraLeftHandMesh = watch;
    info.extraLeftHandMeshParent = info.leftHandMesh->transform.parent();
    watch->transform.setParent(info.extraLeftHandMeshParent, false);
    edit(2), edit(2);
    EXPECT_LT(length(watch->transform.localPosition()), 0.001f);
}

TEST_F(gripsTests, aWeaponOnItsHolsterIsNotHeldUp) {
    make();
    const vector3 place = weapon().weaponTransform->localPosition();
    arms->editWeaponAttachments(), seconds(1);
    EXPECT_LT(distance(weapon().weaponTransform->localPosition(), place), 0.001f);
}

TEST_F(gripsTests, theKeyboardChangesTheFittingsOfWhoHasIt) {
    make();
    arms->playerInput->playerID = 2;
    draw(), edit(2);
    hands.tap(keyCode::Alpha2), frames(2);
    EXPECT_EQ(weapon().getWeaponAttachmentSystem()->attachmentInfoList[1]->currentAttachmentSelectedIndex, 0);
}

TEST_F(gripsTests, aBlowMeetsWhatIsAheadHoweverWideItIs) {
    make(true);
    build(R"({ "name": "wall", "localPosition": [4, 1.5, 0.75], "boxCollider": { "size": [12, 3, 0.2] }, "hurtable": {} })");
    draw();
    weapon().firstPersonWeaponInfo->useCapsuleRaycast = true;
    arms->inputWeaponMeleeAttack(), seconds(1);
    EXPECT_EQ(world().find("wall")->get<hurtable>()->hits, 1);
}

TEST_F(gripsTests, theClipOfLoweringIsSeen) {
    make(true);
    draw();
    const auto clips = weapon().weaponSceneObject->add<weaponAnimatorSystem>();
    clips->mainIKWeaponSystem = &weapon();
    clips->enableOrDisableWeaponAnimator(true);
    animatorController controller;
    controller.layers.push_back(std::make_shared<animatorController::layer>());
    for (const char* name : {"Idle", "Aim In", "Aim Out"})
        controller.layers[0]->states.emplace_back(std::make_shared<animatorController::state>())->name = name;
    clips->weaponAnimator = weapon().weaponSceneObject->add<animator>();
    clips->weaponAnimator->setController(&controller);
    weapon().firstPersonWeaponInfo->aimMovementSpeed = 2;
    aim();
    arms->inputStartOrStopAimWeapon(false), seconds(0.3f);
    EXPECT_TRUE(clips->weaponAnimator->isInState("Aim Out"));
    seconds(0.5f);
    EXPECT_TRUE(clips->weaponAnimator->isInState("Idle"));
}

TEST_F(gripsTests, aPlaceThatHasGoneLeavesTheOthersAlone) {
    const auto rig = build(
            R"({ "name": "rig", "weaponTransformInfoSystem": {}, "children": [ { "name": "aim", "localPosition": [1, 0, 0] }, { "name": "run" }, { "name": "walk", "localPosition": [3, 0, 0] } ] })");
    auto& tool = *rig->get<weaponTransformInfoSystem>();
    weaponTransformData stored;
    tool.mainWeaponTransformData = &stored;
    tool.newListToAddParent = &rig->transform;
    tool.addNewList();
    tool.copyTransformValuesToBuffer();
    world().destroyNow(world().find("rig/run"));
    transform& walk = world().find("rig/walk")->transform;
    walk.setLocalPosition({});
    EXPECT_NO_THROW(tool.pasteTransformValuesToBuffer());
    EXPECT_EQ(walk.localPosition().x, 3);
    EXPECT_NO_THROW(tool.copyTransformValuesToBuffer());
}
