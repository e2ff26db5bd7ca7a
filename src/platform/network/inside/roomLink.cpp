/*
 * Keeps a player's ENet connection and moves it on only inside `poll`. `connect` makes a new host
 * and looks the name up on another thread; later polls pick up the address, ask the server for a
 * connection, and pass on messages once ENet reports it. `closeConnection` is the common way back
 * to `disconnected`, for the caller, for failures and for a broken line. It leaves the host in
 * place, so `poll` can finish its round after it.
 */
#include "platform/network/inside/roomLink.h"
#include "platform/log.h"
#include "platform/network/inside/datagrams.h"
#include <chrono>
#include <enet/enet.h>
#include <filesystem>
#include <future>
#include <spawn.h>

extern char** environ;

namespace network {

std::uint32_t localClockMilliseconds() {
    using clock = std::chrono::steady_clock;
    // Starting a second in the past keeps the result at 1000 or more from the first call. As 32
    // bits of milliseconds it wraps after some 49 days.
    static const auto start = clock::now() - std::chrono::seconds(1);
    return static_cast<std::uint32_t>(std::chrono::duration_cast<std::chrono::milliseconds>(clock::now() - start).count());
}

bool startServer(int port) {
    std::error_code fault;
    // The server program is looked for beside the running one, whatever the working directory is.
    const auto program = std::filesystem::read_symlink("/proc/self/exe", fault).parent_path() / "antipode";
    if (fault || !std::filesystem::exists(program, fault)) return false;
    // `posix_spawn` wants writable character pointers, so the arguments are strings of their own
    // that live until the call is over.
    std::string path = program.string(), roomsOption = "--rooms", portText = std::to_string(port), localOnlyOption = "--for-this-machine";
    char* const arguments[] = {path.data(), roomsOption.data(), portText.data(), localOnlyOption.data(), nullptr};
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID);  // the end of this game, or of its terminal, is none of its business
    posix_spawn_file_actions_t fileActions;
    posix_spawn_file_actions_init(&fileActions);
    // Input is opened for reading, both outputs for writing, so the server does not hold on to the
    // terminal or pipes of the game.
    for (const int stream : {0, 1, 2}) posix_spawn_file_actions_addopen(&fileActions, stream, "/dev/null", stream ? 1 : 0, 0);
    pid_t child = 0;
    // Zero means success, hence the negation. It says that the process exists, not that it already
    // listens.
    const bool hasStarted = !posix_spawn(&child, path.c_str(), &fileActions, &attributes, arguments, environ);
    posix_spawn_file_actions_destroy(&fileActions);
    posix_spawnattr_destroy(&attributes);
    return hasStarted;
}

struct roomLink::inner {
    ENetHost* host = nullptr;  // a new one for each connection: late answers to the last one would end it
    ENetPeer* server = nullptr;
    states state = disconnected;
    std::future<std::optional<ENetAddress>> addressLookup;                  // names may take seconds
    std::vector<std::future<std::optional<ENetAddress>>> abandonedLookups;  // but nobody waits for them
    bool mayStartServer = false, isClosedByServer = false;
    int port = defaultPort;
    double connectStartedAt = 0;
    traffic totalTraffic;

    static double localClockSeconds() { return network::localClockMilliseconds() / 1000.0; }

    void closeConnection() {
        // Sends the goodbye without waiting for an answer, and ENet reports no event for it. The
        // pointer is cleared at once, so closing twice does no harm.
        if (server) enet_peer_disconnect_now(std::exchange(server, nullptr), leaveCode);
        // The future of `std::async` blocks in its destructor until its thread is done. Only
        // finished lookups are dropped here; a running one is set aside.
        std::erase_if(abandonedLookups, [](auto& s) { return s.wait_for(std::chrono::seconds(0)) == std::future_status::ready; });
        if (addressLookup.valid()) abandonedLookups.push_back(std::move(addressLookup));
        state = disconnected;
    }

