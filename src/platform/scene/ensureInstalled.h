#pragma once
#include "platform/scene/scene.h"

/// One system a class. It is called each frame from its first use on,
/// and it lives as long as the program: the scene's end still talks to it.
template <class S>
S& ensureInstalled() {
    static S& instance = *[] {
        auto* newSystem = new S;
        world().install(*newSystem);
        return newSystem;
    }();
    return instance;
}
