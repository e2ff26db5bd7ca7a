#include "abilities/abilities/playerAbilitiesSystem.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "devices/puzzles/accessTerminal.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/input/scriptedInput.h"
#include "platform/scene/loading.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiText.h"
#include "save/saveGameSystem.h"
#include "tests/support/testScene.h"
#include "ui/menuPause.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "weapons/manager/playerWeaponsManager.h"
#include "world/missions/objectiveLogSystem.h"

/// Plays the valley through, by keys wherever it takes no skill.
class valley : public testScene {
protected:
    void enter() {
        loadScene(findOrListScene("valley"));
        seconds(1);
        body = world().find("players/Player 1/body");
        body->get<health>()->setInvincibleState(true);
    }

    std::string task() { return world().find("story/screen/task/text")->get<uiText>()->text; }

    /// As they stand on the screen, where a long list hides its end.
    std::string missions() {
        auto tasks = world().find("players/Player 1/body")->get<objectiveLogSystem>()->objectiveSlotInfoList;
        std::ranges::sort(tasks, {}, [](const auto& its) { return its->objectiveSlotSceneObject->transform.siblingIndex(); });
        std::string all;
        for (const auto& its : tasks)
            all += its->objectiveName + (its->missionComplete ? " done, " : its->missionInProcess ? ", " : " left, ");
        return all;
    }

    playerCamera& view() { return *body->get<playerController>()->playerCameraManager; }

    vector3 place() { return body->transform.position(); }

    void goTo(vector3 where, float facing = 0) {
        gameManager::teleport(body, where, rotation::fromEuler(0, facing, 0));
        view().resetCameraRotation();
        seconds(0.5f);
    }

    void use(float wait = 1) { hands.tap(keyCode::E), seconds(wait); }

    /// Holds these keys until it is so.
    template <class F>
    void until(std::initializer_list<keyCode> keys, F isSo, float most = 30) {
        for (const keyCode k : keys) hands.press(k);
        for (float time = 0; time < most && !isSo(); time += 0.1f) seconds(0.1f);
        for (const keyCode k : keys) hands.release(k);
        EXPECT_TRUE(isSo()) << task();
    }

    ref<vehicleHUDManager> rides(const char* what) { return world().find(what)->get<vehicleHUDManager>(); }

    // Its acts
    void talk() {
        EXPECT_THAT(task(), testing::HasSubstr("old woman"));
        goTo({1.4f, 0.05f, 12.6f});
        use();
        EXPECT_THAT(task(), testing::HasSubstr("old woman")) << "she has not said it yet";
        hands.tap(keyCode::Alpha1), seconds(1);
        for (int i = 0; i < 6 && task().find("car") == std::string::npos; ++i) use();
        EXPECT_THAT(task(), testing::HasSubstr("car"));
        use();
    }

    void drive() {
        goTo({-1.6f, 0.05f, 34});
        use();
        ASSERT_EQ(rides("village/car/body")->getCurrentDriver(), body);
        until({keyCode::W}, [&] { return place().z > 195; });  // and stops before what stands at the gorge
        until({keyCode::Space}, [&] { return length(rides("village/car/body")->currentVehicleVelocity()) < 0.5f; });
        use(2);
        EXPECT_FALSE(body->get<playerController>()->isPlayerDriving());
    }

    void flyOver() {
        goTo({1.6f, 0.05f, 244});
        EXPECT_THAT(task(), testing::HasSubstr("hover bike"));
        use();
        ASSERT_EQ(rides("road/flyer/body")->getCurrentDriver(), body);
        until({keyCode::Space}, [&] { return place().y > 4; });
        EXPECT_GT(world().find("story/goal")->transform.position().z, 290) << "the light shows him where to fly";
        until({keyCode::W}, [&] { return place().z > 294; });
        EXPECT_THAT(task(), testing::HasSubstr("stone"));
        until({keyCode::C}, [&] { return place().y < 1.6f; });
        seconds(1), use();
        EXPECT_FALSE(body->get<playerController>()->isPlayerDriving());
    }

