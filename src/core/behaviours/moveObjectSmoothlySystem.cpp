#include "core/behaviours/moveObjectSmoothlySystem.h"
#include "blocks/easedMove.h"
#include "blocks/named.h"

void moveObjectSmoothlySystem::moveObjectToPosition(const std::string& positionName) {
    movementRoutine.stop();
    const auto wanted = firstNamed(objectPositionStateInfoList, positionName);
    for (const auto& state : objectPositionStateInfoList)
        if (state->Name != positionName) state->isCurrentPosition = false;
    if (!wanted || (std::exchange(wanted->isCurrentPosition, true) && arrived)) return;
    currentObjectPositionStateInfo = wanted;
    movementRoutine = move(wanted->targetPosition, wanted->movementSpeed);
}

routine moveObjectSmoothlySystem::move(vector3 target, float speed) {
    transform& ownTransform = object().transform;
    constexpr float arrivalDistance = 0.03f;
    arrived = false;  // and stays so when it is cut off
    for (auto easing = easedMove::atSpeed(distance(ownTransform.localPosition(), target), speed); !easing.isOverdue();) {
        ownTransform.setLocalPosition(lerp(ownTransform.localPosition(), target, easing.nextLerpFactor()));
        if (distance(ownTransform.localPosition(), target) < arrivalDistance) break;
        co_await nextFrame();
    }
    arrived = true;
}
