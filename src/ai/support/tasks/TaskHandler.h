#pragma once
#include "ai/support/tasks/LoadBalancedTask.h"

namespace PlixModules::PlixLoadBalancer::Tasks {

/// Decides which of somebody's tasks may run: so many at a time, one of each layer, and who gives way to whom. A newcomer
/// ends a task or waits; whoever waits starts where there is room, the strongest first, and ends nobody.
class TaskHandler : public objectBase {
public:
    enum class ConflictBehaviour { Priority, OldWins, NewWins };  ///< `Priority`: the stronger one, of equals the old one.

    struct LoadBalancedTaskInfo {
        std::string name;
        bool isRunning = false;
        int priority = 0;
        std::string layer;
    };

    using taskList = std::vector<ref<ILoadBalancedTask>>;

    // False: it runs already, is too weak, or has lost against another one; then it waits, if there is room.
    bool ScheduleTask(const ref<ILoadBalancedTask>&);                 ///< With a turn in each frame.
    bool ScheduleTask(const ref<ILoadBalancedTask>&, int frequency);  ///< With so many in a second.
    bool ScheduleTask(const ref<ILoadBalancedTask>&, const LoadBalancerConfig&);

    void FinishTask(ref<ILoadBalancedTask> task) {
        if (task) task->FinishTask();
    }

    void FinishTask(const std::string& taskName);  ///< The first running one of that name.
    void FinishAllRunningTasks();                  ///< Those who wait may come in their place.
    void FinishAllTasks();                         ///< Nobody comes in their place.

    void ClearQueue() { queue.clear(); }  ///< Who waited hears nothing of it.

    void RemoveFromQueue(const std::string& taskName);

    int MaxRunningTasks() const { return maxRunningTasks; }

    void MaxRunningTasks(int);  ///< At least 1; the weakest ones beyond it end.

    int MaxQueuedTasks() const { return maxQueuedTasks; }

    void MaxQueuedTasks(int);  ///< The weakest ones beyond it wait no longer.

    int MinimumTaskPriority() const { return minimumTaskPriority; }

    void MinimumTaskPriority(int value) { minimumTaskPriority = std::max(value, 0); }  ///< For those who come from now on.

    ConflictBehaviour ConflictBehavior() const { return conflictBehaviour; }

    void ConflictBehavior(ConflictBehaviour value) { conflictBehaviour = value; }

    // Of equally strong ones the first; empty: none.
    taskList RunningTasks() const;  ///< As they were started.
    taskList Queue() const;
    int RunningTasksCount() const;
    int QueueLength() const;

    bool IsBusy() const { return RunningTasksCount() > 0; }

    int BusyPriority() const;  ///< Of the strongest running one; 0 when none runs.
    ref<ILoadBalancedTask> HighestPriorityRunningTask() const;
    ref<ILoadBalancedTask> LowestPriorityRunningTask() const;
    ref<ILoadBalancedTask> HighestPriorityQueuedTask() const;
    ref<ILoadBalancedTask> LowestPriorityQueuedTask() const;
    bool IsTaskRunning(const ref<ILoadBalancedTask>&) const;
    bool IsTaskRunning(const std::string& taskName) const;
    bool IsTaskInQueue(const ref<ILoadBalancedTask>&) const;
    ref<ILoadBalancedTask> IsLayerBusy(const std::string& layer) const;  ///< Who runs in it.

    void UpdateDebugData();  ///< Writes down who runs and who waits.
    std::vector<LoadBalancedTaskInfo> runningTasksInfo, queueTasksInfo;

    const classInfo& type() const override { return classOf<TaskHandler>(); }

    std::string label() const override { return "TaskHandler"; }

private:
    struct queuedTask {
        ref<ILoadBalancedTask> task;
        LoadBalancerConfig config;
    };

    void removeDestroyed();
    void start(const ref<ILoadBalancedTask>&, const LoadBalancerConfig&);
    bool SolveConflict(const ILoadBalancedTask& newTask, const ILoadBalancedTask& oldTask) const;  // whether the new one wins
    bool TryAddToQueue(const ref<ILoadBalancedTask>&, const LoadBalancerConfig&);
    void TaskFinished(ref<ILoadBalancedTask>);
    void startQueuedTasks();
    bool hasRoomFor(const ILoadBalancedTask&) const;

    int maxRunningTasks = 1, minimumTaskPriority = 0, maxQueuedTasks = 999;
    ConflictBehaviour conflictBehaviour = ConflictBehaviour::Priority;
    taskList runningTasks;
    std::vector<queuedTask> queue;
};

}
