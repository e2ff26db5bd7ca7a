#include "ai/support/tasks/TaskHandler.h"

namespace PlixModules::PlixLoadBalancer::Tasks {

TaskHandler::taskList TaskHandler::RunningTasks() const {
    taskList living = runningTasks;
    std::erase_if(living, [](const auto& task) { return !task; });
    return living;
}

TaskHandler::taskList TaskHandler::Queue() const {
    taskList all;
    for (const queuedTask& entry : queue)
        if (entry.task) all.push_back(entry.task);
    return all;
}

int TaskHandler::RunningTasksCount() const {
    return static_cast<int>(std::count_if(runningTasks.begin(), runningTasks.end(), [](const auto& task) { return bool(task); }));
}

int TaskHandler::QueueLength() const {
    return static_cast<int>(std::count_if(queue.begin(), queue.end(), [](const queuedTask& entry) { return bool(entry.task); }));
}

static const ref<ILoadBalancedTask>& taskOf(const ref<ILoadBalancedTask>& task) { return task; }

static const ref<ILoadBalancedTask>& taskOf(const auto& entry) { return entry.task; }

/// Of equals the first; with 1 the highest, with -1 the lowest.
static ref<ILoadBalancedTask> extremePriorityTask(const auto& list, int sign) {
    ref<ILoadBalancedTask> best;
    for (const auto& entry : list)
        if (const auto& task = taskOf(entry); task && (!best || task->Priority() * sign > best->Priority() * sign)) best = task;
    return best;
}

ref<ILoadBalancedTask> TaskHandler::HighestPriorityRunningTask() const { return extremePriorityTask(runningTasks, 1); }

ref<ILoadBalancedTask> TaskHandler::LowestPriorityRunningTask() const { return extremePriorityTask(runningTasks, -1); }

ref<ILoadBalancedTask> TaskHandler::HighestPriorityQueuedTask() const { return extremePriorityTask(queue, 1); }

ref<ILoadBalancedTask> TaskHandler::LowestPriorityQueuedTask() const { return extremePriorityTask(queue, -1); }

int TaskHandler::BusyPriority() const {
    const auto strongest = HighestPriorityRunningTask();
    return strongest ? strongest->Priority() : 0;
}

bool TaskHandler::IsTaskRunning(const ref<ILoadBalancedTask>& task) const { return task && contains(runningTasks, task); }

bool TaskHandler::IsTaskRunning(const std::string& taskName) const {
    return std::any_of(runningTasks.begin(), runningTasks.end(), [&](const auto& task) { return task && task->Name() == taskName; });
}

bool TaskHandler::IsTaskInQueue(const ref<ILoadBalancedTask>& task) const {
    return task && std::any_of(queue.begin(), queue.end(), [&](const queuedTask& entry) { return entry.task == task; });
}

ref<ILoadBalancedTask> TaskHandler::IsLayerBusy(const std::string& layer) const {
    if (!layer.empty())
        for (const auto& task : runningTasks)
            if (task && task->Layer() == layer) return task;
    return {};
}

void TaskHandler::UpdateDebugData() {
    const auto fillInfos = [](const taskList& from, bool running, std::vector<LoadBalancedTaskInfo>& to) {
        to.clear();
        for (const auto& task : from) to.push_back({task->Name(), running, task->Priority(), task->Layer()});
    };
    fillInfos(RunningTasks(), true, runningTasksInfo);
    fillInfos(Queue(), false, queueTasksInfo);
}

}
