/*
 * Turns contacts of the vehicle's body into consequences, and later takes the vehicle apart.
 * collisionEntered drops contacts that do not count, then throws passengers, hurts the vehicle and
 * hurts what was struck, each behind its own speed threshold. Hits are built by makeHit and leave
 * through applyDamage::checkHealth. destroyVehicle first shuts down the seats and mounted guns,
 * then stops the hub's body and lets the pieces fly; updateWreck waits, fades them and removes the
 * rest. The destroyed flag keeps further contacts out.
 */
#include "blocks/getFrom.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"
#include "damage/breaking/breakableObject.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/collision.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/hub/vehicleController.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "weapons/projectiles/projectileSystem.h"
#include "world/map/mapObjectInformation.h"

// What a crash does to the vehicle, to what it hits and to who is in it; and how it blows apart.

void vehicleHUDManager::collisionEntered(const collision& c) {
    // Needs the main body itself, not one attached to it. Without a mainRigidbody this is false,
    // so the code below may divide by its mass.
    const bool isOwnBody = mainRigidbody && c.own && c.own->body() == mainRigidbody;
    if (destroyed || c.contacts.empty() || !isOwnBody) return;
    if (c.otherObject && c.otherObject->get<projectileSystem>()) return;                      // an arrow hurts by itself, and is no crash
    // Landing spares the vehicle its own damage; passengers can still be thrown and whatever it
    // lands on can still be hurt.
    const bool isLanding = vehicleGravitymanager && vehicleGravitymanager->searchingSurface;  // on any corner: no crash
    if (mainVehicleController) mainVehicleController->setCollisionDetected(c);
    if (vehicleGravitymanager) vehicleGravitymanager->setCollisionDetected(c);
    const vector3 contact = c.contacts.front().point, position = object().transform.position(),
                  contactDirection = normalized(contact - position);
    const float speed = length(c.relativeVelocity);
    // Read before anybody is thrown, so that the last step goes by who was aboard at the impact.
    const bool hasPassengers = passengersOnVehicle;

    if (hasPassengers && launchDriverOnCollision && speed > minCollisionVelocityToLaunch) {
        // From the vehicle's origin toward the contact, tilted by the offset. With the contact 2 m
        // straight ahead and an offset of 2 up, people fly forward and up at 45 degrees. The
        // length becomes extraCollisionForce, but at least 1.
        const vector3 direction = normalized(contact + object().transform.directionToWorld(launchDirectionOffset) - position);
        launchCharacterOnVehicleCollision(direction * std::max(extraCollisionForce, 1.f), speed);
    }
    // people and crates hardly stop it
    const float impactSpeed =
            speed * (c.otherBody && !c.otherBody->isKinematic ? std::min(c.otherBody->mass / mainRigidbody->mass, 1.f) : 1);
    // A loose body slows the vehicle by its share of the mass: a crate of 150 against a vehicle of
    // 1500 turns a speed of 20 into 2. Heavier, kinematic or bodiless obstacles count in full.
    if (receiveDamageFromCollision && !isLanding && impactSpeed > minVelocityToDamageCollision) takeCrashDamage(contact, impactSpeed);
    if (damageObjectsOnCollision) damageHitObject(c, speed);
    if (hasPassengers && IKDrivingManager) IKDrivingManager->setCollisionForceDirectionToPassengers(contactDirection * speed);
}

void vehicleHUDManager::takeCrashDamage(vector3 contact, float speed) {
    // A multiplier of zero or less counts as 1, so an unset one does not cancel the damage: speed
    // 30 gives 15 at 0.5, and 30 at 0.
    const float amount =
            (useCurrentVelocityAsDamage ? speed : defaultDamageCollision) * (collisionDamageMultiplier > 0 ? collisionDamageMultiplier : 1);
    const hitInfo hit = makeHit(amount, normalized(contact - object().transform.position()), contact);
    if (showDebugLogCollisions) logInformation("Collision Damage To Apply: " + toText(hit.damageAmount), this);
    applyDamage::checkHealth(&object(), hit);
}

