#include "melee/grab/heldObject.h"
#include "npc/turrets/AITurret.h"
#include "npc/turrets/manageAITarget.h"
#include "platform/scene/layers.h"
#include "tests/support/hurtable.h"

/// A turret on a floor, and whom it may shoot.
class turretInHands : public testScene {
protected:
    ref<AITurret> turret;
    ref<manageAITarget> senses;

    void place(const std::string& settings = "") {
        build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [20, 1, 20] } })");
        turret = build(R"({ "name": "turret", "template": "npc/turret", "localPosition": [0, 0.5, 0], "AITurret": { )" + settings + " } }")
                         ->get<AITurret>();
        senses = turret->object().get<manageAITarget>();
        frames(2);
    }

    transform& own() const { return turret->object().transform; }

    void expectStanding() {
        EXPECT_NEAR(own().position().y, 0.5f, 0.02f);
        EXPECT_LT(angleBetween(own().up(), vector3::up), 1);
    }
};

TEST_F(turretInHands, standsUpWhereItIsDropped) {
    place();
    heldObject hands;
    hands.hold(&turret->object(), {});
    own().setPosition({0, 2.5f, 0});
    seconds(0.5f);
    hands.release();
    own().setRotation(rotation::fromEuler(0, 0, 40));
    seconds(3);
    expectStanding();
}

TEST_F(turretInHands, caughtAsItLandsStaysInThem) {
    place();
    const auto body = turret->object().get<rigidBody>();
    body->setKinematic(false);
    own().setPosition({0, 2.4f, 0});
    turret->dropCharacter(true);
    while (!body->isKinematic) frames(1);
    heldObject hands;
    hands.hold(&turret->object(), {});
    own().setPosition({0, 4, 0});
    seconds(1);
    EXPECT_NEAR(own().position().y, 4, 0.1f);
    EXPECT_EQ(turret->object().layer(), layerIndexNamed("Ignore Raycast"));
}

TEST_F(turretInHands, burnsNobodyWhileItsSensesRest) {
    const struct {
        const char* what;
        void (*rest)(manageAITarget&);
    } cases[] = {{"hacked", [](manageAITarget& s) { s.activateHack(); }}, {"paused", [](manageAITarget& s) { s.pauseAI(true); }},
            {"off", [](manageAITarget& s) { s.setEnabled(false); }}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        place(R"("currentWeapon": "laser")");
        const auto foe = build(
                R"({ "name": "foe", "layer": "Character", "localPosition": [0, 1, 8], "hurtable": {}, "sphereCollider": { "radius": 0.5 } })");
        senses->fullEnemyList.push_back(foe);
        seconds(1);
        const int before = foe->get<hurtable>()->hits;
        ASSERT_GT(before, 0);
        c.rest(*senses);
        seconds(1);
        EXPECT_LT(foe->get<hurtable>()->hits, before + 3);
        world().clear(true);
    }
}

TEST_F(turretInHands, turnsAsFastAsItsPlayerAndSlowMotionSay) {
    place(R"("rotationSpeed": 10, "overrideRotationSpeed": 2)");
    const auto aside = world().create("aside");
    aside->transform.setPosition({20, 0.6f, 0});
    const auto turned = [&] {
        turret->rotatingBase->transform.setLocalRotation({});
        turret->lootAtTurretTarget(&aside->transform);
        return turret->rotatingBase->transform.localEulerAngles().y;
    };
    turret->startOverride();
    const float steered = turned();
    turret->setReducedVelocity(0.1f);
    const float slow = turned();
    turret->setNormalVelocity();
    EXPECT_NEAR(turned(), steered, 0.01f);
    turret->setReducedVelocity(0.1f);
    turret->stopOverride();
    EXPECT_NEAR(turned(), slow, 0.01f);
}
