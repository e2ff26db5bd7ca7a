#pragma once
#include "platform/scene/component.h"

class checkpointSystem;

/// A place that saves the game when somebody comes there. Who stands in it as the scene begins has a moment to walk on.
class checkpointElement : public component {
public:
    int checkpointID = 0;
    bool overwriteThisCheckpoint = false;  ///< Saves also for who has begun here.
    bool useCustomSaveTransform = false;
    ref<transform> customSaveTransform;  ///< Where one goes on; otherwise where one was.
    bool useCustomCameraTransform = false;
    ref<transform> customCameraTransform, customCameraPivotTransform;  ///< Unused: the view stays as it was.
    std::vector<std::string> tagToSave;
    bool saveInEveryTriggerEnter = false, checkpointAlreadyFound = false;
    ref<checkpointSystem> checkpointManager;
    ref<collider> mainCollider;

    void setCheckPointManager(ref<checkpointSystem> manager) { checkpointManager = manager; }

protected:
    void switchedOn() override;
    void switchedOff() override;
    void triggerEntered(ref<collider>) override;

private:
    routine delayCollider();
    routineSlot delayColliderRoutine;
    bool wasColliderDelayed = false;
};
