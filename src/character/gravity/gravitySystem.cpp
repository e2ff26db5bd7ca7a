// The character's up, and turning it to another.
#include "character/gravity/gravitySystem.h"
#include "abilities/powers/otherPowers.h"
#include "blocks/reparent.h"
#include "camera/playerCamera.h"
#include "character/gravity/parentAssignedSystem.h"
#include "character/gravity/zeroGravityRoomSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/physics/queries.h"

rotation alignedToNormal(vector3 normal, const transform& t) {
    const vector3 forward = cross(t.right(), normal);
    return rotation::looking(length(forward) > 0.001f ? forward : t.forward(), normal);  // onto a wall at one's side the way ahead stays
}

void gravitySystem::created() {
    playerTransform = &object().transform;
    if (playerCameraSceneObject) playerCameraTransform = &playerCameraSceneObject->transform;
    externalGravityCenter = &world().create("External Gravity Center", &object())->transform;
}

void gravitySystem::start() {
    if (!pivotCameraTransform) pivotCameraTransform = gravityCenter;  // who has no camera looks ahead
    if (!mainCameraTransform) mainCameraTransform = playerTransform;
    mainRigidbody->setFreezeRotation(true);

    if (startWithNewGravity && !usePlayerRotation) setNormal(newGravityToStart);
    else if (startWithNewGravity && !(playerTransform->up() == currentNormal)) {
        rayHit hit;
        const bool hasSurface =
                adjustRotationToSurfaceFound && findSolid(playerTransform->position(), -playerTransform->up(), hit, endless, layer);
        setNormal(hasSurface ? hit.normal : playerTransform->up());
    }
    if (startWithZeroGravityMode) setZeroGravityModeOnState(true);
    if (arrow && checkGravityArrowStateActive) arrow->setActive(false);
}

/// A turn under way is completed at once; a guided move is given up.
void gravitySystem::switchedOff() {
    if (world().isClearing()) return;
    playerControllerManager->letGo(playerController::held::fallDamage, this);
    setDirectionReticleShown(false);
    if (rotating) setNormal(teleportInProcess ? currentNormal : currentRotatingNormal);
    if (gravityCenter) gravityCenter->setLocalRotation({});
}

void gravitySystem::removedFromScene() {
    if (externalGravityCenter) world().destroy(&externalGravityCenter->object());
}

void gravitySystem::setCurrentNormal(vector3 normal) {
    currentNormal = currentRotatingNormal = surfaceNormal = normal;
    if (playerControllerManager) playerControllerManager->setCurrentNormalCharacter(normal);
}

void gravitySystem::alignToNormal(vector3 normal) {
    for (const auto& t : {playerTransform, playerCameraTransform})
        if (t) t->setRotation(alignedToNormal(normal, *t));
    setCurrentNormal(normal);
}

void gravitySystem::setNormal(vector3 normal) {
    cancelTurn();
    alignToNormal(normal);
    if (!isUsingRegularGravity()) gravityPowerActive = true;
    changeColor(!isUsingRegularGravity());
    forgetGravityZone();
}

void gravitySystem::changeGravityDirectionDirectly(vector3 newDirection, bool preserveVelocity) {
    const bool needsTurn = !(newDirection == currentRotatingNormal);
    if (rotating && !needsTurn) return;
    if (needsTurn && preserveVelocity) preserveVelocityForTurn(2);
    if (needsTurn || !preserveVelocity) mainRigidbody->setVelocity({});
    setFlightColliders(false);
    if (playerCameraManager) playerCameraManager->changeCameraFov(false);
    if (needsTurn) checkRotateToSurface(newDirection, rotateToSurfaceSpeed);
    changeColor(!(newDirection == regularGravity));
    setFlightAndNotify(flightState::none);
}

/// The next turn gives this velocity back at its end; in the middle of a turn, the one from before that.
void gravitySystem::preserveVelocityForTurn(float multiplier) {
    const vector3 velocity = preservingVelocity ? previousRigidbodyVelocity : mainRigidbody->velocity();
    cancelTurn();
    previousRigidbodyVelocity = velocity;
    extraMultiplierPreserveVelocity = multiplier;
    preservingVelocity = true;
}

// Turns of the whole character. A turn that is cut short gives its parents back, so that nothing is dragged along later.

void gravitySystem::checkRotateToSurface(vector3 normal, float rotSpeed) {
    cancelTurn();
    rotateCharacterState = turnAboutCenter(normal, rotSpeed);
}

void gravitySystem::checkRotateToSurfaceWithoutParent(vector3 normal, float rotSpeed) {
    cancelTurn();
    rotateCharacterState = turnAboutFeet(normal, rotSpeed);
}

