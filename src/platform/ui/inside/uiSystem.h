#pragma once
#include "platform/graphics/camera.h"
#include "platform/graphics/overlay.h"
#include "platform/input/devices.h"
#include "platform/physics/rayHit.h"
#include "platform/scene/scene.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiDisplayList.h"
#include "platform/ui/inside/uiFocus.h"
#include "platform/ui/inside/uiPointer.h"
#include "platform/ui/scenePointer.h"

/// Lays the canvases out, feeds them with the pointers and draws them.
class uiSystem : public frameSystem, public overlay {
public:
    static constexpr int watcherIndex = 4;  ///< Its number among those who watch transforms.

    void startFrame() override;

    void present() override { layOut(); }

    void sceneCleared() override;

    void beforeRendering() override { layOut(); }

    void drawInWorld(camera&) override;
    void drawOverCamera(camera&) override;
    void drawOverScreen(vector2) override;

    void add(canvas&);
    void remove(canvas&);
    vector2 snapTouchToControl(vector2 screenPoint);
    void layOut();                        ///< Whatever has changed since the last time.
    ref<camera> cameraOf(const canvas&);  ///< For a canvas that names none: the main one.
    /// The line that goes through a pixel in the world in which the canvas lies.
    std::optional<ray> rayThrough(const canvas&, vector2 screenPoint);

    /// The front element first, for as long as the visitor answers true; answers whether it did to the end.
    template <class F>
    bool visitElementsAt(vector2 screenPoint, F&& visit) {
        layOut();
        for (canvas* c : canvasesFrontToBack()) {
            const auto p = canvasPoint(*c, screenPoint);
            const uiRect* lastRect = nullptr;  // one with several graphics counts once
            std::optional<bool> isHidden;
            const auto visitUnlessHidden = [&](const uiDisplayList::element& e) {
                if (!isHidden) isHidden = isOccluded(*c, screenPoint, *p);
                return *isHidden || std::exchange(lastRect, e.rect) == e.rect || visit(e.rect->object());
            };
            if (p && !displayListOf(*c).visitAt(*p, visitUnlessHidden)) return false;
        }
        return true;
    }

    /// What cameras with a `scenePointer` see there, the nearest first.
    template <class F>
    bool visitSceneAt(vector2 screenPoint, F&& visit) {
        for (const scenePointer& from : scenePointers) {
            std::array<rayHit, 32> hits;
            const int count = collectHitsAt(from, screenPoint, hits);
            for (int i = 0; i < count; ++i)
                if (!visit(*hits[i].object)) return false;
        }
        return true;
    }

    ref<sceneObject> hitTest(vector2 screenPoint);  ///< What a pointer there would touch.
    componentList<scenePointer> scenePointers;
    const std::vector<canvas*>& canvasesFrontToBack(std::optional<canvas::kinds> onlyKind = {});  ///< As they cover each other.
    std::optional<uiDisplayList::area> screenAreaOf(const uiRect&);  ///< The edges of an element on the screen.
    static uiDisplayList& displayListOf(const canvas&);

    /// Until then it points at nothing.
    void ignoreMouseUntilMoved() {
        if (!keyIsDown(uiClickKey())) restingMousePosition_ = mousePosition();
    }

    uiFocus focus;

private:
    friend uiSystem& ui();
    uiSystem();
    std::optional<vector2> canvasPoint(const canvas&, vector2 screenPoint);  // in its own frame
    bool isOccluded(const canvas&, vector2 screenPoint, vector2 localPoint);
    static int collectHitsAt(const scenePointer&, vector2 screenPoint, std::array<rayHit, 32>&);
    void updatePointers();

    componentList<canvas> canvases_;
    std::vector<canvas*> sortedCanvases_;
    uiPointer mouse_{11};
    std::optional<vector2> restingMousePosition_;  // until it leaves this place
    keyCode lastClickKey_ = keyCode::Mouse0;
    std::vector<uiPointer> fingers_;
    vector2 screenSize_;
    ref<camera> mainCamera_;
};

uiSystem& ui();
bool isDrawingToScreen(const ref<camera>&);  ///< It draws on the screen now.
