#pragma once
#include "platform/scene/component.h"

/// Disables the owner-only parts of a shared object in all other games, and enables them when ownership changes.
class NetViewMineCheck : public component {
public:
    std::vector<ref<component>> localScripts, localComponents;
    std::vector<ref<sceneObject>> localObjects;

protected:
    void created() override { applyOwnership(); }  // before its children start

    void frame() override { applyOwnership(); }

private:
    void applyOwnership();
    std::vector<ref<component>> disabledComponents;
    std::vector<ref<sceneObject>> deactivatedObjects;
    bool wasMine = true;
};
