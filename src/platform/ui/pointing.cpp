#include "platform/ui/pointing.h"
#include "platform/ui/canvas.h"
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
vector2 nearestTouchTarget(vector2 pixels) { return ui().nearestTouchTarget(pixels); }
bool isOverInterface(vector2 pixels) {
    return !ui().visitAt(pixels, [](sceneObject&) { return false; });
}

int inputDeviceOf(const sceneObject& o) {
    const auto on = o.getAbove<canvas>();
    return on ? on->steeredBy : -1;
}
bool isSameInputDevice(int steeredBy, int other) { return steeredBy < 0 || other < 0 || steeredBy == other; }
static ref<sceneObject> objectOf(const ref<uiControl>& its) { return its ? &its->object() : nullptr; }
ref<sceneObject> selectedElement(int steeredBy) { return objectOf(ui().focus.selected(steeredBy)); }
ref<sceneObject> selectedOrPointedElement(int steeredBy) { return objectOf(ui().focus.selectedOrPointed(steeredBy)); }
bool isSelected(const sceneObject& o) { return selectedElement(inputDeviceOf(o)) == &o; }
void selectElement(ref<sceneObject> o, int steeredBy) { ui().focus.select(o ? o->get<uiControl>() : nullptr, o ? inputDeviceOf(*o) : steeredBy); }
bool selectFirst(const sceneObject& page) {
    for (const auto& control : page.allBelow<uiControl>()) if (control->canBeUsed()) return control->select(), true;
    return false;
}
void selectFirstOnKey(const sceneObject& page) {
    constexpr keyCode keys[] = {keyCode::UpArrow, keyCode::DownArrow, keyCode::LeftArrow, keyCode::RightArrow, keyCode::Return, keyCode::KeypadEnter};
    const int by = inputDeviceOf(page);
    if (by <= 0 && !selectedOrPointedElement(by) && std::ranges::any_of(keys, [](keyCode key) { return keyWentDown(key); })) selectFirst(page);
}
bool hasPressedSelected(int steeredBy) { return ui().focus.hasPressed(steeredBy); }
bool isPointerSteered() { return ui().focus.isPointerSteered(); }
bool reportPointerSteering(int steeredBy, bool walks) { return ui().focus.reportPointerSteering(steeredBy, walks); }
