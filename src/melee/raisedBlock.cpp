#include "melee/raisedBlock.h"
#include "damage/health.h"
#include <utility>

void raisedBlock::raise(const ref<health>& guarded, const terms& how) {
    guarded_ = guarded;
    if (!guarded_) return;
    guarded_->setBlockDamageActiveState(true);
    guarded_->setBlockDamageProtectionAmount(how.protection);
    guarded_->setBlockDamageRangleAngleState(how.useMaxBlockRangeAngle, how.maxBlockRangeAngle);
    guarded_->setHitReactionBlockIDValue(how.blockID);
}
void raisedBlock::lower() {
    const ref<health> guarded = std::exchange(guarded_, {});
    if (!guarded) return;
    guarded->setBlockDamageActiveState(false);
    guarded->setHitReactionBlockIDValue(-1);
}
void raisedBlock::setProtection(float newValue) { if (guarded_) guarded_->setBlockDamageProtectionAmount(newValue); }
void raisedBlock::setBlockID(int newValue) { if (guarded_) guarded_->setHitReactionBlockIDValue(newValue); }
