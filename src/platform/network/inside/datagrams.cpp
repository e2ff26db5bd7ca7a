#include "platform/network/inside/datagrams.h"
#include <cstring>
#include <enet/enet.h>

namespace network {

static constexpr int mostAhead = 256, mostPieces = 32;   // of messages; who sends more at once talks too much

template <class T> static const T& as(const enet_uint8* bytes) {
    static_assert(alignof(T) == 1);
    return *reinterpret_cast<const T*>(bytes);
}

/// Whether this is the next message of its channel, or few are missing before it. What is old is answered once more.
static bool isNear(const ENetPeer& by, const ENetProtocolCommandHeader& head, enet_uint16 number, int most) {
    if (head.channelID >= by.channelCount) return false;
    const auto ahead = static_cast<std::int16_t>(ENET_NET_TO_HOST_16(number) - by.channels[head.channelID].incomingReliableSequenceNumber);
    return ahead <= most;
}

datagram::datagram(const ENetHost& host) : host_(host) {
    if (host.receivedDataLength < sizeof head_) return;
    std::memcpy(&head_, host.receivedData, sizeof head_);
    head_ = ENET_NET_TO_HOST_16(head_);
    const std::size_t number = head_ & ENET_PROTOCOL_MAXIMUM_PEER_ID;
    if (number >= host.peerCount) return;
    ENetPeer& p = host.peers[number];
    const bool isHe = p.address.host == host.receivedAddress.host && p.address.port == host.receivedAddress.port;
    if (isHe && p.state != ENET_PEER_STATE_DISCONNECTED) sender_ = &p;
}
bool datagram::isGreeting() const {
    constexpr std::size_t length = sizeof(ENetProtocolHeader) + sizeof(ENetProtocolConnect);
    return head_ - ENET_PROTOCOL_HEADER_FLAG_SENT_TIME == ENET_PROTOCOL_MAXIMUM_PEER_ID && host_.receivedDataLength == length
        && (host_.receivedData[sizeof(ENetProtocolHeader)] & ENET_PROTOCOL_COMMAND_MASK) == ENET_PROTOCOL_COMMAND_CONNECT;
}
int datagram::commands() const {
    if (!sender_ || host_.receivedDataLength > host_.mtu) return 0;
    const enet_uint8* at = host_.receivedData + (head_ & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME ? sizeof(ENetProtocolHeader) : sizeof head_);
    const enet_uint8* const end = host_.receivedData + host_.receivedDataLength;
    int count = 0;
    for (; at < end; ++count) {
        const auto kind = static_cast<enet_uint8>(*at & ENET_PROTOCOL_COMMAND_MASK);
        const std::size_t size = enet_protocol_command_size(kind);
        if (!size || static_cast<std::size_t>(end - at) < size || count == ENET_PROTOCOL_MAXIMUM_PACKET_COMMANDS) return 0;
        const auto& is = as<ENetProtocol>(at);
        enet_uint16 length = 0;
        bool isSensible = true;
        switch (kind) {
        case ENET_PROTOCOL_COMMAND_SEND_RELIABLE:
            length = is.sendReliable.dataLength;
            isSensible = isNear(*sender_, is.header, is.header.reliableSequenceNumber, mostAhead);
            break;
        case ENET_PROTOCOL_COMMAND_SEND_FRAGMENT:
            length = is.sendFragment.dataLength;
            isSensible = isNear(*sender_, is.header, is.sendFragment.startSequenceNumber, mostAhead) && ENET_NET_TO_HOST_32(is.sendFragment.fragmentCount) <= mostPieces;
            break;
        case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE:        // may be lost, so it waits for nothing
            length = is.sendUnreliable.dataLength;
            isSensible = isNear(*sender_, is.header, is.header.reliableSequenceNumber, 0);
            break;
        case ENET_PROTOCOL_COMMAND_SEND_UNSEQUENCED: case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE_FRAGMENT: return 0;
        default: break;
        }
        at += size;
        length = ENET_NET_TO_HOST_16(length);
        if (!isSensible || end - at < length) return 0;
        at += length;
    }
    return count;
}

}
