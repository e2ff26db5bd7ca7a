#include "vehicles/models/vehicleGravityControl.h"
#include "blocks/fill.h"
#include "blocks/ground.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/parentAssignedSystem.h"
#include "input/inputActionManager.h"
#include "platform/physics/collider.h"
#include "platform/physics/collision.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/vehicleCameraController.h"

void vehicleGravityControl::created() { fillFrom(object(), mainRigidbody, HUDManager); }
void vehicleGravityControl::start() {
    vector3 up = currentNormal;
    if (startWithNewGravity && !useVehicleRotation) up = newGravityToStart;
    else if (startWithNewGravity) {
        up = object().transform.up();
        rayHit below;
        if (adjustRotationToSurfaceFound && findFloor(object().transform.position(), -up, below, endless)) up = below.normal;
    }
    if (startWithNewGravity) setCustomNormal(up);
    else setUp(up);
}
void vehicleGravityControl::switchedOn() { weigh(); }
void vehicleGravityControl::switchedOff() {
    rotateVehicleRoutine.stop(), colliderRoutine.stop();
    if (mainRigidbody) mainRigidbody->resetWeight();
}

// Up and weight

void vehicleGravityControl::setUp(vector3 normal) {
    currentNormal = normalized(normal);
    weigh();
    setGravityNormalEvent(currentNormal);
}
void vehicleGravityControl::weigh() {
    if (!mainRigidbody) return;
    const bool pulls = useGravity && !gravityForcePaused && way != ways::flying;
    mainRigidbody->setWeight(pulls ? currentNormal * (-9.8f * settings.gravityMultiplier) : vector3());
}
void vehicleGravityControl::setCustomNormal(vector3 normal) {
    rotateVehicleRoutine.stop();
    object().transform.setRotation(turnedToward(normalized(normal), object().transform));
    setUp(normal);
}
vector3 vehicleGravityControl::middle() const { return settings.centerOfMass ? settings.centerOfMass->position() : object().transform.position(); }
float vehicleGravityControl::mass() const { return mainRigidbody->mass / std::max(settings.massDivider, 0.001f); }
bool vehicleGravityControl::findFloor(vector3 from, vector3 to, rayHit& hit, float length) const { return findSolid(from, to, hit, length, settings.layer, {&object().transform}); }
bool vehicleGravityControl::isFloor(const rayHit& hit) const { return !isLoose(hit.body) && !isBorder(hit.object); }
bool vehicleGravityControl::isBorder(const ref<sceneObject>& o) const { return o && o->hasTag(settings.tagForBorders); }
void vehicleGravityControl::boostCamera(bool state, const char* shake) const { if (vehicleCameraManager) vehicleCameraManager->usingBoost(state, shake); }

void vehicleGravityControl::enter(ways next) {
    way = next;
    powerActivated = way == ways::flying;
    searchingSurface = way != ways::standing;
    searchingNewSurfaceBelow = way == ways::falling;
    drivesStill = searchingSurface;
    if (way != ways::flying) searchAround = false;
    if (way == ways::standing) {
        accelerating = false;
        if (gravityCenterCollider) gravityCenterCollider->setEnabled(false);
    }
    weigh();
}

// The driver flies

