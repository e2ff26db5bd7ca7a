#include "core/gameManager.h"
#include "damage/health.h"
#include "platform/graphics/worldText.h"
#include "platform/ui/uiText.h"
#include "tests/ui/targets/targetsTest.h"
#include "ui/targets/damageInScreen.h"

class numbersOverTargets : public targetsTest {
protected:
    using list = std::vector<std::string>;

    static list seen() {
        list r;
        for (const auto& text : world().find("player/overTargets/numbers")->allBelow<uiText>())
            if (text->object().isActiveInScene()) r.push_back(text->text());
        return r;
    }
};

TEST_F(numbersOverTargets, tellOfTheOneBlowThatFellsWhoCameBackToo) {
    makePlayer(R"({ "name": "foe", "localPosition": [0, 0, 8], "health": { "damageInScreenManager": "." }, "damageInScreen": {} }, )");
    const auto life = world().find("foe")->get<health>();
    for (const bool forgets : {true, false}) {
        life->damageInScreenManager->removeDamageInScreenOnDeath = forgets;
        life->takeHealth(100);
        play(0.1f);
        EXPECT_EQ(seen(), list{"100"}) << forgets;
        play(3);
        life->resurrect();
    }
}

TEST_F(numbersOverTargets, areOnNoPhotograph) {
    makeFoe();
    play(0.2f);
    foe->get<damageInScreen>()->showScreenInfo(12, true, {}, 50, 0);
    play(0.1f);
    ASSERT_EQ(seen(), list{"12"});
    hands.tap(keyCode::P);
    play(0.1f);
    EXPECT_EQ(seen(), list{});
}

/// Each rig that starts brings its own, and may do so after the target.
TEST_F(numbersOverTargets, turnInTheSceneToTheCameraThatIsInUse) {
    build(R"([ { "name": "post", "damageInScreen": { "useUIDamageNumber": false, "maxRadiusToInstantiate": 0, "damageNumberTemplate": "../text" } }, { "name": "text", "worldText": {} }, { "name": "game", "gameManager": {} },
        { "name": "one", "position": [0, 0, -10], "camera": {} }, { "name": "two", "position": [-10, 0, 0], "camera": {} } ])");
    frames(1);
    const auto post = world().find("post")->get<damageInScreen>();
    for (const char* name : {"one", "two"}) {
        const auto eye = world().find(name);
        world().find("game")->get<gameManager>()->setMainCamera(eye->get<camera>());
        post->showScreenInfo(5, true, {}, 50, 0);
        ASSERT_EQ(post->numbersList.size(), 1u) << name;
        frames(1);
        const transform& number = post->numbersList[0]->textSceneObject->transform;
        EXPECT_GT(dot(number.forward(), normalized(eye->transform.position() - number.position())), 0.99f) << name;
        seconds(3);
    }
}
