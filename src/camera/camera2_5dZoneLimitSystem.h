#pragma once
#include "camera/cameraLimitBox.h"
#include "core/replaceParentByBody.h"
#include "platform/scene/component.h"

class playerCamera;

/// Limits how far from this place a camera may follow its player. Also holds in the next
/// fixed view, unless that one sets its own or has `disablePreviousCameraLimitSystem`.
class camera2_5dZoneLimitSystem : public component, public cameraLimitBox {
public:
    bool useCameraLimit = true;
    bool setCameraForwardPosition = false;
    float cameraForwardPosition = 0;  ///< How near the camera is then.
    bool startGameWithThisLimit = false;
    ref<sceneObject> playerForView;
    bool useMultiplePlayers = false;
    std::vector<ref<sceneObject>> playerForViewList;
    ref<sceneObject> currentPlayer;  ///< Whose camera it is to limit.

    void setCurrentPlayer(ref<sceneObject> newPlayer);
    void setCameraLimitOnPlayer();
    void setCameraLimitOnPlayer(ref<sceneObject> newPlayer);

    void setConfigurationToPlayer() { setCameraLimitOnPlayer(); }

protected:
    void dataLoaded() override { replaceParentByBody(playerForView), replaceParentsByBodies(playerForViewList); }

    void start() override;

private:
    ref<playerCamera> playerCameraManager;
};
