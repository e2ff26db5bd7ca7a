#include "platform/audio/inside/soundChannel.h"
#include "platform/audio/inside/soundFile.h"
#include "platform/audio/soundClip.h"
#include "platform/audio/soundListener.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/storage/files.h"
#include "tests/support/alteredOgg.h"
#include "tests/support/testScene.h"
#include "tests/support/whistle.h"

class soundTests : public testScene {
protected:
    static constexpr int rate = 8000;

    /// A whistle as a .wav file.
    static ref<soundClip> whistle(float seconds, int channels = 1) {
        const std::string file = persistentFolder() + "/whistle" + toText(seconds) + ".wav";
        EXPECT_TRUE(writeFileSafely(file, ::whistle(seconds, channels, rate)));
        const auto clip = soundClip::fromFile(file);
        while (!clip->isReady()) std::this_thread::yield();
        return clip;
    }

    /// How loud it is on both sides, after the device has faded in.
    struct loudness {
        float left = 0, right = 0;
    };

    loudness heard(float time) {
        loudness all;
        for (int i = 0; i < roundToInt(time / step); ++i) {
            frames(1);
            const auto samples = renderSound(static_cast<int>(rate * step));
            for (std::size_t k = 0; k < samples.size(); k += 2) all.left += std::abs(samples[k]), all.right += std::abs(samples[k + 1]);
        }
        return {all.left / (time * rate), all.right / (time * rate)};
    }

    ref<soundSource> source(ref<soundClip> clip, vector3 at = {}) {
        const auto s = world().create("source")->add<soundSource>();
        s->object().transform.setPosition(at);
        s->clip = clip;
        return s;
    }
};

TEST_F(soundTests, aSoundPlaysAsLongAsItsClipAndPitchSay) {
    const auto clip = whistle(0.5f);
    EXPECT_EQ(clip->length(), 0.5f);
    EXPECT_EQ(clip->file(), "whistle0.5.wav");

    const struct {
        const char* what;
        float pitch;
        int framesToEnd;
    } cases[] = {{"plain", 1, 25}, {"an octave up", 2, 13}, {"slow", 0.5f, 50}, {"still", 0, -1}, {"broken", NAN, -1}};

    for (const auto& c : cases) {
        const auto s = source(clip);
        s->pitch = c.pitch;
        s->play();
        int played = 0;
        while (s->isPlaying() && played < 100) frames(1), ++played;
        EXPECT_EQ(played < 100 ? played - 1 : -1, c.framesToEnd) << c.what;
    }
}

TEST_F(soundTests, pausingKeepsASoundAlive) {
    const auto s = source(whistle(0.2f));
    const auto staysFor = [&](float time) {
        seconds(time);
        return s->isPlaying();
    };
    s->play();
    s->pause();
    EXPECT_TRUE(staysFor(1));
    s->resume();
    setAllSoundsPaused(true);
    EXPECT_TRUE(staysFor(1));
    s->playsInPause = true;
    EXPECT_FALSE(staysFor(0.3f));
    s->playsInPause = false;
    s->play();
    setAllSoundsPaused(false);
    gameTime().scale = 0;
    EXPECT_FALSE(staysFor(0.3f)) << "a stopped game is no silent game";
    gameTime().scale = 1;
    s->loop = true;
    s->play();
    EXPECT_TRUE(staysFor(0.5f));
    EXPECT_NEAR(s->time(), 0.08f, 0.021f);
    s->loop = false;
    EXPECT_FALSE(staysFor(0.3f));
    s->playOnce(s->clip, 1.2f);
    EXPECT_TRUE(s->isPlaying());
    s->object().setActive(false);
    EXPECT_FALSE(s->isPlaying());
    s->play();
    EXPECT_FALSE(s->isPlaying());
    s->playAtStart = true;
    s->object().setActive(true);
    EXPECT_TRUE(s->isPlaying());
}

