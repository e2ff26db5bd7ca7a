#pragma once
#include "ui/targets/healthSliderInfo.h"

class playerHealthBarManagementSystem;

/// Everybody's health bars. Who has one registers it and reports changes by the identifier that it got; all players hear
/// of them, and each decides alone what it sees.
class healthBarManagementSystem : public component {
public:
    bool showSlidersActive = true;  ///< Otherwise nothing is registered, nor passed on.
    std::vector<shared<healthSliderInfo>> healthSliderInfoList;
    std::vector<ref<playerHealthBarManagementSystem>> playerHealthBarManagementSystemList;
    int currentID = 0;  ///< The last one given away.

    void addNewPlayer(ref<playerHealthBarManagementSystem> newPlayer);  ///< It gets the bars that are there already.
    /// Answers its identifier, from 1 on; -1 while the bars are switched off.
    int addNewTargetSlider(ref<sceneObject> sliderOwner, ref<sceneObject> sliderTemplate, vector3 sliderOffset, float healthAmount,
            float shieldAmount, const std::string& ownerName, color textColor, color sliderColor, bool healthBarSliderActiveOnStart,
            bool useHealthSlideInfoOnScreen);
    void removeTargetSlider(int objectID);
    /// `currentPlayer` has removed it.
    void removeElementFromObjectiveListCalledByPlayer(int objectId, ref<sceneObject> currentPlayer);

    void updateSliderAmount(int objectID, float value);

    void setSliderAmount(int objectID, float value) { updateSliderAmount(objectID, value); }

    void updateShieldSliderAmount(int objectID, float value);

    void setShieldSliderAmount(int objectID, float value) { updateShieldSliderAmount(objectID, value); }

    void updateSliderMaxValue(int objectID, float maxSliderValue);
    void updateShieldSliderMaxValue(int objectID, float maxSliderValue);
    void udpateSliderInfo(int objectID, const std::string& newName, color textColor, color backgroundColor);

    void setSliderInfo(int objectID, const std::string& newName, color textColor, color backgroundColor) {
        udpateSliderInfo(objectID, newName, textColor, backgroundColor);
    }

    void setSliderVisibleState(int objectID, bool state);
    void setSliderVisibleStateForPlayer(int objectID, ref<sceneObject> player, bool state);
    void setSliderOwnerDownedState(int objectID, bool state);
    void setSliderLocatedState(int objectID, bool state);
    void setSliderLocatedStateForPlayer(int objectID, ref<sceneObject> player, bool state);
    void enableOrDisableHealhtBars(bool state);

    void enableHealhtBars() { enableOrDisableHealhtBars(true); }

    void disableHealhtBars() { enableOrDisableHealhtBars(false); }

    void pauseOrResumeShowHealthSliders(bool state);

private:
    template <class T>
    void changeBarValue(int objectID, T healthSliderInfo::*member, T value, void (playerHealthBarManagementSystem::*notify)(int, T));
    static void addBarTo(const healthSliderInfo&, playerHealthBarManagementSystem& player);
};
