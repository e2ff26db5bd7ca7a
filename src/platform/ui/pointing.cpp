#include "platform/ui/pointing.h"
#include "platform/ui/canvas.h"
#include "platform/ui/inside/uiSystem.h"
#include "platform/ui/uiControl.h"

void elementsAt(vector2 pixels, std::vector<ref<sceneObject>>& into) {
    into.clear();
    const auto add = [&into](sceneObject& o) { return into.push_back(&o), true; };
    if (ui().visitElementsAt(pixels, add)) ui().visitSceneAt(pixels, add);
}

std::vector<ref<sceneObject>> elementsAt(vector2 pixels) {
    std::vector<ref<sceneObject>> found;
    elementsAt(pixels, found);
    return found;
}

vector2 snapTouchToControl(vector2 screenPoint) { return ui().snapTouchToControl(screenPoint); }

bool isOverInterface(vector2 pixels) {
    return !ui().visitElementsAt(pixels, [](sceneObject&) { return false; });
}

int inputDeviceOf(const sceneObject& o) {
    const auto parentCanvas = o.getAbove<canvas>();
    return parentCanvas ? parentCanvas->steeredBy : -1;
}

bool inputDevicesMatch(int inputDevice, int otherDevice) { return inputDevice < 0 || otherDevice < 0 || inputDevice == otherDevice; }

static ref<sceneObject> objectOf(const ref<uiControl>& control) { return control ? &control->object() : nullptr; }

ref<sceneObject> selectedElement(int inputDevice) { return objectOf(ui().focus.selected(inputDevice)); }

ref<sceneObject> selectedOrPointedElement(int inputDevice) { return objectOf(ui().focus.selectedOrPointed(inputDevice)); }

bool isSelected(const sceneObject& o) { return selectedElement(inputDeviceOf(o)) == &o; }

void selectElement(ref<sceneObject> o, int inputDevice) {
    ui().focus.select(o ? o->get<uiControl>() : nullptr, o ? inputDeviceOf(*o) : inputDevice);
}

bool selectFirstControl(const sceneObject& page) {
    for (const auto& control : page.allBelow<uiControl>())
        if (control->canBeUsed()) return control->select(), true;
    return false;
}

void selectControlOnKeyPress(const sceneObject& page) {
    constexpr keyCode keys[] = {
            keyCode::UpArrow, keyCode::DownArrow, keyCode::LeftArrow, keyCode::RightArrow, keyCode::Return, keyCode::KeypadEnter};
    const int inputDevice = inputDeviceOf(page);
    if (inputDevice <= 0 && !selectedOrPointedElement(inputDevice)
            && std::ranges::any_of(keys, [](keyCode key) { return keyWentDown(key); }))
        selectFirstControl(page);
}

bool hasPressedElementThisFrame(int inputDevice) { return ui().focus.hasPressedControlThisFrame(inputDevice); }

bool isGamepadPointing() { return ui().focus.isGamepadPointing(); }

bool syncPointerSteering(int inputDevice, bool followsFocus) { return ui().focus.continuePointerSteering(inputDevice, followsFocus); }
