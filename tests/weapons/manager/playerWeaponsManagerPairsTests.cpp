#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "platform/input/scriptedInput.h"
#include "tests/weapons/armed.h"
#include <random>

class pairsTests : public armedTests {
protected:
    IKWeaponSystem& right() const { return *arms->currentRightIKWeapon; }

    IKWeaponSystem& left() const { return *arms->currentLeftIkWeapon; }

    /// How far the hands are from the two grips.
    float pairHandsOff() const {
        const auto off = [](const dualWeaponInfo& side) {
            return distance(side.handsInfo[0]->handTransform->position(), side.handsInfo[0]->position->position());
        };
        return std::max(off(right().thirdPersonWeaponInfo->rightHandDualWeaopnInfo),
                off(left().thirdPersonWeaponInfo->leftHandDualWeaponInfo));
    }

    void takeTwo() {
        arms->changeDualWeapons("Pistol", "Rifle");
        seconds(3);
        ASSERT_TRUE(arms->usingDualWeapon && arms->isPlayerCarringWeapon());
        ASSERT_FALSE(arms->weaponsAreMoving() || arms->currentWeaponIsMoving());
    }

    void makePlaygroundPlayer() {
        playerScene::makePlayer("playgroundPlayer");
        arms = body->get<playerWeaponsManager>();
        seconds(1);
    }
};

TEST_F(pairsTests, twoWeaponsInTwoHandsFireEachByItself) {
    for (const bool first : {false, true})
        atAllRates([&] {
            SCOPED_TRACE(first ? "first person" : "third person");
            makePlayer();
            if (first) arms->playerCameraManager->inputChangeCameraView(), seconds(1);
            draw();
            takeTwo();
            if (!first) EXPECT_LT(pairHandsOff(), 0.03f);
            const int pistol = right().getProjectilesInMagazine(), rifle = left().getProjectilesInMagazine();
            arms->inputHoldOrReleaseShootRightWeapon(true), frames(1), arms->inputHoldOrReleaseShootRightWeapon(false);
            seconds(0.7f);
            EXPECT_EQ(right().getProjectilesInMagazine(), pistol - 1);
            EXPECT_EQ(left().getProjectilesInMagazine(), rifle);
            arms->inputHoldOrReleaseShootLeftWeapon(true), seconds(1), arms->inputHoldOrReleaseShootLeftWeapon(false);
            EXPECT_LT(left().getProjectilesInMagazine(), rifle - 3);
            EXPECT_EQ(right().getProjectilesInMagazine(), pistol - 1);
            const int after = left().getProjectilesInMagazine();
            seconds(2);
            EXPECT_EQ(left().getProjectilesInMagazine(), after);
            EXPECT_FALSE(arms->isAimingWeapons());
            arms->inputReloadWeapon(), seconds(3);
            EXPECT_TRUE(right().getProjectilesInMagazine() == pistol && left().getProjectilesInMagazine() == rifle);
            world().clear(true);
        });
}

