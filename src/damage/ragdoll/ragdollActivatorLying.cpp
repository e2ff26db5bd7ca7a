// What a fallen body does: it waits for the death menu or for its time to rise, blends into the clip, and stands.
#include "blocks/easedMove.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "character/traversal/swimTriggerSystem.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"

using held = playerController::held;

/// After so many seconds he counts as lying still, even on something that moves or in an endless fall.
constexpr float longestTumble = 10;
/// A living player slips out of the arms of a friend who carries him on and on.
constexpr float longestCarried = 5;

void ragdollActivator::frame() {
    if (isRagdollActive()) followHips();
    if (playerState == healthState::dead) updateDead();
    else if (playerState == healthState::fallen) updateFallen();
    else if (enableBehaviour && currentState == ragdollState::animated) updateAwaitingControl();
}

void ragdollActivator::updateDead() {
    if (activateRagdollAfterDeath && !isRagdollActive() && lastTimeDeadActive.hasElapsed(delayToActivateRagdollAfterDeath))
        pushCharacterWithoutForceAfterDeath();
    if (usedByAI) return;
    rayHit ground;
    const vector3 bodyPosition = (rootMotionTransform ? rootMotionTransform : mainTransform)->position();
    onGround = hipsSpeed() < maxVelocityToGetUp && findSolid(bodyPosition + upDirection(), -upDirection(), ground, 2.7f, layer);
    if (onGround && !dropCamera && isFirstPerson() && mainCameraTransform) dropOrPickCamera(dropCamera = true);
    if (!waitsForDeathMenu || (checkPlayerOnGroundToGetUp && !onGround && !lastTimeDeadActive.hasElapsed(longestTumble))) return;
    deadMenuTimer -= frameTime();
    if (deadMenuTimer > 0) return;
    waitsForDeathMenu = false;
    eventOnDeath();
}

void ragdollActivator::updateFallen() {
    if (sedateActive) {
        const bool sleepsOn = sedateUntilReceiveDamageState && usedByAI;  // a player could not go on
        if (!sleepsOn && lastTimeSedated.hasElapsed(currentSedateDuration)) stopSedateStateRoutine();
        return;
    }
    if (comesToInWater && !checkGetUpPaused && isInWater()) return quickGetUp();
    onGround = hipsSpeed() < maxVelocityToGetUp;
    if (!isCarried()) lastTimeNotCarried.setToNow();
    const bool slipsFree = !usedByAI && lastTimeNotCarried.hasElapsed(longestCarried);
    const bool mayRise = checkGetUpPaused ? slipsFree : onGround || lastTimeRagdolled.hasElapsed(longestTumble);
    if (!mayRise) return;
    float& remaining = usedCustomGetUpTimeActive ? customGetUpTime : deadMenuTimer;
    remaining -= frameTime();
    if (remaining <= 0) getUp();
}

bool ragdollActivator::isInWater() const {
    return std::ranges::any_of(overlapSphere(rootMotionTransform->position(), 0.1f), [](const ref<collider>& c) {
        const auto water = c->object().get<swimTriggerSystem>();
        return water && water->swimZoneActive;
    });
}

/// On its feet, or nearly so.
void ragdollActivator::updateAwaitingControl() {
    if (lastTimeStateEnabled.hasElapsed(0.5)) resetGetUpAnimations();
    if (lastTimeStateEnabled.hasElapsed(getUpDelay)) restoreControl();
}

// Rising

