/*
 * Looks at the raw bytes an ENet host has received, and tunes when ENet sends again. A datagram
 * first finds its sender by number and address. For a known one, commandCountIfValid walks through
 * the commands without changing anything; for a stranger, isConnectRequest and then
 * checkOrSendCookie decide, and tryTakeCookie is the client's answer to the latter.
 * updateRetransmission stands apart: it rewrites a peer's timeouts from its measured round trip
 * and the commands still waiting for an answer.
 */
#include "platform/network/inside/datagrams.h"
#include <algorithm>
#include <array>
#include <bit>
#include <chrono>
#include <cstring>
#include <enet/enet.h>
#include <random>

namespace network {

static constexpr int maxFragments = 32;  // of a message

template <class T>
static const T& as(const enet_uint8* bytes) {
    static_assert(alignof(T) == 1);
    return *reinterpret_cast<const T*>(bytes);
}

// The cast to 16 bits lets the numbers wrap: after 65535, number 1 is 2 ahead. What came before
// the last one gives a negative result.
static int messagesAhead(enet_uint16 netSequence, enet_uint16 lastReceived) {
    return static_cast<std::int16_t>(ENET_NET_TO_HOST_16(netSequence) - lastReceived);
}

/// Whether this is the next message of its channel, or few are missing before it. What is old is answered once more.
static bool isInReceiveWindow(const ENetPeer& peer, const ENetProtocolCommandHeader& header, enet_uint16 netSequence, int maxAhead) {
    // The channel is tested first because it is the index into the peer's channels.
    return header.channelID < peer.channelCount
            && messagesAhead(netSequence, peer.channels[header.channelID].incomingReliableSequenceNumber) <= maxAhead;
}

datagram::datagram(const ENetHost& host) : host_(host) {
    if (host.receivedDataLength < sizeof peerIdAndFlags_) return;
    std::memcpy(&peerIdAndFlags_, host.receivedData, sizeof peerIdAndFlags_);
    peerIdAndFlags_ = ENET_NET_TO_HOST_16(peerIdAndFlags_);
    // The mask takes off the flags. A connect request bears the highest number, which lies past
    // the last peer, so it has no sender.
    const std::size_t peerIndex = peerIdAndFlags_ & ENET_PROTOCOL_MAXIMUM_PEER_ID;
    if (peerIndex >= host.peerCount) return;
    ENetPeer& p = host.peers[peerIndex];
    const bool isSameAddress = p.address.host == host.receivedAddress.host && p.address.port == host.receivedAddress.port;
    if (isSameAddress && p.state != ENET_PEER_STATE_DISCONNECTED) sender_ = &p;
}

bool datagram::isConnectRequest() const {
    constexpr std::size_t length = sizeof(ENetProtocolHeader) + sizeof(ENetProtocolConnect);
    // The subtraction leaves the bare number only if the sent-time flag is set and no other. The
    // exact length means one command and nothing after it, and is tested before that command's
    // byte is read.
    return peerIdAndFlags_ - ENET_PROTOCOL_HEADER_FLAG_SENT_TIME == ENET_PROTOCOL_MAXIMUM_PEER_ID && host_.receivedDataLength == length
            && (host_.receivedData[sizeof(ENetProtocolHeader)] & ENET_PROTOCOL_COMMAND_MASK) == ENET_PROTOCOL_COMMAND_CONNECT;
}

/// Speck64/128, so that nobody can work out the cookie of one address from that of another.
static std::uint32_t cookieFor(const ENetAddress& who, std::uint32_t period) {
    static const auto secret = [dice = std::random_device()]() mutable { return std::array{dice(), dice(), dice(), dice()}; }();
    // Address, port and period form the block, so nothing has to be kept for a stranger. The
    // secret is drawn once per process: a restart makes older cookies worthless.
    std::uint32_t a = who.host, b = who.port | period << 16, key = secret[0], keyWords[] = {secret[1], secret[2], secret[3]};
    for (std::uint32_t round = 0; round < 27; ++round) {
        a = (std::rotr(a, 8) + b) ^ key;
        b = std::rotl(b, 3) ^ a;
        std::uint32_t& n = keyWords[round % 3];
        n = (std::rotr(n, 8) + key) ^ round;
        key = std::rotl(key, 3) ^ n;
    }
    return a;
}

bool datagram::checkOrSendCookie() const {
    // Call it only after isConnectRequest, as the length is not tested here. A cookie holds for
    // its own period of 5 seconds and the next: one made at second 9 (period 1) is good until
    // second 15, when period 3 begins.
    const auto period = static_cast<std::uint32_t>(std::chrono::steady_clock::now().time_since_epoch() / std::chrono::seconds(5));
    const std::uint32_t receivedCookie = as<ENetProtocolConnect>(host_.receivedData + sizeof(ENetProtocolHeader)).data;
    std::uint32_t cookie = cookieFor(host_.receivedAddress, period);
    if (receivedCookie == cookie || receivedCookie == cookieFor(host_.receivedAddress, period - 1)) return true;
    // Sent in the host's own byte order; the client returns the bytes as they are, so they compare
    // equal without conversion.
    const ENetBuffer answer{&cookie, sizeof cookie};
    enet_socket_send(host_.socket, &host_.receivedAddress, &answer, 1);
    return false;
}

bool tryTakeCookie(ENetHost& host) {
    ENetPeer& server = host.peers[0];
    auto& request = *reinterpret_cast<ENetOutgoingCommand*>(enet_list_front(&server.sentReliableCommands));
    const bool isSameAddress = server.address.host == host.receivedAddress.host && server.address.port == host.receivedAddress.port;
    if (!isSameAddress || server.state != ENET_PEER_STATE_CONNECTING || enet_list_empty(&server.sentReliableCommands)
            || host.receivedDataLength != sizeof request.command.connect.data)
        return false;
    std::memcpy(&request.command.connect.data, host.receivedData, host.receivedDataLength);
    // With no time left to wait, ENet takes the request for overdue when it next looks at its
    // timeouts, and nextTimeout makes it look now.
    request.roundTripTimeout = 0;
    server.nextTimeout = host.serviceTime;
    return true;
}

void updateRetransmission(ENetPeer& peer) {
    // With both times at 5000 ms, the silence alone decides, not the number of attempts.
    enet_peer_timeout(&peer, 1 << 16, 5000, 5000);
    // poses are not held back, whatever is said of the line
    peer.packetThrottle = peer.packetThrottleLimit = ENET_PEER_PACKET_THROTTLE_SCALE;
    peer.windowSize = ENET_PROTOCOL_MAXIMUM_WINDOW_SIZE;
    peer.incomingBandwidth = 0, peer.mtu = ENET_HOST_DEFAULT_MTU;
    const bool isConnected = peer.state == ENET_PEER_STATE_CONNECTED;
    if (isConnected) peer.packetThrottleDeceleration = 0;     // compared while connecting
    const enet_uint32 longestRto = isConnected ? 2000 : 250;  // the round trip is a guess at first
    // A round trip of 80 ms gives 80 * 5 / 4 + 20 = 120 ms, one of 10 ms the least, 50.
    const enet_uint32 rto = std::clamp(peer.roundTripTime * 5 / 4 + 20, 50u, longestRto);
    // who answers late would be told everything again and again
    const enet_uint32 leastRto = enet_list_size(&peer.sentReliableCommands) < 24 ? 0 : 1000;
    const ENetListIterator first = enet_list_begin(&peer.sentReliableCommands);
    for (ENetListIterator i = first; i != enet_list_end(&peer.sentReliableCommands); i = enet_list_next(i)) {
        auto& command = *reinterpret_cast<ENetOutgoingCommand*>(i);
        // those that are never acknowledged are sent more and more rarely
        const enet_uint32 backoff = std::max(command.sendAttempts / 3, 1);
        // backoff is 1 up to the fifth sending, 2 from the sixth, 3 from the ninth. With an rto of
        // 100 ms the limit below is passed at the 18th: 100 * 6 * 18 = 10800.
        command.roundTripTimeout = std::max(rto * backoff, command.sendAttempts < 2 ? 0 : leastRto);
        // not acknowledged for ten seconds: he is dropped, whatever else he acknowledges
        if (rto * backoff * command.sendAttempts > 10'000) enet_peer_timeout(&peer, 1, 1, 1);
        const enet_uint32 due = command.sentTime + command.roundTripTimeout;  // ENet would look again only after its own, longer time
        // The earliest due time of all commands wins. The signed difference stays right when the
        // millisecond clock wraps.
        if (i == first || static_cast<std::int32_t>(due - peer.nextTimeout) < 0) peer.nextTimeout = due;
    }
}

// One bad command spoils the whole datagram: the result is then 0, as it is for an unknown sender
// or a datagram without commands.
int datagram::commandCountIfValid() const {
    if (!sender_ || host_.receivedDataLength > host_.mtu) return 0;
    const bool hasSentTime = peerIdAndFlags_ & ENET_PROTOCOL_HEADER_FLAG_SENT_TIME;
    const enet_uint8* at = host_.receivedData + (hasSentTime ? sizeof(ENetProtocolHeader) : sizeof peerIdAndFlags_);
    const enet_uint8* const end = host_.receivedData + host_.receivedDataLength;
    const int maxAhead = sender_->data ? 256 : 1024;  // of messages; fewer from guests: ENet searches all that wait
    int count = 0;
    for (; at < end; ++count) {
        const auto kind = static_cast<enet_uint8>(*at & ENET_PROTOCOL_COMMAND_MASK);
        const std::size_t size = enet_protocol_command_size(kind);
        // The size must be known to fit before the bytes are read as a command.
        if (!size || static_cast<std::size_t>(end - at) < size || count == ENET_PROTOCOL_MAXIMUM_PACKET_COMMANDS) return 0;
        const auto& command = as<ENetProtocol>(at);
        enet_uint16 length = 0;
        bool isSensible =
                hasSentTime || !(*at & ENET_PROTOCOL_COMMAND_FLAG_ACKNOWLEDGE);  // else nobody could answer, and ENet waits for ever
        switch (kind) {
        case ENET_PROTOCOL_COMMAND_SEND_RELIABLE:
            length = command.sendReliable.dataLength;
            isSensible = isSensible && isInReceiveWindow(*sender_, command.header, command.header.reliableSequenceNumber, maxAhead);
            break;
        case ENET_PROTOCOL_COMMAND_SEND_FRAGMENT:
            length = command.sendFragment.dataLength;
            // The pieces of a message are judged by the number of its first piece, which they
            // share.
            isSensible = isSensible && isInReceiveWindow(*sender_, command.header, command.sendFragment.startSequenceNumber, maxAhead)
                    && ENET_NET_TO_HOST_32(command.sendFragment.fragmentCount) <= maxFragments;
            break;
        case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE:  // may be lost: it waits for nothing, and makes no others old
            length = command.sendUnreliable.dataLength;
            // With 0 allowed ahead, the reliable message it follows must already have come.
            isSensible = isInReceiveWindow(*sender_, command.header, command.header.reliableSequenceNumber, 0)
                    && messagesAhead(command.sendUnreliable.unreliableSequenceNumber,
                               sender_->channels[command.header.channelID].incomingUnreliableSequenceNumber)
                            < 1000;
            break;
        case ENET_PROTOCOL_COMMAND_SEND_UNSEQUENCED:
        case ENET_PROTOCOL_COMMAND_SEND_UNRELIABLE_FRAGMENT: return 0;
        case ENET_PROTOCOL_COMMAND_DISCONNECT:  // a game's server knows their number; others may send in its name
            // The data must be the connectID, save for its lowest bit: for 0x50, both 0x50 and
            // 0x51 pass, while 0x52 differs by 2 and does not.
            isSensible = isSensible && (sender_->data || (ENET_NET_TO_HOST_32(command.disconnect.data) ^ sender_->connectID) <= 1);
            break;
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
