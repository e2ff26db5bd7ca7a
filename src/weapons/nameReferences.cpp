#include "platform/scene/loading.h"

/// `--check-data` reports names that nothing bears.
static const nameReferences firearms({"playerWeaponSystem.weaponSettings.Name"},
        {"playerWeaponsManager.weaponToStartName", "playerWeaponsManager.rightWeaponToStartName",
                "playerWeaponsManager.leftWeaponToStartName", "playerWeaponsManager.enableWeaponByName()",
                "playerWeaponsManager.changeCurrentWeaponByName()", "playerWeaponsManager.changeCurrentWeaponByNameCheckingIfReady()",
                "playerWeaponsManager.setWeaponByName()", "playerWeaponsManager.setWeaponToStartGame()",
                "changePlayerStateOnTriggerSystem.weaponNameToDraw"});
static const nameReferences attachments({"weaponAttachmentSystem.attachmentInfoList.attachmentPlaceInfoList.Name"},
        {"weaponAttachmentPickup.attachmentName"});
static const nameReferences decals({"decalManager.impactListInfo.name"},
        {"decalTypeInformation.impactDecalName", "decalTypeInformation.setNewDecalType()"});
