// Bodies to come; each goes when the real one stands.
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/manager/IKWeaponSystem.h"

bool playerWeaponsManager::isFirstPersonActive() const { return {}; }
bool playerWeaponsManager::isUsingFreeFireMode() const { return {}; }
vector3 playerWeaponsManager::getCurrentNormal() const { return vector3::up; }
bool playerWeaponsManager::canUseWeaponsInput() { return {}; }
bool playerWeaponsManager::playerIsBusy() { return {}; }
void playerWeaponsManager::setVisibleToAIState(bool state) {}
void playerWeaponsManager::setShootingState(bool state) {}
void playerWeaponsManager::disablePlayerRunningState() {}
void playerWeaponsManager::enableOrDisableGeneralWeaponCursor(bool state) {}
void playerWeaponsManager::externalForce(vector3 direction) {}
void playerWeaponsManager::setHeadBobShotShakeState(const weaponShotShakeInfo& info) {}
void playerWeaponsManager::checkShakeUpperBodyRotationRoutine(float shakeAmount, float shakeSpeed) {}
void playerWeaponsManager::checkDualWeaponShakeUpperBodyRotationRoutine(float shakeAmount, float shakeSpeed, bool isRightWeapon) {}
void playerWeaponsManager::setWeaponPartLayer(ref<sceneObject> weaponPart) {}
void playerWeaponsManager::addLocatedEnemyIcon(ref<sceneObject> target, const std::string& iconName) {}
void playerWeaponsManager::removeLocatedEnemiesIcons(ref<sceneObject> target) {}
void playerWeaponsManager::changeToNextWeaponWithAmmo() {}
void playerWeaponsManager::setWeaponRemainAmmoFromInventory(ref<playerWeaponSystem> weapon) {}
void playerWeaponsManager::useAmmoFromInventory(const std::string& ammoName, int amount) {}
void playerWeaponsManager::checkToUpdateInventoryWeaponAmmoText() {}
void playerWeaponsManager::checkToUpdateInventoryWeaponAmmoTextByWeaponNumberKey(int numberKey) {}
void playerWeaponsManager::updateAmmo() {}
void playerWeaponsManager::updateWeaponHUDInfo() {}
void playerWeaponsManager::setAttachmentPanelState(bool state) {}
void playerWeaponsManager::setAttachmentIcon(ref<texture> newIcon) {}
void playerWeaponsManager::setAttachmentPanelAmmoText(const std::string& newText) {}
void IKWeaponSystem::startRecoil(bool isThirdPersonView) {}
void IKWeaponSystem::setLastTimeMoved() {}
void IKWeaponSystem::setShotCameraNoise() {}
void IKWeaponSystem::reloadWeaponFirstPerson() {}
void IKWeaponSystem::placeMagazineInPlayerHand(ref<transform> magazine, ref<transform> place) {}
void IKWeaponSystem::checkSniperSightUsedOnWeapon(bool state) {}
void IKWeaponSystem::checkMeleeAttackShake() {}
void IKWeaponSystem::placeHolsterPositions(ref<transform> parent) {}
