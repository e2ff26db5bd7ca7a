#include "abilities/abilities/customAbilitySystem.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/abilities/playerAbilitiesUISystem.h"
#include "abilities/abilities/playerStealthSystem.h"
#include "abilities/powers/otherPowers.h"
#include "abilities/stats/drainStatSystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "platform/graphics/screen.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiImage.h"
#include "tests/support/playerScene.h"
#include "tests/support/witness.h"
#include "ui/menuPause.h"

class abilities : public testScene {
protected:
    playerAbilitiesSystem* its = nullptr;
    witness* ear = nullptr;

    /// Two abilities made of events, "a" and "b"; "a" has these settings.
    void make(const std::string& ofA, const std::string& more = "") {
        const auto one = [](const std::string& name, const std::string& settings) {
            return R"({ "name": ")" + name + R"(", "customAbilitySystem": { "Name": ")" + name
                    + R"(", "abilityEnabled": true, "useInputOnPressDown": true, "useEventOnPressDown": true, "eventOnPressDown": [ { "on": "..", "call": "hear", "with": ")"
                    + name
                    + R"(" } ], "useEventOnPressUp": true, "eventOnPressUp": [ { "on": "..", "call": "hear", "with": "up" } ], "useEventOnPressHold": true, "eventOnPressHold": [ { "on": "..", "call": "hear", "with": "held" } ])"
                    + settings + " } }";
        };
        const auto who = build(
                R"({ "witness": {}, "playerStatsSystem": { "statInfoList": [ { "Name": "Current Energy", "currentValue": 10 } ] }, "playerAbilitiesSystem": { "mainPlayerStatsSystem": ".", "abilityInfoList": ["a", "b"])"
                + more + " }, \"children\": [ " + one("a", ofA) + ", " + one("b", "") + " ] }");
        its = who->get<playerAbilitiesSystem>().get();
        ear = who->get<witness>().get();
        frames(2);
    }

    void press(int times = 1) {
        while (times--) its->inputPressDownUseCurrentAbility(), its->inputPressUpUseCurrentAbility();
    }

    float energy() const { return its->mainPlayerStatsSystem->getStatValue("Current Energy"); }

    customAbilitySystem& a() { return static_cast<customAbilitySystem&>(*its->getAbilityByName("a")); }
};

TEST_F(abilities, aRestRefusesPressesAndNoHold) {
    make(R"(, "useInputOnPressHold": true, "useCoolDown": true, "coolDownDuration": 1, "useCoolDownOnPressDown": true, "useCoolDownWhenAbilityCurrentlyActiveFromPress": true)");
    press(2);
    its->inputPressHoldUseCurrentAbility();
    EXPECT_EQ(ear->take(), "a held");
    EXPECT_TRUE(its->checkIfAbilitiesOnUseOrCooldown("a"));
    seconds(1.1f);
    press(3);
    EXPECT_EQ(ear->take(), "a a") << "the press that switches it off begins none";
}

TEST_F(abilities, aReleaseEndsWhatItsPressBeganAlsoInItsRest) {
    for (const char* rest : {
                 R"("useCoolDown": true, "coolDownDuration": 9, "useCoolDownOnPressDown": true, "useCoolDownWhenAbilityCurrentlyActiveFromPress": true)",
                 R"("useTimeLimit": true, "timeLimit": 9, "useTimeLimitOnPressDown": true, "useLimitWhenAbilityCurrentActiveFromPress": true, "avoidAbilityInputWhileLimitActive": true)"}) {
        make(std::string(R"(, "useInputOnPressUp": true, )") + rest);
        press(2);
        EXPECT_EQ(ear->take(), "a up") << rest;
        world().clear(true);
    }
}

TEST_F(abilities, costOnceAndCanAlwaysBeSwitchedOff) {
    make(R"(, "useEnergyOnAbility": true, "energyAmountUsed": 10, "useEnergyOnPressDown": true, "useEnergyOnceOnPressDown": true)");
    press();
    EXPECT_EQ(energy(), 0);
    press(2);
    EXPECT_EQ(ear->take(), "a a") << "off, and not on again";
}

