#include "inventory/useInventoryObject.h"
#include "blocks/fill.h"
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

static const advice locks[] = {{[](const useInventoryObject& its) { return its.canBeReUsed && its.disableObjectActionAfterUse; },
    "its first use closes it until an event opens it again: say \"disableObjectActionAfterUse\": false"}};

void useInventoryObject::start() {
    fillFrom(object(), deviceStringActionManager, mainAudioSource, mainCollider);
    if (deviceStringActionManager) previousAction = deviceStringActionManager->deviceAction;
    for (const auto& entry : inventoryObjectNeededList) numberOfObjectsNeeded += entry->amountNeeded;
    if (useInventoryType == modes::button) object().setTag(tagToConfigure);
}

// Who is near, or what was thrown here

void useInventoryObject::setCurrentPlayer(ref<sceneObject> player) {
    currentPlayer = player;
    if (!player) return;
    playerInventoryManager = partOf(player, &playerComponentsManager::mainInventoryManager);
    usingDevicesManager = partOf(player, &playerComponentsManager::mainUsingDevicesSystem);
}
void useInventoryObject::removeCurrentPlayer() {
    currentPlayer = nullptr;
    playerInventoryManager = nullptr;
}
void useInventoryObject::setCurrentUser(ref<sceneObject> user) {
    const auto pockets = partOf(user, &playerComponentsManager::mainInventoryManager);
    const bool isBound = pockets && pockets->currentUseInventorySceneObject == &object();
    if (!pockets || (isBound ? user == currentPlayer : !inside.has(user))) return;
    setCurrentPlayer(user);
    selectObjectOnInventory();
}
void useInventoryObject::removePlayerInventoryInfo() { unlink(playerInventoryManager); }
void useInventoryObject::unlink(const ref<inventoryManager>& pockets) {
    if (!pockets || pockets->currentUseInventorySceneObject != &object()) return;
    pockets->setCurrentUseInventorySceneObject({});
    pockets->removeCurrentInventoryObject();
}
void useInventoryObject::checkTriggerInfo(ref<collider> col, bool isEnter) {
    if (objectUsed && isEnter) return;
    const ref<sceneObject> who = &col->object();
    ref<sceneObject> visitor = who->hasTag(playerTag) ? who : nullptr;
    if (!visitor && checkPlayerInventoryWhileDriving && who->hasTag(vehicleTag)) visitor = applyDamage::getVehicleDriver(who);
    if (!isEnter && inside.leave(col) && visitor) leave(visitor);
    else if (isEnter && visitor) {
        inside.enter(col, visitor);
        setCurrentPlayer(visitor);
        selectObjectOnInventory();
    } else if (isEnter && canUseAndUseInventoryPickupsOnTriggerEnabled) {
        const auto pickup = who->get<pickUpObject>();
        if (!pickup || !pickup->isFree()) return;
        pickup->getComponents();
        if (pickup->inventoryObjectManager) takeFromGround(pickup->inventoryObjectManager, who);
    }
}
/// Another one at which he still stands serves him from now on.
void useInventoryObject::leave(const ref<sceneObject>& visitor) {
    unlink(partOf(visitor, &playerComponentsManager::mainInventoryManager));
    if (visitor == currentPlayer) removeCurrentPlayer();
    if (visitor) for (const auto& other : world().all<useInventoryObject>()) if (other != this && other->inside.has(visitor)) return other->setCurrentUser(visitor);
}
void useInventoryObject::allLeave() {
    const auto visitors = inside.all();
    inside.clear();
    for (const auto& visitor : visitors) leave(visitor);
}
/// Physics tells of nobody who is switched off here.
void useInventoryObject::frame() { for (const auto& visitor : inside.takeGone(&object())) leave(visitor); }
void useInventoryObject::switchedOff() { if (!world().isClosing()) allLeave(); }
/// What it does not need stays there.
void useInventoryObject::takeFromGround(const ref<inventoryObject>& lying, const ref<sceneObject>& thing) {
    if (!checkIfInventoryPickupIsUsed(lying)) return;
    const bool isNobodyHere = !currentPlayer;
    if (isNobodyHere) setCurrentPlayer(MVX_Utils::findMainPlayerOnScene());
    const ref<inventoryManager> pockets = playerInventoryManager;
    if (!pockets) return;
    const ref<sceneObject> standsAt = pockets->currentUseInventorySceneObject;
    inventoryPickupObjectDetected = true;
    currentInventoryInfoPickupDetected = lying->record();
    selectObjectOnInventory();
    const int rest = std::exchange(currentInventoryInfoPickupDetected, nullptr)->amount;
    removePlayerInventoryInfo();
    if (isNobodyHere) removeCurrentPlayer();
    if (!objectUsed || standsAt != &object()) pockets->setCurrentUseInventorySceneObject(standsAt);
    pockets->checkCurrentUseInventoryObject();             // what he had chosen there
    const auto pickup = thing ? thing->get<pickUpObject>() : nullptr;
    if (!pickup) return;
    MVX_Utils::checkDropObject(thing);
    if (rest > 0) pickup->setNewAmount(rest);
    else if (removeInventoryPickupObjectOnTrigger) pickup->removePickupFromLevel();
    else pickup->stayUsedUp();
}

