#pragma once
#include "ui/targets/damageNumberStyle.h"
#include "ui/targets/targetInfo.h"

class camera;
class canvas;
class damageOnScreenInfoSystem;
class playerCamera;
struct screenPoint;

/// Shows one player how much others lose and get back: numbers that jump up over them and fall.
class playerDamageOnScreenInfoSystem : public component, public damageNumberStyle {
public:
    bool showDamageActive = true;  ///< Becomes false when the scene has no damageOnScreenInfoSystem.
    bool showDamagePaused = false;
    int damageOnScreenId = -1;
    bool placeMarkAboveDamagedTargets = false;
    ref<sceneObject> markImage;

    // How they move, in units of the canvas.
    bool useRandomDirection = false, useProjectileDirection = false;
    float movementSpeed = 100;     ///< A second.
    float movementAmount = 40;     ///< Up.
    float downMovementAmount = 2;  ///< Down, as a multiple of that.
    float maxRadiusToInstantiate = 25;
    bool checkDistanceToTarget = false;  ///< The farther away, the closer they stay to their target.
    float distanceMultiplierAmount = 0;  ///< Units a metre.

    std::string criticalDamageText = "CRITICAL!";
    std::string mainManagerName = "Damage On Screen Info Manager";
    ref<sceneObject> player;
    ref<transform> damageNumberParent;          ///< On the player's canvas.
    ref<sceneObject> damageNumberTargetParent;  ///< Template of a target's place there.
    ref<sceneObject> damageNumberText;          ///< Template of a number.
    ref<camera> mainCamera;                     ///< That of the player's rig when empty.
    ref<playerCamera> mainPlayerCamera;
    std::vector<shared<targetInfo>> targetInfoList;
    int targetInfoListCount = 0;
    ref<damageOnScreenInfoSystem> damageOnScreenInfoManager;

    void addNewTarget(const targetInfo& newTarget);
    void setDamageInfo(int objectID, float amount, bool isDamage, vector3 direction, float healthAmount, float criticalDamageProbability);
    void removeElementFromList(int objectID);
    void removeElementFromListByPlayer(int objectID);  ///< With all players.
    vector2 getRandomDirection() const;

protected:
    void start() override;
    void step() override;
    void frame() override;
    void beforeDrawing() override;
    void switchedOff() override;

private:
    shared<damageNumberInfo> acquireNumber(targetInfo&);
    void createCriticalDamageText(targetInfo& info, vector3 movementDirection);
    void moveNumber(const targetInfo&, damageNumberInfo&, bool isDamage, vector2 direction);  // starts it
    bool advanceNumber(damageNumberInfo&);
    static void hideNumber(damageNumberInfo&);
    screenPoint projectedTarget(const targetInfo&) const;
    void setPanelActive(targetInfo&, bool state);

    ref<canvas> mainCanvas;
};
