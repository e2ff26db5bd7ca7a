#pragma once
#include "platform/ui/uiScrollView.h"

/// A scroll view that only its bars and the wheel move, not a finger that is dragged over it.
class preventClickDrag : public uiScrollView {
protected:
    void dragBegan(const pointerInfo&) override {}

    void dragged(const pointerInfo&) override {}

    void dragEnded(const pointerInfo&) override {}
};
