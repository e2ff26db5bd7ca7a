#pragma once
// What lies under a point of the screen, and which element each player stands on.
#include "platform/reflection/tables.h"
#include "platform/ui/pointerInfo.h"
#include <vector>

/// All elements at a point in pixels, the front one first; behind them what a camera with a `scenePointer` sees there.
/// Those that do not take the pointer are left out.
std::vector<ref<sceneObject>> elementsAt(vector2 pixels);
void elementsAt(vector2 pixels, std::vector<ref<sceneObject>>& into);  ///< The same into a list of the caller's.
vector2 snapTouchToControl(vector2 screenPoint);  ///< Beside a small control, the nearest place on one that a fingertip there touches.
/// Farther than a hand moves that means to hold still: a thumb rolls by up to two millimetres, a mouse still slides.
bool isBeyondDragThreshold(vector2 from, vector2 to);
bool isOverInterface(vector2 pixels);  ///< Some element of a canvas is there.

/// Does to an object what a pointer would: `sendPointerEvent(plate, callbackKind::pointerDown)`. Hidden and disabled ones hear nothing.
void sendPointerEvent(const ref<sceneObject>&, callbackKind, const pointerInfo& = {});

int inputDeviceOf(const sceneObject&);                     ///< The `steeredBy` of its canvas.
bool inputDevicesMatch(int inputDevice, int otherDevice);  ///< -1 means them all.
/// The element that arrow keys and gamepads move from and press: one for each `steeredBy` of a canvas, and -1 means them all.
/// Empty at first, and again when it is hidden. While a gamepad steers the pointer, that goes there instead, and nothing stays selected.
ref<sceneObject> selectedElement(int inputDevice = -1);
bool isSelected(const sceneObject&);
void selectElement(ref<sceneObject>, int inputDevice = -1);       ///< None clears what those have selected.
ref<sceneObject> selectedOrPointedElement(int inputDevice = -1);  ///< The selected one, or the control that a gamepad's pointer stands on.
bool selectFirstControl(const sceneObject& page);                 ///< False: nothing on it can be used.
void selectControlOnKeyPress(const sceneObject& page);            ///< If an arrow or Return goes down while none is selected.
bool isGamepadPointing();
/// To be called in each frame in which a gamepad moves the pointer, with the `steeredBy` of its
/// player and whether the pointer goes to the selected element. True: it was put on another control.
bool syncPointerSteering(int inputDevice, bool followsFocus);
/// In this frame a key or a gamepad's button has pressed it: that press means nothing else. By the number of its `steeredBy`.
bool hasPressedElementThisFrame(int inputDevice);
