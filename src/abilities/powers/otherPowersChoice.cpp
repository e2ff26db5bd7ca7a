// Choosing a power: by digit, next key, swipe, name or wheel.
#include "abilities/powers/otherPowers.h"
#include "abilities/powers/powersListManager.h"
#include "blocks/named.h"
#include "blocks/pointerTouches.h"
#include "blocks/screenParts.h"
#include "input/playerInputManager.h"
#include "melee/grab/grabObjects.h"
#include "platform/ui/uiRawImage.h"
#include "platform/ui/uiText.h"

void otherPowers::setCurrentPower(int index) {
    const auto previousPower = std::exchange(currentPower, shootsettings.powersList[index]);
    choosedPower = index;
    currentPowerName = currentPower->Name;
    if (previousPower != currentPower) {
        releasePressedPower();
        setTriggerState(triggerState::ready);
    }
    removeLocatedEnemiesIcons();
    setPowerIcon(currentPower->texture, true);
    checkCustomReticle();
    checkParableTrayectory(true);
}

void otherPowers::setPowerIcon(const ref<texture>& icon, bool isVisible) {
    if (const auto& permanentIcon = shootsettings.selectedPowerHud) {
        writeText(permanentIcon->object().getBelow<uiText>(true), currentPowerName);
        permanentIcon->setTexture(icon);
        permanentIcon->object().setActive(isVisible);
    }
    if (const auto& briefIcon = shootsettings.selectedPowerIcon) briefIcon->setTexture(icon);
}

void otherPowers::setSelectedPowerIconState(bool state) {
    selection = state;
    if (const auto& icon = shootsettings.selectedPowerIcon) icon->object().setActive(state);
}

void otherPowers::requestPower(int index) {
    choosedPower = index;
    powerChanged();
}

void otherPowers::powerChanged() {
    const int count = static_cast<int>(shootsettings.powersList.size());
    if (!settings.changePowersEnabled || choosedPower < 0 || choosedPower >= count) return;
    powerSelectionTimer = 0.5f;
    if (grabObjectsManager) grabObjectsManager->checkIfDropObjectIfNotPhysical(false);
    setCurrentPower(choosedPower);
    setSelectedPowerIconState(true);
}

// By name, and the wheel

void otherPowers::setCurrentPowerByName(const std::string& powerName) {
    const int index = nextIndexWhere(shootsettings.powersList, -1,
            [&](const auto& power) { return power->powerEnabled && power->Name == powerName; });
    if (index < 0) return;
    requestPower(index);
    setSelectedPowerIconState(false);
}

void otherPowers::setPower(shared<Powers> power) {
    const auto& powers = shootsettings.powersList;
    const std::string name = power->Name;
    for (std::size_t i = 0; i < powers.size(); ++i)
        if (powers[i]->powerEnabled && powers[i]->Name == name) setCurrentPower(static_cast<int>(i));
}

void otherPowers::changePowerState(shared<Powers> powerToCheck, int numberKey, bool isAssigned, int countChange) {
    const int key = currentPower ? currentPower->numberKey : 0;  // before it may change
    powerToCheck->numberKey = numberKey;
    powerToCheck->powerAssigned = isAssigned;
    amountPowersEnabled += countChange;
    if (amountPowersEnabled > 0 && !isAssigned && currentPower && currentPower->Name == powerToCheck->Name) choosePowerNextTo(key, -1);
    if (amountPowersEnabled == 0) setPowerIcon({}, false);
    if (amountPowersEnabled != 1) return;
    const auto& powers = shootsettings.powersList;
    for (std::size_t i = 0; i < powers.size(); ++i)
        if (powers[i]->powerEnabled && powers[i]->powerAssigned) setCurrentPower(static_cast<int>(i));
}

void otherPowers::setFirstPowerAvailable() {
    if (amountPowersEnabled < 1) return setPowerIcon({}, false);
    const int first = nextIndexWhere(shootsettings.powersList, -1, [](const auto& power) { return power->powerEnabled; });
    if (first >= 0) requestPower(first);
}

int otherPowers::getPowerIndexByNumberKey(int numberKeyToSearch) const {
    return nextIndexWhere(shootsettings.powersList, -1,
            [&](const auto& power) { return power->powerEnabled && power->numberKey == numberKeyToSearch; });
}

// There or not

int otherPowers::getNumberOfPowersAvailable() const {
    return static_cast<int>(std::ranges::count_if(shootsettings.powersList, [](const auto& power) { return power->powerEnabled; }));
}

