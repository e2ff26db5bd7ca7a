#include "ai/support/tasks/TaskHandler.h"
#include "tests/support/allocations.h"
#include "tests/support/testScene.h"
#include "tests/support/turnTaker.h"
#include <random>

using namespace PlixModules::PlixLoadBalancer;
using namespace PlixModules::PlixLoadBalancer::Tasks;
using rule = TaskHandler::ConflictBehaviour;

class tasksOfOne : public testScene {
protected:
    TaskHandler handler;
    std::vector<std::unique_ptr<LoadBalancedTask>> made;
    std::vector<ref<turnTaker>> workers;

    LoadBalancedTask& task(int priority, const std::string& layer = "") {
        workers.push_back(world().create("worker")->add<turnTaker>());
        made.push_back(std::make_unique<LoadBalancedTask>(workers.back()->turn(), callbackList<>(), callbackList<>(), priority,
                toText(priority)));
        made.back()->Layer(layer);
        return *made.back();
    }

    std::string running() const { return names(handler.RunningTasks()); }

    std::string waiting() const { return names(handler.Queue()); }

    static std::string names(const TaskHandler::taskList& list) {
        std::string all;
        for (const auto& t : list) all += t->Name() + " ";
        return all;
    }
};

TEST_F(tasksOfOne, giveWayByTheirRule) {
    const struct {
        rule by;
        int old, next;
        bool wins;
    } cases[] = {{rule::Priority, 3, 5, true}, {rule::Priority, 3, 3, false}, {rule::OldWins, 3, 5, false}, {rule::NewWins, 3, 1, true}};

    for (const auto& c : cases)
        for (const bool byLayer : {false, true}) {
            TaskHandler h;
            h.ConflictBehavior(c.by);
            h.MaxRunningTasks(byLayer ? 4 : 1);
            auto &old = task(c.old, byLayer ? "hands" : ""), &next = task(c.next, byLayer ? "hands" : "");
            EXPECT_TRUE(h.ScheduleTask(&old));
            EXPECT_FALSE(h.ScheduleTask(&old)) << "it runs already";
            EXPECT_EQ(h.ScheduleTask(&next, 5), c.wins);
            EXPECT_TRUE(next.IsRunning() == c.wins && old.IsRunning() != c.wins);
            EXPECT_EQ(h.QueueLength(), c.wins ? 0 : 1);
            if (!c.wins) {
                old.FinishTask();
                EXPECT_TRUE(next.IsRunning() && next.BalancerConfig().valueX == 5) << "with the turns it had wished for";
            }
            h.FinishAllTasks();
            EXPECT_FALSE(h.IsBusy() || h.BusyPriority() || old.IsRunning() || next.IsRunning());
        }
}

TEST_F(tasksOfOne, goOnWaitingWhileAStrongerOneComes) {
    std::string struck;
    for (const int priority : {5, 4, 3, 2}) handler.ScheduleTask(&task(priority));
    EXPECT_EQ(running() + "| " + waiting(), "5 | 4 3 2 ");
    handler.ScheduleTask(&task(6));
    EXPECT_EQ(running() + "| " + waiting(), "6 | 4 3 2 ");
    for (const auto& w : workers) EXPECT_EQ(w->turns, 0);
    made[4]->FinishTask();
    EXPECT_EQ(running() + "| " + waiting(), "4 | 3 2 ");
    handler.MaxQueuedTasks(1);
    EXPECT_EQ(waiting(), "3 ");
    handler.MinimumTaskPriority(4);
    EXPECT_FALSE(handler.ScheduleTask(&task(1)));
    handler.FinishAllRunningTasks();
    EXPECT_EQ(running() + waiting(), "") << "who waits is too weak by now";
}

