#include "npc/movement/AINavMesh.h"
#include "npc/movement/AIPatrolSystem.h"
#include "npc/movement/AIWayPointPatrol.h"
#include "tests/character/testCharacter.h"

/// Somebody on a floor of 60 m who finds his way.
class wayfarer : public characterScene {
protected:
    ref<AINavMesh> make() {
        makeBox({0, -0.5f, 0}, {60, 1, 60});
        makeCharacter({});
        const scene::callbackDeferral complete;
        character->object().add<navigationAgent>()->radius = 0.3f;
        return character->object().add<AINavMesh>();
    }

    ref<transform> mark(vector3 place) {
        transform& t = world().create("mark")->transform;
        t.setPosition(place);
        return &t;
    }

    float to(const ref<transform>& t) const { return distance(position(), t->position()); }

    float speed() {
        seconds(1);
        const vector3 before = position();
        seconds(1);
        return distance(position(), before);
    }
};

// Patrols

class rounds : public wayfarer {
protected:
    void walk(const std::vector<vector3>& points) {
        mover = make();
        const scene::callbackDeferral complete;
        const auto path = world().create("rounds")->add<AIWayPointPatrol>();
        path->addNewPatrol();
        for (const vector3 point : points) {
            path->addNewWayPoint(0);
            path->patrolList[0]->wayPoints.back()->setPosition(point);
        }
        patrol = mover->object().add<AIPatrolSystem>();
        patrol->patrolPath = path;
        patrol->patrolSpeed = 0.5f;
        patrol->changeBetweenPointRandomly = false;
    }

    ref<AINavMesh> mover;
    ref<AIPatrolSystem> patrol;
};

TEST_F(rounds, waitForWhoIsHeldUp) {
    walk({{8, 0, 0}, {-8, 0, 0}, {0, 0, 8}});
    seconds(1);
    mover->setPauseMoveNavMeshState(true);
    seconds(3);
    EXPECT_EQ(patrol->currentWaypointIndex, 0);
}

TEST_F(rounds, areWalkedAtAnySpeed) {
    walk({{25, 0, 0}});
    patrol->patrolSpeed = 0.1f;
    EXPECT_LT(speed(), 2);
    mover->enableCustomNavMeshSpeed(1);
    EXPECT_GT(speed(), 3);
}

TEST_F(rounds, goOnWithoutAPointThatIsGone) {
    walk({{6, 0, 0}, {0, 0, 6}});
    seconds(0.5f);
    world().destroyNow(&patrol->currentWayPoint->object());
    seconds(6);
    EXPECT_LT(distance(position(), {0, 0, 6}), 1);
}

TEST_F(rounds, beginWheneverTheyAreToldTo) {
    const struct {
        const char* what;
        std::function<void()> begins;
    } cases[] = {
            {"before the first frame", [&] { patrol->resumePatrolStateOnAI(); }},
            {"paused from the start", [&] { patrol->paused = true, seconds(0.1f), patrol->pauseOrPlayPatrol(false); }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        walk({{6, 0, 0}});
        EXPECT_NO_THROW(c.begins());
        EXPECT_GT(speed(), 1);
        world().clear(true);
    }
}

TEST_F(rounds, withoutAPathAreNone) {
    walk({});
    patrol->patrolPath = nullptr;
    seconds(0.1f);
    EXPECT_NO_THROW(patrol->setClosestWayPoint());
}

// Friends, and jumps

TEST_F(wayfarer, isAsSlowAsItsDataSay) {
    const auto mover = make();
    mover->setMoveGoal(moveGoal::enemy, mark({0, 0, 28}));
    const float full = speed();
    mover->setAIWalkSpeed(0.5f);
    EXPECT_LT(speed(), 0.7f * full);
}

TEST_F(wayfarer, landsWhateverHappensMeanwhile) {
    const struct {
        const char* what;
        std::function<void(AINavMesh&)> happens;
    } cases[] = {
            {"told to wait", [](AINavMesh& m) { m.wait({}); }},
            {"whom it is after is gone", [](AINavMesh& m) { world().destroyNow(&m.currentTarget->object()); }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        makeBox({0, -0.5f, 0}, {10, 1, 10});
        makeBox({0, -0.5f, 12.7f}, {10, 1, 10});
        build(R"([{ "name": "jump", "localPosition": [0, 0, 4.5], "navigationLink": { "end": "../landing" } }, { "name": "landing", "localPosition": [0, 0, 8.2] }])");
        build(R"({ "template": "npc/withFists", "localPosition": [0, 0.05, -3] })");
        const auto mover = world().first<AINavMesh>();
        const transform& body = mover->object().transform;
        mover->setMoveGoal(moveGoal::place, mark({0, 0, 14}));
        for (int i = 0; i < 300 && body.position().z < 5.2f; ++i) frames(1);
        c.happens(*mover);
        seconds(2);
        EXPECT_GT(body.position().y, -0.5f);
        world().clear(true);
    }
}

TEST_F(wayfarer, followsAgainWhenThePlaceToLeadToIsGone) {
    const auto mover = make();
    const auto partner = mark({0, 0, -2}), place = mark({0, 0, 25});
    mover->minDistanceToFriend = 2;
    mover->partnerFound(partner);
    mover->setTarget(place);
    mover->setGuidingPartnerActiveState(true);
    seconds(1);
    world().destroyNow(&place->object());
    mover->follow(partner);
    partner->setPosition({0, 0, -8});
    seconds(5);
    EXPECT_LT(to(partner), 2.5f);
}

TEST_F(wayfarer, leadsOnAfterItCouldNotFetchHim) {
    const auto mover = make();
    makeBox({0, -0.5f, -50}, {20, 1, 10});  // beyond a gap
    const auto partner = mark({0, 0, -2}), place = mark({0, 0, 25});
    mover->minDistanceToObjects = 0.5f;
    mover->partnerFound(partner);
    mover->setMoveGoal(moveGoal::place, place);
    mover->setGuidingPartnerActiveState(true);
    mover->returnToTargetToGuideWhenOutOfRange = true;
    mover->maxDistanceToReturnToTargetToGuide = 15;
    seconds(1);
    partner->setPosition({0, 0, -47});
    seconds(12);
    partner->setPosition({0, 0, -42});
    seconds(1);
    partner->setParent(&character->object().transform);
    partner->setLocalPosition({0, 0, -2});
    seconds(20);
    EXPECT_LT(to(place), 1);
}

TEST_F(wayfarer, hasSteppedAsideAlsoForWhoStandsHigher) {
    const auto mover = make();
    mover->checkToLeaveSpaceToPartner = true;
    mover->minDistanceToFriend = 4;
    mover->minDistanceWithPartner = 1;
    mover->maxDistanceToReturnWithPartner = 4.5f;
    mover->partnerFound(mark({0.5f, 0.5f, 0}));
    seconds(5);
    EXPECT_FALSE(mover->isFollowingTarget());
}
