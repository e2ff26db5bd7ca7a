// A conversation begins and ends.
#include "world/dialog/dialogSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/remoteEventSystem.h"
#include "blocks/screenParts.h"
#include "devices/core/atDevice.h"
#include "devices/core/keyboardOwner.h"
#include "platform/audio/soundSource.h"
#include "ui/menuPause.h"

void dialogSystem::start() {
    show(dialogPanel, false);
    show(simpleDialogContent, false);
    if (mainLineText) lineAlignment = mainLineText->alignment();
    if (simpleDialogText) subtitleAlignment = simpleDialogText->alignment();
}
shared<dialogInfo> dialogSystem::node() const {
    return currentDialogContentIndex >= 0 && currentDialogContentIndex < static_cast<int>(currentDialogInfoList.size()) ? currentDialogInfoList[currentDialogContentIndex] : nullptr;
}

void dialogSystem::setNewDialogContent(ref<dialogContentSystem> newDialogContent) {
    const auto next = newDialogContent ? newDialogContent->currentDialog() : nullptr;
    if (!next || next->dialogInfoList.empty()) return;
    if (dialogActive && newDialogContent == currentDialogContentSystem && dialogInProcess && !newDialogContent->playingExternalDialog) return;
    end(ending::cutOff);                       // whoever spoke before, or the same one

    const int its = ++run;
    beginningTold = false;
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
        const auto adapter = newDialogContent->object().get<electronicDevice>();
        whole.know(playerSceneObject);
        // Whoever moves the view to the talker has the player already. Who may walk off keeps his legs.
        if (!adapter || !adapter->useMoveCameraToDevice)
            whole.take({.stands = !next->stopDialogIfPlayerDistanceTooFar, .restsKeys = true, .showsBody = true, .cursor = true, .isMenu = true,
                .hidesSecondaryHUD = true, .hidesMarks = true, .hidesTouchControls = !next->stopDialogIfPlayerDistanceTooFar}, this);
        if (next->stopDialogIfPlayerDistanceTooFar && mainPlayerController) mainPlayerController->hold({playerController::held::look, playerController::held::usingDevice}, this);
        if (mainPlayerController) mainPlayerController->hold(playerController::held::useKey, this);
        show(dialogPanel, true);
        updateDialogContent();
    }
    if (its != run) return;
    beginningTold = true;
    newDialogContent->checkEventsOnDialog(true);
}

/// Everything is given back first; then others hear of it, and one of them may begin the next conversation.
void dialogSystem::end(ending how) {
    if (!std::exchange(dialogActive, false)) return;
    ++run;
    lastEnd.forget();                          // what its events begin nobody has pressed for
    const bool wasTold = std::exchange(beginningTold, true);
    const ref<dialogContentSystem> content = currentDialogContentSystem;
    const auto its = currentCompleteDialogInfo;
    currentDialogContentIndex = std::min(currentDialogContentIndex, static_cast<int>(currentDialogInfoList.size()) - 1);
    const auto last = node();
    const bool wereSubtitles = std::exchange(playDialogWithoutPausingPlayerActions, false);
    dialogInProcess = false;
    stopPlayDialogWithoutPausingPlayerRoutine();
    characterAnimationRoutine.stop();
    show(simpleDialogContent, false);
    show(dialogPanel, false);
    if (mainPlayerController) mainPlayerController->letGoAll(this);
    whole.giveBack();
    if (dialogAudioSource && dialogAudioSource->isPlaying()) dialogAudioSource->stop();
    if (how == ending::cutOff) currentDialogInfo = nullptr;            // nobody finishes his gesture
    disableDialogComponents();

    const bool wasAtEnd = last && last->isEndOfDialog && !wereSubtitles;
    const bool isHeardOut = how == ending::closed || (how == ending::cutOff && wasAtEnd);          // or its last line pays again
    const bool isLeft = how == ending::walkedOff && !its->rewindLastDialogIfStopped;
    if (content) {
        content->setPlayingExternalDialogState(false);
        content->setDialogInProcessState(false);
        if (isHeardOut && last) {
            if (last->setNextCompleteDialogID) content->setNextCompleteDialogIndex();
            else if (last->setNewCompleteDialogID) content->setCompleteDialogIndex(last->newCompleteDialogID);
        } else if (isLeft) content->setNextCompleteDialogIndex();
        if (!leaveThing(&content->object(), playerSceneObject)) setThingFree(&content->object());
    }
    if ((isHeardOut || isLeft) && last && last->activateWhenDialogClosed) raise(*last);            // she won't say it again
    if (how != ending::closed && wereSubtitles) its->eventOnDialogStopped();
    if (std::exchange(actionsPaused, false)) eventOnResumePlayerActionsInput();
    if (content && !wasTold) content->checkEventsOnDialog(true);           // its first line has ended it
    if (content) content->checkEventsOnDialog(false);
    lastEnd.set();
}
void dialogSystem::frame() {
    if (!dialogActive) return;
    if (!playDialogWithoutPausingPlayerActions && pauseManager && !pauseManager->needsView() && hasKeyboard(playerSceneObject)) readKeys();
    if (!dialogActive || !currentCompleteDialogInfo->stopDialogIfPlayerDistanceTooFar || !playerSceneObject) return;
    if (!currentDialogContentSystem || distance(currentDialogContentSystem->object().transform.position(),
        playerSceneObject->transform.position()) > currentCompleteDialogInfo->maxDistanceToStopDialog)
        end(ending::walkedOff);
}
