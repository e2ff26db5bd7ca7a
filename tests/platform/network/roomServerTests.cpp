#include "platform/network/roomServer.h"
#include "platform/animation/animator.h"
#include "platform/network/inside/datagrams.h"
#include "platform/network/inside/poses.h"
#include "platform/network/inside/roomLink.h"
#include "platform/network/room.h"
#include "platform/network/sharedObject.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "tests/platform/network/roomGuest.h"
#include "tests/support/testScene.h"
#include "tests/support/things.h"
#include <chrono>
#include <enet/enet.h>
#include <netinet/in.h>
#include <random>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

using namespace network;

/// A server, the game, and players who are nothing but a line to the server.
class roomServerTests : public testScene {
protected:
    struct player {
        roomLink line;
        std::vector<std::string> heard;

        auto count(messageType m) const {
            return std::count_if(heard.begin(), heard.end(), [m](const std::string& s) { return s[0] == static_cast<char>(m); });
        }

        bool has(messageType m) const { return count(m) > 0; }

        std::string last(messageType m) const {
            for (auto i = heard.rbegin(); i != heard.rend(); ++i)
                if ((*i)[0] == static_cast<char>(m)) return *i;
            return {};
        }
    };

    /// Asks for places, and takes none.
    struct stranger {
        explicit stranger(int port) {
            const sockaddr_in to{AF_INET, htons(static_cast<std::uint16_t>(port)), {htonl(INADDR_LOOPBACK)}, {}};
            EXPECT_EQ(connect(line, reinterpret_cast<const sockaddr*>(&to), sizeof to), 0);
        }

        ~stranger() { close(line); }

        void greet() {
            struct {
                ENetProtocolHeader head;
                ENetProtocolConnect asks;
            } greeting{{htons(0x8fff), 0}, {{0x82, 0xff, htons(1)}, 0, 0xff, 0xff, htonl(1400), htonl(65536), htonl(2)}};

            greeting.asks.connectID = ++greetings;
            greeting.asks.data = number;
            ::send(line, &greeting, sizeof greeting, 0);
        }

        /// As if he had heard the answer: what is in it can be guessed.
        void confirm() const {
            for (const int session : {0, 1, 2, 3}) {
                const auto time = htons(static_cast<std::uint16_t>(enet_time_get()));

                const struct {
                    ENetProtocolHeader head;
                    ENetProtocolAcknowledge says;
                } heard{{htons(static_cast<std::uint16_t>(0x8000 | session << 12)), time},
                        {{ENET_PROTOCOL_COMMAND_ACKNOWLEDGE, 0xff, htons(1)}, htons(1), time}};

                ::send(line, &heard, sizeof heard, 0);
            }
        }

        int answers() {
            int count = 0;
            while (recv(line, &number, sizeof number, MSG_DONTWAIT) > 0) ++count;
            return count;
        }

        int line = socket(AF_INET, SOCK_DGRAM, 0);
        std::uint32_t greetings = 0, number = 0;  // the second as he heard it
    };

    void SetUp() override {
        setDataFolder("tests/data");
        guest = world().create("guest")->add<roomGuest>();
        room::setVersion("1");
    }

    void TearDown() override {
        world().clear(true);
        testScene::TearDown();
    }

    /// Packets travel between real sockets, so all take turns until it has come true; a few hundred milliseconds are plenty.
    template <class F>
    bool until(F isSo) {
        for (int turns = 0; turns < 3000; ++turns) {
            if (isSo()) return true;
            server.serve(1);
            frames(1);
            for (player* p : players) p->line.poll([p](std::string_view m) { p->heard.emplace_back(m); });
        }
        return false;
    }

    void turns(int count) {
        until([&] { return count-- == 0; });
    }

    std::string address() const { return "127.0.0.1:" + std::to_string(server.port()); }

    void enterGame() {
        room::connect(address());
        ASSERT_TRUE(until([] { return room::isConnected(); }));
        room::open("arena", 5);
        ASSERT_TRUE(until([&] { return guest->heard == "connected opened joined "; }));
    }

    void greet(player& p, const std::string& version = "1", const std::string& level = "") {
        players.push_back(&p);
        p.line.connect(address());
        ASSERT_TRUE(until([&] { return p.line.state() == roomLink::connected; }));
        p.line.send(packetWriter(messageType::hello).put(magic).put(protocolVersion).putText(version).putText(level));
    }

    void enter(player& p) {
        greet(p);
        p.line.send(packetWriter(messageType::joinRandom));
        ASSERT_TRUE(until([&] { return p.has(messageType::joined); }));
    }

    void open(player& p) {
        greet(p);
        p.line.send(packetWriter(messageType::openRoom).putText("arena").put(std::uint8_t{5}));
        ASSERT_TRUE(until([&] { return p.has(messageType::joined); }));
    }

    /// What is told of the last thing to whoever comes now.
    objectInfo toldTo(player& p) {
        enter(p);
        const std::string told = p.last(messageType::createObject);
        packetReader from(std::string_view(told).substr(1));
        return objectInfo::read(from);
    }

    static packetWriter chest(std::uint16_t number, bool ofRoom = false, const std::string& name = "chest") {
        objectInfo c;
        c.number = number;
        c.templateName = "NetObjects/" + name;
        c.calls = {"act", "drop"};
        c.state = sharedState{true, {anyValue(true)}}.write();
        packetWriter w(messageType::createObject);
        w.put(static_cast<std::uint8_t>(ofRoom));
        c.write(w);
        return w;
    }

