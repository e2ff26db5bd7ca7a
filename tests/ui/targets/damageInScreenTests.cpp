#include "blocks/targetLists.h"
#include "platform/graphics/worldText.h"
#include "platform/ui/uiText.h"
#include "tests/support/allocations.h"
#include "tests/ui/targets/targetsTest.h"
#include "ui/targets/damageInScreen.h"
#include "ui/targets/damageOnScreenInfoSystem.h"
#include "ui/targets/playerDamageOnScreenInfoSystem.h"

class damageNumberTests : public targetsTest {
protected:
    void makeNumbers() {
        makeFoe();
        shown = foe->get<damageInScreen>();
        player = world().first<playerDamageOnScreenInfoSystem>();
        ASSERT_TRUE(shown && player);
    }

    void hit(float amount, float left, bool critical = false) { shown->showScreenInfo(amount, true, vector3::forward, left, critical); }

    /// What stands over the foe at the moment.
    std::vector<std::string> texts(const ref<playerDamageOnScreenInfoSystem>& to) const {
        std::vector<std::string> r;
        const auto info = withID(to->targetInfoList, shown->damageOnScreenId);
        if (info)
            for (const auto& number : info->damageNumberInfoList)
                if (number->damageNumberText->object().isActiveInScene()) r.push_back(number->damageNumberText->text());
        return r;
    }

    using list = std::vector<std::string>;
    ref<damageInScreen> shown;
    ref<playerDamageOnScreenInfoSystem> player;
};

TEST_F(damageNumberTests, amountsAreShort) {
    damageNumberStyle look;

    const struct {
        float amount;
        const char* text;
    } cases[] = {{0.04f, "0.1"}, {0.46f, "0.5"}, {0.97f, "1"}, {1, "1"}, {12.5f, "13"}, {37.4f, "37"}};

    for (const auto& c : cases) EXPECT_EQ(look.textOf(c.amount, true), c.text);
    look.useRandomColor = true;
    EXPECT_EQ(look.textOf(5, true), "-5");
    EXPECT_EQ(look.textOf(5, false), "+5");
}

TEST_F(damageNumberTests, aNumberJumpsUpOverItsTargetAndFalls) {
    atAllRates([&] {
        makeNumbers();
        player->maxRadiusToInstantiate = 0;
        hit(12, 88);
        frames(1);
        play(0.06f);
        ASSERT_EQ(texts(player), list{"12"});
        const auto info = withID(player->targetInfoList, shown->damageOnScreenId);
        const auto number = info->damageNumberInfoList[0]->damageNumberRectTransform;
        float highest = 0, lowest = 0, time = 0;
        for (; !texts(player).empty() && time < 5; time += frameTime()) {
            foe->transform.move({4 * frameTime(), 0, 0});
            rig->object().transform.turn({0, 30 * frameTime(), 0});
            highest = std::max(highest, number->anchoredPosition().y);
            lowest = std::min(lowest, number->anchoredPosition().y);
            frames(1);
            if (info->iconActive) expectOver(info->targetRectTransform, foe->transform.position() + shown->iconOffset);
        }
        EXPECT_NEAR(highest, player->movementAmount, 4);
        EXPECT_NEAR(lowest, -player->movementAmount, 6);
        EXPECT_NEAR(time, 3 * player->movementAmount / player->movementSpeed, 0.15f);
    });
}

TEST_F(damageNumberTests, aNumberFliesTheShotsWayWhereverOneLooks) {
    for (const float heading : {0.f, 90.f, 180.f}) {
        makeNumbers();
        player->useProjectileDirection = true;
        player->maxRadiusToInstantiate = 0;
        rig->object().transform.turn({0, heading, 0});
        play(0.2f);
        foe->transform.setPosition(projectOnPlane(eye().position() + eye().forward() * 8, vector3::up));
        shown->showScreenInfo(12, true, eye().right(), 88, 0);
        play(0.2f);
        EXPECT_GT(withID(player->targetInfoList, shown->damageOnScreenId)
                          ->damageNumberInfoList.at(0)
                          ->damageNumberRectTransform->anchoredPosition()
                          .x,
                5)
                << heading;
        world().clear(true);
    }
}

