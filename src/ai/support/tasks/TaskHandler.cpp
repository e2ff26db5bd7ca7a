#include "ai/support/tasks/TaskHandler.h"

namespace PlixModules::PlixLoadBalancer::Tasks {

/// Who is destroyed while he runs or waits tells nobody.
void TaskHandler::removeDestroyed() {
    std::erase_if(runningTasks, [](const auto& task) { return !task; });
    std::erase_if(queue, [](const queuedTask& w) { return !w.task; });
}

bool TaskHandler::ScheduleTask(const ref<ILoadBalancedTask>& task) {
    return ScheduleTask(task, LoadBalancerConfig(LoadBalancerType::EveryXFrames, 0));
}

bool TaskHandler::ScheduleTask(const ref<ILoadBalancedTask>& task, int frequency) {
    return ScheduleTask(task, LoadBalancerConfig(LoadBalancerType::XtimesPerSecond, frequency));
}

bool TaskHandler::ScheduleTask(const ref<ILoadBalancedTask>& task, const LoadBalancerConfig& config) {
    removeDestroyed();
    if (!task) return false;
    for (const auto& one : runningTasks)
        if (one->Action() == task->Action()) return false;
    std::erase_if(queue, [&](const queuedTask& w) { return w.task == task; });
    if (task->Priority() < minimumTaskPriority) return false;

    ref<ILoadBalancedTask> rival = IsLayerBusy(task->Layer());  // the layer first, or the weakest one would end for nothing
    if (!rival && RunningTasksCount() >= maxRunningTasks) rival = LowestPriorityRunningTask();
    if (!rival) {
        start(task, config);
        return true;
    }
    if (!SolveConflict(*task, *rival)) {
        TryAddToQueue(task, config);
        return false;
    }
    *std::find(runningTasks.begin(), runningTasks.end(), rival) = task;  // its place is taken before anybody hears that it ends
    rival->FinishTask();
    if (IsTaskRunning(task)) {
        std::erase(runningTasks, task);
        start(task, config);
    }
    return true;
}

/// Listed before it starts: it may end at once.
void TaskHandler::start(const ref<ILoadBalancedTask>& task, const LoadBalancerConfig& config) {
    runningTasks.push_back(task);
    task->OnTaskFinishInternal = {this, &TaskHandler::TaskFinished};
    task->StartTask(config);
}

bool TaskHandler::SolveConflict(const ILoadBalancedTask& newTask, const ILoadBalancedTask& oldTask) const {
    switch (conflictBehaviour) {
    case ConflictBehaviour::Priority: return newTask.Priority() > oldTask.Priority();
    case ConflictBehaviour::OldWins: return false;
    case ConflictBehaviour::NewWins: return true;
    }
    throw std::out_of_range("conflictBehaviour");
}

bool TaskHandler::TryAddToQueue(const ref<ILoadBalancedTask>& task, const LoadBalancerConfig& config) {
    if (QueueLength() >= maxQueuedTasks || IsTaskInQueue(task)) return false;
    queue.push_back({task, config});
    return true;
}

void TaskHandler::TaskFinished(ref<ILoadBalancedTask> task) {
    if (task) task->OnTaskFinishInternal = {};  // first: it may be started again below
    std::erase(runningTasks, task);
    std::erase_if(queue, [&](const queuedTask& w) { return w.task == task; });
    startQueuedTasks();
}

bool TaskHandler::hasRoomFor(const ILoadBalancedTask& task) const {
    return RunningTasksCount() < maxRunningTasks && !IsLayerBusy(task.Layer());
}

void TaskHandler::startQueuedTasks() {
    removeDestroyed();
    std::erase_if(queue, [this](const queuedTask& w) { return w.task->Priority() < minimumTaskPriority; });
    for (;;) {
        auto next = queue.end();
        for (auto w = queue.begin(); w != queue.end(); ++w)
            if (w->task && hasRoomFor(*w->task) && (next == queue.end() || w->task->Priority() > next->task->Priority())) next = w;
        if (next == queue.end()) return;
        const queuedTask chosen = std::move(*next);
        queue.erase(next);
        start(chosen.task, chosen.config);
    }
}

void TaskHandler::FinishTask(const std::string& taskName) {
    for (const auto& task : RunningTasks())
        if (task->Name() == taskName) return task->FinishTask();
}

void TaskHandler::FinishAllRunningTasks() {
    for (const auto& task : RunningTasks())
        if (task) task->FinishTask();
}

void TaskHandler::FinishAllTasks() {
    ClearQueue();
    FinishAllRunningTasks();
}

void TaskHandler::RemoveFromQueue(const std::string& taskName) {
    const auto at = std::find_if(queue.begin(), queue.end(), [&](const queuedTask& w) { return w.task && w.task->Name() == taskName; });
    if (at != queue.end()) queue.erase(at);
}

void TaskHandler::MaxRunningTasks(int value) {
    maxRunningTasks = std::max(value, 1);
    while (RunningTasksCount() > maxRunningTasks) {
        const auto weakest = LowestPriorityRunningTask();
        std::erase(runningTasks, weakest);
        weakest->FinishTask();
    }
}

void TaskHandler::MaxQueuedTasks(int value) {
    maxQueuedTasks = std::max(value, 0);
    removeDestroyed();
    while (QueueLength() > maxQueuedTasks) {
        const auto weakest = LowestPriorityQueuedTask();
        std::erase_if(queue, [&](const queuedTask& w) { return w.task == weakest; });
    }
}

}
