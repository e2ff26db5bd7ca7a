#include "core/behaviours/ignoreCollisionSystem.h"
#include "platform/math/random.h"
#include "platform/physics/collider.h"
#include "weapons/firing/firingComponent.h"

void firingComponent::useAmmo(int amount) {
    settings().removeRounds(amount);
    updateAmmoDisplay();
}

void firingComponent::checkRemainAmmo() {
    if (usesAmmo()) removeLoadedFromInventory(settings().refill(magazineCapacity()));
}

void firingComponent::removeLoadedFromInventory(int amount) {
    settings().auxRemainAmmo = settings().remainAmmo;
    if (amount > 0) removeAmmoFromInventory(amount);
    updateAmmoDisplay();
}

void firingComponent::dropMagazine() {
    const firearmSettings& info = settings();
    if (!info.clipModel || !info.positionToDropClip) return;
    const auto dropped = world().copy(info.clipModel, info.positionToDropClip->position(), info.positionToDropClip->rotation());
    dropped->setActive(true);
    if (const auto ignoring = dropped->get<ignoreCollisionSystem>()) ignoring->activateIgnoreCollision(playerCollider);
    else if (const auto magazineCollider = dropped->get<collider>(); magazineCollider && playerCollider)
        magazineCollider->ignore(playerCollider);
}

void firingComponent::createShells() {
    shellCreated = true;
    if (settings().useShellDelay) run(createShellsWithDelay());  // each shot has its own, however fast they follow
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
    const firearmSettings& info = settings();
    if (!info.shell) return;
    for (const ref<transform>& port : info.shellPosition) {
        if (!port) continue;
        const auto& sounds = info.shellDropSoundList;
        const ref<soundClip> sound = sounds.empty() ? nullptr : sounds[randomIntBelow(0, static_cast<int>(sounds.size()))];
        shells.eject({info.shell, port, port->right() * info.shellEjectionForce, playerCollider, sound,
                projectilesPoolEnabled ? maxAmountOfPoolElementsOnWeapon : 0,
                info.removeDroppedShellsAfterTime ? info.maxAmountOfShellsBeforeRemoveThem : -1});
    }
}
