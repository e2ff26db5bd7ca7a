#include "core/gameManager.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/storage/files.h"
#include "platform/storage/preferences.h"
#include "save/saveGameSystem.h"
#include "tests/support/testScene.h"
#include "weapons/attachments/weaponAttachmentSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// Weapons that live on the body, not in the pockets.
class savedArms : public testScene {
protected:
    playerWeaponsManager* arms = nullptr;
    meleeWeaponsGrabbedManager* blades = nullptr;

    void begin() {
        world().clear(true);
        build(R"([ { "template": "input/actions" }, { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [50, 1, 50] } },
            { "name": "players", "playerCharactersManager": { "searchPlayersAtStart": true, "mainCharacter": "player" }, "children": [ { "name": "player", "template": "armedPlayer", "localPosition": [0, 0.05, 0] } ] },
            { "name": "game", "template": "managers/game", "gameManager": { "charactersManager": "../players", "mainPlayerSceneObject": "../players/player/body", "mainPlayerCameraSceneObject": "../players/player/rig", "currentPlayerCamera": "../players/player/rig" } } ])");
        seconds(0.5f);
        arms = world().first<playerWeaponsManager>().get();
        blades = world().first<meleeWeaponsGrabbedManager>().get();
    }

    void saveAndBeginAgain() {
        ASSERT_TRUE(world().first<saveGameSystem>()->saveCurrentGame(0, false, false, -1, -1, false));
        gamePreferences().set("saveNumber", 0);
        begin();
    }

    weaponInfo& rounds(const char* name) const { return arms->getIKWeaponSystem(name)->weaponSystemManager->weaponSettings; }
};

TEST_F(savedArms, comeBackWithTheirRounds) {
    begin();
    rounds("Rifle").clipSize = 5, rounds("Rifle").remainAmmo = 90;
    rounds("Pistol").clipSize = 2, rounds("Pistol").remainAmmo = 1;
    arms->selectWeaponByName("Pistol", false);
    seconds(1);
    ASSERT_EQ(arms->currentWeaponName, "Pistol");
    arms->getIKWeaponSystem("Bow")->setWeaponEnabledState(false);
    for (int i = 0; i < 2; ++i) {
        saveAndBeginAgain();
        EXPECT_EQ(arms->currentWeaponName, "Pistol") << "and not the first on the number keys";
        EXPECT_EQ(rounds("Rifle").clipSize + rounds("Rifle").remainAmmo, 95);
        EXPECT_EQ(rounds("Pistol").clipSize + rounds("Pistol").remainAmmo, 3);
        EXPECT_GE(rounds("Pistol").remainAmmo, 0);
        EXPECT_FALSE(arms->getIKWeaponSystem("Bow")->weaponEnabled);
    }
}

TEST_F(savedArms, comeBackWithWhatSitsOnThem) {
    begin();
    const auto fitted = [&] { return arms->getIKWeaponSystem("Rifle")->mainWeaponAttachmentSystem; };
    ASSERT_TRUE(fitted());
    const std::string name = fitted()->attachmentInfoList.at(0)->attachmentPlaceInfoList.at(0)->Name;
    EXPECT_TRUE(fitted()->pickupAttachment(name));
    const auto& option = [&] { return *fitted()->attachmentInfoList[0]->attachmentPlaceInfoList[0]; };
    ASSERT_TRUE(option().attachmentEnabled && option().attachmentActive);
    saveAndBeginAgain();
    EXPECT_TRUE(option().attachmentEnabled && option().attachmentActive);
}

TEST_F(savedArms, replaceWhatANewcomerGets) {
    begin();
    ASSERT_GT(blades->meleeWeaponTemplateInfoList.size(), 2u);
    const auto own = [&](int index) {
        const auto its = std::make_shared<meleeWeaponGrabbedInfo>();
        its->Name = blades->meleeWeaponTemplateInfoList[index]->Name;
        its->weaponTemplateIndex = index;
        blades->meleeWeaponGrabbedInfoList.push_back(its);
    };
    own(0), own(2);
    blades->meleeWeaponGrabbedInfoList.back()->isCurrentWeapon = true;
    for (int i = 0; i < 2; ++i) {
        saveAndBeginAgain();
        ASSERT_EQ(blades->meleeWeaponGrabbedInfoList.size(), 2u) << "nothing doubles";
        EXPECT_EQ(blades->meleeWeaponGrabbedInfoList[1]->Name, blades->meleeWeaponTemplateInfoList[2]->Name);
        EXPECT_TRUE(blades->meleeWeaponGrabbedInfoList[1]->weaponStored
                && !blades->meleeWeaponGrabbedInfoList[1]->weaponStored->isActive());
    }
    blades->meleeWeaponGrabbedInfoList.clear();
    saveAndBeginAgain();
    EXPECT_TRUE(blades->meleeWeaponGrabbedInfoList.empty());
}
