#include "damage/applyDamage.h"
#include "tests/weapons/rangeLane.h"
#include "weapons/bow/bowSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/projectiles/projectileSystem.h"
#include "weapons/projectiles/projectilesOnCharacterBodyManager.h"

class bowStall : public rangeLane {
protected:
    ref<bowSystem> bend(float time) {
        stand("bow", "target/board/middle");
        hands.press(keyCode::Mouse0);
        seconds(time);
        return player->get<bowSystem>();
    }

    bool hasArrowInHand() const { return player->get<bowSystem>()->positionToPlaceArrow->object().isActive(); }

    std::vector<ref<projectileSystem>> arrowsBelow(const std::string& what) {
        std::vector<ref<projectileSystem>> found;
        for (const auto& a : world().find(path + "/" + what)->allBelow<projectileSystem>(true))
            if (a->isAttached()) found.push_back(a);
        return found;
    }
};

/// Who stands there has the bow; a tap bends it and shoots; the arrow sticks in the board, and can be had again.
TEST_F(bowStall, shootsArrowsThatStickAndCanBeTakenBack) {
    stand("bow", "target/board/middle");
    const auto bow = player->get<bowSystem>();
    EXPECT_TRUE(bow->bowActive);
    fire(0.1f);
    seconds(2);
    EXPECT_EQ(lane->shots, 1);
    EXPECT_EQ(lane->hits, 1);
    EXPECT_FALSE(bow->bowLoadedActive);
    const auto stuck = arrowsBelow("target");
    ASSERT_EQ(stuck.size(), 1u);
    const auto arrows = bow->getCurrentSimpleWeaponSystem();
    EXPECT_EQ(arrows->getCurrentAmmoText(), "11/0");
    const auto guns = world().all<playerWeaponSystem>();
    const auto own = std::find_if(guns.begin(), guns.end(), [](const auto& gun) { return gun->weaponSettings.Name == "Bow"; });
    ASSERT_NE(own, guns.end());
    const int ownArrows = (*own)->weaponSettings.remainAmmo;
    player->transform.setPosition(target()->object().transform.position() - lane->object().transform.forward() * 0.7f
            + vector3{0, 0.1f, 0});
    seconds(0.3f);
    EXPECT_FALSE(bow->bowActive);
    EXPECT_EQ(arrows->getCurrentAmmoText(), "11/1");
    EXPECT_EQ((*own)->weaponSettings.remainAmmo, ownArrows) << "his own bow has none of them";
    EXPECT_TRUE(arrowsBelow("target").empty());
}

/// Let go in a menu, it is lowered, and does not shoot afterwards.
TEST_F(bowStall, doesNotShootWhenLetGoInAMenu) {
    stand("bow", "target/board/middle");
    hands.press(keyCode::Mouse0);
    seconds(1.2f);
    hands.tap(keyCode::Escape);
    frames(10);
    hands.release(keyCode::Mouse0);
    frames(10);
    hands.tap(keyCode::Escape);
    seconds(2);
    EXPECT_EQ(lane->shots, 0);
    EXPECT_FALSE(player->get<bowSystem>()->bowLoadedActive);
}

/// The body that it hits knows of it, and is rid of it after a while.
TEST_F(bowStall, arrowsStickInBodiesForAWhile) {
    stand("bow", "volunteer/aimPoint");
    fire(1);
    seconds(1);
    const auto stuck = arrowsBelow("volunteer");
    ASSERT_EQ(stuck.size(), 1u);
    EXPECT_EQ(world().find(path + "/volunteer")->get<projectilesOnCharacterBodyManager>()->projectilesSceneObjectList.size(), 1u);
    seconds(6);
    EXPECT_TRUE(arrowsBelow("volunteer").empty());
}

TEST_F(bowStall, whoIsStruckWhileHeBendsTheBowCanStillShoot) {
    const auto bow = bend(0.2f);
    applyDamage::checkHealth(player,
            {.damageAmount = 5,
                    .fromDirection = player->transform.forward(),
                    .damagePosition = player->transform.position() + vector3::up,
                    .canActivateReactionSystemTemporally = true});
    seconds(1.5f);
    hands.release(keyCode::Mouse0);
    seconds(2);
    fire(1.2f);
    seconds(2);
    EXPECT_GT(lane->shots, 0);
    EXPECT_FALSE(bow->bowLoadedActive);
}

/// The act of shooting cuts that of loading, too.
TEST_F(bowStall, theBowStaysUpThroughTheShot) {
    const auto bow = bend(0.9f);
    hands.release(keyCode::Mouse0);
    seconds(0.2f);
    EXPECT_EQ(lane->shots, 1);
    EXPECT_TRUE(bow->bowLoadedActive);
}

TEST_F(bowStall, noArrowStaysInTheHandOfWhoGivesUpWhileHeLoads) {
    bend(0.15f)->cancelBowState();
    seconds(1);
    EXPECT_FALSE(hasArrowInHand());
}

TEST_F(bowStall, whoeverIsHandedToTheGameLowersTheBow) {
    const auto bow = bend(1.2f);
    player->broadcast("setUsedByAIState", true);
    EXPECT_FALSE(bow->bowLoadedActive);
}

TEST_F(bowStall, anEmptyQuiverPutsNoArrowIntoTheHand) {
    const auto bow = bend(0);
    hands.release(keyCode::Mouse0);
    seconds(3);
    bow->getCurrentSimpleWeaponSystem()->useAmmo(12);
    hands.press(keyCode::Mouse0);
    seconds(1.5f);
    EXPECT_FALSE(hasArrowInHand());
}

TEST_F(bowStall, theBowGivesFirstPersonBack) {
    stand("bow", "target/board/middle");
    const vector3 there = player->transform.position(), outside = there - lane->object().transform.forward() * 4;
    const auto rig = world().find("players/Player 1/rig")->get<playerCamera>();
    player->transform.setPosition(outside);
    seconds(1);
    rig->changeCameraToThirdOrFirstView(true);
    seconds(1);
    ASSERT_TRUE(rig->isFirstPersonActive());
    player->transform.setPosition(there);
    seconds(1);
    ASSERT_TRUE(player->get<bowSystem>()->bowActive);
    player->transform.setPosition(outside);
    seconds(1);
    EXPECT_TRUE(rig->isFirstPersonActive());
}
