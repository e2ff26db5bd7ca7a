#include "platform/network/room.h"
#include "platform/animation/animator.h"
#include "platform/network/inside/poses.h"
#include "platform/network/inside/roomLink.h"
#include "platform/network/inside/sharedFields.h"
#include "platform/network/sharedObject.h"
#include "platform/scene/ensureInstalled.h"
#include "platform/scene/gameSettings.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"

using namespace network;

roomListener::~roomListener() = default;

static constexpr double usualInterval = 0.05,
                        busyInterval = 0.1;    // seconds between two poses; the second for the room's objects while many move
static constexpr std::size_t busyBytes = 720;  // of poses sent at once: from there on many move

/// The player's way to others, and all that he shares with them. Messages come before a frame's steps; what is new goes out at
/// its end, when what was destroyed is gone.
class roomSystem : public frameSystem {
public:
    enum states { disconnected, connecting, greeting, atServer, inRoom };

    struct netObject {
        ref<sceneObject> object;
        ref<sharedObject> shared;
        std::uint8_t owner = noPlayer;
        std::string templateName;
        bool isFrozen = false;
        poseSampler sampler;
        poseTrack track;
        std::string sentState;
        double sampledAt = 0, stateSentAt = 0;

        // what moves of it in others' games
        sceneObject& shownObject() const { return shared->doll ? *shared->doll : shared->moving ? *shared->moving : *object; }
    };

    static roomSystem& get() { return ensureInstalled<roomSystem>(); }

    // Requests

    using listenerEvent = void (roomListener::*)();

    void notifyLater(listenerEvent a) {
        if (std::none_of(notifications_.begin(), notifications_.end(), [a](const notification& w) { return w.event == a; }))
            notifications_.push_back({a, gameTime().frame});
    }

    void connect(const std::string& address) {
        if (state_ != disconnected) return;
        wasVersionRefused = false;
        const char* const configured = std::getenv("ANTIPODE_ROOMS");  // for trials
        link_.connect(!address.empty() ? address : configured ? configured : assetNamed<gameSettings>("game.json")->roomServer);
        if (link_.state() == roomLink::disconnected) return notifyLater(&roomListener::disconnected);
        state_ = connecting;
    }

    void disconnect() {
        if (state_ == disconnected) return;
        endSession();
        notifyLater(&roomListener::disconnected);
    }

    void joinRandom() {
        if (state_ != atServer) return notifyLater(&roomListener::joinFailed);
        link_.send(packetWriter(messageType::joinRandom));
    }

    void open(const std::string& name, int capacity) {
        if (state_ != atServer) return notifyLater(&roomListener::openFailed);
        link_.send(packetWriter(messageType::openRoom).putText(name).put(static_cast<std::uint8_t>(clamp(capacity, 0, 255))));
    }

    std::string version;
    bool wasVersionRefused = false;

    // What is

    bool isConnected() const { return state_ >= atServer; }

    bool isConnectingOrConnected() const { return state_ != disconnected; }

    int playerCount() const { return state_ == inRoom ? playerCount_ : 1; }

    // whoever is on his way into a room decides nothing
    bool isMaster() const { return state_ == inRoom ? masterIndex_ == playerIndex_ : state_ != atServer; }

    double time() const { return isConnected() ? (localClockMilliseconds() + clockOffsetMilliseconds_) / 1000 : gameTime().time; }

    static double localSeconds() { return localClockMilliseconds() / 1000.0; }

    bool isMine(const sharedObject& s) const {
        const netObject* const t = find(s.objectNumber_);
        return !t || isMine(*t);
    }

    // Things

