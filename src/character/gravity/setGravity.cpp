#include "character/gravity/setGravity.h"
#include "blocks/assignMissing.h"
#include "blocks/ground.h"
#include "character/gravity/artificialObjectGravity.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/objectToUseArtificialGravitySystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"
#include "core/overrideController.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "melee/grab/grabbedObjectState.h"
#include "platform/animation/clipPlayer.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/rules.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "weapons/projectiles/projectileSystem.h"

static std::string whyNobodyIsPulled(const setGravity& zone) {
    const bool isForThings = zone.useWithVehicles || zone.useWithAnyRigidbody || zone.checkOnlyForArtificialGravitySystem;
    if (!isForThings && !zone.useWithPlayer && !zone.useWithNPC)
        return "it is for nobody: say useWithPlayer, useWithNPC, useWithVehicles or useWithAnyRigidbody";
    const auto colliders = zone.object().allBelow<collider>(true);
    if (!colliders.empty() && !zone.useInitialObjectsOnGravityList
            && std::ranges::none_of(colliders, [](const auto& c) { return c->isTrigger; }))
        return "nobody comes into it: its collider is solid without \"isTrigger\": true";
    const bool needsDirection = zone.useCustomGravityDirection && !zone.setRegularGravity && !zone.setZeroGravity;
    return needsDirection && zone.customGravityDirection == vector3::zero ? "its customGravityDirection leads nowhere" : "";
}

/// Whoever floats in it has no weight, but things have their own.
static bool makesThingsFallUp(const setGravity& zone) {
    const bool isForThings = zone.useWithAnyRigidbody || zone.checkOnlyForArtificialGravitySystem,
               isForceless = zone.setCustomGravityForce && zone.customGravityForce == 0;
    return zone.setZeroGravity && !zone.setRegularGravity && isForThings && !isForceless;
}

static const advice weightless[] = {
        {makesThingsFallUp, "things fall upward in it: those that float want \"setCustomGravityForce\": true, \"customGravityForce\": 0"}};
static const faults zones[] = {{[](const setGravity& zone) { return zone.isEnabled() ? whyNobodyIsPulled(zone) : ""; }}};

void setGravity::start() {
    if (!centerPoint) centerPoint = &object().transform;
    if (useAnimation) assignMissing(object(), mainAnimation);
}

void setGravity::frame() {
    for (const auto& occupant : zoneOccupants.removeInactive()) pendingObjects.add(occupant);
    for (const auto& occupant : pendingObjects.takeReady()) updateGravityOf(*occupant);
    if (useAnimation && mainAnimation) mainAnimation->play(animationName);
    if (!useInitialObjectsOnGravityList || std::exchange(initialObjectLisChecked, true)) return;
    for (const auto& o : std::vector(initialObjectsOnGravityList))
        if (o) checkObjectGravityOnEnter(o);
}

void setGravity::triggerEntered(ref<collider> other) {
    const auto occupant = looseObjectOf(&other->object());
    const bool isInteractionTrigger = other->isTrigger && !acceptsCharacter(*occupant);  // it is wider than the thing itself
    if (isInteractionTrigger) return;
    const bool isNew = zoneOccupants.enter(other, occupant);
    if (isNew || acceptsCharacter(*occupant)) pendingObjects.add(occupant);  // he may have been off for a moment
}

void setGravity::triggerLeft(ref<collider> other) {
    if (zoneOccupants.leave(other)) pendingObjects.add(looseObjectOf(&other->object()));
}

/// Whoever is in it is treated as if he left.
void setGravity::switchedOff() {
    auto affected = zoneOccupants.all();
    for (const auto& occupant : pendingObjects.all())
        if (!contains(affected, occupant)) affected.push_back(occupant);
    zoneOccupants.clear();
    pendingObjects = {};
    if (world().isClearing()) return;
    for (const auto& zone : object().all<setGravity>())
        if (zone->typeOfTrigger != triggerType::enter)
            for (const auto& occupant : affected)
                if (occupant) zone->handleExit(*occupant);
}

void setGravity::checkTriggerType(ref<collider> other, bool isEnter) {
    if (other) checkObjectOnGravitySystem(looseObjectOf(&other->object()), isEnter);
}

void setGravity::checkObjectOnGravitySystem(ref<sceneObject> newObject, bool isEnter) {
    if (!newObject) return;
    if (acceptsCharacter(*newObject)) {
        const auto controller = newObject->get<playerController>();
        const auto gravity = newObject->get<gravitySystem>();
        const bool drives = controller && controller->driving;
        if (gravity && !drives && !(gravity->currentSetGravityManager && gravity->currentSetGravityManager == this))
            changeCharacterGravity(*gravity, isEnter);
    } else if (newObject->get<rigidBody>()) changeThingGravity(*newObject);
}

