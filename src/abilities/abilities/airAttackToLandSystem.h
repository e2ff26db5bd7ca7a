#pragma once
#include "abilities/lastingPower.h"
#include "platform/scene/component.h"

class playerController;

/// A strike from the air: straight down, wherever down is, until the ground is there.
class airAttackToLandSystem : public component, public lastingPower {
public:
    float downForceAmount = 5;  ///< Metres a second, more with each physics step.
    layerMask raycastLayermask{1};
    float minDistanceToDetectGround = 0;
    bool attackLandingInProcess = false;
    event<> eventOnStartAttack, eventOnEndAttack;
    ref<playerController> mainPlayerController;
    ref<transform> playerTransform;

    void activateAirAttackToLand();

    void stopActivateAirAttackToLandRoutine() { attackRoutine.stop(); }

    void letGo() override { stopActivateAirAttackToLandRoutine(); }

    bool movesBody() const override { return true; }

protected:
    void start() override;

private:
    bool isNearGround() const;
    bool leadsNowhere() const;
    routine plunge();
    routineSlot attackRoutine;
};
