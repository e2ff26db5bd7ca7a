#include "platform/network/roomServer.h"
#include "platform/log.h"
#include "platform/network/inside/datagrams.h"
#include "platform/network/inside/packets.h"
#include "platform/network/inside/poses.h"
#include <chrono>
#include <deque>
#include <enet/enet.h>
#include <linux/filter.h>
#include <list>
#include <sys/socket.h>

using namespace network;

namespace {  // names that others may have, too

/// Not by ENet's clock, which begins anew every 49.7 days.
double steadySeconds() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

constexpr std::ptrdiff_t maxGuests = 1000, maxGuestsPerAddress = 64;
constexpr std::size_t maxReceiveQueueBytes = 50'000;  // bytes of one guest
constexpr std::size_t maxPendingBytes = 450'000;      // for him: a full room, and all that the others may say at once
constexpr std::size_t maxInFlightBytes = 32'000;      // of that: ENet searches all that it has each time
constexpr std::size_t messageOverhead = 100;          // what each costs beside its bytes

/// So much a second, and some at once. What costs more than is left is owed.
class tokenBucket {
public:
    tokenBucket(double rate, double burst) : rate_(rate), burst_(burst) {}

    double available() const { return std::min(available_ + (steadySeconds() - updatedAt_) * rate_, burst_); }

    void pay(double price) { available_ = available() - price, updatedAt_ = steadySeconds(); }

    bool tryPay(double amount) { return available() > 0 && (pay(amount), true); }

    bool isFull() const { return available() >= burst_; }

private:
    double rate_, burst_, available_ = burst_, updatedAt_ = steadySeconds();
};

/// What players cost all others: bytes that those hear, things that their games make; and what is told to who comes.
struct rateLimits {
    tokenBucket bytes{100'000, 40'000}, creations{4, maxRoomObjects}, joinBytes{500'000, 1'000'000};
};

struct guest;

struct playersRoom {
    std::string name, level;
    std::size_t capacity = 0;
    std::vector<guest*> members;  // as they came: the first one is the master
    std::map<std::uint16_t, objectInfo> objects;

    struct poseUpdate {
        std::uint8_t sender;
        std::string bytes;
    };

    std::vector<poseUpdate> pendingPoses;  // since they were passed on
    double posesSentAt = 0;
};

struct guest {
    ENetPeer* peer = nullptr;
    std::string endpoint, level;                         // whose players he can meet
    double enteredAt = steadySeconds(), waitsUntil = 0;  // entered his room, or the server
    double openingDeadline = 0;                          // he found no room: others of his level wait for the one that he opens
    int waitCount = 0;                                   // for others to open a room
    bool hasGreeted = false;
    playersRoom* room = nullptr;
    std::uint8_t playerIndex = noPlayer;
    std::deque<std::string> receiveQueue, sendQueue;
    std::size_t receiveQueueBytes = 0, pendingBytes = 0,
                inFlightBytes = 0;               // `pendingBytes`: not arrived yet; `inFlightBytes`: of these, ENet has
    tokenBucket commandBudget{2000, 2000};       // of ENet, such as each answer to what he is told
    rateLimits limits{{3000, 10'000}, {2, 24}};  // he comes back to life every six seconds at most

    bool isMaster() const { return room && room->members.front() == this; }
};

}

struct roomServer::inner {
    settings config;
    ENetHost* host = nullptr;
    std::map<enet_uint32, rateLimits> limitsByAddress;  // only those not full again
    std::list<guest> guests;
    std::list<playersRoom> rooms;
    const double startedAt = steadySeconds();  // the time of all players counts from here
    double emptySince = steadySeconds();

    void send(guest& to, const std::string& bytes) {
        to.pendingBytes += bytes.size() + messageOverhead;
        to.sendQueue.push_back(bytes);
        sendQueued(to);
    }

    void sendQueued(guest& to) {
        for (; to.inFlightBytes < maxInFlightBytes && !to.sendQueue.empty(); to.sendQueue.pop_front()) {
            ENetPacket* p = enet_packet_create(to.sendQueue.front().data(), to.sendQueue.front().size(), ENET_PACKET_FLAG_RELIABLE);
            to.inFlightBytes += p->dataLength + messageOverhead;
            p->userData = &to;
            p->freeCallback = [](ENetPacket* freedPacket) {
                guest& receiver = *static_cast<guest*>(freedPacket->userData);
                receiver.pendingBytes -= freedPacket->dataLength + messageOverhead,
                        receiver.inFlightBytes -= freedPacket->dataLength + messageOverhead;
            };
            if (enet_peer_send(to.peer, 0, p) < 0) enet_packet_destroy(p);
        }
    }

