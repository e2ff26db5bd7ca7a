#pragma once
#include "platform/input/devices.h"
#include "platform/scene/component.h"

class uiImage;
class uiRect;

/// An analogue stick on the screen. It hangs on the area in which a finger takes hold of it; base and stick are elements
/// below that area. Without them it is an invisible pad.
class touchJoystick : public component {
public:
    float dragDistance = 1;     ///< How far from its base the stick goes: pixels on a screen of the size that the canvas is laid out for.
    bool snapsToFinger = true;  ///< Base and stick jump to where the finger goes down.
    /// The base comes along once the finger is one and a half times as far, so that pulling back soon turns round. One that rests near it pushes nothing.
    bool followsThumb = false;
    bool hideOnRelease = false;
    bool touchPad = false;  ///< The axis is the finger's movement since the last frame, not the stick's position.
    float touchPadHorizontalExtraValue = 1, touchPadVerticalExtraValue = 1;  ///< Multiply that movement.
    bool showJoystick = false;
    bool useChaneColor = false;  ///< Its colours tell whether a finger holds it.
    float changeColorSpeed = 10;
    color regularBaseColor, regularStickColor, pressedBaseColor, pressedStickColor;
    ref<sceneObject> stickBase, stick;
    ref<uiRect> baseRectTransform, stickRectTransform;  ///< Of the two, like the next: found at the start.
    ref<uiImage> baseRenderer, stickRenderer;

    vector2 currentAxisValue;      ///< -1..1; a pad's is not bounded.
    vector2 currentTouchPosition;  ///< Where the finger went down.
    bool touching = false;         ///< A finger holds it.
    int currentFingerId = -1;      ///< Which one.
    bool hoveringJoystick = false;
    bool buttonColorVisible = true;  ///< An invisible one works, too.
    bool touchPlatform = false;
    bool touchingPreviously = false, adjustinColors = false, firstTouchActive = false;  ///< Where the fading of its colours stands.
    vector2 originalStickPosition, originalBasePosition;                                ///< Anchored: where they rest.

    static bool checkTouchPlatform();             ///< The game runs on a phone.
    static touchRecord convertMouseIntoFinger();  ///< Finger 11.

    /// With true a finger that goes down in this frame takes hold of it. Its own pointer events do that by themselves.
    void setHoverState(bool state);

    vector2 GetAxis() const { return currentAxisValue; }

    vector2 getRawAxis() const;  ///< The sign of each component.

    bool touchJoystickIsPressed() const { return touching; }

    void setTouchPadState(bool state) { touchPad = state; }

    void setSnapsToFingerState(bool state) { snapsToFinger = state; }

    void setHideOnReleaseState(bool state) { hideOnRelease = state; }

    void setShowJoystickState(bool state);
    void setJoystickColorVisibleState(bool state);

protected:
    void start() override;
    void frame() override;

    void switchedOn() override { resumePending = true; }

    void switchedOff() override;  ///< Lets go: nobody may run on because the controls are hidden.
    void pointerEntered(const pointerInfo&) override;
    void pointerDown(const pointerInfo&) override;
    void pointerLeft(const pointerInfo&) override;

private:
    void beginTouch(const touchRecord&);
    void resumeTouch();
    void fingerTouching(bool state);
    void moveJoystick();
    void resetJoystickPosition();
    void setJoystickColors();
    void setImagesShown(bool state);
    vector2 basePosition() const;
    float dragRadius() const;    // in pixels
    vector2 previousPosition;    // of the finger, in the last frame
    bool awaitsSwipe = false;    // began on a button above the pad: it turns nothing before it swipes
    bool resumePending = false;  // just switched on: look for a thumb
};
