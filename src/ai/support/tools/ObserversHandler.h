#pragma once
#include "ai/support/tools/PlixLogger.h"
#include "platform/reflection/anyValue.h"
#include <typeindex>

namespace PlixModules::PlixUtilities {

/// An interface: hears whatever is broadcast.
class IObserver {
public:
    virtual ~IObserver() = 0;
    virtual void OnNotify(const anyValue& event) = 0;
};

/// Whom any code can tell of anything, for as long as the program runs.
class ObserversHandler {
public:
    static ObserversHandler& Instance();
    void AddObserver(const ref<IObserver>&);
    void RemoveObserver(const ref<IObserver>&);
    void Broadcast(const anyValue& event);  ///< To everybody once, in the order in which they came.
    PlixLogger logger;                      ///< Silent at first.

private:
    ObserversHandler() { logger.debugMode = false; }

    std::vector<ref<IObserver>> observers;
};

/// One object of each type, for as long as the program runs.
class DataContainer {
public:
    static DataContainer& Instance();

    /// A second one of a type is found in place of the first, which stays in the list.
    template <class T>
    void AddData(const shared<T>& data) {
        const auto [at, isNew] = dataDict.insert_or_assign(typeid(T), data);
        if (isNew) datas.push_back(data);
    }

    template <class T>
    shared<T> GetData() const {
        const auto at = dataDict.find(typeid(T));
        return at == dataDict.end() ? nullptr : std::static_pointer_cast<T>(at->second);
    }

    /// Removes it, and whatever `GetData` finds for its own class.
    template <class T>
    void RemoveData(const shared<T>& data) {
        const auto at = std::find(datas.begin(), datas.end(), data);
        if (at == datas.end()) return;
        datas.erase(at);
        dataDict.erase(typeid(*data));
    }

    void ResetAll() { datas.clear(), dataDict.clear(); }

private:
    std::vector<std::shared_ptr<void>> datas;
    std::map<std::type_index, std::shared_ptr<void>> dataDict;
};

}