    void learnAndClimb() {
        goTo({-2.6f, 0.05f, 294.9f});
        EXPECT_THAT(task(), testing::HasSubstr("leap"));
        goTo({1.7f, 0.05f, 312});
        use(1.5f);
        for (const keyCode digit : {keyCode::Alpha1, keyCode::Alpha4, keyCode::Alpha7, keyCode::Alpha9}) hands.tap(digit), seconds(0.3f);
        seconds(3);
        until(
                {}, [&] { return world().find("far/tower/house/door/leaf")->transform.position().y < 0; }, 5);
        EXPECT_THAT(task(), testing::HasSubstr("lift"));
        goTo({0.5f, 0.05f, 314.3f});  // before the lift, beside its button
        use();
        until(
                {keyCode::W}, [&] { return place().z > 316; }, 3);
        use();
        until(
                {}, [&] { return place().y > 11.8f; }, 12);
        seconds(2);
    }

    void leapToTheMoon() {
        goTo({0, 12.1f, 321});
        EXPECT_THAT(task(), testing::HasSubstr("islet"));
        view().setLookAngleValue({0, 8});
        hands.press(keyCode::B), seconds(0.8f);
        hands.release(keyCode::B), seconds(2);
        EXPECT_GT(place().z, 331) << "he has leapt";
        goTo({0.8f, 12.3f, 336});
        until({keyCode::W}, [&] { return distance(place(), {0, 22, 356}) < 8.5f; });
        seconds(2);
        EXPECT_THAT(task(), testing::HasSubstr("moon"));
        until(
                {keyCode::W}, [&] { return world().find("story/screen/end")->isActiveInScene(); }, 25);
        EXPECT_TRUE(world().find("far/moon/lantern/light")->isActiveInScene());
    }

    ref<sceneObject> body;
    scriptedInput hands;
};

TEST_F(valley, leadsFromTheVillageToTheMoon) {
    for (const float rate : {50.f, 30.f, 60.f, 144.f}) {
        SCOPED_TRACE(toText(rate) + " frames a second");
        playAt(rate);
        enter();
        talk(), drive(), flyOver(), learnAndClimb(), leapToTheMoon();
        if (HasFailure()) return;
    }
}

/// Who does what he is told to has been saved at each stage, on foot and at the wheel.
TEST_F(valley, savesWhoFollowsItsTasks) {
    enter();
    const auto saves = [] { return world().first<gameManager>()->savedDates.size(); };
    const auto walkTo = [&](float z) { until({keyCode::W}, [&] { return place().z > z; }); };
    talk();
    goTo({1.4f, 0.05f, 15}, -9);
    walkTo(31);
    EXPECT_EQ(saves(), 1u) << "before the car";
    goTo({-1.6f, 0.05f, 34});
    use();
    until({keyCode::W}, [&] { return place().z > 215; });
    until({keyCode::Space}, [&] { return length(rides("village/car/body")->currentVehicleVelocity()) < 0.5f; });
    until({keyCode::W}, [&] { return place().z > 239; });
    EXPECT_EQ(saves(), 2u) << "at the wheel, before the gorge";
    until({keyCode::Space}, [&] { return length(rides("village/car/body")->currentVehicleVelocity()) < 0.5f; });
    use(2);
    goTo({0.5f, 0.05f, 297});
    walkTo(302);
    EXPECT_EQ(saves(), 3u) << "beyond it";
}

TEST_F(valley, whatIsToDoStandsAmongHisMissionsOnce) {
    enter();
    talk(), seconds(0.5f);
    for (const bool isLoaded : {false, true}) {
        if (isLoaded) {
            world().first<gameManager>()->saveGameWhenReturningHomeMenu();
            loadScene(findOrListScene("home")), seconds(0.5f);
            world().first<saveGameSystem>()->continueGame(), seconds(1);
        }
        EXPECT_EQ(missions(), "The old stone, The lantern, The old woman done, ");
    }
}

/// Earlier versions didn't keep that he had talked to her: he had her before him to the end, and no lantern.
TEST_F(valley, whoWasSavedBeyondTheCarByAnEarlierVersionHasTheLanternToLight) {
    for (const vector3 there : {vector3{-4, 0.05f, 240}, {-2.6f, 0.05f, 296}, {0, 12.1f, 320.6f}}) {
        enter();
        goTo(there), seconds(0.5f);
        EXPECT_THAT(missions(), testing::AllOf(testing::HasSubstr("The lantern, "), testing::HasSubstr("The old woman done, "))) << there.z;
    }
}

