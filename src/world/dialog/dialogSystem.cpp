// A conversation begins and ends.
#include "world/dialog/dialogSystem.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/remoteEventSystem.h"
#include "devices/core/interactiveDevice.h"
#include "devices/core/keyboardOwner.h"
#include "platform/audio/soundSource.h"
#include "ui/menuPause.h"

void dialogSystem::start() {
    setActiveIfPresent(dialogPanel, false);
    setActiveIfPresent(simpleDialogContent, false);
    if (mainLineText) defaultLineAlignment = mainLineText->alignment();
    if (simpleDialogText) defaultSubtitleAlignment = simpleDialogText->alignment();
}

shared<dialogInfo> dialogSystem::currentLine() const {
    return currentDialogContentIndex >= 0 && currentDialogContentIndex < static_cast<int>(currentDialogInfoList.size())
            ? currentDialogInfoList[currentDialogContentIndex]
            : nullptr;
}

void dialogSystem::setNewDialogContent(ref<dialogContentSystem> newDialogContent) {
    const auto next = newDialogContent ? newDialogContent->currentDialog() : nullptr;
    if (!next || next->dialogInfoList.empty()) return;
    if (dialogActive && newDialogContent == currentDialogContentSystem && dialogInProcess && !newDialogContent->playingExternalDialog)
        return;
    end(endReason::interrupted);  // whoever spoke before, or the same one

    const int ownGeneration = ++conversationGeneration;
    startEventCalled = false;
    dialogActive = newDialogContent->dialogActive = true;
    currentDialogContentSystem = previousDialogContentSystem = newDialogContent;
    currentDialogContentIndex = 0;
    currentCompleteDialogInfo = next;
    currentDialogInfoList = next->dialogInfoList;
    currentDialogInfo = currentDialogInfoList.front();
    previousDialogLine.clear();
    currentRemoteEventSystem = newDialogContent->dialogOwner ? newDialogContent->dialogOwner->get<remoteEventSystem>() : nullptr;
    playDialogWithoutPausingPlayerActions = next->playDialogWithoutPausingPlayerActions;
    useAnimations = newDialogContent->useAnimations;
    currentCharacterAnimator = useAnimations ? newDialogContent->mainAnimator : nullptr;
    lastTimeDialogStarted = now();
    if (pauseManager) pauseManager->setSelectedUIElement(nullptr);
    if (playDialogWithoutPausingPlayerActions) playDialogWithoutPausingPlayer();
    else {
        const auto device = newDialogContent->object().get<electronicDevice>();
        borrowed.setPlayer(playerSceneObject);
        // Whoever moves the view to the talker has the player already. Who may walk off keeps his legs.
        if (!device || !device->useMoveCameraToDevice)
            borrowed.borrow({.freezesPlayer = !next->stopDialogIfPlayerDistanceTooFar,
                                    .blocksActionKeys = true,
                                    .showsBody = true,
                                    .showsCursor = true,
                                    .countsAsMenu = true,
                                    .hidesSecondaryHUD = true,
                                    .hidesDynamicElements = true,
                                    .hidesTouchControls = !next->stopDialogIfPlayerDistanceTooFar},
                    this);
        if (next->stopDialogIfPlayerDistanceTooFar && mainPlayerController)
            mainPlayerController->hold({playerController::held::look, playerController::held::usingDevice}, this);
        if (mainPlayerController) mainPlayerController->hold(playerController::held::useKey, this);
        setActiveIfPresent(dialogPanel, true);
        updateDialogContent();
    }
    if (ownGeneration != conversationGeneration) return;
    startEventCalled = true;
    newDialogContent->checkEventsOnDialog(true);
}

/// Everything is given back first; then others hear of it, and one of them may begin the next conversation.
void dialogSystem::end(endReason reason) {
    if (!std::exchange(dialogActive, false)) return;
    ++conversationGeneration;
    lastEndTime.clear();  // its events may begin another at once
    const bool wasStartEventCalled = std::exchange(startEventCalled, true);
    const ref<dialogContentSystem> content = currentDialogContentSystem;
    const auto dialog = currentCompleteDialogInfo;
    const auto shownLine = std::exchange(lastShownLine, nullptr);
    const bool wasSubtitled = std::exchange(playDialogWithoutPausingPlayerActions, false);
    dialogInProcess = false;
    stopPlayDialogWithoutPausingPlayerRoutine();
    characterAnimationRoutine.stop();
    setActiveIfPresent(simpleDialogContent, false);
    setActiveIfPresent(dialogPanel, false);
    if (mainPlayerController) mainPlayerController->letGoAll(this);
    borrowed.release();
    if (dialogAudioSource && dialogAudioSource->isPlaying()) dialogAudioSource->stop();
    if (reason == endReason::interrupted) currentDialogInfo = nullptr;  // nobody finishes his gesture
    disableDialogComponents();

    const bool wasAtEnd = shownLine && (wasSubtitled ? shownLine == currentDialogInfoList.back() : shownLine->isEndOfDialog);
    const bool isLeftForGood = reason == endReason::walkedOff && !dialog->rewindLastDialogIfStopped;
    const bool isFinished = reason == endReason::closed || (wasAtEnd && !isLeftForGood);  // else its reward comes twice
    if (content) {
        content->setPlayingExternalDialogState(false);
        content->setDialogInProcessState(false);
        if (isFinished && shownLine) {
            if (shownLine->setNextCompleteDialogID) content->setNextCompleteDialogIndex();
            else if (shownLine->setNewCompleteDialogID) content->setCompleteDialogIndex(shownLine->newCompleteDialogID);
        } else if (isLeftForGood) content->setNextCompleteDialogIndex();
        if (!tryLeaveDevice(&content->object(), playerSceneObject)) setDeviceUnused(&content->object());
    }
    if ((isFinished || isLeftForGood) && shownLine && shownLine->activateWhenDialogClosed)
        callEvents(*shownLine);  // it won't be said again
    if (reason != endReason::closed && wasSubtitled) dialog->eventOnDialogStopped();
    if (std::exchange(actionsPaused, false)) eventOnResumePlayerActionsInput();
    if (content && !wasStartEventCalled) content->checkEventsOnDialog(true);  // its first line has ended it
    if (content) content->checkEventsOnDialog(false);
    lastEndTime.setToNow();
}

void dialogSystem::frame() {
    if (!dialogActive) return;
    if (!playDialogWithoutPausingPlayerActions && pauseManager && !pauseManager->isAnyMenuOpen() && ownsKeyboard(playerSceneObject))
        readKeys();
    if (!dialogActive || !currentCompleteDialogInfo->stopDialogIfPlayerDistanceTooFar || !playerSceneObject) return;
    if (!currentDialogContentSystem
            || distance(currentDialogContentSystem->object().transform.position(), playerSceneObject->transform.position())
                    > currentCompleteDialogInfo->maxDistanceToStopDialog)
        end(endReason::walkedOff);
}
