#pragma once
#include "platform/graphics/camera.h"
#include "platform/graphics/inside/pictureLayer.h"
#include "platform/input/devices.h"
#include "platform/physics/rayHit.h"
#include "platform/scene/scene.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiChoice.h"
#include "platform/ui/inside/uiHand.h"
#include "platform/ui/inside/uiSheet.h"
#include "platform/ui/scenePointer.h"

/// Lays the canvases out, feeds them with the pointers and draws them.
class uiSystem : public frameSystem, public pictureLayer {
public:
    static constexpr int watched = 4;         ///< Its number among those who watch transforms.

    void readInput() override;
    void draw() override { layOut(); }
    void sceneCleared() override;

    void beforePicture() override { layOut(); }
    void inWorld(camera&) override;
    void overCamera(camera&) override;
    void overScreen(vector2) override;

    void add(canvas&);
    void remove(canvas&);
    vector2 meantByFinger(vector2 pixels);
    void layOut();                            ///< Whatever has changed since the last time.
    ref<camera> cameraOf(const canvas&);      ///< For a canvas that names none: the main one.
    /// The line that goes through a pixel in the world in which the canvas lies.
    std::optional<ray> rayThrough(const canvas&, vector2 pixels);
    /// The front element first, for as long as the visitor answers true; answers whether it did to the end.
    template <class F> bool visitAt(vector2 pixels, F&& visit) {
        layOut();
        for (canvas* c : fromFront()) {
            const auto p = pointOn(*c, pixels);
            const uiRect* before = nullptr;   // one with several graphics counts once
            std::optional<bool> isHidden;
            const auto reach = [&](const uiSheet::element& e) {
                if (!isHidden) isHidden = isBehindThings(*c, pixels, *p);
                return *isHidden || std::exchange(before, e.rect) == e.rect || visit(e.rect->object());
            };
            if (p && !sheetOf(*c).visitAt(*p, reach)) return false;
        }
        return true;
    }
    /// What cameras with a `scenePointer` see there, the nearest first.
    template <class F> bool visitSceneAt(vector2 pixels, F&& visit) {
        for (const scenePointer& from : scenePointers) {
            std::array<rayHit, 32> hits;
            const int count = hitsAt(from, pixels, hits);
            for (int i = 0; i < count; ++i) if (!visit(*hits[i].object)) return false;
        }
        return true;
    }
    ref<sceneObject> frontAt(vector2 pixels); ///< What a pointer there would touch.
    memberList<scenePointer> scenePointers;
    const std::vector<canvas*>& fromFront(std::optional<canvas::kinds> only = {});    ///< As they cover each other.
    std::optional<uiSheet::area> areaOf(const uiRect&);    ///< The edges of an element on the screen.
    static uiSheet& sheetOf(const canvas&);
    void letMouseRest() { if (!keyIsDown(pointerButton())) mouseRests_ = mousePosition(); }    ///< It shows nothing until it moves.
    uiChoice choice;

private:
    friend uiSystem& ui();
    uiSystem();
    std::optional<vector2> pointOn(const canvas&, vector2 pixels);   // in its own frame
    bool isBehindThings(const canvas&, vector2 pixels, vector2 at);
    static int hitsAt(const scenePointer&, vector2 pixels, std::array<rayHit, 32>&);
    void movePointers();

    memberList<canvas> canvases_;
    std::vector<canvas*> order_;
    uiHand mouse_{11};
    std::optional<vector2> mouseRests_;       // where it was let rest
    keyCode pressedBy_ = keyCode::Mouse0;
    std::vector<uiHand> fingers_;
    vector2 screen_;
    ref<camera> main_;
};
uiSystem& ui();
bool isSeenThrough(const ref<camera>&);       ///< It draws on the screen now.
