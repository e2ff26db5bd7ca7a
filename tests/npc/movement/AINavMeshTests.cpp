#include "npc/movement/AINavMesh.h"
#include "platform/navigation/navigationLink.h"
#include "platform/scene/scene.h"
#include "tests/character/testCharacter.h"

/// Somebody on a floor of 60 m who is sent about.
class moving : public characterScene {
protected:
    ref<AINavMesh> make(vector3 place = {}) {
        makeBox({0, -0.5f, 0}, {60, 1, 60});
        makeCharacter(place);
        const scene::callbackDeferral complete;
        auto& body = character->object();
        body.add<navigationAgent>()->radius = 0.3f;
        mover = body.add<AINavMesh>();
        mover->minDistanceToObjects = 0.5f;
        mover->minDistanceToFriend = 2;
        mover->minDistanceToEnemy = 3;
        mover->minDistanceToMoveBack = 1;
        return mover;
    }

    ref<transform> mark(vector3 place) {
        transform& t = world().create("mark")->transform;
        t.setPosition(place);
        return &t;
    }

    float to(const ref<transform>& t) const { return distance(position(), t->position()); }

    ref<AINavMesh> mover;
};

TEST_F(moving, walksRoundAWallToAPlaceAndIsDoneThere) {
    atAllRates([&] {
        make({0, 0, -5});
        makeBox({0, 1, 0}, {12, 2, 0.5f});
        const auto place = mark({0, 0, 5});
        mover->setMoveGoal(moveGoal::place, place);
        seconds(0.5f);
        EXPECT_TRUE(mover->isFollowingTarget());
        EXPECT_GT(mover->getRemainingDistanceToTarget(), 12);
        seconds(9);
        EXPECT_LT(to(place), 0.8f);
        EXPECT_FALSE(mover->anyTargetToReach() || mover->isFollowingTarget());
        EXPECT_EQ(mover->getRemainingDistanceToTarget(), -100);
    });
}

TEST_F(moving, comesAsNearAsWhoItIsAllowsAndFleesFromAFoe) {
    const struct {
        moveGoal errand;
        float from, least, most;
    } cases[] = {{moveGoal::partner, 8, 1.6f, 2.1f}, {moveGoal::enemy, 8, 2.4f, 3.1f}, {moveGoal::enemy, 0.5f, 1, 3},
            {moveGoal::flee, 3, 8, 40}};

    for (const auto& c : cases) {
        SCOPED_TRACE(toText(c.from) + " m, errand " + std::to_string(static_cast<int>(c.errand)));
        make();
        const auto who = mark({0, 0, c.from});
        mover->setMoveGoal(c.errand, who);
        seconds(6);
        EXPECT_GT(to(who), c.least);
        EXPECT_LT(to(who), c.most);
        EXPECT_TRUE(mover->anyTargetToReach());
        world().clear(true);
    }
}

TEST_F(moving, waitsBelowWhoStandsOutOfReachAndComesOnceHeIsDown) {
    make({0, 0, -10});
    makeBox({0, 2, 5}, {6, 4, 6});
    const auto who = mark({0, 4, 5});
    mover->setMoveGoal(moveGoal::enemy, who);
    seconds(6);
    const vector3 place = position();
    EXPECT_LT(std::hypot(place.x, place.z - 2), 3);
    EXPECT_FALSE(mover->getCanReachCurrentTargetValue());
    seconds(1);
    EXPECT_LT(distance(position(), place), 0.1f) << "it treads about";
    who->setPosition({0, 0, 14});
    seconds(6);
    EXPECT_LT(to(who), 3.1f);
    mover->setMoveGoal(moveGoal::place, mark({0, 4, 5}));  // a noise on the roof: it has been looked after from below
    seconds(6);
    EXPECT_FALSE(mover->anyTargetToReach());
}

/// Once held up he stood there for ever.
TEST_F(moving, goesOnThroughTheDoorOnceNobodyStandsInIt) {
    const auto other = make(), comes = make({0, 0, -5});
    for (const float side : {-1.f, 1.f}) makeBox({side * 15.6f, 1, 0}, {30, 2, 0.4f});
    makeBox({0, 2, 12}, {4, 4, 4});
    comes->setMoveGoal(moveGoal::enemy, mark({0, 4, 12}));
    seconds(5);
    ASSERT_LT(position().z, 0);
    world().destroyNow(&other->object());
    seconds(5);
    EXPECT_GT(position().z, 6);
}

