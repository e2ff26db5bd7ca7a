#pragma once
#include "platform/scene/ref.h"
#include <vector>

namespace PlixModules::PlixUtilities::PlixInterfaceSolver {

/// An object that can hand out a T.
template <class T>
class IHaveInterface {
public:
    virtual ~IHaveInterface() = default;
    virtual ref<T> GetInterfaceInstance() = 0;
};

/// An object that needs a T. It is given each one that there is; most keep the last.
template <class T>
class INeedInterface {
public:
    INeedInterface() { static_cast<void>(isRegistered); }

    virtual ~INeedInterface() = default;
    virtual void PassInterface(ref<T>) = 0;

private:
    static void pass(objectBase& needer, objectBase& provider);
    static const bool isRegistered;
};

/// Gives each of its objects what it needs of the others, and of itself.
class InterfaceReferenceSolver {
public:
    InterfaceReferenceSolver() = default;

    explicit InterfaceReferenceSolver(const std::vector<ref<objectBase>>& all) { AddObjectsWithIterfaces(all); }

    void AddObjectsWithIterfaces(const std::vector<ref<objectBase>>&);
    void PassInterfaces();

    using passFunction = void (*)(objectBase& needer, objectBase& provider);
    static bool registerPassFunction(passFunction);  ///< One for each type that is needed.

private:
    std::vector<ref<objectBase>> objects;
};

template <class T>
const bool INeedInterface<T>::isRegistered = InterfaceReferenceSolver::registerPassFunction(&INeedInterface<T>::pass);

template <class T>
void INeedInterface<T>::pass(objectBase& needer, objectBase& provider) {
    auto* const receiver = dynamic_cast<INeedInterface*>(&needer);
    if (!receiver) return;
    if (auto* const itself = dynamic_cast<T*>(&provider)) receiver->PassInterface(itself);
    if (auto* const supplier = dynamic_cast<IHaveInterface<T>*>(&provider)) receiver->PassInterface(supplier->GetInterfaceInstance());
}

}