    ref<sceneObject> create(const std::string& name, vector3 position, rotation orientation, bool ofRoom) {
        if (ofRoom && state_ == inRoom && !isMaster()) return {};  // he makes it
        const auto original = templateNamed(name);
        if (!original) return {};
        if (isAtLimit(original->get<sharedObject>(), name, ofRoom ? noPlayer : playerIndex_)) {
            logWarning("there is as much of \"" + name + "\" as its \"most\" allows");
            return {};
        }
        const scene::callbackDeferral asleep;  // whose it is, is known before anybody in it wakes
        const auto newObject = world().copy(original, position, orientation);
        if (!newObject) return {};  // nothing is made while a scene ends
        newObject->name = cloneName(name);
        const auto shared = newObject->getOrAdd<sharedObject>();
        const int number = state_ == inRoom ? unusedNumber() : -1;
        if (number < 0) {
            if (shared->doll) shared->doll->setActive(false);
            return newObject;
        }
        objectInfo info;
        info.number = static_cast<std::uint16_t>(number);
        info.owner = ofRoom ? noPlayer : playerIndex_;
        info.templateName = name;
        info.position = position;
        info.orientation = orientation;
        info.calls = shared->calls;
        info.state = stateOf(*shared).write();
        packetWriter packet(messageType::createObject);
        packet.put(static_cast<std::uint8_t>(ofRoom));
        info.write(packet);
        if (!sendChecked(packet, *shared)) {
            world().destroyNow(newObject);
            return {};
        }
        registerObject(newObject, shared, info).sentState = info.state;
        return newObject;
    }

    void destroy(const ref<sceneObject>& what) {
        const auto shared = what ? what->get<sharedObject>() : ref<sharedObject>();
        if (shared && !isMine(*shared)) return;
        world().destroy(what);  // the others are told at the end of the frame
    }

    void call(sharedObject& s, const std::string& operation, const anyValue& value) {
        if (!contains(s.calls, operation)) return logWarning("\"" + operation + "\" is none of the calls that other players may make", &s);
        if (playerCount() == 1 || !find(s.objectNumber_)) return s.object().send(operation, value);
        sendChecked(packetWriter(messageType::call).put(static_cast<std::uint16_t>(s.objectNumber_)).putText(operation).putAnyValue(value),
                s);
    }

    // Turns

    void startFrame() override {
        if (state_ != disconnected) {
            if (lastFrameAt_ > 0 && state_ == inRoom) longestFrame_ = std::max(longestFrame_, localSeconds() - lastFrameAt_);
            lastFrameAt_ = localSeconds();
            link_.poll([this](std::string_view message) { process(message); });
            updateConnectionState();
        }
        for (const notification& w : std::exchange(notifications_, {})) {
            if (w.frame == gameTime().frame) notifications_.push_back(w);  // of a click just now
            else notify(w.event);
        }
        if (state_ == inRoom) updateRemoteObjects();
    }

    void frameEnded() override {
        if (state_ == disconnected) return;
        if (state_ == inRoom) sendChanges();
        if (isConnected() && localSeconds() - clockRequestedAt_ > 1) {
            clockRequestedAt_ = localSeconds();
            link_.send(packetWriter(messageType::clock).put(localClockMilliseconds()), false);
        }
        link_.flush();
    }

    void sceneCleared() override {
        notifications_.clear();
        netObjects_.clear();
        endSession();
    }

    std::string statusReport() const;

private:
    struct notification {
        listenerEvent event;
        std::uint64_t frame;
    };

    static void notify(listenerEvent a) {
        for (const auto& l : world().all<roomListener>()) try {
                if (l) ((*l).*a)();
            } catch (...) { logException(resolve(l.id)); }
    }

    /// Does not send what the server would cut the game off for.
    bool sendChecked(const packetWriter& message, const sharedObject& about) {
        try {
            validatePacket(message.bytes);
        } catch (const damagedPacket& why) {
            logWarning(std::string("other players cannot be told: ") + why.what(), &about);
            return false;
        }
        link_.send(message);
        return true;
    }

    std::uint8_t authorityOf(const netObject& t) const { return t.owner == noPlayer ? masterIndex_ : t.owner; }

    bool isMine(const netObject& t) const { return state_ == inRoom && authorityOf(t) == playerIndex_; }

    const netObject* find(int number) const {
        const auto i = number < 0 ? netObjects_.end() : netObjects_.find(static_cast<std::uint16_t>(number));
        return i == netObjects_.end() ? nullptr : &i->second;
    }

    netObject* find(int number) { return const_cast<netObject*>(std::as_const(*this).find(number)); }

