// The limp body: its bones are things that fall, and the character follows its hips.
#include "character/gravity/artificialObjectGravity.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/zeroGravityRoomSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "damage/ragdoll/ragdollBuilder.h"
#include "input/playerInputManager.h"
#include "melee/grab/grabbedObjectState.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"

using held = playerController::held;

/// Against what pulls his limbs: on a planet they lie on its side.
vector3 ragdollActivator::upDirection() const {
    const auto ownGravity = hipsRigidbody ? hipsRigidbody->object().get<artificialObjectGravity>() : nullptr;
    const vector3 pull = ownGravity ? ownGravity->gravityAt(hipsRigidbody->object().transform.position()) : vector3();
    if (!(pull == vector3::zero)) return -normalized(pull);
    return gravityManager ? gravityManager->getRegularGravity() : vector3::up;
}

/// Upright, but looking the same way.
rotation ragdollActivator::uprightRotation(rotation orientation) const {
    const vector3 ahead = projectOnPlane(orientation * vector3::forward, upDirection());
    return rotation::looking(length(ahead) > 0.01f ? ahead : projectOnPlane(orientation * vector3::up, upDirection()), upDirection());
}

float ragdollActivator::hipsSpeed() const { return hipsRigidbody && isRagdollActive() ? length(hipsRigidbody->velocity()) : 0; }

bool ragdollActivator::isOwnCollider(const ref<collider>& c) const { return c == mainCollider || contains(colliderBodyParts, c); }

void ragdollActivator::enableOrDisableRagdoll(bool value) {
    if (!value) {
        if (isRagdollActive()) setTransitionToAnimation();
    } else if (!isRagdollActive()) {
        if (ragdollAdded) setTransitionToRagdoll();
    } else if ((sedateActive || playerState == healthState::dead) && !tagForColliders.empty())
        for (const auto& c : colliderBodyParts)
            if (c) c->object().setTag(tagForColliders);
}

/// The figure stays in its place and falls, whatever becomes of the character that it belongs to.
void ragdollActivator::setTransitionToRagdoll() {
    if (mainAnimator) {
        if (mainAnimator->isEnabled()) mainAnimator->advance(0.1f);
        mainAnimator->play("Limp");  // as others see it in a room
        mainAnimator->setEnabled(false);
    }
    transform &figure = characterBody->transform, &hips = *rootMotionTransform;
    const vector3 position = figure.position(), size = figure.worldScale(), hipsPosition = hips.position();
    const rotation figureRotation = figure.rotation(), hipsRotation = hips.rotation();
    figure.setFollowsParent(false);
    figure.setLocalScale(size);
    figure.setPose(position, uprightRotation(figureRotation));
    hips.setPose(hipsPosition, hipsRotation);

    if (playerControllerManager) {
        playerControllerManager->hold(held::capsule, this);
        playerControllerManager->activateOrDeactivateStrafeMode(false);
    } else if (mainCollider) mainCollider->setEnabled(false);
    setState(playerState, ragdollState::ragdolled);
    previouslyRagdolled = true;
    lastTimeRagdolled.setToNow();
    lastTimeNotCarried.setToNow();
    setKinematic(false);
    setManagersDownState(true);
    if (!healthManager) return;
    healthManager->setSliderOwnerDownedState(true);
    healthManager->changePlaceToShootPosition(true);  // who lies is aimed at lower down
}

void ragdollActivator::followHips() {
    placeCharacter(rootMotionTransform->position(), mainTransform->rotation());
    if (!hipsRigidbody) return;
    const vector3 velocity = hipsRigidbody->velocity();
    const float excessSpeed = -dot(velocity, upDirection()) - maxRagdollVelocity;
    if (excessSpeed > 0) hipsRigidbody->setVelocity(velocity + upDirection() * excessSpeed);
}

/// The player steers the limp body: with each step, or more frames a second would push it harder.
void ragdollActivator::step() {
    if (!canMoveCharacterOnRagdollState || !isRagdollActive()) return;
    if (!hipsRigidbody || !playerInput || !mainCameraTransform) return;
    playerInput->setIgnorePlayerIsDeadOnCameraAxisState(true);
    if (playerControllerManager) playerControllerManager->letGo(held::look, this);
    const vector2 axis = playerInput->getRealMovementAxisInputAnyType();
    hipsRigidbody->addForce((mainCameraTransform->forward() * axis.y + mainCameraTransform->right() * axis.x)
                    * moveCharacterOnRagdollStateForceAmount,
            moveCharacterOnRagdollStateForceMode);
}

