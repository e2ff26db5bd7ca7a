#include "world/dialog/dialogContentSystem.h"
#include "blocks/allWithInactive.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/behaviours/followObjectPositionSystem.h"
#include "core/remoteEventSystem.h"
#include "devices/core/interactiveDevice.h"
#include "platform/animation/animator.h"
#include "platform/scene/rules.h"
#include "world/dialog/dialogSystem.h"
#include "world/duplicateIds.h"

/// No line ends it, and the last one leads back. What can be answered once only comes to an end, and an event may lead away.
static bool isEndless(const shared<completeDialogInfo>& dialog) {
    const auto& lines = dialog->dialogInfoList;
    const auto mayBeGone = [](const auto& answer) { return answer->disableLineAfterSelect || answer->useStatToShowLine; };
    const auto ends = [&](const auto& line) {
        return line->isEndOfDialog || line->eventOnDialog.hasListener() || line->useEventToSendPlayer
                || (line->useNexLineButton ? line == lines.back() && !line->changeToDialogInfoID
                                           : std::ranges::all_of(line->dialogLineInfoList, mayBeGone));
    };
    return !lines.empty() && !dialog->playDialogWithoutPausingPlayerActions && !dialog->stopDialogIfPlayerDistanceTooFar
            && std::ranges::none_of(lines, ends);
}

/// A line triggers what no event of the speaker handles.
static bool hasUnhandledTrigger(const dialogContentSystem& content) {
    const auto speaker = content.dialogOwner ? content.dialogOwner->get<remoteEventSystem>() : nullptr;
    const auto handlesEvent = [&](const std::string& name) {
        return speaker && std::ranges::any_of(speaker->eventInfoList, [&](const auto& event) {
            return event->Name == name && event->useSceneObjectOnEvent;
        });
    };
    return std::ranges::any_of(content.completeDialogInfoList, [&](const auto& dialog) {
        return std::ranges::any_of(dialog->dialogInfoList,
                [&](const auto& line) { return line->activateRemoteTriggerSystem && !handlesEvent(line->remoteTriggerName); });
    });
}

static const faults speeches[] = {
        {[](const dialogContentSystem& content) {
            return checkAndRegisterIds(content, "dialogContentScene and dialogContentID", content.dialogContentScene,
                    content.dialogContentID);
        }},
        {[](const dialogContentSystem& content) { return content.completeDialogInfoList.empty(); },
                "has nothing to say: it has no completeDialogInfoList"},
        {[](const dialogContentSystem& content) { return std::ranges::any_of(content.completeDialogInfoList, isEndless); },
                "nobody gets out of this talk: its last line needs \"isEndOfDialog\": true"},
        {hasUnhandledTrigger,
                "a line has a remoteTriggerName that nobody answers: its dialogOwner needs a remoteEventSystem with that event, and \"useSceneObjectOnEvent\": true there"},
        {[](const externalDialogTriggerSystem& trigger) { return trigger.mainDialogContentSystem && !trigger.mainElectronicDevice; },
                "begins no talk: its mainElectronicDevice, by which one speaks to him, is missing"},
};

/// An answer that leads nowhere would end the talk without a word.
void dialogContentSystem::dataLoaded() {
    for (std::size_t c = 0; c < completeDialogInfoList.size(); ++c) {
        const auto& lines = completeDialogInfoList[c]->dialogInfoList;
        const int count = static_cast<int>(lines.size());
        for (std::size_t l = 0; l < lines.size(); ++l) {
            const std::string linePath = "completeDialogInfoList[" + std::to_string(c) + "].dialogInfoList[" + std::to_string(l) + "].";
            const auto check = [&](const std::string& prefix, const auto& source) {
                const int to = source.dialogInfoIDToActivate;
                if (!source.useRandomDialogInfoID && (to < 0 || to >= count))
                    logError(linePath + prefix + "dialogInfoIDToActivate: there is no line " + std::to_string(to) + "; there are 0 to "
                                    + std::to_string(count - 1),
                            this);
            };
            if (lines[l]->changeToDialogInfoID) check("", *lines[l]);
            const int next = lines[l]->newCompleteDialogID, dialogCount = static_cast<int>(completeDialogInfoList.size());
            if (lines[l]->setNewCompleteDialogID && (next < 0 || next >= dialogCount))
                logError(linePath + "newCompleteDialogID: there is no conversation " + std::to_string(next) + "; there are 0 to "
                                + std::to_string(dialogCount - 1),
                        this);
            const auto& answers = lines[l]->dialogLineInfoList;
            for (std::size_t a = 0; a < answers.size(); ++a) check("dialogLineInfoList[" + std::to_string(a) + "].", *answers[a]);
        }
    }
}

