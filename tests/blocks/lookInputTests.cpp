#include "blocks/lookInput.h"
#include "tests/devices/puzzles/riddleTest.h"

class lookInputTests : public riddleTest {
protected:
    /// Degrees that the stick turns it in 0.3 s of the player's own time.
    float turnedBy(const char* axis, const transform& what, float scale) {
        slowDown(scale);
        hands.setAxis(axis, 0.5f), play(0.3f);
        const rotation before = what.rotation();
        play(0.3f), hands.setAxis(axis, 0);
        const float turned = angleBetween(before, what.rotation());
        slowDown(1);
        return turned;
    }
};

TEST_F(lookInputTests, aStickIsAsFastInSlowMotion) {
    hands.connectGamepad();

    const struct {
        const char* what;
        std::function<float(float)> play;
    } cases[] = {{"a look out of a closet",
                         [&](float scale) {
                             sitAt("playground/camp/closet", R"("hideCharacterFixedPlaceSystem": { "activateActionScreen": false })",
                                     {0, 0, 1.2f}),
                                     play(2);
                             return turnedBy("Mouse X1", eye(), scale);
                         }},
            {"a note before the eyes",
                    [&](float scale) {
                        sitAt("playground/lenses/note", R"("examineObjectSystem": { "activateActionScreen": false })"), play(1.2f);
                        hands.placeMouse({600, 300}), frames(3);
                        hands.press(gamepadButton(1, 0)), frames(3);
                        const float turned = turnedBy("Mouse X1", thing->transform, scale);
                        hands.release(gamepadButton(1, 0));
                        return turned;
                    }},
            {"a far camera",
                    [&](float scale) {
                        sitAt("playground/machines/desk", R"("securityCameraControl": { "securityCameraSceneObject": "spy" },
                "children": [ { "name": "spy", "securityCamera": { "sensitivity": 3, "baseY": ".", "clampTiltY": [90, 90] } } ])",
                                {0, 0, 1.2f}),
                                play(1.2f);
                        return turnedBy("Horizontal X1", part("spy")->transform, scale);
                    }},
            {"a piece of a riddle", [&](float scale) {
                 sitAt("playground/riddles/table", R"("puzzleSystem": { "activateActionScreen": false })", {0, 0, 1.2f}), play(1.2f);
                 hands.placeMouse(onScreen(part("bar")->transform.position())), frames(3);
                 hands.press(gamepadButton(1, 0)), play(0.2f);
                 hands.press(gamepadButton(1, 3)), frames(3);
                 const float turned = turnedBy("Horizontal X1", part("bar")->transform, scale);
                 hands.release(gamepadButton(1, 3)), hands.release(gamepadButton(1, 0));
                 return turned;
             }}};

    for (const auto& c : cases) {
        float turned[2];
        for (const bool slow : {false, true}) turned[slow] = c.play(slow ? 0.2f : 1), world().clear(true);
        EXPECT_GT(turned[0], 3) << c.what;
        EXPECT_NEAR(turned[1], turned[0], turned[0] * 0.2f) << c.what;
    }
}
