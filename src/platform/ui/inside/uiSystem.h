#pragma once
#include "platform/graphics/camera.h"
#include "platform/graphics/inside/pictureLayer.h"
#include "platform/input/devices.h"
#include "platform/physics/rayHit.h"
#include "platform/scene/scene.h"
#include "platform/ui/inside/uiHand.h"
#include "platform/ui/inside/uiSheet.h"
#include "platform/ui/scenePointer.h"
#include <map>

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
    const std::vector<canvas*>& fromFront();  ///< As they cover each other.

    /// Who goes from control to control: a direction counts as it begins, and again and again while it is held.
    struct steering {
        bool counts(vector2 way);
        ref<sceneObject> at() const { return selected && selected->isActiveInScene() ? selected : nullptr; }
        vector2 held;
        double again = 0;
        bool waits = false;                   // what is held now was meant for something else
        ref<sceneObject> selected, presses, wasAt;
        std::uint64_t pressedIn = 0;
    };
    std::map<int, steering> lit;              ///< From the selected elements, by the `steeredBy` of their canvases.
    steering pointer;                         ///< From what a gamepad's pointer stands on.
    void choose(ref<sceneObject>, int steeredBy);
    int pointerOf = -1;                       ///< The `steeredBy` of the player whose gamepad steers it, as that said last.
    std::uint64_t pointerSteeredIn = 0;
    bool pointerWalks = false, pointerWent = false;

private:
    friend uiSystem& ui();
    uiSystem();
    static uiSheet& sheetOf(const canvas&);
    std::optional<vector2> pointOn(const canvas&, vector2 pixels);   // in its own frame
    bool isBehindThings(const canvas&, vector2 pixels, vector2 at);
    static int hitsAt(const scenePointer&, vector2 pixels, std::array<rayHit, 32>&);
    void movePointers();
    void steer();
    void steer(steering&, ref<sceneObject> at, bool byPointer);
    std::optional<uiSheet::area> areaOf(const uiRect&);
    void pointAt(const uiControl&);
    ref<uiControl> nearestToPointer(vector2 way);
    ref<uiControl> stepFrom(uiControl&, vector2 way);
    bool selectInFrontOf(const uiControl&);
    uiControl* neighbour(uiControl& of, vector2 direction);

    memberList<canvas> canvases_;
    std::vector<canvas*> order_;
    uiHand mouse_{11};
    std::optional<vector2> mouseRests_;       // lay there when keys or a gamepad chose, and shows nothing until it moves
    keyCode pressedBy_ = keyCode::Mouse0;
    std::vector<uiHand> fingers_;
    vector2 screen_;
    ref<camera> main_;
};
uiSystem& ui();
bool isSeenThrough(const ref<camera>&);       ///< It draws on the screen now.
