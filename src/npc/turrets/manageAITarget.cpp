#include "npc/turrets/manageAITarget.h"
#include "core/behaviours/checkCollisionType.h"
#include "damage/health.h"
#include "npc/brain/characterFactionManager.h"
#include "npc/brain/validTarget.h"
#include "npc/turrets/enemyHackPanel.h"
#include "platform/physics/sphereCollider.h"
#include "ui/characterStateIconSystem.h"
#include "weapons/firing/shot.h"
#include "world/map/mapObjectInformation.h"

void manageAITarget::created() {
    if (fovTrigger) originalFOVRadius = fovTrigger->radius;
}

void manageAITarget::start() {
    if (hackDevice && object().hasTag("friend")) hackDevice->setActive(false);
}

void manageAITarget::frame() {
    if (hacking || paused) return;
    updateDetection();
    closestTarget();
    if (onSpotted) lootAtTarget(placeToShoot);
    else if (checkingThreat) checkCurrentThreat();
    else rayCastPosition->setLocalRotation(slerp(rayCastPosition->localRotation(), {}, frameTime() * 10));  // looks ahead again
}

/// Releases its detections, also when destroyed.
void manageAITarget::switchedOff() {
    clearDetectedCharacters();
    resetCheckThreatValues();
    clearTarget();
    hasBeenAttacked = enemyAlertActive = hacking = false;
}

// Who is around

void manageAITarget::updateDetection() {
    if (!detectionTimer.restartIfDue(onSpotted ? 0.3f : 0.1f)) return;
    if (enemyAddedAt.hasElapsed(10)) forgetDistantEnemies();
    const auto [entered, exited] = nearbyColliders.update(fovTrigger, layerToCheckTargets);
    for (const auto& col : entered) checkTriggerInfo(col, true);
    for (const auto& col : exited) checkTriggerInfo(col, false);
    if (!viewTrigger || onSpotted) return;
    if (!posibleThreat && enemies.empty()) viewTriggerColliders.reset();  // rejected suspects may be visible by now
    const auto [enteredView, exitedView] = viewTriggerColliders.update(viewTrigger->object().get<collider>(), layerToCheckTargets);
    for (const auto& col : enteredView) checkSuspect(&col->object());
    for (const auto& col : exitedView) cancelCheckSuspect(&col->object());
}

/// Who was named by an alarm may be beyond the trigger, which he can't leave then.
void manageAITarget::forgetDistantEnemies() {
    constexpr float margin = 3;
    for (const auto& enemy : std::vector(enemies))
        if (enemy && fovTrigger
                && distance(fovTrigger->object().transform.pointToLocal(enemy->transform.position()), fovTrigger->center)
                        > fovTrigger->radius + margin) {
            removeEnemy(enemy);
            nearbyColliders.reset();  // a large vehicle may reach into it, and comes anew
        }
}

void manageAITarget::checkTriggerInfo(ref<collider> col, bool isEnter) {
    const ref<sceneObject> character = applyDamage::ownerOrSelf(&col->object());
    if (!canCheckSuspect(col->object().layer()) || character->transform.isSameOrBelow(&object().transform)) return;
    if (!isEnter) {
        removeEnemy(character);
        removeNotEnemy(character);
    } else if (!paused) checkCharacterFaction(character, false) ? addEnemy(character) : addNotEnemey(character);
}

void manageAITarget::checkPossibleTarget(ref<sceneObject> objectToCheck) {
    if (const auto c = getFrom<collider>(objectToCheck)) checkTriggerInfo(c, true);
}

bool manageAITarget::checkCharacterFaction(ref<sceneObject> character, bool damageReceived) {
    if (isRemembered(character)) return true;
    if (const auto faction = getFrom<characterFactionManager>(character)) return isEnemy(faction, damageReceived);
    const auto vehicle = getFrom<vehicleHUDManager>(character);
    const auto driver = vehicle && vehicle->isBeingDriven ? getFrom<characterFactionManager>(vehicle->getCurrentDriver()) : nullptr;
    if (driver) targetIsDriving = true;
    return isEnemy(driver, damageReceived);
}

void manageAITarget::addEnemy(ref<sceneObject> enemy) {
    if (!enemy || !isEnabled() || !object().isActiveInScene()) return;  // alerts arrive even when dead
    enemyAddedAt.setToNow();
    if (!contains(enemies, enemy)) enemies.push_back(enemy);
    remember(enemy);
}

void manageAITarget::removeEnemy(ref<sceneObject> enemy) {
    if (std::erase(enemies, enemy) && factionManager) factionManager->removeDetectedEnemyFromFaction(enemy);
}

void manageAITarget::clearDetectedCharacters() {
    while (!enemies.empty()) removeEnemy(enemies.back());
    notEnemies.clear();
    nearbyColliders.reset();
}

void manageAITarget::resetAITargets() {
    clearDetectedCharacters();
    fullEnemyList.clear();
    resetCheckThreatValues();
}

// Its target

