#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/abilities/playerAbilitiesUISystem.h"
#include "abilities/stats/playerSkillsSystem.h"
#include "blocks/slotRecords.h"
#include "character/locomotion/playerController.h"
#include "character/traversal/swimTriggerSystem.h"
#include "core/behaviours/simpleEventSystem.h"
#include "core/gameManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/simpleSwitch.h"
#include "devices/puzzles/accessTerminal.h"
#include "devices/world/doorSystem.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotElement.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "inventory/pickups/chestSystem.h"
#include "inventory/pickups/pickUpObject.h"
#include "inventory/trade/currencySystem.h"
#include "inventory/trade/inventoryBankManager.h"
#include "inventory/trade/vendorSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "platform/audio/soundListener.h"
#include "platform/graphics/window.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "platform/storage/preferences.h"
#include "platform/time/date.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "save/levelManagerIngame.h"
#include "save/saveGameSlot.h"
#include "save/saveGameSystem.h"
#include "tests/save/playedWays.h"
#include "ui/hud/stopwatch.h"
#include "ui/menuPause.h"
#include "ui/menus/playerOptionsEditorSystem.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/dialog/dialogContentSystem.h"
#include "world/missions/objectiveEventSystem.h"
#include "world/missions/objectiveLogSystem.h"
#include <filesystem>

/// The playground, left and entered again.
class goingOn : public playedWays {
protected:
    void press(const std::string& what) { world().find("menu/" + what)->get<uiButton>()->click(), seconds(0.6f); }

    void goHome() { his<menuPause>()->confirmGoToHomeMenu(), seconds(0.2f); }

    static std::string things(int number = 1) {
        std::string all;
        for (const auto& its : his<inventoryManager>(number)->inventoryList) {
            if (its->amount < 1) continue;
            all += its->Name + " " + toText(its->amount) + (its->isEquiped ? "*" : "");
            if (its->isFireWeapon())
                all += "/"
                        + toText(its->isEquiped ? its->mainWeaponObjectInfo->getProjectilesInWeaponMagazine() : its->projectilesInMagazine);
            all += ", ";
        }
        return all;
    }
};

TEST_F(goingOn, givesBackAllThatSomebodyHas) {
    enter("playground");
    const std::string atFirst = things();
    EXPECT_EQ(his<health>()->healthAmount, 100) << "a new game begins as its data says";
    EXPECT_EQ(his<currencySystem>()->getCurrentMoneyAmount(), 50);

    const auto pockets = his<inventoryManager>();
    pockets->tryToPickUpObjectByName("Apple", 3);
    pockets->removeObjectAmountFromInventoryByName("Rifle Ammo", 100);
    his<currencySystem>()->increaseTotalMoneyAmount(70);
    player()->get<health>()->takeConstantDamageWithoutShield(30);
    const auto skills = his<playerSkillsSystem>();
    skills->getSkillByName("Quick Fire");
    const auto options = his<playerOptionsEditorSystem>();
    options->optionInfoList[1]->currentSliderValue = 1.5f;
    world().first<inventoryListManager>()->getMainInventoryBankManager()->bankInventoryList.clear();
    world().first<vendorSystem>()->vendorInventoryList[1]->amount = 2;
    const auto rifle = his<playerWeaponsManager>()->getIKWeaponSystem("Rifle");
    rifle->weaponSystemManager->setCurrentProjectilesInMagazine(7);
    const vector3 place = player()->transform.position() + vector3{1.5f, 0, -2};
    player()->transform.setPosition(place);
    frames(20);
    const std::string had = things();
    EXPECT_NE(had, atFirst);

    for (int i = 0; i < 3; ++i) {  // nothing doubles, however often
        SCOPED_TRACE(i);
        goHomeAndContinue();
        EXPECT_EQ(currentSceneIndex(), findOrListScene("playground"));
        EXPECT_EQ(things(), had);
        EXPECT_EQ(his<currencySystem>()->getCurrentMoneyAmount(), 120);
        EXPECT_NEAR(player()->get<health>()->healthAmount, 70, 1);
        EXPECT_TRUE(his<playerSkillsSystem>()->skillCategoryInfoList[1]->skillInfoList[1]->skillComplete);
        EXPECT_EQ(his<playerOptionsEditorSystem>()->optionInfoList[1]->currentSliderValue, 1.5f);
        EXPECT_TRUE(world().first<inventoryListManager>()->getMainInventoryBankManager()->bankInventoryList.empty());
        EXPECT_EQ(world().first<vendorSystem>()->vendorInventoryList[1]->amount, 2);
        EXPECT_TRUE(world().first<vendorSystem>()->vendorInventoryList[0]->infiniteVendorAmountAvailable) << "apples never run out";
        EXPECT_LT(distance(player()->transform.position(), place), 0.3f);
    }
}

TEST_F(goingOn, goesOnWithMissionsAndTalk) {
    enter("playground");
    const auto mission = [](const char* name) {
        return world().find(std::string("yard/village/tasks/board/") + name)->get<objectiveEventSystem>();
    };
    mission("jars")->startObjective();
    mission("jars")->addSubObjectiveComplete("red");
    mission("house")->startObjective();
    mission("house")->addSubObjectiveComplete("roof");
    mission("house")->addSubObjectiveComplete("hall");
    ASSERT_TRUE(mission("house")->isObjectiveComplete());
    const auto talker = world().first<dialogContentSystem>();
    talker->setNextCompleteDialogIndex();
    const int reached = talker->currentDialogIndex;
    ASSERT_GT(reached, 0);
    for (int i = 0; i < 2; ++i) {
        goHomeAndContinue();
        EXPECT_TRUE(mission("jars")->isObjectiveInProcess() && mission("jars")->objectiveInfoList[0]->subObjectiveComplete
                && !mission("jars")->objectiveInfoList[1]->subObjectiveComplete);
        EXPECT_FALSE(world().find("yard/village/tasks/jars/red")->isActive()) << "he has it";
        EXPECT_TRUE(mission("house")->isObjectiveComplete() && mission("house")->isRewardsObtained());
        EXPECT_EQ(his<objectiveLogSystem>()->objectiveSlotInfoList.size(), 2u);
        EXPECT_EQ(world().first<dialogContentSystem>()->currentDialogIndex, reached);
    }
    mission("jars")->addSubObjectiveComplete("green");
    mission("jars")->addSubObjectiveComplete("blue");
    EXPECT_TRUE(mission("jars")->isObjectiveComplete());
}

