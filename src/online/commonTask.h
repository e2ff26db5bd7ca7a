#pragma once
#include "platform/scene/component.h"

class uiText;

/// Counts the enemies whom all players of a room have beaten together, and plays its
/// soundSource when they are enough. Its owner counts, the others receive the number.
class commonTask : public component {
public:
    int beaten = 0, wanted = 12;
    std::string title, praise;  ///< Text before the numbers, and in their place when done.
    ref<uiText> shown;
    float timeOfPraise = 15;  ///< Seconds; then it restarts.

    /// Called by the beaten enemy's owner.
    void count() {
        if (beaten < wanted) ++beaten;
    }

protected:
    void frame() override;

private:
    routine restartLater();
    int lastShownCount = -1;
    routineSlot restartRoutine;
};
