// The character's up, and turning it to another.
#include "character/gravity/gravitySystem.h"
#include "abilities/powers/otherPowers.h"
#include "blocks/ground.h"
#include "camera/playerCamera.h"
#include "character/gravity/parentAssignedSystem.h"
#include "character/gravity/zeroGravityRoomSystem.h"
#include "character/locomotion/playerController.h"
#include "platform/physics/sphereCollider.h"

rotation turnedToward(vector3 normal, const transform& t) {
    const vector3 forward = cross(t.right(), normal);
    return rotation::looking(length(forward) > 0.001f ? forward : t.forward(), normal);  // onto a wall at one's side the way ahead stays
}

void gravitySystem::created() {
    playerTransform = &object().transform;
    if (playerControllerManager) normalGravityMultiplier = playerControllerManager->gravityMultiplier;
}

void gravitySystem::start() {
    if (playerCameraSceneObject) playerCameraTransform = &playerCameraSceneObject->transform;
    if (!pivotCameraTransform) pivotCameraTransform = gravityCenter;  // who has no camera looks ahead
    if (!mainCameraTransform) mainCameraTransform = playerTransform;
    mainRigidbody->setFreezeRotation(true);
    externalGravityCenter = &world().create("External Gravity Center", &object())->transform;
    for (const auto& t : {playerTransform, playerCameraTransform}) if (t) t->setOutlivesParent(true);

    if (startWithNewGravity && !usePlayerRotation) setNormal(newGravityToStart);
    else if (startWithNewGravity && !(playerTransform->up() == currentNormal)) {
        rayHit hit;
        const bool surface = adjustRotationToSurfaceFound && castRay(playerTransform->position(), -playerTransform->up(), hit, endless, layer);
        setNormal(surface ? hit.normal : playerTransform->up());
    }
    if (startWithZeroGravityMode) setZeroGravityModeOnState(true);
    currentRotatingNormal = currentNormal;
    if (arrow && checkGravityArrowStateActive) arrow->setActive(false);
}

void gravitySystem::becomeUp(vector3 normal) {
    currentNormal = normal;
    if (playerControllerManager) playerControllerManager->currentNormal = normal;
}
void gravitySystem::setNormal(vector3 normal) {
    for (const auto& t : {playerTransform, playerCameraTransform}) if (t) t->setRotation(turnedToward(normal, *t));
    becomeUp(normal);
    if (!isUsingRegularGravity()) gravityPowerActive = true;
    changeColor(!isUsingRegularGravity());
    currentSetGravityManager = {};
    currentRotatingNormal = currentNormal;
}

void gravitySystem::changeGravityDirectionDirectly(vector3 newDirection, bool preserveVelocity) {
    if (rotating) return;
    engage(false);
    searchingSurface = searchingNewSurfaceBelow = searchAround = false;
    const bool turns = !(newDirection == currentNormal);
    if (preserveVelocity && turns) {
        previousRigidbodyVelocity = mainRigidbody->velocity();
        preservingVelocity = true;
        extraMultiplierPreserveVelocity = 2;
    }
    if (turns || !preserveVelocity) mainRigidbody->setVelocity({});
    setFlightColliders(false);
    if (playerCameraManager) playerCameraManager->changeCameraFov(false);
    if (turns) checkRotateToSurface(newDirection, rotateToSurfaceSpeed);
    changeColor(!(newDirection == regularGravity));
}

// Turns of the whole character. A turn that is cut short gives its parents back, so that nothing is dragged along later.

