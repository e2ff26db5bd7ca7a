#include "character/gravity/zeroGravityRoomSystem.h"
#include "blocks/forceModes.h"
#include "character/gravity/artificialObjectGravity.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/setGravity.h"
#include "character/locomotion/playerController.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "melee/grab/grabbedObjectState.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"

static vector2 toFloorPlan(vector3 p) { return {p.x, p.z}; }

static vector3 upOf(const ref<transform>& direction) { return direction ? direction->up() : vector3(); }

// Regular gravity, none, or one that pulls that way: first for a character, then for a thing

static void changeGravity(gravitySystem& character, bool hasRegularGravity, bool hasZeroGravity, vector3 direction) {
    if (hasRegularGravity || hasZeroGravity) return character.setZeroGravityModeOnState(!hasRegularGravity);
    character.setZeroGravityModeOnStateWithOutRotation(false);
    if (!(direction == vector3::zero)) character.changeGravityDirectionDirectlyInvertedValue(direction, true);
}

static void changeGravity(rigidBody& thing, bool hasRegularGravity, bool hasZeroGravity, vector3 direction) {
    if (!hasRegularGravity && !hasZeroGravity) return thing.object().getOrAdd<artificialObjectGravity>()->setCurrentGravity(direction);
    if (const auto artificialGravity = thing.object().get<artificialObjectGravity>()) artificialGravity->removeGravityComponent();
    thing.setUseGravity(hasRegularGravity);
}

void zeroGravityRoomSystem::start() {
    for (const auto& corner : roomPointsList)
        if (corner) roomPoints2DList.push_back(toFloorPlan(corner->position()));
    if (gravityDirectionTransform) currentGravityDirection = gravityDirectionTransform->up();
    if (addObjectsInsideParent && objectsInsideParent)
        for (const auto& body : objectsInsideParent->object().allBelow<rigidBody>())
            if (!body->isKinematic && body->object().getBelow<collider>() && !body->object().get<gravitySystem>())
                objectsInsideList.push_back(&body->object());
    for (const auto& o : objectsPresent()) setObjectInsideState(o);
    if (addInitialForceToObjectsOnZeroGravityState && roomHasZeroGravity) addExplosionForceToObjectsOnZeroGravity();
}

void zeroGravityRoomSystem::frame() {
    if (!charactersInsideAtStartAdded && now() > 0.05f) {
        charactersInsideAtStartAdded = true;
        for (const auto& o : std::vector(charactersInsideListAtStart))
            if (o) checkObjectToAdd(o);
    }
    if (debugModeActive)
        for (auto& info : objectInfoList)
            if (info.objectTransform) info.isInside = ContainsPoint(toFloorPlan(info.objectTransform->position()));
    for (const auto& o : pendingCharacters.takeReady()) admitOrRelease(*o);
}

void zeroGravityRoomSystem::switchedOff() {
    const auto characters = std::exchange(charactersInsideList, {}), things = objectsInsideList;
    if (world().isClearing()) return;
    for (const auto& o : characters)
        if (o) admitOrRelease(*o);
    for (const auto& o : things) removeObjectFromRoom(o);
    if (!object().isActiveInScene()) return;  // its triggers report anew who is in it
    presentWhileOff = characters;
    presentWhileOff.insert(presentWhileOff.end(), things.begin(), things.end());
}

void zeroGravityRoomSystem::switchedOn() {
    for (const auto& o : std::exchange(presentWhileOff, {})) checkObjectToAdd(o);
}

// Inside?

/// The even-odd rule: a ray from a point inside crosses the outline an odd number of times.
bool zeroGravityRoomSystem::ContainsPoint(vector2 point) const {
    const auto& corners = roomPoints2DList;
    if (corners.size() < 3) return false;
    bool inside = false;
    for (std::size_t i = 0, j = corners.size() - 1; i < corners.size(); j = i++) {
        const vector2 a = corners[i], b = corners[j];
        if ((a.y > point.y) != (b.y > point.y) && point.x < a.x + (point.y - a.y) * (b.x - a.x) / (b.y - a.y)) inside = !inside;
    }
    return inside;
}

