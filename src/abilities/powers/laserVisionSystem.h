#pragma once
#include "abilities/lastingPower.h"
#include "blocks/timestamp.h"
#include "platform/scene/component.h"
#include "platform/scene/layers.h"

class sliceSystem;

/// A beam from the eyes that cuts what can be cut, along the way that it sweeps.
class laserVisionSystem : public component, public lastingPower {
public:
    bool laserVisionActive = false;
    float sliceObjectsActiveRate = 0.5f;  ///< Seconds between cuts, at least.
    layerMask mainLayermask = layersCalled("Can Be Hit");
    float laserRaycastDistance = 0;
    float minLaserMovementToActivateSlice = 0;  ///< Metres that its end has gone since the last cut.
    ref<transform> playerTransform;
    ref<sliceSystem> mainSliceSystem;
    ref<transform> laserPositionTransform, laserDirectionTransform;
    ref<sceneObject> laserSceneObject;  ///< What one sees of it.
    event<> eventOnLaserVisionEnabled, eventOnLaserVisionDisabled;
    ref<transform> cutParentRefence;  ///< Rolled so that its right is the way of the sweep; the next four lie below it.
    vector3 cutOverlapBoxSize;
    ref<transform> cutPositionTransform, cutDirectionTransform, planeDefiner1, planeDefiner2, planeDefiner3;
    vector3 currentLaserPosition, previousLaserPosition;

    void setLaserVisionActiveState(bool state);

    void toggleLaserVisionActiveState() { setLaserVisionActiveState(!laserVisionActive); }

    void letGo() override {
        if (laserVisionActive) setLaserVisionActiveState(false);
    }

protected:
    void frame() override;
    void switchedOff() override;

private:
    void cut();
    timestamp lastTimeSliceActive;
    bool isBeamEndKnown = false;
};
