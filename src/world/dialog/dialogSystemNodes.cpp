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

// Copies place and size from a marker rectangle set up in the scene. If either one is missing, the
// panel stays as it was.
static void fit(const ref<uiRect>& what, const ref<uiRect>& into) {
    if (!what || !into) return;
    what->setAnchoredPosition(into->anchoredPosition());
    what->setSize(into->size());
}
// Brings the current line to the screen, then to the ear, and raises its events last. The order
// matters: a listener may end this conversation or begin another, and by then nothing here may be
// left to do for the old line. Callers such as jumpTo set the index first.
void dialogSystem::updateDialogContent() {
    const auto its = node();
    if (!its) return;
    // In subtitle mode this is false even if the line has answers, so the panels below are left
    // alone and only the text is shown.
    const bool asks = !its->dialogLineInfoList.empty() && !playDialogWithoutPausingPlayerActions;
    if (playDialogWithoutPausingPlayerActions) showSubtitle(its->dialogContent);
    else {
        // A line that only asks can keep the line before it on screen. Its own dialogContent is
        // then not written at all.
        const bool showsBefore = asks && its->showPreviousDialogLineOnOptions;
        write(mainLineText, showsBefore ? previousDialogLine : its->dialogContent);
        if (const auto& place = asks ? mainLineTextWithOptions : mainLineTextWithoutOptions; mainLineText && place) mainLineText->object().transform.setPosition(place->position());
        show(dialogContentWithoutOptions, !asks);
        show(dialogContentWithOptions, asks);
        const bool hasLine = showsBefore || !its->dialogContent.empty();
        if (asks) {
            // Without a line above them the answers get the other pair of markers, for the panel
            // and for the list inside it.
            fit(dialogOptionsPanelRectTransform, hasLine ? dialogOptionsWithDialogLinePosition : dialogOptionsWithoutDialogLinePosition);
            fit(dialogOptionsScrollRectRectTransform, hasLine ? dialogOptionsListSizeWithDialog : dialogOptionsListSizeWithoutDialog);
        }
        if (currentDialogOwnerNameText) write(currentDialogOwnerNameText, currentDialogContentSystem && currentDialogContentSystem->showDialogOnwerName ? its->dialogOwnerName : "");
        showAnswers(*its);
    }
    const bool isSubtitle = playDialogWithoutPausingPlayerActions, hasOwnPlace = currentCompleteDialogInfo->useCustomTextAnchorAndAligment;
    if (const auto& words = isSubtitle ? simpleDialogText : mainLineText) words->setAlignment(hasOwnPlace ? currentCompleteDialogInfo->textAnchor : isSubtitle ? subtitleAlignment : lineAlignment);
    // Stored only after the text is written. Done earlier, showsBefore would repeat this line in
    // place of the one before.
    previousDialogLine = its->dialogContent;
    play(*its);
    if (!its->activateWhenDialogClosed) raise(*its);
}
/// What an answer asks for, and whether this player has it.
void dialogSystem::judge(dialogLineInfo& answer) const {
    answer.answerNotAvailable = false;
    answer.extraDialogLineContent.clear();
    if (!answer.useStatToShowLine) return;
    // Without a stats system the amount is -1, so a minimum of 0 already fails, while a condition
    // that wants false is met. An amount equal to the minimum is enough.
    const float amount = mainPlayerStatsSystem ? mainPlayerStatsSystem->getStatValue(answer.statName) : -1;
    const bool state = mainPlayerStatsSystem && mainPlayerStatsSystem->getBoolStatValue(answer.statName);
    answer.answerNotAvailable = answer.statIsAmount ? amount < answer.minStateValue : state != answer.boolStateValue;
    answer.extraDialogLineContent = " (" + answer.statName + " -> " + (answer.statIsAmount ? toText(answer.minStateValue) : toText(answer.boolStateValue)) + " )";
}
// Answers are laid over a pool of rows that grows here and never shrinks: row i shows answer i,
// and the rows left over are hidden. Each answer is judged anew, so a stat that has changed since
// the last time counts.
void dialogSystem::showAnswers(dialogInfo& its) {
    const auto& answers = its.dialogLineInfoList;
    show(dialogOptionsPanel, !answers.empty());
    while (dialogPanelInfoList.size() < answers.size() && dialogOptionTemplate && dialogOptionsParent) {
        const ref<sceneObject> made = oneMore(dialogOptionTemplate, &dialogOptionsParent->object());
        dialogPanelInfoList.push_back(std::make_shared<dialogPanelInfo>(dialogPanelInfo{made->name, made, made->getBelow<uiButton>(true), made->getBelow<uiText>(true)}));
    }
    ref<sceneObject> first;
    bool canGoOn = false;
    int number = 0;
    for (std::size_t i = 0; i < dialogPanelInfoList.size(); ++i) {
        const dialogPanelInfo& place = *dialogPanelInfoList[i];
        const bool isShown = i < answers.size() && !answers[i]->lineDisabled;
        show(place.dialogOptionSceneObject, isShown);
        // Only shown rows are counted, as readKeys counts them. With three answers and the second
        // disabled, the first row reads 1 and the third reads 2, and key 2 gives the third answer.
        if (const auto text = isShown ? place.dialogOptionSceneObject->transform.find("number") : ref<transform>()) write(text->object().get<uiText>(), toText(++number));
        if (i >= answers.size()) continue;
        dialogLineInfo& answer = *answers[i];
        judge(answer);
        // This is the link back: setDialogContentAnswer knows the chosen answer only by its
        // button.
        answer.dialogLineButton = place.dialogOptionButton;
        write(place.dialogOptionText, answer.dialogLineContent + answer.extraDialogLineContent);
        if (place.dialogOptionText) place.dialogOptionText->setColor(!answer.useStatToShowLine ? regularAnswerColor : answer.answerNotAvailable ? notAvailableAnswerColor : availableAnswerColor);
        if (isShown && !first && place.dialogOptionButton) first = &place.dialogOptionButton->object();
        // One answer that is both shown and available is enough to go on. Answers that are merely
        // visible in the other colour do not count.
        canGoOn |= isShown && !answer.answerNotAvailable;
    }
    const bool ends = its.isEndOfDialog || (!its.useNexLineButton && !canGoOn);        // somehow one must get out
    show(closeDialogButton, ends);
    show(nextLineButton, !ends && its.useNexLineButton);
    if (dialogOptionsScrollRect) {
        dialogOptionsScrollRect->setVerticalPosition(1);   // the first answers are seen first
        dialogOptionsScrollRect->setHorizontalPosition(0.5f);
    }
    // Whatever can be pressed now gets the selection, in the same order of preference as the
    // buttons above. The first shown answer is taken even if it is not available.
    if (pauseManager) pauseManager->setSelectedUIElement(ends ? closeDialogButton : its.useNexLineButton ? nextLineButton : first);
}
void dialogSystem::raise(const dialogInfo& its) {
    // Taken before the first event for the same reason as the copy below: a listener may put
    // another speaker in its place, and the remote event still belongs to this one.
    const ref<remoteEventSystem> speaker = currentRemoteEventSystem;
    const auto node = std::make_shared<dialogInfo>(its);               // a listener may begin another conversation
    if (node->useEventToSendPlayer) node->eventToSendPlayer(playerSceneObject);
    node->eventOnDialog();
    if (node->activateRemoteTriggerSystem && speaker) speaker->callRemoteEventWithSceneObject(node->remoteTriggerName, playerSceneObject);
}
// Raises the events of the current line without looking at activateWhenDialogClosed, unlike
// updateDialogContent, which leaves such lines out.
void dialogSystem::checkDialogEvents() { if (const auto its = node()) raise(*its); }

