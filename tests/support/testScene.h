#pragma once
#include "platform/platform.h"
#include <gmock/gmock.h>
#include <gtest/gtest.h>

/// A scene for tests: the real one, without a window. A warning or error that the test does not expect fails it.
class testScene : public testing::Test, private logListener {
public:
    testScene();
    ~testScene() override;

    /// Objects from data, as docs/scenes.md describes it: `build(R"({ "name": "gate", "doorSystem": { "openSpeed": 2 } })")`,
    /// or a list of several. Answers the first one.
    ref<sceneObject> build(std::string_view objects);

    static constexpr float step = 0.02f;

    /// Frames a second from now on. Until then seconds() has 60 of them, as
    /// players do, and frames() one for each physics step: for whoever counts.
    void playAt(float rate) { played = counted = 1 / rate; }

    void frames(int count) { frames(count, counted); }

    void frames(int count, float length) {
        while (count--) world().runFrame(length);
    }

    void seconds(float time) { frames(roundToInt(time / played), played); }

    /// Runs a test at the frame rates of players, each time in an empty scene. What moves, fades or counts time passes them all.
    template <class F>
    void atAllRates(F test) {
        for (const float rate : {30.f, 60.f, 144.f}) {
            SCOPED_TRACE(toText(rate) + " frames a second");
            playAt(rate);
            test();
            world().clear(true);
        }
        played = 1 / 60.f, counted = step;
    }

    /// The same scene in slow motion, or at normal speed again.
    static void slowDown(float scale) {
        gameTime().scale = scale;
        gameTime().fixedStep = 0.02f * scale;
    }

    /// The test causes a warning or an error that contains this text.
    void expectLog(std::string part) { expected_.push_back(std::move(part)); }

    void expectAnyLog() { anyLog_ = true; }  ///< For tests that feed it with nonsense.

    const std::vector<logLine>& logged() const { return logged_; }

protected:
    void TearDown() override;

private:
    void onLogLine(const logLine& line) override { logged_.push_back(line); }

    std::vector<logLine> logged_;
    std::vector<std::string> expected_;
    bool anyLog_ = false;
    float played = 1 / 60.f, counted = step;  // the length of a frame
};
