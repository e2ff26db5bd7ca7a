#include "platform/scene/loading.h"

/// `--check-data` reports a blade that no character can keep: it would come into the hand, but not into the inventory.
static const nameReferences meleeWeapons({"meleeWeaponsGrabbedManager.meleeWeaponTemplateInfoList.Name"},
        {"grabPhysicalObjectMeleeAttackSystem.weaponName"});
static const nameReferences weaponKinds({"grabbedObjectMeleeAttackSystem.grabbedWeaponInfoList.Name"},
        {"grabPhysicalObjectMeleeAttackSystem.weaponInfoName"});
static const nameReferences combatTypes({"closeCombatSystem.combatTypeInfoList.Name"},
        {"closeCombatSystem.inputAttack()", "closeCombatSystem.useAttack()", "AICloseCombatSystemBrain.sameAttackTypeName"});
static const nameReferences surfaces({"closeCombatSystem.surfaceInfoOnMeleeAttackList.surfaceName",
                                             "grabbedObjectMeleeAttackSystem.surfaceInfoOnMeleeAttackList.surfaceName"},
        {"meleeAttackSurfaceInfo.surfaceName"});
