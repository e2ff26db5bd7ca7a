#pragma once
#include "platform/scene/component.h"

class externalShakeListManager;
class headBob;

/// Shakes the view of every player around it, the less the farther away, or of one player. Events call it.
class externalCameraShakeSystem : public component {
public:
    struct shakeTriggeredByActionInfo {
        std::string actionName, shakeName;
        int nameIndex = 0;
        bool useShakeEvent = false;
        event<> eventAtStart, eventAtEnd;
    };

    std::string externalShakeName;  ///< One of the scene's shakes.
    bool shakeUsingDistance = false;
    float minDistanceToShake = 0;      ///< Beyond it nobody is shaken.
    layerMask layer = layerMask::all;  ///< Where players are looked for.
    bool useShakeListTriggeredByActions = false;
    std::vector<shared<shakeTriggeredByActionInfo>> shakeTriggeredByActionList;
    bool useShakeEvent = false;
    event<> eventAtStart, eventAtEnd;
    bool setPlayerManually = false;  ///< Only `currentPlayer` is shaken, wherever he is.
    ref<sceneObject> currentPlayer;
    std::string mainManagerName = "External Shake List Manager";
    bool showGizmo = false;
    color gizmoLabelColor = color::black;
    int nameIndex = 0;
    std::vector<std::string> nameList;
    ref<externalShakeListManager> externalShakeManager;
    ref<headBob> headBobManager;  ///< The last one shaken.
    float distancePercentage = 0;
    bool playerAssignedManually = false;

    void setCameraShake();
    void setCameraShakeByName(const std::string& shakeName);
    void setCameraShakeByAction(const std::string& actionName);
    void setCurrentPlayer(ref<sceneObject> player);
    void setExternalShakeSignal(ref<sceneObject> objectToCall, const std::string& shakeName);
    void getExternalShakeList();  ///< For tools.

private:
    void shakeWithEvents(bool useEvents, const event<>& atStart, const event<>& atEnd, const std::string& shakeName);
    bool currentUseShakeEventValue = false;
    event<> currentEventAtStart, currentEventAtEnd;
};
