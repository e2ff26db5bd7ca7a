#include "core/buildPlayer.h"
#include "character/feet/footStepManager.h"
#include "character/locomotion/playerController.h"
#include "core/characterSettingsTemplate.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/animation/animator.h"
#include "platform/storage/files.h"
#include "tests/character/testCharacter.h"
#include "tests/support/witness.h"

class builtCharacter : public characterScene {};

TEST_F(builtCharacter, walksAndFallsWithItsNewBody) {
    makeBox({0, -0.5f, 0}, {40, 1, 40});
    const auto o = build(
            R"({ "name": "guard", "template": "characterBody", "animator": { "posedUnseen": true }, "playerController": { "usedByAI": true },
        "buildPlayer": { "isAI": true, "ignoreSettings": true, "currentCharacterModel": "gravityCenter/COM/model", "newCharacterModel": "stranger", "trailTemplate": "trail",
            "characterBodyElementsList": [ { "Name": "lamp", "elementSceneObject": "lamp", "mainBoneToPlaceElement": "head" } ] },
        "children": [ { "name": "lamp" }, { "name": "trail" }, { "name": "stranger", "template": "figure", "localPosition": [5, 0, 0] } ] })");
    character = o->get<playerController>();
    const auto builder = o->get<buildPlayer>();
    const auto model = o->transform.find("gravityCenter/COM/stranger");
    ASSERT_TRUE(model);
    EXPECT_FALSE(o->transform.find("gravityCenter/COM/model"));
    seconds(1);
    const auto bone = [&](bodyBone b) { return character->animator->bone(b); };
    EXPECT_TRUE(bone(bodyBone::head)->isSameOrBelow(model));
    EXPECT_TRUE(bone(bodyBone::head)->find("lamp"));
    EXPECT_TRUE(bone(bodyBone::head)->find("Run Power Trail 10"));
    EXPECT_TRUE(bone(bodyBone::neck)->find("jetpack"));
    EXPECT_EQ(o->get<footStepManager>()->leftFoot->transform.parent(), bone(bodyBone::leftToes));
    EXPECT_EQ(o->get<health>()->advancedSettings.weakSpots[0]->spotTransform, bone(bodyBone::head));
    EXPECT_NEAR(bone(bodyBone::leftFoot)->position().y, 0.09f, 0.04f);
    const float before = bone(bodyBone::leftFoot)->position().z;
    walk({0, 0, 1}, 1);
    EXPECT_GT(position().z, 1);
    EXPECT_GT(bone(bodyBone::leftFoot)->position().z, before + 0.7f);
    character->healthManager->killByButton();
    seconds(2);
    EXPECT_LT(bone(bodyBone::head)->position().y, 0.6f);

    builder->newCharacterModel = build(R"({ "name": "late", "template": "figure" })");
    builder->buildCharacter();  // it is in the game now
    EXPECT_TRUE(builder->newCharacterModel);
    EXPECT_TRUE(bone(bodyBone::head)->isSameOrBelow(model));
}

TEST_F(builtCharacter, needsAllItsBones) {
    expectLog("not all bones necessary");
    const auto o = build(
            R"({ "name": "guard", "template": "characterBody", "buildPlayer": { "currentCharacterModel": "gravityCenter/COM/model", "newCharacterModel": "legs" },
        "children": [ { "name": "legs", "animator": {}, "children": [ { "name": "hips" } ] } ] })");
    EXPECT_TRUE(o->transform.find("gravityCenter/COM/model"));
}

TEST_F(builtCharacter, isWhatItsSettingsSay) {
    const std::string own = dataFolder();
    setDataFolder(persistentFolder());  // it is written to
    writeFileSafely(dataFolder() + "/guard.json", "{}");
    const auto make = [&](const std::string& more) {
        return build(
                R"({ "name": "x", "witness": {}, "buildPlayer": { "isAI": true, "isEnemy": true, "characterTemplateID": 7, "characterTemplateName": "Guard", )"
                + more + R"(
            "settingsInfoCategoryList": [ { "Name": "Mind", "settingsInfoList": [
                { "Name": "AI Is Enemy", "useBoolState": true, "eventToSetBoolState": [ { "call": "hear" } ] },
                { "Name": "Sight", "useFloatValue": true, "floatValue": 4, "eventToSetFloatValue": [ { "call": "hear" } ] } ] },
              { "Name": "Body", "settingsInfoList": [
                { "Name": "Voice", "useStringValue": true, "stringValue": "low", "eventToSetStringValue": [ { "call": "hear" } ] },
                { "Name": "Mute", "useRegularValue": true, "eventToEnableActiveValue": [ { "call": "hear", "with": "mute" } ], "eventToDisableActiveValue": [ { "call": "hear", "with": "loud" } ] } ] } ] } })")
                ->get<buildPlayer>();
    };
    const auto first = make("");
    first->adjustSettings();
    EXPECT_EQ(first->object().get<witness>()->take(), "True 4 low loud");
    EXPECT_EQ(first->object().name, "AI Enemy Guard");
    expectLog("no character template has been assigned");
    first->saveSettingsToTemplate();
    first->currentSettingsTemplate = assetNamed<characterSettingsTemplate>("guard.json");
    first->settingsInfoCategoryList[0]->settingsInfoList[1]->floatValue = 9;
    first->settingsInfoCategoryList[1]->settingsInfoList[1]->regularValue = true;
    first->saveSettingsToTemplate();

    writeFileSafely(dataFolder() + "/guard2.json", *readFile(dataFolder() + "/guard.json"));  // what another start of the game reads
    const auto second = make(
            R"("isNeutral": true, "characterSettingsTemplateInfoList": [ { "Name": "guards", "template": "guard2.json" } ], "templateToApplyName": "Guards", )");
    second->isEnemy = false;
    second->adjustSettings();
    EXPECT_EQ(second->object().get<witness>()->take(), "False 9 low mute");
    EXPECT_EQ(second->object().name, "AI Neutral Guard");
    second->characterTemplateID = 8;
    expectLog("template id don't match");
    second->loadSettingsFromTemplate();
    setDataFolder(own);
}
