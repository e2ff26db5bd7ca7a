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
    _ENetPeer* sender() const { return sender_; }      ///< None: a stranger, or nobody who is known there.
    /// How many commands it has; 0: it is nothing that a player sends.
    int commands() const;
    bool isGreeting() const;                  ///< A stranger asks for a place.

private:
    const _ENetHost& host_;
    _ENetPeer* sender_ = nullptr;
    std::uint16_t head_ = 0;
};

}
