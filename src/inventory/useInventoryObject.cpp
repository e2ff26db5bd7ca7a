/*
 * Lets a device collect the items it needs from a player's inventory or from pickups that touch
 * its trigger. An entering player becomes the current one, the first open requirement he can meet
 * is selected, and the device links itself to his inventory. The inventory then hands items over
 * through useObject, which counts them per requirement and calls solveThisInventoryObject once
 * nothing is open. Handing over can call back into the device, so isConsuming and hasJustReceived
 * guard the loop in consumeAll. Whoever leaves is unlinked and passed on to another device in
 * whose zone he still stands.
 */
#include "inventory/useInventoryObject.h"
#include "blocks/assignMissing.h"
#include "blocks/screenParts.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryManager.h"
#include "inventory/inventoryObject.h"
#include "inventory/pickups/pickUpObject.h"
#include "platform/animation/clipPlayer.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"

using modes = useInventoryObject::useInventoryObjectType;

// The two settings work against each other: solveThisInventoryObject resets the requirements for
// another round, but with disableObjectActionAfterUse it also hides the icon and switches the
// collider off.
static const advice locks[] = {{[](const useInventoryObject& device) { return device.canBeReUsed && device.disableObjectActionAfterUse; },
        "its first use closes it until an event opens it again: say \"disableObjectActionAfterUse\": false"}};

void useInventoryObject::start() {
    assignMissing(object(), deviceStringActionManager, mainAudioSource, mainCollider);
    // Kept before selectRequirement or showDefaultAction overwrite the text, as this is what the
    // device goes back to.
    if (deviceStringActionManager) previousAction = deviceStringActionManager->deviceAction;
    // The sum over all requirements: one that needs 2 and one that needs 3 give 5.
    for (const auto& entry : inventoryObjectNeededList) numberOfObjectsNeeded += entry->amountNeeded;
    if (useInventoryType == modes::button) object().setTag(tagToConfigure);
}

// Who is near, or what was thrown here

void useInventoryObject::setCurrentPlayer(ref<sceneObject> player) {
    currentPlayer = player;
    // Null clears only currentPlayer here; removeCurrentPlayer drops the inventory as well.
    if (!player) return;
    playerInventoryManager = partOf(player, &playerComponentsManager::mainInventoryManager);
    usingDevicesManager = partOf(player, &playerComponentsManager::mainUsingDevicesSystem);
}

// usingDevicesManager stays set, so removeDeviceFromList still reaches the list of the last player
// after he has gone.
void useInventoryObject::removeCurrentPlayer() {
    currentPlayer = nullptr;
    playerInventoryManager = nullptr;
}

void useInventoryObject::setCurrentUser(ref<sceneObject> user) {
    const auto inventory = partOf(user, &playerComponentsManager::mainInventoryManager);
    const bool isLinked = inventory && inventory->currentUseInventorySceneObject == &object();
    // A user already linked here and current needs nothing more. One who is linked but not current
    // takes over, and one who is not linked must stand in the zone.
    if (!inventory || (isLinked ? user == currentPlayer : !zoneOccupants.has(user))) return;
    setCurrentPlayer(user);
    selectObjectOnInventory();
}

void useInventoryObject::removePlayerInventoryInfo() { unlinkFrom(playerInventoryManager); }

// Accepts a null inventory, so callers can pass on what partOf found without a check of their own.
void useInventoryObject::unlinkFrom(const ref<inventoryManager>& inventory) {
    if (!inventory || inventory->currentUseInventorySceneObject != &object()) return;
    inventory->setCurrentUseInventorySceneObject({});
    inventory->removeCurrentInventoryObject();
}

