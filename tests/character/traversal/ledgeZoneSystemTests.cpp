#include "tests/support/testScene.h"
#include "character/traversal/climbLedgeSystem.h"
#include "character/traversal/ledgeZoneSystem.h"

/// A friend who falls past a tower, and a zone around its top.
class ledgeZones : public testScene {
protected:
    void SetUp() override {
        tower = build(R"({ "name": "tower", "localPosition": [0, 3, 1.4], "localScale": [3, 6, 2], "boxCollider": {} })");
        friendly = build(
                R"({ "template": "characterBody", "tag": "friend", "localPosition": [0, 20, 0], "playerController": { "usedByAI": true } })");
        ledges = friendly->get<climbLedgeSystem>();
        frames(1);
    }

    ref<sceneObject> makeZone(const std::string& settings) {
        return build(
                R"({ "localPosition": [0, 6, 0], "boxCollider": { "isTrigger": true, "size": [4, 4, 4] }, "ledgeZoneSystem": { "tagToCheck": "friend", )"
                + settings + " } }");
    }

    void putAt(float height) {
        friendly->transform.setPosition({0, height, 0});
        friendly->get<rigidBody>()->setVelocity({});
    }

    bool holdsInFall() {
        putAt(6);
        seconds(1);
        return ledges->climbingLedge;
    }

    ref<sceneObject> tower, friendly;
    ref<climbLedgeSystem> ledges;
};

TEST_F(ledgeZones, changeHowWhoIsInsideLooksForLedges) {
    makeZone(
            R"("climbLedgeForwardRayDistance": 2, "climbLedgeDownRayDistance": 3, "ledgeZoneCanBeClimbed": false, "canGrabAnySurfaceOnAirActive": false)");
    const float forward = ledges->climbLedgeRayForwardDistance, down = ledges->climbLedgeRayDownDistance;
    for (const bool heeds : {true, false}) {
        ledges->checkForLedgeZonesActive = heeds;
        ledges->climbLedgeActive = false;
        putAt(6);
        frames(2);
        EXPECT_EQ(ledges->climbLedgeRayForwardDistance, heeds ? 2 : forward);
        EXPECT_EQ(ledges->climbLedgeRayDownDistance, heeds ? 3 : down);
        EXPECT_EQ(ledges->ledgeZoneFound, heeds);
        EXPECT_FALSE(ledges->canClimbCurrentLedgeZone);
        EXPECT_FALSE(ledges->canGrabAnySurfaceOnAirActive);
        putAt(20);
        frames(2);
        EXPECT_EQ(ledges->climbLedgeRayForwardDistance, forward);
        EXPECT_EQ(ledges->climbLedgeRayDownDistance, down);
        EXPECT_FALSE(ledges->ledgeZoneFound);
        EXPECT_TRUE(ledges->canClimbCurrentLedgeZone);
        EXPECT_TRUE(ledges->canGrabAnySurfaceOnAirActive);
    }
}

TEST_F(ledgeZones, mayForbidThem) {
    const auto zone = makeZone(R"("avoidPlayerGrabLedge": true)");
    EXPECT_FALSE(holdsInFall());
    zone->get<ledgeZoneSystem>()->tagToCheck = "enemy";
    putAt(20);
    ledges->avoidPlayerGrabLedge = false;
    frames(2);
    EXPECT_TRUE(holdsInFall());
}

TEST_F(ledgeZones, holdWhoeverLeavesAnotherOne) {
    makeZone(R"("avoidPlayerGrabLedge": true)");
    const auto higher = makeZone(R"("avoidPlayerGrabLedge": true)");
    higher->transform.setPosition({0, 8, 0});
    putAt(8);
    frames(2);
    putAt(3.5f);
    frames(2);
    EXPECT_TRUE(ledges->avoidPlayerGrabLedge);
    putAt(20);
    frames(2);
    EXPECT_FALSE(ledges->avoidPlayerGrabLedge);
}

TEST_F(ledgeZones, letGoOfWhoeverIsNoLongerThere) {
    const auto zone = makeZone(R"("avoidPlayerGrabLedge": true)");
    for (const ref<sceneObject>& goes : {friendly, zone}) {
        putAt(6);
        frames(2);
        EXPECT_TRUE(ledges->avoidPlayerGrabLedge);
        goes->setActive(false);
        frames(2);
        EXPECT_FALSE(ledges->avoidPlayerGrabLedge);
        goes->setActive(true);
    }
}

TEST_F(ledgeZones, countForWhoLooksAtThem) {
    ledges->checkLedgeZoneDetectedByRaycast = true;
    const auto zone = tower->add<ledgeZoneSystem>();
    zone->avoidPlayerGrabLedge = true;
    EXPECT_FALSE(holdsInFall());
    tower->setActive(false);
    build(R"({ "localPosition": [0, 3, 1.4], "localScale": [3, 6, 2], "boxCollider": {} })");
    EXPECT_TRUE(holdsInFall());
}
