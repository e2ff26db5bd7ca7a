#include "platform/network/room.h"
#include "platform/animation/animator.h"
#include "platform/network/inside/poses.h"
#include "platform/network/inside/roomLink.h"
#include "platform/network/inside/sharedFields.h"
#include "platform/network/sharedObject.h"
#include "platform/scene/gameSettings.h"
#include "platform/scene/installed.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"

using namespace network;

roomListener::~roomListener() = default;

static constexpr double usualInterval = 0.05, busyInterval = 0.1;          // seconds between two poses; of the room's things, when many move
static constexpr std::size_t busyBytes = 720;  // of one moment

/// The player's way to others, and all that he shares with them. Messages come before a frame's steps; what is new goes out at
/// its end, when what was destroyed is gone.
class roomSystem : public frameSystem {
public:
    enum places { away, calling, greeting, atServer, inRoom };
    struct thing {
        ref<sceneObject> object;
        ref<sharedObject> shared;
        std::uint8_t owner = nobody;
        std::string templateName;
        bool isStill = false;
        poseSource source;
        poseTrack track;
        std::string toldState;
        double lookedAt = 0, toldAt = 0;
        sceneObject& seen() const { return shared->doll ? *shared->doll : shared->moving ? *shared->moving : *object; }       // what moves of it in others' games
    };

    static roomSystem& get() { return installed<roomSystem>(); }

    // Requests

    using answer = void (roomListener::*)();
    void say(answer a) { if (std::none_of(wishes_.begin(), wishes_.end(), [a](const wish& w) { return w.means == a; })) wishes_.push_back({a, gameTime().frame}); }
    void connect(const std::string& address) {
        if (place_ != away) return;
        wasRefused = false;
        const char* const set = std::getenv("ANTIPODE_ROOMS");     // for trials
        link_.call(!address.empty() ? address : set ? set : assetNamed<gameSettings>("game.json")->roomServer);
        if (link_.state() == roomLink::away) return say(&roomListener::disconnected);
        place_ = calling;
    }
    void disconnect() {
        if (place_ == away) return;
        leave();
        say(&roomListener::disconnected);
    }
    void joinRandom() {
        if (place_ != atServer) return say(&roomListener::joinFailed);
        link_.send(packetWriter(message::joinRandom));
    }
    void open(const std::string& name, int limit) {
        if (place_ != atServer) return say(&roomListener::openFailed);
        link_.send(packetWriter(message::open).text(name).put(static_cast<std::uint8_t>(clamp(limit, 0, 255))));
    }
    std::string version;
    bool wasRefused = false;

    // What is

    bool isConnected() const { return place_ >= atServer; }
    bool isWanted() const { return place_ != away; }
    int players() const { return place_ == inRoom ? players_ : 1; }
    bool isMaster() const { return place_ == inRoom ? master_ == me_ : place_ != atServer; }      // whoever is on his way into a room decides nothing
    double time() const { return isConnected() ? (milliseconds() + clockAhead_) / 1000 : gameTime().time; }
    static double now() { return milliseconds() / 1000.0; }
    bool isMine(const sharedObject& s) const {
        const thing* const t = find(s.number_);
        return !t || isMine(*t);
    }

    // Things

    ref<sceneObject> create(const std::string& name, vector3 position, rotation turn, bool ofRoom) {
        if (ofRoom && place_ == inRoom && !isMaster()) return {};      // he makes it
        const auto original = templateNamed(name);
        if (!original) return {};
        if (hasEnough(original->get<sharedObject>(), name, ofRoom ? nobody : me_)) {
            logWarning("there is as much of \"" + name + "\" as its \"most\" allows");
            return {};
        }
        const scene::construction asleep;     // whose it is, is known before anybody in it wakes
        const auto made = world().copy(original, position, turn);
        if (!made) return {};                 // nothing is made while a scene ends
        made->name = nameOf(name);
        const auto shared = made->getOrAdd<sharedObject>();
        const int number = place_ == inRoom ? freeNumber() : -1;
        if (number < 0) {
            if (shared->doll) shared->doll->setActive(false);
            return made;
        }
        creation told;
        told.number = static_cast<std::uint16_t>(number);
        told.owner = ofRoom ? nobody : me_;
        told.templateName = name;
        told.place = position;
        told.turn = turn;
        told.calls = shared->calls;
        told.state = stateOf(*shared).write();
        packetWriter message(message::create);
        message.put(static_cast<std::uint8_t>(ofRoom));
        told.write(message);
        if (!tell(message, *shared)) {
            world().destroyNow(made);
            return {};
        }
        enter(made, shared, told).toldState = told.state;
        return made;
    }
    void destroy(const ref<sceneObject>& what) {
        const auto shared = what ? what->get<sharedObject>() : ref<sharedObject>();
        if (shared && !isMine(*shared)) return;
        world().destroy(what);                // the others are told at the end of the frame
    }
    void call(sharedObject& s, const std::string& operation, const argument& with) {
        if (!contains(s.calls, operation)) return logWarning("\"" + operation + "\" is none of the calls that other players may make", &s);
        if (players() == 1 || !find(s.number_)) return s.object().send(operation, with);
        tell(packetWriter(message::call).put(static_cast<std::uint16_t>(s.number_)).text(operation).value(with), s);
    }

