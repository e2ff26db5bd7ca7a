#pragma once
#include "platform/scene/component.h"

class uiRect;
class uiText;

/// A number on its way over the screen: up, then down. It is kept and used again.
struct damageNumberInfo {
    ref<uiText> damageNumberText;
    ref<uiRect> damageNumberRectTransform;
    bool shown = false, falling = false;
    vector2 targetPosition;
    float riseHeight = 0;  ///< In units of the canvas.
};

/// Somebody over whom numbers show. The scene has one record, and each player a copy with a place on its own screen.
struct targetInfo {
    std::string Name;
    ref<transform> target;
    vector3 iconOffset;
    bool useIconOffset = false;
    int ID = 0;
    bool removeDamageInScreenOnDeath = true;

    // A player's own.
    ref<uiRect> targetRectTransform;  ///< Holds the numbers, over the target.
    ref<sceneObject> targetRectTransformSceneObject;
    bool iconActive = false;
    bool isDead = false;
    bool containsNumberToShow = false;
    std::vector<shared<damageNumberInfo>> damageNumberInfoList;
};
