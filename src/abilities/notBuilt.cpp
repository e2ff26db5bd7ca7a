// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks.
#include "abilities/abilities/dashSystem.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/powers/armorSurfaceSystem.h"
#include "abilities/powers/otherPowers.h"
#include "abilities/powers/playerTeleportSystem.h"
#include "abilities/powers/powersAndAbilitiesSystem.h"
#include "abilities/stats/oxygenSystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "abilities/stats/playerStatsSystem.h"
#include "abilities/stats/staminaSystem.h"
#include "blocks/notBuilt.h"

using text = const std::string&;

void dashSystem::activateDashStateWithCustomDirection(vector3) {}

bool playerAbilitiesSystem::checkIfAbilitiesOnUseOrCooldown(text) { notBuilt("playerAbilitiesSystem.checkIfAbilitiesOnUseOrCooldown"); return false; }
void playerAbilitiesSystem::deactivateAllAbilites() { notBuilt("playerAbilitiesSystem.deactivateAllAbilites"); }
void playerAbilitiesSystem::enableOrDisableAbilityGroupByName(const std::vector<std::string>&, bool) { notBuilt("playerAbilitiesSystem.enableOrDisableAbilityGroupByName"); }
void playerAbilitiesSystem::inputSelectAndPressDownNewAbilityTemporally(text, bool) { notBuilt("playerAbilitiesSystem.inputSelectAndPressDownNewAbilityTemporally"); }
void playerAbilitiesSystem::inputPressUpUseCurrentAbility() { notBuilt("playerAbilitiesSystem.inputPressUpUseCurrentAbility"); }
void playerAbilitiesSystem::setCurrentAbilityByName(text) { notBuilt("playerAbilitiesSystem.setCurrentAbilityByName"); }

void armorSurfaceSystem::addProjectile(ref<projectileSystem>) { notBuilt("armorSurfaceSystem.addProjectile"); }

void otherPowers::deactivateAimMode() { notBuilt("otherPowers.deactivateAimMode"); }
void otherPowers::changeCameraToThirdOrFirstView(bool) { notBuilt("otherPowers.changeCameraToThirdOrFirstView"); }
void otherPowers::enableOrDisableIKOnPowersDuringAction(bool) { notBuilt("otherPowers.enableOrDisableIKOnPowersDuringAction"); }
void otherPowers::setActionActiveState(bool) { notBuilt("otherPowers.setActionActiveState"); }
void otherPowers::inputHoldOrReleaseShootPower(bool) { notBuilt("otherPowers.inputHoldOrReleaseShootPower"); }
void otherPowers::inputHoldShootPower() { notBuilt("otherPowers.inputHoldShootPower"); }
void otherPowers::inputSetAimPowerState(bool) { notBuilt("otherPowers.inputSetAimPowerState"); }
void otherPowers::setAimModeSide(bool) { notBuilt("otherPowers.setAimModeSide"); }
float otherPowers::getCurrentEnergyAmount() { notBuilt("otherPowers.getCurrentEnergyAmount"); return 0; }
void otherPowers::getEnergy(float) { notBuilt("otherPowers.getEnergy"); }
float otherPowers::getEnergyAmountToLimit() { notBuilt("otherPowers.getEnergyAmountToLimit"); return 0; }
float otherPowers::getMaxEnergyAmount() { notBuilt("otherPowers.getMaxEnergyAmount"); return 0; }
void otherPowers::removeEnergy(float) { notBuilt("otherPowers.removeEnergy"); }
void otherPowers::death(bool) {}
void otherPowers::enableOrDisablePowerCursor(bool) {}
void otherPowers::setCurrentPowerByName(text) { notBuilt("otherPowers.setCurrentPowerByName"); }

void playerTeleportSystem::teleportPlayer(ref<transform>, vector3, bool, bool, float, float, float, bool, bool, bool, bool, float) {}
void playerTeleportSystem::resumeIfTeleportActive() {}

void powersAndAbilitiesSystem::enableGeneralPower(text) { notBuilt("powersAndAbilitiesSystem.enableGeneralPower"); }

void oxygenSystem::addAuxOxygenAmount(float) { notBuilt("oxygenSystem.addAuxOxygenAmount"); }
void oxygenSystem::getOxygen(float) { notBuilt("oxygenSystem.getOxygen"); }
float oxygenSystem::getOxygenAmountToLimit() { notBuilt("oxygenSystem.getOxygenAmountToLimit"); return 0; }
void oxygenSystem::refillOxygen(float) { notBuilt("oxygenSystem.refillOxygen"); }

void playerExperienceSystem::getExperienceAmount(int, ref<transform>, bool, text) { notBuilt("playerExperienceSystem.getExperienceAmount"); }
void playerExperienceSystem::getSkillPoints(int) { notBuilt("playerExperienceSystem.getSkillPoints"); }
void playerExperienceSystem::setExperienceMultiplier(float, float) { notBuilt("playerExperienceSystem.setExperienceMultiplier"); }

void playerStatsSystem::addOrRemovePlayerStateAmount(text, float) { notBuilt("playerStatsSystem.addOrRemovePlayerStateAmount"); }
void playerStatsSystem::usePlayerStat(text, float) { notBuilt("playerStatsSystem.usePlayerStat"); }
void playerStatsSystem::updateStatValue(text, float) { notBuilt("playerStatsSystem.updateStatValue"); }
bool playerStatsSystem::isStatOnMaxAmount(text) { notBuilt("playerStatsSystem.isStatOnMaxAmount"); return false; }

void staminaSystem::addAuxStaminaAmount(float) { notBuilt("staminaSystem.addAuxStaminaAmount"); }
void staminaSystem::getStamina(float) { notBuilt("staminaSystem.getStamina"); }
float staminaSystem::getStaminaAmountToLimit() { notBuilt("staminaSystem.getStaminaAmountToLimit"); return 0; }
void staminaSystem::activeStaminaStateWithCustomAmount(text, float, float) {}
