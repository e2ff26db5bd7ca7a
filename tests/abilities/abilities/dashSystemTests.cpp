#include "abilities/abilities/dashSystem.h"
#include "abilities/stats/staminaSystem.h"
#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerController.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "platform/audio/soundSource.h"
#include "tests/support/playerScene.h"

using dashes = playerScene;

TEST_F(dashes, areRollsSeenFromOutside) {
    makePlayer();
    seconds(0.5f);
    for (const keyCode key : {keyCode::LeftControl, keyCode::Q}) {
        const float before = part<staminaSystem>()->staminaAmount;
        tap(key);
        EXPECT_TRUE(part<dashSystem>()->dashActive && part<playerController>()->getCurrentActionName() == "Roll"
                && part<staminaSystem>()->staminaAmount < before);
        seconds(1.5f);
        EXPECT_FALSE(part<dashSystem>()->dashActive || part<playerController>()->isActionActive());
    }
}

TEST_F(dashes, goWhereTheHandsSayBeforeOneHasTurned) {
    const std::pair<const char*, std::function<void()>> beginnings[] = {{"seen from outside", [] {}},
            {"his face to the side", [this] { tap(keyCode::D), seconds(1); }}, {"before his eyes", [this] { tap(keyCode::V), seconds(1); }},
            {"in the air", [this] { tap(keyCode::Space), seconds(0.2f); }}};
    const std::pair<keyCode, vector3> ways[] = {
            {keyCode::W, {0, 0, 1}}, {keyCode::S, {0, 0, -1}}, {keyCode::D, {1, 0, 0}}, {keyCode::A, {-1, 0, 0}}};
    for (const auto& [name, begin] : beginnings)
        for (const int between : {-2, 0, 1, 3, 6})
            for (const auto& [key, way] : ways) {
                world().clear(true);
                makePlayer();
                seconds(0.5f);
                begin();
                const vector3 from = body->transform.position();
                if (between < 0) hands.press(keyCode::Q), frames(-between);  // two hands never press in the same moment
                hands.press(key);
                frames(std::max(between, 0));
                tap(keyCode::Q);
                hands.release(key);
                seconds(1);
                vector3 moved = body->transform.position() - from;
                moved.y = 0;
                EXPECT_GT(dot(normalized(moved), way), 0.95f) << name << " " << keyName(key) << " " << between;
                EXPECT_GT(length(moved), between < 0 ? 1 : 1.5f) << name << " " << keyName(key) << " " << between;
            }
}

/// Pressed together, the roll went ahead, into the foe.
TEST_F(dashes, goWhereTheHandsSayAMomentLater) {
    playAt(50);
    for (const bool looksOut : {false, true})
        for (const bool runs : {false, true}) {
            world().clear(true);
            makePlayer();
            seconds(0.5f);
            if (looksOut) tap(keyCode::V), seconds(1);
            if (runs) hands.press(keyCode::W), seconds(0.5f);
            const float from = body->transform.position().z;
            hands.press(keyCode::Q), frames(looksOut ? 4 : 7);  // a thumb comes down, and then pushes
            hands.release(keyCode::W), hands.press(keyCode::S), frames(10);
            hands.release(keyCode::Q), hands.release(keyCode::S);
            seconds(1);
            EXPECT_LT(body->transform.position().z, from - 1) << looksOut << runs;
        }
}

/// Each time it gave way by a hair he counted as letting go.
TEST_F(dashes, goWhereAStickSaysThatNeverKeepsStill) {
    hands.connectGamepad();
    makePlayer();
    seconds(0.5f);
    hands.setAxis("Vertical Y1", 1), seconds(0.5f);
    const float from = body->transform.position().z;
    hands.press(gamepadButton(1, 5)), frames(3);
    for (int i = 0; i < 10; ++i) hands.setAxis("Vertical Y1", -0.99f + i * 0.01f), frames(1);
    hands.release(gamepadButton(1, 5)), hands.setAxis("Vertical Y1", 0), seconds(1);
    EXPECT_LT(body->transform.position().z, from - 1);
}

