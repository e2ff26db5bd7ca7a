/*
 * Holds the scene's shake list and passes it on to the heads in the world, either by running one
 * entry on all of them or by replacing their lists. Indices outside the list are ignored.
 */
#include "camera/externalShakeListManager.h"
#include "camera/headBob.h"

void externalShakeListManager::setExternalShakeStateByIndex(int index, bool isFirstPerson) {
    if (index < 0 || index >= static_cast<int>(externalShakeInfoList.size())) return;
    const auto shake = externalShakeInfoList[index];
    for (const auto& head : world().all<headBob>())
        head->setExternalShakeState(isFirstPerson ? shake->firstPersonDamageShake : shake->thirdPersonDamageShake);
}

void externalShakeListManager::setShakeInManagerList(shared<externalShakeInfoListElement> element, int index) {
    if (index >= 0 && index < static_cast<int>(externalShakeInfoList.size())) externalShakeInfoList[index] = std::move(element);
}

void externalShakeListManager::udpateAllHeadbobShakeList() {
    // Heads get their own vector with shared entries, so an entry replaced by
    // setShakeInManagerList reaches them only through this call.
    for (const auto& head : world().all<headBob>()) head->updateExternalShakeInfoList(externalShakeInfoList);
    logInformation("All head bob in the scene have been updated with the current shake list", this);
}
