#include "blocks/aimRay.h"
#include "blocks/lookInput.h"
#include "blocks/screenPlace.h"
#include "camera/playerCamera.h"
#include "damage/applyDamage.h"
#include "input/inputActionManager.h"
#include "platform/graphics/camera.h"
#include "platform/ui/canvas.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include "weapons/firing/inside/shot.h"

// Where the guns point.

void vehicleWeaponSystem::aim() {
    if (!vehicleCameraTransform) return;
    const bool isLocked = playerCameraManager && !playerCameraManager->isCameraTypeFree();
    const bool seeksByCursor = (isLocked || !currentCameraUseRotationInput) && followsView();
    if (usingCameraWithNoInput && !seeksByCursor) centreCursor();
    usingCameraWithNoInput = seeksByCursor;
    const transform& eye = *vehicleCameraTransform;
    if (seeksByCursor) aimByCursor();
    else view = aimRay(eye, object().transform.position());
    if (hasBaseRotation) turnBase(!seeksByCursor ? eye.forward() : noInputWeaponDirection ? noInputWeaponDirection->forward() : view.direction);
}
void vehicleWeaponSystem::centreCursor() { if (weaponCursor) weaponCursor->setAnchoredPosition({}); }
void vehicleWeaponSystem::moveCursor() {
    if (!canRotateWeaponsWithNoCameraInput || !weaponCursor || !actionManager) return;
    const vector2 look = lookInput(actionManager->getPlayerMouseAxis(), actionManager->getPlayerMouseMotion(), handTime()) * weaponCursorMovementSpeed;
    const auto sheet = weaponCursor->canvas();
    const vector2 room = sheet ? sheet->size() / 2 - weaponCursor->size() : vector2();
    const vector2 most = useWeaponCursorScreenLimit ? vector2{weaponCursorHorizontalLimit, weaponCursorVerticalLimit} : room;
    const vector2 place = weaponCursor->anchoredPosition() + look;
    weaponCursor->setAnchoredPosition({clamp(place.x, -most.x, most.x), clamp(place.y, -most.y, most.y)});
}
/// The next shot meets what the picture shows below the cross, however fast vehicle and view move. For guns that turn with their
/// vehicle alone the cursor lies where they point, not where one looks.
void vehicleWeaponSystem::beforeDrawing() {
    if (!isReady()) return;
    if (frameTime() > 0) aim();
    if (followsView()) return;
    if (weaponCursorDisabled || !weaponCursor || !mainCamera) return;
    vector3 middle;
    int muzzles = 0;
    for (const auto& muzzle : currentWeapon->projectilePosition) if (muzzle) middle += muzzle->position(), ++muzzles;
    if (muzzles == 0) return;
    constexpr float farAway = 150;
    const ray way{middle / static_cast<float>(muzzles), currentWeapon->projectilePosition.front()->forward()};
    rayHit met;
    screenPlace(castShot(way, vehicle, met, farAway, layer) ? met.point : way.at(farAway), mainCamera, weaponCursor->canvas()).put(weaponCursor);
}
/// The view stands still, so the cursor moves, and shots go there; the guns turn after it.
void vehicleWeaponSystem::aimByCursor() {
    moveCursor();
    ray eye{vehicleCameraTransform->position(), vehicleCameraTransform->forward()};
    if (mainCamera && weaponCursor && weaponCursor->canvas()) {
        const vector2 place = weaponCursor->anchoredPosition(), whole = weaponCursor->canvas()->size();        // of what this player sees
        eye = mainCamera->viewportRay({0.5f + place.x / whole.x, 0.5f + place.y / whole.y});
    }
    constexpr float farAway = 500;
    rayHit met;
    const vector3 from = weaponLookDirection ? weaponLookDirection->position() : object().transform.position();
    if (castShot(eye, vehicle, met, farAway, weaponCursorRaycastLayer)) {
        const auto target = applyDamage::getPlaceToShoot(met.object);
        pointTargetPosition = target ? target->position() : met.point;
    } else pointTargetPosition = eye.at(farAway);
    view = {from, normalized(pointTargetPosition - from)};
    const rotation there = rotation::looking(view.direction, object().transform.up());
    if (noInputWeaponDirection) noInputWeaponDirection->setRotation(slerp(noInputWeaponDirection->rotation(), there, clamp01(noCameraInputWeaponRotationSpeed * frameTime())));
}
/// So far as it can; beyond, it stays where it last could.
void vehicleWeaponSystem::turnBase(vector3 way) {
    if (!weaponLookDirection) return;
    weaponLookDirection->setRotation(rotation::looking(way, object().transform.up()));
    const vector3 angles = weaponLookDirection->localEulerAngles();
    const auto fits = [](float angle, float low, float high) { return angle <= low || angle >= high; };
    const bool reachesUp = fits(angles.x, minimumX, maximumX), reachesAside = fits(angles.y, minimumY, maximumY);
    aimingCorrectly = reachesUp && reachesAside;
    if (reachesUp) rotationX = angles.x;
    if (reachesAside) rotationY = angles.y;
}
void vehicleWeaponSystem::step() {
    if (!isReady() || !hasBaseRotation) return;
    const auto follow = [](const ref<sceneObject>& part, vector3 angles, float speed) {
        if (part) part->transform.setLocalRotation(lerp(part->transform.localRotation(), rotation::fromEuler(angles), frameTime() * speed));
    };
    follow(baseY, {0, rotationY, 0}, baseYRotationSpeed);
    follow(baseX, {rotationX, 0, 0}, baseXRotationSpeed);
}
routine vehicleWeaponSystem::resetWeaponRotation() {
    const ref<transform> side = baseY ? &baseY->transform : nullptr, up = baseX ? &baseX->transform : nullptr;
    const rotation fromSide = side ? side->localRotation() : rotation(), fromUp = up ? up->localRotation() : rotation();
    for (float t = 0; t < 1;) {
        t += frameTime() * 3;
        if (side) side->setLocalRotation(slerp(fromSide, {}, t));
        if (up) up->setLocalRotation(slerp(fromUp, {}, t));
        co_await nextFrame();
    }
}