/// However two weapons part or come together again, what is in hand fires, and all else hangs where it belongs.
TEST_F(pairsTests, howeverAPairEndsWhatIsInHandFires) {
    struct {
        const char* what;
        std::function<void()> does;
        const char* right;
        const char* left;
    } const cases[] = {
            {"nothing", [] {}, "Pistol", "Rifle"},
            {"the right one alone", [&] { arms->inputDrawRightWeapon(); }, "Pistol", ""},
            {"the left one alone", [&] { arms->inputDrawLeftWeapon(); }, "Rifle", ""},
            {"another one by its key", [&] { arms->changeCurrentWeaponByName("Bow"); }, "Bow", ""},
            {"the next one", [&] { arms->chooseNextWeapon(false, true); }, "Bow", ""},
            {"changed hands", [&] { arms->changeDualWeapons("Rifle", "Pistol"); }, "Rifle", "Pistol"},
            {"put away and drawn", [&] { arms->checkIfKeepSingleOrDualWeapon(), seconds(2), arms->checkIfDrawSingleOrDualWeapon(); },
                    "Pistol", "Rifle"},
            {"put away and drawn at once",
                    [&] { arms->checkIfKeepSingleOrDualWeapon(), seconds(0.2f), arms->checkIfDrawSingleOrDualWeapon(); }, "Pistol",
                    "Rifle"},
            {"put away at once and drawn",
                    [&] { arms->checkIfDisableCurrentWeapon(), seconds(0.2f), arms->checkIfDrawSingleOrDualWeapon(); }, "Pistol", "Rifle"},
            {"put away and asked for by its key", [&] { arms->keepDualWeapons(), seconds(2), arms->inputDrawWeapon(); }, "Pistol", "Rifle"},
            {"the other view and back",
                    [&] {
                        arms->playerCameraManager->inputChangeCameraView(), seconds(0.3f),
                                arms->playerCameraManager->inputChangeCameraView();
                    },
                    "Pistol", "Rifle"},
            {"switched off and on", [&] { body->setActive(false), seconds(0.2f), body->setActive(true); }, "Pistol", "Rifle"},
            {"the right one taken away", [&] { arms->unequipWeapon("Pistol", true); }, "Rifle", ""},
            {"the left one taken away", [&] { arms->unequipWeapon("Rifle", false); }, "Pistol", ""},
            {"a death", [&] { body->get<health>()->killByButton(), seconds(2), body->get<ragdollActivator>()->getUp(), seconds(6); },
                    "Pistol", "Rifle"},
    };

    // also while it is still being drawn
    for (const bool first : {false, true})
        for (const auto& c : cases)
            for (const float after : {3.f, 0.4f}) {
                SCOPED_TRACE(std::string(c.what) + (first ? " in first person" : "") + (after < 1 ? " on the way" : ""));
                makePlayer();
                if (first) arms->playerCameraManager->inputChangeCameraView(), seconds(1);
                arms->changeDualWeapons("Pistol", "Rifle");
                seconds(after);
                if (after < 1
                        && (std::string(c.what).ends_with("alone") || std::string(c.what) == "a death" || c.right == std::string("Bow")))
                    continue;  // keys wait, and who dies so has nothing to take up again
                c.does();
                seconds(4);
                const bool isPair = *c.left;
                EXPECT_EQ(arms->usingDualWeapon, isPair);
                EXPECT_TRUE(arms->isUsingWeapons() && arms->isPlayerCarringWeapon());
                EXPECT_FALSE(arms->weaponsAreMoving() || arms->currentWeaponIsMoving());
                for (const auto& weapon : arms->weaponsList) {
                    const std::string name = weapon->getWeaponSystemName();
                    const bool isHeld = name == c.right || name == c.left;
                    EXPECT_EQ(weapon->carryingWeapon, isHeld) << name;
                    EXPECT_EQ(weapon->currentWeapon, isHeld) << name;
                    EXPECT_EQ(weapon->isUsingDualWeapon(), isHeld && isPair) << name;
                    if (!isHeld && arms->isThirdPersonView)
                        EXPECT_LT(distance(weapon->weaponTransform->position(), weapon->thirdPersonWeaponInfo->keepPosition->position()),
                                0.01f)
                                << name;
                }
                if (arms->isThirdPersonView) EXPECT_LT(isPair ? pairHandsOff() : handsOff(), 0.03f);
                const int before = arms->getWeaponSystemByName(c.right)->getProjectilesInMagazine();
                isPair ? arms->inputHoldOrReleaseShootRightWeapon(true) : arms->inputHoldOrReleaseShootWeapon(true);
                seconds(0.6f);
                EXPECT_LT(arms->getWeaponSystemByName(c.right)->getProjectilesInMagazine(), before);
                world().clear(true);
            }
}

