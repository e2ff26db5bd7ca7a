/*
 * Gives stats, abilities, strength, space, experience, money and powers to whoever passed the
 * test. The player-only kinds share one confirmation: effect, message, removal. General, money and
 * power pickups have their own, because they treat storage, messages or other characters
 * differently.
 */
#include "inventory/pickups/progressionPickups.h"
#include "abilities/powers/powersAndAbilitiesSystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "core/playerComponentsManager.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"
#include "inventory/pickups/pickUpObject.h"

using components = playerComponentsManager;

bool generalPickup::checkIfCanBePicked() {
    if (storePickupOnInventory) return tryStoreInInventory();
    // Empties the pickup while noting its amount: 5 becomes amountTaken 5 and amount 0, so
    // removeOrLeaveRest() later removes it.
    amountTaken = std::exchange(mainPickupObject->amount, 0);
    return canPickCurrentObject = true;
}

void generalPickup::confirmTakePickup() {
    // When a vehicle takes it, the player set along with it receives the effect.
    const ref<sceneObject> character = finderIsCharacter ? npc : player;
    if (!storePickupOnInventory) {
        const auto stats = partOf(character, &components::mainPlayerStatsSystem);
        const auto events = partOf(character, &components::mainRemoteEventSystem);
        // The loop runs over a copy of the list, so it stays valid if a remote event changes
        // statInfoList meanwhile.
        if (stats)
            for (const auto& stat : std::vector(statInfoList)) {
                stats->addOrRemovePlayerStateAmount(stat->Name, stat->amountToAdd);
                if (stat->useRemoteEvent) remoteEventSystem::callEvents(events, stat->remoteEventList);
            }
        checkIfEnableAbilitiesOnTakePickup(character);
        checkIfActivateAbilitiesOnTakePickup(character);
    }
    announcePickup(pickupName + " x " + toText(amountTaken) + (storePickupOnInventory ? " Stored" : ""));
    checkIfUseInventoryObjectWhenPicked();
    // A stored pickup may still hold what the inventory didn't take, and then it stays.
    removeOrLeaveRest();
}

// The effect comes first because it may rewrite amountTaken, which the message reads; removal
// comes last because the announcement still needs the pickup.
void playerOnlyPickup::confirmTakePickup() {
    applyEffect();
    announcePickup(defaultMessage());
    removePickup();
}

void grabObjectsStrengthPickup::applyEffect() { applyDamage::increaseStrengthAmountAndUpdateStat(static_cast<float>(amountTaken), player); }

void inventoryWeightBagPickup::applyEffect() { applyDamage::increaseInventoryBagWeight(static_cast<float>(amountTaken), player); }

void inventoryExtraSpacePickup::applyEffect() { applyDamage::addInventoryExtraSpace(player, amountTaken); }

void skillPointPickup::applyEffect() { applyDamage::setSkillPoints(static_cast<float>(amountTaken), player); }

void experiencePickup::applyEffect() {
    // the message shows it, too
    if (useExperienceRandomRange) amountTaken = roundToInt(randomFloat(experienceRandomRange.x, experienceRandomRange.y));
    applyDamage::setExperience(static_cast<float>(amountTaken), player, &object().transform, false, {});
}

// Strength and duration come from the two fields, not from the pickup's amount.
void experienceMultiplierPickup::applyEffect() {
    applyDamage::setExperienceMultiplier(experienceMultiplierAmount, player, experienceMultiplierDuration);
}

// Plays the sound without a message from here. The range goes along with the amount, so no number
// is rolled in this method.
void moneyPickup::confirmTakePickup() {
    applyDamage::setMoney(static_cast<float>(amountTaken), player, useMoneyRandomRange, moneyRandomRange);
    mainPickupObject->playPickupSound();
    removePickup();
}

bool powerPickup::checkIfCanBePicked() {
    const ref<sceneObject> character = finderIsCharacter ? npc : finderIsPlayer ? player : ref<sceneObject>(&object());
    // Looked up anew on each test, and cleared if there is none, so the confirmation never acts on
    // an earlier finder's powers.
    powersAndAbilitiesManager = character ? character->getBelow<powersAndAbilitiesSystem>() : nullptr;
    return canPickCurrentObject = bool(powersAndAbilitiesManager);
}

void powerPickup::confirmTakePickup() {
    if (powersAndAbilitiesManager && (finderIsPlayer || finderIsCharacter)) powersAndAbilitiesManager->enableGeneralPower(powerName);
    // A character other than the player gets the power with just the sound.
    if (finderIsPlayer) announcePickup(powerName + " Activated");
    else mainPickupObject->playPickupSound();
    removePickup();
}
