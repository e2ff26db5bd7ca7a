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
    for (const auto& o : coming.take()) takeIn(*o);
    for (const auto& o : leaving.take()) letGo(*o);
    if (useAnimation && mainAnimation) mainAnimation->play(animationName);
    if (!useInitialObjectsOnGravityList || std::exchange(initialObjectLisChecked, true)) return;
    for (const auto& o : std::vector(initialObjectsOnGravityList)) if (o) checkObjectGravityOnEnter(o);
}
void setGravity::triggerEntered(ref<collider> other) {
    inside.takeGone();
    const auto who = thingOf(&other->object());
    if (other->isTrigger && !isForCharacter(*who)) return;     // a thing's reach for hands is wider than the thing
    const bool isNew = inside.enter(other, who);
    if (typeOfTrigger == triggerType::exit) return;
    const auto gravity = isForCharacter(*who) ? who->get<gravitySystem>() : ref<gravitySystem>();
    if (gravity) coming.add(who);
    else if (isNew) checkObjectOnGravitySystem(who, true);
}
void setGravity::triggerLeft(ref<collider> other) {
    const auto who = thingOf(&other->object());
    if (!inside.leave(other) || typeOfTrigger == triggerType::enter) return;
    leaving.add(who);
}
void setGravity::checkTriggerType(ref<collider> other, bool isEnter) { if (other) checkObjectOnGravitySystem(thingOf(&other->object()), isEnter); }

