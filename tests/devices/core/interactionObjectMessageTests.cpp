#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "devices/core/deviceStringAction.h"
#include "devices/core/interactionObjectMessage.h"
#include "devices/core/usingDevicesSystem.h"
#include "platform/ui/uiText.h"
#include "tests/camera/viewTest.h"

class plaqueTest : public viewTest {
protected:
    void begin(const std::string& settings) {
        makePlayer(
                R"({ "name": "plaque", "tag": "device", "localPosition": [0, 1, 1], "boxCollider": { "isTrigger": true, "size": [4, 4, 4] },
            "deviceStringAction": { "deviceAction": "Read", "showIcon": true }, "interactionObjectMessage": { "message": "Here it began.", "tagToDetect": ["Player"], "mainCollider": ".", "callEventOnInteraction": true,
                "eventOnInteraction": [ { "on": "scene:begun", "call": "setActive", "with": true } ], "eventOnEndInteraction": [ { "on": "scene:ended", "call": "setActive", "with": true } ])"
                + settings + R"( } }, { "name": "begun", "active": false }, { "name": "ended", "active": false }, )");
        plaque = world().first<interactionObjectMessage>();
        user = part<usingDevicesSystem>();
    }

    bool isShown() const {
        return user->interactionMessageSceneObject->isActive() && user->interactionMessageText->text() == "Here it began.";
    }

    bool canWalk() const { return rig->playerControllerManager->canPlayerMove(); }

    ref<interactionObjectMessage> plaque;
    ref<usingDevicesSystem> user;
};

TEST_F(plaqueTest, isReadForItsTimeOrUntilTheNextUse) {
    const struct {
        const char *what, *settings;
        float endsAfter;
        bool walks;
    } cases[] = {
            {"for a second", R"(, "showMessageTime": 1)", 1, true},
            {"for a second, standing", R"(, "showMessageTime": 1, "pausePlayerWhileReading": true)", 1, false},
            {"until the next use", "", 0, true},
            {"until the next use, standing",
                    R"(, "showMessageTime": 1, "pausePlayerWhileReading": true, "pressSecondTimeToStopReading": true)", 0, false},
    };

    for (const auto& c : cases)
        atAllRates([&] {
            SCOPED_TRACE(c.what);
            begin(c.settings);
            user->useDevice();
            play(0.9f);
            EXPECT_TRUE(plaque->usingDevice && isShown() && canWalk() == c.walks);
            play(0.2f);
            EXPECT_EQ(plaque->usingDevice, c.endsAfter == 0);
            if (c.endsAfter == 0) user->useDevice();
            play(0.1f);
            EXPECT_FALSE(plaque->usingDevice || isShown());
            EXPECT_TRUE(canWalk() && !rig->playerControllerManager->isUsingDevice());
        });
}

TEST_F(plaqueTest, tellsOfItsFirstReadingOnlyUnlessItShallTellOfAll) {
    for (const bool all : {false, true}) {
        begin(all ? R"(, "callEventOnEveryInteraction": true)" : "");
        const auto begun = world().find("begun"), ended = world().find("ended");
        user->useDevice();
        EXPECT_TRUE(begun->isActive() && !ended->isActive());
        user->useDevice();
        EXPECT_TRUE(ended->isActive());
        begun->setActive(false);
        play(0.1f);
        user->useDevice();
        EXPECT_TRUE(plaque->usingDevice);
        EXPECT_EQ(begun->isActive(), all);
        world().clear(true);
    }
}

TEST_F(plaqueTest, letsItsReaderGoHoweverItEnds) {
    for (const int how : {0, 1, 2}) {
        begin(R"(, "pausePlayerWhileReading": true)");
        user->useDevice();
        play(0.2f);
        if (how == 0) plaque->object().setActive(false);
        if (how == 1) plaque->removeMessage();
        if (how == 2) player->setActive(false), play(0.1f), player->setActive(true);
        play(0.2f);
        EXPECT_TRUE(!plaque->usingDevice && canWalk() && !isShown()) << how;
        if (how == 1) {
            EXPECT_FALSE(user->hasDeviceToUse());
            plaque->activateDevice();
            EXPECT_FALSE(plaque->usingDevice);
        }
        world().clear(true);
    }
}

TEST_F(plaqueTest, isReadToItsEndThoughItIsRemoved) {
    begin(R"(, "showMessageTime": 1)");
    user->useDevice();
    plaque->removeMessage();
    play(0.5f);
    EXPECT_TRUE(plaque->messageRemoved && isShown());
    play(0.7f);
    EXPECT_FALSE(plaque->usingDevice || isShown() || user->hasDeviceToUse());
}

TEST_F(plaqueTest, saysHowOneGoesOn) {
    makePlayer(R"({ "name": "notice", "template": "playground/lenses/notice", "localPosition": [0, 0, 1] }, )");
    user = part<usingDevicesSystem>();
    for (const char* action : {"Read", "Go on", "Read"}) {
        play(0.2f);
        EXPECT_EQ(user->actionText->text(), action);
        user->useDevice();
    }
}

/// The words of whoever has walked on would stand there for ever, and hide that the next use is one.
TEST_F(plaqueTest, withoutATimeItsWordsGoWithItsReader) {
    begin("");
    user->useDevice();
    play(0.2f);
    EXPECT_TRUE(isShown());
    body().setPosition({8, 0, 0});
    play(0.5f);
    EXPECT_FALSE(isShown());
    body().setPosition({});
    play(0.5f);
    user->useDevice();
    play(0.2f);
    EXPECT_TRUE(isShown());
}

TEST_F(plaqueTest, areReadOneAtATime) {
    begin("");
    const auto next = world().copy(&plaque->object())->get<interactionObjectMessage>();
    for (const auto& one : {plaque, next}) user->useCurrentDevice(&one->object()), play(0.2f);
    EXPECT_TRUE(!plaque->usingDevice && next->usingDevice && isShown());
}

TEST_F(plaqueTest, wordsOfWritersCanBeRead) {
    begin("");
    plaque->message =
            "The old mill was built when the river still ran this way. Whoever wants to cross must first find the miller's key, which he lost in the tall grass behind the barn.";
    const auto label = plaque->object().get<deviceStringAction>();
    label->deviceName = "Emergency power generator";
    label->setDeviceAction("Switch on the lights");
    user->useDevice();
    play(0.3f);
    for (const auto& text : {user->interactionMessageText, user->actionText, user->objectNameText}) {
        text->setShrinks(false);  // it may, but not below this
        text->setFontSize(11);
        EXPECT_LE(text->preferredSize().y, text->object().get<uiRect>()->actualSize().y + 1) << text->text();
    }
}
