#include "platform/physics/collider.h"
#include "tests/weapons/rangeLane.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/firing/simpleWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

static magazine rounds(const ref<shootingLane>& lane) { return lane->weapon->object().get<simpleWeaponSystem>()->weaponSettings; }

/// Whoever stands in a lane fires its weapon where he looks; the board has counted it; who leaves lets go.
TEST_F(rangeLane, aPressOfTheRifleFiresABurst) {
    atAllRates([&] {
        stand("rifle", "target/board/middle");
        fire(0.05f);
        fire(1);
        EXPECT_EQ(lane->shots, 6);
        EXPECT_EQ(lane->hits, 3);  // the others pass over it: it has fallen
        EXPECT_EQ(rounds(lane).clipSize, 24);
        EXPECT_TRUE(target()->isDead());
        seconds(2);
        EXPECT_FALSE(target()->isDead());
        EXPECT_EQ(target()->healthAmount, 20);  // it takes no more than before

        hands.press(keyCode::Mouse0);
        seconds(0.1f);
        player->transform.setPosition({0, 0.1f, 0});
        seconds(1);
        EXPECT_LT(lane->shots, 9);
        EXPECT_EQ(lane->shots, 30 - rounds(lane).clipSize);
        EXPECT_FALSE(lane->isManned());
        hands.release(keyCode::Mouse0);
    });
}

/// His own weapon, drawn on the way, rests until he leaves.
TEST_F(rangeLane, onlyTheWeaponOfTheLaneFires) {
    stand("rifle", "target/board/middle");
    const auto arms = player->get<playerWeaponsManager>();
    const auto hand = [&] { return arms->currentWeaponSystem->weaponSettings.clipSize; };
    const int before = hand();
    player->transform.setPosition({0, 0.1f, 0});
    seconds(0.5f);
    arms->drawOrKeepWeapon(true);
    seconds(1.5f);
    player->transform.setPose(lane->object().transform.position() + vector3{0, 0.1f, 0}, lane->object().transform.rotation());
    seconds(2);
    fire(1);
    EXPECT_EQ(lane->shots, 3);
    EXPECT_EQ(hand(), before);
    EXPECT_FALSE(arms->isUsingWeapons());
    player->transform.setPosition({0, 0.1f, 0});
    seconds(2);  // it comes up again by itself
    fire(1);
    EXPECT_LT(hand(), before);
    EXPECT_EQ(lane->shots, 3);
}

TEST_F(rangeLane, thePelletsOfTheShotgunAreOneShotAndOneHit) {
    stand("shotgun", "target/board/middle");
    fire(0.9f);  // held
    EXPECT_EQ(lane->shots, 1);
    EXPECT_EQ(lane->hits, 1);
    EXPECT_EQ(rounds(lane).clipSize, 5);
    EXPECT_TRUE(target()->isDead());
}

TEST_F(rangeLane, woodMetalAndGlassTakeMarksOfTheirOwn) {
    stand("rifle", "walls/wood");
    for (const auto& other : lane->object().allBelow<health>()) other->object().setActive(false);
    const auto marks = [](const std::string& kind) {
        const auto all = world().find("Decal Parent");
        return all ? std::ranges::count_if(all->transform.children(),
                       [&](const transform* t) { return t->object().name.starts_with(kind + " ("); })
                   : 0;
    };
    const std::pair<std::string, std::string> cases[] = {{"wood", "hole"}, {"metal", "dent"}, {"glass", "cracks"}};
    for (const auto& [wall, mark] : cases) {
        lookAt("walls/" + wall);
        EXPECT_EQ(marks(mark), 0) << wall;
        fire(0.05f);
        EXPECT_EQ(marks(mark), 3) << wall;
    }
    seconds(20);
    for (const auto& [wall, mark] : cases) EXPECT_EQ(marks(mark), 0) << wall;
}

TEST_F(rangeLane, aBoxOfRoundsFillsTheReserve) {
    stand("rifle", "target/board/middle");
    const int before = rounds(lane).remainAmmo;
    const auto box = world().find(path + "/ammo/box");
    for (int taken = 1; taken <= 2; ++taken) {
        player->transform.setPosition(box->transform.position());
        seconds(0.5f);
        EXPECT_EQ(rounds(lane).remainAmmo, before + 30 * taken);
        EXPECT_FALSE(box->isActive());
        player->transform.setPosition(lane->object().transform.position());
        seconds(9);
        EXPECT_TRUE(box->isActive());
    }
}
