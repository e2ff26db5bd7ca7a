#pragma once
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"

class externalControllerBehavior;
class rigidBody;

/// Wind: pushes the bodies that a trigger hands to it, and lifts who glides through it.
class addForceToObjectSystem : public component {
public:
    struct rigidbodyInfo {
        std::string Name;
        bool isPlayer = false, inWind = false;  ///< `inWind`: told to his paraglider.
        ref<sceneObject> mainObject;
        ref<rigidBody> mainRigidbody;
        ref<externalControllerBehavior> mainExternalControllerBehavior;  ///< A player's paraglider.
    };

    std::string playerTag = "Player";
    bool affectToPlayerOnlyOnAIr = false;
    bool affectOnlyOnParagliderActive = false;
    float forceAmountOnParaglider = 0, forceAmountCharacters = 0, forceAmountRegularObjects = 0;
    forceMode forceModeCharacters = forceMode::force, forceModeRegularObjects = forceMode::force;
    std::vector<shared<rigidbodyInfo>> rigidbodyInfoList;
    bool objectsDetected = false;
    ref<transform> forceDirection;  ///< Pushes along its forward axis.
    vector3 forceDirectionForward;
    shared<rigidbodyInfo> currentRigidbodyInfo;

    void addNewObject(ref<sceneObject> newObject);
    void removeObject(ref<sceneObject> objectToRemove);
    void removeAllObjects();

protected:
    void step() override;
    void switchedOn() override;
    void switchedOff() override;

private:
    template <class F>
    void removeWhere(F fits);
    void applyWind(rigidbodyInfo&);
    static void setInWind(rigidbodyInfo&, bool inWind);
};
