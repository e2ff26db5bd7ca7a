#pragma once
#include "platform/scene/component.h"

class camera;
class canvas;
class infoPanelOnScreenSystem;
class playerCamera;
class playerInputManager;
class uiGroup;
class uiRect;
class uiText;

/// Shows one player the hints of the places it stands in: the newest one, and the oldest that is left when that one goes.
class playerInfoPanelOnScreenSystem : public component {
public:
    struct infoPanel {
        std::string Name;
        ref<sceneObject> panelSceneObject;  ///< The next two and what fades are found on it or below when empty.
        ref<uiRect> panelRectTransform;
        ref<uiText> panelText;
        ref<transform> fixedPanelPosition;  ///< Where it stands when it follows nothing.
        bool isActive = false;              ///< It is the one in use.
        ref<uiGroup> mainCanvasGroup;       ///< What fades.
        routineSlot fadeCoroutine;
    };

    bool panelOnScreenEnabled = true;
    bool useFadePanel = false;
    float fadeOnPanelSpeed = 0;   ///< Alpha a second as it closes; 0: at once.
    float fadeOffPanelSpeed = 0;  ///< The same as it opens.
    std::vector<shared<infoPanel>> panelSceneObjectList;
    std::vector<ref<transform>> panelTransformFoundList;                    ///< What the hints are about, the oldest first.
    std::vector<ref<infoPanelOnScreenSystem>> infoPanelOnScreenSystemList;  ///< Those who gave them, in the same order.
    ref<camera> mainCamera;                                                 ///< That of the player's rig when empty.
    ref<playerCamera> mainPlayerCamera;
    ref<playerInputManager> playerInput;
    bool showPanelInfoActive = false;

    void getNewPanelInfo(ref<infoPanelOnScreenSystem> hint);
    void disablePanelInfo(ref<transform> followedObject);  ///< All hints about it.
    void disableHint(ref<infoPanelOnScreenSystem> hint);
    void calculatePanelPosition();
    void enableOrDisablePanel(bool state);
    void fadePanel(shared<infoPanel> panel, bool fadesOut);

protected:
    void start() override;
    void beforeDrawing() override;
    void switchedOn() override;
    void switchedOff() override;

private:
    template <class F>
    void removeHints(F&& shouldRemove);
    std::string textOf(const infoPanelOnScreenSystem&) const;
    vector3 followedPoint() const;
    void updatePanel();
    void placeFixedPanel();
    routine fadePanelCoroutine(shared<infoPanel>, bool fadesOut);

    shared<infoPanel> currentPanel;
    bool useFixedPanelPosition = false, useSeparatedTransformForEveryView = false;
    ref<transform> objectToFollow, transformForThirdPerson, transformForFirstPerson;
    vector3 panelOffset;
    ref<infoPanelOnScreenSystem> shownHint;
    ref<canvas> mainCanvas;
    bool isPointOnScreen = false;
};
