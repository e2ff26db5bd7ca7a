/*
 * Turns a blow into at most one damage state and one reaction. The ways in differ in the switches
 * they obey and the flags they pass on to checkHitReaction, which raises the state, picks the best
 * entry of the list and hands its index to activateHitReactionByIndex. That applies chance and
 * waiting time, tells a perfect block from an ordinary hit and raises the events. Raising a guard
 * stores the index and time by which a perfect block is judged, so it must come before the blow.
 */
#include "melee/damageHitReactionSystem.h"
#include "character/actions/playerActionSystem.h"
#include "core/remoteEventSystem.h"

// Damage received

void damageHitReactionSystem::checkDamageReceived(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked) {
    // The blocked, unblockable and by-ID ways in do not ask for hitReactionActive.
    if (hitReactionActive) checkDamageReceivedTemporally(damageReceived, damagePosition, objectBlocked);
}

void damageHitReactionSystem::checkReactionToTriggerExternally(float damageReceived, vector3 damagePosition,
        ref<sceneObject> objectBlocked) {
    checkDamageReceived(damageReceived, damagePosition, objectBlocked);
}

void damageHitReactionSystem::checkDamageReceivedTemporally(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked) {
    // The 0 stands for the damage before blocking, which only the stamina cost reads; -1 asks for
    // a choice by category, guard and direction.
    if (hitReactionsEnabled) checkHitReaction(damageReceived, 0, damagePosition, false, false, false, objectBlocked, -1);
}

void damageHitReactionSystem::checkDamageBlocked(float damageReceived, float originalDamageAmountReceived, vector3 damagePosition,
        bool damageBlocked, ref<sceneObject> objectBlocked) {
    const bool metGuard = damageBlocked || damageReceived == 0;  // not from behind
    if (hitReactionsEnabled)
        checkHitReaction(damageReceived, originalDamageAmountReceived, damagePosition, damageBlocked, metGuard, false, objectBlocked, -1);
}

void damageHitReactionSystem::checkDamageReceivedUnblockable(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked) {
    if (hitReactionsEnabled) checkHitReaction(damageReceived, 0, damagePosition, false, false, true, objectBlocked, -1);
}

void damageHitReactionSystem::activateDamageReactionByID(float damageReceived, vector3 damagePosition, ref<sceneObject> objectBlocked,
        int damageReactionID) {
    if (hitReactionsEnabled) checkHitReaction(damageReceived, 0, damagePosition, false, false, false, objectBlocked, damageReactionID);
}

void damageHitReactionSystem::checkDamageStateTemporally(float damageReceived, bool damageBlockedByShieldSystem) {
    checkDamageState(damageBlockedByShieldSystem ? damageReceived / 2 : damageReceived);
}

void damageHitReactionSystem::checkDamageState(float damageReceived) {
    const auto findState = [&](auto&& fits) {
        const auto found =
                std::ranges::find_if(damageStateInfoList, [&](const auto& state) { return state->damageStateEnabled && fits(*state); });
        return found == damageStateInfoList.end() ? nullptr : *found;
    };
    // The first fitting state in the list wins: with ranges 0 to 10 and 10 to 50, a damage of 10
    // takes the one listed first. No damage, or damage outside the ranges, leads to the default,
    // if there is one.
    auto state = damageReceived > 0 ? findState([&](const damageStateInfo& s) {
        return s.damageStateRange.x <= damageReceived && damageReceived <= s.damageStateRange.y;
    })
                                    : nullptr;
    if (!state) state = findState([](const damageStateInfo& s) { return s.useAsDefaultState; });
    if (!state) return;
    if (showDebugPrint) logInformation(state->Name, this);
    state->eventOnDamageState();
}

// Which reaction

