#include "camera/playerCamera.h"
#include "character/actions/characterActionSystemChecker.h"
#include "character/actions/playerActionSystem.h"
#include "character/actions/spriteAnimatorSystem.h"
#include "character/traversal/climbLedgeSystem.h"
#include "melee/grab/grabObjects.h"
#include "npc/movement/AINavMesh.h"
#include "platform/animation/animator.h"
#include "platform/graphics/camera.h"
#include "tests/character/playedCourse.h"
#include "tests/support/witness.h"
using enum keyCode;

/// The playground's player, where acts and ledges meet each other and what scenes may ask of them.
class actsAndLedges : public playedCourse {
protected:
    playerActionSystem& acts() const { return *player().mainPlayerActionSystem; }

    climbLedgeSystem& ledges() const { return *body().object().get<climbLedgeSystem>(); }

    /// Offered, and begun with its key.
    ref<actionSystem> act(const std::string& steps, const std::string& more = {}) {
        const auto system =
                build(R"({ "name": "act", "actionSystem": { )" + more + R"("actionInfoList": [ )" + steps + " ] } }")->get<actionSystem>();
        system->activateCustomAction(&player().object());
        acts().playCurrentAnimation();
        return system;
    }

    /// By name, from now on.
    shared<playerActionSystem::customActionStateInfo> know(const std::string& name, ref<actionSystem> which) {
        const auto known = std::make_shared<playerActionSystem::customActionStateInfo>();
        known->Name = name;
        known->mainActionSystem = which;
        acts().customActionStateCategoryInfoList.front()->actionStateInfoList.push_back(known);
        acts().updateActionList(true);
        return known;
    }

    void jumpAtABlock() {
        build(R"({ "name": "block", "localPosition": [0, 101.5, -3], "localScale": [4, 3, 4], "boxCollider": {} })");
        jumpAhead();
    }

    void jumpAhead() {
        hold({W}, 0.5f);
        hold({W, Space}, 0.1f);
        hold({W}, 0.3f);
        play(0.9f);
    }

    /// Beside the edge of a terrace that he looks over.
    ref<sceneObject> standAtAnEdge() {
        beginOnPlain();
        const auto terrace = build(
                R"({ "name": "terrace", "tag": "moving", "localPosition": [0, 102.5, 0], "localScale": [6, 5, 6], "boxCollider": {} })");
        for (transform* t : {&body(), &rig().object().transform}) t->setPosition({0, 105, -2.3f});
        play(0.5f);
        return terrace;
    }

    static constexpr const char* rolls =
            R"("useActionName": true, "actionName": "Roll", "animationDuration": 0.9, "resumePlayerAfterAction": true)";
};

/// A blow that may cut itself.
TEST_F(actsAndLedges, whatCutsAnActSaysSoAlsoWhenItIsTheSame) {
    beginOnPlain();
    const auto told = build(R"({ "name": "log", "witness": {} })")->get<witness>();
    const auto blow = know("jab", act(R"({ "Name": "jab", )" + std::string(rolls) + " }"));
    blow->canInterruptOtherActionActive = true;
    blow->actionListToInterrupt = {"jab"};
    blow->eventOnInterrupOtherActionActive.bindWithArgument(told, "hear", anyValue(std::string("cuts")));
    play(0.3f);
    acts().activateCustomAction("jab");
    EXPECT_EQ(told->take(), "cuts");
}

/// The camera stands for all that an act takes once: weapons, keys, the screen, harm.
TEST_F(actsAndLedges, aStepTakesWhatItAsksForHoweverItBegins) {
    const std::string looks =
            "{ " + std::string(rolls) + R"(, "useNewCameraStateOnActionStart": true, "newCameraStateNameOnActionStart": "Aim Right")";
    beginOnPlain();
    act(R"({ "animationDuration": 0.1, "waitForNextPlayerInteractionButtonPress": true, "increaseActionIndexAfterComplete": true }, )"
            + looks + " }");
    play(0.5f);
    acts().playCurrentAnimation();
    play(0.2f);
    EXPECT_EQ(rig().getCurrentStateName(), "Aim Right") << "with the next key";

    beginOnPlain();
    build(R"({ "name": "there", "localPosition": [0, 100, -4] })");
    know("there",
            act(looks + R"(, "usePlayerWalkTarget": true, "playerWalkTarget": "scene:there" })",
                    R"("canForceToPlayCustomAction": true, )"));
    play(0.5f);
    ASSERT_TRUE(acts().walkingToDirectionActive);
    acts().activateCustomAction("there");
    for (int i = 0; i < 100 && !acts().playingAnimation; ++i) play(0.1f);
    EXPECT_EQ(rig().getCurrentStateName(), "Aim Right") << "asked for again on the way there";
}