bool setGravity::acceptsCharacter(const sceneObject& o) const {
    const bool isNpc = o.hasTag("friend") || o.hasTag("enemy");
    return (useWithPlayer && o.hasTag("Player")) || (useWithNPC && isNpc);
}

vector3 setGravity::getGravityDirection(vector3 objectPosition) const {
    if (useCustomGravityDirection) return customGravityDirection;
    if (!useCenterPoint) return object().transform.up();
    vector3 target = centerPoint ? centerPoint->position() : object().transform.position();
    if (useCenterPointList) {
        const vector3 center = target;
        float leastDistance = endless;
        for (const auto& point : centerPointList)
            if (point && distance(point->position(), objectPosition) < leastDistance)
                leastDistance = distance(target = point->position(), objectPosition);
        if (useCenterIfPointListTooClose && leastDistance < distance(center, objectPosition)) target = center;
    }
    return normalized(target - objectPosition);
}

void setGravity::reverseGravityDirection() {
    useInverseDirectionToCenterPoint = !useInverseDirectionToCenterPoint;
    for (const auto& g : artificialObjectGravityList)
        if (g) g->setUseInverseDirectionToCenterPointState(useInverseDirectionToCenterPoint);
}

// Who comes and who goes

/// The way that somebody or something falls; none for who stands, floats, flies by himself, hangs on a rope or is carried.
static vector3 fallDirectionOf(const sceneObject& occupant) {
    if (const auto g = occupant.get<gravitySystem>()) {
        const bool falls = !g->onGround && !g->powerActivated && !g->zeroGravityModeOn
                && !g->playerControllerManager->isHeld(playerController::held::gravity);
        return falls ? -g->getCurrentNormal() : vector3::zero;
    }
    const auto grabState = occupant.get<grabbedObjectState>();
    const auto artificialGravity = occupant.get<artificialObjectGravity>();
    return artificialGravity && !artificialGravity->onGround && !(grabState && grabState->currentHolder)
            ? artificialGravity->gravityAt(occupant.transform.position())
            : vector3::zero;
}

/// Whether a line from his middle, about which he turns, meets it: a zone that only his head or shoulder reaches would
/// turn him, lose him and get him back for ever.
bool setGravity::isReachedByCenterOf(sceneObject& occupant, vector3 fallDirection) const {
    constexpr float maxFall = 12, minRayLength = 0.001f;
    const auto gravity = occupant.get<gravitySystem>();
    const auto shape = occupant.get<collider>();
    const vector3 center = gravity ? gravity->gravityCenter->position() : shape ? shape->box().center : occupant.transform.position();
    const bool falls = !(fallDirection == vector3::zero);
    const auto hits = castRayAll(center, falls ? fallDirection : vector3::up, falls ? maxFall : minRayLength, layerMask::all);
    return std::ranges::any_of(hits, [&](const rayHit& hit) { return hit.object->transform.isSameOrBelow(&object().transform); });
}

/// Who came gets its gravity once he is in it, and who went keeps it as long as he falls back into it.
void setGravity::updateGravityOf(sceneObject& occupant) {
    const bool isIn = zoneOccupants.has(&occupant);
    if (typeOfTrigger == (isIn ? triggerType::exit : triggerType::enter)) return;
    if (isReachedByCenterOf(occupant, isIn ? vector3::zero : fallDirectionOf(occupant)) != isIn) return pendingObjects.add(&occupant);
    isIn ? checkObjectOnGravitySystem(&occupant, true) : handleExit(occupant);
}

/// Zones lie side by side: who or what leaves one in the middle of another stays in that one's gravity, or gets it now.
void setGravity::handleExit(sceneObject& occupant) {
    const auto gravity = occupant.get<gravitySystem>();
    const auto remainingZone = remainingZoneOf(occupant);
    if (!remainingZone) return checkObjectOnGravitySystem(&occupant, false);
    if (gravity) {
        applyWallWalkingSettings(*gravity);
        remainingZone->applyWallWalkingSettings(*gravity);
    }
    remainingZone->checkObjectOnGravitySystem(&occupant, true);
}

/// His own one, as long as he is in it, else the one around his middle. Who has none needs no other.
ref<setGravity> setGravity::remainingZoneOf(sceneObject& occupant) {
    const auto gravity = occupant.get<gravitySystem>();
    const auto currentZone = gravity ? gravity->currentSetGravityManager : nullptr;
    if (gravity && (!currentZone || currentZone->affects(occupant))) return currentZone;
    ref<setGravity> zoneAround;
    for (const auto& zone : world().all<setGravity>())
        if (zone->affects(occupant) && zone->isReachedByCenterOf(occupant, {})) zoneAround = zone;
    return zoneAround;
}

