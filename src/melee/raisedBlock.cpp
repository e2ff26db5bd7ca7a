/*
 * Passes a block on to the character's health and remembers that health while the block is up, so
 * that later changes and the lowering reach the same one.
 */
#include "melee/raisedBlock.h"
#include "damage/health.h"
#include <utility>

void raisedBlock::raise(const ref<health>& characterHealth, const blockSettings& settings) {
    health_ = characterHealth;
    if (!health_) return;
    health_->setBlockDamageActiveState(true);
    health_->setBlockDamageProtectionAmount(settings.protection);
    health_->setBlockDamageRangleAngleState(settings.useMaxBlockRangeAngle, settings.maxBlockRangeAngle);
    health_->setHitReactionBlockIDValue(settings.blockID);
}

void raisedBlock::lower() {
    // Emptied before the calls, so a second lower() does nothing. Protection and angle keep their
    // values; the next raise() writes both anew.
    const ref<health> previous = std::exchange(health_, {});
    if (!previous) return;
    previous->setBlockDamageActiveState(false);
    previous->setHitReactionBlockIDValue(-1);
}

// Does nothing while no block is up, and lasts until the next raise() sets its own amount.
void raisedBlock::setProtection(float newValue) {
    if (health_) health_->setBlockDamageProtectionAmount(newValue);
}

void raisedBlock::setBlockID(int newValue) {
    if (health_) health_->setHitReactionBlockIDValue(newValue);
}
