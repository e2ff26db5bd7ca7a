#pragma once
#include "platform/scene/ref.h"
#include <vector>

namespace PlixModules::PlixUtilities::PlixInterfaceSolver {

/// An object that can hand out a T.
template <class T> class IHaveInterface {
public:
    virtual ~IHaveInterface() = default;
    virtual ref<T> GetInterfaceInstance() = 0;
};

/// An object that needs a T. It is given each one that there is; most keep the last.
template <class T> class INeedInterface {
public:
    INeedInterface() { static_cast<void>(known); }
    virtual ~INeedInterface() = default;
    virtual void PassInterface(ref<T>) = 0;

private:
    static void pass(entity& needer, entity& provider);
    static const bool known;
};

/// Gives each of its objects what it needs of the others, and of itself.
class InterfaceReferenceSolver {
public:
    InterfaceReferenceSolver() = default;
    explicit InterfaceReferenceSolver(const std::vector<ref<entity>>& all) { AddObjectsWithIterfaces(all); }
    void AddObjectsWithIterfaces(const std::vector<ref<entity>>&);
    void PassInterfaces();

    using passing = void (*)(entity& needer, entity& provider);
    static bool learn(passing);                ///< A kind of interface that somebody may need.

private:
    std::vector<ref<entity>> objects;
};

template <class T> const bool INeedInterface<T>::known = InterfaceReferenceSolver::learn(&INeedInterface<T>::pass);
template <class T> void INeedInterface<T>::pass(entity& needer, entity& provider) {
    auto* const needs = dynamic_cast<INeedInterface*>(&needer);
    if (!needs) return;
    if (auto* const itself = dynamic_cast<T*>(&provider)) needs->PassInterface(itself);
    if (auto* const owner = dynamic_cast<IHaveInterface<T>*>(&provider)) needs->PassInterface(owner->GetInterfaceInstance());
}

}
