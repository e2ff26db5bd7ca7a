// Deleted by whoever builds these: what places in a level change about a player.
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/powers/otherPowers.h"
#include "camera/playerCamera.h"
#include "weapons/manager/playerWeaponsManager.h"

// Logs the name of each requested player setting and then drops the request. All the members below
// go through this one helper, which puts a fixed prefix before the text it gets; being static, it
// can't clash with a function of the same name in another source file. The text must be a valid,
// non-null C string, because it is appended to a std::string.
static void notBuilt(const char* what) { logInformation(std::string("not built yet: ") + what); }

void otherPowers::setCurrentPowerByName(const std::string&) { notBuilt("otherPowers.setCurrentPowerByName"); }
void playerAbilitiesSystem::setCurrentAbilityByName(const std::string&) { notBuilt("playerAbilitiesSystem.setCurrentAbilityByName"); }
void playerCamera::setLookAtTargetEnabledStateDuration(bool, float, bool) { notBuilt("playerCamera.setLookAtTargetEnabledStateDuration"); }
void playerCamera::setLookAtTargetStateManual(bool, ref<transform>) { notBuilt("playerCamera.setLookAtTargetStateManual"); }
void playerCamera::setOriginalUseLookTargetIconValue() { notBuilt("playerCamera.setOriginalUseLookTargetIconValue"); }
void playerCamera::setOriginalmaxDistanceToFindTargetValue() { notBuilt("playerCamera.setOriginalmaxDistanceToFindTargetValue"); }
// The log names the member but not the weapon asked for, so requests for two weapons give the same
// line.
void playerWeaponsManager::selectWeaponByName(const std::string&, bool) { notBuilt("playerWeaponsManager.selectWeaponByName"); }
