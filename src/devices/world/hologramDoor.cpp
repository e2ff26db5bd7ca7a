#include "devices/world/hologramDoor.h"
#include "blocks/easedMove.h"
#include "blocks/getFrom.h"
#include "blocks/playForwardOrBack.h"
#include "blocks/screenParts.h"
#include "devices/world/doorSystem.h"
#include "platform/audio/soundSource.h"
#include "platform/physics/collider.h"
#include "platform/ui/uiImage.h"
#include "platform/ui/uiRawImage.h"

template <class T>
static void gather(const sceneObject& piece, std::vector<ref<T>>& parts, std::vector<color>& colors) {
    for (const auto& part : piece.allBelow<T>()) parts.push_back(part), colors.push_back(part->color);
}

void hologramDoor::start() {
    if (!doorManager) doorManager = getFrom<doorSystem>(doorToOpen);
    for (const auto& piece : holograms) {
        if (!piece) continue;
        gather(*piece, hologramParts, originalRawImageColors);
        gather(*piece, otherHologramParts, originalImageColors);
        if (const auto animation = piece->get<clipPlayer>()) hologramsAnimations.push_back(animation);
    }
    for (const auto& ring : hologramCentralRing)
        if (const auto animation = getFrom<clipPlayer>(ring)) hologramsCentralRingAnimations.push_back(animation);
    doorLocked = doorManager && doorManager->locked;
    usesUnlockedColors = !doorLocked;
    if (doorLocked)
        for (const auto& part : hologramParts) part->setColor(lockedColor);
    regularStateText = doorLocked ? lockedText : unlockedText;
    setHologramText(regularStateText);
    if (!audioSource) audioSource = object().get<soundSource>();
    if (!doorManager || !doorManager->isDoorOpened()) return;
    setHologramTransparencyAtOnce(true);
    openingDoor = true;  // it comes back when that is closed
}

void hologramDoor::frame() {
    zoneOccupants.removeInactive(&object());
    if (inside && zoneOccupants.empty()) exitingDoor();
    if (!inside) {
        for (const auto& animation : hologramsAnimations)
            if (animation && !animation->isPlaying(hologramIdle)) animation->play(hologramIdle);
    } else if (!std::exchange(insidePlayed, true)) {
        for (const auto& animation : hologramsAnimations)
            if (animation) animation->stop();
        for (const auto& animation : hologramsCentralRingAnimations)
            if (animation) playForwardOrBack(*animation, hologramInside, true);
    }
    const bool isShut = doorManager && doorManager->isDoorClosed() && !isAboutToOpen();
    if (!openingDoor || inside || !isShut) return;
    openingDoor = false;
    setHologramText(regularStateText);
    startChangeTransparencyRoutine(false);
}

// Opening

/// Also while the door has noticed somebody first and opens by itself.
bool hologramDoor::isDoorReady() const {
    if (!doorManager) return false;
    const bool isOpeningByItself = doorManager->moving && doorManager->enter && !openingDoor;
    return isOpeningByItself || doorManager->isDoorClosed();
}

void hologramDoor::openCurrentDoor() {
    if (doorLocked || !isDoorReady() || hologramOccupied || isAboutToOpen()) return;
    playSound(openSound);
    startChangeTransparencyRoutine(true);
    openingDoor = true;
    startOpenDoorRoutine();
    if (useEventOnOpen) eventOnOpen();
}

routine hologramDoor::openDoor() {
    if (openDelay > 0) co_await seconds(openDelay);
    if (doorManager) doorManager->openDoorsIfClosed();
}

void hologramDoor::openHologramDoorByExternalInput() {
    if (!doorManager) return;
    const bool isClosed = doorManager->doorState == doorSystem::doorCurrentState::closed;
    if (isClosed && !hologramOccupied && !isAboutToOpen()) onApproach(true);
    if (doorManager->doorState != doorSystem::doorCurrentState::opened) return;
    exitingDoor();
    doorManager->changeDoorsStateByButton();
}

// Who comes and goes

bool hologramDoor::checkIfTagCanOpen(const std::string& tagToCheck) const { return contains(tagListToOpen, tagToCheck); }

void hologramDoor::triggerEntered(ref<collider> c) {
    if (!checkIfTagCanOpen(c->object().tag()) || !zoneOccupants.enter(c, &c->object())) return;
    inside = true;
    enteringDoor();
}

void hologramDoor::triggerLeft(ref<collider> c) {
    if (zoneOccupants.leave(c) && zoneOccupants.empty()) exitingDoor();
}

void hologramDoor::onApproach(bool shouldOpen) {
    if (!doorLocked) setHologramText(openText);
    if (isAboutToOpen() || !isDoorReady()) return;
    if (doorLocked) return playSound(lockedSound);
    playSound(enterSound);
    if (shouldOpen) openCurrentDoor();
}

