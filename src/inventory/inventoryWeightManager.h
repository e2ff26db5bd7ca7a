#pragma once
#include "platform/scene/component.h"

class inventoryManager;
class playerStatsSystem;
class uiSlider;
class uiText;
struct inventoryInfo;

/// How much a character can carry, and what the inventory weighs.
class inventoryWeightManager : public component {
public:
    bool useInventoryWeightEnabled = true, useInventoryWeightLimit = false;
    float inventoryWeightLimit = 0;
    std::string weightUnit = "Kg";
    float currentTotalWeight = 0;
    bool useMaxObjectWeightToPick = false;  ///< Some things are too heavy, each by itself.
    float maxObjectWeightToPick = 0;
    std::string inventoryWeightLimitStatName = "Inventory Weight Limit";
    bool weightLimitReached = false, weightLimitReachedPreviously = false;  ///< Now; ever before.
    event<> eventOnRegularWeight, evenOnWeightLimitReached;                 ///< At each weighing, while it is so.
    ref<sceneObject> inventoryWeightPanel;
    ref<uiText> currentObjectWeightText, totalInventoryWeightText;
    ref<uiSlider> totalInventoryWeightSlider;
    ref<inventoryManager> mainInventoryManager;
    ref<sceneObject> currentInventoryObjectWeightPanel;
    ref<playerStatsSystem> playerStatsManager;

    int checkIfCanCarryObjectWeight(shared<inventoryInfo> inventoryInfoToCheck) const;  ///< How many of them.
    bool checkIfCanCarrySingleObjectWeight(shared<inventoryInfo> inventoryInfoToCheck) const;
    void updateTotalWeight();      ///< With each change of the inventory.
    void updateInventoryWeight();  ///< And shows it, a moment later.
    void updateCurrentInventoryObjectWeight();
    void disableCurrentInventoryObjectWeight();

    void initializeInventoryWeightLimitAmount(float newValue) { inventoryWeightLimit = newValue; }

    void increaseInventoryWeightLimitAmount(float newValue) { inventoryWeightLimit += newValue; }

    void increaseInventoryBagWeight(float newValue);  ///< The same, and the stat says so.

    void setUseInventoryWeightEnabledState(bool state) { useInventoryWeightEnabled = state; }

protected:
    void start() override;

private:
    float pieceWeightOf(const inventoryInfo& item) const;
    routine updateInventoryWeightRoutine();
    routineSlot updateFullInventoryWeightRoutine;
};
