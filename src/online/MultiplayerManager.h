#pragma once
#include "platform/network/room.h"
#include "platform/scene/component.h"

class currencySystem;
class eventMachine;
class inventoryManager;
class playerStatesManager;
struct inventoryInfo;

/// Joins a room, spawns the player there and respawns him after each death.
class MultiplayerManager : public component, public roomListener {
public:
    static constexpr const char* newestVersion = "0.4.0.0";

    int maxPlayersPerRoom = 5;  ///< Of the rooms that this game opens; 255 at most.
    std::string gameVersion = newestVersion;
    bool isConnecting = false;      ///< Set by `Connect`: joins a room once connected.
    ref<sceneObject> controlPanel;  ///< The online menu, until one is in a room.
    ref<sceneObject> joiningButtonsPanel, connectionPanel;
    std::vector<ref<transform>> playerPositions;  ///< Spawn points, in joining order.
    ref<eventMachine> warningsManager;
    /// A template that the first player creates at the room's origin, such as enemies. Empty: none.
    std::string roomTemplate = "NetObjects/GameWorldManagers/RandomEnemySpawners";

    void Connect();
    void MineDisconnect();
    void Respawn(ref<sceneObject> playerToDestroy, ref<sceneObject> ragdollToDestroy);

    void connected() override;
    void disconnected() override;
    void joinFailed() override;
    void openFailed() override;
    void opened() override;
    void joined() override;

protected:
    void created() override;

    void start() override { run(maintainTemplateCopy()); }

    void frame() override;

private:
    enum class phases { menu, connecting, inRoom };
    void enterPhase(phases);
    void createPlayer(ref<transform> spawnPoint);
    void rememberBelongings();
    void returnBelongings() const;
    ref<transform> freeSpawnPoint(int firstIndex) const;
    routine createPlayerAfter(ref<sceneObject> oldBody);
    routine maintainTemplateCopy();
    routineSlot respawnRoutine;
    bool isInRoom = false, isLeaving = false;
    int lastPlayerCount = 1;
    ref<playerStatesManager> playerStates;
    ref<inventoryManager> playerInventory;
    ref<currencySystem> playerMoney;
    std::vector<shared<inventoryInfo>> lastItems;  // of the last body
    int lastMoney = 0;
};
