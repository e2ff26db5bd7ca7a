#include "vehicles/driving/vehicleGravityControl.h"
#include "blocks/assignMissing.h"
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

void vehicleGravityControl::created() { assignMissing(object(), mainRigidbody, HUDManager); }

void vehicleGravityControl::start() {
    vector3 up = currentNormal;
    if (startWithNewGravity && !useVehicleRotation) up = newGravityToStart;
    else if (startWithNewGravity) {
        up = object().transform.up();
        rayHit below;
        if (adjustRotationToSurfaceFound && findSurface(object().transform.position(), -up, below, endless)) up = below.normal;
    }
    if (startWithNewGravity) setCustomNormal(up);
    else setUpDirection(up);
}

void vehicleGravityControl::switchedOn() { updateGravity(); }

void vehicleGravityControl::switchedOff() {
    rotateVehicleRoutine.stop(), colliderRoutine.stop();
    if (mainRigidbody) mainRigidbody->resetGravity();
}

// Up and weight

void vehicleGravityControl::setUpDirection(vector3 normal) {
    currentNormal = normalized(normal);
    updateGravity();
    setGravityNormalEvent(currentNormal);
}

void vehicleGravityControl::updateGravity() {
    if (!mainRigidbody) return;
    const bool pulls = useGravity && !gravityForcePaused && movementMode != movementModes::flying;
    mainRigidbody->setGravity(pulls ? currentNormal * (-9.8f * settings.gravityMultiplier) : vector3());
}

void vehicleGravityControl::setCustomNormal(vector3 normal) {
    rotateVehicleRoutine.stop();
    object().transform.setRotation(alignedToNormal(normalized(normal), object().transform));
    setUpDirection(normal);
}

vector3 vehicleGravityControl::centerOfMass() const {
    return settings.centerOfMass ? settings.centerOfMass->position() : object().transform.position();
}

float vehicleGravityControl::massRatio() const { return mainRigidbody->mass / std::max(settings.massDivider, 0.001f); }

bool vehicleGravityControl::findSurface(vector3 from, vector3 direction, rayHit& hit, float length) const {
    return findSolid(from, direction, hit, length, settings.layer, {&object().transform});
}

bool vehicleGravityControl::canDriveOn(const rayHit& hit) const { return !isDynamic(hit.body) && !isBorder(hit.object); }

bool vehicleGravityControl::isBorder(const ref<sceneObject>& o) const { return o && o->hasTag(settings.tagForBorders); }

void vehicleGravityControl::setSpeedEffect(bool state, const char* shakeName) const {
    if (vehicleCameraManager) vehicleCameraManager->usingBoost(state, shakeName);
}

void vehicleGravityControl::setMovementMode(movementModes next) {
    movementMode = next;
    powerActivated = movementMode == movementModes::flying;
    searchingSurface = movementMode != movementModes::regular;
    searchingNewSurfaceBelow = movementMode == movementModes::falling;
    waitsForStickRelease = searchingSurface;
    if (movementMode != movementModes::flying) searchAround = false;
    if (movementMode == movementModes::regular) {
        accelerating = false;
        if (gravityCenterCollider) gravityCenterCollider->setEnabled(false);
    }
    updateGravity();
}

// The driver flies

void vehicleGravityControl::activateGravityPower(vector3 gravityDirection, vector3 rightDirection) {
    if (!mainRigidbody) return;
    removeParent();
    rotateVehicleRoutine.stop();
    circumnavigableSurfaceFound = recalculatingSurface = false;
    forwardAxisMovement = normalized(gravityDirection);
    rightAxisCamera = rightDirection;
    setMovementMode(movementModes::flying);
    searchAround = gravityPowerActive = true;
    colliderRoutine = activateCollider();
    mainRigidbody->wakeUp();
    setSpeedEffect(true, "Regular Gravity Control");
    setGravityControlEnabledEvent(true);
}

routine vehicleGravityControl::activateCollider() {
    co_await seconds(0.2);
    if (searchingSurface && gravityCenterCollider) gravityCenterCollider->setEnabled(true);
}

void vehicleGravityControl::deactivateGravityPower() {
    if (movementMode == movementModes::regular && isUsingRegularGravity()) return;
    removeParent();
    circumnavigableSurfaceFound = recalculatingSurface = gravityPowerActive = false;
    setMovementMode(movementModes::regular);
    if (!isUsingRegularGravity()) rotateVehicleRoutine = rotateToSurface(regularGravity, 2, true);
    setSpeedEffect(false, "stopShake");
    setGravityControlEnabledEvent(false);
}

void vehicleGravityControl::changeGravityControlState(bool state) {
    gravityControlEnabled = state;
    if (!state && !OnGround) deactivateGravityPower();
    if (!state) accelerating = false;
}

