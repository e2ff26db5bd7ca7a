#pragma once
#include "platform/scene/component.h"

class playerNavMeshSystem;

/// Something that a player in point-and-click mode can click on.
class pointAndClickElement : public component {
public:
    enum class typeOfObject { device, vehicle, friend_, enemy };

    bool elementEnabled = true;
    typeOfObject elementType = typeOfObject::device;
    bool useOnOffDeviceState = false;  ///< Used until cancelled.
    bool isPickup = false;             ///< Removed after use.
    bool activePanelAfterStopUse = false, disablePanelAfterUse = false;
    bool followObjectToUsePosition = false;
    bool useFrontRearPositionForNavMesh = false;  ///< The nearer side is used.
    bool useCustomElementMinDistance = false;
    float customElementMinDistance = 0;
    bool useCustomElementName = false;
    std::string customElementName;
    bool useElementTextInfo = false;
    std::string elementTextInfo;
    bool usingElement = false;
    event<> activateElementEvent, deactivateElementEvent;
    bool showGizmo = false;
    color gizmoLabelColor{0, 1, 0, 1}, gizmoColor{1, 1, 1, 1};
    float gizmoRadius = 0.3f;
    ref<sceneObject> objectToUse;
    ref<transform> positionForNavMesh, frontPositionForNavMesh, rearPositionForNavMesh;
    ref<transform> objectToFollow;
    ref<collider> mainCollider;
    ref<playerNavMeshSystem> currentPlayerNavMeshSystem;  ///< The last player here.
    bool elementInstantiated = false;
    bool useEventsOnHover = false;
    event<> eventOnHoverOn, eventOnHoverOff;
    bool hovervingPointAndClickElement = false;

    bool isDevice() const { return elementType == typeOfObject::device; }

    bool isFriend() const { return elementType == typeOfObject::friend_; }

    bool isEnemy() const { return elementType == typeOfObject::enemy; }

    ref<sceneObject> getElementToUse() const { return objectToUse; }

    std::string getPointAndClickElementTextInfo() const { return elementTextInfo; }

    ref<transform> getPositionForNavMesh(vector3 playerPosition) const;
    void setElementEnabledState(bool state);
    void usePointAndClickElement();
    void setHoveringPointAndClickElementState(bool state);

    void setCurrentPlayerNavMeshSystem(ref<playerNavMeshSystem> newPlayerNavMeshSystem) {
        currentPlayerNavMeshSystem = newPlayerNavMeshSystem;
    }

    bool checkIfRemove() const { return isPickup; }

    void removeElement();

protected:
    void start() override;
    void frame() override;
};
