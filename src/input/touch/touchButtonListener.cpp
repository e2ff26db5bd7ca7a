#include "input/touch/touchButtonListener.h"
#include "blocks/pointers.h"
#include "platform/ui/pointerInfo.h"
#include "platform/ui/uiImage.h"

void touchButtonListener::start() {
    if (changeColorOnPress && useCurrentColorForRelease && buttonIcon) currentColorForRelease = buttonIcon->color;
}
void touchButtonListener::switchedOff() {
    if ((pressed || colorTransition.running()) && changeColorOnPress && buttonColorVisible) {  // nobody will tell it that the finger has gone
        colorTransition.stop();
        if (buttonIcon) buttonIcon->setColor(colorOf(false));
    }
    pressedDown = pressedUp = pressed = keptDown = false;
}

void touchButtonListener::pointerDown(const pointerInfo& pointer) {
    currentFingerId = pointer.finger;
    if (keptDown) return;                      // this tap ends it
    wentDownAt = gameTime().realTime;
    pressedDown = pressed = true;
    if (changeColorOnPress) changeColor(true);
    downRoutine = endWithFrame(&touchButtonListener::pressedDown);
}
void touchButtonListener::pointerUp(const pointerInfo& pointer) {
    if (pointer.finger != currentFingerId) return;         // another one has it
    constexpr double tap = 0.25;
    if (staysDownAfterTap && pressed && !keptDown && gameTime().realTime - wentDownAt < tap) keptDown = true;
    else comeUp();
}
void touchButtonListener::setStaysDownAfterTapState(bool state) {
    staysDownAfterTap = state;
    if (!state && keptDown) comeUp();
}
void touchButtonListener::tap() {
    if (pressed) return;
    tappedIn = gameTime().frame;
    pressedDown = true;
    downRoutine = endWithFrame(&touchButtonListener::pressedDown);
    comeUp();
}
void touchButtonListener::comeUp() {
    keptDown = false;
    pressedUp = true;
    pressed = false;
    if (changeColorOnPress) changeColor(false);
    upRoutine = endWithFrame(&touchButtonListener::pressedUp);
}
// Pointers come before everything else of a frame, so all who ask in this frame see the flag, whatever their turn.
routine touchButtonListener::endWithFrame(bool touchButtonListener::*flag) {
    co_await nextFrame();
    this->*flag = false;
}
void touchButtonListener::checkTouchID() {
    for (const touchRecord& currentTouch : pointers()) if (currentTouch.phase == touchPhase::Began) currentFingerId = currentTouch.fingerId;
}

color touchButtonListener::colorOf(bool state) const { return state ? pressColor : useCurrentColorForRelease ? currentColorForRelease : releaseColor; }
void touchButtonListener::changeColor(bool state) { if (buttonColorVisible) colorTransition = changeColorRoutine(state); }
routine touchButtonListener::changeColorRoutine(bool state) {
    const color target = colorOf(state);
    while (buttonIcon && !(buttonIcon->color() == target)) {
        buttonIcon->setColor(lerp(buttonIcon->color(), target, frameTime() * colorChangeSpeed));
        co_await nextFrame();
    }
}
void touchButtonListener::setButtonColorVisibleState(bool state) {
    if (!buttonIcon) return;
    buttonColorVisible = state;
    colorTransition.stop();
    if (state && changeColorOnPress) buttonIcon->setColor(colorOf(pressed));   // nobody has changed it meanwhile
    buttonIcon->setAlpha(state ? releaseColor.a : 0);
    for (transform* part : std::vector(object().transform.children())) part->object().setActive(state);  // its caption
}
void touchButtonListener::setButtonIconComponent() { buttonIcon = object().get<uiImage>(); }
