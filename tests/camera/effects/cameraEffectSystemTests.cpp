#include "camera/effects/cameraEffectSystem.h"
#include "tests/support/testScene.h"

using cameraEffects = testScene;

TEST_F(cameraEffects, bearAnIndexThatIsNotInTheirList) {
    for (const char* index : {"2", "-1"}) {
        const auto effects = build(R"({ "camera": {}, "cameraEffectSystem": { "currentCameraEffectIndex": )" + std::string(index)
                + R"(, "cameraEffectInfoList": [ { "Name": "A" }, { "Name": "B" } ] } })")
                                     ->get<cameraEffectSystem>();
        frames(1);
        effects->setCameraEffectActiveState(true);
        effects->setNextCameraEffect();
        EXPECT_TRUE(effects->currentCameraEffectIndex == 0 || effects->currentCameraEffectIndex == 1) << index;
    }
}
