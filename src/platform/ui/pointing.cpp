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
vector2 meantByFinger(vector2 pixels) { return ui().meantByFinger(pixels); }
bool isOverInterface(vector2 pixels) {
    return !ui().visitAt(pixels, [](sceneObject&) { return false; });
}

int handsOn(const sceneObject& o) {
    const auto on = o.getAbove<canvas>();
    return on ? on->steeredBy : -1;
}
bool areSameHands(int steeredBy, int other) { return steeredBy < 0 || other < 0 || steeredBy == other; }
static ref<sceneObject> objectOf(const ref<uiControl>& its) { return its ? &its->object() : nullptr; }
ref<sceneObject> selectedElement(int steeredBy) { return objectOf(ui().choice.selected(steeredBy)); }
ref<sceneObject> chosenElement(int steeredBy) { return objectOf(ui().choice.chosen(steeredBy)); }
bool isSelected(const sceneObject& o) { return selectedElement(handsOn(o)) == &o; }
void selectElement(ref<sceneObject> o, int steeredBy) { ui().choice.select(o ? o->get<uiControl>() : nullptr, o ? handsOn(*o) : steeredBy); }
bool selectFirst(const sceneObject& page) {
    for (const auto& control : page.allBelow<uiControl>()) if (control->canBeUsed()) return control->select(), true;
    return false;
}
void selectByKeys(const sceneObject& page) {
    constexpr keyCode keys[] = {keyCode::UpArrow, keyCode::DownArrow, keyCode::LeftArrow, keyCode::RightArrow, keyCode::Return, keyCode::KeypadEnter};
    const int by = handsOn(page);
    if (by <= 0 && !chosenElement(by) && std::ranges::any_of(keys, [](keyCode key) { return keyWentDown(key); })) selectFirst(page);
}
bool pressedSelected(int steeredBy) { return ui().choice.hasPressed(steeredBy); }
bool isPointerSteered() { return ui().choice.isPointerSteered(); }
bool steerPointer(int steeredBy, bool walks) { return ui().choice.steerPointer(steeredBy, walks); }
