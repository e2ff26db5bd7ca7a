#include "ui/menus/setCanvasParentSystem.h"
#include "platform/ui/uiRect.h"

void setCanvasParentSystem::activateParentChange() {
    if (panelToChange && newPanelParent) {
        transform& panel = panelToChange->object().transform;
        panel.setParent(&newPanelParent->object().transform, false);
        panel.setLocalPose({}, {});
        panel.setLocalScale(setNewPanelScale ? newPanelScale : vector3::one);
    }
    if (useEventOnParentChanged) eventOnParentChanged();
}
