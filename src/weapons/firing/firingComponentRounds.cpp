#include "core/behaviours/ignoreCollisionSystem.h"
#include "platform/math/random.h"
#include "platform/physics/collider.h"
#include "weapons/firing/firingComponent.h"

void firingComponent::useAmmo(int amount) {
    settings().take(amount);
    roundsChanged();
}
void firingComponent::checkRemainAmmo() {
    if (usesRounds()) roundsLoaded(settings().refill(capacity()));
}
void firingComponent::roundsLoaded(int amount) {
    settings().auxRemainAmmo = settings().remainAmmo;
    if (amount > 0) reserveUsed(amount);
    roundsChanged();
}
void firingComponent::dropMagazine() {
    const firearmSettings& how = settings();
    if (!how.clipModel || !how.positionToDropClip) return;
    const auto dropped = world().copy(how.clipModel, how.positionToDropClip->position(), how.positionToDropClip->rotation());
    dropped->setActive(true);
    if (const auto ignoring = dropped->get<ignoreCollisionSystem>()) ignoring->activateIgnoreCollision(playerCollider);
    else if (const auto own = dropped->get<collider>(); own && playerCollider) own->ignore(playerCollider);
}

void firingComponent::createShells() {
    shellCreated = true;
    if (settings().useShellDelay) run(createShellsWithDelay());      // each shot has its own, however fast they follow
    else createShellsAtOnce();
}
routine firingComponent::createShellsWithDelay() {
    const float wait = isFirstPersonActive() ? settings().shellDelayFirsPerson : settings().shellDelayThirdPerson;
    co_await seconds(wait);
    createShellsAtOnce();
}
void firingComponent::createShellsAtOnce() {
    if (!settings().checkToCreateShellsIfNoRemainAmmo || hasAnyAmmo()) ejectShells();
}
void firingComponent::ejectShells() {
    const firearmSettings& how = settings();
    if (!how.shell) return;
    for (const ref<transform>& port : how.shellPosition) {
        if (!port) continue;
        const auto& sounds = how.shellDropSoundList;
        const ref<soundClip> sound = sounds.empty() ? nullptr : sounds[randomInt(0, static_cast<int>(sounds.size()))];
        shells.eject({how.shell, port, port->right() * how.shellEjectionForce, playerCollider, sound, projectilesPoolEnabled ? maxAmountOfPoolElementsOnWeapon : 0,
                      how.removeDroppedShellsAfterTime ? how.maxAmountOfShellsBeforeRemoveThem : -1});
    }
}
