/*
 * Sets where an agent walks and records what it finds around itself. The walking tasks ask the
 * movement scanner or a provider for places, pick one at random, by distance, by order or by
 * score, and hand it to the movement as destination; when no place is found, the old destination
 * stays. Searches that are spread over turns begin in StartExecuting, which resets their state,
 * and go on in Executing until StopExecuting. The scan of the surroundings remembers what it saw
 * last, to tell newcomers from those that left.
 */
#include "ai/graph/tasks/agentTasks.h"
#include "ai/character/characterInterfaces.h"

namespace PlixModules::PlixCognet::Content::AI::Tasks {

using Scanners::positionList;
using Scorers::manhattanDistance;

// Walking

static void goToRandom(IMovement& movement, const positionList& places) {
    if (!places->empty())
        movement.Destination(nonZeroDestination((*places)[static_cast<std::size_t>(randomIntBelow(0, static_cast<int>(places->size())))]));
}

void AIWander::Execute(float) {
    goToRandom(*movement, movementScanner->FindWalkablePositions(movement->Position(), static_cast<float>(range)));
}

void AIWanderArea::Execute(float) {
    const auto target = MoveTarget();
    // The circle lies flat on the ground, so its y becomes the z of the offset: with a target at
    // (10, 0, 10) and r = (3, -4) the scan is centred on (13, 0, 6).
    const vector2 r = randomInUnitCircle() * static_cast<float>(areaRadius);
    goToRandom(*movement,
            movementScanner->FindWalkablePositions((target ? target->position() : movement->Position()) + vector3{r.x, 0, r.y},
                    static_cast<float>(scanRadius)));
}

void GoToNextWaypoint::Execute(float) {
    const int n = waypointsProvider->WaypointsCount();
    if (!n) return;
    const auto go = [this](int to) { movement->Destination(nonZeroDestination(waypointsProvider->GetWaypointPosition(to))); };
    // The random choice is stored as well, so the ordered modes carry on from there if the setting
    // changes.
    if (valueOrDefault(selectRandomWaypoint)) return go(currentWaypoint = randomIntBelow(0, n));
    if (valueOrDefault(loop)) {
        // Checked before use and not after the increment, so an index left too high by a shorter
        // list of waypoints also wraps to 0.
        if (currentWaypoint >= n) currentWaypoint = 0;
        return go(currentWaypoint++);
    }
    // Back and forth, the end points are visited once per turn: three waypoints give 0, 1, 2, 1,
    // 0, 1. After 2 the index is 3, so it turns to 1. With a single waypoint n - 2 is -1, which
    // the next line sets back to 0; the two checks must keep this order.
    if (currentWaypoint >= n) goingUp = false, currentWaypoint = n - 2;
    if (currentWaypoint < 1 && !goingUp) goingUp = true, currentWaypoint = 0;
    const int next = currentWaypoint;
    currentWaypoint += goingUp ? 1 : -1;  // first: a place that is gone does not hold him up
    go(next);
}

void MoveToPointNearestMoveTarget::Execute(float) {
    const vector3 target = MoveTarget()->position();
    const auto& places = *movementScanner->FindWalkablePositions(target, distToTarget);
    const auto nearest = std::min_element(places.begin(), places.end(),
            [&](vector3 a, vector3 b) { return manhattanDistance(a, target) < manhattanDistance(b, target); });
    // Without any place min_element answers end(), which must not be dereferenced.
    if (nearest != places.end()) movement->Destination(nonZeroDestination(*nearest));
}

// Choosing

void MoveToBestPosNearFollowTarget::Execute(float) {
    const auto target = MoveTarget();
    if (!target) return;
    const auto& places = movementScanner->FindWalkablePositions(target->position(), distToTarget);
    if (!places->empty()) movement->Destination(nonZeroDestination(GetBest(*places)));
}

void MoveToBestPosNearMe::Execute(float) {
    const auto& places = movementScanner->FindWalkablePositions(movement->Position(), distToTarget);
    if (!places->empty()) movement->Destination(nonZeroDestination(GetBest(*places)));
}

void bestPositionSearch::goToBest(const positionList& places) {
    if (places && !places->empty()) movement->Destination(nonZeroDestination(GetBest(*places)));
}

void bestPositionSearch::continueSearch() {
    // Without candidates there is no best place to go to, so the task then ends and leaves the
    // destination alone.
    const bool hasCandidates = hasParameters();
    vector3 best;
    // At least one step is made each turn; with parametersPerTick at 0 or below the search would
    // otherwise never end and the graph would wait for good.
    for (int i = 0; i < std::max(parametersPerTick, 1); ++i) {
        if (!GetBestDelayed(best)) continue;
        if (hasCandidates) movement->Destination(nonZeroDestination(best));
        return StopExecuting();
    }
}

bool MoveToBestPosition::StartExecuting() {
    SetParametersForExecuting(positionsProvider->GetData());
    return true;
}

bool ScanAndMoveToBestPosition::StartExecuting() {
    scanningDone = false;
    movementScanner->SetPositionForLoadBalancedScanning(scanCenter(), scanDistance);
    return true;
}

void ScanAndMoveToBestPosition::Executing(float) {
    // Scanning and scoring never share a turn: the one that completes the scan only hands over the
    // places, and scoring starts with the next.
    if (scanningDone) return continueSearch();
    positionList found;
    scanningDone = movementScanner->FindWalkablePositionsLoadBalanced(found, std::max(positionScansPerTick, 1));
    if (scanningDone) SetParametersForExecuting(found);
}

// Looking

void AiScanSurrounding::OnContextUpdated() {
    AiAgentBaseTask::OnContextUpdated();
    detectionCallbacks = GetComponentFromContext<IObjectDetectionCallbacks>();
    hasDetectionCallbacks = bool(detectionCallbacks);
}

float AiScanSurrounding::range() const {
    // A scanRange of its own wins; the context is asked only when there is none.
    const auto provider = scanRange ? ref<PlixVorhalAI::IDetectionRangeProvider>() : ContextAs<PlixVorhalAI::IDetectionRangeProvider>();
    return provider ? provider->DetectionRange() : valueOrDefault(scanRange);
}

void AiScanSurrounding::Scan(bool withCallbacks) {
    // Without a scanner the list of nearby objects keeps what it had.
    if (environmentScanner) setNearbyObjects(environmentScanner->ScanEnvironment(movement->Position(), range()), withCallbacks);
}

void AiScanSurrounding::setNearbyObjects(const std::vector<ref<objectBase>>& objects, bool withCallbacks) {
    NearbyObjects().clear();
    if (!withCallbacks) {
        for (const auto& one : objects) AddToNearbyObjects(one);
        return;
    }
    // With callbacks the scan is compared with the one before. If A and B were known and B and C
    // are found, C is reported as new, A as no longer detected, and B and C are remembered.
    hash.clear();
    for (std::size_t i = 0; i < objects.size(); ++i) AddToNearbyObjectsDetectionCallbacks(objects[i]);
    toRemove.clear();
    // Those that left are gathered first, so that lastDetectedObjects is not being walked while
    // callbacks run.
    for (const auto& one : lastDetectedObjects)
        if (!contains(hash, one)) toRemove.push_back(one);
    for (std::size_t i = 0; i < toRemove.size(); ++i)
        if (detectionCallbacks) detectionCallbacks->OnObjectNotDetectedAnymore()(toRemove[i]);
    std::erase_if(lastDetectedObjects, [this](const auto& one) { return contains(toRemove, one); });
    toRemove.clear();
}

void AiScanSurrounding::AddToNearbyObjectsDetectionCallbacks(const ref<objectBase>& one) {
    NearbyObjects().push_back(one);
    hash.push_back(one);
    // Nearby objects and hash get it in any case, but it is reported only on first sight, even if
    // one scan lists it twice.
    if (contains(lastDetectedObjects, one)) return;
    lastDetectedObjects.push_back(one);
    if (detectionCallbacks) detectionCallbacks->OnNewObjectDetected()(one);
}

void ScanWalkablePositions::OnContextUpdated() {
    AiAgentBaseTask::OnContextUpdated();
    const auto graphVariables = aiGraph ? aiGraph->GraphAiVariables() : ref<AiVariables>();
    // A list that exists already is kept, with its contents; an empty one is stored only where
    // there was none.
    if (!graphVariables || graphVariables->AssureVector3ListExist(variablePositions)) return;
    const auto list = std::make_shared<std::vector<vector3>>();
    list->reserve(20);
    graphVariables->SetVector3List(variablePositions, list);
}

bool ScanWalkablePositions::StartExecuting() {
    scanningDone = false;
    // Emptied at the start, so that nobody chooses among the places of an earlier scan while this
    // one is still under way.
    if (const auto& list = aiGraph->GraphAiVariables()->GetVector3List(variablePositions)) list->clear();
    movementScanner->SetPositionForLoadBalancedScanning(scanCenter(), scanDistance);
    return true;
}

void ScanWalkablePositions::Executing(float) {
    positionList found;
    scanningDone = movementScanner->FindWalkablePositionsLoadBalanced(found, std::max(positionScansPerTick, 1));
    // Unfinished results are not stored; the variable gets its places in one go.
    if (!scanningDone) return;
    aiGraph->GraphAiVariables()->SetVector3List(variablePositions, found);
    StopExecuting();
}

}
