#include "weapons/attachments/laserDotOnScreenSystem.h"
#include "blocks/screenPoint.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiRect.h"

void laserDotOnScreenSystem::setLasetDotIconActiveState(bool state) {
    if (!laserDotEnabled) return;
    laserDotActive = state;
    if (!state) laserDotIcon->setActive(false);  // `updateLaserDotPosition` shows it
}

void laserDotOnScreenSystem::updateLaserDotPosition(vector3 hitPoint) {
    currentIconPosition = hitPoint;
    beforeDrawing();  // this frame's may have run already
}

void laserDotOnScreenSystem::beforeDrawing() {
    if (!laserDotActive) return;
    targetOnScreen =
            screenPoint(currentIconPosition, mainCamera, laserDotIcon->getAbove<canvas>()).placeOrHideIcon(laserDotIconRectTransform);
    laserDotIcon->setActive(targetOnScreen);
}