TEST_F(goingOn, withDoorsThatACardAndAMachineHaveOpened) {
    enter("playground");
    const auto door = [] { return world().find("yard/doors/cardDoor"); };
    const auto card = [&] { return &door()->transform.find("table/card")->object(); };
    goHomeAndContinue();
    EXPECT_TRUE(door()->get<doorSystem>()->locked && card()->isActive());
    card()->get<electronicDevice>()->activateDevice();
    const auto machine = [] { return world().find("yard/machines/gears/door")->get<doorSystem>(); };
    machine()->openDoors();
    world().find("yard/village/house/post/lever")->get<simpleSwitch>()->activateDevice();
    seconds(0.5f);
    goHomeAndContinue();
    EXPECT_FALSE(door()->get<doorSystem>()->locked || card()->isActive());
    EXPECT_TRUE(machine()->isDoorOpened());
    EXPECT_FALSE(world().find("yard/village/house/cellarDoor")->get<doorSystem>()->locked) << "whoever has saved behind it is locked in";
}

/// He stood in his camp again, asleep.
TEST_F(goingOn, withTheFriendWhomHeHasFetched) {
    for (const char* scene : {"playground", "playgroundForTwo"}) {
        enter(scene);
        const auto friend_ = [] { return world().find("yard/camp/friend/body"); };
        gameManager::teleport(player(), {-71, 0.1f, 5}, {}), seconds(1);
        gameManager::teleport(player(), friend_()->transform.position() + vector3{1, 0, 0}, {}), seconds(1);
        gameManager::teleport(player(), {-45, 0.1f, 0}, {}), seconds(1);
        goHomeAndContinue();
        ASSERT_TRUE(friend_()->isActiveInScene());
        seconds(10);
        EXPECT_LT(distance(friend_()->transform.position(), player()->transform.position()), 6) << scene;
    }
}

/// Alive he stayed where he was, if that was some steps away; fallen he stayed so in the playground for two.
TEST_F(goingOn, withHisFriendAfterADeath) {
    for (const auto& [scene, number] : {std::pair{"playground", 1}, {"playgroundForTwo", 1}, {"playgroundForTwo", 2}})
        for (const bool hasFallen : {false, true}) {
            enter(scene);
            const auto friend_ = world().find("yard/camp/friend/body"), who = player("body", number);
            friend_->parent()->setActive(true), seconds(0.2f);
            gameManager::teleport(who, {-50, 0.1f, 0}, {}), gameManager::teleport(friend_, {-36, 0.1f, 0}, {});
            friend_->get<findObjectivesSystem>()->addPlayerAsPartner(who), seconds(0.1f);
            if (hasFallen) friend_->get<health>()->killByButton();
            who->get<health>()->killByButton(), seconds(4);
            player("menus/death/entries/goOn", number)->get<uiButton>()->click(), seconds(15);
            EXPECT_LT(distance(friend_->transform.position(), who->transform.position()), 6) << scene << number << hasFallen;
        }
}

/// What was solved and taken stays so, and nobody is locked in.
TEST_F(goingOn, withSolvedRiddlesAndWhatChestsHaveLeft) {
    enter("playground");
    const auto riddle = [](const std::string& part) { return world().find("yard/riddles/" + part); };
    const auto chest = [] { return world().find("yard/market/chest"); };
    const auto isOpen = [&](const char* room) { return riddle(std::string(room) + "/door")->get<doorSystem>()->isDoorOpened(); };
    const char* const rooms[] = {"keypad", "padlock", "computer", "piano", "signs", "table", "core", "turret"};
    riddle("keypad/panel")->get<accessTerminal>()->unlockAccessTerminal();
    chest()->get<chestSystem>()->openOrCloseChest();
    seconds(2);
    ASSERT_TRUE(isOpen("keypad") && chest()->get<chestSystem>()->numberOfObjects == 3);
    for (int left = 3; left > 0;) {
        const auto pickup = chest()->getBelow<pickUpObject>();
        pickup->setCurrentUser(player());
        pickup->pickObjectByButton();
        seconds(2);
        --left;
        goHomeAndContinue();
        EXPECT_TRUE(isOpen("keypad"));
        EXPECT_FALSE(isOpen("padlock") || riddle("keypad/panel")->hasTag("device"));
        const auto its = chest()->get<chestSystem>();
        EXPECT_TRUE(its->opened && its->objectsParent->transform.childCount() == left) << left;
    }
    gameManager::teleport(player(), riddle("computer")->transform.pointToWorld({0, 0.1f, 2}), {});
    seconds(0.5f);
    EXPECT_FALSE(isOpen("padlock"));
    gameManager::teleport(player(), riddle("computer")->transform.pointToWorld({0, 0.1f, 0.6f}), {});
    seconds(2);
    EXPECT_TRUE(isOpen("padlock")) << "from behind";

    for (const char* room : rooms) riddle(std::string(room) + "/door")->get<doorSystem>()->openDoors();
    seconds(1);
    goHomeAndContinue();
    seconds(2);
    for (const char* room : rooms) EXPECT_TRUE(isOpen(room)) << room;
    EXPECT_EQ(riddle("turret/gun")->tag(), "friend");
    EXPECT_TRUE(his<objectiveLogSystem>()->objectiveSlotInfoList.size() == 9
            && !his<objectiveLogSystem>()->objectiveSlotInfoList[0]->objectiveSlotSceneObject->isActive())
            << "no player reads of it";
}

TEST_F(goingOn, isForBothPlayers) {
    enter("playgroundForTwo");
    his<inventoryManager>(1)->tryToPickUpObjectByName("Apple", 2);
    his<inventoryManager>(2)->tryToPickUpObjectByName("Bread", 4);
    const std::string first = things(1), second = things(2);
    ASSERT_NE(first, second);
    goHomeAndContinue();
    EXPECT_EQ(things(1), first);
    EXPECT_EQ(things(2), second);
}

TEST_F(goingOn, leavesTheVolumeToThePlayer) {
    enter("playground");
    gamePreferences().set("Option Volume Slider", 0.25f);
    goHomeAndContinue();
    EXPECT_EQ(gamePreferences().number("Option Volume Slider"), 0.25f);
    his<saveGameSystem>()->newGame();
    seconds(0.5f);
    EXPECT_EQ(gamePreferences().number("Option Volume Slider"), 0.25f);
    EXPECT_FALSE(gamePreferences().has("saveNumber"));
}