    void sendUnreliable(guest& to, const std::string& bytes) {
        ENetPacket* p = enet_packet_create(bytes.data(), bytes.size(), 0);
        if (enet_peer_send(to.peer, 1, p) < 0) enet_packet_destroy(p);
    }

    void send(guest& to, messageType m) { send(to, packetWriter(m).bytes); }

    void broadcast(const playersRoom& to, const std::string& bytes, const guest* except = nullptr) {
        for (guest* g : to.members)
            if (g != except) send(*g, bytes);
    }

    void sendCountAndMaster(const playersRoom& r) {
        broadcast(r,
                packetWriter(messageType::players)
                        .put(static_cast<std::uint8_t>(r.members.size()))
                        .put(r.members.front()->playerIndex)
                        .bytes);
    }

    void leaveRoom(guest& g) {
        playersRoom* const r = std::exchange(g.room, nullptr);
        if (!r) return;
        std::erase(r->members, &g);
        if (r->members.empty()) {
            rooms.remove_if([r](const playersRoom& x) { return &x == r; });
            return;
        }
        std::erase_if(r->objects, [&](const auto& entry) {
            const bool isHis = entry.second.owner == g.playerIndex;
            if (isHis) broadcast(*r, packetWriter(messageType::destroyObject).put(entry.first).bytes);
            return isHis;
        });
        sendCountAndMaster(*r);
    }

    void removeGuest(guest& g) {
        leaveRoom(g);
        g.peer->data = nullptr;
        guests.remove_if([&g](const guest& x) { return &x == &g; });
        if (guests.empty()) emptySince = steadySeconds();
    }

    void cutOff(guest& g, const std::string& why) {
        logWarning("cut off " + g.endpoint + ": " + why);
        enet_peer_disconnect_now(g.peer, g.peer->connectID | 1);  // and all that waits for him is gone
        removeGuest(g);
    }

    // Datagrams, before anything is kept of them

    bool admit(const datagram& d) {
        if (d.isConnectRequest()) return d.checkOrSendCookie() && (dropHalfOpenIfFull(), true);
        const int commandCount = d.commandCountIfValid();
        if (!commandCount) return false;
        auto* const g = static_cast<guest*>(d.sender()->data);
        return g ? g->commandBudget.tryPay(commandCount) : commandCount <= 8;
    }

    /// A guest may answer the cookie, but never finish connecting. With no place left one such gives way, of the address with the most.
    void dropHalfOpenIfFull() {
        std::map<enet_uint32, std::vector<ENetPeer*>> halfOpen;
        for (ENetPeer* p = host->peers; p != host->peers + host->peerCount; ++p) {
            if (p->state == ENET_PEER_STATE_DISCONNECTED) return;
            if (p->state == ENET_PEER_STATE_ACKNOWLEDGING_CONNECT) halfOpen[p->address.host].push_back(p);
        }
        const auto most = std::ranges::max_element(halfOpen, {}, [](const auto& entry) { return entry.second.size(); });
        if (most != halfOpen.end()) enet_peer_reset(most->second[host->serviceTime % most->second.size()]);
    }

    /// The fewer places are left, the fewer an address may have: nobody takes
    /// the last ones from all others. Of its own lines the idle ones give way.
    bool ensureSlotFor(const ENetPeer& newcomer) {
        const auto isSameAddress = [&](const guest& g) { return g.peer->address.host == newcomer.address.host; };
        if (std::count_if(guests.begin(), guests.end(), isSameAddress) < std::min(maxGuestsPerAddress, maxGuests - std::ssize(guests)))
            return true;
        guest* idle = nullptr;
        for (guest& g : guests)
            if (!g.room && isSameAddress(g) && (!idle || g.enteredAt < idle->enteredAt)) idle = &g;
        if (idle) cutOff(*idle, "others need its place");
        return idle;
    }

    // What one says costs all who hear it. Nobody is refused for the price: he is heard later.
    /// In a room everybody pays for himself, and his address too in his first
    /// seconds there. Outside, and as a new master, his address alone pays.
    std::vector<rateLimits*> limitsToCharge(guest& g) {
        const bool isNew = !g.room || steadySeconds() - g.enteredAt < 5;
        if (!isNew) return {&g.limits};
        return g.room && !g.isMaster() ? std::vector{&g.limits, &limitsOfAddress(g)} : std::vector{&limitsOfAddress(g)};
    }

