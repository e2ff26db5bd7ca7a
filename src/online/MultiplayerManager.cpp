#include "online/MultiplayerManager.h"
#include "abilities/effects/timeBullet.h"
#include "blocks/eventMachine.h"
#include "blocks/timeScale.h"
#include "core/playerStatesManager.h"
#include "inventory/inventoryListElement.h"
#include "inventory/inventoryManager.h"
#include "inventory/trade/currencySystem.h"
#include "online/MultiplayerCheck.h"
#include "online/RandomEnemySpawnerManager.h"
#include "platform/network/sharedObject.h"
#include "platform/scene/loading.h"
#include "platform/scene/rules.h"
#include "platform/storage/files.h"
#include <map>

static bool isMultiplayerScene() {
    const auto check = checkedScene::find<MultiplayerCheck>();
    return check && check->isMultiplayer;
}

static std::string missingSpawnPoints(const MultiplayerManager& manager) {
    const int count = static_cast<int>(manager.playerPositions.size());
    return count >= manager.maxPlayersPerRoom ? ""
                                              : "of " + std::to_string(manager.maxPlayersPerRoom) + " players only " + std::to_string(count)
                    + " of them have a place: say more playerPositions, or a smaller maxPlayersPerRoom";
}

static const faults rooms[] = {
        {missingSpawnPoints},
        {[](const MultiplayerManager&) { return !isMultiplayerScene(); },
                "guests hurt no enemy of the room without \"MultiplayerCheck\": { \"isMultiplayer\": true }"},
        {[](const MultiplayerManager& manager) {
             return !manager.roomTemplate.empty() && !fileExists(dataFolder() + "/templates/" + manager.roomTemplate + ".json");
         },
                "roomTemplate: there is no such file below templates"},
        {[](const RandomEnemySpawnerManager&) { return isMultiplayerScene(); },
                "each game has the enemies for itself: they belong into the MultiplayerManager's roomTemplate"},
        {[](const sharedObject&) { return isMultiplayerScene(); },
                "nobody else hears of it: only what is made in the room, from templates/NetObjects, is shared"},
};

static constexpr char playerTemplate[] = "NetObjects/PlayerManager_NetView";

/// Preloads templates, so that no later spawn blocks a frame.
void MultiplayerManager::created() {
    for (const std::string& file : filesBelow(dataFolder() + "/templates/NetObjects"))
        if (file.ends_with(".json")) templateNamed("NetObjects/" + file.substr(0, file.size() - 5));
}

/// With the panel that belongs to it.
void MultiplayerManager::enterPhase(phases phase) {
    isInRoom = phase == phases::inRoom;
    if (phase == phases::menu) isConnecting = false;
    if (controlPanel) controlPanel->setActive(phase != phases::inRoom);
    if (joiningButtonsPanel) joiningButtonsPanel->setActive(phase == phases::menu);
    if (connectionPanel) connectionPanel->setActive(phase == phases::connecting);
}

void MultiplayerManager::Connect() {
    isLeaving = false;
    enterPhase(phases::connecting);
    if (room::isConnected()) return room::joinRandom();
    room::connect();
    isConnecting = room::isConnectingOrConnected();
    room::setVersion(gameVersion);
}

void MultiplayerManager::MineDisconnect() {
    isLeaving = room::isConnectingOrConnected();
    rememberBelongings();
    room::disconnect();
}

/// No warning after leaving on purpose.
void MultiplayerManager::disconnected() {
    rememberBelongings();
    if (room::isConnectingOrConnected()) return;  // joins again already
    const char* const reason = isInRoom ? "ConnectionLost" : room::wasVersionRefused() ? "OtherVersion" : "NoServer";
    if (!std::exchange(isLeaving, false) && warningsManager) warningsManager->sendEvent(reason);
    enterPhase(phases::menu);
}

void MultiplayerManager::connected() {
    if (std::exchange(isConnecting, false)) room::joinRandom();
}

void MultiplayerManager::joinFailed() { room::open("Room_" + toText(randomIntBelow(0, 9999)), clamp(maxPlayersPerRoom, 0, 255)); }

void MultiplayerManager::openFailed() {
    if (warningsManager) warningsManager->sendEvent("CreateRoomFailed");
    enterPhase(phases::menu);
}

void MultiplayerManager::opened() {
    if (room::isMaster() && !roomTemplate.empty()) room::spawn(roomTemplate, {}, {}, true);
}

