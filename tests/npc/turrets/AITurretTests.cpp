#include "blocks/getFrom.h"
#include "damage/health.h"
#include "npc/turrets/AITurret.h"
#include "npc/turrets/enemyHackPanel.h"
#include "npc/turrets/flyingTurretSystem.h"
#include "npc/turrets/manageAITarget.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/hurtable.h"
#include "tests/support/testScene.h"
#include "weapons/projectiles/projectileSystem.h"

/// A turret that looks along z. Whom it shall shoot at it has met before: no factions are needed.
class turretsTests : public testScene {
protected:
    ref<AITurret> turret;
    ref<manageAITarget> senses;

    void place(const std::string& more = "") {
        turret = build(R"({ "name": "turret", "template": "npc/turret", "localPosition": [0, 0.5, 0])" + more + " }")->get<AITurret>();
        senses = turret->object().get<manageAITarget>();
    }

    ref<hurtable> foe(vector3 at) {
        const auto who = build(R"({ "name": "foe", "layer": "Character", "hurtable": {}, "sphereCollider": { "radius": 0.5 } })");
        who->transform.setPosition(at);
        senses->fullEnemyList.push_back(who);
        return who->get<hurtable>();
    }

    static ref<transform> part(const AITurret& t, const char* path) { return t.object().transform.find(path); }
};

TEST_F(turretsTests, firesAtAPaceOfItsOwn) {
    atAllRates([&] {
        place();
        const auto who = foe({4, 1, 8});
        seconds(2);  // spots, turns, brings out the gun
        ASSERT_TRUE(senses->onSpotted);
        const int before = who->hits;
        seconds(3);
        EXPECT_NEAR(who->hits - before, 30, 2);
        EXPECT_EQ(who->last.attacker, &turret->object());
        who->dead = true;
        seconds(0.5);
        const int after = who->hits;
        seconds(1);
        EXPECT_FALSE(senses->onSpotted);
        EXPECT_EQ(who->hits, after);
        EXPECT_FALSE(part(*turret, "base/head/machineGun/arm/gun")->object().isActive()) << "it is away again";
    });
}

TEST_F(turretsTests, missilesFindTheirWay) {
    place(R"(, "AITurret": { "currentWeapon": "cannon" })");
    const auto who = foe({-3, 1, 11});
    seconds(5);
    EXPECT_GT(who->hits, 2);
    EXPECT_LT(who->hits, 8);
}

TEST_F(turretsTests, noticesWhomItCanSee) {
    struct {
        const char* what;
        vector3 at;
        float wall;
        bool attacked, noticed;
    } cases[] = {{"ahead", {0, 1, 8}, 0, false, true}, {"too far away", {0, 1, 30}, 0, false, false},
            {"behind a wall", {0, 1, 8}, 4, false, false}, {"behind a wall right before it", {0, 1, 8}, 1.2f, false, false},
            {"behind its back", {0, 1, -8}, 0, false, false}, {"behind its back, and close", {0, 0.5f, -1.5f}, 0, false, true},
            {"behind its back, and shoots", {0, 1, -8}, 0, true, true}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        place();
        senses->minDistanceToAdquireTarget = 2;
        const auto who = foe(c.at);
        if (c.wall > 0) build(R"({ "name": "wall", "boxCollider": { "size": [6, 4, 0.2] } })")->transform.setPosition({0, 2, c.wall});
        turret->rotationSpeed = 0;
        turret->setReducedVelocity(0);  // it does not sweep
        frames(2);
        if (c.attacked) senses->checkShootOrigin(&who->object());
        seconds(0.5);
        EXPECT_EQ(senses->onSpotted, c.noticed);
        world().clear(true);
    }
}

TEST_F(turretsTests, whoIsWatchedAndGoneIsForgotten) {
    place();
    senses->ignoreVisionRangeActive = false;
    const auto who = foe({0, 1, 20});
    senses->checkSuspect(&who->object());
    frames(3);
    ASSERT_TRUE(senses->checkingThreat);
    const float before = part(*turret, "base")->eulerAngles().y;
    world().destroyNow(&who->object());
    seconds(0.5);
    EXPECT_FALSE(senses->checkingThreat);
    EXPECT_GT(part(*turret, "base")->eulerAngles().y, before + 3) << "it sweeps again";
    const auto other = foe({0, 1, 20});
    part(*turret, "base")->setLocalRotation({});
    senses->checkSuspect(&other->object());
    seconds(1.5);
    EXPECT_TRUE(senses->onSpotted) << "who stays in sight turns into a foe";
}