TEST_F(pairsTests, aWeaponInOneHandStaysThereUntilBothAreWanted) {
    makePlayer();
    arms->setWeaponByName("Pistol");
    draw();
    const auto off = [&](int hand) {
        const IKWeaponsPosition& its = *weapon().thirdPersonWeaponInfo->handsInfo[hand];
        return distance(its.handTransform->position(), its.position->position());
    };
    const auto fires = [&] {
        const int before = gun().getProjectilesInMagazine();
        arms->inputHoldOrReleaseShootWeapon(true), seconds(0.5f), arms->inputHoldOrReleaseShootWeapon(false), seconds(2);
        return gun().getProjectilesInMagazine() == before - 1;
    };
    const auto expectOneHand = [&](const char* when) {
        SCOPED_TRACE(when);
        EXPECT_LT(off(0), 0.03f);
        EXPECT_GT(off(1), 0.1f);
        EXPECT_TRUE(fires());
        EXPECT_GT(off(1), 0.1f);
    };
    arms->inputSetCurrentWeaponAsOneOrTwoHandsWield(), seconds(1);
    expectOneHand("changed");
    arms->drawOrKeepWeapon(false), seconds(2), draw();
    expectOneHand("drawn anew");
    arms->playerManager->crouch(), seconds(1), arms->playerManager->crouch(), seconds(1);
    expectOneHand("after a crouch");
    arms->inputSetCurrentWeaponAsOneOrTwoHandsWield(), seconds(1);
    EXPECT_LT(handsOff(), 0.03f);
    EXPECT_TRUE(fires());

    arms->inputSetCurrentWeaponAsOneOrTwoHandsWield(), seconds(1);
    takeTwo();
    EXPECT_LT(pairHandsOff(), 0.03f);
    arms->inputDrawRightWeapon(), seconds(4);
    EXPECT_LT(handsOff(), 0.03f);

    arms->setWeaponByName("Bow");  // that takes two
    draw();
    arms->inputSetCurrentWeaponAsOneOrTwoHandsWield(), seconds(1);
    EXPECT_FALSE(weapon().usingWeaponAsOneHandWield);
    arms->changeDualWeapons("Pistol", "Bow"), seconds(3);
    EXPECT_TRUE(weapon().getWeaponSystemName() == "Bow" && weapon().carryingWeapon && !arms->usingDualWeapon);
}

TEST_F(pairsTests, startsWithTwoInHand) {
    playerScene::makePlayer("armedPlayer", "",
            R"("children": [ { "name": "body", "playerWeaponsManager": { "startGameWithCurrentWeapon": true, "startGameWithDualWeapons": true,
            "drawInitialWeaponSelected": true, "rightWeaponToStartName": "Pistol", "leftWeaponToStartName": "Rifle" } } ])");
    arms = body->get<playerWeaponsManager>();
    seconds(3);
    EXPECT_TRUE(arms->usingDualWeapon && arms->isPlayerCarringWeapon());
    EXPECT_EQ(right().getWeaponSystemName(), "Pistol");
    EXPECT_LT(pairHandsOff(), 0.03f);
}

TEST_F(pairsTests, aPairIsAsGoodAfterACrouch) {
    makePlayer();
    takeTwo();
    arms->playerManager->crouch(), seconds(1);
    EXPECT_LT(gripOff(right(), *right().thirdPersonWeaponInfo->rightHandDualWeaopnInfo.handsInfo[0]), 0.05f);
    EXPECT_LT(gripOff(left(), *left().thirdPersonWeaponInfo->leftHandDualWeaponInfo.handsInfo[0]), 0.05f);
    arms->playerManager->crouch(), seconds(1);
    EXPECT_LT(pairHandsOff(), 0.03f);
}

