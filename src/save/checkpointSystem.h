#pragma once
#include "platform/physics/rayHit.h"
#include "platform/scene/component.h"

class checkpointElement;

/// The checkpoints of a scene, and what a player's death does once he has reached one.
class checkpointSystem : public component {
public:
    enum class deathLoadCheckpoint { reloadScene, respawn, none };
    int checkpointSceneID = 0;
    deathLoadCheckpoint deathLoackCheckpointType = deathLoadCheckpoint::reloadScene;
    layerMask layerToRespawn{1};                                ///< The ground onto which he is set down.
    std::vector<ref<transform>> checkPointList;                 ///< The next list's places.
    std::vector<ref<checkpointElement>> checkPoinElementtList;  ///< All that hang below it are added.
    ref<checkpointElement> currentCheckpointElement;            ///< The last one that somebody has reached.
    rayHit hit;

    // For tools
    ref<sceneObject> checkPointTemplate;
    layerMask layerToPlaceNewCheckpoints;
    vector3 checkpointsPositionOffset, triggerScale;
    bool showGizmo = false, useHandleForVertex = false;
    color gizmoLabelColor{0, 0, 0, 1}, handleGizmoColor;
    float gizmoRadius = 0, handleRadius = 0;

    void setCurrentCheckpointElement(ref<transform> checkpoint);

    bool thereIsLasCheckpoint() const { return bool(currentCheckpointElement); }

    void respawnPlayer(ref<sceneObject> player);
    void disableCheckPoint(int checkpointID);  ///< All others work.

    void addNewCheckpoint();
    void removeCheckpoint(int index);
    void removeAllCheckpoints();

protected:
    void dataLoaded() override;
};
