#include "tests/support/testScene.h"
#include "blocks/intervalTimer.h"
#include "platform/graphics/screen.h"
#include "platform/graphics/window.h"
#include "platform/input/inside/deviceState.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include <SDL2/SDL_events.h>

testScene::testScene() {
    setConsoleLogging(false);
    seedRandom(1);
    intervalTimer::resetStagger();
    const auto frame = gameTime().frame, step = gameTime().stepCount;
    gameTime() = {.frame = frame, .stepCount = step};  // whatever the test before it left
    devices().reset();
    setDrawing(false);
    setScreenSize(1280, 720);
    setCursorMode(cursorMode::free);
    setCursorVisible(true);
    SDL_EventState(SDL_MOUSEMOTION, SDL_IGNORE);  // a window that some test has opened moves nobody's mouse
    static const std::string gamesOwn = dataFolder();
    setDataFolder(gamesOwn);
}

testScene::~testScene() = default;

ref<sceneObject> testScene::build(std::string_view objects) {
    const std::size_t before = world().roots().size();
    buildFromText(objects);
    return world().roots().size() > before ? &world().roots()[before]->object() : nullptr;
}

void testScene::TearDown() {
    world().clear(true);
    for (const auto& part : expected_) {
        const auto i = std::find_if(logged_.begin(), logged_.end(), [&](const logLine& l) { return l.text.find(part) != l.text.npos; });
        EXPECT_NE(i, logged_.end()) << "nobody logged: " << part;
        if (i != logged_.end()) logged_.erase(i);
    }
    if (!anyLog_)
        for (const auto& l : logged_) EXPECT_EQ(l.level, severity::information) << l.source << ": " << l.text;
}
