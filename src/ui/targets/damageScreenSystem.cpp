/*
 * Reddens a player's overlay after a hit and turns icons towards the attackers. A hit enters
 * through setDamageDir, which sets wounding; step then deepens the red and drops attackers whose
 * time is up, until it swaps wounding for healWounds and the overlay fades and is switched off.
 * beforeDrawing places the icons of the listed attackers. Entries move between enemiesDamageList
 * and spareInfos, so their icon copies are reused.
 */
#include "ui/targets/damageScreenSystem.h"
#include "blocks/screenPoint.h"
#include "camera/playerCamera.h"
#include "damage/health.h"
#include "platform/graphics/camera.h"
#include "platform/ui/canvas.h"
#include "platform/ui/uiImage.h"

void damageScreenSystem::start() {
    // The tint is set once, fully transparent; afterwards only the alpha changes.
    if (damageImage) damageImage->setColor(damageColor.withAlpha(0));
    if (!mainCamera && playerCameraManager) mainCamera = playerCameraManager->mainCamera;
    if (damageScreen) mainCanvas = damageScreen->getAbove<canvas>();
}

void damageScreenSystem::setUsedByAIState(bool state) {
    usedByAI = state;
    if (state) reset();
}

void damageScreenSystem::setDamageScreenEnabledState(bool state) {
    damageScreenEnabled = state;
    if (!state) reset();
}

void damageScreenSystem::setDamageDir(ref<sceneObject> enemy, bool showDamageImageValue) {
    if (usedByAI || !damageScreenEnabled || !object().isActiveInScene()) return;
    // Comes before the overlay is switched on below; the icons are copied in as its children and
    // are seen only while it is active.
    if (showAllDamageDirections) addAttacker(enemy);
    showDamageImage = showDamageImageValue;
    lastTimeWounded.setToNow();
    wounding = true;
    if (damageScreen) damageScreen->setActive(true);
}

void damageScreenSystem::addAttacker(const ref<sceneObject>& enemy) {
    if (!enemy || enemy == playerControllerSceneObject) {  // a fall, a trap: nobody to point at
        noAttackerFound = true;
        return;
    }
    // An attacker who is listed already only has its time renewed, so repeated hits by one enemy
    // share one entry and one arrow.
    for (const auto& existing : enemiesDamageList) {
        if (existing->enemy != enemy) continue;
        noAttackerFound = false;
        return existing->woundTime.setToNow();
    }
    shared<damageInfo> info;
    if (spareInfos.empty()) {
        info = std::make_shared<damageInfo>();
        info->damageDirection = makeIcon(damageDirectionIcon);
        info->damagePosition = makeIcon(damagePositionIcon);
        if (info->damagePosition) info->damagePositionRectTransform = info->damagePosition->get<uiRect>();
    } else {
        info = spareInfos.back();
        spareInfos.pop_back();
    }
    info->enemy = enemy;
    info->woundTime.setToNow();
    enemiesDamageList.push_back(info);
}

ref<sceneObject> damageScreenSystem::makeIcon(const ref<sceneObject>& iconTemplate) const {
    const auto icon = iconTemplate && damageScreen ? world().copy(iconTemplate, damageScreen) : nullptr;
    if (!icon) return {};
    icon->transform.setLocalPosition({});
    icon->transform.setLocalScale(vector3::one);
    icon->setActive(false);
    return icon;
}

void damageScreenSystem::step() {
    if (usedByAI || !damageScreenEnabled) return;
    if (wounding) {
        if (showDamageImage) updateRedness();
        removeOldAttackers();
        canStartToHeal = lastTimeWounded.hasElapsed(timeToStartToHeal);
        // With arrows, wounding lasts until the last attacker has left the list. A hit without an
        // attacker adds nobody to that list, so an empty list proves nothing then and the time
        // since the last hit must have run out too. Without arrows that time alone decides.
        if (showAllDamageDirections ? enemiesDamageList.empty() && (canStartToHeal || !noAttackerFound) : canStartToHeal) {
            wounding = false;
            healWounds = true;
        }
    }
    if (healWounds || (wounding && showAllDamageDirections && enemiesDamageList.empty())) updateFadeOut();
}