/// Repairs it: the last master may have left it inactive, moved or missing.
routine MultiplayerManager::maintainTemplateCopy() {
    for (;; co_await realSeconds(1)) {
        if (!isInRoom || !room::isMaster() || roomTemplate.empty()) continue;
        const auto roomObject = world().find(roomTemplate.substr(roomTemplate.rfind('/') + 1) + "(Clone)");
        if (!roomObject) opened();
        else roomObject->transform.setPose({}, {});
        if (!roomObject || roomObject->isActive()) continue;
        roomObject->setActive(true);
        if (const auto listener = roomObject->get<roomListener>()) listener->masterChanged();
    }
}

void MultiplayerManager::joined() {
    enterPhase(phases::inRoom);
    createPlayer(freeSpawnPoint(room::playerCount() - 1));
}

/// The next unoccupied one from that index. Objects of the room don't occupy any.
ref<transform> MultiplayerManager::freeSpawnPoint(int firstIndex) const {
    if (playerPositions.empty()) return {};
    const auto sharedObjects = world().all<sharedObject>();
    const auto isFree = [&](const ref<transform>& place) {
        return std::none_of(sharedObjects.begin(), sharedObjects.end(), [&](const ref<sharedObject>& o) {
            if (o->ofRoom) return false;
            const sceneObject& body = o->isMine() || !o->doll ? o->object() : *o->doll;
            return distance(body.transform.position(), place->position()) < 1;
        });
    };
    const auto count = playerPositions.size(), first = static_cast<std::size_t>(firstIndex) % count;
    for (std::size_t i = 0; i < count; ++i)
        if (const auto& position = playerPositions[(first + i) % count]; position && isFree(position)) return position;
    return playerPositions[first];
}

void MultiplayerManager::createPlayer(ref<transform> spawnPoint) {
    if (!spawnPoint) return logWarning("there is no place where players begin", this);
    const auto player = room::spawn(playerTemplate, spawnPoint->position());
    if (!player) return;
    playerStates = player->getBelow<playerStatesManager>(true);
    playerInventory = player->getBelow<inventoryManager>(true);
    playerMoney = player->getBelow<currencySystem>(true);
    returnBelongings();
}

/// Whatever ends a body: the key that he took lies nowhere else any more. First his hands let go, or his blade would be lost with them.
void MultiplayerManager::rememberBelongings() {
    if (playerStates) playerStates->letGoOfEverything();
    if (playerMoney) lastMoney = playerMoney->currentMoneyAmount;
    if (playerInventory && playerInventory->isInitialized()) lastItems = playerInventory->inventoryList;
}

/// Adds what the new body does not begin with anyway, so nobody comes back without rounds.
void MultiplayerManager::returnBelongings() const {
    if (playerMoney) playerMoney->currentMoneyAmount = std::max(playerMoney->currentMoneyAmount, lastMoney);
    if (!playerInventory) return;
    auto& items = playerInventory->inventoryListManagerList;
    std::map<std::string, inventoryListElement> missing;
    for (const auto& item : lastItems) {
        auto& element = missing[item->Name];
        element.inventoryObjectName = item->Name;
        element.amount += item->amount;
        element.isEquipped |= item->isEquiped;
    }
    for (const auto& item : items) {
        auto& element = missing[item->inventoryObjectName];
        element.amount -= item->amount;
        element.isEquipped &= !item->isEquipped;
    }
    for (const auto& [name, element] : missing)
        if (element.amount > 0) items.push_back(std::make_shared<inventoryListElement>(element));
}

void MultiplayerManager::Respawn(ref<sceneObject> playerToDestroy, ref<sceneObject> ragdollToDestroy) {
    rememberBelongings();
    if (ragdollToDestroy) room::destroy(ragdollToDestroy);
    if (playerToDestroy) room::destroy(playerToDestroy);
    respawnRoutine = createPlayerAfter(playerToDestroy);
}

/// Waits until the old body is destroyed.
routine MultiplayerManager::createPlayerAfter(ref<sceneObject> oldBody) {
    do co_await nextFrame();
    while (oldBody);
    if (!isInRoom || playerPositions.empty()) co_return;
    createPlayer(freeSpawnPoint(randomIntBelow(0, static_cast<int>(playerPositions.size()))));
}

/// Slow motion and pauses end when players join.
void MultiplayerManager::frame() {
    if (const int playerCount = room::playerCount(); std::exchange(lastPlayerCount, playerCount) == playerCount) return;
    updateTimeScale();
    for (const auto& slowMotion : world().all<timeBullet>()) slowMotion->disableTimeBulletTotally();
}
