#include "platform/network/roomServer.h"
#include "platform/log.h"
#include "platform/network/inside/datagrams.h"
#include "platform/network/inside/packets.h"
#include "platform/network/inside/persistence.h"
#include "platform/network/inside/poses.h"
#include <chrono>
#include <enet/enet.h>
#include <list>

using namespace network;

namespace {                                   // names that others may have, too

/// Not by the wire's clock, which begins anew every 49.7 days.
double seconds() { return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count(); }

constexpr std::size_t mostGuests = 256, mostOfOneAddress = 8;
constexpr std::size_t mostWaiting = 2'000'000;     // bytes for one guest: thrice what a room full of the heaviest things tells who comes
constexpr std::size_t heaviestThing = largestMessage + 256;        // as it was made, and a pose
constexpr std::size_t messageHead = 200;           // what ENet keeps beside the bytes of each

/// So many a second, and some at once.
class allowance {
public:
    explicit allowance(double perSecond, double atOnce = 0) : perSecond_(perSecond), most_(atOnce > 0 ? atOnce : perSecond * 2) {}
    bool take(double amount = 1) {
        const double time = seconds();
        left_ = std::min(left_ + (time - last_) * perSecond_, most_);
        last_ = time;
        return left_ >= amount && (left_ -= amount, true);
    }

private:
    double perSecond_, most_, left_ = most_, last_ = seconds();
};

struct guest;
struct thing { creation is; bool ofRoom = false; std::uint8_t maker = nobody; };
struct playersRoom {
    std::string name;
    std::size_t limit = 0;
    std::vector<guest*> members;              // the longest first: he is the master
    std::map<std::uint16_t, thing> things;
    struct moved { std::uint8_t by; std::string how; };
    std::vector<moved> poses;                 // since they were passed on
    double posesAt = 0;
};
struct guest {
    ENetPeer* peer = nullptr;
    std::string who;
    double since = seconds(), waitsUntil = 0;
    int waits = 0;                            // for others to open a room
    bool isGreeted = false;
    playersRoom* in = nullptr;
    std::uint8_t place = nobody;
    std::size_t waiting = 0;                  // bytes that have not arrived yet
    allowance commands{2000};                 // a full room is told to who comes with a thousand, and he confirms each
    struct { allowance messages, bytes; } said{allowance(100), allowance(20'000)}, shown{allowance(200), allowance(80'000)};      // an honest player needs a quarter of them
    allowance own{0.5, mostOwn}, ofRoom{4, mostObjects};  // things that he makes, each of which all others load; one is himself
    bool isMaster() const { return in && in->members.front() == this; }
};

}

struct roomServer::inner {
    settings is;
    ENetHost* host = nullptr;
    allowance greetings{4000, 1000};          // so that each has a second to be finished in
    std::size_t givenWay = 0;
    std::list<guest> guests;
    std::list<playersRoom> rooms;
    const double began = seconds();                        // the time of all players counts from here
    double lonelySince = seconds(), openingUntil = 0;      // who found no room opens one: others wait for it

    void send(guest& to, const std::string& bytes, bool safely = true) {
        ENetPacket* p = enet_packet_create(bytes.data(), bytes.size(), safely ? ENET_PACKET_FLAG_RELIABLE : 0);
        to.waiting += bytes.size() + messageHead;
        p->userData = &to.waiting;
        p->freeCallback = [](ENetPacket* done) { *static_cast<std::size_t*>(done->userData) -= done->dataLength + messageHead; };
        if (enet_peer_send(to.peer, safely ? 0 : 1, p) < 0) enet_packet_destroy(p);
    }
    void send(guest& to, message m) { send(to, packetWriter(m).bytes); }
    void tell(const playersRoom& all, const std::string& bytes, const guest* but = nullptr, bool safely = true) {
        for (guest* g : all.members) if (g != but) send(*g, bytes, safely);
    }
    void tellPlayers(const playersRoom& r) {
        tell(r, packetWriter(message::players).put(static_cast<std::uint8_t>(r.members.size())).put(r.members.front()->place).bytes);
    }
    void tellGone(const playersRoom& r, std::uint16_t number) { tell(r, packetWriter(message::destroy).put(number).bytes); }