TEST_F(abilities, heldCostTheSameAtAnyRate) {
    atAllRates([&] {
        make(R"(, "useInputOnPressHold": true, "useEnergyOnAbility": true, "energyAmountUsed": 0.05, "useEnergyOnPressHold": true)");
        const double from = gameTime().time;
        while (gameTime().time < from + 2) its->inputPressHoldUseCurrentAbility(), frames(1);
        EXPECT_NEAR(energy(), 4, 0.3f);
    });
}

TEST_F(abilities, aRefusedChoiceLeavesThePresentOneAlone) {
    make(R"(, "useInputOnPressUp": true, "useTimeLimit": true, "timeLimit": 1, "useTimeLimitOnPressDown": true, "useLimitWhenAbilityCurrentActiveFromPress": true, "avoidToUseOtherAbilitiesWhileLimitActive": true)");
    press();
    EXPECT_EQ(ear->take(), "a up");
    its->inputSelectAndPressDownNewAbility("b");
    its->inputPressHoldUseCurrentAbility();
    its->inputPressUpUseCurrentAbility();
    EXPECT_EQ(ear->take(), "");
    seconds(1.1f);
    its->inputSelectAndPressDownNewAbility("b");
    EXPECT_EQ(ear->take(), "b");
}

TEST_F(abilities, aThingThatUsesOneLeavesNoKeyDown) {
    make("");
    its->inputSelectAndPressDownNewAbilityTemporally("b", true);
    EXPECT_TRUE(ear->take() == "b" && its->currentAbilityInfo->Name == "a" && !its->abilityInputInUse);
}

TEST_F(abilities, aThingThatChoosesOneLeavesNoKeyDownEither) {
    make(R"(, "useTimeLimit": true, "timeLimit": 1, "useTimeLimitOnPressDown": true, "useLimitWhenAbilityCurrentActiveFromPress": true, "avoidToUseOtherAbilitiesWhileLimitActive": true)");
    its->object().add<playerComponentsManager>()->mainPlayerAbilitiesSystem = its;
    for (const char* name : {"a", "b"}) {  // the second one is refused
        MVX_Utils::activateAbilityByName(&its->object().transform, name, false);
        EXPECT_FALSE(its->abilityInputInUse || its->cancellingCurrentAbilityPress);
    }
}

TEST_F(abilities, endOfALimitPlaysThePressOnceMore) {
    make(R"(, "useTimeLimit": true, "timeLimit": 1, "useTimeLimitOnPressDown": true, "useLimitWhenAbilityCurrentActiveFromPress": true, "callInputToDeactivateAbilityOnTimeLimit": true, "activateCoolDownAfterTimeLimit": true, "useCoolDown": true, "coolDownDuration": 1)");
    press();
    seconds(1.1f);
    EXPECT_TRUE(ear->take() == "a a" && a().coolDownInProcess && !a().abilityCurrentlyActiveFromPressDown);
    its->deactivateAllAbilites();
    a().object().setActive(false);
    EXPECT_FALSE(a().coolDownInProcess) << "who comes back finds it ready";
}

TEST_F(abilities, deactivatedStayTheChosenOnes) {
    make(R"(, "updateAbilityActive": true, "useEventOnUpdateAbilityState": true, "eventOnUpdateAbilityState": [ { "on": "..", "call": "hear", "with": "u" } ])");
    its->deactivateAllAbilites();
    frames(3);
    ear->take();
    press();
    frames(2);
    EXPECT_EQ(ear->take(), "a u u") << "a press has begun it anew";
}

