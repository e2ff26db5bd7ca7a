#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "tests/support/testScene.h"

class checkingData : public testScene {};

/// What a level's author gets wrong most: each slip is told with its file, object and field, and with the likely word.
TEST_F(checkingData, tellsEachSlip) {
    const std::string data = persistentFolder() + "/data";
    const auto write = [&](const std::string& file, const std::string& text) { writeFileSafely(data + "/" + file, text); };
    write("materials/wood.json", "{}");
    write("sounds/step.ogg", "");
    write("controllers/walker.json", R"({ "triggers": ["hit"], "layers": [ { "states": [ { "name": "idle" } ] } ] })");
    write("game.json", R"({ "scenes": ["slip0", "scenes/hillA.json", "scenes/hillB.json"] })");
    write("animations/wave.json",
            R"({ "length": 2, "keys": [ { "at": 1.5, "pose": "head 20" } ], "calls": [ { "operation": "setActvie" } ] })");
    for (const char* folder : {"garden", "roads"}) write(std::string("templates/") + folder + "/lamp.json", "{}");
    write("templates/asks.json",
            R"({ "simpleEventSystem": { "regularEventToCall": [ { "on": "scene:players/player", "call": "setActive" } ] } })");
    write("templates/lift.json", R"({ "tag": "moving", "children": [ { "name": "deck", "tag": "moving" } ] })");
    write("templates/spear.json", R"({ "spearProjectile": { "abilityFunctionName": "checkObjectDetected" } })");
    write("templates/dropped.json", R"({ "weaponPickup": { "weaponName": "Rilfe" } })");
    write("templates/known.json",
            R"({ "factionSystem": { "factionList": [ { "Name": "Guards" } ] }, "customAbilitySystem": { "Name": "Hide" },
        "playerWeaponSystem": { "weaponSettings": { "Name": "Rifle" } }, "playerStateSystem": { "playerStateInfoList": [ { "Name": "dizzy" } ] },
        "mapCreator": { "mapIconTypes": [ { "typeName": "Shop" } ] }, "objectiveEventSystem": { "objectiveInfoList": [ { "Name": "found" } ] }, "footStepManager": { "footSteps": [ { "Name": "Wood" } ] },
        "animator": { "controller": "walker" } })");

    const auto calls = [](const std::string& component, const std::string& operation, const std::string& with) {
        return "\"" + component + "\": {}, \"simpleEventSystem\": { \"regularEventToCall\": [ { \"call\": \"" + component + "." + operation
                + "\", \"with\": \"" + with + "\" } ] }";
    };
    const std::string with = "simpleEventSystem.regularEventToCall[0].with: there is no ";

    const struct {
        std::string written, told;
    } slips[] = {
            // nothing is told of what is sound
            {R"("template": "knwon")", "template: there is no template"},
            {R"("template": "raods/lamp")",
                    "template: there is no template \"raods/lamp\", did you mean roads/lamp?"},  // not another folder's
            {R"("boxColider": {})", "boxColider: no such component or setting, did you mean boxCollider?"},
            {R"("objectiveEventSystem": { "missionIDD": 1 })", "objectiveEventSystem.missionIDD: no such field, did you mean missionID?"},
            {R"("SetVariableBool": { "value": true })", "SetVariableBool.value: no such field; there are "},
            {R"("boxCollider": { "size": [1, -14, 1] })", "size: a box can't be smaller than nothing"},
            {R"("meshRenderer": { "mesh": "box 120 1" })", "meshRenderer.mesh: 'box 120 1' could not be read"},
            {R"("meshRenderer": { "mesh": "bxo 1 1 1" })", "meshRenderer.mesh: 'bxo 1 1 1' could not be read, did you mean 'box 1 1 1'?"},
            {R"("meshRenderer": { "mesh": "box 14x8x44" })",
                    "meshRenderer.mesh: 'box 14x8x44' could not be read: the measures of mesh box 14x8x44 are numbers"},
            {R"("template": "known", "objectiveEventSystem": { "objectiveInfoList": { "sold": {} } })",
                    "and none of this name; there are found"},
            {R"("simpleEventSystem": { "regularEventToCall": [ { "on": "garden/lamp", "call": "setActive" } ] })",
                    "there is no 'garden/lamp', did you mean 'template:garden/lamp'?"},
            {R"("tag": "movign")", "tag: nobody asks for the tag \"movign\", did you mean moving?"},
            {R"("eventTriggerSystem": { "tagNeededToTrigger": "movnig" })",
                    "tagNeededToTrigger: nobody has the tag \"movnig\", did you mean moving?"},
            {R"("eventTriggerSystem": { "eventList": [ { "functionNameList": ["setActive", "plya"] } ] })",
                    "functionNameList[1]: there is no \"plya\", did you mean play?"},
            {R"("meshRenderer": { "materials": ["wodo"] })", "meshRenderer.materials[0]: 'wodo' could not be read, did you mean 'wood'?"},
            {R"("soundSource": { "clip": "sounds/setp.ogg" })",
                    "soundSource.clip: 'sounds/setp.ogg' could not be read, did you mean 'sounds/step.ogg'?"},
            {R"("doorSystem": { "openEvent": [ { "on": "../neighbuor", "call": "setActive" } ] } }, { "name": "neighbour")",
                    "openEvent[0]: there is no '../neighbuor', did you mean '../neighbour'?"},
            {R"("objectiveEventSystem": { "eventOnObjectiveStart": [ { "call": "setActive", "with": true } ] })",
                    "eventOnObjectiveStart: counts only with \"useEventOnObjectiveStart\": true"},
            {R"("mapObjectInformation": {}, "objectiveEventSystem": { "objectiveInfoList": [ { "Name": "found", "currentMapObjectInformation": "." } ] })",
                    "currentMapObjectInformation: counts only with \"useMapObjectInformation\": true"},
            {R"("customAbilitySystem": { "timeLimit": 5 })", "customAbilitySystem.timeLimit: counts only with \"useTimeLimit\": true"},
            {R"("objectiveEventSystem": { "objectiveInfoList": [ { "Name": "found", "extraTime": 30 } ] })",
                    "extraTime: counts only with \"giveExtraTime\": true"},
            {R"("objectExperienceSystem": { "giveInventoryObjectList": true })",
                    "its list is given only with \"giveInventoryObject\": true"},
            {R"("objectExperienceSystem": { "getAbility": true, "abilityToGetName": "Hid" })",
                    "abilityToGetName: there is no \"Hid\", did you mean Hide?"},
            {R"("objectExperienceSystem": { "useMoneyRandomRange": true })", "its moneyRandomRange counts only with a moneyAmount"},
            {R"("mapObjectInformation": { "typeName": "Shopp" })",
                    "mapObjectInformation.typeName: there is no \"Shopp\", did you mean Shop?"},
            {R"("mapCreator": { "buildingList": [ { "Name": "Valey" } ] }, "children": [ { "name": "Valley", "children": [ { "name": "Building Content" } ] } ])",
                    "buildingList[0].Name: no building below is called \"Valey\", did you mean Valley?"},
            {R"("mapCreator": { "buildingList": [ { "Name": "Valley" } ] }, "children": [ { "name": "Valley", "children": [ { "name": "Building Contents" } ] } ])",
                    "Valley: a building's floors lie in its \"Building Content\", which is missing"},
            {R"("inventoryBankSystem": { "useAsVendorSystem": true })", "has nothing to sell: add { \"template\": \"managers/things\" }"},
            {R"("objectiveEventSystem": { "missionID": 3 } }, { "name": "other", "objectiveEventSystem": { "missionID": 3 })",
                    "other: objectiveEventSystem: has the missionScene and missionID of slip"},
            {R"("gameManager": { "loadEnabled": true }, "objectiveEventSystem": {})", "no saved game knows this mission"},
            {R"("template": "lift", "children": [ { "name": "deck", "template": "known" } ])",
                    "deck is a part of the template already: let that one sleep"},
            {R"("checkpointElement": { "checkpointID": 1 })", "hangs below no checkpointSystem"},
            {R"("checkpointSystem": {}, "checkpointElement": {})", "needs a checkpointID of its own"},
            {R"("checkpointSystem": {}, "children": [ { "name": "a", "checkpointElement": { "checkpointID": 1 } }, { "name": "b", "checkpointElement": { "checkpointID": 1 } } ])",
                    "/b: checkpointElement: it has the checkpointID of "},
            {R"("levelManagerIngame": { "sceneNumberToLoad": 99 })", "sceneNumberToLoad: there is no scene 99"},
            {R"("soundSource": { "clip": "step.ogg" })", "'step.ogg' could not be read, did you mean 'sounds/step.ogg'?"},
            {R"("doorSystem": { "openEvent": [ { "on": "../twin", "call": "setActive" } ] } }, { "name": "twin" }, { "name": "twin")",
                    "openEvent[0]: 2 are called \"twin\"; which one is meant?"},
            {R"("doorSystem": { "openEvent": [ { "on": "../twin/lamp", "call": "setActive" } ] } }, { "name": "twin" }, { "name": "twin")",
                    "openEvent[0]: 2 are called \"twin\"; which one is meant?"},
            {R"("dialogContentSystem": {})", "has nothing to say"},
            {R"("chestSystem": { "randomContent": true, "chestPickUpList": [ { "chestPickUpTypeList": [ { "name": "Apple", "amount": 2 } ] } ] }, "pickUpManager": {})",
                    "there is never any \"Apple\""},
            {R"("chestSystem": { "randomContent": true, "chestPickUpList": [ { "chestPickUpTypeList": [ { "name": "Apple", "amountLimits": [1, 2.9] } ] } ] }, "pickUpManager": {})",
                    "there is never any \"Apple\""},
            {R"("chestSystem": { "randomContent": true, "chestPickUpList": [ { "chestPickUpTypeList": [ { "name": "Apple", "amountLimits": [0, 1], "quantityLimits": [1, 1] } ] } ] }, "pickUpManager": {})",
                    "there is never any \"Apple\""},
            {R"("headTrack": {}, "children": [ { "name": "body", "playerComponentsManager": { "mainHeadTrack": "neck" }, "children": [ { "name": "neck", "headTrack": {} } ] } ])",
                    ": the character's own stands on "},
            {R"("boxCollider": {}, "health": {}, "children": [ { "name": "sentry", "health": {}, "playerComponentsManager": { "mainHealth": "." } } ])",
                    ""},  // on a tower
            {R"("clipPlayer": { "clips": ["wvae"] })", "clipPlayer.clips[0]: 'wvae' could not be read, did you mean 'wave'?"},
            {R"("chestSystem": {})", "stays empty: add { \"template\": \"managers/pickups\" }"},
            {R"("dialogContentSystem": { "completeDialogInfoList": [ { "dialogInfoList": [ { "dialogLineInfoList": [ { "dialogInfoIDToActivate": 7 } ] }, {}, {} ] } ] })",
                    "completeDialogInfoList[0].dialogInfoList[0].dialogLineInfoList[0].dialogInfoIDToActivate: there is no line 7; there are 0 to 2"},
            {R"("dialogContentSystem": { "completeDialogInfoList": [ { "dialogInfoList": [ { "useNexLineButton": false, "dialogLineInfoList": [ { "dialogInfoIDToActivate": 1 } ] }, { "changeToDialogInfoID": true } ] } ] })",
                    "nobody gets out of this talk"},
            {R"("dialogContentSystem": { "completeDialogInfoList": [ { "dialogInfoList": [ { "useNexLineButton": false, "dialogLineInfoList": [ { "dialogInfoIDToActivate": 1, "disableLineAfterSelect": true } ] }, { "changeToDialogInfoID": true } ] } ] })",
                    ""},  // all is answered once
            {R"("dialogContentSystem": { "completeDialogInfoList": [ { "dialogInfoList": [ { "changeToDialogInfoID": true, "eventOnDialog": [ { "call": "setActive", "with": false } ] } ] } ] })",
                    ""},
            {R"("playerStatsSystem": { "statInfoList": [ { "Name": "Money" } ] }, "dialogContentSystem": { "completeDialogInfoList": [ { "dialogInfoList": [ { "dialogLineInfoList": [ { "useStatToShowLine": true, "statName": "Mony" } ] } ] } ] })",
                    "dialogLineInfoList[0].statName: there is no \"Mony\", did you mean Money?"},
            {R"("inventoryBankSystem": { "inventoryListManagerList": [ { "inventoryObjectName": "Apple", "amount": 3 } ] })",
                    "inventoryListManagerList: counts only with \"useInventoryFromThisBank\": true"},
            {R"("objectiveEventSystem": { "secondsToComplete": 40 })", "counts only with \"useTimeLimit\": true"},
            {R"("objectiveEventSystem": { "secondsToComplete": 40, "useTimeLimit": false })", ""},
            {R"("padlockSystem": { "correctCode": "1234", "wheels": [ {}, {}, {} ] })", "correctCode: \"1234\" can't be set on 3 wheels"},
            {R"("vendorSystem": { "inventoryListManagerList": [ { "inventoryObjectName": "Apple", "amount": -3 } ] })",
                    "inventoryListManagerList[0].amount: nobody can sell -3 of \"Apple\""},
            {R"("Character": {})",
                    "thinks by a graph, and the scene has nobody who says what blows cost: add { \"template\": \"managers/minds\" }"},
            {R"("rigidBody": { "mass": -5 })", "mass: nothing weighs less than nothing"},
            {R"("simpleEventSystem": { "regularEventToCall": { "call": "activateDevice" } })",
                    "regularEventToCall: its listeners stand in a list"},
            {R"("boxCollider": {}, "setGravity": { "useWithPlayer": true })", "setGravity: nobody comes into it"},
            {R"("setGravity": { "useWithPlayer": true, "customGravityDirection": [0, 0, 1] })",
                    "setGravity.customGravityDirection: counts only with \"useCustomGravityDirection\": true"},
            {R"("setGravity": { "useCenterPoint": true })", "setGravity: it is for nobody"},
            {R"("setGravity": { "useWithPlayer": true, "useCustomGravityDirection": true })",
                    "setGravity: its customGravityDirection leads nowhere"},
            {calls("objectiveEventSystem", "addSubObjectiveComplete", "fuond"), with + "\"fuond\", did you mean found?"},
            {R"("objectiveEventSystem": { "objectiveInfoList": [ { "Name": "brought" } ] }, "simpleEventSystem": { "regularEventToCall": [ { "call": "addSubObjectiveComplete", "with": "found" } ] })",
                    with + "\"found\"; there are brought"},  // a step of another mission
            {R"("moveObjectSmoothlySystem": { "objectPositionStateInfoList": [ { "Name": "open" } ] }, "simpleEventSystem": { "regularEventToCall": [ { "call": "moveObjectToPosition", "with": "opne" } ] })",
                    with + "\"opne\", did you mean open?"},
            {R"("simpleEventSystem": { "regularEventToCall": [ { "call": "activateDevice" } ] })",
                    "regularEventToCall: nobody calls it without \"useEventsOnActivateAndDisabled\": false"},
            {R"("doorSystem": { "openEvent": [ { "call": "openDoors" } ] })",
                    "nobody calls its openEvent and closeEvent without \"useEventOnOpenAndClose\": true"},
            {R"("boxCollider": { "isTrigger": true }, "doorSystem": {})", "doorSystem: it opens to nobody"},
            {R"("boxCollider": { "isTrigger": true }, "eventTriggerSystem": { "useTagList": true, "tagList": ["Player", "vehicle"] })",
                    "eventTriggerSystem: nobody who comes sets it off"},
            {R"("boxCollider": {}, "eventTriggerSystem": { "useTagToTrigger": true, "eventList": [ {} ] })",
                    "eventTriggerSystem: nobody can walk into it"},
            {R"("eventTriggerSystem": { "eventList": [ { "sendObjectDetected": true, "eventToSendObjectDetected": [ { "call": "setActive" } ] } ] })",
                    "eventToSendObjectDetected: counts only with \"sendObjectDetectedByEvent\": true"},
            {R"("eventTriggerSystem": { "triggerEventType": "both", "eventList": [ {} ] })", "its enterEventList and exitEventList count"},
            {R"("AIWayPointPatrol": { "patrolList": [ { "name": "yard" } ] })", "a round without wayPoints leads nowhere"},
            {R"("closeCombatSystem": { "combatTypeInfoList": [ { "Name": "Kicks" } ] }, "AICloseCombatSystemBrain": { "sameAttackTypeName": "Kick" })",
                    "sameAttackTypeName: there is no \"Kick\", did you mean Kicks?"},
            {R"("remoteEventSystem": { "eventInfoList": [ { "Name": "nods" } ] }, "dialogContentSystem": { "dialogOwner": ".", "completeDialogInfoList": [ { "dialogInfoList": [ { "activateRemoteTriggerSystem": true, "remoteTriggerName": "nods" } ] } ] })",
                    "a remoteTriggerName that nobody answers"},
            {R"("remoteEventSystem": { "eventInfoList": [ { "Name": "nods", "useSceneObjectOnEvent": true } ] }, "dialogContentSystem": { "dialogOwner": ".", "completeDialogInfoList": [ { "dialogInfoList": [ { "activateRemoteTriggerSystem": true, "remoteTriggerName": "nods" } ] } ] })",
                    ""},
            {R"("dialogContentSystem": { "completeDialogInfoList": [ { "dialogInfoList": [ { "animationName": "nod", "setNewCompleteDialogID": true, "newCompleteDialogID": 1 } ] } ] })",
                    "newCompleteDialogID: there is no conversation 1; there are 0 to 0"},
            {R"("template": "known", "children": [ { "name": "dropped", "weaponPickup": { "weaponName": "Rilfe" } } ])",
                    "weaponPickup: nobody can take it"},
            {R"("chestSystem": { "chestPickUpList": [ { "chestPickUpTypeList": [ { "name": "Gun" } ] } ] }, "pickUpManager": { "mainPickUpList": [ { "pickUpTypeList": [ { "Name": "Gun", "pickUpObject": "template:dropped" } ] } ] })",
                    "chestSystem: Gun: nobody can take it"},
            {R"("inputManager": { "multiAxesList": [ { "axes": [ { "Name": "Sing" } ] } ] }, "playerInputManager": { "multiAxesList": [ { "axes": [ { "Name": "Snig" } ] } ] })",
                    "axes[0].Name: there is no \"Snig\", did you mean Sing?"},
            {R"("inputManager": { "multiAxesList": [ { "axesName": "Voice" } ] }, "playerInputManager": { "multiAxesList": [ { "axesName": "Vocie" } ] })",
                    "axesName: there is no \"Vocie\", did you mean Voice?"},
            {R"("playerWeaponSystem": { "weaponProjectile": "template:known" })", "weaponProjectile: nothing flies"},
            {R"("playerWeaponSystem": { "weaponProjectile": "template:spear" })",
                    "its abilityFunctionName counts only with the weapon's \"projectileWithAbility\": true"},
            {R"("IKWeaponSystem": { "weaponSystemManager": ".", "weaponTemplateModel": "template:dropped" }, "playerWeaponSystem": { "weaponSettings": { "Name": "Bow" } })",
                    "dropped, it is another weapon"},
            {R"("playerWeaponSystem": { "weaponProjectile": "template:spear", "weaponSettings": { "useRayCastShoot": true, "useFakeProjectileTrails": true } })",
                    "nobody sees a trail"},
            {R"("playerWeaponSystem": { "weaponSettings": { "activateLaunchParableThirdPerson": true } })", "it shows no arc"},
            {R"("lineDrawer": {}, "launchTrayectory": { "width": 0.1 })", "launchTrayectory: nobody sees it"},
            {R"("playerWeaponSystem": { "weaponSettings": { "useDownButton": true } })",
                    "its useDownButton, useHoldButton and useUpButton count only with \"weaponWithAbility\": true"},
            {R"("playerWeaponSystem": { "weaponSettings": { "useDownButton": false } })", ""},
            {R"("applyDamageOnArea": { "effectAmount": 5 })", "its area affects nobody"},
            {R"("damageOrHealTrigger": { "useWithPlayer": true, "canHeal": true })", "damageOrHealTrigger: it does nothing to anybody"},
            {R"("actionSystem": { "actionInfoList": [ { "useActionName": true, "actionName": "idel" } ] })",
                    "actionName: there is no \"idel\", did you mean idle?"},
            {R"("grabbedObjectMeleeAttackSystem": { "grabbedWeaponInfoList": [ { "Name": "Sword" } ] }, "grabPhysicalObjectMeleeAttackSystem": { "weaponInfoName": "Sowrd" })",
                    "weaponInfoName: there is no \"Sowrd\", did you mean Sword?"},
            {R"("grabPhysicalObjectMeleeAttackSystem": { "attackInfoList": [ { "customActionName": "Thrust" } ] })",
                    "customActionName: counts only with \"useCustomAction\": true"},
            {R"("dialogContentSystem": { "completeDialogInfoList": [ { "dialogInfoList": [ {} ] } ] }, "externalDialogTriggerSystem": { "mainDialogContentSystem": "." })",
                    "begins no talk: its mainElectronicDevice"},
            {R"("externalDialogTriggerSystem": { "searchPlayerOnSceneIfNotAssigned": true })",
                    "searchPlayerOnSceneIfNotAssigned: counts only with \"assignObjectManually\": true"},
            {R"("jumpPlatform": { "jumpForce": 9 })", "jumpPlatform: it throws nobody"},
            {R"("grabObjects": { "ableToGrabTags": ["box"] }, "grabPhysicalObjectSystem": {})",
                    "grabPhysicalObjectSystem: nobody can take it"},
            {R"("findObjectivesSystem": { "attackType": "powers" })", "attackType: he fights nobody"},
            {R"("findObjectivesSystem": { "attackType": "powers", "mainPowerAIBehavior": "." }, "powersAIBehavior": {})",
                    "its way to fight does nothing"},
            {R"("AIMeleeCombatSystemBrain": {})", "he never strikes"},
            {R"("findObjectivesSystem": { "wanderEnabled": true })", "he strolls nowhere"},
            {R"("AIFireWeaponsSystemBrain": { "eventOnCombatActive": [ { "call": "setActive", "with": true } ] })",
                    "eventOnCombatActive: counts only with \"useEventsOnCombatActive\": true"},
            {R"("closeCombatSystem": { "combatTypeInfoList": [ { "Name": "Kicks" } ] }, "AICloseCombatSystemBrain": { "useAlwaysSameAttackType": true, "sameAttackTypeName": "Kick" })",
                    "sameAttackTypeName: there is no \"Kick\", did you mean Kicks?"},
            {R"("fallingPlatform": { "fallDelay": 1 })", "fallingPlatform: it never falls"},
            {R"("doorSystem": { "timeToClose": 3 })", "timeToClose: counts only with \"closeAfterTime\": true"},
            {R"("elevatorSystem": { "floors": [ { "eventOnMoveEnd": [ { "call": "setActive" } ] } ] })",
                    "floors[0].eventOnMoveEnd: counts only with \"useEventsOnMoveStartAndEnd\": true"},
            {R"("doorSystem": { "movementType": "rotate", "doorsInfo": [ { "doorMesh": ".", "openedPosition": "." } ] })",
                    "doorSystem: a leaf never moves"},
            {R"("clipPlayer": {}, "simpleSwitch": { "turnOnEvent": [ { "call": "setActive", "with": true } ] })",
                    "simpleSwitch: a button calls its objectToCallFunctions"},
            {R"("simpleSwitch": {})", "simpleSwitch: it heeds no press without a clipPlayer"},
            {R"("pressObjectsInOrderSystem": { "positionInfoList": [ { "positionName": "Sun" } ] })",
                    "pressObjectsInOrderSystem: it heeds no press while nobody uses it"},
            {R"("waypointPlatform": { "wayPoints": ["."] })", "waypointPlatform: it stands still"},
            {R"("fallingPlatform": { "fallInTouch": true })", "fallingPlatform: it never comes back"},
            {R"("fallingPlatform": { "fallInTouch": true, "fallDelay": 0, "movementSpeed": 1 })", ""},
            {R"("securityCamera": { "sensitivity": 1 })", "securityCamera: nobody can turn it"},
            {R"("vehicleWeaponSystem": { "weapons": [ { "enabled": true } ] })", "vehicleWeaponSystem: one of its weapons fires nothing"},
            {R"("laserDevice": { "damageAmount": 1 })", "laserDevice: it hurts nobody"},
            {R"("laserReceiver": { "colorNeeded": "#ff0000" }, "refractionCube": { "refractionCubeColor": "#ff4a3a" })",
                    "laserReceiver: no beam here has its colorNeeded"},
            {R"("laserReceiver": { "colorNeeded": "#00ff00" }, "laserDevice": {}, "lineDrawer": { "color": "#00ff00" })", ""},
            {R"("sphereCollider": {}, "pickUpObject": {}, "moneyPickup": {})", "pickUpObject: nobody can touch it"},
            {R"("sphereCollider": { "isTrigger": true }, "pickUpObject": {})", "pickUpObject: it gives nothing"},
            {R"("sphereCollider": { "isTrigger": true }, "pickUpObject": {}, "moneyPickup": {})", ""},
            {R"("infoPanelOnScreenSystem": { "panelOnScreenText": "Jump!" })", "infoPanelOnScreenSystem: nobody reads it"},
            {R"("externalShakeListManager": { "externalShakeInfoList": [ { "name": "Thud" } ] }, "externalCameraShakeSystem": { "externalShakeName": "Thdu" })",
                    "externalShakeName: there is no \"Thdu\", did you mean Thud?"},
            {R"("footStepSurfaceSystem": { "surfaceName": "Wodo" })",
                    "footStepSurfaceSystem.surfaceName: there is no \"Wodo\", did you mean Wood?"},
            {R"("MultiplayerManager": {})", "guests hurt no enemy of the room without"},
            {R"("MultiplayerCheck": { "isMultiplayer": true }, "MultiplayerManager": { "playerPositions": ["."] })",
                    "only 1 of them have a place"},
            {R"("MultiplayerCheck": { "isMultiplayer": true }, "MultiplayerManager": { "maxPlayersPerRoom": 0 }, "RandomEnemySpawnerManager": {})",
                    "each game has the enemies"},
            {R"("MultiplayerCheck": { "isMultiplayer": true }, "MultiplayerManager": { "maxPlayersPerRoom": 0 }, "sharedObject": {})",
                    "nobody else hears"},
            {R"("MultiplayerCheck": { "isMultiplayer": true }, "MultiplayerManager": { "maxPlayersPerRoom": 0, "roomTemplate": "NetObjects/Nobody" })",
                    "roomTemplate: there is no such file"},
            {R"("AdvertsManager": {})", "no advert comes"},
            {R"("PoolingManager": { "initPool": true })", "say maxPooledObjs"},
            {R"("RandomEnemySpawnerManager": {})", "say maxSpawnedEnemies"},
            {R"("RandomEnemySpawnerManager": { "spawnTime": 2 })", "spawnTime: counts only with \"steadySpawn\": true"},
            {R"("accessTerminal": { "code": "25a8" })", "code: nobody can type \"25a8\" on a keypad"},
            {R"("template": "known", "mapCreator": { "mapIconTypes": { "Shpo": {} } })",
                    "mapCreator.mapIconTypes.Shpo: the list has 1 entries, counted from 0, and none of this name, did you mean Shop?"},
            {R"("Character": {}, "VorhalAIManager": {}, "ShootingAttack": {})", "ShootingAttack: his shots begin at his feet"},
            {R"("AIPatrolSystem": {})", "AIPatrolSystem: it leads nobody"},
            {R"("AIWayPointPatrol": { "patrolList": { "0": { "name": "yard" } } })",
                    "AIWayPointPatrol.patrolList.0: the list has 0 entries, counted from 0, and none of this name"},  // laid over the wrong object
            {calls("playerAbilitiesSystem", "enableAbilityByName", "Hid"), with + "\"Hid\", did you mean Hide?"},
            {calls("characterFactionManager", "changeCharacterToFaction", "Gaurds"), with + "\"Gaurds\", did you mean Guards?"},
            {calls("playerWeaponsManager", "enableWeaponByName", "Rilfe"), with + "\"Rilfe\", did you mean Rifle?"},
            {calls("playerStateSystem", "setPlayerState", "dizy"), with + "\"dizy\", did you mean dizzy?"},
            {calls("animator", "setTrigger", "hitt"), with + "\"hitt\", did you mean hit?"},
            {R"("customAbilitySystem": { "useEventOnPressUp": true, "eventOnPressUp": [ { "call": "setActive", "with": false } ] })",
                    "eventOnPressUp: counts only with \"useInputOnPressUp\": true"},
            {R"("boxCollider": { "isTrigger": true }, "ladderSystem": {})", "it is for nobody: say tagToCheck"},
            {R"("playerSkillsSystem": { "skillCategoryInfoList": [ { "skillInfoList": [ { "Name": "Long Run" } ] } ] }, "playerSkillsUISystem": { "skillUICategoryInfoList": [ { "skillUIInfoList": [ { "skillNameListToUnlock": ["Long Rnu"] } ] } ] })",
                    "skillNameListToUnlock[0]: there is no \"Long Rnu\", did you mean Long Run?"},
            {R"("changePlayerStateOnTriggerSystem": { "setAbility": true, "abilityNameToSet": "Hid" })",
                    "abilityNameToSet: there is no \"Hid\", did you mean Hide?"},
            {R"("changePlayerStateOnTriggerSystem": { "drawWeapon": true, "drawCertainWeapon": true, "weaponNameToDraw": "Rilfe" })",
                    "weaponNameToDraw: there is no \"Rilfe\", did you mean Rifle?"},
            {R"("showMessageOnHUDSystem": { "messageInfoList": [ { "Name": "Saved" } ] }, "simpleEventSystem": { "regularEventToCall": [ { "call": "showMessagePanel", "with": "Svaed" } ] })",
                    with + "\"Svaed\", did you mean Saved?"},
            {R"("menuPause": { "submeneInfoList": [ { "Name": "Radio" } ] }, "openMenuSystem": { "openMenuEnabled": true, "menuToOpenName": "Raido" })",
                    "menuToOpenName: there is no \"Raido\", did you mean Radio?"},
            {R"("playerInfoPanelOnScreenSystem": { "panelSceneObjectList": [ { "Name": "Large" } ] }, "infoPanelOnScreenSystem": { "panelName": "Lagre" })",
                    "panelName: there is no \"Lagre\", did you mean Large?"},
            {R"("inputManager": { "multiAxesList": [ { "axes": [ { "touchButtonPanel": "Actoins" } ] } ] }, "playerInputPanelSystem": { "touchPanelsInfoList": [ { "Name": "Actions" } ] })",
                    "touchButtonPanel: there is no \"Actoins\", did you mean Actions?"},
            {R"("inputManager": { "multiAxesList": [ { "axesName": "Voice", "axes": [ { "Name": "Sing", "touchButtonPanel": "Actions" } ] } ] }, "playerInputPanelSystem": { "touchPanelsInfoList": [ { "Name": "Actions", "touchPanel": "." } ] },
            "playerInputManager": { "mainPlayerInputPanelSystem": ".", "multiAxesList": [ { "axesName": "Voice", "axes": [ { "Name": "Sing" } ] } ] })",
                    "fingers have no button for \"Sing\""},
            {R"("inputManager": { "multiAxesList": [ { "axesName": "Radio", "axes": [ { "Name": "Next" } ] }, { "axesName": "Vehicle" } ] }, "inputActionManager": { "multiAxesList": [ { "axesName": "Vehicle", "axes": [ { "Name": "Next" } ] } ] })",
                    "inputActionManager: \"Next\" does nothing: bound in the group \"Vehicle\", it has its key in \"Radio\""},
            {R"("customAbilitySystem": { "Name": "Hide" }, "playerAbilitiesSystem": { "abilityInfoList": ["."] }, "playerAbilitiesUISystem": { "abilityListManagerEnabled": true, "numberOfAbilitySlots": 0, "mainPlayerAbilitiesSystem": "." })",
                    "playerAbilitiesUISystem: \"Hide\" has no place on the wheel and gets no key: say \"numberOfAbilitySlots\": 1"},
            {R"("rigidBody": {}, "airCraftController": {}, "vehicleAINavMesh": {})", "vehicleAINavMesh: it flies no plane"},
            {R"("setGravity": { "useWithAnyRigidbody": true, "setZeroGravity": true })", "setGravity: things fall upward in it"},
            {R"("setGravity": { "useWithAnyRigidbody": true, "setZeroGravity": true, "setCustomGravityForce": true, "customGravityForce": 0 })",
                    ""},
            {R"("useInventoryObject": { "canBeReUsed": true, "disableObjectActionAfterUse": true })",
                    "useInventoryObject: its first use closes it"},
            {R"("spawnObject": { "useRaycastToSpawnObject": true })", "it finds no ground"},
            {R"("health": { "settings": { "allyName": "Gate" } })", "health: nobody reads its allyName"},
            {R"("openMenuSystem": { "menuToOpenName": "Radio" })", "menuToOpenName: counts only with \"openMenuEnabled\": true"},
            {R"("menuPause": { "ingameMenuInfoList": [ { "eventOnOpen": [ { "call": "setActive" } ] } ] })",
                    "eventOnOpen: counts only with \"useEventOnOpenClose\": true"},
            {R"("inputManager": { "multiAxesList": [ { "axes": [ { "Name": "Sing" } ] } ] }, "canvas": {}, "uiText": { "text": "[Sing]  sing" })",
                    "it names a key, but shows the brackets"},
            {R"("inputManager": { "multiAxesList": [ { "axes": [ { "Name": "Sing" } ] } ] }, "canvas": {}, "uiText": { "text": "[Sing]  sing" }, "keysInText": {})",
                    ""},
            {R"("uiButton": {})", "uiButton: nobody sees it"},
            {R"("canvas": {}, "uiToggle": {}, "playerOptionsEditorSystem": { "optionInfoList": [ { "useScrollBar": false, "useToggle": true, "toggle": "." } ] })",
                    "it never hears of a choice"},
            {R"("soundSource": { "playAtStart": true })", "soundSource: it has nothing to play"},
            {R"("radioSystem": {})", "radioSystem: nobody hears it"},
            {R"("health": {}, "damageInScreen": {})", "damageInScreen: it shows nothing until the health"},
            {R"("damageInScreen": { "useUIDamageNumber": false, "damageNumberTemplate": "template:known" })",
                    "damageInScreen: numbers in the scene need"},
            {R"("consoleMode": { "allowedKeysList": ["g", "o"], "commandInfoList": [ { "Name": "go", "containsAmount": true, "eventToCallAmount": [ { "call": "setActive", "with": true } ] } ] })", "consoleMode: a command hands over what was typed only with"},
            {R"("consoleMode": { "allowedKeysList": ["g", "o"], "commandInfoList": [ { "Name": "go_" } ] })",
                    "consoleMode: nobody can type one of its commands"},
            {R"("screenObjectivesSystem": { "objectiveIconList": [ { "name": "Objective" } ] }, "mapObjectInformation": { "typeName": "Shop", "disableWhenPlayerHasReached": true })",
                    "mapObjectInformation: nobody sees a marker"},
            {R"("mapObjectInformation": {})", "mapObjectInformation: it is on no map"},
    };

    int number = 0;
    for (const auto& slip : slips) {
        const std::string name = "slip" + std::to_string(number++);
        write("scenes/" + name + ".json", "{ \"objects\": [ { \"name\": \"" + name + "\", " + slip.written + " } ] }");
    }
    for (const char* hill : {"hillA", "hillB"})
        write(std::string("scenes/") + hill + ".json",
                R"({ "objects": [ { "name": "goesOn", "objectiveEventSystem": { "missionID": 1, "generalObjectiveName": "Home" } }, { "name": "task", "objectiveEventSystem": {} }, { "name": "way", "levelManagerIngame": { "sceneNumberToLoad": 1 } } ] })");
    setDataFolder(data);
    expectAnyLog();
    const nameReferences misspelt({"factionSystem.factoinList.Name", "factoinSystem.factionList.Name", "layers.states.naem"},
            {"factionSystem.factionList.Naem", "animator.setTirgger()"});
    findDataFaults();
    for (int i = 0; i < number; ++i)
        EXPECT_EQ(!slips[i].told.empty(),
                std::ranges::any_of(logged(),
                        [&](const logLine& l) {
                            const std::string line = l.source + (l.source.empty() ? "" : ": ") + l.text;
                            return line.starts_with("slip" + std::to_string(i) + ".json: ") && line.find(slips[i].told) != line.npos;
                        }))
                << slips[i].written << "\n"
                << slips[i].told;
    EXPECT_TRUE(std::ranges::any_of(logged(),
            [](const logLine& l) { return l.source == "animations/wave.json" && l.text.starts_with("nothing can be at 1.5"); }));
    EXPECT_TRUE(std::ranges::any_of(logged(),
            [](const logLine& l) { return l.text.find("calls[0].operation: there is no \"setActvie\"") != l.text.npos; }));
    EXPECT_TRUE(std::ranges::any_of(logged(), [](const logLine& l) {
        return l.text.find("there is no 'scene:players/player' in the template, and it knows no scene") != l.text.npos;
    }));
    EXPECT_TRUE(std::ranges::any_of(logged(),
            [](const logLine& l) { return l.text == "game.json: scenes: there is no 'slip0', did you mean 'scenes/slip0.json'?"; }));
    EXPECT_TRUE(std::ranges::any_of(logged(), [](const logLine& l) {
        return l.text
                == "hillB.json: task: objectiveEventSystem: has the missionScene and missionID of task in scenes/hillA.json, where a way leads: 0 and 0";
    }));
    EXPECT_EQ(std::ranges::count_if(logged(), [](const logLine& l) { return l.text.starts_with("a check asks for "); }), 5);
    // one slip, one line
    EXPECT_TRUE(std::ranges::none_of(logged(), [](const logLine& l) { return l.text.find("there is no '../twin/lamp'") != l.text.npos; }));
}
