/*
 * Turns pointer events into flags that others can poll: `pressed` for as long as the button is
 * down, and one flag each for going down and coming up, which a routine clears in the next frame.
 * A short tap can latch the button until another one releases it. Colour changes run beside this
 * as a fade that follows the pressed state.
 */
#include "input/touch/touchButtonListener.h"
#include "blocks/pointerTouches.h"
#include "platform/ui/pointerInfo.h"
#include "platform/ui/uiImage.h"

void touchButtonListener::start() {
    if (changeColorOnPress && useCurrentColorForRelease && buttonIcon) currentColorForRelease = buttonIcon->color;
}

void touchButtonListener::switchedOff() {
    // nobody will tell it that the finger has gone
    if ((pressed || colorTransition.running()) && changeColorOnPress && buttonColorVisible) {
        colorTransition.stop();
        if (buttonIcon) buttonIcon->setColor(colorOf(false));
    }
    // Everything ends silently here: `pressedUp` is cleared, not raised, so a hidden button does
    // not report a release.
    pressedDown = pressedUp = pressed = latched = false;
}

void touchButtonListener::pointerDown(const pointerInfo& pointer) {
    currentFingerId = pointer.finger;
    // The finger is already noted above, so lifting it passes the check in `pointerUp` and
    // releases the button.
    if (latched) return;  // this tap ends it
    pressedAt = gameTime().realTime;
    pressedDown = pressed = true;
    if (changeColorOnPress) changeColor(true);
    downFlagReset = clearNextFrame(&touchButtonListener::pressedDown);
}

void touchButtonListener::pointerUp(const pointerInfo& pointer) {
    if (pointer.finger != currentFingerId) return;  // another one has it
    constexpr double maxTapTime = 0.25;
    // A tap of 0.1 s latches and `pressed` stays true; the next tap finds it latched and releases.
    // After 0.25 s or more it releases at once.
    if (staysDownAfterTap && pressed && !latched && gameTime().realTime - pressedAt < maxTapTime) latched = true;
    else release();
}

void touchButtonListener::setStaysDownAfterTapState(bool state) {
    staysDownAfterTap = state;
    if (!state && latched) release();
}

void touchButtonListener::tap() {
    // This includes a latched button, which still counts as pressed.
    if (pressed) return;
    simulatedTapFrame = gameTime().frame;
    pressedDown = true;
    downFlagReset = clearNextFrame(&touchButtonListener::pressedDown);
    // Both flags are up in the same frame, while `pressed` stays false throughout.
    release();
}

void touchButtonListener::release() {
    latched = false;
    pressedUp = true;
    pressed = false;
    if (changeColorOnPress) changeColor(false);
    upFlagReset = clearNextFrame(&touchButtonListener::pressedUp);
}

// Pointers come before everything else of a frame, so all who ask in this frame see the flag, whatever their turn.
routine touchButtonListener::clearNextFrame(bool touchButtonListener::*flag) {
    co_await nextFrame();
    this->*flag = false;
}

void touchButtonListener::checkTouchID() {
    for (const touchRecord& currentTouch : pointerTouches())
        if (currentTouch.phase == touchPhase::Began) currentFingerId = currentTouch.fingerId;
}

color touchButtonListener::colorOf(bool isPressed) const {
    return isPressed ? pressColor : useCurrentColorForRelease ? currentColorForRelease : releaseColor;
}

void touchButtonListener::changeColor(bool isPressed) {
    if (buttonColorVisible) colorTransition = changeColorRoutine(isPressed);
}

routine touchButtonListener::changeColorRoutine(bool isPressed) {
    const color target = colorOf(isPressed);
    while (buttonIcon && !(buttonIcon->color() == target)) {
        // Each step covers a share of what remains: at speed 10 a frame of 0.02 s takes a fifth of
        // it.
        buttonIcon->setColor(lerp(buttonIcon->color(), target, frameTime() * colorChangeSpeed));
        co_await nextFrame();
    }
}

void touchButtonListener::setButtonColorVisibleState(bool state) {
    if (!buttonIcon) return;
    buttonColorVisible = state;
    colorTransition.stop();
    // Set at once, without a fade, to the colour that fits the present state.
    if (state && changeColorOnPress) buttonIcon->setColor(colorOf(pressed));  // it stood still while hidden
    buttonIcon->setAlpha(state ? releaseColor.a : 0);
    for (transform* part : std::vector(object().transform.children())) part->object().setActive(state);  // its caption
}

void touchButtonListener::setButtonIconComponent() { buttonIcon = object().get<uiImage>(); }
