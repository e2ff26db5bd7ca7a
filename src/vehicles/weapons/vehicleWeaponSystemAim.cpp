#include "blocks/aimRay.h"
#include "blocks/lookInput.h"
#include "blocks/screenPoint.h"
#include "camera/playerCamera.h"
#include "damage/applyDamage.h"
#include "input/inputActionManager.h"
#include "platform/graphics/camera.h"
#include "platform/ui/canvas.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include "weapons/firing/shot.h"

// Where the guns point.

void vehicleWeaponSystem::updateAim() {
    if (!vehicleCameraTransform) return;
    const bool isCameraLocked = playerCameraManager && !playerCameraManager->isCameraTypeFree();
    const bool aimsWithCursor = (isCameraLocked || !currentCameraUseRotationInput) && isAimedByPlayer();
    if (usingCameraWithNoInput && !aimsWithCursor) centerCursor();
    usingCameraWithNoInput = aimsWithCursor;
    const transform& eye = *vehicleCameraTransform;
    if (aimsWithCursor) aimByCursor();
    else aimLine = aimRay(eye, object().transform.position());
    if (hasBaseRotation)
        updateBaseAngles(!aimsWithCursor ? eye.forward() : noInputWeaponDirection ? noInputWeaponDirection->forward() : aimLine.direction);
}

void vehicleWeaponSystem::centerCursor() {
    if (weaponCursor) weaponCursor->setAnchoredPosition({});
}

void vehicleWeaponSystem::moveCursor() {
    if (!canRotateWeaponsWithNoCameraInput || !weaponCursor || !actionManager) return;
    const vector2 lookDelta = lookDeltaFor(actionManager->getPlayerMouseAxis(), actionManager->getPlayerMouseMotion(), inputFrameTime())
            * weaponCursorMovementSpeed;
    const auto canvas = weaponCursor->canvas();
    const vector2 freeSpace = canvas ? canvas->size() / 2 - weaponCursor->size() : vector2();
    const vector2 limits = useWeaponCursorScreenLimit ? vector2{weaponCursorHorizontalLimit, weaponCursorVerticalLimit} : freeSpace;
    const vector2 position = weaponCursor->anchoredPosition() + lookDelta;
    weaponCursor->setAnchoredPosition({clamp(position.x, -limits.x, limits.x), clamp(position.y, -limits.y, limits.y)});
}

/// The next shot meets what the picture shows below the cross, however fast vehicle and view move. For guns that turn with their
/// vehicle alone the cursor lies where they point, not where one looks.
void vehicleWeaponSystem::beforeDrawing() {
    if (!hasActiveWeapon()) return;
    if (frameTime() > 0) updateAim();
    if (isAimedByPlayer()) return;
    if (weaponCursorDisabled || !weaponCursor || !mainCamera) return;
    vector3 muzzleSum;
    int muzzleCount = 0;
    for (const auto& muzzle : currentWeapon->projectilePosition)
        if (muzzle) muzzleSum += muzzle->position(), ++muzzleCount;
    if (muzzleCount == 0) return;
    constexpr float farAway = 150;
    const ray muzzleRay{muzzleSum / static_cast<float>(muzzleCount), currentWeapon->projectilePosition.front()->forward()};
    rayHit hit;
    screenPoint(castLineOfFire(muzzleRay, vehicle, hit, farAway, layer) ? hit.point : muzzleRay.at(farAway), mainCamera,
            weaponCursor->canvas())
            .placeOrHideIcon(weaponCursor);
}

/// The view stands still, so the cursor moves, and shots go there; the guns turn after it.
void vehicleWeaponSystem::aimByCursor() {
    moveCursor();
    ray cursorRay{vehicleCameraTransform->position(), vehicleCameraTransform->forward()};
    if (mainCamera && weaponCursor && weaponCursor->canvas()) {
        const vector2 position = weaponCursor->anchoredPosition(), canvasSize = weaponCursor->canvas()->size();  // of what this player sees
        cursorRay = mainCamera->viewportRay({0.5f + position.x / canvasSize.x, 0.5f + position.y / canvasSize.y});
    }
    constexpr float farAway = 500;
    rayHit hit;
    const vector3 from = weaponLookDirection ? weaponLookDirection->position() : object().transform.position();
    if (castLineOfFire(cursorRay, vehicle, hit, farAway, weaponCursorRaycastLayer)) {
        const auto target = applyDamage::getPlaceToShoot(hit.object);
        pointTargetPosition = target ? target->position() : hit.point;
    } else pointTargetPosition = cursorRay.at(farAway);
    aimLine = {from, normalized(pointTargetPosition - from)};
    const rotation targetRotation = rotation::looking(aimLine.direction, object().transform.up());
    if (noInputWeaponDirection)
        noInputWeaponDirection->setRotation(slerp(noInputWeaponDirection->rotation(), targetRotation,
                clamp01(noCameraInputWeaponRotationSpeed * frameTime())));
}

/// So far as it can; beyond, it stays where it last could.
void vehicleWeaponSystem::updateBaseAngles(vector3 direction) {
    if (!weaponLookDirection) return;
    weaponLookDirection->setRotation(rotation::looking(direction, object().transform.up()));
    const vector3 angles = weaponLookDirection->localEulerAngles();
    const auto fits = [](float angle, float upTo, float from) { return angle <= upTo || angle >= from; };
    const bool canPitch = fits(angles.x, minimumX, maximumX), canYaw = fits(angles.y, minimumY, maximumY);
    aimingCorrectly = canPitch && canYaw;
    if (canPitch) rotationX = angles.x;
    if (canYaw) rotationY = angles.y;
}

void vehicleWeaponSystem::step() {
    if (!hasActiveWeapon() || !hasBaseRotation) return;
    const auto follow = [](const ref<sceneObject>& part, vector3 angles, float speed) {
        if (part) part->transform.setLocalRotation(lerp(part->transform.localRotation(), rotation::fromEuler(angles), frameTime() * speed));
    };
    follow(baseY, {0, rotationY, 0}, baseYRotationSpeed);
    follow(baseX, {rotationX, 0, 0}, baseXRotationSpeed);
}

routine vehicleWeaponSystem::resetWeaponRotation() {
    const ref<transform> yawBase = baseY ? &baseY->transform : nullptr, pitchBase = baseX ? &baseX->transform : nullptr;
    const rotation fromYaw = yawBase ? yawBase->localRotation() : rotation(),
                   fromPitch = pitchBase ? pitchBase->localRotation() : rotation();
    for (float t = 0; t < 1;) {
        t += frameTime() * 3;
        if (yawBase) yawBase->setLocalRotation(slerp(fromYaw, {}, t));
        if (pitchBase) pitchBase->setLocalRotation(slerp(fromPitch, {}, t));
        co_await nextFrame();
    }
}
