#pragma once
#include "blocks/screenPoint.h"
#include "platform/ui/canvas.h"
#include "tests/camera/viewTest.h"

/// A player, and a foe before its eyes.
class targetsTest : public viewTest {
protected:
    void makeFoe() {
        makePlayer(
                R"({ "name": "foe", "localPosition": [0, 0, 8], "boxCollider": { "center": [0, 1, 0], "size": [0.6, 1.9, 0.6] }, "damageInScreen": {} },
                      { "name": "wall", "active": false, "localPosition": [0, 2, 6], "boxCollider": { "size": [20, 6, 0.2] } }, )");
        foe = world().find("foe");
    }

    /// Where an element stands, and where it should be: over a point of the world.
    void expectOver(const ref<uiRect>& element, vector3 point) const {
        const vector2 should = screenPoint(point, rig->mainCamera, element->object().getAbove<canvas>()).canvasPosition;
        EXPECT_LT(distance(element->anchoredPosition(), should), 0.5f) << element->object().name;
    }

    ref<sceneObject> foe;
};
