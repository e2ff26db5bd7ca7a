#include "inventory/trade/inventoryBankSystem.h"
#include "blocks/assignMissing.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"
#include "core/mainManagerAdministrator.h"
#include "core/playerComponentsManager.h"
#include "devices/core/electronicDevice.h"
#include "devices/core/usingDevicesSystem.h"
#include "inventory/inventoryListManager.h"
#include "inventory/inventoryManager.h"
#include "inventory/trade/vendorSystem.h"
#include "inventory/trade/vendorUISystem.h"
#include "platform/animation/clipPlayer.h"
#include "platform/audio/soundSource.h"
#include "platform/scene/rules.h"

static bool hasNothingToSell(const inventoryBankSystem& shop) {
    return shop.useAsVendorSystem && !shop.useInventoryFromThisBank && !checkedScene::find<vendorSystem>()
            && !checkedScene::find<mainManagerAdministrator>();
}

static const faults shops[] = {{hasNothingToSell, "has nothing to sell: add { \"template\": \"managers/things\" }"}};

void inventoryBankSystem::start() {
    assignMissing(object(), mainAnimation, mainAudioSource);
    ensureBuilt();
    if (!attachToTransformActive || !transformToAttach) return;
    object().transform.setParent(transformToAttach);
    object().transform.setLocalPosition(localOffset);
}

void inventoryBankSystem::ensureBuilt() {
    if (std::exchange(isStockBuilt, true)) return;
    if (!mainInventoryManager) mainInventoryManager = MVX_Utils::findOrCreateManager<inventoryListManager>(mainInventoryManagerName);
    setInventoryFromInventoryListManager();
}

void inventoryBankSystem::setInventoryFromInventoryListManager() {
    if (!mainInventoryManager) return;
    for (const auto& entry : inventoryListManagerList) {
        if (!entry->addObjectToList) continue;
        const auto newItem =
                useAsVendorSystem ? shopItemFrom(*mainInventoryManager, *entry, *this) : itemFrom(*mainInventoryManager, *entry);
        if (newItem) bankInventoryList.push_back(newItem);
        else
            logWarning("WARNING: The inventory bank system configured on the object " + object().name
                            + " hasn't the proper inventory objects to pick by the player properly configured. Make sure the inventory list on this component has the correct fields ",
                    this);
    }
    if (useAsVendorSystem) mergeStacks(bankInventoryList, false);  // once, since its screen does so at each visit
}

/// While it is open it knows whom it serves: others must wait.
void inventoryBankSystem::setCurrentPlayer(ref<sceneObject> player) {
    if (usingInventoryBank) return;
    currentPlayer = player;
    mainPlayerComponentsManager = player ? player->get<playerComponentsManager>() : nullptr;
    if (!mainPlayerComponentsManager) return;
    currentPlayerInventoryManager = mainPlayerComponentsManager->mainInventoryManager;
    playerControllerManager = mainPlayerComponentsManager->mainPlayerController;
    usingDevicesManager = mainPlayerComponentsManager->mainUsingDevicesSystem;
    currentPlayerVendorUISystem = mainPlayerComponentsManager->mainVendorUISystem;
}

void inventoryBankSystem::activateInventoryBank() {
    setOpen(!usingInventoryBank);
    if (usingInventoryBank) {
        openRoutine = openOrCloseInventoryBank();
        return;
    }
    openRoutine.stop();
    if (const auto device = object().get<electronicDevice>()) device->setUsingDeviceState(false);
    setScreenOpen(false);
    checkEventOnInventoryEmpty();
}

void inventoryBankSystem::setOpen(bool state) {
    usingInventoryBank = state;
    playAnimation(state);
    playSound(state);
    if (!playerControllerManager) return;
    playerControllerManager->hold({playerController::held::usingDevice}, this, state);
}

/// Who has walked away meanwhile is not called back.
routine inventoryBankSystem::openOrCloseInventoryBank() {
    if (openBankDelay > 0) {
        co_await seconds(openBankDelay);
        if (!currentPlayer || (usingDevicesManager && !usingDevicesManager->existInDeviceList(&object()))) {
            activateInventoryBank();
            co_return;
        }
    }
    setScreenOpen(true);
}

void inventoryBankSystem::setScreenOpen(bool state) {
    if (!currentPlayerInventoryManager) return;
    if (useAsVendorSystem) {
        if (state) currentPlayerInventoryManager->setCurrentVendorSystem(&object());
        if (currentPlayerVendorUISystem) currentPlayerVendorUISystem->openOrCloseVendorMenu(state);
    } else {
        if (state) currentPlayerInventoryManager->setCurrentInventoryBankSystem(&object());
        currentPlayerInventoryManager->openOrCloseInventoryBankMenu(state);
    }
}

void inventoryBankSystem::switchedOff() {
    if (usingInventoryBank && !world().isClearing()) activateInventoryBank();
}

void inventoryBankSystem::checkEventOnInventoryEmpty() {
    if (!useEventOnInventoryEmpty || !bankInventoryList.empty() || (eventOnInventoryEmptyActivated && !repeatEventOnInventoryEmpty)) return;
    eventOnInventoryEmptyActivated = true;
    eventOnInventoryEmpty();
}

void inventoryBankSystem::playAnimation(bool playForward) {
    if (!mainAnimation) return;
    if (!mainAnimation->isPlaying(animationName)) mainAnimation->setNormalizedTime(animationName, playForward ? 0 : 1);
    mainAnimation->setSpeed(animationName, playForward ? 1 : -1);
    if (std::exchange(firstAnimationPlay, false)) mainAnimation->play(animationName);
    else mainAnimation->crossFade(animationName);
}

void inventoryBankSystem::playSound(bool isOpening) {
    if (!mainAudioSource) return;
    MVX_Utils::checkAudioSourcePitch(mainAudioSource);
    if (const auto& sound = isOpening ? openSound : closeSound) mainAudioSource->playOnce(sound);
}

void inventoryBankSystem::getInventoryListManagerList() {
    if (!mainInventoryManager) mainInventoryManager = MVX_Utils::findOrCreateManager<inventoryListManager>(mainInventoryManagerName);
    if (mainInventoryManager) collectItemNames(*mainInventoryManager, inventoryManagerListString, inventoryManagerStringInfoList);
}

void inventoryBankSystem::setInventoryObjectListNames() {
    for (const auto& entry : inventoryListManagerList) entry->Name = entry->inventoryObjectName;
}

void inventoryBankSystem::addNewInventoryObjectToInventoryListManagerList() {
    inventoryListManagerList.push_back(std::make_shared<inventoryListElement>());
    inventoryListManagerList.back()->Name = "New Object";
}