shared<completeDialogInfo> dialogContentSystem::currentDialog() const {
    const int index = std::max(currentDialogIndex, 0);
    return index < static_cast<int>(completeDialogInfoList.size()) ? completeDialogInfoList[index] : nullptr;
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
    const auto dialog = currentDialog();
    const bool interrupts = std::exchange(isExternalStartPending, false) && dialog && dialog->playDialogWithoutPausingPlayerActions;
    if (dialogInProcess && !interrupts) return;
    if (!currentPlayer)
        return logInformation(
                "WARNING: current player hasn't been assigned, make sure to assign the function to set current player into the electronic device component");
    const auto device = object().get<electronicDevice>();
    const bool isTaken = device && device->currentPlayer && device->currentPlayer != currentPlayer;
    if (dialogActive && !interrupts && isTaken) return device->setUsingDeviceState(true);  // somebody else waits for his turn
    const auto playerDialog = partOf(currentPlayer, &playerComponentsManager::mainDialogSystem);
    if (!interrupts && !adapterInUse(object().get<electronicDevice>()).value_or(!dialogActive)) {
        if (std::exchange(dialogActive, false) && playerDialog) playerDialog->leave(this);
        return;
    }
    if (dialogActive && !interrupts) return;
    const bool isExtraPress = playerDialog && !playingExternalDialog && playerDialog->hasJustEnded(this);
    dialogActive = playerDialog && dialog && !dialog->dialogInfoList.empty() && !isExtraPress;
    if (dialogActive) playerDialog->setNewDialogContent(this);
    else if (!tryLeaveDevice(&object(), currentPlayer)) setDeviceUnused(&object());
}

/// The speaker was destroyed or switched off.
void dialogContentSystem::switchedOff() {
    if (world().isClearing() || (!dialogActive && !dialogInProcess)) return;
    if (const auto playerDialog = partOf(currentPlayer, &playerComponentsManager::mainDialogSystem)) playerDialog->leave(this);
    setDialogInProcessState(false);
}

void dialogContentSystem::activateEventOnDialogStopped() {
    const auto dialog = currentDialog();
    if (dialog && dialog->playDialogWithoutPausingPlayerActions) dialog->eventOnDialogStopped();
}

routine dialogContentSystem::raiseTriggerEnterEvent() {
    co_await endOfFrame();
    const auto dialog = currentDialog();
    if (dialog && dialog->playDialogOnTriggerEnter) dialog->eventToPlayDialogOnTriggerEnter();
}

void dialogParticipant::setDialogAnimatorState(bool state) {
    if (mainAnimator) mainAnimator->setBool(dialogueActiveAnimatorName, state);
    if (mainPlayerController) mainPlayerController->setApplyRootMotionAlwaysActiveState(state);
}

routine dialogParticipant::endAnimationLater(float delay) {
    co_await seconds(delay);
    setDialogAnimatorState(false);
}

// For tools

template <class T>
static int appendNew(std::vector<shared<T>>& list) {
    list.push_back(std::make_shared<T>());
    return list.back()->ID = static_cast<int>(list.size()) - 1;
}

void dialogContentSystem::addNewDialog() { appendNew(completeDialogInfoList); }

