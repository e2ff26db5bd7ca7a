#include "abilities/powers/joinObjectsPower.h"
#include "character/locomotion/playerController.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "platform/ui/uiRect.h"
#include "tests/camera/fixedViewTest.h"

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
    for (const bool above : {false, true})
        atAllRates([&] {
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
    for (const bool ownHeight : {false, true})
        for (const bool aims : {false, true})
            atAllRates([&] {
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

/// On a fixed view, to which he came looking at the ground.
class handsInPlayTest : public aimInPlayTest {
protected:
    enum views { fromTheSide, fromAbove, plain };

    void lookOn(views which, std::string_view thing) {
        makePlayer(thing);
        const axis view = which == fromAbove ? makeView({}, {0, 12, 0}, 90) : makeView({}, {0, 1.5f, -9});
        view->followPlayerPosition = true;
        view->use2_5dView = view->moveInXAxisOn2_5d = which == fromTheSide;
        view->useTopDownView = which == fromAbove;
        for (int i = 0; i < 20; ++i) hands.moveMouse({0, -20}), play(0.02f);
        lock(view);
        play(0.5f);
        hold({keyCode::D}, 0.2f), play(0.5f);
    }

    vector3 thing() const { return world().find("thing")->transform.position(); }
};

TEST_F(handsInPlayTest, whatIsThrownFliesWhereHeFaces) {
    const struct {
        const char* what;
        const char* thing;
        keyCode key;
    } cases[] = {{"a crate", "playground/carrying/crate", keyCode::Mouse0}, {"a crate, lifted", "playground/carrying/crate", keyCode::End},
            {"an axe", "blades/axe", keyCode::None}};

    for (const views view : {fromTheSide, fromAbove, plain})
        for (const auto& c : cases) {
            SCOPED_TRACE(c.what + toText(view));
            lookOn(view, std::string(R"({ "name": "thing", "localPosition": [1.4, 0.3, 0], "template": ")") + c.thing + "\" }");
            const sceneObject& him = body().object();
            c.key == keyCode::End ? tap(c.key) : him.get<grabObjects>()->grabPhysicalObjectExternally(world().find("thing"));
            play(1.3f);
            if (c.key == keyCode::None) him.get<grabbedObjectMeleeAttackSystem>()->inputThrowOrReturnObject(), play(1);
            else hold({c.key}, 1), play(1);
            EXPECT_GT(thing().x, 5);
            world().clear(true);
        }
}

TEST_F(handsInPlayTest, fromTheSideAHeavyBlockIsPulledToo) {
    lookOn(fromTheSide, R"({ "name": "thing", "template": "things/heavyBlock", "localPosition": [1.9, 0.76, 0] })");
    tap(keyCode::E), play(1);
    const float before = thing().x;
    ASSERT_LT(before, 1.8f);
    hold({keyCode::A}, 1.5f);
    EXPECT_LT(thing().x, before - 0.5f);
}

TEST_F(handsInPlayTest, aPowerWorksOnWhatHeFaces) {
    for (const views view : {fromTheSide, fromAbove, plain}) {
        SCOPED_TRACE(view);
        lookOn(view, R"({ "name": "thing", "localPosition": [5, 1, 0.5], "boxCollider": { "size": [1, 2, 2] } })");
        const auto power = body().object().get<joinObjectsPower>();
        power->activatePower();
        ASSERT_EQ(power->marked.size(), 1u);
        EXPECT_EQ(power->marked[0].joinObject->object().name, "thing");
        world().clear(true);
    }
}