    void continueConnecting() {
        if (addressLookup.valid()) {
            if (addressLookup.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
            // `get` leaves the future invalid, so this block runs once for each connection, and
            // the half second below counts from here, not from the start of the lookup.
            const auto address = addressLookup.get();
            connectStartedAt = localClockSeconds();
            if (!address || !(server = enet_host_connect(host, &*address, 2, 0))) return closeConnection();
        }
        // The flag is cleared before the attempt, so a server is started at most once. ENet goes
        // on repeating its request meanwhile, and the new server can answer that.
        if (mayStartServer && localClockSeconds() - connectStartedAt > 0.5 && (mayStartServer = false, !startServer(port)))
            closeConnection();
    }

    void countTraffic() {
        const double headerBytes = 28;  // of IP and UDP
        totalTraffic.received += host->totalReceivedData + headerBytes * host->totalReceivedPackets;
        totalTraffic.sent += host->totalSentData + headerBytes * host->totalSentPackets;
        // ENet counts in 32 bits, so its counters are emptied into the sums each time. Ten packets
        // with 500 bytes in all add 500 + 28 * 10 = 780.
        host->totalReceivedData = host->totalReceivedPackets = host->totalSentData = host->totalSentPackets = 0;
    }
};

roomLink::roomLink() : inner_(std::make_unique<inner>()) {}

roomLink::~roomLink() {
    // The peer belongs to the host, so the goodbye has to come before the host is destroyed.
    inner_->closeConnection();
    if (inner_->host) enet_host_destroy(inner_->host);
}

void roomLink::connect(const std::string& address, int fallbackPort) {
    inner& connection = *inner_;
    connection.closeConnection();
    if (connection.host) enet_host_destroy(connection.host);
    connection.host = enet_initialize() ? nullptr : enet_host_create(nullptr, 1, 2, 0, 0);  // without an address: it accepts no connections
    if (!connection.host) return;
    const std::size_t colon = address.rfind(':');
    // Without a colon this is the whole text. ":8000" leaves an empty name, which means this
    // machine, with port 8000.
    std::string hostName = address.substr(0, colon);
    int portNumber = fallbackPort;
    if (colon != address.npos && (!parseInteger(address.substr(colon + 1), portNumber) || portNumber < 1 || portNumber > 65535))
        return logWarning("\"" + address + "\" is no address");
    // Has to be read before the empty name is replaced below: a server is started only for whoever
    // named none.
    connection.mayStartServer = hostName.empty();
    connection.isClosedByServer = false;
    connection.port = portNumber;
    connection.state = connecting;
    if (hostName.empty()) hostName = "127.0.0.1";
    // The lookup may block, so it has a thread to itself, and it takes copies because the link may
    // be closed or connected anew meanwhile.
    connection.addressLookup = std::async(std::launch::async, [hostName, portNumber]() -> std::optional<ENetAddress> {
        ENetAddress found{};
        if (enet_address_set_host(&found, hostName.c_str()) < 0) return std::nullopt;
        found.port = static_cast<enet_uint16>(portNumber);
        return found;
    });
}

void roomLink::disconnect() { inner_->closeConnection(); }

bool roomLink::wasClosedByServer() const { return inner_->isClosedByServer; }

roomLink::states roomLink::state() const { return inner_->state; }

void roomLink::poll(const std::function<void(std::string_view)>& onMessage) {
    inner& connection = *inner_;
    if (connection.state == disconnected) return;
    if (connection.state == connecting) connection.continueConnecting();
    if (connection.server) updateRetransmission(*connection.server);
    // ENet asks this about each raw datagram before it reads it; 1 means that it is dealt with and
    // goes no further.
    connection.host->intercept = [](ENetHost* host, ENetEvent*) {
        return tryTakeCookie(*host) || !datagram(*host).commandCountIfValid() ? 1 : 0;
    };
    ENetEvent e;
    // The state is checked for each message, since `onMessage` may disconnect. A timeout of 0
    // keeps the frame from waiting.
    for (int messagesLeft = 100; messagesLeft && connection.state != disconnected && enet_host_service(connection.host, &e, 0) > 0;
            --messagesLeft) {  // the rest with the next frame
        if (e.type == ENET_EVENT_TYPE_CONNECT) connection.state = connected;
        else if (e.type == ENET_EVENT_TYPE_DISCONNECT) {
            // A line that merely fell silent reports 0, so the lowest bit marks an end that the
            // server wanted.
            connection.isClosedByServer = e.data & 1;
            logInformation(connection.isClosedByServer ? "the server has cut the game off" : "the server cannot be heard any more");
            connection.closeConnection();
        } else if (e.type == ENET_EVENT_TYPE_RECEIVE) {
            const std::string message(reinterpret_cast<const char*>(e.packet->data), e.packet->dataLength);
            // The message has been copied, so the packet can go before the handler runs and is not
            // lost if that throws.
            enet_packet_destroy(e.packet);
            // Channel 1 may carry only poses and clock; anything else that comes there is dropped.
            if (!e.channelID || message.starts_with(static_cast<char>(messageType::poses))
                    || message.starts_with(static_cast<char>(messageType::clock)))
                onMessage(message);
        }
    }
    connection.countTraffic();
}

void roomLink::send(const packetWriter& message, bool reliable) {
    if (inner_->state != connected) return;
    ENetPacket* p = enet_packet_create(message.bytes.data(), message.bytes.size(), reliable ? ENET_PACKET_FLAG_RELIABLE : 0);
    // ENet owns the packet once it is accepted; after a refusal it still belongs to us.
    if (enet_peer_send(inner_->server, reliable ? 0 : 1, p) < 0) enet_packet_destroy(p);
}

void roomLink::flush() {
    // Sends what is queued without waiting for the next `poll`; in any state but `disconnected`
    // there is a host.
    if (inner_->state != disconnected) enet_host_flush(inner_->host);
}

roomLink::traffic roomLink::totalTraffic() const { return inner_->totalTraffic; }

int roomLink::roundTripMilliseconds() const { return inner_->server ? static_cast<int>(inner_->server->roundTripTime) : 0; }

}
