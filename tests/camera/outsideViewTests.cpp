#include "camera/outsideView.h"
#include "camera/playerCamera.h"
#include "core/playerStatesManager.h"
#include "platform/scene/loading.h"
#include "tests/support/testScene.h"

class outsideViewTests : public testScene {
protected:
    void SetUp() override {
        loadScene(findOrListScene("playground"));
        seconds(0.5f);
        rig = world().find("players/Player 1/rig")->get<playerCamera>();
        rig->changeCameraToThirdOrFirstView(true);
        seconds(0.5f);
    }

    ref<playerCamera> rig;
};

/// M, and M again.
TEST_F(outsideViewTests, whoLowersHisFistsLooksThroughHisOwnEyesAgain) {
    const auto modes = world().find("players/Player 1/body")->get<playerStatesManager>();
    modes->setPlayerModeByName("Close Combat");
    seconds(0.5f);
    EXPECT_FALSE(rig->isFirstPersonActive() || rig->isChangeCameraViewEnabled());
    modes->setPlayerModeByName("Weapons");
    seconds(0.5f);
    EXPECT_TRUE(rig->isFirstPersonActive() && rig->isChangeCameraViewEnabled());
}

TEST_F(outsideViewTests, itLastsUntilNothingNeedsItAnyMore) {
    const auto view = rig->object().get<outsideView>();
    view->showFor("fists");
    view->showFor("blade");
    view->endFor("fists");
    seconds(0.2f);
    EXPECT_FALSE(rig->isFirstPersonActive());
    view->endFor("blade");
    view->showFor("bow");  // from one hand into the other
    seconds(0.2f);
    EXPECT_FALSE(rig->isFirstPersonActive());
    view->endFor("bow");
    seconds(0.2f);
    EXPECT_TRUE(rig->isFirstPersonActive());
}

TEST_F(outsideViewTests, aPlaceHasItsOwnWordOnWhetherTheViewChanges) {
    const auto view = rig->object().get<outsideView>();
    rig->enableOrDisableChangeCameraView(false);
    view->showFor("fists");
    view->endFor("fists");
    EXPECT_FALSE(rig->isChangeCameraViewEnabled());
    view->showFor("fists");
    rig->setOriginalchangeCameraViewEnabledValue();  // he leaves it
    EXPECT_FALSE(rig->isChangeCameraViewEnabled());
    view->endFor("fists");
    EXPECT_TRUE(rig->isChangeCameraViewEnabled());
}
