#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/input/scriptedInput.h"
#include "tests/support/witness.h"
#include "tests/weapons/armed.h"
#include "weapons/attachments/simpleSniperSightSystem.h"
#include "weapons/manager/weaponAnimatorSystem.h"
#include "weapons/thrown/launchTrayectory.h"

/// What a firearm is left with when something comes between.
class firearmBrokenOffTests : public armedTests {
protected:
    void makePlayer(bool firstPerson) {
        armedTests::makePlayer();
        if (firstPerson) changeView();
    }

    void changeView() { arms->playerCameraManager->changeCameraView(), seconds(1.5f); }

    void pullTrigger() {
        arms->inputHoldOrReleaseShootWeapon(true), frames(3);
        arms->inputHoldOrReleaseShootWeapon(false), seconds(0.3f);
    }

    void reload() {
        gun().weaponSettings.clipSize = 3;
        gun().manualReload();
        seconds(0.3f);
    }

    void onReload(const char* operation, anyValue with, ref<component> who) {
        weaponInfo& s = gun().weaponSettings;
        s.useReloadEvent = s.useReloadEventThirdPerson = true;
        s.reloadSingleWeaponThirdPersonEvent.bindWithArgument(who, operation, with);
    }
};

TEST_F(firearmBrokenOffTests, aClickInAMenuLeavesTheArcOfWhatIsThrown) {
    for (const bool firstPerson : {false, true}) {
        SCOPED_TRACE(firstPerson);
        makePlayer(firstPerson);
        weaponInfo& s = gun().weaponSettings;
        s.launchProjectile = s.activateLaunchParableThirdPerson = s.activateLaunchParableFirstPerson = true;
        gun().parable = build(R"({ "name": "arc", "launchTrayectory": {} })")->get<launchTrayectory>();
        draw();
        if (!firstPerson) aim();
        ASSERT_TRUE(gun().parable->parableEnabled);
        body->get<playerController>()->setUsingDeviceState(true);
        pullTrigger();
        body->get<playerController>()->setUsingDeviceState(false);
        seconds(0.1f);
        EXPECT_TRUE(gun().parable->parableEnabled);
        world().clear(true);
    }
}

TEST_F(firearmBrokenOffTests, itFiresAfterAReloadWhoseActWasRefused) {
    makePlayer(false);
    draw(), aim();
    onReload("setReloadingWithAnimationActiveState", true, &weapon());  // for an act that never begins
    reload();
    seconds(3);
    const int before = gun().getProjectilesInMagazine();
    pullTrigger();
    EXPECT_LT(gun().getProjectilesInMagazine(), before);
}

TEST_F(firearmBrokenOffTests, noMagazineStaysInTheHandOfWhoBreaksOffAReload) {
    makePlayer(false);
    draw();
    weaponInfo& s = gun().weaponSettings;
    s.clipModel = s.magazineInHandSceneObject = build(R"({ "name": "magazine", "active": false })");
    onReload("placeMagazineInPlayerHand", true, &gun());
    const transform& hand = *weapon().thirdPersonWeaponInfo->handsInfo[1]->handTransform;
    const auto held = [&] {
        return std::ranges::count_if(hand.children(),
                [](const transform* part) { return part->object().name.starts_with("magazine") && part->object().isActive(); });
    };
    reload();
    ASSERT_EQ(held(), 1);
    arms->drawOrKeepWeapon(false), seconds(3);
    EXPECT_EQ(held(), 0);
}

TEST_F(firearmBrokenOffTests, aWeaponHiddenWhileItsClipsReloadItFiresAgain) {
    makePlayer(true);
    draw();
    const auto clips = weapon().weaponSceneObject->add<weaponAnimatorSystem>();
    clips->mainIKWeaponSystem = &weapon();
    clips->enableOrDisableWeaponAnimator(true);
    clips->reloadWithAmmoDuration = 1;
    weapon().firstPersonWeaponInfo->useReloadMovement = true;
    reload();
    ASSERT_TRUE(weapon().reloadingWeapon);
    arms->enableOrDisableWeaponsMesh(false), frames(2), arms->enableOrDisableWeaponsMesh(true);
    seconds(3);
    const int before = gun().getProjectilesInMagazine();
    pullTrigger();
    EXPECT_LT(gun().getProjectilesInMagazine(), before);
}