/// Whoever kept to the net flew past its end, and out of the world.
TEST_F(valley, turnsBackWhoFliesOnAlongTheNetAndSaysSo) {
    enter();
    goTo({1.6f, 0.05f, 244});
    use();
    until({keyCode::Space}, [&] { return place().y > 4; });
    until({keyCode::A}, [&] { return place().x < -31; });
    const auto message = world().find("players/Player 1/hud/message");
    until({keyCode::A, keyCode::W}, [&] { return message->isActiveInScene(); });
    EXPECT_EQ(world().find("players/Player 1/hud/message/text")->get<uiText>()->text(), "No bike flies to the tower");
    for (const keyCode k : {keyCode::A, keyCode::W}) hands.press(k);
    for (int i = 0; i < 30; ++i) {
        seconds(0.5f);
        EXPECT_LT(std::fabs(place().x), 33);
    }
    for (const keyCode k : {keyCode::A, keyCode::W}) hands.release(k);
}

TEST_F(valley, hasRoomForTwo) {
    loadScene(findOrListScene("valleyForTwo"));
    seconds(1);
    for (const char* who : {"players/Player 1/body", "players/Player 2/body"}) {
        body = world().find(who);
        goTo({-2.6f, 0.05f, 294.9f});
        goTo({0, 0.05f, 290});
        EXPECT_TRUE(body->get<playerAbilitiesSystem>()->getAbilityByName("Teleport")->abilityEnabled) << who;
    }
    const auto car = rides("village/car/body");
    for (const char* who : {"players/Player 1/body", "players/Player 2/body"}) {
        body = world().find(who);
        goTo({-1.6f, 0.05f, 34});
        car->setCurrentPassenger(body), car->activateDevice(), seconds(1);
    }
    EXPECT_TRUE(car->getIKDrivingSystem()->getPassengerSceneObjectList().size() == 2);
}

/// Who is ahead changes nothing for who is behind.
TEST_F(valley, tellsEachOfTwoWhatIsToDoWhereHeIs) {
    loadScene(findOrListScene("valleyForTwo"));
    seconds(1);
    const auto task = [](const char* guide) { return world().find(std::string(guide) + "/screen/task/text")->get<uiText>()->text(); };
    const auto goes = [&](const char* who, vector3 where) { body = world().find(std::string("players/") + who + "/body"), goTo(where); };
    const auto rideWith = [&](const char* what) {
        const auto ride = rides(what);
        ride->setCurrentPassenger(body), ride->activateDevice(), seconds(1);
        return ride;
    };
    goes("Player 1", {0, 0.05f, 236});
    goes("Player 2", {-2.6f, 0.05f, 294.9f});
    EXPECT_THAT(task("story"), testing::HasSubstr("hover bike"));
    EXPECT_THAT(task("guideOfSecond"), testing::HasSubstr("leap"));
    goes("Player 1", {1.6f, 0.05f, 244});
    const auto flyer = rideWith("road/flyer/body");
    ASSERT_EQ(flyer->getCurrentDriver(), body);
    flyer->object().transform.setPosition({3, 8, 294});
    seconds(0.5f);
    EXPECT_THAT(task("story"), testing::HasSubstr("stone"));
    EXPECT_THAT(task("guideOfSecond"), testing::HasSubstr("leap"));
    EXPECT_GT(distance(world().find("story/goal")->transform.position(), world().find("guideOfSecond/goal")->transform.position()), 5);
}

TEST_F(valley, whatOneOfTwoDrivesIntoTheGorgeChangesNoTaskOfTheOther) {
    loadScene(findOrListScene("valleyForTwo"));
    seconds(1);
    world().find("village/car/body")->transform.setPosition({10, -7, 268});
    seconds(3);
    EXPECT_THAT(task(), testing::HasSubstr("old woman"));
}

TEST_F(valley, whoOfTwoTalksLateSendsNobodyBack) {
    loadScene(findOrListScene("valleyForTwo"));
    seconds(1);
    body = world().find("players/Player 2/body");
    goTo({0, 0.05f, 34}), goTo({0, 0.05f, 236});
    body = world().find("players/Player 1/body");
    talk();
    EXPECT_THAT(world().find("guideOfSecond/screen/task/text")->get<uiText>()->text(), testing::HasSubstr("hover bike"));
}

