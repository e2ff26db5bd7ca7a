#pragma once
#include "platform/scene/component.h"

/// On a rig: shows who it follows from outside for as long as anything needs that. Before the own eyes no bow is bent and
/// no arm swings. When the last need is over, he looks through his own eyes again, if he did before.
class outsideView : public component {
public:
    std::vector<std::string> needsAside;      ///< For these the camera steps aside, or his back would hide whom he strikes.
    std::string asideStateName;               ///< Its state then.

    void showFor(const std::string& need);
    void endFor(const std::string& need);

private:
    void updateAside();
    routine returnWhenFree();
    std::vector<std::string> needs;
    std::string previousStateName;            // while it stands aside
    bool wasInFirstPerson = false;
    routineSlot returnRoutine;
};
