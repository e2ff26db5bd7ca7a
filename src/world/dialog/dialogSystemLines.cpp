// What is said, what may be answered, and where that leads.
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "core/remoteEventSystem.h"
#include "platform/animation/animator.h"
#include "platform/audio/soundSource.h"
#include "platform/input/devices.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiButton.h"
#include "platform/ui/uiScrollView.h"
#include "ui/menuPause.h"
#include "world/dialog/dialogSystem.h"

static void copyRect(const ref<uiRect>& target, const ref<uiRect>& source) {
    if (!target || !source) return;
    target->setAnchoredPosition(source->anchoredPosition());
    target->setSize(source->size());
}

void dialogSystem::updateDialogContent() {
    const auto line = currentLine();
    if (!line) return;
    lastShownLine = line;
    const bool hasAnswers = !line->dialogLineInfoList.empty() && !playDialogWithoutPausingPlayerActions;
    if (playDialogWithoutPausingPlayerActions) showSubtitle(line->dialogContent);
    else {
        const bool showsPreviousLine = hasAnswers && line->showPreviousDialogLineOnOptions;
        writeText(mainLineText, showsPreviousLine ? previousDialogLine : line->dialogContent);
        if (const auto& textPosition = hasAnswers ? mainLineTextWithOptions : mainLineTextWithoutOptions; mainLineText && textPosition)
            mainLineText->object().transform.setPosition(textPosition->position());
        setActiveIfPresent(dialogContentWithoutOptions, !hasAnswers);
        setActiveIfPresent(dialogContentWithOptions, hasAnswers);
        const bool hasText = showsPreviousLine || !line->dialogContent.empty();
        if (hasAnswers) {
            copyRect(dialogOptionsPanelRectTransform,
                    hasText ? dialogOptionsWithDialogLinePosition : dialogOptionsWithoutDialogLinePosition);
            copyRect(dialogOptionsScrollRectRectTransform, hasText ? dialogOptionsListSizeWithDialog : dialogOptionsListSizeWithoutDialog);
        }
        if (currentDialogOwnerNameText)
            writeText(currentDialogOwnerNameText,
                    currentDialogContentSystem && currentDialogContentSystem->showDialogOnwerName ? line->dialogOwnerName : "");
        showAnswers(*line);
    }
    const bool isSubtitle = playDialogWithoutPausingPlayerActions,
               hasOwnAlignment = currentCompleteDialogInfo->useCustomTextAnchorAndAligment;
    if (const auto& text = isSubtitle ? simpleDialogText : mainLineText)
        text->setAlignment(hasOwnAlignment ? currentCompleteDialogInfo->textAnchor
                        : isSubtitle       ? defaultSubtitleAlignment
                                           : defaultLineAlignment);
    previousDialogLine = line->dialogContent;
    playSoundAndAnimation(*line);
    if (!line->activateWhenDialogClosed) callEvents(*line);
}

/// What an answer asks for, and whether this player has it.
void dialogSystem::updateAvailability(dialogLineInfo& answer) const {
    answer.answerNotAvailable = false;
    answer.extraDialogLineContent.clear();
    if (!answer.useStatToShowLine) return;
    const float amount = mainPlayerStatsSystem ? mainPlayerStatsSystem->getStatValue(answer.statName) : -1;
    const bool boolStat = mainPlayerStatsSystem && mainPlayerStatsSystem->getBoolStatValue(answer.statName);
    answer.answerNotAvailable = answer.statIsAmount ? amount < answer.minStateValue : boolStat != answer.boolStateValue;
    answer.extraDialogLineContent =
            " (" + answer.statName + " -> " + (answer.statIsAmount ? toText(answer.minStateValue) : toText(answer.boolStateValue)) + " )";
}