/// He stood a step behind it, or where he had just got off, pressed the key he was told, and nothing happened.
TEST_F(valley, letsOneIntoItsVehiclesFromAStepAway) {
    enter();
    for (const auto& [what, aStepAway] :
            {std::pair{"village/car/body", vector3{0.2f, 0.05f, 31.1f}}, std::pair{"road/flyer/body", vector3{2, 0.05f, 243}}}) {
        goTo(aStepAway);
        for (const bool isOn : {true, false, true, false}) {
            use(2);
            EXPECT_EQ(rides(what)->getCurrentDriver() == body, isOn) << what;
        }
    }
}

/// The other one may have taken the car.
TEST_F(valley, whoOfTwoWalksDownTheRoadIsToldToFollowIt) {
    loadScene(findOrListScene("valleyForTwo"));
    seconds(1);
    for (const auto& [who, guide] : {std::pair{"Player 1", "story"}, {"Player 2", "guideOfSecond"}}) {
        body = world().find(std::string("players/") + who + "/body");
        goTo({0, 0.05f, 58});
        EXPECT_THAT(world().find(std::string(guide) + "/screen/task/text")->get<uiText>()->text(), testing::HasSubstr("Follow the road"))
                << who;
    }
}

/// He read the car's buttons at the gorge, and both lights stood over the same bike.
TEST_F(valley, theSecondOfTwoIsToldHowToFlyABikeOfHisOwn) {
    loadScene(findOrListScene("valleyForTwo"));
    seconds(1);
    body = world().find("players/Player 2/body");
    goTo({0, 0.05f, 236});
    EXPECT_THAT(world().find("guideOfSecond/screen/hints/onFoot/gamepad")->get<uiText>()->text(), testing::HasSubstr("rise"));
    EXPECT_LT(distance(world().find("guideOfSecond/goal")->transform.position(), world().find("road/another/body")->transform.position()),
            1);
}

TEST_F(valley, itsLanternIsHeardAsItLights) {
    loadScene(findOrListScene("valley"));
    seconds(0.5f);
    const auto light = world().find("far/moon/lantern/light");
    light->setActive(true);
    seconds(0.1f);
    EXPECT_TRUE(light->get<soundSource>()->isPlaying());
}

TEST_F(valley, theFirstAtTheLanternWaitsForTheOther) {
    for (const bool comes : {true, false}) {
        loadScene(findOrListScene("valleyForTwo"));
        seconds(0.5f);
        const auto isOver = [] { return world().find("story/screen/end")->isActiveInScene(); };
        const auto goes = [&](const char* who) { body = world().find(who), goTo({0, 27.4f, 360.5f}); };  // a few steps before it
        goes("players/Player 1/body");
        seconds(5);
        EXPECT_FALSE(isOver());
        EXPECT_TRUE(world().find("far/moon/lantern/light")->isActiveInScene());
        if (comes) goes("players/Player 2/body"), seconds(3);
        else {
            seconds(235);
            EXPECT_FALSE(isOver()) << "a beginner may need four minutes from the gorge";
            seconds(70);
        }
        EXPECT_TRUE(isOver());
        if (comes) EXPECT_TRUE(world().find("story/end")->get<soundSource>()->isPlaying());
        EXPECT_TRUE(world().find("story/ending")->isActiveInScene() && !world().find("story/music")->isActiveInScene());
    }
}

