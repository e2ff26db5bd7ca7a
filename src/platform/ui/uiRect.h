#pragma once
#include "platform/scene/sceneObject.h"

class canvas;

/// Where an element of the interface stands within its parent, and its size, in the units of its canvas. Every visible
/// element gets one by itself. Turning and scaling are the transform's; on an overlay canvas its position is in
/// pixels of the screen, from the bottom left. Moving the transform moves the element, too.
class uiRect : public component {
public:
    /// Usual places in the parent. The corners and edges put the pivot there as well, so that positions count from them.
    enum class places {
        custom,
        topLeft,
        top,
        topRight,
        left,
        center,
        right,
        bottomLeft,
        bottom,
        bottomRight,
        wholeTop,
        wholeBottom,
        wholeLeft,
        wholeRight,
        whole
    };

    places place = places::custom;  ///< For scene data: sets anchors and pivot when the element comes into being.
    setting<vector2> anchorMin = vector2{0.5f, 0.5f}, anchorMax = vector2{0.5f, 0.5f};  ///< 0..1 of the parent, from its bottom left.
    setting<vector2> pivot = vector2{0.5f, 0.5f};  ///< 0..1 of itself: the point that is placed, turned and scaled about.
    setting<vector2> anchoredPosition;             ///< Of the pivot, from the anchors.
    setting<vector2> size = vector2{100, 100};     ///< Where the anchors lie apart: what is added to the span between them.
    vector3 laidOutPosition;                       ///< Kept by the layout: a transform that is elsewhere has been moved by the game.

    void setPlace(places);
    void setAnchors(vector2 min, vector2 max);
    void setAnchorMin(vector2);
    void setAnchorMax(vector2);
    void setPivot(vector2);
    void setAnchoredPosition(vector2);
    void setSize(vector2);
    void setWidth(float);
    void setHeight(float);

    vector2 actualSize() const { return actualSize_; }  ///< As it came out, with the span between the anchors.

    float width() const { return actualSize_.x; }

    float height() const { return actualSize_.y; }

    vector3 position() const { return object().transform.position(); }  ///< On an overlay canvas: pixels.

    void setPosition(vector3);
    void settle();                             ///< Takes its place now instead of when the frame is drawn; also while it is hidden.
    vector2 localPoint(vector2 pixels) const;  ///< A point of the screen, counted from the pivot.
    bool contains(vector2 pixels) const;
    ref<::canvas> canvas() const;                     ///< None: it is not shown.
    ref<uiRect> part(const std::string& name) const;  ///< The first element below it with that name; a miss is empty.

protected:
    void created() override;
    void switchedOn() override;
    void switchedOff() override;
    void removedFromScene() override;

private:
    friend class ::canvas;
    friend class uiControl;
    friend class uiGraphic;
    friend class uiGroup;
    friend class uiLayout;
    friend class uiScrollView;
    friend class uiDisplayList;
    friend class uiSystem;
    void markRelayout();                                              // its canvas must look at its elements again
    void markRedraw();                                                // an element looks different in the same place
    void placeIn(vector2 parentLowerLeft, vector2 parentUpperRight);  // the parent's edges, from the parent's pivot
    template <class F>
    void applyChange(F&&);

    vector2 lowerLeft() const { return {-actualSize_.x * pivot().x, -actualSize_.y * pivot().y}; }

    vector2 upperRight() const { return lowerLeft() + actualSize_; }

    vector2 actualSize_{100, 100};
    ref<::canvas> canvas_;  // on which it was last laid out
};
