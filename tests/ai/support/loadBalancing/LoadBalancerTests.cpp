#include "ai/support/common/movers.h"
#include "ai/support/loadBalancing/LB.h"
#include "ai/support/loadBalancing/LoadBalancerManagerDebug.h"
#include "ai/support/tasks/LoadBalancedTask.h"
#include "tests/support/allocations.h"
#include "tests/support/testScene.h"
#include "tests/support/turnTaker.h"
#include <malloc.h>
#include <numeric>

using namespace PlixModules::PlixLoadBalancer;
using testing::ElementsAre;
using type = LoadBalancerType;

class turnsOfMany : public testScene {
protected:
    std::vector<ref<turnTaker>> all;

    void make(int count, const LoadBalancerConfig& config) {
        all.clear();
        for (int i = 0; i < count; ++i) all.push_back(world().create("taker " + toText(i))->add<turnTaker>());
        frames(1);  // all have started
        for (const auto& t : all) LB::Register(t, t->turn(), config);
    }

    std::vector<int> counts() const {
        std::vector<int> turns;
        for (const auto& t : all) turns.push_back(t->turns);
        return turns;
    }

    int sum() const {
        return std::accumulate(all.begin(), all.end(), 0, [](int s, const auto& t) { return s + t->turns; });
    }
};

TEST_F(turnsOfMany, comeAsTheirKindSays) {
    make(3, {type::EveryXFrames, 1});  // two are looked at in each frame, and who was just called waits
    for (int frame = 1, before = 0; frame < 20; before = sum(), ++frame) {
        const auto was = counts();
        frames(2);
        for (std::size_t i = 0; i < 3; ++i) EXPECT_LE(all[i]->turns - was[i], 1);
        EXPECT_GE(sum() - before, 2);
    }
    make(2, {type::FixedNumberPerFrame, 5});
    frames(1);
    EXPECT_THAT(counts(), ElementsAre(3, 2));
    make(10, {type::PercentagePerFrame, 25});
    frames(1);
    EXPECT_EQ(sum(), 3);
    frames(9);
    EXPECT_THAT(counts(), testing::Each(3));
    EXPECT_THROW(LB::Register(all[0], all[0]->turn(), {static_cast<type>(7), 1}), std::out_of_range);
    frames(10);
    EXPECT_EQ(all[0]->turns, 6) << "a refused wish changes nothing";
}

TEST_F(turnsOfMany, inASecondAreEvenAtAnyFrameRate) {
    atAllRates([&] {
        make(20, {"even", type::XtimesPerSecond, 3, true});
        seconds(0.9f);
        EXPECT_EQ(sum(), 0);  // the first second only measures
        seconds(1.2f);
        const int before = sum();
        int most = 0;
        for (int i = 0; i < 10; ++i) {
            const int was = sum();
            seconds(0.5f);
            most = std::max(most, sum() - was);
        }
        EXPECT_NEAR(sum() - before, 300, 15);
        EXPECT_LE(most, 40);  // no bursts
        for (const auto& t : all) EXPECT_NEAR(t->sum, 7.1f, 0.5f);
    });
    make(20, {type::XtimesPerSecondWithYLimit, 2, false, false, 10});
    seconds(2);
    const int before = sum();
    seconds(5);
    EXPECT_NEAR(sum() - before, 50, 5);
    EXPECT_EQ(all[0]->last, -1);
}

TEST_F(turnsOfMany, beginAfterTheStartAndAreNotMadeUpForAfterAStandstill) {
    make(1, {});
    ref<turnTaker> late;
    all[0]->inTurn([&] {
        if (late) return;
        late = world().create("late")->add<turnTaker>();
        LB::Register(late, late->turn(), {type::FixedNumberPerFrame, 3});
    });
    frames(3);
    EXPECT_EQ(late->startedAt, 0);
    EXPECT_GT(late->turns, 0);

    make(30, {type::XtimesPerSecond, 10});
    seconds(2.3f);
    gameTime().scale = 0;
    const int before = sum();
    seconds(10);
    EXPECT_EQ(sum(), before);
    gameTime().scale = 1;
    seconds(1);
    EXPECT_NEAR(sum() - before, 300, 20);
    frames(1, 0.5f);  // the machine was busy
    const int after = sum();
    seconds(1);
    EXPECT_LT(sum() - after, 350);
}

TEST_F(turnsOfMany, areLostByNobodyWhateverOthersDoInTheirs) {
    for (const type kind : {type::EveryXFrames, type::FixedNumberPerFrame}) {
        make(6, {kind, kind == type::EveryXFrames ? 0 : 6});
        all[0]->inTurn([&] { LB::Unregister(all[0]); });
        all[1]->inTurn([&] { LB::Unregister(all[3]); });
        all[2]->inTurn([] { throw std::runtime_error("out of order"); });
        all[4]->inTurn([&] { world().destroyNow(&all[4]->object()); });
        expectAnyLog();  // in each of its turns
        frames(10);
        EXPECT_EQ(all[0]->turns, 1);
        EXPECT_LE(all[3]->turns, 1);
        EXPECT_GE(all[2]->turns, 9);
        EXPECT_GE(all[5]->turns, 9);
        EXPECT_FALSE(all[4]);
    }
}