/// By the speed that it had: whoever stops it is hurt.
void vehicleHUDManager::damageHitObject(const collision& c, float relativeSpeed) {
    const float vehicleSpeed = length(c.ownVelocity);
    if (showDebugLogCollisions) {
        logInformation("Collision Relative Velocity: " + toText(relativeSpeed), this);
        logInformation("Vehicle Velocity: " + toText(vehicleSpeed), this);
    }
    // Both speeds must be above their limits. With 20 for each, a parked vehicle rammed at 30
    // hurts nobody, while one at 25 meeting something that comes at 10 deals 35 times the
    // multiplier.
    if (relativeSpeed <= minCollisionVelocityToDamage || vehicleSpeed <= minVehicleVelocityToDamage || !c.otherObject) return;
    hitInfo hit = makeHit(relativeSpeed * damageMultiplierOnCollision, c.contacts.front().normal, c.contacts.front().point);
    hit.ignoreShield = ignoreShieldOnCollision;
    hit.damageTypeID = damageTypeID;
    if (showDebugLogCollisions) logInformation("Collision Damage To Apply: " + toText(hit.damageAmount), this);
    const auto hitObject = c.otherObject;
    applyDamage::checkHealth(hitObject, hit);
    if (useRemoteEventOnObjectsFound) remoteEventSystem::callEvents(getFrom<remoteEventSystem>(hitObject), remoteEventNameList);
    // Lets the victim's ragdoll pass through the solid parts of the vehicle instead of being
    // shoved about by them.
    if (const auto ragdoll = partOf(hitObject, &playerComponentsManager::mainRagdollActivator); ragdoll && ignoreRagdollCollider)
        ragdoll->ignoreCollisionWithBodyColliderList(colliderParts);
}

/// Whoever has a ragdoll is thrown out as one; others just stand outside.
void vehicleHUDManager::launchCharacterOnVehicleCollision(vector3 collisionDirection, float collisionVelocity) {
    if (!IKDrivingManager) return;
    // When the vehicle can be driven remotely its driver is neither put out nor hurt; other
    // passengers are.
    const auto remoteDriver = IKDrivingManager->canBeDrivenRemotely ? IKDrivingManager->driver() : nullptr;
    for (const auto& character : IKDrivingManager->getPassengerSceneObjectList()) {
        if (!character || character == remoteDriver) continue;
        // The seat is given up before the push, so that the character is no longer held by it when
        // the force arrives.
        putOut(character);
        if (const auto ragdoll = partOf(character, &playerComponentsManager::mainRagdollActivator)) {
            if (ignoreRagdollCollider) ragdoll->ignoreCollisionWithBodyColliderList(colliderParts);
            ragdoll->pushFullCharacter(collisionDirection);
        }
        // Checked again, because putting out and pushing run other code that may have removed the
        // character.
        if (!applyDamageToDriver || !character) continue;
        hitInfo hit = makeHit(useCollisionVelocityAsDamage ? collisionVelocity : collisionDamageAmount, collisionDirection,
                character->transform.position());
        hit.ignoreShield = ignoreShieldOnLaunch;
        applyDamage::checkHealth(character, hit);
    }
}

void vehicleHUDManager::debugLaunchCharacterOnVehicleCollision() {
    if (!passengersOnVehicle || !launchDriverOnCollision) return;
    // The debug position stands in for the way from the vehicle to the contact. It is taken in
    // world axes, while the offset turns with the vehicle.
    const vector3 launchDirection = normalized(debugLaunchCharacterPosition + object().transform.directionToWorld(launchDirectionOffset))
            * std::max(extraCollisionForce, 1.f);
    logInformation("thrown toward " + toText(launchDirection.x) + " " + toText(launchDirection.y) + " " + toText(launchDirection.z), this);
    launchCharacterOnVehicleCollision(launchDirection, debugLaunchCharacterSpeed);
}

// The end

void vehicleHUDManager::destroyVehicleAtOnce() {
    // Seats are emptied before the object goes, whichever of the two ways below removes it.
    removeAllPassengers();
    if (IKDrivingManager) IKDrivingManager->destroyVehicle();
    else world().destroy(&object());
}

