// Subtitles: lines that come and go while the player walks on, whole or typed.
#include "blocks/screenParts.h"
#include "character/locomotion/playerControllerHeld.h"
#include "ui/menuPause.h"
#include "world/dialog/dialogSystem.h"

void dialogSystem::showSubtitle(const std::string& words) {
    const auto its = node();
    show(simpleDialogContent, true);
    write(simpleDialogText, (its && !its->dialogOwnerName.empty() ? its->dialogOwnerName + ": " : "") + words);      // or nobody in particular says it
}
void dialogSystem::playDialogWithoutPausingPlayer() {
    const auto its = currentCompleteDialogInfo;
    dialogInProcess = true;
    currentDialogContentSystem->setDialogInProcessState(true);
    if (its->pausePlayerMovementInput && mainPlayerController) mainPlayerController->hold(playerController::held::movement, this);
    const int mine = run;
    if (its->playDialogsAutomatically || !its->canUseInputToSetNextDialog) playDialogRoutine = playAllLines(false);     // somehow it must go on
    else {
        currentDialogContentIndex = -1;
        playDialogWithoutPausingPlayerOneByOne();
    }
    if (mine != run || !its->pausePlayerActionsInput) return;
    actionsPaused = true;
    eventOnPausePlayerActionsInput();
}
static bool isTyped(const completeDialogInfo& its) { return its.showDialogLineWordByWord || its.showDialogLineLetterByLetter; }
void dialogSystem::playDialogWithoutPausingPlayerOneByOne() {
    playDialogRoutine.stop();
    isTyped(*currentCompleteDialogInfo) ? playNextDialogWithoutPausingPlayerShowingDialogLinePartByPart() : playNextDialogWithoutPausingPlayer();
}
void dialogSystem::playNextDialogWithoutPausingPlayer() {
    if (!dialogInProcess || !jumpTo(currentDialogContentIndex + 1)) return;
    if (playDialogRoutine.running()) playDialogRoutine = playAllLines(true);           // it stays for its own time
    else updateDialogContent();
}
void dialogSystem::playNextDialogWithoutPausingPlayerShowingDialogLinePartByPart() {
    if (!dialogInProcess) return;
    stopPlayNextDialogWithoutPausingPlayerShowingDialogLinePartByPartRoutine();
    if (jumpTo(currentDialogContentIndex + 1)) playNextDialogWithoutPausingPlayerShowingDialogLine = playLine(false);
}
void dialogSystem::stopPlayNextDialogWithoutPausingPlayerShowingDialogLinePartByPartRoutine() {
    playNextDialogWithoutPausingPlayerShowingDialogLine.stop();
    textingShowingPartByPart = false;
}

/// Clauses end with their mark; what follows the last one may be nothing.
static std::vector<std::string> clausesOf(const std::string& line) {
    std::vector<std::string> clauses(1);
    for (const char c : line) {
        clauses.back() += c;
        if (c == '.' || c == ',' || c == ';') clauses.emplace_back();
    }
    return clauses;
}
/// So many letters, whole ones: some take several bytes.
static std::string beginning(const std::string& line, int letters) {
    std::size_t end = 0;
    while (end < line.size() && letters-- > 0) do ++end; while (end < line.size() && (line[end] & 0xC0) == 0x80);
    return line.substr(0, end);
}
void dialogSystem::showComingLine() {
    lineIsComing = false;
    currentDialogLine = node()->dialogContent;
    updateDialogContent();
}
routine dialogSystem::playLine(bool atOnce) {
    const auto its = node();
    const auto talk = currentCompleteDialogInfo;
    const int mine = run;
    textingShowingPartByPart = lineIsComing = true;
    lineIsWhole = false;
    if (!atOnce && its->delayToShowThisDialogLine > 0) co_await seconds(its->delayToShowThisDialogLine);
    if (lineIsComing) showComingLine();        // nobody was impatient
    if (mine != run) co_await nextFrame();     // which never comes: its event has ended the conversation
    float typed = 0;
    if (talk->showDialogLineWordByWord) {
        std::string shown;
        for (const std::string& clause : clausesOf(currentDialogLine)) {
            if (clause.empty()) continue;
            shown += " " + clause;
            showSubtitle(shown);
            typed += talk->dialogLineWordSpeed;
            co_await seconds(talk->dialogLineWordSpeed);
        }
    }
    if (talk->showDialogLineLetterByLetter && talk->dialogLineLetterSpeed > 0) {
        int shown = 0;
        for (double passed = 0; beginning(currentDialogLine, shown).size() < currentDialogLine.size(); passed += frameTime()) {
            shown = toInt(static_cast<float>(passed / talk->dialogLineLetterSpeed));       // as many at any frame rate
            showSubtitle(beginning(currentDialogLine, shown));
            co_await nextFrame();
        }
        typed += static_cast<float>(shown) * talk->dialogLineLetterSpeed;
    }
    if (typed > 0) showSubtitle(currentDialogLine);
    lineIsWhole = true;
    const float stays = typed > 0 ? std::fabs(its->delayToShowNextDialogLine - typed) : its->delayToShowNextDialogLine;
    co_await seconds(stays);
    textingShowingPartByPart = false;
}
routine dialogSystem::playAllLines(bool firstAtOnce) {
    for (bool atOnce = firstAtOnce; node(); atOnce = false) {
        co_await playLine(atOnce);
        ++currentDialogContentIndex;
    }
    closeDialog();
}

void dialogSystem::inputPlayNextDialogWioutPausingPlayer() {
    const bool isPaused = pauseManager && (pauseManager->isMenuPaused() || pauseManager->isGamePaused());
    if (!dialogActive || isPaused || now() < lastTimeDialogStarted + 0.5f) return;
    const auto its = node();
    if (!playDialogWithoutPausingPlayerActions) {
        const bool nothingElse = closeDialogButton && closeDialogButton->isActive();       // also where no answer may be given
        if (its && (its->isEndOfDialog || nothingElse)) click(), closeDialog();
        else if (its && its->useNexLineButton) click(), setNextDialog();
        else if (const auto answer = onlyAnswer()) click(), setDialogContentAnswer(answer);
        return;
    }
    if (!currentCompleteDialogInfo->canUseInputToSetNextDialog) return;
    if (showDebugPrint) logInformation("next dialog");
    if (!dialogInProcess) return;
    const bool isTypedOut = isTyped(*currentCompleteDialogInfo), wasTyping = textingShowingPartByPart && !lineIsWhole;
    if (isTypedOut) playDialogRoutine.stop();
    if (lineIsComing) {                        // it is due now, and not passed over
        if (isTypedOut) stopPlayNextDialogWithoutPausingPlayerShowingDialogLinePartByPartRoutine();
        return showComingLine();
    }
    if (!isTypedOut) return playNextDialogWithoutPausingPlayer();
    if (!wasTyping || !currentCompleteDialogInfo->showFullDialogLineOnInputIfTextPartByPart) return playNextDialogWithoutPausingPlayerShowingDialogLinePartByPart();
    stopPlayNextDialogWithoutPausingPlayerShowingDialogLinePartByPartRoutine();
    showSubtitle(currentDialogLine);
}
