#pragma once
#include "core/eventParameters.h"
#include "platform/reflection/liveFlag.h"
#include "platform/scene/component.h"
#include "platform/ui/uiText.h"

class animator;
class dialogContentSystem;
class electronicDevice;
class playerController;
class soundClip;
class uiButton;

/// An answer that the player may give.
struct dialogLineInfo {
    std::string Name;
    int ID = 0;  ///< Its place.
    std::string dialogLineContent;
    int dialogInfoIDToActivate = 0;                                    ///< The line that it leads to …
    bool useRandomDialogInfoID = false, useRandomDialogRange = false;  ///< … or one of these.
    vector2 randomDialogRange;
    onlyWith(useRandomDialogInfoID) std::vector<int> randomDialogIDList;
    bool activateRemoteTriggerSystem = false;
    std::string remoteTriggerName;   ///< Nobody reads these two: the line that it leads to has its own.
    ref<uiButton> dialogLineButton;  ///< That shows it now.
    bool disableLineAfterSelect = false, lineDisabled = false;
    bool useStatToShowLine = false;  ///< Only for those who are so strong, or know that.
    onlyWith(useStatToShowLine) std::string statName;
    bool statIsAmount = false;
    onlyWith(statIsAmount) float minStateValue = 0;
    bool boolStateValue = false;
    bool answerNotAvailable = false;
    std::string extraDialogLineContent;  ///< The stat that it needs, in words. The game sets these two.
};

/// A line that somebody says.
struct dialogInfo {
    std::string Name;
    int ID = 0;  ///< Its place: jumps name it by that.
    std::string dialogOwnerName, dialogContent;
    bool showPreviousDialogLineOnOptions = false;  ///< Over the answers stands the line before.
    std::vector<shared<dialogLineInfo>> dialogLineInfoList;
    event<> eventOnDialog;
    bool useEventToSendPlayer = false;
    eventParameters::eventToCallWithSceneObject eventToSendPlayer;
    bool activateWhenDialogClosed = false;  ///< These events, when it was the last one.
    bool activateRemoteTriggerSystem = false;
    onlyWith(activateRemoteTriggerSystem) std::string remoteTriggerName;  ///< An event of who says it.
    bool useNexLineButton = true, isEndOfDialog = false;
    bool changeToDialogInfoID = false;  ///< What follows isn't the next one, but this or one of these.
    onlyWith(changeToDialogInfoID) int dialogInfoIDToActivate = 0;
    bool useRandomDialogInfoID = false, useRandomDialogRange = false;
    vector2 randomDialogRange;
    onlyWith(useRandomDialogInfoID) std::vector<int> randomDialogIDList;
    bool disableDialogAfterSelect = false;  ///< Said once; later jumps go on to the next.
    onlyWith(disableDialogAfterSelect) int dialogInfoIDToJump = 0;
    bool dialogInfoDisabled = false;
    bool setNextCompleteDialogID = false;  ///< Ending here, one goes on with the next conversation …
    bool setNewCompleteDialogID = false;   ///< … or this one.
    int newCompleteDialogID = 0;
    float delayToShowNextDialogLine = 5, delayToShowThisDialogLine = 0;  ///< Of subtitles: it stays so long; it comes so late.
    bool useDialogLineSound = false;
    ref<soundClip> dialogLineSound;
    bool useAnimations = false;
    std::string animationName;
    float delayToPlayAnimation = 0;
    bool useDelayToDisableAnimation = false;
    float delayToDisableAnimation = 0;
    bool animationUsedOnPlayer = false;
};

/// A conversation.
struct completeDialogInfo {
    std::string Name;
    int ID = 0;
    bool playDialogWithoutPausingPlayerActions = false;  ///< As subtitles, while one walks on.
    bool playDialogsAutomatically = true;
    bool pausePlayerActionsInput = false, pausePlayerMovementInput = false;
    bool canUseInputToSetNextDialog = true, showFullDialogLineOnInputIfTextPartByPart = true;
    bool showDialogLineWordByWord = false;  ///< Of subtitles: typed clause by clause …
    float dialogLineWordSpeed = 0.5f;
    bool showDialogLineLetterByLetter = false;  ///< … or letter by letter; seconds for each.
    float dialogLineLetterSpeed = 0.03f;
    bool useCustomTextAnchorAndAligment = false;
    uiText::alignments textAnchor = uiText::alignments::center;
    bool stopDialogIfPlayerDistanceTooFar = false;
    onlyWith(stopDialogIfPlayerDistanceTooFar) float maxDistanceToStopDialog = 0;
    bool rewindLastDialogIfStopped = false;  ///< Who has walked off hears it again.
    event<> eventOnDialogStopped;
    bool playDialogOnTriggerEnter = false;  ///< When a zone calls `checkIfPlayDialogOnTriggerEnter`.
    onlyWith(playDialogOnTriggerEnter) event<> eventToPlayDialogOnTriggerEnter;
    std::vector<shared<dialogInfo>> dialogInfoList;
};

/// Whoever takes part in a conversation. While he gestures his animator is told so, and root motion moves him.
class dialogParticipant : public component {
public:
    bool useAnimations = false;
    ref<animator> mainAnimator;
    ref<playerController> mainPlayerController;
    std::string dialogueActiveAnimatorName = "Dialogue Active";

