#pragma once
#include "devices/lasers/laser.h"
#include "devices/lasers/passThroughBeam.h"
#include "platform/scene/layers.h"

class laserShield;

/// An emitter. A player who has his shield throws its beam on, to where he looks; once that has reached a receiver or a cube,
/// the emitter's connector keeps it there until something crosses either beam. It can hurt what it touches.
class laserDevice : public laser {
public:
    layerMask layer = layersCalled("Can Be Hit");  ///< Bodies are on "Ignore Raycast".
    laserType lasertype = laserType::simple;       ///< Of the beam that is thrown on.
    bool enablePlayerShield = true;
    std::string shieldAbilityName = "Shield";
    ref<sceneObject> laserConnector;  ///< Inactive until it is needed.
    bool assigned = false;            ///< The connector leads it on.
    float damageAmount = 0;           ///< In a fiftieth of a second.
    bool canKillWithOneHit = false;
    bool ignoreShield = false;
    int damageTypeID = -1;
    bool canDamagePlayer = false, canDamageCharacters = false, canDamageVehicles = false, canDamageEverything = false;
    bool sendMessageOnContact = false;
    onlyWith(sendMessageOnContact) event<> contantFunctions;  ///< It has come to something else, at first to the wall where it ends.

    void assignLaser();  ///< A beam thrown on has reached its goal.
    void setAssignLaserState(bool state);
    void disableLaser();  ///< For good. What the connector holds stays.

protected:
    void start() override;
    void frame() override;
    void switchedOff() override;

private:
    void updateShield(const ref<sceneObject>& player, vector3 point);
    void deactivateShield();
    void breakLink();
    void burn(const rayHit& surfaceHit);
    bool canDamage(const ref<sceneObject>& target) const;
    bool laserEnabled = true, forceFieldEnabled = false;
    float rayDistance = 0;  // as far as its connector, while linked
    passThroughBeam ownBeam;
    ref<sceneObject> currentPlayer, lastObjectDetected;  // the first: in the beam now, or when it was linked
    ref<laserShield> currentPlayerShieldSystem;
};