    int unusedNumber() {
        for (int tries = 0; tries < 4096; ++tries)
            if (const int n = playerIndex_ << 12 | (nextNumber_++ & 4095); !netObjects_.contains(static_cast<std::uint16_t>(n))) return n;
        return -1;
    }

    static std::string cloneName(const std::string& templateName) { return templateName.substr(templateName.rfind('/') + 1) + "(Clone)"; }

    netObject& registerObject(const ref<sceneObject>& newObject, const ref<sharedObject>& shared, const objectInfo& info) {
        netObject& t = netObjects_[info.number];
        t = {newObject, shared, info.owner, info.templateName};
        shared->objectNumber_ = info.number;
        if (shared->doll) shared->doll->setActive(!isMine(t));
        return t;
    }

    void endSession() {
        state_ = disconnected;
        link_.disconnect();
        for (const auto& [number, t] : std::exchange(netObjects_, {})) {
            if (t.shared) t.shared->objectNumber_ = -1;
            if (t.object) world().destroy(t.object);
        }
        playerCount_ = 1;
        leastRoundTripMilliseconds_ = 1e6;  // the next server has another clock
        clockRequestedAt_ = 0;
    }

    static std::string currentSceneName() {
        const auto& scenes = assetNamed<gameSettings>("game.json")->scenes;
        const auto here = static_cast<std::size_t>(currentSceneIndex());  // -1 before the first one; and the data may be others by now
        return here < scenes.size() ? scenes[here] : "";
    }

    /// Follows the link, which opens and breaks by itself.
    void updateConnectionState() {
        if (state_ == connecting && link_.state() == roomLink::connected) {
            state_ = greeting;
            link_.send(packetWriter(messageType::hello).put(magic).put(protocolVersion).putText(version).putText(currentSceneName()));
        } else if (state_ != disconnected && link_.state() == roomLink::disconnected) {
            wasVersionRefused = state_ == greeting && link_.wasClosedByServer();
            endSession();
            notify(&roomListener::disconnected);
        }
    }

    void process(std::string_view bytes) {
        try {
            packetReader from(bytes);
            process(from.get<messageType>(), from);
        } catch (const damagedPacket& why) {
            logWarning(std::string("the server sent something that cannot be understood: ") + why.what());
        }
    }

    void process(messageType kind, packetReader& from) {
        switch (kind) {
        case messageType::welcome: state_ = atServer; return notify(&roomListener::connected);
        case messageType::opened: hasOpenedRoom_ = true; return;
        case messageType::openFailed: return notify(&roomListener::openFailed);
        case messageType::joinFailed: return notify(&roomListener::joinFailed);
        case messageType::joined: return onJoined(from);
        case messageType::players: return onPlayers(from);
        case messageType::createObject: return onCreate(objectInfo::read(from));
        case messageType::destroyObject: return onDestroy(from.get<std::uint16_t>());
        case messageType::call: return onCall(from);
        case messageType::state: return onState(from);
        case messageType::reliablePoses:
        case messageType::poses: return onPoses(from, kind == messageType::reliablePoses);
        case messageType::clock: return onClock(from);
        default: throw damagedPacket("it is none of its messages");
        }
    }

    void onJoined(packetReader& from) {
        if (state_ != atServer) throw damagedPacket("nobody has asked for a room");
        playerIndex_ = from.get<std::uint8_t>();
        playerCount_ = from.get<std::uint8_t>();
        masterIndex_ = from.get<std::uint8_t>();
        state_ = inRoom;
        nextNumber_ = 0;
        hasWarnedOfTemplate_ = false;
        if (std::exchange(hasOpenedRoom_, false)) notify(&roomListener::opened);
        notify(&roomListener::joined);
    }

    void onPlayers(packetReader& from) {
        playerCount_ = from.get<std::uint8_t>();
        const std::uint8_t before = std::exchange(masterIndex_, from.get<std::uint8_t>());
        if (before == masterIndex_) return;
        for (auto& [number, t] : netObjects_) {
            if (t.owner != noPlayer) continue;
            t.track.reset();  // another one tells of it, by another clock
            if (isMaster() && t.object) onAuthorityGained(t);
        }
        notify(&roomListener::masterChanged);
    }