TEST_F(soundTests, whatHumsInTheWorldStandsStillWithIt) {
    const struct {
        const char* what;
        bool loop, spatial, goesOn;
    } cases[] = {{"an engine", true, true, false}, {"music", true, false, true}, {"a shot that rings out", false, true, true}};

    for (const auto& c : cases) {
        const auto s = source(whistle(2));
        s->loop = c.loop;
        s->spatial = c.spatial;
        s->play();
        seconds(0.2f);
        const float before = s->time();
        gameTime().scale = 0;
        seconds(0.2f);
        EXPECT_EQ(s->time() > before + 0.1f, c.goesOn) << c.what;
        gameTime().scale = 1;
        seconds(0.2f);
        EXPECT_GT(s->time(), before + 0.1f) << c.what;
    }
}

TEST_F(soundTests, whatIsMissingIsSilent) {
    expectLog("no sound that can be played");
    const auto s = source(assetNamed<soundClip>("sounds/nothing.ogg"));
    s->play();
    EXPECT_FALSE(s->isPlaying());
    s->playOnce({});
    s->setTime(3);
    EXPECT_EQ(s->time(), 0);
    s->setVolume(7);
    EXPECT_EQ(s->volume, 1);
    expectLog("no sound that can be played");
    writeFileSafely(testing::TempDir() + "noise.ogg", "OggS and then something else");
    EXPECT_TRUE(soundClip::fromFile(testing::TempDir() + "noise.ogg")->hasFailed());
}

/// What reaches the loudspeakers.
TEST_F(soundTests, soundsComeFromWhereTheyAre) {
    if (!openSoundDevice(rate)) GTEST_SKIP() << "this OpenAL cannot render into memory";
    const auto ears = world().create("ears")->add<soundListener>();
    const auto s = source(whistle(0.3f, 2), {3, 0, 0});
    s->loop = true;
    s->maxDistance = 20;
    s->play();
    const auto right = heard(0.2f);
    EXPECT_GT(right.right, right.left * 1.5f);
    ears->object().transform.setEulerAngles({0, 180, 0});
    heard(0.1f);
    const auto turned = heard(0.2f);
    EXPECT_GT(turned.left, turned.right * 1.5f);
    s->object().transform.setPosition({0, 0, 25});
    heard(0.1f);
    EXPECT_EQ(heard(0.1f).left, 0) << "too far away";
    s->spatial = false;
    heard(0.1f);
    const auto flat = heard(0.2f);
    EXPECT_GT(flat.left, right.right);
    EXPECT_NEAR(flat.left, flat.right, 0.01f);
    s->pause();
    heard(0.1f);
    EXPECT_EQ(heard(0.1f).left, 0);
    s->stop();

    const auto music = source(whistle(12));  // read while it plays
    music->spatial = false;
    music->setVolume(0.5f);
    music->play();
    heard(0.1f);
    const float level = heard(1).left;
    EXPECT_GT(level, 0.05f);
    music->setTime(9);
    heard(0.1f);
    for (int i = 0; i < 5; ++i) EXPECT_NEAR(heard(0.5f).left, level, level * 0.02f) << "no gaps";
    EXPECT_FALSE((heard(0.6f), music->isPlaying()));
    EXPECT_EQ(heard(0.1f).left, 0);
}

/// Of those who share a screen only the first has ears that are switched on.
TEST_F(soundTests, eachPlayerHearsWhatIsNearHim) {
    if (!openSoundDevice(rate)) GTEST_SKIP() << "this OpenAL cannot render into memory";
    const auto player = [](vector3 at) {
        const auto eye = world().create("eye");
        eye->transform.setPosition(at);
        eye->add<camera>();
        return eye->add<soundListener>();
    };
    player({});
    const auto second = player({0, 0, 60});
    second->setEnabled(false);
    second->object().transform.setEulerAngles({0, 180, 0});
    const auto s = source(whistle(0.3f), {3, 0, 0});
    s->loop = true;
    s->play();
    heard(0.1f);
    const auto near = heard(0.2f);
    s->object().transform.setPosition({-3, 0, 60});  // to the right of the second one, too
    heard(0.1f);
    const auto far = heard(0.2f);
    EXPECT_NEAR(far.right, near.right, near.right * 0.05f);
    EXPECT_GT(far.right, far.left * 1.5f);
    second->object().get<camera>()->setEnabled(false);
    heard(0.1f);
    EXPECT_LT(heard(0.2f).right, near.right * 0.1f) << "nobody looks from there";
}

