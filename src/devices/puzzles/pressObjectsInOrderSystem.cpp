#include "devices/puzzles/pressObjectsInOrderSystem.h"
#include "blocks/pointerTouches.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/scene/rules.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiEvents.h"

static const advice puzzles[] = {{[](const pressObjectsInOrderSystem& puzzle) {
                                      return !puzzle.usingPressedObjectSystem && !puzzle.object().get<electronicDevice>();
                                  },
        "it heeds no press while nobody uses it: for plain buttons say \"usingPressedObjectSystem\": true"}};

void pressObjectsInOrderSystem::start() {
    if (!mainAudioSource) mainAudioSource = object().get<soundSource>();
    std::erase(positionInfoList, nullptr);
}

void pressObjectsInOrderSystem::checkPressedPosition(const std::string& positionName) {
    const int count = static_cast<int>(positionInfoList.size());
    if (!usingPressedObjectSystem || allPositionsPressed || correctPressedIndex < 0 || correctPressedIndex >= count) return;
    if (positionInfoList[correctPressedIndex]->positionName != positionName) {
        if (useIncorrectOrderSound && mainAudioSource) mainAudioSource->playOnce(incorrectOrderSound);
        resetPressedObjects();
        if (positionInfoList.front()->positionName != positionName) return;  // with the first one he begins anew
    }
    const auto expected = positionInfoList[correctPressedIndex];
    expected->positionActive = true;
    allPositionsPressed = ++correctPressedIndex == count;
    const bool isDone = allPositionsPressed;
    if (expected->usePositionEvent) expected->positionEvent();
    if (isDone) allPositionsPressedEvent();
}

void pressObjectsInOrderSystem::resetPressedObjects() {
    correctPressedIndex = 0;
    for (const auto& position : positionInfoList) position->positionActive = false;
}

void pressObjectsInOrderSystem::frame() {
    if (hasUseJustEnded()) usingPressedObjectSystem = false;
    if (!usingPressedObjectSystem || !pressObjectsWhileMousePressed) touching = false;
    else
        for (const touchRecord& currentTouch :
                deviceAdapter() ? std::vector(userTouches()) : std::vector(::pointerTouches().begin(), ::pointerTouches().end()))
            handleTouch(currentTouch);
}

/// The interface tells the first object of the press; those that the pointer slides onto are told here.
void pressObjectsInOrderSystem::handleTouch(const touchRecord& currentTouch) {
    const bool begins = currentTouch.phase == touchPhase::Began;
    touching = begins || (touching && currentTouch.phase != touchPhase::Ended && currentTouch.phase != touchPhase::Canceled);
    const auto viewCamera = mainCamera ? mainCamera : userCamera();
    if (!touching || !viewCamera) return;
    const ray pointerRay = viewCamera->screenRay(currentTouch.position);
    rayHit hit;
    if (!findSolid(pointerRay.origin, pointerRay.direction, hit, endless, pressObjectsLayer)) return;
    if (begins) currentObjectPressed = hit.object;
    if (std::exchange(previousObjectPressed, hit.object) == hit.object || begins || !hit.object->get<uiEvents>()) return;
    const pointerInfo pointer{.finger = currentTouch.fingerId,
            .position = currentTouch.position,
            .pressPosition = currentTouch.position,
            .hoveredObject = hit.object};
    sendPointerEvent(hit.object, callbackKind::pointerEntered, pointer);
    sendPointerEvent(hit.object, callbackKind::pointerDown, pointer);
}
