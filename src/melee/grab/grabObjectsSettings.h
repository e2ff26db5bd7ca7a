#pragma once
#include "blocks/interactionTargeting.h"
#include "platform/animation/animator.h"
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"
#include "platform/scene/layers.h"

class camera;
class collider;
class frictionMaterial;
class gravitySystem;
class grabbedObjectMeleeAttackSystem;
class IKSystem;
class lineDrawer;
class otherPowers;
class playerCamera;
class playerController;
class playerInputManager;
class playerStatsSystem;
class playerWeaponsManager;
class shader;
class uiRect;
class uiSlider;
class uiText;
class usingDevicesSystem;

/// One hand on a carried thing.
struct handInfo {
    std::string Name;
    ikGoal IKGoal = ikGoal::rightHand;
    ikHint IKHint = ikHint::rightElbow;
    float currentHandWeight = 0, weightLerpSpeed = 0;
    bool useHand = false;
    ref<transform> handTransform;  ///< What it holds.
    vector3 handPosition;
    rotation handRotation;
    bool useElbow = false;
    ref<transform> elbowTransform;
    vector3 elbowPosition;
    bool useAnimationGrabbingHand = false;
    int grabbingHandID = 0;  ///< How its fingers close.
};

/// What is set for how a character takes, holds, carries and throws things.
struct grabObjectsSettings : interactionTargeting {
    enum class grabMode { powers, realistic };  ///< At a distance, by will; or a plain hold and a push.
    grabMode currentGrabMode = grabMode::powers;
    bool grabObjectsEnabled = false, grabObjectsPhysicallyEnabled = true;
    bool usedByAI = false;
    std::vector<std::string> ableToGrabTags;
    bool canGrabVehicles = true;
    layerMask layer{1};                                ///< What the look meets.
    std::string grabbedObjectTag, grabbedObjectLayer;  ///< What a held thing wears.

    // Held in the air
    /// How far ahead, how far it may fall behind, from how far it comes.
    float holdDistance = 3, maxDistanceHeld = 4, maxDistanceGrab = 10;
    float holdSpeed = 10;  ///< Metres a second for each metre that it is off.
    bool objectCanBeRotated = false;
    float rotationSpeed = 0, rotateSpeed = 0;  ///< Toward the view; by hand.
    bool grabInFixedPosition = false, rotateToCameraInFixedPosition = false, rotateToCameraInFreePosition = false;
    float closestHoldDistanceInFixedPosition = 0;
    bool canUseZoomWhileGrabbed = false;
    float zoomSpeed = 0, maxZoomDistance = 0, minZoomDistance = 0;
    bool pauseCameraMouseWheelWhileObjectGrabbed = false;

    // Thrown. The charge is a force for each kilogram, not a time
    float minTimeToIncreaseThrowForce = 300, increaseThrowForceSpeed = 1500, extraThorwForce = 10, maxThrowForce = 3500;
    forceMode powerForceMode = forceMode::force, realisticForceMode = forceMode::force;
    float throwPower = 0;
    bool useThrowObjectsLayer = true;  ///< To the point under the middle of the view.
    layerMask throwObjectsLayerToCheck = layersCalled("Can Be Hit");
    bool useForceWhenObjectDropped = false, useForceWhenObjectDroppedOnFirstPerson = false, useForceWhenObjectDroppedOnThirdPerson = false;
    float forceWhenObjectDroppedOnFirstPerson = 0, forceWhenObjectDroppedOnThirdPerson = 0;
    bool changeGravityObjectsEnabled = true;  ///< A shot of a power makes it fall where one looks.
    layerMask gravityObjectsLayer{1};
    std::string layerForCustomGravityObject;
    ref<frictionMaterial> highFrictionMaterial;
    ref<lineDrawer> throwArc;  ///< The way that it will take.
    bool launchedObjectsCanMakeNoise = false;
    float minObjectSpeedToActivateNoise = 0;

    // In the hands
    std::vector<shared<handInfo>> handInfoList;
    ref<transform> placeToCarryPhysicalObjectsThirdPerson, placeToCarryPhysicalObjectsFirstPerson, positionToKeepObject;
    float translatePhysicalObjectSpeed = 5;
    ref<transform> grabbedObjectClonnedColliderTransform;  ///< A box of the character that bumps for the thing.

    // Strength
    bool useInfiniteStrength = true;
    float strengthAmount = 0;
    std::string strengthAmountStatName = "Strength";
    ref<playerStatsSystem> playerStatsManager;
    bool showCurrentObjectWeight = false;
    ref<sceneObject> weightPanel;
    ref<uiText> currentObjectWeightText;
    color regularWeightTextColor, tooHeavyWeightTextColor;

    // What could be taken
    bool useObjectToGrabFoundShader = false;              ///< A line around it.
    ref<shader> objectToGrabFoundShader, pickableShader;  ///< The second: one sees through what is held.
    float shaderOutlineWidth = 0;
    color shaderOutlineColor;
    bool enableTransparency = true;
    float alphaTransparency = 0.5f;

    // On the screen
    bool useCursor = true;
    ref<sceneObject> cursor, foundObjectToGrabCursor, grabbedObjectCursor;
    ref<uiRect> cursorRectTransform;
    ref<uiText> keyText, objectNameText;  ///< The second names what lies there, with its weight.
    bool showGrabObjectIconEnabled = false;
    ref<sceneObject> grabObjectIcon, touchButtonIcon;
    ref<uiRect> iconRectTransform;
    std::string grabObjectActionName = "Grab Object", extraTextStartActionKey = "[", extraTextEndActionKey = "]";
    ref<uiSlider> powerSlider;
    bool useGrabbedParticles = false, useLoadThrowParticles = false;
    std::vector<ref<sceneObject>> particles;  ///< Held, charged, thrown, and the smoke between hand and thing.
    ref<transform> grabZoneTransform;

    bool useEventOnCheckIfDropObject = false;
    event<ref<sceneObject>> eventOnCheckIfDropObject;  ///< Others may hold it.
    bool useRemoteEventOnObjectsFound = false;
    std::vector<std::string> remoteEventNameListOnGrabObject, remoteEventNameListOnDropObject;

    ref<playerController> playerControllerManager;
    ref<otherPowers> powersManager;
    ref<playerInputManager> playerInput;
    ref<playerCamera> playerCameraManager;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<playerWeaponsManager> weaponsManager;
    ref<gravitySystem> gravityManager;
    ref<IKSystem> IKManager;
    ref<collider> mainCollider;
    ref<transform> mainCameraTransform;
    ref<camera> mainCamera;
    ref<grabbedObjectMeleeAttackSystem> mainGrabbedObjectMeleeAttackSystem;
};
