#include "character/gravity/setGravity.h"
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
    if (useAnimation && !mainAnimation) mainAnimation = object().get<clipPlayer>();
}
void setGravity::frame() {
    if (useAnimation && mainAnimation) mainAnimation->play(animationName);
    if (!useInitialObjectsOnGravityList || std::exchange(initialObjectLisChecked, true)) return;
    for (const auto& o : std::vector(initialObjectsOnGravityList)) if (o) checkObjectGravityOnEnter(o);
}
void setGravity::triggerEntered(ref<collider> other) { if (typeOfTrigger != triggerType::exit) checkTriggerType(other, true); }
void setGravity::triggerLeft(ref<collider> other) { if (typeOfTrigger != triggerType::enter) checkTriggerType(other, false); }
void setGravity::checkTriggerType(ref<collider> other, bool isEnter) { if (other) checkObjectOnGravitySystem(&other->object(), isEnter); }

void setGravity::checkObjectOnGravitySystem(ref<sceneObject> newObject, bool isEnter) {
    if (!newObject) return;
    if ((useWithPlayer && newObject->hasTag("Player")) || (useWithNPC && (newObject->hasTag("friend") || newObject->hasTag("enemy")))) {
        const auto controller = newObject->get<playerController>();
        const auto gravity = newObject->get<gravitySystem>();
        if (gravity && !(controller && controller->driving) && !(gravity->currentSetGravityManager && gravity->currentSetGravityManager == this)) changeCharacter(*gravity, isEnter);
    } else if (newObject->get<rigidBody>()) changeThing(*newObject);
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

void setGravity::changeCharacter(gravitySystem& g, bool isEnter) {
    if (storeSetGravityManager) g.setCurrentSetGravityManager(isEnter ? ref<setGravity>(this) : nullptr);
    if (setCheckSurfaceInFrontState) g.checkSurfaceInFront = checkSurfaceInFrontState;
    if (setCheckSurfaceBelowLedgeState) g.checkSurfaceBelowLedge = checkSurfaceBelowLedgeState;
    if (setCircumnavigateSurfaceState) g.setCircumnavigateSurfaceState(circumnavigateSurfaceState);
    if (!setGravityMode) return;
    if (setRegularGravity) {
        if (g.isZeroGravityModeOn()) g.setZeroGravityModeOnState(false);
        else g.deactivateGravityPower();
    } else if (setZeroGravity) g.setZeroGravityModeOnState(true);
    else if (movePlayerToGravityPosition) {
        rayHit hit;
        const auto& from = raycastPositionToGetGravityPosition;
        if (from && castRay(from->position(), from->forward(), hit, endless, layermaskToGetGravityPosition)) g.teleportPlayer(hit.point, teleportSpeed, hit.normal, rotationSpeed);
    } else changeUpOfCharacter(g);
}
void setGravity::changeUpOfCharacter(gravitySystem& g) {
    if (disableZeroGravity) g.setZeroGravityModeOnStateWithOutRotation(false);
    const vector3 direction = getGravityDirection(g.object().transform.position());
    if (changeGravityDirectionActive) {
        if (!(g.getCurrentNormal() == -direction)) g.changeGravityDirectionDirectly(-direction, preservePlayerVelocity);
        if (setTargetParent) g.addParent(targetParent);
        return;
    }
    const auto parts = g.object().get<playerComponentsManager>();
    if (const auto states = parts ? parts->getPlayerStatesManager() : ref<playerStatesManager>())
        states->checkPlayerStates(/*weapons*/ true, /*aim*/ true, /*grab*/ true, /*scanner*/ true, /*animator*/ true, /*gravity power*/ false, /*powers*/ true, /*modes*/ true);
    if (rotateToSurfaceSmoothly) g.changeOnTrigger(direction, object().transform.right());
    else g.setNormal(direction);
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
    if (useCenterPointForRigidbodies && centerPoint) gravity->setUseCenterPointActiveState(true, centerPoint);
    if (useCenterPointListForRigidbodies) gravity->setUseCenterPointListForRigidbodiesState(true, centerPointList);
    gravity->setUseInverseDirectionToCenterPointState(useInverseDirectionToCenterPoint);
    gravity->setCurrentGravity(getGravityDirection(thing.transform.position()));
    if (setCustomGravityForce) gravity->setGravityForceValue(false, customGravityForce);
    thing.transform.setParent(setRigidbodiesParent && targetParent ? ref<transform>(&targetParent->transform) : nullptr);
}
