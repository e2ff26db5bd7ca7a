/*
 * Charges, previews and carries out the throw of the held object. A press sets
 * holdingLaunchInputActive, addForceToLaunchObject raises holdTimer, updateChargeDisplay shows
 * slider and arc, and the release leads to launchObject. holdTimer has two uses: it is the force,
 * and against minTimeToIncreaseThrowForce it tells a throw from putting down. The direction is
 * worked out while the object is still held, because updateThrowDirection needs objectHeld; only
 * then is it released and pushed. The realistic mode and the change of gravity take their own way
 * through checkGrabbedObjectAction.
 */
#include "blocks/aimRay.h"
#include "blocks/forceModes.h"
#include "blocks/getFrom.h"
#include "character/gravity/artificialObjectGravity.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "damage/applyDamage.h"
#include "melee/grab/grabObjectProperties.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabbedObjectState.h"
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

/// A force works for one step, which slow motion shortens; an impulse at once.
static float compensatedForce(float force, forceMode mode) { return isContinuous(mode) ? force * MVX_Utils::getCurrentScaleTime() : force; }

static bool isInMenu(const playerController* controller) {
    return controller && (controller->playerMenuActive || controller->usingSubMenu);
}

/// The click that leaves a talk or a shop began in there: it throws nothing.
void grabObjects::inputHoldToLaunchObject() {
    const auto meleeWeapons = isCarryingMeleeWeapon() ? object().get<meleeWeaponsGrabbedManager>() : nullptr;
    // the inventory drops those: who finds nothing to use keeps his sword
    if (meleeWeapons && meleeWeapons->storePickedWeaponsOnInventory) return;
    const bool acceptsInput = !isInputPaused() && !isInMenu(playerControllerManager.get());
    // This only raises the flag; the force itself grows in addForceToLaunchObject. The 0.3 seconds
    // since the last grab input keep the press that took the object from charging a throw as well.
    if (acceptsInput && grabbed && !isPressConsumed && lastTimeGrabbedObjectInput.hasElapsed(0.3)) holdingLaunchInputActive = true;
}

/// In a menu a release ends the charge, and the thing stays.
void grabObjects::inputReleaseToLaunchObject() {
    // Both flags are cleared before any return, so an ignored release leaves nothing behind for
    // the next press.
    const bool wasConsumed = std::exchange(isPressConsumed, false), wasHeld = std::exchange(holdingLaunchInputActive, false);
    if (!wasHeld || wasConsumed) return;
    if (isInputPaused() || frameTime() <= 0 || isInMenu(playerControllerManager.get())) holdTimer = 0;
    else launchObject();
}

void grabObjects::stopCharging() {
    holdingLaunchInputActive = false;
    updateChargeDisplay();
}

// At 1500 a second the default limit of 3500 is reached after about 2.3 seconds. The limit is
// tested before adding, so the last frame may pass it a little: 3490 plus 0.02 * 1500 ends at
// 3520.
void grabObjects::addForceToLaunchObject() {
    if (regularObject && currentGrabMode == grabMode::powers && holdTimer < maxThrowForce)
        holdTimer += frameTime() * increaseThrowForceSpeed;
}

/// Nobody throws through himself.
void grabObjects::turnToThrow() {
    transform& character = object().transform;
    // Flattened against the character's own up, so that he turns only around that axis and does
    // not tilt. A throw straight up or down leaves almost no length here, and he keeps his facing.
    const vector3 direction = projectOnPlane(throwDirection(), character.up());
    if (length(direction) < 0.01f) return;
    character.setRotation(rotation::looking(direction, character.up()));
    // Turning moves the carry point. The object has to follow first, because the direction is
    // measured from where it is.
    if (carryObjectOutOfPlayerBody) followCarryPoint();
    updateThrowDirection();
}

void grabObjects::launchObject() {
    // Object, body and charge are copied before releaseObject, since everything below still needs
    // them once the hands are empty. Turning also comes before the release: without objectHeld no
    // aim point would be found.
    currentObjectToThrow = objectHeld;
    const ref<sceneObject> object = objectHeld;
    const ref<rigidBody> body = getFrom<rigidBody>(object);
    const bool isThrown = isThrowCharged();
    const float chargedForce = holdTimer;
    if (isThrown && carryingPhysicalObject && !isFirstPersonActive()) turnToThrow();
    releaseObject();
    if (!body || !object) return;
    if (!isThrown) {
        const bool firstPerson = isFirstPersonActive();
        if (useForceWhenObjectDropped && (firstPerson ? useForceWhenObjectDroppedOnFirstPerson : useForceWhenObjectDroppedOnThirdPerson))
            addForceToThrownRigidbody(object, firstPerson ? forceWhenObjectDroppedOnFirstPerson : forceWhenObjectDroppedOnThirdPerson);
        return;
    }
    object->getOrAdd<launchedObjects>()->setCurrentPlayer(&bearer());
    if (useLoadThrowParticles && particles.size() > 2 && particles[2] && grabZoneTransform)
        world().copy(particles[2], grabZoneTransform->position(), mainCameraTransform->rotation())->setActive(true);
    if (object->get<characterJoint>()) return checkJointsInObject(object, chargedForce);
    // addForceToThrownRigidbody reads holdTimer to tell a throw from putting down, so the charge
    // is put back after the release. A charge of 1500 becomes 1510, which is above 300 and counts
    // as a throw.
    holdTimer = chargedForce + extraThorwForce;
    addForceToThrownRigidbody(object, holdTimer);
}

