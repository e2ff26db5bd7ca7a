#include "abilities/effects/slowObjectsColor.h"
#include "damage/breaking/dissolveObject.h"
#include "npc/brain/characterFactionManager.h"
#include "platform/physics/collider.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "weapons/projectiles/brainwashAIProjectile.h"
#include "weapons/projectiles/dissolveProjectile.h"
#include "weapons/projectiles/nanoBlade.h"
#include "weapons/projectiles/slowDownTarget.h"

/// Projectiles that do something else than hurt, shot at a thing ten metres ahead.
class projectileKinds : public testScene {
protected:
    template <class T>
    ref<T> shoot(const std::string& kind, const std::string& settings = "") {
        const auto made = build(R"({ "name": "shot", ")" + kind + R"(": { "abilityFunctionName": "checkObjectDetected")" + settings
                + R"( }, "rigidBody": { "mass": 0.1 }, "sphereCollider": { "radius": 0.05 }, "children": [ { "name": "mesh" } ] })");
        const auto shot = made->get<T>();
        projectileInfo& info = shot->currentProjectileInfo;
        info.projectileSpeed = 50;
        info.targetToDamageLayer = layerMask::all;
        info.projectileWithAbility = true;
        info.impactForceApplied = 100;
        info.projectilesPoolEnabled = false;
        shot->initializeProjectile();
        return shot;
    }

    ref<sceneObject> thing(const std::string& more = "") {
        return build(
                R"({ "name": "thing", "localPosition": [0, 0, 10], "boxCollider": { "size": [2, 2, 2] }, "rigidBody": { "useGravity": false })"
                + more + " }");
    }
};

TEST_F(projectileKinds, oneBurnsAThingAwayAndTheNextLeavesItAlone) {
    const auto target = thing();
    const auto first = shoot<dissolveProjectile>("dissolveProjectile", R"(, "layer": "all")");
    seconds(0.3f);
    ASSERT_TRUE(target->get<dissolveObject>());
    const auto second = shoot<dissolveProjectile>("dissolveProjectile", R"(, "layer": "all")");
    seconds(0.3f);
    EXPECT_TRUE(first);
    EXPECT_FALSE(second);
    seconds(0.8f);
    EXPECT_FALSE(target || first);
}

TEST_F(projectileKinds, theOneThatBurnsLeavesWhatIsSaved) {
    const auto target = thing();
    const auto shot = shoot<dissolveProjectile>("dissolveProjectile", R"(, "layer": "all")");
    seconds(0.3f);
    ASSERT_TRUE(shot);
    target->get<dissolveObject>()->cancelDissolve();
    seconds(2);
    EXPECT_TRUE(target);
    EXPECT_FALSE(shot);
}

TEST_F(projectileKinds, aBladeSticksInWhatMoves) {
    const auto target = thing();
    const auto blade = shoot<nanoBlade>("nanoBlade");
    seconds(0.3f);
    ASSERT_TRUE(blade->isSpent());
    EXPECT_EQ(blade->object().parent(), target);
    EXPECT_GT(target->transform.position().z, 10.05f);
}

TEST_F(projectileKinds, oneSlowsDownWhatCanBeSlowed) {
    const auto target = thing(R"(, "slowObject": {})");
    shoot<slowDownTarget>("slowDownTarget", R"(, "slowDownDuration": 1)");
    seconds(0.3f);
    EXPECT_TRUE(target->get<slowObjectsColor>());
    seconds(1.2f);
    EXPECT_FALSE(target->get<slowObjectsColor>());
}

TEST_F(projectileKinds, aConvertGoesOnChangingSidesWhenTheShotIsGone) {
    const auto foe = build(
            R"({ "name": "foe", "template": "characterBody", "tag": "enemy", "localPosition": [0, -1, 5], "playerController": { "usedByAI": true },
        "characterFactionManager": {}, "playerComponentsManager": { "mainCharacterFactionManager": "." }, "witness": {},
        "remoteEventSystem": { "eventInfoList": [{ "Name": "converted", "eventToActive": [{ "call": "hearNothing" }] }] } })");
    const auto shot = shoot<brainwashAIProjectile>("brainwashAIProjectile", R"(, "useRemoteEvents": true)");
    shot->currentProjectileInfo.remoteEventNameList = {"converted"};
    seconds(0.15f);
    ASSERT_EQ(foe->tag(), "friend");
    shot->destroyProjectile();
    seconds(0.5f);
    EXPECT_FALSE(shot);
    EXPECT_EQ(foe->get<witness>()->take(), "-");
}

/// The game's own guards, with nothing said but the kind.
TEST_F(projectileKinds, guardsAreSlowedAndWonOver) {
    build(R"({ "template": "managers/factions" })");
    build(R"({ "name": "guard", "template": "npc/withSword", "localPosition": [0, -1, 5] })");
    const auto guard = world().find("guard/body");
    build(R"({ "name": "ground", "boxCollider": { "size": [40, 0.2, 40] }, "localPosition": [0, -1.1, 0] })");
    frames(5);
    shoot<slowDownTarget>("slowDownTarget");
    seconds(0.2f);
    EXPECT_TRUE(guard->getBelow<slowObjectsColor>());
    shoot<brainwashAIProjectile>("brainwashAIProjectile");
    seconds(0.5f);
    EXPECT_EQ(guard->tag(), "friend");
    EXPECT_TRUE(guard->get<characterFactionManager>()->isCharacterFriendly("Player"));
}

/// The friend at a shared screen could use nothing any more.
TEST_F(projectileKinds, playersStayPlayers) {
    build(R"([ { "template": "input/actions" }, { "name": "player", "template": "playgroundPlayer", "localPosition": [0, -1, 5] } ])");
    frames(5);
    const auto shot = shoot<brainwashAIProjectile>("brainwashAIProjectile");
    seconds(0.2f);
    ASSERT_TRUE(shot->isSpent());
    EXPECT_EQ(world().find("player/body")->tag(), "Player");
}
