#include "devices/core/deviceStringAction.h"
#include "devices/core/simpleSwitch.h"
#include "platform/animation/animationClip.h"
#include "platform/animation/clipPlayer.h"
#include "tests/devices/seat.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

/// A switch that takes a second to move its handle by a metre, beside somebody who writes down what it does.
class switchTests : public testScene {
protected:
    void make(const std::string& settings, bool hasClip = true) {
        build(R"([ { "name": "switch", "children": [ { "name": "handle" } ], "deviceStringAction": { "deviceAction": "Turn on", "secondaryDeviceAction": "Turn off" },
            "simpleSwitch": { "objectToCallFunctions": [ { "on": "../lift", "call": "hear", "with": "pressed" } ], "objectToActive": "../lift",
                "turnOnEvent": [ { "on": "../lift", "call": "hear", "with": "on" } ], "turnOffEvent": [ { "on": "../lift", "call": "hear", "with": "off" } ], )"
                + settings + R"( } },
            { "name": "lift", "witness": {}, "seat": {} } ])");
        button = world().find("switch")->get<simpleSwitch>();
        if (hasClip) {
            clip.parts = {{"handle", {{0, {}, {}, vector3::one}, {1, {1, 0, 0}, {}, vector3::one}}}};
            button->buttonAnimation = button->object().add<clipPlayer>();
            button->buttonAnimation->clips = {&clip};
            button->switchAnimationName = clip.name();
        }
        frames(2);
    }

    float handle() const { return button->object().transform.find("handle")->localPosition().x; }

    std::string label() const { return button->deviceStringActionManager->getDeviceAction(); }

    std::string heard() { return world().find("lift")->get<witness>()->take(); }

    animationClip clip;
    ref<simpleSwitch> button;
};

TEST_F(switchTests, aButtonWaitsForItsClipAndStaysAButton) {
    atAllRates([&] {
        make(R"("animationSpeed": 2)");
        button->activateDevice();
        seconds(0.25f);
        EXPECT_NEAR(handle(), 0.5f, 0.1f);
        button->activateDevice();
        EXPECT_EQ(heard(), "pressed");
        seconds(0.3f);
        button->activateDevice();
        seconds(0.25f);
        EXPECT_NEAR(handle(), 0.5f, 0.1f);
        button->notUsableWhileAnimationIsPlaying = false;
        button->activateDevice();  // from its start again
        EXPECT_EQ(heard(), "pressed pressed");
        EXPECT_EQ(button->buttonAnimation->time(clip.name()), 0);
        EXPECT_TRUE(!button->switchTurnedOn && label() == "Turn on");
    });
}

TEST_F(switchTests, aSwitchGoesThereAndBack) {
    atAllRates([&] {
        make(R"("useSingleSwitch": false)");
        button->activateDevice();
        seconds(0.7f);
        button->activateDevice();  // too early
        EXPECT_TRUE(heard() == "on" && label() == "Turn off");
        button->notUsableWhileAnimationIsPlaying = false;
        button->activateDevice();
        seconds(0.5f);
        EXPECT_NEAR(handle(), 0.2f, 0.1f);  // back from where it was
        EXPECT_TRUE(heard() == "off" && label() == "Turn on");
        seconds(0.5f);
        EXPECT_NEAR(handle(), 0, 0.001f);
    });
}

TEST_F(switchTests, oneThatBeginsOnLooksLikeIt) {
    make(R"("useSingleSwitch": false, "switchTurnedOn": true)");
    EXPECT_EQ(handle(), 1);
    EXPECT_TRUE(heard() == "" && label() == "Turn off");
    button->activateDevice();
    seconds(1.1f);
    EXPECT_NEAR(handle(), 0, 0.001f);
    EXPECT_EQ(heard(), "off");
}

TEST_F(switchTests, tellsAnObjectWhoPressedWhat) {
    const struct {
        const char* settings;
        bool hasClip;
        const char* told;
    } cases[] = {
            {R"("useSignals": false, "activeFunctionName": "hearNothing")", true, "-"},
            {R"("useSignals": false, "activeFunctionName": "hearObject", "sendThisButton": true)", true, "switch"},
            {R"("useSignals": false, "activeFunctionName": "hearNothing", "buttonEnabled": false)", true, ""},
            {R"("buttonUsesAnimation": false)", false, "pressed"},
            {R"("useSingleSwitch": true)", false, ""},  // it should move and has nothing to move it
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.settings);
        make(std::string(c.settings) + R"(, "sendCurrentUser": true)", c.hasClip);
        button->setCurrentUser(&button->object());
        button->activateDevice();
        EXPECT_EQ(heard(), c.told);
        EXPECT_EQ(bool(world().find("lift")->get<seat>()->user), *c.told != 0);
        world().clear(true);
    }
}

TEST_F(switchTests, canBeTurnedBeforeItsOwnStart) {
    build(R"([ { "simpleEventSystem": { "callOnStart": true, "useEventsOnActivateAndDisabled": false, "regularEventToCall": [ { "on": "../lever", "call": "activateDevice" } ] } },
        { "name": "lever", "template": "devices/lever" } ])");
    seconds(1);
    const auto lever = world().find("lever");
    EXPECT_TRUE(lever->get<simpleSwitch>()->switchTurnedOn);
    EXPECT_EQ(lever->get<deviceStringAction>()->getDeviceAction(), "Turn off");
}