TEST_F(soundTests, aClickOutlivesItsMenu) {
    if (!openSoundDevice(rate)) GTEST_SKIP() << "this OpenAL cannot render into memory";

    const struct {
        const char* what;
        float length;
        bool spatial, isHeard;
    } cases[] = {{"a click", 0.5f, false, true}, {"a song", 5, false, false}, {"a thing that is gone", 0.5f, true, false}};

    world().create("ears")->add<soundListener>();
    for (const auto& c : cases) {
        const auto s = source(whistle(c.length));
        s->spatial = c.spatial;
        s->playOnce(s->clip);
        heard(0.1f);
        world().destroyNow(&s->object());
        heard(0.1f);
        EXPECT_EQ(heard(0.1f).left > 0, c.isHeard) << c.what;
        heard(0.4f);
    }
}

TEST_F(soundTests, aLoopThatIsSwitchedOffEndsWithItsRound) {
    if (!openSoundDevice(rate)) GTEST_SKIP() << "this OpenAL cannot render into memory";
    world().create("ears")->add<soundListener>();
    const auto brief = whistle(0.2f), music = whistle(12);  // the second one is read ahead
    for (int i = 10; i < 22; ++i) {                         // one of them meets the end of a round
        const auto s = source(i < 21 ? brief : music);
        s->loop = true;
        s->play();
        if (s->clip == music) s->setTime(11);
        EXPECT_GT(heard(static_cast<float>(i) * step).left, 0);
        s->loop = false;
        heard(0.8f);
        EXPECT_EQ(heard(0.4f).left, 0) << "after " << i << " frames";
        world().destroyNow(&s->object());
    }
}

/// A wave that ends on its crest is a click.
TEST_F(soundTests, nothingClicksThatBeginsOrEndsInAWave) {
    if (!openSoundDevice(rate)) GTEST_SKIP() << "this OpenAL cannot render into memory";
    const auto s = source(whistle(0.3f));
    s->loop = true;
    s->spatial = false;
    float last = 0, steepest = 0;
    const auto steepestIn = [&](int count) {
        steepest = 0;
        for (int i = 0; i < count; ++i) {
            frames(1);
            for (const float v : renderSound(static_cast<int>(rate * step)))
                steepest = std::max(steepest, std::abs(v - std::exchange(last, v)));
        }
        return steepest;
    };
    s->play();
    steepestIn(10);
    const float ofTheWave = steepestIn(20);
    EXPECT_GT(ofTheWave, 0);
    for (int i = 0; i < 5; ++i) {  // each time elsewhere in the wave
        s->pause();
        EXPECT_LT(steepestIn(5 + i), ofTheWave * 1.1f) << "paused";
        s->resume();
        EXPECT_LT(steepestIn(5 + i), ofTheWave * 1.1f) << "resumed";
        s->stop();
        EXPECT_LT(steepestIn(5 + i), ofTheWave * 1.1f) << "stopped";
        s->play();
        EXPECT_LT(steepestIn(5 + i), ofTheWave * 1.1f) << "played";
    }
}

TEST_F(soundTests, ofTooManyTheLoudOnesAreHeard) {
    if (!openSoundDevice(rate)) GTEST_SKIP() << "this OpenAL cannot render into memory";
    const auto clip = whistle(5);
    const auto play = [&](float volume) {
        const auto s = source(clip);
        s->spatial = false;
        s->setVolume(volume);
        s->setVolume(NAN);
        s->play();
    };
    for (int i = 0; i < 100; ++i) play(0.002f);
    heard(0.1f);
    const float quiet = heard(0.2f).left;
    play(0.5f);
    heard(0.1f);
    EXPECT_GT(heard(0.2f).left, quiet * 3);
}

TEST_F(soundTests, whatBeginsTogetherInOnePlaceIsOneSound) {
    if (!openSoundDevice(rate)) GTEST_SKIP() << "this OpenAL cannot render into memory";
    world().create("ears")->add<soundListener>();
    const auto clip = whistle(0.3f);
    heard(0.1f);  // what played before fades
    const auto loudness = [&](int many, float apart) {
        for (int i = 0; i < many; ++i) playSound(clip, {0, 0, 5 + static_cast<float>(i) * apart}, 0.5f);
        const float all = heard(0.2f).left;
        heard(0.4f);
        return all;
    };
    const float one = loudness(1, 0);
    EXPECT_GT(one, 0);
    EXPECT_NEAR(loudness(9, 0.1f), one, one * 0.1f);
    EXPECT_GT(loudness(2, 3), one * 1.3f) << "two who fire";
}

