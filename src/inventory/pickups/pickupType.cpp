/*
 * Carries the steps that kinds of pickup share. A take by button or trigger first copies the
 * finder from the pickUpObject, then runs the virtual test, and goes on only if that agrees. The
 * test leaves its result in canPickCurrentObject and amountTaken, which the message and
 * confirmation helpers read later.
 */
#include "inventory/pickups/pickupType.h"
#include "blocks/assignMissing.h"
#include "core/MVX_Utils.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/pickUpObject.h"

// The other methods use mainPickupObject without testing it, so it has to be set before the first
// take.
void pickupType::created() { assignMissing(object(), mainPickupObject); }

// A kind that doesn't override this is refused by both take methods, as assignPickupObjectState()
// has just cleared the flag.
bool pickupType::checkIfCanBePicked() { return canPickCurrentObject; }

void pickupType::confirmTakePickup() {}

// Runs before each test, so neither the finder nor the verdict of an earlier attempt carries over.
void pickupType::assignPickupObjectState() {
    const pickUpObject& pickup = *mainPickupObject;
    canPickCurrentObject = false;
    finderIsPlayer = pickup.finderIsPlayer;
    finderIsVehicle = pickup.finderIsVehicle;
    finderIsCharacter = pickup.finderIsCharacter;
    player = pickup.player;
    vehicle = pickup.vehicle;
    npc = pickup.npc;
    takeWithTrigger = pickup.takeWithTrigger;
}

void pickupType::takePickupByButton() {
    assignPickupObjectState();
    if (!checkIfCanBePicked()) return;
    mainPickupObject->checkIfGrabbed();
    mainPickupObject->pickObject();
}

void pickupType::takePickupByTrigger() {
    assignPickupObjectState();
    if (checkIfCanBePicked()) mainPickupObject->confirmTakePickupByTrigger();
}

// Said

void pickupType::showPickupTakenMessage(int amountToShow) {
    const std::string& message = storePickupOnInventory ? objectTakenAsInventoryMessage : objectTakenAsPickupMessage;
    // "Got -AMOUNT- shells" with 5 taken becomes "Got 5 shells"; an empty text shows nothing.
    if (!message.empty()) mainPickupObject->showRecieveInfo(replaceAll(message, "-AMOUNT-", toText(amountToShow)));
}

void pickupType::showPickupTakenMessage(const std::string& messageToUse) {
    if (!messageToUse.empty()) mainPickupObject->showRecieveInfo(messageToUse);
}

// The scene's own text wins while useCustomPickupMessage is set, even if it is empty: then no
// message appears, but the sound still plays.
void pickupType::announcePickup(const std::string& defaultMessage) {
    if (showDebugPrint) logInformation("total amount taken " + toText(amountTaken));
    if (useCustomPickupMessage) showPickupTakenMessage(amountTaken);
    else showPickupTakenMessage(defaultMessage);
    mainPickupObject->playPickupSound();
}

// Done with it

bool pickupType::tryStoreInInventory() {
    canPickCurrentObject = mainPickupObject->tryToPickUpObject();
    // Read after the attempt, since the count wanted is what the inventory took, not what lay
    // there.
    amountTaken = mainPickupObject->inventoryAmountPicked;
    return canPickCurrentObject;
}

// Notes the whole amount without lowering it on the pickUpObject; the kinds that use this remove
// the pickup when they confirm.
bool pickupType::tryReserveForPlayer() {
    if (!finderIsPlayer) return false;
    amountTaken = mainPickupObject->amount;
    return canPickCurrentObject = true;
}

void pickupType::removePickup() { mainPickupObject->removePickupFromLevel(); }

void pickupType::removeOrLeaveRest() {
    if (mainPickupObject->amount < 1) removePickup();
    else mainPickupObject->leaveRest();
}

// The order matters when several flags are set: a vehicle comes before the player who drives it.
// With no flag set the pickup's own object is returned.
ref<sceneObject> pickupType::recipient() const {
    return finderIsCharacter ? npc : finderIsVehicle ? vehicle : finderIsPlayer ? player : ref<sceneObject>(&object());
}

void pickupType::checkIfUseInventoryObjectWhenPicked() {
    if (!storePickupOnInventory || !useInventoryObjectWhenPicked || !mainPickupObject->playerInventoryManager
            || !mainPickupObject->inventoryObjectManager)
        return;
    mainPickupObject->playerInventoryManager->useInventoryObjectByName(mainPickupObject->inventoryObjectManager->completeInfo()->Name, 1);
}

// The character handed in can be empty, so it is tested before its transform is taken.
void pickupType::checkIfEnableAbilitiesOnTakePickup(ref<sceneObject> currentPlayer) {
    if (useAbilitiesListToEnableOnTakePickup && currentPlayer)
        MVX_Utils::enableOrDisableAbilityGroupByName(&currentPlayer->transform, false, abilitiesListToEnableOnTakePickup);
}

void pickupType::checkIfActivateAbilitiesOnTakePickup(ref<sceneObject> currentPlayer) {
    if (activateAbilityOnTakePickup && currentPlayer)
        MVX_Utils::activateAbilityByName(&currentPlayer->transform, abilityNameToActiveOnTakePickup, abilityIsTemporallyActivated);
}