bool setGravity::affects(sceneObject& occupant) const {
    const bool isOn = isEnabled() && object().isActiveInScene(), actsInside = setGravityMode && typeOfTrigger != triggerType::exit;
    const bool isForOccupant = acceptsCharacter(occupant) || acceptsThing(occupant);
    return isOn && actsInside && isForOccupant && zoneOccupants.has(&occupant);
}

void setGravity::reapplyZonesLater(sceneObject& occupant) {
    const auto gravity = occupant.get<gravitySystem>();
    const auto currentZone = gravity ? std::exchange(gravity->currentSetGravityManager, {}) : nullptr;
    if (currentZone && currentZone->setZeroGravity) gravity->setZeroGravityModeOnStateWithOutRotation(false);
    for (const auto& zone : world().all<setGravity>()) {
        if (!zone->zoneOccupants.has(&occupant) && !contains(zone->pendingObjects.all(), &occupant)) continue;
        zone->pendingObjects.add(&occupant);
        if (gravity && zone->typeOfTrigger == triggerType::exit) zone->applyWallWalkingSettings(*gravity);
    }
}

// Characters

void setGravity::applyWallWalkingSettings(gravitySystem& g) {
    if (setCheckSurfaceInFrontState) g.checkSurfaceInFront = checkSurfaceInFrontState;
    if (setCheckSurfaceBelowLedgeState) g.checkSurfaceBelowLedge = checkSurfaceBelowLedgeState;
    if (setCircumnavigateSurfaceState) g.setCircumnavigateSurfaceState(circumnavigateSurfaceState);
}

void setGravity::changeCharacterGravity(gravitySystem& g, bool isEnter) {
    const auto& currentZone = g.currentSetGravityManager;
    // he gave up its pull, but it let him go on round its planet
    const bool walksRound = !currentZone && g.circumnavigateCurrentSurfaceActive;
    applyWallWalkingSettings(g);
    if (!setGravityMode) return;
    const auto zonesOnObject = object().all<setGravity>();
    const auto pulls = [](const auto& zone) { return zone->storeSetGravityManager && !zone->setRegularGravity; };
    // a zone that only restores regular gravity does so for everybody
    const bool endsPull = !isEnter && std::ranges::any_of(zonesOnObject, pulls);
    if (endsPull && !walksRound && !contains(zonesOnObject, currentZone)) return;
    if (setRegularGravity) {
        if (g.isZeroGravityModeOn()) g.setZeroGravityModeOnState(false);
        else if (!endsPull || !g.powerActivated) g.deactivateGravityPower();
        g.setCurrentSetGravityManager({});  // it does nothing for who has it already; with another one he may come again
        return;
    }
    if (setZeroGravity) g.setZeroGravityModeOnState(true);
    else if (movePlayerToGravityPosition) {
        rayHit hit;
        const auto& from = raycastPositionToGetGravityPosition;
        if (from && findSolid(from->position(), from->forward(), hit, endless, layermaskToGetGravityPosition))
            g.teleportPlayer(hit.point, teleportSpeed, hit.normal, rotationSpeed);
    } else changeUpDirection(g);
    if (storeSetGravityManager) g.setCurrentSetGravityManager(isEnter ? ref<setGravity>(this) : nullptr);
}

/// Where each side is a floor, who is set down on another one than the zone's own keeps it.
static bool keepsCurrentFloor(const gravitySystem& g) {
    const bool followsWalls = g.circumnavigateCurrentSurfaceActive && g.checkSurfaceInFront;
    if (!followsWalls || g.isUsingRegularGravity() || g.rotating) return false;
    rayHit floor;
    return findSolid(g.gravityCenter->position(), -g.getCurrentNormal(), floor, 2, g.layer) && floor.object->hasTag(g.tagForCircumnavigate);
}

