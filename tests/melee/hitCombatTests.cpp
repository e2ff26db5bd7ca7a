#include "melee/damageHitReactionSystem.h"
#include "melee/hitCombat.h"
#include "melee/matchPlayerToTargetSystem.h"
#include "melee/meleeAttackSurfaceInfo.h"
#include "melee/meleeImpactEffects.h"
#include "platform/physics/boxCollider.h"
#include "tests/support/hurtable.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

/// A blade of one metre, and posts that it can hurt.
class hits : public testScene {
protected:
    void makeBlade() {
        blade = build(
                R"({ "name": "blade", "boxCollider": { "size": [0.05, 0.1, 1], "isTrigger": true }, "hitCombat": { "storeDetectedObjectOnList": true, "layerMask": ["Default"] } })")
                        ->get<hitCombat>();
        fighter = build(R"({ "name": "fighter", "position": [0, 0, -5], "witness": {} })");
        blade->getOwner(fighter);
    }

    ref<hurtable> post(vector3 place) {
        const auto thing = world().create("post");
        thing->transform.setPosition(place);
        thing->add<boxCollider>()->setSize({0.12f, 2, 0.12f});
        return thing->add<hurtable>();
    }

    /// From the left to the right, at that speed, as an animation would.
    void swing(float speed) {
        blade->object().transform.setPosition({-2, 0, 0});
        blade->setCurrentState(true);
        const double begin = gameTime().time;
        for (float x = -2; x < 2;) {
            frames(1);
            x = std::min(-2 + speed * static_cast<float>(gameTime().time - begin), 2.f);
            blade->object().transform.setPosition({x, 0, 0});
        }
        seconds(0.1f);
        blade->setCurrentState(false);
    }

    ref<hitCombat> blade;
    ref<sceneObject> fighter;
};

TEST_F(hits, meetWhatABladePassesOncePerBlowHoweverFastItIs) {
    atAllRates([&] {
        makeBlade();
        const auto near = post({-0.7f, 0, 0}), far = post({0.9f, 0, 0}), beside = post({0, 0, 1.5f});
        const auto own = post({0.3f, 0, 0});
        own->object().transform.setParent(&fighter->transform);
        for (const float speed : {3.f, 40.f}) swing(speed);
        EXPECT_EQ(near->hits, 2);
        EXPECT_EQ(far->hits, 2);
        EXPECT_EQ(beside->hits, 0);
        EXPECT_EQ(own->hits, 0);
        EXPECT_NEAR(far->last.damagePosition.x, 0.9f, 0.3f);  // where it was, not where the blade has come to
    });
}

TEST_F(hits, endWithTheFirstOneUnlessTheyAreCounted) {
    makeBlade();
    blade->storeDetectedObjectOnList = false;
    const auto first = post({-0.7f, 0, 0}), second = post({0.9f, 0, 0});
    swing(20);
    EXPECT_EQ(first->hits, 1);
    EXPECT_EQ(second->hits, 0);
}

TEST_F(hits, countWhoStandsInsideAlreadyAndCostNothingOtherwise) {
    makeBlade();
    const auto near = post({});
    EXPECT_FALSE(blade->isEnabled() || blade->mainCollider->isEnabled());
    seconds(0.1f);
    EXPECT_EQ(near->hits, 0);
    blade->setCurrentState(true);
    seconds(0.1f);
    EXPECT_EQ(near->hits, 1);
    blade->object().setActive(false);
    EXPECT_FALSE(blade->currentlyEnabled);
    blade->object().setActive(true);
    seconds(0.1f);
    EXPECT_EQ(near->hits, 1);
}

/// Who stood behind a palisade was felled through it.
TEST_F(hits, goRoundAPostAndOverACrateButNotThroughAWall) {
    makeBlade();
    fighter->transform.setPosition({0, -1, -1});
    blade->object().transform.setParent(&fighter->transform);
    const auto struck = post({0, 0, 0.5f}), barrier = post({0, 0, 0.2f});
    for (const auto& [size, hits] : {std::pair{vector3{0.15f, 3, 0.1f}, 1}, {vector3{3, 1, 0.1f}, 2}, {vector3{3, 3, 0.1f}, 2}}) {
        barrier->object().get<boxCollider>()->setSize(size);
        barrier->object().transform.setPosition({0, size.y / 2 - 1, 0.2f});
        swing(10);
        EXPECT_EQ(struck->hits, hits) << size.x << " wide, " << size.y << " high";
    }
}

