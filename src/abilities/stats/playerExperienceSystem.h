#pragma once
#include "core/eventParameters.h"
#include "platform/scene/component.h"

class camera;
class menuPause;
class playerCamera;
class playerController;
class playerSkillsSystem;
class playerStatsSystem;
class soundClip;
class soundSource;
class uiRect;
class uiSlider;
class uiText;

/// A character's experience: it fills the present level, and each new one brings points for skills, and rewards. Stats carry
/// the numbers to whoever shows or stores them. The numbers stand in playerExperienceSystem.cpp, what the player sees of them
/// in …Screen.cpp.
class playerExperienceSystem : public component {
public:
    /// A reward of a level.
    struct statInfo {
        std::string Name;
        bool statIsAmount = true;
        float statExtraValue = 0;
        bool useRandomRange = false;
        vector2 randomRange;
        bool newBoolState = false;
        bool unlockSkill = false;
        std::string skillNameToUnlock;
    };

    struct levelInfo {
        std::string Name;
        int levelNumber = 0;
        int experienceRequiredToNextLevel = 0;
        int experiencePointsAmount = 0;  ///< For skills, on reaching it.
        bool levelUnlocked = false;
        std::vector<shared<statInfo>> statInfoList;
        event<> eventsOnLevelReached;
    };

    /// A line of the menu.
    struct statUIInfo {
        std::string Name;
        ref<uiText> statAmountText;
        std::string extraTextAtStart, extraTextAtEnd;
        bool statIsAmount = true;
    };

    /// A number that flies to the bar.
    struct experienceObtainedInfo {
        ref<uiRect> experienceObtainedRectTransform;
        ref<uiText> experienceAmountText;
        int experienceAmount = 0;
        routineSlot moveExperienceTextPanel;
    };

    bool experienceSystemEnabled = true;
    std::vector<shared<levelInfo>> levelInfoList;  ///< The first one is level 1.
    std::vector<shared<statUIInfo>> statUIInfoList;
    int currentLevelExperienceAmount = 0, currentLevelExperienceToNextLevel = 0;
    int totalExperienceAmount = 0;
    int totalExperiencePoints = 0;  ///< To be spent on skills.
    int currentLevel = 1;
    int totalExperienceAmountLimit = 9999999;
    bool useMaxLevel = false;
    int maxLevel = 0;
    float experienceTextMovementSpeed = 0, experienceTextMovementDelay = 0;  ///< Pixels a second; at 0 it is there at once.
    float timeToShowLevelUpPanel = 0;
    float experienceAmountTextOffset = 0;  ///< Where numbers of what is off the screen begin: 0 in the middle, 1 at the edge.
    bool hideExperienceSliderAfterTime = false;
    float timeToHideExperienceSlider = 0;
    bool experienceMenuActive = true, experienceMenuOpened = false;
    std::string extraTextOnLevelNumber = "LV ", extraTextOnNewLevelNumber = "LV ";
    float currentExperienceMultiplier = 1;  ///< Whole ones count.
    ref<sceneObject> experienceMultiplierTextPanel;
    ref<uiText> experienceMultiplerText;
    event<> eventOnExperienceMultiplerEnabled, eventOnExperienceMultiplerDisabled;
    eventParameters::eventToCallWithString eventOnExperienceWithoutTextPosition;
    std::string totalExperiencePointsName = "Skill Points", totalExperienceAmountName = "Experience";
    std::string currentLevelExperienceAmountName = "Current Level Experience Amount";
    std::string currentLevelExperienceToNextLevelName = "Current Level Experience To Next Level Amount";
    std::string currentLevelName = "Level";
    bool setLevelManually = false;  ///< The levels below the one it begins with count as gained.
    ref<transform> experienceSliderPanelPositionInsideMenu, experienceSliderPanelPositionOutsideMenu;
    ref<sceneObject> statsMenuPanel;
    event<> eventOnExperienceMenuOpened, eventOnExperienceMenuClosed;
    ref<playerController> playerControllerManager;
    ref<playerCamera> mainPlayerCamera;
    ref<playerSkillsSystem> playerSkillManager;
    ref<playerStatsSystem> playerStatsManager;
    ref<sceneObject> experienceMenuSceneObject, experienceObtaniedTextTemplate;
    ref<transform> experienceObtainedTextParent;
    ref<uiText> currentLevelText;
    ref<sceneObject> levelUpPanel;
    ref<uiText> levelUpText;
    ref<uiRect> experienceTextTargetPosition, experienceSliderTransform;
    ref<uiSlider> experienceSlider;
    ref<sceneObject> experienceSliderPanel;
    ref<soundSource> levelUpAudioSource;
    ref<soundClip> levelUpAudioClip;
    ref<camera> mainCamera;
    ref<menuPause> pauseManager;
    bool useEventIfSystemDisabled = false;
    event<> eventIfSystemDisabled;

