#include "character/gravity/setGravity.h"
#include "blocks/fill.h"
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
#include "vehicles/models/vehicleGravityControl.h"
#include "weapons/projectiles/projectileSystem.h"

static std::string whyNobodyIsPulled(const setGravity& its) {
    const bool isForThings = its.useWithVehicles || its.useWithAnyRigidbody || its.checkOnlyForArtificialGravitySystem;
    if (!isForThings && !its.useWithPlayer && !its.useWithNPC) return "it is for nobody: say useWithPlayer, useWithNPC, useWithVehicles or useWithAnyRigidbody";
    const auto colliders = its.object().allBelow<collider>(true);
    if (!colliders.empty() && !its.useInitialObjectsOnGravityList && std::ranges::none_of(colliders, [](const auto& c) { return c->isTrigger; })) return "nobody comes into it: its collider is solid without \"isTrigger\": true";
    const bool needsDirection = its.useCustomGravityDirection && !its.setRegularGravity && !its.setZeroGravity;
    return needsDirection && its.customGravityDirection == vector3::zero ? "its customGravityDirection leads nowhere" : "";
}
/// Whoever floats in it has no weight, but things have their own.
static bool throwsThings(const setGravity& its) {
    const bool isForThings = its.useWithAnyRigidbody || its.checkOnlyForArtificialGravitySystem, isForceless = its.setCustomGravityForce && its.customGravityForce == 0;
    return its.setZeroGravity && !its.setRegularGravity && isForThings && !isForceless;
}
static const advice weightless[] = {{throwsThings, "things fall upward in it: those that float want \"setCustomGravityForce\": true, \"customGravityForce\": 0"}};
static const faults zones[] = {{[](const setGravity& its) { return its.isEnabled() ? whyNobodyIsPulled(its) : ""; }}};

void setGravity::start() {
    if (!centerPoint) centerPoint = &object().transform;
    if (useAnimation) fillFrom(object(), mainAnimation);
}
void setGravity::frame() {
    for (const auto& who : inside.takeGone()) undecided.add(who);
    for (const auto& who : undecided.take()) decide(*who);
    if (useAnimation && mainAnimation) mainAnimation->play(animationName);
    if (!useInitialObjectsOnGravityList || std::exchange(initialObjectLisChecked, true)) return;
    for (const auto& o : std::vector(initialObjectsOnGravityList)) if (o) checkObjectGravityOnEnter(o);
}
void setGravity::triggerEntered(ref<collider> other) {
    const auto who = thingOf(&other->object());
    const bool isReach = other->isTrigger && !isForCharacter(*who);            // a thing's reach for hands is wider than the thing
    if (isReach) return;
    const bool isNew = inside.enter(other, who);
    if (isNew || isForCharacter(*who)) undecided.add(who);     // he may have been off for a moment
}
void setGravity::triggerLeft(ref<collider> other) { if (inside.leave(other)) undecided.add(thingOf(&other->object())); }
/// Whom it holds goes as if he left.
void setGravity::switchedOff() {
    auto his = inside.all();
    for (const auto& who : undecided.all()) if (!contains(his, who)) his.push_back(who);
    inside.clear();
    undecided = {};
    if (world().isClosing()) return;
    for (const auto& end : object().all<setGravity>()) if (end->typeOfTrigger != triggerType::enter) for (const auto& who : his) if (who) end->letGo(*who);
}
void setGravity::checkTriggerType(ref<collider> other, bool isEnter) { if (other) checkObjectOnGravitySystem(thingOf(&other->object()), isEnter); }

void setGravity::checkObjectOnGravitySystem(ref<sceneObject> newObject, bool isEnter) {
    if (!newObject) return;
    if (isForCharacter(*newObject)) {
        const auto controller = newObject->get<playerController>();
        const auto gravity = newObject->get<gravitySystem>();
        const bool drives = controller && controller->driving;
        if (gravity && !drives && !(gravity->currentSetGravityManager && gravity->currentSetGravityManager == this)) changeCharacter(*gravity, isEnter);
    } else if (newObject->get<rigidBody>()) changeThing(*newObject);
}
bool setGravity::isForCharacter(const sceneObject& o) const {
    const bool isLed = o.hasTag("friend") || o.hasTag("enemy");
    return (useWithPlayer && o.hasTag("Player")) || (useWithNPC && isLed);
}