// Where it goes on

int dialogSystem::draw(bool byRange, vector2 range, const std::vector<int>& list) {
    if (byRange) return toInt(randomFloat(range.x, range.y));
    // An empty list gives -1, which lies before the first line. jumpTo checks it like any other
    // index.
    return list.empty() ? -1 : list[randomInt(0, static_cast<int>(list.size()))];
}
/// False: there is no such line, and the conversation is over.
bool dialogSystem::jumpTo(int place) {
    // Set before the check, since node() looks up the line at this index.
    currentDialogContentIndex = place;
    if (node()) return true;
    closeDialog();
    return false;
}
void dialogSystem::setNextDialog() {
    const auto its = node();
    if (!dialogActive || !its) return;
    if (its->disableDialogAfterSelect) its->dialogInfoDisabled = true;
    // Remembers the line being left. disableDialogComponents takes the delay for ending the
    // animations from it.
    currentDialogInfo = its;
    if (!its->changeToDialogInfoID) {
        if (jumpTo(currentDialogContentIndex + 1)) updateDialogContent();
        return;
    }
    if (!jumpTo(its->useRandomDialogInfoID ? draw(its->useRandomDialogRange, its->randomDialogRange, its->randomDialogIDList) : its->dialogInfoIDToActivate)) return;
    // A line already used up sends on to its dialogInfoIDToJump. This happens once: the line
    // reached that way is shown without asking whether it is disabled too.
    if (node()->dialogInfoDisabled && !jumpTo(node()->dialogInfoIDToJump)) return;
    updateDialogContent();
}
void dialogSystem::setDialogContentAnswer(ref<uiButton> answerButton) {
    const auto its = node();
    if (!dialogActive || !its || !answerButton) return;
    for (const auto& answer : its->dialogLineInfoList) {
        currentDialogLineInfo = answer;
        if (!(answer->dialogLineButton == answerButton)) continue;
        // The conversation stays where it is, and another answer can still be chosen.
        if (answer->answerNotAvailable) {
            if (showDebugPrint) logInformation("answer not available");
            return;
        }
        // Both marks are set before the jump, because the jump may lead back to this same line.
        // showAnswers then hides the answer just given.
        if (its->disableDialogAfterSelect) its->dialogInfoDisabled = true;
        if (answer->disableLineAfterSelect) answer->lineDisabled = true;
        if (jumpTo(answer->useRandomDialogInfoID ? draw(answer->useRandomDialogRange, answer->randomDialogRange, answer->randomDialogIDList) : answer->dialogInfoIDToActivate)) updateDialogContent();
        return;
    }
}

