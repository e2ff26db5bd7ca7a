#include "npc/brain/sleepingPeople.h"
#include "damage/applyDamage.h"
#include "npc/brain/findObjectivesSystem.h"

void sleepingPeople::wakeUp() {
    isSleepPending = false;
    for (const auto& character : std::exchange(deactivatedCharacters, {}))
        if (character) character->setActive(true);
    object().setActive(true);
}

void sleepingPeople::goToSleep() { isSleepPending = true; }

void sleepingPeople::frame() {
    if (!isSleepPending) return;
    bool anybodyFights = false;
    for (transform* character : std::vector(object().transform.children())) {
        if (!character->object().isActive()) continue;
        const auto brain = character->object().getBelow<findObjectivesSystem>();
        if (brain && brain->isOnSpotted() && !applyDamage::checkIfDead(&brain->object())) anybodyFights = true;
        else character->object().setActive(false), deactivatedCharacters.push_back(&character->object());
    }
    if (anybodyFights) return;
    object().setActive(false);
    isSleepPending = false;
    // active again together with their parent
    for (const auto& character : std::exchange(deactivatedCharacters, {}))
        if (character) character->setActive(true);
}
