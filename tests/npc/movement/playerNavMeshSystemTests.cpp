#include "character/actions/playerActionSystem.h"
#include "damage/health.h"
#include "input/playerInputManager.h"
#include "npc/movement/playerNavMeshSystem.h"
#include "npc/movement/pointAndClickElement.h"
#include "npc/movement/remotePlayerNavmeshOverride.h"
#include "npc/movement/remotePlayerNavmeshOverrideSystem.h"
#include "platform/graphics/camera.h"
#include "platform/input/scriptedInput.h"
#include "platform/navigation/navigationLink.h"
#include "platform/scene/scene.h"
#include "platform/ui/uiText.h"
#include "tests/character/playedCourse.h"
#include "tests/character/testCharacter.h"
#include "ui/menuPause.h"

/// Somebody on a floor of 60 m who goes where one clicks: rays from above stand for the clicks.
class clicks : public characterScene {
protected:
    static constexpr int elements = 9;

    void make(vector3 place = {}, bool withFloor = true) {
        if (withFloor) makeBox({0, -0.5f, 0}, {60, 1, 60});
        makeCharacter(place);
        const scene::callbackDeferral complete;
        auto& body = character->object();
        body.add<navigationAgent>()->radius = 0.3f;
        mover = body.add<playerNavMeshSystem>();
        mover->layerToPress = mover->layerToFindGround = {1u | 1u << elements};
        mover->layerForGround = {1u};
        mover->layerForElements = {1u << elements};
        mover->minDistanceToObjects = 0.5f;
    }

    /// Two floors 3 m apart, with a link from the first to the other.
    void makeGap() {
        makeBox({0, -0.5f, 0}, {10, 1, 10});
        makeBox({0, -0.5f, 13}, {10, 1, 10});
        make({0, 0, -3}, false);
        const scene::callbackDeferral complete;
        transform& landing = world().create("landing")->transform;
        landing.setPosition({0, 0, 8.5f});
        const auto jump = world().create("jump");
        jump->transform.setPosition({0, 0, 4.5f});
        jump->add<navigationLink>()->end = &landing;
    }

    float speed() {
        seconds(1);
        const vector3 before = position();
        seconds(1);
        return to(before);
    }

    void click(vector3 place) { mover->checkRaycastPosition({place + vector3::up * 20, vector3::down}); }

    float to(vector3 place) const { return distance(position(), place); }

    ref<playerNavMeshSystem> mover;
};

TEST_F(clicks, leadRoundAWallToThePlaceAndNoFarther) {
    atAllRates([&] {
        make({0, 0, -5});
        makeBox({0, 1, 0}, {12, 2, 0.5f});
        mover->setPlayerNavMeshEnabledState(true);
        click({0, 0, 5});
        seconds(0.5f);
        EXPECT_TRUE(mover->isFollowingTarget());
        seconds(9);
        EXPECT_LT(to({0, 0, 5}), 0.4f);
        EXPECT_FALSE(mover->isFollowingTarget() || mover->targetToReach);
        const vector3 place = position();
        seconds(1);
        EXPECT_LT(to(place), 0.02f);
    });
}

TEST_F(clicks, onWhatIsOutOfReachLeadNearItAndOnceThereIsAWayAllTheWay) {
    make({0, 0, -10});
    makeBox({0, 2, 5}, {6, 4, 6});
    mover->setPlayerNavMeshEnabledState(true);
    click({0, 4, 5});
    seconds(6);
    const vector3 place = position();
    EXPECT_LT(std::hypot(place.x, place.z - 2), 3);
    seconds(1);
    EXPECT_LT(to(place), 0.02f);
    EXPECT_TRUE(mover->isFollowingTarget());
    mover->targetToReach->setPosition({8, 0, -8});
    seconds(5);
    EXPECT_LT(to({8, 0, -8}), 0.4f);
}

