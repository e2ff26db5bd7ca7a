#include "platform/reflection/anyValue.h"
#include "platform/reflection/classInfo.h"
#include "tests/support/playerScene.h"

/// What an event of a scene tells a player whose part has nothing of the kind under way is told in the log, or does nothing.
class wrongMoments : public playerScene {};

TEST_F(wrongMoments, endNoGame) {
    expectAnyLog();

    const struct {
        const char *part, *call;
        anyValue with;
    } cases[] = {{"playerActionSystem", "activateAnimation", {}}, {"playerActionSystem", "pausePlayer", {}},
            {"playerActionSystem", "setPlayerWalkState", true}, {"playerActionSystem", "checkActionEventInfoList", {}},
            {"playerActionSystem", "checkIfPauseInputListDuringActionActive", true}, {"playerActionSystem", "checkSetObjectParent", {}},
            {"grabbedObjectMeleeAttackSystem", "dropEmptyWeapon", {}}, {"playerWeaponsManager", "removePocket", 1},
            {"dialogSystem", "playDialogWithoutPausingPlayerOneByOne", {}}, {"playerTutorialSystem", "checkOpenOrCloseTutorial", true},
            {"playerTutorialSystem", "updateTutorialOpenedState", {}}, {"objectiveLogSystem", "updateObjectiveCompleteSlotInfo", 1},
            {"mapSystem", "checkCompassIcon", 1}, {"cameraCaptureSystem", "destroyCaptureSlot", 1}, {"BezierSpline", "setLoop", true},
            {"BezierSpline", "removeCurve", 999}, {"meshRenderer", "materialOf", -1}, {"playerCamera", "lockedCameraMovement", true},
            {"lockedCameraSystem", "removeAllCameraTransformElements", 1}, {"specialShots", "next", {}}};

    makePlayer("playgroundPlayer", R"({ "name": "views", "lockedCameraSystem": {} }, { "name": "lane", "specialShots": {} })");
    seconds(0.3f);
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.part) + "." + c.call);
        component* part = world().first(requireClass(c.part));
        ASSERT_TRUE(part);
        part->object().send(c.call, c.with);
        frames(5);
    }
    hold({keyCode::W}, 1);
    EXPECT_GT(body->transform.position().z, 1);  // nor does it take his keys
}

TEST_F(wrongMoments, openNoEmptyMenu) {
    makePlayer("playgroundPlayer");
    seconds(0.3f);
    player->send("activateSaveStation");  // where no pillar stands
    seconds(0.5f);
    hold({keyCode::W}, 1);
    EXPECT_GT(body->transform.position().z, 1);
}