    /// What has been a doll here lives on where the doll stands.
    static void onAuthorityGained(netObject& t) {
        t.sampler.reset();
        t.sentState.clear();
        if (const auto anim = t.shownObject().get<animator>(); anim && std::exchange(t.isFrozen, false)) anim->speed = 1;
        const auto &doll = t.shared->doll, &moving = t.shared->moving;
        if (!doll) return;
        if (moving) {
            moving->transform.setPosition(doll->transform.position());
            moving->transform.setRotation(doll->transform.rotation());
        }
        doll->setActive(false);
    }

    /// Others may make only what lies in templates/NetObjects, named by its plain path: another
    /// spelling would load it again. Some of it only the room may own, such as enemies.
    ref<sceneObject> allowedTemplate(const objectInfo& info) const {
        const std::string& name = info.templateName;
        if (!name.starts_with("NetObjects/") || contains(name, '.') || name.find("//") != name.npos
                || !fileExists(dataFolder() + "/templates/" + name + ".json"))
            return {};
        const auto original = templateNamed(name);
        const auto shared = original ? original->get<sharedObject>() : ref<sharedObject>();
        if ((shared && (info.owner == noPlayer ? info.calls != shared->calls : shared->ofRoom)) || isAtLimit(shared, name, info.owner))
            return {};
        return shared && shared->forOthers ? shared->forOthers : original;
    }

    bool isAtLimit(const ref<sharedObject>& shared, const std::string& name, std::uint8_t owner) const {
        return shared && std::count_if(netObjects_.begin(), netObjects_.end(), [&](const auto& t) {
            return t.second.object && t.second.owner == owner && t.second.templateName == name;
        }) >= shared->most;
    }

    void onCreate(const objectInfo& info) {
        if (find(info.number)) return;
        const auto original = allowedTemplate(info);
        if (!original) {                                                // told once: he may go on with it
            if (info.owner == noPlayer) netObjects_[info.number] = {};  // the next master rids the room of it
            if (!std::exchange(hasWarnedOfTemplate_, true))
                logWarning("another player's \"" + info.templateName + "\" is nothing that players share, or too much of it");
            return;
        }
        const sharedState lastState = sharedState::read(info.state);
        ref<sharedObject> shared;
        {
            const scene::callbackDeferral asleep;
            const auto newObject = world().copy(original, info.position, info.orientation);
            if (!newObject) return;
            newObject->name = cloneName(info.templateName);
            shared = newObject->getOrAdd<sharedObject>();
            std::erase_if(shared->calls, [&](const std::string& c) { return !contains(info.calls, c); });  // the server passes no others on
            netObject& t = registerObject(newObject, shared, info);
            if (!info.poseBytes.empty()) {
                packetReader from(info.poseBytes);
                const pose lastPose = pose::read(from);
                t.shownObject().transform.setPosition(lastPose.position);
                t.track.add(lastPose, 0, localSeconds(), true);
            }
        }
        if (shared) apply(lastState, *shared);  // it has begun with what its template says
    }

    void onDestroy(std::uint16_t number) {
        const auto i = netObjects_.find(number);
        if (i == netObjects_.end()) return;
        const ref<sceneObject> object = i->second.object;
        if (isMine(i->second)) logWarning("the room takes no more things now: \"" + i->second.templateName + "\" is gone again");
        netObjects_.erase(i);
        if (object) world().destroy(object);
    }

    void onCall(packetReader& from) {
        const netObject* const t = find(from.get<std::uint16_t>());
        const std::string operation = from.readText(longestName);
        if (t && t->object) handleRemoteCall(*t->shared, operation, from.readAnyValue());
    }

    void onState(packetReader& from) {
        const netObject* const t = find(from.get<std::uint16_t>());
        const sharedState state = sharedState::read(from.readText());
        if (t && t->object && !isMine(*t)) apply(state, *t->shared);
    }

