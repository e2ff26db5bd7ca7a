#include "character/actions/actionSystem.h"
#include "core/playerStatesManager.h"
#include "damage/health.h"
#include "tests/vehicles/vehicleScene.h"
using enum keyCode;

/// A blow raises the fists, and six seconds after the last one they go down by themselves, whatever he does by then.
class outsideViewWayBack : public vehicleScene {
protected:
    /// Who looks through his own eyes is seen from outside for as long as they are up.
    void strikeInFirstPerson() {
        rig = part<playerCamera>();
        rig->changeCameraToThirdOrFirstView(true);
        seconds(1);
        tap(Mouse0);
        seconds(1);
        ASSERT_FALSE(rig->firstPersonActive);
    }

    void expectFistsDown() { EXPECT_EQ(body->get<playerStatesManager>()->currentPlayersModeName, "Weapons"); }

    ref<playerCamera> rig;
};

TEST_F(outsideViewWayBack, cutNoRollShort) {
    makePlayer("character", R"({ "name": "act", "actionSystem": { "changeCameraViewToThirdPersonOnAction": true, "actionInfoList": [
        { "useActionName": true, "actionName": "Roll", "animationDuration": 1, "resumePlayerAfterAction": true, "useInteractionButtonToActivateAnimation": false } ] } })");
    strikeInFirstPerson();
    seconds(4.7f);
    const vector3 from = body->transform.position();
    world().find("act")->get<actionSystem>()->activateCustomAction(body);
    seconds(3);
    expectFistsDown();
    EXPECT_GT(distance(from, body->transform.position()), 2.5f);
    EXPECT_TRUE(rig->firstPersonActive);
}

TEST_F(outsideViewWayBack, leaveTheDeadInSight) {
    makePlayer();
    strikeInFirstPerson();
    body->get<health>()->killCharacter();
    seconds(7);
    expectFistsDown();
    EXPECT_FALSE(rig->firstPersonActive);
    EXPECT_GT(rig->mainCamera->object().transform.position().y, 1);
}

TEST_F(outsideViewWayBack, leaveTheDriverInHisSeat) {
    makeVehicle("car");
    strikeInFirstPerson();
    getIn();
    ASSERT_EQ(seats->driver(), body);
    seconds(7);
    expectFistsDown();
    EXPECT_TRUE(body->get<playerController>()->characterMeshSceneObject->isActiveInScene());
}
