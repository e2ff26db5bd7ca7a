/*
 * Finds settings that leave an object without effect, and says in a sentence what to set instead.
 * The tables are grouped by kind of object, and each row pairs a test on one component with the
 * sentence for those that meet it. Most tests look at the component and its own object; `isBlind`
 * looks through all the scenes' roots, because what a receiver needs is elsewhere. The tests just
 * read, so their order has no influence on the result.
 */
#include "core/behaviours/eventTriggerSystem.h"
#include "core/behaviours/simpleEventSystem.h"
#include "core/overrideElementControlSystem.h"
#include "devices/cameras/securityCamera.h"
#include "devices/core/interactionObjectMessage.h"
#include "devices/core/simpleSwitch.h"
#include "devices/lasers/laserDevice.h"
#include "devices/lasers/laserReceiver.h"
#include "devices/lasers/refractionCube.h"
#include "devices/world/doorSystem.h"
#include "devices/world/fallingPlatform.h"
#include "devices/world/jumpPlatform.h"
#include "devices/world/oneWayPlatformSystem.h"
#include "devices/world/waypointPlatform.h"
#include "platform/animation/clipPlayer.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/physics/collider.h"
#include "platform/scene/checkedScenes.h"

// `--check-data` tells what does nothing as it is set: a story stops there without a word.

static bool isZone(const component& its) { const auto zone = its.object().get<collider>(); return zone && zone->isTrigger(); }
// Tells whether it depends on someone's coming, with (`forSomebody`) or without a rule for who
// that is. With `useTagToTrigger` alone, asking for true gives true and asking for false gives
// false. If a button or the start sets it off, both give false, and no row about visitors applies.
static bool waits(const eventTriggerSystem& its, bool forSomebody) {
    const bool isForSomebody = its.useTagToTrigger || its.useObjectToTrigger || its.justCallOnTrigger;
    return isForSomebody == forSomebody && !its.triggeredByButton && !its.triggerEventAtStart;
}
// The two rows about visitors mirror each other: a zone without a rule for whom, and a rule
// without a zone to walk into. The last two do the same for `triggerEventType`, which decides
// whether `eventList` or the enter and exit lists count. Lists that are empty are not reported,
// since nothing is lost there.
static const checkedParts events[] = {
    {[](const simpleEventSystem& step) { return step.useEventsOnActivateAndDisabled && step.regularEventToCall.hasListener(); },
        "regularEventToCall: nobody calls it without \"useEventsOnActivateAndDisabled\": false"},
    {[](const eventTriggerSystem& its) { return isZone(its) && waits(its, false); },
        "nobody who comes sets it off: say \"useTagToTrigger\": true, for a tagList too, \"useObjectToTrigger\" or \"justCallOnTrigger\"; or \"triggeredByButton\": true, if something calls its activateEvent"},
    {[](const eventTriggerSystem& its) { return !isZone(its) && waits(its, true) && !its.eventList.empty(); }, "nobody can walk into it: add \"boxCollider\": { \"isTrigger\": true }"},
    {[](const eventTriggerSystem& its) { return its.triggerEventType == eventTriggerSystem::triggerType::both && !its.eventList.empty(); },
        "with \"triggerEventType\": \"both\" its enterEventList and exitEventList count, not its eventList"},
    {[](const eventTriggerSystem& its) { return its.triggerEventType != eventTriggerSystem::triggerType::both && !(its.enterEventList.empty() && its.exitEventList.empty()); },
        "its enterEventList and exitEventList count only with \"triggerEventType\": \"both\""},
};

static bool isStuck(const doorSystem& door) {
    // The kind of movement picks the target a leaf needs: a turning door that has just an
    // `openedPosition` is stuck, and so is a sliding one with just a `rotatedPosition`.
    const bool turns = door.movementType == doorSystem::doorMovementType::rotate;
    // One such leaf is enough, even if the others move. Leaves without a `doorMesh` are passed
    // over, and a door moved by an animation needs neither target.
    return door.movementType != doorSystem::doorMovementType::animation
        && std::ranges::any_of(door.doorsInfo, [&](const auto& leaf) { return leaf->doorMesh && !(turns ? leaf->rotatedPosition : leaf->openedPosition); });
}
// An empty `tagListToOpen` is reported just for a door of type `trigger` whose own object is a
// zone; one that a button opens does without the list.
static const checkedParts doors[] = {
    {[](const doorSystem& door) { return !door.useEventOnOpenAndClose && (door.openEvent.hasListener() || door.closeEvent.hasListener()); },
        "nobody calls its openEvent and closeEvent without \"useEventOnOpenAndClose\": true"},
    {[](const doorSystem& door) { return door.doorTypeInfo == doorSystem::doorType::trigger && door.tagListToOpen.empty() && isZone(door); },
        "it opens to nobody: say to whom in its tagListToOpen, or \"doorTypeInfo\": \"button\" if a switch opens it"},
    {isStuck, "a leaf never moves: one that slides needs its openedPosition, one that turns (\"movementType\": \"rotate\") its rotatedPosition"},
};
// `useSingleSwitch` decides which events are called, so the first two rows exclude each other:
// with listeners of both kinds, the setting picks the one that is reported. For the animation,
// either an assigned `buttonAnimation` or a `clipPlayer` on the same object will do.
static const checkedParts switches[] = {
    {[](const simpleSwitch& its) { return its.useSingleSwitch && (its.turnOnEvent.hasListener() || its.turnOffEvent.hasListener()); },
        "a button calls its objectToCallFunctions; its turnOnEvent and turnOffEvent count with \"useSingleSwitch\": false"},
    {[](const simpleSwitch& its) { return !its.useSingleSwitch && its.objectToCallFunctions.hasListener(); }, "a switch calls its turnOnEvent and turnOffEvent; its objectToCallFunctions count with \"useSingleSwitch\": true"},
    {[](const simpleSwitch& its) { return its.buttonUsesAnimation && !its.buttonAnimation && !its.object().get<clipPlayer>(); }, "it heeds no press without a clipPlayer: add one, or say \"buttonUsesAnimation\": false"},
};

