#pragma once
#include "platform/scene/component.h"

/// On a rig: shows its character in third person for as long as anything needs that, since first person shows no bow being
/// bent and no arm swinging. After the last need he is back in first person, if he was before.
class outsideView : public component {
public:
    std::vector<std::string> needsAside;  ///< For these the camera steps aside, or his back would hide whom he strikes.
    std::string asideStateName;           ///< Its state then.

    void showFor(const std::string& need);
    void endFor(const std::string& need);

private:
    void moveAsideOrBack();
    routine returnWhenIdle();
    std::vector<std::string> needs;
    std::string stateBeforeAside;  // while it stands aside
    bool wasInFirstPerson = false;
    routineSlot returnRoutine;
};
