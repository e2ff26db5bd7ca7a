#include "tests/support/testScene.h"
#include "platform/scene/loading.h"

testScene::testScene() {
    printLog(false);
    seedRandom(1);
    gameTime().scale = 1;                      // whatever the test before it left
    gameTime().fixedStep = 0.02f;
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
    if (!anyLog_) for (const auto& l : logged_) EXPECT_EQ(l.level, severity::information) << l.context << ": " << l.text;
}