/// At 144 frames a second it came back by less than that in each, and the dash went where it was on its way.
TEST_F(dashes, goWhereAStickPointedThatComesBackSlowly) {
    playAt(144);
    hands.connectGamepad();
    makePlayer();
    tap(keyCode::V), seconds(1);
    hands.setAxis("Vertical Y1", 1), frames(3);
    hands.press(gamepadButton(1, 5)), frames(3);
    for (float left = 1; left > 0; left -= 0.06f)
        hands.setAxis("Vertical Y1", left), hands.setAxis("Horizontal X1", left * (1 - left)), frames(1);
    hands.setAxis("Vertical Y1", -0.28f), hands.setAxis("Horizontal X1", 0), frames(2);  // it springs back past its middle
    hands.setAxis("Vertical Y1", 0), seconds(0.5f);
    EXPECT_LT(angleBetween(body->transform.position(), vector3::forward), 10);
}

/// What he had gone before was made good only once.
TEST_F(dashes, goNoFartherWithAStickThatTurnsByAndBy) {
    playAt(60);
    hands.connectGamepad();
    makePlayer();
    tap(keyCode::V), seconds(1);
    hands.setAxis("Vertical Y1", 1), seconds(0.6f);
    const vector3 from = body->transform.position();
    hands.press(gamepadButton(1, 5));
    for (int i = 1; i <= 6; ++i) hands.setAxis("Horizontal X1", i / 6.f), frames(1);
    seconds(0.1f);
    hands.setAxis("Vertical Y1", 0), hands.setAxis("Horizontal X1", 0), seconds(1);
    EXPECT_LT(distance(body->transform.position(), from), 4);
}

/// Then he rolled after the other one.
TEST_F(dashes, goBetweenTwoKeysThoughOneComesUpFirst) {
    for (const bool asksFirst : {false, true})
        for (const bool looksOut : {false, true})
            for (const keyCode first : {keyCode::W, keyCode::D}) {
                world().clear(true);
                makePlayer();
                seconds(0.5f);
                if (looksOut) tap(keyCode::V), seconds(1);
                const vector3 from = body->transform.position();
                if (asksFirst) hands.press(keyCode::Q), frames(2);
                hands.press(keyCode::W), hands.press(keyCode::D), frames(1);
                if (!asksFirst) hands.press(keyCode::Q), frames(2);
                hands.release(first), frames(1);
                for (const keyCode key : {keyCode::W, keyCode::D, keyCode::Q}) hands.release(key);
                seconds(0.5f);
                EXPECT_LT(angleBetween(projectOnPlane(body->transform.position() - from, vector3::up), {1, 0, 1}), 20)
                        << asksFirst << looksOut << keyName(first);
            }
}

TEST_F(dashes, comeThoughOneAsksALittleBeforeTheLastOneIsOver) {
    makePlayer();
    seconds(0.5f);
    tap(keyCode::Q);
    int lasts = 0;
    for (; !part<dashSystem>()->canUseDash(); ++lasts) frames(1);
    for (const int later : {0, 2}) {
        seconds(1);
        const vector3 ahead = body->transform.forward();
        tap(keyCode::Q), frames(lasts - 10);
        hands.press(keyCode::Q), frames(later);
        hold({later ? keyCode::W : keyCode::S}, 0.1f), hands.release(keyCode::Q), seconds(0.3f);
        EXPECT_TRUE(part<dashSystem>()->dashActive);
        EXPECT_LT(dot(body->transform.forward(), ahead), -0.9f) << "where he said then, though he has let go since";
    }
    part<dashSystem>()->forgivesHands = false, seconds(1);
    tap(keyCode::Q), frames(lasts - 10);
    tap(keyCode::Q), seconds(0.3f);
    EXPECT_FALSE(part<dashSystem>()->dashActive);
}

/// At 144 frames a second some have no step of physics: the leap ahead had not begun yet, and came on top of the one back.
TEST_F(dashes, inTheAirGoWhereTheHandsSayInTheNextFrame) {
    playAt(144);
    makePlayer();
    for (int i = 0; i < 3; ++i) {
        seconds(1.5f);
        tap(keyCode::Space), seconds(0.1f + static_cast<float>(i) / 144);
        const float from = body->transform.position().z;
        hands.press(keyCode::Q), seconds(1 / 144.f);
        hold({keyCode::S}, 0.1f), hands.release(keyCode::Q), seconds(0.3f);
        EXPECT_LT(body->transform.position().z, from - 1.5f);
    }
}