    static ref<sceneObject> seen() { return world().findByName("chest(Clone)"); }

    static packetWriter at(std::uint16_t number, vector3 place, std::uint32_t time) {
        packetWriter w(messageType::poses);
        pose p;
        p.objectNumber = number;
        p.position = place;
        p.write(w.put(time));
        return w;
    }

    roomServer server{{0, true, "1"}};
    ref<roomGuest> guest;
    std::vector<player*> players;
};

TEST_F(roomServerTests, showsEachWhatTheOthersHave) {
    enterGame();
    const auto mine = room::spawn("NetObjects/chest", {1, 2, 3}, {}, true);
    ASSERT_TRUE(mine);
    mine->get<thing>()->busy = true;
    turns(20);
    player other;
    enter(other);  // later: he is told what there is before he hears that he is in
    EXPECT_EQ(room::playerCount(), 2);
    const std::string made = other.last(messageType::createObject);
    packetReader told(std::string_view(made).substr(1));
    const objectInfo first = objectInfo::read(told);
    EXPECT_EQ(first.position, (vector3{1, 2, 3}));
    EXPECT_TRUE(sharedState::read(first.state).fields[0].asBool);

    other.line.send(chest(1 << 12));
    ASSERT_TRUE(until([&] { return world().all<sharedObject>().size() == 2; }));
    const auto his = world().all<sharedObject>()[1];
    EXPECT_FALSE(his->isMine());
    EXPECT_TRUE(mine->get<sharedObject>()->isMine());
    EXPECT_TRUE(his->object().get<thing>()->busy);
    other.line.send(at(1 << 12, {5, 0, -4}, 1000), false);
    EXPECT_TRUE(until([&] { return distance(his->object().transform.position(), {5, 0, -4}) < 0.01f; }));

    // Whoever calls hears it in the same order as all others.
    mine->get<sharedObject>()->callEverywhere("drop", std::string("x"));
    EXPECT_EQ(mine->get<thing>()->last, "");
    EXPECT_TRUE(until([&] { return other.has(messageType::call) && mine->get<thing>()->last == "drop named x"; }));

    other.line.disconnect();
    EXPECT_TRUE(until([&] { return room::playerCount() == 1; }));
    EXPECT_FALSE(his);
    EXPECT_TRUE(mine);
    room::disconnect();
    turns(3);
    EXPECT_FALSE(mine);
    EXPECT_EQ(guest->heard, "connected opened joined disconnected ");
}

TEST_F(roomServerTests, letsPlayersMeetInTheirLevelOnly) {
    player cave, sea, friendInCave;
    const auto hears = [](player& p, messageType m) { return [&p, m] { return p.has(m); }; };
    greet(cave, "1", "cave");
    cave.line.send(packetWriter(messageType::openRoom).putText("arena").put(std::uint8_t{5}));
    ASSERT_TRUE(until(hears(cave, messageType::joined)));
    greet(sea, "1", "sea");
    sea.line.send(packetWriter(messageType::joinRandom));
    ASSERT_TRUE(until(hears(sea, messageType::joinFailed)));
    sea.line.send(packetWriter(messageType::openRoom).putText("arena").put(std::uint8_t{5}));
    ASSERT_TRUE(until(hears(sea, messageType::joined)));
    greet(friendInCave, "1", "cave");
    friendInCave.line.send(packetWriter(messageType::joinRandom));
    ASSERT_TRUE(until(hears(friendInCave, messageType::joined)));
    EXPECT_EQ(friendInCave.last(messageType::joined)[2], 2);
    EXPECT_EQ(sea.last(messageType::players)[1], 1);
}

/// Of a lift only the deck moves, also for who comes while it is up.
TEST_F(roomServerTests, movesOnlyWhatMoves) {
    player first;
    open(first);
    first.line.send(chest(1, false, "lift"));
    for (const float height : {2.f, 3.f}) first.line.send(at(1, {0, height, 0}, 1000));
    turns(20);
    room::connect(address());
    ASSERT_TRUE(until([] { return room::isConnected(); }));
    room::joinRandom();
    ASSERT_TRUE(until([] { return world().findByName("lift(Clone)") && room::playerCount() == 2; }));
    const auto lift = world().findByName("lift(Clone)"), deck = world().findByName("deck");
    EXPECT_LT(distance(deck->transform.position(), {0, 3, 0}), 0.01f);
    std::uint32_t time = 1000;
    EXPECT_TRUE(until([&] {
        if ((time += 20) % 100 == 0) first.line.send(at(1, {0, 4, 0}, time), false);
        return distance(deck->transform.position(), {0, 4, 0}) < 0.01f;
    }));
    EXPECT_EQ(lift->transform.position(), vector3{});
}

