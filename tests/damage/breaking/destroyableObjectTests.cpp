#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/behaviours/outlineObjectSystem.h"
#include "damage/areas/applyDissolveOnArea.h"
#include "damage/breaking/crate.h"
#include "damage/breaking/destroyableObject.h"
#include "damage/breaking/dissolveObject.h"
#include "damage/breaking/explosiveBarrel.h"
#include "damage/health.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/playerScene.h"
#include "weapons/projectiles/dissolveProjectile.h"

class breakingTests : public testScene {
protected:
    static constexpr const char* pieces = R"({ "name": "pieces", "localPosition": [50, 0, 0], "children": [
        { "name": "a", "localPosition": [-0.3, 0, 0], "meshRenderer": { "mesh": "box 0.4 0.4 0.4" } }, { "name": "b", "localPosition": [0.3, 0, 0], "meshRenderer": { "mesh": "box 0.4 0.4 0.4" } } ] })";

    ref<sceneObject> barrel(const std::string& name, float x) {
        return build(R"({ "name": ")" + name + R"(", "localPosition": [)" + toText(x)
                + R"(, 0, 0], "rigidBody": { "useGravity": false }, "boxCollider": {}, "meshRenderer": { "mesh": "box" },
          "health": { "healthAmount": 10, "maxHealthAmount": 10, "objectIsCharacter": false, "deadFuncionCall": [ { "call": "explodeBarrel" } ] },
          "explosiveBarrel": { "damageRadius": 3, "explosionDamage": 20, "minVelocityToExplode": 5 } })");
    }
};

TEST_F(breakingTests, barrelsSetEachOtherOffOnce) {
    const auto first = barrel("first", 0), second = barrel("second", 2.5f), far = barrel("far", 9);
    const auto witness = build(
            R"({ "name": "witness", "localPosition": [1, 0, 1.5], "boxCollider": {}, "health": { "healthAmount": 100, "maxHealthAmount": 100 } })")
                                 ->get<health>();
    frames(2);
    first->get<health>()->takeHealth(50);
    EXPECT_TRUE(first->get<explosiveBarrel>()->exploded);
    EXPECT_TRUE(second->get<explosiveBarrel>()->exploded);
    EXPECT_FALSE(far->get<explosiveBarrel>()->exploded);
    EXPECT_EQ(witness->healthAmount, 60);  // once by each
    first->get<explosiveBarrel>()->explodeBarrel();
    EXPECT_EQ(witness->healthAmount, 60);
    seconds(12);
    EXPECT_TRUE(first);  // without pieces it stays
}

TEST_F(breakingTests, aBarrelToldAgainDoesNotWaitLonger) {
    const auto told = barrel("told", 0)->get<explosiveBarrel>();
    told->explosionDelay = 0.5f;
    for (int i = 0; i < 4; ++i, seconds(0.2f)) told->waitToExplode();
    EXPECT_TRUE(told->exploded);
}

TEST_F(breakingTests, fastOnesBreakAndTheirPiecesVanish) {
    struct {
        float speed;
        bool isTold, breaks;
    } cases[] = {{2, false, false}, {8, false, true}, {0, true, true}};

    atAllRates([&] {
        for (const auto& c : cases) {
            SCOPED_TRACE(c.speed);
            build(pieces);
            build(R"({ "name": "wall", "localPosition": [0, 0, 2], "boxCollider": { "size": [9, 9, 1] } })");
            const auto box = build(
                    R"({ "name": "box", "rigidBody": { "useGravity": false }, "boxCollider": {}, "meshRenderer": { "mesh": "box" }, "localScale": [2, 1, 1],
              "crate": { "minVelocityToBreak": 5, "brokenCrate": "scene:pieces", "timeToRemove": 1, "forceMode": "velocityChange" }, "health": { "objectIsCharacter": false, "deadFuncionCall": [ { "call": "breakCrate" } ] } })");
            box->get<rigidBody>()->setVelocity({0, 0, c.speed});
            frames(1);
            if (c.isTold) box->get<crate>()->breakCrate();
            seconds(0.9f);
            ASSERT_EQ(box->get<crate>()->broken, c.breaks);
            EXPECT_EQ(box->get<meshRenderer>()->isEnabled(), !c.breaks);
            if (c.breaks) {
                const auto piece = box->transform.find("pieces(Clone)/a");
                EXPECT_NEAR(piece->worldScale().x, 2, 0.01f);      // as large as the whole was
                if (c.isTold) EXPECT_LT(piece->position().x, -4);  // outward
                seconds(4.5f);
                EXPECT_TRUE(box);
                seconds(2);
                EXPECT_FALSE(box);
            }
            world().clear(true);
        }
    });
}

