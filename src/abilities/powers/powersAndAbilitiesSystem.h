#pragma once
#include "platform/scene/component.h"

/// What a character has learnt in general, by name: things that are found switch it on.
class powersAndAbilitiesSystem : public component {
public:
    struct powerInfo {
        std::string Name;
        event<> eventToEnable, eventToDisable;
    };

    std::vector<shared<powerInfo>> powerInfoList;

    void enableGeneralPower(const std::string& powerName) { callEvents(powerName, &powerInfo::eventToEnable); }

    void disableGeneralPower(const std::string& powerName) { callEvents(powerName, &powerInfo::eventToDisable); }

private:
    void callEvents(std::string powerName, event<> powerInfo::*which) const {
        for (const auto& power : std::vector(powerInfoList))
            if (power->Name == powerName) ((*power).*which)();
    }
};