TEST_F(roomServerTests, leavesWhatIsTheRoomsToTheNextMaster) {
    player first;
    open(first);
    first.line.send(chest(0, true)), first.line.send(chest(1));
    packetWriter unknown = chest(2, true);
    unknown.bytes.replace(unknown.bytes.find("chest"), 5, "chess");
    first.line.send(unknown);
    expectLog("nothing that players share");
    room::connect(address());
    ASSERT_TRUE(until([] { return room::isConnected(); }));
    room::joinRandom();
    ASSERT_TRUE(until([] { return world().all<sharedObject>().size() == 2 && room::playerCount() == 2; }));
    const auto ofRoom = world().all<sharedObject>()[0];
    EXPECT_FALSE(room::isMaster() || ofRoom->isMine());
    EXPECT_FALSE(room::spawn("NetObjects/chest", {}, {}, true)) << "that is the master's to make";
    first.line.disconnect();
    EXPECT_TRUE(until([&] { return room::isMaster() && ofRoom->isMine(); }));
    EXPECT_EQ(world().all<sharedObject>().size(), 1u);
    EXPECT_TRUE(until([&] { return server.objectCount() == 1; })) << "what nobody knows takes no place for ever";
    EXPECT_EQ(guest->heard, "connected joined masterChanged ");
}

/// His last packets may come after the news that he has gone, and his clock is another one.
TEST_F(roomServerTests, followsTheNewMasterWhateverTheOldOneStillTells) {
    player first, second;
    open(first);
    first.line.send(chest(0, true));
    enter(second);
    room::connect(address());
    ASSERT_TRUE(until([] { return room::isConnected(); }));
    room::joinRandom();
    ASSERT_TRUE(until([] { return seen() && room::playerCount() == 3; }));
    for (const std::uint32_t then : {1000000000u, 1000000020u}) {
        first.line.send(at(0, {1, 0, 0}, then), false);
        first.line.flush();
        server.serve(1);  // it keeps the second one for a moment
    }
    first.line.disconnect();
    ASSERT_TRUE(until([] { return room::playerCount() == 2; }));
    turns(60);
    std::uint32_t time = 1000;
    EXPECT_TRUE(until([&] {
        if ((time += 20) % 100 == 0) second.line.send(at(0, {5, 0, -4}, time), false);
        return distance(seen()->transform.position(), {5, 0, -4}) < 0.01f || time > 20000;
    }));
    EXPECT_LT(time, 20000u);
}

/// One master after the other fills the room: there is an end to it.
TEST_F(roomServerTests, holdsOnlySoMuchThatIsTheRooms) {
    player first, second;
    open(first);
    enter(second);
    for (std::uint16_t i = 0; i < maxRoomObjects; ++i) first.line.send(chest(i, true));
    ASSERT_TRUE(until([&] { return server.objectCount() == maxRoomObjects; }));
    first.line.disconnect();
    ASSERT_TRUE(until([&] { return second.has(messageType::players); }));
    second.line.send(chest(1 << 12, true));
    second.line.send(chest((1 << 12) + 1));  // his own
    ASSERT_TRUE(until([&] { return server.objectCount() > maxRoomObjects; }));
    turns(5);
    EXPECT_EQ(server.objectCount(), maxRoomObjects + 1);
}

/// All others load what he makes: nobody keeps them at it by making the same again and again.
TEST_F(roomServerTests, letsNobodyMakeThingsWithoutEnd) {
    player first, second;
    open(first);
    enter(second);
    for (std::uint16_t i = 0; i < 40; ++i) {
        first.line.send(chest(i));
        first.line.send(packetWriter(messageType::destroyObject).put(i));
    }
    turns(30);
    const auto made = std::count_if(second.heard.begin(), second.heard.end(),
            [](const std::string& s) { return s[0] == static_cast<char>(messageType::createObject); });
    EXPECT_GE(made, maxPlayerObjects);
    EXPECT_LE(made, maxPlayerObjects + 2);
    EXPECT_EQ(first.line.state(), roomLink::connected);
}

/// Nor by coming anew each time.
TEST_F(roomServerTests, letsNobodyMakeMoreByComingAgain) {
    player first;
    open(first);
    for (int i = 0; i < 10; ++i) {
        player again;
        enter(again);
        for (std::uint16_t n = 0; n < maxPlayerObjects; ++n) again.line.send(chest(static_cast<std::uint16_t>(1 << 12 | n)));
        turns(5);
        again.line.disconnect();
        ASSERT_TRUE(until([&] { return server.guestCount() == 1; }));
        std::erase(players, &again);
    }
    EXPECT_GE(first.count(messageType::createObject), maxPlayerObjects);
    EXPECT_LE(first.count(messageType::createObject), 10);
}

TEST_F(roomServerTests, tellsWhoMakesMoreThanTheRoomTakes) {
    enterGame();
    for (int i = 0; i < maxPlayerObjects; ++i) room::spawn("NetObjects/chest", {});
    turns(5);
    expectLog("takes no more things now");
    const auto last = room::spawn("NetObjects/chest", {});
    EXPECT_TRUE(until([&] { return !last; }));
    EXPECT_EQ(server.objectCount(), maxPlayerObjects);
}

/// However far away the next server is, its clock holds from the first answer on.
TEST_F(roomServerTests, takesTheTimeOfItsPresentServer) {
    enterGame();
    turns(10);
    room::disconnect();
    ASSERT_TRUE(until([&] { return server.guestCount() == 0; }));
    std::this_thread::sleep_for(std::chrono::seconds(2));
    roomServer next({0, true, "1"});
    enet_time_set(0xffffff00);  // nor does it matter where the wire's clock begins anew
    room::connect("127.0.0.1:" + std::to_string(next.port()));
    // after a quick answer, however slow the others are
    const auto agrees = [&] { return room::isConnected() && std::fabs(room::time() - next.time()) < 0.5; };
    EXPECT_TRUE(until([&] {
        next.serve(0);
        return agrees();
    }));
    room::disconnect();
    turns(5);
    enet_time_set(0);
}