TEST_F(turretsTests, aPlayerSteersIt) {
    place(R"(, "AITurret": { "currentWeapon": "laser" })");
    const auto who = foe({0, 1.05f, 8});
    const auto beam = part(*turret, "base/head/beam");
    turret->startOverride();
    seconds(1);
    EXPECT_EQ(who->hits, 0) << "its senses rest";
    turret->inputSetWeaponsState();
    turret->inputSetShootState(true);
    EXPECT_FALSE(turret->shootingWeapons) << "too early";
    turret->inputSetNextOrPreviousWeapon(true);
    seconds(1);
    turret->inputSetShootState(true);
    seconds(1);
    EXPECT_GT(who->hits, 5);
    turret->choosePreviousWeapon();
    EXPECT_TRUE(beam->object().isActive());
    senses->removeEnemy(&who->object());
    world().destroyNow(&who->object());
    turret->stopOverride();
    EXPECT_FALSE(beam->object().isActive()) << "nobody is left to be burnt";
    EXPECT_FALSE(senses->paused);
}

/// With nobody to shoot at, a laser chosen by the scene burned whom its beam met.
TEST_F(turretsTests, changesItsWeaponInOrOut) {
    place();
    frames(1);
    for (const bool isOut : {false, true}) {
        turret->enableOrDisableWeapons(isOut);
        turret->choosePreviousWeapon();
        seconds(0.5);
        EXPECT_EQ(part(*turret, "base/head/beam")->object().isActive(), isOut);
        turret->chooseNextWeapon();
    }
}

TEST_F(turretsTests, hackedItForgetsItsFoes) {
    place();
    foe({0, 1, 8});
    seconds(1);
    ASSERT_TRUE(senses->onSpotted);
    senses->activateHack();
    senses->setCorrectlyHackedState();
    seconds(1);
    EXPECT_FALSE(senses->onSpotted);
    EXPECT_TRUE(turret->object().hasTag("friend"));
}

TEST_F(turretsTests, watchesWhoComesIntoView) {
    place();
    const auto who = foe({0, 1, 18});
    seconds(0.4);
    EXPECT_TRUE(senses->checkingThreat && !senses->onSpotted);
    EXPECT_TRUE(part(*turret, "thoughts/wondering")->object().isActive());
    seconds(1.2);
    EXPECT_TRUE(senses->onSpotted);
    senses->removeEnemy(&who->object());
    seconds(0.5);
    EXPECT_TRUE(senses->checkingThreat && !senses->onSpotted) << "he is seen anew";
}

TEST_F(turretsTests, whoIsOnlySuspectedLeavesItLookingAhead) {
    place();
    senses->timeToCheckSuspect = 0.5f;
    const auto who = foe({6, 1, 18});
    senses->checkSuspect(&who->object());
    seconds(0.3);
    const auto aim = part(*turret, "base/head/aim");
    EXPECT_GT(angleBetween(aim->forward(), aim->parent()->forward()), 10);
    who->object().setActive(false);
    seconds(1);
    EXPECT_LT(angleBetween(aim->forward(), aim->parent()->forward()), 1);
}

TEST_F(turretsTests, aWeaponFiresWhenItIsOut) {
    place(R"(, "AITurret": { "currentWeapon": "cannon" })");
    turret->startOverride();
    turret->inputSetWeaponsState();
    seconds(0.8);
    turret->inputSetShootState(true);
    seconds(0.5);  // not enough for the cannon, but for the other one
    turret->inputSetNextOrPreviousWeapon(false);
    seconds(0.2);
    EXPECT_EQ(world().all<projectileSystem>().size(), 0u);
}

TEST_F(turretsTests, aHackHoldsItUntilItFails) {
    place();
    const auto panel = part(*turret, "panel")->object().get<enemyHackPanel>();
    frames(1);
    panel->activateHackPanel(true);
    EXPECT_TRUE(senses->hacking);
    panel->activateHackPanel(false);
    EXPECT_FALSE(senses->hacking);
    panel->activateHackPanel(true);
    EXPECT_FALSE(senses->hacking) << "the panel is still closing";
    seconds(1);
    EXPECT_TRUE(senses->hacking);
    panel->setCorrectlyHackedState();
    panel->activateHackPanel(true);
    EXPECT_FALSE(senses->hacking) << "there is nothing left to hack";
}

