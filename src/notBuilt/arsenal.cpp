// Not built yet: whoever builds a thing deletes its line here.
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/meleeAttackInfo.h"

void grabPhysicalObjectMeleeAttackSystem::setMainObjectColliderEnabledState(bool) {}
void grabPhysicalObjectMeleeAttackSystem::checkEventOnThrow(bool) {}
void grabPhysicalObjectMeleeAttackSystem::checkEventOnReturn(bool) {}
void grabPhysicalObjectMeleeAttackSystem::checkEventWhenKeepingOrDrawingMeleeWeapon(bool) {}
