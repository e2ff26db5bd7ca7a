#include "blocks/aimRay.h"
#include "blocks/on.h"
#include "blocks/pushOnce.h"
#include "character/gravity/artificialObjectGravity.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "damage/applyDamage.h"
#include "melee/grab/grabbedObjectState.h"
#include "melee/grab/grabObjectProperties.h"
#include "melee/grab/grabObjects.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "npc/brain/noiseSystem.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/physics/characterJoint.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/scene/layers.h"
#include "platform/ui/uiSlider.h"
#include "weapons/thrown/launchedObjects.h"

// A throw: charged as long as the key is down, shown as an arc, and let go.

/// It works for one step, which slow motion shortens; an impulse is done at once.
static float applied(float force, forceMode mode) { return lasts(mode) ? force * MVX_Utils::getCurrentScaleTime() : force; }

static bool isInMenu(const playerController* who) { return who && (who->playerMenuActive || who->usingSubMenu); }
/// The click that leaves a talk or a shop began in there: it throws nothing.
void grabObjects::inputHoldToLaunchObject() {
    const auto blades = isCarryingMeleeWeapon() ? object().get<meleeWeaponsGrabbedManager>() : nullptr;
    if (blades && blades->storePickedWeaponsOnInventory) return;    // the pockets drop those: who finds nothing to use keeps his sword
    const bool isHeard = !isInputPaused() && !isInMenu(playerControllerManager.get());
    if (isHeard && grabbed && !pressIsSpent && lastTimeGrabbedObjectInput.isOver(0.3)) holdingLaunchInputActive = true;
}
/// In a menu a release ends the charge, and the thing stays.
void grabObjects::inputReleaseToLaunchObject() {
    const bool wasSpent = std::exchange(pressIsSpent, false), wasHeld = std::exchange(holdingLaunchInputActive, false);
    if (!wasHeld || wasSpent) return;
    if (isInputPaused() || frameTime() <= 0 || isInMenu(playerControllerManager.get())) holdTimer = 0;
    else launchObject();
}
void grabObjects::endCharge() {
    holdingLaunchInputActive = false;
    showCharge();
}
void grabObjects::addForceToLaunchObject() {
    if (regularObject && currentGrabMode == grabMode::powers && holdTimer < maxThrowForce) holdTimer += frameTime() * increaseThrowForceSpeed;
}

/// Nobody throws through himself.
void grabObjects::faceThrow() {
    transform& body = object().transform;
    const vector3 way = projectOnPlane(throwDirection(), body.up());
    if (length(way) < 0.01f) return;
    body.setRotation(rotation::looking(way, body.up()));
    if (carryObjectOutOfPlayerBody) followHands();
    findThrowDirection();
}
void grabObjects::launchObject() {
    currentObjectToThrow = objectHeld;
    const ref<sceneObject> thing = objectHeld;
    const ref<rigidBody> body = on<rigidBody>(thing);
    const bool flies = isCharged();
    const float charge = holdTimer;
    if (flies && carryingPhysicalObject && !isFirstPersonActive()) faceThrow();
    letGo();
    if (!body || !thing) return;
    if (!flies) {
        const bool firstPerson = isFirstPersonActive();
        if (useForceWhenObjectDropped && (firstPerson ? useForceWhenObjectDroppedOnFirstPerson : useForceWhenObjectDroppedOnThirdPerson))
            addForceToThrownRigidbody(thing, firstPerson ? forceWhenObjectDroppedOnFirstPerson : forceWhenObjectDroppedOnThirdPerson);
        return;
    }
    thing->getOrAdd<launchedObjects>()->setCurrentPlayer(&bearer());
    if (useLoadThrowParticles && particles.size() > 2 && particles[2] && grabZoneTransform) world().copy(particles[2], grabZoneTransform->position(), mainCameraTransform->rotation())->setActive(true);
    if (thing->get<characterJoint>()) return checkJointsInObject(thing, charge);
    holdTimer = charge + extraThorwForce;
    addForceToThrownRigidbody(thing, holdTimer);
}
/// Limbs fly with their body.
void grabObjects::checkJointsInObject(ref<sceneObject> objectToThrow, float force) {
    ref<sceneObject> root = objectToThrow;
    for (auto limb = root->get<characterJoint>(); limb && limb->connectedBody; limb = root->get<characterJoint>()) root = &limb->connectedBody->object();
    addForceToThrownRigidbody(root, force);
}