    void leave(guest& g) {
        playersRoom* const r = std::exchange(g.in, nullptr);
        if (!r) return;
        std::erase(r->members, &g);
        if (r->members.empty()) { rooms.remove_if([r](const playersRoom& x) { return &x == r; }); return; }
        for (auto i = r->things.begin(); i != r->things.end();) {
            thing& t = i->second;
            if (t.maker != g.place || t.ofRoom) {
                if (t.maker == g.place) t.maker = nobody;      // who gets his place has not made it
                ++i;
                continue;
            }
            tellGone(*r, i->first);
            i = r->things.erase(i);
        }
        tellPlayers(*r);
    }
    void forget(guest& g) {
        leave(g);
        g.peer->data = nullptr;
        guests.remove_if([&g](const guest& x) { return &x == &g; });
        if (guests.empty()) lonelySince = seconds();
    }
    void cutOff(guest& g, const std::string& why) {
        logWarning("cut off " + g.who + ": " + why);
        enet_peer_disconnect_now(g.peer, 1);               // and all that waits for him is gone
        forget(g);
    }

    // Datagrams, before anything is kept of them

    bool isWelcome(const datagram& d) {
        if (d.isGreeting()) return greetings.take() && (makePlace(), true);
        const int commands = d.commands();
        if (!commands) return false;
        if (auto* const g = static_cast<guest*>(d.sender()->data)) return g->commands.take(commands);
        tryAtOnce(*d.sender());               // he talks already, but his answer may have been lost
        return true;
    }
    /// Greetings cost nothing, and who sends them need not exist: with no place left, those that are unfinished give way in turn.
    void makePlace() {
        ENetPeer* const end = host->peers + host->peerCount;
        ENetPeer* place = std::find_if(host->peers, end, [](const ENetPeer& p) { return p.state == ENET_PEER_STATE_DISCONNECTED; });      // as ENet does
        if (place == end) {
            do place = &host->peers[givenWay++ % host->peerCount]; while (place->data);
            enet_peer_reset(place);
        }
        enet_peer_timeout(place, 0, 0, 3000); // three answers at most: they may go to somebody who has asked for nothing
    }
    /// With no place left, whoever has been in no room for longest gives way.
    bool hasPlaceFor(const ENetPeer& newcomer) {
        const auto isThere = [&](const guest& g) { return g.peer->address.host == newcomer.address.host; };
        const bool areMany = std::count_if(guests.begin(), guests.end(), isThere) >= static_cast<std::ptrdiff_t>(mostOfOneAddress);
        if (!areMany && guests.size() < mostGuests) return true;
        const auto leaves = std::find_if(guests.begin(), guests.end(), [&](const guest& g) { return !g.in && (!areMany || isThere(g)); });
        if (leaves == guests.end()) return false;
        cutOff(*leaves, "others need its place");
        return true;
    }

    // Rooms