/// The same with weapons in the pockets, by keys.
TEST_F(pairsTests, thePocketsKnowThePair) {
    makePlaygroundPlayer();
    const auto places = [&] {
        std::string text;
        for (const auto& slot : arms->playerInventoryManager->mainInventoryQuickAccessSlotsSystem->quickAccessSlotInfoList)
            if (slot->slotActive) text += slot->Name + (slot->secondarySlotActive ? " and " + slot->secondElementName : "") + "; ";
        return text;
    };

    struct {
        keyCode key;
        const char* held;
        const char* places;
    } const steps[] = {
            {keyCode::L, "Rifle and Pistol", "Rifle and Pistol; Bow; "},
            {keyCode::Alpha3, "Bow", "Rifle and Pistol; Bow; "},
            {keyCode::Alpha1, "Rifle and Pistol", "Rifle and Pistol; Bow; "},
            {keyCode::L, "Rifle", "Rifle; Pistol; Bow; "},
            {keyCode::Alpha2, "Pistol", "Rifle; Pistol; Bow; "},
            {keyCode::L, "Pistol and Rifle", "Pistol and Rifle; Bow; "},
            {keyCode::N, "", "Bow; "},
    };

    for (const auto& step : steps) {
        hands.tap(step.key);
        seconds(4);
        std::string held;
        for (const auto& weapon : {arms->currentRightIKWeapon, arms->currentLeftIkWeapon, arms->currentIKWeapon})
            if (weapon && weapon->carryingWeapon && held.find(weapon->getWeaponSystemName()) == std::string::npos)
                held += (held.empty() ? "" : " and ") + weapon->getWeaponSystemName();
        EXPECT_EQ(held, step.held);
        EXPECT_EQ(places(), step.places) << step.held;
    }
}

/// Its key lit their place on the bar, and then the bow came up again.
TEST_F(pairsTests, emptyHandsTakeThePairWhoseKeyIsPressed) {
    for (const keyCode draws : {keyCode::G, keyCode::L, keyCode::Alpha1, keyCode::Mouse0}) {
        makePlaygroundPlayer();
        for (const keyCode key : {keyCode::L, keyCode::Alpha3, keyCode::G, keyCode::Alpha1, draws}) tap(key), seconds(2);
        EXPECT_TRUE(arms->usingDualWeapon && arms->isPlayerCarringWeapon());
        world().clear(true);
    }
}

/// Whatever a player presses, in any order and as fast as he can: afterwards what he holds fires, and the hands have it.
TEST_F(pairsTests, noOrderOfKeysEndsWithAPairThatDoesNotFire) {
    makePlayer();
    std::mt19937 dice(11);
    const auto who = body->get<playerController>();
    const std::function<void()> keys[] = {[&] { arms->drawDualWeaponsIfNotCarryingWeapons(), arms->inputKeepDualWeapons(); },
            [&] { arms->drawDualWeaponsIfNotCarryingWeapons(); }, [&] { arms->drawDualWeaponsIfNotCarryingWeapons(); },
            [&] { arms->inputDrawWeapon(), arms->inputKeepDualWeapons(); }, [&] { arms->inputDrawLeftWeapon(); },
            [&] { arms->inputReloadWeapon(); }, [&] { arms->inputSetCurrentWeaponAsOneOrTwoHandsWield(); },
            [&] { arms->inputHoldOrReleaseShootWeapon(true), arms->inputHoldOrReleaseShootRightWeapon(true); },
            [&] { arms->inputHoldOrReleaseShootWeapon(false), arms->inputHoldOrReleaseShootRightWeapon(false); },
            [&] { arms->inputStartOrStopAimWeapon(true), arms->inputHoldOrReleaseShootLeftWeapon(true); },
            [&] { arms->inputStartOrStopAimWeapon(false), arms->inputHoldOrReleaseShootLeftWeapon(false); },
            [&] { arms->inputNextOrPreviousWeaponByButton(true); }, [&] { arms->changeCurrentWeaponByNameCheckingIfReady("Rifle"); },
            [&] { arms->changeCurrentWeaponByNameCheckingIfReady("Pistol"); }, [&] { who->inputCrouch(); }, [&] { who->inputJump(); },
            [&] { arms->playerCameraManager->inputChangeCameraView(); }, [&] { body->setActive(false), frames(2), body->setActive(true); },
            [&] { who->setUsingDeviceState(true), frames(4), who->setUsingDeviceState(false); },
            [&] { arms->checkIfKeepSingleOrDualWeapon(); }, [&] { arms->checkIfDrawSingleOrDualWeapon(); },
            [&] { arms->checkIfDisableCurrentWeapon(); }};
    for (int round = 0; round < 80; ++round) {
        SCOPED_TRACE(round);
        std::string order;
        for (int i = 0; i < 25; ++i) {
            const std::size_t key = dice() % std::size(keys);
            order += std::to_string(key) + " ";
            keys[key]();
            frames(static_cast<int>(dice() % 12));
        }
        SCOPED_TRACE(order);
        keys[8](), keys[10]();
        if (who->crouching) who->crouch();
        seconds(3);
        if (!arms->isUsingWeapons()) arms->inputDrawWeapon();
        seconds(3);
        const bool isPair = arms->usingDualWeapon;
        ASSERT_TRUE(arms->isPlayerCarringWeapon());
        ASSERT_EQ(std::count_if(arms->weaponsList.begin(), arms->weaponsList.end(),
                          [](const auto& w) { return w->carryingWeapon || w->moving; }),
                isPair ? 2 : 1);
        for (const bool isLeft : {false, true}) {
            if (isLeft && !isPair) continue;
            playerWeaponSystem& fired = !isPair ? gun() : isLeft ? *arms->currentLeftWeaponSystem : *arms->currentRightWeaponSystem;
            fired.getAndUpdateAmmo(100);
            fired.manualReload();
            seconds(2);
            const auto all = [&] { return fired.weaponSettings.clipSize + fired.weaponSettings.remainAmmo; };
            const int rounds = all();
            keys[isLeft ? 9 : 7]();
            seconds(0.5f);
            keys[isLeft ? 10 : 8]();
            seconds(0.3f);  // it may have waited for the weapon
            ASSERT_LT(all(), rounds) << fired.getWeaponSystemName();
            if (!arms->isThirdPersonView) continue;
            const IKWeaponsPosition& hand = *weapon().thirdPersonWeaponInfo->handsInfo[0];
            if (isPair) ASSERT_LT(pairHandsOff(), 0.03f);
            else if (weapon().usingWeaponAsOneHandWield)
                ASSERT_LT(distance(hand.handTransform->position(), hand.position->position()), 0.03f);
            else ASSERT_LT(handsOff(), 0.03f);
        }
        seconds(2);
    }
}