bool zeroGravityRoomSystem::checkInsideFarthestPosition(vector3 position) const {
    return highestPointPoisition && lowestPointPosition && position.y < highestPointPoisition->position().y
            && position.y > lowestPointPosition->position().y;
}

bool zeroGravityRoomSystem::isInside(vector3 position) const {
    return ContainsPoint(toFloorPlan(position)) && checkInsideFarthestPosition(position);
}

bool zeroGravityRoomSystem::objectInsideRoom(ref<sceneObject> objectToCheck) const { return contains(objectsInsideList, objectToCheck); }

bool zeroGravityRoomSystem::FindParentWithTag(ref<sceneObject> childObject, const std::vector<std::string>& tagList) {
    for (auto ancestor = childObject ? childObject->parent() : nullptr; ancestor; ancestor = ancestor->parent())
        if (contains(tagList, ancestor->tag())) return true;
    return false;
}

std::vector<ref<sceneObject>> zeroGravityRoomSystem::objectsPresent() const {
    std::vector<ref<sceneObject>> present;
    for (const auto& o : objectsInsideList) {
        if (o) present.push_back(o);
        else
            logWarning(
                    "WARNING: some object in the object inside list has been removed or doesn't exists, make sure there are no empty elements in the Gravity Room "
                            + object().name,
                    this);
    }
    return present;
}

// Coming and going

void zeroGravityRoomSystem::checkObjectToAdd(ref<sceneObject> newObject) {
    newObject = looseObjectOf(newObject);
    if (!newObject) return;
    if (!isEnabled()) return presentWhileOff.push_back(newObject);
    if (contains(charactersTagList, newObject->tag()) && !contains(charactersInsideList, newObject)) {
        charactersInsideList.push_back(newObject);
        pendingCharacters.add(newObject);
    }
    if (newObject->get<gravitySystem>() || contains(nonAffectedObjectsTagList, newObject->tag())
            || FindParentWithTag(newObject, nonAffectedObjectsTagList) || objectInsideRoom(newObject))
        return;
    objectsInsideList.push_back(newObject);
    setObjectInsideState(newObject);
}

/// Gives a character the gravity of where it is now.
void zeroGravityRoomSystem::admitOrRelease(sceneObject& o) {
    const auto gravity = o.get<gravitySystem>();
    if (!gravity) return;
    const bool isHere = contains(charactersInsideList, ref<sceneObject>(&o)),
               isAdmitted = gravity->currentZeroGravityRoom && gravity->currentZeroGravityRoom == this;
    if (isHere && !isAdmitted) admitCharacter(o);
    else if (!isHere && isAdmitted) releaseCharacter(o);
}

void zeroGravityRoomSystem::admitCharacter(sceneObject& o) {
    if (useSoundsOnCharacters) playSound(soundOnEntering);
    const auto gravity = o.get<gravitySystem>();
    if (charactersAffectedByGravity || !gravity->currentZeroGravityRoom) gravity->setCurrentZeroGravityRoom(this);
    if (charactersAffectedByGravity) changeCharacterGravity(o, roomHasRegularGravity, roomHasZeroGravity);
}

void zeroGravityRoomSystem::changeCharacterGravity(sceneObject& o, bool hasRegularGravity, bool hasZeroGravity) {
    const auto gravity = o.get<gravitySystem>();
    if (!gravity) return;
    changeGravity(*gravity, hasRegularGravity, hasZeroGravity, currentGravityDirection);
    gravity->playerControllerManager->setGravityForceValue(!changeGravityForceForCharacters, -std::fabs(newGravityForceForCharacters));
}

