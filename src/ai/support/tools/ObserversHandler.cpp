#include "ai/support/tools/ObserversHandler.h"

namespace PlixModules::PlixUtilities {

IObserver::~IObserver() = default;
static std::string called(const ref<IObserver>& who) {
    const entity* const e = entityAt(who.id);
    return e ? e->label() : "";
}

ObserversHandler& ObserversHandler::Instance() { static ObserversHandler one; return one; }
void ObserversHandler::AddObserver(const ref<IObserver>& who) {
    logger.LogInfo("Adding new observer to observer list: " + called(who));
    if (contains(observers, who)) return logInformation("This observer is already on list!");
    observers.push_back(who);
}
void ObserversHandler::RemoveObserver(const ref<IObserver>& who) {
    logger.LogInfo("Removing observer from observer list: " + called(who));
    if (const auto at = std::find(observers.begin(), observers.end(), who); at != observers.end()) observers.erase(at);
}
void ObserversHandler::Broadcast(const argument& event) {
    for (const auto& who : std::vector(observers)) {
        if (!who) RemoveObserver(who);
        else try { who->OnNotify(event); } catch (...) { logException(entityAt(who.id)); }
    }
}

DataContainer& DataContainer::Instance() { static DataContainer one; return one; }

}