void gravitySystem::checkRotateToSurface(vector3 normal, float rotSpeed) {
    stopTurn();
    rotateCharacterState = turnAboutCenter(normal, rotSpeed);
}
void gravitySystem::checkRotateToSurfaceWithoutParent(vector3 normal, float rotSpeed) {
    stopTurn();
    rotateCharacterState = turnAboutFeet(normal, rotSpeed);
}
void gravitySystem::beginTurnAbout(vector3 place, rotation turned) {
    hang(externalGravityCenter, {});
    externalGravityCenter->setPose(place, turned);
    setExternalGravityCenterAsParent();
    turnsAboutOuterCenter = true;
}
void gravitySystem::endTurn() {
    rotating = false;
    if (!std::exchange(turnsAboutOuterCenter, false)) return;
    setCorrectParent();
    if (externalGravityCenter) hang(externalGravityCenter, playerTransform);
}
void gravitySystem::stopTurn() {
    rotateCharacterState.stop();
    if (rotating) endTurn();
    if (std::exchange(teleportInProcess, false)) setPlayerControlState(true);
}
void gravitySystem::finishTurn(vector3 normal) {
    endTurn();
    becomeUp(normal);
    playerControllerManager->gravityMultiplier = normalGravityMultiplier;
    if (isUsingRegularGravity()) gravityPowerActive = false;
    if (!playerCameraManager) return;
    playerCameraManager->setLockedMainCameraTransformRotation(normal);
    if (zeroGravityModeOn || freeFloatingModeOn) playerCameraManager->stopShakeCamera();
}

routine gravitySystem::turnAboutCenter(vector3 normal, float speed) {
    currentRotatingNormal = normal;
    beginTurnAbout(gravityCenter->position(), playerTransform->rotation());
    rotating = true;
    const rotation from = externalGravityCenter->rotation(), to = turnedToward(normal, *externalGravityCenter), lean = gravityCenter->localRotation();
    for (float t = speed > 0 && (angleBetween(from, to) > 1 || angleBetween(rig().up(), normal) > 1) ? 0 : 1; t < 1;) {
        const float share = clamp01(frameTime() * speed / (1 - t));
        t += frameTime() * speed;
        externalGravityCenter->setRotation(slerp(from, to, t));
        gravityCenter->setLocalRotation(slerp(lean, {}, t));
        alignRig(share);
        keepTurningBodyOutOfWalls();
        co_await nextFrame();
    }
    externalGravityCenter->setRotation(to);
    alignRig(1);
    gravityCenter->setLocalRotation({});
    finishTurn(normal);
    if (std::exchange(preservingVelocity, false)) {
        co_await seconds(0.02);
        playerControllerManager->addExternalForce(previousRigidbodyVelocity * extraMultiplierPreserveVelocity);
    }
    checkOnGroundOrAirState();
}
/// Floating, the view leans other than the body; on a floor its horizon is level.
void gravitySystem::alignRig(float share) {
    if (!playerCameraTransform) return;
    const rotation level = rotation::between(playerCameraTransform->up(), playerTransform->up());
    playerCameraTransform->setRotation(slerp(rotation(), level, share) * playerCameraTransform->rotation());
}
/// The body turns about its middle, to which a wall may be nearer than its feet or its head are.
void gravitySystem::keepTurningBodyOutOfWalls() {
    const vector3 middle = gravityCenter->position(), feet = playerTransform->position(), head = feet + playerTransform->up() * playerControllerManager->currentHeight;
    for (vector3 end : {head, feet}) {
        const vector3 way = end - middle;
        rayHit wall;
        if (findSolid(middle, way, wall, length(way), layer)) externalGravityCenter->move(-normalized(way) * std::min(length(way) - wall.distance, frameTime() * 5));
    }
}
routine gravitySystem::turnAboutFeet(vector3 normal, float speed) {
    currentRotatingNormal = normal;
    rotating = true;
    const rotation body = playerTransform->rotation(), bodyTo = turnedToward(normal, *playerTransform);
    const rotation view = rig().rotation(), viewTo = turnedToward(normal, rig()), lean = gravityCenter->localRotation();
    for (float t = speed > 0 ? 0 : 1;;) {
        t += frameTime() * speed;
        playerTransform->setRotation(slerp(body, bodyTo, t));
        if (playerCameraTransform) playerCameraTransform->setRotation(slerp(view, viewTo, t));
        gravityCenter->setLocalRotation(slerp(lean, {}, t));
        if (t >= 1) break;
        co_await nextFrame();
    }
    finishTurn(normal);
    if (std::exchange(preservingVelocity, false)) mainRigidbody->setVelocity(previousRigidbodyVelocity * 2);
}