// The button of the single row on offer, or null if there are none or several. The iterator is
// read only when the count is 1, so it never points past the end.
ref<uiButton> dialogSystem::onlyAnswer() const {
    const auto isOffered = [](const auto& place) { return place->dialogOptionSceneObject && place->dialogOptionSceneObject->isActive(); };
    const auto first = std::ranges::find_if(dialogPanelInfoList, isOffered);
    return std::ranges::count_if(dialogPanelInfoList, isOffered) == 1 ? (*first)->dialogOptionButton : nullptr;
}
/// Its number gives an answer. Arrows and Return go through all that there is to press.
void dialogSystem::readKeys() {
    int number = 0;
    for (const auto& place : dialogPanelInfoList) {
        // The count rises only for active rows, since the increment comes last in the condition.
        // From the tenth row on there is no digit left.
        if (!place->dialogOptionSceneObject || !place->dialogOptionSceneObject->isActive() || ++number > 9) continue;
        // Leaves the loop at once: the answer may bring a new line, and showAnswers may then add
        // rows to the very list being walked.
        if (keyWentDown(static_cast<keyCode>(static_cast<int>(keyCode::Alpha0) + number))) return click(), setDialogContentAnswer(place->dialogOptionButton);
    }
    if (dialogPanel) selectByKeys(*dialogPanel);
}

// Heard and seen

void dialogSystem::click() const {
    if (const auto sound = pauseManager ? pauseManager->object().get<soundSource>() : ref<soundSource>()) sound->play();
}

void dialogSystem::play(const dialogInfo& its) {
    if (dialogAudioSource) {
        // The old line falls silent even if the new one has no sound of its own.
        if (dialogAudioSource->isPlaying()) dialogAudioSource->stop();
        if (its.useDialogLineSound && its.dialogLineSound) dialogAudioSource->playOnce(its.dialogLineSound);
    }
    if (useAnimations && !its.animationName.empty()) characterAnimationRoutine = playAnimation(its.animationName, its.delayToPlayAnimation, its.animationUsedOnPlayer);
}
// The name is taken by value because the coroutine waits and may outlast the line it came from.
routine dialogSystem::playAnimation(std::string name, float delay, bool onPlayer) {
    const auto content = currentDialogContentSystem;
    const bool forPlayer = onPlayer && content->playerAnimationsOnDialogEnabled;
    const auto begin = [](talkingBody& who) {
        who.stopDisableDialogCharacterAnimatorStateRoutine();
        who.setDialogAnimatorState(true);
    };
    // The exchange sets the flag and tells whether it was set before, so a body enters its talking
    // state once and not again with each line, until disableDialogComponents clears the flag.
    if (!std::exchange(playingCharacterAnimation, true)) begin(*content);
    if (forPlayer && !std::exchange(playingPlayerAnimation, true)) begin(*this);
    co_await seconds(delay);
    // Chosen after the wait. An animation meant for the player while his are switched off yields
    // no animator, and nothing is played, not even on the other character.
    const ref<animator> who = onPlayer ? (forPlayer ? mainAnimator : ref<animator>()) : currentCharacterAnimator;
    if (who) who->crossFade(name, 0.1f);
}
// Undoes what playAnimation began, only for those bodies whose flag is set. The flags are cleared
// on the way, so a second call does nothing.
void dialogSystem::disableDialogComponents() {
    const auto rest = [&](talkingBody& who) {
        if (currentDialogInfo && currentDialogInfo->useDelayToDisableAnimation) who.disableDialogCharacterAnimatorState(currentDialogInfo->delayToDisableAnimation);
        else who.setDialogAnimatorState(false);
    };
    if (std::exchange(playingCharacterAnimation, false) && currentDialogContentSystem) rest(*currentDialogContentSystem);
    if (std::exchange(playingPlayerAnimation, false)) rest(*this);
}
