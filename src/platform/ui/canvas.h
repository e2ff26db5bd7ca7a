#pragma once
#include "platform/ui/uiRect.h"

class camera;

/// A sheet that elements of the interface are drawn on: whatever hangs below its object. Later siblings stand in front.
/// Made below another canvas, it is no more than an element of that one.
class canvas : public component {
public:
    enum class kinds {
        overlay,  ///< Over the whole screen.
        camera,   ///< Over the picture of one camera, and only there.
        world     ///< A thing in the scene, read looking along its forward axis; its uiRect gives the size, its scale the metres per unit.
    };
    setting<kinds> kind = kinds::overlay;
    /// Of the kind `camera`; on a world canvas the one that the pointer looks through. None: the main one.
    setting<ref<::camera>> drawnBy;
    setting<vector2> referenceResolution = vector2{
            1280, 720};       ///< What it is laid out for: that much always fits, at any size of the screen. Zero: one unit is one pixel.
    int drawOrder = 0;        ///< Later ones in front.
    int steeredBy = -1;       ///< Who moves from element to element: 0 the keys, else the gamepad of that number; -1: all of them.
    bool stickSteers = true;  ///< Otherwise only the gamepad's direction pad does: its stick moves what is shown.

    void setKind(kinds);
    void setDrawnBy(ref<::camera>);
    void setReferenceResolution(vector2);

    vector2 size() const;  ///< In its own units.
    float scale() const;   ///< Pixels per unit.

    bool isDrawnByCamera() const { return kind() == kinds::camera; }

    bool isNested() const { return rect_ && !displayList_; }

    ref<uiRect> rect() const { return rect_; }

    void rebuildNow();  ///< Lays out all that changed, now instead of when the frame is drawn.

protected:
    void created() override;
    void switchedOn() override;
    void switchedOff() override;

private:
    friend class uiRect;
    friend class uiSystem;
    void updateRootRect();  // its root takes the place that the screen or its camera gives it
    vector2 pixelSize() const;
    ref<uiRect> rect_;
    shared<class uiDisplayList> displayList_;
};