TEST_F(abilities, ownRulesOfAPressThatWasHeld) {
    make(R"(, "useInputOnPressUp": true, "useInputOnPressHold": true, "useDelayTimeToUseEventOnPressHold": true, "delayTimeToUseEventOnPressHold": 0.5, "useEventOnPressHoldJustOnce": true)");
    const auto hold = [&](float time) {
        its->inputPressDownUseCurrentAbility();
        for (float held = 0; held < time; held += step) its->inputPressHoldUseCurrentAbility(), frames(1);
        its->inputPressUpUseCurrentAbility();
        return ear->take();
    };
    EXPECT_EQ(hold(0.2f), "a up");
    EXPECT_EQ(hold(1), "a held");
    a().useInputOnPressDown = a().useInputOnPressUp = false;
    EXPECT_EQ(hold(0.2f) + "." + hold(1) + "." + hold(1), ".held.held") << "one that is only held";
}

using abilitiesOfPlayers = playerScene;

TEST_F(abilitiesOfPlayers, aReleaseArrivesInAMenu) {
    makePlayer("character", R"({ "template": "slowMotion" })");
    seconds(0.5f);
    const auto its = part<playerAbilitiesSystem>();
    ASSERT_EQ(its->currentAbilityInfo->Name, "Teleport");
    hands.press(keyCode::B);
    seconds(0.5f);
    EXPECT_TRUE(its->abilityInputInUse && gameTime().scale < 1);
    hands.tap(keyCode::I);
    seconds(0.5f);
    hands.release(keyCode::B);
    seconds(0.3f);
    hands.tap(keyCode::I);
    seconds(0.5f);
    EXPECT_TRUE(!its->abilityInputInUse && gameTime().scale == 1 && part<playerController>()->canPlayerMove());
}

TEST_F(abilitiesOfPlayers, endWithAFallAndWorkAgainAfterIt) {
    makePlayer("character", R"({ "template": "slowMotion" })");
    seconds(0.5f);
    const auto its = part<playerAbilitiesSystem>();
    its->enableAbilityByName("Hide");
    const auto hide = part<playerStealthSystem>();
    ASSERT_TRUE(its->chooseToUse("Hide"));
    tap(keyCode::B);
    EXPECT_TRUE(hide->stealthModeActive && !part<playerController>()->isCharacterVisibleToAI());
    part<playerStatesManager>()->letGoOfEverything();
    EXPECT_TRUE(!hide->stealthModeActive && part<playerController>()->isCharacterVisibleToAI());
    seconds(6.5f);
    tap(keyCode::B);
    EXPECT_TRUE(hide->stealthModeActive);
}

TEST_F(abilitiesOfPlayers, areChosenOnTheWheelAndPutOnKeys) {
    makePlayer("character", R"({ "template": "slowMotion" })");
    seconds(0.5f);
    const auto screen = part<playerAbilitiesUISystem>();
    const auto its = part<playerAbilitiesSystem>();
    hands.press(keyCode::PageUp);
    frames(3);
    ASSERT_TRUE(screen->selectingAbility && gameTime().scale < 1);
    const vector3 second = screen->abilitySlotInfoList[1]->slotCenter->position();
    hands.placeMouse({second.x, second.y});
    frames(3);
    hands.tap(keyCode::Keypad8);  // onto that key
    frames(3);
    hands.release(keyCode::PageUp);
    frames(3);
    EXPECT_TRUE(!screen->selectingAbility && gameTime().scale == 1);
    EXPECT_EQ(its->currentAbilityInfo->Name, "Plunge");
    EXPECT_EQ(screen->dpadIconInfoList[0]->abilityName, "Plunge");
    EXPECT_TRUE(screen->dpadIconInfoList[0]->icon->picture()) << "that of the wheel";
    EXPECT_EQ(screen->dpadIconInfoList[1]->abilityName, "") << "it has moved";
    its->setCurrentAbilityByName("Teleport");
    hands.tap(keyCode::Keypad8);
    frames(3);
    EXPECT_EQ(its->currentAbilityInfo->Name, "Plunge");
}

