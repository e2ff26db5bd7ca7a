/*
 * Looks up HUD objects by group name and element name; the search for a single element takes the
 * first result of the search for several.
 */
#include "ui/hud/showGameInfoHud.h"
#include "blocks/named.h"
#include "platform/ui/uiRect.h"

// Results come in stored order, not in that of elementNames, and names not found leave no gap, so
// they cannot be paired by index. All groups of that name are searched.
std::vector<ref<sceneObject>> showGameInfoHud::getHudElements(const std::string& parentName,
        const std::vector<std::string>& elementNames) const {
    std::vector<ref<sceneObject>> found;
    for (const auto& group : hudElements) {
        if (group->name != parentName) continue;
        for (const auto& element : group->rectTransformList)
            if (element->rectTransform && contains(elementNames, element->name)) found.push_back(&element->rectTransform->object());
    }
    return found;
}

ref<sceneObject> showGameInfoHud::getHudElement(const std::string& parentName, const std::string& elementName) const {
    const auto found = getHudElements(parentName, {elementName});
    return found.empty() ? nullptr : found.front();
}

ref<sceneObject> showGameInfoHud::getHudElementParent(const std::string& parentName) const {
    const auto group = firstNamed(hudElements, parentName, &hudElementInfo::name);
    return group ? group->hudParent : nullptr;
}