    static std::string toldOf(const creation& is) {
        packetWriter told(message::create);
        is.write(told);
        return told.bytes;
    }
    void enter(guest& g, playersRoom& r) {
        std::uint8_t place = 0;
        const auto isTaken = [&] { return std::any_of(r.members.begin(), r.members.end(), [&](const guest* m) { return m->place == place; }); };
        while (isTaken()) ++place;
        g.in = &r;
        g.place = place;
        g.waitsUntil = 0;
        r.members.push_back(&g);
        for (const auto& [number, t] : r.things) send(g, toldOf(t.is));
        const auto count = static_cast<std::uint8_t>(r.members.size());
        send(g, packetWriter(message::joined).put(place).put(count).put(r.members.front()->place).bytes);
        tell(r, packetWriter(message::players).put(count).put(r.members.front()->place).bytes, &g);
    }
    /// The fullest that has a place left: whoever comes back finds his friends there.
    playersRoom* anyRoom() {
        playersRoom* best = nullptr;
        for (playersRoom& r : rooms) if (r.members.size() < r.limit && (!best || r.members.size() > best->members.size())) best = &r;
        return best;
    }
    void joinRandom(guest& g) {
        if (playersRoom* r = anyRoom()) return enter(g, *r);
        if (seconds() < openingUntil && g.waits < 2) {
            ++g.waits;
            g.waitsUntil = openingUntil;
            return;
        }
        refuse(g);
    }
    /// He opens one now, and who asks meanwhile comes to him instead of opening another. But nobody waits for more than two who don't.
    void refuse(guest& g) {
        g.waits = 0;
        openingUntil = seconds() + 1;
        send(g, message::joinFailed);
    }
    void open(guest& g, packetReader& from) {
        const std::string name = from.text(longestName);
        const int limit = from.get<std::uint8_t>();
        const bool isThere = std::any_of(rooms.begin(), rooms.end(), [&](const playersRoom& r) { return r.name == name; });
        if (isThere || name.empty() || limit < 1) return send(g, message::openFailed);
        playersRoom& r = rooms.emplace_back();
        r.name = name;
        r.limit = static_cast<std::size_t>(std::min(limit, mostPlayers));
        openingUntil = 0;
        logInformation(g.who + " has opened " + name);
        send(g, message::opened);
        enter(g, r);
        for (guest& w : guests) if (w.waitsUntil > 0) w.waitsUntil = 1e-3;     // now
    }
    void letWaitersIn() {
        for (guest& g : guests) {
            if (g.waitsUntil <= 0 || g.waitsUntil > seconds()) continue;
            g.waitsUntil = 0;
            joinRandom(g);
        }
    }

    // Things. What is gone already is no fault: its end and this message have crossed.

    void create(guest& g, packetReader& from) {
        thing made;
        made.ofRoom = from.get<std::uint8_t>() != 0;
        made.is = creation::read(from);
        from.end();
        made.maker = g.place;
        made.is.owner = made.ofRoom ? nobody : g.place;
        sharedState::read(made.is.state);
        if (!made.is.pose.empty()) throw damagedPacket("it moves before it is there");
        const auto count = std::count_if(g.in->things.begin(), g.in->things.end(), [&](const auto& t) {
            return t.second.ofRoom == made.ofRoom && (made.ofRoom || t.second.maker == g.place);
        });
        const std::uint16_t number = made.is.number;
        if (number >> 12 != g.place) throw damagedPacket("it makes something in another one's name");
        const bool isRefused = (made.ofRoom && !g.isMaster()) || count >= (made.ofRoom ? mostObjects : mostOwn) || g.in->things.contains(number);
        if (isRefused || !(made.ofRoom ? g.ofRoom : g.own).take()) return send(g, packetWriter(message::destroy).put(number).bytes);
        tell(*g.in, toldOf(made.is), &g);
        g.in->things.emplace(number, std::move(made));
    }
    static thing* find(const guest& g, std::uint16_t number) {
        const auto i = g.in->things.find(number);
        return i == g.in->things.end() ? nullptr : &i->second;
    }
    static bool mayMove(const guest& g, const thing& t) { return t.ofRoom ? g.isMaster() : t.maker == g.place; }
    static thing* findOwn(const guest& g, std::uint16_t number) {
        thing* const t = find(g, number);
        if (t && !mayMove(g, *t)) throw damagedPacket("it decides over what is not its own");
        return t;
    }
    void destroy(guest& g, packetReader& from) {
        const auto number = from.get<std::uint16_t>();
        from.end();
        if (!findOwn(g, number)) return;
        g.in->things.erase(number);
        tell(*g.in, packetWriter(message::destroy).put(number).bytes, &g);
    }
    void call(guest& g, packetReader& from, const std::string& whole) {
        const auto number = from.get<std::uint16_t>();
        const std::string operation = from.text(longestName);
        from.value();
        from.end();
        const thing* const t = find(g, number);
        if (!t) return;
        if (!contains(t->is.calls, operation)) throw damagedPacket("nobody may call \"" + operation + "\"");
        tell(*g.in, whole);                   // its caller, too: so all hear it in one order
    }
    void state(guest& g, packetReader& from, const std::string& whole) {
        const auto number = from.get<std::uint16_t>();
        std::string told = from.text();
        from.end();
        sharedState::read(told);
        thing* const t = findOwn(g, number);
        if (!t) return;
        if (toldOf(t->is).size() - t->is.state.size() + told.size() > heaviestThing) throw damagedPacket("its thing grows too heavy");
        t->is.state = std::move(told);
        tell(*g.in, whole, &g);
    }
    void poses(guest& g, packetReader& from, message kind) {
        const auto time = from.get<std::uint32_t>();
        std::string known;
        while (!from.left.empty()) {
            const std::string_view bytes = pose::next(from);
            thing* const t = find(g, pose::numberOf(bytes));
            if (!t || !mayMove(g, *t)) continue;           // the quick ones may come from before a change
            packetReader again(bytes);
            const vector3 place = pose::read(again).place;
            const auto inRoom = [](float v) { return clamp(v, -roomSize, roomSize); };     // a pose reaches a little farther
            t->is.place = {inRoom(place.x), inRoom(place.y), inRoom(place.z)};
            if (kind == message::rest || t->is.pose.empty()) t->is.pose = bytes;
            known += bytes;
        }
        if (known.empty()) return;
        std::string how = packetWriter().put(g.place).put(time).text(known).bytes;
        if (kind == message::rest) tell(*g.in, packetWriter(kind).bytes + how, &g);
        else g.in->poses.push_back({g.place, std::move(how)});
    }
    /// All that has moved goes out together: a packet's head costs more than a pose.
    void passPosesOn() {
        for (playersRoom& r : rooms) {
            if (r.poses.empty() || seconds() - r.posesAt < 0.045) continue;
            r.posesAt = seconds();
            for (guest* g : r.members) {
                packetWriter all(message::poses);
                for (const playersRoom::moved& m : r.poses) {
                    if (m.by == g->place) continue;
                    if (all.bytes.size() + m.how.size() > largestPose + 60) {
                        send(*g, all.bytes, false);
                        all = packetWriter(message::poses);
                    }
                    all.bytes += m.how;
                }
                if (all.bytes.size() > 1) send(*g, all.bytes, false);
            }
            r.poses.clear();
        }
    }