// What it wants next

bool useInventoryObject::choose(const needed& entry) {
    accepted = entry;
    currentObjectToUse = entry->useObjectNeededName ? ref<sceneObject>() : entry->objectNeeded;
    currentObjectToUseName = entry->useObjectNeededName ? entry->objectNeededName : "";
    currentNumberOfObjectsNeeded = entry->amountNeeded - entry->amountOfObjectsUsed;
    if (entry->useObjectAction && deviceStringActionManager) {
        deviceStringActionManager->setDeviceAction(entry->objectAction + " x " + toText(currentNumberOfObjectsNeeded));
        if (usingDevicesManager) usingDevicesManager->checkDeviceName();
    }
    return true;
}
void useInventoryObject::showAction() {
    if (!deviceStringActionManager || objectUsed) return;
    const std::string& action = inventoryObjectAction.empty() ? previousAction : inventoryObjectAction;
    if (deviceStringActionManager->deviceAction == action) return;
    deviceStringActionManager->setDeviceAction(action);
    if (usingDevicesManager) usingDevicesManager->checkDeviceName();
}
void useInventoryObject::setInfoCurrentInventoryObjectToUse() {
    currentObjectToUse = nullptr;
    currentObjectToUseName.clear();
    if (playerInventoryManager) for (const auto& entry : inventoryObjectNeededList) {
        const bool isHeld = entry->useObjectNeededName ? playerInventoryManager->existInPlayerInventoryFromName(entry->objectNeededName)
            : playerInventoryManager->inventoryContainsObject(entry->objectNeeded);
        if (entry->objectUsed || !isHeld) continue;
        choose(entry);
        if (showDebugInfo) {
            logInformation("first object detected to use " + entry->Name);
            logInformation("Object to use found " + entry->Name);
        }
        return;
    }
    showAction();
    if (showDebugInfo) logInformation("Object to use not found");
}
bool useInventoryObject::checkIfInventoryPickupIsUsed(ref<inventoryObject> inventoryObjectToCheck) {
    const auto record = inventoryObjectToCheck->record();
    return inventoryObjectNeededListContainsObject(record->inventorySceneObject, record->Name);
}
void useInventoryObject::selectObjectOnInventory() {
    if (!playerInventoryManager || objectUsed) return;
    showAction();
    if (std::exchange(inventoryPickupObjectDetected, false)) return useObjectAutomatically();
    setInfoCurrentInventoryObjectToUse();
    if (useInventoryType == modes::button) useObjectByButton();
    else if (useInventoryType == modes::automatic) useObjectAutomatically();
    else useObjectByMenu();
}
void useInventoryObject::useObjectByMenu() {
    if (showDebugInfo) logInformation("using object by menu");
    playerInventoryManager->setCurrentUseInventorySceneObject(&object());
}
void useInventoryObject::useObjectByButton() {
    if (showDebugInfo) logInformation("using object by button");
    playerInventoryManager->setCurrenObjectByTemplate(currentObjectToUse, currentObjectToUseName);
    playerInventoryManager->setCurrentUseInventorySceneObject(&object());
}
void useInventoryObject::useObjectAutomatically() {
    if (showDebugInfo) logInformation("using object automatically");
    if (isServing) return;
    if (currentInventoryInfoPickupDetected) playerInventoryManager->setCurrenInventoryInfoByPickup(currentInventoryInfoPickupDetected);
    else playerInventoryManager->setCurrenObjectByTemplate(currentObjectToUse, currentObjectToUseName);
    playerInventoryManager->setCurrentUseInventorySceneObject(&object());
    if (playerInventoryManager->isCurrentObjectNotNull()) serve();
}
/// It goes on only after it was given something. From an endless slot one cycle is enough.
void useInventoryObject::serve() {
    if (std::exchange(isServing, true)) return;
    for (hasEndedCycle = false;;) {
        const auto chosen = playerInventoryManager->currentInventoryObject;
        const bool isEndless = chosen && chosen->infiniteAmount, isLying = bool(currentInventoryInfoPickupDetected);
        hasConsumed = false;
        playerInventoryManager->searchForObjectNeed(&object());
        if (!hasConsumed || objectUsed || !playerInventoryManager) break;
        if (isLying || isClosed() || (hasEndedCycle && isEndless)) break;
        setInfoCurrentInventoryObjectToUse();
        playerInventoryManager->setCurrenObjectByTemplate(currentObjectToUse, currentObjectToUseName);
        if (!playerInventoryManager->isCurrentObjectNotNull()) break;
    }
    hasConsumed = isServing = false;
    if (isClosed()) removePlayerInventoryInfo();
}
void useInventoryObject::activateDevice() { if (useInventoryType == modes::button && !objectUsed && playerInventoryManager) playerInventoryManager->searchForObjectNeed(&object()); }
/// After it was given something, and when the menu of the pockets opens or closes.
void useInventoryObject::updateUseInventoryObjectState() {
    if (objectUsed || isServing || !playerInventoryManager) return;
    const bool goesOn = std::exchange(hasConsumed, false);
    if (isClosed()) return removePlayerInventoryInfo();
    if (!canBeReUsed && (useInventoryType == modes::menu || useInventoryType == modes::inventoryOnSide)) return setInfoCurrentInventoryObjectToUse();
    selectObjectOnInventory();
    const bool takesAllAtOnce = useInventoryType == modes::button && !useObjectsOneByOneUsingButton;
    if (goesOn && !canBeReUsed && takesAllAtOnce && playerInventoryManager->isCurrentObjectNotNull()) serve();
}