    rateLimits& limitsOfAddress(const guest& g) { return limitsByAddress[g.peer->address.host]; }

    /// One message of each in turn. Who could not pay before still cannot.
    void processReceived() {
        const auto canProcess = [this](guest& g) {
            return !g.receiveQueue.empty()
                    && std::ranges::all_of(limitsToCharge(g), [kind = kindOf(g.receiveQueue.front())](const rateLimits* limits) {
                           const tokenBucket& specificBucket = kind == messageType::createObject ? limits->creations
                                   : kind == messageType::joinRandom                             ? limits->joinBytes
                                                                                                 : limits->bytes;
                           return limits->bytes.available() > 0 && specificBucket.available() > 0;
                       });
        };
        for (auto next = guests.begin(), i = next; (i = std::find_if(next, guests.end(), canProcess)) != guests.end();) {
            next = std::next(i);
            guests.splice(guests.end(), guests, i);
            const std::string packet = std::move(i->receiveQueue.front());
            i->receiveQueue.pop_front();
            i->receiveQueueBytes -= priceOf(packet);
            for (rateLimits* limits : limitsToCharge(*i)) {
                const double divisor = limits == &i->limits && i->isMaster() ? 8 : 1;  // he speaks for all that is the room's
                limits->bytes.pay(static_cast<double>(priceOf(packet)) / divisor);
                if (kindOf(packet) == messageType::createObject) limits->creations.pay((packet[1] ? 1 : 12) / divisor);
            }
            try {
                process(*i, packet);
            } catch (const damagedPacket& why) { cutOff(*i, why.what()); }
            if (next == guests.end() && !guests.empty()) --next;  // nobody else is left to talk
        }
    }

    static messageType kindOf(const std::string& packet) { return static_cast<messageType>(packet[0]); }

    // poses go on together
    static std::size_t priceOf(const std::string& packet) {
        return packet.size() + (kindOf(packet) == messageType::poses ? 20 : messageOverhead);
    }

    // Rooms

    static std::string creationMessage(const objectInfo& newObject) {
        packetWriter writer(messageType::createObject);
        newObject.write(writer);
        return writer.bytes;
    }