// Speeds and forces of zero or less count as not set. A `jumpPlatform` without a target and
// without force meets two rows, as both need setting. A `waypointPlatform` without `wayPoints` is
// left out, having nowhere to go.
static const checkedParts platforms[] = {
    {[](const jumpPlatform& pad) { return !pad.useWithPlayer && !pad.useWithNPC && !pad.useWithVehicles && !pad.useWithAnyRigidbody; }, "it throws nobody: say \"useWithPlayer\": true, or who else"},
    {[](const jumpPlatform& pad) { return pad.jumpForce <= 0; }, "it throws nobody: say its jumpForce"},
    {[](const fallingPlatform& plate) { return !plate.fallInTouch && !plate.fallInTime; }, "it never falls without \"fallInTouch\" or \"fallInTime\": true"},
    {[](const fallingPlatform& plate) { return plate.movementSpeed <= 0; }, "it never comes back: say its movementSpeed"},
    {[](const waypointPlatform& its) { return !its.wayPoints.empty() && its.movementSpeed <= 0; }, "it stands still: say its movementSpeed"},
    {[](const oneWayPlatformSystem& its) { return its.tagToCheck.empty(); }, "it is for nobody: say tagToCheck"},
};

static color colorOf(const laser& beam) {
    // The first renderer found wins: `mainRenderer`, then `lRenderer`, then a `lineDrawer` on the
    // same object.
    ref<renderer> look = beam.mainRenderer;
    if (!look) look = beam.lRenderer;
    if (!look) look = beam.object().get<lineDrawer>();
    const auto tint = look ? look->materialOf(0) : nullptr;
    // Tint and renderer colour are multiplied, so a receiver has to ask for the product: a full
    // red tint on a half grey renderer gives a dark red. Without a material, the beam counts as
    // white.
    return tint ? tint->color("_TintColor") * look->color() : color::white;
}
// One laser or cube of the right colour anywhere in the scenes is enough; whether its beam can get
// to the receiver is not looked at. Where there are neither lasers nor cubes, each receiver is
// blind.
static bool isBlind(const laserReceiver& eye) {
    for (const sceneObject* o : checkedScenes::roots) {
        for (const auto& beam : o->allBelow<laser>(true)) if (colorOf(*beam) == eye.colorNeeded) return false;
        for (const auto& cube : o->allBelow<refractionCube>(true)) if (cube->refractionCubeColor == eye.colorNeeded) return false;
    }
    return true;
}
static bool sparesAll(const laserDevice& its) {
    // A beam without damage is left alone, as it may be there for a receiver. With a
    // `damageAmount` of 5 and the four permissions off, it is reported.
    const bool hurts = its.damageAmount > 0 || its.canKillWithOneHit, hurtsSomebody = its.canDamagePlayer || its.canDamageCharacters || its.canDamageVehicles || its.canDamageEverything;
    return hurts && !hurtsSomebody;
}
// The row for `securityCamera` repeats the test of `lacksTurningRange` in securityCamera.cpp, so a
// change to one belongs in the other as well.
static const checkedParts devices[] = {
    {sparesAll, "it hurts nobody: say \"canDamagePlayer\": true, or whom else"},
    {isBlind, "no beam here has its colorNeeded: a laserDevice has that of its lineDrawer, a refractionCube its refractionCubeColor"},
    {[](const securityCamera& its) { return its.clampTiltX == vector2() && its.clampTiltY == vector2() && (its.sensitivity > 0 || its.object().get<overrideElementControlSystem>()); },
        "nobody can turn it: say how far in its clampTiltX and clampTiltY"},
    {[](const interactionObjectMessage& note) { return note.tagToDetect.empty(); }, "it is for nobody: say tagToDetect"},
};
