#include "damage/health.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryQuickAccessSlotsSystem.h"
#include "inventory/pickups/pickUpObject.h"
#include "platform/ui/uiText.h"
#include "tests/weapons/armed.h"
#include "weapons/pickups/weaponPickups.h"

/// Rounds fly to their taker, and much may happen until they arrive.
class ammoPickupTests : public armedTests {
protected:
    ref<pickUpObject> lay(int amount, float away, const std::string& weapon = "Rifle") {
        const auto rounds = build(R"({ "name": "rounds", "localPosition": [0, 0.3, )" + toText(away) + R"(], "pickUpObject": { "amount": )"
                + toText(amount) + R"( }, "ammoPickup": { "ammoName": ")" + weapon + "\" } }");
        return rounds->get<pickUpObject>();
    }

    void touch(const ref<pickUpObject>& thing) {
        thing->getComponents(), thing->setCurrentUser(body), thing->mainPickupType->takePickupByTrigger();
    }
};

TEST_F(ammoPickupTests, roundsWhoseTakerHasGoneLieThereAgain) {
    makePlayer();
    const auto rounds = lay(30, 9);
    touch(rounds), frames(2);
    ASSERT_TRUE(rounds->touched);
    world().destroy(world().find("player"));
    seconds(3);
    ASSERT_TRUE(rounds);
    EXPECT_TRUE(rounds->isAvailable());
    EXPECT_EQ(rounds->amount, 30);
}

TEST_F(ammoPickupTests, severalBoxesAtOnceDoNotGoOverTheLimit) {
    makePlayer();
    weaponInfo& its = gun().weaponSettings;
    its.useAmmoLimit = true, its.ammoLimit = 100;
    gun().setRemainAmmoAmount(70);
    const auto near = lay(10, 4), far = lay(10, 12), late = lay(30, 4);
    touch(near), touch(far), seconds(0.4f);
    ASSERT_EQ(its.remainAmmo, 80) << "one is there, one is on its way";
    touch(late), seconds(3);
    EXPECT_EQ(its.remainAmmo, 100);
    EXPECT_EQ((far ? far->amount : 0) + (late ? late->amount : 0), 20) << "the rest lies there";
}

TEST_F(ammoPickupTests, whatFindsNoRoomDoesNotHangInTheAir) {
    makePlayer();
    weaponInfo& its = gun().weaponSettings;
    its.useAmmoLimit = true, its.ammoLimit = 100;
    gun().setRemainAmmoAmount(90);
    const auto rounds = lay(30, 3);
    touch(rounds), seconds(2);
    ASSERT_EQ(rounds->amount, 20);
    EXPECT_NEAR(rounds->object().transform.position().y, 0.3f, 0.1f);
}

TEST_F(ammoPickupTests, roundsForAWeaponThatIsMadeWhenItIsNeededAreNotLost) {
    playerScene::makePlayer("playgroundPlayer");
    arms = body->get<playerWeaponsManager>();
    seconds(1);
    const std::string name = "Machine Pistol";
    const ref<sceneObject> pattern = &arms->getIKWeaponSystem(name)->object();
    std::erase(arms->weaponsList, pattern->get<IKWeaponSystem>());
    arms->useUsableWeaponTemplateInfoList = true;
    arms->usableWeaponTemplateInfoList = {
            std::make_shared<playerWeaponsManagerSettings::usableWeaponTemplateInfo>(playerWeaponsManagerSettings::usableWeaponTemplateInfo{
                    name, pattern})};
    inventoryManager& pockets = *arms->playerInventoryManager;
    pockets.equipWeaponsWhenPicked = false;
    pockets.tryToPickUpObjectByName(name, 1);
    const auto rounds = lay(30, 4, name);
    touch(rounds), seconds(2);
    EXPECT_EQ(std::max(pockets.getInventoryObjectAmountByName(name + " Ammo"), 0) + (rounds ? rounds->amount : 0), 30);
}

TEST_F(ammoPickupTests, aRackHasRoundsForWhoeverHasItsWeapon) {
    playerScene::makePlayer("playgroundPlayer",
            R"({ "template": "weapons/rack", "localPosition": [-0.45, 0, 0.9], "localRotation": [0, 180, 0] })");
    arms = body->get<playerWeaponsManager>();
    seconds(1);
    const auto rounds = [this](const char* weapon) {
        return arms->getIKWeaponSystem(weapon)->weaponSystemManager->weaponSettings.remainAmmo;
    };
    const int before = rounds("Pistol"), arrows = rounds("Bow");
    tap(keyCode::E), seconds(0.5f);
    EXPECT_EQ(rounds("Pistol"), before + 12);
    EXPECT_EQ(rounds("Bow"), arrows) << "a rack of firearms has none";
}

TEST_F(ammoPickupTests, arrowsFromTheGroundAreShotAgain) {
    playerScene::makePlayer("playgroundPlayer",
            R"({ "template": "bow/arrow", "localPosition": [0, 0.3, 5], "rigidBody": { "isKinematic": true }, "children": [ { "name": "spent", "active": true } ] })");
    arms = body->get<playerWeaponsManager>();
    seconds(1);
    const int& arrows = arms->getIKWeaponSystem("Bow")->weaponSystemManager->weaponSettings.remainAmmo;
    const int before = arrows;
    body->transform.setPosition({0, 0.05f, 5});
    seconds(0.3f);
    EXPECT_EQ(arrows, before + 1);
    build(R"({ "template": "things/arrows", "localPosition": [0, 0.3, 5.8] })"), seconds(0.3f);
    tap(keyCode::E), seconds(0.5f);
    EXPECT_EQ(arrows, before + 1 + 12);
    EXPECT_EQ(arms->playerInventoryManager->mainInventoryQuickAccessSlotsSystem->quickAccessSlotInfoList[2]->amountText->text(),
            "1/" + toText(arrows))
            << "the bar tells of them";
}

TEST_F(ammoPickupTests, theFallenLeaveNoneToWhoCanHaveNoPistol) {
    for (const bool canHaveOne : {true, false}) {
        playerScene::makePlayer(canHaveOne ? "armedPlayer" : "character",
                R"({ "name": "guard", "template": "npc/withSword", "localPosition": [0, 0, 9] })");
        seconds(0.5f);
        world().find("guard/body")->get<health>()->killByButton();
        seconds(2);
        EXPECT_EQ(bool(world().first<ammoPickup>()), canHaveOne);
        world().clear(true);
    }
}
