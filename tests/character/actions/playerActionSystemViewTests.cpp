#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerController.h"
#include "tests/camera/fixedViewTest.h"

/// In first person the body rests, and nobody can act: the view changes for an act, and changes back.
class viewInActs : public fixedViewTest {
protected:
    void beginInFirstPerson() {
        makePlayer();
        rig->changeCameraToThirdOrFirstView(true);
        play(1);
    }

    void roll() {
        build(R"({ "name": "act", "actionSystem": { "changeCameraViewToThirdPersonOnAction": true, "actionInfoList": [
            { "useActionName": true, "actionName": "Roll", "animationDuration": 1, "resumePlayerAfterAction": true, "useInteractionButtonToActivateAnimation": false } ] } })")
                ->get<actionSystem>()
                ->activateCustomAction(&body().object());
        play(0.3f);
    }
};

TEST_F(viewInActs, anActMayLeadIntoAFixedViewOrOutOfIt) {
    for (const bool into : {true, false}) {
        SCOPED_TRACE(into);
        beginInFirstPerson();
        const axis view = makeView({}, {0, 4, -8}), out = makeView({}, {});
        if (!into) lock(view);
        const vector3 from = body().position();
        roll();
        into ? lock(view) : leave(out);
        play(1);
        EXPECT_GT(distance(body().position(), from), 2);
        EXPECT_EQ(rig->firstPersonActive, !into);
        if (into) leave(out);
        play(1);
        EXPECT_TRUE(rig->firstPersonActive);
        EXPECT_EQ(rig->getCurrentStateName(), "First Person");
        world().clear(true);
    }
}

TEST_F(viewInActs, whoIsHandedToTheGameMeanwhileStaysVisible) {
    beginInFirstPerson();
    roll();
    rig->enableOrDisableAICamera(true);
    rig->playerControllerManager->changeControlInputType(true);
    play(2);
    EXPECT_TRUE(rig->playerControllerManager->characterMeshSceneObject->isActive());
}