void dialogContentSystem::addNewLine(int completeDialogIndex) { appendNew(completeDialogInfoList.at(completeDialogIndex)->dialogInfoList); }

void dialogContentSystem::addNewAnswer(int completeDialogIndex, int dialogIndex) {
    appendNew(completeDialogInfoList.at(completeDialogIndex)->dialogInfoList.at(dialogIndex)->dialogLineInfoList);
}

void dialogContentSystem::setDialogOwnerSceneObject(ref<sceneObject> newOwner) {
    dialogOwner = newOwner;
    if (!newOwner) return;
    mainPlayerController = newOwner->getBelow<playerController>();
    mainAnimator = newOwner->getBelow<animator>();
    if (mainPlayerController && mainPlayerController->object().parent())
        object().transform.setPosition(mainPlayerController->object().parent()->transform.position());
    if (const auto follower = object().get<followObjectPositionSystem>(); follower && newCharacterToAddDialog)
        follower->setObjectToFollowFromEditor(&newCharacterToAddDialog->transform);
}

void dialogContentSystem::addDialogToCharacterManually() {
    setDialogOwnerSceneObject(newCharacterToAddDialog);
    newCharacterToAddDialog = nullptr;
}

void externalDialogTriggerSystem::findPlayerOnScene() {
    if (searchPlayerOnSceneIfNotAssigned) playerToConfigure = MVX_Utils::findMainPlayerOnScene();
}

void externalDialogTriggerSystem::activateDialogByCharacter(ref<sceneObject> character) {
    const auto content = character ? character->get<characterDialogContentSystem>() : nullptr;
    if (!content || !content->mainDialogContentSystem
            || (checkDialogContentSystemID && content->mainDialogContentSystem->dialogContentID != IDToCheck))
        return;
    mainDialogContentSystem = content->mainDialogContentSystem;
    mainElectronicDevice = content->mainElectronicDevice;
    activateDialog();
}

void externalDialogTriggerSystem::activateDialog() {
    if (assignObjectManually) {
        if (!MVX_Utils::isPlayed(playerToConfigure)) findPlayerOnScene();
        if (!playerToConfigure) return logInformation("WARNING: no object has been assigned manually on external dialog trigger system");
    }
    if (mainDialogContentSystem) {
        if (!mainDialogContentSystem->dialogInProcess) mainDialogContentSystem->setPlayingExternalDialogState(true);
        if (setNewDialogIndex) mainDialogContentSystem->setCompleteDialogIndex(newDialogIndex);
    }
    if (!mainElectronicDevice) return;
    mainElectronicDevice->setPlayerManually(playerToConfigure);
    if (!mainDialogContentSystem || !mainDialogContentSystem->dialogInProcess) return mainElectronicDevice->activateDevice();
    if (const auto playerDialog = partOf(playerToConfigure, &playerComponentsManager::mainDialogSystem))
        playerDialog->inputPlayNextDialogWioutPausingPlayer();
}

void dialogManager::getAllDialogContentSystemOnLevel() { dialogContentSystemList = allWithInactive<dialogContentSystem>(); }

void dialogManager::getAllDialogContentOnLevelAndAssignInfo() {
    getAllDialogContentSystemOnLevel();
    int number = 0;
    for (const auto& content : dialogContentSystemList) {
        content->assignIDToDialog(number++);
        content->assignDialogContentScene(dialogScene);
    }
}

void dialogManager::spawnTemplate(const ref<sceneObject>& source) {
    if (!source) return logWarning("the template of what is to be placed is empty", this);
    lastObjectInstantiated = world().copy(source, vector3::zero);
    lastObjectInstantiated->name = source->name;
}

void dialogManager::addDialogContentToCharacter(ref<transform> parent, ref<sceneObject> owner) {
    instantiateDialogContentSystem();
    if (!lastObjectInstantiated) return;
    lastObjectInstantiated->transform.setParent(parent);
    if (const auto content = lastObjectInstantiated->getBelow<dialogContentSystem>()) content->setDialogOwnerSceneObject(owner);
}