    void enterRoom(guest& g, playersRoom& r) {
        std::uint8_t index = 0;
        const auto isTaken = [&] {
            return std::any_of(r.members.begin(), r.members.end(), [&](const guest* m) { return m->playerIndex == index; });
        };
        while (isTaken()) ++index;
        g.room = &r;
        g.enteredAt = steadySeconds();
        g.playerIndex = index;
        g.waitsUntil = 0;
        r.members.push_back(&g);
        const std::size_t bytesBefore = g.pendingBytes;
        for (const auto& [number, info] : r.objects) send(g, creationMessage(info));
        limitsOfAddress(g).joinBytes.pay(static_cast<double>(g.pendingBytes - bytesBefore) + 20'000);  // all others hear of it, too
        send(g,
                packetWriter(messageType::joined)
                        .put(index)
                        .put(static_cast<std::uint8_t>(r.members.size()))
                        .put(r.members.front()->playerIndex)
                        .bytes);
        sendCountAndMaster(r);
    }

    /// The fullest that has a place left: whoever comes back finds his friends there. Many of one address count little: they may be nobody.
    playersRoom* fullestOpenRoom(const std::string& level) {
        const auto rank = [](const playersRoom& r) {
            std::map<enet_uint32, bool> addresses;
            for (const guest* m : r.members) addresses[m->peer->address.host] = true;
            return std::pair(addresses.size(), r.members.size());
        };
        playersRoom* best = nullptr;
        for (playersRoom& r : rooms)
            if (r.level == level && r.members.size() < r.capacity && (!best || rank(r) > rank(*best))) best = &r;
        return best;
    }

    /// Who finds none opens one now, and who asks meanwhile comes to him instead
    /// of opening another. But nobody waits for more than two who don't.
    void joinRandom(guest& g) {
        if (playersRoom* r = fullestOpenRoom(g.level)) return enterRoom(g, *r);
        const auto opener =
                std::ranges::find_if(guests, [&](const guest& o) { return o.openingDeadline > steadySeconds() && o.level == g.level; });
        if (opener != guests.end() && g.waitCount++ < 2) return void(g.waitsUntil = opener->openingDeadline);
        g.waitCount = 0;
        g.openingDeadline = steadySeconds() + 1;
        send(g, messageType::joinFailed);
    }

    void openRoom(guest& g, packetReader& from) {
        const std::string name = from.readText(longestName);
        const int wantedCapacity = from.get<std::uint8_t>();
        const bool isNameTaken =
                std::any_of(rooms.begin(), rooms.end(), [&](const playersRoom& r) { return r.name == name && r.level == g.level; });
        if (isNameTaken || name.empty() || wantedCapacity < 1) return send(g, messageType::openFailed);
        playersRoom& r = rooms.emplace_back();
        r.name = name;
        r.level = g.level;
        r.capacity = static_cast<std::size_t>(std::min(wantedCapacity, maxPlayers));
        g.openingDeadline = 0;
        logInformation(g.endpoint + " has opened " + name);
        send(g, messageType::opened);
        enterRoom(g, r);
        // due now
        for (guest& w : guests)
            if (w.waitsUntil > 0 && w.level == g.level) w.waitsUntil = 1e-3;
    }

    void retryWaitingJoins() {
        for (guest& g : guests)
            if (g.waitsUntil > 0 && g.waitsUntil <= steadySeconds()) g.waitsUntil = 0, joinRandom(g);
    }

    // Things. What is gone already is no fault: its end and this message have crossed.

    void onCreate(guest& g, packetReader& from) {
        const bool ofRoom = from.get<std::uint8_t>() != 0;
        objectInfo newObject = objectInfo::read(from);
        newObject.owner = ofRoom ? noPlayer : g.playerIndex;
        const auto count = std::count_if(g.room->objects.begin(), g.room->objects.end(),
                [&](const auto& entry) { return entry.second.owner == newObject.owner; });
        const std::uint16_t number = newObject.number;
        if (number >> 12 != g.playerIndex) throw damagedPacket("it makes something in another one's name");
        const bool isRefused =
                (ofRoom && !g.isMaster()) || count >= (ofRoom ? maxRoomObjects : maxPlayerObjects) || g.room->objects.contains(number);
        if (isRefused) return send(g, packetWriter(messageType::destroyObject).put(number).bytes);
        broadcast(*g.room, creationMessage(newObject), &g);
        g.room->objects.emplace(number, std::move(newObject));
    }

    static objectInfo* findObject(const guest& g, std::uint16_t number) {
        const auto i = g.room->objects.find(number);
        return i == g.room->objects.end() ? nullptr : &i->second;
    }

    static bool hasAuthority(const guest& g, const objectInfo& info) {
        return info.owner == noPlayer ? g.isMaster() : info.owner == g.playerIndex;
    }

    static objectInfo* findOwnObject(const guest& g, std::uint16_t number) {
        objectInfo* const info = findObject(g, number);
        if (info && !hasAuthority(g, *info)) throw damagedPacket("it decides over what is not its own");
        return info;
    }

    void onDestroy(guest& g, packetReader& from) {
        const auto number = from.get<std::uint16_t>();
        if (!findOwnObject(g, number)) return;
        g.room->objects.erase(number);
        broadcast(*g.room, packetWriter(messageType::destroyObject).put(number).bytes, &g);
    }

    void onCall(guest& g, packetReader& from, const std::string& packet) {
        const auto number = from.get<std::uint16_t>();
        const std::string operation = from.readText();
        const objectInfo* const info = findObject(g, number);                      // by now it may be another thing, with other calls
        if (info && contains(info->calls, operation)) broadcast(*g.room, packet);  // its caller, too: so all hear it in one order
    }

    void onState(guest& g, packetReader& from, const std::string& packet) {
        const auto number = from.get<std::uint16_t>();
        objectInfo* const info = findOwnObject(g, number);
        if (!info) return;
        info->state = from.readText();
        broadcast(*g.room, packet, &g);
    }

    void onPoses(guest& g, packetReader& from, messageType kind) {
        const auto time = from.get<std::uint32_t>();
        std::string accepted;
        while (!from.remaining.empty()) {
            const std::string_view bytes = pose::takeBytes(from);
            objectInfo* const info = findObject(g, pose::objectNumberOf(bytes));
            if (!info || !hasAuthority(g, *info)) continue;  // those sent unreliably may be older than a change
            packetReader poseReader(bytes);
            pose::read(poseReader);  // throws if it is damaged
            if (kind == messageType::reliablePoses || info->poseBytes.empty()) info->poseBytes = bytes;
            else pose::copyTransformBytes(info->poseBytes, bytes);
            accepted += bytes;
        }
        if (accepted.empty()) return;
        std::string update = packetWriter().put(g.playerIndex).put(time).putText(accepted).bytes;
        if (kind == messageType::reliablePoses) broadcast(*g.room, packetWriter(kind).bytes + update, &g);
        else g.room->pendingPoses.push_back({g.playerIndex, std::move(update)});
    }

    /// All that has moved goes out together: a packet's head costs more than a pose.
    void passPosesOn() {
        for (playersRoom& r : rooms) {
            if (r.pendingPoses.empty() || steadySeconds() - r.posesSentAt < 0.045) continue;
            r.posesSentAt = steadySeconds();
            for (guest* g : r.members) {
                packetWriter writer(messageType::poses);
                for (const playersRoom::poseUpdate& m : r.pendingPoses) {
                    if (m.sender == g->playerIndex) continue;
                    if (writer.bytes.size() + m.bytes.size() > largestPosePacket + 60) {
                        sendUnreliable(*g, writer.bytes);
                        writer = packetWriter(messageType::poses);
                    }
                    writer.bytes += m.bytes;
                }
                if (writer.bytes.size() > 1) sendUnreliable(*g, writer.bytes);
            }
            r.pendingPoses.clear();
        }
    }

    void onHello(guest& g, packetReader& from) {
        if (from.get<std::uint32_t>() != magic) throw damagedPacket("it is no player");
        if (const int theirProtocol = from.get<std::uint16_t>(); theirProtocol != protocolVersion)
            throw damagedPacket("it speaks version " + std::to_string(theirProtocol) + " and not " + std::to_string(protocolVersion));
        const std::string gameVersion = from.readText(longestName);
        if (gameVersion != config.version) throw damagedPacket("it plays version \"" + gameVersion + "\" and not " + config.version);
        g.level = from.readText();
        g.hasGreeted = true;
        send(g, messageType::welcome);
    }

    void process(guest& g, const std::string& packet) {
        validatePacket(packet);
        packetReader from(packet);
        const auto kind = from.get<messageType>();
        if (!g.hasGreeted) {
            if (kind == messageType::hello) return onHello(g, from);
            throw damagedPacket("it does not greet");
        }
        if (kind == messageType::clock) {
            const auto clientTime = from.get<std::uint32_t>();
            return sendUnreliable(g, packetWriter(messageType::clock).put(clientTime).put(steadySeconds() - startedAt).bytes);
        }
        if (!g.room) {
            if (kind == messageType::joinRandom && !g.waitsUntil) return joinRandom(g);
            if (kind == messageType::openRoom) return openRoom(g, from);
            throw damagedPacket("it is in no room");
        }
        switch (kind) {
        case messageType::createObject: return onCreate(g, from);
        case messageType::destroyObject: return onDestroy(g, from);
        case messageType::call: return onCall(g, from, packet);
        case messageType::state: return onState(g, from, packet);
        case messageType::reliablePoses:
        case messageType::poses: return onPoses(g, from, kind);
        default: throw damagedPacket("it makes no sense");
        }
    }

    void processEvent(const ENetEvent& e) {
        if (e.type == ENET_EVENT_TYPE_CONNECT) {
            if (!ensureSlotFor(*e.peer)) return enet_peer_disconnect_now(e.peer, e.peer->connectID & ~1u);
            guest& g = guests.emplace_back();
            g.peer = e.peer;
            g.peer->data = &g;
            char address[64] = "somebody";
            enet_address_get_host_ip(&e.peer->address, address, sizeof address);
            g.endpoint = std::string(address) + ":" + std::to_string(e.peer->address.port);
            return;
        }
        if (e.type == ENET_EVENT_TYPE_DISCONNECT) processReceived();  // his last words, and he may be cut off for them
        auto* const g = static_cast<guest*>(e.peer->data);
        if (e.type == ENET_EVENT_TYPE_DISCONNECT) {
            if (g) logInformation(g->endpoint + " has gone" + (e.data == leaveCode ? "" : " silent")), removeGuest(*g);
            return;
        }
        std::string packet(reinterpret_cast<const char*>(e.packet->data), e.packet->dataLength);
        enet_packet_destroy(e.packet);
        // later poses tell as much
        if (!g || (kindOf(packet) == messageType::poses && (!g->room || g->receiveQueueBytes > maxReceiveQueueBytes / 4))) return;
        g->receiveQueueBytes += priceOf(packet);
        g->receiveQueue.push_back(std::move(packet));
        if (g->receiveQueueBytes > maxReceiveQueueBytes) cutOff(*g, "it talks too much");
    }

    void dropSlowConsumers() {
        for (auto i = guests.begin(); i != guests.end();)
            if (guest& g = *i++; g.pendingBytes > maxPendingBytes) cutOff(g, "it does not take what it is told");
    }
};

roomServer::roomServer(settings s) : inner_(std::make_unique<inner>()) {
    inner_->config = std::move(s);
    // else a message with pieces missing would pass on what lay in memory
    static constexpr ENetCallbacks zeroingAllocator{[](std::size_t size) { return std::calloc(1, size); }, std::free, std::abort};
    if (enet_initialize_with_callbacks(ENET_VERSION, &zeroingAllocator)) {
        logError("the network cannot be used");
        return;
    }
    ENetAddress address{ENET_HOST_ANY, static_cast<enet_uint16>(inner_->config.port)};
    if (inner_->config.forThisMachine) enet_address_set_host_ip(&address, "127.0.0.1");
    inner_->host = enet_host_create(&address, maxGuests * 2, 2, 0, 0);
    if (!inner_->host) {
        logError("nobody can listen at port " + std::to_string(inner_->config.port) + ": somebody else does");
        return;
    }
    // ENet stops reading at an empty or too large datagram, and all others would wait: the kernel drops these.
    static sock_filter sizeFilter[]{BPF_STMT(BPF_LD | BPF_W | BPF_LEN, 0), BPF_JUMP(BPF_JMP | BPF_JGT | BPF_K, 8, 0, 1),
            BPF_JUMP(BPF_JMP | BPF_JGT | BPF_K, 2000, 0, 1), BPF_STMT(BPF_RET | BPF_K, 0), BPF_STMT(BPF_RET | BPF_K, 4096)};
    const sock_fprog filter{std::size(sizeFilter), sizeFilter};
    setsockopt(inner_->host->socket, SOL_SOCKET, SO_ATTACH_FILTER, &filter, sizeof filter);
    inner_->host->maximumPacketSize = largestMessage * 4;  // one a little too large still comes in, so that its sender is told
    inner_->host->maximumWaitingData = largestMessage * 16;
}

roomServer::~roomServer() {
    if (!inner_->host) return;
    for (const guest& g : inner_->guests) enet_peer_disconnect_now(g.peer, g.peer->connectID & ~1u);
    enet_host_destroy(inner_->host);
}

int roomServer::port() const { return inner_->host ? inner_->host->address.port : 0; }

void roomServer::serve(int waitMilliseconds) {
    static thread_local inner* serving;  // ENet hands its interceptor nothing of ours
    serving = inner_.get();
    inner_->host->intercept = [](ENetHost* host, ENetEvent*) { return serving->admit(datagram(*host)) ? 0 : 1; };
    for (ENetPeer* p = inner_->host->peers; p != inner_->host->peers + inner_->host->peerCount; ++p)
        if (p->state != ENET_PEER_STATE_DISCONNECTED) updateRetransmission(*p);
    ENetEvent e;
    int eventsLeft = 1000;  // a flood does not keep it from the rest
    for (int wait = waitMilliseconds; eventsLeft-- && enet_host_service(inner_->host, &e, static_cast<enet_uint32>(wait)) > 0; wait = 0)
        inner_->processEvent(e);
    inner_->processReceived();
    inner_->passPosesOn();
    inner_->retryWaitingJoins();
    inner_->dropSlowConsumers();
    for (guest& g : inner_->guests) inner_->sendQueued(g);
    std::erase_if(inner_->limitsByAddress,
            [](const auto& a) { return a.second.bytes.isFull() && a.second.creations.isFull() && a.second.joinBytes.isFull(); });
    enet_host_flush(inner_->host);
}

bool roomServer::isDone() const {
    return !inner_->host || (inner_->config.forThisMachine && inner_->guests.empty() && steadySeconds() - inner_->emptySince > 30);
}

double roomServer::time() const { return steadySeconds() - inner_->startedAt; }

int roomServer::guestCount() const { return static_cast<int>(inner_->guests.size()); }

int roomServer::objectCount() const {
    std::size_t count = 0;
    for (const playersRoom& r : inner_->rooms) count += r.objects.size();
    return static_cast<int>(count);
}
