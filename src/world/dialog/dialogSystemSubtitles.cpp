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
    isLed = false;
    if (its->playDialogsAutomatically || !its->canUseInputToSetNextDialog) playDialogRoutine = playLines(false);        // somehow it must go on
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
    isLed = true;
    playNext(!isTyped(*currentCompleteDialogInfo));
}
void dialogSystem::playNext(bool atOnce) { if (dialogInProcess && jumpTo(currentDialogContentIndex + 1)) playDialogRoutine = playLines(atOnce); }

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
/// So long, or until he presses on.
static auto atMost(float time, const bool& isPressed) {
    return until([&isPressed, end = gameTime().time + time] { return isPressed || gameTime().time >= end; });
}
/// Each line comes late, is typed, and stays for its time. Whoever presses on has it now, then whole, then the next one.
routine dialogSystem::playLines(bool atOnce) {
    const auto talk = currentCompleteDialogInfo;
    const int mine = run;
    for (; node(); ++currentDialogContentIndex) {
        const auto its = node();
        textingShowingPartByPart = !isLed || isTyped(*talk);
        isPressed = false;
        if (!atOnce && its->delayToShowThisDialogLine > 0) co_await atMost(its->delayToShowThisDialogLine, isPressed);
        currentDialogLine = its->dialogContent;
        updateDialogContent();
        if (mine != run) co_return;            // its event has ended the conversation
        moment begun;
        begun.set();
        const bool wasDue = isPressed;         // and not passed over
        if (isTyped(*talk) && !wasDue) {
            co_await typeLine();
            showSubtitle(currentDialogLine);
        }
        if (wasDue || talk->showFullDialogLineOnInputIfTextPartByPart) isPressed = false;
        const float stays = isLed ? INFINITY : std::fabs(its->delayToShowNextDialogLine - static_cast<float>(begun.passed()));
        textingShowingPartByPart = !isLed;
        co_await atMost(stays, isPressed);
        atOnce = isPressed && !isTyped(*talk);
    }
    closeDialog();
}
routine dialogSystem::typeLine() {
    const auto talk = currentCompleteDialogInfo;
    std::string clauses;
    if (talk->showDialogLineWordByWord) for (const std::string& clause : clausesOf(currentDialogLine)) {
        if (clause.empty() || isPressed) continue;
        showSubtitle(clauses += " " + clause);
        co_await atMost(talk->dialogLineWordSpeed, isPressed);
    }
    if (!talk->showDialogLineLetterByLetter || talk->dialogLineLetterSpeed <= 0) co_return;
    moment begun;
    begun.set();
    for (int shown = 0; !isPressed && beginning(currentDialogLine, shown).size() < currentDialogLine.size();) {
        shown = toInt(static_cast<float>(begun.passed() / talk->dialogLineLetterSpeed));       // as many at any frame rate
        showSubtitle(beginning(currentDialogLine, shown));
        co_await nextFrame();
    }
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
    isPressed = true;
    isLed |= isTyped(*currentCompleteDialogInfo);          // from now on he says when the next one comes
    if (!playDialogRoutine.running()) playDialogWithoutPausingPlayerOneByOne();            // an event has stopped them
}
