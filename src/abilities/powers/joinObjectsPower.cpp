#include "abilities/powers/joinObjectsPower.h"
#include "abilities/powers/powerAim.h"
#include "blocks/forceModes.h"
#include "core/behaviours/checkCollisionType.h"
#include "damage/applyDamage.h"
#include "platform/graphics/particles.h"
#include "platform/physics/rigidBody.h"
#include "weapons/thrown/launchedObjects.h"

void joinObjectsPower::activatePower() {
    if (!powerEnabled || joinObjects) return;
    std::erase_if(marked, [](const joinedObject& one) { return !one.joinObject; });
    if (powersManager) powersManager->createShootParticles();
    rayHit aimHit;
    if (!findAimed(*this, mainCameraTransform, layer, aimHit)
            || (!marked.empty() && aimHit.object->transform.isSameOrBelow(marked.front().joinObject)))
        return reportNothingThere(*this);
    addAimedObject(aimHit);
    if (marked.size() == 2) join();
}

void joinObjectsPower::addAimedObject(const rayHit& aimHit) {
    const auto characterOrVehicle = applyDamage::getCharacterOrVehicle(aimHit.object);
    joinedObject& one = marked.emplace_back();
    one.joinObject =
            characterOrVehicle ? &characterOrVehicle->transform : &(aimHit.body ? aimHit.body->object() : *aimHit.object).transform;
    one.isVehicle = applyDamage::isVehicle(aimHit.object);
    one.joinPosition = one.joinObject->pointToLocal(aimHit.point);
    one.joinKinematic = !applyDamage::canApplyForce(&one.joinObject->object());
    one.joinParticles = impactParticles ? world().copy(impactParticles, aimHit.point, rotation::looking(aimHit.normal)) : nullptr;
    if (!one.joinParticles) return;
    one.joinParticles->transform.setParent(one.joinObject);
    one.joinParticles->setActive(true);
    one.sparks = one.joinParticles->getBelow<particles>(true);
}

/// Adds its own components: those they had before stay.
void joinObjectsPower::prepareForPull(joinedObject& one, const joinedObject& other) {
    sceneObject& object = one.joinObject->object();
    one.currentCheckCollisionType = object.add<checkCollisionType>();
    one.currentCheckCollisionType->onCollisionEnter = true;
    one.currentCheckCollisionType->objectToCollide = &other.joinObject->object();
    one.currentRigidbody = applyDamage::applyForce(&object);
    if (one.currentRigidbody && (one.usedGravity = one.currentRigidbody->useGravity)) one.currentRigidbody->setUseGravity(false);
    if (one.joinKinematic) return;
    one.impactDamage = object.add<launchedObjects>();
    one.impactDamage->setCurrentPlayer(playerSceneObject);
}

void joinObjectsPower::join() {
    lastTimeJoined.setToNow();
    joinObjects = true;
    prepareForPull(marked[0], marked[1]);
    prepareForPull(marked[1], marked[0]);
}

void joinObjectsPower::removeObjectsjoin() {
    joinObjects = false;
    for (const joinedObject& one : std::exchange(marked, {})) {
        if (one.currentCheckCollisionType) world().destroy(one.currentCheckCollisionType);
        if (one.impactDamage) world().destroy(one.impactDamage);
        if (one.usedGravity && one.currentRigidbody) one.currentRigidbody->setUseGravity(true);
        if (one.joinParticles) world().destroy(one.joinParticles);
    }
}

void joinObjectsPower::switchedOff() {
    if (!world().isClearing()) removeObjectsjoin();
}

void joinObjectsPower::step() {
    if (!joinObjects) return;
    const auto isOver = [](const joinedObject& one) {
        return !one.joinObject || !one.joinObject->object().isActiveInScene() || !one.currentCheckCollisionType
                || one.currentCheckCollisionType->active;
    };
    const bool areBothFixed = !marked[0].currentRigidbody && !marked[1].currentRigidbody;
    if (areBothFixed && powersManager) powersManager->reportNothingDone("Neither can move");
    if (areBothFixed || lastTimeJoined.hasElapsed(timeToRemoveJoin) || isOver(marked[0]) || isOver(marked[1])) return removeObjectsjoin();
    pull(marked[0], marked[1], forceModeObject1);
    pull(marked[1], marked[0], forceModeObject2);
}

void joinObjectsPower::pull(joinedObject& one, const joinedObject& other, forceMode mode) {
    const vector3 offset = other.position() - one.position();
    if (one.joinParticles) one.joinParticles->transform.lookAt(other.position());
    if (one.sparks) one.sparks->startSpeed = length(offset) / 2;
    if (one.currentRigidbody) addForce(normalized(offset) * joinObjectsForce, one.currentRigidbody, mode, one.isVehicle);
}

void joinObjectsPower::addForce(vector3 force, ref<rigidBody> rigidbodyAffected, forceMode forceModeToUsse, bool isVehicle) {
    if (rigidbodyAffected)
        rigidbodyAffected->addForce(force * (isVehicle ? extraForceOnVehicles : 1),
                ignoringMass(useForceMode ? forceModeToUsse : forceMode::force));
}
