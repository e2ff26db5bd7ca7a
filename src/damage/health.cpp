/*
 * Sets a health up and keeps it going. `dataLoaded` and `created` work from the data: they colour
 * spots, hand multipliers to parts and remember original values. `start` then brings up effects,
 * shield and bars, and links the damage receivers through which hits on colliders get here. After
 * that `frame` either waits for resurrection or regenerates.
 */
#include "damage/health.h"
#include "damage/characterDamageReceiver.h"
#include "damage/shieldSystem.h"
#include "platform/graphics/particles.h"
#include "platform/physics/collider.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"

/// Spots show by their colour what a hit there does. What is not human takes its hits by its parts: they get the multipliers.
void health::dataLoaded() {
    for (const auto& spot : advancedSettings.weakSpots) {
        const float multiplier = spot->damageMultiplier;
        // A multiplier of 0.05 gives half blue, 10 gives half red; a spot that kills at once is
        // yellow whatever its multiplier.
        if (advancedSettings.showGizmo)
            spot->weakSpotColor = (spot->killedWithOneShoot ? color::yellow
                            : multiplier < 1                ? color{0, 0, multiplier / 0.1f}
                                                            : color{multiplier / 20, 0, 0})
                                          .withAlpha(advancedSettings.alphaColor);
        // A spot with a multiplier of 1 is skipped, so its receiver keeps the value from its own
        // data.
        if (!advancedSettings.notHuman || !spot->spotTransform || multiplier == 1) continue;
        if (const auto receiver = spot->spotTransform->object().get<characterDamageReceiver>()) receiver->damageMultiplier = multiplier;
    }
}

/// What follows from the data alone: others may hurt it, heal it or aim at it before it starts.
void health::created() {
    lastDamageTime = gameTime().time;  // regeneration waits its delay, even if it was loaded hurt
    // Health above the maximum raises the maximum instead of being cut: 150 of 100 becomes 150 of
    // 150.
    maxHealthAmount = std::max(maxHealthAmount, healthAmount);
    // Both amounts begin equal, so with 80 of 100 `getHealthAmountToLimit` returns 20.
    auxHealthAmount = healthAmount;
    for (const auto& spot : advancedSettings.weakSpots) fullSpotAmounts.push_back(spot->healhtAmountOnSpot);
    originalUseShieldState = useShield;
    originalInvincibleValue = invincible;
    originalGeneralDamageMultiplier = generalDamageMultiplier;
    if (placeToShootActive && !placeToShoot) placeToShoot = &world().create("Place To Shoot", &object())->transform;
    if (placeToShoot) originalPlaceToShootPosition = placeToShoot->localPosition();
}

void health::start() {
    // Has to come before `initializeHealthBar`, which compares this tag to tell enemies from
    // allies.
    originalTag = object().tag();
    if (damageTemplate) damageEffect = world().copy(damageTemplate, object().transform.position(), {}, &object())->getBelow<particles>();
    if (scorchMarkTemplate && !dead) scorchMarkTemplate->setActive(false);
    setShieldState(useShield);
    if (healthSlider) {
        // The maximum goes first, because the slider cuts a value above it.
        healthSlider->setMaxValue(maxHealthAmount);
        healthSlider->setValue(healthAmount);
        if (healthSliderText) healthSliderText->setText(toText(maxHealthAmount, 0));
    }
    if (!dead) initializeHealthBar();
    setUpDamageReceivers();
    updatePlayerStatesManagerMaxHealthValue();
    updateSlider(healthAmount);
}

void health::frame() {
    // Done before the check for death, so it also runs once for one that starts dead.
    if (!initialized) {
        checkEventOnHealthValueList(true);
        initialized = true;
    }
    if (dead) {
        if (resurrectAfterDelayEnabled && !pauseResurrectAfterDelay && gameTime().time > lastTimeDead + resurrectDelay)
            eventToResurrectAfterDelay();
        return;
    }
    regenerate();
    if (useShield && mainShieldSystem) mainShieldSystem->updateSliderState();
}

/// Its routines have ended with the object; one that comes back later is as vulnerable as at first.
void health::switchedOff() {
    // If its object is still active, the invincibility is left alone.
    if (temporalInvincibilityActive && !object().isActiveInScene()) endTemporalInvincibility();
}

void health::setUpDamageReceivers() {
    // Limbs get their receivers before the search, which can then find and link those below this
    // object.
    if (advancedSettings.haveRagdoll) addLimbReceivers();
    const auto receiversBelow = checkDamageReceiverOnChildrenTransform ? object().allBelow<characterDamageReceiver>(true)
                                                                       : std::vector<ref<characterDamageReceiver>>();
    for (const auto& receiver : receiversBelow) {
        receiver->setCharacter(&object(), this);
        damageReceiverList.push_back(receiver);
        if (showWeakSpotsInScannerMode && weakSpotMesh && receiver->object().get<collider>()) addWeakSpotMesh(*receiver);
    }
    // Only when the search gave nothing, or was switched off, does the object itself take the
    // hits.
    if (!receiversBelow.empty() || mainDamageReceiver) return;
    mainDamageReceiver = object().getOrAdd<characterDamageReceiver>();
    mainDamageReceiver->setCharacter(&object(), this);
}

void health::addWeakSpotMesh(const characterDamageReceiver& receiver) const {
    const transform& objectTransform = receiver.object().transform;
    const auto marker = world().copy(weakSpotMesh, objectTransform.position(), objectTransform.rotation(), &receiver.object());
    // Makes the marker follow the size of its bone, whatever scale the template has.
    marker->transform.setLocalScale(vector3::one);
    // A receiver that belongs to no weak spot leaves the marker in the template's colours.
    for (const auto& spot : advancedSettings.weakSpots)
        if (spot->spotTransform == &objectTransform)
            for (const auto& part : marker->allBelow<renderer>(true)) part->setColor(spot->weakSpotColor.withAlpha(weakSpotMeshAlphaValue));
}
