#include "input/touch/touchJoystick.h"

bool touchJoystick::checkTouchPlatform() { return isTouchPlatform(); }

static float sign(float f) { return f > 0 ? 1.f : f < 0 ? -1.f : 0.f; }
vector2 touchJoystick::getRawAxis() const { return {sign(currentAxisValue.x), sign(currentAxisValue.y)}; }
touchRecord touchJoystick::convertMouseIntoFinger() {
    const touchPhase phase = keyWentDown(keyCode::Mouse0) ? touchPhase::Began : keyWentUp(keyCode::Mouse0) ? touchPhase::Ended : touchPhase::Moved;
    return {phase, 11, mousePosition()};
}
