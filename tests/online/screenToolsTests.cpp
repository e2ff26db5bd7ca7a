#include "abilities/stats/playerStatsSystem.h"
#include "blocks/eventMachine.h"
#include "online/FileManager.h"
#include "online/MainMenuSceneLoader.h"
#include "online/MineSetTarget.h"
#include "online/MoneyManager.h"
#include "online/ProfilerController.h"
#include "online/PushInitMine.h"
#include "online/SocialInitMine.h"
#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "platform/time/counters.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"

using screenTools = testScene;

TEST_F(screenTools, showMoneyWhenItChanges) {
    build(R"([ { "name": "stats", "playerStatsSystem": { "statInfoList": [ { "Name": "Money", "currentValue": 12.7 } ] } },
      { "name": "money", "MoneyManager": { "playerStatsManager": "scene:stats", "moneyText": "." }, "uiText": { "text": "-" } } ])");
    const auto money = world().find("money")->get<MoneyManager>();
    const auto text = [&] { return world().find("money")->get<uiText>()->text(); };
    money->playerStatsManager->statInfoList[0]->currentValue = 12.2f;
    seconds(2.1f);
    EXPECT_EQ(text(), "12 $");
    money->playerStatsManager->statInfoList[0]->currentValue = 12.9f;
    world().find("money")->get<uiText>()->setText("?");
    seconds(2.1f);
    EXPECT_EQ(text(), "?");  // still 12
    money->playerStatsManager->statInfoList[0]->currentValue = 40;
    gameTime().scale = 0;  // in a shop
    seconds(2.1f);
    EXPECT_EQ(text(), "40 $");
    money->playerStatsManager->statInfoList.clear();
    money->UpdateMoney();
    EXPECT_EQ(text(), "-1 $");
}

TEST_F(screenTools, loadASceneFromAPause) {
    gameTime().scale = 0;
    build(R"({ "name": "loading", "MainMenuSceneLoader": { "sceneToLoad": "home" } })");
    for (int i = 0; i < 15 && loadingProgress() == 1; ++i) frames(1);  // it is made beside the frames, and may be quick
    EXPECT_LT(loadingProgress(), 1);
    while (loadingProgress() < 1) frames(1);
    EXPECT_EQ(currentSceneIndex(), findOrListScene("home"));
}

TEST_F(screenTools, pointAtTheNewestTarget) {
    const auto top = build(
            R"({ "name": "top", "eventMachine": { "enabled": false }, "MineSetTarget": { "arrowLookAt": "arrow" }, "children": [ { "name": "arrow", "active": false } ] })");
    frames(2);
    const auto machine = top->get<eventMachine>();
    const auto pointer = top->get<MineSetTarget>();
    const auto arrow = world().find("top/arrow");
    pointer->SetNewTarget(top);
    EXPECT_TRUE(machine->isEnabled() && arrow->isActive());
    pointer->SetNewTarget(arrow);
    EXPECT_EQ(machine->variables[0]->value, arrow);
    pointer->DeActivateLookAtTarget();
    EXPECT_FALSE(machine->isEnabled() || arrow->isActive());
    machine->setEnabled(true);
    pointer->SetNewTarget(top);
    EXPECT_TRUE(arrow->isActive()) << "its machine need not sleep before";
}

TEST_F(screenTools, tellWhatAFrameCosts) {
    const auto top = build(R"({ "name": "top", "ProfilerController": {} })");
    frames(20);
    const std::string text = top->get<ProfilerController>()->statsText;
    for (const char* line :
            {"Frame Time: ", " ms\nGC Memory: 0 MB\nSystem Memory: ", "\nDraw Calls: 0\nTotal Batches: 0\nTris: 0\nVerts: 0\n"})
        EXPECT_NE(text.find(line), text.npos) << text;
    const auto listed = readFile(persistentFolder() + "/AvailableStats.txt");
    ASSERT_TRUE(listed);
    EXPECT_TRUE(listed->starts_with("Available stats:\nInternal\t\t - Main Thread\t\t - TimeNanoseconds\nMemory\t\t - System Used Memory"))
            << *listed;
    counterRecorder half;
    half.start("Main Thread", 4);
    half.sample(), half.sample();
    EXPECT_FLOAT_EQ(ProfilerController::GetRecorderFrameAverage(half), (half.samples()[0] + half.samples()[1]) / 4);
    EXPECT_EQ(ProfilerController::GetRecorderFrameAverage({}), 0);
    expectLog("Failed to write to");
    EXPECT_TRUE(writeFileSafely(persistentFolder() + "/file", ""));
    EXPECT_FALSE(FileManager::WriteToFile("file/below.txt", "x"));
}

TEST_F(screenTools, openMessagesAndInviteFriends) {
    build(R"([ { "name": "services", "PushInitMine": { "applicationId": "7e1b" }, "SocialInitMine": {} },
      { "name": "warnings", "tag": "WarningsManager", "eventMachine": { "states": [ { "Name": "quiet" }, { "Name": "one" }, { "Name": "three" } ],
        "fromAnywhere": [ { "event": "Day1Present", "to": "one" }, { "event": "Day3Present", "to": "three" } ] } } ])");
    frames(2);
    EXPECT_EQ(readFile(persistentFolder() + "/pushToken.txt"), "local token of 7e1b\n");
    const auto state = [] { return world().find("warnings")->get<eventMachine>()->currentState; };

    const struct {
        const char *data, *state;
    } cases[] = {{"other\n", "quiet"}, {"day3present\n", "three"}, {"day3present\nday1present\n", "one"}};

    for (const auto& c : cases) {
        writeFileSafely(persistentFolder() + "/pushOpened.txt", c.data);
        seconds(2.1f);
        EXPECT_EQ(state(), c.state);
    }
    world().destroy(world().find("warnings"));
    writeFileSafely(persistentFolder() + "/pushOpened.txt", "day1present");
    seconds(2.1f);
    world().find("services")->get<SocialInitMine>()->InviteFriends();
    EXPECT_EQ(readFile(persistentFolder() + "/invitation.txt"), "Come play this great game!\n");
}