TEST_F(roomServerTests, bringsThoseTogetherWhoComeAtTheSameMoment) {
    player a, b;
    greet(a), greet(b);
    a.line.send(packetWriter(messageType::joinRandom));
    b.line.send(packetWriter(messageType::joinRandom));
    ASSERT_TRUE(until([&] { return a.has(messageType::joinFailed) || b.has(messageType::joinFailed); }));
    player& opener = a.has(messageType::joinFailed) ? a : b;
    opener.line.send(packetWriter(messageType::openRoom).putText("one").put(std::uint8_t{2}));
    EXPECT_TRUE(until([&] { return a.has(messageType::joined) && b.has(messageType::joined); }));
}

/// Whoever came back found the one for whom his friends had had no place.
TEST_F(roomServerTests, fillsTheFullestRoomFirst) {
    enterGame();
    player others[5], alone;
    enter(others[0]);
    greet(alone);
    alone.line.send(packetWriter(messageType::openRoom).putText("one").put(std::uint8_t{5}));
    ASSERT_TRUE(until([&] { return alone.has(messageType::joined); }));
    for (int i = 1; i < 4; ++i) enter(others[i]);
    EXPECT_TRUE(until([] { return room::playerCount() == 5; }));
    enter(others[4]);
    EXPECT_TRUE(until([&] { return alone.has(messageType::players); })) << "there is no place left beside the others";
}

/// Everybody else plays on.
TEST_F(roomServerTests, cutsOffWhoSendsWhatHeMayNot) {
    enterGame();
    const auto mine = room::spawn("NetObjects/chest", {});
    turns(10);
    const float none = std::numeric_limits<float>::quiet_NaN();
    packetWriter lost = chest(1 << 12), far = chest(1 << 12), twisted = chest(1 << 12);
    lost.bytes.replace(1 + 1 + 2 + 1 + 2 + 16, 4, reinterpret_cast<const char*>(&none), 4);
    const float away = 5000;
    far.bytes.replace(1 + 1 + 2 + 1 + 2 + 16, 4, reinterpret_cast<const char*>(&away), 4);
    const float huge = 1e30f;  // its square is no number any more
    twisted.bytes.replace(1 + 1 + 2 + 1 + 2 + 16 + 12, 4, reinterpret_cast<const char*>(&huge), 4);
    packetWriter noise(messageType::state);
    noise.putText(std::string(300, '\xff'));

    const struct {
        const char* why;
        packetWriter sent;
    } cases[] = {
            {"a number in it is none", lost},
            {"out of the world", far},
            {"a turn in it is none", twisted},
            {"another one's name", chest(0)},
            {"not its own", packetWriter(messageType::destroyObject).put(std::uint16_t{0})},
            {"not its own", packetWriter(messageType::state).put(std::uint16_t{0}).putText(sharedState{}.write())},
            {"it ends too early", packetWriter(messageType::call)},
            {"makes no sense", packetWriter(messageType::welcome)},
            {"it ", noise},
            {"too much at once", packetWriter(messageType::call).putText(std::string(4096, 'x'))},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.why);
        player p;
        enter(p);
        expectLog(c.why);
        p.line.send(c.sent);
        EXPECT_TRUE(until([&] { return p.line.state() == roomLink::disconnected && room::playerCount() == 1; }));
        players.clear();
    }
    player old;
    expectLog("it plays version \"0\" and not 1");
    greet(old, "0");
    EXPECT_TRUE(until([&] { return old.line.state() == roomLink::disconnected; }));
    players.clear();
    player loud;
    enter(loud);
    expectLog("it talks too much");
    for (int i = 0; i < 1000; ++i) loud.line.send(packetWriter(messageType::destroyObject).put(std::uint16_t{4097}));
    EXPECT_TRUE(until([&] { return loud.line.state() == roomLink::disconnected; }));
    players.clear();
    EXPECT_TRUE(mine && room::isConnected());
}

/// An enemy may stand at the edge of the world, or allow less than others of its kind: whoever made it so has gone long ago.
TEST_F(roomServerTests, cutsOffNobodyForWhatOthersHaveMade) {
    enterGame();
    player p;
    enter(p);
    packetWriter made = chest(1 << 12);
    made.bytes.replace(made.bytes.find("act"), 3, "arm");
    p.line.send(made);
    ASSERT_TRUE(until([] { return seen(); }));
    expectLog("none of the calls");
    seen()->get<sharedObject>()->callEverywhere("act");
    expectLog("out of the world");
    room::spawn("NetObjects/chest", {maxCoordinate + 1, 0, 0}, {}, true);
    turns(20);
    EXPECT_TRUE(room::isConnected());
    EXPECT_EQ(world().all<sharedObject>().size(), 1u);
}

/// All of it is told to whoever comes, at once.
TEST_F(roomServerTests, letsNobodyMakeHeavyThings) {
    player p;
    open(p);
    objectInfo heavy;
    heavy.templateName = "NetObjects/chest";
    heavy.calls.assign(maxCallableOperations, std::string(longestName, 'a'));
    heavy.state = sharedState{}.write();
    packetWriter made(messageType::createObject);
    heavy.write(made.put(std::uint8_t{0}));
    expectLog("too heavy");
    p.line.send(made);
    p.line.send(
            packetWriter(messageType::state).put(std::uint16_t{0}).putText(sharedState{true, {anyValue(std::string(4000, 'x'))}}.write()));
    EXPECT_TRUE(until([&] { return p.line.state() == roomLink::disconnected; }));
}