// Moves the alpha towards the lost share of health. With 40 of 100 left that share is 0.6; from
// alpha 0, a frame of 0.02 s at speed 5 goes a tenth of the way, to 0.06. Once maxAlphaDamage is
// reached the alpha stays there while wounding lasts, even if health returns. A maximum of 0
// counts as everything lost, which avoids the division.
void damageScreenSystem::updateRedness() {
    if (!damageImage || !healtManager) return;
    const float maxHealth = healtManager->getMaxHealthAmount(),
                lostFraction = maxHealth > 0 ? 1 - healtManager->getCurrentHealthAmount() / maxHealth : 1;
    const float currentAlpha = damageImage->color().a;
    damageImage->setAlpha(currentAlpha < maxAlphaDamage
                    ? std::min(lerp(currentAlpha, lostFraction, frameTime() * fadeToDamageColorSpeed), maxAlphaDamage)
                    : maxAlphaDamage);
}

/// Those who are gone, or whose last hit lies back long enough.
void damageScreenSystem::removeOldAttackers() {
    // The predicate also does the clearing up: an entry's icons are hidden and the entry is put
    // among the spares before it leaves the list.
    std::erase_if(enemiesDamageList, [this](const auto& info) {
        if (info->enemy && !info->woundTime.hasElapsed(timeToStartToHeal)) return false;
        hideIcons(*info);
        spareInfos.push_back(info);
        return true;
    });
}

void damageScreenSystem::updateFadeOut() {
    // At speed 1 an alpha of 0.6 takes 0.6 seconds to vanish, and the early return keeps
    // healWounds set until then. If the last hit was not to redden the screen, there is nothing to
    // fade and the overlay goes off at once.
    if (showDamageImage && damageImage) {
        damageImage->setAlpha(std::max(damageImage->color().a - frameTime() * fadeToTransparentSpeed, 0.f));
        if (damageImage->color().a > 0) return;
    }
    healWounds = false;
    hideDamageScreen();
}

/// Clear again, or the next scratch would bring back what was.
void damageScreenSystem::hideDamageScreen() {
    if (damageImage) damageImage->setAlpha(0);
    if (damageScreen) damageScreen->setActive(false);
}

void damageScreenSystem::beforeDrawing() {
    if (wounding && showDamageDirection && !usedByAI && damageScreenEnabled)
        for (const auto& info : enemiesDamageList) placeIcons(*info);
}

void damageScreenSystem::placeIcons(damageInfo& info) {
    if (!info.enemy || !info.enemy->isActiveInScene() || !mainCamera) return hideIcons(info);
    const screenPoint projected(info.enemy->transform.position(), mainCamera, mainCanvas);
    if (info.damageDirection) info.damageDirection->setActive(!projected.isOnScreen);
    (showDamagePositionWhenEnemyVisible ? projected : screenPoint()).placeOrHideIcon(info.damagePositionRectTransform);
    if (!projected.isOnScreen && info.damageDirection) {
        // Viewport coordinates have their centre at 0.5. Scaling by the pixel size keeps the angle
        // true on a view that is not square.
        const vector2 viewSize = mainCamera->pixelSize(),
                      fromCenter{(projected.viewportPosition.x - 0.5f) * viewSize.x, (projected.viewportPosition.y - 0.5f) * viewSize.y};
        // A point behind the camera is projected mirrored through the centre, so both coordinates
        // change sign.
        const float depthSign = projected.depth < 0 ? -1 : 1;  // behind the camera
        // Straight above the centre atan2 gives 90 degrees, and 90 - 90 leaves the icon unturned;
        // the template therefore has to point up.
        info.damageDirection->transform.setLocalEulerAngles({0, 0,
                std::atan2(fromCenter.y * depthSign, fromCenter.x * depthSign) * radiansToDegrees - 90});
    }
}

void damageScreenSystem::hideIcons(damageInfo& info) {
    if (info.damageDirection) info.damageDirection->setActive(false);
    if (info.damagePosition) info.damagePosition->setActive(false);
}

/// At once: whoever comes back later sees nothing of it.
void damageScreenSystem::reset() {
    // The entries go to the spares before the list is cleared, or their icons would stay under the
    // overlay without an owner.
    for (const auto& info : enemiesDamageList) {
        hideIcons(*info);
        spareInfos.push_back(info);
    }
    enemiesDamageList.clear();
    wounding = healWounds = false;
    hideDamageScreen();
}
