#include "damage/health.h"
#include "platform/ui/uiImage.h"
#include "tests/ui/targets/targetsTest.h"
#include "ui/targets/damageScreenSystem.h"

class damageScreenTests : public targetsTest {
protected:
    void makeScreen() {
        makeFoe();
        screen = world().first<damageScreenSystem>();
        ASSERT_TRUE(screen && screen->healtManager && screen->damageImage);
        screen->healtManager->initializeMaxHealthAmount(100);
        screen->healtManager->regenerateHealth = false;
    }

    void hurt(float left, const ref<sceneObject>& by) {
        screen->healtManager->initializeHealthAmount(left);
        screen->setDamageDirectionWithDamageScreen(by);
    }

    float red() const { return screen->damageScreen->isActiveInScene() ? screen->damageImage->color().a : 0; }

    ref<damageScreenSystem> screen;
};

TEST_F(damageScreenTests, theScreenReddensWithTheHealthLostAndClearsAgain) {
    atAllRates([&] {
        const struct {
            float left, red;
        } cases[] = {{70, 0.3f}, {5, 0.6f}};
        for (const auto& c : cases) {
            makeScreen();
            screen->maxAlphaDamage = 0.6f;
            screen->timeToStartToHeal = 2;
            EXPECT_EQ(red(), 0);
            hurt(c.left, foe);
            play(1.5f);
            EXPECT_NEAR(red(), c.red, 0.02f);
            play(3);
            EXPECT_EQ(red(), 0);
            EXPECT_FALSE(screen->damageScreen->isActive() || screen->wounding || screen->healWounds);
            world().clear(true);
        }
    });
}

TEST_F(damageScreenTests, aScratchIsAScratchFromTheFirstOn) {
    const auto plain = build(
            R"({ "name": "plain", "health": { "healthAmount": 90 }, "damageScreenSystem": { "healtManager": ".", "damageScreen": "sheet", "damageImage": "sheet", "showAllDamageDirections": false },
                               "children": [ { "name": "sheet", "uiImage": {} } ] })")
                               ->get<damageScreenSystem>();
    frames(1);
    plain->setDamageDirectionWithDamageScreen(nullptr);
    play(0.5f);
    EXPECT_NEAR(plain->damageImage->color().a, 0.1f, 0.02f);
}

TEST_F(damageScreenTests, aHitOnThePlayerShowsOnItsScreen) {
    makeScreen();
    hitInfo hit;
    hit.damageAmount = 40;
    hit.attacker = foe;
    screen->healtManager->setDamage(hit);
    play(1);
    EXPECT_NEAR(red(), 0.4f, 0.03f);
    ASSERT_EQ(screen->enemiesDamageList.size(), 1u);
    EXPECT_EQ(screen->enemiesDamageList[0]->enemy, foe);
}

/// Also when nothing points anywhere, or when nobody did it.
TEST_F(damageScreenTests, itClearsInEveryMode) {
    for (const bool all : {true, false})
        for (const bool directions : {true, false})
            for (const bool somebody : {true, false}) {
                makeScreen();
                screen->showAllDamageDirections = all;
                screen->showDamageDirection = directions;
                hurt(50, somebody ? foe : nullptr);
                play(0.5f);
                EXPECT_GT(red(), 0.2f) << all << directions << somebody;
                play(5);
                EXPECT_EQ(red(), 0) << all << directions << somebody;
                world().clear(true);
            }
}

TEST_F(damageScreenTests, arrowsPointToThoseOutOfSight) {
    makeScreen();
    const vector3 here = eye().position(), right = eye().right(), ahead = eye().forward();

    const struct {
        const char* where;
        vector3 place;
        vector2 arrow;
    } cases[] = {{"left", here - right * 20 + ahead, {-1, 0}}, {"right", here + right * 20 + ahead, {1, 0}},
            {"behind, to the right", here + right * 9 - ahead * 3, {1, 0}}, {"behind, to the left", here - right * 9 - ahead * 3, {-1, 0}},
            {"above", here + vector3{0, 20, 0} + ahead, {0, 1}}};

    for (const auto& c : cases) {
        foe->transform.setPosition(c.place);
        hurt(80, foe);
        play(0.1f);
        ASSERT_EQ(screen->enemiesDamageList.size(), 1u);  // one arrow, whoever often hits
        const auto& info = *screen->enemiesDamageList[0];
        EXPECT_TRUE(info.damageDirection->isActiveInScene() && !info.damagePosition->isActiveInScene()) << c.where;
        const vector3 up = info.damageDirection->transform.localRotation() * vector3::up;
        EXPECT_GT(dot(vector2{up.x, up.y}, c.arrow), 0.95f) << c.where;
    }
    foe->transform.setPosition({0, 0, 8});
    play(0.1f);
    const auto& info = *screen->enemiesDamageList[0];
    EXPECT_TRUE(!info.damageDirection->isActiveInScene() && info.damagePosition->isActiveInScene());
    expectOver(info.damagePositionRectTransform, foe->transform.position());

    foe->setActive(false);
    play(0.1f);
    EXPECT_FALSE(info.damageDirection->isActiveInScene() || info.damagePosition->isActiveInScene());
    hurt(70, screen->playerControllerSceneObject);
    world().destroyNow(foe);
    play(0.1f);
    EXPECT_TRUE(screen->enemiesDamageList.empty());
}

/// A body that sleeps, or that the game leads from now on, leaves no red screen behind.
TEST_F(damageScreenTests, itEndsWithItsPlayer) {
    makeScreen();
    const std::function<void()> ends[] = {[&] {
                                              screen->object().setActive(false);
                                              screen->object().setActive(true);
                                          },
            [&] { screen->setUsedByAIState(true); },
            [&] {
                screen->setUsedByAIState(false);
                screen->setDamageScreenEnabledState(false);
            }};
    for (const auto& end : ends) {
        screen->setUsedByAIState(false);
        hurt(20, foe);
        play(0.3f);
        EXPECT_GT(red(), 0.2f);
        end();
        play(0.1f);
        EXPECT_EQ(red(), 0);
    }
}

TEST_F(damageScreenTests, aScratchIsAScratchAfterPoison) {
    build(R"([ { "name": "foe" }, { "name": "sheet", "canvas": {}, "children": [ { "name": "hurt", "active": false, "uiRect": {}, "children": [ { "name": "red", "uiRect": {}, "uiImage": {} } ] } ] },
        { "name": "target", "health": {}, "damageScreenSystem": { "healtManager": ".", "damageScreen": "../sheet/hurt", "damageImage": "../sheet/hurt/red" } } ])");
    frames(1);
    const auto t = world().find("target")->get<health>();
    const auto screen = t->object().get<damageScreenSystem>();
    t->takeConstantDamage(80);
    screen->setDamageDirectionWithDamageScreen(world().find("foe"));
    seconds(1);
    screen->setDamageDirectionWithoutDamageScreen(world().find("foe"));
    seconds(5);
    ASSERT_FALSE(screen->damageScreen->isActive());
    t->addHealth(80);
    t->takeConstantDamage(5);
    screen->setDamageDirectionWithDamageScreen(world().find("foe"));
    seconds(0.1f);
    EXPECT_LT(screen->damageImage->color().a, 0.1f);
}
