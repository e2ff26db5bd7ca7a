#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class animator;
class playerCamera;
class playerController;
class playerWeaponsManager;
class transform;

/// Shows a flat picture that faces the camera in place of the body, with an animator of its own that is told what the
/// character does and from which side it is seen.
class spriteAnimatorSystem : public component {
public:
    bool spriteAnimatorEnabled = true;
    bool spriteAnimatorActive = false;
    bool adjustSpriteToRotationToCameraDirection = false;

    // How the sprite's animator calls things
    std::string groundState = "Grounded", movingState = "Moving", airSpeedState = "Air Speed Y", jumpState = "Jump", runState = "Run";
    std::string cameraAngleState = "Camera Angle";
    float jumpAnimationDuration = 1;  ///< Seconds; in the air.

    // What it tells
    bool playerOnGround = false, playerIsMoving = false, playerHasJumped = false, jumpActive = false, runActive = false;
    float airSpeed = 0;
    vector2 axisValues;
    float currentCameraAngle = 0;       ///< From the view to the way it walks.
    float currentCameraAngleValue = 0;  ///< 0 away from the camera, 1 to 3 more and more toward it.
    bool movingToRightActive = false, movingToLeftActive = false;

    event<> eventOnSpriteEnabled, eventOnSpriteDisabled;

    ref<playerController> mainPlayerController;
    ref<playerWeaponsManager> mainPlayerWeaponsManager;
    ref<playerCamera> mainPlayerCamera;
    ref<transform> mainCameraTransform;
    ref<animator> mainAnimator, mainSpriteAnimator;
    ref<sceneObject> playerSpriteSceneObject;
    ref<transform> playerSpriteTransform;
    ref<transform> movementLastDirection;  ///< A mark that looks where it last walked.

    void setSpriteAnimatorActiveState(bool state);

    void setSpriteAnimatorActiveStateFromEditor(bool state) { setSpriteAnimatorActiveState(state); }

    void checkEventState(bool state) { (state ? eventOnSpriteEnabled : eventOnSpriteDisabled)(); }

protected:
    void start() override;
    void frame() override;

private:
    void hideBody();
    void readCharacterState();
    void updateJump();
    void turnSpriteToCamera();
    void updateCameraAngle();
    void updateSpriteFlip();
    void updateAnimator();
    bool jumpPreviouslyActive = false;
    vector3 originalSpriteScale;
    timestamp lastTimeOnAir, lastTimeMoving;
    int groundID = 0, movingID = 0, airSpeedID = 0, jumpID = 0, runID = 0, cameraAngleID = 0;
};
