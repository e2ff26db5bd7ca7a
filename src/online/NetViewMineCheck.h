#pragma once
#include "platform/scene/component.h"

/// What only its owner's game does of a shared thing sleeps in all others, and wakes where somebody becomes its owner.
class NetViewMineCheck : public component {
public:
    std::vector<ref<component>> localScripts, localComponents;
    std::vector<ref<sceneObject>> localObjects;

protected:
    void created() override { updateOwnership(); }     // before those below it begin
    void frame() override { updateOwnership(); }

private:
    void updateOwnership();
    std::vector<ref<component>> disabledComponents;
    std::vector<ref<sceneObject>> deactivatedObjects;
    bool isLocal = true;
};
