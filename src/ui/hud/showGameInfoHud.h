#pragma once
#include "platform/scene/component.h"

class uiRect;

/// Parts of a player's HUD that missions and guided paths find by the names of their group and their own.
class showGameInfoHud : public component {
public:
    enum class elementType { Text, Slider, Panel };

    struct rectTransformInfo {
        std::string name;
        ref<uiRect> rectTransform;
        elementType hudElementyType = elementType::Text;
    };

    struct hudElementInfo {
        std::string name;
        ref<sceneObject> hudParent;
        std::vector<shared<rectTransformInfo>> rectTransformList;
    };

    std::vector<shared<hudElementInfo>> hudElements;

    ref<sceneObject> getHudElement(const std::string& parentName, const std::string& elementName) const;
    std::vector<ref<sceneObject>> getHudElements(const std::string& parentName, const std::vector<std::string>& elementNames) const;
    ref<sceneObject> getHudElementParent(const std::string& parentName) const;
};
