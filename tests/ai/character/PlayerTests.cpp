#include "ai/character/Player.h"
#include "ai/character/Character.h"
#include "ai/character/CharacterAi.h"
#include "ai/character/CharacterSpawner.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "tests/support/playerScene.h"

using namespace PlixVorhalAI;

/// A player of the game, and somebody who thinks by a graph and takes all strangers for enemies.
class playersAmongMinds : public playerScene {
protected:
    void meet(const std::string& his = "") {
        makePlayer("character",
                R"({ "template": "managers/minds" }, { "name": "bullet", "active": false, "layer": "Ignore Raycast", "sphereCollider": { "radius": 0.05 }, "Projectile": {} },
            { "name": "zone", "localPosition": [0, 1, 0], "boxCollider": { "size": [20, 4, 20], "isTrigger": true }, "layer": "Ignore Raycast", "AiZone": {} },
            { "name": "guard", "template": "graphs/character", "localPosition": [0, 0, 5], "localRotation": [0, 180, 0],
                "CharacterAi": { "treatNeutralCharactersAsEnemies": true, "waypoints": [ { "position": [0, 0, 0] }, { "position": [3, 0, 3] } ] } )"
                        + his + " }");
        guard = world().find("guard")->get<PlixVorhalAI::Character>();
        world().find("zone")->get<AiZone>()->AddCharacters({guard});
    }

    CharacterAi& mind() const { return *guard->object().get<CharacterAi>(); }

    ref<PlixVorhalAI::Character> guard;
};