TEST_F(moving, aCrowdBelowWhoIsOutOfReachStandsAndWaits) {
    const struct {
        const char* what;
        vector3 middle, size, foe;
    } cases[] = {{"on a roof", {0, 2, 5}, {6, 4, 6}, {0, 4, 5}}, {"on a wall", {0, 10, 5}, {20, 20, 1}, {0, 8, 4.5f}},
            {"in the air", {0, 1, 25}, {1, 1, 1}, {0, 12, 5}}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        std::vector<ref<AINavMesh>> all;
        for (int i = 0; i < 16; ++i) all.push_back(make({-6 + 1.5f * static_cast<float>(i % 8), 0, -8 + 1.5f * static_cast<float>(i / 8)}));
        makeBox(c.middle, c.size);
        const auto foe = mark(c.foe);
        for (const auto& m : all) m->setMoveGoal(moveGoal::enemy, foe);
        seconds(14);
        for (const auto& m : all) {
            EXPECT_LT(std::fabs(m->object().transform.position().z - 5), 9);
            EXPECT_EQ(m->getCurrentMovementDirection(), vector3()) << "it treads on the spot";
        }
        foe->setPosition({0, 0, -20});
        seconds(3.5f);
        for (const auto& m : all) EXPECT_LT(m->object().transform.position().z, 0) << "it stands for ever";
        world().clear(true);
    }
}

TEST_F(moving, fleesFromAboveAndAlongTheEdge) {
    const struct {
        vector3 from, foe;
    } cases[] = {{{}, {0, 5, 0.5f}}, {{}, {}}, {{28, 0, 0}, {22, 0, 0}}, {{28, 0, 28}, {23, 0, 23}}};

    for (const auto& c : cases) {
        SCOPED_TRACE(toText(c.from.x) + ", " + toText(c.foe.y));
        make(c.from);
        const auto foe = mark(c.foe);
        mover->setMoveGoal(moveGoal::flee, foe);
        seconds(5);
        EXPECT_GT(to(foe), 10);
        world().clear(true);
    }
}

TEST_F(moving, guardsJumpAtTheVeryEdge) {
    atAllRates([&] {
        makeBox({0, -0.5f, 0}, {10, 1, 10});
        makeBox({0, -0.5f, 12.7f}, {10, 1, 10});
        build(R"([{ "name": "jump", "localPosition": [0, 0, 4.5], "navigationLink": { "end": "../landing" } }, { "name": "landing", "localPosition": [0, 0, 8.2] }, { "template": "npc/withFists", "localPosition": [0, 0.05, -3] }])");
        mover = world().first<AINavMesh>();
        mover->setMoveGoal(moveGoal::place, mark({0, 0, 14}));
        seconds(5);
        EXPECT_NEAR(mover->object().transform.position().z, 14, 0.6f);
        EXPECT_FALSE(mover->anyTargetToReach());
    });
}

TEST_F(moving, guardsClimbWhatTheirWaysLeadOver) {
    makeBox({0, -0.5f, 0}, {40, 1, 40});
    makeBox({0, 0.2f, 5}, {4, 0.4f, 4});
    build(R"({ "template": "npc/withFists", "localPosition": [0, 0.05, -3] })");
    mover = world().first<AINavMesh>();
    mover->setMoveGoal(moveGoal::place, mark({0, 0.4f, 5}));
    seconds(4);
    EXPECT_FALSE(mover->anyTargetToReach());
    EXPECT_NEAR(mover->object().transform.position().y, 0.4f, 0.05f);
}

TEST_F(moving, guardsJumpOntoALedge) {
    makeBox({0, -0.5f, 0}, {10, 1, 10});
    makeBox({0, 0.1f, 10}, {10, 2, 10});
    build(R"([{ "name": "jump", "localPosition": [0, 0, 4.4], "navigationLink": { "end": "../landing" } }, { "name": "landing", "localPosition": [0, 1.1, 6] }, { "template": "npc/withFists", "localPosition": [0, 0.05, -3] }])");
    mover = world().first<AINavMesh>();
    mover->setMoveGoal(moveGoal::place, mark({0, 1.1f, 10}));
    seconds(5);
    EXPECT_NEAR(mover->object().transform.position().z, 10, 0.6f);
}

