#include "devices/lasers/laserPlayer.h"
#include "platform/ui/uiSlider.h"
#include "platform/ui/uiText.h"
#include "tests/support/playerScene.h"

class setLaserRefractionsTests : public playerScene {};

TEST_F(setLaserRefractionsTests, aSliderSaysHowOftenTheThrownBeamBounces) {
    makePlayer();
    build(R"({ "name": "sheet", "canvas": {}, "children": [ { "name": "text", "uiText": {} },
        { "name": "bounces", "uiSlider": { "maxValue": 6, "wholeNumbers": true, "onChange": [ { "call": "getSliderValue" } ] }, "setLaserRefractions": { "objectToChange": "scene:player/body", "textValue": "../text" } } ] })");
    frames(1);
    const auto slider = world().find("sheet/bounces")->get<uiSlider>();
    const auto words = world().find("sheet/text")->get<uiText>();
    slider->setValue(3);
    EXPECT_EQ(std::string(words->text), "3");
    const auto beam = part<laserPlayer>();
    beam->object().setActive(true);
    frames(1);
    EXPECT_EQ(beam->reflactionLimit, 4) << "also when it shines for the first time afterwards";
    slider->setValue(0);
    EXPECT_EQ(std::string(words->text), "");
    EXPECT_EQ(beam->reflactionLimit, 1);
}