damageHitReactionSystem::hitDamageDirection damageHitReactionSystem::hitDirectionOf(vector3 damagePosition) const {
    const transform& character = playerControllerTransform ? *playerControllerTransform : object().transform;
    // How high it was hit says nothing of the side.
    const float angle = signedAngle(character.forward(), projectOnPlane(damagePosition - character.position(), character.up()),
                        character.up()),
                absoluteAngle = std::fabs(angle);
    // Angles run from -180 to 180, with 0 straight ahead. A blow from 30 is front, from 90 right,
    // from -90 left and from 150 backward.
    if (absoluteAngle > 135) return hitDamageDirection::backward;
    if (absoluteAngle <= 45 || absoluteAngle == 135) return hitDamageDirection::front;
    return angle < 0 ? hitDamageDirection::left : hitDamageDirection::right;
}

void damageHitReactionSystem::checkHitReaction(float damageReceived, float originalDamageAmountReceived, vector3 damagePosition,
        bool damageBlocked, bool blockDamageActive, bool unblockableDamage, ref<sceneObject> objectBlocked, int damageReactionID) {
    const bool isByID = damageReactionID >= 0;
    if (!isByID) currenthitDamageDirection = hitDirectionOf(damagePosition);
    // Comes before the choice, so the state's event is raised even if no reaction fits.
    checkDamageState(damageReceived);
    if (currentReactionCategory.empty()) currentReactionCategory = defaultCategoryReaction;
    // Starts below zero so that a reaction with minimum 0 can win. With minimums 0, 10 and 30, a
    // damage of 20 picks 10; of equal minimums the first in the list stays.
    float highestThreshold = -1;
    int bestIndex = -1;
    for (int i = 0; i < static_cast<int>(hitReactionInfoList.size()); ++i) {
        const hitReactionInfo& r = *hitReactionInfoList[i];
        if (!r.reactionEnabled) continue;
        // By ID, category, guard and direction are ignored, but the minimum still holds: if the
        // first entry with that ID needs more, the next one with it is tried.
        const bool fits = isByID ? bestIndex < 0 && r.damageReactionID == damageReactionID
                                 : r.reactionCategory == currentReactionCategory && r.reactionOnBlock == blockDamageActive
                        && (!r.reactionOnBlock || r.blockID == currentBlockID);
        if (!fits) continue;
        // A stopped blow arrives with little or no damage, so behind a guard the minimum is
        // waived. Of two guard reactions with minimums 5 and 20 whose direction fits, a fully
        // blocked blow takes the 20.
        const bool hardEnough =
                damageReceived >= r.minAmountToReceiveDamage || (blockDamageActive && (damageReceived == 0 || damageBlocked));
        if (showDebugPrint)
            logInformation(r.Name + " " + toText(damageReceived) + " " + toText(blockDamageActive) + " " + toText(damageBlocked) + " "
                            + toText(hardEnough),
                    this);
        if (!hardEnough || r.minAmountToReceiveDamage <= highestThreshold) continue;
        if (!isByID && r.damageDirection != hitDamageDirection::anyDirection && r.damageDirection != currenthitDamageDirection) continue;
        highestThreshold = r.minAmountToReceiveDamage;
        bestIndex = i;
    }
    activateHitReactionByIndex(bestIndex, damageReceived, originalDamageAmountReceived, unblockableDamage, objectBlocked);
}

