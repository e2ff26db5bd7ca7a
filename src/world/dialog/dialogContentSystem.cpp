#include "world/dialog/dialogContentSystem.h"
#include "blocks/everywhere.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/behaviours/followObjectPositionSystem.h"
#include "core/remoteEventSystem.h"
#include "devices/core/atDevice.h"
#include "platform/animation/animator.h"
#include "platform/scene/rules.h"
#include "world/checkedNumbers.h"
#include "world/dialog/dialogSystem.h"

/// No line ends it, and the last one leads back. What can be answered once only comes to an end, and an event may lead away.
static bool isEndless(const shared<completeDialogInfo>& talk) {
    const auto& lines = talk->dialogInfoList;
    const auto mayBeGone = [](const auto& answer) { return answer->disableLineAfterSelect || answer->useStatToShowLine; };
    const auto ends = [&](const auto& line) {
        return line->isEndOfDialog || line->eventOnDialog.hasListener() || line->useEventToSendPlayer
            || (line->useNexLineButton ? line == lines.back() && !line->changeToDialogInfoID : std::ranges::all_of(line->dialogLineInfoList, mayBeGone));
    };
    return !lines.empty() && !talk->playDialogWithoutPausingPlayerActions && !talk->stopDialogIfPlayerDistanceTooFar && std::ranges::none_of(lines, ends);
}
/// An event of the speaker that takes whom he speaks to.
static bool isUnanswered(const dialogContentSystem& its) {
    const auto speaker = its.dialogOwner ? its.dialogOwner->get<remoteEventSystem>() : nullptr;
    const auto answers = [&](const std::string& name) {
        return speaker && std::ranges::any_of(speaker->eventInfoList, [&](const auto& event) { return event->Name == name && event->useSceneObjectOnEvent; });
    };
    return std::ranges::any_of(its.completeDialogInfoList, [&](const auto& talk) {
        return std::ranges::any_of(talk->dialogInfoList, [&](const auto& line) { return line->activateRemoteTriggerSystem && !answers(line->remoteTriggerName); });
    });
}
static const faults speeches[] = {
    {[](const dialogContentSystem& its) { return whoHasNumbers(its, "dialogContentScene and dialogContentID", its.dialogContentScene, its.dialogContentID); }},
    {[](const dialogContentSystem& its) { return its.completeDialogInfoList.empty(); }, "has nothing to say: it has no completeDialogInfoList"},
    {[](const dialogContentSystem& its) { return std::ranges::any_of(its.completeDialogInfoList, isEndless); }, "nobody gets out of this talk: its last line needs \"isEndOfDialog\": true"},
    {isUnanswered, "a line has a remoteTriggerName that nobody answers: its dialogOwner needs a remoteEventSystem with that event, and \"useSceneObjectOnEvent\": true there"},
    {[](const externalDialogTriggerSystem& its) { return its.mainDialogContentSystem && !its.mainElectronicDevice; }, "begins no talk: its mainElectronicDevice, by which one speaks to him, is missing"},
};

