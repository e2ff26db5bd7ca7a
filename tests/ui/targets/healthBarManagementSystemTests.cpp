#include "character/locomotion/playerController.h"
#include "platform/scene/loading.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "tests/ui/targets/targetsTest.h"
#include "ui/menuPause.h"
#include "ui/targets/AIHealtSliderInfo.h"
#include "ui/targets/healthBarManagementSystem.h"
#include "ui/targets/playerHealthBarManagementSystem.h"

class healthBarTests : public targetsTest {
protected:
    void makeBars() {
        makeFoe();
        bars = world().first<healthBarManagementSystem>();
        player = world().first<playerHealthBarManagementSystem>();
        ASSERT_TRUE(bars && player);
    }

    int addBar(const ref<sceneObject>& owner, bool inPanel = false) {
        return bars->addNewTargetSlider(owner, templateNamed("ui/targetBar"), {0, 2.1f, 0}, 100, 0, owner->name, color::white, color::red,
                true, inPanel);
    }

    static bool shows(const ref<playerHealthBarManagementSystem>& to, std::size_t which = 0) {
        return to->healthSliderInfoList.at(which)->sliderSceneObject->isActiveInScene();
    }

    ref<healthBarManagementSystem> bars;
    ref<playerHealthBarManagementSystem> player;
};

TEST_F(healthBarTests, aBarShowsOverWhoeverIsInSight) {
    makeBars();
    EXPECT_EQ(addBar(foe), 1);
    play(0.1f);
    EXPECT_TRUE(shows(player));

    const auto wall = world().find("wall");

    struct {
        const char* what;
        std::function<void()> change, back;
    } hides[] = {
            {"a wall", [&] { wall->setActive(true); }, [&] { wall->setActive(false); }},
            {"distance", [&] { player->distanceToShowSlider = 5; }, [&] { player->distanceToShowSlider = 40; }},
            {"being behind the player",
                    [&] {
                        foe->transform.setPosition({0, 0, -20});
                    },
                    [&] {
                        foe->transform.setPosition({0, 0, 8});
                    }},
            {"being out of the picture",
                    [&] {
                        foe->transform.setPosition({30, 0, 8});
                    },
                    [&] {
                        foe->transform.setPosition({0, 0, 8});
                    }},
            {"sleep", [&] { foe->setActive(false); }, [&] { foe->setActive(true); }},
            {"its owner's wish", [&] { bars->setSliderVisibleState(1, false); }, [&] { bars->setSliderVisibleState(1, true); }},
            {"being switched off", [&] { player->setShowSlidersActiveState(false); }, [&] { player->setShowSlidersActiveState(true); }},
            {"a locked view",
                    [&] {
                        player->disableHealthBarsOnLockedCamera = true;
                        rig->cameraType = playerCamera::typeOfCamera::locked;
                    },
                    [&] { rig->cameraType = playerCamera::typeOfCamera::free; }},
            {"a pause", [&] { player->pauseOrResumeShowHealthSliders(true); }, [&] { player->pauseOrResumeShowHealthSliders(false); }},
            {"an event for all players", [&] { bars->disableHealhtBars(); }, [&] { bars->enableHealhtBars(); }},
            {"a pause that outlasts a menu",
                    [&] {
                        bars->pauseOrResumeShowHealthSliders(true);
                        for (const bool open : {true, false})
                            world().first<menuPause>()->openOrCloseIngameMenu("Map", open, {}, false, true);
                    },
                    [&] { bars->pauseOrResumeShowHealthSliders(false); }},
            {"a view that nobody looks through", [&] { rig->enableOrDisableMainCamera(false); },
                    [&] { rig->enableOrDisableMainCamera(true); }},
    };

    for (const auto& by : hides) {
        by.change();
        play(0.1f);
        EXPECT_FALSE(shows(player)) << by.what;
        by.back();
        play(0.1f);
        EXPECT_TRUE(shows(player)) << by.what;
    }
    world().destroyNow(foe);
    play(0.1f);
    EXPECT_FALSE(shows(player));
    bars->removeTargetSlider(1);
    EXPECT_TRUE(player->healthSliderInfoList.empty());
}

/// Neither does a zone between both, nor the wall at the player's back.
TEST_F(healthBarTests, onlyWhatStandsBetweenHidesABar) {
    makeBars();
    foe->transform.setPosition({0, 0, 3});
    addBar(foe);
    build(R"({ "name": "zone", "localPosition": [0, 1, 1], "boxCollider": { "isTrigger": true, "size": [9, 9, 0.5] } })");
    const vector3 back = eye().position() + normalized(eye().position() - foe->transform.position() - vector3::up) * 0.1f;
    build(R"({ "name": "back", "boxCollider": { "center": [0, 0, -0.5], "size": [9, 9, 1] } })")->transform.setPosition(back);
    play(0.1f);
    ASSERT_LT(distance(eye().position(), back), 0.2f);
    EXPECT_TRUE(shows(player));
}

TEST_F(healthBarTests, aBarStaysOnItsOwnerWhileBothRunAndTurn) {
    atAllRates([&] {
        makeBars();
        addBar(foe);
        play(0.1f);
        const auto bar = player->healthSliderInfoList[0]->sliderRectTransform;
        for (int i = 0; i < 20; ++i) {
            foe->transform.move({6 * frameTime(), 0, 0});
            rig->object().transform.turn({0, 90 * frameTime(), 0});
            frames(1);
            ASSERT_TRUE(bar->object().isActiveInScene());
            expectOver(bar, foe->transform.position() + vector3{0, 2.1f, 0});
        }
    });
}

