#include "npc/turrets/manageAITarget.h"
#include "tests/support/hurtable.h"
#include "tests/support/testScene.h"
#include "vehicles/hub/vehicleHUDManager.h"

/// A turret that looks along z: sixteen metres around, and a little farther ahead.
class turretSenses : public testScene {
protected:
    ref<manageAITarget> place() {
        return build(R"({ "name": "turret", "template": "npc/turret", "localPosition": [0, 0.5, 0] })")->get<manageAITarget>();
    }

    ref<sceneObject> foeOf(const ref<manageAITarget>& senses, vector3 at, const std::string& kind = "hurtable") {
        const auto who = build(R"({ "name": "foe", "layer": "Character", ")" + kind + R"(": {}, "sphereCollider": { "radius": 0.5 } })");
        who->transform.setPosition(at);
        senses->fullEnemyList.push_back(who);
        return who;
    }

    ref<sceneObject> wall(vector3 at) {
        const auto made = build(R"({ "name": "wall", "boxCollider": { "size": [3, 4, 0.2] } })");
        made->transform.setPosition(at);
        return made;
    }
};

TEST_F(turretSenses, aVehicleAheadDoesNotHideWhoIsOnFoot) {
    const auto senses = place();
    const auto cover = wall({-2, 1, 4});
    const auto who = foeOf(senses, {-4, 1, 8});
    seconds(0.3f);
    foeOf(senses, {0, 1, 18}, "vehicleHUDManager");
    seconds(0.3f);
    EXPECT_FALSE(senses->onSpotted);
    world().destroyNow(cover);
    seconds(0.5f);
    EXPECT_TRUE(senses->onSpotted);
    EXPECT_EQ(senses->enemyToShoot, who);
}

TEST_F(turretSenses, whoStaysInViewIsNoticedAsSoonAsItHasEyesForHim) {
    const struct {
        const char* what;
        bool hidden;
    } cases[] = {{"it watched another one", false}, {"he stood behind a wall", true}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const auto senses = place();
        senses->timeToCheckSuspect = 5;
        const auto before = c.hidden ? wall({0, 1, 14}) : foeOf(senses, {-1, 1, 18});
        if (!c.hidden) seconds(0.2f);
        const auto who = foeOf(senses, {1, 1, 18});
        seconds(0.3f);
        EXPECT_NE(senses->posibleThreat, who);
        world().destroyNow(before);
        seconds(0.5f);
        EXPECT_EQ(senses->posibleThreat, who);
        world().clear(true);
    }
}

TEST_F(turretSenses, whoHidesNearerShieldsNobodyInTheOpen) {
    for (const bool late : {false, true}) {
        SCOPED_TRACE(late ? "come when it had spotted the other one" : "there from the beginning");
        const auto senses = place();
        wall({0, 1, 4});
        const auto hide = [&] { foeOf(senses, {0, 1, 6}); };
        if (!late) hide();
        const auto open = foeOf(senses, {5, 1, 8});
        seconds(1);
        if (late) hide();
        seconds(1);
        EXPECT_TRUE(senses->onSpotted);
        EXPECT_EQ(senses->enemyToShoot, open);
        world().clear(true);
    }
}

/// Whoever comes out behind it soon after one is found; later, when it has turned round once, he isn't.
TEST_F(turretSenses, forgetAnAlarmInVain) {
    for (const float later : {2.f, 20.f}) {
        const auto senses = place();
        const auto cover = wall({0, 1, -4});
        senses->enemyAlert(foeOf(senses, {0, 1, -8}));
        seconds(later);
        world().destroyNow(cover);
        seconds(1);
        EXPECT_EQ(senses->onSpotted, later < 10);
        world().clear(true);
    }
}

/// They shot whoever came into sight later on, however far away. Large ones lost whom they fought instead.
TEST_F(turretSenses, forgetWhomAnAlarmNamedFarAwayAndNobodyElse) {
    for (const float size : {0.5f, 1.f, 2.f}) {
        SCOPED_TRACE(size);
        const auto senses = place();
        senses->object().transform.setLocalScale({size, size, size});
        wall({0, 1, -4});
        const auto near = foeOf(senses, {0, 1, 6});
        seconds(1);
        ASSERT_TRUE(senses->onSpotted);
        near->transform.setPosition({0, 1, 14 * size});
        senses->enemyAlert(foeOf(senses, {0, 1, -30 * size}));
        EXPECT_EQ(senses->enemies.size(), 2u);
        for (int i = 0; i < 12 * 60; ++i) {
            seconds(1 / 60.f);
            ASSERT_TRUE(senses->onSpotted);
        }
        EXPECT_THAT(senses->enemies, testing::ElementsAre(near));
        world().clear(true);
    }
}