TEST_F(goingOn, savesNobodyWhoLiesDead) {
    enter("playground");
    player()->get<health>()->killByButton();
    seconds(1);
    EXPECT_FALSE(his<saveGameSystem>()->saveGameCheckpoint({}, 1, 0, false, false));
}

/// Beside the captain the first blow came before one could look.
TEST_F(goingOn, hurtsNobodyBeforeHeHasLookedRound) {
    enter("arenaForTwo");
    goHomeAndContinue();
    for (const int number : {1, 2}) {
        const auto body = player("body", number)->get<health>();
        const float life = body->healthAmount;
        body->takeHealth(10);
        EXPECT_EQ(body->healthAmount, life) << number;
    }
}

/// Each load dealt them anew, in the order of the list: the key that pushed raised the shield.
TEST_F(goingOn, withTheAbilitiesThatHeHasPutOnHisKeys) {
    const auto abilities = [] {
        std::vector<std::string> names{his<playerAbilitiesSystem>()->currentAbilityInfo->Name};
        for (const auto& key : his<playerAbilitiesUISystem>()->dpadIconInfoList) names.push_back(key->abilityName);
        return names;
    };
    enter("playground");
    his<playerAbilitiesSystem>()->setCurrentAbilityByName("Drain");
    his<playerAbilitiesUISystem>()->setDpadIconInfo(his<playerAbilitiesUISystem>()->dpadIconInfoList[0], 4);
    const auto before = abilities();
    goHomeAndContinue();
    EXPECT_EQ(abilities(), before);

    enter("arena");  // the way leads where he has others
    his<playerAbilitiesSystem>()->setCurrentAbilityByName("Plunge");
    world().find("story/way")->get<levelManagerIngame>()->setCurrentPlayerAndActivateChangeOfLevel(player()), seconds(1);
    ASSERT_EQ(currentSceneIndex(), findOrListScene("valley"));
    for (const char* name : {"Shield", "Hook", "Slow Motion"}) EXPECT_TRUE(contains(abilities(), name)) << name;
    EXPECT_TRUE(his<playerAbilitiesSystem>()->currentAbilityInfo->isCurrentAbility);
}

/// Each load dealt them anew, in the order of the pockets, and without his bread.
TEST_F(goingOn, withHisThingsOnTheDigitsThatHeKnows) {
    const auto places = [] {
        std::vector<std::string> names;
        for (const auto& place : his<inventoryQuickAccessSlotsSystem>()->quickAccessSlotInfoList) names.push_back(place->Name);
        return names;
    };
    enter("playground");
    const auto pockets = his<inventoryManager>();
    for (const char* thing : {"Sword", "Bread"}) pockets->tryToPickUpObjectByName(thing, 1);
    pockets->dropEquipByName("Pistol", 1, true);
    const auto bread = pockets->inventoryList.at(pockets->getInventoryObjectIndexByName("Bread"));
    pockets->updateWeaponSlotInfo(6, bread, {}, {});
    const auto before = places();
    ASSERT_EQ(before[6], "Bread");
    goHomeAndContinue();
    EXPECT_EQ(places(), before);
}

TEST_F(goingOn, fromTheMenuBehindThePause) {
    enter("playground");
    const vector3 place = player()->transform.position();
    const auto menus = his<menuPause>();
    const auto press = [this](const std::string& what) { player("menus/pause/" + what)->get<uiButton>()->click(), frames(2); };
    menus->inputPauseGame();
    frames(2);
    press("menu/entries/saves");
    press("saves/list/view/content/Save Game Slot 3");
    press("saves/save");
    press("saves/back");
    press("menu/entries/resume");
    EXPECT_FALSE(menus->gamePaused);
    player()->transform.setPosition(place + vector3{3, 0, 0});
    menus->inputPauseGame();
    frames(2);
    press("menu/entries/saves");
    press("saves/list/view/content/Save Game Slot 3");
    press("saves/load");
    seconds(0.6f);
    EXPECT_LT(distance(player()->transform.position(), place), 0.2f);
    EXPECT_TRUE(gameTime().scale == 1 && player()->get<playerController>()->canPlayerMove() && !his<menuPause>()->gamePaused);
}

TEST_F(goingOn, worksInTheArenaToo) {
    enter("arena");
    his<inventoryManager>()->tryToPickUpObjectByName("Rifle", 1);
    const vector3 market{0, 0.1f, 56};
    gameManager::teleport(player(), market, {});
    seconds(1);
    const std::string task = world().find("story/screen/task/text")->get<uiText>()->text();
    ASSERT_NE(task.find("market"), task.npos);
    const std::string had = things();
    goHomeAndContinue();
    seconds(1);
    EXPECT_EQ(things(), had);
    EXPECT_LT(distance(player()->transform.position(), market), 0.5f);
    EXPECT_EQ(world().find("story/screen/task/text")->get<uiText>()->text(), task);
}

/// Bought, saved, sold, loaded: nothing doubles, and no silencer gets lost.
TEST_F(goingOn, keepsFittedWeaponsInPocketsAndBank) {
    enter("playground");
    const auto fitted = [] { return his<playerWeaponsManager>()->getIKWeaponSystem("Rifle")->mainWeaponAttachmentSystem; };
    const std::string name = fitted()->attachmentInfoList.at(0)->attachmentPlaceInfoList.at(0)->Name;
    ASSERT_TRUE(fitted()->pickupAttachment(name));
    const auto sitsOn = [](const std::vector<shared<persistanceWeaponAttachmentPlaceInfo>>& places) {
        return !places.empty() && places[0]->attachmentList[0]->attachmentActive;
    };
    for (int i = 0; i < 3; ++i) {
        SCOPED_TRACE(i);
        goHomeAndContinue();
        EXPECT_TRUE(sitsOn(fitted()->getPersistanceAttachmentWeaponInfoList()));
        EXPECT_EQ(his<inventoryManager>()->getInventoryObjectAmountByName("Rifle"), 1);
    }
    his<inventoryManager>()->unEquipObjectByName("Rifle");
    const auto slot = std::ranges::find_if(his<inventoryManager>()->inventoryList, [](const auto& its) { return its->Name == "Rifle"; });
    const auto bank = [] { return world().first<inventoryListManager>()->getMainInventoryBankManager(); };
    const auto stored = [&] { return bank()->bankInventoryList.back(); };
    bank()->bankInventoryList.push_back(std::make_shared<inventoryInfo>(**slot));
    his<inventoryManager>()->removeObjectAmountFromInventory(static_cast<int>(slot - his<inventoryManager>()->inventoryList.begin()), 1);
    ASSERT_TRUE(stored()->Name == "Rifle" && sitsOn(stored()->attachments));
    goHomeAndContinue();
    EXPECT_TRUE(stored()->Name == "Rifle" && sitsOn(stored()->attachments));
    EXPECT_LT(his<inventoryManager>()->getInventoryObjectAmountByName("Rifle"), 1);
}

