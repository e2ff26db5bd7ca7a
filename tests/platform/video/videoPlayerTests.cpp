#include "platform/video/videoPlayer.h"
#include "platform/graphics/texture.h"
#include "platform/storage/files.h"
#include "tests/support/testScene.h"
#include <thread>

class films : public testScene {
protected:
    /// Real time: the pictures are decoded beside the game.
    template <class F> bool until(F isSo) {
        for (int i = 0; i < 3000 && !isSo(); ++i) frames(1), std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return isSo();
    }
};
TEST_F(films, playToTheirEnd) {
    const auto player = build(R"({ "videoPlayer": { "clip": "videos/map.ogv" } })")->get<videoPlayer>();
    player->play();
    ASSERT_TRUE(until([&] { return player->picture() && player->picture()->width() > 0; }));
    EXPECT_EQ(player->picture()->width(), 640);
    EXPECT_TRUE(until([&] { return !player->isPlaying(); }));
    EXPECT_FALSE(player->hasFailed());
}
TEST_F(films, thatAreDamagedEndAndSaySo) {
    const std::string whole = *readFile(dataFolder() + "/videos/map.ogv"), place = persistentFolder() + "/damaged.ogv";
    const auto player = build(R"({ "videoPlayer": {} })")->get<videoPlayer>();
    expectAnyLog();
    for (const std::size_t length : {std::size_t(0), std::size_t(40), whole.size() / 2}) for (const bool altered : {false, true}) {
        std::string cut = whole.substr(0, length);
        if (altered) for (std::size_t i = 60; i < cut.size(); i += 97) cut[i] = static_cast<char>(cut[i] ^ 0x55);
        writeFileSafely(place, cut);
        player->clip = assetNamed<video>(place + (altered ? "?" : ""));
        player->play();
        EXPECT_TRUE(until([&] { return !player->isPlaying(); })) << length;
    }
}
