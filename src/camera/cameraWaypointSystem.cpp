/*
 * Moves currentCameraTransform along waypointList in a coroutine that goes on frame by frame.
 * checkMovementRoutine() starts moveThroughWayPoints(), which hands the flight to flyAlongCurve()
 * or flyPointToPoint() and raises eventOnEnd once that returns. Both take their speeds from
 * chooseSpeeds() and turn the view with updateRotation(), and targetDirection carries the
 * direction last aimed at from frame to frame. A wait may outlast what flies, so its reference is
 * tested again afterwards. The functions for tools edit the list together with the scene objects
 * its entries point to.
 */
#include "camera/cameraWaypointSystem.h"
#include "core/BezierSpline.h"

void cameraWaypointSystem::setCurrentCameraTransform(ref<sceneObject> cameraSceneObject) {
    if (cameraSceneObject) currentCameraTransform = &cameraSceneObject->transform;
}

void cameraWaypointSystem::checkMovementRoutine(bool play) {
    // Both branches of the conditional must be void, hence the cast around the assignment that
    // starts the flight.
    play ? void(movementRoutine = moveThroughWayPoints()) : movementRoutine.stop();
}

routine cameraWaypointSystem::moveThroughWayPoints() {
    if (waypointList.empty() || !currentCameraTransform) co_return;
    // A direction left by an earlier flight is forgotten, or updateRotation() would turn toward it
    // at waypoints that set none.
    targetDirection = {};
    if (useBezierCurve && spline) co_await flyAlongCurve();
    else co_await flyPointToPoint();
    if (useEventOnEnd) eventOnEnd();
}

/// Its own, or the common ones.
void cameraWaypointSystem::chooseSpeeds(const cameraWaypointInfo& next) {
    currentMovementSpeed = next.useCustomMovementSpeed ? next.movementSpeed : movementSpeed;
    currentRotationSpeed = next.useCustomRotationSpeed ? next.rotationSpeed : rotationSpeed;
}

// The point to look at is tested last and so wins over the goal; with neither, the last direction
// holds. The turn covers a share of what remains: a speed of 2 and a frame of 0.02 seconds give 4
// percent, and a speed of 0 turns at once.
void cameraWaypointSystem::updateRotation(const cameraWaypointInfo& waypoint, vector3 goal, float deltaTime) {
    transform& eye = *currentCameraTransform;
    if (waypoint.rotateCameraToNextWaypoint) targetDirection = goal - eye.position();
    if (waypoint.usePointToLook && waypoint.pointToLook) targetDirection = waypoint.pointToLook->position() - eye.position();
    // On arrival the direction shrinks to nothing and no longer defines a rotation, so the present
    // one stays.
    if (length(targetDirection) < 0.0001f) return;
    eye.setRotation(slerp(eye.rotation(), rotation::looking(targetDirection),
            currentRotationSpeed > 0 ? clamp01(deltaTime * currentRotationSpeed) : 1));
}

routine cameraWaypointSystem::flyPointToPoint() {
    // The loop runs over a copy of the list, so a waypoint added or removed during a wait can't
    // invalidate its iterators, and the shared entries live as long as the copy.
    for (const auto& next : std::vector(waypointList)) {
        if (!next->waypointTransform) continue;
        const vector3 goal = next->waypointTransform->position();  // as it stands now: it may hang on what flies
        const rotation goalRotation = next->waypointTransform->rotation();
        co_await seconds(waitTimeBefore(*next));
        if (!currentCameraTransform) co_return;
        chooseSpeeds(*next);
        if (next->smoothTransitionToNextPoint)
            while (currentCameraTransform && distance(currentCameraTransform->position(), goal) > 0.01f) {
                // At 3 metres a second, a frame of 0.02 seconds moves it by up to 0.06 metres. A
                // speed of 0 or less reaches the goal in one step.
                currentCameraTransform->setPosition(currentMovementSpeed > 0
                                ? moveToward(currentCameraTransform->position(), goal, frameTime() * currentMovementSpeed)
                                : goal);
                updateRotation(*next, goal, frameTime());
                co_await nextFrame();
            }
        else {
            transform& eye = *currentCameraTransform;
            eye.setPosition(goal);
            // After a jump there is no way left to look along: a camera that should face its goal
            // keeps its rotation unless it has a point to look at. One that shouldn't, and has no
            // such point, takes the waypoint's own rotation.
            if (next->rotateCameraToNextWaypoint) targetDirection = {};  // it is there
            if (next->usePointToLook && next->pointToLook)
                eye.setRotation(rotation::looking(targetDirection = next->pointToLook->position() - goal));
            else if (!next->rotateCameraToNextWaypoint) eye.setRotation(goalRotation);
            co_await seconds(next->timeOnFixedPosition);
        }
        if (!currentCameraTransform) co_return;
        if (next->useEventOnPointReached) next->eventOnPointReached();
    }
}

