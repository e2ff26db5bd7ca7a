#pragma once
#include "platform/scene/component.h"

/// Saves and loads the game of one player.
class saveGameSystem : public component {
public:
    /// One save slot.
    struct saveStationInfo {
        int saveNumber = 0;
        int id = 0;
        int saveStationScene = 0;              ///< By build index.
        float saveStationPositionX = 0, saveStationPositionY = 0, saveStationPositionZ = 0;
        float saveStationRotationX = 0, saveStationRotationY = 0, saveStationRotationZ = 0;
        bool usePlayerCameraOrientation = false;
        float playerCameraRotationX = 0, playerCameraRotationY = 0, playerCameraRotationZ = 0;
        float playerCameraPivotRotationX = 0;
        bool useRaycastToPlacePlayer = false;
        bool savingGameToChangeScene = false;
        int checkpointID = 0;                  ///< Of the level manager where the player arrives.
        bool isPlayerDriving = false;
        std::string currentVehicleName;
    };

    void reloadLastCheckpoint();
    void checkGameInfoToLoad(int slot, const std::string& saveFolderPath, const std::string& fileSuffix);
    void checkComponentsToInitialize();
    void saveGameInfoFromEditor(int slot, const std::string& infoTypeName, const std::string& fileSuffix);
    void saveGameWhenReturningHomeMenu();
};