void useInventoryObject::checkTriggerInfo(ref<collider> col, bool isEnter) {
    // A finished device takes nobody in, but leaving is still handled, or those inside would stay
    // on record and linked.
    if (objectUsed && isEnter) return;
    const ref<sceneObject> touchingObject = &col->object();
    ref<sceneObject> occupant = touchingObject->hasTag(playerTag) ? touchingObject : nullptr;
    if (!occupant && checkPlayerInventoryWhileDriving && touchingObject->hasTag(vehicleTag))
        occupant = applyDamage::getVehicleDriver(touchingObject);
    // The collider is taken off the record before occupant is tested, so this also happens when it
    // no longer leads to a player, as with a vehicle whose driver is not found.
    if (!isEnter && zoneOccupants.leave(col) && occupant) releaseOccupant(occupant);
    else if (isEnter && occupant) {
        zoneOccupants.enter(col, occupant);
        // The latest to enter becomes the current player, even if another one is still inside.
        setCurrentPlayer(occupant);
        selectObjectOnInventory();
    } else if (isEnter && canUseAndUseInventoryPickupsOnTriggerEnabled) {
        const auto pickup = touchingObject->get<pickUpObject>();
        if (!pickup || !pickup->isAvailable()) return;
        pickup->getComponents();
        if (pickup->inventoryObjectManager) consumePickup(pickup->inventoryObjectManager, touchingObject);
    }
}

/// Another one at which he still stands serves him from now on.
void useInventoryObject::releaseOccupant(const ref<sceneObject>& occupant) {
    unlinkFrom(partOf(occupant, &playerComponentsManager::mainInventoryManager));
    if (occupant == currentPlayer) removeCurrentPlayer();
    // The first other device that has him on record takes over and ends the search. A null
    // occupant is passed to no device.
    if (occupant)
        for (const auto& otherDevice : world().all<useInventoryObject>())
            if (otherDevice != this && otherDevice->zoneOccupants.has(occupant)) return otherDevice->setCurrentUser(occupant);
}

void useInventoryObject::removeAllOccupants() {
    // Works on a copy and empties the record first, so that no handover started in the loop finds
    // these occupants still registered here.
    const auto occupantsInside = zoneOccupants.all();
    zoneOccupants.clear();
    for (const auto& occupant : occupantsInside) releaseOccupant(occupant);
}

/// Physics tells of nobody who is switched off here.
void useInventoryObject::frame() {
    for (const auto& occupant : zoneOccupants.removeInactive(&object())) releaseOccupant(occupant);
}

void useInventoryObject::switchedOff() {
    // Releasing searches all devices in the world and may link a player to one of them, which
    // makes no sense while the world is being cleared.
    if (!world().isClearing()) removeAllOccupants();
}

/// What it does not need stays there.
void useInventoryObject::consumePickup(const ref<inventoryObject>& item, const ref<sceneObject>& pickupObject) {
    if (!checkIfInventoryPickupIsUsed(item)) return;
    const bool hadNoPlayer = !currentPlayer;
    // With nobody near, the main player's inventory does the handing over for the length of this
    // call; he is dropped again below.
    if (hadNoPlayer) setCurrentPlayer(MVX_Utils::findMainPlayerOnScene());
    // A copy of its own, because removeCurrentPlayer sets the member to null before the last calls
    // on the inventory.
    const ref<inventoryManager> inventory = playerInventoryManager;
    if (!inventory) return;
    // Using the pickup links the inventory to this device, so the link it had before is remembered
    // and put back afterwards.
    const ref<sceneObject> previousDevice = inventory->currentUseInventorySceneObject;
    // The flag sends selectObjectOnInventory straight to the automatic way, whatever the device's
    // mode is, and the record tells it to take from the pickup and not from the player's own
    // items.
    inventoryPickupObjectDetected = true;
    currentInventoryInfoPickupDetected = item->completeInfo();
    selectObjectOnInventory();
    // Empties the member and reads what the record still holds. That amount goes back to the
    // pickup below: 2 left means it stays with 2, 0 means it is removed or stays used up.
    const int remaining = std::exchange(currentInventoryInfoPickupDetected, nullptr)->amount;
    removePlayerInventoryInfo();
    if (hadNoPlayer) removeCurrentPlayer();
    // The old link comes back except in one case: it was this device, and the pickup has just
    // finished it.
    if (!objectUsed || previousDevice != &object()) inventory->setCurrentUseInventorySceneObject(previousDevice);
    inventory->checkCurrentUseInventoryObject();  // what he had chosen there
    const auto pickup = pickupObject ? pickupObject->get<pickUpObject>() : nullptr;
    if (!pickup) return;
    MVX_Utils::checkDropObject(pickupObject);
    if (remaining > 0) pickup->setNewAmount(remaining);
    else if (removeInventoryPickupObjectOnTrigger) pickup->removePickupFromLevel();
    else pickup->stayUsedUp();
}