TEST_F(turretsTests, aPausedBeamHurtsNobody) {
    place(R"(, "AITurret": { "currentWeapon": "laser" })");
    const auto who = foe({0, 1, 8});
    seconds(1);
    const int before = who->hits;
    ASSERT_GT(before, 0);
    gameTime().scale = 0;
    frames(20);
    gameTime().scale = 1;
    EXPECT_EQ(who->hits, before);
}

TEST_F(turretsTests, carriedOffItLandsUpright) {
    build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [20, 1, 20] } })");
    place(R"(, "rigidBody": { "isKinematic": false }, "localRotation": [0, 0, 50])");
    const auto body = turret->object().get<rigidBody>();
    turret->object().transform.setPosition({0, 4, 0});
    body->setUseGravity(false);
    turret->object().setTag("Untagged");
    seconds(0.5);
    EXPECT_TRUE(body->freezeRotation);
    turret->object().transform.setRotation(rotation::fromEuler(0, 0, 50));
    body->setUseGravity(true);
    turret->object().setTag("enemy");
    seconds(2);
    EXPECT_TRUE(body->isKinematic);
    EXPECT_NEAR(turret->object().transform.position().y, 0.5f, 0.02f);
    EXPECT_LT(angleBetween(turret->object().transform.up(), vector3::up), 1);
}

TEST_F(turretsTests, breaksAndVanishes) {
    atAllRates([&] {
        place();
        const auto who = foe({0, 1, 8});
        seconds(1);
        const ref<sceneObject> whole = &turret->object();
        turret->setDeathState();
        senses->setAIStateToDead();
        senses->enemyAlert(&who->object());
        EXPECT_TRUE(senses->enemies.empty()) << "alarms reach the dead, too";
        const auto piece = part(*turret, "foot");
        const vector3 stood = piece->position();
        seconds(4);
        ASSERT_TRUE(whole);
        EXPECT_GT(distance(piece->position(), stood), 1);
        seconds(1.5);
        EXPECT_FALSE(whole);
    });
}

TEST_F(turretsTests, oneFliesAlongAsLongAsItsPlayerIsThere) {
    const auto who = build(
            R"({ "name": "player", "localPosition": [5, 0, 0], "flyingTurretSystem": { "flyingTurretObjectTemplate": "template:npc/flyingTurret", "objectToFollow": "." } })");
    const auto caller = who->get<flyingTurretSystem>();
    caller->enableOrDisableFlyingTurret();
    const auto made = caller->flyingTurretObject;
    frames(2);
    who->transform.setPosition({0, 0, 9});
    frames(2);
    EXPECT_LT(distance(made->transform.position(), who->transform.position()), 0.01f);
    EXPECT_EQ(made->getBelow<AITurret>(true)->turretAttacker, who);
    caller->enableOrDisableFlyingTurret();
    EXPECT_FALSE(made->isActive());
    caller->enableOrDisableFlyingTurret();
    EXPECT_EQ(caller->flyingTurretObject, made);
    EXPECT_TRUE(made->isActive());
    world().destroyNow(who);
    EXPECT_FALSE(made->isActive());
}

/// Whoever can be hurt by one is its foe: another turret, or a guard.
TEST_F(turretsTests, areNoticedByTheirFoes) {
    for (const std::string foe : {R"("template": "npc/turret", "localPosition": [0, 0.5, 9])",
                 R"("template": "npc/withRifle", "localPosition": [0, 0.05, 9])"}) {
        SCOPED_TRACE(foe);
        build(R"([ { "localPosition": [0, -0.5, 0], "boxCollider": { "size": [40, 1, 40] } }, { "template": "managers/factions" } ])");
        place(R"(, "tag": "friend", "characterFactionManager": { "factionName": "Friend Soldiers" }, "manageAITarget": { "enabled": false }, "health": { "useEventOnDamageWithAttacker": false })");
        build("{ " + foe + R"(, "localRotation": [0, 180, 0] })");
        const ref<health> its = turret->object().get<health>();
        seconds(8);
        EXPECT_TRUE(!its || its->healthAmount < 80);
        world().clear(true);
    }
}

TEST_F(turretsTests, burnInAFire) {
    place();
    build(R"({ "template": "playground/harm/fire" })");
    seconds(2);
    EXPECT_LT(turret->object().get<health>()->healthAmount, 80);
}