    // Turns

    void readInput() override {
        if (place_ != away) {
            if (lastFrame_ > 0 && place_ == inRoom) longestFrame_ = std::max(longestFrame_, now() - lastFrame_);
            lastFrame_ = now();
            link_.serve([this](std::string_view message) { hear(message); });
            notice();
        }
        for (const wish& w : std::exchange(wishes_, {})) {
            if (w.frame == gameTime().frame) wishes_.push_back(w);         // of a click just now
            else tell(w.means);
        }
        if (place_ == inRoom) showStrangers();
    }
    void frameEnded() override {
        if (place_ == away) return;
        if (place_ == inRoom) tellOthers();
        if (isConnected() && now() - askedTime_ > 1) {
            askedTime_ = now();
            link_.send(packetWriter(message::clock).put(milliseconds()), false);
        }
        link_.flush();
    }
    void sceneCleared() override {
        wishes_.clear();
        things_.clear();
        leave();
    }
    std::string report() const;

private:
    struct wish { answer means; std::uint64_t frame; };
    static void tell(answer a) { for (const auto& l : world().all<roomListener>()) try { if (l) ((*l).*a)(); } catch (...) { logException(entityAt(l.id)); } }

    /// What the server would cut the game off for stays at home.
    bool tell(const packetWriter& message, const sharedObject& about) {
        try { check(message.bytes); } catch (const damagedPacket& why) {
            logWarning(std::string("other players cannot be told: ") + why.what(), &about);
            return false;
        }
        link_.send(message);
        return true;
    }

    std::uint8_t leaderOf(const thing& t) const { return t.owner == nobody ? master_ : t.owner; }
    bool isMine(const thing& t) const { return place_ == inRoom && leaderOf(t) == me_; }
    const thing* find(int number) const {
        const auto i = number < 0 ? things_.end() : things_.find(static_cast<std::uint16_t>(number));
        return i == things_.end() ? nullptr : &i->second;
    }
    thing* find(int number) { return const_cast<thing*>(std::as_const(*this).find(number)); }
    int freeNumber() {
        for (int tries = 0; tries < 4096; ++tries)
            if (const int n = me_ << 12 | (next_++ & 4095); !things_.contains(static_cast<std::uint16_t>(n))) return n;
        return -1;
    }
    static std::string nameOf(const std::string& file) { return file.substr(file.rfind('/') + 1) + "(Clone)"; }
    thing& enter(const ref<sceneObject>& made, const ref<sharedObject>& shared, const creation& told) {
        thing& t = things_[told.number];
        t = {made, shared, told.owner, told.templateName};
        shared->number_ = told.number;
        if (shared->doll) shared->doll->setActive(!isMine(t));
        return t;
    }
    void leave() {
        place_ = away;
        link_.hangUp();
        for (const auto& [number, t] : std::exchange(things_, {})) {
            if (t.shared) t.shared->number_ = -1;
            if (t.object) world().destroy(t.object);
        }
        players_ = 1;
        quickest_ = 1e6;                      // the next server has another clock
        askedTime_ = 0;
    }
    static std::string level() {
        const auto& scenes = assetNamed<gameSettings>("game.json")->scenes;
        const auto here = static_cast<std::size_t>(currentScene());        // -1 before the first one; and the data may be others by now
        return here < scenes.size() ? scenes[here] : "";
    }
    /// Lines open and break by themselves.
    void notice() {
        if (place_ == calling && link_.state() == roomLink::open) {
            place_ = greeting;
            link_.send(packetWriter(message::hello).put(mark).put(protocol).text(version).text(level()));
        } else if (place_ != away && link_.state() == roomLink::away) {
            wasRefused = place_ == greeting && link_.wasCutOff();
            leave();
            tell(&roomListener::disconnected);
        }
    }