/// Either the ledge has him or the act.
TEST_F(actsAndLedges, nobodyActsAndHangsAtOnce) {
    const std::pair<const char*, std::function<void()>> cases[] = {{"throws his axe", [&] { tap(R); }},
            {"dodges in the air",
                    [&] { act("{ " + std::string(rolls) + R"(, "checkIfPlayerOnGround": false, "disablePlayerGravity": true })"); }}};
    for (const auto& [what, happens] : cases) {
        SCOPED_TRACE(what);
        beginOnPlain();
        body().object()
                .get<grabObjects>()
                ->grabPhysicalObjectExternally(build(R"({ "template": "blades/axe", "localPosition": [0, 101, -0.5] })"));
        play(2.5f);
        jumpAtABlock();
        ASSERT_TRUE(ledges().climbingLedge);
        happens();
        play(2);
        EXPECT_EQ(player().animator->isInState("Hold On Ledge"), ledges().climbingLedge);
        EXPECT_GT(body().position().z, -0.75f) << "inside the block";
    }
}

/// Two centimetres of wood, found with the help of a zone.
TEST_F(actsAndLedges, aThinFenceIsClimbedWhereItStands) {
    beginOnPlain();
    build(R"([ { "localPosition": [0, 101.25, -2.02], "localRotation": [0, 24, 0], "localScale": [8, 2.5, 0.02], "boxCollider": {} },
        { "layer": "Ignore Raycast", "localPosition": [0, 101.3, -1.5], "boxCollider": { "isTrigger": true, "size": [6, 8, 6] }, "ledgeZoneSystem": { "tagToCheck": "Player",
            "climbLedgeForwardRayDistance": 0.55, "climbLedgeDownRayDistance": 0.65, "checkDownRaycastOffset": [0, 0, -0.23] } } ])");
    jumpAhead();
    ASSERT_TRUE(ledges().climbingLedge);
    hold({W}, 0.2f);
    play(3);
    EXPECT_LT(length(gone()), 4);
}

/// A wall ends just below a thin ceiling, whose upper side looks like the top of the wall.
TEST_F(actsAndLedges, nobodyClimbsThroughACeiling) {
    beginOnPlain();
    build(R"([ { "name": "wall", "localPosition": [0, 100.875, -3], "localScale": [8, 1.75, 2], "boxCollider": {} }, { "name": "ceiling", "localPosition": [0, 102.02, -1], "localScale": [8, 0.04, 8], "boxCollider": {} } ])");
    jumpAhead();
    EXPECT_FALSE(ledges().climbingLedge);
    hold({W}, 0.2f);
    play(3);
    EXPECT_LT(body().position().y, 101);
}

/// Nor above a closed door, though what stands there fades before the camera.
TEST_F(actsAndLedges, nobodyClimbsThroughTheWallAboveADoor) {
    beginOnPlain();
    build(R"([ { "name": "door", "localPosition": [0, 101.2, -2], "localScale": [2, 2.4, 0.16], "boxCollider": {} }, { "name": "above", "layer": "See Through", "localPosition": [0, 103.2, -2], "localScale": [2, 1.6, 0.4], "boxCollider": {} } ])");
    jumpAhead();
    EXPECT_FALSE(ledges().climbingLedge);
}

TEST_F(actsAndLedges, aRestFromLedgesAndAZoneWithoutThemDoNotEndEachOther) {
    const std::string zone =
            R"({ "layer": "Ignore Raycast", "localPosition": [0, 101, 0], "boxCollider": { "isTrigger": true, "size": [4, 4, )";
    for (const bool outlasts : {false, true}) {
        SCOPED_TRACE(outlasts ? "the rest is longer" : "the zone is larger");
        beginOnPlain();
        build(zone + (outlasts ? "0.5" : "8") + R"(] }, "ledgeZoneSystem": { "tagToCheck": "Player", "avoidPlayerGrabLedge": true } })");
        play(0.1f);
        ledges().setClimbLedgeActionPausedStateWithDuration(outlasts ? 9 : 0.1f);
        play(0.2f);
        jumpAtABlock();
        EXPECT_FALSE(ledges().climbingLedge);
    }
}