/// Who hangs from a roof has its bar below the feet, and the roof does not hide it.
TEST_F(healthBarTests, upIsWhereTheOwnersHeadIs) {
    makeBars();
    build(R"({ "name": "roof", "localPosition": [0, 3.1, 8], "boxCollider": { "size": [9, 0.2, 9] } })");
    foe->add<playerController>()->setEnabled(false);
    foe->transform.setPose({0, 3, 8}, rotation::fromEuler({0, 0, 180}));
    addBar(foe);
    play(0.1f);
    EXPECT_TRUE(shows(player));
    expectOver(player->healthSliderInfoList[0]->sliderRectTransform, {0, 0.9f, 8});
}

/// Whoever was not seen yet has no bar until it is.
TEST_F(healthBarTests, anOwnerIsLocatedFirst) {
    using modes = playerHealthBarManagementSystem::showSliderModeFirstTime;
    for (const auto mode : {modes::inScreen, modes::distance, modes::raycast}) {
        makeBars();
        player->showSliderFirstTimeMode = mode;
        player->distanceToShowSlider = 20;
        foe->transform.setPosition({0, 0, -30});
        bars->addNewTargetSlider(foe, templateNamed("ui/targetBar"), {0, 2.1f, 0}, 100, 0, "Foe", color::white, color::red, false, false);
        play(0.1f);
        EXPECT_FALSE(player->healthSliderInfoList[0]->sliderOwnerLocated);
        foe->transform.setPosition(projectOnPlane(eye().position() + eye().forward() * 8, vector3::up));
        play(0.1f);
        EXPECT_TRUE(player->healthSliderInfoList[0]->sliderOwnerLocated) << static_cast<int>(mode);
        EXPECT_TRUE(shows(player));
        world().clear(true);
    }
}

/// Players come and go at any time, and amounts and limits in any order.
TEST_F(healthBarTests, aLatePlayerSeesWhatIsThere) {
    makeBars();
    const int ID = addBar(foe);
    bars->updateSliderAmount(ID, 140);
    bars->updateSliderMaxValue(ID, 150);
    bars->udpateSliderInfo(ID, "Brute", color::yellow, color::green);
    bars->updateSliderAmount(99, 1);
    bars->removeTargetSlider(99);

    const auto late = build(
            R"({ "name": "late", "localPosition": [0, 1, 0], "camera": {}, "playerHealthBarManagementSystem": { "mainCamera": ".", "healtSlidersParent": "sheet", "playerSceneObject": "." },
                               "children": [ { "name": "sheet", "canvas": {} } ] })")
                              ->get<playerHealthBarManagementSystem>();
    play(0.1f);
    for (const auto& seer : {player, late}) {
        ASSERT_EQ(seer->healthSliderInfoList.size(), 1u);
        const healthSliderInfo& info = *seer->healthSliderInfoList[0];
        EXPECT_EQ(info.healthSlider->value, 140);
        EXPECT_EQ(info.healthSlider->maxValue, 150);
        EXPECT_EQ(info.sliderInfo->nameText->text(), "Brute");
        EXPECT_TRUE(shows(seer));
    }
    bars->setSliderVisibleStateForPlayer(ID, &late->object(), false);
    play(0.1f);
    EXPECT_TRUE(shows(player) && !shows(late));

    world().destroyNow(&late->object());
    bars->updateSliderAmount(ID, 20);
    EXPECT_EQ(player->healthSliderInfoList[0]->healthSlider->value, 20);
    bars->showSlidersActive = false;
    EXPECT_EQ(addBar(foe), -1);
}

TEST_F(healthBarTests, theFixedPanelShowsWhoeverIsNearestToTheMiddle) {
    makeBars();
    const auto panel =
            build(R"({ "name": "hud", "canvas": {}, "children": [ { "name": "panel", "active": false, "template": "ui/targetBar" } ] })")
                    ->transform.find("panel");
    player->useHealthSlideInfoOnScreen = true;
    player->healthSlideInfoOnScreenSceneObject = &panel->object();
    player->healthSlideInfoOnScreen = panel->object().get<AIHealtSliderInfo>();
    const auto other = world().copy(foe, vector3{3, 0, 8});
    other->name = "other";
    const int first = addBar(foe, true), second = addBar(other, true);
    const auto named = [&] { return panel->object().isActive() ? player->healthSlideInfoOnScreen->nameText->text() : ""; };
    play(0.1f);
    EXPECT_EQ(named(), "foe");
    EXPECT_FALSE(shows(player));  // it has no bar of its own then
    bars->enableHealhtBars();
    play(0.1f);
    EXPECT_FALSE(shows(player));
    bars->updateSliderAmount(first, 30);
    EXPECT_EQ(player->healthSlideInfoOnScreen->healthSlider->value, 30);

    foe->transform.setPosition({-6, 0, 8});
    play(0.1f);
    EXPECT_EQ(named(), "other");
    EXPECT_EQ(player->healthSlideInfoOnScreen->healthSlider->value, 100);
    bars->removeTargetSlider(second);
    bars->removeTargetSlider(first);
    EXPECT_EQ(named(), "");
}

/// In the player's panel, instead of over its head.
TEST_F(healthBarTests, aBossShowsItsHealth) {
    build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "template": "input/actions" },
        { "name": "player", "template": "character", "children": [ { "name": "body", "playerController": { "playerID": 1 } } ] },
        { "name": "boss", "tag": "enemy", "localPosition": [0, 0, 6], "boxCollider": { "center": [0, 1, 0] },
          "health": { "useHealthSlideInfoOnScreen": true, "settings": { "enemyHealthSlider": "template:ui/targetBar", "enemyName": "Boss" } } } ])");
    seconds(1.5f);
    const auto shown = world().all<AIHealtSliderInfo>();
    EXPECT_TRUE(std::ranges::any_of(shown, [](const auto& bar) { return bar->nameText && bar->nameText->text() == "Boss"; }));
}
