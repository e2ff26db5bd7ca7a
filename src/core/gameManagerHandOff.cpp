// What one scene hands on to the next: written into the preferences before the next one is loaded, read at its start.
#include "abilities/lastingPower.h"
#include "blocks/getFrom.h"
#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/gravity/gravitySystem.h"
#include "character/gravity/setGravity.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "core/templatesManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/physics/queries.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/loading.h"
#include "platform/storage/preferences.h"
#include "save/levelManagerIngame.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "vehicles/seats/vehicleCameraController.h"

static void writeVector(preferences& to, const std::string& name, vector3 v) {
    to.set(name + "X", v.x);
    to.set(name + "Y", v.y);
    to.set(name + "Z", v.z);
}

static vector3 readVector(const preferences& from, const std::string& name) {
    return {from.number(name + "X"), from.number(name + "Y"), from.number(name + "Z")};
}

static bool isFlagSet(const preferences& from, const char* name) { return from.integer(name) == 1; }

void gameManager::handOffPlayerCount() {
    gamePreferences().set("players",
            charactersManager ? std::min(charactersManager->currentNumberOfPlayers, charactersManager->getPlayerListCount()) : 1);
}

void gameManager::forgetHandOff() {
    preferences& p = gamePreferences();
    for (const char* key : {"loadingGame", "saveNumber", "currentSaveStationId", "usePlayerCameraOrientation", "playerCameraPivotRotationX",
                 "useRaycastToPlacePlayer", "savingGameToChangeScene", "levelManagerIDToLoad", "isPlayerDriving", "currentVehicleName",
                 "chapterInfo", "players"})
        p.remove(key);
    for (const std::string name : {"saveStationPosition", "saveStationRotation", "playerCameraRotation"})
        for (const char* axis : {"X", "Y", "Z"}) p.remove(name + axis);
}

bool gameManager::getPlayerPrefsInfo(shared<saveGameSystem::saveStationInfo> station) {
    if (!station) return false;
    const saveGameSystem::saveStationInfo& s = *station;
    if (s.saveStationScene < 0 || s.saveStationScene >= sceneCount()) {
        logWarning("the saved game leads to scene " + std::to_string(s.saveStationScene) + ", and there is none", this);
        return false;
    }
    preferences& p = gamePreferences();
    for (const char* optionalKey : {"useRaycastToPlacePlayer", "currentVehicleName"}) p.remove(optionalKey);
    p.set("loadingGame", 1);
    p.set("saveNumber", s.saveNumber);
    p.set("currentSaveStationId", s.id);
    writeVector(p, "saveStationPosition", {s.saveStationPositionX, s.saveStationPositionY, s.saveStationPositionZ});
    writeVector(p, "saveStationRotation", {s.saveStationRotationX, s.saveStationRotationY, s.saveStationRotationZ});
    p.set("usePlayerCameraOrientation", s.usePlayerCameraOrientation ? 1 : 0);
    writeVector(p, "playerCameraRotation", {s.playerCameraRotationX, s.playerCameraRotationY, s.playerCameraRotationZ});
    p.set("playerCameraPivotRotationX", s.playerCameraPivotRotationX);
    if (s.useRaycastToPlacePlayer) p.set("useRaycastToPlacePlayer", 1);
    p.set("savingGameToChangeScene", s.savingGameToChangeScene ? 1 : 0);
    p.set("levelManagerIDToLoad", s.checkpointID);
    p.set("isPlayerDriving", s.isPlayerDriving ? 1 : 0);
    if (s.isPlayerDriving) p.set("currentVehicleName", s.currentVehicleName);
    handOffPlayerCount();
    loadScene(s.saveStationScene);
    return true;
}

static ref<levelManagerIngame> findLevelManager(int id) {
    for (const auto& manager : world().all<levelManagerIngame>())
        if (manager->levelManagerID == id) return manager;
    return {};
}

/// No scene reaches that far; whoever stood there would be lost to the physics.
static bool isValidPosition(vector3 position) {
    constexpr float farthest = 100'000;
    return isFinite(position) && length(position) < farthest;
}

/// A place beside another one to which one could step from there, on any side if the wanted one has none; else that place itself.
static vector3 findPlaceBeside(vector3 origin, vector3 up, vector3 wantedOffset, layerMask groundLayers) {
    constexpr float stepHeight = 0.6f, bodyRadius = 0.3f;
    rayHit hit;
    const auto hasGround = [&](vector3 place) { return findSolid(place + up, -up, hit, 1 + stepHeight, groundLayers); };
    const bool isInAir = !hasGround(origin);  // he swims, floats or leaps, and so do they
    for (const float turn : {0.f, 180.f, 90.f, -90.f})
        for (const float fraction : {1.f, 0.5f}) {
            const vector3 offset = rotation::about(up, turn) * wantedOffset * fraction;
            if (!findSolid(origin + up, bodyRadius, offset, hit, length(offset), groundLayers) && (isInAir || hasGround(origin + offset)))
                return origin + offset;
        }
    return origin;
}