// What it wants next

bool useInventoryObject::selectRequirement(const requirement& entry) {
    selectedRequirement = entry;
    // One of the two is filled and the other emptied, so the inventory searches either by object
    // or by name.
    currentObjectToUse = entry->useObjectNeededName ? ref<sceneObject>() : entry->objectNeeded;
    currentObjectToUseName = entry->useObjectNeededName ? entry->objectNeededName : "";
    // What is still open: of 5 needed with 2 already given, 3 remain, and the text then ends in "
    // x 3".
    currentNumberOfObjectsNeeded = entry->amountNeeded - entry->amountOfObjectsUsed;
    if (entry->useObjectAction && deviceStringActionManager) {
        deviceStringActionManager->setDeviceAction(entry->objectAction + " x " + toText(currentNumberOfObjectsNeeded));
        if (usingDevicesManager) usingDevicesManager->checkDeviceName();
    }
    return true;
}

void useInventoryObject::showDefaultAction() {
    if (!deviceStringActionManager || objectUsed) return;
    // The device's own text for this state wins; the text found at start is used only if that one
    // is empty.
    const std::string& action = inventoryObjectAction.empty() ? previousAction : inventoryObjectAction;
    // An unchanged text ends here, so the devices list is not asked to refresh for nothing.
    if (deviceStringActionManager->deviceAction == action) return;
    deviceStringActionManager->setDeviceAction(action);
    if (usingDevicesManager) usingDevicesManager->checkDeviceName();
}

// The order of the list is the order of preference: the first unfinished requirement that the
// player can meet is selected. The template is cleared first, so if there is none the inventory is
// given a null object and an empty name. selectedRequirement keeps its last value in that case.
void useInventoryObject::setInfoCurrentInventoryObjectToUse() {
    currentObjectToUse = nullptr;
    currentObjectToUseName.clear();
    if (playerInventoryManager)
        for (const auto& entry : inventoryObjectNeededList) {
            const bool isInInventory = entry->useObjectNeededName
                    ? playerInventoryManager->existInPlayerInventoryFromName(entry->objectNeededName)
                    : playerInventoryManager->inventoryContainsObject(entry->objectNeeded);
            if (entry->objectUsed || !isInInventory) continue;
            selectRequirement(entry);
            if (showDebugInfo) {
                logInformation("first object detected to use " + entry->Name);
                logInformation("Object to use found " + entry->Name);
            }
            return;
        }
    showDefaultAction();
    if (showDebugInfo) logInformation("Object to use not found");
}

// More than a question: a match also becomes the selected requirement, with its template, open
// amount and action text. consumePickup relies on this, because its way to the inventory skips the
// search in setInfoCurrentInventoryObjectToUse.
bool useInventoryObject::checkIfInventoryPickupIsUsed(ref<inventoryObject> inventoryObjectToCheck) {
    const auto record = inventoryObjectToCheck->completeInfo();
    return inventoryObjectNeededListContainsObject(record->inventorySceneObject, record->Name);
}

void useInventoryObject::selectObjectOnInventory() {
    if (!playerInventoryManager || objectUsed) return;
    // Comes first because selectRequirement sets a text only for requirements with
    // useObjectAction; otherwise the text of an earlier one would stay.
    showDefaultAction();
    // Reading the flag also resets it, so a pickup takes this short way once and the next call
    // follows the device's mode again.
    if (std::exchange(inventoryPickupObjectDetected, false)) return useObjectAutomatically();
    setInfoCurrentInventoryObjectToUse();
    if (useInventoryType == modes::button) useObjectByButton();
    else if (useInventoryType == modes::automatic) useObjectAutomatically();
    else useObjectByMenu();
}

// Links and chooses nothing; the item comes from the player's choice in the menu. The
// inventoryOnSide mode takes this way, too.
void useInventoryObject::useObjectByMenu() {
    if (showDebugInfo) logInformation("using object by menu");
    playerInventoryManager->setCurrentUseInventorySceneObject(&object());
}