    void onPoses(packetReader& from, bool isResting) {
        while (!from.remaining.empty()) {  // of one player after the other
            const auto sender = from.get<std::uint8_t>();
            const double sentAt = from.get<std::uint32_t>() / 1000.0;
            const std::string poseBytes = from.readText();
            for (packetReader poses(poseBytes); !poses.remaining.empty();) {
                const pose p = pose::read(poses);
                netObject* const t = find(p.objectNumber);
                if (!t || sender != authorityOf(*t)) continue;  // a master who has gone had another clock
                t->track.add(p, sentAt, localSeconds(), isResting);
            }
        }
    }

    /// Cristian's algorithm: the server's time is half a round trip old. Only the quickest answers count.
    void onClock(packetReader& from) {
        const double roundTrip = localClockMilliseconds() - from.get<std::uint32_t>(), serverTime = from.get<double>() * 1000;
        if (!std::isfinite(serverTime)) throw damagedPacket("a number in it is none");
        leastRoundTripMilliseconds_ = std::min(leastRoundTripMilliseconds_ + 1, roundTrip);
        if (roundTrip <= leastRoundTripMilliseconds_ + 1) clockOffsetMilliseconds_ = serverTime + roundTrip / 2 - localClockMilliseconds();
    }

    void updateRemoteObjects() {
        for (auto& [number, t] : netObjects_) {
            if (isMine(t) || !t.object || t.shared->dollIsFree) continue;
            sceneObject& body = t.shownObject();
            if (!body.isActiveInScene()) continue;
            const auto anim = body.get<animator>();
            const float interpolationDelay = t.owner == noPlayer ? 0.2f : 0.1f;
            t.track.applyTo(body.transform, anim.get(), localSeconds(), interpolationDelay);
            // Whose line is gone stops in his stride; he would walk on the spot. Said once: an enemy may fall meanwhile.
            if (const bool isSilent = t.track.isOverdue(localSeconds(), interpolationDelay);
                    anim && std::exchange(t.isFrozen, isSilent) != isSilent)
                anim->speed = isSilent ? 0 : 1;
        }
    }

    double sendInterval(const netObject& t) const {
        return t.owner == noPlayer && movingPoseBytes_ > busyBytes ? busyInterval : usualInterval;
    }

    /// Poses of one kind, in as few packets as possible.
    class poseBatch {
    public:
        poseBatch(roomSystem& s, messageType kind) : system_(s), kind_(kind) {}

        ~poseBatch() { send(); }

        void add(const pose& p) {
            if (packet_.bytes.size() + 260 > largestPosePacket) send();
            if (packet_.bytes.empty()) packet_.put(kind_).put(localClockMilliseconds());
            const std::size_t before = packet_.bytes.size();
            p.write(packet_);
            byteCount += packet_.bytes.size() - before;
        }

        std::size_t byteCount = 0;

    private:
        void send() {
            if (!packet_.bytes.empty()) system_.link_.send(packet_, kind_ == messageType::reliablePoses);
            packet_.bytes.clear();
        }

        roomSystem& system_;
        const messageType kind_;
        packetWriter packet_;
    };

    void sendChanges() {
        const double time = localSeconds();
        poseBatch movingPoses(*this, messageType::poses), restingPoses(*this, messageType::reliablePoses);
        std::erase_if(netObjects_, [this](const auto& each) {
            const auto& [number, t] = each;
            if (t.object || (t.owner == noPlayer && !isMine(t))) return false;  // its master's affair
            if (isMine(t)) link_.send(packetWriter(messageType::destroyObject).put(number));
            return true;
        });
        for (auto& [number, t] : netObjects_) {
            if (!t.object || !isMine(t) || time - t.sampledAt < sendInterval(t)) continue;
            t.sampledAt = std::max(t.sampledAt + sendInterval(t), time - sendInterval(t));
            if (time - t.stateSentAt > 0.2) sendState(number, t, time);  // others may strike it many times a second
            pose p;
            p.objectNumber = number;
            bool hasComeToRest = false;
            const sceneObject& body = t.shared->moving ? *t.shared->moving : *t.object;
            if (body.isActiveInScene()
                    && t.sampler.sampleUnlessResting(body.transform, body.getAbove<animator>().get(), time, p, hasComeToRest))
                (hasComeToRest ? restingPoses : movingPoses).add(p);
        }
        if (movingPoses.byteCount) movingPoseBytes_ = movingPoses.byteCount;
    }

