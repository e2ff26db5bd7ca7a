// On a fixed view one aims with a cursor on the screen.
#include "blocks/pointers.h"
#include "blocks/screenPlace.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "platform/graphics/camera.h"
#include "platform/physics/queries.h"
#include "platform/ui/canvas.h"
#include "weapons/manager/playerWeaponsManager.h"

void playerCamera::setManualAimState(bool state) {
    setCurrentLockedCameraCursor(state && weaponsManager ? weaponsManager->cursorRectTransform : nullptr);
    setMaxDistanceToCameraCenter(true, 100);
    if (state && !isCameraTypeFree()) setLookAtTargetOnLockedCameraState();
    setLookAtTargetState(state, nullptr);
    if (playerControllerManager) playerControllerManager->enableOrDisableAiminig(state);
}
void playerCamera::setCurrentLockedCameraCursor(ref<uiRect> currentCursor) {
    if (!currentCursor && currentLockedCameraCursor) currentLockedCameraCursor->setAnchoredPosition({});
    currentLockedCameraCursor = currentCursor;
}

// Between the screen, the player's part of it, and the sheet that the cursor lies on

vector2 playerCamera::getIconPosition(vector3 worldPosition) const {
    return screenPlace(worldPosition, mainCamera, currentLockedCameraCursor ? currentLockedCameraCursor->canvas() : nullptr).onCanvas;
}
void playerCamera::placeCursor(vector3 point) { if (currentLockedCameraCursor) currentLockedCameraCursor->setAnchoredPosition(getIconPosition(point)); }
vector2 playerCamera::cursorPlace() const {
    const auto sheet = currentLockedCameraCursor ? currentLockedCameraCursor->canvas() : nullptr;
    if (!sheet || !mainCamera) return {};
    const vector2 place = currentLockedCameraCursor->anchoredPosition(), size = sheet->size();
    const camera::part part = mainCamera->viewport;
    const vector2 share{place.x / size.x + 0.5f, place.y / size.y + 0.5f}, whole = mainCamera->pixelSize();
    const vector2 screen{whole.x / part.width, whole.y / part.height};
    if (sheet->isDrawnByCamera()) return {part.x * screen.x + share.x * whole.x, part.y * screen.y + share.y * whole.y};
    return {share.x * screen.x, share.y * screen.y};
}
ray playerCamera::getCameraRaycastDirection() const {
    if (!isCameraTypeFree() && currentLockedCameraCursor) return mainCamera->screenRay(cursorPlace());
    return {mainCameraTransform->position(), mainCameraTransform->forward()};
}

vector2 playerCamera::aimInput() const { return lookingAtFixedTarget ? vector2() : lookWayOnFixedView(); }
/// Neither from the side nor from above: whatever lies under the cursor is aimed at.
void playerCamera::aimOnPlainView(vector2 way) {
    uiRect& cursor = *currentLockedCameraCursor;
    if (playerNavMeshEnabled) {
        if (isUsable()) for (const touchRecord& finger : pointers())
            if (!isTouchPlatform() || finger.phase == touchPhase::Began) cursor.setPosition({finger.position.x, finger.position.y, 0});
    } else {
        if (!std::exchange(setLookDirection, true)) beginPlainAim();
        const auto sheet = cursor.canvas();
        constexpr float pixels = 100;                   // for each metre by which the other views move their aim
        const float speed = currentLockedCameraAxisInfo->moveCameraCursorSpeed * pixels / (sheet ? sheet->scale() : 1);
        cursor.setAnchoredPosition(cursor.anchoredPosition() + way * speed);
    }
    if (const auto sheet = cursor.canvas()) {           // it stays in the player's part of the screen, whole
        const camera::part part = sheet->isDrawnByCamera() ? camera::part() : mainCamera->viewport;
        const vector2 size = sheet->size(), own = cursor.wholeSize(), place = cursor.anchoredPosition();
        const auto within = [](float at, float from, float share, float whole, float margin) { return clamp(at, (from - 0.5f) * whole + margin, (from + share - 0.5f) * whole - margin); };
        cursor.setAnchoredPosition({within(place.x, part.x, part.width, size.x, own.x), within(place.y, part.y, part.height, size.y, own.y)});
    }
    const ray look = mainCamera->screenRay(cursorPlace());
    rayHit hit;
    const bool sees = findSolid(look.origin, look.direction, hit, endless, layerToLook, {character()});
    if (sees) pointTargetPosition = hit.point;
    if (!std::exchange(aimsAtNothing, !sees) && !sees) logInformation("look at screen point in work position", this);
}
/// The cursor begins where the character looks.
void playerCamera::beginPlainAim() {
    if (!targetToFollow) return;
    const transform& body = *targetToFollow;
    playerCameraTransform->setRotation(body.rotation());
    pivotCameraTransform->setLocalRotation({});
    lookAngle = {};
    if (targetToLook) return;
    rayHit hit;
    const bool sees = findSolid(body.position() + body.up(), body.forward(), hit, endless, layerToLook, {character()}) && screenPlace(hit.point, mainCamera, nullptr).isOnScreen;
    placeCursor(sees ? hit.point : body.position() + body.forward() * 3);
}