void gameManager::placeBeside(const ref<sceneObject>& character, const playerController& other, vector3 offset) {
    const auto game = world().first<gameManager>();
    const layerMask groundLayers = game ? game->layer : layerMask::all;
    const auto vehicle = other.isPlayerDriving() ? getFrom<vehicleHUDManager>(other.getCurrentVehicle()) : nullptr;
    const auto seats = vehicle ? vehicle->getIKDrivingSystem() : nullptr;
    transform& otherTransform = other.object().transform;
    const vector3 up = vehicle ? vehicle->up() : other.getCurrentNormal();
    vector3 position = otherTransform.position();
    if (const auto exitPosition = seats ? seats->getPassengerGetOffPosition(&other.object()) : std::nullopt) position = *exitPosition;
    rayHit ground;  // he may be in the middle of a leap
    const bool isFloating = other.isSwimModeActive() || other.isPlayerOnFFOrZeroGravityModeOn();
    if (!isFloating && findSolid(position + up, -up, ground, endless, groundLayers, {&otherTransform})) position = ground.point;
    teleport(character, ::findPlaceBeside(position, up, rotation::between(vector3::up, up) * offset, groundLayers),
            alignedToNormal(up, otherTransform));
}

/// Who plays along arrives beside the first player, as he stood beside him in the scene if there is room.
static void placeOtherPlayers(const ref<playerCharactersManager>& players, const transform& firstPlayer, vector3 position, rotation facing,
        layerMask groundLayers) {
    if (!players) return;
    const rotation deltaRotation = facing * inverse(firstPlayer.rotation());
    for (const auto& other : players->playerList) {
        if (!other->playerControllerSceneObject || other->playerControllerSceneObject == &firstPlayer.object()) continue;
        transform& otherTransform = other->playerControllerSceneObject->transform;
        gameManager::teleport(&otherTransform.object(),
                findPlaceBeside(position, facing * vector3::up, deltaRotation * (otherTransform.position() - firstPlayer.position()),
                        groundLayers),
                deltaRotation * otherTransform.rotation());
    }
}

/// What he carries comes along, and who has fallen is up at once: his ragdoll would stay, as that of the dead does.
void gameManager::prepareTeleport(const ref<sceneObject>& character) {
    const auto ragdoll = character->get<ragdollActivator>();
    if (ragdoll && !ragdoll->canMove && ragdoll->playerState != ragdollActivator::healthState::dead) ragdoll->quickGetUp();
    if (const auto devices = character->get<usingDevicesSystem>()) devices->letGo();
    if (const auto actions = partOf(character, &playerComponentsManager::mainPlayerActionSystem)) actions->stopAllActions();
    if (const auto states = partOf(character, &playerComponentsManager::mainPlayerStatesManager)) states->disableGravityPower();
    if (const auto controller = character->get<playerController>()) cancelMovingPowers(*controller);
}

void gameManager::teleport(ref<sceneObject> traveller, vector3 position, rotation facing) {
    if (!traveller) return;
    const auto body = traveller->get<rigidBody>();  // none before its start
    const auto gravity = traveller->get<gravitySystem>();
    setGravity::reapplyZonesLater(*traveller);
    if (gravity && body) gravity->setNormal(facing * vector3::up);
    traveller->transform.setPose(position, facing);
    if (body) {
        body->setVelocity({});
        body->setAngularVelocity({});
    }
    if (const auto vehicle = traveller->get<vehicleHUDManager>(); vehicle && vehicle->vehicleCameraManager) {
        vehicle->vehicleCameraManager->resetAxisCameraRotationToVehicleForwardDirection();
        vehicle->vehicleCameraManager->adjustCameraToCurrentCollisionDistance();  // who sits on its rig comes along
    }
    const auto controller = traveller->get<playerController>();
    if (!controller || !body) return;
    controller->setPlayerVelocityToZero();
    if (const auto rig = controller->getPlayerCameraSceneObject()) rig->transform.setPose(position, facing);
    if (const auto cameraManager = controller->getPlayerCameraManager(); cameraManager && cameraManager->is2_5ViewActive())
        cameraManager->movePlayerToDefaultHorizontalValue2_5d();  // unpinned until he is on the line, so that zones notice that he has left
    controller->checkIfActivateCrouchState();
}

