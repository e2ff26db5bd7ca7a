#pragma once
#include "blocks/occupants.h"
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class camera;
class smartphoneDevice;
class soundClip;
class soundSource;

/// A riddle for photographers: from the right spot, looking the right way, with all that it names in the picture, a photograph
/// solves it, once. Until then it beeps faster and higher the closer somebody comes to the spot.
class cameraPerspectiveSystem : public component {
public:
    std::vector<ref<sceneObject>> objectToLookList;  ///< All of them in the picture.
    float maxDistance = 0;                           ///< From the spot.
    float maxAngle = 0;                              ///< Degrees from the way to look.
    float proximitySoundRate = 0;
    float maxPitchValue = 3;
    layerMask layerForUsers = layerMask::all;
    bool activateObjectOnCapture = false;
    std::vector<ref<sceneObject>> objectToActiveList;
    bool disableObjectOnCapture = false;
    std::vector<ref<sceneObject>> objectToDisableList;
    bool useCaptureSound = false;
    ref<soundClip> captureSound;
    bool useProximitySound = false;
    ref<soundClip> proximitySound;
    bool captureTakenCorrectly = false;
    bool playerInside = false;
    bool useEventFunction = false;
    event<> eventFunction;
    bool showGizmo = false;  ///< For tools.
    float gizmoArrowLength = 1, gizmoArrowAngle = 20;
    color gizmoArrowColor;
    ref<transform> positionToStay, positionToLook;
    ref<soundSource> bipAudioSource, captureAudioSource;
    ref<sceneObject> currentPlayer;
    ref<smartphoneDevice> smartphoneDeviceManager;
    float triggerDistance = 0;     ///< How far from the spot the player came in.
    float distancePercentage = 1;  ///< How much of that is left.
    float soundRate = 0;           ///< Seconds to the next beep.

    void checkCurrentPlayerPosition(ref<transform> playerPosition, ref<transform> cameraTransform, ref<camera> phoneCamera);
    void playSound();

protected:
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

private:
    void updatePlayerAndPhones();
    void relinkPhones();
    void linkPhones();
    void setCurrentPlayer(const ref<sceneObject>& player);
    bool areAllObjectsInView(const camera& phoneCamera) const;
    float distanceToSpot() const;
    occupants zoneOccupants;
    std::vector<ref<smartphoneDevice>> linkedPhones;
    timestamp lastTimePlayed, lastPhoneSearch;
};
