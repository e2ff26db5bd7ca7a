#include "platform/network/inside/persistence.h"
#include <algorithm>
#include <enet/enet.h>

namespace network {

void beginTrying(ENetPeer& peer) {
    enet_peer_throttle_configure(&peer, ENET_PEER_PACKET_THROTTLE_INTERVAL, ENET_PEER_PACKET_THROTTLE_ACCELERATION, 0);    // poses are not held back
}
void keepTrying(ENetPeer& peer) {
    enet_peer_timeout(&peer, 1 << 16, 5000, 5000);
    const enet_uint32 pace = std::clamp(peer.roundTripTime * 5 / 4 + 20, 50u, 500u);
    for (ENetListIterator i = enet_list_begin(&peer.sentReliableCommands); i != enet_list_end(&peer.sentReliableCommands); i = enet_list_next(i)) {
        auto& waits = *reinterpret_cast<ENetOutgoingCommand*>(i);
        waits.roundTripTimeout = std::min(waits.roundTripTimeout, pace);
    }
}

}
