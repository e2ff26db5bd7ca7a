/*
 * Chooses the action text and the place for a thing's label.
 */
#include "devices/core/deviceStringAction.h"

void deviceStringAction::created() { changeActionName(showingSecondaryAction); }  // a neighbour may have changed the flag already

ref<transform> deviceStringAction::getRegularTransformForIcon() const {
    return useTransformForStringAction && transformForStringAction ? transformForStringAction : ref<transform>(&object().transform);
}

void deviceStringAction::changeActionName(bool isSecondary) {
    showingSecondaryAction = isSecondary;
    // Without a secondary text the regular one stays, though `showingSecondaryAction` is still
    // set.
    currentDeviceAction = isSecondary && !secondaryDeviceAction.empty() ? secondaryDeviceAction : deviceAction;
}
