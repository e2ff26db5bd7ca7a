/*
 * Keeps the program-wide list of observers and hands each broadcast event to them, and holds the
 * program-wide data container. Both are made at their first use. Observers are held by references
 * that can go empty, and a broadcast clears out those it finds gone.
 */
#include "ai/support/tools/ObserversHandler.h"

namespace PlixModules::PlixUtilities {

IObserver::~IObserver() = default;

static std::string nameOf(const ref<IObserver>& observer) {
    // The observer interface has no label of its own, so the object behind it is looked up by id.
    // A gone one gives "".
    const objectBase* const e = resolve(observer.id);
    return e ? e->label() : "";
}

ObserversHandler& ObserversHandler::Instance() {
    static ObserversHandler one;
    return one;
}

void ObserversHandler::AddObserver(const ref<IObserver>& observer) {
    // Shows up only once the logger's `debugMode` is on and its `logLevel` lowered to Info, as it
    // starts at Warning.
    logger.LogInfo("Adding new observer to observer list: " + nameOf(observer));
    if (contains(observers, observer)) return logInformation("This observer is already on list!");
    observers.push_back(observer);
}

void ObserversHandler::RemoveObserver(const ref<IObserver>& observer) {
    logger.LogInfo("Removing observer from observer list: " + nameOf(observer));
    if (const auto at = std::find(observers.begin(), observers.end(), observer); at != observers.end()) observers.erase(at);
}

void ObserversHandler::Broadcast(const anyValue& event) {
    // The copy lets observers add or remove others while they are notified. One added now hears
    // the next event; one removed now may still hear this one.
    for (const auto& observer : std::vector(observers)) {
        if (!observer) RemoveObserver(observer);
        else try {
                // An exception is logged against its observer and does not keep the event from the
                // rest.
                observer->OnNotify(event);
            } catch (...) { logException(resolve(observer.id)); }
    }
}

DataContainer& DataContainer::Instance() {
    static DataContainer one;
    return one;
}

}
