#include "abilities/powers/otherPowers.h"
#include "camera/playerCamera.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "platform/animation/animator.h"
#include "platform/graphics/camera.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "tests/support/testScene.h"
#include "weapons/manager/playerWeaponsManager.h"

/// One fight in the arena's camp, by mouse and keys.
class fightsByHand : public testScene {
protected:
    void begin(const std::string& others) {
        loadScene(findOrListScene("arena"));
        seconds(0.6f);  // until then whoever stands there is sent out of the camp
        world().find("campFoes")->setActive(false);
        body = world().find("players/Player 1/body");
        rig = world().find("players/Player 1/rig")->get<playerCamera>();
        body->transform.setPosition({0, 0.1f, 22});
        build("[ " + others + " ]");
        seconds(1);
    }

    /// Frame by frame, and watches the camera.
    void play(float time) {
        const transform& eye = rig->mainCamera->object().transform;
        const auto ahead = [&] { return projectOnPlane(eye.forward(), vector3::up); };
        for (int i = 0; i < roundToInt(time / step); ++i) {
            const vector3 before = ahead();
            frames(1);
            const float turn = angleBetween(before, ahead());
            turned += turn, fastest = std::max(fastest, turn);
            if (!rig->targetToLook) continue;
            ++locked;
            const float foe = rig->mainCamera->worldToViewport(rig->targetToLook->position()).x,
                        own = rig->mainCamera->worldToViewport(body->transform.pointToWorld({0, 1.2f, 0})).x;
            if (std::fabs(foe - own) < 0.03f) ++hidden;
        }
    }

    void drawPistol() {
        const auto arms = body->get<playerWeaponsManager>();
        arms->enableWeaponByName("Pistol"), arms->setWeaponByName("Pistol");
        play(1);
    }

    /// Two presses may fall into a reload.
    int hitsOfTwenty() {
        body->get<health>()->setInvincibleState(true);
        health& his = *world().find("foe/body")->get<health>();
        int hits = 0;
        for (int i = 0; i < 20; ++i) {
            his.healthAmount = his.maxHealthAmount = 10000;
            body->get<otherPowers>()->setPowerAmountOnMaxValue();
            hands.tap(keyCode::Mouse0), play(0.4f);
            hits += his.healthAmount < 10000;
        }
        return hits;
    }

    ref<sceneObject> body;
    ref<playerCamera> rig;
    scriptedInput hands;
    float turned = 0, fastest = 0;  // degrees: in all, and in one frame
    int locked = 0, hidden = 0;
};

TEST_F(fightsByHand, lockedOnAtArmsLengthOneSeesWhomOneStrikes) {
    begin(R"({ "name": "foe", "template": "npc/withFists", "localPosition": [0, 0.05, 29], "localRotation": [0, 180, 0], "children": [ { "name": "body", "health": { "healthAmount": 1000, "maxHealthAmount": 1000 } } ] })");
    body->get<health>()->setInvincibleState(true);
    play(1.8f);
    hands.tap(keyCode::Tab);
    play(0.2f);
    for (int round = 0; round < 2; ++round) {
        hands.press(keyCode::Mouse1), play(1), hands.release(keyCode::Mouse1);
        for (int i = 0; i < 16; ++i) hands.tap(keyCode::Mouse0), play(0.55f);
    }
    EXPECT_LT(turned, 500);
    EXPECT_GT(locked, 900);
    EXPECT_LT(hidden, locked / 10);
}

TEST_F(fightsByHand, oneLocksOnToWhomOneLooksAtPastASleeper) {
    begin(R"({ "name": "beside", "template": "npc/asleep", "localPosition": [2.4, 0.05, 24] }, { "name": "ahead", "template": "npc/asleep", "localPosition": [0, 0.05, 30] })");
    hands.tap(keyCode::Tab), play(0.2f);
    EXPECT_TRUE(rig->targetToLook && rig->targetToLook->isSameOrBelow(&world().find("ahead")->transform));
}

TEST_F(fightsByHand, lockedOnNoseToNoseOneHitsHimFromTheHip) {
    for (const bool byPowers : {false, true}) {
        world().clear(true);
        begin(R"({ "name": "foe", "template": "npc/withFists", "localPosition": [0, 0.05, 27], "localRotation": [0, 180, 0] })");
        if (byPowers) body->get<playerStatesManager>()->setPlayerModeByName("Powers"), play(0.5f);
        else drawPistol();
        hands.tap(keyCode::Tab);
        hands.press(keyCode::W), play(2);
        EXPECT_GE(hitsOfTwenty(), 17) << byPowers;
        hands.release(keyCode::W);
    }
}

