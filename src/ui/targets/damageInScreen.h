#pragma once
#include "platform/scene/component.h"
#include "ui/targets/damageNumberStyle.h"

class camera;
class damageOnScreenInfoSystem;
class worldText;

/// Shows how much health its object loses or gets back: on the screens of all players, or as text in the scene.
class damageInScreen : public component, public damageNumberStyle {
public:
    /// A number in the scene. It is kept and used again.
    struct healthNumber {
        ref<worldText> text;
        ref<sceneObject> textSceneObject;
        bool shown = false, falling = false;
        vector3 targetPosition;  ///< In the parent's frame; for a drifting one its direction, in its own axes.
    };

    bool showScreenInfoEnabled = true;  ///< Becomes false when there is nowhere to show it.
    int damageOnScreenId = -1;
    bool useUIDamageNumber = true;
    bool removeDamageInScreenOnDeath = true;  ///< The players forget it then, until it lives again.
    vector3 iconOffset;                       ///< In the world; characters take it along onto walls.
    std::string mainManagerName = "Damage On Screen Info Manager";
    ref<transform> targetTransform;  ///< What the numbers follow; its own object when empty.
    bool pauseDamageInScreen = false;

    // Numbers in the scene
    float fadeSpeed = 1;  ///< Of the opacity, a second.
    float maxRadiusToInstantiate = 0.3f;
    float textSize = 0.3f;
    bool followCameraRotation = true, useProjectileDirection = false, useRandomDirection = false;
    bool removeWhenFade = false;
    float movementSpeed = 2;                ///< Metres a second.
    ref<sceneObject> damageNumberTemplate;  ///< With a text somewhere in it.
    ref<transform> numbersParent;
    ref<camera> mainCamera;  ///< The one that the game uses just now when empty.
    std::vector<shared<healthNumber>> numbersList;

    void initializeDamageInScreenComponent();
    void showScreenInfo(float amount, bool isDamage, vector3 direction, float healthAmount, float criticalDamageProbability);

    void pauseOrPlayDamageInScreen(bool state) { pauseDamageInScreen = state; }

    void reregister();  ///< Its object has come back to life.

    void setShowScreenInfoEnabledState(bool state) { showScreenInfoEnabled = state; }

    vector3 getRandomDirection() const;

protected:
    void start() override { initializeDamageInScreenComponent(); }

    void frame() override;
    void beforeDrawing() override;
    void switchedOff() override;

private:
    void showInScene(float amount, bool isDamage, vector3 direction);
    shared<healthNumber> acquireNumber();
    void moveNumber(healthNumber&, bool isDamage, vector3 direction);  // starts it
    bool keepMoving(healthNumber&);
    void faceCamera(transform&) const;
    ref<camera> cameraInUse() const;

    ref<damageOnScreenInfoSystem> damageOnScreenInfoManager;
};
