#pragma once
#include "platform/scene/component.h"

class uiImage;

/// A button on the screen that stands for an input action. The table of actions reads its flags; its icon fades while it
/// is pressed.
class touchButtonListener : public component {
public:
    bool changeColorOnPress = false;
    color releaseColor, pressColor;
    float colorChangeSpeed = 10;
    bool useCurrentColorForRelease = false;  ///< The icon's colour at the start, instead of `releaseColor`.
    ref<uiImage> buttonIcon;
    bool staysDownAfterTap = false;  ///< Until the next one: a thumb is free for another button. Held longer, it comes up with the finger.

    bool pressedDown = false, pressedUp = false;  ///< Since this frame or the last one.
    bool pressed = false;
    bool buttonColorVisible = true;  ///< An invisible one works, too.
    int currentFingerId = -1;        ///< That pressed it last.
    color currentColorForRelease;
    routineSlot colorTransition;

    void checkTouchID();  ///< Takes the finger that went down in this frame, wherever.

    int getCurrentFingerId() const { return currentFingerId; }

    void setButtonColorVisibleState(bool state);
    void setButtonIconComponent();  ///< Takes the picture on its own object.
    void setStaysDownAfterTapState(bool state);
    void tap();  ///< As a short touch does, without a finger.

    bool isTapped() const { return simulatedTapFrame == gameTime().frame; }  ///< In this frame.

    bool isLatched() const { return latched; }  ///< Without a finger.

protected:
    void start() override;
    void switchedOff() override;  ///< Nobody holds it any more.
    void pointerDown(const pointerInfo&) override;
    void pointerUp(const pointerInfo&) override;

private:
    void release();
    routine clearNextFrame(bool touchButtonListener::*flag);
    color colorOf(bool isPressed) const;
    void changeColor(bool isPressed);
    routine changeColorRoutine(bool isPressed);
    routineSlot downFlagReset, upFlagReset;
    double pressedAt = 0;  // in real time
    bool latched = false;
    std::uint64_t simulatedTapFrame = 0;
};
