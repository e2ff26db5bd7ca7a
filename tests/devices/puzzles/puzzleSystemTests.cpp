#include "devices/puzzles/puzzleSystem.h"
#include "devices/puzzles/puzzleSystemPlayerManagement.h"
#include "devices/world/placeObjectSystem.h"
#include "platform/physics/rigidBody.h"
#include "tests/devices/puzzles/riddleTest.h"

class puzzleSystemTests : public riddleTest {
protected:
    void sit() {
        sitAt("playground/riddles/table",
                std::string(R"("puzzleSystem": { "activateActionScreen": false, "puzzleSolvedEvent": )") + opens + " }", {0, 0, 1.2f});
        puzzle = thing->get<puzzleSystem>();
    }

    vector3 at(const std::string& piece) const { return part(piece)->transform.position(); }

    /// Slowly enough for it to come along.
    void bring(const std::string& piece, vector3 to) {
        point(at(piece));
        hands.press(keyCode::Mouse0), play(0.06f);
        const vector3 from = at(piece);
        for (int i = 1; i <= 10; ++i) hands.placeMouse(onScreen(lerp(from, to, static_cast<float>(i) / 10))), play(0.1f);
        play(0.5f);
        hands.release(keyCode::Mouse0), play(0.4f);
    }

    ref<puzzleSystem> puzzle;
};

TEST_F(puzzleSystemTests, isSolvedByDrawingEachPieceToItsPlace) {
    atAllRates([&] {
        sit();
        bring("cube", at("barSlot"));
        EXPECT_EQ(puzzle->currentNumberObjectsPlaced, 0) << "that is another one's";
        for (const char* piece : {"cube", "bar", "disc"}) bring(piece, at(std::string(piece) + "Slot"));
        EXPECT_TRUE(puzzle->puzzleSolved && isOpen());
        EXPECT_LT(distance(at("disc"), at("discSlot")), 0.01f);
        play(1.2f);
        EXPECT_FALSE(isUsed());
    });
}

TEST_F(puzzleSystemTests, beginsAnewForWhoLeavesIt) {
    sit();
    const vector3 home = at("cube");
    bring("cube", at("cubeSlot"));
    EXPECT_EQ(puzzle->currentNumberObjectsPlaced, 1);
    use();
    play(0.5f);
    EXPECT_LT(distance(at("cube"), home), 0.02f);
    EXPECT_FALSE(part("cube")->get<rigidBody>()->isKinematic);
    use();
    for (const char* piece : {"cube", "bar", "disc"}) bring(piece, at(std::string(piece) + "Slot"));
    EXPECT_TRUE(isOpen());
}

TEST_F(puzzleSystemTests, whatIsInItsPlaceStaysThere) {
    sit();
    bring("bar", at("barSlot"));
    const auto bar = part("bar");
    const rotation turn = bar->transform.rotation();
    point(at("bar"));
    hands.press(keyCode::Mouse0), play(0.1f);
    hands.press(keyCode::R), play(0.06f);
    hold({keyCode::D}, 0.4f);
    hands.release(keyCode::R), hands.release(keyCode::Mouse0), play(0.3f);
    EXPECT_LT(angleBetween(bar->transform.rotation(), turn), 1);
    EXPECT_LT(distance(at("bar"), at("barSlot")), 0.01f);
}

TEST_F(puzzleSystemTests, turnsAndLiftsWhatIsInTheHand) {
    atAllRates([&] {
        sit();
        point(at("bar"));
        hands.press(keyCode::Mouse0), play(0.3f);
        const vector3 before = at("bar");
        hold({keyCode::C}, 0.3f);  // closer is higher here
        play(0.5f);
        EXPECT_NEAR(at("bar").y - before.y, 0.15f, 0.04f);
        hands.turnWheel(1), play(0.6f);
        EXPECT_NEAR(at("bar").y - before.y, 0.1f, 0.04f) << "a notch is a tenth of a second";
        hands.press(keyCode::R), play(0.06f);
        hold({keyCode::D}, 0.4f);
        EXPECT_GT(std::fabs(deltaAngle(0, part("bar")->transform.localEulerAngles().y)), 15);
        hands.release(keyCode::R), hands.release(keyCode::Mouse0), play(0.6f);
        EXPECT_FALSE(puzzle->currentGrabbedObject);
        EXPECT_NEAR(at("bar").y, before.y, 0.03f);
    });
}

