#pragma once
#include "platform/scene/component.h"

class animator;
class IKWeaponSystem;

/// How long the parts of a blow with a weapon take.
struct weaponMeleeAttackInfo {
    std::string meleeAttackAnimatorName = "Melee Attack";
    float meleeAttackAnimationDuration = 1, meleeAttackStartDuration = 0.4f, meleeAttackMiddleDuration = 0.3f,
          meleeAttackEndDuration = 0.3f;
};

/// A part that its clips move; it goes back to its place when the rig takes over.
struct weaponMeshPartInfo {
    ref<transform> weaponMeshTransform;
    vector3 originalWeaponMeshPosition;
    rotation originalWeaponMeshRotation;
};

/// Plays the clips of a weapon in first person, in place of the motions of its rig or beside them.
class weaponAnimatorSystem : public component {
public:
    bool weaponAnimatorEnabled = true;
    ref<IKWeaponSystem> mainIKWeaponSystem;
    ref<animator> weaponAnimator;

    std::string idleAnimatorName = "Idle", walkAnimatorName = "Walk", runAnimatorName = "Run", shootAnimatorName = "Shoot",
                shootAimAnimatorName = "Aim Shoot";
    std::string reloadWithAmmoAnimatorName = "Reload With Ammo", reloadWithoutAmmoAnimatorName = "Reload Without Ammo",
                reloadProjectileCloseAnimatorName = "Reload Close";
    std::string drawAnimatorname = "Draw", holsterAnimatorName = "Holster", aimInAnimatorName = "Aim In", aimOutAnimatorName = "Aim Out";
    std::string meleeAttackAnimatorName = "Melee Attack", noAmmoAnimatorName = "No Ammo",
                shootLastProjectileAnimatorName = "Shoot Last Projectile";

    float shootDuration = 0.1f, drawDuration = 0.8f, holsterDuration = 0.8f;
    float reloadWithAmmoDuration = 4.5f, reloadWithoutAmmoDuration = 4.5f;  ///< The first: of each round, when they are loaded one by one.
    float reloadProjectileOpenDuration = 0.5f, reloadProjectileCloseDuration = 0.5f;
    float meleeAttackAnimationDuration = 1, meleeAttackStartDuration = 0.4f, meleeAttackMiddleDuration = 0.3f,
          meleeAttackEndDuration = 0.3f;

    bool useIdleAnimation = true, useWalkAnimation = true, useRunAnimation = true, useAimInAnimation = true, useAimOutAnimation = true;
    bool reloadProjectilesOneByOne = false, useReloadProjectileClose = false, pauseRegularReloadSound = false;
    event<> eventOnReloadProjectileOpen, eventOnReloadProjectileOneByone, eventOnReloadProjectileClose;
    bool checkIfNoAmmoRemain = false;
    bool useMultipleMeleeAttacks = false;
    std::vector<shared<weaponMeleeAttackInfo>> meleeAttackAnimatorNameList;
    ref<transform> mainWeaponMeshParent;
    vector3 weaponMeshOffsetAnimatorFirstPerson;
    std::vector<shared<weaponMeshPartInfo>> weaponMeshPartInfoList;
    bool showDebugPrint = false;

    // What the rig still moves itself
    bool useAimExtraMovement = true, useWalkRunExtraMovement = false;
    bool useAnimationForRecoilWithoutAim = false, useAnimationForRecoilWithAim = false;
    bool useReloadPosition = false;
    ref<transform> reloadPosition;

    void setIdleState(bool state);
    void setWalkState(bool state);
    void setRunState(bool state);
    void setShootState(bool state);
    void setReloadState(bool state);
    void setAimState(bool state);
    void setDrawState(bool state);
    void setHolsterState(bool state);
    void setMeleeAttackState(bool state);
    void setWeaponInFirstPersonStateActiveState(bool state);  ///< The clips have the weapon, or the rig has it back.
    void setMeleeAttackInfo();                                ///< Chooses the next blow.
    float getMeleeAttackStartDuration() const;
    float getMeleeAttackMiddleDuration() const;
    float getMeleeAttackEndDuration() const;

    float getDrawDuration() const { return drawDuration; }

    float getHolsterDuration() const { return holsterDuration; }

    void resetActiveStates();
    void stopAnimatorRoutine();
    void enableOrDisableWeaponAnimator(bool state);  ///< For tools.

private:
    enum class locomotionKind { none, idle, walk, run };
    enum class actionKind { none, shot, reload, meleeAttack, holster };  // while one runs, locomotion waits
    void created() override;
    void switchedOff() override;
    void logState(const char* stateName, bool state) const;
    void play(const std::string& stateName);
    void setLocomotion(locomotionKind which, bool state);
    void startAction(actionKind next, routine newRoutine);

    void stop(actionKind which) {
        if (action == which) stopAnimatorRoutine();
    }

    void resumeAimOrIdle();  // back to the aim or to rest
    routine shootRoutine();
    routine reloadRoutine();
    routine reloadOneByOne();
    routine meleeAttackRoutine();
    locomotionKind locomotion = locomotionKind::none;
    actionKind action = actionKind::none;
    bool aimActive = false, noAmmoActive = false;
    bool aimingPreviously = false;                               // before the reload
    shared<weaponMeleeAttackInfo> currentWeaponMeleeAttackInfo;  // none: its own
    routineSlot animatorRoutine;
};
