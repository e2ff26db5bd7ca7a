#include "tests/weapons/rangeLane.h"
#include "weapons/bow/bowSystem.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/projectiles/projectilesOnCharacterBodyManager.h"
#include "weapons/projectiles/projectileSystem.h"

class bowStall : public rangeLane {
protected:
    std::vector<ref<projectileSystem>> arrowsBelow(const std::string& what) {
        std::vector<ref<projectileSystem>> found;
        for (const auto& a : world().find(path + "/" + what)->allBelow<projectileSystem>(true)) if (a->isAttached()) found.push_back(a);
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
    player->transform.setPosition(target()->object().transform.position() - lane->object().transform.forward() * 0.7f + vector3{0, 0.1f, 0});
    seconds(0.3f);
    EXPECT_FALSE(bow->bowActive);
    EXPECT_EQ(arrows->getCurrentAmmoText(), "11/1");
    EXPECT_TRUE(arrowsBelow("target").empty());
}
/// Let go in a menu, it is lowered, and does not shoot afterwards.
TEST_F(bowStall, doesNotShootWhenLetGoInAMenu) {
    stand("bow", "target/board/middle");
    input.press(keyCode::Mouse0);
    seconds(1.2f);
    input.tap(keyCode::Escape);
    frames(10);
    input.release(keyCode::Mouse0);
    frames(10);
    input.tap(keyCode::Escape);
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