/// For who has no key to hold down: a gamepad, a phone.
TEST_F(abilitiesOfPlayers, areChosenByAClickOnTheirPlace) {
    makePlayer("character", R"({ "template": "slowMotion" })");
    seconds(0.5f);
    const auto screen = part<playerAbilitiesUISystem>();
    hands.tap(keyCode::I);
    seconds(0.5f);
    world().find("player/pockets/panel/acts/abilities")->get<uiButton>()->click();
    seconds(0.5f);
    ASSERT_TRUE(screen->selectingAbility);
    screen->abilitySlotInfoList[2]->slotCenter->object().get<uiButton>()->click();
    seconds(0.5f);
    EXPECT_TRUE(!screen->selectingAbility && gameTime().scale == 1 && part<playerController>()->canPlayerMove());
    EXPECT_EQ(part<playerAbilitiesSystem>()->currentAbilityInfo->Name, "Drain");
}

TEST_F(abilitiesOfPlayers, takingStrengthCostsOnceAndOnlyFromSomebody) {
    makePlayer("character",
            R"({ "name": "foe", "layer": "Character", "localPosition": [0, 1, 5], "boxCollider": { "size": [4, 3, 1] }, "playerComponentsManager": { "mainPlayerStatsSystem": "." },
        "playerStatsSystem": { "statInfoList": [ { "Name": "Current Health", "currentValue": 20 } ] } })");
    seconds(0.5f);
    const auto foe = world().find("foe");
    const auto drain = part<drainStatSystem>();
    otherPowers& pool = *part<otherPowers>();
    pool.regeneratePower = false;
    ASSERT_TRUE(part<playerAbilitiesSystem>()->chooseToUse("Drain"));
    const auto press = [&] {
        tap(keyCode::B);
        return pool.getCurrentEnergyAmount();
    };
    foe->setActive(false);
    EXPECT_EQ(press(), 100) << "nobody is there";
    foe->setActive(true);
    EXPECT_EQ(press(), 90);
    EXPECT_TRUE(drain->drainActive);
    seconds(2);
    ASSERT_FALSE(drain->drainActive) << "nothing is left";
    foe->get<playerStatsSystem>()->updateStatValue("Current Health", 200);
    EXPECT_EQ(press(), 80);
    EXPECT_TRUE(drain->drainActive);
    EXPECT_EQ(press(), 80);
    EXPECT_FALSE(drain->drainActive) << "the end is free";
}

TEST_F(abilitiesOfPlayers, whoShowsHimselfEarlyHidesAgainAfterARest) {
    makePlayer();
    seconds(0.5f);
    const auto its = part<playerAbilitiesSystem>();
    its->enableAbilityByName("Hide");
    const auto hide = part<playerStealthSystem>();
    ASSERT_TRUE(its->chooseToUse("Hide"));
    tap(keyCode::B);
    seconds(1);
    tap(keyCode::B);
    EXPECT_TRUE(!hide->stealthModeActive && !hide->timeLimitInProcess && hide->coolDownInProcess);
}

TEST_F(abilitiesOfPlayers, whoseHidingEndsByItselfPayForTheNextOne) {
    makePlayer();
    seconds(0.5f);
    const auto its = part<playerAbilitiesSystem>();
    its->enableAbilityByName("Hide");
    const auto hide = part<playerStealthSystem>();
    hide->useTimeLimit = hide->useCoolDown = part<otherPowers>()->regeneratePower = false;
    hide->timeLimit = 0.5f;
    ASSERT_TRUE(its->chooseToUse("Hide"));
    for (const float left : {75.f, 50.f}) {
        tap(keyCode::B);
        EXPECT_TRUE(hide->stealthModeActive);
        EXPECT_EQ(part<otherPowers>()->getCurrentEnergyAmount(), left);
        hide->setStealthModeTimeLimit();
        seconds(0.7f);
        EXPECT_FALSE(hide->stealthModeActive);
    }
}

