#pragma once
#include "platform/scene/scene.h"
#include "platform/ui/uiText.h"

// Parts of a screen that its data may leave out.

inline void setActiveIfPresent(const ref<sceneObject>& part, bool state) {
    if (part) part->setActive(state);
}

inline void writeText(const ref<uiText>& line, const std::string& text) {
    if (line) line->setText(text);
}

/// A visible copy of a hidden template.
inline ref<sceneObject> copyTemplate(const ref<sceneObject>& pattern, const ref<sceneObject>& parent) {
    if (!pattern || !parent) return {};
    const ref<sceneObject> newObject = world().copy(pattern, parent);
    newObject->transform.setLocalPosition({});
    newObject->transform.setLocalScale(vector3::one);
    newObject->setActive(true);
    return newObject;
}
