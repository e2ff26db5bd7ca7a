#include "blocks/named.h"
#include "camera/playerCamera.h"
#include "devices/core/moveCameraToDevice.h"
#include "inventory/inventoryManager.h"
#include "platform/graphics/camera.h"
#include "tests/weapons/armed.h"
#include "weapons/attachments/laserAttachment.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/weaponSystem.h"
#include <functional>

class attachmentsTests : public armedTests {
protected:
    void makeArmed() {
        makePlayer();
        for (const std::string name : {"Rifle", "Pistol"}) arms->getIKWeaponSystem(name)->enableAllAttachments();
        choose("", "Sight"), choose("", "Muzzle"), choose("", "Guard"), choose("", "Rail"), choose("", "Magazine");
    }

    weaponAttachmentSystem& fitted() const { return *weapon().getWeaponAttachmentSystem(); }

    attachmentPlace& place(const std::string& name) const { return *firstNamed(fitted().attachmentInfoList, name); }

    attachmentInfo& option(const std::string& itsPlace) const { return *place(itsPlace).attachmentPlaceInfoList.at(0); }

    /// Nothing with an empty name.
    void choose(const std::string& option, const std::string& place) const {
        for (std::size_t i = 0; i < fitted().attachmentInfoList.size(); ++i)
            if (fitted().attachmentInfoList[i]->Name == place) fitted().setAttachmentState(!option.empty(), static_cast<int>(i), 0, option);
    }
};

TEST_F(attachmentsTests, eachChangesTheWeaponAndGivesAllBack) {
    makeArmed();
    const weaponInfo& s = gun().weaponSettings;
    const float damage = s.projectileDamage;
    const int rounds = s.clipSize + s.remainAmmo, size = s.ammoPerClip;

    struct {
        const char *option, *place;
        std::function<bool()> works;
    } const cases[] = {{"Scope", "Sight", [&] { return gun().isUsingSight() && !s.useProjectileSpread; }},
            {"Silencer", "Muzzle", [&] { return s.projectileDamage < damage; }},
            {"Fore Grip", "Guard", [&] { return !weapon().useShotShakeInThirdPerson; }},
            {"Large Magazine", "Magazine", [&] { return s.ammoPerClip == 45; }}};

    for (const auto& each : cases) {
        SCOPED_TRACE(each.option);
        EXPECT_FALSE(each.works());
        choose(each.option, each.place);
        EXPECT_TRUE(each.works());
        choose("", each.place);
        EXPECT_FALSE(each.works());
    }
    arms->magazineExtraSizeStat = 5;
    choose("Large Magazine", "Magazine");
    gun().manualReload();
    seconds(3);
    EXPECT_EQ(s.clipSize, 50);
    choose("", "Magazine");
    EXPECT_EQ(s.clipSize, size + 5);
    EXPECT_EQ(s.clipSize + s.remainAmmo, rounds);
}

TEST_F(attachmentsTests, whatGoesLeavesAloneWhatAnotherPlaceHasChanged) {
    makeArmed();
    const float damage = gun().weaponSettings.projectileDamage;
    attachmentInfo& grip = option("Guard");
    grip.activateEvent.bindWithArgument(gun().object().get<playerWeaponSystem>(), "setProjectileDamage", 40.f);
    grip.deactivateEvent.bindWithArgument(gun().object().get<playerWeaponSystem>(), "setOriginalProjectileDamage", {});
    choose("Fore Grip", "Guard");
    EXPECT_EQ(gun().weaponSettings.projectileDamage, 40);
    choose("Silencer", "Muzzle");
    choose("", "Muzzle");
    EXPECT_EQ(gun().weaponSettings.projectileDamage, 40);
    choose("Silencer", "Muzzle");
    choose("", "Guard");
    EXPECT_NEAR(gun().weaponSettings.projectileDamage, damage * 0.9f, 1e-4f);
    fitted().setAttachmentInitialState();
    EXPECT_NEAR(gun().weaponSettings.projectileDamage, damage * 0.9f, 1e-4f);
}

