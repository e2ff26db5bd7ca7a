#pragma once
#include "platform/graphics/camera.h"
#include "platform/graphics/inside/pictureLayer.h"
#include "platform/scene/scene.h"
#include "platform/ui/inside/uiHand.h"
#include "platform/ui/inside/uiSheet.h"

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
    void layOut();                            ///< Whatever has changed since the last time.
    ref<camera> cameraOf(const canvas&);      ///< For a canvas that names none: the main one.
    /// The line that goes through a pixel in the world in which the canvas lies.
    std::optional<ray> rayThrough(const canvas&, vector2 pixels);
    void visitAt(vector2 pixels, bool (*visit)(void* data, uiRect&), void* data);  ///< The front element first, until the visitor answers false.
    template <class F> void visitAt(vector2 pixels, F&& f) {
        visitAt(pixels, [](void* d, uiRect& r) -> bool { return (*static_cast<std::remove_reference_t<F>*>(d))(r); }, &f);
    }
    const std::vector<canvas*>& fromFront();  ///< As they cover each other.

private:
    friend uiSystem& ui();
    uiSystem();
    void movePointers();
    void steer();                             // by arrow keys and gamepads, from the selected element
    uiControl* neighbour(uiControl& of, vector2 direction);

    std::vector<canvas*> canvases_, order_;
    uiHand mouse_{11};
    std::vector<uiHand> fingers_;
    vector2 steered_;                         // the direction that is held
    double steersAgain_ = 0;
    vector2 screen_;
    ref<camera> main_;
};
uiSystem& ui();
