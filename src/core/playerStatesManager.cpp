/*
 * Keeps three separate choices for a character: a player mode, a control mode and a simple state,
 * each looked up by name and announced by events. For player modes `currentStateIndex` is the
 * request and `currentPlayersModeName` the mode last applied; setNextPlayerMode turns one into the
 * other and may refuse, so a request can wait for a later call. Control modes go through
 * setCurrentControlMode, and their menu pauses the camera of a driven vehicle while it is open.
 * The input methods check what the character is doing before they pass a request on.
 */
#include "core/playerStatesManager.h"
#include "abilities/powers/otherPowers.h"
#include "blocks/named.h"
#include "character/locomotion/playerController.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiText.h"
#include "ui/menuPause.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/vehicleCameraController.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerStatesManager::start() {
    if (useDefaultPlayersMode)
        for (const auto& mode : playersMode) mode->isCurrentState = mode->nameMode == defaultPlayersModeName;
    currentStateIndex = -1;
    // With several marked modes the last enabled one wins: marks at 0 and 2 give 2.
    for (std::size_t i = 0; i < playersMode.size(); ++i)
        if (playersMode[i]->isCurrentState && playersMode[i]->modeEnabled) currentStateIndex = static_cast<int>(i);
    if (currentStateIndex < 0) currentStateIndex = nextIndexWhere(playersMode, -1, [](const auto& mode) { return mode->modeEnabled; });
    if (playerControlModeMenu) playerControlModeMenu->setActive(false);
    setNextPlayerMode();
    setCurrentControlMode(defaultControlStateName);
    if (!openPlayerModeMenuEnabled) checkEventOnSystemDisabled();
    // Taken after the events of the first modes, so a change they make to the flag is part of what
    // is restored later.
    originalChangeModeByInputEnabledValue = changeModeByInputEnabled;
}

void playerStatesManager::checkEventOnSystemDisabled() {
    if (useEventIfSystemDisabled) eventIfSystemDisabled();
}

bool playerStatesManager::playerIsBusy() const {
    if (!playerManager) return false;
    return playerManager->isPlayerDriving() || playerManager->isUsingDevice() || playerManager->isUsingSubMenu()
            || playerManager->isPlayerMenuActive();
}

// Player modes

static bool handsBlockModeChange(const playerStatesManager& manager) {
    // An aimed power blocks the change whatever the weapons allow; `drawKeepWeaponWhenModeChanged`
    // lifts only the weapon checks.
    if (manager.powersManager && manager.powersManager->aimingInThirdPerson) return true;
    const auto weapons = manager.weaponsManager;
    if (!weapons || weapons->drawKeepWeaponWhenModeChanged) return false;
    const bool isChangingWeapon = weapons->changingWeapon || weapons->changingDualWeapon || weapons->changingSingleWeapon;
    if (isChangingWeapon) return true;
    return weapons->carryingWeaponInThirdPerson || weapons->carryingWeaponInFirstPerson || weapons->aimingInThirdPerson
            || weapons->aimingInFirstPerson;
}

void playerStatesManager::setNextPlayerMode() {
    if (handsBlockModeChange(*this) || !playerModeChoice.isFreeToChoose()) return;
    const int index = currentStateIndex;
    const auto chosen = index >= 0 && index < static_cast<int>(playersMode.size()) ? playersMode[index] : nullptr;
    if (chosen) {
        if (currentPlayerModeText) currentPlayerModeText->setText(chosen->nameMode);
        currentPlayersModeName = chosen->nameMode;
    }
    playerModeChoice.choose(playersMode, chosen, &playerMode::isCurrentState, [](playerMode& mode, bool wasCurrent) {
        if (wasCurrent) mode.deactivatePlayerModeEvent();
    });
    currentStateIndex = index;  // whatever was asked for as another mode ended
    // Raised after the index is put back, so a mode asked for by this event is not overwritten.
    if (chosen) chosen->activatePlayerModeEvent();
}

void playerStatesManager::updateCurrentPlayerModeByName(const std::string& playerModeToCheck) {
    // Applies the mode at `currentStateIndex`, which can be a waiting request and not the named
    // mode.
    if (playerModeToCheck == currentPlayersModeName) updateCurrentPlayerMode();
}