TEST_F(abilitiesOfPlayers, whatRestsIsShownSoWhereverItStands) {
    makePlayer();
    seconds(0.5f);
    const auto shown = [&] { return part<playerAbilitiesUISystem>()->currentAbilityIcon->icon->fillAmount; };
    for (const keyCode key : {keyCode::Keypad4, keyCode::Keypad4, keyCode::Keypad8, keyCode::Keypad4}) {
        tap(key);
        seconds(0.2f);
        if (key == keyCode::Keypad8) EXPECT_EQ(shown(), 1) << "another one is ready";
        else EXPECT_TRUE(shown() > 0 && shown() < 0.8f) << shown();
    }
    seconds(2);
    EXPECT_EQ(shown(), 1);
}

/// As if he had never been told how to: the scene has only what he begins with on his keys.
TEST_F(abilitiesOfPlayers, whatIsLearntIsShownAndTakesAFreeKey) {
    makePlayer("valley/player", R"({ "template": "slowMotion" })");
    seconds(0.5f);
    const auto its = part<playerAbilitiesSystem>();
    const auto screen = part<playerAbilitiesUISystem>();
    its->enableAbilityByName("Plunge");
    its->setCurrentAbilityByName("Plunge");
    frames(2);
    EXPECT_EQ(screen->currentAbilityIcon->abilityName, "Plunge");
    its->setCurrentAbilityByName("Shield");
    tap(keyCode::Keypad6);
    EXPECT_EQ(its->currentAbilityInfo->Name, "Plunge");
}

TEST_F(abilitiesOfPlayers, haveNoKeysOnTheScreenOfWhoHasNone) {
    makePlayer("character", "", R"("children": [ { "name": "body", "playerAbilitiesSystem": { "abilitiesSystemEnabled": false } } ])");
    seconds(0.5f);
    const auto menus = world().find("player/menus")->get<menuPause>();
    for (const bool state : {false, true}) menus->enableOrDisablePlayerHUD(state);  // as a talk does
    for (const auto& each : part<playerAbilitiesUISystem>()->dpadIconInfoList)
        EXPECT_FALSE(each->dpadIconSceneObject->isActiveInScene()) << each->Name;
    EXPECT_FALSE(part<playerAbilitiesUISystem>()->currentAbilityIcon->dpadIconSceneObject->isActiveInScene());
}

/// At the wheel the buttons of the flight do something else.
TEST_F(abilitiesOfPlayers, haveNoButtonsForFingersOfWhoHasNoneNorHasAFlightThatIsOff) {
    makePlayer("character", "",
            R"("children": [ { "name": "body", "playerAbilitiesSystem": { "abilitiesSystemEnabled": false }, "gravitySystem": { "gravityPowerEnabled": false } } ])");
    seconds(0.5f);
    const auto shown = [](const std::string& button) { return world().find("player/controls/panel/actions/" + button)->isActive(); };
    EXPECT_FALSE(shown("Ability") || shown("Fly To Surface") || shown("Regular Gravity"));
    EXPECT_TRUE(shown("Jump") && shown("Crouch") && shown("Run"));
    for (const bool state : {true, false}) {
        part<playerController>()->setDrivingState(state, {}, ""), frames(2);
        EXPECT_EQ(shown("Fly To Surface") && shown("Regular Gravity"), state);
    }
    part<gravitySystem>()->setGravityPowerEnabledState(true), frames(2);
    EXPECT_TRUE(shown("Fly To Surface") && !shown("Ability"));
    part<playerAbilitiesSystem>()->setAbilitiesSystemEnabledState(true);
    EXPECT_TRUE(shown("Ability")) << "he has learned";
}