void hologramDoor::exitingDoor() {
    if (doorManager && doorManager->disableDoorOpenCloseAction) return;
    setHologramText(regularStateText);
    inside = !zoneOccupants.empty();
    if (std::exchange(insidePlayed, false))
        for (const auto& animation : hologramsCentralRingAnimations)
            if (animation) playForwardOrBack(*animation, hologramInside, false);
    if (!openingDoor) playSound(exitSound);
}

void hologramDoor::playSound(const ref<soundClip>& clip) {
    if (audioSource) audioSource->playOnce(clip);
}

// Locked

void hologramDoor::lockHologram() {
    doorLocked = true;
    regularStateText = lockedText;
    setHologramText(regularStateText);
    startSetHologramColorsRoutine(false);
}

void hologramDoor::unlockHologram() {
    doorLocked = false;
    regularStateText = unlockedText;
    setHologramText(regularStateText);
    startSetHologramColorsRoutine(true);
}

// What one sees of it

void hologramDoor::setHologramText(const std::string& newText) {
    for (const auto& line : hologramText) writeText(line, newText);
}

void hologramDoor::setHologramTransparencyAtOnce(bool isTransparent) {
    const auto setAlphaOf = [&](const auto& parts) {
        for (const auto& part : parts)
            if (part) part->setAlpha(isTransparent ? -1 : 1);
    };
    setAlphaOf(hologramParts);
    setAlphaOf(hologramText);
    setAlphaOf(otherHologramParts);
}

void hologramDoor::startChangeTransparencyRoutine(bool fadeOut) {
    stopChangeTransparency();
    stopSetHologramColors();
    fadesOut = fadeOut;
    fadeTimeLeft = fadeHologramSpeed > 0 ? 1 / fadeHologramSpeed : 0;
    hologramOccupied = true;
    changeTransparencyRoutine = changeTransparency();
}

void hologramDoor::stopChangeTransparency() {
    changeTransparencyRoutine.stop();
    hologramOccupied = false;
}

routine hologramDoor::changeTransparency() {
    while (fadeTimeLeft > 0) {
        advanceFade(frameTime());
        co_await nextFrame();
    }
    hologramOccupied = false;
}

void hologramDoor::advanceFade(float time) {
    time = std::min(time, fadeTimeLeft);
    fadeTimeLeft -= time;
    const float change = time * 3 * (fadesOut ? -1 : 1);
    const auto changeAlphaOf = [&](const auto& parts, const std::vector<color>* originalColors) {
        for (std::size_t i = 0; i < parts.size(); ++i)
            if (parts[i]) parts[i]->setAlpha(clamp(parts[i]->color().a + change, 0, originalColors ? (*originalColors)[i].a : 1));
    };
    changeAlphaOf(hologramParts, &originalRawImageColors);
    changeAlphaOf(hologramText, nullptr);
    changeAlphaOf(otherHologramParts, &originalImageColors);
}

void hologramDoor::startSetHologramColorsRoutine(bool useUnlockedColors) {
    stopSetHologramColors();
    usesUnlockedColors = useUnlockedColors;
    changingColors = true;
    setHologramColorsRoutine = setHologramColors();
}

/// A tint under way is there at once; the alpha stays.
void hologramDoor::stopSetHologramColors() {
    setHologramColorsRoutine.stop();
    if (!std::exchange(changingColors, false)) return;
    for (std::size_t i = 0; i < hologramParts.size(); ++i) {
        if (!hologramParts[i]) continue;
        const color targetColor = usesUnlockedColors ? originalRawImageColors[i] : lockedColor;
        hologramParts[i]->setColor(targetColor.withAlpha(hologramParts[i]->color().a));
    }
}

routine hologramDoor::setHologramColors() {
    for (easedMove easing(fadeHologramSpeed > 0 ? 1 / fadeHologramSpeed : 0); !easing.isOver();) {
        advanceTint(easing.nextLerpFactor());
        co_await nextFrame();
    }
    changingColors = false;
}

void hologramDoor::advanceTint(float fraction) {
    const auto tintParts = [&](const auto& parts, const std::vector<color>& originalColors) {
        for (std::size_t i = 0; i < parts.size(); ++i)
            if (parts[i]) parts[i]->setColor(lerp(parts[i]->color(), usesUnlockedColors ? originalColors[i] : lockedColor, fraction));
    };
    tintParts(hologramParts, originalRawImageColors);
    tintParts(otherHologramParts, originalImageColors);
    if (!hologramOccupied)
        for (const auto& line : hologramText)
            if (line) line->setAlpha(lerp(line->color().a, 1, fraction));
}

/// What was under way has arrived; a door that it has not opened yet stays closed, and the panel comes back.
void hologramDoor::switchedOff() {
    stopOpenDoor();
    if (hologramOccupied) advanceFade(fadeTimeLeft);
    stopChangeTransparency();
    if (changingColors) advanceTint(1);
    changingColors = false;
    setHologramColorsRoutine.stop();
    zoneOccupants.clear();
}
