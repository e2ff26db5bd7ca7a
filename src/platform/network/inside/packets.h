#pragma once
#include "platform/reflection/anyValue.h"
#include <cstring>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

/// What players and their server tell each other: one byte that says what it is, then its parts. Channel 0 loses nothing and
/// keeps the server's order for all; channel 1 is quick and may lose.
namespace network {

inline constexpr std::uint32_t magic = 0x31504e41;   // "ANP1": somebody else's packets do not begin with it
inline constexpr std::uint16_t protocolVersion = 3;  // another number does not understand this one
inline constexpr int defaultPort = 7077;
inline constexpr std::size_t largestMessage = 4096, largestPosePacket = 1100;  // more than one datagram would be sent as reliable pieces
inline constexpr std::size_t longestName = 64, largestState = 500;             // small: who joins is told of all objects at once
inline constexpr int maxPlayerObjects = 4, maxRoomObjects = 64, maxCallableOperations = 8;
inline constexpr int maxPlayers = 16;         // in a room
inline constexpr float maxCoordinate = 1000;  // metres
inline constexpr std::uint8_t noPlayer = 255;
inline constexpr std::uint32_t leaveCode = 7;  // ENet's code of who leaves; a lost connection has none

enum class messageType : std::uint8_t {
    hello,  ///< magic number, protocol, game version, level · answered by `welcome`
    joinRandom,
    openRoom,  ///< name, limit
    createObject,
    destroyObject,
    call,
    state,
    reliablePoses,  ///< Of what has come to rest: on channel 0, unlike `poses`.
    poses,
    clock,  ///< Channel 1.
    welcome,
    opened,
    openFailed,
    joinFailed,
    joined,  ///< own index, players, master's index; after all that is there already
    players  ///< players, master's index
};

struct damagedPacket : std::runtime_error {
    using runtime_error::runtime_error;
};

class packetWriter {
public:
    packetWriter() = default;

    explicit packetWriter(messageType m) { put(m); }

    template <class T>
        requires std::is_trivially_copyable_v<T>
    packetWriter& put(const T& value) {
        bytes.append(reinterpret_cast<const char*>(&value), sizeof value);
        return *this;
    }

    packetWriter& putText(std::string_view t) {  ///< Cut to what a message may hold.
        t = t.substr(0, largestMessage);
        put(static_cast<std::uint16_t>(t.size())).bytes.append(t);
        return *this;
    }

    packetWriter& putAnyValue(const anyValue&);
    std::string bytes;
};

/// Throws `damagedPacket` at whatever cannot be meant: a missing end, numbers that are none, places out of the world.
class packetReader {
public:
    explicit packetReader(std::string_view bytes) : remaining(bytes) {}

    template <class T>
        requires std::is_trivially_copyable_v<T>
    T get() {
        T value;
        std::memcpy(&value, take(sizeof value).data(), sizeof value);
        return value;
    }

    float readFloat();
    vector3 readPosition();
    std::string readText(std::size_t longest = largestMessage);
    anyValue readAnyValue();
    std::string_view take(std::size_t count);

    void expectEnd() const {
        if (!remaining.empty()) throw damagedPacket("it is longer than it should be");
    }

    std::string_view remaining;
};

/// An object that all players have, as they are told of it.
struct objectInfo {
    std::uint16_t number = 0;       ///< Chosen by its maker: his player index, then a number of his own.
    std::uint8_t owner = noPlayer;  ///< His player index; nobody's is the master's.
    std::string templateName;
    vector3 position;
    rotation orientation;
    std::vector<std::string> calls;  ///< What any player may call.
    std::string state, poseBytes;    ///< The last ones, as they were told.

    void write(packetWriter&) const;
    static objectInfo read(packetReader&);
};

/// What `state` tells of an object: whether it is active, and its shared fields.
struct sharedState {
    bool active = true;
    std::vector<anyValue> fields;
    std::string write() const;
    static sharedState read(std::string_view);
};

/// What a player may tell others, whatever is there by now: throws `damagedPacket` at all else. The server cuts off whoever sends
/// that, so an honest game asks before.
void validatePacket(std::string_view packet);

}