/// To the point under the middle of the view, else along it.
void grabObjects::findThrowDirection() {
    throwObjectDirection = {}, aimsAboard = false;
    if (!useThrowObjectsLayer || !objectHeld || !mainCameraTransform) return;
    const vector3 from = objectHeld->transform.position();
    const ray view = aimRay(*mainCameraTransform, middle());
    for (const rayHit& hit : castRayAll(view.origin, view.direction, endless, throwObjectsLayerToCheck)) if (meets(hit)) {
        const vector3 own = carriersVelocity();
        aimsAboard = hit.body && distance(hit.body->velocity() + hit.body->carriersVelocity(), own) < length(own) / 2;
        return void(throwObjectDirection = normalized(hit.point - from));
    }
}
/// From a train it flies ahead of him; whatever else it kept would carry it past what he aims at ashore.
float grabObjects::headStart() const { return aimsAboard ? 0 : std::max(dot(throwDirection(), carriersVelocity()), 0.f); }
vector3 grabObjects::throwDirection() const { return throwObjectDirection != vector3::zero ? throwObjectDirection : mainCameraTransform->forward(); }
void grabObjects::addForceToThrownRigidbody(ref<sceneObject> objectToThrow, float force) {
    const bool wasCarried = std::exchange(carryingPhysicalObjectPreviously, false);
    const bool isPutDown = holdTimer < minTimeToIncreaseThrowForce;
    if (wasCarried && !isFirstPersonActive() && isPutDown) throwObjectDirection = object().transform.forward();     // put away before him
    const vector3 way = throwDirection();
    for (const auto& body : objectToThrow->allBelow<rigidBody>()) {
        if (body->isKinematic || !(body->object().getBelow<collider>() || body->object().getBelow<grabObjectParent>(true))) continue;
        body->setVelocity(isPutDown || aimsAboard ? carriersVelocity() : way * headStart());
        body->addForce(way * applied(force, powerForceMode), forEveryMass(powerForceMode));
        checkIfEnableNoiseOnCollision(objectToThrow, body->mass * std::fabs(force));
    }
}
void grabObjects::checkIfEnableNoiseOnCollision(ref<sceneObject> objectToCheck, float launchSpeed) {
    if (!launchedObjectsCanMakeNoise || launchSpeed < minObjectSpeedToActivateNoise) return;
    if (const auto noise = on<noiseSystem>(objectToCheck)) noise->useNoise = true;
}

// By a shot of a power

void grabObjects::checkGrabbedObjectAction() {
    if (currentGrabMode == grabMode::realistic) return throwRealisticGrabbedObject();
    const ref<sceneObject> thing = objectHeld;
    if (!changeGravityObjectsEnabled || !on<rigidBody>(thing)) return;
    letGo();
    if (!applyDamage::isVehicle(thing)) pullWhereOneLooks(thing);
}
void grabObjects::pullWhereOneLooks(const ref<sceneObject>& thing) {
    if (!thing) return;                                 // who heard of the drop took it out of the world
    if (!layerForCustomGravityObject.empty()) thing->setLayer(layerNamed(layerForCustomGravityObject));
    thing->getOrAdd<artificialObjectGravity>()->enableGravity(gravityObjectsLayer, highFrictionMaterial, mainCameraTransform->forward());
}
void grabObjects::throwRealisticGrabbedObject() {
    const ref<sceneObject> thing = objectHeld;
    const ref<rigidBody> body = on<rigidBody>(thing);
    const bool flies = regularObject;
    letGo();
    if (!body || !flies) return;
    body->addForce(mainCameraTransform->forward() * applied(throwPower, realisticForceMode), forEveryMass(realisticForceMode));
    checkIfEnableNoiseOnCollision(thing, throwPower * body->mass);
}

// What one sees of it

void grabObjects::showCharge() {
    const bool charges = holdingLaunchInputActive && isGrabbedObject() && isCharged(), showsBar = charges || hasBarAlways();
    if (powerSlider && std::exchange(barIsShown, showsBar) != showsBar) {
        powerSlider->setMaxValue(maxThrowForce);
        powerSlider->object().setActive(showsBar);
    }
    if (powerSlider && showsBar) powerSlider->setValue(holdingLaunchInputActive ? holdTimer : 0);
    if (useLoadThrowParticles && particles.size() > 1 && particles[1]) particles[1]->setActive(charges);
    if (!throwArc) return;
    throwArc->setEnabled(charges);
    if (charges) drawArc();
}
vector3 grabObjects::pullOn(vector3 place) const {
    const auto state = objectHeld->get<grabbedObjectState>();
    const bool bearerFloats = gravityManager && gravityManager->isPlayerInsiderGravityRoom();
    if ((state && state->insideZeroGravityRoom) || (carryingPhysicalObject && bearerFloats)) return {};
    const auto own = objectHeld->get<artificialObjectGravity>();
    return own ? own->pullAt(place) : worldGravity();
}
/// As the physics will move it, step by step, to the first thing in its way.
void grabObjects::drawArc() {
    const ref<rigidBody> body = on<rigidBody>(objectHeld);
    if (!body) return throwArc->setPointCount(0);
    findThrowDirection();
    const float step = gameTime().fixedStep;
    float push = applied(holdTimer + extraThorwForce, powerForceMode);
    if (lasts(powerForceMode)) push *= step;
    vector3 speed = throwDirection() * (push + headStart()), place = objectHeld->transform.position();
    std::vector<vector3> way{place};
    const int stepsAPoint = 3;
    for (int point = 0; point < 50; ++point) {
        const vector3 last = place;
        for (int i = 0; i < stepsAPoint; ++i) {
            speed = speed * std::max(0.f, 1 - body->drag * step) + pullOn(place) * step;
            place += speed * step;
        }
        const vector3 part = place - last;
        const auto met = castSphereAll(last, heldRadius * 0.9f, part, length(part), layerMask::all);
        const auto end = std::find_if(met.begin(), met.end(), [&](const rayHit& hit) { return hit.distance > 0 && meets(hit); });
        way.push_back(end == met.end() ? place : last + normalized(part) * end->distance);
        if (end != met.end()) break;
    }
    throwArc->setPoints(way);
}
