#include "online/weaponInHands.h"
#include "platform/animation/limbReach.h"
#include "platform/graphics/particles.h"
#include "platform/network/sharedObject.h"
#include "platform/platform.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

void weaponInHands::frame() {
    const auto view = object().get<sharedObject>();
    if (!view || view->isMine()) look();
    else show();
}
/// One press is over before the others are told: it lasts a little longer for them.
void weaponInHands::look() {
    const auto weapon = weapons && weapons->isUsingWeapons() ? weapons->getCurrentWeaponSystem() : ref<playerWeaponSystem>();
    held = weapon ? weapon->weaponSettings.Name : std::string();
    aims = weapon && weapons->isAimingWeapons();
    if (weapon && weapons->isCharacterShooting()) shot.set();
    fires = weapon && shot.wasEver() && !shot.isOver(timeOfShot);
}
void weaponInHands::show() {
    const float part = 1 - std::exp(-12 * frameTime());
    ref<transform> right, left;
    for (const modelInfo& m : models) {
        const bool isHeld = m.Name == held;
        const auto& to = !isHeld ? m.kept : aims || fires ? m.aimed : m.carried;
        if (!m.model || !to) continue;
        m.model->setLocalPosition(lerp(m.model->localPosition(), to->localPosition(), part));
        m.model->setLocalRotation(slerp(m.model->localRotation(), to->localRotation(), part));
        if (!isHeld) continue;
        right = m.rightHand, left = m.leftHand;
        if (!fires || !m.flash || !flashed.isOver(timeBetweenFlashes)) continue;
        flashed.set();
        m.flash->play();
    }
    if (rightHand) rightHand->target = right;
    if (leftHand) leftHand->target = left;
}
