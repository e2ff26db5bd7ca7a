// What others call already and nobody has built yet. Whoever builds a thing deletes its line here; this file only shrinks.
#include "abilities/powers/armorSurfaceSystem.h"
#include "abilities/powers/otherPowers.h"
#include "abilities/powers/powersAndAbilitiesSystem.h"
#include "blocks/notBuilt.h"

using text = const std::string&;

void armorSurfaceSystem::addProjectile(ref<projectileSystem>) { notBuilt("armorSurfaceSystem.addProjectile"); }

void otherPowers::deactivateAimMode() { notBuilt("otherPowers.deactivateAimMode"); }
void otherPowers::changeCameraToThirdOrFirstView(bool) { notBuilt("otherPowers.changeCameraToThirdOrFirstView"); }
void otherPowers::enableOrDisableIKOnPowersDuringAction(bool) { notBuilt("otherPowers.enableOrDisableIKOnPowersDuringAction"); }
void otherPowers::setActionActiveState(bool) { notBuilt("otherPowers.setActionActiveState"); }
void otherPowers::inputHoldOrReleaseShootPower(bool) { notBuilt("otherPowers.inputHoldOrReleaseShootPower"); }
void otherPowers::inputHoldShootPower() { notBuilt("otherPowers.inputHoldShootPower"); }
void otherPowers::inputSetAimPowerState(bool) { notBuilt("otherPowers.inputSetAimPowerState"); }
void otherPowers::setAimModeSide(bool) { notBuilt("otherPowers.setAimModeSide"); }
void otherPowers::enableOrDisablePowerCursor(bool) {}
void otherPowers::setCurrentPowerByName(text) { notBuilt("otherPowers.setCurrentPowerByName"); }

void powersAndAbilitiesSystem::enableGeneralPower(text) { notBuilt("powersAndAbilitiesSystem.enableGeneralPower"); }