void setGravity::checkObjectOnGravitySystem(ref<sceneObject> newObject, bool isEnter) {
    if (!newObject) return;
    if (isForCharacter(*newObject)) {
        const auto controller = newObject->get<playerController>();
        const auto gravity = newObject->get<gravitySystem>();
        const bool drives = controller && controller->driving;
        if (gravity && !drives && !(gravity->currentSetGravityManager && gravity->currentSetGravityManager == this)) changeCharacter(*gravity, isEnter);
    } else if (newObject->get<rigidBody>() && !changeLimb(*newObject)) changeThing(*newObject);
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

// Characters

bool setGravity::holds(sceneObject& character) {
    inside.takeGone();
    return setGravityMode && typeOfTrigger != triggerType::exit && inside.has(&character);
}
/// Whoever comes must be in it with his middle, about which he turns. A zone that only his head or his shoulder reaches
/// would turn him, lose him and get him back for ever; so would a wall whose top one walks onto.
void setGravity::takeIn(sceneObject& character) {
    if (!inside.has(&character)) return;
    const auto gravity = character.get<gravitySystem>();
    for (const auto& c : overlapSphere(gravity->gravityCenter->position(), 0.01f))
        if (c->object().transform.isSameOrBelow(&object().transform)) return checkObjectOnGravitySystem(&character, true);
    coming.add(&character);                   // he may yet fall into it
}
/// Who runs over an edge is past it before he has turned.
static bool comesRoundAnEdge(const gravitySystem& g) {
    const auto& probe = g.surfaceBelowRaycastTransform;
    rayHit beyond;
    const bool goesRound = g.circumnavigateCurrentSurfaceActive && g.checkSurfaceBelowLedge && g.circumnavigableSurfaceFound;
    if (!goesRound || g.onGround || g.rotating) return false;
    if (g.isUsingRegularGravity() || !probe) return false;
    return findSolid(probe->position(), probe->forward(), beyond, g.surfaceBelowLedgeRaycastDistance, g.layer) && beyond.object->hasTag(g.tagForCircumnavigate);
}
/// Where the gravity of a zone pulls somebody or something in free fall; zero for all others.
static vector3 changedFall(const sceneObject& who) {
    if (const auto g = who.get<gravitySystem>()) {
        const auto& zone = g->currentSetGravityManager;
        const bool isLedElsewhere = g->powerActivated || g->zeroGravityModeOn || g->isUsingRegularGravity() || g->playerControllerManager->isHeld(playerController::held::gravity);
        return zone && !g->onGround && !isLedElsewhere ? zone->getGravityDirection(g->getGravityCenter()->position()) : vector3::zero;
    }
    const auto held = who.get<grabbedObjectState>();
    const auto own = who.get<artificialObjectGravity>();
    return own && !(held && held->currentHolder) ? own->pullAt(who.transform.position()) : vector3::zero;
}
/// A leap or a throw leads out of a zone and back: its gravity holds whoever would fall into it again, but for those who
/// are caught by something on their way or come down to the world's own floor. From there a planet overhead lifts people, not things.
bool setGravity::willComeBack(sceneObject& who) const {
    constexpr float reach = 12, floorIsNear = 0.3f, caughtWithin = 0.4f;
    const vector3 way = changedFall(who);
    if (!setRegularGravity || way == vector3::zero) return false;
    const auto its = who.get<collider>();
    const bounds around = its ? its->box() : bounds{who.transform.position()};
    rayHit hit;
    const bool isLifted = who.get<gravitySystem>() && dot(way, worldGravity()) < 0;
    const bool isDown = !isLifted && findSolid(around.center, worldGravity(), hit, around.halfSize.y + floorIsNear, seenByRays, {&who.transform});
    if (isDown && !isLoose(hit.body)) return false;
    const auto body = who.get<rigidBody>();
    const bool isStill = body && length(body->velocity()) < 0.1f;
    if (isStill && findSolid(around.center, caughtWithin, way, hit, length(around.halfSize), seenByRays, {&who.transform})) return false;
    const auto met = castRayAll(around.center, way, reach, layerMask::all);
    return std::any_of(met.begin(), met.end(), [&](const rayHit& one) { return one.object == &object(); });
}
/// Zones lie side by side: who or what leaves one in the middle of another stays in that one's gravity, or gets it now.
void setGravity::letGo(sceneObject& who) {
    if (inside.has(&who)) return;             // back again
    const auto gravity = who.get<gravitySystem>();
    if ((gravity && comesRoundAnEdge(*gravity)) || willComeBack(who)) return leaving.add(&who);
    const auto zone = nextZoneOf(who);
    if (!zone) return checkObjectOnGravitySystem(&who, false);
    if (gravity) {
        changeProbes(*gravity);
        zone->changeProbes(*gravity);
    }
    zone->checkObjectOnGravitySystem(&who, true);
}
/// His own one, as long as he is in it. Who has none needs no other.
ref<setGravity> setGravity::nextZoneOf(sceneObject& who) {
    const auto gravity = who.get<gravitySystem>();
    if (gravity && (!gravity->currentSetGravityManager || gravity->currentSetGravityManager->holds(who))) return gravity->currentSetGravityManager;
    ref<setGravity> next;
    for (const auto& zone : world().all<setGravity>()) if (zone->holds(who) && (gravity || zone->isForThing(who))) next = zone;
    return next;
}
bool setGravity::leaveAll(sceneObject& character) {
    const auto gravity = character.get<gravitySystem>();
    const auto its = character.get<collider>();
    if (!gravity || !its) return false;
    const auto around = overlapBox(its->box().center, its->box().halfSize);
    bool hasLeft = false;
    for (const auto& zone : world().all<setGravity>()) {
        const bool isThere = std::ranges::any_of(around, [&](const auto& c) { return c->object().transform.isSameOrBelow(&zone->object().transform); });
        if (isThere || !zone->inside.has(&character)) continue;
        zone->inside.forget(&character);
        zone->coming.forget(&character);
        zone->leaving.forget(&character);
        if (zone->typeOfTrigger != triggerType::enter) zone->changeProbes(*gravity);
        hasLeft = true;
    }
    return hasLeft;
}
void setGravity::takeInAnew(sceneObject& who) {
    const bool isCharacter = bool(who.get<gravitySystem>());
    for (const auto& zone : world().all<setGravity>()) if (zone->holds(who)) isCharacter ? zone->coming.add(&who) : zone->checkObjectOnGravitySystem(&who, true);
}
void setGravity::changeProbes(gravitySystem& g) {
    if (setCheckSurfaceInFrontState) g.checkSurfaceInFront = checkSurfaceInFrontState;
    if (setCheckSurfaceBelowLedgeState) g.checkSurfaceBelowLedge = checkSurfaceBelowLedgeState;
    if (setCircumnavigateSurfaceState) g.setCircumnavigateSurfaceState(circumnavigateSurfaceState);
}
void setGravity::changeCharacter(gravitySystem& g, bool isEnter) {
    const auto& its = g.currentSetGravityManager;
    const bool hasPull = !object().get<setGravity>()->setRegularGravity;           // the sky has none: it only brings back who leaves the world
    const bool fliesOff = !isEnter && g.powerActivated && (its ? &its->object() == &object() : hasPull);      // by himself, and no other one holds him
    if (storeSetGravityManager) g.setCurrentSetGravityManager(isEnter ? ref<setGravity>(this) : nullptr);
    changeProbes(g);
    if (!setGravityMode) return;
    if (setRegularGravity) {
        if (g.isZeroGravityModeOn()) g.setZeroGravityModeOnState(false);
        else if (!fliesOff) g.deactivateGravityPower();
        g.setCurrentSetGravityManager({});    // it does nothing for who has it already; with another one he may come again
    } else if (setZeroGravity) g.setZeroGravityModeOnState(true);
    else if (movePlayerToGravityPosition) {
        rayHit hit;
        const auto& from = raycastPositionToGetGravityPosition;
        if (from && findSolid(from->position(), from->forward(), hit, endless, layermaskToGetGravityPosition)) g.teleportPlayer(hit.point, teleportSpeed, hit.normal, rotationSpeed);
    } else changeUpOfCharacter(g);
}
/// Where each side is a floor, who is set down on another one than the zone's own keeps it.
static bool standsOnFloorOfItsOwn(const gravitySystem& g) {
    const bool followsWalls = g.circumnavigateCurrentSurfaceActive && g.checkSurfaceInFront;
    if (!followsWalls || g.isUsingRegularGravity() || g.rotating) return false;
    rayHit floor;
    return findSolid(g.gravityCenter->position(), -g.getCurrentNormal(), floor, 2, g.layer) && floor.object->hasTag(g.tagForCircumnavigate);
}
void setGravity::changeUpOfCharacter(gravitySystem& g) {
    if (disableZeroGravity) g.setZeroGravityModeOnStateWithOutRotation(false);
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

/// Who lies limp has no capsule that comes and goes: each of his limbs has the gravity of where it is, and he that of his
/// hips. False for anything else.
bool setGravity::changeLimb(sceneObject& limb) {
    const auto owner = limb.getAbove<ragdollActivator>();
    const auto body = limb.get<rigidBody>();
    if (!owner || !contains(owner->rigidbodyBodyParts, body)) return false;
    if (!setRegularGravity && !setZeroGravity) {
        if (useWithAnyRigidbody) pull(limb);
        return true;
    }
    if (!setGravityMode || !(owner->usedByAI ? useWithNPC : useWithPlayer)) return true;
    bool floats = setZeroGravity;
    for (const auto& zone : world().all<setGravity>()) floats = floats || (zone->setZeroGravity && &zone->object() != &object() && zone->holds(limb));
    if (const auto own = limb.get<artificialObjectGravity>()) own->removeJustGravityComponent();
    body->setUseGravity(!floats);
    const auto gravity = owner->object().get<gravitySystem>();
    if (!floats && body == owner->hipsRigidbody && gravity && gravity->isZeroGravityModeOn()) gravity->setZeroGravityModeOnState(false);
    return true;
}

// Vehicles and loose things

/// Characters and what somebody steers weigh by themselves.
bool setGravity::isForThing(const sceneObject& thing) const {
    if (thing.get<vehicleGravityControl>()) return useWithVehicles;
    const bool isMarked = bool(thing.get<objectToUseArtificialGravitySystem>());
    if (thing.get<overrideController>() || thing.get<gravitySystem>() || (thing.get<projectileSystem>() && !isMarked)) return false;
    return checkOnlyForArtificialGravitySystem ? isMarked || thing.get<artificialObjectGravity>() : useWithAnyRigidbody;
}
void setGravity::changeThing(sceneObject& thing) {
    const auto held = thing.get<grabbedObjectState>();
    if (held && dropObjectIfGabbed && !(dropObjectOnlyIfNotGrabbedPhysically && held->carryingObjectPhysically)) MVX_Utils::dropObject(held->currentHolder, &thing);

    if (!isForThing(thing)) return;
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