TEST_F(damageNumberTests, theDeadShowNothingUntilTheyLive) {
    makeNumbers();
    hit(5, 10, true);
    play(0.05f);
    EXPECT_THAT(texts(player), testing::UnorderedElementsAre("5", testing::StartsWith("CRITICAL!")));
    hit(10, 0);
    hit(3, 0);
    play(0.05f);
    EXPECT_THAT(texts(player), testing::UnorderedElementsAre("5", testing::StartsWith("CRITICAL!"), "10"));
    play(3);
    EXPECT_FALSE(withID(player->targetInfoList, shown->damageOnScreenId));
    hit(3, 0);
    play(0.05f);
    EXPECT_TRUE(texts(player).empty());
    hit(7, 60);  // it lives again
    play(0.05f);
    EXPECT_EQ(texts(player), list{"7"});
}

TEST_F(damageNumberTests, playersAndTargetsComeAndGo) {
    makeNumbers();
    const auto late = build(
            R"({ "name": "late", "localPosition": [0, 1, 0], "camera": {}, "children": [ { "name": "sheet", "canvas": {} } ], "playerDamageOnScreenInfoSystem": { "player": ".", "mainCamera": ".", "damageNumberParent": "sheet",
                                 "damageNumberTargetParent": "template:ui/place", "damageNumberText": "template:ui/damageNumber" } })")
                              ->get<playerDamageOnScreenInfoSystem>();
    play(0.05f);
    hit(5, 95);
    play(0.05f);
    EXPECT_EQ(texts(player), list{"5"});
    EXPECT_EQ(texts(late), list{"5"});

    foe->setActive(false);
    play(0.05f);
    EXPECT_TRUE(texts(player).empty());
    foe->setActive(true);
    late->object().setActive(false);
    hit(6, 89);
    late->object().setActive(true);
    play(0.05f);
    EXPECT_TRUE(texts(late).empty());  // whoever was away has missed it
    world().destroyNow(&late->object());
    hit(4, 85);

    const std::size_t others = player->targetInfoList.size() - 1;
    world().destroyNow(foe);
    play(0.05f);
    EXPECT_EQ(player->targetInfoList.size(), others);
    EXPECT_EQ(player->damageOnScreenInfoManager->targetInfoList.size(), others);
}

TEST_F(damageNumberTests, aHitTakesNoMemoryOnceThereWereSome) {
    makeNumbers();
    for (int i = 0; i < 4; ++i) hit(5, 95);
    play(2);
    const long before = allocations();
    for (int i = 0; i < 4; ++i) hit(6, 94);
    EXPECT_EQ(allocations(), before);
}

/// Up is where their owner's up is, and whoever hangs from the ceiling can read them.
TEST_F(damageNumberTests, numbersInTheSceneRiseFallAndEnd) {
    for (const float turned : {0.f, 90.f, 180.f})
        atAllRates([&] {
            makeNumbers();
            build(R"({ "name": "post", "active": false, "localPosition": [0, 1, 8], "damageInScreen": { "useUIDamageNumber": false, "maxRadiusToInstantiate": 0 } })");
            const auto post = world().find("post");
            post->get<damageInScreen>()->damageNumberTemplate = build(R"({ "name": "text", "worldText": {} })");
            post->get<damageInScreen>()->mainCamera = rig->mainCamera;
            post->transform.turn({0, 0, turned});
            post->setActive(true);
            shown = post->get<damageInScreen>();
            hit(30, 50);  // before its start
            frames(1);
            const auto& number = shown->numbersList.at(0);
            EXPECT_EQ(number->text->text(), "30");
            float highest = 0, lowest = 9;
            const auto height = [&] {
                return 1 + dot(number->textSceneObject->transform.position() - post->transform.position(), post->transform.up());
            };
            for (int i = 0; number->shown && i < 1000; ++i, frames(1)) {
                highest = std::max(highest, height());
                lowest = std::min(lowest, height());
            }
            EXPECT_FALSE(number->textSceneObject->isActive());
            if (turned == 0) {
                rig->mainCamera->object().transform.turn({0, 0, 180});
                hit(5, 45);
                EXPECT_GT(dot(number->textSceneObject->transform.up(), eye().up()), 0.9f);
            }
            EXPECT_NEAR(highest, 2, 0.15f);
            EXPECT_NEAR(lowest, -1, 0.3f);
        });
}