TEST_F(clicks, leadOverAGap) {
    atAllRates([&] {
        makeGap();
        mover->setPlayerNavMeshEnabledState(true);
        click({0, 0, 14});
        seconds(8);
        EXPECT_LT(to({0, 0, 14}), 0.4f);
    });
}

TEST_F(clicks, endWithTheModeAndWaitForTheEndOfAPause) {
    make();
    const auto walks = [&] {
        seconds(0.5f);
        const vector3 before = position();
        seconds(0.5f);
        return to(before) > 0.3f;
    };
    mover->setPlayerNavMeshEnabledState(true);
    click({0, 0, 28});
    EXPECT_TRUE(walks());
    mover->pauseAI(true);
    EXPECT_FALSE(walks());
    mover->pauseAI(false);
    EXPECT_TRUE(walks());
    mover->setPlayerNavMeshEnabledState(false);
    EXPECT_FALSE(walks() || mover->targetToReach || character->isPlayerNavMeshEnabled() || mover->transformToFollow->object().isActive());
    mover->setPlayerNavMeshEnabledState(true);
    click({0, 0, 28});
    EXPECT_TRUE(walks());
    mover->setEnabled(false);
    EXPECT_FALSE(walks() || character->isPlayerNavMeshEnabled());
}

TEST_F(clicks, leadOnAfterAPauseWhateverHappenedInIt) {
    const struct {
        const char* what;
        std::function<void()> happens;
    } cases[] = {
            {"a click",
                    [&] {
                        click({0, 0, -25});
                    }},
            {"the mode off and on", [&] { mover->setPlayerNavMeshEnabledState(false), mover->setPlayerNavMeshEnabledState(true); }},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        make();
        mover->setPlayerNavMeshEnabledState(true);
        mover->pauseAI(true);
        c.happens();
        EXPECT_LT(speed(), 0.1f);
        mover->pauseAI(false);
        click({0, 0, 25});
        EXPECT_GT(speed(), 1);
        world().clear(true);
    }
}

TEST_F(clicks, moveNobodyWhoOnlyPlans) {
    make();
    mover->setPlayerNavMeshEnabledState(true);
    click({0, 0, 25});
    EXPECT_GT(speed(), 1);
    mover->debugMoveEnabled = false;
    EXPECT_LT(speed(), 0.1f);
}

TEST_F(clicks, duringAJumpLetHimLand) {
    makeGap();
    makeBox({20, 12, 0}, {0.1f, 24, 0.1f});  // nobody stands on it
    mover->setPlayerNavMeshEnabledState(true);
    click({0, 0, 14});
    for (int i = 0; i < 500 && position().z < 5.2f; ++i) frames(1);
    EXPECT_GT(position().z, 5.2f);
    mover->checkRaycastPosition({{20, 30, 0}, vector3::down});
    EXPECT_FALSE(mover->targetToReach);
    seconds(2);
    EXPECT_GT(position().y, -0.5f);
}

TEST_F(clicks, onASlopeCountUpToAnAngle) {
    for (const bool searches : {false, true})
        for (const float angle : {79.f, 85.f}) {
            SCOPED_TRACE(toText(angle) + (searches ? ", searching" : ""));
            make();
            mover->searchCorrectSurfaceOnHighAngle = searches;
            makeBox({0, 0, 6}, {4, 6, 0.2f}, {90 - angle, 0, 0});
            seconds(0.1f);
            mover->setPlayerNavMeshEnabledState(true);
            mover->checkRaycastPosition({{0, 1, 0}, vector3::forward});
            const bool means = angle < 80 || searches;
            EXPECT_EQ(mover->targetIsSurface, means);
            if (searches && angle > 80) EXPECT_LT(mover->positionToReach.y, 0.05f);
            world().clear(true);
        }
}

