#pragma once
#include "platform/ui/uiRect.h"

/// Arranges the active children of its object by itself whenever something changes.
class uiLayout : public component {
public:
    struct margins { float left = 0, right = 0, top = 0, bottom = 0; };
    margins padding;                          ///< Free room inside its edges.
    vector2 spacing = {8, 8};                 ///< Between the children.
    bool fitsChildren = false;                ///< Its own size follows what it holds: as content of a scroll view.

    void rebuildNow();                        ///< Instead of when the frame is drawn.

protected:
    friend class canvas;
    void created() override;
    void switchedOn() override;
    void switchedOff() override;
    /// Places the children in an area of this size; answers the room that they take.
    virtual vector2 arrange(const std::vector<uiRect*>& children, vector2 room) const = 0;
};