/// Who dies at the lantern begins again on the islet.
TEST_F(valley, whoComesBackToTheLanternIsToldToWaitAgain) {
    for (const auto& [who, other, guide] : {std::tuple{"Player 1", "Player 2", "story"}, {"Player 2", "Player 1", "guideOfSecond"}}) {
        loadScene(findOrListScene("valleyForTwo"));
        seconds(0.5f);
        const auto his = world().find(std::string("players/") + who + "/body"),
                   friends = world().find(std::string("players/") + other + "/body");
        const auto goes = [&](ref<sceneObject> player, vector3 where) { body = player, goTo(where), seconds(1); };
        const auto isTold = [&](const char* what) {
            EXPECT_THAT(world().find(std::string(guide) + "/screen/task/text")->get<uiText>()->text(), testing::HasSubstr(what)) << who;
        };
        constexpr vector3 lantern{0, 27.4f, 360.5f};
        goes(his, lantern), isTold("Wait here");
        goes(his, {0, 12.2f, 334.6f}), isTold("yellow pad");
        goes(his, lantern), isTold("Wait here");
        goes(friends, lantern), isTold("The lantern burns!");
        EXPECT_THAT(world().find(std::string(guide) + "/screen/task/text")->get<uiText>()->text(), testing::Not(testing::HasSubstr("Wait")))
                << who;
    }
}

TEST_F(valley, goesOnFromEachRingWithWhatIsToDoThere) {
    enter();
    const auto goesOnAt = [this](vector3 ring, const char* what) {
        seconds(0.5f);
        world().find("menu/first/entries/continue")->get<uiButton>()->click();
        seconds(1.5f);
        ASSERT_EQ(currentSceneIndex(), findOrListScene("valley"));
        body = world().find("players/Player 1/body");
        EXPECT_LT(distance(place(), ring), 2.5f);
        EXPECT_THAT(task(), testing::HasSubstr(what));
    };
    talk(), goTo({-4, 0.05f, 8});
    world().first<menuPause>()->confirmGoToHomeMenu();  // what closing the window saves, too
    goesOnAt({-4, 0.05f, 8}, "car");
    const std::pair<vector3, const char*> rings[] = {
            {{-4, 0.05f, 29}, "car"}, {{-4, 0.05f, 240}, "hover bike"}, {{0, 0.05f, 300}, "stone"}, {{0, 12.1f, 320.6f}, "islet"}};
    for (const auto& [ring, what] : rings) {
        SCOPED_TRACE(what);
        goTo(ring);
        seconds(1);
        loadScene(findOrListScene("home"));  // as if the game had been killed
        goesOnAt(ring, what);
    }
    leapToTheMoon();
    world().first<menuPause>()->confirmGoToHomeMenu();
    goesOnAt(rings[3].first, "islet");
}

TEST_F(valley, whoOfTwoIsBehindTakesNothingBack) {
    for (const auto& [where, ahead, behind] : {std::tuple{"valleyForTwo", 300.f, 29.f}, {"arenaForTwo", 88.f, 13.f}}) {
        SCOPED_TRACE(where);
        loadScene(findOrListScene(where));
        seconds(1.5f);
        for (const auto& [who, z] : {std::pair{"Player 2", ahead}, {"Player 1", behind}}) {
            body = world().find(std::string("players/") + who + "/body");
            goTo({0, 0.05f, z}), seconds(1);
        }
        loadScene(findOrListScene("home"));
        seconds(0.5f);
        world().find("menu/first/entries/continue")->get<uiButton>()->click();
        seconds(1.5f);
        for (const char* who : {"players/Player 1/body", "players/Player 2/body"})
            EXPECT_NEAR(world().find(who)->transform.position().z, ahead, 2.5f) << who;
    }
}

TEST_F(valley, aBikeThatFallsWithoutItsRiderChangesNoTask) {
    enter();
    goTo({0, 0.05f, 292});
    ASSERT_THAT(task(), testing::HasSubstr("stone"));
    for (const char* bike : {"road/flyer/body", "road/another/body"}) {
        transform& its = world().find(bike)->transform;
        its.setPosition({0, -6, 262});
        seconds(4);
        EXPECT_GT(its.position().y, -1) << bike << " is back where it is looked for";
        EXPECT_THAT(task(), testing::HasSubstr("stone")) << bike;
    }
}

TEST_F(valley, aBikeThatFliesOnWithoutItsRiderChangesNoTask) {
    enter();
    goTo({0, 0.05f, 236});
    ASSERT_THAT(task(), testing::HasSubstr("hover bike"));
    world().find("road/flyer/body")->transform.setPosition({3, 6, 294});
    seconds(1);
    EXPECT_THAT(task(), testing::HasSubstr("hover bike")) << "he still stands before the gorge";
}