TEST_F(clicks, onAThingLeadToItsPlaceAndASecondOneIfNeedBe) {
    const struct {
        bool twice;
        float wait;
        bool walks;
    } cases[] = {{false, 0, true}, {true, 0, false}, {true, 0.3f, true}, {true, 0.7f, false}};

    for (const auto& c : cases) {
        SCOPED_TRACE(toText(c.wait) + (c.twice ? " s until the second" : " s"));
        make();
        mover->useDoubleClickToMoveTowardDevices = c.twice;
        mover->timeBetweenClicks = 0.5f;
        const auto thing = makeBox({0, 0.5f, 8}, {1, 1, 1}), stand = world().create("stand");
        stand->transform.setPosition({0, 1, 6});
        thing->setLayer(elements);
        const auto element = thing->add<pointAndClickElement>();
        element->objectToUse = thing;
        element->positionForNavMesh = &stand->transform;
        mover->setPlayerNavMeshEnabledState(true);
        click({0, 0, 8});
        if (c.wait > 0) {
            EXPECT_FALSE(mover->targetToReach);
            seconds(c.wait);
            click({0, 0, 8});
        }
        seconds(4);
        EXPECT_EQ(to({0, 0, 6}) < 0.7f, c.walks);
        world().clear(true);
    }
}

TEST_F(clicks, areLeftOutWhileTheSceneLeads) {
    make();
    const auto door = world().create("door");
    door->transform.setPosition({5, 0, 5});
    const auto remote = door->add<remotePlayerNavmeshOverrideSystem>();
    remote->navmeshTargetTransform = &door->transform;
    remote->activateRemoteNavmesh();  // nobody to lead
    character->object().add<remotePlayerNavmeshOverride>()->mainPlayerNavMeshSystem = mover;
    remote->activateRemoteNavmesh();
    EXPECT_TRUE(mover->isUsingPlayerNavmeshExternallyActive());
    seconds(4);
    EXPECT_LT(to({5, 0, 5}), 0.4f);
    remote->disableRemoteNavmesh();
    EXPECT_FALSE(mover->isUsingPlayerNavmeshExternallyActive() || mover->isPlayerNavMeshEnabled());
}

TEST_F(clicks, theSceneLeadsWhoIsPlayedNow) {
    ref<playerNavMeshSystem> movers[2];
    for (float x = 0; auto& m : movers) {
        make({x, 0, 0}, false);
        x += 5;
        character->object().add<remotePlayerNavmeshOverride>()->mainPlayerNavMeshSystem = m = mover;
    }
    const auto remote = world().create("door")->add<remotePlayerNavmeshOverrideSystem>();
    remote->navmeshTargetTransform = &remote->object().transform;
    for (const auto& now : movers) {
        for (const auto& m : movers) m->object().setActive(m == now);
        remote->activateRemoteNavmesh();
        EXPECT_TRUE(now->isPlayerNavMeshEnabled());
        remote->disableRemoteNavmesh();
    }
}

TEST_F(clicks, onThePanelMeanThePanelAndThePointerIsOverOneThingAtATime) {
    make();
    scriptedInput hands;
    const auto eye = world().create("eye");
    eye->transform.setPose({0, 12, 0}, rotation::looking(vector3::down, vector3::forward));
    mover->mainCamera = eye->add<camera>();
    const auto sheet = build(R"({ "name": "sheet", "canvas": {}, "children": [
        { "name": "panel", "uiRect": { "place": "right", "size": [300, 300] }, "children": [ { "name": "button", "uiRect": { "place": "whole" }, "uiImage": {} } ] } ] })");
    mover->pointAndClickPanel = &sheet->transform.child(0)->object();
    mover->useCheckHoverPointAndClickElements = true;
    ref<pointAndClickElement> things[2];
    for (int i = 0; i < 2; ++i) {
        const auto box = makeBox({-3.f + i, 0.5f, 3}, {1, 1, 1});
        box->setLayer(elements);
        things[i] = box->add<pointAndClickElement>();
    }
    mover->setPlayerNavMeshEnabledState(true);
    for (int i = 0; i < 2; ++i) {
        const vector3 place = mover->mainCamera->worldToScreen(things[i]->object().transform.position());
        hands.placeMouse({place.x, place.y});
        frames(2);
        EXPECT_TRUE(things[i]->hovervingPointAndClickElement);
        EXPECT_FALSE(things[1 - i]->hovervingPointAndClickElement);
    }
    for (const bool onPanel : {true, false}) {
        hands.placeMouse({onPanel ? 1200.f : 800.f, 360});
        frames(2);
        hands.tap(keyCode::Mouse0);
        frames(3);
        EXPECT_EQ(!mover->targetToReach, onPanel);
    }
}