    void greet(guest& g, packetReader& from) {
        if (from.get<std::uint32_t>() != mark) throw damagedPacket("it is no player");
        if (const int its = from.get<std::uint16_t>(); its != protocol) throw damagedPacket("it speaks version " + std::to_string(its) + " and not " + std::to_string(protocol));
        const std::string version = from.text(longestName);
        from.end();
        if (version != is.version) throw damagedPacket("it plays version \"" + version + "\" and not " + is.version);
        g.isGreeted = true;
        send(g, message::welcome);
    }
    void hear(guest& g, const std::string& whole) {
        packetReader from(whole);
        const auto kind = from.get<message>();
        if (!g.isGreeted) {
            if (kind == message::hello) return greet(g, from);
            throw damagedPacket("it does not greet");
        }
        if (kind == message::clock) {
            const auto its = from.get<std::uint32_t>();
            from.end();
            return send(g, packetWriter(message::clock).put(its).put(seconds() - began).bytes, false);
        }
        if (!g.in) {
            if (kind == message::joinRandom && !g.waitsUntil) return joinRandom(g);
            if (kind == message::open) return open(g, from);
            if (kind == message::poses) return;
            throw damagedPacket("it is in no room");
        }
        switch (kind) {
        case message::create: return create(g, from);
        case message::destroy: return destroy(g, from);
        case message::call: return call(g, from, whole);
        case message::state: return state(g, from, whole);
        case message::rest: case message::poses: return poses(g, from, kind);
        default: throw damagedPacket("it makes no sense");
        }
    }

