#include "platform/network/inside/persistence.h"
#include <algorithm>
#include <enet/enet.h>

namespace network {

void beginTrying(ENetPeer& peer) {
    enet_peer_throttle_configure(&peer, ENET_PEER_PACKET_THROTTLE_INTERVAL, ENET_PEER_PACKET_THROTTLE_ACCELERATION, 0);    // poses are not held back
}
void tryAtOnce(ENetPeer& peer) {
    if (enet_list_empty(&peer.sentReliableCommands)) return;
    reinterpret_cast<ENetOutgoingCommand*>(enet_list_front(&peer.sentReliableCommands))->roundTripTimeout = 0;
    peer.nextTimeout = peer.host->serviceTime;
}
void keepTrying(ENetPeer& peer) {
    enet_peer_timeout(&peer, 1 << 16, 5000, 5000);
    peer.nextTimeout = peer.host->serviceTime;                 // ENet would look again only after its own, longer time
    peer.windowSize = 4 * ENET_PROTOCOL_MAXIMUM_WINDOW_SIZE;   // on its way at once: with one, 400 ms and some loss leave 100 kB/s
    const enet_uint32 pace = std::clamp(peer.roundTripTime * 5 / 4 + 20, 50u, 2000u);
    for (ENetListIterator i = enet_list_begin(&peer.sentReliableCommands); i != enet_list_end(&peer.sentReliableCommands); i = enet_list_next(i)) {
        auto& waits = *reinterpret_cast<ENetOutgoingCommand*>(i);
        const enet_uint32 rarely = std::max(waits.sendAttempts / 3, 1);      // who confirms some messages and never others gets them for ever
        waits.roundTripTimeout = std::min(waits.roundTripTimeout, pace * rarely);
    }
}

}