TEST_F(soundTests, aSoundAtAPlaceOutlivesWhoeverMadeIt) {
    const auto clip = whistle(0.5f);
    const auto crate = world().create("crate");
    const auto s = playSound(clip, {1, 2, 3}, 0.5f);
    world().destroyNow(crate);
    ASSERT_TRUE(s);
    EXPECT_EQ(s->object().transform.position(), vector3(1, 2, 3));
    seconds(0.4f);
    EXPECT_TRUE(s->isPlaying());
    seconds(0.2f);
    EXPECT_FALSE(s) << "it leaves nothing behind";
    EXPECT_FALSE(playSound({}, {}));
}

/// A source that was paused while it was silent.
TEST_F(soundTests, aSoundPlayedOnceIsHeardAfterAnIdlePause) {
    const auto s = build(R"({ "name": "bell", "soundSource": { "clip": "sounds/blow.ogg" } })")->get<soundSource>();
    s->pause();
    s->playOnce(s->clip);
    seconds(s->clip->length() + 0.2f);
    EXPECT_FALSE(s->isPlaying());
}

TEST_F(soundTests, theGamesOwnSoundsArePlayable) {
    const auto names = filesIn("data/sounds");
    EXPECT_GT(names.size(), 20u);
    setDataFolder("data");
    for (const auto& name : names)
        if (name.ends_with(".ogg")) EXPECT_GT(assetNamed<soundClip>("sounds/" + name)->length(), 0.05f) << name;
}

/// Deep tones, too, reach whoever wears headphones.
TEST_F(soundTests, noHumAndNoRefusalIsLouderThanAShot) {
    const auto loudness = [](const std::string& name) {
        const auto read = probeSoundFile("data/sounds/" + name + ".ogg");
        while (!tryPrepareSamples(read)) std::this_thread::yield();
        double energy = 0;
        const std::size_t most = std::min<std::size_t>(read->samples.size(), read->rate / 5);
        for (std::size_t i = 0; i < most; ++i) energy += std::pow(read->samples[i], 2.0);
        return std::sqrt(energy / static_cast<double>(most));
    };
    for (const char* name : {"hall", "wind", "fire", "wrong"}) EXPECT_LT(loudness(name), loudness("shotgun") * 1.3) << name;
    for (const char* name : {"land", "bow"}) EXPECT_LT(loudness(name), loudness("shotgun")) << name;
}

template <class T>
static std::string bytesOf(T number) {
    return {reinterpret_cast<const char*>(&number), sizeof number};
}

/// Nine seconds at two thousand million samples each are short, too, but no memory holds them.
TEST_F(soundTests, aSoundIsNoLongerThanItsFile) {
    std::string sound = readFile(dataFolder() + "/sounds/noteF.ogg").value();
    alter(sound, 0, sound.find("\1vorbis") + 12, bytesOf(2'000'000'000));
    const std::size_t last = sound.rfind("OggS");
    alter(sound, last, last + 6, bytesOf(std::int64_t{19'000'000'000}));
    const auto read = probeSoundFile(kept("long.ogg", sound));
    while (read && !tryPrepareSamples(read)) std::this_thread::yield();
    EXPECT_TRUE(!read || read->samples.size() < 1'000'000);
}

/// One other byte, and nothing of it can be heard: whoever looks for a place in it finds none.
TEST_F(soundTests, aDamagedSoundCanBeStartedInItsMiddle) {
    std::string sound = readFile(dataFolder() + "/sounds/blow.ogg").value();
    alter(sound, 58, 724, "\x60");
    const auto its = probeSoundFile(kept("blow.ogg", sound));
    if (!its) return;
    while (!tryPrepareSamples(its)) std::this_thread::yield();
    std::vector<std::int16_t> heard;
    soundReader(*its, 0.1).read(heard, 1000, true);
    EXPECT_TRUE(heard.empty());
}