TEST_F(attachmentsTests, aLaserShinesOnlyInTheHands) {
    makeArmed();
    const auto laser = option("Rail").attachmentSceneObject->getBelow<laserAttachment>(true);
    const auto expect = [&](bool shines, const char* when) { EXPECT_EQ(laser->laserEnabled, shines) << when; };
    choose("Laser", "Rail");
    expect(false, "chosen on the back");
    EXPECT_TRUE(option("Rail").attachmentSceneObject->isActive());
    draw();
    expect(true, "drawn");
    choose("Silencer", "Muzzle");
    arms->drawOrKeepWeapon(false);
    seconds(1.5f);
    expect(false, "put away");
    choose("", "Muzzle");
    expect(false, "something else goes");
    draw();
    choose("", "Rail");
    expect(false, "taken off");
}

TEST_F(attachmentsTests, whatOneFindsFitsOnce) {
    makePlayer();
    arms->useUniversalAttachments = false;
    EXPECT_FALSE(place("Sight").attachmentPlaceEnabled) << "there is nothing for it yet";
    EXPECT_FALSE(arms->pickupAttachment("Cannon", "Scope"));
    EXPECT_TRUE(arms->pickupAttachment("Rifle", "Scope"));
    EXPECT_TRUE(place("Sight").attachmentPlaceEnabled);
    EXPECT_TRUE(gun().isUsingSight());
    const auto ironSight = place("Sight").objectToReplace.at(0);
    EXPECT_FALSE(ironSight->isActive());
    EXPECT_FALSE(arms->pickupAttachment("Rifle", "Scope")) << "who has it keeps the second one's place free";
    choose("", "Sight");
    EXPECT_TRUE(ironSight->isActive());
}

TEST_F(attachmentsTests, oneThatNobodyCarriesCanBeSwitchedOff) {
    const auto onTheWall = build(R"({ "template": "weapons/rifle" })");
    frames(1);
    onTheWall->setActive(false);  // without a word
}

TEST_F(attachmentsTests, whatLiesAboutFitsSomethingThatOneHas) {
    makePlayer();
    for (const char* name : {"Scope", "Silencer", "Fore Grip", "Laser", "Large Magazine"})
        EXPECT_TRUE(arms->pickupAttachment("Rifle", name) || arms->pickupAttachment("Pistol", name)) << name;
}

TEST_F(attachmentsTests, whatOneFindsForAWeaponWaitsForIt) {
    makePlayer();
    arms->pickWeapon("Rifle");
    for (const char* name : {"Scope", "Large Magazine"}) {
        SCOPED_TRACE(name);
        arms->dropWeapon(), seconds(3);
        ASSERT_FALSE(arms->checkIfWeaponIsAvailable("Rifle"));
        EXPECT_TRUE(arms->pickupAttachment("Rifle", name));
        EXPECT_TRUE(arms->pickWeapon("Rifle"));
        seconds(3);
        EXPECT_FALSE(arms->pickupAttachment("Rifle", name)) << "it is there";
        arms->changeCurrentWeaponByName("Rifle"), seconds(3);
    }
    EXPECT_FALSE(gun().isUsingSight()) << "that has gone with the first one";
}

TEST_F(attachmentsTests, withoutChoosingThemTwoThatAreFoundDoNotBothWork) {
    makePlayer();
    fitted().setPickedAttachments = false;
    auto& options = place("Sight").attachmentPlaceInfoList;
    options.push_back(std::make_shared<attachmentInfo>());
    options.back()->Name = "Lens", options.back()->attachmentEnabled = false;
    for (const std::string name : {"Scope", "Lens"}) EXPECT_TRUE(arms->pickupAttachment("Rifle", name));
    EXPECT_FALSE(gun().isUsingSight());
    fitted().setAttachmentInitialState();  // as after a saved game
    EXPECT_TRUE(options[0]->currentlyActive);
    EXPECT_FALSE(options[1]->currentlyActive);
}

TEST_F(attachmentsTests, roundsOfALargerMagazineGoBackIntoThePockets) {
    playerScene::makePlayer("playgroundPlayer");
    arms = world().find("player/body")->get<playerWeaponsManager>();
    seconds(1);
    const auto all = [&] {
        return gun().weaponSettings.clipSize + arms->playerInventoryManager->getInventoryObjectAmountByName("Rifle Ammo");
    };
    const int before = all();
    arms->pickupAttachment("Rifle", "Large Magazine");
    draw();
    gun().manualReload();
    seconds(3);
    EXPECT_EQ(gun().weaponSettings.clipSize, 45);
    EXPECT_EQ(all(), before);
    choose("", "Magazine");
    EXPECT_EQ(gun().weaponSettings.clipSize, 30);
    EXPECT_EQ(all(), before);
    EXPECT_EQ(gun().weaponSettings.remainAmmo, before - 30);
}