TEST_F(goingOn, withTheArrowsThatWereLeft) {
    enter("playground");
    const auto bow = [] { return his<playerWeaponsManager>()->getIKWeaponSystem("Bow")->weaponSystemManager; };
    bow()->setRemainAmmoAmount(3);
    for (int i = 0; i < 3; ++i) {
        goHomeAndContinue();
        EXPECT_EQ(bow()->weaponSettings.remainAmmo, 3);
        EXPECT_EQ(bow()->getWeaponClipSize(), 1);
        if (i == 1) his<inventoryManager>()->unEquipObjectByName("Bow");
    }
}

/// What carried him stands elsewhere after a load.
TEST_F(goingOn, withTheWeaponThatWasChosen) {
    enter("playground");
    for (const char* name : {"Pistol", "Bow", "Rifle"}) {
        his<playerWeaponsManager>()->selectWeaponByName(name, false);
        seconds(1);
        ASSERT_EQ(his<playerWeaponsManager>()->currentWeaponName, name);
        for (int i = 0; i < 2; ++i) {
            goHomeAndContinue();
            EXPECT_EQ(his<playerWeaponsManager>()->currentWeaponName, name);
            EXPECT_FALSE(his<playerWeaponsManager>()->isUsingWeapons());
        }
        hands.tap(keyCode::H);
    }
}

TEST_F(goingOn, withTheWeaponInTheHand) {
    enter("playground");
    const auto blade = [] {
        return his<meleeWeaponsGrabbedManager>()->characterIsCarryingWeapon() ? his<meleeWeaponsGrabbedManager>()->getCurrentWeaponName()
                                                                              : "";
    };
    his<inventoryManager>()->tryToPickUpObjectByName("Sword", 1);
    his<inventoryManager>()->equipObjectByName("Sword");
    seconds(1);
    if (blade().empty()) his<meleeWeaponsGrabbedManager>()->checkWeaponToSelectOnQuickAccessSlots("Sword"), seconds(1);
    ASSERT_EQ(blade(), "Sword");
    for (const bool carries : {false, false, true}) {  // then it hangs on his back
        if (carries) {
            build(R"({ "name": "crate", "template": "playground/carrying/crate" })")
                    ->transform.setPosition(player()->transform.pointToWorld({0, 0.3f, 0.9f})),
                    seconds(0.3f);
            hands.tap(keyCode::E), seconds(1);
            ASSERT_TRUE(player()->get<grabObjects>()->isCarryingPhysicalObject() && blade().empty());
        }
        goHomeAndContinue();
        seconds(1);
        EXPECT_EQ(blade(), "Sword");
    }
    for (int i = 0; i < 2 && !his<playerWeaponsManager>()->isUsingWeapons(); ++i) hands.tap(keyCode::Alpha2), seconds(1.5f);
    ASSERT_TRUE(his<playerWeaponsManager>()->isUsingWeapons());
    goHomeAndContinue();
    seconds(2);
    EXPECT_EQ(his<playerWeaponsManager>()->currentWeaponName, "Pistol");
    EXPECT_TRUE(his<playerWeaponsManager>()->isUsingWeapons());
    EXPECT_EQ(blade(), "");
}

/// In the water it hangs on his back.
TEST_F(goingOn, withTheWeaponThatHeSwamWith) {
    enter("playground");
    const auto blade = [] {
        return his<meleeWeaponsGrabbedManager>()->characterIsCarryingWeapon() ? his<meleeWeaponsGrabbedManager>()->getCurrentWeaponName()
                                                                              : "";
    };
    his<inventoryManager>()->tryToPickUpObjectByName("Sword", 1);
    his<inventoryManager>()->equipObjectByName("Sword"), seconds(1);
    if (blade().empty()) his<meleeWeaponsGrabbedManager>()->checkWeaponToSelectOnQuickAccessSlots("Sword"), seconds(1);
    const vector3 shore = player()->transform.position();

    const struct {
        const char* what;
        int timesHome;
        std::function<void()> does;
        const char* inHand;
    } cases[] = {{"he swims ashore", 1, [] {}, "Sword"}, {"he goes home again before", 2, [] {}, "Sword"},
            {"he draws it himself", 1, [&] { hands.tap(keyCode::Alpha4), seconds(1); }, "Sword"},
            {"he dies", 1, [] { player()->get<health>()->invincible = false, player()->get<health>()->killByButton(); }, ""}};

    for (const auto& its : cases) {
        SCOPED_TRACE(its.what);
        ASSERT_EQ(blade(), "Sword");
        player()->transform.setPosition(world().first<swimTriggerSystem>()->swimZoneTransform->position() - vector3{0, 1.5f, 0}),
                seconds(2);
        for (int i = 0; i < its.timesHome; ++i) goHomeAndContinue(), seconds(1);
        ASSERT_TRUE(his<playerController>()->isSwimModeActive() && blade().empty());
        its.does();
        player()->transform.setPosition(shore), seconds(3);
        EXPECT_EQ(blade(), its.inHand);
    }
}

/// Whoever has more than the bar has places for read there what a new weapon comes with.
TEST_F(goingOn, readsHowManyRoundsHeHas) {
    enter("playground");
    for (const char* its : {"Marksman", "Machine Pistol", "Magnet", "Gravity Gun", "Sword", "Axe", "Shield", "Flashlight", "Smartphone"})
        his<inventoryManager>()->tryToPickUpObjectByName(its, 1), his<inventoryManager>()->equipObjectByName(its), seconds(1);
    goHomeAndContinue(), seconds(1);
    EXPECT_EQ(his<inventoryQuickAccessSlotsSystem>()->quickAccessSlotInfoList[3]->amountText->text(), "5/0");
}