/// From now on a clip moves the body, and the pose in which it lay fades.
void ragdollActivator::setTransitionToAnimation() {
    setKinematic(true);
    for (const auto& part : bodyParts) {
        part->storedPosition = part->transform->position();
        part->storedRotation = part->transform->rotation();
    }
    ragdolledHipPosition = rootMotionTransform->position();
    if (headTransform) ragdolledHeadPosition = headTransform->position();
    if (leftFootTransform && rightFootTransform)
        ragdolledFeetPosition = (leftFootTransform->position() + rightFootTransform->position()) / 2;
    ragdollingEndTime.setToNow();
    setState(healthState::alive, ragdollState::blendToAnim);
    const rotation hipsRotation = rootMotionTransform->rotation();
    placeRisingBody();
    // the camera follows them, and the clip moves them only with the next frame
    rootMotionTransform->setPose(ragdolledHipPosition, hipsRotation);
    if (!mainAnimator) return;
    const bool onBack = dot(rootMotionTransform->directionToWorld(bellyDirection), upDirection()) > 0;
    mainAnimator->setEnabled(true);
    mainAnimator->setBool(onBack ? getUpFromBackAnimatorID : getUpFromBellyAnimatorID, true);
}

void ragdollActivator::lateFrame() {
    if (currentState != ragdollState::blendToAnim) return;
    const auto blendElapsed = static_cast<float>(ragdollingEndTime.elapsed()) - animatedToGetUpTransitionTime;
    transform& figure = characterBody->transform;
    if (blendElapsed <= 0 && headTransform && leftFootTransform && rightFootTransform) {  // it rises the way it lies
        const vector3 lyingDirection = projectOnPlane(ragdolledHeadPosition - ragdolledFeetPosition, upDirection());
        const vector3 animatedDirection =
                projectOnPlane(headTransform->position() - (leftFootTransform->position() + rightFootTransform->position()) / 2,
                        upDirection());
        if (length(lyingDirection) > 0.1f && length(animatedDirection) > 0.1f)
            figure.setRotation(uprightRotation(rotation::about(upDirection(), signedAngle(animatedDirection, lyingDirection, upDirection()))
                    * figure.rotation()));
    }
    const vector3 position = standSurface ? standSurface->pointToWorld(standPosition) : standPosition;
    for (const auto& part : bodyParts) part->storedPosition += position - figure.position();  // he may be taken along
    figure.setPosition(position);
    placeCharacter(position, uprightRotation(figure.rotation()));
    const float ragdollWeight = ragdollToAnimatedBlendTime > 0 ? clamp01(1 - blendElapsed / ragdollToAnimatedBlendTime)
            : blendElapsed > 0                                 ? 0.f
                                                               : 1.f;
    blendBones(ragdollWeight);
    if (ragdollWeight > 0) return;
    setPlayerToRegularState();
    setState(healthState::alive, ragdollState::animated, true);
}

/// The hips come from where they lay; the others only turn.
void ragdollActivator::blendBones(float ragdollWeight) {
    std::vector<rotation> animatedRotations;
    for (const auto& part : bodyParts) animatedRotations.push_back(part->transform->rotation());
    for (std::size_t i = 0; i < bodyParts.size(); ++i) {
        const bodyPart& part = *bodyParts[i];
        if (part.transform == rootMotionTransform)
            part.transform->setPosition(lerp(part.transform->position(), part.storedPosition, ragdollWeight));
        part.transform->setRotation(slerp(animatedRotations[i], part.storedRotation, ragdollWeight));
    }
}

/// The animated figure is back in its character, which collides again.
void ragdollActivator::setPlayerToRegularState() {
    transform& figure = characterBody->transform;
    placeCharacter(figure.position(), uprightRotation(figure.rotation()));
    figure.setFollowsParent(true);
    figure.setLocalPose(figureLocalPose.position, figureLocalPose.orientation);
    figure.setLocalScale(figureLocalPose.scale);
    if (playerControllerManager) playerControllerManager->letGo(held::capsule, this);
    else if (mainCollider) mainCollider->setEnabled(true);
    if (cameraManager) cameraManager->death(false, typeOfDeath == deathType::ragdoll);
    if (healthManager) healthManager->changePlaceToShootPosition(playerControllerManager && playerControllerManager->isCrouching());
    lastTimeStateEnabled.setToNow();
}

