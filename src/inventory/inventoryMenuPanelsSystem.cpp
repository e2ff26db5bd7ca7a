/*
 * Switches a menu between named layouts. A request walks the list in order, hides the extra
 * elements and resets the panel scales of the layouts not chosen, and places the panels of the
 * chosen one. The others do not switch their panels off, so a layout has to list with isActive
 * false what it wants hidden.
 */
#include "inventory/inventoryMenuPanelsSystem.h"
#include "blocks/named.h"
#include "blocks/screenParts.h"
#include "platform/ui/uiRect.h"

static void attach(uiRect& panel, const ref<uiRect>& parent) {
    if (parent) panel.object().transform.setParent(&parent->object().transform);
}

/// Layouts listed after the chosen one reset what they share with it.
void inventoryMenuPanelsSystem::setInventoryPanelByName(const std::string& panelName) {
    if (panelName == currentState || !firstNamed(inventoryPanelsInfoList, panelName)) return;
    // A copy, since the reference may be to a member such as stateOnStart, which a handler of the
    // event can change.
    const std::string name = panelName;
    for (const auto& layout : std::vector(inventoryPanelsInfoList)) {
        layout->isCurrentState = layout->Name == name;
        if (!layout->isCurrentState) {
            for (const auto& element : layout->extraElementList) setActiveIfPresent(element, false);
            for (const auto& panel : layout->inventoryPanelInfoList)
                if (panel->inventoryPanel) panel->inventoryPanel->object().transform.setLocalScale(vector3::one);
            continue;
        }
        // Set before the event, so a handler that asks for this layout again returns at the first
        // check.
        currentState = name;
        if (layout->useEventOnPanel) layout->eventOnPanel();
        for (const auto& panel : layout->inventoryPanelInfoList) {
            if (!panel->inventoryPanel) continue;
            uiRect& rect = *panel->inventoryPanel;
            rect.object().setActive(panel->isActive);
            // An anchored position counts from the parent, so this parent comes before the copying
            // and the final one after it.
            if (panel->setParentOnOtherPanelBeforeAdjust) attach(rect, panel->otherPanelBeforeAdjust);
            if (const auto& targetRect = panel->rectTransformToAdjust; targetRect && panel->adjustPanelToRectTransform) {
                rect.setAnchors(targetRect->anchorMin(), targetRect->anchorMax());
                rect.setAnchoredPosition(targetRect->anchoredPosition());
                rect.setSize(targetRect->size());
            }
            if (panel->setPanelParent) attach(rect, panel->panelParent);
            if (panel->setNewScale) rect.object().transform.setLocalScale({panel->newScale.x, panel->newScale.y, 1});
        }
        for (const auto& element : layout->extraElementList) setActiveIfPresent(element, true);
    }
}