/// It came back in his hand, whether it had hung on his back or not.
TEST_F(goingOn, withTheShieldWhereHeHadIt) {
    enter("playground");
    const auto fighter = [] { return player()->get<grabbedObjectMeleeAttackSystem>(); };
    his<inventoryManager>()->tryToPickUpObjectByName("Shield", 1);
    his<inventoryManager>()->equipObjectByName("Shield"), seconds(1);
    for (const bool isInHand : {true, false, true}) {
        if (fighter()->shieldActive != isInHand) hands.tap(keyCode::Alpha4), seconds(1.5f);
        ASSERT_EQ(fighter()->shieldActive, isInHand);
        goHomeAndContinue(), seconds(1);
        EXPECT_TRUE(fighter()->carryingShield && fighter()->shieldActive == isInHand) << isInHand;
    }
}

/// It was gone, and without a sword he drew the invisible weapon that had come with it.
TEST_F(goingOn, withAShieldThatLiesInNoPocket) {
    for (const bool hasSword : {false, true}) {
        gameManager::forgetHandOff(), enter("gardenForTwo");
        const auto blades = player()->get<meleeWeaponsGrabbedManager>();
        if (hasSword) blades->checkMeleeWeaponToUse("Sword", false), seconds(0.5f);
        blades->setShieldActiveState(true, "Shield"), seconds(1);
        for (int i = 0; i < 2; ++i) goHomeAndContinue(), seconds(1);
        const auto fighter = player()->get<grabbedObjectMeleeAttackSystem>();
        EXPECT_TRUE(fighter->carryingShield && !fighter->shieldActive) << hasSword;
        hands.tap(keyCode::G), seconds(1);
        EXPECT_TRUE(fighter->shieldActive) << hasSword;
    }
}

TEST_F(goingOn, withTheFirearmInTheHandOfWhoHasABladeAndAShieldToo) {
    for (const char* name : {"Pistol", "Marksman"}) {
        SCOPED_TRACE(name);
        enter("valley");
        for (const char* its : {"Shield", "Sword", name}) {
            his<inventoryManager>()->tryToPickUpObjectByName(its, 1);
            his<inventoryManager>()->equipObjectByName(its);
            seconds(1);
        }
        for (int i = 0; i < 3 && !his<playerWeaponsManager>()->isUsingWeapons(); ++i) hands.tap(keyCode::Alpha3), seconds(1.5f);
        ASSERT_TRUE(his<playerWeaponsManager>()->isUsingWeapons());
        for (const bool dies : {false, false, true}) {
            if (dies) player()->get<health>()->killByButton(), seconds(4);
            goHomeAndContinue();
            seconds(2);
            EXPECT_EQ(his<playerWeaponsManager>()->currentWeaponName, name);
            EXPECT_TRUE(his<playerWeaponsManager>()->isUsingWeapons()) << dies;
        }
    }
}

/// From the camp to the moon it is one journey, however often he leaves it.
TEST_F(goingOn, withTheTimeAndTheDeathsOfTheJourney) {
    enter("arena");
    seconds(3);
    world().find("story/deaths")->get<health>()->addHealth(1);
    const auto expectAll = [](float time) {
        EXPECT_GT(world().find("story/time")->get<stopwatch>()->seconds, time);
        EXPECT_EQ(world().find("story/deaths")->get<health>()->healthAmount, 1);
        EXPECT_EQ(world().find("story/screen/end/entries/deaths/amount")->get<uiText>()->text(), "1");
    };
    goHomeAndContinue();
    expectAll(4);
    world().find("story/way")->get<levelManagerIngame>()->setCurrentPlayerAndActivateChangeOfLevel(player());
    seconds(1);
    ASSERT_EQ(currentSceneIndex(), findOrListScene("valley"));
    expectAll(5);
    his<saveGameSystem>()->newGame();
    seconds(0.5f);
    EXPECT_LT(world().find("story/time")->get<stopwatch>()->seconds, 1);
    EXPECT_EQ(world().find("story/deaths")->get<health>()->healthAmount, 0);
}

TEST_F(goingOn, findsNoCoinsWhereHeTookThem) {
    enter("arena");
    player()->transform.setPosition({3, 0.05f, 53});
    seconds(1);
    const int money = his<currencySystem>()->getCurrentMoneyAmount();
    goHomeAndContinue();
    EXPECT_EQ(his<currencySystem>()->getCurrentMoneyAmount(), money);
    EXPECT_FALSE(world().find("things/coinsA/pile")->isActive());
    EXPECT_TRUE(world().find("things/coinsB/pile")->isActive());
}

TEST_F(goingOn, isNotSentToTheBenchAgain) {
    enter("arena");
    const auto isLit = [](const char* light) { return world().find(std::string("story/") + light)->isActive(); };
    goHomeAndContinue();
    EXPECT_TRUE(isLit("bench") && !isLit("goal")) << "he has nothing yet";
    world().find("things/armed")->get<simpleEventSystem>()->callEvent();
    goHomeAndContinue();
    EXPECT_TRUE(isLit("goal") && !isLit("bench"));
}

TEST_F(goingOn, fromTheBeatenCaptainToTheValley) {
    enter("arena");
    player()->transform.setPosition({0, 26.2f, 104});
    seconds(0.5f);
    world().find("towerFoes/people/captain/body")->get<health>()->killByButton();
    goHomeAndContinue();  // before the end screen has come
    seconds(4);
    ASSERT_TRUE(world().find("story/screen/end")->isActiveInScene());
    world().find("story/screen/end/entries/home")->get<uiButton>()->click();
    seconds(0.3f);
    press("first/entries/continue");
    seconds(4);
    EXPECT_TRUE(world().find("story/screen/end")->isActiveInScene());
    EXPECT_FALSE(world().find("towerFoes")->isActive());
    his<saveGameSystem>()->newGame();
    seconds(1);
    goHomeAndContinue();
    seconds(4);
    EXPECT_FALSE(world().find("story/screen/end")->isActiveInScene());
    EXPECT_TRUE(world().find("towerFoes")->isActive());
    world().find("story/screen/end/entries/goOn")->get<uiButton>()->click();
    seconds(0.5f);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("valley"));
}

TEST_F(goingOn, fromTheLastRingAfterTheEnd) {
    enter("valley");
    const auto ring = world().find("story/checkpoints/top")->transform.position();
    player()->transform.setPosition(ring + vector3{0, 0.1f, 0});
    seconds(1.5f);
    player()->transform.setPosition({0, 27.4f, 360.5f});  // beside the lantern
    seconds(9);
    ASSERT_TRUE(world().find("story/screen/end")->isActiveInScene());
    world().find("story/screen/end/entries/home")->get<uiButton>()->click();
    seconds(0.3f);
    press("first/entries/continue");
    EXPECT_LT(distance(player()->transform.position(), ring), 3);
}

