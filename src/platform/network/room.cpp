#include "platform/network/room.h"
#include "platform/network/sharedObject.h"
#include "platform/scene/loading.h"
#include "platform/scene/scene.h"

// Nobody can be met yet: this is the room of one.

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
