#pragma once
#include "platform/scene/component.h"

class camera;

/// The camera rig of one player.
class playerCamera : public component {
public:
    bool firstPersonActive = false;
    vector2 lookAngle;                         ///< Degrees; y is the pitch.
    ref<transform> pivotCameraTransform;
    ref<transform> mainCameraTransform;
    ref<camera> mainCamera;
    std::vector<ref<camera>> cameraList;

    void setPreviousCharacterControl(ref<sceneObject> previousCharacter, vector3 cameraPosition, rotation cameraRotation, bool previousInFirstPerson);
    void enableOrDisableCameraAudioListener(bool state);
    void setFollowingMultipleTargetsState(bool state, bool fromEditor);
    void setMultipleTargetsToFollowList(const std::vector<ref<transform>>& targets, bool fromEditor);
};