TEST_F(clicks, onSomebodyLeadSlowlyToAFriendAndFastToAFoe) {
    for (const auto who : {pointAndClickElement::typeOfObject::friend_, pointAndClickElement::typeOfObject::enemy}) {
        make({0, 0, -5});
        mover->minDistanceToFriend = mover->minDistanceToEnemy = 2;
        const auto somebody = makeBox({0, 1, 5}, {0.6f, 2, 0.6f});
        somebody->setLayer(elements);
        somebody->add<pointAndClickElement>()->elementType = who;
        mover->setPlayerNavMeshEnabledState(true);
        click({0, 0, 5});
        frames(2);
        const bool isFriend = who == pointAndClickElement::typeOfObject::friend_;
        EXPECT_NEAR(mover->navSpeed, isFriend ? 0.5f : 1, 0.02f);
        EXPECT_EQ(mover->targetIsFriendly, isFriend);
        seconds(isFriend ? 14.f : 4.f);
        EXPECT_LT(to({0, 2, 5}), 2.2f);
        EXPECT_FALSE(mover->targetToReach);
        world().clear(true);
    }
}

TEST_F(clicks, nobodyCanFollowLeaveNoMark) {
    make();
    mover->particlesInTransformToFollow = world().create("ring");
    makeBox({20, 12, 0}, {0.1f, 24, 0.1f});
    mover->setPlayerNavMeshEnabledState(true);
    click({0, 0, 20});
    seconds(0.5f);
    EXPECT_TRUE(mover->particlesInTransformToFollow->isActive());
    mover->checkRaycastPosition({{20, 30, 0}, vector3::down});
    EXPECT_FALSE(mover->particlesInTransformToFollow->isActive() || mover->targetToReach);
    click({0, 0, 20});
    seconds(0.5f);
    EXPECT_TRUE(mover->isFollowingTarget());
}

TEST_F(clicks, onAThingWithoutADescriptionTellItsOwnName) {
    make();
    mover->useElementNameText = true;
    mover->elementNameText = build(R"({ "name": "name", "uiText": { "text": "Lantern" } })")->get<uiText>();
    const auto door = makeBox({0, 0.5f, 8}, {1, 1, 1});
    door->setLayer(elements);
    const auto element = door->add<pointAndClickElement>();
    element->positionForNavMesh = &door->transform;
    element->useCustomElementName = true;
    element->customElementName = "Door";
    mover->setPlayerNavMeshEnabledState(true);
    click({0, 0, 8});
    EXPECT_EQ(std::string(mover->elementNameText->text), "Door");
}

