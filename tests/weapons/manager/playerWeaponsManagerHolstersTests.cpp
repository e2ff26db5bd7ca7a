#include "camera/playerCamera.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/graphics/camera.h"
#include "platform/scene/layers.h"
#include "tests/weapons/armed.h"
#include "weapons/thrown/launchedObjects.h"
#include <functional>

class handsAndHolstersTests : public armedTests {
protected:
    using settings = playerWeaponsManagerSettings;

    /// One who has done nothing yet.
    void make(const std::string& kind) {
        playerScene::makePlayer(kind);
        arms = body->get<playerWeaponsManager>();
    }

    IKWeaponSystem& rig(const std::string& name) const { return *arms->getIKWeaponSystem(name); }

    bool isSeen(const std::string& name) const { return rig(name).mainWeaponMeshTransform->object().isActiveInScene(); }

    void changeView() { arms->playerCameraManager->inputChangeCameraView(), seconds(1); }

    void takeTwo() { arms->changeDualWeapons("Pistol", "Rifle"), seconds(3); }

    void shareOnePlace(const std::string& one, const std::string& other) {
        const auto shared = std::make_shared<settings::weaponListOnPocket>();
        for (const auto& name : {one, other}) shared->weaponList.push_back(&rig(name).object());
        const auto place = std::make_shared<settings::weaponPocket>();
        place->weaponOnPocketList = {shared};
        arms->weaponPocketList = {place};
    }
};

TEST_F(handsAndHolstersTests, aCrosshairIsThereAfterEachChangeOfTheView) {
    makePlayer();
    draw();
    for (int i = 0; i < 3; ++i) {
        EXPECT_TRUE(arms->weaponCursorRegular->isActive()) << i;
        changeView();
    }
}

/// He gets into a car, say.
TEST_F(handsAndHolstersTests, whoWasAwayAfterAChangeOfTheViewHoldsTheWeapon) {
    makePlayer();
    changeView();
    draw();
    changeView();
    body->setActive(false), frames(2), body->setActive(true);
    seconds(1);
    EXPECT_LT(handsOff(), 0.01f);
}

/// By a fall, or out of the pockets.
TEST_F(handsAndHolstersTests, whoLosesTheWeaponThatFreedTheCursorCanGoOn) {
    for (const bool falls : {true, false}) {
        makePlayer();
        rig("Rifle").canUnlockCursorOnThirdPerson = true;
        draw();
        arms->inputLockOrUnLockCursor();
        ASSERT_FALSE(arms->cursorLocked);
        falls ? arms->checkIfDisableCurrentWeapon() : arms->unequipWeapon("Rifle", false);
        seconds(1);
        EXPECT_TRUE(arms->cursorLocked);
        arms->inputDrawWeapon();
        seconds(2);
        EXPECT_TRUE(arms->isPlayerCarringWeapon());
        world().clear(true);
    }
}

// Thrown, lost and taken

TEST_F(handsAndHolstersTests, ofAPairNobodyLosesWhatCantBeThrown) {
    const struct {
        const char* name;
        bool hasThing, dies, keepsRight;
    } cases[] = {{"bound to its owner", true, false, true}, {"nothing to lie on the ground", false, false, true},
            {"bound to its owner, who dies", true, true, false}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        makePlayer();
        if (!c.hasThing) rig("Rifle").weaponTemplateModel = nullptr, arms->getWeaponSystemByName("Rifle")->weaponSettings.Name = "Musket";
        const std::string left = c.hasThing ? "Rifle" : "Musket";
        rig(left).canBeDropped = !c.hasThing;
        arms->changeDualWeapons("Pistol", left), seconds(3);
        ASSERT_TRUE(arms->isUsingDualWeapons());
        arms->dropCurrentWeaponWhenDie = true;
        c.dies ? body->get<health>()->killByButton() : arms->dropWeapon();
        seconds(1);
        EXPECT_TRUE(rig(left).weaponEnabled);
        EXPECT_EQ(rig("Pistol").weaponEnabled, c.keepsRight);
        world().clear(true);
    }
}

TEST_F(handsAndHolstersTests, nothingComesUpAfterAThrownPair) {
    makePlayer();
    takeTwo();
    arms->dropWeapon();
    seconds(3);
    EXPECT_FALSE(arms->changeToNextWeaponWhenDrop);
    EXPECT_FALSE(arms->isUsingWeapons());
}