TEST_F(tasksOfOne, settleTheLayerFirst) {
    handler.MaxRunningTasks(2);
    auto &weak = task(1), &strong = task(9, "legs"), &next = task(5, "legs");
    handler.ScheduleTask(&weak), handler.ScheduleTask(&strong);
    EXPECT_FALSE(handler.ScheduleTask(&next));
    EXPECT_TRUE(weak.IsRunning()) << "it would have ended for nothing";
    weak.FinishTask();
    EXPECT_FALSE(next.IsRunning());  // there is room, but not in its layer
    strong.FinishTask();
    EXPECT_TRUE(next.IsRunning());
}

TEST_F(tasksOfOne, mayEndAsTheyBeginOrBeDestroyed) {
    auto &brief = task(3), &next = task(1);
    brief.OnTaskStart().add({&brief, &ILoadBalancedTask::FinishTask});
    EXPECT_TRUE(handler.ScheduleTask(&brief));
    EXPECT_FALSE(handler.IsBusy());
    EXPECT_TRUE(handler.ScheduleTask(&brief)) << "it can run again";
    handler.ScheduleTask(&next);
    frames(2);
    EXPECT_GT(workers[1]->turns, 0);
    made[1].reset();  // in the middle of its work
    EXPECT_FALSE(handler.IsBusy());
    auto& after = task(1);
    EXPECT_TRUE(handler.ScheduleTask(&after) && after.IsRunning());
    frames(2);
}

TEST_F(tasksOfOne, takeNoMemory) {
    auto &one = task(1), &next = task(2);
    const auto round = [&] {
        handler.ScheduleTask(&one, 10), handler.ScheduleTask(&next, 10), handler.ScheduleTask(&one);
        frames(5);
        next.FinishTask(), one.FinishTask();
    };
    for (int i = 0; i < 20; ++i) round();
    const long before = allocations();
    for (int i = 0; i < 20; ++i) round();
    EXPECT_EQ(allocations(), before);
}

/// Whatever is asked of it, in any order and from within its own notices.
TEST_F(tasksOfOne, keepToTheirLimits) {
    std::mt19937 dice(5);
    const auto any = [&](int below) { return static_cast<int>(dice() % static_cast<unsigned>(below)); };
    const char* const layers[] = {"", "hands", "legs"};
    for (int i = 0; i < 12; ++i) task(any(6), layers[any(3)]);
    for (std::size_t i = 0; i < 12; i += 3) {
        workers[i]->inTurn([&, i] { made[i]->FinishTask(); });
        made[i]->OnTaskFinish().add({&*workers[i + 1], &turnTaker::act});
        workers[i + 1]->whenTold([&, i] { handler.ScheduleTask(&*made[(i + 5) % 12], 1 + any(20)); });
    }
    for (int round = 0; round < 3000; ++round) {
        auto& one = *made[static_cast<std::size_t>(any(12))];
        switch (any(8)) {
        case 0: one.FinishTask(); break;
        case 1: handler.MaxRunningTasks(1 + any(4)); break;
        case 2: handler.ConflictBehavior(static_cast<rule>(any(3))); break;
        case 3: handler.MaxQueuedTasks(any(6)); break;
        case 4:
            if (!any(5)) handler.FinishAllTasks();
            break;
        default: handler.ScheduleTask(&one);
        }
        if (!any(4)) frames(1);
        std::vector<std::string> busy;
        ASSERT_LE(handler.RunningTasksCount(), handler.MaxRunningTasks());
        ASSERT_LE(handler.QueueLength(), handler.MaxQueuedTasks());
        for (const auto& t : handler.RunningTasks()) {
            ASSERT_TRUE(t->IsRunning() && !handler.IsTaskInQueue(t) && (t->Layer().empty() || !contains(busy, t->Layer())));
            busy.push_back(t->Layer());
        }
        int runs = 0;
        for (const auto& t : made) runs += t->IsRunning();
        ASSERT_EQ(runs, handler.RunningTasksCount());
        if (handler.QueueLength() && !handler.IsBusy()) FAIL() << "somebody waits for nothing";
    }
}