TEST_F(valley, bikesThatFlyTooFarStandBesideEachOther) {
    enter();
    transform& one = world().find("road/flyer/body")->transform;
    transform& other = world().find("road/another/body")->transform;
    one.setPosition({-2, 6, 318}), other.setPosition({2, 6, 318});
    seconds(2);
    for (const transform* its : {&one, &other}) EXPECT_TRUE(its->position().z < 312 && its->position().y < 1.5f && its->up().y > 0.9f);
    EXPECT_GT(distance(one.position(), other.position()), 3);
}

TEST_F(valley, atItsEndTheWholeJourneyBeginsAgain) {
    for (const auto& [end, beginning] : {std::pair{"valley", "arena"}, {"valleyForTwo", "arenaForTwo"}}) {
        loadScene(findOrListScene(end));
        seconds(0.5f);
        world().find("story/screen/end/entries/again")->get<uiButton>()->click();
        seconds(0.5f);
        EXPECT_EQ(currentSceneIndex(), findOrListScene(beginning)) << "not at the last ring";
    }
}

TEST_F(valley, whoFallsIntoTheGorgeStandsBeforeItAgain) {
    enter();
    goTo({0, 0.05f, 236});
    until({keyCode::W}, [&] { return place().y < -3; });
    seconds(4);
    EXPECT_GT(place().y, -0.1f);
    EXPECT_LT(place().z, 250);
}

TEST_F(valley, whoGetsOffOverTheGorgeFindsHisHoverBikeBeforeIt) {
    enter();
    goTo({1.6f, 0.05f, 244}), use();
    until(
            {keyCode::W, keyCode::Space}, [&] { return place().z > 275; }, 8);
    use(4);
    EXPECT_LT(place().z, 250);
    EXPECT_LT(world().find("road/flyer/body")->transform.position().z, 250) << "it flew on without him: twice, and nothing led over";
}

TEST_F(valley, whoFliesPastTheStoneIsToldToTurnBack) {
    enter();
    goTo({1.6f, 0.05f, 244}), use();
    const auto ride = rides("road/flyer/body");
    ASSERT_EQ(ride->getCurrentDriver(), body);
    for (const auto& [z, told] : {std::pair{330.f, "Turn back"}, {297.f, "touch the old stone"}}) {
        gameManager::teleport(&ride->object(), {12, 30, z}, {});
        seconds(0.3f);
        EXPECT_THAT(task(), testing::HasSubstr(told));
        EXPECT_LT(ride->object().transform.position().z, 312) << "the tower and the moon are for who goes on foot";
    }
}

TEST_F(valley, whoFliesOnPastTheStoneSeesItBeforeHim) {
    enter();
    goTo({1.6f, 0.05f, 244}), use();
    gameManager::teleport(&rides("road/flyer/body")->object(), {3, 24, 296}, {});
    until(
            {keyCode::W}, [&] { return place().y < 3; }, 5);
    EXPECT_THAT(task(), testing::HasSubstr("Turn back"));
    EXPECT_LT(view().mainCamera->object().transform.forward().z, -0.9f);
}

TEST_F(valley, whoFliesStraightAheadCrossesTheGorge) {
    enter();
    goTo({1.6f, 0.05f, 244}), use();
    until(
            {keyCode::W}, [&] { return place().z > 290; }, 8);
    EXPECT_NEAR(place().x, 3, 0.5f) << "no post in his way";
}

TEST_F(valley, whoDrivesIntoTheGorgeStandsBeforeItWithWhatHeDrives) {
    for (const auto& [what, beside] :
            {std::pair{"village/car/body", vector3{-1.6f, 0.05f, 34}}, std::pair{"road/flyer/body", vector3{1.6f, 0.05f, 244}}}) {
        SCOPED_TRACE(what);
        enter();
        goTo(beside), use();
        const auto ride = rides(what);
        ASSERT_EQ(ride->getCurrentDriver(), body);
        gameManager::teleport(&ride->object(), {0, -4, 270}, rotation::fromEuler(40, 0, 30));
        until(
                {keyCode::C}, [&] { return ride->object().transform.position().z < 250; }, 8);
        seconds(2);
        EXPECT_EQ(ride->getCurrentDriver(), body);
        EXPECT_GT(place().y, -0.1f);
        EXPECT_GT(ride->object().transform.up().y, 0.9f);
        EXPECT_THAT(task(), testing::HasSubstr("hover bike"));
    }
}