    void happened(const ENetEvent& e) {
        if (e.type == ENET_EVENT_TYPE_CONNECT) {
            if (!hasPlaceFor(*e.peer)) return enet_peer_disconnect_now(e.peer, 0);
            guest& g = guests.emplace_back();
            g.peer = e.peer;
            g.peer->data = &g;
            char address[64] = "somebody";
            enet_address_get_host_ip(&e.peer->address, address, sizeof address);
            g.who = std::string(address) + ":" + std::to_string(e.peer->address.port);
            beginTrying(*e.peer);
            return;
        }
        auto* const g = static_cast<guest*>(e.peer->data);
        if (e.type == ENET_EVENT_TYPE_DISCONNECT) {
            if (g) logInformation(g->who + " has gone" + (e.data == goodbye ? "" : " silent"));
            if (g) forget(*g);
            return;
        }
        const std::string whole(reinterpret_cast<const char*>(e.packet->data), e.packet->dataLength);
        enet_packet_destroy(e.packet);
        if (!g) return;
        try {
            if (whole.size() > largestMessage) throw damagedPacket("it sends too much at once");
            const auto kind = packetReader(whole).get<message>();      // the way it comes says nothing about how it is passed on
            if (auto& may = kind == message::poses || kind == message::clock ? g->shown : g->said; !may.messages.take() || !may.bytes.take(static_cast<double>(whole.size()))) throw damagedPacket("it talks too much");
            hear(*g, whole);
        } catch (const damagedPacket& why) { cutOff(*g, why.what()); }
    }
    void sendAwayTheSilent() {
        for (auto i = guests.begin(); i != guests.end();) {
            guest& g = *i++;
            if (g.waiting > mostWaiting) { cutOff(g, "it does not take what it is told"); continue; }
            if (!g.isGreeted && seconds() - g.since > 5) cutOff(g, "it does not greet");
        }
    }
};

roomServer::roomServer(settings s) : inner_(std::make_unique<inner>()) {
    inner_->is = std::move(s);
    if (enet_initialize()) {
        logError("the network cannot be used");
        return;
    }
    ENetAddress address{ENET_HOST_ANY, static_cast<enet_uint16>(inner_->is.port)};
    if (inner_->is.forThisMachine) enet_address_set_host_ip(&address, "127.0.0.1");
    inner_->host = enet_host_create(&address, ENET_PROTOCOL_MAXIMUM_PEER_ID, 2, 0, 0);
    if (!inner_->host) {
        logError("nobody can listen at port " + std::to_string(inner_->is.port) + ": somebody else does");
        return;
    }
    inner_->host->maximumPacketSize = largestMessage * 4;    // what is a little too large is told its sender
    inner_->host->maximumWaitingData = largestMessage * 64;
}
roomServer::~roomServer() {
    if (!inner_->host) return;
    for (const guest& g : inner_->guests) enet_peer_disconnect_now(g.peer, 0);
    enet_host_destroy(inner_->host);
}
int roomServer::port() const { return inner_->host ? inner_->host->address.port : 0; }
void roomServer::serve(int milliseconds) {
    static thread_local inner* serving;       // ENet hands its interceptor nothing of ours
    serving = inner_.get();
    inner_->host->intercept = [](ENetHost* host, ENetEvent*) { return serving->isWelcome(datagram(*host)) ? 0 : 1; };
    for (const guest& g : inner_->guests) keepTrying(*g.peer);
    ENetEvent e;
    int most = 1000;                          // a flood does not keep it from the rest
    for (int wait = milliseconds; most-- && enet_host_service(inner_->host, &e, static_cast<enet_uint32>(wait)) > 0; wait = 0) inner_->happened(e);
    inner_->passPosesOn();
    inner_->letWaitersIn();
    inner_->sendAwayTheSilent();
    enet_host_flush(inner_->host);
}
bool roomServer::isDone() const { return !inner_->host || (inner_->is.forThisMachine && inner_->guests.empty() && seconds() - inner_->lonelySince > 30); }
double roomServer::time() const { return seconds() - inner_->began; }
int roomServer::guests() const { return static_cast<int>(inner_->guests.size()); }
int roomServer::things() const {
    std::size_t count = 0;
    for (const playersRoom& r : inner_->rooms) count += r.things.size();
    return static_cast<int>(count);
}