TEST_F(moving, jumpsOverAGap) {
    atAllRates([&] {
        makeBox({0, -0.5f, 0}, {10, 1, 10});
        makeBox({0, -0.5f, 13}, {10, 1, 10});
        makeCharacter({0, 0, -3});
        {
            const scene::callbackDeferral complete;
            auto& body = character->object();
            body.add<navigationAgent>()->radius = 0.3f;
            mover = body.add<AINavMesh>();
            mover->minDistanceToObjects = 0.5f;
            const auto jump = mark({0, 0, 4.5f}), landing = mark({0, 0, 8.5f});
            jump->object().add<navigationLink>()->end = landing;
        }
        const auto place = mark({0, 0, 14});
        mover->setMoveGoal(moveGoal::place, place);
        seconds(7);
        EXPECT_LT(to(place), 0.8f);
    });
}

TEST_F(moving, restsWhilePausedOffOrDead) {
    make();
    const auto far = mark({0, 0, 25});
    const auto walks = [&] {
        const vector3 before = position();
        seconds(0.5f);
        return distance(position(), before) > 0.3f;
    };
    mover->setMoveGoal(moveGoal::enemy, far);
    seconds(0.5f);
    EXPECT_TRUE(walks());
    mover->pauseAI(true);
    seconds(0.5f);
    EXPECT_FALSE(walks());
    for (const bool state : {false, true, false}) mover->pauseAI(state);
    seconds(0.5f);
    EXPECT_TRUE(walks());
    mover->setNavmeshPausedState(true);
    seconds(0.5f);
    EXPECT_FALSE(walks());
    mover->setNavmeshPausedState(false);
    mover->setEnabled(false);
    seconds(0.5f);
    EXPECT_FALSE(walks());
    mover->setEnabled(true);
    seconds(0.5f);
    EXPECT_TRUE(walks());
    mover->setAIStateToDead();
    mover->pauseAI(true);
    expectLog("trying to resume a dead AI");
    mover->pauseAI(false);
    seconds(0.5f);
    EXPECT_FALSE(walks());
}

TEST_F(moving, goesRoundACrateThatTheMeshDoesNotKnow) {
    make()->useDynamicObstacleDetection = true;
    mover->dynamicObstacleLayer = layerMask{1u << 9};
    const auto crate = makeBox({0, 0.75f, 6}, {1.5f, 1.5f, 1.5f});
    crate->setLayer(9);
    crate->add<rigidBody>()->mass.change(500);
    const auto place = mark({0, 0, 14});
    mover->setMoveGoal(moveGoal::place, place);
    seconds(8);
    EXPECT_LT(to(place), 0.8f);
    EXPECT_LT(std::fabs(crate->transform.position().z - 6), 0.3f);
}

TEST_F(moving, leavesWallsToTheMeshWhenItGoesRoundCrates) {
    makeBox({1, 1, 6}, {0.5f, 2, 12});
    makeBox({-1, 1, 9}, {0.5f, 2, 12});
    make()->useDynamicObstacleDetection = true;
    const auto place = mark({0, 0, 14});
    mover->setMoveGoal(moveGoal::place, place);
    seconds(8);
    EXPECT_LT(to(place), 0.8f);
}

TEST_F(moving, leadsAPartnerAndWaitsForHim) {
    make();
    const auto partner = mark({0, 0, -2}), place = mark({0, 0, 25});
    mover->partnerFound(partner);
    EXPECT_TRUE(mover->isPatrolPaused());
    mover->setTarget(place);
    mover->setGuidingPartnerActiveState(true);
    mover->maxDistanceToPartnerWhenGuidingHim = 6;
    seconds(4);
    EXPECT_NEAR(to(partner), 6.5f, 1);
    partner->setParent(&character->object().transform);  // from now on he keeps up
    partner->setLocalPosition({0, 0, -3});
    seconds(8);
    EXPECT_LT(to(place), 2.2f);
    world().destroy(&partner->object());
    seconds(0.1f);
    EXPECT_FALSE(mover->partnerLocated);
}