    void hear(std::string_view bytes) {
        try {
            packetReader from(bytes);
            hear(from.get<message>(), from);
        } catch (const damagedPacket& why) { logWarning(std::string("the server sent something that cannot be understood: ") + why.what()); }
    }
    void hear(message kind, packetReader& from) {
        switch (kind) {
        case message::welcome: place_ = atServer; return tell(&roomListener::connected);
        case message::opened: isOpener_ = true; return;
        case message::openFailed: return tell(&roomListener::openFailed);
        case message::joinFailed: return tell(&roomListener::joinFailed);
        case message::joined: return joined(from);
        case message::players: return counted(from);
        case message::create: return appear(creation::read(from));
        case message::destroy: return vanish(from.get<std::uint16_t>());
        case message::call: return called(from);
        case message::state: return stated(from);
        case message::rest: case message::poses: return moved(from, kind == message::rest);
        case message::clock: return setClock(from);
        default: throw damagedPacket("it is none of its messages");
        }
    }
    void joined(packetReader& from) {
        if (place_ != atServer) throw damagedPacket("nobody has asked for a room");
        me_ = from.get<std::uint8_t>();
        players_ = from.get<std::uint8_t>();
        master_ = from.get<std::uint8_t>();
        place_ = inRoom;
        next_ = 0;
        hasRefused_ = false;
        if (std::exchange(isOpener_, false)) tell(&roomListener::opened);
        tell(&roomListener::joined);
    }
    void counted(packetReader& from) {
        players_ = from.get<std::uint8_t>();
        const std::uint8_t before = std::exchange(master_, from.get<std::uint8_t>());
        if (before == master_) return;
        for (auto& [number, t] : things_) {
            if (t.owner != nobody) continue;
            t.track.again();                  // another one tells of it, by another clock
            if (isMaster() && t.object) takeOver(t);
        }
        tell(&roomListener::masterChanged);
    }
    /// What has been a doll here lives on where the doll stands.
    static void takeOver(thing& t) {
        t.source.again();
        t.toldState.clear();
        const auto &doll = t.shared->doll, &moving = t.shared->moving;
        if (!doll) return;
        if (const auto moves = doll->get<animator>(); moves && std::exchange(t.isStill, false)) moves->speed = 1;
        if (moving) {
            moving->transform.setPosition(doll->transform.position());
            moving->transform.setRotation(doll->transform.rotation());
        }
        doll->setActive(false);
    }