    void setDialogAnimatorState(bool state);

    void disableDialogCharacterAnimatorState(float delay) {
        if (useAnimations) disableDialogCharacterAnimatorRoutine = endAnimationLater(delay);
    }

    void stopDisableDialogCharacterAnimatorStateRoutine() { disableDialogCharacterAnimatorRoutine.stop(); }

private:
    routine endAnimationLater(float delay);
    routineSlot disableDialogCharacterAnimatorRoutine;
};

/// What somebody has to say: conversations, of which one comes next. A player's `dialogSystem` plays it.
class dialogContentSystem : public dialogParticipant {
public:
    int dialogContentID = 0, dialogContentScene = 0;  ///< Saves know it by these.
    std::vector<shared<completeDialogInfo>> completeDialogInfoList;
    int currentDialogIndex = 0;
    ref<sceneObject> dialogOwner;  ///< Who speaks.
    bool showDialogOnwerName = false;
    liveFlag dialogActive, dialogInProcess;  ///< It plays; as subtitles.
    bool playingExternalDialog = false;      ///< Begun by something else than a talk.
    bool useEventsOnStartEndDialog = false;
    onlyWith(useEventsOnStartEndDialog) event<> eventOnStartDialog, eventOnEndDialog;
    bool playerAnimationsOnDialogEnabled = true;
    ref<sceneObject> newCharacterToAddDialog;
    ref<sceneObject> currentPlayer;

    void setCurrentPlayer(ref<sceneObject> player) {
        if (!dialogActive) currentPlayer = player;
    }

    void activateDialog();  ///< With each use: begins it, or ends it.
    void setDialogInProcessState(bool state);
    void activateEventOnDialogStopped();

    void setNextCompleteDialogIndex() { setCompleteDialogIndex(currentDialogIndex + 1); }

    void setPrevioustCompleteDialogIndex() { setCompleteDialogIndex(std::max(currentDialogIndex - 1, 0)); }

    void setCompleteDialogIndex(int newIndex);
    shared<completeDialogInfo> currentDialog() const;  ///< None: it has nothing to say.

    void setPlayingExternalDialogState(bool state) { playingExternalDialog = isExternalStartPending = state; }

    void checkIfPlayDialogOnTriggerEnter() { playDialogOnTriggerEnterRoutine = raiseTriggerEnterEvent(); }

    void checkEventsOnDialog(bool state) {
        if (useEventsOnStartEndDialog) (state ? eventOnStartDialog : eventOnEndDialog)();
    }

    // For tools
    void addNewDialog();
    void addNewLine(int completeDialogIndex);
    void addNewAnswer(int completeDialogIndex, int dialogIndex);

    void assignIDToDialog(int newID) { dialogContentID = newID; }

    void assignDialogContentScene(int newScene) { dialogContentScene = newScene; }

    void setDialogOwnerSceneObject(ref<sceneObject> newOwner);
    void addDialogToCharacterManually();

protected:
    void dataLoaded() override;
    void switchedOff() override;

private:
    routine raiseTriggerEnterEvent();
    bool isExternalStartPending = false;  // from elsewhere, and not begun yet
    routineSlot playDialogOnTriggerEnterRoutine;
};

/// On a character: what he has to say, and the thing by which one talks to him.
class characterDialogContentSystem : public component {
public:
    ref<dialogContentSystem> mainDialogContentSystem;
    ref<electronicDevice> mainElectronicDevice;
};

/// Begins a character's conversation from elsewhere: a zone, an event.
class externalDialogTriggerSystem : public component {
public:
    bool setNewDialogIndex = false;
    int newDialogIndex = 0;
    bool checkDialogContentSystemID = false;  ///< Only that of this character.
    int IDToCheck = 0;
    ref<dialogContentSystem> mainDialogContentSystem;
    ref<electronicDevice> mainElectronicDevice;
    bool assignObjectManually = false;
    ref<sceneObject> playerToConfigure;
    onlyWith(assignObjectManually) bool searchPlayerOnSceneIfNotAssigned = false;

    void activateDialogByCharacter(ref<sceneObject> character);
    void activateDialog();
    void findPlayerOnScene();
};

/// All that is said in a scene, for saves and tools.
class dialogManager : public component {
public:
    bool dialogSystemEnabled = true;
    int dialogScene = 0;
    bool saveCurrentDialogContentToSaveFile = true;
    layerMask layerToPlaceObjects;
    std::vector<ref<dialogContentSystem>> dialogContentSystemList;
    ref<sceneObject> dialogContentTemplate, externalDialogTemplate, lastObjectInstantiated;

    void getAllDialogContentSystemOnLevel();
    void getAllDialogContentOnLevelAndAssignInfo();

    void clearDialogContentList() { dialogContentSystemList.clear(); }

    void instantiateDialogContentSystem() { spawnTemplate(dialogContentTemplate); }

    void instantiateExternalDialogSystem() { spawnTemplate(externalDialogTemplate); }

    ref<sceneObject> getLastObjectInstantiated() const { return lastObjectInstantiated; }

    void addDialogContentToCharacter(ref<transform> parent, ref<sceneObject> owner);

private:
    void spawnTemplate(const ref<sceneObject>& source);
};