    shared<levelInfo> currentLevelInfo;
    bool startInitialized = false;  ///< What comes before, as values of a saved game do, is not announced.

    // Gained and spent
    void getExperienceAmount(int newExperienceAmount, ref<transform> objectTransform, bool useTransformAsExpTextPosition,
            const std::string& extraExperienceText);

    void getExperienceAmount(int newExperienceAmount) { getExperienceAmount(newExperienceAmount, {}, false, ""); }

    bool checkIncreasePlayerLevel();  ///< True: it has risen by one.
    void setExperienceMultiplier(float experienceMultiplierAmount, float experienceMultiplierDuration);

    void stopSetExperienceMultiplier() { multiplierRoutine.stop(); }  ///< It stays as it is.

    void getSkillPoints(int amountToUse);
    void useSkillPoints(int amountToUse);

    int getSkillPointsAmount() const { return totalExperiencePoints; }

    int getCurrentLevel() const { return currentLevel; }

    void setExperienceSystemEnabledState(bool state) { experienceSystemEnabled = state; }

    // Called by the stats' events; no level-ups.
    void initializeCurrentLevelExperienceAmount(float newValue) { currentLevelExperienceAmount = toInt(newValue); }

    void initializeTotalExperienceAmount(float newValue) { totalExperienceAmount = toInt(newValue); }

    void initializeTotalExperiencePointsAmount(float newValue) { totalExperiencePoints = toInt(newValue); }

    void initializeCurrentLevelAmount(float newValue) { currentLevel = toInt(newValue); }

    void initializeCurrentLevelExperienceToNextLevelAmount(float newValue) { currentLevelExperienceToNextLevel = toInt(newValue); }

    void increaseTotalExperiencePointsAmount(float extraValue) { totalExperiencePoints += toInt(extraValue); }

    void increaseTotalExperienceAmount(float extraValue) {
        totalExperienceAmount += toInt(extraValue) * toInt(currentExperienceMultiplier);
    }

    // The screen
    void updateExperienceInfo();
    void updateStatsInfo();

    void showExperienceSlider() { hideSliderRoutine = hideSliderLater(); }

    void stopShowExperienceSliderRoutine() { hideSliderRoutine.stop(); }

    void showLevelUpPanel() { levelUpRoutine = showLevelUpPanelRoutine(); }

    void stopShowLevelUpPanelRoutine() { levelUpRoutine.stop(); }

    void openOrCloseExperienceMenu(bool state);
    void inputOpenOrCloseObjectiveMenu();

    void openOrCLoseObjectiveMenuFromTouch() { openOrCloseExperienceMenu(!experienceMenuOpened); }

    void enableOrDisableHUD(bool state);
    void enableOrDisableStatsMenuPanel(bool state);

protected:
    void start() override;
    void switchedOff() override;

private:
    shared<levelInfo> findLevel(int number) const;  ///< None: there is no such level.
    void updateStat(const std::string& stat, int value) const;
    void grantEarlierLevels();
    void giveReward(const statInfo&);
    routine enableAnnouncementsLater();
    routine runMultiplier(float amount, float duration);
    void endMultiplier();

    void initializeHUD();
    void showGain(int amount, const ref<transform>& from, bool asFlyingNumber, const std::string& extraText);
    vector2 clampedCanvasPosition(vector3 point) const;
    routine flyToBar(shared<experienceObtainedInfo> gainInfo);
    routine hideSliderLater();
    routine showLevelUpPanelRoutine();
    routineSlot multiplierRoutine, hideSliderRoutine, levelUpRoutine;
    std::vector<ref<sceneObject>> flyingNumbers;
};

/// On the template of the numbers that fly to the bar.
class experienceObtainedInfoPanel : public component {
public:
    shared<playerExperienceSystem::experienceObtainedInfo> experienceObtainedInfo =
            std::make_shared<playerExperienceSystem::experienceObtainedInfo>();
};