/// On the way to an act he leaves a view of the level where clicks lead him, or comes into one.
TEST_F(playedCourse, clicksLeadWhereTheViewAsksForThemAfterAnActAsWell) {
    for (const bool leaves : {true, false}) {
        SCOPED_TRACE(leaves);
        beginOnPlain();
        const auto stall = build(R"({ "name": "lantern", "template": "playground/camp/lantern" })");
        stall->transform.setPosition(body().position() + vector3{0, 0, leaves ? 2.f : 14.f});
        play(0.5f);
        const auto mover = body().object().get<playerNavMeshSystem>();
        EXPECT_EQ(mover->isPlayerNavMeshEnabled(), leaves);
        const auto act = build(
                R"({ "name": "roll", "actionSystem": { "ignorePlayerList": true, "actionInfoList": [ { "useActionName": true, "actionName": "Roll",
            "animationDuration": 0.9, "resumePlayerAfterAction": true, "usePlayerWalkTarget": true, "playerWalkTarget": "goal" } ] }, "children": [ { "name": "goal" } ] })")
                                 ->get<actionSystem>();
        act->actionInfoList[0]->playerWalkTarget->setPosition(body().position() + vector3{0, 0, leaves ? -9.f : 11.8f});
        auto& acts = *player().mainPlayerActionSystem;
        acts.setPlayerActionActive(act);
        acts.playCurrentAnimation();
        play(8);
        EXPECT_FALSE(acts.isActionActive() || acts.isPlayerWalkingToDirectionActive());
        EXPECT_GT(length(gone()), 7);
        EXPECT_EQ(mover->isPlayerNavMeshEnabled(), !leaves);
        EXPECT_EQ(mover->pauseManager->usingPointAndClick, !leaves);
        EXPECT_EQ(cursorIsVisible(), !leaves);
    }
}

TEST_F(playedCourse, clicksLeadAgainWhoGotUpOrCameBack) {
    beginOnPlain();
    build(R"({ "name": "lantern", "template": "playground/camp/lantern" })")->transform.setPosition(body().position() + vector3{0, 0, 2});
    play(0.5f);
    const auto mover = body().object().get<playerNavMeshSystem>();
    const auto life = body().object().get<health>();
    EXPECT_TRUE(mover->isPlayerNavMeshEnabled());
    life->killByButton();
    play(3);
    EXPECT_FALSE(mover->isPlayerNavMeshEnabled());
    life->resurrect();
    play(5);
    EXPECT_TRUE(mover->isPlayerNavMeshEnabled() && cursorIsVisible());
    mover->setEnabled(false);
    EXPECT_FALSE(mover->isPlayerNavMeshEnabled());
    mover->setEnabled(true);
    play(0.1f);
    EXPECT_TRUE(mover->isPlayerNavMeshEnabled());
}

TEST_F(playedCourse, clicksLeadAgainAfterTheSceneHasLed) {
    const auto dies = [&] {
        const auto life = body().object().get<health>();
        life->killByButton();
        play(3);
        life->resurrect();
        play(5);
    };

    const struct {
        const char* what;
        std::function<void()> ends;
    } cases[] = {{"called off", [&] { body().object().get<remotePlayerNavmeshOverride>()->disablePlayerNavMeshState(); }},
            {"he dies on the way", dies}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        beginOnPlain();
        build(R"({ "name": "lantern", "template": "playground/camp/lantern" })")
                ->transform.setPosition(body().position() + vector3{0, 0, 2});
        play(0.5f);
        const auto mover = body().object().get<playerNavMeshSystem>();
        body().object().get<remotePlayerNavmeshOverride>()->enablePlayerNavMeshState();
        play(0.5f);
        c.ends();
        play(0.5f);
        EXPECT_TRUE(mover->isPlayerNavMeshEnabled());
        EXPECT_FALSE(mover->isUsingPlayerNavmeshExternallyActive());
        world().clear(true);
    }
}

/// In that view no car obeyed him, and no camera.
TEST_F(playedCourse, clicksLeaveHimTheStickForWhatHeSteers) {
    make(60, 0.1f,
            R"({ "localPosition": [0, -0.5, 0], "boxCollider": { "size": [90, 1, 90] } }, { "template": "vehicles/car", "localPosition": [2.2, 0.7, 0] })");
    body().object().get<playerNavMeshSystem>()->setPlayerNavMeshEnabledState(true);
    hands.press(keyCode::W);
    const auto pushesStick = [&] { return play(0.1f), player().playerInput->getPlayerMovementAxis().y > 0.5f; };
    EXPECT_FALSE(pushesStick());
    player().setCanMoveState(false);
    EXPECT_TRUE(pushesStick()) << "at a desk";
    player().setCanMoveState(true);
    EXPECT_FALSE(pushesStick());
    tap(keyCode::E), play(2);
    EXPECT_TRUE(player().isPlayerDriving() && pushesStick());
}

