#include "online/weaponInHands.h"
#include "damage/applyDamage.h"
#include "platform/animation/limbReach.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/particles.h"
#include "platform/network/sharedObject.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void weaponInHands::frame() { hasAuthorityOver(object()) ? updateSharedWeapon() : updateDollWeapon(); }

void weaponInHands::updateSharedWeapon() {
    const std::string previousWeapon = held;
    const auto weapon = weapons && weapons->isUsingWeapons() ? weapons->getCurrentWeaponSystem() : ref<playerWeaponSystem>();
    held = weapon ? weapon->weaponSettings.Name : std::string();
    aims = weapon && weapons->isAimingWeapons();
    const int rounds = weapon ? weapon->getWeaponClipSize() : 0;
    if (held == previousWeapon && rounds < previousRounds) ++shots;
    previousRounds = rounds;
}

void weaponInHands::updateDollWeapon() {
    const bool hasNewShot = std::exchange(shownShots, shots) != shots && hasShotCount;  // not on joining
    hasShotCount = true;
    if (hasNewShot) lastShot.setToNow();
    const bool firedRecently = !lastShot.hasElapsed(timeOfShot);
    const float blend = 1 - std::exp(-12 * frameTime());  // exponential smoothing, 12 per second: the same at any frame rate
    ref<transform> rightGrip, leftGrip;
    for (const modelInfo& m : models) {
        const bool isHeld = m.Name == held;
        const auto& targetPose = !isHeld ? m.kept : aims || firedRecently ? m.aimed : m.carried;
        if (!m.model || !targetPose) continue;
        m.model->setLocalPosition(lerp(m.model->localPosition(), targetPose->localPosition(), blend));
        m.model->setLocalRotation(slerp(m.model->localRotation(), targetPose->localRotation(), blend));
        if (!isHeld) continue;
        rightGrip = m.rightHand, leftGrip = m.leftHand;
        if (!hasNewShot) continue;
        if (m.flash) m.flash->play();
        if (m.sound) m.sound->playOnce(m.sound->clip);
        if (m.noiseRadius > 0)
            applyDamage::sendNoiseSignal(m.noiseRadius, object().get<sharedObject>()->doll->transform.position(), layerMask::all, 1, false);
    }
    if (rightHand) rightHand->target = rightGrip;
    if (leftHand) leftHand->target = leftGrip;
}