TEST_F(turnsOfMany, belongToOneOwner) {
    make(2, {type::EveryXFrames, 0});
    const LoadBalancerConfig often{"often", type::FixedNumberPerFrame, 2}, once;
    LB::Register(all[0], all[0]->turn(), often);  // moves
    frames(1);
    EXPECT_THAT(counts(), ElementsAre(2, 1));
    EXPECT_THROW(LB::Register(all[1], all[0]->turn(), often), std::invalid_argument);
    const LoadBalancerManager& manager = LoadBalancerSingleton::Instance()->manager();
    LB::Register(all[0], all[0]->turn(), once);
    EXPECT_TRUE(manager.TryGetLoadBalancer(once) && manager.TryGetLoadBalancer(often));
    LB::Unregister(all[0]);
    EXPECT_FALSE(manager.TryGetLoadBalancer(once)) << "it stays only where that is wished";
    EXPECT_TRUE(manager.TryGetLoadBalancer(often));
    LB::Unregister(all[0]);
    expectLog("Failed to unregister");
    LoadBalancerSingleton::Instance()->Unregister(all[0], all[0]->turn());

    // a host that stands in the next scene takes over who has turns
    const auto before = LoadBalancerSingleton::Instance();
    const auto next = build(R"({ "name": "host", "LoadBalancerSingleton": {} })")->get<LoadBalancerSingleton>();
    EXPECT_TRUE(LoadBalancerSingleton::Instance() == next && before && next->object().name == "LoadBalancerManager");
    all[1]->turns = 0;
    frames(3);
    EXPECT_EQ(all[1]->turns, 3);
}

TEST_F(turnsOfMany, takeNoMemory) {
    make(50, {type::XtimesPerSecond, 10});
    const auto round = [&] {
        for (const auto& t : all) LB::Unregister(t), LB::Register(t, t->turn(), {type::FixedNumberPerFrame, 7});
        frames(30);
        for (const auto& t : all) LB::Register(t, t->turn(), {type::XtimesPerSecond, 10});
        frames(60);
    };
    round();
    const long before = allocations();
    round();
    EXPECT_EQ(allocations(), before);
}

TEST_F(turnsOfMany, canBeLookedAt) {
    make(1, {"looks", type::XtimesPerSecond, 10, true, true});
    LB::Register(all[0], balancedCall::to<&turnTaker::other>(&*all[0]), {"looks", type::XtimesPerSecond, 10, true, true});
    const auto host = &LoadBalancerSingleton::Instance()->object();
    host->add<LoadBalancerManagerDebug>();  // by hand: the host makes one that knows him
    frames(3);
    ASSERT_EQ(host->all<LoadBalancerManagerDebug>().size(), 1u);
    const auto& shown = host->get<LoadBalancerManagerDebug>()->loadBalancers;
    const auto looks = std::find_if(shown.begin(), shown.end(), [](const auto& b) { return b.lbc.starts_with("looks"); });
    ASSERT_TRUE(looks != shown.end() && looks->actions.size() == 2);
    EXPECT_EQ(looks->lbc, "looks -XtimesPerSecond (x10) (y0) -dt -unscaled -dontRemoveEmpty");
    EXPECT_EQ(looks->actions[0].info, "turnTaker.take - taker 0");
    EXPECT_EQ(looks->actions[1].info, "turnTaker.other - taker 0");
}

/// The same angle, however often and by which host it is called.
TEST_F(turnsOfMany, turnDiscsEquallyFar) {
    atAllRates([&] {
        for (const float speed : {1.f, 0.25f}) {
            build(R"([ { "TransformRotate": { "axis": [0, 1, 0], "angle": 20 } }, { "TransformRotate": { "axis": [0, 1, 0], "angle": 20, "useFixedUpdateLoop": true } },
                { "TransformRotate": { "axis": [0, 1, 0], "angle": 20, "loadBalancerConfig": { "name": "slow", "loadBalancerType": "XtimesPerSecond", "valueX": 20 } } } ])");
            slowDown(speed);
            seconds(4 / speed);
            for (const auto& disc : world().all<PlixModules::PlixCommonGameLibrary::Gameplay::TransformRotate>())
                EXPECT_NEAR(disc->object().transform.eulerAngles().y, 80, 2.5f);
            slowDown(1);
            world().clear(true);
        }
    });
}

TEST_F(turnsOfMany, moveToTheOtherHostAndLeaveOnce) {
    const auto disc = build(R"({ "TransformRotate": { "axis": [0, 1, 0], "angle": 10 } })")
                              ->get<PlixModules::PlixCommonGameLibrary::Gameplay::TransformRotate>();
    const auto steps = LoadBalancerFixedSingleton::Instance();
    const auto count = [](const LoadBalancerManager& m) {
        int all = 0;
        for (const auto& b : m.LoadBalancersDict()) all += b->ActionsCount();
        return all;
    };
    const auto &inFrames = LoadBalancerSingleton::Instance()->manager(), &inSteps = steps->manager();
    disc->UseFixedUpdateLoop(true);
    EXPECT_TRUE(count(inFrames) == 0 && count(inSteps) == 1);
    disc->setEnabled(false), disc->setEnabled(true);
    EXPECT_EQ(count(inSteps), 1);
    disc->setEnabled(false);
    EXPECT_EQ(count(inSteps), 0);
}

/// What is freed is overwritten at once here.
TEST_F(turnsOfMany, endATaskWhoseWorkerIsGone) {
    mallopt(M_PERTURB, 0xA5);
    const auto worker = world().create("worker")->add<turnTaker>(), other = world().create("other")->add<turnTaker>();
    Tasks::LoadBalancedTask task(worker->turn());
    task.StartTask(LoadBalancerConfig());
    LB::Register(other, other->turn(), LoadBalancerConfig());
    frames(2);
    world().destroyNow(&worker->object());
    frames(3);
    LB::Unregister(other);  // the last one: their balancer goes
    frames(1);
    task.FinishTask();
    EXPECT_FALSE(task.IsRunning());
    mallopt(M_PERTURB, 0);
}