void zeroGravityRoomSystem::checkObjectToRemove(ref<sceneObject> leavingObject) {
    leavingObject = looseObjectOf(leavingObject);
    if (!leavingObject) return;
    std::erase(presentWhileOff, leavingObject);
    if (contains(charactersTagList, leavingObject->tag())) {
        if (contains(charactersInsideList, leavingObject)) removeIfOutside(*leavingObject);
    } else if (objectInsideRoom(leavingObject) && !isInside(leavingObject->transform.position())) {
        removeObjectFromRoom(leavingObject);
        if (const auto ragdoll = leavingObject->getAbove<ragdollActivator>();
                ragdoll && contains(charactersInsideList, ref<sceneObject>(&ragdoll->object())))
            removeIfOutside(ragdoll->object());
    }
}

void zeroGravityRoomSystem::removeIfOutside(sceneObject& o) {
    const auto gravity = o.get<gravitySystem>();
    const vector3 center = gravity && gravity->gravityCenter ? gravity->gravityCenter->position() : o.transform.position();
    if (ContainsPoint(toFloorPlan(center)) && checkInsideFarthestPosition(o.transform.position())) return;
    std::erase(charactersInsideList, ref<sceneObject>(&o));
    pendingCharacters.add(&o);
}

/// Gives it the gravity outside, that of a room beside this one in which it is already, or that of the zones around.
void zeroGravityRoomSystem::releaseCharacter(sceneObject& o) {
    const auto gravity = o.get<gravitySystem>();
    if (useSoundsOnCharacters) playSound(soundOnExiting);
    gravity->setCurrentZeroGravityRoom({});
    for (const auto& room : world().all<zeroGravityRoomSystem>())
        if (room->charactersAffectedByGravity && contains(room->charactersInsideList, ref<sceneObject>(&o))) return room->admitCharacter(o);
    if (!charactersAffectedByGravity) return;
    changeGravity(*gravity, !useNewGravityOutside, outsideHasZeroGravity, upOf(outsideGravityDirectionTransform));
    if (!useNewGravityOutside) setGravity::reapplyZonesLater(o);
    if (changeGravityForceForCharacters) gravity->playerControllerManager->setOriginalGravityForceValue();
}

void zeroGravityRoomSystem::setObjectInsideState(ref<sceneObject> newObject) {
    const auto body = newObject ? newObject->get<rigidBody>() : nullptr;
    if (!body) return;
    if (!objectInsideRoom(newObject)) objectsInsideList.push_back(newObject);  // somebody has put it down here
    const auto state = newObject->getOrAdd<grabbedObjectState>();
    state->currentZeroGravityRoom = this;
    state->insideZeroGravityRoom = true;
    changeGravity(*body, roomHasRegularGravity || !objectsAffectedByGravity, roomHasZeroGravity, currentGravityDirection);
    if (debugModeListActive) objectInfoList.push_back({&newObject->transform});
    if (const auto artificialGravity = newObject->get<artificialObjectGravity>(); artificialGravity && changeGravityForceForObjects)
        artificialGravity->setGravityForceValue(false, std::fabs(newGravityForceForObjects));
}

void zeroGravityRoomSystem::removeObjectFromRoom(ref<sceneObject> leavingObject) {
    if (!leavingObject) return;
    std::erase(objectsInsideList, leavingObject);
    std::erase_if(objectInfoList,
            [&](const objectInfo& info) { return !info.objectTransform || &info.objectTransform->object() == leavingObject; });
    const auto body = leavingObject->get<rigidBody>();
    const auto state = leavingObject->get<grabbedObjectState>();
    if (state && state->currentZeroGravityRoom && state->currentZeroGravityRoom == this) {
        state->insideZeroGravityRoom = false;
        state->currentZeroGravityRoom = {};
        if (const auto artificialGravity = leavingObject->get<artificialObjectGravity>())
            state->grabbed ? artificialGravity->removeJustGravityComponent() : artificialGravity->removeGravityComponent();
        if (!state->grabbed && body) {
            body->setUseGravity(true);
            if (!useNewGravityOutside) setGravity::reapplyZonesLater(*leavingObject);
        }
    }
    const bool hasNewGravity = useNewGravityOutside && (outsideHasZeroGravity || outsideGravityDirectionTransform);
    if (hasNewGravity && body) changeGravity(*body, false, outsideHasZeroGravity, upOf(outsideGravityDirectionTransform));
}

