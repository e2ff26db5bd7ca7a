#pragma once
#include "platform/scene/component.h"

class health;
class worldText;

/// Small letters that rise from a character that was put to sleep.
class sleepingStateIconSystem : public component {
public:
    struct sleepIconInfo {
        ref<transform> iconTransform;
        float spawnTime = 0;
        ref<worldText> meshText;
    };

    float lifeTime = 0;           ///< Seconds of an icon.
    float increaseSizeSpeed = 0;  ///< Added to its scale in a second.
    int maxNumberOfIconsAtTime = 0;
    float spawnRate = 0;               ///< Seconds between two.
    float sleepDuration = 0;           ///< Seconds; the health component knows it.
    float spawnPositionOffset = 0;     ///< Metres above `spawnPosition`.
    vector3 localOffset{0, 0, 0.13f};  ///< Of this object below `parentToAttach`.
    float movementSpeed = 0, verticalSpeed = 0;
    float horizontalMovementAmount = 0, horizontalMovementSpeed = 0;
    bool changeTextColorToDuration = false;  ///< From one colour to the other while it sleeps.
    color startColor, endColor{1, 0, 0, 1};
    bool sleepStateActive = false;
    float transitionColor = 0;   ///< 0 to 1.
    ref<sceneObject> sleepIcon;  ///< A template with a text in it.
    ref<transform> spawnPosition;
    ref<health> healthManager;
    ref<transform> parentToAttach;
    std::vector<shared<sleepIconInfo>> sleepIconList;

    void setSleepState(bool state);
    void stopSleepRoutine();
    void getComponents();
    void updateSleepState();

protected:
    void switchedOff() override;

private:
    routine updateEachStep();
    void spawnDueIcon();
    void animateIcon(sleepIconInfo&) const;
    void removeIcons();
    double lastTimeSpawn = 0;
    ref<transform> mainCameraTransform;
    routineSlot sleepRoutine;
};