vector3 setGravity::getGravityDirection(vector3 objectPosition) const {
    if (useCustomGravityDirection) return customGravityDirection;
    if (!useCenterPoint) return object().transform.up();
    vector3 target = centerPoint ? centerPoint->position() : object().transform.position();
    if (useCenterPointList) {
        const vector3 center = target;
        float least = endless;
        for (const auto& point : centerPointList)
            if (point && distance(point->position(), objectPosition) < least) least = distance(target = point->position(), objectPosition);
        if (useCenterIfPointListTooClose && least < distance(center, objectPosition)) target = center;
    }
    return normalized(target - objectPosition);
}
void setGravity::reverseGravityDirection() {
    useInverseDirectionToCenterPoint = !useInverseDirectionToCenterPoint;
    for (const auto& g : artificialObjectGravityList) if (g) g->setUseInverseDirectionToCenterPointState(useInverseDirectionToCenterPoint);
}

// Who comes and who goes

/// The way that somebody or something falls; none for who stands, floats, flies by himself, hangs on a rope or is carried.
static vector3 fallOf(const sceneObject& who) {
    if (const auto g = who.get<gravitySystem>()) {
        const bool falls = !g->onGround && !g->powerActivated && !g->zeroGravityModeOn && !g->playerControllerManager->isHeld(playerController::held::gravity);
        return falls ? -g->getCurrentNormal() : vector3::zero;
    }
    const auto held = who.get<grabbedObjectState>();
    const auto own = who.get<artificialObjectGravity>();
    return own && !own->onGround && !(held && held->currentHolder) ? own->pullAt(who.transform.position()) : vector3::zero;
}
/// Whether a line from his middle meets it, about which he turns: a zone that only his head or his shoulder reaches would
/// turn him, lose him and get him back for ever.
bool setGravity::isMetBy(sceneObject& who, vector3 way) const {
    constexpr float farthestFall = 12, nowhere = 0.001f;
    const auto gravity = who.get<gravitySystem>();
    const auto shape = who.get<collider>();
    const vector3 middle = gravity ? gravity->gravityCenter->position() : shape ? shape->box().center : who.transform.position();
    const bool falls = !(way == vector3::zero);
    const auto met = castRayAll(middle, falls ? way : vector3::up, falls ? farthestFall : nowhere, layerMask::all);
    return std::ranges::any_of(met, [&](const rayHit& hit) { return hit.object->transform.isSameOrBelow(&object().transform); });
}
/// Who came gets its gravity once he is in it, and who went keeps it as long as he falls back into it.
void setGravity::decide(sceneObject& who) {
    const bool isIn = inside.has(&who);
    if (typeOfTrigger == (isIn ? triggerType::exit : triggerType::enter)) return;
    if (isMetBy(who, isIn ? vector3::zero : fallOf(who)) != isIn) return undecided.add(&who);
    isIn ? checkObjectOnGravitySystem(&who, true) : letGo(who);
}
/// Zones lie side by side: who or what leaves one in the middle of another stays in that one's gravity, or gets it now.
void setGravity::letGo(sceneObject& who) {
    const auto gravity = who.get<gravitySystem>();
    const auto next = nextZoneOf(who);
    if (!next) return checkObjectOnGravitySystem(&who, false);
    if (gravity) {
        changeProbes(*gravity);
        next->changeProbes(*gravity);
    }
    next->checkObjectOnGravitySystem(&who, true);
}
/// His own one, as long as he is in it, else the one around his middle. Who has none needs no other.
ref<setGravity> setGravity::nextZoneOf(sceneObject& who) {
    const auto gravity = who.get<gravitySystem>();
    const auto its = gravity ? gravity->currentSetGravityManager : nullptr;
    if (gravity && (!its || its->holds(who))) return its;
    ref<setGravity> next;
    for (const auto& zone : world().all<setGravity>()) if (zone->holds(who) && zone->isMetBy(who, {})) next = zone;
    return next;
}
bool setGravity::holds(sceneObject& who) const {
    const bool isOn = isEnabled() && object().isActiveInScene(), pulls = setGravityMode && typeOfTrigger != triggerType::exit;
    const bool isFor = isForCharacter(who) || isForThing(who);
    return isOn && pulls && isFor && inside.has(&who);
}
void setGravity::askAnew(sceneObject& who) {
    const auto gravity = who.get<gravitySystem>();
    const auto its = gravity ? std::exchange(gravity->currentSetGravityManager, {}) : nullptr;
    if (its && its->setZeroGravity) gravity->setZeroGravityModeOnStateWithOutRotation(false);
    for (const auto& zone : world().all<setGravity>()) {
        if (!zone->inside.has(&who) && !contains(zone->undecided.all(), &who)) continue;
        zone->undecided.add(&who);
        if (gravity && zone->typeOfTrigger == triggerType::exit) zone->changeProbes(*gravity);
    }
}