/// An answer that leads nowhere would end the talk without a word.
void dialogContentSystem::prepared() {
    for (std::size_t c = 0; c < completeDialogInfoList.size(); ++c) {
        const auto& lines = completeDialogInfoList[c]->dialogInfoList;
        const int count = static_cast<int>(lines.size());
        for (std::size_t l = 0; l < lines.size(); ++l) {
            const std::string line = "completeDialogInfoList[" + std::to_string(c) + "].dialogInfoList[" + std::to_string(l) + "].";
            const auto check = [&](const std::string& whose, const auto& from) {
                const int to = from.dialogInfoIDToActivate;
                if (!from.useRandomDialogInfoID && (to < 0 || to >= count)) logError(line + whose + "dialogInfoIDToActivate: there is no line " + std::to_string(to) + "; there are 0 to " + std::to_string(count - 1), this);
            };
            if (lines[l]->changeToDialogInfoID) check("", *lines[l]);
            const int next = lines[l]->newCompleteDialogID, talks = static_cast<int>(completeDialogInfoList.size());
            if (lines[l]->setNewCompleteDialogID && (next < 0 || next >= talks)) logError(line + "newCompleteDialogID: there is no conversation " + std::to_string(next) + "; there are 0 to " + std::to_string(talks - 1), this);
            const auto& answers = lines[l]->dialogLineInfoList;
            for (std::size_t a = 0; a < answers.size(); ++a) check("dialogLineInfoList[" + std::to_string(a) + "].", *answers[a]);
        }
    }
}
shared<completeDialogInfo> dialogContentSystem::currentDialog() const {
    const int place = std::max(currentDialogIndex, 0);
    return place < static_cast<int>(completeDialogInfoList.size()) ? completeDialogInfoList[place] : nullptr;
}
/// It may come from a file.
void dialogContentSystem::setCompleteDialogIndex(int newIndex) {
    const int last = static_cast<int>(completeDialogInfoList.size()) - 1;
    currentDialogIndex = std::min(std::max(newIndex, 0), last);
}
void dialogContentSystem::setDialogInProcessState(bool state) {
    dialogInProcess = state;
    if (!state) dialogActive = false;
}
void dialogContentSystem::activateDialog() {
    const auto next = currentDialog();
    const bool cutsIn = std::exchange(isCalledFor, false) && next && next->playDialogWithoutPausingPlayerActions;
    if (dialogInProcess && !cutsIn) return;
    if (!currentPlayer) return logInformation("WARNING: current player hasn't been assigned, make sure to assign the function to set current player into the electronic device component");
    const auto adapter = object().get<electronicDevice>();
    const bool isTaken = adapter && adapter->currentPlayer && adapter->currentPlayer != currentPlayer;
    if (dialogActive && !cutsIn && isTaken) return adapter->setUsingDeviceState(true);     // somebody else waits for his turn
    const auto mouth = partOf(currentPlayer, &playerComponentsManager::mainDialogSystem);
    if (!cutsIn && !isUsedNow(object(), dialogActive)) {
        if (std::exchange(dialogActive, false) && mouth) mouth->leave(this);
        return;
    }
    if (dialogActive && !cutsIn) return;
    const bool isPressedOn = mouth && !playingExternalDialog && mouth->hasJustHeard(this);
    dialogActive = mouth && next && !next->dialogInfoList.empty() && !isPressedOn;
    if (dialogActive) mouth->setNewDialogContent(this);
    else if (!leaveThing(&object(), currentPlayer)) setThingFree(&object());
}
/// Who has spoken is gone, or sleeps.
void dialogContentSystem::switchedOff() {
    if (world().isClosing() || (!dialogActive && !dialogInProcess)) return;
    if (const auto mouth = partOf(currentPlayer, &playerComponentsManager::mainDialogSystem)) mouth->leave(this);
    setDialogInProcessState(false);
}
void dialogContentSystem::activateEventOnDialogStopped() {
    const auto its = currentDialog();
    if (its && its->playDialogWithoutPausingPlayerActions) its->eventOnDialogStopped();
}
routine dialogContentSystem::playOnTriggerEnter() {
    co_await endOfFrame();
    const auto its = currentDialog();
    if (its && its->playDialogOnTriggerEnter) its->eventToPlayDialogOnTriggerEnter();
}

void talkingBody::setDialogAnimatorState(bool state) {
    if (mainAnimator) mainAnimator->setBool(dialogueActiveAnimatorName, state);
    if (mainPlayerController) mainPlayerController->setApplyRootMotionAlwaysActiveState(state);
}
routine talkingBody::restLater(float delay) {
    co_await seconds(delay);
    setDialogAnimatorState(false);
}

// For tools