/// The nearest visible enemy; without any the nearest.
void manageAITarget::closestTarget() {
    for (auto i = enemies.size(); i-- > 0;)
        if (const auto enemy = enemies[i]; !isValidTarget(enemy)) {
            removeEnemy(enemy);
            if (const auto controller = getFrom<playerController>(enemy); controller && controller->isPlayerDriving())
                enemyDetected(controller->getCurrentVehicle());
        }
    if (enemies.empty()) {
        if (onSpotted) loseTarget();
        return;
    }
    const bool isDue = retargetTimer.restartIfDue();
    if (!isDue && contains(enemies, enemyToShoot)) return;
    std::ranges::sort(enemies, {}, [&](const auto& enemy) { return distance(enemy->transform.position(), object().transform.position()); });
    const auto tryTarget = [&](const auto& enemy) {
        setTarget(enemy);
        return onSpotted ? isTargetVisibleToAI() && (!checkRaycastToViewTarget || checkIfTargetIsPhysicallyVisible(enemy, false))
                         : trySpotTarget();
    };
    if (!isDue || std::ranges::none_of(enemies, tryTarget)) setTarget(enemies.front());
    else if (!onSpotted) targetAdquired();
}

void manageAITarget::setTarget(const ref<sceneObject>& enemy) {
    enemyToShoot = enemy;
    differentEnemy = enemyToShoot != previousEnemy;
    if (differentEnemy || !placeToShoot) placeToShoot = applyDamage::getPlaceToShoot(enemyToShoot);
    if (!differentEnemy) return;
    currentPlayerController = getFrom<playerController>(enemyToShoot);
    targetIsCharacter = bool(currentPlayerController);
    targetIsVehicle = !targetIsCharacter && getFrom<vehicleHUDManager>(enemyToShoot);
    previousEnemy = enemyToShoot;
}

bool manageAITarget::isTargetVisibleToAI() const { return !currentPlayerController || currentPlayerController->isCharacterVisibleToAI(); }

bool manageAITarget::trySpotTarget() {
    seeingCurrentTarget = !checkRaycastToViewTarget || checkIfTargetIsPhysicallyVisible(enemyToShoot, false);
    if (!seeingCurrentTarget) return false;
    const vector3 toTarget = (placeToShoot ? *placeToShoot : enemyToShoot->transform).position() - rayCastPosition->position();
    const bool isAlarmed = (hasBeenAttacked || enemyAlertActive) && !(forgetsAlarms && alarmedAt.hasElapsed(10));
    if (angleBetween(rayCastPosition->forward(), toTarget) >= visionRange / 2 && !isAlarmed && !ignoreVisionRangeActive)
        return distance(enemyToShoot->transform.position(), object().transform.position()) < minDistanceToAdquireTarget
                && (isTargetVisibleToAI() || allowDetectionWhenTooCloseEvenNotVisible);
    if (!isTargetVisibleToAI()) return false;
    const bool isCalm = !hackFailed && !checkingThreat && !isAlarmed;
    if (isCalm && currentPlayerController && currentPlayerController->isCrouching()) return false;
    hasBeenAttacked = enemyAlertActive = hackFailed = false;
    return true;
}

void manageAITarget::targetAdquired() {
    onSpotted = true;
    resetCheckThreatValues();
    if (fovTrigger)
        fovTrigger->setRadius(std::max(originalFOVRadius,
                distance(enemyToShoot->transform.position(), object().transform.position()) + extraFieldOfViewRadiusOnSpot));
    if (viewTrigger) viewTrigger->object().setActive(false);
    setCharacterStateIcon(surprisedCharacterStateName);
    if (factionManager) {
        factionManager->addDetectedEnemyFromFaction(enemyToShoot);
        if (alertFactionOnSpotted) factionManager->alertFactionOnSpotted(alertFactionRadius, enemyToShoot, object().transform.position());
    }
    object().send("setOnSpottedState", true);
    checkEventsOnSpotted(true);
}

void manageAITarget::clearTarget() {
    enemyToShoot = previousEnemy = nullptr;
    placeToShoot = nullptr;
    hackFailed = false;
    if (!std::exchange(onSpotted, false)) return;
    if (fovTrigger) fovTrigger->setRadius(originalFOVRadius);
    if (viewTrigger) viewTrigger->object().setActive(true);
    viewTriggerColliders.reset();
}

void manageAITarget::loseTarget() {
    clearTarget();
    object().send("setOnSpottedState", false);
    checkEventsOnSpotted(false);
}

void manageAITarget::checkEventsOnSpotted(bool state) {
    if (useEventsOnSpotted) (state ? eventOnSpotted : eventOnNoTargetsToAttack)();
}

void manageAITarget::lootAtTarget(ref<transform> objective) {
    if (!objective) return;
    const rotation targetRotation = rotation::looking(objective->position() - rayCastPosition->position(), object().transform.up());
    rayCastPosition->setRotation(slerp(rayCastPosition->rotation(), targetRotation, frameTime() * 10));
}

