#include "core/MVXConditionSystem.h"
#include "core/MVXConditionInfo.h"

void MVXConditionSystem::setCurrentMVXConditionInfo(ref<MVXConditionInfo> newInfo) {
    if (conditionSystemEnabled) currentMVXConditionInfo = newInfo;
}

void MVXConditionSystem::checkIfConditionComplete() {
    if (conditionSystemEnabled && currentMVXConditionInfo) currentMVXConditionInfo->checkIfConditionCompleteFor(this);
}