void ragdollActivator::unpinHips() {
    if (ragdollExternalParent && rootMotionTransform && skeleton) {
        rootMotionTransform->setParent(&skeleton->transform);
        if (hipsRigidbody) hipsRigidbody->setKinematic(false);
    }
    ragdollExternalParent = {};
}

// Bones: limp they fall, animated they cost nothing

/// Who fights on over a fallen foe neither climbs him nor is held up by him.
static void ignorePlayerColliders(const std::vector<ref<collider>>& limbs) {
    for (const auto& character : world().all<playerController>())
        if (const auto playerCollider = character->getMainCollider(); playerCollider && !character->isCharacterUsedByAI())
            for (const auto& limb : limbs)
                if (limb) playerCollider->ignore(limb);
}

void ragdollActivator::setKinematic(bool state) {
    if (!state) prepareLimbVelocities();
    if (!state && usedByAI) ignorePlayerColliders(colliderBodyParts);
    if (!state && savedBoneSettings.empty())
        for (std::size_t i = 0; i < colliderBodyParts.size(); ++i) {
            const auto body = i < rigidbodyBodyParts.size() ? rigidbodyBodyParts[i] : nullptr;
            const auto& c = colliderBodyParts[i];
            savedBoneSettings.push_back({c ? c->object().layer() : 0, c ? c->object().tag() : "", !body || body->useGravity});
        }
    for (std::size_t i = 0; i < colliderBodyParts.size(); ++i) setBoneAnimated(i, state);
    if (state) savedBoneSettings.clear();
    else pushAllBodyParts = false;
}

/// Given by a zone or a room while the limb was limp.
static void endOwnGravity(sceneObject& limb) {
    const auto state = limb.get<grabbedObjectState>();
    if (state && state->currentZeroGravityRoom) state->currentZeroGravityRoom->removeObjectFromRoom(&limb);
    if (const auto own = limb.get<artificialObjectGravity>()) own->removeJustGravityComponent();
}

void ragdollActivator::setBoneAnimated(std::size_t bone, bool state) {
    const ref<collider>& c = colliderBodyParts[bone];
    const ref<rigidBody> body = bone < rigidbodyBodyParts.size() ? rigidbodyBodyParts[bone] : nullptr;
    if (!c) return;
    if (!body) {
        if (mainCollider) mainCollider->ignore(c);
        return;
    }
    if (state) {
        if (bone < savedBoneSettings.size()) {
            const boneSettings& saved = savedBoneSettings[bone];
            endOwnGravity(c->object());
            c->object().setLayer(saved.layer);
            c->object().setTag(saved.tag);
            body->setUseGravity(saved.useGravity);
        }
        c->setEnabled(false);
        body->setEnabled(false);
        body->setKinematic(true);
        return;
    }
    if (!usedByAI) c->object().setLayer(layerIndexNamed("Ignore Raycast"));
    else if (playerState != healthState::fallen && !tagForColliders.empty()) c->object().setTag(tagForColliders);
    body->setKinematic(false);
    body->setEnabled(true);
    c->setEnabled(true);
    if (playerControllerManager && playerControllerManager->isPlayerOnZeroGravityMode()) {
        body->setUseGravity(false);
        if (gravityManager) gravityManager->addObjectToCurrentZeroGravityRoomSystem(&body->object());
    } else if (overrideNotUseGraviytOnRagdollActive) body->setUseGravity(false);
    else if (overrideUseGraviytOnRagdollActive) body->setUseGravity(true);
    body->setVelocity(platformVelocity + (applyForceOnRagdollActive ? initialLimbVelocity(*body) : vector3()));
}

