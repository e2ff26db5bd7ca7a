#include "damage/areas/applyDamageOnArea.h"
#include "damage/breaking/dissolveObject.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "tests/support/testScene.h"

/// The stalls of the playground where one gets hurt, tried by somebody who is set down in them.
class harm : public testScene {
protected:
    void SetUp() override {
        build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "name": "harm", "template": "playground/harm" }, { "template": "input/actions" },
          { "name": "visitor", "template": "characterBody", "tag": "Player", "localPosition": [9, 0.1, 0], "playerController": { "usedByAI": true } } ])");
        seconds(0.5f);
    }

    void standAt(const char* place) {
        world().find("visitor")->transform.setPosition(world().find(std::string("harm/") + place)->transform.position()
                + vector3{0, 0.05f, 0});
    }

    float left() { return world().find("visitor")->get<health>()->healthAmount; }

    bool isThere(const char* thing) { return bool(world().find(std::string("harm/") + thing)); }
};

TEST_F(harm, firePoisonAndHealing) {
    for (const char* place : {"fire", "poisonedPool"}) {
        SCOPED_TRACE(place);
        standAt(place);
        seconds(2);
        const float inside = left();
        EXPECT_LT(inside, 97);
        standAt("start");
        seconds(1.5f);
        EXPECT_LT(left(), inside);  // it goes on for a while
        seconds(6);
        const float after = left();
        seconds(2);
        EXPECT_EQ(left(), after);
        standAt("healingSpot");
        seconds(4);
        EXPECT_EQ(left(), 100);
    }
}

TEST_F(harm, platesSetThingsOff) {
    standAt("barrels/plate");
    seconds(1);
    EXPECT_EQ(left(), 100);  // far enough away
    standAt("crane/plate");
    seconds(0.3f);
    standAt("statue/plate");
    seconds(12);
    for (const char* gone :
            {"barrels/first", "barrels/second", "barrels/third", "barrels/crate", "barrels/upperCrate", "crane/crate", "statue/figure"})
        EXPECT_FALSE(isThere(gone)) << gone;
    EXPECT_TRUE(isThere("statue/plinth"));
}

TEST_F(harm, whoFallsInTheFireGoesOnBurning) {
    const auto body = world().find("visitor")->get<ragdollActivator>();
    const auto& inFire = world().find("harm/fire/heat")->get<applyDamageOnArea>()->detectedObjectList;
    standAt("fire");
    seconds(0.2f);
    body->pushCharacterWithoutForce();
    seconds(0.5f);
    EXPECT_EQ(inFire.size(), 1u);
    body->object().get<health>()->killByButton();
    seconds(3);
    EXPECT_TRUE(inFire.empty());
    body->getUp();
    seconds(3);
    EXPECT_LT(left(), 100);
    EXPECT_GT(left(), 0);
}

TEST_F(harm, eachBarrelHurtsOnce) {
    standAt("barrels");
    world().find("harm/barrels/first")->get<health>()->killByButton();
    seconds(0.8f);
    EXPECT_EQ(left(), 25);  // three of them, 25 points each
}

TEST_F(harm, nothingIsLeftOfADissolvedBody) {
    const auto visitor = world().find("visitor");
    visitor->get<health>()->killByButton();
    seconds(2);
    const auto limb = visitor->transform.find("gravityCenter/COM/model/hips");
    const auto effect =
            build(R"({ "name": "effect", "dissolveObject": { "shaderToApply": "dissolve", "dissolveSpeed": 1 } })")->get<dissolveObject>();
    effect->activateDissolve(&limb->object());  // any part stands for the whole
    EXPECT_EQ(effect->objectToDissolve, visitor);
    seconds(0.5f);
    EXPECT_TRUE(visitor);
    seconds(0.6f);
    EXPECT_FALSE(visitor);
    EXPECT_FALSE(limb);
    seconds(1);
}
