#include "character/locomotion/playerController.h"
#include "tests/camera/fixedViewTest.h"
#include "platform/ui/uiRect.h"

class aimInPlayTest : public fixedViewTest {
protected:
    void aimOn(const axis& view) {
        build(R"({ "name": "sheet", "canvas": {}, "children": [ { "name": "cursor", "uiRect": {} } ] })");
        lock(view);
        play(0.3f);
        rig->setCurrentLockedCameraCursor(world().find("sheet")->transform.child(0)->object().get<uiRect>());
        rig->playerControllerManager->enableOrDisableAiminig(true);
        play(0.3f);
    }
};
/// The hand goes right and down, and so does the cursor, as far at any frame rate.
TEST_F(aimInPlayTest, theCursorGoesWithTheHand) {
    for (const bool above : {false, true}) atAllRates([&] {
        SCOPED_TRACE(above);
        makePlayer();
        const axis view = above ? makeView({}, {0, 12, 0}, 90) : makeView({}, {0, 1.5f, -9});
        view->followPlayerPosition = true;
        view->use2_5dView = view->moveInXAxisOn2_5d = !above;
        view->useTopDownView = above;
        aimOn(view);
        const vector3 from = rig->pointTargetPosition, before = seen(from);
        for (int i = 0; i < 20; ++i) {
            hands.moveMouse({8, -8});
            play(0.04f);
        }
        const vector3 after = seen(rig->pointTargetPosition);
        EXPECT_GT(after.x, before.x);
        EXPECT_LT(after.y, before.y);
        EXPECT_NEAR(distance(rig->pointTargetPosition, from), 1.13f, 0.02f);
    });
}
/// Whatever the hand does, unless the view has a height of its own to aim from.
TEST_F(aimInPlayTest, fromAboveOneLooksLevel) {
    for (const bool ownHeight : {false, true}) for (const bool aims : {false, true}) atAllRates([&] {
        SCOPED_TRACE(toText(ownHeight) + toText(aims));
        makePlayer();
        const axis view = makeView({}, {0, 12, 0}, 90);
        view->useTopDownView = true;
        view->useCustomPivotHeightOffset = ownHeight;
        aims ? aimOn(view) : lock(view);
        play(0.5f);
        for (int i = 0; i < 20; ++i) {
            hands.moveMouse({0, -8});
            play(0.04f);
        }
        const float pitch = std::fabs(deltaAngle(0, rig->pivotCameraTransform->localEulerAngles().x));
        if (ownHeight) EXPECT_GT(pitch, 5);
        else EXPECT_LT(pitch, 0.5f);
    });
}
