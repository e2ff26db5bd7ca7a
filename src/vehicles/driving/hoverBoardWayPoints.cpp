/*
 * Lays out a chain of points as a rail and carries one hoverboard at a time along it. Touching a
 * trigger picks up the board and starts moveThroughWayPoints, which moves it from point to point,
 * a step each frame, and releases it with a push at the end. Pick-up and release both go through
 * pickOrReleaseVehicle, where the inside flag makes each happen once. The editing methods change
 * the list of points and then call arrangeRail, as each piece depends on its neighbours.
 */
#include "vehicles/driving/hoverBoardWayPoints.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/driving/hoverBoardController.h"
#include "vehicles/hub/vehicleHUDManager.h"

// The rail

static std::string threeDigits(std::size_t number) {
    const std::string digits = std::to_string(number);
    // Pads 7 to 007 and leaves 1234 alone. The comparison keeps the unsigned subtraction from
    // wrapping around on long numbers.
    return std::string(digits.size() < 3 ? 3 - digits.size() : 0, '0') + digits;
}

// The point's first child serves as its direction, so the order of children matters when a point
// is built. The mesh is optional.
shared<hoverBoardWayPoints::wayPointsInfo> hoverBoardWayPoints::makeInfo(const ref<sceneObject>& point) {
    const auto mesh = point->getBelow<meshRenderer>();
    return std::make_shared<wayPointsInfo>(wayPointsInfo{point->name, &point->transform, point->transform.child(0),
            point->getBelow<capsuleCollider>(), mesh ? &mesh->object() : nullptr});
}

void hoverBoardWayPoints::dataLoaded() {
    if (!object().get<rigidBody>()) object().add<rigidBody>()->setKinematic(true);  // its points tell it who touches them
    if (wayPoints.empty())
        for (int i = 0; i < object().transform.childCount(); ++i) wayPoints.push_back(makeInfo(&object().transform.child(i)->object()));
    // Has to come before arrangeRail, which uses both references unchecked.
    std::erase_if(wayPoints, [](const auto& w) { return !w->wayPoint || !w->direction; });
    arrangeRail();
}

void hoverBoardWayPoints::arrangeRail() {
    for (std::size_t i = 0; i < wayPoints.size(); ++i) {
        const wayPointsInfo& point = *wayPoints[i];
        const vector3 here = point.wayPoint->position();
        const bool isLast = i + 1 == wayPoints.size();
        // The last point has no next one and continues the line from the one before it; a lone
        // point keeps its own direction.
        const vector3 toNext = !isLast ? wayPoints[i + 1]->wayPoint->position() - here
                : i > 0                ? here - wayPoints[i - 1]->wayPoint->position()
                                       : point.direction->forward();
        const float segmentLength = length(toNext);
        // Two points on the same spot give no direction to look in, so the old rotation stays.
        if (segmentLength > 0.001f) point.direction->setRotation(rotation::looking(toNext, object().transform.up()));
        // Stretches the piece to the next point: a gap of 4 with an extraScale of 0.1 gives 4.4.
        // The last piece keeps a length of 1.
        point.direction->setLocalScale({1, 1, isLast ? 1 : segmentLength + segmentLength * extraScale});
        if (point.trigger && triggerRadius > 0) point.trigger->setRadius(triggerRadius);
        if (!point.railMesh) continue;
        const vector3 meshPosition = point.railMesh->transform.localPosition();
        point.railMesh->transform.setLocalPosition({meshPosition.x, railsOffset, meshPosition.z});
    }
}

// An index equal to the list's size appends. The whole rail is arranged again, since the point
// before the new one now has to aim at it.
void hoverBoardWayPoints::insertWayPoint(std::size_t index, vector3 position) {
    if (!wayPointElement) return;
    const auto newPoint = world().copy(wayPointElement, position, {});
    newPoint->setActive(true);
    newPoint->name = threeDigits(index + 1);
    newPoint->transform.setParent(&object().transform);
    wayPoints.insert(wayPoints.begin() + static_cast<std::ptrdiff_t>(index), makeInfo(newPoint));
    arrangeRail();
}

void hoverBoardWayPoints::addNewWayPoint() {
    const transform& last = wayPoints.empty() ? object().transform : *wayPoints.back()->wayPoint;
    insertWayPoint(wayPoints.size(), wayPoints.empty() ? last.position() : last.position() + last.forward());
}

void hoverBoardWayPoints::addNewWayPointAtIndex(int index) {
    if (index < 0 || index >= static_cast<int>(wayPoints.size())) return;
    const transform& existing = *wayPoints[static_cast<std::size_t>(index)]->wayPoint;
    insertWayPoint(static_cast<std::size_t>(index), existing.position() + existing.forward());
    // The points behind the new one have moved up by one, so their old numbers would clash:
    // inserting at index 1 makes a second 002.
    renameAllWaypoints();
}

void hoverBoardWayPoints::removeWaypoint(int index) {
    if (index < 0 || index >= static_cast<int>(wayPoints.size())) return;
    const auto removed = wayPoints.begin() + index;
    // The object is destroyed while its list entry still refers to it; erasing first would lose
    // the way to it. The remaining names keep their gap until renameAllWaypoints runs.
    world().destroyNow(&(*removed)->wayPoint->object());
    wayPoints.erase(removed);
    arrangeRail();
}