void ragdollActivator::placeCharacter(vector3 position, rotation orientation) {
    mainTransform->setPose(position, orientation);
    if (mainRigidbody) mainRigidbody->setVelocity({});  // without its shape it would only gather speed
}

// Where it can stand

void ragdollActivator::placeRisingBody() {
    standPosition = findStandPosition(rootMotionTransform->position());
    rayHit ground;
    standSurface = findSolid(standPosition + upDirection() * 0.3f, -upDirection(), ground, 0.5f, layer)
            ? ref<transform>(&ground.object->transform)
            : nullptr;
    characterBody->transform.setPosition(standPosition);
    if (standSurface) standPosition = standSurface->pointToLocal(standPosition);  // it may carry the body on
}

/// On the ground below, or beside it: nobody gets up inside a wall, nor on the other side of a thin roof that he floats under.
vector3 ragdollActivator::findStandPosition(vector3 hips) {
    rayHit ground, roof;
    const vector3 up = upDirection();
    const auto* capsule = dynamic_cast<const capsuleCollider*>(mainCollider.get());
    const float height = capsule ? capsule->height() : 1.8f;
    const bool isBelowRoof = findSolid(hips, up, roof, height, layer);
    const vector3 from = hips + up * (isBelowRoof ? std::min(roof.distance / 2, 0.2f) : 0.2f);
    if (!findSolid(from, -up, ground, 1.7f, layer)) return isBelowRoof ? roof.point - up * (height + 0.1f) : hips - up * 0.15f;
    const vector3 below = ground.point;
    if (canStandAt(below)) return below;
    const vector3 ahead = uprightRotation(mainTransform->rotation()) * vector3::forward;
    for (float away = 0.2f; away < 1.5f; away += 0.2f)
        for (float angle = 0; angle < 360; angle += 45) {
            const vector3 offset = rotation::about(up, angle) * ahead * away;
            rayHit wall;
            if (findSolid(from, offset, wall, away, layer) || !findSolid(from + offset, -up, ground, 1.7f, layer)) continue;
            if (canStandAt(ground.point)) return ground.point;
        }
    return below;
}

bool ragdollActivator::canStandAt(vector3 feet) const {
    const auto* capsule = dynamic_cast<const capsuleCollider*>(mainCollider.get());
    const float radius = capsule ? capsule->radius() : 0.3f, height = capsule ? capsule->height() : 1.8f;
    for (const auto& c :
            overlapCapsule(feet + upDirection() * (radius + 0.2f), feet + upDirection() * (height - radius), radius * 0.95f, layer))
        if (!c->isTrigger && !isOwnCollider(c)) return false;
    return true;
}

// The eyes of who dies in first person

void ragdollActivator::dropOrPickCamera(bool isDropped) {
    const vector3 from = mainTransform->pointToLocal(mainCameraTransform->position());
    if (isDropped) originalFirtPersonPivotPosition = mainCameraTransform->localPosition();
    dropOrPickCameraMovement = isDropped ? moveCamera(from, {from.x, 0.3f, from.z})
                                         : moveCamera(mainCameraTransform->localPosition(), originalFirtPersonPivotPosition);
}

routine ragdollActivator::moveCamera(vector3 from, vector3 to) {
    easedMove levelling = easedMove::atSpeed(1, 3);
    for (float t = 0; t < 1;) {
        t += frameTime() * 3;
        localCameraPosition = lerp(from, to, t);
        if (!dropCamera) mainCameraTransform->setLocalRotation(slerp(mainCameraTransform->localRotation(), {}, levelling.nextLerpFactor()));
        co_await nextFrame();
    }
    if (!dropCamera) checkDrawWeaponsWhenResurrect();
}

/// Rig and steps move the camera too: the last word is here.
void ragdollActivator::beforeDrawing() {
    if (dropCamera) mainCameraTransform->setPosition(mainTransform->pointToWorld(localCameraPosition));  // a lift takes both along
    else if (dropOrPickCameraMovement.running()) mainCameraTransform->setLocalPosition(localCameraPosition);
}