template <class T> static int append(std::vector<shared<T>>& list) {
    list.push_back(std::make_shared<T>());
    return list.back()->ID = static_cast<int>(list.size()) - 1;
}
void dialogContentSystem::addNewDialog() { append(completeDialogInfoList); }
void dialogContentSystem::addNewLine(int completeDialogIndex) { append(completeDialogInfoList.at(completeDialogIndex)->dialogInfoList); }
void dialogContentSystem::addNewAnswer(int completeDialogIndex, int dialogIndex) { append(completeDialogInfoList.at(completeDialogIndex)->dialogInfoList.at(dialogIndex)->dialogLineInfoList); }
void dialogContentSystem::setDialogOwnerSceneObject(ref<sceneObject> newOwner) {
    dialogOwner = newOwner;
    if (!newOwner) return;
    mainPlayerController = newOwner->getBelow<playerController>();
    mainAnimator = newOwner->getBelow<animator>();
    if (mainPlayerController && mainPlayerController->object().parent()) object().transform.setPosition(mainPlayerController->object().parent()->transform.position());
    if (const auto follower = object().get<followObjectPositionSystem>(); follower && newCharacterToAddDialog) follower->setObjectToFollowFromEditor(&newCharacterToAddDialog->transform);
}
void dialogContentSystem::addDialogToCharacterManually() {
    setDialogOwnerSceneObject(newCharacterToAddDialog);
    newCharacterToAddDialog = nullptr;
}

void externalDialogTriggerSystem::findPlayerOnScene() { if (searchPlayerOnSceneIfNotAssigned) playerToConfigure = MVX_Utils::findMainPlayerOnScene(); }
void externalDialogTriggerSystem::activateDialogByCharacter(ref<sceneObject> character) {
    const auto his = character ? character->get<characterDialogContentSystem>() : nullptr;
    if (!his || !his->mainDialogContentSystem || (checkDialogContentSystemID && his->mainDialogContentSystem->dialogContentID != IDToCheck)) return;
    mainDialogContentSystem = his->mainDialogContentSystem;
    mainElectronicDevice = his->mainElectronicDevice;
    activateDialog();
}
void externalDialogTriggerSystem::activateDialog() {
    if (assignObjectManually) {
        if (!playerToConfigure) findPlayerOnScene();
        if (!playerToConfigure) return logInformation("WARNING: no object has been assigned manually on external dialog trigger system");
    }
    if (mainDialogContentSystem) {
        if (!mainDialogContentSystem->dialogInProcess) mainDialogContentSystem->setPlayingExternalDialogState(true);
        if (setNewDialogIndex) mainDialogContentSystem->setCompleteDialogIndex(newDialogIndex);
    }
    if (!mainElectronicDevice) return;
    mainElectronicDevice->setPlayerManually(playerToConfigure);
    if (!mainDialogContentSystem || !mainDialogContentSystem->dialogInProcess) return mainElectronicDevice->activateDevice();
    if (const auto mouth = partOf(playerToConfigure, &playerComponentsManager::mainDialogSystem)) mouth->inputPlayNextDialogWioutPausingPlayer();
}

void dialogManager::getAllDialogContentSystemOnLevel() { dialogContentSystemList = everywhere<dialogContentSystem>(); }
void dialogManager::getAllDialogContentOnLevelAndAssignInfo() {
    getAllDialogContentSystemOnLevel();
    int number = 0;
    for (const auto& its : dialogContentSystemList) {
        its->assignIDToDialog(number++);
        its->assignDialogContentScene(dialogScene);
    }
}
void dialogManager::place(const ref<sceneObject>& pattern) {
    if (!pattern) return logWarning("the template of what is to be placed is empty", this);
    lastObjectInstantiated = world().copy(pattern, vector3::zero);
    lastObjectInstantiated->name = pattern->name;
}
void dialogManager::addDialogContentToCharacter(ref<transform> parent, ref<sceneObject> owner) {
    instantiateDialogContentSystem();
    if (!lastObjectInstantiated) return;
    lastObjectInstantiated->transform.setParent(parent);
    if (const auto its = lastObjectInstantiated->getBelow<dialogContentSystem>()) its->setDialogOwnerSceneObject(owner);
}