TEST_F(breakingTests, anObjectFallsIntoItsParts) {
    atAllRates([&] {
        build(R"({ "name": "count", "localPosition": [50, 0, 0], "health": {} })");
        const auto cart = build(
                R"({ "name": "cart", "localPosition": [0, 5, 0], "rigidBody": {}, "boxCollider": {}, "health": { "objectIsCharacter": false, "deadFuncionCall": [ { "call": "destroyObject" } ] },
          "destroyableObject": { "timeToFadePieces": 0.5, "meshesExplosionForce": 100, "useExplosionForceWhenDestroyed": true, "explosionRadius": 4, "explosionDamage": 200, "useEventOnObjectDestroyed": true, "eventOnObjectDestroyed": [ { "on": "scene:count", "call": "addHealth", "with": -1 } ] },
          "children": [ { "name": "left", "localPosition": [-1, 0, 0], "meshRenderer": { "mesh": "box" } }, { "name": "right", "localPosition": [1, 0, 0], "meshRenderer": { "mesh": "box" }, "boxCollider": {} } ] })");
        frames(2);
        cart->get<health>()->killByButton();
        cart->get<destroyableObject>()->destroyObject();
        seconds(0.4f);
        const vector3 left = cart->transform.find("left")->position(), right = cart->transform.find("right")->position();
        EXPECT_GT(distance(left, right), 2.1f);
        EXPECT_LT(length(left), 30);
        EXPECT_EQ(world().find("count")->get<health>()->healthAmount, 99);
        seconds(4.8f);
        EXPECT_TRUE(cart);
        seconds(0.6f);
        EXPECT_FALSE(cart);
    });
}

TEST_F(breakingTests, thingsDissolveOnceAndCanBeSaved) {
    build(R"({ "name": "area", "boxCollider": { "size": [4, 4, 4], "isTrigger": true }, "applyDissolveOnArea": { "mainCollider": ".", "activateAreaEffectAtStart": true, "layerToAffect": "all", "timeToDestroyObject": 0.9 } })");
    const auto thing =
            build(R"({ "name": "thing", "rigidBody": { "useGravity": false }, "boxCollider": {}, "meshRenderer": { "mesh": "box" } })");
    const auto wall = build(R"({ "name": "wall", "boxCollider": {}, "meshRenderer": { "mesh": "box" } })");
    seconds(0.5f);
    const auto effect = thing->get<dissolveObject>();
    ASSERT_TRUE(effect);
    const auto m = thing->get<meshRenderer>()->useOwnMaterial();
    EXPECT_EQ(m->shader(), shaderNamed("dissolve"));
    EXPECT_NEAR(m->number("_Amount"), 0.1f, 0.02f);
    effect->cancelDissolve();
    EXPECT_NE(m->shader(), shaderNamed("dissolve"));
    seconds(1);
    EXPECT_TRUE(thing);
    effect->activateDissolve(thing);
    effect->cancelDissolve();  // at once
    EXPECT_NE(m->shader(), shaderNamed("dissolve"));
    effect->activateDissolve(thing);
    seconds(0.5f);
    thing->setActive(false);  // into a pool and out again
    thing->setActive(true);
    EXPECT_NE(m->shader(), shaderNamed("dissolve"));
    seconds(1);
    ASSERT_TRUE(thing);
    effect->activateDissolve(thing);
    seconds(1);
    EXPECT_FALSE(thing);
    EXPECT_FALSE(wall->get<dissolveObject>());
}