TEST_F(abilitiesOfPlayers, areShownAsChosenAfterAFall) {
    makePlayer("character", R"({ "template": "slowMotion" })");
    seconds(0.5f);
    const auto screen = part<playerAbilitiesUISystem>();
    part<playerStatesManager>()->letGoOfEverything();
    screen->selectAbilitySlots(true);
    EXPECT_TRUE(screen->abilitySlotInfoList[0]->currentAbilitySelectedIcon->isActive());
    screen->checkSlotPressed(screen->abilitySlotInfoList[0]->slot);
    frames(2);
    EXPECT_EQ(screen->currentAbilityIcon->abilityName, "Teleport");
}

/// The stick pushes the pointer past the places, and the button that chooses finds none there.
TEST_F(abilitiesOfPlayers, areChosenByAClickBesideTheWheelToo) {
    setScreenSize(1280, 720);
    makePlayer("character", R"({ "template": "slowMotion" })");
    seconds(0.5f);
    const auto screen = part<playerAbilitiesUISystem>();
    screen->selectAbilitySlots(true);
    frames(3);
    hands.placeMouse({1200, 300});
    frames(3);
    const std::string meant = screen->closestSlot->Name;
    EXPECT_NE(meant, "Teleport");
    hands.tap(keyCode::Mouse0);
    seconds(0.5f);
    EXPECT_TRUE(!screen->selectingAbility && gameTime().scale == 1);
    EXPECT_EQ(part<playerAbilitiesSystem>()->currentAbilityInfo->Name, meant);
}

/// By a blow that he strikes, for instance.
TEST_F(abilitiesOfPlayers, whoIsShownByAnEventHidesAgainOnlyByAPaidPress) {
    makePlayer();
    seconds(0.5f);
    const auto its = part<playerAbilitiesSystem>();
    const auto energy = part<otherPowers>();
    energy->regeneratePower = false;
    its->enableAbilityByName("Hide");
    its->chooseToUse("Hide");
    const auto hide = part<playerStealthSystem>();
    for (int i = 0; i < 2; ++i) {
        const float before = energy->getCurrentEnergyAmount();
        tap(keyCode::B);
        EXPECT_TRUE(hide->stealthModeActive && energy->getCurrentEnergyAmount() == before - 25);
        hide->setStealthModeState(false);
        seconds(8.5f);
        EXPECT_FALSE(hide->stealthModeActive) << "his time is over, and he hides by himself";
        hide->stopActivateCoolDown();
    }
}

TEST_F(abilitiesOfPlayers, leaveNobodyInSlowMotionWhenTheyAreForbidden) {
    makePlayer("character", R"({ "template": "slowMotion" })");
    seconds(0.5f);
    hands.press(keyCode::B);
    seconds(0.5f);
    ASSERT_LT(gameTime().scale, 1);
    part<playerAbilitiesSystem>()->setAbilitiesSystemEnabledState(false);
    hands.release(keyCode::B);
    seconds(1);
    EXPECT_EQ(gameTime().scale, 1);
}

TEST_F(abilitiesOfPlayers, giveBackTheChosenOneAfterTwoKeysOfTheirOwn) {
    makePlayer();
    seconds(0.5f);
    const auto its = part<playerAbilitiesSystem>();
    const std::string chosen = its->currentAbilityInfo->Name;
    for (const char* name : {"Hook", "Visor"}) its->inputSelectAndPressDownNewSeparatedAbility(name), frames(5);
    for (int i = 0; i < 2; ++i) its->inputSelectAndPressUpNewSeparatedAbility(), frames(5);
    EXPECT_EQ(its->currentAbilityInfo->Name, chosen);
}

TEST_F(abilitiesOfPlayers, haveKeysWhenAPlayerTakesOverFromTheGame) {
    makePlayer("character", "", R"("children": [ { "name": "body", "playerAbilitiesUISystem": { "usedByAI": true } } ])");
    seconds(0.5f);
    body->broadcast("setUsedByAIState", false);
    seconds(0.3f);
    EXPECT_EQ(part<playerAbilitiesUISystem>()->dpadIconInfoList[0]->abilityName, "Teleport");
}
