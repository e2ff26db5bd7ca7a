#include "weapons/projectiles/decalTypeInformation.h"
#include "core/MVX_Utils.h"
#include "weapons/projectiles/decalManager.h"

void decalTypeInformation::start() {
    if (impactDecalName.empty()) return;
    getImpactListInfo();
    setNewDecalType(impactDecalName);
}

void decalTypeInformation::checkGetDecalManager() {
    if (!impactDecalManager) impactDecalManager = MVX_Utils::findOrCreateManager<decalManager>(mainManagerName);
}

void decalTypeInformation::getImpactListInfo() {
    checkGetDecalManager();
    impactDecalList = decalManager::impactNames(impactDecalManager);
}

void decalTypeInformation::setNewDecalType(const std::string& decalName) {
    if (impactDecalList.empty()) getImpactListInfo();
    for (std::size_t i = 0; i < impactDecalList.size(); ++i)
        if (impactDecalList[i] == decalName) {
            impactDecalName = decalName;
            impactDecalIndex = static_cast<int>(i);
        }
}
