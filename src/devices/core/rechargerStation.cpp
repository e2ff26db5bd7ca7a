/*
 * Heals one player at a time in its zone. The trigger calls keep the list of occupants; while
 * nobody is being healed, each frame looks for one in need and shows or hides the button
 * accordingly. healPlayer starts the healing, and frames then add health and energy until both are
 * full, the player leaves or the station is switched off, all of which end in stopHealing.
 */
#include "devices/core/rechargerStation.h"
#include "abilities/powers/otherPowers.h"
#include "blocks/playForwardOrBack.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"

void rechargerStation::start() {
    mainAudioSource = object().get<soundSource>();
    if (mainAudioSource) mainAudioSource->clip = sound;
    mainAnimation = object().get<clipPlayer>();
    buttonCollider = button->get<collider>();
    buttonCollider->setEnabled(false);
}

// Who is inside. It stays with whom it heals, whoever else comes and goes.

void rechargerStation::triggerEntered(ref<collider> c) {
    const ref<sceneObject> occupant = &c->object();
    if (!occupant->hasTag("Player") || !zoneOccupants.enter(c, occupant)) return;
    inside = true;
    // During healing the newcomer is just listed; selecting him would turn the healing over to
    // him.
    if (!healing) selectPlayer(occupant);
}

void rechargerStation::triggerLeft(ref<collider> c) {
    if (zoneOccupants.leave(c)) handlePlayerLeft(&c->object());
}

void rechargerStation::handlePlayerLeft(const ref<sceneObject>& occupant) {
    inside = !zoneOccupants.empty();
    if (healing && occupant == player) stopHealing();
}

void rechargerStation::selectPlayer(const ref<sceneObject>& occupant) {
    player = occupant;
    powerManager = occupant->get<otherPowers>();
    currentHealth = occupant->get<health>();
}

void rechargerStation::switchedOff() {
    zoneOccupants.clear();
    inside = false;
    if (healing) stopHealing();
}

void rechargerStation::healPlayer() {
    if (!inside || fullyHealed || healing) return;
    healing = true;
    // The flag stays true until the clip is sent back, so healing that starts again before then
    // does not play it forward twice.
    if (!std::exchange(playingAnimationForward, true) && mainAnimation) playForwardOrBack(*mainAnimation, animationName, true);
    if (mainAudioSource) {
        mainAudioSource->loop = true;
        mainAudioSource->play();
    }
    buttonCollider->setEnabled(false);
}

void rechargerStation::stopHealing() {
    healing = false;
    // Also set when the player left early: it bars healPlayer until offerRecharge finds somebody
    // in need.
    fullyHealed = true;
    if (mainAudioSource) mainAudioSource->loop = false;
}

void rechargerStation::frame() {
    for (const auto& occupant : zoneOccupants.removeInactive(&object())) handlePlayerLeft(occupant);
    // With the zone empty, offerRecharge is still called while the button is on, to switch it off.
    if (healing) continueHealing();
    else if (inside || buttonCollider->isEnabled()) offerRecharge();
    // The way back waits for both the end of healing and the end of the forward clip.
    if (healing || !mainAnimation || !playingAnimationForward || mainAnimation->isPlaying(animationName)) return;
    playingAnimationForward = false;
    playForwardOrBack(*mainAnimation, animationName, false);
}

void rechargerStation::continueHealing() {
    // This also refreshes the amounts compared below, so it has to come first.
    if (!needsRecharge()) return stopHealing();
    // At a healSpeed of 20, a frame of 0.05 s gives 1 point to each amount that is short; one
    // already full gets nothing.
    const float amount = frameTime() * healSpeed;
    if (healthAmount < maxHealthAmount) currentHealth->addHealth(amount);  // each frame: no numbers over the head
    if (powerAmount < maxPowerAmount) powerManager->getEnergy(amount);
}

void rechargerStation::offerRecharge() {
    for (const auto& occupant : zoneOccupants.all()) {
        // Selected before the test, because needsRecharge reads the player and his powers.
        selectPlayer(occupant);
        if (!needsRecharge()) continue;
        fullyHealed = false;
        return buttonCollider->setEnabled(true);
    }
    buttonCollider->setEnabled(false);
}

bool rechargerStation::needsRecharge() {
    healthAmount = applyDamage::getCurrentHealthAmount(player);
    maxHealthAmount = applyDamage::getMaxHealthAmount(player);
    // Without powers it is 0 of 0, which counts as full.
    powerAmount = powerManager ? powerManager->getCurrentEnergyAmount() : 0;
    maxPowerAmount = powerManager ? powerManager->getMaxEnergyAmount() : 0;
    return healthAmount < maxHealthAmount || powerAmount < maxPowerAmount;
}
