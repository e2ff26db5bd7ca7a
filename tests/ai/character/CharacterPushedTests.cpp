#include "abilities/powers/otherPowers.h"
#include "ai/character/Character.h"
#include "core/playerStatesManager.h"
#include "tests/support/playerScene.h"

/// Who thinks by graphs is moved by what moves all others.
class pushedMinds : public playerScene {
protected:
    transform& begin(const char* more = "") {
        world().clear(true);
        makePlayer("character",
                R"({ "template": "managers/minds" }, { "name": "him", "template": "graphs/character", "localPosition": [0, 0.05, 4], "children": [ { "name": "mind", "active": false } ] })"
                        + std::string(more));
        seconds(0.5f);
        return world().find("him")->transform;
    }
};

TEST_F(pushedMinds, flyFromAPower) {
    const transform& him = begin();
    const auto its = player->getBelow<otherPowers>();
    player->getBelow<playerStatesManager>()->setPlayerModeByName("Powers");
    seconds(0.3f);
    its->setPower(its->shootsettings.powersList[2]);
    hands.press(keyCode::Mouse1), seconds(0.6f);
    tap(keyCode::Mouse0), seconds(1.5f);
    EXPECT_GT(him.position().z, 6);
    EXPECT_NEAR(him.position().y, 0, 0.05f);
}

TEST_F(pushedMinds, rideAFerry) {
    transform& him = begin(R"(, { "name": "gap", "template": "playground/lifts/gap", "localPosition": [0, 0, 20] })");
    const transform& ferry = world().find("gap/ferry")->transform;
    him.setPosition(ferry.position() + vector3(0, 0.3f, 0));
    const float from = ferry.position().x;
    for (int i = 0; i < 500 && std::fabs(ferry.position().x - from) < 1.5f; ++i) frames(1);
    EXPECT_GT(std::fabs(him.position().x - from), 1.4f);
}

TEST_F(pushedMinds, lieWhereTheyDied) {
    const transform& him = begin();
    him.object().get<PlixVorhalAI::Character>()->useRagdoll = false;
    him.object().get<PlixVorhalAI::Character>()->Kill({}, {}, 0);
    seconds(1);
    EXPECT_NEAR(him.position().y, 0, 0.05f);
}