TEST_F(goingOn, onlyWhileThereIsAGame) {
    enter("arena");
    // that keeps it, too
    world().find("story/way")->get<levelManagerIngame>()->setCurrentPlayerAndActivateChangeOfLevel(player()), seconds(1);
    goHome();
    const auto saves = world().first<saveGameSystem>();
    press("first/entries/load");
    selectElement(&saves->saveGameList->allBelow<saveGameSlot>().front()->object());
    saves->getSaveButtonSelected(selectedElement()->get<uiButton>());
    press("saves/delete"), press("saves/delete");
    press("saves/back");
    EXPECT_FALSE(world().find("menu/first/entries/continue")->isActive());
    EXPECT_FALSE(world().find("menu/first/entries/load")->isActive());
    EXPECT_EQ(selectedElement(), world().find("menu/first/entries/play")) << "keys and gamepads would go nowhere";
}

TEST_F(goingOn, whoSavedAtTheWheelStandsBesideTheCar) {
    enter("playground");
    seconds(1.5f);
    const ref<sceneObject> him = player();
    world().find("yard/roads/car/seats")->get<IKDrivingSystem>()->setDriverExternally(him);
    seconds(1);
    ASSERT_TRUE(him->get<playerController>()->isPlayerDriving());
    saveAndLoad();
    seconds(2);
    ASSERT_FALSE(player()->get<playerController>()->isPlayerDriving());
    EXPECT_LT(world().find("yard/roads/car/body")->transform.pointToLocal(player()->transform.position()).y, 0);  // not on its hood
}

/// Who goes home is saved. A look at another scene must not cost him that.
TEST_F(goingOn, findsHisGameAfterALookElsewhere) {
    enter("arena");
    his<inventoryManager>()->tryToPickUpObjectByName("Apple", 3);
    world().first<gameManager>()->playTime = 50;
    goHome();
    press("scenes/entries/playground");
    ASSERT_EQ(currentSceneIndex(), findOrListScene("playground"));
    his<saveGameSystem>()->saveCurrentGame(0, false, false, -1, -1, false);
    goHome();
    const auto games = world().first<saveGameSystem>()->loadFile();
    const auto his = std::ranges::find(games, findOrListScene("arena"), [](const auto& its) { return its->saveStationScene; });
    ASSERT_NE(his, games.end());
    EXPECT_LT(games.back()->playTime, 1.5f) << "each has its own time";
    world().first<gameManager>()->getPlayerPrefsInfo(*his);
    seconds(0.6f);
    EXPECT_EQ(goingOn::his<inventoryManager>()->getInventoryObjectAmountByName("Apple"), 3);
}

/// What was played last once lay where other games find room now.
TEST_F(goingOn, fromWhereEarlierVersionsSaved) {
    enter("arena");
    his<saveGameSystem>()->saveGameListElements.resize(9);
    his<inventoryManager>()->tryToPickUpObjectByName("Apple", 3);
    world().first<gameManager>()->playTime = 600;
    his<saveGameSystem>()->saveGameWhenReturningHomeMenu();
    const savedFile file(world().first<gameManager>()->getDataPath() + "Save State 3-01.txt");
    const auto old = readRecords<saveGameSystem::saveStationInfo>(file);
    old.at(0)->usedForAutoLoadSave = true;  // on a way
    writeRecords(file, old);
    his<saveGameSystem>()->continueGame(), seconds(0.6f);
    for (int i = 0; i < 2; ++i) goHomeAndContinue();
    EXPECT_EQ(his<inventoryManager>()->getInventoryObjectAmountByName("Apple"), 3);
    const auto games = his<saveGameSystem>()->loadFile();
    ASSERT_EQ(games.size(), 1u);
    EXPECT_GT(games.front()->playTime, 600) << "it is the same game";
}

/// What the way had saved of him counted as his game, also once somebody else had gone there.
TEST_F(goingOn, staysWhenOthersTakeTheWay) {
    const auto save = [&](bool onWay) { his<saveGameSystem>()->saveGameCheckpoint(nullptr, 1, currentSceneIndex(), true, onWay); };
    enter("arena"), save(true);
    enter("arena");
    save(false), world().first<gameManager>()->playTime = 100, save(true), save(false);
    enter("arena");
    world().first<gameManager>()->playTime = 300, save(true);
    enter("arena"), save(false);
    EXPECT_EQ(his<saveGameSystem>()->loadFile().size(), 4u);
}

/// The newest game is of a scene that was begun by its name and stands in no list.
TEST_F(goingOn, goesOnOrHearsWhyNot) {
    expectAnyLog();
    enter("playground");
    goHome();
    const auto saves = world().first<saveGameSystem>();
    saves->mainSaveStationInfo.saveStationScene = 99;
    ASSERT_TRUE(saves->saveCurrentGame(0, false, false, -1, -1, false));
    press("first/entries/continue");
    EXPECT_TRUE(currentSceneIndex() == findOrListScene("playground") || world().find("menu/trouble")->isActive());
}

TEST_F(goingOn, hearsThatTheDiskRefusesBeforeHeLeaves) {
    enter("playground");
    std::filesystem::create_directories(persistentFolder() + "/Save/Unfinished Save/full");  // nothing can be written there
    for (int i = 0; i < 2; ++i) expectLog("disk refuses");
    goHome();
    EXPECT_EQ(currentSceneIndex(), findOrListScene("playground"));
    EXPECT_TRUE(player("menus/trouble")->isActiveInScene());
    goHome();
    EXPECT_EQ(currentSceneIndex(), findOrListScene("home")) << "he has read it";
}