/// The part nearest to the hit flies off with its force.
void ragdollActivator::prepareLimbVelocities() {
    closestPart = {};
    float nearest = 100;
    for (const auto& body : rigidbodyBodyParts) {
        if (!body) continue;
        const float away = distance(body->object().transform.position(), damagePos);
        if (away < nearest) nearest = away, closestPart = body;
    }
    const auto ahead = [&] { return mainCameraTransform ? mainCameraTransform->forward() : mainTransform->forward(); };
    if (playerControllerManager && playerControllerManager->isPlayerOnZeroGravityMode()
            && angleBetween(-mainTransform->forward(), damageDirection) < 0.1f)
        damageDirection = ahead();
    damageVelocity = damageDirection * extraForceOnRagdoll;
    if (damageVelocity == vector3::zero) damageVelocity = playerVelocity / 1.75f;
    if (!isFinite(damageVelocity)) damageVelocity = ahead();
}

vector3 ragdollActivator::initialLimbVelocity(const rigidBody& limb) const {
    return pushAllBodyParts        ? damageDirection * (extraForceOnRagdoll * 0.5f)
            : &limb == closestPart ? damageVelocity
                                   : playerVelocity / 1.75f;
}

/// Nothing has weight where gravity is off, and a limb with a gravity of its own is pulled by that one alone.
void ragdollActivator::enableOrDisableRagdollGravityState(bool state) {
    const bool isWeightless =
            overrideNotUseGraviytOnRagdollActive || (playerControllerManager && playerControllerManager->isPlayerOnZeroGravityMode());
    for (const auto& body : rigidbodyBodyParts)
        if (body) body->setUseGravity(state && !isWeightless && !body->object().get<artificialObjectGravity>());
    // switched on, it stays on after he gets up; switched off, it comes back then
    for (auto& saved : savedBoneSettings) saved.useGravity |= state;
}

void ragdollActivator::setVelocityToRagdollInDirection(vector3 forceDirection) {
    for (const auto& body : rigidbodyBodyParts)
        if (body) body->setVelocity(forceDirection);
}

void ragdollActivator::ignoreCollisionWithBodyColliderList(const std::vector<ref<collider>>& colliderList) {
    for (const auto& own : colliderBodyParts)
        for (const auto& other : colliderList)
            if (own && other) own->ignore(other);
}

void ragdollActivator::setImpactReceivedInfo(vector3 impactVelocity, ref<collider> impactCollider) {
    if (!ragdollCanReceiveDamageOnImpact || !isRagdollActive() || isOwnCollider(impactCollider) || !healthManager) return;
    if (isCarried()) return;  // lifted up, his limbs swing like whips
    const float speed = length(impactVelocity);
    if (!lastTimeRagdolled.hasElapsed(minTimeToReceiveDamageOnImpact) || speed <= minVelocityToReceiveDamageOnImpact
            || !lastTimeDamageOnImpact.hasElapsed(minTimToReceiveImpactDamageAgain))
        return;
    lastTimeDamageOnImpact.setToNow();
    healthManager->takeConstantDamage(speed * receiveDamageOnImpactMultiplier);
}

// What the builder has made, in its order: parents first

void ragdollActivator::setCharacterBody(ref<sceneObject> newCharacterBody, ref<animator> currentAnimator) {
    characterBody = newCharacterBody;
    if (!currentAnimator) return;
    rootMotionTransform = currentAnimator->bone(bodyBone::hips);
    hipsRigidbody = rootMotionTransform ? rootMotionTransform->object().get<rigidBody>() : nullptr;
    headTransform = currentAnimator->bone(bodyBone::head);
    leftFootTransform = currentAnimator->bone(bodyBone::leftFoot);
    rightFootTransform = currentAnimator->bone(bodyBone::rightFoot);
}

void ragdollActivator::setBodyColliderList() {
    colliderBodyParts.clear();
    if (mainRagdollBuilder)
        for (const auto& b : mainRagdollBuilder->bones) colliderBodyParts.push_back(b->boneCollider);
}

void ragdollActivator::setBodyRigidbodyList() {
    rigidbodyBodyParts.clear();
    if (mainRagdollBuilder)
        for (const auto& b : mainRagdollBuilder->bones) rigidbodyBodyParts.push_back(b->boneRigidbody);
}

void ragdollActivator::setBodyParts() {
    bodyParts.clear();
    if (!mainRagdollBuilder) return;
    for (const auto& b : mainRagdollBuilder->bones) {
        if (!b->boneTransform) continue;
        const auto part = std::make_shared<bodyPart>();
        part->name = b->boneTransform->object().name;
        part->transform = b->boneTransform;
        bodyParts.push_back(part);
    }
}
