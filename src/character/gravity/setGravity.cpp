#include "character/gravity/setGravity.h"
#include "blocks/fill.h"
#include "character/gravity/artificialObjectGravity.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/objectToUseArtificialGravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "melee/grab/grabbedObjectState.h"
#include "platform/animation/clipPlayer.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/models/vehicleGravityControl.h"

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
    const bool isCharacter = isForCharacter(other->object());
    if (isCharacter) inside.enter(other);
    if (typeOfTrigger == triggerType::exit) return;
    const auto gravity = isCharacter ? other->object().get<gravitySystem>() : ref<gravitySystem>();
    if (gravity && gravity->rotating) coming.add(&other->object());
    else checkTriggerType(other, true);
}
void setGravity::triggerLeft(ref<collider> other) {
    inside.leave(other);
    if (typeOfTrigger == triggerType::enter) return;
    if (isForCharacter(other->object())) leaving.add(&other->object());
    else checkTriggerType(other, false);
}
void setGravity::checkTriggerType(ref<collider> other, bool isEnter) { if (other) checkObjectOnGravitySystem(&other->object(), isEnter); }

void setGravity::checkObjectOnGravitySystem(ref<sceneObject> newObject, bool isEnter) {
    if (!newObject) return;
    if (isForCharacter(*newObject)) {
        const auto controller = newObject->get<playerController>();
        const auto gravity = newObject->get<gravitySystem>();
        if (gravity && !(controller && controller->driving) && !(gravity->currentSetGravityManager && gravity->currentSetGravityManager == this)) changeCharacter(*gravity, isEnter);
    } else if (newObject->get<rigidBody>()) changeThing(*newObject);
}
bool setGravity::isForCharacter(const sceneObject& o) const {
    return (useWithPlayer && o.hasTag("Player")) || (useWithNPC && (o.hasTag("friend") || o.hasTag("enemy")));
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
/// Who came in by turning must be in it with his middle, about which he turns. A zone that only his head reaches would
/// turn him, lose him and get him back for ever.
void setGravity::takeIn(sceneObject& character) {
    if (!inside.has(&character)) return;
    const auto gravity = character.get<gravitySystem>();
    for (const auto& c : overlapSphere(gravity->gravityCenter->position(), 0.01f))
        if (c->object().transform.isSameOrBelow(&object().transform)) return checkObjectOnGravitySystem(&character, true);
    coming.add(&character);                   // he may yet fall into it
}
/// Zones lie side by side: whoever leaves one in the middle of another stays in that one's gravity, or gets it now.
void setGravity::letGo(sceneObject& character) {
    if (inside.has(&character)) return;       // back again
    const auto gravity = character.get<gravitySystem>();
    if (auto zone = gravity ? gravity->currentSetGravityManager : ref<setGravity>()) {
        if (!zone->holds(character)) zone = {};
        if (!zone) for (const auto& other : world().all<setGravity>()) if (other->holds(character)) zone = other;
        if (zone) {
            changeProbes(*gravity);
            zone->changeProbes(*gravity);
            return zone->checkObjectOnGravitySystem(&character, true);
        }
    }
    checkObjectOnGravitySystem(&character, false);
}
void setGravity::changeProbes(gravitySystem& g) {
    if (setCheckSurfaceInFrontState) g.checkSurfaceInFront = checkSurfaceInFrontState;
    if (setCheckSurfaceBelowLedgeState) g.checkSurfaceBelowLedge = checkSurfaceBelowLedgeState;
    if (setCircumnavigateSurfaceState) g.setCircumnavigateSurfaceState(circumnavigateSurfaceState);
}
void setGravity::changeCharacter(gravitySystem& g, bool isEnter) {
    if (storeSetGravityManager) g.setCurrentSetGravityManager(isEnter ? ref<setGravity>(this) : nullptr);
    changeProbes(g);
    if (!setGravityMode) return;
    if (setRegularGravity) {
        if (g.isZeroGravityModeOn()) g.setZeroGravityModeOnState(false);
        else g.deactivateGravityPower();
    } else if (setZeroGravity) g.setZeroGravityModeOnState(true);
    else if (movePlayerToGravityPosition) {
        rayHit hit;
        const auto& from = raycastPositionToGetGravityPosition;
        if (from && findSolid(from->position(), from->forward(), hit, endless, layermaskToGetGravityPosition)) g.teleportPlayer(hit.point, teleportSpeed, hit.normal, rotationSpeed);
    } else changeUpOfCharacter(g);
}
void setGravity::changeUpOfCharacter(gravitySystem& g) {
    if (disableZeroGravity) g.setZeroGravityModeOnStateWithOutRotation(false);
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
    else g.setNormal(-direction);
}

// Vehicles and loose things

void setGravity::changeThing(sceneObject& thing) {
    const auto held = thing.get<grabbedObjectState>();
    if (held && dropObjectIfGabbed && !(dropObjectOnlyIfNotGrabbedPhysically && held->carryingObjectPhysically)) MVX_Utils::dropObject(held->currentHolder, &thing);

    if (const auto vehicle = useWithVehicles ? thing.get<vehicleGravityControl>() : ref<vehicleGravityControl>()) {
        if (!vehicle->gravityControlEnabled) return;
        if (setRegularGravity) vehicle->deactivateGravityPower();
        else vehicle->activateGravityPower(getGravityDirection(thing.transform.position()), object().transform.right());
    } else if (checkOnlyForArtificialGravitySystem ? thing.get<objectToUseArtificialGravitySystem>() || thing.get<artificialObjectGravity>() : useWithAnyRigidbody) pullThing(thing);
}
void setGravity::pullThing(sceneObject& thing) {
    const auto gravity = thing.getOrAdd<artificialObjectGravity>();
    auto& known = artificialObjectGravityList;
    const auto place = std::find(known.begin(), known.end(), gravity);
    if (setRegularGravity) {
        if (place != known.end()) known.erase(place);
        gravity->removeGravity();
        if (setRigidbodiesParent) thing.transform.setParent({});
        return;
    }
    if (place == known.end()) known.push_back(gravity);
    gravity->setUseCenterPointActiveState(useCenterPointForRigidbodies, centerPoint);
    gravity->setUseCenterPointListForRigidbodiesState(useCenterPointListForRigidbodies, centerPointList);
    gravity->setUseInverseDirectionToCenterPointState(useInverseDirectionToCenterPoint);
    gravity->setCurrentGravity(getGravityDirection(thing.transform.position()));
    if (setCustomGravityForce) gravity->setGravityForceValue(false, customGravityForce);
    thing.transform.setParent(setRigidbodiesParent && targetParent ? ref<transform>(&targetParent->transform) : nullptr);
}
