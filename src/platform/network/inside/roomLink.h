#pragma once
#include "platform/network/inside/packets.h"
#include <functional>
#include <memory>

namespace network {

/// A player's line to a server.
class roomLink {
public:
    roomLink();
    ~roomLink();  ///< Says goodbye.

    enum states { disconnected, connecting, connected };

    /// "example.org", "10.0.0.7:7077"; none: the own machine, where a server is started when nobody answers.
    void connect(const std::string& address, int fallbackPort = defaultPort);
    void disconnect();
    states state() const;            ///< As of the last `poll`.
    bool wasClosedByServer() const;  ///< The server has ended the last connection; it didn't merely fall silent.
    /// What has come by now. When the line breaks, `state()` says so.
    void poll(const std::function<void(std::string_view message)>& onMessage);
    void send(const packetWriter&, bool reliable = true);
    void flush();

    /// Bytes, with what UDP adds.
    struct traffic {
        double received = 0, sent = 0;
    };

    traffic totalTraffic() const;
    int roundTripMilliseconds() const;

private:
    struct inner;
    std::unique_ptr<inner> inner_;
};

std::uint32_t localClockMilliseconds();  ///< Of this machine, from some start.
/// A server of its own program, for this machine, which outlives the one that starts it. False: it isn't there.
bool startServer(int port);

}