/// Round a small planet, and in flight, the view trails behind whom one has locked on to.
TEST_F(fightsByHand, lockedOnOneHitsWhomTheViewHasNotReachedYet) {
    begin(R"({ "name": "foe", "template": "npc/asleep", "localPosition": [0, 0.05, 28] })");
    body->get<playerStatesManager>()->setPlayerModeByName("Powers");
    play(0.5f);
    hands.tap(keyCode::Tab), play(1);
    const health& his = *world().find("foe/body")->get<health>();
    for (const float aside : {1.f, -1.f}) {
        const float before = his.healthAmount;
        his.object().transform.setPosition({aside, 0.05f, 28}), frames(1);
        hands.tap(keyCode::Mouse0), play(0.6f);
        EXPECT_LT(his.healthAmount, before) << aside;
    }
}

TEST_F(fightsByHand, oneHitsWhomOneSeesOverAWall) {
    begin(R"({ "name": "foe", "template": "npc/asleep", "localPosition": [0, 0.05, 28] }, { "localPosition": [0, 0.65, 23.2], "boxCollider": { "size": [6, 1.3, 0.3] } })");
    body->get<playerStatesManager>()->setPlayerModeByName("Powers");
    play(0.5f);
    const health& his = *world().find("foe/body")->get<health>();
    hands.tap(keyCode::Tab), play(1);
    for (const char* arm : {"hanging", "raised by the first shot"}) {
        const float before = his.healthAmount;
        hands.tap(keyCode::Mouse0), play(0.6f);
        EXPECT_LT(his.healthAmount, before) << arm;
    }
}

TEST_F(fightsByHand, lockedOnByOnesOwnEyesOneHitsWhomOneWalksRound) {
    begin(R"({ "name": "foe", "template": "npc/asleep", "localPosition": [0, 0.05, 26] })");
    drawPistol();
    rig->changeCameraToThirdOrFirstView(true);
    hands.tap(keyCode::Tab);
    hands.press(keyCode::D), play(1);
    EXPECT_GE(hitsOfTwenty(), 17);
}

/// From above his shoulder one looks down on whom one stands before.
TEST_F(fightsByHand, notLockedOnOneHitsWhomTheCrossCovers) {
    begin(R"({ "name": "foe", "template": "characterBody", "tag": "enemy", "playerController": { "usedByAI": true }, "rigidBody": { "isKinematic": true } })");
    drawPistol();
    const auto foe = world().find("foe");
    health& his = *foe->get<health>();
    for (const float far : {0.9f, 1.4f}) {
        int hits = 0;
        for (int i = 0; i < 10; ++i) {
            foe->transform.setPosition(body->transform.position() + rotation::fromEuler(0, i * 25.f, 0) * vector3{0, 0, far});
            for (int f = 0; f < 60; ++f) {
                const vector3 seen = rig->mainCamera->worldToViewport(foe->transform.pointToWorld({0, 1.25f, 0}));
                hands.moveMouse({(seen.x - 0.5f) * 400, (seen.y - 0.5f) * 300}), play(step);
            }
            his.healthAmount = his.maxHealthAmount = 10000;
            hands.tap(keyCode::Mouse0), play(0.4f);
            hits += his.healthAmount < 10000;
        }
        EXPECT_GE(hits, 9) << far;
    }
}

/// He fights beside him, and lets shots past; what one aimed at was he.
TEST_F(fightsByHand, aPartnerBetweenThemCostsNoShot) {
    begin(R"({ "name": "foe", "template": "npc/asleep", "localPosition": [0, 0.05, 24.6] })");
    drawPistol();
    rig->changeCameraToThirdOrFirstView(true);
    hands.tap(keyCode::Tab), play(1);
    build(R"({ "tag": "friend", "localPosition": [0, 1, 23.2], "boxCollider": { "size": [0.5, 2, 0.3] } })");
    const health& his = *world().find("foe/body")->get<health>();
    const float before = his.healthAmount;
    hands.tap(keyCode::Mouse0), play(0.3f);
    EXPECT_LT(his.healthAmount, before);
}

