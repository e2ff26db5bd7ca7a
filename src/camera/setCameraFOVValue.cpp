#include "camera/setCameraFOVValue.h"
#include "platform/graphics/camera.h"

void setCameraFOVValue::changeFOV(float changeDirection) {
    if (mainCamera) setCameraFOV(mainCamera->fieldOfView + changeFOVAmount * changeDirection);
}

void setCameraFOVValue::setCameraFOV(float newValue) {
    if (!mainCamera) return;
    mainCamera->fieldOfView = newValue;
    clampFOVValue();
}

void setCameraFOVValue::clampFOVValue() {
    if (mainCamera && FOVClampValue.y > 0) mainCamera->fieldOfView = clamp(mainCamera->fieldOfView, FOVClampValue.x, FOVClampValue.y);
}