void playerStatesManager::setModeIndex() {
    if (!changeModeEnabled) return;
    // Counting starts at the applied mode. With A, B and C in the list and A applied, a B refused
    // for a weapon in hand is tried again by the next press, not skipped for C.
    const int activeModeIndex = indexNamed(playersMode, currentPlayersModeName, &playerMode::nameMode);  // not one that was refused
    const int next = nextIndexWhere(playersMode, activeModeIndex < 0 ? currentStateIndex : activeModeIndex,
            [](const auto& mode) { return mode->modeEnabled; });
    if (next < 0) return;
    currentStateIndex = next;  // also when the hands are busy: the mode follows once they are free
    setNextPlayerMode();
}

static int indexOfEnabledMode(const std::vector<shared<playerStatesManager::playerMode>>& modes, const std::string& name) {
    // Name and enabled state are tested together, so a disabled mode does not hide an enabled one
    // of the same name.
    return nextIndexWhere(modes, -1, [&](const auto& mode) { return mode->modeEnabled && mode->nameMode == name; });
}

void playerStatesManager::setPlayerModeByName(const std::string& modeName) {
    const int index = indexOfEnabledMode(playersMode, modeName);
    if (index < 0) return;
    // Stored before the attempt, so a refused request waits for the next call that applies the
    // mode.
    currentStateIndex = index;
    setNextPlayerMode();
}

void playerStatesManager::setInitialPlayersModeOnStart(const std::string& newModeName) {
    // Read in start(), so it has an effect only when set before that.
    defaultPlayersModeName = newModeName;
    useDefaultPlayersMode = true;
}

/// What is in the hands goes away for the fists; while another weapon comes up, the key means nothing.
void playerStatesManager::inputChangeMode() {
    const bool isOnLadder = playerManager && playerManager->isLadderFound();  // the hands are on the rungs
    if (!changeModeByInputEnabled || playerIsBusy() || isOnLadder) return;
    if (weaponsManager && weaponsManager->isUsingWeapons() && weaponsManager->checkPlayerIsNotCarringWeapons())
        weaponsManager->checkIfKeepSingleOrDualWeapon();
    // the arm is up after a shot
    if (powersManager && powersManager->checkToKeepPowersAfterAimingPowerFromShooting) powersManager->disableFreeFireModeAfterStopFiring();
    // Comes last because setNextPlayerMode refuses while a weapon is carried or a power aimed;
    // what can be put away has been told to go by now.
    setModeIndex();
}

// Control modes

void playerStatesManager::setCurrentControlMode(const std::string& controlModeNameToCheck) {
    if (controlModeNameToCheck == currentControlStateName || !controlModeChoice.isFreeToChoose()) return;
    const int index = nextIndexWhere(playerControlList, -1,
            [&](const auto& mode) { return mode->modeEnabled && mode->Name == controlModeNameToCheck; });
    if (index < 0) return;
    const auto chosen = playerControlList[index];
    currentControlIndex = index;
    currentControlStateName = chosen->Name;
    // Set together with the name and the image before the events, so listeners see the new mode.
    // False makes disablePlayerModes leave this mode alone.
    canSetRegularModeActive = !chosen->avoidToSetRegularModeWhenActive;
    if (currentPlayerControlModeImage) currentPlayerControlModeImage->setTexture(chosen->modeTexture);
    // Unlike with the player modes, the deactivate event ignores whether the mode was active, so
    // its listeners must bear being called for a mode that was not in use.
    controlModeChoice.choose(
            onlyWhere(playerControlList, &playerControl::modeEnabled), chosen, &playerControl::isCurrentState,
            [](playerControl& mode, bool) { mode.deactivateControlModeEvent(); }, [&] { chosen->activateControlModeEvent(); });
    if (closeMenuWhenModeSelected && pauseManager && menuOpened) openOrCloseControlMode(false);
}

void playerStatesManager::toogleCurrentControlMode(const std::string& controlModeNameToCheck) {
    setCurrentControlMode(controlModeNameToCheck == currentControlStateName ? defaultControlStateName : controlModeNameToCheck);
}

void playerStatesManager::setNextPlayerControl() {
    if (!changePlayerControlEnabled) return;
    const int next = nextIndexWhere(playerControlList, currentControlIndex, [](const auto& mode) { return mode->modeEnabled; });
    if (next >= 0) setCurrentControlMode(std::string(playerControlList[next]->Name));
}