/// Beside a ramp nothing stood between them, and yet it did.
TEST_F(hits, meetWhatReachesBelowTheFighter) {
    makeBlade();
    fighter->transform.setPosition({0, -1, -1});
    blade->object().transform.setParent(&fighter->transform);
    const auto struck = post({0, 0, 0.5f});
    struck->object().get<boxCollider>()->setSize({3, 0.2f, 4});
    build(R"({ "localPosition": [0, -1, -1], "localRotation": [0, 180, 0], "meshRenderer": { "mesh": "ramp 3 3 3" }, "meshCollider": {} })");
    swing(10);
    EXPECT_EQ(struck->hits, 1);
}

TEST_F(hits, meetAThingOnceThoughTheyLookForItAtOnce) {
    makeBlade();
    const auto thing = post({});
    blade->setCurrentState(true);
    blade->setUseCastAllDamageDetectionState(true);
    EXPECT_EQ(thing->hits, 1);
    seconds(0.1f);
    EXPECT_EQ(thing->hits, 1);
}

TEST_F(hits, soundLikeWhatTheyMeet) {
    const auto ear = world().create("ear")->add<witness>();
    meleeImpactEffects::effectList list;
    for (const std::string name : {"Swing On Air", "Metal"}) {
        const auto entry = std::make_shared<surfaceInfoOnMeleeAttack>();
        entry->surfaceName = name;
        entry->surfaceActivatesBounceOnCharacter = entry->stopAttackOnBounce = true;
        entry->eventOnBounceCharacter.bindWithArgument(ear, "hear", anyValue(name));
        list.push_back(entry);
    }
    const auto wall = build(R"({ "name": "wall", "meleeAttackSurfaceInfo": { "surfaceName": "Metal" } })"),
               crate = build(R"({ "name": "crate" })");
    const auto surface = wall->get<meleeAttackSurfaceInfo>();
    EXPECT_TRUE(meleeImpactEffects::surfaceOf(crate).isIgnored);
    EXPECT_EQ(meleeImpactEffects::surfaceOf(wall).nameOr("air"), "Metal");
    surface->setIgnoreSurfaceActiveState(true);
    EXPECT_FALSE(meleeImpactEffects::surfaceOf(wall).isFound);
    EXPECT_EQ(meleeImpactEffects::surfaceOf(wall).nameOr("air"), "air");

    meleeImpactEffects surfaces;
    EXPECT_TRUE(surfaces.playAndCheckBlowEnd(list, "Metal", {true}, {}));
    EXPECT_FALSE(surfaces.playAndCheckBlowEnd(list, "Metal", {false}, {}));
    EXPECT_FALSE(surfaces.playAndCheckBlowEnd(list, "Metal", {true, {}, {}, true}, {}));
    EXPECT_FALSE(surfaces.playAndCheckBlowEnd(list, "Wood", {true}, {}));
    EXPECT_EQ(ear->take(), "Metal");
}

/// Somebody who staggers, and tells how.
class staggers : public testScene {
protected:
    void SetUp() override {
        reactions = world().create("victim")->add<damageHitReactionSystem>();
        reactions->hitReactionActive = true;
        reactions->currentReactionCategory = "Melee";
        ear = world().create("ear")->add<witness>();
        seconds(0.1f);
    }

    shared<damageHitReactionSystem::hitReactionInfo> add(const std::string& name, damageHitReactionSystem::hitDamageDirection side,
            float least) {
        const auto r = std::make_shared<damageHitReactionSystem::hitReactionInfo>();
        r->Name = name;
        r->reactionCategory = "Melee";
        r->damageDirection = side;
        r->minAmountToReceiveDamage = least;
        r->eventOnHit.bindWithArgument(ear, "hear", anyValue(name));
        reactions->hitReactionInfoList.push_back(r);
        return r;
    }

    std::string hit(float damage, vector3 from) {
        reactions->checkDamageReceived(damage, from, {});
        return ear->take();
    }

    using side = damageHitReactionSystem::hitDamageDirection;
    ref<damageHitReactionSystem> reactions;
    ref<witness> ear;
};

TEST_F(staggers, fromTheFirstBlowOnAndThenNotAtEach) {
    add("front", side::front, 0)->minWaitTimeToPlayHitReactionAgain = 10;
    EXPECT_EQ(hit(5, {0, 0, 1}), "front");  // however early in the game
    seconds(9);
    EXPECT_EQ(hit(5, {0, 0, 1}), "");
    seconds(1.5f);
    EXPECT_EQ(hit(5, {0, 0, 1}), "front");
}