TEST_F(valley, nobodyLeapsThroughTheHousesClosedDoor) {
    enter();
    goTo({-2.6f, 0.05f, 294.9f});
    EXPECT_THAT(task(), testing::HasSubstr("leap"));
    goTo({0.5f, 0.05f, 312.5f});
    hands.press(keyCode::B), seconds(0.6f), hands.release(keyCode::B), seconds(2);
    EXPECT_LT(place().z, 313.4f);
    goTo({0, 12.1f, 320.7f});
    view().setLookAngleValue({0, 10}), seconds(0.3f);
    hands.press(keyCode::B), seconds(0.6f), hands.release(keyCode::B), seconds(2);
    EXPECT_THAT(task(), testing::HasSubstr("pad")) << "but over to the islet";
}

TEST_F(valley, whoFallsOffTheIsletIsSentToTheLift) {
    enter();
    goTo({0, 12.1f, 321});
    EXPECT_THAT(task(), testing::HasSubstr("islet"));
    for (const vector3 below : {vector3{5, 0.1f, 336}, {8, 0.1f, 321}, {-2, 0.1f, 312}}) {
        goTo(below);
        EXPECT_THAT(task(), testing::HasSubstr("lift")) << below.z;
        goTo({0, 12.1f, 321});
        EXPECT_THAT(task(), testing::HasSubstr("islet"));
    }
}

/// He had unlearnt to leap, and was sent to a pad high above him.
TEST_F(valley, whoContinuesOnTheIsletMayFallOffIt) {
    enter();
    goTo({0, 12.2f, 334.6f});
    EXPECT_THAT(task(), testing::HasSubstr("pad"));
    EXPECT_TRUE(body->get<playerAbilitiesSystem>()->getAbilityByName("Teleport")->abilityEnabled);
    goTo({5, 0.1f, 336});
    EXPECT_THAT(task(), testing::HasSubstr("lift"));
}

TEST_F(valley, aGamepadChoosesWhatToAnswer) {
    hands.connectGamepad();
    enter();
    goTo({1.4f, 0.05f, 12.6f});
    hands.tap(gamepadButton(1, 2)), seconds(1.5f);
    hands.setAxis("DPad Y1", 1), seconds(0.1f), hands.setAxis("DPad Y1", 0), seconds(0.5f);
    hands.tap(gamepadButton(1, 0)), seconds(0.5f);
    EXPECT_THAT(world().find("players/Player 1/talk/panel/line")->get<uiText>()->text, testing::HasSubstr("Down the road"));
}

/// On foot the D-pad opens them and chooses the next weapon.
TEST_F(valley, aGamepadsDriverWhoReachesForHisPocketsOrHisWeaponKeepsHisCar) {
    hands.connectGamepad();
    enter();
    goTo({-1.6f, 0.05f, 34});
    hands.tap(gamepadButton(1, 2)), seconds(1.5f);
    const auto car = rides("village/car/body");
    ASSERT_EQ(car->getCurrentDriver(), body);
    for (const float way : {-1.f, 1.f}) {
        hands.setAxis("DPad X1", way), seconds(0.1f), hands.setAxis("DPad X1", 0), seconds(0.5f);
        EXPECT_FALSE(car->selfDestructionActivated) << way;
        EXPECT_EQ(car->getCurrentDriver(), body) << way;
    }
}

TEST_F(valley, whoDiesOnTheMoonGoesOnBelowIt) {
    enter();
    goTo({0, 12.1f, 334});
    goTo({0.8f, 12.3f, 336});
    until({keyCode::W}, [&] { return distance(place(), {0, 22, 356}) < 8.5f; });
    seconds(3);
    body->get<health>()->setInvincibleState(false);
    body->get<health>()->killByButton();
    seconds(8);  // he falls deep
    const auto goOn = world().find("players/Player 1/menus/death/entries/goOn")->get<uiButton>();
    ASSERT_TRUE(goOn->object().isActiveInScene());
    goOn->click();
    seconds(3);
    EXPECT_FALSE(body->get<health>()->dead);
    EXPECT_GT(body->transform.up().y, 0.95f);
    EXPECT_NEAR(place().y, 12, 0.5f);
    EXPECT_THAT(task(), testing::HasSubstr("pad"));
}

