#include "platform/network/room.h"
#include "platform/network/sharedObject.h"
#include "platform/scene/loading.h"
#include "platform/scene/scene.h"

// Nobody can be met yet: this is the room of one.

roomListener::~roomListener() = default;

/// Whoever asks for company hears in the next frame that there is none.
class roomSystem : public frameSystem {
public:
    using answer = void (roomListener::*)();
    static void say(answer a) {
        static roomSystem& s = *new roomSystem;        // lives as long as the program
        world().install(s);
        if (std::none_of(s.wishes_.begin(), s.wishes_.end(), [a](const wish& w) { return w.means == a; })) s.wishes_.push_back({a, gameTime().frame});
    }
    void readInput() override {
        for (const wish& w : std::exchange(wishes_, {})) {
            if (w.frame == gameTime().frame) { wishes_.push_back(w); continue; }       // of a click just now
            for (const auto& l : world().all<roomListener>()) try { if (l) ((*l).*w.means)(); } catch (...) { logException(entityAt(l.id)); }
        }
    }
    void sceneCleared() override { wishes_.clear(); }

private:
    struct wish { answer means; std::uint64_t frame; };
    std::vector<wish> wishes_;
};
void room::connect(const std::string&) { roomSystem::say(&roomListener::disconnected); }
void room::disconnect() {}
void room::joinRandom() { roomSystem::say(&roomListener::joinFailed); }
void room::open(const std::string&, int) { roomSystem::say(&roomListener::openFailed); }
double room::time() { return gameTime().time; }

bool room::isConnected() { return false; }
int room::players() { return 1; }
bool room::isMaster() { return true; }
ref<sceneObject> room::create(const std::string& templateName, vector3 position, rotation turn, bool) {
    const auto original = templateNamed(templateName);
    if (!original) return {};
    const auto made = world().copy(original, position, turn);
    if (made) made->getOrAdd<sharedObject>();  // nothing is made while a scene ends
    return made;
}
void room::destroy(ref<sceneObject> what) { world().destroy(what); }

bool sharedObject::isMine() const { return true; }
void sharedObject::callEverywhere(const std::string& operation, const argument& with) {
    if (contains(calls, operation)) object().send(operation, with);
    else logWarning("\"" + operation + "\" is none of the calls that other players may make", this);
}