void hoverBoardWayPoints::renameAllWaypoints() {
    for (std::size_t i = 0; i < wayPoints.size(); ++i) {
        wayPoints[i]->Name = std::to_string(i + 1);
        wayPoints[i]->wayPoint->object().name = threeDigits(i + 1);
        // Sibling order has to follow the list, because dataLoaded rebuilds an empty list from the
        // children in their order.
        wayPoints[i]->wayPoint->setSiblingIndex(static_cast<int>(i));
    }
}

// A ride

void hoverBoardWayPoints::triggerEntered(ref<collider> c) {
    // A rail in use ignores further boards. The test for an empty list matters too, as the ride
    // reads points without checking.
    if (inside || !c->object().hasTag(vehicleTag) || wayPoints.empty()) return;
    const auto board = c->object().get<hoverBoardController>();
    if (!board || !board->isEnabled() || !board->hudManager->isBeingDriven) return;
    // Must come before the pick-up, which stores this rail in the board; after it, leaveRail would
    // end the new ride instead of the old one.
    board->leaveRail();  // where one ends, the next may begin
    currentVehicle = &c->object();
    currentHoverBoardController = board;
    pickOrReleaseVehicle(true, false);
    rideRoutine = moveThroughWayPoints();
}

void hoverBoardWayPoints::triggerLeft(ref<collider> c) {
    // During the ride the board keeps leaving the triggers of points it passes, so exits count
    // only while it is not moving.
    if (inside && !moving && c->object().hasTag("Player")) pickOrReleaseVehicle(false, false);
}

void hoverBoardWayPoints::switchedOff() {
    if (!world().isClearing()) pickOrReleaseVehicle(false, false);
}

void hoverBoardWayPoints::pickOrReleaseVehicle(bool state, bool automatic) {
    // The end of the rail, a jump and getting off can all ask for a release; only the first has an
    // effect.
    if (std::exchange(inside, state) == state) return;
    // Copied because a release clears the field, while the board still has to be told.
    const auto board = currentHoverBoardController;
    if (!state) {
        rideRoutine.stop();
        currentVehicle = nullptr;
        currentHoverBoardController = nullptr;
    }
    if (!board) return;
    board->receiveWayPoints(this);
    board->enterOrExitFromWayPoint(state);
    // Comes after the board has left its kinematic state, or the push would be lost. As a velocity
    // change it ignores mass: a forceAtEnd of 5 adds 5 metres a second.
    if (automatic && board->mainRigidbody)
        board->mainRigidbody->addForce(wayPoints.back()->direction->forward() * forceAtEnd, forceMode::velocityChange);
}

// Takes the nearest point, or the one after it if the board is already past. With points at 0, 10
// and 20, a board at 12 is nearest to index 1 but heads for 2; at 8 it heads for 1. Past the last
// point it returns the size of the list, so the ride loop does not run and the board is released
// at once.
int hoverBoardWayPoints::firstIndexAhead() const {
    const vector3 position = currentVehicle->transform.position();
    int closest = 0;
    for (int i = 1; i < static_cast<int>(wayPoints.size()); ++i)
        if (distance(wayPoints[i]->wayPoint->position(), position) < distance(wayPoints[closest]->wayPoint->position(), position))
            closest = i;
    const wayPointsInfo& found = *wayPoints[closest];
    return dot(position - found.wayPoint->position(), found.direction->forward()) > 0 ? closest + 1 : closest;  // never back
}

routine hoverBoardWayPoints::moveThroughWayPoints() {
    {
        // The flag belongs to the inner block, so moving is cleared before the release that
        // follows it.
        const scopedFlag riding(moving, rideRoutine);
        const int first = firstIndexAhead(), count = static_cast<int>(wayPoints.size());
        const rotation rotationOffset = rotation::fromEuler(0, extraRotation, 0);
        // The way to the first point lies on the piece before it, so the board faces along that
        // one; at index 0 there is none and its own is used.
        rotation facing = wayPoints[std::max(first - 1, 0)]->direction->rotation() * rotationOffset;
        for (int i = first; i < count; ++i) {
            const transform& segment = *wayPoints[i]->direction;
            // The last goal lies 2 units beyond the last point, so the board rides off the end
            // instead of stopping on it.
            const vector3 goal = i + 1 == count ? segment.position() + segment.forward() * 2 : segment.position();
            while (currentVehicle && distance(currentVehicle->transform.position(), goal) > 0.01f) {
                if (modifyMovementSpeedEnabled) {
                    const float throttle = currentHoverBoardController->getVerticalAxis();
                    // Eases toward the speed the throttle asks for: with 0.02 seconds and a
                    // modifyMovementSpeed of 5, full throttle lifts 1 to 1.1 in the first frame.
                    // The value is kept between rides.
                    speedMultiplier = lerp(speedMultiplier,
                            throttle > 0           ? maxMovementSpeed
                                    : throttle < 0 ? minMovementSpeed
                                                   : 1,
                            frameTime() * modifyMovementSpeed);
                }
                currentMovementSpeed = speedMultiplier * movementSpeed;
                transform& boardTransform = currentVehicle->transform;
                // moveToward stops at the goal, so a fast board cannot jump past it. The turn
                // depends on speed as well: at 10 metres a second and 0.02 seconds it covers 0.2
                // of the remaining angle.
                boardTransform.setPose(moveToward(boardTransform.position(), goal, frameTime() * currentMovementSpeed),
                        slerp(boardTransform.rotation(), facing, clamp01(frameTime() * currentMovementSpeed)));
                co_await nextFrame();
            }
            // Only once the point is reached does the board begin to turn toward the next piece.
            facing = segment.rotation() * rotationOffset;
        }
    }
    pickOrReleaseVehicle(false, true);
}
