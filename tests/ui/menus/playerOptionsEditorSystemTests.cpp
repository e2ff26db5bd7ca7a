#include "platform/storage/preferences.h"
#include "platform/ui/uiScrollBar.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"
#include "ui/menus/playerOptionsEditorSystem.h"

class playersOptions : public testScene {
protected:
    ref<playerOptionsEditorSystem> options;
    ref<witness> game;

    void open(const std::string& more = "", int framesPlayed = 3) {
        const auto menu =
                build(R"({ "name": "menu", "canvas": {}, "witness": {}, "playerOptionsEditorSystem": { )" + more + R"( "optionInfoList": [
            { "Name": "Dark", "scrollBar": "switch", "currentScrollBarValue": false, "defaultScrollerbarValue": true, "useOppositeBoolValue": true, "optionEvent": [ { "call": "hear" } ] },
            { "Name": "Loud", "useScrollBar": false, "useSlider": true, "slider": "slider", "currentSliderValue": 1, "defaultSliderValue": 0.5, "showSliderText": true, "sliderText": "text", "floatOptionEvent": [ { "call": "hear" } ] } ] },
            "children": [ { "name": "switch", "uiScrollBar": { "onChange": [ { "on": "..", "call": "setOptionByScrollBar" } ] } },
                          { "name": "slider", "uiSlider": { "onChange": [ { "on": "..", "call": "setOptionBySlider" } ] } }, { "name": "text", "uiText": {} } ] })");
        options = menu->get<playerOptionsEditorSystem>();
        game = menu->get<witness>();
        frames(framesPlayed);
    }

    ref<uiScrollBar> bar() const { return options->optionInfoList[0]->scrollBar; }

    ref<uiSlider> slider() const { return options->optionInfoList[1]->slider; }
};

TEST_F(playersOptions, changeTheGameOnceForEachMove) {
    open();
    EXPECT_EQ(game->take(), "True 1");
    bar()->setValue(0.49f);
    EXPECT_EQ(bar()->value(), 0);
    EXPECT_EQ(game->take(), "True");
    bar()->setValue(0.5f);
    EXPECT_EQ(bar()->value(), 1);
    EXPECT_EQ(game->take(), "False");
    slider()->setValue(0.25f);
    EXPECT_EQ(game->take(), "0.25");
    bar()->setValue(0);
    game->take();
    options->setDefaultValues();
    EXPECT_EQ(game->take(), "False 0.5");
    EXPECT_EQ(options->optionInfoList[1]->sliderText->text(), "0.5");
}

TEST_F(playersOptions, workForWhoWasAwayAtFirst) {
    open("", 0);
    options->object().setActive(false);
    frames(3);
    options->object().setActive(true);
    frames(3);
    EXPECT_EQ(game->take(), "True 1");
}

TEST_F(playersOptions, ofANewGameMayWaitForAChoice) {
    open(R"("initializeOptionsOnlyWhenLoadingGame": true, )");
    EXPECT_EQ(game->take(), "");
    EXPECT_EQ(slider()->value(), 1);
}

TEST_F(playersOptions, outliveTheScene) {
    gamePreferences().removeAll();
    const std::string remembers = R"("remembersChoices": true, )";
    open(remembers);
    slider()->setValue(0.25f);
    bar()->setValue(1);
    world().clear(true);
    open(remembers);
    EXPECT_EQ(game->take(), "False 0.25");
    EXPECT_EQ(slider()->value(), 0.25f);

    const auto other = world().copy(&options->object());  // another character of the same player
    frames(5);
    slider()->setValue(0.5f);
    other->broadcast("setUsedByAIState", false);
    EXPECT_EQ(other->getBelow<uiSlider>()->value(), 0.5f);
    gamePreferences().removeAll();
}

TEST_F(playersOptions, tellTheGameWhatTheSliderShows) {
    open();
    game->take();
    options->optionInfoList[1]->currentSliderValue = 7;  // it ends at 1
    options->initializeOptionValues();
    EXPECT_EQ(game->take() + " " + options->optionInfoList[1]->sliderText->text(), "True 1 1");
}
