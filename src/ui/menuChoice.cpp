#include "ui/menuChoice.h"
#include "input/touch/mouseCursorController.h"
#include "platform/input/devices.h"
#include "platform/ui/pointing.h"
#include "platform/ui/uiControl.h"

void menuChoice::take(const ref<sceneObject>& control) {
    chosen = control;
    selectElement(pointer && pointer->pointAt(control) ? nullptr : control);           // or one press would click it twice
}
void menuChoice::propose(ref<sceneObject> control, bool forGamepad) { take(forGamepad ? control : nullptr); }

/// What a gamepad's pointer stood on before a menu covered it.
static ref<sceneObject> controlBehind(sceneObject& menu) {
    for (const auto& element : elementsAt(mousePosition()))
        if (const auto control = element->getAbove<uiControl>(); control && !control->object().transform.isSameOrBelow(&menu.transform)) return &control->object();
    return {};
}
void menuChoice::goBackBehindPause() { if (const auto control = std::exchange(behindPause, nullptr); control && control->isActiveInScene()) take(control); }

bool menuChoice::turnTo(ref<sceneObject> newMenu, bool beginsAtFirst) {
    const ref<sceneObject> before = std::exchange(menu, newMenu);
    if (!menu) {
        chosen = nullptr;
        if (!selectedElement()) selectElement({});         // a hidden one would be there again when its menu opens next
        lastOn.clear();
        return false;
    }
    const bool isNew = before != menu;
    ref<sceneObject>& last = lastOn[menu];
    if (isNew && last && !isWithin(selectedElement())) return take(last), false;           // back from another page
    if (const auto first = isNew && beginsAtFirst && !isWithin(chosen) ? menu->getBelow<uiControl>() : nullptr) {
        if (!before) behindPause = controlBehind(*menu);
        return take(&first->object()), false;
    }
    const auto pointedAt = pointer ? pointer->pointedAt() : nullptr;
    chosen = pointedAt ? pointedAt : selectedElement();
    if (isWithin(chosen)) last = chosen;
    return isNew;
}
void menuChoice::selectFirst() {
    for (const auto& control : menu->allBelow<uiControl>()) if (control->canBeUsed()) return control->select();
    menu = nullptr;                            // it rests yet, and opens when it can be used
}
