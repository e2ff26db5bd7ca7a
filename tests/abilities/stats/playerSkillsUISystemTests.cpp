#include "abilities/stats/playerSkillsUISystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "platform/ui/uiButton.h"
#include "tests/support/playerScene.h"

using skillPlaces = testScene;
using learningByTheScreen = playerScene;

TEST_F(skillPlaces, theLastLevelUnlocksToo) {
    const auto who = build(
            R"({ "playerExperienceSystem": { "totalExperiencePoints": 9 }, "playerSkillsSystem": { "skillCategoryInfoList": [ { "Name": "all", "skillInfoList": [
        { "Name": "run", "skillUnlocked": true, "useSkillLevel": true, "skillLevelInfoList": [ {}, {}, {} ] }, { "Name": "fly" } ] } ] },
        "playerSkillsUISystem": { "playerExperienceManager": ".", "playerSkillsManager": ".", "skillUICategoryInfoList": [ { "Name": "all", "skillUIInfoList": [
            { "Name": "run", "unlockOtherSkillSlots": true, "useMinSkillLevelToUnlock": true, "minSkillLevelToUnlock": 3, "skillNameListToUnlock": ["fly"] }, { "Name": "fly" } ] } ] } })");
    frames(2);
    who->get<playerSkillsUISystem>()->openOrCloseSkillsMenu(true);
    for (int i = 0; i < 4; ++i) who->get<playerSkillsUISystem>()->confirmUseSkillPointsOnCurrentSkillSlot();
    const auto skills = who->get<playerSkillsSystem>();
    EXPECT_TRUE(skills->getSkillInfoByIndex(0, 0)->skillComplete && skills->getSkillInfoByIndex(0, 1)->skillUnlocked);
}

TEST_F(learningByTheScreen, whatFollowsAPresentCanBeLearntToo) {
    makePlayer();
    seconds(0.5f);
    const auto skills = part<playerSkillsSystem>();
    part<playerExperienceSystem>()->getSkillPoints(9);
    skills->getSkillByName("Inner Fire");
    tap(keyCode::F6);
    frames(3);
    const auto press = [](const std::string& what) { world().find("player/growth/panel/" + what)->get<uiButton>()->click(); };
    press("skills/mindTab");
    for (int i = 0; i < 2; ++i) press("skills/mind/s1");
    EXPECT_TRUE(world().find("player/growth/panel/sure")->isActive());
}