bool manageAITarget::checkIfTargetIsPhysicallyVisible(ref<sceneObject> targetToCheck, bool checkingSuspect) {
    const transform& ownTransform = object().transform;
    const vector3 eye = ownTransform.position() + ownTransform.up();
    const auto aimPoint = applyDamage::getPlaceToShoot(targetToCheck);
    const vector3 toTarget = (aimPoint ? aimPoint->position() : targetToCheck->transform.position() + targetToCheck->transform.up()) - eye;
    rayHit hit;
    currentObjectDetectedByRaycast = nullptr;
    if (!castLineOfFire({eye + toTarget * checkIfTargetIsPhysicallyVisibleRadius, toTarget}, &object(), hit, endless,
                layerToCheckRaycastToViewTarget))
        return false;
    currentObjectDetectedByRaycast = hit.object;
    const auto vehicle = applyDamage::getVehicleHUDManager(targetToCheck);
    if (!vehicle) return hit.object->transform.isSameOrBelow(&targetToCheck->transform);
    return (checkingSuspect && &vehicle->object() == targetToCheck) || hitsTarget(&vehicle->object(), hit.object);
}

// Suspects and alarms

void manageAITarget::checkSuspect(ref<sceneObject> currentSuspect) {
    if (onSpotted || posibleThreat || !currentSuspect) return;
    if (!canCheckSuspect(currentSuspect->layer())) return;
    currentSuspect = applyDamage::ownerOrSelf(currentSuspect);
    if (!checkCharacterFaction(currentSuspect, false)) return;
    targetIsVehicle = std::exchange(targetIsDriving, false) || applyDamage::isVehicle(currentSuspect);
    if (checkRaycastToViewTarget && !checkIfTargetIsPhysicallyVisible(currentSuspect, true)) return;
    posibleThreat = currentSuspect;
    hacking = false;
    checkingThreat = true;
}

void manageAITarget::cancelCheckSuspect(ref<sceneObject> suspect) {
    if (!onSpotted && posibleThreat && checkCharacterFaction(applyDamage::ownerOrSelf(suspect), false)) dropSuspect();
}

void manageAITarget::dropSuspect() {
    resetCheckThreatValues();
    object().send("cancelCheckSuspectTurret");
}

void manageAITarget::checkCurrentThreat() {
    if (!posibleThreat || !posibleThreat->isActiveInScene()) return resetCheckThreatValues();
    if (!threatAimPoint) {
        if (applyDamage::checkIfDead(posibleThreat)) return dropSuspect();
        threatAimPoint = applyDamage::getPlaceToShoot(posibleThreat);
    }
    if (!std::exchange(threatInfoStored, true)) {
        const auto controller = getFrom<playerController>(posibleThreat);
        if (!controller || controller->isCharacterVisibleToAI()) setCharacterStateIcon(wonderingCharacterStateName);
    }
    lootAtTarget(threatAimPoint);
    rayHit hit;
    if (!castLineOfFire({rayCastPosition->position(), rayCastPosition->forward()}, &object(), hit, endless, layerMask)) return;
    (hit.object->transform.isSameOrBelow(&posibleThreat->transform) ? timeToCheck : timeWithoutThreatFound) += frameTime();
    if (timeToCheck > timeToCheckSuspect) addEnemy(posibleThreat);
    else if (timeWithoutThreatFound <= timeToCheckSuspect) return;
    resetCheckThreatValues();
}

void manageAITarget::resetCheckThreatValues() {
    if (std::exchange(checkingThreat, false)) disableCharacterStateIcon();
    posibleThreat = nullptr;
    threatAimPoint = nullptr;
    timeToCheck = timeWithoutThreatFound = 0;
}

void manageAITarget::enemyAlert(ref<sceneObject> target) {
    enemyDetected(target);
    enemyAlertActive = true;
    alarmedAt.setToNow();
}

void manageAITarget::checkShootOrigin(ref<sceneObject> attacker) {
    if (onSpotted || !attacker || !checkCharacterFaction(attacker, true)) return;
    addEnemy(attacker);
    if (!contains(enemies, attacker)) return;
    if (factionManager) factionManager->addDetectedEnemyFromFaction(attacker);
    hasBeenAttacked = true;
    alarmedAt.setToNow();
}

void manageAITarget::setCharacterStateIcon(const std::string& stateName) {
    if (characterStateIconManager) characterStateIconManager->setCharacterStateIcon(stateName);
}

void manageAITarget::disableCharacterStateIcon() {
    if (characterStateIconManager) characterStateIconManager->disableCharacterStateIcon();
}

/// Hacked: joins the player's side and detects everybody again.
void manageAITarget::setHackResult(bool succeeded) {
    hacking = false;
    hackFailed = !succeeded;
    if (!succeeded) return;
    if (const auto panel = getFrom<enemyHackPanel>(hackDevice)) panel->disablePanelHack();
    object().setTag("friend");
    resetAITargets();
    if (factionManager) {
        factionManager->changeCharacterToFaction(factionToChangeName);
        factionManager->removeCharacterAsTargetOnSameFaction(&object());  // its former enemies are friends now
    }
    if (const auto icon = object().get<mapObjectInformation>()) icon->addMapObject("Friend");
    if (const auto ownHealth = object().get<health>()) ownHealth->hacked();
}