    /// Each has one name: another one would be read and kept anew. The list of what strangers may make is a folder; some of it is the room's alone, such as those who strike.
    ref<sceneObject> sharedTemplate(const creation& told) const {
        const std::string& name = told.templateName;
        if (!name.starts_with("NetObjects/") || contains(name, '.') || name.find("//") != name.npos || !fileExists(dataFolder() + "/templates/" + name + ".json")) return {};
        const auto original = templateNamed(name);
        const auto shared = original ? original->get<sharedObject>() : ref<sharedObject>();
        if ((shared && (told.owner == nobody ? told.calls != shared->calls : shared->ofRoom)) || hasEnough(shared, name, told.owner)) return {};
        return shared && shared->forOthers ? shared->forOthers : original;
    }
    bool hasEnough(const ref<sharedObject>& shared, const std::string& name, std::uint8_t owner) const {
        return shared && std::count_if(things_.begin(), things_.end(), [&](const auto& t) { return t.second.object && t.second.owner == owner && t.second.templateName == name; }) >= shared->most;
    }
    void appear(const creation& told) {
        if (find(told.number)) return;
        const auto original = sharedTemplate(told);
        if (!original) {                      // told once: he may go on with it
            if (told.owner == nobody) things_[told.number] = {};       // the next master rids the room of it
            if (!std::exchange(hasRefused_, true)) logWarning("another player's \"" + told.templateName + "\" is nothing that players share, or too much of it");
            return;
        }
        const sharedState last = sharedState::read(told.state);
        ref<sharedObject> shared;
        {
            const scene::construction asleep;
            const auto made = world().copy(original, told.place, told.turn);
            if (!made) return;
            made->name = nameOf(told.templateName);
            shared = made->getOrAdd<sharedObject>();
            std::erase_if(shared->calls, [&](const std::string& c) { return !contains(told.calls, c); });     // the server passes no others on
            thing& t = enter(made, shared, told);
            if (!told.pose.empty()) {
                packetReader from(told.pose);
                const pose known = pose::read(from);
                t.seen().transform.setPosition(known.place);
                t.track.add(known, 0, now(), true);
            }
        }
        if (shared) apply(last, *shared);     // it has begun with what its template says
    }
    void vanish(std::uint16_t number) {
        const auto i = things_.find(number);
        if (i == things_.end()) return;
        const ref<sceneObject> object = i->second.object;
        if (isMine(i->second)) logWarning("the room takes no more things now: \"" + i->second.templateName + "\" is gone again");
        things_.erase(i);
        if (object) world().destroy(object);
    }
    void called(packetReader& from) {
        const thing* const t = find(from.get<std::uint16_t>());
        const std::string operation = from.text(longestName);
        if (t && t->object) callFromOutside(*t->shared, operation, from.value());
    }
    void stated(packetReader& from) {
        const thing* const t = find(from.get<std::uint16_t>());
        const sharedState told = sharedState::read(from.text());
        if (t && t->object && !isMine(*t)) apply(told, *t->shared);
    }
    void moved(packetReader& from, bool rests) {
        while (!from.left.empty()) {          // of one player after the other
            const auto by = from.get<std::uint8_t>();
            const double sent = from.get<std::uint32_t>() / 1000.0;
            const std::string all = from.text();
            for (packetReader his(all); !his.left.empty();) {
                const pose p = pose::read(his);
                thing* const t = find(p.number);
                if (!t || by != leaderOf(*t)) continue;      // a master who has gone had another clock
                t->track.add(p, sent, now(), rests);
            }
        }
    }
    /// Cristian's algorithm: the server's time is half a round trip old. Only the quickest answers count.
    void setClock(packetReader& from) {
        const double way = milliseconds() - from.get<std::uint32_t>(), its = from.get<double>() * 1000;
        if (!std::isfinite(its)) throw damagedPacket("a number in it is none");
        quickest_ = std::min(quickest_ + 1, way);
        if (way <= quickest_ + 1) clockAhead_ = its + way / 2 - milliseconds();
    }

    void showStrangers() {
        for (auto& [number, t] : things_) {
            if (isMine(t) || !t.object || t.shared->dollIsFree) continue;
            sceneObject& body = t.seen();
            if (!body.isActiveInScene()) continue;
            const auto moves = body.get<animator>();
            const float late = t.owner == nobody ? 0.2f : 0.1f;
            t.track.show(body.transform, moves.get(), now(), late);
            // Whose line is gone stops in his stride; he would walk on the spot. Said once: an enemy may fall meanwhile.
            if (const bool isSilent = t.track.isSilent(now(), late); moves && std::exchange(t.isStill, isSilent) != isSilent) moves->speed = isSilent ? 0 : 1;
        }
    }
    double interval(const thing& t) const { return t.owner == nobody && poseBytes_ > busyBytes ? busyInterval : usualInterval; }

    /// Poses of one kind, in as few packets as possible.
    class bundle {
    public:
        bundle(roomSystem& s, message kind) : system_(s), kind_(kind) {}
        ~bundle() { send(); }
        void add(const pose& p) {
            if (all_.bytes.size() + 260 > largestPose) send();
            if (all_.bytes.empty()) all_.put(kind_).put(milliseconds());
            const std::size_t before = all_.bytes.size();
            p.write(all_);
            bytes += all_.bytes.size() - before;
        }
        std::size_t bytes = 0;

