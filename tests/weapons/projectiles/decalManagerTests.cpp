#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "weapons/bow/arrowProjectile.h"
#include "weapons/projectiles/decalManager.h"
#include "weapons/projectiles/decalTypeInformation.h"
#include "weapons/projectiles/projectileSystem.h"

// What stays on a surface: marks, and all that sticks there.

class decals : public testScene {
protected:
    /// Ten metres before a thing that stands there.
    ref<sceneObject> shoot(bool isArrow) {
        const std::string arrow =
                R"("arrowProjectile": {}, "projectileSystem": { "useEventOnImpact": true, "sendObjectDetectedOnImpactEvent": true, "objectDetectedOnImpactEvent": [ { "call": "checkObjectDetected" } ] })";
        const auto shot = build(R"({ "name": "shot", "rigidBody": { "mass": 0.1 }, "sphereCollider": { "radius": 0.05 }, )"
                + (isArrow ? arrow : R"("projectileSystem": {})") + R"(, "children": [ { "name": "mesh" } ] })")
                                  ->get<projectileSystem>();
        projectileInfo& info = shot->currentProjectileInfo;
        info.projectileSpeed = 20;
        info.targetToDamageLayer = info.targetForScorchLayer = layerMask::all;
        info.projectilesPoolEnabled = false;
        info.adhereToSurface = !isArrow;
        info.scorchRayCastDistance = 2;
        info.scorch = build(R"({ "name": "mark", "active": false, "witness": {} })");
        shot->initializeProjectile();
        seconds(0.8f);
        return &shot->object();
    }
};

/// The leaf of a door, for one: the body is its frame's.
TEST_F(decals, whatSticksInAPartOfAThingMovesWithIt) {
    for (const bool isArrow : {true, false}) {
        const auto thing = build(
                R"({ "name": "thing", "position": [0, 0, 10], "rigidBody": { "isKinematic": true }, "children": [ { "name": "side", "boxCollider": { "size": [4, 4, 1] } } ] })");
        const auto shot = shoot(isArrow);
        EXPECT_TRUE(shot && shot->transform.isSameOrBelow(&thing->transform)) << (isArrow ? "arrow" : "grenade");
        EXPECT_TRUE(thing->getBelow<witness>()) << "the mark";
        world().clear(true);
    }
}

TEST_F(decals, noArrowHangsWhereAWallWas) {
    const auto wall = build(R"({ "name": "wall", "position": [0, 0, 10], "boxCollider": { "size": [4, 4, 1] } })");
    const auto arrow = shoot(true);
    ASSERT_TRUE(arrow);
    const float height = arrow->transform.position().y;
    world().destroy(wall);
    seconds(0.5f);
    EXPECT_TRUE(!arrow || arrow->transform.position().y < height - 0.1f);
}

TEST_F(decals, aShotThatHitSomebodyLeavesNoMarkOnTheWallBehind) {
    const auto limb = build(R"({ "name": "limb", "sphereCollider": {}, "characterDamageReceiver": {} })"),
               mark = build(R"({ "name": "mark", "active": false, "witness": {} })");
    rayHit hit;
    hit.object = build(R"({ "name": "wall", "boxCollider": {} })");
    hit.normal = vector3::up;
    decalManager::setScorch({}, mark, hit, limb, false);
    EXPECT_FALSE(limb->getBelow<witness>());  // it would go along with him
}

TEST_F(decals, aSurfaceCanBeToldItsKindLater) {
    build(R"({ "name": "Decal Manager", "decalManager": { "impactListInfo": [ { "name": "Wood" }, { "name": "Metal" } ] } })");
    const auto thing = build(R"({ "name": "thing", "decalTypeInformation": {} })")->get<decalTypeInformation>();
    frames(1);
    thing->setNewDecalType("Metal");
    EXPECT_EQ(thing->getDecalImpactIndex(), 1);
}

TEST_F(decals, aMarkIsAsLargeAsItsTemplateUnlessDataSaysMore) {
    build(R"([ { "name": "wall", "position": [0, 0, 10], "boxCollider": { "size": [4, 4, 1] }, "decalTypeInformation": { "impactDecalName": "Mud" } }, { "name": "hole", "active": false, "witness": {} },
        { "name": "Decal Manager", "decalManager": { "impactListInfo": [ { "name": "Mud", "scorch": "scene:hole" } ] } } ])");
    frames(1);
    shoot(false);
    const auto mark = world().find("Decal Parent/hole(Clone)");
    ASSERT_TRUE(mark);
    EXPECT_EQ(mark->transform.localScale(), vector3::one);
}

TEST_F(decals, surfacesKeepTheirKindsWhenALaterManagerGoes) {
    const auto thing = build(R"({ "name": "thing", "decalManager": { "impactListInfo": [ { "name": "Wood" } ] } })");
    frames(1);
    const auto later = build(R"({ "name": "later", "decalManager": { "impactListInfo": [ { "name": "Wood" } ] } })");
    frames(1);
    world().destroy(later);
    frames(1);
    EXPECT_TRUE(decalManager::setImpactDecal(0, &thing->transform, thing, 1, layerMask::all, true, false));
}