void vehicleGravityControl::inputEnableOrDisableGravityControl(bool enableGravityControl) {
    if (!isEnabled() || !gravityControlEnabled || !settings.canUseGravityControl) return;  // off, for instance, while a rail leads it
    if (!enableGravityControl) return deactivateGravityPower();
    if (!pivot) return;
    vector3 ahead = pivot->forward();
    rayHit floor;
    if (OnGround && findSurface(centerOfMass(), -currentNormal, floor, settings.rayDistance) && dot(ahead, floor.normal) < 0.05f)
        ahead = normalized(projectOnPlane(ahead, floor.normal))
                + floor.normal * 0.05f;  // off the floor first: the view looks down on it, or a slope rises before it
    activateGravityPower(ahead, pivot->right());
}

void vehicleGravityControl::inputIncreasOrDecreaseGravitySpeed(bool increaseGravitySpeed) {
    if (!gravityControlEnabled || !settings.canUseGravityControl || !searchingSurface) return;
    accelerating = increaseGravitySpeed;
    setSpeedEffect(true, accelerating ? "Quick Gravity Control" : "Regular Gravity Control");
}

/// What it touches first on its flight draws it there, if it can land on it.
void vehicleGravityControl::setCollisionDetected(const collision& c) {
    if (!searchingSurface || !searchAround || c.contacts.empty()) return;
    if (isDynamic(c.otherBody) || !c.otherObject || !settings.layer.has(c.otherObject->layer()) || c.otherObject->hasTag("Player")) return;
    if (isBorder(c.otherObject)) return deactivateGravityPower();
    forwardAxisMovement = normalized(c.contacts.front().point - centerOfMass());
    searchAround = false;
}

// Each physics step

void vehicleGravityControl::step() {
    const bool isIdle = !gravityControlEnabled && movementMode == movementModes::regular && !rotating;
    if (!mainRigidbody || (isIdle && mainRigidbody->isAsleep())) return;
    if (powerActivated || gravityForcePaused) OnGround = false;
    else updateGroundContact();
    if (!OnGround) onGroundChecked = false;
    if (movementMode == movementModes::flying) fly();
    else if (movementMode == movementModes::falling) fall();
    else if (!OnGround && !gravityForcePaused) {
        const float fallSpeed = -dot(mainRigidbody->velocity(), object().transform.up());
        if (checkDownSpeedActive && shakeCameraOnHighFallSpeed && fallSpeed > minSpeedToShakeCamera
                && !std::exchange(fallShakesCamera, true))
            setSpeedEffect(true, "Regular Gravity Control");
        if (searchNewSurfaceOnHighFallSpeed && fallSpeed > settings.velocityToSearch && !isUsingRegularGravity() && !rotating) {
            setMovementMode(movementModes::falling);
            if (gravityCenterCollider) gravityCenterCollider->setEnabled(true);
            recalculatingSurface = circumnavigableSurfaceFound = false;
            setGravityControlEnabledEvent(true);
        }
    }
    if (movementMode == movementModes::regular && recalculatingSurface && (circumnavigableSurfaceFound || fatherDetected)) followSurface();
    if (rotating) mainRigidbody->setVelocity({});
    updateParent();
}

bool vehicleGravityControl::isNearRegularUp(vector3 normal) const { return angleBetween(normal, regularGravity) < 1; }

void vehicleGravityControl::updateGroundContact() {
    rayHit below;
    const bool hasFloor = findSurface(centerOfMass(), -currentNormal, below, settings.rayDistance),
               atBorder = hasFloor && isBorder(below.object);
    OnGround = hasFloor && !atBorder;
    if (atBorder) deactivateGravityPower();  // else who drives off the side of a wall lies on the edge of the world
    currentObjectBelowVehicle = OnGround ? below.object : nullptr;
    const bool isOnRegularFloor = OnGround && movementMode == movementModes::regular && !recalculatingSurface;
    if (isOnRegularFloor && isNearRegularUp(below.normal)) easeToRegularGravity();  // else its weight would pull it aside
    if (!OnGround || std::exchange(onGroundChecked, true)) return;
    if (std::exchange(fallShakesCamera, false)) setSpeedEffect(false, "stopShake");
    recalculatingSurface = (circumnavigableSurfaceFound || fatherDetected) && gravityPowerActive;
}

/// Back to the regular up, little by little.
void vehicleGravityControl::easeToRegularGravity() {
    if (gravityPowerActive || isUsingRegularGravity()) return;
    const vector3 next = slerp(currentNormal, regularGravity, clamp01(circumnavigateRotationSpeed * frameTime()));
    setUpDirection(isNearRegularUp(next) ? regularGravity : next);
}

