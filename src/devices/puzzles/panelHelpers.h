#pragma once
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "input/touch/mouseCursorController.h"
#include "platform/scene/sceneObject.h"
#include "platform/ui/uiImage.h"
#include "ui/menuPause.h"

// What panels and locks have in common.

/// Its colour goes on toward another one; true once it has it, or when there is no such part.
inline bool advanceFade(const ref<uiGraphic>& part, color target) {
    if (part) part->setColor(moveToward(part->color(), target, 3 * frameTime()));
    return !part || part->color() == target;
}

/// In each frame in which the movement keys turn something there: a gamepad's left stick does not move the pointer, too.
inline void consumeLeftStick(const ref<sceneObject>& user) {
    const auto menus = partOf(user, &playerComponentsManager::mainPauseManager);
    if (menus && menus->mouseCursorControllerManager) menus->mouseCursorControllerManager->consumeLeftStick();
}

/// Which way a finger has gone, as one of the four directions of a swipe; none for a short or a slanting way.
inline vector2 swipeDirection(vector2 from, vector2 to, float minDistance) {
    using directions = MVX_Utils::swipeDirections;
    if (distance(from, to) <= minDistance) return {};
    const vector2 swipe = normalized(to - from);
    for (const vector2 direction : {directions::up, directions::down, directions::left, directions::right})
        if (dot(swipe, direction) > 0.906f) return direction;
    return {};
}