/// What he chose last counts, wherever he chose it.
TEST_F(goingOn, hearsItAsLoudAsHeWantedIt) {
    for (const std::string scene : {"playground", "playgroundForTwo"})
        for (const bool dies : {false, true}) {
            SCOPED_TRACE(scene + (dies ? ", chosen in play, before a death" : ", chosen at home"));
            gamePreferences().removeAll();
            enter(scene.c_str());
            seconds(1.2f);
            if (dies) {
                gameManager::teleport(player(), world().find("yard/travel/checkpoints/ring")->transform.position(), {}), seconds(0.5f);
                gameManager::teleport(player(), {0, 0.2f, -9}, {});
                his<playerOptionsEditorSystem>()->optionInfoList[0]->slider->setValue(0.25f);
                player()->get<health>()->killByButton(), seconds(2);
                player()->get<ragdollActivator>()->setcheckToGetUpState(), seconds(1);
            } else {
                goHome();
                world().find("menu/options")->setActive(true), frames(2);
                world().find("menu/options/entries/volume/slider")->get<uiSlider>()->setValue(0.25f);
                press("first/entries/continue");
            }
            EXPECT_NEAR(masterVolume(), 0.25f, 0.01f);
        }
    gamePreferences().removeAll();
}

/// The last one here, since its window stays open.
TEST_F(goingOn, whoLeavesAfterADeathKeepsWhatHeHas) {
    ASSERT_TRUE(openWindow("test", true));  // each saved game has its picture, taken amid a frame

    const struct {
        const char* scene;
        vector3 dies, returns;
    } cases[] = {{"playground", {10, 0.1f, -9}, {10, 0, -9}}, {"arena", {0, 0.1f, 30}, {0, 0, -2}}};

    for (const auto& c : cases)
        for (const bool isAsked : {false, true}) {
            SCOPED_TRACE(c.scene);
            gameManager::forgetHandOff(), enter(c.scene);
            his<inventoryManager>()->tryToPickUpObjectByName("Apple", 3);
            gameManager::teleport(player(), c.dies, {}), seconds(1.5f);
            player()->get<health>()->killByButton(), seconds(isAsked ? 4 : 1);
            if (isAsked) player("menus/death/entries/home")->get<uiButton>()->click(), seconds(0.5f);
            else goHome();  // by the pause, before the death menu has come
            press("first/entries/continue");
            EXPECT_EQ(his<inventoryManager>()->getInventoryObjectAmountByName("Apple"), 3);
            EXPECT_LT(distance(player()->transform.position(), c.returns), 1.5f);
        }
}

/// Which games the list keeps, and which takes the place of another.
class listOfGames : public goingOn {};

/// Also when he has filled all his slots by hand.
TEST_F(listOfGames, losesNoGameThatFindsNoFreeSlot) {
    const auto games = [] { return world().first<saveGameSystem>()->loadFile(); };
    const auto load = [&](int scene) {
        const auto all = games();
        world().first<gameManager>()->getPlayerPrefsInfo(*std::ranges::find_if(all,
                [=](const auto& its) { return its->saveNumber > 5 && its->saveStationScene == scene; }));
        seconds(0.6f);
    };
    const auto apples = [] { return his<inventoryManager>()->getInventoryObjectAmountByName("Apple"); };
    enter("arena");
    const auto saves = his<saveGameSystem>();
    saves->openSaveGameMenu();
    for (int i = 0; i < 6; ++i) saves->getSaveButtonSelected(saves->saveGameListElements[i]->button), saves->saveGame();
    his<inventoryManager>()->tryToPickUpObjectByName("Apple", 3);
    world().first<gameManager>()->playTime = 600;
    goHome();
    for (int i = 0; i < 3; ++i) {
        enter("playground"), goHome();
        EXPECT_EQ(games().size(), 8u);
    }
    for (int i = 0; i < 3; ++i) {  // from one to the other and back
        load(findOrListScene("arena"));
        ASSERT_EQ(currentSceneIndex(), findOrListScene("arena"));
        EXPECT_EQ(apples(), 3);
        goHome();
        load(findOrListScene("playground"));
        ASSERT_EQ(currentSceneIndex(), findOrListScene("playground"));
        EXPECT_LT(apples(), 1);
        goHome();
    }
}

TEST_F(listOfGames, keepsOneOfManyLooksAndOneOfTheSameGame) {
    const auto games = [] { return world().first<saveGameSystem>()->loadFile(); };
    enter("arena");
    world().first<gameManager>()->playTime = 600;
    goHome();
    for (int i = 0; i < 4; ++i) press("first/entries/play"), goHome();
    EXPECT_EQ(games().size(), 2u) << "the last look and the game";
    for (int i = 0; i < 4; ++i) {  // from one game to the other and back
        const auto all = games();
        const auto other = std::ranges::min_element(all, {}, [](const auto& its) { return ticksOf(its->saveDate); });
        world().first<gameManager>()->getPlayerPrefsInfo(*other), seconds(0.6f);
        goHome();
        EXPECT_EQ(games().size(), 2u);
    }
    EXPECT_TRUE(std::ranges::any_of(games(), [](const auto& its) { return its->playTime >= 600; }));
}

/// Each evening he loads the game of ten hours that he has saved himself, and goes home:
/// that takes no slot of his, and never somebody else's game, though it is the shortest.
TEST_F(listOfGames, leavesRoomForGamesThatHeAndOthersSave) {
    enter("arena");
    world().first<gameManager>()->playTime = 600;
    goHome();
    enter("playground");
    world().first<gameManager>()->playTime = 36'000;
    const auto saves = his<saveGameSystem>();
    saves->openSaveGameMenu();
    saves->getSaveButtonSelected(saves->saveGameListElements[0]->button);
    saves->saveGame();
    for (int evening = 0; evening < 14; ++evening) {
        goHome();
        const auto games = world().first<saveGameSystem>()->loadFile();
        ASSERT_EQ(std::ranges::count(games, false, [](const auto& its) { return its->isCheckpointSave; }), 1);
        ASSERT_EQ(games.front()->saveStationScene, findOrListScene("arena"));
        world().first<gameManager>()->getPlayerPrefsInfo(*std::ranges::find(games, 0, [](const auto& its) { return its->saveNumber; })),
                seconds(0.6f);
        world().first<gameManager>()->playTime += 300;
    }
}

/// He loads it, plays an hour, saves it and goes home. What had saved itself there
/// counted as the whole game then, and after twelve evenings somebody else's went.
TEST_F(listOfGames, savesEachEveningInTheSameSlot) {
    enter("arena");
    world().first<gameManager>()->playTime = 600;
    goHome();
    enter("playground");
    for (int evening = 0; evening < 14; ++evening) {
        world().first<gameManager>()->playTime += 3600;
        const auto saves = his<saveGameSystem>();
        saves->openSaveGameMenu();
        saves->getSaveButtonSelected(saves->saveGameListElements[0]->button);
        saves->saveGame();
        goHome();
        const auto games = world().first<saveGameSystem>()->loadFile();
        ASSERT_EQ(games.size(), 3u);
        ASSERT_EQ(games.front()->saveStationScene, findOrListScene("arena"));
        world().first<gameManager>()->getPlayerPrefsInfo(*std::ranges::find(games, 0, [](const auto& its) { return its->saveNumber; })),
                seconds(0.6f);
    }
}