// Characters

void setGravity::changeProbes(gravitySystem& g) {
    if (setCheckSurfaceInFrontState) g.checkSurfaceInFront = checkSurfaceInFrontState;
    if (setCheckSurfaceBelowLedgeState) g.checkSurfaceBelowLedge = checkSurfaceBelowLedgeState;
    if (setCircumnavigateSurfaceState) g.setCircumnavigateSurfaceState(circumnavigateSurfaceState);
}
void setGravity::changeCharacter(gravitySystem& g, bool isEnter) {
    const auto& its = g.currentSetGravityManager;
    const bool walksRound = !its && g.circumnavigateCurrentSurfaceActive;      // he gave up its pull, but it let him go on round its planet
    changeProbes(g);
    if (!setGravityMode) return;
    const auto beside = object().all<setGravity>();
    const auto pulls = [](const auto& zone) { return zone->storeSetGravityManager && !zone->setRegularGravity; };
    const bool endsPull = !isEnter && std::ranges::any_of(beside, pulls);      // the sky ends none: it brings back everybody
    if (endsPull && !walksRound && !contains(beside, its)) return;
    if (setRegularGravity) {
        if (g.isZeroGravityModeOn()) g.setZeroGravityModeOnState(false);
        else if (!endsPull || !g.powerActivated) g.deactivateGravityPower();
        g.setCurrentSetGravityManager({});    // it does nothing for who has it already; with another one he may come again
        return;
    }
    if (setZeroGravity) g.setZeroGravityModeOnState(true);
    else if (movePlayerToGravityPosition) {
        rayHit hit;
        const auto& from = raycastPositionToGetGravityPosition;
        if (from && findSolid(from->position(), from->forward(), hit, endless, layermaskToGetGravityPosition)) g.teleportPlayer(hit.point, teleportSpeed, hit.normal, rotationSpeed);
    } else changeUpOfCharacter(g);
    if (storeSetGravityManager) g.setCurrentSetGravityManager(isEnter ? ref<setGravity>(this) : nullptr);
}
/// Where each side is a floor, who is set down on another one than the zone's own keeps it.
static bool standsOnFloorOfItsOwn(const gravitySystem& g) {
    const bool followsWalls = g.circumnavigateCurrentSurfaceActive && g.checkSurfaceInFront;
    if (!followsWalls || g.isUsingRegularGravity() || g.rotating) return false;
    rayHit floor;
    return findSolid(g.gravityCenter->position(), -g.getCurrentNormal(), floor, 2, g.layer) && floor.object->hasTag(g.tagForCircumnavigate);
}
void setGravity::changeUpOfCharacter(gravitySystem& g) {
    const auto& before = g.currentSetGravityManager;
    if (disableZeroGravity || (before && before->setZeroGravity)) g.setZeroGravityModeOnStateWithOutRotation(false);     // it ends with the zone that gave it
    if (useCustomGravityDirection && standsOnFloorOfItsOwn(g)) return;
    const vector3 direction = getGravityDirection(g.object().transform.position());
    if (changeGravityDirectionActive) {
        if (!(g.getCurrentRotatingNormal() == -direction)) g.changeGravityDirectionDirectly(-direction, preservePlayerVelocity);
        if (setTargetParent) g.addParent(targetParent);
        return;
    }
    const auto parts = g.object().get<playerComponentsManager>();
    if (const auto states = parts ? parts->getPlayerStatesManager() : ref<playerStatesManager>())
        states->checkPlayerStates(/*weapons*/ true, /*aim*/ true, /*grab*/ true, /*scanner*/ true, /*animator*/ true, /*gravity power*/ false, /*powers*/ true, /*modes*/ true);
    if (rotateToSurfaceSmoothly) g.changeOnTrigger(direction, object().transform.right());
    else {
        g.checkRotateToSurface(-direction, 0);     // about his middle: about the feet, his head would be in the floor
        g.setNormal(-direction);
    }
}