/// More than there are places, while his own answer is still on its way. Nobody who has come gives way.
TEST_F(roomServerTests, hasAPlaceForWhoeverComesAmongUnfinishedGreetings) {
    enterGame();
    stranger many(server.port()), slow(server.port());
    slow.greet();
    server.serve(0);
    ASSERT_EQ(slow.answers(), 1);
    for (int i = 1; i <= 10000; ++i) {
        many.greet();
        if (i % 100 == 0) server.serve(0);
    }
    slow.greet();
    server.serve(0);
    EXPECT_GE(slow.answers(), 1);
    player p;
    enter(p);
    EXPECT_TRUE(room::isConnected());
}

/// In another one's name a whole room could be sent to his address.
TEST_F(roomServerTests, letsNobodyInWhoOnlySpeaks) {
    stranger one(server.port());
    for (int tries = 0; tries < 3; ++tries) {
        one.greet();
        server.serve(5);
        one.confirm();
        server.serve(5);
    }
    EXPECT_EQ(server.guestCount(), 0);
}

/// The answer to his last greeting finds him calling again.
TEST_F(roomServerTests, letsWhoHangsUpCallAgainAtOnce) {
    player p;
    const auto call = [&] {
        p.line.connect(address());
        while (!p.line.roundTripMilliseconds()) p.line.poll([](std::string_view) {});
    };
    call();
    server.serve(5);
    p.line.poll([](std::string_view) {});
    call();
    players.push_back(&p);
    EXPECT_TRUE(until([&] { return p.line.state() != roomLink::connecting; }));
    EXPECT_EQ(p.line.state(), roomLink::connected);
}

/// He may have asked for nothing: others can send in his name.
TEST_F(roomServerTests, answersAGreetingOnce) {
    stranger one(server.port());
    one.greet();
    for (enet_uint32 time = 1000; time < 40000; time += 100) {
        enet_time_set(time);
        server.serve(0);
    }
    enet_time_set(0);
    EXPECT_EQ(one.answers(), 1);
}

/// Whoever is in a room keeps his place.
TEST_F(roomServerTests, letsTheIdleGiveWayToMoreFromTheirAddress) {
    enterGame();
    std::array<player, 64> idle;
    for (std::size_t i = 0; i < idle.size(); ++i) {
        if (i == idle.size() - 1) expectLog("others need its place");
        greet(idle[i]);
    }
    EXPECT_TRUE(until([&] { return idle[0].line.state() == roomLink::disconnected; }));
    EXPECT_TRUE(room::isConnected() && idle[1].line.state() == roomLink::connected);
}

/// Rubbish for the socket, and damaged messages from players who came in properly. ANTIPODE_NOISE says how many millions of bytes.
TEST_F(roomServerTests, playsOnThroughNoise) {
    expectAnyLog();
    enterGame();
    const auto mine = room::spawn("NetObjects/chest", {});
    const char* const set = std::getenv("ANTIPODE_NOISE");
    const double most = (set ? std::atof(set) : 3) * 1e6;
    const int line = socket(AF_INET, SOCK_DGRAM, 0);
    const sockaddr_in to{AF_INET, htons(static_cast<std::uint16_t>(server.port())), {htonl(INADDR_LOOPBACK)}, {}};
    std::minstd_rand dice(5);
    std::string noise(1200, ' ');
    const std::vector<std::string> good{chest(1 << 12).bytes, at(1 << 12, {1, 2, 3}, 5).bytes,
            packetWriter(messageType::call).put(std::uint16_t{0}).putText("act").putAnyValue({}).bytes,
            packetWriter(messageType::state).put(std::uint16_t{1 << 12}).putText(sharedState{}.write()).bytes,
            packetWriter(messageType::clock).put(1u).bytes};
    auto other = std::make_unique<roomLink>();
    int cutOff = 0;
    for (double sent = 0; sent < most;) {
        for (int i = 0; i < 40; ++i) {
            for (std::size_t c = 0; c < noise.size(); c += 4) {
                const auto value = static_cast<std::uint32_t>(dice());
                std::memcpy(noise.data() + c, &value, 4);
            }
            const std::size_t length = dice() % noise.size() + 1;
            sent += static_cast<double>(length);
            sendto(line, noise.data(), length, 0, reinterpret_cast<const sockaddr*>(&to), sizeof to);
        }
        if (other->state() == roomLink::disconnected) other->connect(address());
        other->poll([](std::string_view) {});
        if (other->state() == roomLink::connected) {
            if (!cutOff || dice() % 8 == 0)
                other->send(packetWriter(messageType::hello).put(magic).put(protocolVersion).putText("1").putText("")),
                        other->send(packetWriter(messageType::joinRandom));
            packetWriter damaged;
            damaged.bytes = good[dice() % good.size()];
            for (auto changes = dice() % 4; changes > 0; --changes)
                damaged.bytes[dice() % damaged.bytes.size()] = static_cast<char>(dice());
            other->send(damaged, dice() % 2);
            other->flush();
        }
        const bool wasOpen = other->state() == roomLink::connected;
        server.serve(0);
        other->poll([](std::string_view) {});
        if (wasOpen && other->state() == roomLink::disconnected) ++cutOff;
        frames(1);
    }
    close(line);
    EXPECT_GT(cutOff, 0);
    EXPECT_TRUE(room::isConnected() && mine);
    mine->get<sharedObject>()->callEverywhere("drop", std::string("x"));
    EXPECT_TRUE(until([&] { return mine->get<thing>()->last == "drop named x"; }));
}

