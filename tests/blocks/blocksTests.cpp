#include "blocks/assignMissing.h"
#include "blocks/easedMove.h"
#include "blocks/exclusiveChoice.h"
#include "blocks/holdList.h"
#include "blocks/iconDrag.h"
#include "blocks/occupants.h"
#include "blocks/runTimedEvents.h"
#include "blocks/timestamp.h"
#include "platform/input/scriptedInput.h"
#include "platform/physics/collider.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/testScene.h"

using blocks = testScene;

TEST_F(blocks, whatManyHoldIsFreeAfterTheLast) {
    enum class thing { legs, view };
    holdList<thing> held;
    const auto menu = world().create("menu"), act = world().create("act");
    held.hold(thing::legs, menu);
    held.hold(thing::legs, menu);  // twice is once
    held.hold(thing::legs, act);
    held.letGo(thing::legs, menu);
    EXPECT_TRUE(held.isHeld(thing::legs));
    EXPECT_FALSE(held.isHeld(thing::view));
    held.letGoAll(act);
    EXPECT_FALSE(held.isHeld(thing::legs));
    held.hold(thing::view, menu);
    world().destroyNow(menu);
    EXPECT_FALSE(held.isHeld(thing::view));
}

TEST_F(blocks, aHeldNumberIsThatOfTheNewestHolder) {
    enum class thing { weight, width };
    holdList<thing> held;
    const auto sail = world().create("sail"), bow = world().create("bow");
    held.hold(thing::weight, sail, 3);
    held.hold(thing::weight, bow, 1);
    EXPECT_EQ(held.value(thing::weight, 9), 1);
    EXPECT_EQ(held.value(thing::width, 9), 9);
    held.hold(thing::weight, sail, 4);
    EXPECT_EQ(held.value(thing::weight, 9), 4);
    world().destroyNow(sail);
    EXPECT_EQ(held.value(thing::weight, 9), 1);
    held.letGo(thing::weight, bow);
    EXPECT_EQ(held.value(thing::weight, 9), 9);
}

TEST_F(blocks, aBodyIsInsideUntilItsLastColliderHasLeft) {
    const auto body =
            build(R"({ "name": "body", "rigidBody": {}, "boxCollider": {}, "children": [ { "name": "foot", "sphereCollider": {} } ] })");
    const auto trunk = body->get<collider>(), foot = body->transform.child(0)->object().get<collider>();
    occupants inside;
    EXPECT_TRUE(inside.enter(foot));
    EXPECT_FALSE(inside.enter(trunk));
    EXPECT_FALSE(inside.leave(foot));
    EXPECT_TRUE(inside.removeInactive().empty());
    EXPECT_TRUE(inside.leave(trunk));
    EXPECT_TRUE(inside.empty());
    inside.enter(trunk);
    inside.enter(foot);
    foot->object().setActive(false);
    EXPECT_TRUE(inside.removeInactive().empty());
    body->setActive(false);
    EXPECT_EQ(inside.removeInactive(), std::vector{body});
    EXPECT_TRUE(inside.removeInactive().empty());
}

TEST_F(blocks, whoWasSwitchedOffAndOnElsewhereIsInsideNoMore) {
    const auto body = build(R"({ "name": "body", "rigidBody": {}, "boxCollider": {} })");
    const auto trunk = body->get<collider>();
    occupants inside;
    inside.enter(trunk);
    trunk->setEnabled(false);
    trunk->setEnabled(true);
    EXPECT_FALSE(inside.enter(trunk));  // it was told anew, so it is still here
    body->setActive(false);
    body->setActive(true);
    EXPECT_TRUE(inside.enter(trunk)) << "what it did here has ended";
    EXPECT_TRUE(inside.removeInactive().empty());
    body->setActive(false);
    body->setActive(true);
    EXPECT_TRUE(inside.removeInactive().empty()) << "the physics has not looked yet";
    frames(1);
    EXPECT_EQ(inside.removeInactive(), std::vector{body});
    EXPECT_TRUE(inside.enter(trunk));
}

/// He was healed, hidden or carried along wherever he went.
TEST_F(blocks, nobodyIsInsideAZoneThatIsOff) {
    const auto
            body = build(
                    R"([ { "name": "body", "rigidBody": {}, "boxCollider": {} }, { "name": "zone", "boxCollider": { "isTrigger": true } } ])"),
            zone = world().find("zone");
    occupants inside;
    inside.enter(body->get<collider>());
    EXPECT_TRUE(inside.removeInactive(&*zone).empty());
    zone->get<collider>()->setEnabled(false);
    EXPECT_EQ(inside.removeInactive(&*zone), std::vector{body});
}

