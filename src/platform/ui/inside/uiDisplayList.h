#pragma once
#include "platform/graphics/quadList.h"
#include "platform/ui/uiGraphic.h"

class uiControl;
class uiGroup;
class uiLayout;
class uiScrollView;

/// What hangs on one object, as far as the interface is concerned.
struct uiParts {
    explicit uiParts(const sceneObject&);
    uiRect* rect = nullptr;
    ::canvas* rootCanvas = nullptr;  ///< One that isn't nested in another.
    uiGroup* group = nullptr;
    uiLayout* layout = nullptr;
    uiScrollView* scrollView = nullptr;
    uiControl* control = nullptr;
    bool hasPointerCallback = false;  ///< Some component has a callback of the pointer.
};

/// A canvas as it is laid out: whatever can be seen or touched, from back to front.
class uiDisplayList {
public:
    explicit uiDisplayList(canvas& c) : canvas_(c) {}

    struct element {
        uiRect* rect;
        uiGraphic* graphic;            ///< None: it only takes the pointer.
        vector2 origin, xAxis, yAxis;  ///< Its pivot and its axes in the frame of the canvas.
        vector2 low, high;             ///< Its edges, from its pivot.
        color tint;                    ///< By groups above and by the state of its control.
        int clipIndex;                 ///< Number of its clip; 0: none.
        bool takesPointer;
        bool operator==(const element&) const = default;
        bool contains(vector2 point) const;  ///< In the frame of the canvas.
    };

    struct area {
        vector2 low, high;
        bool operator==(const area&) const = default;

        bool contains(vector2 p) const { return p.x >= low.x && p.y >= low.y && p.x < high.x && p.y < high.y; }

        area intersection(const area&) const;
    };

    std::vector<element> elements;
    std::vector<area> clips;    ///< In the frame of the canvas.
    bool needsLayout = true;    ///< Something may have moved, come or gone.
    float cameraDistance = -1;  ///< Of one in the world: from its camera, when the canvases were last put in order; -1: none.
    bool needsRedraw = true;    ///< What is drawn is no longer what is laid out.

    void updateLayout();
    /// Lays those quads out anew that need it. `pixelOfOrigin` is where the canvas's zero lies; 0 pixels per unit: as before.
    void draw(const matrix4& toClip, float pixelsPerUnit, vector2 pixelOfOrigin);

    /// The front element first, for as long as the visitor answers true.
    template <class F>
    bool visitAt(vector2 point, F&& visit) const {
        for (std::size_t i = elements.size(); i--;) {
            const element& e = elements[i];
            if (e.takesPointer && e.contains(point) && (!e.clipIndex || clips[e.clipIndex].contains(point)) && !visit(e)) return false;
        }
        return true;
    }

private:
    struct layoutContext {
        vector2 origin, xAxis{1, 0}, yAxis{0, 1};  // of the object above, in the frame of the canvas
        area rectArea;                             // its edges, from its pivot
        color tint;
        int clipIndex = 0;
        bool looksUsable = true, takesPointer = true;

        vector2 toCanvas(vector2 p) const { return origin + xAxis * p.x + yAxis * p.y; }
    };

    void layOut(transform&, const layoutContext& above);
    void addElements(transform&, const uiParts&, layoutContext&);
    canvas& canvas_;
    std::vector<element> elementsBefore_;
    std::vector<area> clipsBefore_;

    struct drawing {
        element drawnElement;
        area clip;
        int firstQuad, endQuad;  // among the quads
    };

    std::vector<drawing> drawings_;
    quadList quads_, quadsBefore_;
    float pixelsPerUnit_ = 1;  // of the quads, as what follows
    vector2 pixelOfOrigin_;
    unsigned atlasGeneration_ = 0;  // of the letters
};
