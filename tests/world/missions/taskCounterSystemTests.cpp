#include "world/missions/taskCounterSystem.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

TEST_F(testScene, tasksAreCountedAndTakenBack) {
    const struct {
        const char* name;
        bool undoes;
        int tasks;
        std::vector<int> changes;
        const char* heard;
        int left;
    } cases[] = {{"all", false, 3, {1, 1, 1}, "done", 3}, {"more than all", false, 5, {2, 5}, "done", 7},
            {"nothing after that", false, 1, {1, -1, 1}, "done", 1}, {"taken back", true, 2, {2, -1, 1}, "done undone done", 2},
            {"none to do", false, 0, {-1}, "done", 0}};

    for (const auto& [name, undoes, tasks, changes, heard, left] : cases) {
        SCOPED_TRACE(name);
        const auto who = build(
                R"({ "witness": {}, "taskCounterSystem": { "eventOnTaskCounterComplete": [ { "call": "hear", "with": "done" } ], "eventOnUndoTaskComplete": [ { "call": "hear", "with": "undone" } ] } })");
        const auto its = who->get<taskCounterSystem>();
        its->checkIfUndoTaskComplete = undoes;
        its->numberOfTasks = tasks;
        for (const int change : changes) its->increaseMultipleTaskCounter(change);
        EXPECT_EQ(who->get<witness>()->take(), heard);
        EXPECT_EQ(its->currentTaskCounter, left);
    }
}
