#include "devices/puzzles/pianoSystem.h"
#include "devices/puzzles/pressObjectsInOrderSystem.h"
#include "tests/devices/puzzles/riddleTest.h"
#include "tests/support/witness.h"

class pianoSystemTests : public riddleTest {
protected:
    void sit() {
        sitAt("playground/riddles/piano", std::string(R"("pressObjectsInOrderSystem": { "allPositionsPressedEvent": )") + opens + " }",
                {0, 0, 1.2f});
        piano = thing->get<pianoSystem>();
    }

    void strike(const std::string& key) { click(part("keys/" + key)->transform.pointToWorld({0, 0.015f, -0.2f})); }

    float dip(const std::string& key) const { return angleBetween(part("keys/" + key)->transform.localRotation(), {}); }

    ref<pianoSystem> piano;
};

TEST_F(pianoSystemTests, isPlayedByHand) {
    atAllRates([&] {
        sit();
        for (const char* key : {"E", "D", "D"}) strike(key);  // a slip
        for (const char* key : {"E", "D", "C", "D", "E", "E"}) strike(key);
        EXPECT_FALSE(isOpen());
        point(part("keys/E")->transform.pointToWorld({0, 0.015f, -0.2f}));
        hands.press(keyCode::Mouse0), play(0.067f);
        EXPECT_GT(dip("E"), 1);
        EXPECT_EQ(dip("F"), 0);
        hands.release(keyCode::Mouse0), play(0.5f);
        EXPECT_LT(dip("E"), 0.1f);
        EXPECT_TRUE(isOpen());
    });
}

TEST_F(pianoSystemTests, isPlayedByItsLetters) {
    sit();
    for (const char* key : {"E", "D", "C", "D", "E", "E", "E"}) hands.tap(keyNamed(key)), play(0.1f);
    EXPECT_TRUE(isOpen() && isUsed()) << "the use key is a note, too";
}

TEST_F(pianoSystemTests, sleepsWhileNobodyPlays) {
    sit();
    hands.tap(keyCode::Escape), play(0.8f);
    piano->checkPressedKey("C");
    play(0.04f);
    EXPECT_EQ(dip("C"), 0);
}

TEST_F(pianoSystemTests, playsByItselfInTime) {
    atAllRates([&] {
        const auto alone = build(
                R"({ "name": "piano", "witness": {}, "children": [ { "name": "key" } ], "pianoSystem": { "keyInfoList": [ { "keyName": "C", "keyTransform": "key" } ],
            "songLineLength": 4, "songLineDelay": 0.5, "useEventWhenAutoPlaySongEnds": true, "eventWhenAutoPlaySongEnds": [ { "call": "hearNothing" } ] } })");
        const auto its = alone->get<pianoSystem>();
        its->setUsingPianoState(true);
        its->playSong("C C  C\nC C C C");  // 8 notes, one of them a rest
        const double begun = gameTime().time;
        while (alone->get<witness>()->heard.empty() && gameTime().time < begun + 9) frames(1);
        EXPECT_NEAR(gameTime().time - begun, 1 + 8 * 0.3 + 2 * 0.5, 0.05);
    });
}
