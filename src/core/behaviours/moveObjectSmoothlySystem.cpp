#include "core/behaviours/moveObjectSmoothlySystem.h"
#include "blocks/glide.h"
#include "blocks/named.h"

void moveObjectSmoothlySystem::moveObjectToPosition(const std::string& positionName) {
    movementRoutine.stop();
    const auto wanted = firstNamed(objectPositionStateInfoList, positionName);
    for (const auto& place : objectPositionStateInfoList) if (place->Name != positionName) place->isCurrentPosition = false;
    if (!wanted || (std::exchange(wanted->isCurrentPosition, true) && arrived)) return;
    currentObjectPositionStateInfo = wanted;
    movementRoutine = move(wanted->targetPosition, wanted->movementSpeed);
}
routine moveObjectSmoothlySystem::move(vector3 target, float speed) {
    transform& own = object().transform;
    constexpr float near = 0.03f;
    arrived = false;                           // and stays so when it is cut off
    for (auto way = glide::atSpeed(distance(own.localPosition(), target), speed); !way.isLate(); ) {
        own.setLocalPosition(lerp(own.localPosition(), target, way.share()));
        if (distance(own.localPosition(), target) < near) break;
        co_await nextFrame();
    }
    arrived = true;
}
