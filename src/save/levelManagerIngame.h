#pragma once
#include "platform/scene/component.h"

class saveGameSystem;

/// A way into another scene, and the place where players from there arrive. It works like an address: the scene, and in it
/// the level manager of that number.
class levelManagerIngame : public component {
public:
    int sceneNumberToLoad = 0;                   ///< By build index.
    int levelManagerID = 0;                      ///< Its own number.
    int levelManagerIDToLoad = 0;                ///< Of the one where the player arrives.
    ref<transform> spawPlayerPositionTransform;  ///< Who comes here stands there; its own place when empty.
    bool changeLevelWithDelay = false;
    float delayToChangeLevel = 0.1f;  ///< Seconds.
    bool setPlayerManually = false, searchPlayerByTagIfNotAssigned = true;
    ref<sceneObject> playerToConfigure;
    ref<sceneObject> currentPlayer;  ///< Who travels.
    ref<saveGameSystem> currentSaveGameSystem;

    // For tools
    bool showGizmo = false;
    color gizmoColor{1, 0, 0, 1};
    float gizmoRadius = 0.06f;
    std::string sceneFolderPath, sceneToChangeName = "New Scene", explanation;

    void setCurrentPlayer(ref<sceneObject> player) { currentPlayer = player; }

    void setCurrentPlayerAndActivateChangeOfLevel(ref<sceneObject> player);
    void activateChangeOfLevel();
    void openNextSceneOnEditor();

protected:
    void created() override;
    void frame() override;

    void switchedOff() override { travelRoutine.stop(); }

private:
    bool saveTraveller();
    routine travelAfterDelay();
    routineSlot travelRoutine;
};
