#include "inventory/inventoryMenuPanelsSystem.h"
#include "blocks/named.h"
#include "blocks/screenParts.h"
#include "platform/ui/uiRect.h"

static void hang(uiRect& panel, const ref<uiRect>& below) { if (below) panel.object().transform.setParent(&below->object().transform); }

/// What a later layout shares with the chosen one ends as that one leaves it.
void inventoryMenuPanelsSystem::setInventoryPanelByName(const std::string& panelName) {
    if (panelName == currentState || !firstNamed(inventoryPanelsInfoList, panelName)) return;
    const std::string name = panelName;
    for (const auto& layout : std::vector(inventoryPanelsInfoList)) {
        layout->isCurrentState = layout->Name == name;
        if (!layout->isCurrentState) {
            for (const auto& element : layout->extraElementList) show(element, false);
            for (const auto& panel : layout->inventoryPanelInfoList) if (panel->inventoryPanel) panel->inventoryPanel->object().transform.setLocalScale(vector3::one);
            continue;
        }
        currentState = name;
        if (layout->useEventOnPanel) layout->eventOnPanel();
        for (const auto& panel : layout->inventoryPanelInfoList) {
            if (!panel->inventoryPanel) continue;
            uiRect& its = *panel->inventoryPanel;
            its.object().setActive(panel->isActive);
            if (panel->setParentOnOtherPanelBeforeAdjust) hang(its, panel->otherPanelBeforeAdjust);
            if (const auto& as = panel->rectTransformToAdjust; as && panel->adjustPanelToRectTransform) {
                its.setAnchors(as->anchorMin(), as->anchorMax());
                its.setAnchoredPosition(as->anchoredPosition());
                its.setSize(as->size());
            }
            if (panel->setPanelParent) hang(its, panel->panelParent);
            if (panel->setNewScale) its.object().transform.setLocalScale({panel->newScale.x, panel->newScale.y, 1});
        }
        for (const auto& element : layout->extraElementList) show(element, true);
    }
}
