#include "platform/video/videoPlayer.h"
#include "platform/graphics/texture.h"
#include "platform/storage/files.h"
#include "platform/video/inside/videoDecoder.h"
#include "tests/support/alteredOgg.h"
#include "tests/support/testScene.h"
#include <filesystem>
#include <thread>

class films : public testScene {
protected:
    /// Real time: the pictures are decoded beside the game.
    template <class F>
    bool until(F isSo) {
        for (int i = 0; i < 60'000 && !isSo(); ++i) frames(1), std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return isSo();
    }

    static ref<video> filmAt(const std::string& place) {
        return assetNamed<video>(std::filesystem::proximate(place, dataFolder()).string());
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
    for (const std::size_t length : {std::size_t(0), std::size_t(40), whole.size() / 2})
        for (const bool altered : {false, true}) {
            std::string cut = whole.substr(0, length);
            if (altered)
                for (std::size_t i = 60; i < cut.size(); i += 97) cut[i] = static_cast<char>(cut[i] ^ 0x55);
            writeFileSafely(place, cut);
            player->clip = filmAt(place);
            ASSERT_NE(player->clip->path(), "");
            player->play();
            EXPECT_TRUE(until([&] { return !player->isPlaying(); })) << length;
        }
    EXPECT_EQ(filmAt("/dev/zero")->path(), "") << "it would be searched for ever";
}

/// What is seen of it is small, but all of it has to be decoded.
TEST_F(films, haveNoMarginsLargerThanAnyPicture) {
    std::string film = readFile(dataFolder() + "/videos/map.ogv").value();
    alter(film, 0, film.find("\x80theora") + 10, std::string_view("\1\x2c\1\x2c", 4));  // 300 * 16 pixels
    const videoDecoder read(kept("wide.ogv", film));
    while (read.state() == videoDecoder::states::opening) std::this_thread::yield();
    EXPECT_EQ(read.state(), videoDecoder::states::failed);
}
