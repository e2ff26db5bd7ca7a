#pragma once
#include "blocks/timestamp.h"
#include "core/borrowedPlayer.h"
#include "world/dialog/dialogContentSystem.h"

class playerStatsSystem;
class remoteEventSystem;
class soundSource;
class uiScrollView;
class usingDevicesSystem;

/// Plays conversations for a player: in a panel, where he answers, or as subtitles while he walks on. However one ends, it
/// ends through `end`.
class dialogSystem : public dialogParticipant {
public:
    /// A place for an answer.
    struct dialogPanelInfo {
        std::string Name;
        ref<sceneObject> dialogOptionSceneObject;
        ref<uiButton> dialogOptionButton;
        ref<uiText> dialogOptionText;
    };

    bool dialogEnabled = true;
    color regularAnswerColor = color::white, notAvailableAnswerColor = color::red, availableAnswerColor = color::green;
    bool showDebugPrint = false;
    std::vector<shared<dialogPanelInfo>> dialogPanelInfoList;
    event<> eventOnPausePlayerActionsInput, eventOnResumePlayerActionsInput;

    ref<sceneObject> dialogPanel;
    ref<uiText> currentDialogOwnerNameText;
    ref<sceneObject> dialogContentWithoutOptions, dialogContentWithOptions;
    ref<uiText> mainLineText;
    ref<transform> mainLineTextWithoutOptions, mainLineTextWithOptions;  ///< Where the line stands.
    ref<sceneObject> dialogOptionsPanel;
    ref<uiRect> dialogOptionsPanelRectTransform;
    ref<transform> dialogOptionsParent;
    ref<sceneObject> nextLineButton, closeDialogButton;
    ref<uiScrollView> dialogOptionsScrollRect;
    ref<uiRect> dialogOptionsScrollRectRectTransform;
    ref<sceneObject> dialogOptionTemplate;
    ref<uiRect> dialogOptionsWithDialogLinePosition, dialogOptionsWithoutDialogLinePosition, dialogOptionsListSizeWithDialog,
            dialogOptionsListSizeWithoutDialog;
    ref<sceneObject> simpleDialogContent;  ///< The box of subtitles.
    ref<uiText> simpleDialogText;
    ref<soundSource> dialogAudioSource;
    ref<sceneObject> playerSceneObject;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<playerStatsSystem> mainPlayerStatsSystem;
    ref<menuPause> pauseManager;

    ref<dialogContentSystem> currentDialogContentSystem, previousDialogContentSystem;
    int currentDialogContentIndex = 0;  ///< The line that is shown.
    liveFlag dialogActive, dialogInProcess, textingShowingPartByPart;
    bool playDialogWithoutPausingPlayerActions = false;
    ref<remoteEventSystem> currentRemoteEventSystem;
    shared<completeDialogInfo> currentCompleteDialogInfo;
    std::vector<shared<dialogInfo>> currentDialogInfoList;
    shared<dialogLineInfo> currentDialogLineInfo;
    shared<dialogInfo> currentDialogInfo;
    std::string currentDialogLine, previousDialogLine;
    float lastTimeDialogStarted = 0;
    ref<animator> currentCharacterAnimator;
    bool playingCharacterAnimation = false, playingPlayerAnimation = false;

    void setNewDialogContent(ref<dialogContentSystem> newDialogContent);

    /// Whoever presses on through a talk presses once too often.
    bool hasJustEnded(ref<dialogContentSystem> content) const {
        return previousDialogContentSystem == content && !lastEndTime.hasElapsed(0.55);
    }

    void leave(ref<dialogContentSystem> content) {
        if (currentDialogContentSystem == content) end(endReason::interrupted);
    }

    void closeDialog() { end(endReason::closed); }

    /// The player has gone over to another character.
    void setUsedByAIState(bool state) {
        if (state) end(endReason::interrupted);
    }

    // A panel
    void updateDialogContent();
    void setNextDialog();
    void setDialogContentAnswer(ref<uiButton> answerButton);
    void inputPlayNextDialogWioutPausingPlayer();
    void checkDialogEvents();

    // Subtitles
    void playDialogWithoutPausingPlayer();
    void playDialogWithoutPausingPlayerOneByOne();

    void playNextDialogWithoutPausingPlayer() { playFromNextLine(true); }

    void playNextDialogWithoutPausingPlayerShowingDialogLinePartByPart() { playFromNextLine(false); }

    void stopPlayDialogWithoutPausingPlayerRoutine() { playDialogRoutine.stop(), textingShowingPartByPart = false; }

    void stopPlayNextDialogWithoutPausingPlayerShowingDialogLinePartByPartRoutine() { stopPlayDialogWithoutPausingPlayerRoutine(); }

    void disableDialogComponents();

protected:
    void start() override;
    void frame() override;

    void switchedOff() override {
        if (!world().isClearing()) end(endReason::interrupted);
    }

private:
    enum class endReason { closed, walkedOff, interrupted };
    void end(endReason);
    shared<dialogInfo> currentLine() const;  // none: past the last one
    shared<dialogInfo> lastShownLine;        // not yet the current one, while that is delayed
    bool jumpToLineOrClose(int index);
    static int pickRandomLine(bool byRange, vector2 range, const std::vector<int>& list);
    void callEvents(const dialogInfo&);
    void showAnswers(dialogInfo&);
    void updateAvailability(dialogLineInfo&) const;
    ref<uiButton> onlyAnswer() const;  // none: there is a choice
    void readKeys();
    void playClickSound() const;  // as its buttons do
    void showSubtitle(const std::string& text);
    void playFromNextLine(bool skipsDelay);
    void playSoundAndAnimation(const dialogInfo&);
    routine playAnimation(std::string name, float delay, bool onPlayer);
    routine playLines(bool skipsDelay);  // from the current one to the last
    routine typeLine();
    routineSlot playDialogRoutine, characterAnimationRoutine;
    borrowedPlayer borrowed;  // in a panel
    timestamp lastEndTime;
    int conversationGeneration = 0;  // counts up when a conversation begins or ends
    // where no conversation has its own
    uiText::alignments defaultLineAlignment = uiText::alignments::center, defaultSubtitleAlignment = uiText::alignments::center;
    bool startEventCalled = false, actionsPaused = false;
    bool isSkipRequested = false, advancesManually = false;  // subtitles: he pressed on; each waits until he does
};
