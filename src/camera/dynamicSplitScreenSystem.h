#pragma once
#include "platform/graphics/texture.h"
#include "platform/scene/component.h"

class camera;
class playerCamera;

/// Two players share one view while they are close. When they part, a divider crosses the screen and each gets a half
/// of it, on the side where the other one is.
class dynamicSplitScreenSystem : public component {
public:
    bool dynamicSplitScreenActive = true;
    float splitDistance = 5;  ///< How far apart the characters may be in one view.
    color splitterColor;
    float splitterWidth = 0;
    /// Of the second camera, with the split and without.
    layerMask secondPlayerCameraCullingMask = layerMask::all, regularCameraCullingMask = layerMask::all;
    vector3 extraPositionOffset1TopDown, extraPositionOffset2TopDown;
    bool usingTopDownView = false;
    float screenRotationSpeed = 20;  ///< Of the divider.
    bool using2_5dView = false;
    bool movingOnXAxis = false;                        ///< From the side the characters move along x; otherwise along z.
    float minHorizontalAxisDistanceToOffset2_5d = 0;   ///< Where the offset of the height has gone to 0.
    float horizontaAxisOffset2_5d = 0;                 ///< That offset when they are above each other.
    float maxHorizontalDistanceForVerticalSplit = 20;  ///< Beyond it the far clamp values hold.
    bool reverseMovementDirection = false;             ///< Left is where the coordinate is larger.
    vector2 farScreenRotationClampValues, closeScreenRotationClampValues;  ///< Of the divider, degrees; 0 and 0: none.
    bool maxDistanceReached = false;                                       ///< The screen is split.
    bool player1OnLowerPosition = false, player1OnLeftSide = false, closeVerticalPosition = false;
    float currentScreenRotation = 0, currentHorizontalDistance = 0, currentDistance = 0;
    vector3 currentExtraPositionOffset1, currentExtraPositionOffset2;
    ref<transform> player1, player2;
    ref<playerCamera> mainPlayerCameraManager1, mainPlayerCameraManager2;
    ref<camera> camera1, camera2;
    ref<sceneObject> split;     ///< Below the divider, over the second player's side: shows what their camera sees.
    ref<sceneObject> splitter;  ///< The divider.
    bool positionCompare = false;

    void setDynamicSplitScreenActiveState(bool state, ref<sceneObject> newPlayer1, ref<sceneObject> newPlayer2,
            bool creatingCharactersOnEditor);
    void setDynamicSplitScreenActiveState(bool state);

protected:
    void start() override;
    void frame() override;
    void removedFromScene() override;

private:
    float topDownDividerAngle() const;
    float dividerAngle(float horizontal, float vertical) const;  // by the offset of the first player from the second
    float updateSideDividerAngle();
    void updateSplitScreen();
    void updateHeightOffsets();
    void setScreenSplit(bool state);
    void updateSecondPlayerTexture();

    ref<texture> secondPlayerTexture;
};
