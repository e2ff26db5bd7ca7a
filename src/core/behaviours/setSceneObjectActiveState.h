#pragma once
#include "platform/scene/component.h"

/// Switches an object on and off.
class setSceneObjectActiveState : public component {
public:
    bool setInitialState = false;
    bool initialState = false;
    bool objectActive = false;
    ref<sceneObject> objectToActive;  ///< Its own object when empty.

    void setActiveState(bool state);
    void changeActiveState();  ///< Toggles it, whoever switched it last.

protected:
    void start() override;

private:
    sceneObject& target();
};
