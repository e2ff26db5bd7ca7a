#include "npc/brain/sleepingPeople.h"
#include "damage/applyDamage.h"
#include "npc/brain/findObjectivesSystem.h"

void sleepingPeople::wakeUp() {
    isSleepy = false;
    for (const auto& who : std::exchange(asleep, {})) if (who) who->setActive(true);
    object().setActive(true);
}
void sleepingPeople::goToSleep() { isSleepy = true; }
void sleepingPeople::frame() {
    if (!isSleepy) return;
    bool anybodyFights = false;
    for (transform* who : std::vector(object().transform.children())) {
        if (!who->object().isActive()) continue;
        const auto brain = who->object().getBelow<findObjectivesSystem>();
        if (brain && brain->isOnSpotted() && !applyDamage::checkIfDead(&brain->object())) anybodyFights = true;
        else who->object().setActive(false), asleep.push_back(&who->object());
    }
    if (anybodyFights) return;
    object().setActive(false);
    isSleepy = false;
    for (const auto& who : std::exchange(asleep, {})) if (who) who->setActive(true);     // active again together with their parent
}