TEST_F(playersAmongMinds, areHurtByBlowsAndShots) {
    for (const std::string kind : {"", "Template", "Raycast", "ImmediateHit"}) {
        SCOPED_TRACE(kind);
        meet(kind.empty()
                        ? ""
                        : R"(, "Attack": null, "Character": { "attack": "." }, "children": [ { "name": "muzzle", "new": true, "localPosition": [0, 1.3, 0] } ],
            "ShootingAttack": { "range": 20, "projectileTemplate": "scene:bullet", "projectileSpawnParent": "muzzle", "shootingWeaponType": ")"
                                + kind + "\" }");
        seconds(6);
        EXPECT_LT(part<health>()->getCurrentHealthAmount(), 100);
        world().clear(true);
    }
}

TEST_F(playersAmongMinds, areFoundByWhomTheyHitFromBehind) {
    meet();
    mind().waypoints.clear();
    body->transform.setPosition({0, 0.05f, -7});
    guard->object().transform.setEulerAngles({0, 0, 0});
    seconds(2);
    ASSERT_FALSE(mind().Target());
    hitInfo hit;
    hit.attacker = body;
    hit.damageAmount = 20;
    applyDamage::checkHealth(&guard->object(), hit);
    seconds(2);
    EXPECT_TRUE(mind().Target());
}

TEST_F(playersAmongMinds, areLeftAloneWhileTheyLieDead) {
    meet();
    seconds(3);
    ASSERT_TRUE(mind().Target());
    part<health>()->killByButton();
    seconds(0.6f);
    EXPECT_FALSE(mind().Target());
    seconds(3);
    EXPECT_EQ(mind().CharacterState(), CharacterState::Normal);
    EXPECT_TRUE(guard->isEnabled()) << "he does not freeze beside the body";
    EXPECT_GT(distance(guard->object().transform.position(), body->transform.position()), 2);
    part<health>()->resurrect();
    for (int i = 0; i < 20 && !mind().Target(); ++i) seconds(1);
    EXPECT_TRUE(mind().Target());
    body->transform.setPosition({40, 0.05f, 0});
    frames(4);
    EXPECT_FALSE(guard->isEnabled());
}

TEST_F(playersAmongMinds, findCoverBehindAWall) {
    meet(R"(, "Attack": null, "Character": { "attack": "." }, "ShootingAttack": { "range": 12, "shootingWeaponType": "ImmediateHit" })");
    const auto wall = build(R"({ "name": "wall", "active": false, "localPosition": [0, 1.5, 2], "boxCollider": { "size": [9, 3, 0.2] } })");
    const auto his = part<health>();
    for (int i = 0; i < 10 && his->getCurrentHealthAmount() == 100; ++i) seconds(0.5f);
    wall->setActive(true);
    seconds(1);  // a shot may be on its way
    const float before = his->getCurrentHealthAmount();
    const auto seen = [&] { return mind().TargetInfo() && mind().TargetInfo()->visible; };
    ASSERT_FALSE(seen());
    for (int i = 0; i < 50 && !seen(); ++i) {
        EXPECT_EQ(his->getCurrentHealthAmount(), before);
        seconds(0.1f);
    }
    EXPECT_TRUE(seen()) << "he comes round to look";
}

TEST_F(playersAmongMinds, areNotSafeAtTheWheel) {
    using both = std::pair<std::string, std::string>;
    for (const auto& [ride, shot] : {both("car", "Template"), both("car", "Raycast"), both("car", "ImmediateHit"), both("bike", "Template"),
                 both("board", "Raycast"), both("ball", "Raycast"), both("hovercraft", "Template"), both("plane", "Raycast"),
                 both("flyer", "Template")}) {
        SCOPED_TRACE(ride + ", " + shot);
        meet(R"(, "active": false, "Attack": null, "Character": { "attack": "." }, "children": [ { "name": "muzzle", "new": true, "localPosition": [0, 1.3, 0] } ],
            "ShootingAttack": { "range": 12, "projectileTemplate": "scene:bullet", "projectileSpawnParent": "muzzle", "shootingWeaponType": ")"
                + shot + R"(" } },
            { "name": "ride", "localPosition": [1.6, 0.7, 0], "template": "vehicles/)"
                + ride + '"');
        seconds(1);
        tap(keyCode::E);
        seconds(1);
        const auto his = body->get<playerController>()->getCurrentVehicle();
        ASSERT_TRUE(his);
        guard->object().setActive(true);
        seconds(6);
        EXPECT_TRUE(!his || applyDamage::getCurrentHealthAmount(his) < applyDamage::getMaxHealthAmount(his));
        world().clear(true);
    }
}

TEST_F(playersAmongMinds, areNotSafeBehindALongHoodButOutOfReachOfTheCar) {
    for (const vector3 from : {vector3{0, 0, 4}, {4, 0, 0}}) {
        meet(R"(, "active": false }, { "name": "ride", "localPosition": [1.6, 0.7, 0], "template": "vehicles/car")");
        seconds(1);
        tap(keyCode::E);
        seconds(1);
        const auto his = body->get<playerController>()->getCurrentVehicle();
        ASSERT_TRUE(his);
        his->transform.setEulerAngles({0, 45, 0});
        guard->object().transform.setPosition(his->transform.pointToWorld(from));
        guard->object().transform.lookAt(his->transform.position());
        guard->object().setActive(true);
        for (int i = 0; i < 50 && applyDamage::getCurrentHealthAmount(his) == applyDamage::getMaxHealthAmount(his); ++i) seconds(0.1f);
        EXPECT_LT(applyDamage::getCurrentHealthAmount(his), applyDamage::getMaxHealthAmount(his));
        const vector3 at = his->transform.pointToLocal(guard->object().transform.position());
        EXPECT_LT(std::max(std::fabs(at.x) - 0.9f, std::fabs(at.z) - 2.05f), guard->AttackRange() + 0.1f);
        world().clear(true);
    }
}

TEST_F(playersAmongMinds, areNotRunOver) {
    meet();
    seconds(5);
    ASSERT_LT(part<health>()->getCurrentHealthAmount(), 100);
    EXPECT_LT(length(body->transform.position()), 0.1f);
}

TEST_F(playersAmongMinds, mayHide) {
    meet();
    for (int i = 0; i < 10 && part<health>()->getCurrentHealthAmount() == 100; ++i) seconds(0.5f);
    part<playerController>()->setVisibleToAIState(false);
    seconds(1);  // a blow may be on its way
    const float before = part<health>()->getCurrentHealthAmount();
    ASSERT_TRUE(mind().TargetInfo());
    EXPECT_FALSE(mind().TargetInfo()->visible);
    seconds(9);
    EXPECT_GE(part<health>()->getCurrentHealthAmount(), before);
    EXPECT_FALSE(mind().TargetInfo());
    part<playerController>()->setVisibleToAIState(true);
    for (int i = 0; i < 20 && !mind().Target(); ++i) seconds(1);
    EXPECT_TRUE(mind().Target());
}
