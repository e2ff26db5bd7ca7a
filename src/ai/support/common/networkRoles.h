#pragma once
#include "ai/support/tools/SceneSingleton.h"
#include "platform/reflection/event.h"

// What a thing is in a room of several players, and what follows from it.
namespace PlixModules::PlixCommonGameLibrary::Network {

class INetworkObject {
public:
    virtual ~INetworkObject() = default;
    virtual bool IsClient() const = 0;
    virtual bool IsServer() const = 0;
    virtual bool IsLocalPlayer() const = 0;
    virtual bool IsOwner() const = 0;
};

class INetworkManager {
public:
    virtual ~INetworkManager() = default;
    virtual float NetworkTime() const = 0;
    virtual bool IsClient() const = 0;
    virtual bool IsServer() const = 0;
};

/// Answers for the game's own rooms. A player who is alone is everything at once.
class roomRole : public component, public INetworkObject, public INetworkManager {
public:
    bool IsClient() const override { return true; }

    bool IsServer() const override;  ///< The room's master is its server.

    bool IsLocalPlayer() const override { return IsOwner(); }

    bool IsOwner() const override;
    float NetworkTime() const override;
};

enum class NetworkedObjectConfigType { IsClient, IsServer, IsDedicatedServer, IsHost, IsOwner, IsLocalPlayer, IsConnected };

struct NetworkedObjectConfig {
    NetworkedObjectConfigType configType = NetworkedObjectConfigType::IsClient;
    bool isNot = false;                                  ///< Asks for the contrary.
    std::vector<ref<sceneObject>> activateSceneObjects;  ///< Switched on if so, else off.
    std::vector<ref<component>> activateBehaviours;
    std::vector<ref<sceneObject>> deactivateSceneObjects;  ///< Switched off if so, else on.
    std::vector<ref<component>> deactivateBehaviours;
    event<> ifTrue, isFalse;
};

/// Switches parts of its object by what that is in the room.
class SetupNetworkedObject : public component {
public:
    bool automaticallySetOnStart = true;
    std::vector<NetworkedObjectConfig> configs = std::vector<NetworkedObjectConfig>(1);

    void Set();
    void Set(const NetworkedObjectConfig&);

private:
    void created() override;

    void start() override {
        if (networkObject && automaticallySetOnStart) Set();
    }

    bool hasRole(NetworkedObjectConfigType) const;
    ref<INetworkObject> networkObject;
};

/// The same for whether this is the player at this machine. Until its start it counts as him.
class SetupNetworkedPlayer : public component {
public:
    event<> localPlayer, notLocalPlayer;
    std::vector<ref<sceneObject>> activateIfLocalGos;
    std::vector<ref<component>> activateIfLocalComponents;
    std::vector<ref<sceneObject>> deactivateIfLocalGos;
    std::vector<ref<component>> deactivateIfLocalComponents;

    void Set(bool isLocal);

private:
    void created() override;

    void start() override {
        if (networkObject) Set(networkObject->IsLocalPlayer());
    }

    ref<INetworkObject> networkObject;
};

/// Where the whole scene finds the room.
class NetworkManagerProvider : public PlixUtilities::SceneSingleton<NetworkManagerProvider> {
public:
    const ref<INetworkManager>& NetworkManager() const { return networkManager; }

    void SingletonInitialization() override { networkManager = object().get<INetworkManager>(); }

private:
    ref<INetworkManager> networkManager;
};

}