TEST_F(attachmentsTests, aWeaponChangesHandsWithWhatIsFittedToIt) {
    makeArmed();
    const auto bare = fitted().getPersistanceAttachmentWeaponInfoList();
    choose("Scope", "Sight"), choose("Large Magazine", "Magazine");
    const auto full = fitted().getPersistanceAttachmentWeaponInfoList();
    for (const auto& each : bare)
        for (const auto& has : each->attachmentList) has->attachmentEnabled = false;
    for (const bool state : {false, true}) {
        fitted().initializeAttachmentValues(state ? full : bare);
        fitted().setAttachmentInitialState();
        EXPECT_EQ(gun().isUsingSight(), state);
        EXPECT_EQ(gun().weaponSettings.ammoPerClip, state ? 45 : 30);
        EXPECT_EQ(option("Sight").attachmentSceneObject->isActive(), state);
        EXPECT_EQ(place("Sight").attachmentPlaceEnabled, state);
    }
}

TEST_F(attachmentsTests, theFreeHandHoldsAForeGrip) {
    makeArmed();
    draw();
    const IKWeaponInfo& info = *weapon().thirdPersonWeaponInfo;
    const vector3 before = info.leftHandMesh->transform.localPosition();
    choose("Fore Grip", "Guard");
    seconds(0.5f);
    EXPECT_GT(distance(info.leftHandMesh->transform.localPosition(), before), 0.02f);
    EXPECT_LT(handsOff(), 0.01f);
    choose("", "Guard");
    seconds(0.5f);
    EXPECT_EQ(info.leftHandMesh->transform.localPosition(), before);
    EXPECT_LT(handsOff(), 0.01f);
}

TEST_F(attachmentsTests, aLauncherBelowTheBarrelFiresWithAKeyOfItsOwn) {
    makeArmed();
    const auto launcher = place("Guard").attachmentPlaceInfoList.at(1)->attachmentSceneObject->get<weaponSystem>();
    const auto pull = [&] {
        arms->inputActivateSecondaryActionOnPressDown(), arms->inputActivateSecondaryActionOnPressUp(), seconds(0.1f);
    };
    draw(), aim(), pull();
    EXPECT_EQ(launcher->weaponSettings.clipSize, 1) << "it is not there";
    choose("Launcher", "Guard");
    EXPECT_TRUE(arms->attachmentPanel->isActive());
    const int rounds = gun().weaponSettings.clipSize;
    pull();
    EXPECT_EQ(launcher->weaponSettings.clipSize, 0);
    EXPECT_EQ(gun().weaponSettings.clipSize, rounds);
    arms->changeCurrentWeaponByName("Pistol");
    seconds(3);
    EXPECT_FALSE(arms->attachmentPanel->isActive());
    const auto rifle = arms->getIKWeaponSystem("Rifle")->getWeaponAttachmentSystem();
    rifle->setAttachmentState(false, 0, 0, "");
    EXPECT_FALSE(arms->attachmentPanel->isActive()) << "the counter of a weapon on the back";
    arms->changeCurrentWeaponByName("Rifle");
    seconds(3);
    EXPECT_TRUE(arms->attachmentPanel->isActive());
}

TEST_F(attachmentsTests, aLauncherLoadsAsSoonAsOneAimsAndFiresForAsLongAsItsKeyIsDown) {
    for (const bool first : {false, true}) {
        SCOPED_TRACE(first ? "first person" : "third person");
        world().clear(true);
        makeArmed();
        if (first) tap(keyCode::V), seconds(1.5f);
        choose("Launcher", "Guard");
        const auto launcher = place("Guard").attachmentPlaceInfoList.at(1)->attachmentSceneObject->get<weaponSystem>();
        draw();
        launcher->weaponSettings.clipSize = 0;
        aim(), seconds(3.2f);
        EXPECT_EQ(launcher->weaponSettings.clipSize, 1);
        launcher->weaponSettings.automatic = true;
        launcher->weaponSettings.clipSize = 9;
        hold({keyCode::K}, 1);
        const int left = launcher->weaponSettings.clipSize;
        EXPECT_LT(left, 8);
        hands.press(keyCode::K), frames(2), arms->drawOrKeepWeapon(false), seconds(2);
        EXPECT_GE(launcher->weaponSettings.clipSize, left - 2) << "put away in the middle it falls silent";
        hands.release(keyCode::K), frames(2);
    }
}

