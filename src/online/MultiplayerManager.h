#pragma once
#include "platform/network/room.h"
#include "platform/scene/component.h"

class eventMachine;

/// Brings the player into a room with others, where he gets a body of his own, and another one after each death.
class MultiplayerManager : public component, public roomListener {
public:
    static constexpr const char* newestVersion = "0.4.0.0";

    int maxPlayersPerRoom = 5;                ///< Of the rooms that this game opens; 255 at most.
    std::string gameVersion = newestVersion;
    bool isConnecting = false;                ///< `Connect` has begun it, so that joining a room must follow.
    ref<sceneObject> controlPanel;            ///< The online menu, until one is in a room.
    ref<sceneObject> joiningButtonsPanel, connectionPanel;
    std::vector<ref<transform>> playerPositions;      ///< Where players begin, in the order in which they come.
    ref<eventMachine> warningsManager;
    /// What a room of this level has beside its players, such as their foes: its first player makes it, in the middle of the world. Empty: nothing.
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
    void start() override { MineDisconnect(), run(maintainRoomObject()); }
    void frame() override;

private:
    enum class panels { menu, connecting, none };
    void show(panels);
    void createPlayer(ref<transform> at);
    ref<transform> freeSpawnPoint(int from) const;
    routine createPlayerAfter(ref<sceneObject> old);
    routine maintainRoomObject();
    routineSlot respawning;
    bool isInRoom = false, isLeaving = false;
    int lastPlayerCount = 1;
};
