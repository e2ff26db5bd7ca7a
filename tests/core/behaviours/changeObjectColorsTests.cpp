#include "core/behaviours/audioClipBip.h"
#include "core/behaviours/changeObjectColors.h"
#include "core/behaviours/playSoundOnTriggerEnter.h"
#include "core/behaviours/replaceMaterialSystem.h"
#include "core/behaviours/setObjectScaleSystem.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/material.h"
#include "platform/graphics/meshRenderer.h"
#include "tests/support/testScene.h"

using looksAndSounds = testScene;

TEST_F(looksAndSounds, beepsGrowFasterAndHigher) {
    const auto o = build(
            R"({ "name": "grenade", "soundSource": {}, "audioClipBip": { "playTime": 3, "playRate": 1, "increasePlayRateSpeed": 0.3, "increasePitchSpeed": 0.1 } })");
    seconds(1.1f);  // from now on a beep is due whenever its pause has passed
    const auto beeper = o->get<audioClipBip>();
    const auto source = o->get<soundSource>();
    beeper->intializeBip();
    std::vector<float> pauses;
    float pitch = source->pitch, last = now();
    for (int i = 0; i < 140; ++i) {
        frames(1);
        if (source->pitch == pitch) continue;
        pitch = source->pitch;
        pauses.push_back(now() - last);
        last = now();
    }
    ASSERT_GT(pauses.size(), 8u);
    const float expected[] = {0, 0.7f, 0.4f, 0.1f, 0.1f};
    for (int i = 0; i < 5; ++i) EXPECT_NEAR(pauses[i], expected[i], 0.041f) << i;
    EXPECT_NEAR(pitch, 1 + 0.1f * static_cast<float>(pauses.size()), 0.001f);
    EXPECT_TRUE(beeper->audioPlayed == false && pauses.back() < 0.15f);
    seconds(1);
    EXPECT_TRUE(beeper->audioPlayed);
    beeper->disableBip();
    EXPECT_EQ(source->pitch, 1);
}

TEST_F(looksAndSounds, materialsAreBlendedAndSwapped) {
    const auto paint = makeMaterial(assetNamed<shader>("standard")), gold = makeMaterial(paint->shader());
    paint->setMainColor(color::red);
    const auto o = world().create("statue");
    const auto shown = o->add<meshRenderer>();
    shown->setMaterials({paint, paint});
    const auto swap = o->add<replaceMaterialSystem>();
    swap->objectToUse = o;
    swap->materialToReplace = gold;
    swap->setMaterialState(true);
    EXPECT_TRUE(shown->materials().size() == 2 && shown->materials()[1] == gold);
    swap->setMaterialState(false);
    EXPECT_EQ(shown->materials()[1], paint);
}

TEST_F(looksAndSounds, coloursBlendWithinThreeSecondsOfPlay) {
    const auto paint = makeMaterial(assetNamed<shader>("standard")), other = makeMaterial(paint->shader());
    atAllRates([&] {
        paint->setMainColor(color::red);
        world().create("wall")->add<changeObjectColors>()->setCurrentColors({paint, other}, {color::blue});
        seconds(0.2f);
        const color before = paint->mainColor();
        EXPECT_NEAR(before.b, 0.36f, 0.01f);  // as far at any frame rate
        gameTime().scale = 0;
        seconds(1);
        EXPECT_EQ(paint->mainColor(), before);
        gameTime().scale = 1;
        seconds(3);
        EXPECT_EQ(paint->mainColor(), color::blue);
    });
}

/// Most things in a scene name no material and wear the usual one.
TEST_F(looksAndSounds, whatWearsTheUsualMaterialIsSwappedToo) {
    const auto gold = makeMaterial(assetNamed<shader>("standard"));
    const auto o =
            build(R"({ "name": "statue", "meshRenderer": { "mesh": "box 1 1 1" }, "replaceMaterialSystem": { "objectToUse": "." } })");
    const auto shown = o->get<meshRenderer>();
    const auto usual = shown->materialOf(0);
    o->get<replaceMaterialSystem>()->materialToReplace = gold;
    o->get<replaceMaterialSystem>()->setMaterialState(true);
    EXPECT_EQ(shown->materialOf(0), gold);
    o->get<replaceMaterialSystem>()->setMaterialState(false);
    EXPECT_EQ(shown->materialOf(0), usual);
}

TEST_F(looksAndSounds, coloursWaitWhileTheGameIsPaused) {
    const auto paint = makeMaterial(assetNamed<shader>("standard"));
    paint->setMainColor(color::red);
    world().create("wall")->add<changeObjectColors>()->setCurrentColors({paint}, {color::blue});
    seconds(0.2f);
    const color before = paint->mainColor();
    gameTime().scale = 0;
    seconds(1);
    EXPECT_EQ(paint->mainColor(), before);
}

TEST_F(looksAndSounds, belongToTheirOwnObjectUnlessDataSaysOtherwise) {
    const auto bell = build(
            R"({ "name": "bell", "soundSource": { "clip": "sounds/fire.ogg", "loop": true }, "simpleAudioPlay": {}, "playSoundOnTriggerEnter": {} })");
    const auto crate = build(
            R"({ "name": "crate", "meshRenderer": { "mesh": "box 1 1 1" }, "replaceMaterialSystem": { "materialToReplace": "glow" }, "setObjectScaleSystem": {} })");
    frames(2);
    EXPECT_TRUE(bell->get<soundSource>()->isPlaying());
    bell->get<playSoundOnTriggerEnter>()->playSound();
    EXPECT_TRUE(bell->get<playSoundOnTriggerEnter>()->mainAudioSource);
    crate->get<replaceMaterialSystem>()->setMaterialState(true);
    EXPECT_TRUE(crate->get<meshRenderer>()->materials() == std::vector{assetNamed<material>("glow")});
    crate->get<setObjectScaleSystem>()->changeScale({2, 2, 2});
    frames(2);
    EXPECT_EQ(crate->transform.localScale(), (vector3{2, 2, 2}));
}