/// No step may pass the floor.
static float lookAheadDistance(float radius, const rigidBody& body) {
    return std::max(radius, length(body.velocity()) * frameTime() * 1.5f);
}

void vehicleGravityControl::fly() {
    if (pivot) forwardAxisCamera = pivot->up(), rightAxisCamera = pivot->right();
    moveInTheAir(forwardAxisMovement * (settings.speed * massRatio() * 9.8f), settings.speed, massRatio(), forwardAxisMovement);
    rayHit ahead;
    if (findSurface(centerOfMass(), forwardAxisMovement, ahead, lookAheadDistance(settings.vehicleRadius, *mainRigidbody))
            || findSurface(centerOfMass(), mainRigidbody->velocity(), ahead, lookAheadDistance(0, *mainRigidbody)))  // steered aside
        land(ahead);
}

/// Steered over the floor that it falls to: never up again.
void vehicleGravityControl::fall() {
    if (pivot)
        forwardAxisCamera = projectOnPlane(pivot->forward(), currentNormal),
        rightAxisCamera = projectOnPlane(pivot->right(), currentNormal);
    moveInTheAir(mainRigidbody->velocity(), 1, 1, -currentNormal);
    rayHit below;
    if (findSurface(object().transform.position(), -currentNormal, below, lookAheadDistance(settings.vehicleRadius, *mainRigidbody)))
        land(below);
}

/// The driver steers across the way.
void vehicleGravityControl::moveInTheAir(vector3 targetVelocity, float steeringFactor, float accelerationFactor,
        vector3 movementDirection) {
    vector2 axisValues = actionManager ? actionManager->getPlayerMovementAxis() : vector2();
    waitsForStickRelease = waitsForStickRelease && axisValues.y > 0;
    if (waitsForStickRelease) axisValues.y = 0;  // else who drives ahead to a wall flies into the sky
    targetVelocity += withLengthAtMost(forwardAxisCamera * axisValues.y + rightAxisCamera * axisValues.x, 1)
            * (settings.speed * massRatio() * steeringFactor);
    if (accelerating) targetVelocity += forwardAxisMovement * (settings.accelerateSpeed * accelerationFactor);
    constexpr float maxSpeed = 40;
    const float directionSign = signOf(dot(targetVelocity, movementDirection));  // thrown the other way, it is slowed down, too
    if (const float speed = std::fabs(dot(targetVelocity, object().transform.up())); speed > maxSpeed)
        targetVelocity += movementDirection * (directionSign * (maxSpeed - speed));
    mainRigidbody->setVelocity(lerp(mainRigidbody->velocity(), targetVelocity, 2 * frameTime()));
}

/// A border catches it, and lets it down.
void vehicleGravityControl::land(const rayHit& hit) {
    if (isDynamic(hit.body)) return;
    mainRigidbody->setVelocity({});
    if (isBorder(hit.object)) return deactivateGravityPower();
    setMovementMode(movementModes::regular);
    circumnavigableSurfaceFound = hit.object->hasTag(settings.tagForCircumnavigate);
    if (hit.object->hasTag(settings.tagForMovingObjects)) addParent(hit.object);
    if (!(hit.normal == currentNormal)) rotateVehicleRoutine = rotateToSurface(hit.normal, 2, false);
    setSpeedEffect(false, "StopShake");
    setGravityControlEnabledEvent(false);
}

/// Round the planet, and over its ledges.
void vehicleGravityControl::followSurface() {
    rayHit surface;
    float speed = circumnavigateRotationSpeed;
    bool found = findSurface(centerOfMass(), -currentNormal, surface, OnGround ? settings.rayDistance + 0.05f : 10);
    const transform& ownTransform = object().transform;
    if (checkSurfaceBelowLedge && gravityAdherenceRaycastParent && surfaceBelowRaycastTransform) {
        gravityAdherenceRaycastParent->setLocalRotation(rotation::fromEuler(0,
                signedAngle(ownTransform.forward(), mainRigidbody->velocity(), ownTransform.up()), 0));
        rayHit floor, belowLedge;
        if (!findSurface(ownTransform.position() + ownTransform.up() * 0.1f, -ownTransform.up(), floor, 1)
                && findSurface(surfaceBelowRaycastTransform->position(), surfaceBelowRaycastTransform->forward(), belowLedge,
                        surfaceBelowLedgeRaycastDistance)) {
            surface = belowLedge;
            speed = belowLedgeRotationSpeed;
            found = true;
        }
    }
    const float factor = clamp01(speed * frameTime());
    constexpr float maxTilt = 30;
    if (!found && angleBetween(currentNormal, regularGravity) < maxTilt) {  // high above a roof it comes down as anywhere
        easeToRegularGravity();
        turnBody(currentNormal, factor);
    }
    if (!found) return removeParent();
    const bool isPlanet = surface.object->hasTag(settings.tagForCircumnavigate),
               isMovingSurface = surface.object->hasTag(settings.tagForMovingObjects);
    if (!canDriveOn(surface) || !(isPlanet || isMovingSurface)) return;
    if (isMovingSurface && !fatherDetected) addParent(surface.object);
    vector3 next = useLerpRotation ? lerp(currentNormal, surface.normal, factor) : slerp(currentNormal, surface.normal, factor);
    if (isNearRegularUp(next) && isNearRegularUp(surface.normal)) next = regularGravity;  // it comes down onto a roof as anywhere
    if (next == currentNormal && OnGround) return;
    if (turnBody(next, factor)) previousNormalDetected = surface.normal;
    if (isPlanet) mainRigidbody->setVelocity(rotation::between(currentNormal, next) * mainRigidbody->velocity());  // else it would fly off
    setUpDirection(next);
}

