#pragma once
#include "platform/scene/component.h"

class camera;
class playerCamera;
class uiRect;

/// The dot of a laser as an icon on its player's screen.
class laserDotOnScreenSystem : public component {
public:
    bool laserDotEnabled = true;
    ref<sceneObject> laserDotIcon;
    ref<uiRect> laserDotIconRectTransform;
    ref<camera> mainCamera;
    ref<playerCamera> mainPlayerCamera;

    bool laserDotActive = false, targetOnScreen = false;
    vector3 currentIconPosition;  ///< In the world.

    void setLasetDotIconActiveState(bool state);
    void updateLaserDotPosition(vector3 hitPoint);

protected:
    void beforeDrawing() override;
};
