#include "npc/brain/findObjectivesSystem.h"
#include "npc/combat/AIMeleeCombatSystemBrain.h"
#include "npc/combat/closeCombatAIBehavior.h"
#include "npc/combat/meleeAIBehavior.h"
#include "npc/combat/powersAIBehavior.h"
#include "npc/combat/weaponsAIBehavior.h"
#include "platform/scene/checkedScenes.h"

// `--check-data` tells a fighter who stands there, and a stroller who doesn't stroll.

static bool isHarmless(const findObjectivesSystem& brain) {
    using type = AIAttackType;
    switch (brain.attackType) {
    case type::weapons: return !brain.mainWeaponAIBehavior;
    case type::powers: return !brain.mainPowerAIBehavior;
    case type::melee: return !brain.mainMeleAIBehavior;
    case type::closeCombat: return !brain.mainCloseCombatAIBehavior;
    case type::none: break;
    }
    return false;
}
static bool choosesNoBlow(const blowRhythm& its) { return !its.makeFullCombos && !its.useRandomAttack && !its.useAlwaysSameAttackType && !its.alternateAttackTypes; }
static const checkedParts fighters[] = {
    {isHarmless, "attackType: he fights nobody without the behaviour for it: mainWeaponAIBehavior, mainPowerAIBehavior, mainMeleAIBehavior or mainCloseCombatAIBehavior"},
    {[](const weaponsAIBehavior& its) { return !its.mainAIFireWeaponsSystemBrain; }, "its way to fight does nothing: say mainAIFireWeaponsSystemBrain"},
    {[](const powersAIBehavior& its) { return !its.mainOtherPowers; }, "its way to fight does nothing: say mainOtherPowers"},
    {[](const meleeAIBehavior& its) { return !its.mainAIMeleeCombatSystemBrain; }, "its way to fight does nothing: say mainAIMeleeCombatSystemBrain"},
    {[](const closeCombatAIBehavior& its) { return !its.mainAICloseCombatSystemBrain; }, "its way to fight does nothing: say mainAICloseCombatSystemBrain"},
    {choosesNoBlow, "he never strikes: say \"makeFullCombos\": true, or which blow by \"useRandomAttack\", \"useAlwaysSameAttackType\" or \"alternateAttackTypes\""},
    {[](const AIMeleeCombatSystemBrain& its) { return !its.attackEnabled; }, "he never strikes without \"attackEnabled\": true"},
    {[](const findObjectivesSystem& brain) { return brain.wanderEnabled && brain.wanderPositionRange.y <= 0; }, "he strolls nowhere: say his wanderPositionRange"},
};
