#pragma once
#include "platform/scene/component.h"

class inventoryManager;
class uiText;

/// Lets somebody throw a grenade for as long as there is one in the inventory, and shows how many there are.
class throwGrenadeSystem : public component {
public:
    bool throwGrenadeEnabled = true;
    std::string grenadeInventoryObjectName = "Grenade";
    event<> eventOnStartThrowGrenade;    ///< The hand takes it.
    event<> eventOnConfirmThrowGrenade;  ///< It flies.
    ref<sceneObject> grenadeInfoPanel;
    ref<uiText> grenadeAmountText;
    ref<inventoryManager> mainInventoryManager;

    void inputStartThrowGrenade();
    void inputConfirmThrowGrenade();
    void updateGrenadeAmountText();
    void checkGrenadesInfo();

protected:
    void start() override { checkGrenadesInfo(); }

private:
    int currentGrenadeAmount() const;
    bool canConfirmThrowGrenade = false;
};
