#pragma once
#include "core/eventParameters.h"
#include "platform/animation/bodyBone.h"
#include "platform/scene/component.h"

class animator;
class characterSettingsTemplate;
class health;
class playerComponentsManager;

/// A tool that makes a new character of a finished one: another model, on whose bones hang all parts of the old, and a list of
/// named settings that make it a player, an enemy or a friend. It works once, when the character's data has been read; copies
/// have the outcome. In the game it does nothing.
class buildPlayer : public component {
public:
    /// A value and what it is passed to; several kinds may be used at once.
    struct settingsInfo {
        std::string Name;
        bool useBoolState = false, boolState = false;
        eventParameters::eventToCallWithBool eventToSetBoolState;
        bool useFloatValue = false;
        float floatValue = 0;
        eventParameters::eventToCallWithAmount eventToSetFloatValue;
        bool useStringValue = false;
        std::string stringValue;
        eventParameters::eventToCallWithString eventToSetStringValue;
        bool useRegularValue = false, regularValue = false;
        event<> eventToEnableActiveValue, eventToDisableActiveValue;
        bool useFieldExplanation = false;
        std::string fieldExplanation;
    };

    struct settingsInfoCategory {
        std::string Name;
        std::vector<shared<settingsInfo>> settingsInfoList;
    };

    struct characterSettingsTemplateInfo {
        std::string Name;
        ref<characterSettingsTemplate> template_;
    };

    /// Something that hangs on a bone.
    struct characterBodyElements {
        std::string Name;
        ref<sceneObject> elementSceneObject;
        bodyBone mainBoneToPlaceElement = bodyBone::hips, alternativeBoneToPlaceElement = bodyBone::hips;
    };

    // The character's parts
    ref<sceneObject> player;  ///< Itself when empty.
    ref<sceneObject> currentCharacterModel;
    ref<sceneObject> trailTemplate;  ///< Of the run power; ten of them.
    ref<sceneObject> shootZone, arrow, jetpack, grabPhysicalObject;
    std::vector<shared<characterBodyElements>> characterBodyElementsList;

    // The new model
    ref<sceneObject> newCharacterModel;  ///< With an animator of its own. Naming it in data builds the character.
    bool assignBonesManually = false;
    ref<transform> head, neck, chest, spine, hips, rightLowerArm, leftLowerArm, rightHand, leftHand, rightLowerLeg, leftLowerLeg, rightFoot,
            leftFoot, rightToes, leftToes;

    // Settings
    bool isAI = false, isEnemy = false, isNeutral = false;  ///< Neither of both: a friend.
    std::string AIType;
    bool placedInEditor = false;  ///< Without a template, what it is stands in its settings.
    bool ignoreSettings = false;
    std::vector<shared<settingsInfoCategory>> settingsInfoCategoryList;
    std::string AIIsEnemyName = "AI Is Enemy", AIIsNeutralName = "AI Is Neutral", AITypeName = "AI Type";
    int characterTemplateID = 0;
    std::string characterTemplateName = "New Template";
    std::string templateToApplyName;
    std::vector<shared<characterSettingsTemplateInfo>> characterSettingsTemplateInfoList;
    ref<characterSettingsTemplate> currentSettingsTemplate;  ///< To save to and to load from.

    void buildCharacter();
    void adjustSettings();
    void saveSettingsToTemplate();
    void loadSettingsFromTemplate();

private:
    void dataLoaded() override {
        if (newCharacterModel) buildCharacter();
    }

    void created() override { isPastLoading = true; }

    std::vector<ref<transform>*> boneFields();
    static std::vector<ref<transform>> bonesOf(const animator&);

    ref<transform>& boneOfNewModel(bodyBone role) { return newBones[static_cast<std::size_t>(role)]; }

    bool findBones();
    void placeNewModel();
    void attachFootStep(ref<sceneObject> footStep, bodyBone toes, const char* newName);
    void attachParts();
    void moveOtherAttachments() const;
    void addTrails();
    void destroyOldModel();
    void moveWeakSpots(health&) const;
    void updateReferences();
    void prepareAISettings();
    shared<settingsInfo> settingNamed(const std::string&) const;

    bool isPastLoading = false;
    ref<playerComponentsManager> components;  // the character's
    ref<animator> characterAnimator;
    std::vector<ref<transform>> oldBones, newBones;  // by their roles
};
