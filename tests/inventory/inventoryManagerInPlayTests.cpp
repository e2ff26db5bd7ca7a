#include "abilities/abilities/playerShieldSystem.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/playerCharactersManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "input/playerInputManager.h"
#include "inventory/getInventoryObjectSystem.h"
#include "inventory/inventoryMenuIconElement.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/graphics/camera.h"
#include "platform/input/scriptedInput.h"
#include "platform/ui/uiText.h"
#include "tests/inventory/pocketTest.h"
#include "ui/menuPause.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// Rifle, pistol and bow lie on the first places of the bar; what can be equipped comes behind them when it is taken.
class pocketsInPlay : public pocketTest {
protected:
    using moment = std::pair<const char*, std::function<void()>>;

    void makeArmed(const std::string& itsPockets = "") {
        build(R"([ { "name": "ground", "meshRenderer": { "mesh": "box 200 1 200" }, "boxCollider": {}, "localPosition": [0, -0.5, 0] }, { "template": "input/actions" },
            { "name": "players", "playerCharactersManager": { "searchPlayersAtStart": true, "mainCharacter": "player", "currentNumberOfPlayers": 2, "newPlayerPositionOffset": [2, 0, 0] }, "children": [
                { "name": "player", "template": "playgroundPlayer", "localPosition": [0, 0.05, 0], "children": [ { "name": "pockets")"
                + itsPockets + " } ] } ] } ]");
        own(world().first<playerCharactersManager>()->playerList.at(0)->playerControllerSceneObject);
        seconds(1);
    }

    void own(ref<sceneObject> character) {
        body = character;
        pockets = body->get<playerComponentsManager>()->mainInventoryManager;
        bar = pockets->mainInventoryQuickAccessSlotsSystem;
        arms = body->get<playerWeaponsManager>();
        blades = body->get<meleeWeaponsGrabbedManager>();
    }

    void drawRifle() {
        arms->drawOrKeepWeapon(true);
        seconds(2);
        ASSERT_EQ(inHand(), "Rifle");
    }

    std::string inHand() const {
        const std::string gun = arms->isUsingWeapons() ? arms->getCurrentWeaponSystem()->getWeaponSystemName() : "",
                          blade = blades->characterIsCarryingWeapon() ? blades->getCurrentWeaponName() : "";
        return gun + (gun.empty() || blade.empty() ? "" : " and ") + blade;
    }

    void tapOn(int place) { bar->selectQuickAccessSlotByPressingSlot(bar->quickAccessSlotInfoList[place - 1]->slot); }

    void choose(const std::string& name) {
        pockets->setCurrentInventoryObject(pockets->inventoryList.at(pockets->getInventoryObjectIndexByName(name)));
    }

    ref<inventoryQuickAccessSlotsSystem> bar;
    ref<playerWeaponsManager> arms;
    ref<meleeWeaponsGrabbedManager> blades;
};

TEST_F(pocketsInPlay, aSwordThatIsHandedOverComesIntoEmptyHands) {
    for (const std::string before : {"", "Rifle"}) {
        makeArmed();
        if (!before.empty()) drawRifle();
        const auto giver = build(R"({ "getInventoryObjectSystem": { "inventoryObjectName": "Sword", "objectAmount": 1 } })")
                                   ->get<getInventoryObjectSystem>();
        giver->getCurrentPlayer(body);
        giver->giveObjectToPlayer();
        seconds(1);
        EXPECT_EQ(inHand(), before.empty() ? "Sword" : before);
        world().clear(true);
    }
}

TEST_F(pocketsInPlay, numberKeysRestWithAllOthers) {
    makeArmed();
    drawRifle();
    body->get<playerInputManager>()->setPlayerInputEnabledState(false);
    for (const keyCode key : {keyCode::G, keyCode::Alpha2}) {
        hands.tap(key);
        seconds(2);
        EXPECT_EQ(inHand(), "Rifle");
    }
}

TEST_F(pocketsInPlay, theWeaponChosenLastComesUp) {
    const moment cases[] = {{"tap", [&] { tapOn(2); }}, {"wheel", [&] { bar->inputSelectNextOrPreviousQuickAccessSlot(true); }}};
    for (const auto& [how, chooseNext] : cases) {
        makeArmed();
        take("Sword", 1);
        drawRifle();
        hands.tap(keyCode::Alpha4);
        seconds(0.2f);
        chooseNext();
        seconds(6);
        EXPECT_EQ(inHand(), "Pistol") << how;
        world().clear(true);
    }
}

TEST_F(pocketsInPlay, whoseTriggerAlwaysDrawsKeepsThat) {
    makeArmed();
    arms->drawWeaponIfFireButtonPressed = true;
    for (int i = 0; i < 2; ++i) hands.tap(keyCode::Alpha2), seconds(2);
    ASSERT_EQ(inHand(), "Pistol");
    hands.tap(keyCode::G), seconds(2);
    hands.tap(keyCode::Mouse0), seconds(2);
    EXPECT_EQ(inHand(), "Pistol");
}

TEST_F(pocketsInPlay, whoGetsUpHasOneWeaponInHand) {
    const auto fall = [&] {
        body->get<ragdollActivator>()->pushCharacter({0, 0, 3});
        seconds(0.5f);
    };
    const moment cases[] = {{"killed while he changes to the sword",
                                    [&] {
                                        hands.tap(keyCode::Alpha4);
                                        seconds(0.1f);
                                        body->get<health>()->killByButton();
                                        seconds(3);
                                        body->get<health>()->resurrect();
                                    }},
            {"taps on the sword as he lies there",
                    [&] {
                        fall();
                        tapOn(4);
                    }},
            {"is given a shield as he lies there", [&] {
                 fall();
                 take("Shield", 1);
             }}};
    for (const auto& [how, happens] : cases) {
        makeArmed();
        take("Sword", 1);
        drawRifle();
        happens();
        seconds(8);
        EXPECT_EQ(inHand().find(" and "), std::string::npos) << how << ": " << inHand();
        world().clear(true);
    }
}

TEST_F(pocketsInPlay, theDeadNeitherEatNorDraw) {
    makeArmed();
    take("Apple", 2);
    bar->updateQuickAccessSlotInfo(3, pockets->inventoryList.at(pockets->getInventoryObjectIndexByName("Apple")), {}, {});
    body->get<health>()->killByButton();
    seconds(2);
    for (const int place : {4, 2, 2}) tapOn(place), seconds(1);
    EXPECT_EQ(has("Apple"), 2);
    EXPECT_EQ(inHand(), "");
}

TEST_F(pocketsInPlay, theWheelChangesWeaponsIfItMay) {
    makeArmed(R"(, "inventoryQuickAccessSlotsSystem": { "quickAccessInputMouseWheelActive": true })");
    drawRifle();
    const auto eye = body->get<playerController>()->playerCameraManager->mainCamera;
    const auto away = [&] { return distance(eye->object().transform.position(), body->transform.position()); };
    const float before = away();
    hands.turnWheel(-1);
    seconds(3);
    EXPECT_NE(inHand(), "Rifle");
    EXPECT_NEAR(away(), before, 0.05f) << "the view stays where it is";
}

TEST_F(pocketsInPlay, aCharmUsedInTheMenuWorks) {
    makeArmed();
    const auto apple = world().first<inventoryListManager>()->getInventoryInfoFromName("Apple");
    const auto charm =
            build(R"([ { "name": "charm", "inventoryObject": { "inventoryObjectInfo": { "Name": "Apple" } }, "generalItemOnInventory": {
        "activateAbilityOnUseInventoryObject": true, "abilityNameToActiveOnUseInventoryObject": "Shield" } } ])");
    apple->inventoryObjectTemplate = charm;
    take("Apple", 1);
    pockets->openOrCloseInventory(true);
    seconds(0.5f);
    choose("Apple");
    pockets->useCurrentObject();
    seconds(0.5f);
    ASSERT_EQ(has("Apple"), 0);
    EXPECT_TRUE(body->getBelow<playerShieldSystem>(true)->shieldActive);
}

TEST_F(pocketsInPlay, aShieldThatIsUsedIsEquippedAndLeavesTheHandWithThePockets) {
    makeArmed();
    take("Shield", 1);
    seconds(1);
    choose("Shield");
    pockets->unEquipCurrentObject();
    pockets->useCurrentObject();
    seconds(1);
    pockets->dropCurrentObject(true);
    seconds(1);
    EXPECT_EQ(has("Shield"), 0);
    EXPECT_EQ(inHand(), "");
}

TEST_F(pocketsInPlay, whoJoinsLaterHasEverythingOnce) {
    makeArmed();
    const auto players = world().first<playerCharactersManager>();
    players->setNumberOfPlayers(false);
    seconds(1);
    own(players->playerList.at(1)->playerControllerSceneObject);
    EXPECT_EQ(slots(), "Rifle 1, Pistol 1, Bow 1, Rifle Ammo 60, Rifle Ammo 60, Pistol Ammo 48");
}

TEST_F(pocketsInPlay, whoJoinsLaterCanMoveWhateverTheFirstOneDoes) {
    const moment cases[] = {{"stands", [] {}},
            {"lies",
                    [&] {
                        body->get<ragdollActivator>()->pushCharacter({0, 0, 3});
                    }},
            {"is dead", [&] { body->get<health>()->killByButton(); }},
            {"looks into his pockets", [&] { pockets->openOrCloseInventory(true); }},
            {"carries something heavy",
                    [&] { body->get<playerController>()->holdWithValue(playerController::held::walkSpeed, body->get<health>(), 0.1f); }},
            {"carries a crate",
                    [&] {
                        build(R"({ "template": "playground/carrying/crate", "localPosition": [0, 0.5, 1] })"), seconds(0.5f),
                                hands.tap(keyCode::E);
                    }},
            {"hangs on a ladder",
                    [&] {
                        build(R"({ "template": "ladder", "localPosition": [0, 0, 2] })"), hands.press(keyCode::W), seconds(1.5f),
                                hands.release(keyCode::W);
                    }},
            {"rides", [&] {
                 const auto bike = build(R"({ "template": "vehicles/bike", "localPosition": [2, 0.7, 0] })")->getBelow<vehicleHUDManager>();
                 seconds(0.5f), bike->setCurrentPassenger(body), bike->activateDevice();
             }}};
    for (const auto& [how, happens] : cases) {
        SCOPED_TRACE(how);
        makeArmed();
        happens();
        seconds(0.7f);
        const auto players = world().first<playerCharactersManager>();
        players->setNumberOfPlayers(false);
        ASSERT_EQ(players->playerList.size(), 2u);
        const auto second = players->playerList.at(1)->playerControllerManager;
        seconds(2);
        const vector3 before = second->object().transform.position();
        second->playerInput->overrideInputValues({0, 1}, true);
        seconds(1);
        const vector3 place = second->object().transform.position();
        EXPECT_GT(distance(before, place), 2);
        EXPECT_NEAR(place.y, 0, 0.1f);
        EXPECT_LT(distance(place, second->animator->bone(bodyBone::hips)->position()), 1.5f);
        EXPECT_GT(second->object().get<health>()->healthAmount, 0);
        world().clear(true);
    }
}

TEST_F(pocketsInPlay, whoWasLedByTheGameHasHisThingsAsSoonAsHeIsPlayed) {
    makeArmed(R"(, "inventoryManager": { "usedByAI": true })");
    pockets->setUsedByAIState(false);
    seconds(1);
    EXPECT_EQ(has("Rifle"), 1);
    EXPECT_EQ(bar->quickAccessSlotInfoList.size(), 10u);
}

TEST_F(pocketsInPlay, endlessRoundsFillAMagazine) {
    makeArmed();
    pockets->removeObjectAmountFromInventoryByName("Rifle Ammo", 119);
    pockets->inventoryList.at(pockets->getInventoryObjectIndexByName("Rifle Ammo"))->infiniteAmount = true;
    pockets->checkIfWeaponUseAmmoFromInventory();
    drawRifle();
    const auto rifle = arms->getCurrentWeaponSystem();
    rifle->setCurrentProjectilesInMagazine(5);
    rifle->manualReload();
    seconds(4);
    EXPECT_EQ(rifle->getProjectilesInMagazine(), 30);
}

TEST_F(pocketsInPlay, theBarIsThereAgainAfterAPhotoWithABladeInHand) {
    makeArmed();
    take("Sword", 1);
    hands.tap(keyCode::Alpha4);
    seconds(3);
    ASSERT_EQ(inHand(), "Sword");
    for (const bool isSeen : {false, true}) {
        hands.tap(keyCode::P);
        seconds(1);
        EXPECT_EQ(bar->inventoryQuickAccessSlots->isActiveInScene(), isSeen);
    }
}

TEST_F(pocketsInPlay, aBarThatIsNotInUseHasNoMark) {
    makeArmed(R"(, "inventoryQuickAccessSlotsSystem": { "useInventoryQuickAccessSlots": false })");
    hands.tap(keyCode::Alpha2);
    seconds(0.3f);
    EXPECT_FALSE(bar->quickAccessSlotSelectedIcon->isActiveInScene());
}

TEST_F(pocketsInPlay, theTenthPlaceOfTwelveIsMarkedAndCountsItsRounds) {
    makeArmed(R"(, "inventoryQuickAccessSlotsSystem": { "numberQuickAccessSlots": 12 })");
    const auto rifle = bar->quickAccessSlotInfoList[0]->inventoryInfoAssigned;
    bar->removeFromBar(rifle);
    bar->updateQuickAccessSlotInfo(9, rifle, {}, {});
    hands.tap(keyCode::Alpha0);
    seconds(1);
    drawRifle();
    arms->getCurrentWeaponSystem()->setRemainAmmoAmount(70);
    EXPECT_TRUE(bar->quickAccessSlotInfoList[9]->currentlySelectedIcon->isActive());
    EXPECT_EQ(bar->quickAccessSlotInfoList[9]->amountText->text(), "30/70");
}

TEST_F(pocketsInPlay, theKeyThatOpenedTheMenuClosesIt) {
    const moment cases[] = {{"no more is to be opened", [&] { pockets->openInventoryMenuEnabled = false; }},
            {"the pockets are switched off", [&] { pockets->setInventoryEnabledState(false); }}};
    for (const auto& [why, happens] : cases) {
        makePlayer();
        hands.tap(keyCode::I);
        seconds(0.3f);
        ASSERT_TRUE(pockets->inventoryOpened);
        happens();
        hands.tap(keyCode::I);
        seconds(0.3f);
        EXPECT_FALSE(pockets->inventoryOpened) << why;
        world().clear(true);
    }
}

TEST_F(pocketsInPlay, lookingCloselyLeavesTheMenuAsItWas) {
    makePlayer();
    take("Mushroom", 2), take("Pot", 1);
    const auto menus = world().find("player/menus")->get<menuPause>();
    const auto look = [&](bool state) {
        pockets->examineCurrentObject(state);
        seconds(0.5f);
    };
    pockets->openOrClosePlayerMenuFromUseInventoryObject(true);
    look(true);
    take("Gem", 1);
    EXPECT_TRUE(world().find("player/pockets/panel/grid")->isActive()) << "he was given something meanwhile";
    pockets->setCombiningObjectsState(true);
    look(true), look(false);
    EXPECT_FALSE(pockets->combiningObjects || pockets->inventoryList[0]->menuIconElement->combineIcon->isActive());
    pockets->getPressedButton(pockets->inventoryList[9]->button);
    look(true);
    EXPECT_FALSE(pockets->examiningObject) << "there is nothing to look at";
    pockets->openOrClosePlayerMenuFromUseInventoryObject(false);
    seconds(0.5f);
    EXPECT_FALSE(menus->blurUIPanelActive) << "a device had opened it without a backdrop";
}

TEST_F(pocketsInPlay, pocketsFoundLaterWorkAtOnce) {
    makeArmed(R"(, "inventoryManager": { "inventoryEnabled": false })");
    const int given = take("Apple", 2);
    pockets->setInventoryEnabledState(true);
    seconds(1);
    EXPECT_EQ(has("Apple"), given);
    EXPECT_EQ(take("Bread", 1), 1);
    EXPECT_EQ(slots().substr(0, 22), "Rifle 1, Pistol 1, Bow");
}