bool vehicleGravityControl::turnBody(vector3 up, float factor) {
    const transform& ownTransform = object().transform;
    if (angleBetween(previousNormalDetected, up) <= minAngleDifferenceToAdhereToSurface
            && angleBetween(ownTransform.up(), up) <= minAngleDifferenceToAdhereToSurface)
        return false;
    const rotation to = alignedToNormal(up, ownTransform);
    object().transform.setRotation(useLerpRotation ? lerp(ownTransform.rotation(), to, factor)
                                                   : slerp(ownTransform.rotation(), to, factor));
    return true;
}

// What carries it

void vehicleGravityControl::addParent(ref<sceneObject> obj) {
    const auto assigned = obj ? obj->get<parentAssignedSystem>() : nullptr;
    fatherDetected = assigned ? assigned->getAssignedParent() : obj;
    isCarried = bool(fatherDetected);
    if (HUDManager && isCarried) HUDManager->setVehicleAndCameraParent(&fatherDetected->transform);
}

void vehicleGravityControl::removeParent() {
    fatherDetected = previousSurfaceBelowVehicle = nullptr;
    if (std::exchange(isCarried, false) && HUDManager) HUDManager->setVehicleAndCameraParent(nullptr);
}

void vehicleGravityControl::updateParent() {
    if (isCarried && !fatherDetected) removeParent();  // it was destroyed
    const auto& below = currentObjectBelowVehicle;
    const bool followsSurface = (gravityPowerActive || circumnavigateCurrentSurfaceActive) && movementMode == movementModes::regular;
    const bool hasOtherParent = HUDManager && HUDManager->vehicleSetAsChildOfParent && !fatherDetected;
    const bool maySearchParent = checkSurfaceBelowOnRegularState && !gravityPowerActive && !hasOtherParent;
    if (!followsSurface && !maySearchParent) return;
    if (below) {
        if (followsSurface) circumnavigableSurfaceFound = below->hasTag(settings.tagForCircumnavigate);
        const bool isMovingSurface = below->hasTag(settings.tagForMovingObjects);
        if (isMovingSurface && below != previousSurfaceBelowVehicle) {
            previousSurfaceBelowVehicle = below;
            addParent(below);
            lastTimeParentFound.setToNow();
        } else if (!isMovingSurface && fatherDetected && !below->transform.isSameOrBelow(&fatherDetected->transform)) removeParent();
        if (followsSurface) recalculatingSurface = circumnavigableSurfaceFound || fatherDetected;
    } else {
        previousSurfaceBelowVehicle = nullptr;
        if (!followsSurface && fatherDetected && lastTimeParentFound.hasElapsed(timeToSetNullParentOnAir)) removeParent();
    }
}

// Turning

routine vehicleGravityControl::rotateToSurface(vector3 normal, float rotSpeed, bool keepsSpeed) {
    const scopedFlag turning(rotating, rotateVehicleRoutine);
    const vector3 previousVelocity = mainRigidbody->velocity();
    const rotation from = object().transform.rotation(), to = alignedToNormal(normal, object().transform);
    setUpDirection(normal);
    for (float t = 0; t < 1;) {
        t += gameTime().fixedStep * rotSpeed;
        object().transform.setRotation(slerp(from, to, t));
        mainRigidbody->setAngularVelocity({});
        co_await afterPhysicsStep();
    }
    rotating = false;
    if (keepsSpeed) mainRigidbody->setVelocity(previousVelocity);
}

void vehicleGravityControl::rotateVehicleToLandSurface(vector3 hitNormal) {
    pauseDownForce(false);
    rotateVehicleRoutine = rotateToSurface(hitNormal, 2, false);
}
