#pragma once
#include "platform/ui/uiRect.h"

/// Arranges the active children of its object by itself, whenever one comes, goes or changes its size.
class uiLayout : public component {
public:
    struct margins {
        float left = 0, right = 0, top = 0, bottom = 0;
    };

    margins padding;            ///< Free room inside its edges.
    vector2 spacing = {8, 8};   ///< Between the children.
    bool fitsChildren = false;  ///< Its own size follows what it holds: as content of a scroll view.

    void rebuildNow();  ///< Instead of when the frame is drawn; also after one of its own settings was changed.

protected:
    void created() override;
    void switchedOn() override;
    void switchedOff() override;
    /// Places the children in an area of this size; answers the room that they take, -1 where its own size need not follow.
    virtual vector2 arrange(const std::vector<uiRect*>& children, vector2 space) const = 0;
    /// Puts a child's top left corner there, counted from that of the area, y down.
    void placeChild(uiRect& child, vector2 corner) const;
    /// Its size, once it has this width or height and has fitted itself to its own children; 0 keeps what it has.
    static vector2 resizeAndMeasure(uiRect& child, float width = 0, float height = 0);

private:
    friend class uiDisplayList;
    void layOutChildren();
    std::vector<uiRect*> childBuffer_;
};