TEST_F(attachmentsTests, aViewThatSomebodyElseChangesEndsTheEditing) {
    makeArmed();
    draw();
    const ref<transform> home = arms->getMainCamera()->object().transform.parent();
    for (const bool first : {true, false}) {
        arms->inputEditWeaponAttachments(), seconds(2);
        EXPECT_TRUE(arms->isEditinWeaponAttachments());
        arms->playerCameraManager->changeTypeView(), seconds(2);
        EXPECT_EQ(arms->isFirstPersonActive(), first);
        EXPECT_FALSE(arms->isEditinWeaponAttachments());
        EXPECT_EQ(arms->getMainCamera()->object().transform.parent(), home);
        EXPECT_TRUE(weapon().carryingWeapon);
    }
    EXPECT_LT(handsOff(), 0.02f);
}

TEST_F(attachmentsTests, theCameraStaysWithWhoeverTakesItOnItsWayHome) {
    const auto isReady = [&](const char* name) {
        return arms->currentWeaponName == name && weapon().carryingWeapon && !arms->weaponsAreMoving() && !weapon().moving;
    };
    const std::vector<std::pair<const char*, std::function<ref<transform>()>>> takers{
            {"the next weapon's editor",
                    [&] {
                        while (!isReady("Rifle")) frames(1);
                        arms->changeCurrentWeaponByName("Pistol");
                        while (!isReady("Pistol")) frames(1);
                        arms->inputEditWeaponAttachments();
                        return weapon().getThirdPersonAttachmentCameraPosition();
                    }},
            {"a terminal", [&] {
                 const auto terminal =
                         build(R"({ "name": "terminal", "localPosition": [0, 1.5, 2], "moveCameraToDevice": { "cameraPosition": "." } })")
                                 ->get<moveCameraToDevice>();
                 terminal->setCurrentPlayer(body);
                 terminal->moveCamera(true);
                 return ref<transform>(&terminal->object().transform);
             }}};
    for (const auto& [name, takes] : takers) {
        SCOPED_TRACE(name);
        makePlayer();
        draw();
        arms->inputEditWeaponAttachments(), seconds(3);
        arms->inputEditWeaponAttachments(), frames(3);
        const ref<transform> place = takes();
        seconds(3);
        EXPECT_EQ(arms->getMainCamera()->object().transform.parent(), place);
        world().clear(true);
    }
}

TEST_F(attachmentsTests, whatOneHasFoundButNotFittedCanBeEdited) {
    makePlayer();
    weaponAttachmentSystem& fitted = *weapon().getWeaponAttachmentSystem();
    fitted.setPickedAttachments = fitted.canEditWeaponWithoutAttchments = false;
    EXPECT_FALSE(fitted.canBeOpened());
    arms->pickupAttachment("Rifle", "Scope");
    EXPECT_TRUE(fitted.canBeOpened());
    fitted.canEditWeaponWithoutAttchments = true;
    draw();
    arms->inputEditWeaponAttachments(), seconds(2);
    const attachmentPlace& sight = *firstNamed(fitted.attachmentInfoList, std::string("Sight"));
    EXPECT_TRUE(sight.attachmentPlaceInfoList[0]->attachmentSlotManager->attachmentSelectedIcon->isActive());
    arms->checkPressedAttachmentButton(sight.attachmentIconManager->notAttachmentButton->slotButton);
    EXPECT_FALSE(sight.attachmentPlaceInfoList[0]->attachmentSlotManager->attachmentSelectedIcon->isActive())
            << "nothing was chosen instead";
}

TEST_F(attachmentsTests, aLaserThatIsSwitchedOffByWhatItMeetsLeavesNoDot) {
    makePlayer();
    arms->pickupAttachment("Rifle", "Laser");
    draw(), aim();
    const auto laser = weapon().object().getBelow<laserAttachment>(true);
    laser->sendMessageOnContact = true;
    laser->contantFunctions.bindWithArgument(laser, "setLaserEnabledState", anyValue(false));
    build(R"({ "name": "wall", "localPosition": [0, 2, 8], "boxCollider": { "size": [20, 8, 1] } })");
    seconds(0.5f);
    ASSERT_FALSE(laser->laserEnabled);
    EXPECT_FALSE(laser->laserDot->isActiveInScene());
}