/// He leapt through the air, and the ground stopped him at once.
TEST_F(dashes, comeThoughOneAsksInTheLastMomentOfAFall) {
    atAllRates([&] {
        makePlayer();
        seconds(0.5f);
        const auto leap = [&] { tap(keyCode::Space), seconds(0.2f); };
        int lasts = 0;
        for (leap(); !part<playerController>()->isPlayerOnGround(); ++lasts) frames(1);
        for (const int before : {1, 2, 3}) {
            seconds(1);
            const float from = body->transform.position().x;
            leap(), frames(lasts - before);
            hold({keyCode::D, keyCode::Q}, 0.1f), seconds(1);
            EXPECT_GT(body->transform.position().x, from + 2) << before;
        }
    });
}

/// What the wall had stopped was taken from him once more.
TEST_F(dashes, inTheAirGoNoFartherBackFromAWall) {
    makePlayer("character", R"({ "localPosition": [0, 5, 1], "boxCollider": { "size": [40, 10, 1] } })");
    tap(keyCode::V), seconds(1);
    for (const int later : {1, 4}) {
        hands.press(keyCode::W), seconds(1.5f);
        tap(keyCode::Space), seconds(0.05f);
        const float from = body->transform.position().z;
        hands.press(keyCode::Q), seconds(later / 60.f);
        hands.release(keyCode::W), hands.press(keyCode::S), seconds(0.4f);
        EXPECT_NEAR(from - body->transform.position().z, 3, 1) << later;
        hands.release(keyCode::S), hands.release(keyCode::Q);
    }
}

TEST_F(dashes, leadToALeapThoughOneAsksALittleBeforeTheyAreOver) {
    makePlayer();
    seconds(0.5f);
    const auto& acts = part<playerController>()->actionActive;
    tap(keyCode::Q);
    int lasts = 0;
    while (acts) frames(1), ++lasts;
    for (const int before : {8, 0}) {  // in the very frame after it the keys count again, too
        seconds(1.5f);
        tap(keyCode::Q), frames(lasts - before);
        ASSERT_EQ(acts, before > 0);
        tap(keyCode::Space), seconds(0.3f);
        EXPECT_GT(body->transform.position().y, 0.5f) << before;
    }
}

TEST_F(dashes, areHeardOnTheGroundAndInTheAir) {
    makePlayer();
    seconds(1.5f);
    const auto ofBody = body->get<soundSource>();
    ASSERT_FALSE(ofBody->isPlaying());
    tap(keyCode::Q);
    EXPECT_TRUE(ofBody->isPlaying());
    seconds(1.5f);
    tap(keyCode::Space);
    seconds(0.3f);
    ofBody->stop();  // the leap itself
    tap(keyCode::Q);
    EXPECT_TRUE(ofBody->isPlaying());
}

TEST_F(dashes, needBreath) {
    makePlayer();
    seconds(0.5f);
    part<staminaSystem>()->useStaminaAmountExternally(100);
    tap(keyCode::LeftControl);
    EXPECT_FALSE(part<playerController>()->isActionActive());
    seconds(3);
    tap(keyCode::LeftControl);
    EXPECT_TRUE(part<playerController>()->isActionActive());
}

TEST_F(dashes, pushWhoLooksThroughHisOwnEyes) {
    float ways[3] = {};
    int rate = 0;
    atAllRates([&] {
        makePlayer();
        part<playerCamera>()->changeCameraToThirdOrFirstView(true);
        seconds(1);
        const auto its = part<dashSystem>();
        const float speed = part<playerController>()->noAnimatorSpeed, from = body->transform.position().z;
        tap(keyCode::LeftControl);
        EXPECT_TRUE(its->dashActive && part<playerController>()->noAnimatorSpeed > speed);
        seconds(1);
        EXPECT_TRUE(!its->dashActive && part<playerController>()->noAnimatorSpeed == speed && !part<playerController>()->isPlayerRunning());
        ways[rate++] = body->transform.position().z - from;
    });
    EXPECT_GT(ways[0], 1);
    EXPECT_NEAR(ways[0], ways[2], 0.6f);
}

