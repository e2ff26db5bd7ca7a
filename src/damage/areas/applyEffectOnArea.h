#pragma once
#include "blocks/occupants.h"
#include "blocks/timestamp.h"
#include "core/eventParameters.h"
#include "platform/scene/component.h"

class playerStatsSystem;

/// A zone that does something to the characters, vehicles and loose things in it: once to each that comes, or again and
/// again. It finds them with its trigger collider, with a sphere, or with both. What it does is up to the classes below;
/// this one hands over each of them by an event, and changes stats.
class applyEffectOnArea : public component {
public:
    struct statInfo {
        std::string Name;
        float amountToAdd = 0;  ///< Below 0 it takes away.
    };

    bool effectEnabled = true;  ///< Off: it cannot be switched on or off.
    bool effectActive = false;
    bool useEffectRate = false;                    ///< Otherwise it acts once on each that comes in.
    onlyWith(useEffectRate) float effectRate = 0;  ///< Seconds from one time to the next.
    float effectAmount = 0;                        ///< Each time.
    bool disableEffectAreaTriggerOnDisableArea = true;
    bool applyValueAtOnce = false;  ///< All at one go, whatever the amount.
    float areaEffectDuration = 0;   ///< Seconds; 0: for good, when it begins by itself.
    bool activateAreaEffectAtStart = false;
    bool applyEffectOnExit = false;
    bool useColliderTriggerForDetection = true;
    bool useOverlapSphereForDetection = false;
    onlyWith(useOverlapSphereForDetection) float overlapSphereRadius = 0;
    ref<transform> overlapCenterPosition;                                    ///< None: the area's own.
    onlyWith(useOverlapSphereForDetection) bool useOverlapOnUpdate = false;  ///< The sphere looks in each frame, not only when switched on.
    bool checkIfObjectHasRigidbody = true;                                   ///< Things that cannot move do not count.
    layerMask layerToAffect;                                                 ///< Who lies on one of these layers or has one of the tags.
    std::vector<std::string> tagToAffectList;
    bool useObjectsToIgnoreList = false;
    std::vector<ref<sceneObject>> objectsToIgnoreList;
    bool showDebugPrint = false;
    std::vector<ref<sceneObject>> detectedObjectList;  ///< Whom it acts on.
    std::vector<ref<playerStatsSystem>> playerStatsSystemList;
    bool useRemoteEventOnObjectsFound = false;
    onlyWith(useRemoteEventOnObjectsFound) std::vector<std::string> removeEventNameList;
    std::vector<shared<statInfo>> statInfoList;
    event<> eventOnEffectActive, eventOnEffectDeactivate;
    bool sendObjectsDetectedOnEvent = false;
    onlyWith(sendObjectsDetectedOnEvent) eventParameters::eventToCallWithSceneObject eventToSendObjectsDetected;
    ref<collider> mainCollider;  ///< The trigger that is switched on and off with the effect.

    void setEffectActiveState(bool state);  ///< Forgets all who are inside and looks anew.

    void toggleEffectActive() { setEffectActiveState(!effectActive); }

    void setEffectActiveStateWithDuration();                        ///< On, and off again after `areaEffectDuration`.
    void setObjectToCheckManually(ref<sceneObject> objectToCheck);  ///< Acts on it wherever it is, each time.
    void removeDetectedObject(ref<sceneObject> objectToRemove);
    void checkObjectsWithOverlap();
    void checkEffectToDetectedObjects();
    void applyEffectOnStats();
    void checkTriggerInfo(ref<collider> col, bool isEnter);

    virtual void applyEffect(ref<sceneObject> objectToAffect);

    virtual void checkApplyEffectOnExit(ref<sceneObject>) {}

protected:
    void start() override;
    void step() override;
    void frame() override;
    void triggerEntered(ref<collider>) override;
    void triggerLeft(ref<collider>) override;
    void switchedOff() override;

    void ignoreUntilReentry(const ref<sceneObject>&);  ///< No longer acts on it; whatever of it comes in next counts as an entry.

    virtual bool canAffect(const ref<sceneObject>&) const { return true; }

    float valueToAdd = 0;  ///< The amount for the one whose turn it is.

private:
    bool passesFilter(sceneObject&) const;
    ref<sceneObject> targetOf(const ref<collider>&) const;
    bool isInside(const ref<sceneObject>&) const;
    void handleEntry(occupants& where, const ref<collider>&);
    void startAffecting(const ref<sceneObject>&);
    void callRemoteEvents(const ref<sceneObject>&) const;
    void handleExits();
    void forgetDetected();
    routine activateForDuration();

    bool objectsInside = false;
    timestamp lastTime;
    occupants triggerOccupants, sphereOccupants;
    /// Whose colliders were switched off or destroyed. They count as inside for one more step: other colliders may replace them.
    std::vector<ref<sceneObject>> staleTargets;
    routineSlot areaDurationRoutine;
    bool activeForDuration = false;
};
