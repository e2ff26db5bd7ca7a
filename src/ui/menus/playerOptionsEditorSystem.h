#pragma once
#include "core/eventParameters.h"

class uiScrollBar;
class uiSlider;
class uiText;
class uiToggle;

/// A player's options: the controls of a menu, what each of them changes in the game, and what was chosen.
class playerOptionsEditorSystem : public component {
public:
    /// One option. It may have a switch, a slider and a toggle at once.
    struct optionInfo {
        std::string Name;  ///< "Volume" and "Music" are one for all who play, whatever else they choose is their own.
        bool optionEnabled = true;
        bool useScrollBar = true;  ///< One with two places: a switch.
        ref<uiScrollBar> scrollBar;
        bool currentScrollBarValue = true, defaultScrollerbarValue = false;
        bool useSlider = false;
        ref<uiSlider> slider;
        float currentSliderValue = 0, defaultSliderValue = 0;
        bool showSliderText = false;
        ref<uiText> sliderText;
        bool useToggle = false;
        ref<uiToggle> toggle;
        bool currentToggleValue = false, defaultToggleValue = false;
        bool useOppositeBoolValue = false;                        ///< `optionEvent` says the contrary.
        eventParameters::eventToCallWithBool optionEvent;         ///< Of the switch and the toggle.
        eventParameters::eventToCallWithAmount floatOptionEvent;  ///< Of the slider.
    };

    bool playerOptionsEditorEnabled = true;
    bool saveCurrentPlayerOptionsToSaveFile = true;
    bool initializeOptionsOnlyWhenLoadingGame = false;  ///< At the start only what a save brought changes the game.
    bool remembersChoices = false;                      ///< By the options' names, for all scenes and the next start of the game.
    std::vector<shared<optionInfo>> optionInfoList;     ///< Saves go by the place in it.

    shared<optionInfo> currentOptionInfo;
    bool isLoadingGame = false;      ///< A save has brought the values.
    bool valuesInitialized = false;  ///< Until then the controls change nothing.

    void initializeOptionValues();

    void setUsedByAIState(bool state) {
        if (!state && valuesInitialized) initializeOptionValues();  // the human has chosen with another character
    }

    void setOptionByScrollBar(ref<uiScrollBar> scrollBarToSearch);
    void setOptionBySlider(ref<uiSlider> sliderToSearch);
    void setOptionByToggle(ref<uiToggle> toggleToSearch);
    void setDefaultValues();

protected:
    void switchedOn() override;

private:
    routine initializeSoon();
    void loadChoices();
    void saveChoice(const optionInfo& option) const;
    void callOptionEvent(const shared<optionInfo>& option, bool value);
    routineSlot initializeRoutine;
};