void vehicleGravityControl::activateGravityPower(vector3 gravityDirection, vector3 rightDirection) {
    if (!mainRigidbody) return;
    removeParent();
    rotateVehicleRoutine.stop();
    circumnavigableSurfaceFound = recalculatingSurface = false;
    forwardAxisMovement = normalized(gravityDirection);
    rightAxisCamera = rightDirection;
    enter(ways::flying);
    searchAround = gravityPowerActive = true;
    colliderRoutine = activateCollider();
    mainRigidbody->wakeUp();
    boostCamera(true, "Regular Gravity Control");
    setGravityControlEnabledEvent(true);
}
routine vehicleGravityControl::activateCollider() {
    co_await seconds(0.2);
    if (searchingSurface && gravityCenterCollider) gravityCenterCollider->setEnabled(true);
}
void vehicleGravityControl::deactivateGravityPower() {
    if (way == ways::standing && isUsingRegularGravity()) return;
    removeParent();
    circumnavigableSurfaceFound = recalculatingSurface = gravityPowerActive = false;
    enter(ways::standing);
    if (!isUsingRegularGravity()) rotateVehicleRoutine = rotateToSurface(regularGravity, 2, true);
    boostCamera(false, "stopShake");
    setGravityControlEnabledEvent(false);
}
void vehicleGravityControl::changeGravityControlState(bool state) {
    gravityControlEnabled = state;
    if (!state && !OnGround) deactivateGravityPower();
    if (!state) accelerating = false;
}
void vehicleGravityControl::inputEnableOrDisableGravityControl(bool enableGravityControl) {
    if (!isEnabled() || !gravityControlEnabled || !settings.canUseGravityControl) return;       // a rail has it, perhaps
    if (!enableGravityControl) return deactivateGravityPower();
    if (!pivot) return;
    vector3 ahead = pivot->forward();
    rayHit floor;
    if (OnGround && findFloor(middle(), -currentNormal, floor, settings.rayDistance) && dot(ahead, floor.normal) < 0.05f)
        ahead = normalized(projectOnPlane(ahead, floor.normal)) + floor.normal * 0.05f;         // off the floor first: the view looks down on it, or a slope rises before it
    activateGravityPower(ahead, pivot->right());
}
void vehicleGravityControl::inputIncreasOrDecreaseGravitySpeed(bool increaseGravitySpeed) {
    if (!gravityControlEnabled || !settings.canUseGravityControl || !searchingSurface) return;
    accelerating = increaseGravitySpeed;
    boostCamera(true, accelerating ? "Quick Gravity Control" : "Regular Gravity Control");
}
/// What it touches first on its flight draws it there, if it can land on it.
void vehicleGravityControl::setCollisionDetected(const collision& c) {
    if (!searchingSurface || !searchAround || c.contacts.empty()) return;
    if (isLoose(c.body) || !c.object || !settings.layer.has(c.object->layer()) || c.object->hasTag("Player")) return;
    if (isBorder(c.object)) return deactivateGravityPower();
    forwardAxisMovement = normalized(c.contacts.front().point - middle());
    searchAround = false;
}

// Each physics step

void vehicleGravityControl::step() {
    const bool isAtRest = !gravityControlEnabled && way == ways::standing && !rotating;
    if (!mainRigidbody || (isAtRest && mainRigidbody->isAsleep())) return;
    if (powerActivated || gravityForcePaused) OnGround = false;
    else feelGround();
    if (!OnGround) onGroundChecked = false;
    if (way == ways::flying) fly();
    else if (way == ways::falling) fall();
    else if (!OnGround && !gravityForcePaused) {
        const float down = -dot(mainRigidbody->velocity(), object().transform.up());
        if (checkDownSpeedActive && shakeCameraOnHighFallSpeed && down > minSpeedToShakeCamera && !std::exchange(shaking, true)) boostCamera(true, "Regular Gravity Control");
        if (searchNewSurfaceOnHighFallSpeed && down > settings.velocityToSearch && !isUsingRegularGravity() && !rotating) {
            enter(ways::falling);
            if (gravityCenterCollider) gravityCenterCollider->setEnabled(true);
            recalculatingSurface = circumnavigableSurfaceFound = false;
            setGravityControlEnabledEvent(true);
        }
    }
    if (way == ways::standing && recalculatingSurface && (circumnavigableSurfaceFound || fatherDetected)) adhere();
    if (rotating) mainRigidbody->setVelocity({});
    checkParent();
}
bool vehicleGravityControl::isLevel(vector3 normal) const { return angleBetween(normal, regularGravity) < 1; }

void vehicleGravityControl::feelGround() {
    rayHit below;
    const bool stands = findFloor(middle(), -currentNormal, below, settings.rayDistance), atBorder = stands && isBorder(below.object);
    OnGround = stands && !atBorder;
    if (atBorder) deactivateGravityPower();    // else who drives off the side of a wall lies on the edge of the world
    currentObjectBelowVehicle = OnGround ? below.object : nullptr;
    const bool leftCurve = OnGround && way == ways::standing && !recalculatingSurface;
    if (leftCurve && isLevel(below.normal)) levelOut();   // else its weight would pull it aside
    if (!OnGround || std::exchange(onGroundChecked, true)) return;
    if (std::exchange(shaking, false)) boostCamera(false, "stopShake");
    recalculatingSurface = (circumnavigableSurfaceFound || fatherDetected) && gravityPowerActive;
}

