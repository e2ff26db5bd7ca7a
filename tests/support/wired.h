#pragma once
#include "ai/support/tools/InterfaceReferenceSolver.h"
#include "ai/support/tools/ObserversHandler.h"
#include "ai/support/tools/ReflectionHelper.h"
#include "platform/scene/component.h"

/// Only for tests: what others can be given.
class socketForTests : public component {};

/// Only for tests: hears what is broadcast, and is given sockets.
class wired : public component,
              public PlixModules::PlixUtilities::IObserver,
              public PlixModules::PlixUtilities::PlixInterfaceSolver::INeedInterface<socketForTests> {
public:
    int heard = 0;
    bool throws = false;
    std::vector<std::string> words;
    ref<component> friend_;
    std::vector<ref<socketForTests>> passed;

    void OnNotify(const anyValue&) override {
        ++heard;
        if (throws) throw std::runtime_error("no ears");
    }

    void PassInterface(ref<socketForTests> s) override { passed.push_back(s); }
};

/// Only for tests: has a socket to hand out, and does not want to be found.
class hiddenFromSearch : public component,
                         public PlixModules::PlixUtilities::Reflection::ReflectionHelper::ReflectionSearchIgnoreAttribute,
                         public PlixModules::PlixUtilities::PlixInterfaceSolver::IHaveInterface<socketForTests> {
public:
    std::string heard = "no number";
    std::vector<std::string> words;
    ref<socketForTests> inner;

    ref<socketForTests> GetInterfaceInstance() override { return inner; }
};