void setGravity::changeUpDirection(gravitySystem& g) {
    const auto& previousZone = g.currentSetGravityManager;
    // it ends with the zone that gave it
    if (disableZeroGravity || (previousZone && previousZone->setZeroGravity)) g.setZeroGravityModeOnStateWithOutRotation(false);
    if (useCustomGravityDirection && keepsCurrentFloor(g)) return;
    const vector3 direction = getGravityDirection(g.object().transform.position());
    if (changeGravityDirectionActive) {
        if (!(g.getCurrentRotatingNormal() == -direction)) g.changeGravityDirectionDirectly(-direction, preservePlayerVelocity);
        if (setTargetParent) g.addParent(targetParent);
        return;
    }
    const auto parts = g.object().get<playerComponentsManager>();
    if (const auto states = parts ? parts->getPlayerStatesManager() : ref<playerStatesManager>())
        states->checkPlayerStates(/*weapons*/ true, /*aim*/ true, /*grab*/ true, /*scanner*/ true, /*animator*/ true,
                /*gravity power*/ false, /*powers*/ true, /*modes*/ true);
    if (rotateToSurfaceSmoothly) g.changeOnTrigger(direction, object().transform.right());
    else {
        g.checkRotateToSurface(-direction, 0);  // about his middle: about the feet, his head would be in the floor
        g.setNormal(-direction);
    }
}

/// The character whose ragdoll it belongs to.
static ref<ragdollActivator> ragdollOf(const sceneObject& part) {
    const auto owner = part.getAbove<ragdollActivator>();
    return owner && contains(owner->rigidbodyBodyParts, part.get<rigidBody>()) ? owner : nullptr;
}

/// It is pulled like a thing, and floats or weighs where he would.
void setGravity::changeLimbGravity(sceneObject& limb) {
    if (!setRegularGravity && !setZeroGravity) return setArtificialGravity(limb);
    if (const auto artificialGravity = limb.get<artificialObjectGravity>()) artificialGravity->removeJustGravityComponent();
    limb.get<rigidBody>()->setUseGravity(setRegularGravity);
}

// Vehicles and loose things

/// Characters and what somebody steers weigh by themselves.
bool setGravity::acceptsThing(const sceneObject& object) const {
    if (const auto owner = ragdollOf(object))
        return !setRegularGravity && !setZeroGravity ? useWithAnyRigidbody : owner->usedByAI ? useWithNPC : useWithPlayer;
    if (object.get<vehicleGravityControl>()) return useWithVehicles;
    const bool isMarked = bool(object.get<objectToUseArtificialGravitySystem>());
    if (object.get<overrideController>() || object.get<gravitySystem>() || (object.get<projectileSystem>() && !isMarked)) return false;
    return checkOnlyForArtificialGravitySystem ? isMarked || object.get<artificialObjectGravity>() : useWithAnyRigidbody;
}

void setGravity::changeThingGravity(sceneObject& thing) {
    const auto grabState = thing.get<grabbedObjectState>();
    if (grabState && dropObjectIfGabbed && !(dropObjectOnlyIfNotGrabbedPhysically && grabState->carryingObjectPhysically))
        MVX_Utils::dropObject(grabState->currentHolder, &thing);

    if (!acceptsThing(thing)) return;
    if (ragdollOf(thing)) return changeLimbGravity(thing);
    if (const auto vehicle = thing.get<vehicleGravityControl>()) {
        if (!vehicle->gravityControlEnabled) return;
        if (setRegularGravity) vehicle->deactivateGravityPower();
        else vehicle->activateGravityPower(getGravityDirection(thing.transform.position()), object().transform.right());
    } else changeLooseThingGravity(thing);
}

void setGravity::changeLooseThingGravity(sceneObject& object) {
    const auto grabState = object.get<grabbedObjectState>();
    // it stays with whoever has or moves it, and as he holds it
    const bool isCarried = grabState && grabState->isGrabbed(), isControlled = isCarried || !isDynamic(object.get<rigidBody>());
    if (setRegularGravity) {
        const auto gravity = object.getOrAdd<artificialObjectGravity>();
        std::erase(artificialObjectGravityList, gravity);
        isCarried ? gravity->removeJustGravityComponent() : gravity->removeGravity();
        if (setRigidbodiesParent && !isControlled) object.transform.setParent({});
        return;
    }
    setArtificialGravity(object);
    if (isControlled) return;
    object.transform.setParent(setRigidbodiesParent && targetParent ? ref<transform>(&targetParent->transform) : nullptr);
}

void setGravity::setArtificialGravity(sceneObject& object) {
    const auto gravity = object.getOrAdd<artificialObjectGravity>();
    if (!contains(artificialObjectGravityList, gravity)) artificialObjectGravityList.push_back(gravity);
    gravity->setUseCenterPointActiveState(useCenterPointForRigidbodies, centerPoint);
    gravity->setUseCenterPointListForRigidbodiesState(useCenterPointListForRigidbodies, centerPointList);
    gravity->setUseInverseDirectionToCenterPointState(useInverseDirectionToCenterPoint);
    gravity->setCurrentGravity(getGravityDirection(object.transform.position()));
    gravity->setGravityForceValue(!setCustomGravityForce, customGravityForce);
}
