#include "inventory/pickups/pickupType.h"
#include "blocks/fill.h"
#include "core/MVX_Utils.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/pickUpObject.h"

void pickupType::created() { fillFrom(object(), mainPickupObject); }
bool pickupType::checkIfCanBePicked() { return canPickCurrentObject; }
void pickupType::confirmTakePickup() {}

void pickupType::assignPickupObjectState() {
    const pickUpObject& its = *mainPickupObject;
    canPickCurrentObject = false;
    finderIsPlayer = its.finderIsPlayer;
    finderIsVehicle = its.finderIsVehicle;
    finderIsCharacter = its.finderIsCharacter;
    player = its.player;
    vehicle = its.vehicle;
    npc = its.npc;
    takeWithTrigger = its.takeWithTrigger;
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
    if (!message.empty()) mainPickupObject->showRecieveInfo(withWords(message, "-AMOUNT-", toText(amountToShow)));
}
void pickupType::showPickupTakenMessage(const std::string& messageToUse) { if (!messageToUse.empty()) mainPickupObject->showRecieveInfo(messageToUse); }
void pickupType::tell(const std::string& builtIn) {
    if (showDebugPrint) logInformation("total amount taken " + toText(amountTaken));
    if (useCustomPickupMessage) showPickupTakenMessage(amountTaken);
    else showPickupTakenMessage(builtIn);
    mainPickupObject->playPickupSound();
}

// Done with it

bool pickupType::store() {
    canPickCurrentObject = mainPickupObject->tryToPickUpObject();
    amountTaken = mainPickupObject->inventoryAmountPicked;
    return canPickCurrentObject;
}
bool pickupType::takeWhole() {
    if (!finderIsPlayer) return false;
    amountTaken = mainPickupObject->amount;
    return canPickCurrentObject = true;
}
void pickupType::leave() { mainPickupObject->removePickupFromLevel(); }
void pickupType::leaveRest() {
    if (mainPickupObject->amount < 1) leave();
    else mainPickupObject->leaveRest();
}
ref<sceneObject> pickupType::target() const { return finderIsCharacter ? npc : finderIsVehicle ? vehicle : finderIsPlayer ? player : ref<sceneObject>(&object()); }

void pickupType::checkIfUseInventoryObjectWhenPicked() {
    if (!storePickupOnInventory || !useInventoryObjectWhenPicked || !mainPickupObject->playerInventoryManager || !mainPickupObject->inventoryObjectManager) return;
    mainPickupObject->playerInventoryManager->useInventoryObjectByName(mainPickupObject->inventoryObjectManager->record()->Name, 1);
}
void pickupType::checkIfEnableAbilitiesOnTakePickup(ref<sceneObject> currentPlayer) {
    if (useAbilitiesListToEnableOnTakePickup && currentPlayer) MVX_Utils::enableOrDisableAbilityGroupByName(&currentPlayer->transform, false, abilitiesListToEnableOnTakePickup);
}
void pickupType::checkIfActivateAbilitiesOnTakePickup(ref<sceneObject> currentPlayer) {
    if (activateAbilityOnTakePickup && currentPlayer) MVX_Utils::activateAbilityByName(&currentPlayer->transform, abilityNameToActiveOnTakePickup, abilityIsTemporallyActivated);
}