// Chooses the item in advance and links, but gives nothing yet: activateDevice does that on the
// key press.
void useInventoryObject::useObjectByButton() {
    if (showDebugInfo) logInformation("using object by button");
    playerInventoryManager->setCurrenObjectByTemplate(currentObjectToUse, currentObjectToUseName);
    playerInventoryManager->setCurrentUseInventorySceneObject(&object());
}

void useInventoryObject::useObjectAutomatically() {
    if (showDebugInfo) logInformation("using object automatically");
    // Giving an item can lead back here through updates and events. The running loop in consumeAll
    // goes on by itself, so a nested call must not change the choice.
    if (isConsuming) return;
    if (currentInventoryInfoPickupDetected) playerInventoryManager->setCurrenInventoryInfoByPickup(currentInventoryInfoPickupDetected);
    else playerInventoryManager->setCurrenObjectByTemplate(currentObjectToUse, currentObjectToUseName);
    playerInventoryManager->setCurrentUseInventorySceneObject(&object());
    if (playerInventoryManager->isCurrentObjectNotNull()) consumeAll();
}

/// It goes on only after it was given something. From an endless slot one cycle is enough.
void useInventoryObject::consumeAll() {
    // A nested call returns at once, so there is one loop at a time.
    if (std::exchange(isConsuming, true)) return;
    for (solvedWhileConsuming = false;;) {
        // Read before the search, since handing over may change both the choice and the pickup
        // record.
        const auto chosen = playerInventoryManager->currentInventoryObject;
        const bool isEndless = chosen && chosen->infiniteAmount, isFromPickup = bool(currentInventoryInfoPickupDetected);
        hasJustReceived = false;
        playerInventoryManager->searchForObjectNeed(&object());
        // useObject sets hasJustReceived on a match; without it another round would repeat the
        // same failed try forever. The events on the way may also have finished the device or
        // taken its player away.
        if (!hasJustReceived || objectUsed || !playerInventoryManager) break;
        // A pickup has just its own record to give. A reusable device starts again from 0 when
        // solved, so an endless slot would feed it without end if a solved cycle did not stop the
        // loop.
        if (isFromPickup || isReusableButOff() || (solvedWhileConsuming && isEndless)) break;
        setInfoCurrentInventoryObjectToUse();
        playerInventoryManager->setCurrenObjectByTemplate(currentObjectToUse, currentObjectToUseName);
        if (!playerInventoryManager->isCurrentObjectNotNull()) break;
    }
    hasJustReceived = isConsuming = false;
    // updateUseInventoryObjectState does nothing during the loop, so the unlinking it would have
    // done is made up for here.
    if (isReusableButOff()) removePlayerInventoryInfo();
}

void useInventoryObject::activateDevice() {
    if (useInventoryType == modes::button && !objectUsed && playerInventoryManager) playerInventoryManager->searchForObjectNeed(&object());
}

/// After it was given something, and when the inventory's menu opens or closes.
void useInventoryObject::updateUseInventoryObjectState() {
    if (objectUsed || isConsuming || !playerInventoryManager) return;
    // Taken and reset together, so that one gift counts once and a later call from the menu does
    // not look like another.
    const bool hadJustReceived = std::exchange(hasJustReceived, false);
    if (isReusableButOff()) return removePlayerInventoryInfo();
    // Here the player chooses for himself and the link exists already, so only the next
    // requirement is looked up.
    if (!canBeReUsed && (useInventoryType == modes::menu || useInventoryType == modes::inventoryOnSide))
        return setInfoCurrentInventoryObjectToUse();
    selectObjectOnInventory();
    const bool takesAllAtOnce = useInventoryType == modes::button && !useObjectsOneByOneUsingButton;
    // The key press gave the first item and the rest follows in one go. Without the check of
    // hadJustReceived, opening or closing the menu would already use items up.
    if (hadJustReceived && !canBeReUsed && takesAllAtOnce && playerInventoryManager->isCurrentObjectNotNull()) consumeAll();
}

// For the inventory

