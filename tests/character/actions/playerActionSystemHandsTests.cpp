#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerController.h"
#include "melee/grab/grabObjects.h"
#include "tests/camera/viewTest.h"
#include "tests/weapons/armed.h"

/// Acts that need the hands of whoever carries something.
template <class Scene>
class busyHands : public Scene {
protected:
    /// It begins at once, in the place of the one that runs, and lasts a second.
    static std::string step(const std::string& more = {}, bool isLast = true) {
        return R"({ "useActionName": true, "actionName": "Roll", "animationDuration": 1, "useInteractionButtonToActivateAnimation": false, ")"
                + std::string(isLast ? "resumePlayerAfterAction" : "increaseActionIndexAfterComplete") + "\": true" + more + " }";
    }

    void act(const ref<sceneObject>& who, const std::string& steps) {
        this->build(R"({ "name": "act", "actionSystem": { "canStopPreviousAction": true, "actionInfoList": [ )" + steps + " ] } }")
                ->template get<actionSystem>()
                ->activateCustomAction(who);
    }
};

using armsInActs = busyHands<armedTests>;
using bladesInActs = busyHands<viewTest>;

TEST_F(armsInActs, aWeaponInTheMiddleOfAChangeComesUpAfterACutAct) {
    makePlayer();
    draw();
    arms->setNextOrPreviousWeapon(true);
    seconds(0.1f);
    act(body, step(R"(, "keepWeaponsDuringAction": true, "drawWeaponsAfterAction": true)"));
    seconds(0.1f);
    ASSERT_TRUE(arms->changingWeapon);
    act(body, step());
    seconds(3);
    EXPECT_TRUE(arms->isUsingWeapons());
}

TEST_F(armsInActs, whoAimedSeesAnActFromItsOwnViewToo) {
    for (const char* hands : {"", R"(, "stopAimOnFireWeapons": true)", R"(, "keepWeaponsDuringAction": true)"}) {
        SCOPED_TRACE(hands);
        makePlayer();
        draw();
        aim();
        act(body,
                step(R"(, "useNewCameraStateOnActionStart": true, "newCameraStateNameOnActionStart": "Move Away", "setPreviousCameraStateOnActionEnd": true)"
                        + std::string(hands)));
        seconds(0.5f);
        EXPECT_EQ(body->get<playerController>()->playerCameraManager->getCurrentStateName(), "Move Away");
        world().clear(true);
    }
}

TEST_F(bladesInActs, aBladeThatWasPutAwayComesBackHoweverTheActGoesOn) {
    const std::string puts = R"(, "keepMeleeWeaponGrabbed": true, "drawMeleeWeaponGrabbedOnActionEnd": true)";
    for (const bool isCut : {false, true}) {
        SCOPED_TRACE(isCut);
        makePlayer();
        const ref<sceneObject> who = &body().object();
        const auto hand = who->get<grabObjects>();
        hand->grabPhysicalObjectExternally(build(R"({ "template": "blades/sword", "localPosition": [0.5, 0.5, 0] })"));
        play(1);
        act(who, isCut ? step(puts) : step(puts, false) + ", " + step());
        play(0.5f);
        EXPECT_FALSE(hand->isGrabbedObject());
        if (isCut) act(who, step());
        play(4);
        EXPECT_FALSE(who->get<playerActionSystem>()->actionActive);
        EXPECT_TRUE(hand->isGrabbedObject());
        world().clear(true);
    }
}