TEST_F(handsAndHolstersTests, aPairThatIsNextComesUpAsTwo) {
    for (const bool isThrown : {true, false}) {
        makePlayer();
        arms->changeToNextWeaponWhenDrop = arms->changeToNextWeaponWhenUnequipped = true;
        takeTwo();
        arms->changeCurrentWeaponByName("Bow"), seconds(4);
        isThrown ? arms->dropWeapon() : arms->unequipWeapon("Bow", false);
        seconds(5);
        EXPECT_TRUE(arms->isUsingDualWeapons() && arms->isPlayerCarringWeapon());
        world().clear(true);
    }
}

TEST_F(handsAndHolstersTests, whoLosesTheOldWeaponDuringAChangeHasTheOneHeWanted) {
    for (const bool isThrown : {true, false}) {
        makePlayer();
        draw();
        arms->changeCurrentWeaponByName("Bow");
        seconds(0.2f);
        isThrown ? void(arms->dropCurrentWeapon(&rig("Rifle"), false, false)) : arms->unequipWeapon("Rifle", false);
        seconds(4);
        EXPECT_EQ(arms->currentWeaponName, "Bow");
        EXPECT_TRUE(arms->isPlayerCarringWeapon());
        world().clear(true);
    }
}

TEST_F(handsAndHolstersTests, aWeaponLostWhileAllAreHiddenIsThereWhenItComesBack) {
    makePlayer();
    arms->enableOrDisableEnabledWeaponsMesh(false);
    arms->unequipWeapon("Rifle", false);
    arms->enableOrDisableEnabledWeaponsMesh(true);
    arms->pickWeapon("Rifle");
    seconds(3);
    EXPECT_TRUE(isSeen("Rifle"));
}

/// Somebody gives it as the level begins.
TEST_F(handsAndHolstersTests, aWeaponTakenFirstOfAllIsInHand) {
    for (const std::string kind : {"armedPlayer", "playgroundPlayer"}) {
        SCOPED_TRACE(kind);
        make(kind);
        arms->enableWeaponByName("Marksman");
        seconds(4);
        EXPECT_EQ(arms->currentWeaponName, "Marksman");
        EXPECT_TRUE(arms->isPlayerCarringWeapon());
        EXPECT_LT(handsOff(), 0.01f);
        world().clear(true);
    }
}

/// It was on its way to him.
TEST_F(handsAndHolstersTests, theDeadTakeNothingIntoTheirHands) {
    makePlayer();
    body->get<health>()->killByButton();
    seconds(1);
    arms->pickWeapon("Marksman");
    seconds(2);
    EXPECT_FALSE(arms->isUsingWeapons());
}

TEST_F(handsAndHolstersTests, whatIsInHandStaysThereAsItIsPaired) {
    for (const bool first : {false, true})
        for (const bool isPair : {false, true}) {
            SCOPED_TRACE(std::string(first ? "first person, " : "third person, ") + (isPair ? "the same pair" : "alone"));
            makePlayer();
            if (first) changeView();
            isPair ? takeTwo() : draw();
            arms->equipWeapon("Rifle", false, true, "Pistol", "Rifle");
            seconds(2);
            EXPECT_TRUE(rig("Rifle").carryingWeapon && isSeen("Rifle"));
            const IKWeaponInfo& info = *rig("Rifle").thirdPersonWeaponInfo;
            const weaponPoses& held = isPair ? static_cast<const weaponPoses&>(info.leftHandDualWeaponInfo) : info;
            if (!first) EXPECT_GT(held.handsInfo[0]->HandIKWeight, 0.9f);
            world().clear(true);
        }
}

TEST_F(handsAndHolstersTests, aThrowThatWasBegunEndsWithItsOwner) {
    for (const bool dies : {false, true}) {
        makePlayer();
        shareOnePlace("Rifle", "Marksman");
        arms->dropCurrentWeaponWhenDie = true;
        draw();
        arms->inputPressDownOrReleaseDropWeapon(true);
        for (int i = 0; i < 50; ++i) arms->inputHoldDropWeapon(), frames(1);
        if (dies) body->get<health>()->killByButton();
        else body->setActive(false), frames(2), body->setActive(true), frames(2), arms->pickWeapon("Marksman");
        frames(2);
        const auto thing = world().find("rifle(Clone)");
        ASSERT_TRUE(thing);
        EXPECT_FALSE(thing->get<launchedObjects>()) << (dies ? "dead" : "switched off");
        world().clear(true);
    }
}

