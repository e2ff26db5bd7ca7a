#include "ui/targets/pointOverTarget.h"
#include "character/locomotion/playerController.h"

vector3 pointOverTarget(const transform& target, vector3 offset) {
    const bool isCharacter = bool(target.object().get<playerController>());
    return target.position() + (isCharacter ? rotation::between(vector3::up, target.up()) * offset : offset);
}