/// Back to the regular up, little by little.
void vehicleGravityControl::levelOut() {
    if (gravityPowerActive || isUsingRegularGravity()) return;
    const vector3 next = slerp(currentNormal, regularGravity, clamp01(circumnavigateRotationSpeed * frameTime()));
    setUp(isLevel(next) ? regularGravity : next);
}

/// No step may pass the floor.
static float reach(float radius, const rigidBody& body) { return std::max(radius, length(body.velocity()) * frameTime() * 1.5f); }
void vehicleGravityControl::fly() {
    if (pivot) forwardAxisCamera = pivot->up(), rightAxisCamera = pivot->right();
    moveInTheAir(forwardAxisMovement * (settings.speed * mass() * 9.8f), settings.speed, mass(), forwardAxisMovement);
    rayHit ahead;
    if (findFloor(middle(), forwardAxisMovement, ahead, reach(settings.vehicleRadius, *mainRigidbody))) land(ahead);
}
/// Steered over the floor that it falls to: never up again.
void vehicleGravityControl::fall() {
    if (pivot) forwardAxisCamera = projectOnPlane(pivot->forward(), currentNormal), rightAxisCamera = projectOnPlane(pivot->right(), currentNormal);
    moveInTheAir(mainRigidbody->velocity(), 1, 1, -currentNormal);
    rayHit below;
    if (findFloor(object().transform.position(), -currentNormal, below, reach(settings.vehicleRadius, *mainRigidbody))) land(below);
}
/// The driver steers across the way.
void vehicleGravityControl::moveInTheAir(vector3 newVel, float speedMultiplier, float massMultiplier, vector3 movementDirection) {
    vector2 axisValues = actionManager ? actionManager->getPlayerMovementAxis() : vector2();
    drivesStill = drivesStill && axisValues.y > 0;
    if (drivesStill) axisValues.y = 0;         // else who drives ahead to a wall flies into the sky
    newVel += withLengthAtMost(forwardAxisCamera * axisValues.y + rightAxisCamera * axisValues.x, 1) * (settings.speed * mass() * speedMultiplier);
    if (accelerating) newVel += forwardAxisMovement * (settings.accelerateSpeed * massMultiplier);
    constexpr float fastest = 40;
    const float side = signOf(dot(newVel, movementDirection));         // thrown the other way, it is slowed down, too
    if (const float own = std::fabs(dot(newVel, object().transform.up())); own > fastest) newVel += movementDirection * (side * (fastest - own));
    mainRigidbody->setVelocity(lerp(mainRigidbody->velocity(), newVel, 2 * frameTime()));
}
/// A border catches it, and lets it down.
void vehicleGravityControl::land(const rayHit& hit) {
    if (isLoose(hit.body)) return;
    mainRigidbody->setVelocity({});
    if (isBorder(hit.object)) return deactivateGravityPower();
    enter(ways::standing);
    circumnavigableSurfaceFound = hit.object->hasTag(settings.tagForCircumnavigate);
    if (hit.object->hasTag(settings.tagForMovingObjects)) addParent(hit.object);
    if (!(hit.normal == currentNormal)) rotateVehicleRoutine = rotateToSurface(hit.normal, 2, false);
    boostCamera(false, "StopShake");
    setGravityControlEnabledEvent(false);
}

