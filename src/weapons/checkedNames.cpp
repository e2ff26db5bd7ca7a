/*
 * Pairs the data fields that define names with the fields and calls that refer to them, for
 * firearms, attachments and decals. The static objects are built without any call from here. Their
 * paths are plain strings, so the compiler does not notice a renamed member.
 */
#include "platform/scene/loading.h"

/// `--check-data` tells a firearm that nobody can carry.
static const checkedNames firearms({"playerWeaponSystem.weaponSettings.Name"},
    {"playerWeaponsManager.weaponToStartName", "playerWeaponsManager.rightWeaponToStartName", "playerWeaponsManager.leftWeaponToStartName", "playerWeaponsManager.enableWeaponByName()", "playerWeaponsManager.changeCurrentWeaponByName()", "playerWeaponsManager.changeCurrentWeaponByNameCheckingIfReady()",
     "playerWeaponsManager.setWeaponByName()", "playerWeaponsManager.setWeaponToStartGame()", "changePlayerStateOnTriggerSystem.weaponNameToDraw"});
static const checkedNames attachments({"weaponAttachmentSystem.attachmentInfoList.attachmentPlaceInfoList.Name"}, {"weaponAttachmentPickup.attachmentName"});
static const checkedNames decals({"decalManager.impactListInfo.name"}, {"decalTypeInformation.impactDecalName", "decalTypeInformation.setNewDecalType()"});
