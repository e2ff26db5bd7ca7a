#pragma once
#include "blocks/timestamp.h"
#include "platform/scene/component.h"

class gameManager;
class playerController;
class soundClip;
class soundSource;

/// Shows over a character what state it is in; to players in first person on their screen.
class characterStateIconSystem : public component {
public:
    struct characterStateInfo {
        std::string Name;
        ref<sceneObject> stateIcon;        ///< Over the character; it turns to the camera.
        ref<sceneObject> firstPersonIcon;  ///< On the player's screen; it may be missing.
        bool hideAfterTime = false;
        onlyWith(hideAfterTime) float hideAfterTimeAmount = 0;  ///< Seconds.
        bool useSound = false;
        onlyWith(useSound) ref<soundClip> stateClip;
    };

    bool statesEnabled = true;
    bool useIconsOnlyOnScreen = false;
    std::vector<shared<characterStateInfo>> characterStateInfoList;
    std::string currentCharacterStateName;
    ref<soundSource> mainAudioSource;
    ref<playerController> playerControllerManager;  ///< None on those whom nobody plays.
    ref<transform> mainCameraTransform;             ///< That of the game's main camera when empty.

    void setCharacterStateIcon(const std::string& stateName);
    void disableCharacterStateIcon();
    void checkCharacterStateIconForViewChange();
    void enableOrDisableCharacterIcon(shared<characterStateInfo> characterState, bool state);
    void playSound(ref<soundClip> sound);

protected:
    void start() override;
    void beforeDrawing() override;

private:
    shared<characterStateInfo> currentCharacterState;
    ref<transform> currentCharacterStateIcon;
    ref<gameManager> mainGameManager;  // if no camera is set
    bool hideAfterTime = false;
    timestamp lastTimeHidden;  // despite its name, when the icon was last shown
};