TEST_F(blocks, oneEntryHoldsWhateverOthersAskForMeanwhile) {
    struct mood {
        std::string Name;
        bool holds = false;
    };

    const std::vector<shared<mood>> moods{
            std::make_shared<mood>("calm"), std::make_shared<mood>("dizzy"), std::make_shared<mood>("stunned")};
    exclusiveChoice present;
    std::string heard;
    std::function<void(int)> choose;
    const auto tell = [&](const mood& m, const char* what) {
        heard += m.Name + what;
        if (heard.ends_with("dizzy- ")) choose(0);  // who is no longer dizzy would be calm
        if (heard.ends_with("calm+ ")) choose(1);   // and nobody may be calm
    };
    choose = [&](int i) {
        if (present.isFreeToChoose())
            present.choose(
                    moods, moods[i], &mood::holds,
                    [&](mood& m, bool held) {
                        if (held) tell(m, "- ");
                    },
                    [&] { tell(*moods[i], "+ "); });
    };
    for (const auto& [chosen, expected, holding] :
            {std::tuple{1, "dizzy+ ", 1}, {2, "dizzy- stunned+ ", 2}, {0, "calm+ calm- dizzy+ stunned- ", 1}}) {
        choose(chosen);
        EXPECT_EQ(std::exchange(heard, ""), expected);
        for (int i = 0; i < 3; ++i) EXPECT_EQ(moods[i]->holds, i == holding) << chosen;
    }
}

TEST_F(blocks, anEndThatFailsKeepsNobodyFromChoosing) {
    struct mood {
        std::string Name;
        bool holds = false;
    };

    const std::vector<shared<mood>> moods{std::make_shared<mood>("calm"), std::make_shared<mood>("dizzy")};
    exclusiveChoice present;
    EXPECT_ANY_THROW(present.choose(moods, moods[1], &mood::holds, [](mood&, bool) { throw std::runtime_error("failed"); }));
    EXPECT_TRUE(present.isFreeToChoose());
}

TEST_F(blocks, marksAreHeardInTheOrderOfTheirTimes) {
    struct mark {
        float delayToActivate;
        bool eventTriggered = false;
    };

    const std::vector<shared<mark>> marks{std::make_shared<mark>(0.11f), std::make_shared<mark>(0.102f), std::make_shared<mark>(0.3f)};
    const auto who = build(R"({ "name": "who", "boxCollider": {} })")->get<collider>();
    routineSlot slot;
    std::vector<float> heard;
    slot = runTimedEvents(*who, marks, false, [&](mark& m) {
        heard.push_back(m.delayToActivate);
        return true;
    });
    playAt(30);
    seconds(0.5f);
    EXPECT_EQ(heard, (std::vector{0.102f, 0.11f, 0.3f}));
}

TEST_F(blocks, whatDataLeavesEmptyIsFilled) {
    const auto crate = build(R"([ { "name": "crate", "rigidBody": {}, "boxCollider": {} }, { "name": "other", "rigidBody": {} } ])");
    ref<rigidBody> body, set = world().roots()[1]->object().get<rigidBody>(), found;
    ref<collider> shape;
    assignMissing(*crate, body, shape, set);
    assignMissingFromScene(found);
    EXPECT_EQ(body, crate->get<rigidBody>());
    EXPECT_EQ(shape, crate->get<collider>());
    EXPECT_EQ(&set->object(), &world().roots()[1]->object());
    EXPECT_EQ(found, body);
}

TEST_F(blocks, timeIsAsExactAfterHours) {
    gameTime().time += 3600 * 100;
    timestamp last;
    EXPECT_TRUE(last.hasElapsed(1e6)) << "what never was delays nothing, not even at the start";
    last.setToNow();
    atAllRates([&] {
        last.setToNow();
        seconds(0.5f);
        EXPECT_NEAR(last.elapsed(), 0.5, 1e-6);
        EXPECT_TRUE(last.hasElapsed(0.49));
        EXPECT_FALSE(last.hasElapsed(0.51));
    });
}

TEST_F(blocks, aGlideGetsAsFarAtAnyFrameRateAndWaitsInAPause) {
    for (const float rate : {30.f, 60.f, 144.f}) {
        float place = 0;
        easedMove way = easedMove::atSpeed(10, 5);
        const auto go = [&](float time) {
            for (int i = 0; i < roundToInt(time * rate); ++i) place = lerp(place, 10.f, way.nextLerpFactor(1 / rate));
        };
        go(1 / 6.f);
        EXPECT_NEAR(place, 3.8f, 0.2f) << rate;
        EXPECT_EQ(way.nextLerpFactor(0), 0);
        go(2);
        EXPECT_EQ(place, 10) << rate;
    }
    EXPECT_EQ(easedMove::atSpeed(10, 0).nextLerpFactor(0), 1);
}

TEST_F(blocks, anIconFollowsTheMouseFromItsFirstMovement) {
    scriptedInput hands;
    iconDrag drag;
    float shownAt = 0;
    const auto dragTo = [&](float x) {
        hands.placeMouse({x, 100});
        frames(1);
        drag.update(
                now(), 0.5f, [](const auto&) { return true; }, [&](vector2 pixels) { shownAt = pixels.x; }, [](const auto&, bool) {});
    };
    hands.placeMouse({100, 100});
    hands.press(keyCode::Mouse0);
    for (const float x : {100.f, 200.f, 300.f, 400.f}) dragTo(x);
    EXPECT_EQ(shownAt, 400);
}
