#include "platform/scene/loading.h"

/// `--check-data` tells a blade that no character can keep: it would come into the hand, but not into the pockets.
static const checkedNames blades({"meleeWeaponsGrabbedManager.meleeWeaponTemplateInfoList.Name"}, {"grabPhysicalObjectMeleeAttackSystem.weaponName"});
static const checkedNames kinds({"grabbedObjectMeleeAttackSystem.grabbedWeaponInfoList.Name"}, {"grabPhysicalObjectMeleeAttackSystem.weaponInfoName"});
static const checkedNames combos({"closeCombatSystem.combatTypeInfoList.Name"}, {"closeCombatSystem.inputAttack()", "closeCombatSystem.useAttack()", "AICloseCombatSystemBrain.sameAttackTypeName"});
static const checkedNames surfaces({"closeCombatSystem.surfaceInfoOnMeleeAttackList.surfaceName", "grabbedObjectMeleeAttackSystem.surfaceInfoOnMeleeAttackList.surfaceName"},
    {"meleeAttackSurfaceInfo.surfaceName"});
