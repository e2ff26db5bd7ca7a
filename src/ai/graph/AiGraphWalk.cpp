/*
 * Walks a graph in its turn: UpdateGraph opens a walk, runSteps goes from node to node, visitNode
 * gathers a node's tasks and finishTasks does them. A running task halts the walk, marked by
 * blockingTask here and subGraphBlockingTask in the parents, and ordinary turns then do nothing
 * until the task's continuation resumes it. Tasks and listeners may end a walk or begin another
 * from inside; walkGeneration has changed in that case, and the interrupted walk returns without
 * touching the newer state.
 */
#include "ai/graph/AiGraph.h"
#include <set>

namespace PlixModules::PlixCognet {

void AiGraph::logExceptionOnce(const objectBase& element) {
    // Allocated and never freed, so it still exists while static objects are destroyed at exit.
    static auto& reported = *new std::set<std::string>;
    if (reported.insert(element.label()).second) logException(&element);
}

void AiGraph::SubGraphBlockingTask(bool value) {
    for (AiGraph* g = this; g; g = g->parentGraph.get()) g->subGraphBlockingTask = value;
}

void AiGraph::letGo() {
    // A walk that is under way further up the call stack sees the changed number and returns.
    ++walkGeneration;
    // Must be read before the flags are cleared: only blockingTask tells whether lastTask is still
    // running or merely the last one done.
    const ref<AiTask> runningTask = blockingTask ? lastTask : ref<AiTask>();
    if (blockingTask && parentGraph) parentGraph->SubGraphBlockingTask(false);
    blockingTask = subGraphBlockingTask = false;
    currentNode = {};
    tasks.clear();
    if (runningTask && runningTask->IsExecuting()) {
        // Without this, stopping the task could call gettingBackToBlockingTask and resume the walk
        // that is being ended.
        runningTask->setContinuation({});
        runningTask->StopExecuting();
    }
    for (const auto& one : subGraphs)
        if (one) one->letGo();
}

// The resumed walk gets the whole time since the task started: begun at 10 s and ended at 12.5 s,
// deltaTime is 2.5.
void AiGraph::gettingBackToBlockingTask() { UpdateGraph(static_cast<float>(gameTime().time - blockingTaskStartTime), true); }

void AiGraph::UpdateGraph(float deltaTime, bool taskEnded) {
    // The end of a task passes although blockingTask is still set; finishTasks clears it.
    if ((blockingTask || subGraphBlockingTask) && !taskEnded) return;
    if (context.isLost() || !object().isActiveInScene()) {  // there is nobody to think for
        if (taskEnded) letGo();                             // the next one begins anew
        return;
    }
    const unsigned startGeneration = ++walkGeneration;
    onGraphUpdate();
    // A listener of onGraphUpdate may have called letGo() or begun a walk of its own, and this one
    // must not go on then.
    if (walkGeneration == startGeneration && graphStepsPerUpdate > 0) runSteps(deltaTime);
}

void AiGraph::runSteps(float deltaTime) {
    const unsigned startGeneration = walkGeneration;
    if (!blockingTask) tasks.clear();  // of a walk that was ended early
    for (int step = 0; step < graphStepsPerUpdate; ++step) {
        if (nodes.empty()) return;
        if (!currentNode) currentNode = rootNode;
        if (!currentNode) return;
        // When a task has ended, the visit is skipped, since tasks and nextTaskIndex still say
        // where the step was left. If the second of three tasks was running, nextTaskIndex is 2
        // and finishTasks goes on with the third.
        if (!blockingTask) {
            lastNode = currentNode;
            nextTaskIndex = 0;
            if (!visitNode(*currentNode, deltaTime) || walkGeneration != startGeneration) return;
        }
        if (!finishTasks(deltaTime)) return;
        tasks.clear();
        if (currentNode) currentNode = currentNode->GetConnectedNode(portIndexOfWinner);
        // With no node to follow, the next turn begins at the root.
        if (!currentNode) return;
    }
    // Reached only when all steps are used up. currentNode is kept, so the next turn goes on from
    // there; limits below 1000 bring no warning.
    static auto& reported = *new std::set<std::string>;
    if (graphStepsPerUpdate >= 1000 && reported.insert(object().name).second)
        logWarning("The graph '" + object().name + "' goes round in circles without a running task", lastNode.get());
}

bool AiGraph::visitNode(CognetNode& node, float deltaTime) {
    if (auto* const s = dynamic_cast<StageNode*>(&node)) {
        currentStage = s->stage;
        const ref<AiUtility> winner = s->stage ? s->stage->Select(deltaTime) : ref<AiUtility>();
        portIndexOfWinner = winner ? winner->portIndex : -1;
        // No stage or no winner ends the walk, and the next turn begins at the root.
        if (!winner) currentNode = {};
        else tasks.insert(tasks.end(), winner->tasks.begin(), winner->tasks.end());
        return bool(winner);
    }
    if (auto* const g = dynamic_cast<GraphNode*>(&node)) {
        if (!g->graphReference) return false;
        // Cleared before the nested graph runs, so this graph starts at its root afterwards.
        // Nothing follows a GraphNode: the walk ends here, and a running task in the nested graph
        // holds this one back through SubGraphBlockingTask.
        currentNode = {};
        portIndexOfWinner = -1;
        g->graphReference->UpdateGraph(deltaTime, false);
        return false;
    }
    if (auto* const c = dynamic_cast<ConditionNode*>(&node)) {
        float score = 1;
        if (AiScorer* const scorer = c->scorer.get()) {
            try {
                score = scorer->lastScore = scorer->Score(deltaTime);
            } catch (...) {
                logExceptionOnce(*scorer);
                // A scorer that throws counts as 0 and so leads to the false branch.
                score = 0;
            }
        }
        // Only exactly 0 is false and takes port 1. A score of -0.5 is true and takes port 0, as
        // does a node without a scorer, whose score stays 1.
        portIndexOfWinner = c->lastWinner = score == 0 ? 1 : 0;
        const auto& branchTasks = score == 0 ? c->falseTasks : c->trueTasks;
        tasks.insert(tasks.end(), branchTasks.begin(), branchTasks.end());
    }
    return true;
}

/// The tasks of the present step, from where it was left. One of them may end all thinking.
bool AiGraph::finishTasks(float deltaTime) {
    const unsigned startGeneration = walkGeneration;
    if (blockingTask) {
        if (lastTask && lastTask->IsExecuting()) return false;
        blockingTask = false;
        if (parentGraph) parentGraph->SubGraphBlockingTask(false);
    }
    while (nextTaskIndex < tasks.size()) {
        // The index moves on before the task is done, so a resumed walk does not repeat it.
        AiTask* const task = tasks[nextTaskIndex++].get();
        if (!task || !task->enabled) continue;
        try {
            if (!task->IsRunningTask()) {
                lastTask = task;
                task->Exec(deltaTime);
            } else if (task->StartExecutingInternal()) {
                // Starting the task has ended this walk. letGo() could not stop the task, as
                // blockingTask was not set yet, so it is stopped here.
                if (walkGeneration != startGeneration) {
                    task->StopExecuting();
                    return false;
                }
                lastTask = task;
                blockingTask = true;
                // Called on the parent, so the flag marks the graphs above, while this one is held
                // by its own blockingTask.
                if (parentGraph) parentGraph->SubGraphBlockingTask(true);
                task->setContinuation({this, &AiGraph::gettingBackToBlockingTask});
                blockingTaskStartTime = gameTime().time;
                return false;
            }
        } catch (...) { logExceptionOnce(*task); }
        if (walkGeneration != startGeneration) return false;
    }
    return true;
}

}
