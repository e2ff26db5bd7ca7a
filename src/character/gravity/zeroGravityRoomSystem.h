#pragma once
#include "character/gravity/pendingGravityChanges.h"
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"

class soundClip;
class soundSource;

/// A room whose gravity can be switched between the regular one, none, and one of its own. Its floor is a polygon.
/// Triggers around it report who comes and goes: their events call `checkObjectToAdd` and `checkObjectToRemove`.
class zeroGravityRoomSystem : public component {
public:
    bool roomHasRegularGravity = false, roomHasZeroGravity = false;  ///< Neither: along `gravityDirectionTransform`.
    ref<transform> gravityDirectionTransform;                        ///< Its up is where things are pulled.
    bool useNewGravityOutside = false, outsideHasZeroGravity = false;
    ref<transform> outsideGravityDirectionTransform;
    bool objectsAffectedByGravity = true, charactersAffectedByGravity = true;
    bool changeGravityForceForObjects = false,
         changeGravityForceForCharacters = false;                           ///< Objects: only under the room's own gravity.
    float newGravityForceForObjects = 0, newGravityForceForCharacters = 0;  ///< How strong it is: the sign doesn't count.

    // A push when gravity goes
    bool addForceToObjectsOnZeroGravityState = false;
    float forceAmountToObjectOnZeroGravity = 1;
    ref<transform> forceDirectionToObjectsOnZeroGravity;
    forceMode forceModeToObjectsOnZeroGravity = forceMode::force;
    bool addInitialForceToObjectsOnZeroGravityState = false;  ///< As the scene begins, to those below `objectsInsideParent`.
    float initialForceToObjectsOnZeroGravity = 1, initialForceRadiusToObjectsOnZeroGravity = 10;
    ref<transform> initialForcePositionToObjectsOnZeroGravity;

    std::vector<std::string> nonAffectedObjectsTagList, charactersTagList;
    std::string playerTag = "Player";
    std::vector<ref<transform>> roomPointsList;  ///< The corners of the floor, in order.
    ref<transform> highestPointPoisition, lowestPointPosition;
    bool addObjectsInsideParent = false;
    ref<transform> objectsInsideParent;
    std::vector<ref<sceneObject>> charactersInsideListAtStart;

    bool useSounds = false;
    ref<soundSource> mainAudioSource;
    ref<soundClip> regularGravitySound, zeroGravitySound, customGravitySound;
    bool useSoundsOnCharacters = false;
    ref<soundClip> soundOnEntering, soundOnExiting;
    std::string explanation;
    bool showGizmo = true, useHandleForWaypoints = false;
    vector3 centerGizmoScale{1, 1, 1};
    color roomCenterColor{0.5f, 0.5f, 0.5f}, gizmoLabelColor{1, 1, 1}, linesColor{1, 0.92f, 0.016f};
    ref<transform> roomCenter, roomPointsParent;
    float offsetOnNewRoomPoint = 2;

    /// For the eyes of designers: whether each loose object stands on the floor plan.
    struct objectInfo {
        ref<transform> objectTransform;
        bool isInside = false;
    };

    bool debugModeActive = false, debugModeListActive = false;
    std::vector<objectInfo> objectInfoList;

    vector3 currentGravityDirection;
    std::vector<ref<sceneObject>> objectsInsideList, charactersInsideList;

    void checkObjectToAdd(ref<sceneObject> newObject);

    void addObjectToRoom(ref<sceneObject> newObject) { checkObjectToAdd(newObject); }

    void checkObjectToRemove(ref<sceneObject> leavingObject);
    void setObjectInsideState(ref<sceneObject> newObject);
    void removeObjectFromRoom(ref<sceneObject> leavingObject);
    bool objectInsideRoom(ref<sceneObject> objectToCheck) const;
    bool ContainsPoint(vector2 point) const;
    bool checkInsideFarthestPosition(vector3 position) const;
    static bool FindParentWithTag(ref<sceneObject> childObject, const std::vector<std::string>& tagList);

    void setZeroGravityStateOnRoom();
    void setRegularGravityStateOnRoom();
    void setCustomGravityStateOnRoom();
    void setCustomGravityStateOnRoom(ref<transform> newGravityDirectionTransform);

    void setOriginalGravityDirectionStateOnRoom() { setCustomGravityStateOnRoom(gravityDirectionTransform); }

    void updateObjectsAndCharactersGravityInsideRoom();
    void setCharactersGravityStateOnRoom(bool hasRegularGravity, bool hasZeroGravity);
    void addForceToObjectsOnZeroGravity();
    void addExplosionForceToObjectsOnZeroGravity();

    void setNewGravityForceValueForObjectsInsideRoom(float newValue) { setGravityForceValueForObjectsInsideRoom(false, newValue); }

    void setOriginalGravityForceValueForObjectsInsideRoom() { setGravityForceValueForObjectsInsideRoom(true, 0); }

    void setGravityForceValueForObjectsInsideRoom(bool setOriginal, float newValue);
    void addObjectsToRoom(ref<transform> parentToCheck);

    void addChildsFromParent(ref<transform> parentToCheck) { addObjectsToRoom(parentToCheck); }

    void playSound(ref<soundClip> clip);

    // Corners are edited in an editor only, never while playing.
    void addRoomPoint() {}

    void addRoomPoint(int) {}

    void removeRoomPoint(int) {}

    void removeAllRoomPoints() {}

    void renameRoomPoints() {}

private:
    void start() override;
    void frame() override;
    void switchedOn() override;
    void switchedOff() override;  // it lets go of all
    void removeIfOutside(sceneObject&);
    void admitOrRelease(sceneObject&);
    void admitCharacter(sceneObject&);
    void changeCharacterGravity(sceneObject&, bool hasRegularGravity, bool hasZeroGravity);
    void releaseCharacter(sceneObject&);
    std::vector<ref<sceneObject>> objectsPresent() const;  // warns of empty entries
    bool isInside(vector3 position) const;

    std::vector<vector2> roomPoints2DList;
    pendingGravityChanges pendingCharacters;
    std::vector<ref<sceneObject>> presentWhileOff;
    bool charactersInsideAtStartAdded = false;
};
