#pragma once
#include <cstdint>

struct _ENetHost;
struct _ENetPeer;

namespace network {

/// What has just come to a host, before ENet looks at it. ENet keeps whatever is well formed, and searches all of it each time:
/// pieces of messages that never end, thousands that wait for one before them.
class datagram {
public:
    explicit datagram(const _ENetHost&);

    _ENetPeer* sender() const { return sender_; }  ///< None: nobody whom the host knows.

    /// How many commands it has; 0: it is nothing that a player sends.
    int commandCountIfValid() const;
    bool isConnectRequest() const;  ///< A stranger asks for a place.
    /// Such requests cost nothing and may come in anybody's name. So a server answers the first one with a cookie, fewer bytes
    /// than it got. True for who asks again with it: he is at his address.
    bool checkOrSendCookie() const;

private:
    const _ENetHost& host_;
    _ENetPeer* sender_ = nullptr;
    std::uint16_t peerIdAndFlags_ = 0;
};

/// The client's side: true if this was the cookie. The waiting connect request is then sent again with it, at once.
bool tryTakeCookie(_ENetHost&);

/// ENet doubles its patience with each lost packet, and gives somebody up after four: on a bad line that happens every minute.
/// So it sends again as soon as an answer is late, more rarely when much is on its way, and only who is silent for five seconds
/// is gone. To be called before each service.
void updateRetransmission(_ENetPeer&);

}