/// Whatever comes, a game takes only what it knows, with the right kind of argument.
TEST_F(roomServerTests, letsStrangersDoNothingElse) {
    enterGame();
    const auto mine = room::spawn("NetObjects/chest", {});
    player p;
    enter(p);
    expectLog("nothing that players share");
    packetWriter other = chest((1 << 12) + 1);
    other.bytes.replace(other.bytes.find("chest"), 5, "\n\x1b[2J");
    testing::internal::CaptureStderr();
    setConsoleLogging(true);
    p.line.send(other);
    turns(20);
    setConsoleLogging(false);
    EXPECT_NE(testing::internal::GetCapturedStderr().find("NetObjects/\n    ?[2J\""), std::string::npos) << "a terminal obeys";
    other.bytes.replace(other.bytes.find("\n\x1b[2J"), 5, "guard");  // only the room has these
    p.line.send(other);
    p.line.send(packetWriter(messageType::call).put(std::uint16_t{0}).putText("act").putAnyValue(5));
    // none of its calls: the thing may be another one by now
    p.line.send(packetWriter(messageType::call).put(std::uint16_t{0}).putText("destroy").putAnyValue({}));
    p.line.send(packetWriter(messageType::call).put(std::uint16_t{77}).putText("act").putAnyValue({}));  // it may be gone already
    turns(20);
    EXPECT_EQ(world().all<sharedObject>().size(), 1u);
    EXPECT_EQ(mine->get<thing>()->last, "");
    EXPECT_EQ(p.line.state(), roomLink::connected);
}

/// The bytes of a pose reach a little farther than the world: who is there stays known to those who come later.
TEST_F(roomServerTests, hidesNobodyAtTheEndOfTheWorld) {
    player first, second;
    open(first);
    first.line.send(chest(0));
    first.line.send(packetWriter(messageType::reliablePoses)
                            .put(1000u)
                            .put(std::array<std::uint8_t, 16>{
                                    15, 0, 0, 0, 0, 128, 0, 0, 0, 0, 0, 128, 255, 253, 247, 223}));  // 1024 m below
    turns(10);
    EXPECT_NO_THROW(toldTo(second));
}

/// Its sender is cut off, but what belongs to the room stays, and is told to all who come.
TEST_F(roomServerTests, keepsNothingOfADamagedPose) {
    player first, second, third;
    open(first);
    first.line.send(chest(0, true));
    toldTo(second);
    expectLog("a number in it does not end");
    first.line.send(packetWriter(messageType::reliablePoses)
                            .put(1000u)
                            .put(std::array<std::uint8_t, 22>{
                                    21, 0, 0, 0, 0, 128, 0, 0, 128, 0, 0, 128, 255, 253, 247, 223, 0, 255, 255, 255, 255, 255}));
    ASSERT_TRUE(until([&] { return first.line.state() == roomLink::disconnected; }));
    EXPECT_EQ(toldTo(third).poseBytes, "");
}

/// They are sent to open a room, do not, and ask again: however many they are, others open theirs.
TEST_F(roomServerTests, letsNobodyWaitForWhoNeverOpensARoom) {
    std::array<player, 6> idle;
    player honest;
    const packetWriter asks(messageType::joinRandom);
    for (player& p : idle) greet(p), p.line.send(asks);
    greet(honest);
    ASSERT_TRUE(until([&] { return idle[0].has(messageType::joinFailed); }));
    honest.line.send(asks);
    EXPECT_TRUE(until([&] {
        for (player& p : idle)
            if (p.has(messageType::joinFailed)) p.heard.clear(), p.line.send(asks);
        return honest.has(messageType::joinFailed);
    })) << "he would wait for ever";
}

/// Large messages would fill the lines of all others in the room.
TEST_F(roomServerTests, letsNobodyFillTheLinesOfOthers) {
    player honest;
    open(honest);
    const auto call = packetWriter(messageType::call).put(std::uint16_t{1 << 12}).putText("act").putAnyValue(std::string(1000, 'x'));
    for (const bool safely : {true, false}) {
        SCOPED_TRACE(safely);
        player loud;
        enter(loud);
        loud.line.send(chest(1 << 12));
        ASSERT_TRUE(until([&] { return server.objectCount() == 1; }));
        honest.heard.clear();
        expectLog("it talks too much");
        const auto began = std::chrono::steady_clock::now();
        for (int i = 0; i < 150; ++i) loud.line.send(call, safely);
        EXPECT_TRUE(until([&] { return loud.line.state() == roomLink::disconnected && server.guestCount() == 1; }));
        const double seconds = std::chrono::duration<double>(std::chrono::steady_clock::now() - began).count();
        EXPECT_LT(honest.count(messageType::call) * 1000, 40'000 + 100'000 * seconds) << "of 150,000 that were sent";
        std::erase(players, &loud);
    }
}

