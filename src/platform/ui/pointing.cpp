#include "platform/ui/pointing.h"
#include "platform/scene/scene.h"

static ref<sceneObject>& selected() { static ref<sceneObject> s; return s; }
std::vector<ref<sceneObject>> elementsAt(vector2 pixels) {
    std::vector<ref<sceneObject>> found;
    elementsAt(pixels, found);
    return found;
}
void elementsAt(vector2, std::vector<ref<sceneObject>>& into) { into.clear(); }
bool isOverInterface(vector2) { return false; }
ref<sceneObject> selectedElement() { return selected() && selected()->isActiveInScene() ? selected() : ref<sceneObject>(); }
void selectElement(ref<sceneObject> o) { selected() = o; }
