#include "devices/puzzles/pianoSystem.h"
#include "blocks/poseOnScopeExit.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/MVX_Utils.h"
#include "platform/audio/soundSource.h"
#include "platform/input/keyLabels.h"
#include "platform/ui/pointing.h"

void pianoSystem::start() { mainAudioSource = object().get<soundSource>(); }

void pianoSystem::setUsingPianoState(bool state) {
    usingPiano = state;
    if (const auto previousPlayer = std::exchange(pianist, nullptr)) previousPlayer->letGo(playerController::held::useKey, this);
    if (state) pianist = partOf(user(), &playerComponentsManager::mainPlayerController);
    if (!pianist) return;
    pianist->hold(playerController::held::useKey, this);
    useStartedAt.setToNow();
}

/// The key that began the use does not play.
void pianoSystem::frame() {
    if (hasUseJustEnded()) setUsingPianoState(false);
    if (!pianist || !anyKeyWentDown() || !useStartedAt.hasElapsed(0.3)) return;
    for (const auto& key : std::vector(keyInfoList)) {
        if (!key || !key->keyTransform) continue;
        const auto plays = [&](keyCode k) { return keyWentDown(k) && labelOf(k) == key->keyName; };
        if (key->keyName.size() == 1 && std::ranges::any_of(allKeys(), plays))
            sendPointerEvent(&key->keyTransform->object(), callbackKind::pointerDown);
    }
}

void pianoSystem::checkPressedKey(const std::string& keyName) {
    if (!usingPiano) return;
    for (const auto& key : std::vector(keyInfoList)) {
        if (!key || key->keyName != keyName) continue;
        playSound(key->keySound);
        rotatePressedKey(key);
    }
}

void pianoSystem::playSound(ref<soundClip> clipSound) {
    if (!mainAudioSource) return;
    MVX_Utils::checkAudioSourcePitch(mainAudioSource);
    mainAudioSource->playOnce(clipSound);
}

void pianoSystem::rotatePressedKey(shared<keyInfo> currentKeyInfo) {
    if (currentKeyInfo && currentKeyInfo->keyTransform) currentKeyInfo->keyPressRoutine = animateKey(currentKeyInfo);
}

routine pianoSystem::animateKey(shared<keyInfo> key) {
    const ref<transform> keyTransform = key->keyTransform;
    const poseOnScopeExit restPose(keyTransform, keyTransform->localPosition(), {}, key->keyPressRoutine);
    for (const float angle : {static_cast<float>(-keyRotationAmount), 0.f}) {
        const rotation targetRotation = rotation::fromEuler(angle, 0, 0);
        while (keyTransform && keyTransform->localRotation() != targetRotation) {
            keyTransform->setLocalRotation(slerp(keyTransform->localRotation(), targetRotation,
                    keyRotationSpeed > 0 ? 1 - std::exp(-keyRotationSpeed * frameTime()) : 1));
            co_await nextFrame();
        }
    }
}

static std::vector<std::string> notesOf(const std::string& song) {
    std::vector<std::string> notes(1);
    for (const char c : song) {
        if (c == ' ' || c == '\n') notes.emplace_back();
        else if (c != '\r') notes.back() += c;
    }
    return notes;
}

/// Each note is due at its time, whatever the frames.
routine pianoSystem::playNotes(std::string songNotes) {
    const std::vector<std::string> notes = notesOf(songNotes);
    double due = gameTime().time + 1;
    const auto isDue = [&due] { return gameTime().time >= due; };
    co_await until(isDue);
    logInformation(toText(static_cast<int>(notes.size())), this);
    for (std::size_t i = 0; i < notes.size(); ++i) {
        logInformation(notes[i], this);
        checkPressedKey(notes[i]);
        due += playRate;
        if (songLineLength > 0 && (i + 1) % static_cast<std::size_t>(songLineLength) == 0) due += songLineDelay;
        co_await until(isDue);
    }
    if (useEventWhenAutoPlaySongEnds) eventWhenAutoPlaySongEnds();
}
