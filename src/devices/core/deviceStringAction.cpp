#include "devices/core/deviceStringAction.h"

void deviceStringAction::created() { changeActionName(showingSecondaryAction); }  // which a neighbour may have changed already

ref<transform> deviceStringAction::getRegularTransformForIcon() const {
    return useTransformForStringAction && transformForStringAction ? transformForStringAction : ref<transform>(&object().transform);
}

void deviceStringAction::changeActionName(bool state) {
    showingSecondaryAction = state;
    currentDeviceAction = state && !secondaryDeviceAction.empty() ? secondaryDeviceAction : deviceAction;
}
