#pragma once
#include "blocks/occupants.h"
#include "platform/reflection/event.h"
#include "platform/scene/component.h"

namespace PlixModules::PlixCommonGameLibrary::Gameplay {

/// A zone that tells when something with one of its tags comes in or leaves. Its object has a collider that is a trigger.
class Trigger : public component {
public:
    std::vector<std::string> tags = {"Untagged"};
    bool invokeOnlyOnFirstEnter = false, invokeOnlyOnLastExit = false;
    event<> onTriggerEnter, onTriggerExit;

    int EntersCount() const { return entersCount; }  ///< How many are inside.

private:
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void step() override;
    void switchedOff() override;
    void handleOccupantLeft();
    int entersCount = 0;
    occupants zoneOccupants;
};

}