/// What waits for him would grow without end, though he who tells it keeps to what he may.
TEST_F(roomServerTests, cutsOffWhoDoesNotTakeWhatHeIsTold) {
    player first, deaf;
    open(first);
    enter(deaf);
    std::erase(players, &deaf);
    expectLog("it does not take what it is told");
    first.line.send(chest(0));
    int told = 0;
    const auto isCutOff = [&] {
        if (first.count(messageType::call) == told)
            first.line.send(packetWriter(messageType::call).put(std::uint16_t{0}).putText("act").putAnyValue(std::string(4000, 'x'))),
                    ++told;
        return server.guestCount() == 1;
    };
    EXPECT_TRUE(until(isCutOff) || until(isCutOff));  // it takes some four seconds
}

/// Its milliseconds begin anew every 49.7 days, whenever the server was started.
TEST_F(roomServerTests, playsOnWhenItsClockBeginsAnew) {
    const enet_uint32 before = enet_time_get();
    enet_time_set(0u - 200);
    player p;
    open(p);
    ASSERT_TRUE(until([] { return enet_time_get() < 1000; }));
    p.line.send(packetWriter(messageType::clock).put(1u));
    EXPECT_TRUE(until([&] { return p.has(messageType::clock) || p.line.state() == roomLink::disconnected; }));
    EXPECT_EQ(p.line.state(), roomLink::connected);
    p.line.disconnect();
    turns(5);
    enet_time_set(before);
}

/// Each way to write a template's name would be read and kept as another one, by all who are in the room.
TEST_F(roomServerTests, letsStrangersUseOneNameOfATemplate) {
    enterGame();
    player p;
    enter(p);
    expectLog("nothing that players share");
    packetWriter again = chest(1 << 12);
    const std::size_t name = again.bytes.find("NetObjects/");
    again.bytes.insert(name + 10, "/");
    ++again.bytes[name - 2];  // its length
    p.line.send(again);
    p.line.send(chest((1 << 12) + 1));
    ASSERT_TRUE(until([&] { return !world().all<sharedObject>().empty(); }));
    EXPECT_EQ(world().all<sharedObject>().size(), 1u);
}

/// Two lost packets were five seconds of silence, and the end, for whose answers come now soon, now late.
TEST(datagrams, areSentAgainAsSoonAsAnAnswerIsLate) {
    const std::unique_ptr<ENetHost, decltype(&enet_host_destroy)> host(enet_host_create(nullptr, 1, 2, 0, 0), enet_host_destroy);
    ASSERT_TRUE(host);
    const ENetAddress nobody{htonl(INADDR_LOOPBACK), 9};
    ENetPeer& p = *enet_host_connect(host.get(), &nobody, 2, 0);
    p.roundTripTime = 500;
    p.roundTripTimeVariance = 600;
    for (enet_uint32 time = 1000; time < 5900; time += 20) {
        enet_time_set(time);
        updateRetransmission(p);
        ENetEvent e;
        enet_host_service(host.get(), &e, 0);
    }
    enet_time_set(0);
    EXPECT_GE(host->totalSentPackets, 6u);
    EXPECT_EQ(p.state, ENET_PEER_STATE_CONNECTING);
}

/// ENet would keep, or search at length, what is turned away here.
TEST(datagrams, areWhatPlayersSend) {
    const std::unique_ptr<ENetHost, decltype(&enet_host_destroy)> host(enet_host_create(nullptr, 1, 2, 0, 0), enet_host_destroy);
    ASSERT_TRUE(host);
    ENetPeer& p = host->peers[0];
    ENetChannel channels[2]{};
    channels[0].incomingReliableSequenceNumber = 65535;  // the next one is 0
    p.channels = channels;
    p.channelCount = 2;
    p.state = ENET_PEER_STATE_CONNECTED;
    p.address = host->receivedAddress = {1, 2};
    using words = std::initializer_list<int>;  // of two bytes, as they travel
    const words ping{0x85ff, 1};

    const struct {
        const char* what;
        words command;
        int times, taken;
    } cases[] = {
            {"pings", ping, 32, 32},
            {"more than ENet puts into one", ping, 33, 0},
            {"nothing", {}, 0, 0},
            {"no command", {0x0f00, 1}, 1, 0},
            {"the next message", {0x8600, 0, 2, 0x7878}, 1, 1},
            {"it is longer than the datagram", {0x8600, 0, 3, 0x7878}, 1, 0},
            {"one that has come before", {0x8600, 65535, 0}, 1, 1},
            {"one before others", {0x8600, 255, 0}, 1, 1},
            {"one before too many", {0x8600, 1024, 0}, 1, 0},
            {"a channel that is none", {0x8602, 0, 0}, 1, 0},
            {"a pose", {0x0701, 0, 5, 0}, 1, 1},
            {"a pose that waits for a message", {0x0701, 1, 5, 0}, 1, 0},
            {"a piece", {0x8800, 1, 0, 2, 0, 3, 0, 1, 0, 4000, 0, 1300, 0x7878}, 1, 1},
            {"a piece of a message far ahead", {0x8800, 1, 1024, 2, 0, 3, 0, 1, 0, 4000, 0, 1300, 0x7878}, 1, 0},
            {"one of a million pieces", {0x8800, 0, 0, 0, 16, 0, 0, 0, 0, 1, 0, 0}, 1, 0},
            {"a piece that may be lost", {0x0c01, 0, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0}, 1, 0},
            {"without an order", {0x4901, 0, 1, 0}, 1, 0},
            {"a goodbye", {0x44ff, 0, 0, 1}, 1, 1},
            {"a goodbye in his name", {0x44ff, 0, 0, 7}, 1, 0},
    };

    std::string bytes;
    for (const auto& c : cases) {
        bytes.assign("\x80\0\0\0", 4);
        for (int i = 0; i < c.times; ++i)
            for (const int word : c.command) bytes += {static_cast<char>(word >> 8), static_cast<char>(word)};
        host->receivedData = reinterpret_cast<enet_uint8*>(bytes.data());
        host->receivedDataLength = bytes.size();
        EXPECT_EQ(datagram(*host).commandCountIfValid(), c.taken) << c.what;
    }
    bytes = std::string("\0\0\x84\xff\0\1\0\0\0\0", 10);
    host->receivedData = reinterpret_cast<enet_uint8*>(bytes.data());
    host->receivedDataLength = bytes.size();
    EXPECT_EQ(datagram(*host).commandCountIfValid(), 0) << "a goodbye that waits for an answer, but tells no time";
    host->receivedAddress.port = 3;
    EXPECT_FALSE(datagram(*host).sender());
    p.channels = nullptr;
    p.channelCount = 0;
    p.state = ENET_PEER_STATE_DISCONNECTED;
}