void vehicleHUDManager::destroyVehicle(vector3 damagePosition) {
    // Events and shutdowns below can remove this object, so the ref is asked again before members
    // are used after them.
    const auto ownRef = ref<vehicleHUDManager>(this);
    if (selfDestructionActivated) activateSelfDestruction();  // stops the countdown again
    const transform& ownTransform = object().transform;
    const auto hubs = object().allBelow<vehicleHUDManager>();  // its own, and those of guns on it
    // Collected while people are still seated, from the mounted guns too; enablePieceCollider
    // needs them later, when the seats may be empty.
    std::vector<ref<collider>> passengerColliders;             // before they fly
    for (const auto& hub : hubs)
        if (hub->IKDrivingManager)
            for (const auto& character : hub->IKDrivingManager->getPassengerSceneObjectList())
                if (character) passengerColliders.push_back(character->get<collider>());
    disableUnlockedCursor();
    // Marks the guns' hubs destroyed before their health is killed below, so applyHit turns away
    // what still reaches them and they set off no explosion of their own.
    for (const auto& gun : hubs)
        if (gun && gun != ownRef) gun->disableWithoutExplosion();
    if (IKDrivingManager) IKDrivingManager->disableVehicle();
    // Shutting down may have removed or switched off the vehicle; then there is no wreck to make.
    if (!ownRef || !object().isActiveInScene()) return;
    // With destroyed set this finds no driver, so listeners hear that driving has ended before the
    // pieces fly.
    updateOccupancy();
    for (const auto& mountedHealth : object().allBelow<health>())
        if (mountedHealth && !mountedHealth->objectIsCharacter) mountedHealth->killCharacter();  // guns have their own

    if (const auto blast = world().copy(destroyedParticles, ownTransform.position(), ownTransform.rotation()))
        blast->transform.setParent(&object().transform);
    if (destroyedSource) destroyedSource->playOnce(destroyedSound);
    // The hub stays where it blew up; the pieces get bodies of their own in launchPiece.
    if (mainRigidbody) {
        mainRigidbody->setVelocity({});
        mainRigidbody->setKinematic(true);
    }
    // Colliders without a renderer would stay behind as unseen obstacles to the flying pieces.
    for (const auto& part : colliderWithoutMeshesParts)
        if (part) part->setEnabled(false);
    for (const auto& piece : vehiclePartInfoList) {
        if (!piece->mainRenderer || !piece->mainRenderer->isEnabled() || !piece->vehiclePartSceneObject) continue;
        // rendererParts is the list that updateWreck fades, so preparing it makes sense only if
        // the pieces are to be removed.
        if (fadeVehiclePiecesOnDestroyed && removePiecesWhenDestroyed)
            breakableObject::prepareFade(*piece->mainRenderer, destroyedMeshShader, rendererParts);
        piece->vehiclePartSceneObject->setLayer(layerIndexNamed("Ignore Raycast"));
        // With custom parts the ordinary pieces are still prepared for fading and moved to the
        // other layer, but stay in place.
        if (useCustomVehiclePartsToDestroy) continue;
        enablePieceCollider(*piece, passengerColliders);
        launchPiece(*piece, damagePosition, vehicleExplosionForce, vehicleExplosionRadius, vehicleExplosionForceMode);
    }
    if (useCustomVehiclePartsToDestroy) {
        for (const auto& piece : customVehiclePartsListToDestroy) {
            if (!piece->vehiclePartSceneObject) continue;
            if (piece->addCollider) enablePieceCollider(*piece, passengerColliders);
            launchPiece(*piece, damagePosition, customVehiclePartsExplosionForce, customVehiclePartsExplosionRadius,
                    customVehiclePartsExplosionForceMode);
        }
        if (useEventOnCustomVehicleParts) eventOnCustomVehicleParts();
    }
    if (ownRef && mapInformationManager) mapInformationManager->removeMapObject();
    if (ownRef) callEventOnDestroyed();
}

/// What is mounted on a truck does not burst once more.
void vehicleHUDManager::disableWithoutExplosion() {
    // A second call ends here, so the event for the destruction is not sent twice from this
    // method.
    if (std::exchange(destroyed, true)) return;
    vehicleDisabled = true;
    if (IKDrivingManager) IKDrivingManager->shutDown();
    callEventOnDestroyed();
}

// Callers must have checked vehiclePartSceneObject. The body must stop being kinematic before the
// force is added, since a kinematic body does not react to forces.
void vehicleHUDManager::launchPiece(vehiclePartInfo& piece, vector3 center, float force, float radius, forceMode mode) {
    piece.mainRigidbody = breakableObject::detachPiece(*piece.vehiclePartSceneObject);
    piece.mainRigidbody->setKinematic(false);
    piece.mainRigidbody->setUseGravity(true);
    piece.mainRigidbody->addExplosionForce(force, center, radius, 3, mode);
}

/// Who was in it does not stumble over the pieces.
void vehicleHUDManager::enablePieceCollider(vehiclePartInfo& piece, const std::vector<ref<collider>>& passengerColliders) {
    // A piece without a collider gets a box; an existing collider loses its special surface
    // material.
    if (!piece.mainCollider) piece.mainCollider = piece.vehiclePartSceneObject->add<boxCollider>();
    else piece.mainCollider->setMaterial(nullptr);
    piece.mainCollider->setEnabled(true);
    colliderWithMeshesParts.push_back(piece.mainCollider);
    for (const auto& passengerCollider : passengerColliders)
        if (passengerCollider) piece.mainCollider->ignore(passengerCollider);
}

void vehicleHUDManager::updateWreck() {
    if (removePiecesWhenDestroyed) {
        timeToFadePieces = std::max(timeToFadePieces - frameTime(), 0.f);
        // The fading call is reached once the wait is over: with 3 seconds and frames of 0.02,
        // after about 150 calls. From then on each call fades a little, until no piece is visible.
        if (timeToFadePieces > 0 || breakableObject::fadeAndCountVisible(rendererParts) > 0) return;
    }
    vehicleDisabled = true;
    if (removePiecesWhenDestroyed) destroyVehicleAtOnce();
}