TEST_F(fightsByHand, whenOneIsBeatenTheViewSwingsToTheNextWithoutAJerk) {
    begin(R"({ "name": "first", "template": "npc/asleep", "localPosition": [-1.8, 0.05, 25] }, { "name": "next", "template": "npc/asleep", "localPosition": [2.6, 0.05, 24] })");
    body->get<health>()->setInvincibleState(true);
    hands.tap(keyCode::Tab);
    play(1);
    ASSERT_TRUE(rig->targetToLook);
    const auto locked = rig->targetToLook->object().getAbove<health>();
    fastest = turned = 0;
    locked->takeConstantDamage(1000);
    play(1);
    ASSERT_TRUE(rig->targetToLook);
    EXPECT_NE(rig->targetToLook->object().getAbove<health>(), locked);
    EXPECT_GT(turned, 40);
    EXPECT_LT(fastest, 12);
}

TEST_F(fightsByHand, whoGoesOnOverTheFallenStaysOnTheGround) {
    begin(R"({ "name": "foe", "template": "npc/asleep", "localPosition": [0, 0.05, 25] })");
    const auto foe = world().find("foe")->getBelow<health>();
    foe->takeConstantDamage(1000);
    seconds(3);
    const vector3 hips = foe->object().transform.find("gravityCenter/COM/model/hips")->position();
    body->transform.setPosition({hips.x, 0.05f, hips.z - 2});
    seconds(0.5f);
    float highest = 0;
    hands.press(keyCode::W);
    for (int i = 0; i < 100; ++i) play(step), highest = std::max(highest, body->transform.position().y);
    EXPECT_LT(highest, 0.08f);
    EXPECT_GT(body->transform.position().z, hips.z + 1) << "and nothing holds him up";
    hands.release(keyCode::W);
    body->transform.setPosition({hips.x, 0.05f, hips.z});
    seconds(1);
    for (const bodyBone foot : {bodyBone::leftFoot, bodyBone::rightFoot})
        EXPECT_LT(body->get<animator>()->bone(foot)->position().y, 0.2f) << "nor does he squat there with his feet on him";
}

TEST_F(fightsByHand, aFriendsFistsMissThePlayer) {
    begin(R"({ "name": "friend", "template": "npc/friend", "localPosition": [0, 0.05, 25] })");
    const auto who = world().find("friend/body");
    who->get<closeCombatSystem>()->setCurrentPlayerMode(true);
    for (int i = 0; i < 8; ++i) {
        body->transform.setPosition(who->transform.position() + who->transform.forward() * 0.8f);
        who->get<closeCombatSystem>()->useAttack("Punches"), seconds(0.5f);
    }
    EXPECT_EQ(body->get<health>()->healthAmount, 100);
}

TEST_F(fightsByHand, aFriendBeatsAGuard) {
    begin(R"({ "name": "friend", "template": "npc/friend", "localPosition": [0, 0.05, 26] }, { "name": "foe", "template": "npc/withFists", "localPosition": [0, 0.05, 28], "localRotation": [0, 180, 0] })");
    body->transform.setPosition({0, 0.1f, 2});
    const auto his = world().find("friend/body")->get<health>(), foes = world().find("foe/body")->get<health>();
    for (int i = 0; i < 60 && !his->dead && !foes->dead; ++i) seconds(1);
    EXPECT_TRUE(foes->dead);
    EXPECT_GT(his->healthAmount, 100) << "and is fit for the next one";
}

TEST_F(fightsByHand, guardsAnswerWhoPunchesThemWithoutEnd) {
    for (const char* foe : {"npc/withFists", "npc/withSword"}) {
        begin(std::string(R"({ "name": "foe", "template": ")") + foe
                + R"(", "localPosition": [0, 0.05, 30], "localRotation": [0, 180, 0], "children": [ { "name": "body", "health": { "healthAmount": 300, "maxHealthAmount": 300 } } ] })");
        play(0.9f);
        float lowest = 100;
        for (int i = 0; i < 16; ++i) hands.tap(keyCode::Mouse0), play(0.5f), lowest = std::min(lowest, body->get<health>()->healthAmount);
        EXPECT_LT(lowest, 98) << foe;
    }
}