// For the pockets

bool useInventoryObject::inventoryObjectNeededListContainsObject(ref<sceneObject> objectToCheck, const std::string& inventoryObjectName) {
    const needed entry = wanted(objectToCheck, inventoryObjectName);
    return entry && choose(entry);
}
useInventoryObject::needed useInventoryObject::wanted(const ref<sceneObject>& model, const std::string& name) const {
    for (const auto& entry : inventoryObjectNeededList) if (!entry->objectUsed && isMeant(*entry, model, name)) return entry;
    return nullptr;
}
bool useInventoryObject::isGivenInMenu(const ref<sceneObject>& model, const std::string& name) const {
    return (useInventoryType == modes::menu || useInventoryType == modes::inventoryOnSide) && !isClosed() && wanted(model, name);
}
int useInventoryObject::getInventoryObjectNeededAmound(ref<sceneObject>) {
    if (canBeReUsed) return 1;
    return accepted && !accepted->objectUsed ? currentNumberOfObjectsNeeded = accepted->amountNeeded - accepted->amountOfObjectsUsed : -1;
}
void useInventoryObject::useObject(int amountUsed, const std::string& inventoryObjectName, ref<sceneObject> inventoryInfoSceneObject, int content) {
    if (objectUsed || amountUsed < 1) return;
    const std::string name = inventoryObjectName;
    for (std::size_t i = 0; i < inventoryObjectNeededList.size(); ++i) {
        const needed entry = inventoryObjectNeededList[i];
        if (entry->objectUsed || !isMeant(*entry, inventoryInfoSceneObject, name)) continue;
        hasConsumed = true;
        entry->amountOfObjectsUsed += amountUsed;
        currentAmountUsed = amountUsed * content;
        numberOfObjectsUsed += amountUsed;
        if (entry->amountOfObjectsUsed >= entry->amountNeeded) {
            entry->objectUsed = true;
            if (entry->useEventOnObjectsPlaced) entry->eventOnObjectsPlaced();
        }
        place(*entry);
        currentNumberOfObjectsNeeded = std::max(entry->amountNeeded - entry->amountOfObjectsUsed, 0);
        currentObjectUsedMessage = entry->objectUsedMessage;
        if (entry->useObjectSound) playObjectUsedSound(static_cast<int>(i));
    }
    if (hasConsumed && std::all_of(inventoryObjectNeededList.begin(), inventoryObjectNeededList.end(),
        [](const auto& entry) { return entry->objectUsed || entry->amountNeeded < 1; }))
        solveThisInventoryObject();
}
static void playOn(const ref<sceneObject>& thing, const std::string& clip) { if (const auto player = thing ? thing->get<clipPlayer>() : nullptr) player->play(clip); }
void useInventoryObject::place(inventoryObjectNeededInfo& entry) {
    for (std::size_t i = 0; i < entry.inventoryObjectNeededList.size() && static_cast<int>(i) < entry.amountOfObjectsUsed; ++i) {
        inventoryElementNeededInfo& one = *entry.inventoryObjectNeededList[i];
        if (std::exchange(one.objectActivated, true)) continue;
        if (one.instantiateObject && entry.objectNeeded && one.placeForObject) world().copy(entry.objectNeeded, one.placeForObject->position(), one.placeForObject->rotation())->setActive(true);
        else if (one.enableObject) show(one.objectToEnable, true);
        if (one.useEventOnObjectPlaced) one.eventOnObjectPlaced();
        if (one.useAnimation) playOn(one.objectWithAnimation, one.animationName);
    }
}
void useInventoryObject::playObjectUsedSound(int index) {
    const auto& sound = inventoryObjectNeededList.at(index)->usedObjectSound;
    if (mainAudioSource && sound) mainAudioSource->playOnce(sound);
}
void useInventoryObject::solveThisInventoryObject() {
    if (!objectUsedMessage.empty()) currentObjectUsedMessage += (currentObjectUsedMessage.empty() ? "" : "\n") + objectUsedMessage;
    hasEndedCycle = true;
    objectUsed = !canBeReUsed;
    if (canBeReUsed) {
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
    if (enableObjectWhenActivate) show(objectToEnable, true);
    if (useEventOnUnlockWithDelay) activateEventOnUnlockWithDelay();
}
routine useInventoryObject::activateEventOnUnlockWithDelayRoutine() {
    co_await realSeconds(delayToActivateEvent);
    eventOnUnlockWithDelay();
}

void useInventoryObject::enableOrDisableTrigger(bool state) {
    fillFrom(object(), mainCollider);
    if (!mainCollider || mainCollider->isEnabled() == state) return;
    canBeUsed = state;
    mainCollider->setEnabled(state);
    if (state) return;
    removeDeviceFromList();
    allLeave();
}
void useInventoryObject::removeDeviceFromList() { if (usingDevicesManager) usingDevicesManager->removeDeviceFromListExternalCall(&object()); }
void useInventoryObject::openOrClosePlayerInventoryMenu() {
    if (!openPlayerInventoryMenu || !playerInventoryManager) return;
    playerInventoryMenuOpened = !playerInventoryManager->isInventoryMenuOpened();
    if (setNewInventoryPanel) playerInventoryManager->setInventoryPanelByName(playerInventoryMenuOpened ? newInventoryPanelName : defaultInventoryPanelName);
    playerInventoryManager->openOrClosePlayerMenuFromUseInventoryObject(playerInventoryMenuOpened);
}
void useInventoryObject::disableInventoryMenu() { if (playerInventoryManager) playerInventoryManager->enableOrDisableInventoryMenu(false); }
