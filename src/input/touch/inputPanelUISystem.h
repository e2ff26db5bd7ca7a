#pragma once
#include "input/screenActionInfo.h"
#include "platform/scene/component.h"

class playerInputPanelSystem;

/// The hints of a scene: which actions each situation offers, and how to do them. A player's `playerInputPanelSystem` shows them.
class inputPanelUISystem : public component {
public:
    std::vector<shared<screenActionInfo>> screenActionInfoList;
    ref<sceneObject> screenActionParent;     ///< Above them all.
    ref<sceneObject> inputPanelSceneObject;  ///< The whole canvas.
    ref<playerInputPanelSystem> mainPlayerInputPanelSystem;

    void setInputPanelSceneObjectActiveState(bool state);
    void setMainPlayerInputPanelSystem(ref<playerInputPanelSystem> newPlayerInputPanelSystem);
    /// Serves that player; without one the first that the scene has.
    void searchPlayerInputPanelSystem(ref<playerInputPanelSystem> newPlayerInputPanelSystem);
};
