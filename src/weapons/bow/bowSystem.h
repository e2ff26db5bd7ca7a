#pragma once
#include "weapons/bow/bowWeaponSystemInfo.h"

class arrowManager;
class bowHolderSystem;
class grabbedObjectMeleeAttackSystem;
class headTrack;
class playerActionSystem;
class playerController;
class projectileSystem;
class upperBodyRotationSystem;

/// Lets a character shoot with the bow in his hand: aim loads it, a pull and the fire button let the arrow go. The held
/// thing and the clips of the actions say when it is drawn, pulled and shot.
class bowSystem : public component {
public:
    int regularBowMovementID = 0, loadedBowMovementID = 0;
    std::string drawBowActionName = "Draw Bow", holsterBowActionName = "Holster Bow";
    std::string loadArrowActionName = "Load Arrow", fireArrowActionName = "Fire Arrow";
    float extraUpperBodyRotation = 90;                       ///< Degrees, while loaded.
    float minTimeToShootArrows = 2, minTimeToAimBow = 1.5f;  ///< Real seconds.
    bool arrowsManagedByInventory = false;
    bool activateBowCollisionWhenAiming = false;
    std::vector<bowWeaponSystemInfo> bowWeaponSystemInfoList;

    // Aiming in the air slows the game down
    bool activateBulletTimeOnAir = false;
    float bulletTimeScale = 0, animationSpeedOnBulletTime = 1;
    bool reduceGravityMultiplerOnBulletTimeOnAir = false;
    float gravityMultiplerOnBulletTimeOnAir = 0;

    bool setNewUpperBodyRotationValues = false;
    float horizontalBendingMultiplier = 1, verticalBendingMultiplier = 1;
    bool showDebugPrint = false;
    event<> eventOnBowEnabled, eventOnBowDisabled, eventOnStartAim, eventOnEndAim, eventOnFireArrow;

    ref<playerActionSystem> mainPlayerActionSystem;
    ref<playerController> mainPlayerController;
    ref<upperBodyRotationSystem> mainUpperBodyRotationSystem;
    ref<headTrack> mainHeadTrack;
    ref<grabbedObjectMeleeAttackSystem> mainGrabbedObjectMeleeAttackSystem;
    ref<arrowManager> mainArrowManager;
    ref<transform> positionToPlaceArrow, arrowPositionReference;  ///< The hand's place for an arrow, and how one lies there.
    ref<sceneObject> arrowMeshTemplate;

    bool bowActive = false, bowLoadedActive = false, arrowIsFired = false, aimingBowActive = false;
    bool arrowsAvailableToFire = true;
    int currentBowWeaponID = 0;

    void inputSetAimBowState(bool state);
    void inputFireArrow();
    void inputChangeArrowType();
    bool canUseWeaponsInput() const;  ///< Not in a menu, nor at a device.

    void setBowActiveState(bool state);
    void activateLoadBowAction();
    void setPullBowState(bool state);
    void fireCurrentBowWeapon();

    void cancelBowState() { setBowLoadedState(false); }

    void setUsedByAIState(bool state) {
        if (state) cancelBowState();
    }

    /// By a blow, say; the shot itself may stop it, too.
    void loadingWasStopped() {
        if (!arrowIsFired) cancelBowState();
    }

    void setArrowsAvailableToFireState(bool state) { arrowsAvailableToFire = state; }

    void checkBowHolderLoadArrow();
    void checkBowHolderFireArrow();

    void stopCheckIfPlayerOnGroundRoutine() { checOnGrounRoutine.stop(); }

    void setPositionToPlaceArrowActiveState(bool state);
    void setCurrentBowWeaponSystemByID(int id);

    ref<simpleWeaponSystem> getCurrentSimpleWeaponSystem() const { return currentSimpleWeaponSystem; }

protected:
    void switchedOff() override;

private:
    void equipBow();
    void unequipBow();
    void setBowLoadedState(bool state);
    void setAimBowState(bool state);
    void fireLoadedArrow();
    void checkIfArrowsFoundOnInventoryToCancelBowState();
    void checkSpawnArrowInPlayerHand();
    void checkUpperBodyRotationSystemValues(bool state);
    void checkSetExtraRotationRoutine(bool state);
    ref<bowHolderSystem> getCurrentBowHolderSystem();
    void checkBowEventOnStartAim();
    void checkBowEventOnEndAim();
    void checkEventOnCancelBowAction();

    bool usesInventoryArrows() const { return arrowsManagedByInventory && checkArrowsOnInventory && mainArrowManager; }

    bool hasInventoryArrows();
    bool hasArrowToFire();
    void refreshArrowCount();
    void playAction(const std::string& actionName);
    void stopAction(const std::string& actionName);
    void logDebug(const std::string& message) const;
    bowWeaponSystemInfo* currentBowWeaponSystemInfo();
    void startBulletTime();
    void endBulletTime();
    routine easeExtraRotation(float goal);
    routine runBulletTime();

    bool checkArrowsOnInventory = false, aimInputPressedDown = false, bulletTimeOnAirActive = false;
    ref<simpleWeaponSystem> currentSimpleWeaponSystem;
    ref<bowHolderSystem> currentBowHolderSystem;
    ref<sceneObject> arrowMesh;
    double lastTimeShootArrow = 0, lastTimePullBow = 0, lastTimeAimBow = 0;  // real time; 0: not pulled
    float targetRotation = 0;
    int currentMultipleArrowTypeIndex = 0;
    ref<projectileSystem> lastFiredArrow;  // until the pull has changed it
    unsigned arrowLaunchNumber = 0;
    routineSlot changeExtraRotation, checOnGrounRoutine;
};
