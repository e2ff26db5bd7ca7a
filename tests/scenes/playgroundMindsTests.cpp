#include "ai/character/Character.h"
#include "ai/character/CharacterAi.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "damage/applyDamage.h"
#include "inventory/trade/currencySystem.h"
#include "tests/support/playerScene.h"

using PlixVorhalAI::Character;

class playgroundMinds : public playerScene {};

/// Two groups sleep until a newcomer comes, fight, and a bell calls more of them. The scout finds the hill.
TEST_F(playgroundMinds, wakeFightAndClimb) {
    for (int scene = 0; scene < 2; ++scene) {
        makePlayer("character", R"({ "name": "minds", "template": "playground/minds", "localPosition": [0, 0, 0] })");
        body->transform.setPosition({30, 0.05f, 30});
        seconds(2);
        const auto awake = [] {
            const auto all = world().all<Character>();
            return std::count_if(all.begin(), all.end(), [](const auto& c) { return c->isEnabled(); });
        };
        EXPECT_EQ(world().all<Character>().size(), 4u);
        EXPECT_EQ(awake(), 0);
        gameManager::teleport(body, {4.8f, 0.05f, 4.4f}, rotation::fromEuler(0, 180, 0));  // before the bell
        seconds(1);
        EXPECT_EQ(awake(), 4);
        tap(keyCode::E);
        seconds(0.5f);
        EXPECT_EQ(world().all<Character>().size(), 8u) << "the bell calls more of them";
        const auto scout = world().find("minds/scout");
        float highest = 0;
        bool fight = false;
        for (int i = 0; i < 60; ++i) {
            seconds(0.5f);
            highest = std::max(highest, scout->transform.position().y);
            for (const auto& c : world().all<Character>()) fight = fight || c->Health() < 100;
        }
        EXPECT_TRUE(fight);
        EXPECT_GT(highest, 1.1f);
        body->transform.setPosition({30, 0.05f, 30});
        seconds(0.2f);
        EXPECT_EQ(awake(), 0);
        world().clear();  // with all that they were about
    }
}

TEST_F(playgroundMinds, onesBlowsTurnToThem) {
    for (const bool joinsLater : {false, true}) {
        const std::string red =
                R"({ "template": "managers/minds" }, { "name": "red", "template": "playground/minds/red", "localPosition": [1.1, 0, 0.9] })";
        if (joinsLater) build(R"([ { "localPosition": [0, -0.5, 0], "boxCollider": { "size": [9, 1, 9] } }, )" + red + " ]"), seconds(1);
        makePlayer("character", joinsLater ? "" : red);
        seconds(joinsLater ? 2 : 1);
        tap(keyCode::Mouse0), seconds(0.5f);
        EXPECT_LT(world().first<Character>()->Health(), 50) << joinsLater;
        world().clear(true);
    }
}

TEST_F(playgroundMinds, canBeLockedOnTo) {
    makePlayer("character",
            R"({ "template": "managers/minds" }, { "name": "red", "template": "playground/minds/red", "localPosition": [1, 0, 6] })");
    seconds(1);
    tap(keyCode::Tab), seconds(0.5f);
    EXPECT_TRUE(part<playerController>()->isPlayerLookingAtTarget());
}

TEST_F(playgroundMinds, rewardWhoBeatsThem) {
    makePlayer("playgroundPlayer",
            R"({ "template": "managers/minds" }, { "name": "red", "template": "playground/minds/red", "localPosition": [0, 0, 9], "objectExperienceSystem": { "moneyAmount": 50 },
            "health": { "useEventWithAttackerOnDeath": true, "eventWithAttackerOnDeath": [ { "call": "sendExperienceToAttacker" } ] } })");
    frames(2);
    const float before = part<currencySystem>()->currentMoneyAmount;
    hitInfo blow;
    blow.attacker = body;
    blow.damageAmount = 1000;
    applyDamage::checkHealth(world().find("red"), blow);
    EXPECT_EQ(part<currencySystem>()->currentMoneyAmount, before + 50);
}