TEST_F(playerScene, aPlayerDissolvesAndComesBackButNoFoe) {
    makePlayer();
    const auto flesh = part<playerController>()->characterMeshSceneObject->get<renderer>();
    const auto usual = flesh->materialOf(0)->shader();
    const auto dissolve = [&](const ref<sceneObject>& whom) {
        const auto shot = build(
                R"({ "dissolveProjectile": { "layer": "all", "shaderToApply": "dissolve" }, "rigidBody": {}, "sphereCollider": { "radius": 0.05 } })");
        shot->get<dissolveProjectile>()->dissolveObject(whom);
        seconds(0.5f);
    };
    for (int i = 0; i < 2; ++i) {
        dissolve(body);
        EXPECT_EQ(flesh->materialOf(0)->shader(), shaderNamed("dissolve"));
        seconds(1);
        ASSERT_TRUE(body && part<playerCamera>());
        EXPECT_TRUE(part<health>()->dead);
        EXPECT_EQ(flesh->materialOf(0)->shader(), usual);
        part<health>()->resurrect();
        seconds(1);
    }
    const auto guard = build(R"({ "template": "npc/guard", "localPosition": [0, 0.05, 20] })")->getBelow<playerController>();
    dissolve(&guard->object());
    seconds(1);
    EXPECT_FALSE(guard);
}

TEST_F(breakingTests, whatWasSavedDissolvesAgainWhoeverLooksAtIt) {
    const auto area = build(
            R"({ "name": "area", "boxCollider": { "size": [4, 4, 4], "isTrigger": true }, "applyDissolveOnArea": { "mainCollider": ".", "layerToAffect": "all", "shaderToApply": "dissolve", "timeToDestroyObject": 0.9 } })")
                              ->get<applyDissolveOnArea>();
    const auto thing = build(
            R"({ "name": "thing", "rigidBody": { "useGravity": false }, "boxCollider": {}, "meshRenderer": { "mesh": "box" }, "children": [ { "name": "place", "outlineObjectSystem": { "meshParent": ".." } } ] })");
    const auto outline = thing->getBelow<outlineObjectSystem>();
    const auto m = thing->get<meshRenderer>()->useOwnMaterial();
    const auto plain = m->shader();
    seconds(0.1f);
    outline->setOutlineState(true, shaderNamed("outline"), 0.02f, color::white, nullptr);
    for (int i = 0; i < 2; ++i) {
        area->setEffectActiveState(true);
        frames(3);
        EXPECT_EQ(m->shader(), shaderNamed("dissolve"));
        outline->setOutlineState(false, nullptr, 0, color::white, nullptr);
        EXPECT_EQ(m->shader(), shaderNamed("dissolve"));
        area->setEffectActiveState(false);
        thing->get<dissolveObject>()->cancelDissolve();
        EXPECT_EQ(m->shader(), plain);
    }
}

TEST_F(breakingTests, piecesAreAsLargeAsWhatBrokeWhereverItHangs) {
    build(R"({ "name": "pieces", "localPosition": [50, 0, 0], "children": [ { "name": "a", "meshRenderer": { "mesh": "box" } } ] })");
    build(R"({ "name": "group", "localScale": [3, 3, 3], "children": [ { "name": "box", "boxCollider": {}, "meshRenderer": { "mesh": "box" }, "crate": { "brokenCrate": "scene:pieces" } } ] })");
    const auto box = world().find("group/box");
    box->get<crate>()->breakCrate();
    EXPECT_NEAR(box->transform.find("pieces(Clone)/a")->worldScale().x, 3, 0.01f);
}

TEST_F(breakingTests, whatWasSavedIsWholeWhenItBeginsToDissolveAgain) {
    const auto thing = build(
            R"({ "name": "thing", "rigidBody": { "useGravity": false }, "meshRenderer": { "mesh": "box" }, "dissolveObject": { "dissolveSpeed": 1, "timeToDestroyObject": 3, "shaderToApply": "dissolve" } })");
    const auto effect = thing->get<dissolveObject>();
    effect->activateDissolve(thing);
    seconds(0.5f);
    effect->cancelDissolve();
    effect->dissolveDelay = 1;
    effect->activateDissolve(thing);
    seconds(0.5f);
    EXPECT_EQ(thing->get<meshRenderer>()->useOwnMaterial()->number("_Amount"), 0);
}