TEST_F(valley, theRoadIsGuarded) {
    enter();
    goTo({0, 0.05f, 105});
    body->get<health>()->setInvincibleState(false);
    until({keyCode::W}, [&] { return place().z > 138; });
    seconds(10);
    EXPECT_LT(body->get<health>()->getCurrentHealthAmount(), 95) << "on foot";

    enter();
    goTo({-1.6f, 0.05f, 34});
    use();
    until({keyCode::W}, [&] { return place().z > 110; });
    const ref<sceneObject> car = body->get<playerController>()->getCurrentVehicle();
    const float before = applyDamage::getCurrentHealthAmount(car);
    until({keyCode::Space}, [&] { return length(rides("village/car/body")->currentVehicleVelocity()) < 0.5f; });
    seconds(10);
    EXPECT_LT(applyDamage::getCurrentHealthAmount(car), before - 5) << "by car";
}

TEST_F(valley, nobodyAppearsOnTheOpenRoadBeforeOnesEyes) {
    enter();
    goTo({0, 0.05f, 55});
    for (const char* who : {"road/foes/people/left", "road/foes/people/right"}) EXPECT_TRUE(world().find(who)->isActiveInScene()) << who;
}

TEST_F(valley, whoBeatsARiflemanMayTakeHisRifle) {
    enter();
    goTo({0, 0.05f, 130});
    seconds(2);
    const auto foe = world().find("road/foes/people/left/body");
    foe->get<health>()->killByButton();
    seconds(0.1f);
    const auto rifle = world().find("rifle(Clone)");
    ASSERT_TRUE(rifle);
    const transform& eye = view().mainCamera->object().transform;
    const auto near = [&] { return distance(eye.position(), place()); };
    const float before = near();
    rifle->transform.setPosition(lerp(eye.position(), place() + vector3::up * 1.4f, 0.5f)), frames(2);
    EXPECT_NEAR(near(), before, 0.1f) << "it flies past the camera without pushing it";

    rifle->transform.setPosition(place() + vector3{0, 0.2f, 0.6f});
    seconds(1), use();
    EXPECT_TRUE(body->get<playerWeaponsManager>()->isUsingWeapons());
}

TEST_F(valley, givesLostHoverBikesBackWhereTheyAreLookedFor) {
    enter();
    for (const char* bike : {"road/flyer/body", "road/another/body"}) {
        transform& lost = world().find(bike)->transform;
        const vector3 home = lost.position();
        lost.setPosition({4, 3, 268});
        seconds(4);
        EXPECT_LT(distance(lost.position(), home), 1) << bike;
    }
}

TEST_F(valley, whoDiesOnTheRoadHasHisCarBesideHimAgain) {
    enter();
    goTo({0, 0.05f, 160});
    seconds(1);
    const auto car = world().find("village/car/body");
    for (int deaths = 0; deaths < 2; ++deaths) {
        body->get<health>()->killByButton();
        seconds(4);
        world().find("players/Player 1/menus/death/entries/goOn")->get<uiButton>()->click();
        seconds(1.5f);
        EXPECT_LT(distance(car->transform.position(), place()), 4) << deaths;
        car->transform.setPosition({20, 0.6f, 200});
    }
    goTo({0, 0.05f, 240});
    seconds(1);
    EXPECT_GT(distance(car->transform.position(), place()), 10) << "only there";
}

TEST_F(valley, whoHasLitTheLanternIsNotSentToItAgain) {
    for (const char* scene : {"valley", "valleyForTwo"}) {
        loadScene(findOrListScene(scene));
        seconds(0.5f);
        for (const char* friends : {"players/Player 2/body", "players/Player 1/body"})
            if ((body = world().find(friends))) goTo({0, 27.4f, 360.5f}), seconds(0.3f);
        goTo({0, 12.2f, 320}), seconds(0.1f);  // out of the moon's reach, and back
        goTo({0, 24.93f, 349.64f}), seconds(0.5f);
        EXPECT_THAT(task(), testing::Not(testing::HasSubstr("Walk round"))) << scene;
    }
}