void gravitySystem::beginTurn(vector3 normal) {
    currentRotatingNormal = normal;
    rotating = true;
}

void gravitySystem::beginTurnAbout(vector3 position, rotation orientation, vector3 normal) {
    beginTurn(normal);
    attach(externalGravityCenter, carrier());
    externalGravityCenter->setPose(position, orientation);
    setExternalGravityCenterAsParent();
    turnsAboutExternalCenter = true;
}

/// Who hangs elsewhere by now stays there.
void gravitySystem::endTurn() {
    rotating = false;
    updateFloatingNormal();  // now: a weightless room may let go of him before his next frame
    if (!std::exchange(turnsAboutExternalCenter, false)) return;
    for (const auto& t : {playerTransform, playerCameraTransform})
        if (t && t->parent() == externalGravityCenter) attach(t, carrier());
    attach(externalGravityCenter, playerTransform);
}

void gravitySystem::cancelTurn() {
    rotateCharacterState.stop();
    if (std::exchange(teleportInProcess, false)) setPlayerControlState(true);
    if (!rotating) return;
    endTurn();
    currentRotatingNormal = currentNormal;
    preservingVelocity = false;
}

/// Between two physics steps a body lags behind what turns it, so it is set upright at the end.
void gravitySystem::alignAndEndTurn(vector3 normal) {
    endTurn();
    alignToNormal(normal);
    playerControllerManager->resetGravityMultiplier();
    if (isUsingRegularGravity()) gravityPowerActive = false;
    if (!playerCameraManager) return;
    playerCameraManager->setLockedMainCameraTransformRotation(normal);
    if (zeroGravityModeOn || freeFloatingModeOn) playerCameraManager->stopShakeCamera();
}

/// Body or view, whichever faces the surface: who flew to a wall with his
/// side to it saw it lie across afterwards, and ahead was off its edge.
const transform& gravitySystem::headingSource(vector3 normal) {
    const auto facingAmount = [normal](const transform& t) { return length(cross(t.right(), normal)); };
    const bool viewLeads =
            angleBetween(cameraRig().up(), playerTransform->up()) < 1 && facingAmount(cameraRig()) > facingAmount(*playerTransform) + 0.01f;
    return viewLeads ? cameraRig() : *playerTransform;
}

routine gravitySystem::turnAboutCenter(vector3 normal, float speed) {
    beginTurnAbout(gravityCenter->position(), headingSource(normal).rotation(), normal);
    const bool turnsOver = angleBetween(externalGravityCenter->up(), normal) > 170;  // onto the ceiling the way ahead stays, too
    const rotation from = externalGravityCenter->rotation(), lean = gravityCenter->localRotation();
    const rotation to =
            turnsOver ? rotation::looking(externalGravityCenter->forward(), normal) : alignedToNormal(normal, *externalGravityCenter);
    for (float t = speed > 0 && (angleBetween(from, to) > 1 || angleBetween(cameraRig().up(), normal) > 1) ? 0 : 1; t < 1;) {
        const float lerpFactor = clamp01(frameTime() * speed / (1 - t));
        t += frameTime() * speed;
        externalGravityCenter->setRotation(slerp(from, to, t));
        gravityCenter->setLocalRotation(slerp(lean, {}, t));
        alignCameraRig(lerpFactor);
        resolveTurnOverlap();
        co_await nextFrame();
    }
    externalGravityCenter->setRotation(to);
    gravityCenter->setLocalRotation({});
    alignAndEndTurn(normal);
    if (std::exchange(preservingVelocity, false)) {
        co_await seconds(0.02);
        playerControllerManager->addExternalForce(previousRigidbodyVelocity * extraMultiplierPreserveVelocity);
    }
    checkOnGroundOrAirState();
}

/// Floating, the view leans other than the body; on a floor its horizon is level.
void gravitySystem::alignCameraRig(float lerpFactor) {
    if (!playerCameraTransform) return;
    const rotation toLevel = rotation::between(playerCameraTransform->up(), playerTransform->up());
    playerCameraTransform->setRotation(slerp(rotation(), toLevel, lerpFactor) * playerCameraTransform->rotation());
}

/// The body turns about its middle, to which a wall may be nearer than its feet or its head are.
void gravitySystem::resolveTurnOverlap() {
    const vector3 center = gravityCenter->position(), feet = playerTransform->position(),
                  head = feet + playerTransform->up() * playerControllerManager->currentHeight;
    for (vector3 end : {head, feet}) {
        const vector3 toEnd = end - center;
        rayHit wall;
        if (findSolid(center, toEnd, wall, length(toEnd), layer))
            externalGravityCenter->move(wall.normal * std::min(dot(wall.point - end, wall.normal), frameTime() * 5));
    }
}