/// Whose limb it is: limp, he is his limbs.
static ref<ragdollActivator> whoseLimb(const sceneObject& part) {
    const auto owner = part.getAbove<ragdollActivator>();
    return owner && contains(owner->rigidbodyBodyParts, part.get<rigidBody>()) ? owner : nullptr;
}
/// It is pulled like a thing, and floats or weighs where he would.
void setGravity::changeLimb(sceneObject& limb) {
    if (!setRegularGravity && !setZeroGravity) return pull(limb);
    if (const auto own = limb.get<artificialObjectGravity>()) own->removeJustGravityComponent();
    limb.get<rigidBody>()->setUseGravity(setRegularGravity);
}

// Vehicles and loose things

/// Characters and what somebody steers weigh by themselves.
bool setGravity::isForThing(const sceneObject& thing) const {
    if (const auto owner = whoseLimb(thing)) return !setRegularGravity && !setZeroGravity ? useWithAnyRigidbody : owner->usedByAI ? useWithNPC : useWithPlayer;
    if (thing.get<vehicleGravityControl>()) return useWithVehicles;
    const bool isMarked = bool(thing.get<objectToUseArtificialGravitySystem>());
    if (thing.get<overrideController>() || thing.get<gravitySystem>() || (thing.get<projectileSystem>() && !isMarked)) return false;
    return checkOnlyForArtificialGravitySystem ? isMarked || thing.get<artificialObjectGravity>() : useWithAnyRigidbody;
}
void setGravity::changeThing(sceneObject& thing) {
    const auto held = thing.get<grabbedObjectState>();
    if (held && dropObjectIfGabbed && !(dropObjectOnlyIfNotGrabbedPhysically && held->carryingObjectPhysically)) MVX_Utils::dropObject(held->currentHolder, &thing);

    if (!isForThing(thing)) return;
    if (whoseLimb(thing)) return changeLimb(thing);
    if (const auto vehicle = thing.get<vehicleGravityControl>()) {
        if (!vehicle->gravityControlEnabled) return;
        if (setRegularGravity) vehicle->deactivateGravityPower();
        else vehicle->activateGravityPower(getGravityDirection(thing.transform.position()), object().transform.right());
    } else pullThing(thing);
}
void setGravity::pullThing(sceneObject& thing) {
    const auto held = thing.get<grabbedObjectState>();
    const bool isCarried = held && held->isGrabbed(), isLed = isCarried || !isLoose(thing.get<rigidBody>());       // it stays with whoever has or moves it, and as he holds it
    if (setRegularGravity) {
        const auto gravity = thing.getOrAdd<artificialObjectGravity>();
        std::erase(artificialObjectGravityList, gravity);
        isCarried ? gravity->removeJustGravityComponent() : gravity->removeGravity();
        if (setRigidbodiesParent && !isLed) thing.transform.setParent({});
        return;
    }
    pull(thing);
    if (isLed) return;
    thing.transform.setParent(setRigidbodiesParent && targetParent ? ref<transform>(&targetParent->transform) : nullptr);
}
void setGravity::pull(sceneObject& thing) {
    const auto gravity = thing.getOrAdd<artificialObjectGravity>();
    if (!contains(artificialObjectGravityList, gravity)) artificialObjectGravityList.push_back(gravity);
    gravity->setUseCenterPointActiveState(useCenterPointForRigidbodies, centerPoint);
    gravity->setUseCenterPointListForRigidbodiesState(useCenterPointListForRigidbodies, centerPointList);
    gravity->setUseInverseDirectionToCenterPointState(useInverseDirectionToCenterPoint);
    gravity->setCurrentGravity(getGravityDirection(thing.transform.position()));
    gravity->setGravityForceValue(!setCustomGravityForce, customGravityForce);
}
