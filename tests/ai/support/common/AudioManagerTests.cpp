#include "ai/support/common/AudioManager.h"
#include "ai/support/common/PoolManager.h"
#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "tests/support/testScene.h"

using namespace PlixModules::PlixCommonGameLibrary;
using Audio::AudioManager;

class soundsOfThePool : public testScene {
protected:
    ref<soundClip> click = assetNamed<soundClip>("sounds/click.ogg"), door = assetNamed<soundClip>("sounds/doorClose.ogg");
    static constexpr vector3 here{};
    ref<AudioManager> manager = AudioManager::Instance();

    static int playing() {
        int count = 0;
        for (const auto& s : world().all<soundSource>()) count += s->isPlaying();
        return count;
    }
};

TEST_F(soundsOfThePool, comeBackWhereverTheyWere) {
    const auto walker = build(R"({ "name": "walker", "localPosition": [3, 0, 0], "localScale": [2, 2, 2] })");
    const auto first = manager->PlaySound(&walker->transform, door, 20, 1, 1);
    ASSERT_TRUE(first && first->isPlaying() && first->object().transform.position() == vector3(3, 0, 0));
    walker->transform.setPosition({5, 0, 0});
    EXPECT_TRUE(first->object().transform.position() == vector3(5, 0, 0));
    world().destroyNow(walker);
    ASSERT_TRUE(first && first->isPlaying()) << "one hears it to its end";
    const auto other = manager->PlaySound({0, 0, 9}, click, 20, 1, 1);
    EXPECT_TRUE(other != first);
    seconds(5);
    EXPECT_TRUE(first && playing() == 0 && !first->object().isActive() && !first->object().transform.parent());
    const auto again = manager->PlaySound({1, 0, 0}, click, 20, 1, 1);
    EXPECT_TRUE((again == first || again == other) && again->object().transform.position() == vector3(1, 0, 0));
    EXPECT_TRUE(distance(again->object().transform.worldScale(), vector3::one) < 0.001f);
}

TEST_F(soundsOfThePool, areNeverLentToTwo) {
    const auto first = manager->PlaySound(here, door, 20, 1, 1);
    const auto item = first->object().get<PlixModules::PlixUtilities::IPoolable>();
    Pooling::PoolManager::Instance()->ReturnObject("AudioSource", item);  // by hand, while it sounds
    seconds(4);                                                           // its silence is noticed, too
    const auto one = manager->PlaySound(here, door, 20, 1, 1), other = manager->PlaySound(here, door, 20, 1, 1);
    EXPECT_TRUE(one != other);
}

TEST_F(soundsOfThePool, soundAsTheyShould) {
    const auto flat = manager->PlayNonSpatialSound(click, 1, 1);
    EXPECT_TRUE(!flat->spatial && flat->maxDistance == 1);
    seconds(3);
    EXPECT_TRUE(manager->PlaySound(here, click, 20, 1, 1)->spatial) << "whoever had it last";
    const auto config = asset::make<Audio::SoundConfig>("some");
    EXPECT_FALSE(manager->PlaySound(here, config));
    config->audioClips = {click, door};
    for (const float scale : {1.f, 0.5f, 0.f}) {
        gameTime().scale = scale;
        for (int i = 0; i < 20; ++i) {
            const float pitch = manager->PlaySound(here, config)->pitch / (scale > 0 ? scale : 1);
            EXPECT_TRUE(pitch >= 0.8f && pitch <= 1.2f) << pitch;
        }
    }
    seconds(3);  // a standstill: they are heard, and come back after it
    gameTime().scale = 1;
    seconds(5);
    EXPECT_EQ(playing(), 0);
    for (const auto& s : world().all<soundSource>()) EXPECT_FALSE(s->object().isActive());

    const auto own = build(R"({ "soundSource": {} })")->get<soundSource>();
    manager->PlaySound(here, door, 20, own, false, 1, 1);
    EXPECT_TRUE(manager->PlaySound(here, click, 20, own, false, 1, 1) == own && own->clip == door);
    EXPECT_TRUE(manager->PlaySound(here, click, 20, own, true, 1, 1) == own && own->clip == click);
    asset::discard(config);
}

TEST_F(soundsOfThePool, goOnInTheNextScene) {
    for (int i = 0; i < 5; ++i) manager->PlaySound(here, door, 20, 1, 1);
    world().clear();
    frames(3);
    EXPECT_TRUE(AudioManager::Instance() == manager && world().all<soundSource>().empty());
    build(R"({ "name": "own pools", "PoolManager": {} })");  // it knows nothing of sounds
    EXPECT_TRUE(manager->PlaySound(here, door, 20, 1, 1)->isPlaying());

    build(R"([ { "name": "sounds", "AudioManager": { "audioSourceTemplate": "../loud" } }, { "name": "loud", "active": false, "soundSource": {}, "PoolableSceneObject": {} } ])");
    const auto next = AudioManager::Instance();
    EXPECT_EQ(next->PlaySound(here, door, 20, 1, 1)->object().name, "loud(Clone)");
    world().clear();  // its template goes with the scene, the manager does not
    EXPECT_TRUE(AudioManager::Instance() == next && next->PlaySound(here, door, 20, 1, 1)->isPlaying());
}