/// With all slots taken a look of a second cost a game of an hour.
TEST_F(listOfGames, looksElsewhereWhenAllSlotsAreTaken) {
    for (int i = 0; i < 12; ++i) enter("arena"), world().first<gameManager>()->playTime = 3600, goHome();
    const auto longOnes = [&] {
        return std::ranges::count_if(world().first<saveGameSystem>()->loadFile(), [](const auto& its) { return its->playTime >= 3600; });
    };
    enter("playground");
    his<inventoryManager>()->tryToPickUpObjectByName("Apple", 3);
    for (int i = 0; i < 2; ++i) {
        his<saveGameSystem>()->saveGameCheckpoint(nullptr, 1, 0, true, false);
        EXPECT_EQ(longOnes(), 12);
        goHomeAndContinue();
        EXPECT_EQ(his<inventoryManager>()->getInventoryObjectAmountByName("Apple"), 3);
    }
    world().first<gameManager>()->playTime = 100;
    goHome();
    EXPECT_EQ(longOnes(), 12);
}

/// Back from a look elsewhere he has reached a checkpoint.
TEST_F(listOfGames, beginsAnewInHisOwnGame) {
    enter("arena");
    his<inventoryManager>()->tryToPickUpObjectByName("Apple", 3);
    world().first<gameManager>()->playTime = 100;
    goHome();
    enter("playground");
    goHome();
    const auto games = world().first<saveGameSystem>()->loadFile();
    world().first<gameManager>()->getPlayerPrefsInfo(*std::ranges::find(games, findOrListScene("arena"),
            [](const auto& its) { return its->saveStationScene; })),
            seconds(0.6f);
    ASSERT_EQ(currentSceneIndex(), findOrListScene("arena"));
    his<saveGameSystem>()->saveGameWhenReturningHomeMenu();
    his<menuPause>()->restart(), seconds(0.6f);
    ASSERT_EQ(currentSceneIndex(), findOrListScene("arena"));
    EXPECT_EQ(his<inventoryManager>()->getInventoryObjectAmountByName("Apple"), 3);
}

/// More often than there are slots. What he left behind each time pushed out the only one that somebody else had, and then his own hour.
TEST_F(listOfGames, beginsAnewAtNoGamesCost) {
    enter("arena");
    world().first<gameManager>()->playTime = 600;
    goHome(), press("first/entries/play");
    for (float time = 3600; time > 60; time = time > 1000 ? 300 : time - 15) {
        world().first<gameManager>()->playTime = time;
        his<saveGameSystem>()->saveGameCheckpoint(nullptr, 1, 0, true, false);
        his<menuPause>()->restart(), seconds(0.6f);
    }
    const auto games = his<saveGameSystem>()->loadFile();
    for (const float time : {600.f, 3600.f})
        EXPECT_TRUE(std::ranges::any_of(games, [=](const auto& its) { return std::abs(its->playTime - time) < 5; })) << time;
}

/// Saved first on a way and then at home, an hour was one of a second, which the next but one pushed out. Of games that others have tried
/// the oldest went, however long it was. And who never came back from the end of a way lost all when others went there.
TEST_F(listOfGames, findsTheGameOfAnHourAfterManyShortOnes) {
    const auto travel = [&] { world().find("yard/travel/way")->get<levelManagerIngame>()->activateChangeOfLevel(), seconds(0.6f); };
    for (const bool comesBack : {true, false}) {
        enter("playground");
        world().first<gameManager>()->playTime = comesBack ? 3600 : 7200;
        travel();
        if (comesBack) goHome();
    }
    for (const char* scene : {"island", "island", "arena", "valley", "playground"})
        enter(scene), world().first<gameManager>()->playTime = 300, goHome();
    enter("playground"), travel(), goHome();
    const auto games = world().first<saveGameSystem>()->loadFile();
    const auto way = world().first<saveGameSystem>()->saveGameListElements.size() - 1;
    for (const float time : {3600.f, 7200.f})
        EXPECT_EQ(std::ranges::count_if(games,
                          [=](const auto& its) { return std::abs(its->playTime - time) < 5 && its->saveNumber < static_cast<int>(way); }),
                1)
                << time;
}

/// Each game lies in a slot of its own, and there are twelve.
TEST_F(listOfGames, findsAndForgetsGamesThatSavedThemselves) {
    for (int i = 0; i < 3; ++i) enter("playground"), world().first<gameManager>()->playTime = 100, goHome();
    const auto saves = world().first<saveGameSystem>();
    saves->openSaveGameMenu();
    const auto list = saves->saveGameList->allBelow<saveGameSlot>();
    for (std::size_t i = 0; i < 3; ++i)
        EXPECT_TRUE(list.at(i)->buttonInfo->infoAdded) << "one below the other, though nobody saves at home";
    for (const auto& its : saves->loadFile()) {
        saves->getSaveButtonSelected(saves->saveGameListElements[its->saveNumber]->button);
        saves->pressDelete(), seconds(0.5f), saves->pressDelete();
        EXPECT_EQ(saves->scrollBar->value, 1) << "the others are still in sight";
    }
    EXPECT_TRUE(saves->loadFile().empty());
}

/// Below his pointer lay another one as soon as he chose the next.
TEST_F(listOfGames, findsEachGameWhereItWasAfterADeletion) {
    enter("playground");
    for (const int slot : {0, 1}) ASSERT_TRUE(his<saveGameSystem>()->saveCurrentGame(slot, false, false, -1, -1, false));
    enter("home");
    const auto saves = world().first<saveGameSystem>();
    saves->openSaveGameMenu();
    saves->getSaveButtonSelected(saves->saveGameListElements[0]->button);
    saves->pressDelete(), seconds(0.5f), saves->pressDelete();
    const auto shown = saves->saveGameList->allBelow<saveGameSlot>();
    saves->getSaveButtonSelected(saves->saveGameListElements[1]->button);
    EXPECT_EQ(saves->saveGameList->allBelow<saveGameSlot>(), shown);
}