void gravitySystem::checkRotateCharacter(vector3 normal) {
    if (!gravityCenter || (angleBetween(gravityCenter->up(), playerTransform->up()) == 0 && !isUsingRegularGravity())) return;
    rotateToSurfaceState = leanModel(normal);
}
routine gravitySystem::leanModel(vector3 normal) {
    const bool upright = normal == vector3::zero;
    const rotation from = upright ? gravityCenter->localRotation() : gravityCenter->rotation();
    const rotation to = upright ? rotation() : turnedToward(normal, *gravityCenter);
    for (float t = 0; t < 1;) {
        t += frameTime() * 3;
        if (upright) gravityCenter->setLocalRotation(slerp(from, to, t));
        else gravityCenter->setRotation(slerp(from, to, t));
        co_await nextFrame();
    }
}

// Ground and life

void gravitySystem::onGroundOrOnAir(bool state) {
    onGround = state;
    if (playerCameraManager) playerCameraManager->onGroundOrOnAir(state);
    if (!onGround) return;
    if (playerCameraManager) {
        playerCameraManager->stopShakeCamera();
        playerCameraManager->changeCameraFov(false);
    }
    turning = accelerating = false;
    const bool follows = gravityPowerActive || circumnavigateCurrentSurfaceActive || (zeroGravityModeOn && checkCircumnavigateSurfaceOnZeroGravity);
    recalculatingSurface = (circumnavigableSurfaceFound || fatherDetected) && follows;
    if (recalculatingSurface) surfaceNormal = currentNormal;
    playerControllerManager->gravityMultiplier = normalGravityMultiplier;
    checkRotateCharacter({});
    if (!isUsingRegularGravity()) gravityPowerActive = true;
}
void gravitySystem::checkOnGroundOrAirState() { onGroundOrOnAir(playerControllerManager->playerOnGround); }
void gravitySystem::death(bool state) {
    dead = state;
    if (!dead) return;
    deactivateGravityPower();
    hovering = turning = false;
    checkRotateCharacter({});
}
bool gravitySystem::isFastRunning() const { return powers && powers->running; }

// Riding: character and camera rig hang on what carries them

/// Worked out from parent to parent, a thing's size would drift and after some hundred changes explode: it is rounded.
void gravitySystem::hang(ref<transform> thing, ref<transform> on) {
    const vector3 size = thing->worldScale(), outer = on ? on->worldScale() : vector3::one;
    thing->setParent(on);
    const auto own = [](float its, float above) { return above == 0 ? its : std::round(its * 1000) / 1000 / above; };
    thing->setLocalScale({own(size.x, outer.x), own(size.y, outer.y), own(size.z, outer.z)});
}
void gravitySystem::setNewParent(ref<transform> newParent) {
    for (const auto& t : {playerTransform, playerCameraTransform}) if (t) hang(t, newParent);
}
void gravitySystem::setFatherDetectedAsParent() { if (fatherDetected) setNewParent(&fatherDetected->transform); }
void gravitySystem::setCorrectParent() { setNewParent(fatherDetected ? ref<transform>(&fatherDetected->transform) : nullptr); }
void gravitySystem::addParent(ref<sceneObject> newParent) {
    if (newParent) if (const auto assigned = newParent->get<parentAssignedSystem>()) newParent = assigned->getAssignedParent();
    fatherDetected = newParent;
    if (rotating && turnsAboutOuterCenter) hang(externalGravityCenter, fatherDetected ? ref<transform>(&fatherDetected->transform) : nullptr);
    else setCorrectParent();
}
void gravitySystem::removeParent() {
    fatherDetected = {};
    if (rotating && turnsAboutOuterCenter) hang(externalGravityCenter, {});
    else setNullParent();
}
void gravitySystem::addObjectToCurrentZeroGravityRoomSystem(ref<sceneObject> newObject) { if (currentZeroGravityRoom) currentZeroGravityRoom->addObjectToRoom(newObject); }
