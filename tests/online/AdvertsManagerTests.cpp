#include "online/AdvertsManager.h"
#include "blocks/eventMachine.h"
#include "online/AdsInitializer.h"
#include "platform/ui/canvas.h"
#include "tests/online/advertsForTests.h"
#include "tests/support/testScene.h"

class AdvertsManagerTests : public testScene {
protected:
    void SetUp() override {
        setAdvertProvider(provider);
        build(R"([ { "name": "adverts", "AdvertsManager": { "_genericBannerAdUnitIdAndroid": "B", "_genericInterstitialAdUnitIdAndroid": "I", "_genericRewardedAdUnitIdAndroid": "R", "warningsManagerTag": "warnings" } },
          { "name": "warnings", "tag": "warnings", "eventMachine": { "states": [ { "Name": "quiet" }, { "Name": "warned" } ], "fromAnywhere": [ { "event": "ShowWarningAdsNotReady", "to": "warned" } ] } },
          { "name": "reward", "eventMachine": { "states": [ { "Name": "open" }, { "Name": "AdSuccess" }, { "Name": "AdError" } ],
            "fromAnywhere": [ { "event": "AdSuccess", "to": "AdSuccess" }, { "event": "AdError", "to": "AdError" } ] } } ])");
        manager = world().find("adverts")->get<AdvertsManager>();
        frames(2);
    }

    void TearDown() override {
        world().clear(true);
        setAdvertProvider(nullptr);
        testScene::TearDown();
    }

    static std::string& stateOf(const std::string& name) { return world().find(name)->get<eventMachine>()->currentState; }

    shared<advertsForTests> provider = std::make_shared<advertsForTests>();
    ref<AdvertsManager> manager;
};

TEST_F(AdvertsManagerTests, loadsWhatIsNotReadyAndShowsWhatIs) {
    EXPECT_EQ(provider->take(), "load B load I load R ");
    manager->ShowGenericInterstitialAd();
    manager->ShowGenericInterstitialAd();  // one routine
    manager->ShowGenericRewardedAd();      // not held up by the other
    EXPECT_EQ(provider->take(), "load I load R ");
    gameTime().scale = 0;  // one asks for them in menus
    seconds(1.1f);
    gameTime().scale = 1;
    EXPECT_EQ(provider->take(), "load I load R ");
    manager->advertLoaded("  I ");
    EXPECT_TRUE(manager->genericInsterstitialReady && !manager->genericRewardedReady);
    seconds(1.1f);
    EXPECT_EQ(provider->take(), "load R ");  // and nobody shows it until he is asked again
    manager->ShowGenericInterstitialAdWithDelay(1);
    seconds(0.9f);
    EXPECT_EQ(provider->take().find("show"), std::string::npos);
    seconds(0.2f);
    EXPECT_NE(provider->take().find("show I"), std::string::npos);
    manager->advertEnded("I", advertResult::completed);
    EXPECT_FALSE(manager->genericInsterstitialReady);  // a unit serves once
    EXPECT_EQ(provider->take(), "load I ");
}

TEST_F(AdvertsManagerTests, tellsOnlyWhoWaitsForAReward) {
    const struct {
        bool waits, shown;
        advertResult result;
        std::string reward, warning;
    } cases[] = {
            {true, true, advertResult::completed, "AdSuccess", "quiet"},
            {true, true, advertResult::skipped, "open", "quiet"},
            {true, false, advertResult::skipped, "AdError", "quiet"},
            {false, false, advertResult::skipped, "open", "warned"},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.reward + c.warning);
        stateOf("reward") = "open", stateOf("warnings") = "quiet";
        manager->advertLoaded("R");
        if (c.waits) manager->ShowGenericRewardedAdFSM(world().find("reward")->get<eventMachine>());
        else manager->ShowGenericRewardedAd();
        provider->take();
        if (c.shown) manager->advertEnded("R", c.result);
        else manager->advertNotShown("R", "ERROR", "no advert");
        EXPECT_EQ(stateOf("reward"), c.reward);
        EXPECT_EQ(stateOf("warnings"), c.warning);
        EXPECT_EQ(provider->take(), "load R ");
        manager->advertNotShown("I", "ERROR", "no advert");  // has nothing to do with the reward
        EXPECT_EQ(stateOf("reward"), c.reward);
    }
}

/// Who presses twice sees one advert and gets its reward, once.
TEST_F(AdvertsManagerTests, rewardsWhoeverSawItDespiteFurtherPresses) {
    const auto reward = world().find("reward")->get<eventMachine>(), other = world().find("warnings")->get<eventMachine>();
    manager->advertLoaded("R");
    provider->take();
    manager->ShowGenericRewardedAdFSM(reward);
    manager->ShowGenericRewardedAdFSM(reward);
    manager->ShowGenericRewardedAdFSM(other);
    manager->ShowGenericRewardedAdWithDelay(0);
    manager->ShowGenericRewardedAd();
    frames(2);
    EXPECT_EQ(provider->take(), "show R ");
    EXPECT_EQ(stateOf("reward"), "open");
    manager->advertEnded("R", advertResult::completed);
    EXPECT_EQ(stateOf("reward"), "AdSuccess");
    manager->advertLoaded("R");
    provider->take();
    manager->ShowGenericRewardedAdFSM(reward);
    EXPECT_EQ(provider->take(), "show R ");
}

TEST_F(AdvertsManagerTests, localOnesShowTheWholeWay) {
    world().clear(true);
    setAdvertProvider(nullptr);
    build(R"({ "name": "adverts", "AdsInitializer": {}, "AdvertsManager": {} })");
    manager = world().find("adverts")->get<AdvertsManager>();
    seconds(3);
    ASSERT_TRUE(manager->genericInsterstitialReady && manager->genericRewardedReady && manager->genericBannerReady);
    manager->ShowGenericInterstitialAd();
    seconds(1);
    EXPECT_TRUE(world().first<canvas>());
    seconds(3);
    EXPECT_FALSE(world().first<canvas>());
    seconds(1.5f);
    EXPECT_TRUE(manager->genericInsterstitialReady);
}
