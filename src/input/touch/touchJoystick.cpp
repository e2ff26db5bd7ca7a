#include "input/touch/touchJoystick.h"

bool touchJoystick::checkTouchPlatform() {
#ifdef __ANDROID__
    return true;
#else
    return false;
#endif
}