/// Round the planet, and over its ledges.
void vehicleGravityControl::adhere() {
    rayHit surface;
    float speed = circumnavigateRotationSpeed;
    bool found = findFloor(middle(), -currentNormal, surface, OnGround ? settings.rayDistance + 0.05f : 10);
    const transform& own = object().transform;
    if (checkSurfaceBelowLedge && gravityAdherenceRaycastParent && surfaceBelowRaycastTransform) {
        gravityAdherenceRaycastParent->setLocalRotation(rotation::fromEuler(0, signedAngle(own.forward(), mainRigidbody->velocity(), own.up()), 0));
        rayHit edge, beyond;
        if (!findFloor(own.position() + own.up() * 0.1f, -own.up(), edge, 1)
            && findFloor(surfaceBelowRaycastTransform->position(), surfaceBelowRaycastTransform->forward(), beyond, surfaceBelowLedgeRaycastDistance)) {
            surface = beyond;
            speed = belowLedgeRotationSpeed;
            found = true;
        }
    }
    const float share = clamp01(speed * frameTime());
    constexpr float slanted = 30;
    if (!found && angleBetween(currentNormal, regularGravity) < slanted) {             // high above a roof it comes down as anywhere
        levelOut();
        turnBody(currentNormal, share);
    }
    if (!found) return removeParent();
    const bool round = surface.object->hasTag(settings.tagForCircumnavigate), moving = surface.object->hasTag(settings.tagForMovingObjects);
    if (!isFloor(surface) || !(round || moving)) return;
    if (moving && !fatherDetected) addParent(surface.object);
    vector3 next = useLerpRotation ? lerp(currentNormal, surface.normal, share) : slerp(currentNormal, surface.normal, share);
    if (isLevel(next) && isLevel(surface.normal)) next = regularGravity;               // it comes down onto a roof as anywhere
    if (next == currentNormal && OnGround) return;
    if (turnBody(next, share)) previousNormalDetected = surface.normal;
    if (round) mainRigidbody->setVelocity(rotation::between(currentNormal, next) * mainRigidbody->velocity());     // else it would fly off
    setUp(next);
}
bool vehicleGravityControl::turnBody(vector3 up, float share) {
    const transform& own = object().transform;
    if (angleBetween(previousNormalDetected, up) <= minAngleDifferenceToAdhereToSurface && angleBetween(own.up(), up) <= minAngleDifferenceToAdhereToSurface) return false;
    const rotation to = turnedToward(up, own);
    object().transform.setRotation(useLerpRotation ? lerp(own.rotation(), to, share) : slerp(own.rotation(), to, share));
    return true;
}

// What carries it

void vehicleGravityControl::addParent(ref<sceneObject> obj) {
    const auto named = obj ? obj->get<parentAssignedSystem>() : nullptr;
    fatherDetected = named ? named->getAssignedParent() : obj;
    isCarried = bool(fatherDetected);
    if (HUDManager && isCarried) HUDManager->setVehicleAndCameraParent(&fatherDetected->transform);
}
void vehicleGravityControl::removeParent() {
    fatherDetected = previousSurfaceBelowVehicle = nullptr;
    if (std::exchange(isCarried, false) && HUDManager) HUDManager->setVehicleAndCameraParent(nullptr);
}
void vehicleGravityControl::checkParent() {
    if (isCarried && !fatherDetected) removeParent();          // it was destroyed
    const auto& below = currentObjectBelowVehicle;
    const bool keepsTo = (gravityPowerActive || circumnavigateCurrentSurfaceActive) && way == ways::standing;
    const bool belongsToOther = HUDManager && HUDManager->vehicleSetAsChildOfParent && !fatherDetected;
    const bool looksForOne = checkSurfaceBelowOnRegularState && !gravityPowerActive && !belongsToOther;
    if (!keepsTo && !looksForOne) return;
    if (below) {
        if (keepsTo) circumnavigableSurfaceFound = below->hasTag(settings.tagForCircumnavigate);
        const bool moving = below->hasTag(settings.tagForMovingObjects);
        if (moving && below != previousSurfaceBelowVehicle) {
            previousSurfaceBelowVehicle = below;
            addParent(below);
            lastTimeParentFound.set();
        } else if (!moving && fatherDetected && !below->transform.isSameOrBelow(&fatherDetected->transform)) removeParent();
        if (keepsTo) recalculatingSurface = circumnavigableSurfaceFound || fatherDetected;
    } else {
        previousSurfaceBelowVehicle = nullptr;
        if (!keepsTo && fatherDetected && lastTimeParentFound.isOver(timeToSetNullParentOnAir)) removeParent();
    }
}

// Turning

routine vehicleGravityControl::rotateToSurface(vector3 normal, float rotSpeed, bool keepsSpeed) {
    const whileRunning turning(rotating, rotateVehicleRoutine);
    const vector3 previousVelocity = mainRigidbody->velocity();
    const rotation from = object().transform.rotation(), to = turnedToward(normal, object().transform);
    setUp(normal);
    for (float t = 0; t < 1;) {
        t += gameTime().fixedStep * rotSpeed;
        object().transform.setRotation(slerp(from, to, t));
        mainRigidbody->setAngularVelocity({});
        co_await afterStep();
    }
    rotating = false;
    if (keepsSpeed) mainRigidbody->setVelocity(previousVelocity);
}
void vehicleGravityControl::rotateVehicleToLandSurface(vector3 hitNormal) {
    pauseDownForce(false);
    rotateVehicleRoutine = rotateToSurface(hitNormal, 2, false);
}