TEST_F(staggers, asHardAsTheBlowAndFromItsSide) {
    add("front", side::front, 0);
    add("hard", side::front, 20);
    add("harder", side::front, 20);
    add("left", side::left, 0);
    add("right", side::right, 0);
    add("back", side::backward, 0);
    add("asked", side::anyDirection, 50)->damageReactionID = 4;
    EXPECT_EQ(hit(5, {0, 0, 1}), "front");
    EXPECT_EQ(hit(30, {0, 0, 1}), "hard");
    EXPECT_EQ(hit(30, {-1, 0, 0}), "left");
    EXPECT_EQ(hit(30, {1, 0, 0}), "right");
    EXPECT_EQ(hit(30, {0.1f, 0, -1}), "back");
    frames(1);
    EXPECT_EQ(hit(30, {0.1f, 1.3f, -0.4f}), "back") << "at the neck";
    EXPECT_EQ(hit(30, {0.1f, 1.3f, 0.4f}), "hard");
    reactions->activateDamageReactionByID(30, {0, 0, 1}, {}, 4);
    EXPECT_EQ(ear->take(), "");
    reactions->activateDamageReactionByID(60, {0, 0, 1}, {}, 4);
    EXPECT_EQ(ear->take(), "asked");
    reactions->hitReactionActive = false;
    frames(1);
    EXPECT_EQ(hit(30, {0, 0, 1}), "");
    reactions->checkDamageReceivedTemporally(30, {0, 0, 1}, {});
    EXPECT_EQ(ear->take(), "hard");
}

TEST_F(staggers, notWhenTheGuardHasJustGoneUp) {
    const auto block = add("blocked", side::anyDirection, 0);
    block->reactionOnBlock = block->canUsePerfectBlock = true;
    block->blockID = 3;
    block->eventOnEnablePerfectBlock.bindWithArgument(ear, "hear", anyValue("open"));
    block->eventOnDisablePerfectBlock.bindWithArgument(ear, "hear", anyValue("closed"));
    block->eventOnHitReactionOnPerfectBlock.bindWithArgument(ear, "hear", anyValue("caught"));
    const auto strike = [&] { reactions->checkDamageBlocked(0, 10, {0, 0, 1}, false, {}); };
    reactions->setHitReactionBlockIDValue(3);
    seconds(0.3f);
    strike();
    EXPECT_EQ(ear->take(), "open caught");
    seconds(0.3f);
    strike();
    EXPECT_EQ(ear->take(), "closed blocked");
    reactions->setHitReactionBlockIDValue(-1);
    EXPECT_EQ(reactions->currentBlockID, -1);
}

TEST_F(hits, areBroughtUpToTheirTargetAndNoFartherThanAFence) {
    atAllRates([&] {
        const auto who = build(R"({ "name": "fighter", "capsuleCollider": { "center": [0, 1, 0], "height": 2, "radius": 0.3 },
            "matchPlayerToTargetSystem": { "maxDistanceToMatchPosition": 6, "maxAngleToMatchRotation": 360 } })")
                                 ->get<matchPlayerToTargetSystem>();
        const auto foe = world().create("foe");
        who->addCharacterAround(foe);
        const transform& at = who->object().transform;
        for (const vector3 place : {vector3{0, 0, 4}, vector3{4, 0, 0}}) {
            who->object().transform.setPose({}, {});
            foe->transform.setPosition(place);
            who->activateMatchPosition(1.5f);
            seconds(0.5f);
            EXPECT_NEAR(distance(at.position(), place), 1.5f, 0.05f);
            EXPECT_LT(angleBetween(at.forward(), place), 1);
            EXPECT_FALSE(who->movementActive);
        }
        who->object().transform.setPose({}, {});
        foe->transform.setPosition({0, 3, 0.5f});
        who->activateMatchPosition(1);
        seconds(0.5f);
        EXPECT_NEAR(at.position().z, 0.5f, 0.05f) << "below him, not past him";
        foe->transform.setPosition({4, 0, 0});
        const auto fence = world().create("fence");
        fence->transform.setPosition({1.5f, 0.5f, 0});
        fence->add<boxCollider>()->setSize({0.1f, 1, 3});
        who->object().transform.setPosition({});
        who->activateMatchPosition(1.5f);
        seconds(0.5f);
        EXPECT_LT(at.position().x, 1.3f);
        EXPECT_GT(at.position().x, 0.8f);
    });
}
