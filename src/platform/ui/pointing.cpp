#include "platform/ui/pointing.h"
#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/uiControl.h"

void elementsAt(vector2 pixels, std::vector<ref<sceneObject>>& into) {
    into.clear();
    const auto add = [&into](sceneObject& o) { return into.push_back(&o), true; };
    if (ui().visitAt(pixels, add)) ui().visitSceneAt(pixels, add);
}
std::vector<ref<sceneObject>> elementsAt(vector2 pixels) {
    std::vector<ref<sceneObject>> found;
    elementsAt(pixels, found);
    return found;
}
vector2 meantByFinger(vector2 pixels) { return ui().meantByFinger(pixels); }
bool isOverInterface(vector2 pixels) {
    return !ui().visitAt(pixels, [](sceneObject&) { return false; });
}