/// He stood there for good, since keys don't move whom the scene leads, or went where he looked.
TEST_F(playedCourse, theSceneLeadsWhateverHeDoes) {
    const struct {
        const char* what;
        std::function<void()> before, after;
    } cases[] = {{"he is knocked over on the way", nullptr, [&] { body().object().get<health>()->pushCharacterWithoutForce(); }},
            {"he aims", [&] { tap(keyCode::Alpha1), play(1.5f), hands.press(keyCode::Mouse1), play(0.5f); }, nullptr},
            {"he falls",
                    [&] {
                        body().move({0, 4, 0}), play(0.1f);
                    },
                    nullptr}};

    for (const auto& [what, before, after] : cases) {
        SCOPED_TRACE(what);
        beginOnPlain();
        const auto place = build(R"({ "name": "place", "remotePlayerNavmeshOverrideSystem": { "navmeshTargetTransform": "." } })");
        place->transform.setPosition(body().position() + vector3{-6, 0, 6});
        if (before) before();
        place->get<remotePlayerNavmeshOverrideSystem>()->activateRemoteNavmesh();
        play(1);
        if (after) after();
        play(8);
        EXPECT_LT(distance(body().position(), place->transform.position()), 1);
        hands.release(keyCode::Mouse1);
        world().clear(true);
    }
}

/// A floor, eight metres of water and another floor, with a link from one to the other.
static const char* const channel =
        R"({ "localPosition": [0, -2.5, -5], "boxCollider": { "size": [40, 5, 20] } }, { "localPosition": [0, -2.5, 23], "boxCollider": { "size": [40, 5, 20] } }, { "localPosition": [0, -5.5, 9], "boxCollider": { "size": [40, 1, 8] } },
            { "template": "pool", "localPosition": [0, -0.3, 9], "children": [ { "name": "volume", "boxCollider": { "size": [40, 2.7, 8] } } ] },
            { "name": "landing", "localPosition": [0, 0, 13.5] }, { "localPosition": [0, 0, 4.6], "navigationLink": { "end": "../landing" } })";

/// No ground leads there, and keys don't help him: he stayed in the water for good.
TEST_F(playedCourse, clicksLeadOutOfTheWaterAgain) {
    for (const std::string how : {"put into it", "stopped in it for a moment", "jumped short"}) {
        SCOPED_TRACE(how);
        make(60, 0.1f, channel);
        const auto mover = body().object().get<playerNavMeshSystem>();
        mover->setPlayerNavMeshEnabledState(true);
        mover->setPlayerTargetPosition({0, 0, 18});
        if (how != "jumped short") mover->removeTarget(), body().setPosition({0, -1, 9});
        play(3);
        ASSERT_TRUE(player().swimModeActive);
        if (how == "stopped in it for a moment") mover->pauseAI(true), play(0.5f), mover->pauseAI(false);
        mover->setPlayerTargetPosition({-6, 0, 0});
        play(8);
        EXPECT_LT(distance(body().position(), {-6, 0, 0}), 0.4f);
        world().clear(true);
    }
}

TEST_F(playedCourse, clicksOnAFriendInTheWaterPushNobodyAround) {
    const std::string other =
            R"({ "name": "friend", "template": "characterBody", "tag": "friend", "localPosition": [8, -1, 9], "playerController": { "usedByAI": true } }, )";
    make(60, 0.1f, other + channel);
    const auto mover = body().object().get<playerNavMeshSystem>();
    mover->setPlayerNavMeshEnabledState(true);
    body().setPosition({0, -1, 9});
    play(4);
    mover->setTarget(&world().find("friend")->transform);
    mover->setTargetType(true, false, false);
    play(6);
    EXPECT_GT(body().position().x, 5);
    EXPECT_GT(distance(body().position(), world().find("friend")->transform.position()), 1.2f);
}
