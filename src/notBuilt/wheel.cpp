// Not built yet: whoever builds a thing deletes its line here.
#include "weapons/attachments/simpleSniperSightSystem.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/IKWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "weapons/manager/weaponListManager.h"

void IKWeaponSystem::checkSniperSightUsedOnWeapon(bool) {}
void simpleSniperSightSystem::enableOrDisableSniperSight(bool) {}
void simpleSniperSightSystem::disableSniperSight() {}
void simpleSniperSightSystem::setCameraStateValues() {}
void simpleSniperSightSystem::switchedOff() {}
void weaponListManager::selectWeaponsSlots(bool) {}
void weaponListManager::setRightOrLeftWeapon(bool) {}
void weaponListManager::setTouchingMenuPanelState(bool) {}
bool weaponListManager::canBeOpened() { return {}; }
void weaponListManager::selectWeapon(std::shared_ptr<weaponSlotInfo>) {}
void weaponListManager::udpateSlotsInfo() {}
void weaponListManager::changeSlotSize(std::shared_ptr<weaponSlotInfo>, bool, float, bool) {}
void weaponListManager::playSound(ref<soundClip>) {}
void playerWeaponsManager::checkSniperSightUsedOnWeapon(bool) {}