    private:
        void send() {
            if (!all_.bytes.empty()) system_.link_.send(all_, kind_ == message::rest);
            all_.bytes.clear();
        }
        roomSystem& system_;
        const message kind_;
        packetWriter all_;
    };
    void tellOthers() {
        const double time = now();
        bundle moving(*this, message::poses), resting(*this, message::rest);
        std::erase_if(things_, [this](const auto& each) {
            const auto& [number, t] = each;
            if (t.object || (t.owner == nobody && !isMine(t))) return false;       // its master's affair
            if (isMine(t)) link_.send(packetWriter(message::destroy).put(number));
            return true;
        });
        for (auto& [number, t] : things_) {
            if (!t.object || !isMine(t) || time - t.lookedAt < interval(t)) continue;
            t.lookedAt = std::max(t.lookedAt + interval(t), time - interval(t));
            if (time - t.toldAt > 0.2) tellState(number, t, time);     // others may strike it many times a second
            pose p;
            p.number = number;
            bool rests = false;
            const sceneObject& body = t.shared->moving ? *t.shared->moving : *t.object;
            if (body.isActiveInScene() && t.source.look(body.transform, body.getAbove<animator>().get(), time, p, rests)) (rests ? resting : moving).add(p);
        }
        if (moving.bytes) poseBytes_ = moving.bytes;
    }
    void tellState(std::uint16_t number, thing& t, double time) {
        std::string state = stateOf(*t.shared).write();
        if (state == t.toldState) return;
        tell(packetWriter(message::state).put(number).text(state), *t.shared);
        t.toldState = std::move(state);
        t.toldAt = time;
    }

    roomLink link_;
    places place_ = away;
    std::vector<wish> wishes_;
    std::map<std::uint16_t, thing> things_;
    int players_ = 1, next_ = 0;
    std::uint8_t me_ = 0, master_ = 0;
    bool isOpener_ = false, hasRefused_ = false;
    std::size_t poseBytes_ = 0;               // of the last moment at which anything moved
    double lastFrame_ = 0, longestFrame_ = 0;
    double clockAhead_ = 0, quickest_ = 1e6, askedTime_ = 0;
};

std::string roomSystem::report() const {
    if (place_ != inRoom) return {};
    std::string all = "in a room of " + std::to_string(players_) + (isMaster() ? ", its master" : "") + ", " + std::to_string(link_.delay()) + " ms away\n";
    const auto kilobytes = [](double bytes) { return toText(static_cast<float>(bytes / 1000), 1) + " kB"; };
    all += kilobytes(link_.total().received) + " came, " + kilobytes(link_.total().sent) + " went\n";
    double longest = 0;
    for (const auto& [number, t] : things_) {
        if (!t.object) continue;
        longest = std::max(longest, t.track.longestGap());
        all += "#" + std::to_string(number) + " " + t.object->name + (isMine(t) ? ", mine" : "");
        const sharedState s = stateOf(*t.shared);
        if (!s.active) all += ", asleep";
        for (std::size_t i = 0; i < s.fields.size(); ++i) all += ", " + t.shared->shares[i] + " " + toText(s.fields[i].number());
        const vector3 p = (isMine(t) && t.shared->moving ? *t.shared->moving : t.seen()).transform.position();
        all += " at " + toText(p.x, 1) + " " + toText(p.y, 1) + " " + toText(p.z, 1) + "\n";
    }
    const auto time = [](double seconds) { return toText(static_cast<float>(seconds), 2) + " s"; };
    return all + "the longest gap in somebody's way took " + time(longest) + ", the longest frame here " + time(longestFrame_) + "\n";
}

void room::connect(const std::string& address) { roomSystem::get().connect(address); }
void room::setVersion(const std::string& v) { roomSystem::get().version = v; }
void room::disconnect() { roomSystem::get().disconnect(); }
void room::joinRandom() { roomSystem::get().joinRandom(); }
void room::open(const std::string& name, int limit) { roomSystem::get().open(name, limit); }
double room::time() { return roomSystem::get().time(); }
bool room::isConnected() { return roomSystem::get().isConnected(); }
bool room::wasRefused() { return roomSystem::get().wasRefused; }
bool room::isWanted() { return roomSystem::get().isWanted(); }
int room::players() { return roomSystem::get().players(); }
bool room::isMaster() { return roomSystem::get().isMaster(); }
ref<sceneObject> room::create(const std::string& name, vector3 position, rotation turn, bool ofRoom) { return roomSystem::get().create(name, position, turn, ofRoom); }
void room::destroy(ref<sceneObject> what) { roomSystem::get().destroy(what); }
std::string room::report() { return roomSystem::get().report(); }

bool isOwn(const sceneObject& o) {
    const auto shared = o.get<sharedObject>();
    return !shared || shared->isMine();
}
bool sharedObject::isMine() const { return roomSystem::get().isMine(*this); }
void sharedObject::callEverywhere(const std::string& operation, const argument& with) { roomSystem::get().call(*this, operation, with); }