void dialogSystem::showAnswers(dialogInfo& line) {
    const auto& answers = line.dialogLineInfoList;
    setActiveIfPresent(dialogOptionsPanel, !answers.empty());
    while (dialogPanelInfoList.size() < answers.size() && dialogOptionTemplate && dialogOptionsParent) {
        const ref<sceneObject> option = copyTemplate(dialogOptionTemplate, &dialogOptionsParent->object());
        dialogPanelInfoList.push_back(std::make_shared<dialogPanelInfo>(dialogPanelInfo{
                option->name, option, option->getBelow<uiButton>(true), option->getBelow<uiText>(true)}));
    }
    ref<sceneObject> firstButton;
    bool canAnswer = false;
    int number = 0;
    for (std::size_t i = 0; i < dialogPanelInfoList.size(); ++i) {
        const dialogPanelInfo& option = *dialogPanelInfoList[i];
        const bool isShown = i < answers.size() && !answers[i]->lineDisabled;
        setActiveIfPresent(option.dialogOptionSceneObject, isShown);
        if (const auto text = isShown ? option.dialogOptionSceneObject->transform.find("number") : ref<transform>())
            writeText(text->object().get<uiText>(), toText(++number));
        if (i >= answers.size()) continue;
        dialogLineInfo& answer = *answers[i];
        updateAvailability(answer);
        answer.dialogLineButton = option.dialogOptionButton;
        writeText(option.dialogOptionText, answer.dialogLineContent + answer.extraDialogLineContent);
        if (option.dialogOptionText)
            option.dialogOptionText->setColor(!answer.useStatToShowLine ? regularAnswerColor
                            : answer.answerNotAvailable                 ? notAvailableAnswerColor
                                                                        : availableAnswerColor);
        if (isShown && !firstButton && option.dialogOptionButton) firstButton = &option.dialogOptionButton->object();
        canAnswer |= isShown && !answer.answerNotAvailable;
    }
    const bool endsDialog = line.isEndOfDialog || (!line.useNexLineButton && !canAnswer);  // somehow one must get out
    setActiveIfPresent(closeDialogButton, endsDialog);
    setActiveIfPresent(nextLineButton, !endsDialog && line.useNexLineButton);
    if (dialogOptionsScrollRect) {
        dialogOptionsScrollRect->setVerticalPosition(1);  // the first answers are seen first
        dialogOptionsScrollRect->setHorizontalPosition(0.5f);
    }
    if (pauseManager)
        pauseManager->setSelectedUIElement(endsDialog ? closeDialogButton : line.useNexLineButton ? nextLineButton : firstButton);
}

void dialogSystem::callEvents(const dialogInfo& line) {
    const ref<remoteEventSystem> remoteEvents = currentRemoteEventSystem;
    const auto lineCopy = std::make_shared<dialogInfo>(line);  // a listener may begin another conversation
    if (lineCopy->useEventToSendPlayer) lineCopy->eventToSendPlayer(playerSceneObject);
    lineCopy->eventOnDialog();
    if (lineCopy->activateRemoteTriggerSystem && remoteEvents)
        remoteEvents->callRemoteEventWithSceneObject(lineCopy->remoteTriggerName, playerSceneObject);
}

void dialogSystem::checkDialogEvents() {
    if (const auto line = currentLine()) callEvents(*line);
}

// Where it goes on

int dialogSystem::pickRandomLine(bool byRange, vector2 range, const std::vector<int>& list) {
    if (byRange) return toInt(randomFloat(range.x, range.y));
    return list.empty() ? -1 : list[randomIntBelow(0, static_cast<int>(list.size()))];
}

/// False: there is no such line, and the conversation is over.
bool dialogSystem::jumpToLineOrClose(int index) {
    currentDialogContentIndex = index;
    if (currentLine()) return true;
    closeDialog();
    return false;
}

void dialogSystem::setNextDialog() {
    const auto line = currentLine();
    if (!dialogActive || !line) return;
    if (line->disableDialogAfterSelect) line->dialogInfoDisabled = true;
    currentDialogInfo = line;
    if (!line->changeToDialogInfoID) {
        if (jumpToLineOrClose(currentDialogContentIndex + 1)) updateDialogContent();
        return;
    }
    if (!jumpToLineOrClose(line->useRandomDialogInfoID
                        ? pickRandomLine(line->useRandomDialogRange, line->randomDialogRange, line->randomDialogIDList)
                        : line->dialogInfoIDToActivate))
        return;
    if (currentLine()->dialogInfoDisabled && !jumpToLineOrClose(currentLine()->dialogInfoIDToJump)) return;
    updateDialogContent();
}

