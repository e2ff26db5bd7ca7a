#pragma once
#include "platform/scene/scene.h"

/// The one system of its class. From its first use on it has its turns,
/// and it lives as long as the program: the scene's end still talks to it.
template <class S>
S& installedSystem() {
    static S& instance = *[] {
        auto* newSystem = new S;
        world().install(*newSystem);
        return newSystem;
    }();
    return instance;
}