void gameManager::receiveHandOff() {
    preferences& p = gamePreferences();
    if (!loadEnabled || !mainPlayerSceneObject) return forgetHandOff();
    if (p.has("chapterInfo")) chapterInfo = p.text("chapterInfo");
    if (!isFlagSet(p, "loadingGame")) return;  // a new game: nobody to place

    transform& player = mainPlayerSceneObject->transform;
    vector3 position = player.position();  // if all else fails, where the scene has the player
    rotation facing = player.rotation();
    bool atLevelManager = false;
    if (isFlagSet(p, "savingGameToChangeScene")) {
        const int id = p.integer("levelManagerIDToLoad");
        const auto arrival = findLevelManager(id);
        atLevelManager = !!arrival;
        if (arrival) position = arrival->spawPlayerPositionTransform->position(), facing = arrival->spawPlayerPositionTransform->rotation();
        else logWarning("this scene has no level manager " + std::to_string(id) + " where the player could arrive", this);
    } else if (const vector3 stationPosition = readVector(p, "saveStationPosition"); isValidPosition(stationPosition)) {
        position = stationPosition;
        facing = rotation::fromEuler(readVector(p, "saveStationRotation"));
    } else logWarning("the place where the game was saved makes no sense", this);

    rayHit ground;  // any surface is one
    const vector3 up = facing * vector3::up;
    if (isFlagSet(p, "useRaycastToPlacePlayer") && findSolid(position + up, -up, ground, endless, layer)) position = ground.point;
    placeOtherPlayers(charactersManager, player, position, facing, layer);
    teleport(mainPlayerSceneObject, position, facing);

    rotation view = facing;
    if (!atLevelManager && isFlagSet(p, "usePlayerCameraOrientation")) {
        view = rotation::fromEuler(readVector(p, "playerCameraRotation"));
        const float pitch = p.number("playerCameraPivotRotationX");
        if (currentPlayerCamera) {
            currentPlayerCamera->setLookAngleValue({0, pitch > 180 ? pitch - 360 : pitch});
            if (currentPlayerCamera->pivotCameraTransform) currentPlayerCamera->pivotCameraTransform->setLocalEulerAngles({pitch, 0, 0});
        }
    }
    if (mainPlayerCameraSceneObject) {
        transform& rig = mainPlayerCameraSceneObject->transform;
        rig.setPose(position, view);
        rig.setRotation(alignedToNormal(up, rig));  // he may have been on something sideways, or in a leap to it
    }
    if (!isFlagSet(p, "savingGameToChangeScene")) {
        // only a new game begins in such a vehicle
        for (const auto& seats : world().all<IKDrivingSystem>()) seats->startGameInThisVehicle = false;
        for (const auto& character : world().allWithTag("Player"))
            if (const auto characterHealth = character->get<health>())
                characterHealth->setInvincibleStateDuration(2);  // in the middle of a fight he sees it first
    }
    if (isFlagSet(p, "isPlayerDriving")) spawnDrivenVehicle(position, facing);
    forgetHandOff();
}

void gameManager::spawnDrivenVehicle(vector3 position, rotation facing) {
    const std::string vehicleName = gamePreferences().text("currentVehicleName");
    logInformation("PLAYER PREVIOUSLY DRIVING " + vehicleName, this);
    auto templates = world().first<templatesManager>();
    if (!templates && templatesManagerTemplate) {
        const auto newObject = world().copy(templatesManagerTemplate, vector3::zero);
        newObject->name = "Templates Manager";
        templates = newObject->getBelow<templatesManager>();
    }
    const auto vehicleTemplate = templates ? templates->getTemplateSceneObject(vehicleName) : nullptr;
    if (!vehicleTemplate || !vehicleTemplate->getBelow<IKDrivingSystem>(true))
        return logWarning("WARNING: No template of the vehicle called " + vehicleName
                        + " was found. Make sure a template with that name is configured in the templates manager",
                this);

    constexpr float outOfTheWay = 200;
    const vector3 up = facing * vector3::up;
    mainPlayerSceneObject->transform.setPosition(position + up * outOfTheWay);
    rayHit ground;
    if (findSolid(position + up, -up, ground, endless, layer)) position = ground.point;
    else logWarning("there is no ground below the vehicle that the player drove", this);
    const auto newObject = world().copy(vehicleTemplate, position + up * templates->getTemplateSpawnOffset(vehicleName), facing);
    newObject->getBelow<IKDrivingSystem>(true)->setPlayerToStartGameOnThisVehicle(mainPlayerSceneObject);
}
