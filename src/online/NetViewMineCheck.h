#pragma once
#include "platform/scene/component.h"

/// What only its owner's game does of a shared thing sleeps in all others, and wakes where somebody becomes its owner.
class NetViewMineCheck : public component {
public:
    std::vector<ref<component>> localScripts, localComponents;
    std::vector<ref<sceneObject>> localObjects;

protected:
    void created() override { follow(); }     // before those below it begin
    void frame() override { follow(); }

private:
    void follow();
    std::vector<ref<component>> switchedOffHere;
    std::vector<ref<sceneObject>> asleepHere;
    bool isLocal = true;
};