bool useInventoryObject::inventoryObjectNeededListContainsObject(ref<sceneObject> objectToCheck, const std::string& inventoryObjectName) {
    const requirement entry = findRequirement(objectToCheck, inventoryObjectName);
    return entry && selectRequirement(entry);
}

// Changes nothing, unlike inventoryObjectNeededListContainsObject, so acceptsFromMenu can ask it
// as often as it likes. Null means that no unfinished requirement matches.
useInventoryObject::requirement useInventoryObject::findRequirement(const ref<sceneObject>& model, const std::string& name) const {
    for (const auto& entry : inventoryObjectNeededList)
        if (!entry->objectUsed && matches(*entry, model, name)) return entry;
    return nullptr;
}

bool useInventoryObject::acceptsFromMenu(const ref<sceneObject>& model, const std::string& name) const {
    return (useInventoryType == modes::menu || useInventoryType == modes::inventoryOnSide) && !isReusableButOff()
            && findRequirement(model, name);
}

// A reusable device asks for one item at a time. Otherwise the open amount is worked out anew and
// stored, such as 5 - 2 = 3, and -1 says that no unfinished requirement is selected. The argument
// plays no part.
int useInventoryObject::getInventoryObjectNeededAmound(ref<sceneObject>) {
    if (canBeReUsed) return 1;
    return selectedRequirement && !selectedRequirement->objectUsed
            ? currentNumberOfObjectsNeeded = selectedRequirement->amountNeeded - selectedRequirement->amountOfObjectsUsed
            : -1;
}

void useInventoryObject::useObject(int amountUsed, const std::string& inventoryObjectName, ref<sceneObject> inventoryInfoSceneObject,
        int amountPerUnit) {
    if (objectUsed || amountUsed < 1) return;
    // The argument is a reference to a string that may belong to a record changed by the events
    // below, so the loop compares with a copy.
    const std::string name = inventoryObjectName;
    // Goes by index and holds its own share of the entry, because an event may add requirements,
    // and a growing vector invalidates iterators.
    for (std::size_t i = 0; i < inventoryObjectNeededList.size(); ++i) {
        const requirement entry = inventoryObjectNeededList[i];
        if (entry->objectUsed || !matches(*entry, inventoryInfoSceneObject, name)) continue;
        hasJustReceived = true;
        entry->amountOfObjectsUsed += amountUsed;
        // The amount in the item's own measure: 2 units of 10 each are reported as 20, while the
        // requirement counts 2.
        currentAmountUsed = amountUsed * amountPerUnit;
        numberOfObjectsUsed += amountUsed;
        if (entry->amountOfObjectsUsed >= entry->amountNeeded) {
            // Marked before the event, so that a handler which gives something more does not count
            // it into this finished entry.
            entry->objectUsed = true;
            if (entry->useEventOnObjectsPlaced) entry->eventOnObjectsPlaced();
        }
        activatePlacedObjects(*entry);
        // More may be given than was needed: 4 given for 3 leaves 0 and not -1.
        currentNumberOfObjectsNeeded = std::max(entry->amountNeeded - entry->amountOfObjectsUsed, 0);
        currentObjectUsedMessage = entry->objectUsedMessage;
        if (entry->useObjectSound) playObjectUsedSound(static_cast<int>(i));
    }
    // Requirements with an amount below 1 do not hold the device up. all_of is true for an empty
    // list, so hasJustReceived is what keeps a device without requirements from being solved.
    if (hasJustReceived && std::all_of(inventoryObjectNeededList.begin(), inventoryObjectNeededList.end(), [](const auto& entry) {
            return entry->objectUsed || entry->amountNeeded < 1;
        }))
        solveThisInventoryObject();
}

// A missing object, or one without a clipPlayer, simply plays nothing.
static void playOn(const ref<sceneObject>& animated, const std::string& clip) {
    if (const auto animationPlayer = animated ? animated->get<clipPlayer>() : nullptr) animationPlayer->play(clip);
}

