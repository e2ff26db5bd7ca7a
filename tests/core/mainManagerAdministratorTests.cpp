#include "core/MVX_Utils.h"
#include "core/mainManagerAdministrator.h"
#include "tests/support/testScene.h"
#include "tests/support/things.h"

using managers = testScene;

TEST_F(managers, areFoundOrMadeOnce) {
    EXPECT_FALSE(MVX_Utils::findOrCreateManager<thing>("Thing Manager"));  // nobody knows how to make one
    build(R"([ { "name": "thingMaker", "active": false, "thing": {} }, { "name": "other", "active": false },
               { "name": "administrator", "mainManagerAdministrator": { "mainManagerInfoList": [
                   { "Name": "Thing Manager", "mainManagerTemplate": "scene:thingMaker" }, { "Name": "Thing Manager", "mainManagerTemplate": "scene:other" }, { "Name": "Empty" } ] } } ])");
    world().find("thingMaker")->setActive(false);
    const auto administrator = world().first<mainManagerAdministrator>();
    MVX_Utils::instantiateMainManagerOnSceneWithType("Thing Manager", classOf<thing>());
    const auto made = administrator->mainManagerInfoList[0]->mainManagerOnScene;
    ASSERT_TRUE(made);
    EXPECT_EQ(made->label(), "thingMaker");  // named exactly like its template
    const std::size_t count = world().roots().size();
    MVX_Utils::instantiateMainManagerOnSceneWithType("Thing Manager", classOf<thing>());
    EXPECT_EQ(world().roots().size(), count);
    world().destroyNow(made);  // then it counts as absent, and the one that stands there is taken
    const ref<thing> there = world().create("there")->add<thing>();
    EXPECT_EQ(MVX_Utils::findOrCreateManager<thing>("Thing Manager"), there);
    EXPECT_EQ(administrator->mainManagerInfoList[0]->mainManagerOnScene, there);
    MVX_Utils::addAllMainManagersToScene();
    EXPECT_EQ(world().roots().size(), count);
}