TEST(poses, comeBackAsTheyWere) {
    seedRandom(3);
    for (int i = 0; i < 2000; ++i) {
        pose p;
        p.objectNumber = static_cast<std::uint16_t>(randomIntBelow(0, 65536));
        p.position = randomInUnitSphere() * 1000;
        p.orientation = rotation::fromEuler(randomInUnitSphere() * 360);
        for (int v = randomIntBelow(0, 40); v > 0; --v)
            p.animatorValues.emplace_back(static_cast<std::uint8_t>(v), randomIntBelow(-2'000'000'000, 2'000'000'000));
        packetWriter w;
        p.write(w);
        packetReader r(w.bytes);
        const pose back = pose::read(r);
        ASSERT_TRUE(r.remaining.empty());
        ASSERT_EQ(back.objectNumber, p.objectNumber);
        ASSERT_LT(distance(back.position, p.position), 0.001f);
        ASSERT_LT(angleBetween(back.orientation, p.orientation), 0.4f);
        ASSERT_TRUE(std::equal(back.animatorValues.begin(), back.animatorValues.end(), p.animatorValues.begin()));
    }
}

TEST(poses, areRefusedWhenTheyAreNone) {
    seedRandom(4);
    int understood = 0;
    for (int i = 0; i < 40'000; ++i) {
        std::string noise(static_cast<std::size_t>(randomIntBelow(0, 60)), ' ');
        for (char& c : noise) c = static_cast<char>(randomIntBelow(0, 256));
        packetReader a(noise), b(noise), c(noise);
        try {
            pose::read(a), ++understood;
        } catch (const damagedPacket&) {}
        try {
            objectInfo::read(b), ++understood;
        } catch (const damagedPacket&) {}
        try {
            c.readAnyValue(), ++understood;
        } catch (const damagedPacket&) {}
        try {
            sharedState::read(noise), ++understood;
        } catch (const damagedPacket&) {}
    }
    EXPECT_GT(understood, 0);
}

class strangers : public testScene {};

/// His body moved first, and then he struck; a stroke that followed soon was never seen.
TEST_F(strangers, strikeAsTheirBodiesMove) {
    atAllRates([&] {
        const auto he = world().copy(templateNamed("figure"), vector3{})->get<animator>(),
                   doll = world().copy(templateNamed("figure"), vector3{})->get<animator>();
        poseSampler source;
        poseTrack track;
        double told = 0;
        frames(1);
        const auto secondsUntil = [&](auto isSeen) {
            const double begun = gameTime().time;
            while (!isSeen() && gameTime().time < begun + 2) {
                frames(1);
                const double now = gameTime().time;
                pose p;
                bool rests = false;
                if (now - told > 0.049 && source.sampleUnlessResting(he->object().transform, he.get(), told = now, p, rests))
                    track.add(p, now, now, rests);
                track.applyTo(doll->object().transform, doll.get(), now, 0.1f);
            }
            return gameTime().time - begun;
        };
        const auto secondsUntilSeen = [&](const char* state) {
            return secondsUntil([&] { return doll->currentState(0) == animatorId(state); });
        };
        for (const char* stroke : {"Left Punch", "Right Punch", "Hook", "Left Punch", "Kick"}) {
            he->crossFade(stroke, 0.1f);
            EXPECT_LT(secondsUntilSeen(stroke), 0.25) << stroke;
        }
        secondsUntil([&] { return doll->isInState("Kick") && doll->normalizedTime(0) > 0.4f; });
        he->crossFade("Kick", 0.1f);
        EXPECT_LT(secondsUntil([&] { return doll->isInTransition(0); }), 0.25) << "the same once more";
        EXPECT_EQ(doll->currentState(0), animatorId("Kick"));
        he->setBool("Crouch", true);
        EXPECT_LT(secondsUntilSeen("Crouch"), 1.5);
        he->setBool("Crouch", false);
        he->crossFade("Roll", 0.1f);
        EXPECT_LT(secondsUntilSeen("Roll"), 0.25) << "he stands up by himself, but not first";
    });
}