void useInventoryObject::activatePlacedObjects(inventoryObjectNeededInfo& entry) {
    // The n-th element belongs to the n-th unit. With 2 of 5 given, the elements 0 and 1 act; when
    // a third comes, the marks on those two are set and only element 2 acts.
    for (std::size_t i = 0; i < entry.inventoryObjectNeededList.size() && static_cast<int>(i) < entry.amountOfObjectsUsed; ++i) {
        inventoryElementNeededInfo& element = *entry.inventoryObjectNeededList[i];
        if (std::exchange(element.objectActivated, true)) continue;
        if (element.instantiateObject && entry.objectNeeded && element.placeForObject)
            world().copy(entry.objectNeeded, element.placeForObject->position(), element.placeForObject->rotation())->setActive(true);
        else if (element.enableObject) setActiveIfPresent(element.objectToEnable, true);
        if (element.useEventOnObjectPlaced) element.eventOnObjectPlaced();
        if (element.useAnimation) playOn(element.objectWithAnimation, element.animationName);
    }
}

void useInventoryObject::playObjectUsedSound(int index) {
    // at() throws std::out_of_range if the index is not in the list, so a caller from outside has
    // to pass a valid one.
    const auto& sound = inventoryObjectNeededList.at(index)->usedObjectSound;
    if (mainAudioSource && sound) mainAudioSource->playOnce(sound);
}

void useInventoryObject::solveThisInventoryObject() {
    // The device's message goes below that of the last requirement, with a line break only if
    // there is one above it.
    if (!objectUsedMessage.empty()) currentObjectUsedMessage += (currentObjectUsedMessage.empty() ? "" : "\n") + objectUsedMessage;
    solvedWhileConsuming = true;
    objectUsed = !canBeReUsed;
    if (canBeReUsed) {
        // The counts are reset before unlockFunctionCall, so its handlers find a reusable device
        // ready for the next round and may give to it at once.
        for (const auto& entry : inventoryObjectNeededList) entry->objectUsed = false, entry->amountOfObjectsUsed = 0;
        numberOfObjectsUsed = 0;
    }
    unlockFunctionCall();
    if (deviceStringActionManager && disableObjectActionAfterUse) {
        deviceStringActionManager->showIcon = false;
        removeDeviceFromList();
        if (mainCollider) mainCollider->setEnabled(false);
    } else if (deviceStringActionManager) deviceStringActionManager->setDeviceAction(previousAction);
    if (useAnimation) playOn(objectWithAnimation, animationName);
    if (enableObjectWhenActivate) setActiveIfPresent(objectToEnable, true);
    if (useEventOnUnlockWithDelay) activateEventOnUnlockWithDelay();
}

routine useInventoryObject::activateEventOnUnlockWithDelayRoutine() {
    co_await realSeconds(delayToActivateEvent);
    eventOnUnlockWithDelay();
}

void useInventoryObject::enableOrDisableTrigger(bool state) {
    // This may be called before start, so the collider is looked for here as well.
    assignMissing(object(), mainCollider);
    // A collider already in the wanted state ends the call, and canBeUsed is then left as it was.
    if (!mainCollider || mainCollider->isEnabled() == state) return;
    canBeUsed = state;
    mainCollider->setEnabled(state);
    if (state) return;
    removeDeviceFromList();
    // The zone is emptied by hand, without waiting for a leave message from the collider that was
    // just switched off.
    removeAllOccupants();
}

void useInventoryObject::removeDeviceFromList() {
    if (usingDevicesManager) usingDevicesManager->removeDeviceFromListExternalCall(&object());
}

void useInventoryObject::openOrClosePlayerInventoryMenu() {
    if (!openPlayerInventoryMenu || !playerInventoryManager) return;
    // Goes by the inventory's actual state and not by the own flag, which would be out of step if
    // the menu was closed elsewhere.
    playerInventoryMenuOpened = !playerInventoryManager->isInventoryMenuOpened();
    // The panel is chosen before the menu changes, so that it opens with the right one and goes
    // back to the default on closing.
    if (setNewInventoryPanel)
        playerInventoryManager->setInventoryPanelByName(playerInventoryMenuOpened ? newInventoryPanelName : defaultInventoryPanelName);
    playerInventoryManager->openOrClosePlayerMenuFromUseInventoryObject(playerInventoryMenuOpened);
}

void useInventoryObject::disableInventoryMenu() {
    if (playerInventoryManager) playerInventoryManager->enableOrDisableInventoryMenu(false);
}