/// Limbs fly with their body.
void grabObjects::checkJointsInObject(ref<sceneObject> objectToThrow, float force) {
    ref<sceneObject> root = objectToThrow;
    // Climbs from joint to connected body, for example from hand to arm to chest, and stops at the
    // first object that has no joint or whose joint is connected to no body.
    for (auto limb = root->get<characterJoint>(); limb && limb->connectedBody; limb = root->get<characterJoint>())
        root = &limb->connectedBody->object();
    addForceToThrownRigidbody(root, force);
}

/// To the point under the middle of the view, else along it.
void grabObjects::updateThrowDirection() {
    // Reset first, so that every early return and a view that meets nothing leave zero, which
    // throwDirection takes to mean straight along the camera.
    throwObjectDirection = {}, aimsAtOwnPlatform = false;
    if (!useThrowObjectsLayer || !objectHeld || !mainCameraTransform) return;
    const vector3 from = objectHeld->transform.position();
    const ray view = aimRay(*mainCameraTransform, bearerCenter());
    for (const rayHit& hit : castRayAll(view.origin, view.direction, endless, throwObjectsLayerToCheck))
        if (isBlockingHit(hit)) {
            const vector3 ownPlatformVelocity = platformVelocity();
            // What is hit counts as part of the own platform when its velocity differs by less
            // than half the platform's speed. On a train at 20 m/s a crate in the wagon differs by
            // 0 and counts; a body at rest beside the track differs by 20, not less than 10, and
            // does not. When the platform stands still the limit is 0 and nothing counts.
            aimsAtOwnPlatform = hit.body
                    && distance(hit.body->velocity() + hit.body->platformVelocity(), ownPlatformVelocity) < length(ownPlatformVelocity) / 2;
            return void(throwObjectDirection = normalized(hit.point - from));
        }
}

/// From a train it flies ahead of him; whatever else it kept would carry it past what he aims at ashore.
float grabObjects::inheritedSpeed() const { return aimsAtOwnPlatform ? 0 : std::max(dot(throwDirection(), platformVelocity()), 0.f); }

vector3 grabObjects::throwDirection() const {
    return throwObjectDirection != vector3::zero ? throwObjectDirection : mainCameraTransform->forward();
}

void grabObjects::addForceToThrownRigidbody(ref<sceneObject> objectToThrow, float force) {
    // Taken and cleared in one step, so the flag affects this one launch and not a later one.
    const bool wasCarried = std::exchange(carryingPhysicalObjectPreviously, false);
    const bool isPutDown = holdTimer < minTimeToIncreaseThrowForce;
    if (wasCarried && !isFirstPersonActive() && isPutDown) throwObjectDirection = object().transform.forward();  // put away before him
    const vector3 direction = throwDirection();
    for (const auto& body : objectToThrow->allBelow<rigidBody>()) {
        // Kinematic bodies do not answer to forces. Of the others, only those with a collider or a
        // grabObjectParent are pushed, each with the full force.
        if (body->isKinematic || !(body->object().getBelow<collider>() || body->object().getBelow<grabObjectParent>(true))) continue;
        // Put down or thrown at something on the same platform, it keeps the platform's whole
        // velocity and so stays in step with the floor. Otherwise only the share along the throw
        // remains: a platform at 10 m/s and a throw 60 degrees off its course give 5, and a throw
        // backward gives 0.
        body->setVelocity(isPutDown || aimsAtOwnPlatform ? platformVelocity() : direction * inheritedSpeed());
        body->addForce(direction * compensatedForce(force, powerForceMode), ignoringMass(powerForceMode));
        checkIfEnableNoiseOnCollision(objectToThrow, body->mass * std::fabs(force));
    }
}

// Callers pass mass times force as launchSpeed, so minObjectSpeedToActivateNoise is compared on
// that scale: 2 kg pushed with 1500 count as 3000.
void grabObjects::checkIfEnableNoiseOnCollision(ref<sceneObject> objectToCheck, float launchSpeed) {
    if (!launchedObjectsCanMakeNoise || launchSpeed < minObjectSpeedToActivateNoise) return;
    if (const auto noise = getFrom<noiseSystem>(objectToCheck)) noise->useNoise = true;
}

// By a shot of a power

void grabObjects::checkGrabbedObjectAction() {
    if (currentGrabMode == grabMode::realistic) return throwRealisticGrabbedObject();
    const ref<sceneObject> object = objectHeld;
    if (!changeGravityObjectsEnabled || !getFrom<rigidBody>(object)) return;
    releaseObject();
    // A vehicle is let go like the rest but keeps its gravity.
    if (!applyDamage::isVehicle(object)) setGravityAlongView(object);
}