/// Whatever has begun in one view ends there.
TEST_F(firearmBrokenOffTests, aChangeOfViewIsToldForTheViewThatOneLeaves) {
    const auto ear = build(R"({ "name": "ear", "witness": {} })")->get<witness>();
    for (const bool firstPerson : {false, true}) {
        SCOPED_TRACE(firstPerson);
        makePlayer(firstPerson);
        weaponInfo& s = gun().weaponSettings;
        const auto listen = [&](bool& isUsed, event<>& to, const char* word) {
            isUsed = true, to.bindWithArgument(ear, "hear", anyValue(std::string(word)));
        };
        listen(s.useStopDrawActionThirdPerson, s.stopDrawActionThirdPerson, "kept"),
                listen(s.useStopDrawActionFirstPerson, s.stopDrawActionFirstPerson, "keptFirst");
        listen(s.useStopAimActionThirdPerson, s.stopAimActionThirdPerson, "lowered"),
                listen(s.useStopAimActionFirstPerson, s.stopAimActionFirstPerson, "loweredFirst");
        draw(), aim();
        ear->take();
        changeView();
        EXPECT_EQ(ear->take(), firstPerson ? "loweredFirst keptFirst" : "lowered kept");
        world().destroyNow(world().find("player")), world().destroyNow(world().find("ground"));
    }
}

/// An event of the weapon may put it away again.
TEST_F(firearmBrokenOffTests, whatPutsItselfAwayIsAway) {
    for (const bool firstPerson : {false, true})
        for (const bool aimed : {false, true}) {
            SCOPED_TRACE(std::string(firstPerson ? "first person" : "third person") + (aimed ? ", aimed" : ""));
            makePlayer(firstPerson);
            weaponInfo& s = gun().weaponSettings;
            event<>& begins = !aimed ? s.startDrawAction : firstPerson ? s.startAimActionFirstPerson : s.startAimActionThirdPerson;
            s.useStartDrawAction = !aimed, s.useStartAimActionFirstPerson = s.useStartAimActionThirdPerson = aimed;
            begins.bind(arms, "disableCurrentWeapon");
            draw();
            if (aimed) aim();
            seconds(2);
            EXPECT_FALSE(arms->isUsingWeapons() || weapon().carryingWeapon);
            const playerController& who = *arms->playerManager;
            EXPECT_FALSE(who.aimingInThirdPerson || who.aimingInFirstPerson);
            EXPECT_EQ(weapon().thirdPersonWeaponInfo->handsInfo[0]->HandIKWeight, 0);
            world().clear(true);
        }
}

TEST_F(firearmBrokenOffTests, whoLooksThroughAScopeSeesTheSameWhateverHeDoes) {
    const std::vector<std::pair<const char*, std::function<void()>>> deeds{{"wheel",
                                                                                   [&] {
                                                                                       for (int i = 0; i < 4; ++i)
                                                                                           hands.turnWheel(-1), frames(2);
                                                                                   }},
            {"jump", [&] { arms->playerManager->inputJump(); }}, {"run", [&] {
                                                                      hands.press(keyCode::W), hands.press(keyCode::LeftShift), seconds(1),
                                                                              hands.release(keyCode::W), hands.release(keyCode::LeftShift);
                                                                  }}};
    for (const auto& [name, does] : deeds) {
        SCOPED_TRACE(name);
        makePlayer(false);
        draw();
        gun().weaponSettings.sniperSightThirdPersonEnabled = true;
        body->get<simpleSniperSightSystem>()->newCameraFovValue = 20;
        aim();
        const playerCamera& view = *arms->playerCameraManager;
        const auto ahead = [&] {
            return dot(view.mainCamera->object().transform.position() - body->transform.position(), body->transform.forward());
        };
        const float before = ahead();
        does();
        seconds(2);
        EXPECT_NEAR(view.getMainCameraCurrentFov(), 20, 0.01f);
        EXPECT_NEAR(ahead(), before, 0.02f);
        world().clear(true);
    }
}

TEST_F(firearmBrokenOffTests, whoIsSlowedAgainFiresNoLowerStill) {
    makePlayer(false);
    draw(), aim();
    for (int i = 0; i < 4; ++i) gun().setReducedVelocity(0.5f);
    pullTrigger();
    const auto sources = body->allBelow<soundSource>();
    EXPECT_TRUE(std::ranges::any_of(sources,
            [&](const auto& source) { return source->clip == gun().weaponSettings.shootSoundEffect && source->pitch == 0.5f; }));
}

TEST_F(firearmBrokenOffTests, aReloadBeforeTheCameraIsSeen) {
    for (const char* const name : {"Rifle", "Pistol"}) {
        SCOPED_TRACE(name);
        makePlayer(true);
        arms->setWeaponByName(name);
        draw();
        const auto moved = [&] {
            return distance(weapon().weaponTransform->position(), weapon().firstPersonWeaponInfo->walkPosition->position());
        };
        reload();
        float most = 0;
        for (int i = 0; i < 60; ++i) frames(1), most = std::max(most, moved());
        EXPECT_GT(most, 0.05f);
        seconds(2);
        EXPECT_LT(moved(), 0.01f);
        world().clear(true);
    }
}
