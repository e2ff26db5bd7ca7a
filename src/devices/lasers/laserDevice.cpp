#include "devices/lasers/laserDevice.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "blocks/getFrom.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "devices/lasers/laserConnector.h"
#include "devices/lasers/laserShield.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/physics/queries.h"
#include "platform/scene/rules.h"

static bool lacksDamageTarget(const laserDevice& device) {
    const bool hurts = device.damageAmount > 0 || device.canKillWithOneHit,
               hurtsSomebody =
                       device.canDamagePlayer || device.canDamageCharacters || device.canDamageVehicles || device.canDamageEverything;
    return hurts && !hurtsSomebody;
}

static const faults beams[] = {{lacksDamageTarget, "it hurts nobody: say \"canDamagePlayer\": true, or whom else"}};

/// Whoever lies there holds no shield.
static ref<sceneObject> standingPlayer(const ref<sceneObject>& hitObject) {
    const auto player = playerOf(hitObject);
    return applyDamage::checkIfDead(player) || applyDamage::isCharacterInRagdollState(player) ? nullptr : player;
}

void laserDevice::start() { run(laserAnimation()); }

void laserDevice::frame() {
    if (!laserEnabled || frameTime() == 0) return;  // a paused game hurts nobody
    const transform& ownTransform = object().transform;
    const vector3 from = ownTransform.position();
    rayHit hit;
    const bool hittingSurface = ownBeam.cast({from, ownTransform.forward()}, hit, assigned ? rayDistance : endless, layer);
    const bool wasLinked = assigned;
    if (!assigned) updateShield(hittingSurface ? standingPlayer(hit.object) : nullptr, hit.point);
    else if (hittingSurface) breakLink();
    if (hittingSurface || !wasLinked) {  // linked, it keeps its end
        laserDistance = hittingSurface ? hit.distance : 1000;
        if (lRenderer) lRenderer->setPoints({from, hittingSurface ? hit.point : from + ownTransform.forward() * laserDistance});
    }
    animateLaser();
    if (std::exchange(lastObjectDetected, hit.object) != hit.object && hit.object && sendMessageOnContact) contantFunctions();
    if (laserEnabled && hit.object) burn(hit);
}

// The shield of a player in the beam

void laserDevice::updateShield(const ref<sceneObject>& player, vector3 point) {
    if (forceFieldEnabled && player != currentPlayer) deactivateShield();
    if (!player) return;
    if (!std::exchange(forceFieldEnabled, true)) {
        currentPlayer = player;
        const auto abilities = partOf(player, &playerComponentsManager::mainPlayerAbilitiesSystem);
        const auto ability = abilities ? abilities->getAbilityByName(shieldAbilityName) : nullptr;
        currentPlayerShieldSystem = ability ? ability->object().get<laserShield>() : nullptr;
    }
    if (!enablePlayerShield || !currentPlayerShieldSystem) return;
    currentPlayerShieldSystem->setLaser(&object(), lasertype);  // another beam may have met it since
    currentPlayerShieldSystem->activateLaserForceField(point);
}

void laserDevice::deactivateShield() {
    if (std::exchange(forceFieldEnabled, false) && enablePlayerShield && currentPlayerShieldSystem)
        currentPlayerShieldSystem->deactivateLaserForceField();
}

// Linked to its connector

/// The ray ends a little before the connector: whoever stands there may move.
void laserDevice::assignLaser() {
    const transform& ownTransform = object().transform;
    const vector3 end =
            laserConnector ? laserConnector->transform.position() : ownTransform.position() + ownTransform.forward() * laserDistance;
    assigned = true;
    rayDistance = std::max(distance(ownTransform.position(), end) - 0.1f, 0.f);
    ownBeam.ignore(currentPlayer);
    if (const auto connector = laserConnector ? laserConnector->get<::laserConnector>() : nullptr) connector->ignore(currentPlayer);
    if (lRenderer) lRenderer->setPoints({ownTransform.position(), end});
    deactivateShield();
}

void laserDevice::setAssignLaserState(bool state) {
    assigned = state;
    if (!state) ownBeam.ignore(nullptr);
}

void laserDevice::breakLink() {
    if (const auto connector = laserConnector ? laserConnector->get<::laserConnector>() : nullptr) connector->disableRefractionState();
    setAssignLaserState(false);
}

void laserDevice::disableLaser() {
    laserEnabled = false;
    deactivateShield();
    if (lRenderer) lRenderer->setEnabled(false);
}

void laserDevice::switchedOff() {
    deactivateShield();
    if (assigned) breakLink();
}

// What it burns

bool laserDevice::canDamage(const ref<sceneObject>& target) const {
    if (canDamageEverything) return true;
    const bool isVictim = (canDamagePlayer && playerOf(target)) || (canDamageCharacters && applyDamage::isCharacter(target));
    return isVictim || (canDamageVehicles && applyDamage::isVehicle(target));
}

void laserDevice::burn(const rayHit& surfaceHit) {
    if (!canDamage(surfaceHit.object)) return;
    const hitInfo hit{.damageAmount = damageThisFrame(damageAmount),
            .fromDirection = -object().transform.forward(),
            .damagePosition = surfaceHit.point,
            .attacker = &object(),
            .projectile = &object(),
            .damageConstant = !canKillWithOneHit,
            .searchClosestWeakSpot = true,
            .ignoreShield = ignoreShield,
            .damageTypeID = damageTypeID};
    if (canKillWithOneHit) applyDamage::killCharacter(surfaceHit.object, hit);
    else applyDamage::checkHealth(surfaceHit.object, hit);
}
