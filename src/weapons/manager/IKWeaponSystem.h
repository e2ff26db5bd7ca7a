#pragma once
#include "weapons/manager/IKWeaponInfo.h"
#include "weapons/manager/weaponShotShakeInfo.h"
#include "platform/scene/component.h"

class playerWeaponSystem;

/// A firearm in a character's hands.
class IKWeaponSystem : public component {
public:
    bool weaponEnabled = false;               ///< The character has it.
    ref<playerWeaponSystem> weaponSystemManager;

    bool weaponCanFire = true;                ///< Not while it is lowered before a wall.
    bool moving = false, aimingWeaponInProcess = false, weaponOnRecoil = false, cursorHidden = false;
    bool sameValueBothViews = false, useShotShakeInFirstPerson = false, useShotShakeInThirdPerson = false;
    weaponShotShakeInfo firstPersonshotShakeInfo, thirdPersonshotShakeInfo;
    weaponShotShakeInfo firstPersonMeleeAttackShakeInfo, thirdPersonMeleeAttackShakeInfo;
    std::shared_ptr<IKWeaponInfo> thirdPersonWeaponInfo = std::make_shared<IKWeaponInfo>(), firstPersonWeaponInfo = std::make_shared<IKWeaponInfo>();

    std::string getWeaponSystemName();
    void startRecoil(bool isThirdPersonView);
    void setLastTimeMoved();
    void setShotCameraNoise();
    void reloadWeaponFirstPerson();
    void placeMagazineInPlayerHand(ref<transform> magazine, ref<transform> place);
    void checkSniperSightUsedOnWeapon(bool state);
    void placeHolsterPositions(ref<transform> parent);  ///< The places where it hangs move with the body from now on.
};