void dialogSystem::setDialogContentAnswer(ref<uiButton> answerButton) {
    const auto line = currentLine();
    if (!dialogActive || !line || !answerButton) return;
    for (const auto& answer : line->dialogLineInfoList) {
        currentDialogLineInfo = answer;
        if (!(answer->dialogLineButton == answerButton)) continue;
        if (answer->answerNotAvailable) {
            if (showDebugPrint) logInformation("answer not available");
            return;
        }
        if (line->disableDialogAfterSelect) line->dialogInfoDisabled = true;
        if (answer->disableLineAfterSelect) answer->lineDisabled = true;
        if (jumpToLineOrClose(answer->useRandomDialogInfoID
                            ? pickRandomLine(answer->useRandomDialogRange, answer->randomDialogRange, answer->randomDialogIDList)
                            : answer->dialogInfoIDToActivate))
            updateDialogContent();
        return;
    }
}

ref<uiButton> dialogSystem::onlyAnswer() const {
    const auto isOffered = [](const auto& option) {
        return option->dialogOptionSceneObject && option->dialogOptionSceneObject->isActive();
    };
    const auto first = std::ranges::find_if(dialogPanelInfoList, isOffered);
    return std::ranges::count_if(dialogPanelInfoList, isOffered) == 1 ? (*first)->dialogOptionButton : nullptr;
}

/// Its number gives an answer. Arrows and Return go through all that there is to press.
void dialogSystem::readKeys() {
    int number = 0;
    for (const auto& option : dialogPanelInfoList) {
        if (!option->dialogOptionSceneObject || !option->dialogOptionSceneObject->isActive() || ++number > 9) continue;
        if (keyWentDown(static_cast<keyCode>(static_cast<int>(keyCode::Alpha0) + number)))
            return playClickSound(), setDialogContentAnswer(option->dialogOptionButton);
    }
    if (dialogPanel) selectControlOnKeyPress(*dialogPanel);
}

// Heard and seen

void dialogSystem::playClickSound() const {
    if (const auto sound = pauseManager ? pauseManager->object().get<soundSource>() : ref<soundSource>()) sound->play();
}

void dialogSystem::playSoundAndAnimation(const dialogInfo& line) {
    if (dialogAudioSource) {
        if (dialogAudioSource->isPlaying()) dialogAudioSource->stop();
        if (line.useDialogLineSound && line.dialogLineSound) dialogAudioSource->playOnce(line.dialogLineSound);
    }
    if (useAnimations && !line.animationName.empty())
        characterAnimationRoutine = playAnimation(line.animationName, line.delayToPlayAnimation, line.animationUsedOnPlayer);
}

routine dialogSystem::playAnimation(std::string name, float delay, bool onPlayer) {
    const auto speaker = currentDialogContentSystem;
    const bool animatesPlayer = onPlayer && speaker->playerAnimationsOnDialogEnabled;
    const auto startTalking = [](dialogParticipant& participant) {
        participant.stopDisableDialogCharacterAnimatorStateRoutine();
        participant.setDialogAnimatorState(true);
    };
    if (!std::exchange(playingCharacterAnimation, true)) startTalking(*speaker);
    if (animatesPlayer && !std::exchange(playingPlayerAnimation, true)) startTalking(*this);
    co_await seconds(delay);
    const ref<animator> targetAnimator = onPlayer ? (animatesPlayer ? mainAnimator : ref<animator>()) : currentCharacterAnimator;
    if (targetAnimator) targetAnimator->crossFade(name, 0.1f);
}

void dialogSystem::disableDialogComponents() {
    const auto stopTalking = [&](dialogParticipant& participant) {
        if (currentDialogInfo && currentDialogInfo->useDelayToDisableAnimation)
            participant.disableDialogCharacterAnimatorState(currentDialogInfo->delayToDisableAnimation);
        else participant.setDialogAnimatorState(false);
    };
    if (std::exchange(playingCharacterAnimation, false) && currentDialogContentSystem) stopTalking(*currentDialogContentSystem);
    if (std::exchange(playingPlayerAnimation, false)) stopTalking(*this);
}