void grabObjects::setGravityAlongView(const ref<sceneObject>& object) {
    if (!object) return;  // who heard of the drop took it out of the world
    if (!layerForCustomGravityObject.empty()) object->setLayer(layerIndexNamed(layerForCustomGravityObject));
    object->getOrAdd<artificialObjectGravity>()->enableGravity(gravityObjectsLayer, highFrictionMaterial, mainCameraTransform->forward());
}

void grabObjects::throwRealisticGrabbedObject() {
    const ref<sceneObject> object = objectHeld;
    const ref<rigidBody> body = getFrom<rigidBody>(object);
    // Read before the release, as is the body. Anything that is not a regularObject is just let
    // go, without a push.
    const bool isThrown = regularObject;
    releaseObject();
    if (!body || !isThrown) return;
    body->addForce(mainCameraTransform->forward() * compensatedForce(throwPower, realisticForceMode), ignoringMass(realisticForceMode));
    checkIfEnableNoiseOnCollision(object, throwPower * body->mass);
}

// What one sees of it

void grabObjects::updateChargeDisplay() {
    const bool isCharging = holdingLaunchInputActive && isGrabbedObject() && isThrowCharged(),
               showsSlider = isCharging || alwaysShowsPowerSlider();
    // The exchange makes maximum and visibility change only when the slider appears or goes; its
    // value is set on each call while it shows.
    if (powerSlider && std::exchange(isPowerSliderShown, showsSlider) != showsSlider) {
        powerSlider->setMaxValue(maxThrowForce);
        powerSlider->object().setActive(showsSlider);
    }
    if (powerSlider && showsSlider) powerSlider->setValue(holdingLaunchInputActive ? holdTimer : 0);
    if (useLoadThrowParticles && particles.size() > 1 && particles[1]) particles[1]->setActive(isCharging);
    if (!throwArc) return;
    throwArc->setEnabled(isCharging);
    if (isCharging) drawArc();
}

// Zero in a room without gravity, whether the object is in one or the bearer who carries it in his
// hands is. After that an object's own artificial gravity comes before the world's.
vector3 grabObjects::gravityAt(vector3 position) const {
    const auto state = objectHeld->get<grabbedObjectState>();
    const bool bearerFloats = gravityManager && gravityManager->isPlayerInsiderGravityRoom();
    if ((state && state->insideZeroGravityRoom) || (carryingPhysicalObject && bearerFloats)) return {};
    const auto ownGravity = objectHeld->get<artificialObjectGravity>();
    return ownGravity ? ownGravity->gravityAt(position) : worldGravity();
}

/// As the physics will move it, step by step, to the first thing in its way.
void grabObjects::drawArc() {
    const ref<rigidBody> body = getFrom<rigidBody>(objectHeld);
    if (!body) return throwArc->setPointCount(0);
    // The arc is drawn from the direction and platform state found here, the same that the launch
    // will read.
    updateThrowDirection();
    const float step = gameTime().fixedStep;
    float throwSpeed = compensatedForce(holdTimer + extraThorwForce, powerForceMode);
    // A continuous force acts for a single physics step, so the speed it gives is force times
    // step: 1510 * 0.02 = 30.2 m/s. An impulse gives its whole value at once.
    if (isContinuous(powerForceMode)) throwSpeed *= step;
    vector3 velocity = throwDirection() * (throwSpeed + inheritedSpeed()), position = objectHeld->transform.position();
    std::vector<vector3> points{position};
    const int stepsPerPoint = 3;
    // At most 50 stretches of 3 steps each: with a step of 0.02 the arc looks 3 seconds ahead.
    for (int point = 0; point < 50; ++point) {
        const vector3 previous = position;
        for (int i = 0; i < stepsPerPoint; ++i) {
            // Velocity changes before position. The lower bound of 0 keeps a strong drag from
            // reversing the flight: a drag of 60 at a step of 0.02 would give a factor of -0.2.
            velocity = velocity * std::max(0.f, 1 - body->drag * step) + gravityAt(position) * step;
            position += velocity * step;
        }
        const vector3 movement = position - previous;
        const auto hits = castSphereAll(previous, heldRadius * 0.9f, movement, length(movement), layerMask::all);
        // Hits at distance 0 are skipped, because the sphere already overlaps those where the
        // stretch begins, and they would end the arc at once.
        const auto obstacle =
                std::find_if(hits.begin(), hits.end(), [&](const rayHit& hit) { return hit.distance > 0 && isBlockingHit(hit); });
        // On a hit the last point is the centre of the sphere at contact, not the spot on the
        // surface.
        points.push_back(obstacle == hits.end() ? position : previous + normalized(movement) * obstacle->distance);
        if (obstacle != hits.end()) break;
    }
    throwArc->setPoints(points);
}
