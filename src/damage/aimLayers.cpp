#include "platform/scene/requiredLayers.h"

/// `--check-data` reports what aims or strikes but leaves out a layer that can be hit.
static const requiredLayers aims("Can Be Hit",
        {"playerWeaponSystem.layer", "weaponSystem.layer", "laserAttachment.layer", "playerWeaponsManager.targetToDamageLayer",
                "simpleWeaponSystem.layer", "simpleWeaponSystem.targetToDamageLayer", "vehicleWeaponSystem.layer", "vehicleLaser.layer",
                "otherPowers.layerToDamage", "otherPowers.shootsettings.targetToDamageLayer", "laserVisionSystem.mainLayermask",
                "laserPlayer.layer", "playerShieldSystem.layerToDamage", "AITurret.layer", "AITurret.layerToDamage", "enemyLaser.layer",
                "laserDevice.layer", "laserConnector.layer", "closeCombatSystem.layerMaskToDamage", "hitCombat.layerMask",
                "grabbedObjectMeleeAttackSystem.throwObjectsLayerToCheck", "grabObjects.throwObjectsLayerToCheck",
                "grabObjectsPowerSystem.layerToDamage", "attrackObjectsSystem.layerToDamage", "gravityGun.throwObjectsLayerToCheck"});
