/*
 * Pairs tests on area data with the message for each; a test that returns true means that the area
 * has nobody to affect or nothing to do.
 */
#include "damage/areas/applyEffectOnArea.h"
#include "damage/areas/damageOrHealTrigger.h"
#include "platform/scene/checkedScenes.h"

// Both halves are needed: `canHeal` alone still counts as idle until `addAmountEnabled` or
// `removeAmountEnabled` joins it.
static bool isIdle(const damageOrHealTrigger& its) {
    const bool knowsWhat = its.canHeal || its.canRefillEnergy || its.canRefillFuel;
    return !knowsWhat || !(its.addAmountEnabled || its.removeAmountEnabled);
}
// `--check-data` tells an area that hurts or heals nobody.
static const checkedParts areas[] = {
    {[](const applyEffectOnArea& its) { return its.layerToAffect.bits == 0 && its.tagToAffectList.empty(); }, "its area affects nobody: say layerToAffect or tagToAffectList"},
    {[](const damageOrHealTrigger& its) { return !its.useWithPlayer && !its.useWithVehicles && !its.useWithCharacters; }, "it is for nobody: say \"useWithPlayer\": true, or for whom else"},
    {isIdle, "it does nothing to anybody: say whether it gives (\"addAmountEnabled\") or takes (\"removeAmountEnabled\"), and what: \"canHeal\", \"canRefillEnergy\" or \"canRefillFuel\""},
};