/// He goes slowly, and stops before the edge to look down.
TEST_F(actsAndLedges, aLongGentlePushIsNoTap) {
    standAtAnEdge();
    hands.connectGamepad(1, "Pad");
    hands.setAxis("Vertical Y1", 0.3f);
    play(1.2f);
    ASSERT_TRUE(ledges().surfaceToHangOnGroundFound);
    hands.setAxis("Vertical Y1", 0);
    play(2);
    EXPECT_NEAR(body().position().y, 105, 0.01f);
}

TEST_F(actsAndLedges, anEdgeThatMovesOnIsStillFoundWhereItIs) {
    const auto ferry = standAtAnEdge();
    hold({W}, 0.15f);
    play(0.5f);
    ASSERT_TRUE(ledges().surfaceToHangOnGroundFound);
    const vector3 place = ferry->transform.pointToLocal(ledges().holdLedgeZone->position());
    for (int i = 0; i < 50; ++i) ferry->transform.move(vector3::back * 0.04f), play(0.02f);
    EXPECT_LT(distance(ferry->transform.pointToLocal(ledges().holdLedgeZone->position()), place), 0.1f);
}

TEST_F(actsAndLedges, aPictureStaysInPlaceOfTheBodyWhenTheViewChanges) {
    beginOnPlain();
    const auto picture = world().create("picture", &body().object());
    const auto sprite = body().object().add<spriteAnimatorSystem>();
    sprite->mainPlayerController = &player();
    sprite->mainAnimator = player().animator;
    sprite->mainSpriteAnimator = picture->add<animator>();
    sprite->mainPlayerCamera = &rig();
    sprite->mainCameraTransform = &rig().getMainCamera()->object().transform;
    sprite->playerSpriteSceneObject = picture;
    sprite->playerSpriteTransform = &picture->transform;
    play(0.1f);
    sprite->setSpriteAnimatorActiveState(true);
    ASSERT_FALSE(player().characterMeshSceneObject->isActive());
    for (int i = 0; i < 2; ++i) tap(V), play(1);
    ASSERT_FALSE(rig().isFirstPersonActive());
    EXPECT_FALSE(player().characterMeshSceneObject->isActive() || player().animator->isEnabled());
}

TEST_F(actsAndLedges, whatPlaysWithoutAKeyDoesSoOnceAVisit) {
    beginOnPlain();
    const auto told = build(R"({ "name": "log", "witness": {} })")->get<witness>();
    const auto checker = body().object().add<characterActionSystemChecker>();
    checker->mainPlayerActionSystem = &acts();
    checker->actionsToPlayAutomaticallyList = {"Sit"};
    acts().useEventOnActionDetected = true;
    acts().eventOnActionDetected.bind(checker, "checkToPlayActionAutomatically");
    build(R"({ "actionSystem": { "useEventsOnStartEndAction": true, "eventOnStartAction": [ { "on": "scene:log", "call": "hear", "with": "sits" } ], "actionInfoList": [ { "Name": "Sit", )"
            + std::string(rolls) + " } ] } }")
            ->get<actionSystem>()
            ->setPlayerActionActive(&player().object());
    play(2);
    EXPECT_EQ(told->take(), "sits");
    acts().activateCustomAction("Roll");
    play(2);
    EXPECT_EQ(told->take(), "");
}

/// One act has left it asleep for the next, or a scene has.
TEST_F(actsAndLedges, aMindThatSleptBeforeItsActWalkedSleepsOn) {
    beginOnPlain();
    const auto mind = build(R"({ "name": "mind", "AINavMesh": {} })")->get<AINavMesh>();
    acts().mainAINavmesh = mind;
    acts().usingAINavmesh = true;
    mind->pauseAI(true);
    build(R"({ "name": "there", "localPosition": [0, 100, -1] })");
    act("{ " + std::string(rolls) + R"(, "usePlayerWalkTarget": true, "playerWalkTarget": "scene:there" })");
    play(3);
    ASSERT_FALSE(acts().actionActive);
    EXPECT_TRUE(mind->navMeshPaused);
}