    void sendState(std::uint16_t number, netObject& t, double time) {
        std::string state = stateOf(*t.shared).write();
        if (state == t.sentState) return;
        sendChecked(packetWriter(messageType::state).put(number).putText(state), *t.shared);
        t.sentState = std::move(state);
        t.stateSentAt = time;
    }

    roomLink link_;
    states state_ = disconnected;
    std::vector<notification> notifications_;
    std::map<std::uint16_t, netObject> netObjects_;
    int playerCount_ = 1, nextNumber_ = 0;
    std::uint8_t playerIndex_ = 0, masterIndex_ = 0;
    bool hasOpenedRoom_ = false, hasWarnedOfTemplate_ = false;
    std::size_t movingPoseBytes_ = 0;  // of the last moment at which anything moved
    double lastFrameAt_ = 0, longestFrame_ = 0;
    double clockOffsetMilliseconds_ = 0, leastRoundTripMilliseconds_ = 1e6, clockRequestedAt_ = 0;
};

std::string roomSystem::statusReport() const {
    if (state_ != inRoom) return {};
    std::string all = "in a room of " + std::to_string(playerCount_) + (isMaster() ? ", its master" : "") + ", "
            + std::to_string(link_.roundTripMilliseconds()) + " ms away\n";
    const auto kilobytesText = [](double bytes) { return toText(static_cast<float>(bytes / 1000), 1) + " kB"; };
    all += kilobytesText(link_.totalTraffic().received) + " came, " + kilobytesText(link_.totalTraffic().sent) + " went\n";
    double longest = 0;
    for (const auto& [number, t] : netObjects_) {
        if (!t.object) continue;
        longest = std::max(longest, t.track.longestGap());
        all += "#" + std::to_string(number) + " " + t.object->name + (isMine(t) ? ", mine" : "");
        const sharedState s = stateOf(*t.shared);
        if (!s.active) all += ", asleep";
        for (std::size_t i = 0; i < s.fields.size(); ++i) all += ", " + t.shared->shares[i] + " " + toText(s.fields[i].number());
        const vector3 p = (isMine(t) && t.shared->moving ? *t.shared->moving : t.shownObject()).transform.position();
        all += " at " + toText(p.x, 1) + " " + toText(p.y, 1) + " " + toText(p.z, 1) + "\n";
    }
    const auto secondsText = [](double seconds) { return toText(static_cast<float>(seconds), 2) + " s"; };
    return all + "the longest gap in somebody's way took " + secondsText(longest) + ", the longest frame here " + secondsText(longestFrame_)
            + "\n";
}

void room::connect(const std::string& address) { roomSystem::get().connect(address); }

void room::setVersion(const std::string& v) { roomSystem::get().version = v; }

void room::disconnect() { roomSystem::get().disconnect(); }

void room::joinRandom() { roomSystem::get().joinRandom(); }

void room::open(const std::string& name, int capacity) { roomSystem::get().open(name, capacity); }

double room::time() { return roomSystem::get().time(); }

bool room::isConnected() { return roomSystem::get().isConnected(); }

bool room::wasVersionRefused() { return roomSystem::get().wasVersionRefused; }

bool room::isConnectingOrConnected() { return roomSystem::get().isConnectingOrConnected(); }

int room::playerCount() { return roomSystem::get().playerCount(); }

bool room::isMaster() { return roomSystem::get().isMaster(); }

ref<sceneObject> room::spawn(const std::string& templateName, vector3 position, rotation orientation, bool ofRoom) {
    return roomSystem::get().create(templateName, position, orientation, ofRoom);
}

void room::destroy(ref<sceneObject> what) { roomSystem::get().destroy(what); }

std::string room::statusReport() { return roomSystem::get().statusReport(); }

bool hasAuthorityOver(const sceneObject& o) {
    const auto shared = o.get<sharedObject>();
    return !shared || shared->isMine();
}

bool sharedObject::isMine() const { return roomSystem::get().isMine(*this); }

void sharedObject::callEverywhere(const std::string& operation, const anyValue& value) { roomSystem::get().call(*this, operation, value); }
