// Subtitles: lines that come and go while the player walks on, whole or typed.
#include "blocks/screenParts.h"
#include "character/locomotion/playerControllerHeld.h"
#include "ui/menuPause.h"
#include "world/dialog/dialogSystem.h"

void dialogSystem::showSubtitle(const std::string& text) {
    const auto line = currentLine();
    setActiveIfPresent(simpleDialogContent, true);
    // without an owner only the text
    writeText(simpleDialogText, (line && !line->dialogOwnerName.empty() ? line->dialogOwnerName + ": " : "") + text);
}

void dialogSystem::playDialogWithoutPausingPlayer() {
    const auto dialog = currentCompleteDialogInfo;
    dialogInProcess = true;
    currentDialogContentSystem->setDialogInProcessState(true);
    if (dialog->pausePlayerMovementInput && mainPlayerController) mainPlayerController->hold(playerController::held::movement, this);
    const int ownGeneration = conversationGeneration;
    advancesManually = false;
    // no input: by itself
    if (dialog->playDialogsAutomatically || !dialog->canUseInputToSetNextDialog) playDialogRoutine = playLines(false);
    else {
        currentDialogContentIndex = -1;
        playDialogWithoutPausingPlayerOneByOne();
    }
    if (ownGeneration != conversationGeneration || !dialog->pausePlayerActionsInput) return;
    actionsPaused = true;
    eventOnPausePlayerActionsInput();
}

static bool isTyped(const completeDialogInfo& dialog) { return dialog.showDialogLineWordByWord || dialog.showDialogLineLetterByLetter; }

void dialogSystem::playDialogWithoutPausingPlayerOneByOne() {
    advancesManually = true;
    playFromNextLine(!isTyped(*currentCompleteDialogInfo));
}

void dialogSystem::playFromNextLine(bool skipsDelay) {
    if (dialogInProcess && jumpToLineOrClose(currentDialogContentIndex + 1)) playDialogRoutine = playLines(skipsDelay);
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
static std::string firstLetters(const std::string& line, int letterCount) {
    std::size_t end = 0;
    while (end < line.size() && letterCount-- > 0) do
            ++end;
        while (end < line.size() && (line[end] & 0xC0) == 0x80);
    return line.substr(0, end);
}

/// So long, or until he presses on.
static auto waitOrSkip(float time, const bool& isSkipRequested) {
    return until([&isSkipRequested, end = gameTime().time + time] { return isSkipRequested || gameTime().time >= end; });
}

/// Each line comes late, is typed, and stays for its time. Whoever presses on has it now, then whole, then the next one.
routine dialogSystem::playLines(bool skipsDelay) {
    const auto dialog = currentCompleteDialogInfo;
    const int ownGeneration = conversationGeneration;
    for (; currentLine(); ++currentDialogContentIndex) {
        const auto line = currentLine();
        textingShowingPartByPart = !advancesManually || isTyped(*dialog);
        isSkipRequested = false;
        if (!skipsDelay && line->delayToShowThisDialogLine > 0) co_await waitOrSkip(line->delayToShowThisDialogLine, isSkipRequested);
        currentDialogLine = line->dialogContent;
        updateDialogContent();
        if (ownGeneration != conversationGeneration) co_return;  // its event has ended the conversation
        timestamp startTime;
        startTime.setToNow();
        const bool delaySkipped = isSkipRequested;  // not the line itself
        if (isTyped(*dialog) && !delaySkipped) {
            co_await typeLine();
            showSubtitle(currentDialogLine);
        }
        if (delaySkipped || dialog->showFullDialogLineOnInputIfTextPartByPart) isSkipRequested = false;
        const float displayTime =
                advancesManually ? INFINITY : std::fabs(line->delayToShowNextDialogLine - static_cast<float>(startTime.elapsed()));
        textingShowingPartByPart = !advancesManually;
        co_await waitOrSkip(displayTime, isSkipRequested);
        skipsDelay = isSkipRequested && !isTyped(*dialog);
    }
    closeDialog();
}

routine dialogSystem::typeLine() {
    const auto dialog = currentCompleteDialogInfo;
    std::string typedText;
    if (dialog->showDialogLineWordByWord)
        for (const std::string& clause : clausesOf(currentDialogLine)) {
            if (clause.empty() || isSkipRequested) continue;
            showSubtitle(typedText += " " + clause);
            co_await waitOrSkip(dialog->dialogLineWordSpeed, isSkipRequested);
        }
    if (!dialog->showDialogLineLetterByLetter || dialog->dialogLineLetterSpeed <= 0) co_return;
    timestamp startTime;
    startTime.setToNow();
    for (int letterCount = 0; !isSkipRequested && firstLetters(currentDialogLine, letterCount).size() < currentDialogLine.size();) {
        letterCount = toInt(static_cast<float>(startTime.elapsed() / dialog->dialogLineLetterSpeed));  // as many at any frame rate
        showSubtitle(firstLetters(currentDialogLine, letterCount));
        co_await nextFrame();
    }
}

void dialogSystem::inputPlayNextDialogWioutPausingPlayer() {
    const bool isPaused = pauseManager && (pauseManager->isMenuPaused() || pauseManager->isGamePaused());
    if (!dialogActive || isPaused || now() < lastTimeDialogStarted + 0.5f) return;
    const auto line = currentLine();
    if (!playDialogWithoutPausingPlayerActions) {
        const bool canOnlyClose = closeDialogButton && closeDialogButton->isActive();  // also where no answer may be given
        if (line && (line->isEndOfDialog || canOnlyClose)) playClickSound(), closeDialog();
        else if (line && line->useNexLineButton) playClickSound(), setNextDialog();
        else if (const auto answer = onlyAnswer()) playClickSound(), setDialogContentAnswer(answer);
        return;
    }
    if (!currentCompleteDialogInfo->canUseInputToSetNextDialog) return;
    if (showDebugPrint) logInformation("next dialog");
    isSkipRequested = true;
    advancesManually |= isTyped(*currentCompleteDialogInfo);                     // from now on he says when the next one comes
    if (!playDialogRoutine.running()) playDialogWithoutPausingPlayerOneByOne();  // an event has stopped them
}
