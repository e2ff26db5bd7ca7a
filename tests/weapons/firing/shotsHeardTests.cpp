#include "platform/audio/soundClip.h"
#include "platform/audio/soundSource.h"
#include "tests/weapons/armed.h"

/// What one hears of a shot.
class shotsHeard : public armedTests {
protected:
    static std::set<std::string> heard() {
        std::set<std::string> all;
        for (const auto& s : world().all<soundSource>())
            if (s->clip && s->isPlaying()) all.insert(s->clip->file());
        return all;
    }
};

TEST_F(shotsHeard, eachSurfaceSoundsAsWhatItIs) {
    const struct {
        std::string kind, sound;
    } surfaces[] = {{"Wood", "hitWood"}, {"Metal", "hitMetal"}, {"Glass", "hitGlass"}, {"Stone", "hitStone"}, {"Earth", "hitEarth"},
            {"", "hitStone"}};

    for (const auto& [kind, sound] : surfaces) {
        SCOPED_TRACE(kind);
        world().clear(true);
        const std::string is = kind.empty() ? "" : R"(, "decalTypeInformation": { "impactDecalName": ")" + kind + "\" }";
        makePlayer("armedPlayer", R"({ "name": "wall", "localPosition": [0, 5, 9], "boxCollider": { "size": [30, 30, 1] })" + is + " }");
        draw();
        aim();
        arms->shootWeapon(true), frames(2), arms->shootWeapon(false);
        frames(4);
        EXPECT_TRUE(heard().contains("sounds/" + sound + ".ogg"));
    }
}
