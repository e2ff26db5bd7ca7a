#pragma once
#include "platform/scene/component.h"

class uiText;

/// Counts the enemies whom all players of a room have beaten together, and plays its soundSource when they are enough. Its owner's game counts, the others are told.
class commonTask : public component {
public:
    int beaten = 0, wanted = 12;
    std::string title, praise;                ///< Before the numbers, and instead of them when it is done.
    ref<uiText> shown;
    float timeOfPraise = 15;                  ///< Seconds; then it begins anew.

    void addBeaten() { if (beaten < wanted) ++beaten; }      ///< One more, by the owner of whom they have beaten.

protected:
    void frame() override;

private:
    routine restart();
    int lastShown = -1;
    routineSlot restarting;
};
