#include "tests/devices/seat.h"
#include "character/locomotion/playerControllerHeld.h"

void seat::occupy(bool state) {
    isOccupied = state;
    const auto body = user ? user->get<playerController>() : nullptr;
    if (body) state ? body->hold(playerController::held::usingDevice, this) : body->letGo(playerController::held::usingDevice, this);
}
