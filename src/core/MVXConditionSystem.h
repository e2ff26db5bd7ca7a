#pragma once
#include "platform/scene/component.h"

class MVXConditionInfo;

/// On a character: the condition whose trigger it entered last, to be asked again when something has changed.
class MVXConditionSystem : public component {
public:
    bool conditionSystemEnabled = true;
    ref<MVXConditionInfo> currentMVXConditionInfo;

    void setCurrentMVXConditionInfo(ref<MVXConditionInfo> newInfo);
    void checkIfConditionComplete();

    void refreshConditionSystemCheckStatus() { checkIfConditionComplete(); }
};