void playerStatesManager::setDefaultControlState() { setCurrentControlMode(defaultControlStateName); }

void playerStatesManager::disablePlayerModes() {
    if (canSetRegularModeActive) setDefaultControlState();
}

void playerStatesManager::openOrCloseControlMode(bool state) {
    // An active menu while `menuOpened` is false belongs to something else, so it is neither
    // replaced nor closed.
    if (playerManager && playerManager->isPlayerMenuActive() && !menuOpened) return;
    if (playerManager && state) {  // an open menu can always be closed
        const bool atWheelOrDevice = playerManager->isPlayerDriving() || playerManager->isUsingDevice();
        // Driving or using a device stops the menu only while the current mode permits resets; a
        // mode that avoids them can open it there. The weapons must agree in either case.
        if ((canSetRegularModeActive && atWheelOrDevice) || !playerManager->checkWeaponsState()) return;
    }
    menuOpened = state;
    setVehicleCameraPaused(menuOpened);
    const ref<transform> panel = playerControlModeMenu ? &playerControlModeMenu->transform : nullptr;
    if (pauseManager) pauseManager->openOrCloseIngameMenu("Player States Manager", menuOpened, panel, useBlurUIPanel, false);
}

/// The one that was paused goes on, also when the player has got out meanwhile.
void playerStatesManager::setVehicleCameraPaused(bool state) {
    const auto vehicle = playerManager && playerManager->isPlayerDriving() ? playerManager->getCurrentVehicle() : nullptr;
    const auto hub = vehicle ? vehicle->get<vehicleHUDManager>() : nullptr;
    // The stored camera is released first, even when opening, so a change of vehicle cannot leave
    // an earlier one paused.
    if (pausedVehicleCamera) pausedVehicleCamera->setPaused(vehicleCameraController::pauseReasons::modes, false, this);
    pausedVehicleCamera = hub && state ? hub->vehicleCameraManager : nullptr;
    if (pausedVehicleCamera) pausedVehicleCamera->setPaused(vehicleCameraController::pauseReasons::modes, true, this);
}

void playerStatesManager::inputChangePlayerControlMode() {
    if (!openPlayerModeMenuEnabled) return;
    if (switchBetweenPlayerControlsEnabled) inputSetNextPlayerControl();
    else if (!pauseManager || !pauseManager->openOrClosePlayerOpenMenuByNamePaused) openOrCloseControlMode(!menuOpened);
}

void playerStatesManager::inputSetNextPlayerControl() {
    if (changePlayerControlEnabled && !playerIsBusy()) setNextPlayerControl();
}

// Simple states

void playerStatesManager::setPlayerStateByName(const std::string& stateName) {
    const auto states = onlyWhere(playerStateInfoList, &playerStateInfo::stateEnabled);
    const auto chosen = firstNamed(states, stateName);
    if (!chosen) return;
    // The marks are complete before the event. Disabled states are outside the loop and keep
    // theirs, and choosing the active state again raises its event again.
    for (const auto& state : states) state->stateActive = state == chosen;
    chosen->eventOnState();
}

ref<soundSource> playerStatesManager::getAudioSourceElement(const std::string& name) const {
    const auto entry = firstNamed(audioSourceList, name, &audioSourceInfo::audioSourceName);
    return entry ? entry->audioSource : nullptr;
}

// For tools

void playerStatesManager::setInitialPlayerModeByNameFromEditor(const std::string& modeName) {
    const int index = indexOfEnabledMode(playersMode, modeName);
    if (index < 0) return;
    // Only marks are set and no events raised; start() applies them. The default name follows when
    // it is in use, because start() would otherwise overwrite the marks from the old name.
    for (const auto& mode : playersMode) mode->isCurrentState = mode == playersMode[index];
    currentStateIndex = index;
    if (useDefaultPlayersMode) defaultPlayersModeName = modeName;
}

void playerStatesManager::enableOrDisablePlayerModeByNameFromEditor(const std::string& modeName, bool state) {
    // Disabling the current mode does not end it; it is only passed over in later searches.
    if (const auto mode = firstNamed(playersMode, modeName, &playerMode::nameMode)) mode->modeEnabled = state;
}