TEST_F(dashes, goToTheSideThatTheHandsSay) {
    using side = dashSystem::thirdPersonStrafeDashDirection;

    struct {
        vector2 input;
        bool diagonals;
        side result;
    } const cases[] = {{{0, 1}, true, side::forward}, {{1, 1}, true, side::forwardRight}, {{1, 1}, false, side::forward},
            {{1, 0}, true, side::right}, {{-1, 0}, false, side::left}, {{0, -1}, true, side::backward},
            {{-1, -1}, true, side::backwardLeft}, {{0, 0}, true, side::forward}};

    makePlayer();
    seconds(0.5f);
    const auto its = part<dashSystem>();
    part<playerController>()->activateStrafeMode();
    seconds(0.2f);
    for (const auto& each : cases) {
        its->letGo();
        its->useDashCoolDown = false;
        its->currentDashInfo->checkDiagonalInputInStrafeState = each.diagonals;
        part<playerActionSystem>()->stopAllActions();
        its->activateDashStateWithCustomDirection({each.input.x, each.input.y, 0});
        EXPECT_EQ(its->thirdPersonStrafeDashDirectionResult, each.result) << each.input.x << " " << each.input.y;
    }
    its->setDashEnabledState(false);
    its->activateDashStateWithCustomDirection({1, 0, 0});
    EXPECT_FALSE(its->dashActive) << "fighters of the game heed it, too";
}

/// No thumb pulls straight back: ten degrees beside it he went to the side, and from there at his foe.
TEST_F(dashes, goToTheNearestSideWhereAStickPoints) {
    hands.connectGamepad();
    makePlayer();
    part<playerController>()->activateOrDeactivateStrafeMode(true);
    seconds(0.5f);
    const std::pair<vector2, std::string> ways[] = {{{0.4f, 0.9f}, "Roll"}, {{0.9f, 0.4f}, "Dodge Right"}, {{-0.9f, 0.4f}, "Dodge Left"},
            {{0.4f, -0.9f}, "Dodge Back"}, {{-0.4f, -0.9f}, "Dodge Back"}};
    for (const auto& [way, act] : ways) {
        hands.setAxis("Horizontal X1", way.x), hands.setAxis("Vertical Y1", way.y), frames(3);
        hands.tap(gamepadButton(1, 5)), seconds(0.2f);
        EXPECT_EQ(part<playerController>()->getCurrentActionName(), act) << way.x << " " << way.y;
        hands.setAxis("Horizontal X1", 0), hands.setAxis("Vertical Y1", 0), seconds(1.5f);
    }
}

TEST_F(dashes, cutWhateverTheHandsDo) {
    makePlayer("armedPlayer");
    seconds(0.5f);
    const auto who = part<playerController>();
    const auto fists = part<closeCombatSystem>();
    const std::pair<keyCode, std::string> ways[] = {
            {keyCode::W, "Roll"}, {keyCode::S, "Dodge Back"}, {keyCode::D, "Dodge Right"}, {keyCode::A, "Dodge Left"}};
    who->activateOrDeactivateStrafeMode(true);
    for (const auto& [key, way] : ways)
        for (const std::string act : {"Load Weapon", "Cast Ember", "Load Arrow", "Axe Chop", ""}) {
            SCOPED_TRACE(way + " in " + act);
            act.empty() ? fists->inputAttack("Punches") : who->activateCustomAction(act);
            seconds(0.2f);
            EXPECT_EQ(who->getCurrentActionName(), act);
            EXPECT_EQ(fists->isAttackInProcess(), act.empty());
            hands.press(key), tap(keyCode::LeftControl);
            seconds(0.1f);
            hands.release(key);
            EXPECT_EQ(who->getCurrentActionName(), way);
            EXPECT_FALSE(fists->isAttackInProcess());
            seconds(2);
        }
}