void damageHitReactionSystem::activateHitReactionByIndex(int hitReactionIndex, float damageReceived, float originalDamageAmountReceived,
        bool unblockableDamage, ref<sceneObject> objectBlocked) {
    if (hitReactionIndex < 0 || hitReactionIndex >= static_cast<int>(hitReactionInfoList.size())) return;
    const auto r = currentHitReactionInfo = hitReactionInfoList[hitReactionIndex];
    // Chance and multiplier work together: 100 times 0.5 is 50, so a draw of 70 ends it, while a
    // full 100 passes every time.
    if (r->useProbabilityToActivateReaction
            && r->probabilityToActivateReaction * probabilityToActivateReactionMultiplier < static_cast<float>(randomIntBelow(0, 100)))
        return;
    if (!r->lastTimeHitReaction.hasElapsed(r->minWaitTimeToPlayHitReactionAgain)) return;
    // Stamped only now, so neither a lost draw nor a blow that came too early prolongs the wait.
    r->lastTimeHitReaction.setToNow();
    const bool canBePerfectBlock =
            !r->activateHitReactionOnPerfectBlock && !unblockableDamage && r->reactionOnBlock && r->canUsePerfectBlock;
    // With a limit of 0.5, a guard raised 0.3 seconds ago can make the block perfect; at exactly
    // 0.5 it no longer does.
    const bool isPerfectBlock = canBePerfectBlock && currentBlockIDToCheck >= 0 && lastTimeBlockActive.elapsed() < r->maxTimeToPerfectBlock;
    if (showDebugPrint)
        logInformation(r->Name + " " + toText(damageReceived) + " " + object().name + " " + toText(isPerfectBlock) + " "
                        + toText(!isPerfectBlock),
                this);

    // An event may destroy this component, so self is asked before members are touched again; r is
    // a local hold and does not depend on it.
    const ref<damageHitReactionSystem> self = this;
    if (!isPerfectBlock && useMainEventOnHitReactionFound) mainEventOnHitReactionFound();
    if (self && r->playHitAction && mainPlayerActionSystem)
        mainPlayerActionSystem->activateCustomAction(isPerfectBlock ? r->hitActionNameOnPerfectBlock : r->hitActionName);
    // A blow stopped entirely is charged by its original damage: 0 received, 40 original and a
    // multiplier of 0.5 cost 20. Perfect blocks pay as well.
    if (r->useStaminaOnBlock)
        r->eventToUseStamina((damageReceived > 0 ? damageReceived : originalDamageAmountReceived) * r->staminaToUseMultiplier);
    if (!isPerfectBlock) return r->eventOnHit();
    r->eventOnHitReactionOnPerfectBlock();
    if (self) callRemoteEvents(*r, objectBlocked);
}

void damageHitReactionSystem::callRemoteEvents(const hitReactionInfo& r, const ref<sceneObject>& attacker) {
    if (!r.useRemoteEvent || !attacker
            || (r.checkObjectsToUseRemoteEventsOnDamage && !r.layerToUseRemoteEventsOnDamage.has(attacker->layer())))
        return;
    remoteEventSystem::callEvents(attacker->get<remoteEventSystem>(), r.remoteEventNameList);
}

// The first moment of a guard

void damageHitReactionSystem::setHitReactionBlockIDValue(int newBlockID) {
    currentBlockID = newBlockID;
    // Cleared at once, so that a guard with no perfect block of its own can't use the index of the
    // last.
    const int previousIndex = std::exchange(currentBlockIDToCheck, -1);
    if (newBlockID == -1) {
        stopSetPerfectBlockDurationRoutine();
        if (previousIndex >= 0 && previousIndex < static_cast<int>(hitReactionInfoList.size()))
            shared(hitReactionInfoList[previousIndex])->eventOnDisablePerfectBlock();
        return;
    }
    for (int i = 0; i < static_cast<int>(hitReactionInfoList.size()) && currentBlockIDToCheck < 0; ++i) {
        const hitReactionInfo& r = *hitReactionInfoList[i];
        if (!r.reactionOnBlock || r.reactionCategory != currentReactionCategory || !r.canUsePerfectBlock || r.blockID != newBlockID)
            continue;
        // Each fitting reaction draws for itself until one succeeds, so several entries raise the
        // chance.
        if (r.probabilityForPerfectBlock >= static_cast<float>(randomIntBelow(0, 100))) currentBlockIDToCheck = i;
    }
    if (currentBlockIDToCheck < 0) return;
    // The hit test measures from here; the routine only raises the events that open and close the
    // window.
    lastTimeBlockActive.setToNow();
    setPerfectBlockDuration();
}

routine damageHitReactionSystem::setPerfectBlockDurationRoutine() {
    if (currentBlockIDToCheck < 0 || currentBlockIDToCheck >= static_cast<int>(hitReactionInfoList.size())) co_return;
    // Held across the wait, since the index may change meanwhile.
    const auto r = hitReactionInfoList[currentBlockIDToCheck];
    r->eventOnEnablePerfectBlock();
    co_await seconds(r->maxTimeToPerfectBlock);
    r->eventOnDisablePerfectBlock();
}
