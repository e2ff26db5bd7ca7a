#include "abilities/lastingPower.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"

/// Powers hang on the character or below.
static std::vector<ref<lastingPower>> powersOf(const component& part) {
    const auto character = part.object().getAbove<playerController>();
    return (character ? character->object() : part.object()).allBelow<lastingPower>(true);
}

void cancelMovingPowers(const component& nextMover) {
    const auto self = dynamic_cast<const lastingPower*>(&nextMover);
    for (const auto& other : powersOf(nextMover))
        if (other.get() != self && other->movesBody()) other->letGo();
    const auto character = nextMover.object().getAbove<playerController>();
    if (character && character->gravityManager) character->gravityManager->disableGravityPowerIfOnAir();  // no hovering on
    if (character) character->roseToAim = false;                                                          // no crouching again afterwards
}

void cancelLastingPowers(const component& anyPart) {
    for (const auto& power : powersOf(anyPart))
        if (power) power->letGo();
}
