#include "inventory/pickups/pickUpManager.h"
#include "blocks/targetLists.h"
#include "blocks/named.h"
#include "inventory/pickups/playerPickupIconManager.h"

void pickUpManager::setPickUpIcon(ref<sceneObject> target, const std::string& pickupIconGeneralName, const std::string& pickupIconName) {
    if (!showIconsActive || !target) return;
    const auto iconInfo = std::make_shared<pickUpIconInfo>();
    iconInfo->ID = currentID++;
    iconInfo->target = target;
    iconInfo->targetTransform = &target->transform;
    const int groupIndex = indexNamedIgnoringCase(mainPickUpList, pickupIconGeneralName, &pickUpElementInfo::pickUpType);
    if (groupIndex >= 0) {
        const pickUpElementInfo& group = *mainPickUpList[groupIndex];
        const int entryIndex = pickupIconName.empty()
                ? -1
                : indexNamedIgnoringCase(group.pickUpTypeList, pickupIconName, &pickUpElementInfo::pickUpTypeElementInfo::Name);
        if (group.useGeneralIcon) iconInfo->icon = group.generalIcon;
        if (group.useCustomIconTemplate) iconInfo->iconTemplate = group.customIconTemplate;
        if (entryIndex >= 0) {
            iconInfo->icon = group.pickUpTypeList[entryIndex]->pickupIcon;
            if (group.pickUpTypeList[entryIndex]->useCustomIconTemplate)
                iconInfo->iconTemplate = group.pickUpTypeList[entryIndex]->customIconTemplate;
        }
    }
    pickUpIconList.push_back(iconInfo);
    forEachPlayer(playerPickupIconManagerList,
            [&](playerPickupIconManager& player) { player.setPickUpIcon(target, iconInfo->icon, iconInfo->ID, iconInfo->iconTemplate); });
}

void pickUpManager::removeTarget(ref<sceneObject> target) {
    for (std::size_t i = 0; i < pickUpIconList.size(); ++i)
        if (showIconsActive && pickUpIconList[i]->target == target) return removeAtTarget(pickUpIconList[i]->ID, static_cast<int>(i));
}

void pickUpManager::removeAtTarget(int objectID, int objectIndex) {
    if (!showIconsActive || objectIndex < 0 || objectIndex >= static_cast<int>(pickUpIconList.size())) return;
    forEachPlayer(playerPickupIconManagerList, [&](playerPickupIconManager& player) { player.removeAtTargetByID(objectID); });
    pickUpIconList.erase(pickUpIconList.begin() + objectIndex);
}

void pickUpManager::removeElementFromPickupListCalledByPlayer(int objectID) {
    if (showIconsActive) removeWithID(pickUpIconList, objectID);
}

void pickUpManager::setPauseState(bool state, ref<sceneObject> target) {
    if (!showIconsActive) return;
    for (const auto& iconInfo : pickUpIconList) {
        if (iconInfo->target != target) continue;
        iconInfo->paused = state;
        forEachPlayer(playerPickupIconManagerList, [&](playerPickupIconManager& player) { player.setPauseStateByID(state, iconInfo->ID); });
    }
}

/// Who comes later sees what was there before.
void pickUpManager::addNewPlayer(ref<playerPickupIconManager> newPlayer) {
    if (!showIconsActive || !tryAddPlayer(playerPickupIconManagerList, newPlayer)) return;
    for (const auto& iconInfo : pickUpIconList) {
        if (!iconInfo->target) continue;
        newPlayer->setPickUpIcon(iconInfo->target, iconInfo->icon, iconInfo->ID, iconInfo->iconTemplate);
        newPlayer->setPauseStateByID(iconInfo->paused, iconInfo->ID);
    }
}

void pickUpManager::addNewPickup() {
    mainPickUpList.push_back(std::make_shared<pickUpElementInfo>());
    mainPickUpList.back()->pickUpType = "New Pickup Type";
}

void pickUpManager::addNewPickupToList(int index) {
    auto& list = mainPickUpList.at(index)->pickUpTypeList;
    list.push_back(std::make_shared<pickUpElementInfo::pickUpTypeElementInfo>());
    list.back()->Name = "New Pickup";
}
