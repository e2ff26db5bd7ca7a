#pragma once
#include "platform/scene/component.h"

/// On a thing that can be held as a bow: which kinds of arrows it shoots.
class bowHolderSystem : public component {
public:
    int bowWeaponID = 0;  ///< The kind that it begins with.
    bool canUseMultipleArrowType = false;
    std::vector<int> bowWeaponIDList;  ///< Those it changes between.
    event<> eventOnLoadArrow, eventOnFireArrow, eventOnStartAim, eventOnEndAim, eventOnCancelBowAction;
    bool showDebugPrint = false;

    void checkEventOnLoadArrow() { callEvent(eventOnLoadArrow, "Event On Load Arrow"); }

    void checkEventOnFireArrow() { callEvent(eventOnFireArrow, "Event On Fire Arrow"); }

    void checkEventOnStartAim() { callEvent(eventOnStartAim, "Event On Start Aim"); }

    void checkEventOnEndAim() { callEvent(eventOnEndAim, "Event On End Aim"); }

    void checkEventOnCancelBowAction() { callEvent(eventOnCancelBowAction, "Event On Cancel Bow Action"); }

    int getBowWeaponID() const { return bowWeaponID; }

private:
    void callEvent(event<>& eventToCall, const char* name);
};
