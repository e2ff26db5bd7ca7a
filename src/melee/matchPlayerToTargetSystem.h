#pragma once
#include "platform/scene/sceneObject.h"

class camera;
class playerCamera;
class playerController;
class playerInputManager;

/// Brings a character up to whom it strikes, and turns it there, so that blows arrive. Whoever strikes asks for it.
class matchPlayerToTargetSystem : public component {
public:
    float matchSpeed = 10;     ///< Metres a second.
    float positionOffset = 0;  ///< How far before the target it stops, unless the blow says so.
    bool ignoreCustomPositionOffset = false;
    bool useDistancePercentageAsOffset = false;
    float positionOffsetPercentage = 0;  ///< A share of the way, then.
    float minDistanceToMatchPosition = 0, maxDistanceToMatchPosition = 0;
    float minAngleToMatchRotation = 0, maxAngleToMatchRotation = 0;
    bool adjustRotationEvenIfNotMoved = false;  ///< To those who are so far away:
    float minDistanceToMatchRotation = 0, maxDistanceToMatchRotation = 0;
    bool useMaxDistanceToCameraCenter = false;            ///< Only those near the middle of the view.
    float maxDistanceToCameraCenter = 0;                  ///< In pixels of a screen 720 high, so that it means the same on each.
    bool useMoveInputAsDirectionToClosestTarget = false;  ///< Whoever is where the keys point.
    bool forgivesHands = false;  ///< Also finds foes close by behind the camera, and prefers whom one looks at to the nearest.
    bool movementActive = false;
    std::vector<ref<transform>> charactersAround;
    ref<transform> playerTransform;
    ref<transform> debugTargetToMatchTransform;  ///< Always this one.
    ref<camera> mainCamera;
    ref<playerCamera> mainPlayerCamera;
    ref<playerController> mainPlayerController;
    ref<playerInputManager> mainPlayerInputManager;
    bool matchPositionPaused = false;

    void activateMatchPosition(float customOffset);
    void activateMatchPosition(ref<transform> targetToUse, float customOffset);
    void turnToFoes();  ///< He stays where he is, and turns until `stopMovement`: a guard covers whom he faces.
    void stopMovement();

    bool hasTarget() { return chooseTarget() != nullptr; }  ///< Somebody to fight stands before him.

    void addCharacterAround(ref<transform> newCharacter);

    void removeCharacterAround(ref<transform> newCharacter) { std::erase(charactersAround, newCharacter); }

    /// As a trigger hands it over.
    void addCharacterAround(ref<sceneObject> newCharacter) {
        if (newCharacter) addCharacterAround(ref<transform>(&newCharacter->transform));
    }

    void removeCharacterAround(ref<sceneObject> newCharacter) {
        if (newCharacter) removeCharacterAround(ref<transform>(&newCharacter->transform));
    }

    void setMatchPositionPausedState(bool state) { matchPositionPaused = state; }

    routine activateMatchPositionRoutine(ref<transform> targetToUse, float customOffset);

protected:
    void switchedOff() override { stopMovement(); }

private:
    transform& characterTransform() const;
    ref<transform> chooseTarget();
    vector3 inputDirection() const;
    vector3 lookDirection() const;
    float angleFromView(vector3 position) const;
    vector3 guardDirection();
    routine turnToFoesRoutine();
    bool isNearScreenCenter(vector3 position) const;
    float freeDistance(vector3 movement, const ref<transform>& target) const;
    routineSlot moveRoutine;
};