/// The trunk swings with the steps; what is aimed hangs on it and must not.
TEST_F(pairsTests, whatIsAimedStaysOnItsGoalInAWalk) {
    for (const bool two : {true, false}) {
        SCOPED_TRACE(two ? "two" : "one");
        makePlayer();
        two ? takeTwo() : draw();
        two ? arms->inputHoldOrReleaseShootLeftWeapon(true) : arms->inputStartOrStopAimWeapon(true);
        seconds(1);
        hands.press(keyCode::W);
        float most = 0;
        for (int i = 0; i < 75; ++i) {
            frames(1);
            most = std::max(most,
                    std::fabs(dot((two ? right() : weapon()).weaponTransform->forward(), arms->mainCameraTransform->right())));
        }
        EXPECT_LT(most, 0.07f);
        world().clear(true);
    }
}

TEST_F(pairsTests, whatStaysOfAPairIsInBothHandsWhateverHappensMeanwhile) {
    struct step {
        keyCode key;
        float time;
    };

    const struct {
        const char* what;
        std::vector<step> steps;
    } cases[] = {{"the view changes", {{keyCode::V, 1}, {keyCode::L, 4}, {keyCode::G, 0.1f}, {keyCode::V, 3}}},
            {"they strike", {{keyCode::L, 4}, {keyCode::T, 0.2f}, {keyCode::G, 4}, {keyCode::Alpha2, 4}, {keyCode::C, 1}, {keyCode::C, 2}}},
            {"a shot waits", {{keyCode::L, 0.02f}, {keyCode::Mouse0, 0.02f}, {keyCode::L, 4}}}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        makePlaygroundPlayer();
        for (const step& next : c.steps) hands.tap(next.key), seconds(next.time);
        EXPECT_TRUE(weapon().carryingWeapon && !arms->usingDualWeapon && arms->isThirdPersonView);
        EXPECT_LT(handsOff(), 0.03f);
        world().clear(true);
    }
}