void zeroGravityRoomSystem::addObjectsToRoom(ref<transform> parentToCheck) {
    if (!parentToCheck) return;
    for (const auto& body : parentToCheck->object().allBelow<rigidBody>())
        if (!body->isKinematic && body->object().getBelow<collider>()) checkObjectToAdd(&body->object());
}

// Switching the room

void zeroGravityRoomSystem::setZeroGravityStateOnRoom() {
    if (roomHasZeroGravity) return;
    playSound(zeroGravitySound);
    roomHasZeroGravity = true;
    roomHasRegularGravity = false;
    updateObjectsAndCharactersGravityInsideRoom();
    addForceToObjectsOnZeroGravity();
}

void zeroGravityRoomSystem::setRegularGravityStateOnRoom() {
    if (roomHasRegularGravity) return;
    playSound(regularGravitySound);
    roomHasRegularGravity = true;
    roomHasZeroGravity = false;
    updateObjectsAndCharactersGravityInsideRoom();
}

void zeroGravityRoomSystem::setCustomGravityStateOnRoom() {
    playSound(customGravitySound);
    roomHasRegularGravity = roomHasZeroGravity = false;
    updateObjectsAndCharactersGravityInsideRoom();
}

void zeroGravityRoomSystem::setCustomGravityStateOnRoom(ref<transform> newGravityDirectionTransform) {
    if (newGravityDirectionTransform) currentGravityDirection = newGravityDirectionTransform->up();
    roomHasRegularGravity = roomHasZeroGravity = false;
    updateObjectsAndCharactersGravityInsideRoom();
}

void zeroGravityRoomSystem::updateObjectsAndCharactersGravityInsideRoom() {
    for (const auto& o : objectsPresent()) setObjectInsideState(o);
    setCharactersGravityStateOnRoom(roomHasRegularGravity, roomHasZeroGravity);
}

void zeroGravityRoomSystem::setCharactersGravityStateOnRoom(bool hasRegularGravity, bool hasZeroGravity) {
    if (!charactersAffectedByGravity) return;
    for (const auto& o : std::vector(charactersInsideList))
        if (o) changeCharacterGravity(*o, hasRegularGravity, hasZeroGravity);
}

void zeroGravityRoomSystem::playSound(ref<soundClip> clip) {
    if (useSounds && mainAudioSource) mainAudioSource->playOnce(clip);
}

// Pushes

void zeroGravityRoomSystem::addForceToObjectsOnZeroGravity() {
    if (!addForceToObjectsOnZeroGravityState || !forceDirectionToObjectsOnZeroGravity) return;
    for (const auto& o : objectsPresent())
        if (const auto body = o->get<rigidBody>())
            addForceAtOnce(*body, forceDirectionToObjectsOnZeroGravity->up() * forceAmountToObjectOnZeroGravity,
                    forceModeToObjectsOnZeroGravity);
}

void zeroGravityRoomSystem::addExplosionForceToObjectsOnZeroGravity() {
    const vector3 center = initialForcePositionToObjectsOnZeroGravity ? initialForcePositionToObjectsOnZeroGravity->position()
                                                                      : object().transform.position();
    for (const auto& o : objectsPresent())
        if (const auto body = o->get<rigidBody>())
            body->addExplosionForce(initialForceToObjectsOnZeroGravity, center, initialForceRadiusToObjectsOnZeroGravity);
}

void zeroGravityRoomSystem::setGravityForceValueForObjectsInsideRoom(bool setOriginal, float newValue) {
    const float strength = std::fabs(newValue);
    if (changeGravityForceForObjects)
        for (const auto& o : objectsPresent())
            if (const auto artificialGravity = o->get<artificialObjectGravity>())
                artificialGravity->setGravityForceValue(setOriginal, strength);
    if (!changeGravityForceForCharacters) return;
    for (const auto& o : charactersInsideList)
        if (const auto controller = o ? o->get<playerController>() : nullptr)
            controller->setGravityForceValue(setOriginal, -strength);  // against his up
}
