/*
 * Holds the layouts of a menu as data, each with its panels, its extra elements and an optional
 * event. On start the component applies one of them by name if it is told to. Later a layout is
 * chosen by name, or the first one again with restore.
 */
#pragma once
#include "platform/scene/component.h"

class uiRect;

/// Gives a menu another layout: which panels it has, and where.
class inventoryMenuPanelsSystem : public component {
public:
    struct inventoryPanelInfo {
        std::string Name;
        ref<uiRect> inventoryPanel;
        // Applied whenever the layout is chosen, so a panel left at the default is hidden.
        bool isActive = false;
        bool adjustPanelToRectTransform = false;
        ref<uiRect> rectTransformToAdjust;  ///< Stands where the panel shall stand.
        bool setPanelParent = false;
        ref<uiRect> panelParent;
        bool setParentOnOtherPanelBeforeAdjust = false;
        ref<uiRect> otherPanelBeforeAdjust;
        bool setNewScale = false;
        vector2 newScale;
    };

    struct inventoryPanelsInfo {
        std::string Name;
        bool isCurrentState = false;
        std::vector<shared<inventoryPanelInfo>> inventoryPanelInfoList;
        std::vector<ref<sceneObject>> extraElementList;  ///< Only this layout has them.
        bool useEventOnPanel = false;
        event<> eventOnPanel;
    };

    std::vector<shared<inventoryPanelsInfo>> inventoryPanelsInfoList;
    bool setStateOnStart = false;
    std::string stateOnStart, currentState;

    void setInventoryPanelByName(const std::string& panelName);

    // Changes nothing if that layout is the current one already.
    void restore() {
        if (setStateOnStart) setInventoryPanelByName(stateOnStart);
    }

protected:
    void start() override { restore(); }
};
