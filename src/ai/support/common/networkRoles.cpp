#include "ai/support/common/networkRoles.h"
#include "ai/support/common/switching.h"
#include "platform/network/room.h"
#include "platform/network/sharedObject.h"

namespace PlixModules::PlixCommonGameLibrary::Network {

bool roomRole::IsServer() const { return room::isMaster(); }
bool roomRole::IsOwner() const { return isOwn(object()); }
float roomRole::NetworkTime() const { return static_cast<float>(room::time()); }

static ref<INetworkObject> roleOf(const component& of) {
    const auto role = of.object().get<INetworkObject>();
    if (!role) logError("No InetworkObject detected!", &of);
    return role;
}

void SetupNetworkedObject::created() { networkObject = roleOf(*this); }
void SetupNetworkedObject::Set() { for (const NetworkedObjectConfig& config : std::vector(configs)) Set(config); }
void SetupNetworkedObject::Set(const NetworkedObjectConfig& config) {
    const bool result = is(config.configType) != config.isNot;
    (result ? config.ifTrue : config.isFalse)();
    activate(config.activateSceneObjects, result);
    activate(config.deactivateSceneObjects, !result);
    enable(config.activateBehaviours, result);
    enable(config.deactivateBehaviours, !result);
}
bool SetupNetworkedObject::is(NetworkedObjectConfigType type) const {
    const INetworkObject& its = *networkObject;
    switch (type) {
    case NetworkedObjectConfigType::IsClient: return its.IsClient();
    case NetworkedObjectConfigType::IsServer: return its.IsServer();
    case NetworkedObjectConfigType::IsDedicatedServer: return its.IsServer() && !its.IsClient();
    case NetworkedObjectConfigType::IsHost: return its.IsServer() && its.IsClient();
    case NetworkedObjectConfigType::IsOwner: return its.IsOwner();
    case NetworkedObjectConfigType::IsLocalPlayer: return its.IsLocalPlayer();
    case NetworkedObjectConfigType::IsConnected: return its.IsClient() || its.IsServer();
    }
    throw std::out_of_range("configType");
}

void SetupNetworkedPlayer::created() {
    networkObject = roleOf(*this);
    Set(true);
}
void SetupNetworkedPlayer::Set(bool isLocal) {
    (isLocal ? localPlayer : notLocalPlayer)();
    activate(activateIfLocalGos, isLocal);
    activate(deactivateIfLocalGos, !isLocal);
    enable(activateIfLocalComponents, isLocal);
    enable(deactivateIfLocalComponents, !isLocal);
}

}
