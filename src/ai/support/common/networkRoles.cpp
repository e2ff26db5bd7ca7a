/*
 * Answers what an object is in the room and switches events, objects and components accordingly.
 * Both setup classes look up an INetworkObject on their own object in created() and act on it in
 * start(). Without one they log an error, and start() leaves everything as it is.
 */
#include "ai/support/common/networkRoles.h"
#include "ai/support/common/switching.h"
#include "platform/network/room.h"
#include "platform/network/sharedObject.h"

namespace PlixModules::PlixCommonGameLibrary::Network {

bool roomRole::IsServer() const { return room::isMaster(); }

bool roomRole::IsOwner() const { return hasAuthorityOver(object()); }

float roomRole::NetworkTime() const { return static_cast<float>(room::time()); }

static ref<INetworkObject> roleOf(const component& part) {
    const auto role = part.object().get<INetworkObject>();
    if (!role) logError("No InetworkObject detected!", &part);
    return role;
}

void SetupNetworkedObject::created() { networkObject = roleOf(*this); }

void SetupNetworkedObject::Set() {
    // Works on a copy, because an event or a woken object may change configs during the loop. Such
    // changes count from the next Set().
    for (const NetworkedObjectConfig& config : std::vector(configs)) Set(config);
}

void SetupNetworkedObject::Set(const NetworkedObjectConfig& config) {
    // isNot turns the answer round: asking for IsServer with isNot on a mere client gives false !=
    // true, so ifTrue is raised. The event comes before the switching, so the lists have the last
    // word over what its listeners switch.
    const bool result = hasRole(config.configType) != config.isNot;
    (result ? config.ifTrue : config.isFalse)();
    setAllActive(config.activateSceneObjects, result);
    setAllActive(config.deactivateSceneObjects, !result);
    setAllEnabled(config.activateBehaviours, result);
    setAllEnabled(config.deactivateBehaviours, !result);
}

bool SetupNetworkedObject::hasRole(NetworkedObjectConfigType type) const {
    const INetworkObject& role = *networkObject;
    switch (type) {
    case NetworkedObjectConfigType::IsClient: return role.IsClient();
    case NetworkedObjectConfigType::IsServer: return role.IsServer();
    case NetworkedObjectConfigType::IsDedicatedServer: return role.IsServer() && !role.IsClient();
    case NetworkedObjectConfigType::IsHost: return role.IsServer() && role.IsClient();
    case NetworkedObjectConfigType::IsOwner: return role.IsOwner();
    case NetworkedObjectConfigType::IsLocalPlayer: return role.IsLocalPlayer();
    case NetworkedObjectConfigType::IsConnected: return role.IsClient() || role.IsServer();
    }
    throw std::out_of_range("configType");
}

void SetupNetworkedPlayer::created() {
    networkObject = roleOf(*this);
    // A provisional answer that start() replaces. If no role was found, it stays.
    Set(true);
}

void SetupNetworkedPlayer::Set(bool isLocal) {
    (isLocal ? localPlayer : notLocalPlayer)();
    setAllActive(activateIfLocalGos, isLocal);
    setAllActive(deactivateIfLocalGos, !isLocal);
    setAllEnabled(activateIfLocalComponents, isLocal);
    setAllEnabled(deactivateIfLocalComponents, !isLocal);
}

}
