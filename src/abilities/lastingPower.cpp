#include "abilities/lastingPower.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"

/// Powers hang on the character or below.
static std::vector<ref<lastingPower>> powersOf(const component& part) {
    const auto who = part.object().getAbove<playerController>();
    return (who ? who->object() : part.object()).allBelow<lastingPower>(true);
}
void cancelOtherBodyPowers(const component& power) {
    const auto self = dynamic_cast<const lastingPower*>(&power);
    for (const auto& other : powersOf(power)) if (other.get() != self && other->movesBody()) other->cancel();
    const auto who = power.object().getAbove<playerController>();
    if (who && who->gravityManager) who->gravityManager->disableGravityPowerIfOnAir();     // no hovering on
    if (who) who->roseToAim = false;                    // no crouching again afterwards
}
void cancelPowers(const component& anyPart) { for (const auto& power : powersOf(anyPart)) if (power) power->cancel(); }