/// A waypoint stands for each curve; its event comes when the next one begins.
routine cameraWaypointSystem::flyAlongCurve() {
    if (!snapCameraToFirstSplinePoint) spline->setInitialSplinePoint(currentCameraTransform->position());
    // if both ends of a curve have one, it looks at the farther one
    const int last = static_cast<int>(waypointList.size()) - 1, goalOffset = last >= spline->CurveCount();
    shared<cameraWaypointInfo> current;
    for (float progress = 0; progress < 1 && currentCameraTransform && spline;) {
        const int index = clamp(spline->getPointIndex(progress), 0, last);
        const auto next = waypointList[index];
        const auto goal = waypointList[std::min(index + goalOffset, last)]->waypointTransform;
        // Entered when the progress reaches another waypoint, the first included. The progress
        // stands still during the wait.
        if (next != current) {
            if (current && current->useEventOnPointReached) current->eventOnPointReached();
            current = next;
            co_await seconds(waitTimeBefore(*next));
            if (!currentCameraTransform || !spline) co_return;
            chooseSpeeds(*next);
        }
        if (!useExternalProgress) {
            // A duration of 10 and a speed of 0.5 take 5 seconds for the whole curve, so a larger
            // number flies slower here. If the product is 0, the step of 1.0001 ends the loop
            // after one placement.
            const float duration = bezierDuration * currentMovementSpeed;
            progress += duration > 0 ? frameTime() / duration : 1.0001f;
        } else if (externalProgress) progress = externalProgress();
        else logError("useExternalProgress is set but no externalProgress func is assigned", this);
        if (!currentCameraTransform || !spline) co_return;
        currentCameraTransform->setPosition(spline->GetPoint(progress));
        updateRotation(*next, goal ? goal->position() : vector3(), frameTime());
        co_await nextFrame();
    }
}

// For tools

ref<transform> cameraWaypointSystem::makeWaypoint(const std::string& waypointName, vector3 localPosition) {
    const ref<sceneObject> waypointObject = world().create(waypointName, &object());
    waypointObject->transform.setLocalPosition(localPosition);
    return &waypointObject->transform;
}

static shared<cameraWaypointSystem::cameraWaypointInfo> makeWaypointInfo(const ref<transform>& waypointTransform) {
    const auto entry = std::make_shared<cameraWaypointSystem::cameraWaypointInfo>();
    entry->Name = waypointTransform->object().name;
    entry->waypointTransform = waypointTransform;
    entry->rotateCameraToNextWaypoint = true;
    return entry;
}

void cameraWaypointSystem::addNewWayPoint() {
    // The new one goes one unit ahead of the last, in the direction that one faces; the first goes
    // to the local origin.
    const ref<transform> last = waypointList.empty() ? nullptr : waypointList.back()->waypointTransform;
    waypointList.push_back(makeWaypointInfo(makeWaypoint(std::to_string(waypointList.size() + 1),
            last ? last->localPosition() + last->localRotation() * vector3::forward : vector3())));
}

// Inserts behind the waypoint at the index, or appends if the index is outside the list. The new
// one lies 2 units ahead of its neighbour when inserted and 3 when appended. An insertion shifts
// the numbers behind it, so only then are all renamed.
void cameraWaypointSystem::addNewWayPoint(int insertAtIndex) {
    const bool inserts = insertAtIndex >= 0 && insertAtIndex < static_cast<int>(waypointList.size());
    const ref<transform> previous = waypointList.empty() ? nullptr
            : inserts                                    ? waypointList[insertAtIndex]->waypointTransform
                                                         : waypointList.back()->waypointTransform;
    const vector3 localPosition =
            previous ? previous->localPosition() + previous->localRotation() * vector3::forward * (inserts ? 2.f : 3.f) : vector3();
    const ref<transform> waypointTransform = makeWaypoint(std::to_string(waypointList.size() + 1), localPosition);
    waypointList.insert(inserts ? waypointList.begin() + insertAtIndex + 1 : waypointList.end(), makeWaypointInfo(waypointTransform));
    if (!inserts) return;
    if (previous) waypointTransform->setSiblingIndex(previous->siblingIndex() + 1);
    renameAllWaypoints();
}

void cameraWaypointSystem::renameAllWaypoints() {
    for (std::size_t i = 0; i < waypointList.size(); ++i) {
        std::string number = std::to_string(i + 1);
        // Fills up to three digits: 7 becomes 007, and 1000 stays. The minimum keeps the unsigned
        // subtraction from wrapping round on longer numbers.
        number.insert(0, 3 - std::min<std::size_t>(number.size(), 3), '0');
        waypointList[i]->Name = number;
        if (waypointList[i]->waypointTransform) waypointList[i]->waypointTransform->object().name = number;
    }
}

void cameraWaypointSystem::removeWaypoint(int index) {
    if (index < 0 || index >= static_cast<int>(waypointList.size())) return;
    // The scene object goes with its entry; an entry without a transform is just erased.
    if (const auto waypointTransform = waypointList[index]->waypointTransform) world().destroy(&waypointTransform->object());
    waypointList.erase(waypointList.begin() + index);
}

void cameraWaypointSystem::removeAllWaypoints() {
    while (!waypointList.empty()) removeWaypoint(0);
}
