#include "core/MVX_PoolingSystem.h"
#include "core/MVX_Utils.h"
#include "core/behaviours/ignoreCollisionSystem.h"
#include "platform/math/random.h"
#include "platform/physics/collider.h"
#include "weapons/firing/firingComponent.h"
#include "weapons/firing/inside/effects.h"
#include "weapons/firing/weaponShellSystem.h"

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
        const auto made = projectilesPoolEnabled ? MVX_PoolingSystem::Spawn(how.shell, port->position(), port->rotation(), maxAmountOfPoolElementsOnWeapon)
                                                 : world().copy(how.shell, port->position(), port->rotation());
        if (!made) continue;
        made->setActive(true);
        const auto& sounds = how.shellDropSoundList;
        const ref<soundClip> sound = sounds.empty() ? nullptr : sounds[randomInt(0, static_cast<int>(sounds.size()))];
        if (const auto shell = made->get<weaponShellSystem>()) shell->setShellValues(port->right() * how.shellEjectionForce * MVX_Utils::getCurrentScaleTime(), playerCollider, sound);
        if (!how.removeDroppedShellsAfterTime) continue;
        shells.push_back(made);
        if (static_cast<int>(shells.size()) <= how.maxAmountOfShellsBeforeRemoveThem) continue;
        giveBack(shells.front());
        shells.erase(shells.begin());
    }
}
void firingComponent::checkDroppedShellsRemoval(float deltaTime) {
    if (shells.empty()) return;
    destroyShellsTimer += deltaTime;
    if (destroyShellsTimer > 3) removeShells();
}
void firingComponent::removeShells() {
    for (const ref<sceneObject>& shell : shells) giveBack(shell);
    shells.clear();
    destroyShellsTimer = 0;
}