routine gravitySystem::turnAboutFeet(vector3 normal, float speed) {
    beginTurn(normal);
    const rotation bodyFrom = playerTransform->rotation(), bodyTo = alignedToNormal(normal, *playerTransform);
    const rotation viewFrom = cameraRig().rotation(), viewTo = alignedToNormal(normal, cameraRig()), lean = gravityCenter->localRotation();
    for (float t = speed > 0 ? 0 : 1;;) {
        t += frameTime() * speed;
        playerTransform->setRotation(slerp(bodyFrom, bodyTo, t));
        if (playerCameraTransform) playerCameraTransform->setRotation(slerp(viewFrom, viewTo, t));
        gravityCenter->setLocalRotation(slerp(lean, {}, t));
        if (t >= 1) break;
        co_await nextFrame();
    }
    alignAndEndTurn(normal);
    if (std::exchange(preservingVelocity, false)) mainRigidbody->setVelocity(previousRigidbodyVelocity * 2);
}

void gravitySystem::checkRotateCharacter(vector3 normal) {
    if (!gravityCenter || (angleBetween(gravityCenter->up(), playerTransform->up()) == 0 && !isUsingRegularGravity())) return;
    rotateToSurfaceState = leanModel(normal);
}

routine gravitySystem::leanModel(vector3 normal) {
    const bool upright = normal == vector3::zero;
    const rotation from = upright ? gravityCenter->localRotation() : gravityCenter->rotation();
    const rotation to = upright ? rotation() : alignedToNormal(normal, *gravityCenter);
    for (float t = 0; t < 1;) {
        t += frameTime() * 3;
        if (upright) gravityCenter->setLocalRotation(slerp(from, to, t));
        else gravityCenter->setRotation(slerp(from, to, t));
        co_await nextFrame();
    }
}

// Ground and life

void gravitySystem::onGroundOrOnAir(bool isOnGround) {
    onGround = isOnGround;
    if (playerCameraManager) playerCameraManager->onGroundOrOnAir(isOnGround);
    if (!onGround) return;
    resetCameraEffects();
    turning = accelerating = false;
    playerControllerManager->resetGravityMultiplier();
    checkRotateCharacter({});
    if (!isUsingRegularGravity()) gravityPowerActive = true;
}

void gravitySystem::checkOnGroundOrAirState() { onGroundOrOnAir(playerControllerManager->playerOnGround); }

void gravitySystem::death(bool state) {
    dead = state;
    if (!dead) {  // the room that he still is in does not take him anew
        const auto& room = currentZeroGravityRoom;
        const bool hasOwnGravity = room && room->charactersAffectedByGravity && !room->roomHasRegularGravity && !room->roomHasZeroGravity;
        if (hasOwnGravity) changeGravityDirectionDirectlyInvertedValue(room->currentGravityDirection, true);
        return;
    }
    deactivateGravityPower();
    hovering = turning = false;
    checkRotateCharacter({});
}

bool gravitySystem::usesRunPower() const { return powers && powers->running; }

// Riding: character and camera rig hang on what carries them

void gravitySystem::attach(ref<transform> child, ref<transform> parent) {
    if (parent == playerTransform || parent == externalGravityCenter) reparentKeepingSize(child, parent);
    else attachToCarrier(child, parent);
}

void gravitySystem::setNewParent(ref<transform> newParent) {
    for (const auto& t : {playerTransform, playerCameraTransform})
        if (t) attach(t, newParent);
}

void gravitySystem::setFatherDetectedAsParent() {
    if (carrier()) setNewParent(carrier());
}

void gravitySystem::setCorrectParent() { setNewParent(carrier()); }

/// What was switched off carries nobody: he would be off with it.
ref<transform> gravitySystem::carrier() const {
    return fatherDetected && fatherDetected->isActiveInScene() ? &fatherDetected->transform : nullptr;
}

void gravitySystem::addParent(ref<sceneObject> newParent) {
    if (newParent)
        if (const auto assigned = newParent->get<parentAssignedSystem>()) newParent = assigned->getAssignedParent();
    fatherDetected = newParent;
    if (turnsAboutExternalCenter) attach(externalGravityCenter, carrier());
    else setCorrectParent();
}

void gravitySystem::removeParent() {
    previousSurfaceBelowPlayer = {};  // it may carry him again
    const bool wasCarried = !!fatherDetected;
    addParent({});
    recalculatingSurface |= wasCarried;  // it may have leant, and he with it
}

void gravitySystem::addObjectToCurrentZeroGravityRoomSystem(ref<sceneObject> newObject) {
    if (currentZeroGravityRoom) currentZeroGravityRoom->setObjectInsideState(newObject);
}
