#pragma once
#include "inventory/inventoryListElement.h"
#include "inventory/itemContainer.h"

class clipPlayer;
class inventoryManager;
class playerComponentsManager;
class playerController;
class soundClip;
class soundSource;
class usingDevicesSystem;
class vendorUISystem;

/// A chest, a locker, a counter: opens the bank or a shop for who uses it, and keeps him until he leaves.
class inventoryBankSystem : public component, public shopPriceRules {
public:
    bool usingInventoryBank = false;  ///< It is open.
    float openBankDelay = 0;          ///< Seconds from its opening to the screen.
    std::string animationName;
    ref<soundClip> openSound, closeSound;
    bool useInventoryFromThisBank = false;  ///< Its own list, not that of all.
    onlyWith(useInventoryFromThisBank) std::vector<shared<inventoryListElement>> inventoryListManagerList;
    std::vector<shared<inventoryInfo>> bankInventoryList;
    std::vector<std::string> inventoryManagerListString;
    std::vector<shared<inventoryManagerStringInfo>> inventoryManagerStringInfoList;
    bool useAsVendorSystem = false;  ///< A shop.
    bool attachToTransformActive = false;
    ref<transform> transformToAttach;
    vector3 localOffset;
    ref<transform> positionToSpawnObjects;  ///< For what is bought and fits into no inventory.
    bool useEventOnInventoryEmpty = false;
    event<> eventOnInventoryEmpty;
    bool repeatEventOnInventoryEmpty = false, eventOnInventoryEmptyActivated = false;
    ref<clipPlayer> mainAnimation;
    ref<soundSource> mainAudioSource;
    ref<inventoryListManager> mainInventoryManager;
    std::string mainInventoryManagerName = "Main Inventory Manager";
    ref<playerController> playerControllerManager;
    ref<sceneObject> currentPlayer;
    ref<inventoryManager> currentPlayerInventoryManager;
    ref<vendorUISystem> currentPlayerVendorUISystem;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<playerComponentsManager> mainPlayerComponentsManager;

    void setCurrentPlayer(ref<sceneObject> player);
    void activateInventoryBank();  ///< Opens it; or closes it, at once and also before it has shown anything.

    void setUsingInventoryBankState(bool state) {
        if (usingInventoryBank != state) activateInventoryBank();
    }

    void checkEventOnInventoryEmpty();

    ref<transform> getPositionToSpawnObjects() const { return positionToSpawnObjects; }

    std::vector<shared<inventoryInfo>> getBankInventoryList() const { return bankInventoryList; }

    void setInventoryFromInventoryListManager();
    void ensureBuilt();
    void playAnimation(bool playForward);
    void playSound(bool isOpening);
    void getInventoryListManagerList();
    void setInventoryObjectListNames();
    void addNewInventoryObjectToInventoryListManagerList();

protected:
    void start() override;
    void switchedOff() override;

private:
    void setOpen(bool state);
    void setScreenOpen(bool state);
    routine openOrCloseInventoryBank();
    routineSlot openRoutine;
    bool isStockBuilt = false, firstAnimationPlay = true;
};
