#pragma once
#include "platform/scene/component.h"

/// On a rig: shows who it follows from outside for as long as anything needs that. Before the own eyes no bow is bent and
/// no arm swings. When the last need is over, he looks through his own eyes again, if he did before.
class outsideView : public component {
public:
    void showFor(const std::string& need);
    void endFor(const std::string& need);

private:
    routine lookOutAgain();
    std::vector<std::string> needs;
    bool lookedOut = false;
    routineSlot wayBack;
};