// In hand

TEST_F(handsAndHolstersTests, aQuickChangeIsADrawLikeAnyOther) {
    makePlayer();
    arms->useQuickDrawWeapon = arms->keepWeaponAfterDelayThirdPerson = true;
    arms->keepWeaponDelay = 2;
    draw();
    arms->inputNextOrPreviousWeaponByButton(true);
    seconds(1);
    EXPECT_TRUE(arms->isPlayerCarringWeapon()) << "its own delay has just begun";
    EXPECT_EQ(arms->chooseDualWeaponIndex, weapon().getWeaponSystemKeyNumber()) << "its key draws it again";
}

TEST_F(handsAndHolstersTests, afterItsDelayAPairIsPutAwayAsTwo) {
    makePlayer();
    takeTwo();
    arms->keepWeaponAfterDelayThirdPerson = true;
    arms->keepWeaponDelay = 1;
    seconds(4);
    EXPECT_FALSE(rig("Pistol").carryingWeapon || rig("Rifle").carryingWeapon);
    arms->inputDrawWeapon();
    seconds(0.5f);
    EXPECT_TRUE(arms->isUsingWeapons() || arms->changingWeapon);
}

TEST_F(handsAndHolstersTests, thePanelIsGoneWhenItShouldBe) {
    const std::pair<const char*, std::function<void()>> ways[] = {{"after its delay, though its owner was away",
                                                                          [&] {
                                                                              arms->disableWeaponsHUDAfterDelayEnabled = true;
                                                                              draw();
                                                                              body->setActive(false), frames(2), body->setActive(true);
                                                                          }},
            {"of a pair only one has a panel", [&] {
                 arms->getWeaponSystemByName("Pistol")->weaponSettings.useCanvasHUD = false;
                 takeTwo();
                 EXPECT_TRUE(arms->weaponsHUD->isActive());
                 arms->disableCurrentWeapon();
             }}};
    for (const auto& [name, happens] : ways) {
        makePlayer();
        happens();
        seconds(4);
        EXPECT_FALSE(arms->weaponsHUD->isActive()) << name;
        world().clear(true);
    }
}

// Before the camera

TEST_F(handsAndHolstersTests, weaponsLieOnTheLayerOfTheirView) {
    makePlayer();
    arms->weaponsLayer = "First Person";
    for (const bool first : {true, false}) {
        changeView();
        arms->pickWeapon("Marksman");
        seconds(3);
        for (const std::string name : {"Rifle", "Marksman"})
            EXPECT_EQ(rig(name).mainWeaponMeshTransform->object().layer(), first ? layerIndexNamed("First Person") : 0)
                    << name << (first ? ", first person" : ", third person");
    }
}

TEST_F(handsAndHolstersTests, theCameraOfWeaponsStaysOnForTheNextOne) {
    makePlayer();
    arms->weaponsCamera = build(R"({ "name": "eye", "camera": {} })")->get<camera>();
    changeView();
    draw();
    arms->drawOrKeepWeapon(false);
    frames(5);
    arms->pickWeapon("Marksman");
    seconds(3);
    EXPECT_TRUE(arms->isPlayerCarringWeapon());
    EXPECT_TRUE(arms->weaponsCamera->isEnabled());
}

/// One that hides in its holster, made as it is taken.
TEST_F(handsAndHolstersTests, aNewWeaponIsSeenInHand) {
    for (const bool first : {false, true}) {
        makePlayer();
        const auto hidden = build(
                R"({ "name": "patterns", "active": false, "children": [ { "name": "Musket", "template": "weapons/rifle", "IKWeaponSystem": { "hideWeaponIfKeptInThirdPerson": true }, "children": [ { "name": "weapon", "playerWeaponSystem": { "weaponSettings": { "Name": "Musket" } } } ] } ] })");
        arms->useUsableWeaponTemplateInfoList = arms->useQuickDrawWeapon = true;
        arms->usableWeaponTemplateInfoList = {std::make_shared<settings::usableWeaponTemplateInfo>(settings::usableWeaponTemplateInfo{
                "Musket", &hidden->transform.children()[0]->object()})};
        if (first) changeView();
        arms->pickWeapon("Musket");
        seconds(2);
        EXPECT_TRUE(rig("Musket").carryingWeapon);
        EXPECT_TRUE(isSeen("Musket")) << (first ? "first person" : "third person");
        world().clear(true);
    }
}