void otherPowers::updateAmountPowersEnabled() {
    amountPowersEnabled = std::min(getNumberOfPowersAvailable(), shootsettings.powersSlotsAmount);
}

int otherPowers::setPowerEnabled(const std::string& powerName, bool state) {
    const int index = nextIndexWhere(shootsettings.powersList, -1,
            [&](const auto& power) { return power->powerEnabled != state && power->Name == powerName; });
    if (index < 0) return index;
    shootsettings.powersList[index]->powerEnabled = state;
    if (powersManager) powersManager->enableOrDisablePowerSlot(powerName, state);
    updateAmountPowersEnabled();
    return index;
}

void otherPowers::enableRegularPowerListElement(const std::string& powerName) {
    if (const int index = setPowerEnabled(powerName, true); index >= 0) requestPower(index);
}

void otherPowers::disableRegularPowerListElement(const std::string& powerName) { setPowerEnabled(powerName, false); }

void otherPowers::enableOrDisableAllPowers(bool state) {
    for (const auto& power : shootsettings.powersList) power->powerEnabled = state;
}

// The next one goes by number keys, not by the list. Of several with one key the last counts forward, the first backward.

void otherPowers::chooseNextPower() {
    if (amountPowersEnabled > 1 && settings.changePowersEnabled) choosePowerNextTo(currentPower->numberKey, 1);
}

void otherPowers::choosePreviousPower() {
    if (amountPowersEnabled > 1 && settings.changePowersEnabled) choosePowerNextTo(currentPower->numberKey, -1);
}

void otherPowers::choosePowerNextTo(int key, int direction) {
    const int highestKey = shootsettings.powersSlotsAmount;
    const auto nextKey = [&](int from) {
        return direction > 0 ? (from + 1 > highestKey ? 1 : from + 1) : from >= 2 ? from - 1 : highestKey;
    };
    const auto& powers = shootsettings.powersList;
    for (int pass = 0; pass <= 100; ++pass) {
        key = nextKey(key);
        int found = -1;
        for (std::size_t i = 0; i < powers.size(); ++i) {
            const bool isFirstMatch = found < 0;
            if (powers[i]->powerEnabled && powers[i]->numberKey == key && (isFirstMatch || direction > 0)) found = static_cast<int>(i);
        }
        if (found >= 0) return requestPower(found);
    }
}

void otherPowers::handleNumberKeys() {
    const int digit = changePowersWithNumberKeysActive && playerInput
            ? playerInput->checkNumberInput(std::min(shootsettings.powersSlotsAmount + 1, 10))
            : -1;
    if (digit < 0) return;
    const auto& powers = shootsettings.powersList;
    for (int i = 0; i < static_cast<int>(powers.size()); ++i)
        if (powers[i]->powerEnabled && powers[i]->numberKey == digit && choosedPower != i) requestPower(i);
}

/// Follows the last finger put on the panel: the others are there to walk and look.
void otherPowers::handleSwipe() {
    const auto fingers = pointerTouches();
    if (fingerPressingTouchPanel && !touching && !fingers.empty()) {
        swipingFinger = fingers.back().fingerId;
        swipeStartPos = fingers.back().position;
        touching = true;
    }
    for (const touchRecord& finger : fingers) {
        if (!touching || finger.fingerId != swipingFinger || (finger.phase != touchPhase::Ended && finger.phase != touchPhase::Canceled))
            continue;
        fingerPressingTouchPanel = touching = false;
        const float swipe = finger.position.x - swipeStartPos.x;
        if (std::fabs(swipe) <= shootsettings.minSwipeDist) continue;
        if (powersManager) powersManager->resetDoubleTap();
        if (powersModeActive) swipe > 0 ? choosePreviousPower() : chooseNextPower();
    }
}

void otherPowers::inputNextOrPreviousPowerByButton(bool setNextPower) {
    if (changePowersWithKeysActive && powersModeActive && currentPower && !playerIsBusy())
        setNextPower ? chooseNextPower() : choosePreviousPower();
}

void otherPowers::inputNextOrPreviousPowerByMouse(bool setNextPower) {
    const bool wheelZooms = grabObjectsManager && grabObjectsManager->isGrabbedObject() && grabObjectsManager->canUseZoomWhileGrabbed;
    const bool switchesPowers = changePowersWithMouseWheelActive && powersModeActive && currentPower;
    if (switchesPowers && !wheelZooms && !playerIsBusy()) setNextPower ? chooseNextPower() : choosePreviousPower();
}