TEST_F(puzzleSystemTests, aGamepadTurnsThemToo) {
    hands.connectGamepad();
    sit();
    play(1.2f);  // the mouse rests
    hands.placeMouse(onScreen(at("bar"))), frames(3);
    hands.press(gamepadButton(1, 0)), play(0.2f);
    EXPECT_EQ(puzzle->currentGrabbedObject, part("bar"));
    const vector2 pointer = mousePosition();
    hands.press(gamepadButton(1, 3)), frames(3);
    hands.setAxis("Horizontal X1", 1), play(0.4f), hands.setAxis("Horizontal X1", 0);
    EXPECT_GT(std::fabs(deltaAngle(0, part("bar")->transform.localEulerAngles().y)), 15);
    EXPECT_LT(distance(mousePosition(), pointer), 2);
    hands.release(gamepadButton(1, 3)), hands.release(gamepadButton(1, 0)), play(0.3f);
    EXPECT_FALSE(puzzle->currentGrabbedObject);
}

TEST_F(puzzleSystemTests, isSeenFromAllSides) {
    atAllRates([&] {
        sitAt("playground/riddles/table",
                R"("moveCameraToDevice": { "cameraPosition": "round/tilt/seat" }, "puzzleSystem": { "activateActionScreen": false, "rotateAroundPointEnabled": true, "rotateAroundPointSpeed": 2,
            "rotationPointPivot": "round", "rotationPointCamera": "round/tilt", "useHorizontalRotationLimit": true, "horizontalRotationLimit": [-60, 60], "useVerticalRotationLimit": true, "verticalRotationLimit": [-20, 30],
            "useMeshTextForClues": true, "meshTextSceneObject": "clue", "rotateToCameraInFixedPosition": true, "rotationSpeed": 10 },
            "children": [ { "new": true, "name": "clue", "active": false }, { "new": true, "name": "round", "localPosition": [0, 0.9, 0], "children": [ { "name": "tilt", "children": [ { "name": "seat", "localPosition": [0, 0.5, -0.8], "localRotation": [30, 0, 0] } ] } ] } ])",
                {0, 0, 1.2f});
        puzzle = thing->get<puzzleSystem>();
        EXPECT_TRUE(part("clue")->isActive());
        const auto round = part("round"), tilt = part("round/tilt");
        hold({keyCode::A}, 0.3f);
        EXPECT_NEAR(deltaAngle(0, round->transform.localEulerAngles().y), 25, 8);
        hold({keyCode::A}, 2);
        EXPECT_NEAR(deltaAngle(0, round->transform.localEulerAngles().y), 60, 0.5f);
        hold({keyCode::W}, 2);
        EXPECT_NEAR(deltaAngle(0, tilt->transform.localEulerAngles().x), 30, 0.5f);
        EXPECT_LT(distance(eye().position(), part("round/tilt/seat")->transform.position()), 0.01f);
        point(at("cube"));
        hands.press(keyCode::Mouse0), play(0.8f);
        EXPECT_EQ(puzzle->currentGrabbedObject, part("cube"));
        EXPECT_LT(angleBetween(part("cube")->transform.rotation(), rotation::looking(eye().forward())), 15);
        hands.release(keyCode::Mouse0);
        use();
        EXPECT_LT(angleBetween(round->transform.localRotation(), {}), 0.1f);
        EXPECT_FALSE(part("clue")->isActive());
    });
}

TEST_F(puzzleSystemTests, fetchesWhatIsLost) {
    sit();
    const vector3 home = at("disc");
    part("disc")->transform.setPosition({4, 1, 4});
    play(0.3f);
    EXPECT_LT(distance(at("disc"), home), 0.05f);
    world().destroyNow(part("disc"));
    click(home);
    EXPECT_FALSE(puzzle->currentGrabbedObject);
}

TEST_F(puzzleSystemTests, returnsTheScreenWhenItVanishes) {
    sit();
    const auto keys = body().object().get<puzzleSystemPlayerManagement>();
    EXPECT_TRUE(keys->usingPuzzle);
    world().destroyNow(thing);
    EXPECT_FALSE(keys->usingPuzzle);
}

TEST_F(puzzleSystemTests, isUsedNoMoreOnceItIsSolved) {
    sit();
    for (int i = 0; i < 3; ++i) puzzle->increaseNumberObjectsPlaced();
    play(3);
    ASSERT_FALSE(isUsed());
    use();
    EXPECT_FALSE(isUsed());
}
