#pragma once
#include "blocks/exclusiveChoice.h"
#include "core/behaviours/audioSourceInfo.h"
#include "platform/scene/component.h"

class AINavMesh;
class closeCombatSystem;
class damageInScreen;
class findObjectivesSystem;
class footStepManager;
class grabObjects;
class gravitySystem;
class headBob;
class IKSystem;
class menuPause;
class otherPowers;
class overrideElementControlSystem;
class oxygenSystem;
class playerAbilitiesSystem;
class playerCamera;
class playerController;
class playerWeaponsManager;
class ragdollActivator;
class scannerSystem;
class texture;
class uiRawImage;
class uiText;
class upperBodyRotationSystem;
class usingDevicesSystem;
class vehicleCameraController;

/// What a character does with its hands (its player mode), how it is controlled (its control mode) and its simple named
/// states. Whoever takes a character over, a vehicle or a ragdoll, first brings it back to its plain state here.
/// Events bound in data say what each mode means.
class playerStatesManager : public component {
public:
    struct playerMode {
        std::string nameMode;
        bool modeEnabled = true;
        bool isCurrentState = false;
        event<> activatePlayerModeEvent;
        event<> deactivatePlayerModeEvent;
    };

    struct playerControl {
        std::string Name;
        bool modeEnabled = true;
        bool isCurrentState = false;
        event<> activateControlModeEvent;
        event<> deactivateControlModeEvent;  ///< Each time another mode is chosen.
        ref<texture> modeTexture;
        bool avoidToSetRegularModeWhenActive = false;  ///< The resets leave this mode alone.
    };

    struct playerStateInfo {
        std::string Name;
        bool stateEnabled = true;
        bool stateActive = false;
        event<> eventOnState;
    };

    ref<uiText> currentPlayerModeText;
    ref<menuPause> pauseManager;
    std::vector<shared<playerMode>> playersMode;
    bool useDefaultPlayersMode = false;
    std::string defaultPlayersModeName = "Weapons";
    std::string currentPlayersModeName;
    std::vector<shared<playerControl>> playerControlList;
    std::string defaultControlStateName = "Regular Mode";
    std::string currentControlStateName;
    ref<sceneObject> playerControlModeMenu;
    ref<uiRawImage> currentPlayerControlModeImage;
    std::vector<shared<audioSourceInfo>> audioSourceList;
    bool changeModeByInputEnabled = true;
    bool openPlayerModeMenuEnabled = true;
    bool changeModeEnabled = true;
    bool closeMenuWhenModeSelected = true;
    bool switchBetweenPlayerControlsEnabled = false;  ///< The input goes to the next control mode instead of opening the menu.
    bool canSetRegularModeActive = true;
    bool changePlayerControlEnabled = true;
    bool useBlurUIPanel = true;
    bool menuOpened = false;
    std::vector<shared<playerStateInfo>> playerStateInfoList;

    ref<otherPowers> powersManager;
    ref<grabObjects> grabManager;
    ref<scannerSystem> scannerManager;
    ref<playerController> playerManager;
    ref<playerCamera> playerCameraManager;
    ref<gravitySystem> gravityManager;
    ref<playerWeaponsManager> weaponsManager;
    ref<closeCombatSystem> combatManager;
    ref<IKSystem> IKSystemManager;
    ref<usingDevicesSystem> usingDevicesManager;
    ref<overrideElementControlSystem> overrideElementManager;
    ref<headBob> headBobManager;
    ref<damageInScreen> damageInScreenManager;
    ref<oxygenSystem> mainOxygenSystem;
    ref<playerAbilitiesSystem> mainPlayerAbilitiesSystem;
    ref<ragdollActivator> mainRagdollActivator;  ///< From here on found on the character when empty.
    ref<footStepManager> mainFootStepManager;
    ref<upperBodyRotationSystem> mainUpperBodyRotationSystem;
    ref<findObjectivesSystem> mainFindObjectivesSystem;
    ref<AINavMesh> mainAINavMesh;

    event<> eventToEnableComponents;
    event<> eevntToDisableComponents;
    bool useEventIfSystemDisabled = false;
    event<> eventIfSystemDisabled;
    int currentStateIndex = -1;  ///< The player mode to apply.
    int currentControlIndex = -1;
    bool showElementSettings = false;
    bool originalChangeModeByInputEnabledValue = false;

    // Player modes.
    void setNextPlayerMode();  ///< Applies the mode at `currentStateIndex`; refused with a weapon in hand.

    void updateCurrentPlayerMode() { setNextPlayerMode(); }

    void updateCurrentPlayerModeByName(const std::string& playerModeToCheck);
    void setModeIndex();  ///< On to the next enabled one.
    void setPlayerModeByName(const std::string& modeName);
    void setInitialPlayersModeOnStart(const std::string& newModeName);

    void setInitialPlayersMode(const std::string& newModeName) { setInitialPlayersModeOnStart(newModeName); }

    // Control modes and their menu.
    void setCurrentControlMode(const std::string& controlModeNameToCheck);
    void toogleCurrentControlMode(const std::string& controlModeNameToCheck);
    void setNextPlayerControl();
    void setDefaultControlState();
    void disablePlayerModes();
    void openOrCloseControlMode(bool state);

    void openOrCLoseControlModeMenuFromTouch() { openOrCloseControlMode(!menuOpened); }

    void inputChangeMode();
    void inputChangePlayerControlMode();
    void inputSetNextPlayerControl();

    void setOpenPlayerModeMenuEnabledState(bool state) { openPlayerModeMenuEnabled = state; }

    void setChangeModeByInputEnabledState(bool state) { changeModeByInputEnabled = state; }

    void setOriginalChangeModeByInputEnabledState() { changeModeByInputEnabled = originalChangeModeByInputEnabledValue; }

    void checkEventOnSystemDisabled();

    /// The one way in which a character lets go of whatever it does: menus, a thing in use or driven from afar, its act,
    /// and all modes. Falls and deaths begin with it.
    void letGoOfEverything();

    // Back to the plain state, all of it or step by step.
    void checkPlayerStates() { checkPlayerStates(true, true, true, true, true, true, true, true); }

    void checkPlayerStates(bool disableWeaponsValue, bool disableAimModeValue, bool disableGrabModeValue, bool disableScannerModeValue,
            bool resetAnimatorStateValue, bool disableGravityPowerValue, bool disablePowersValue, bool disablePlayerModesValue);
    void disableWeapons();
    void disableAimMode();
    void disableGrabMode();
    void disableScannerMode();
    void resetAnimatorState();
    void disableGravityPower();
    void disablePowers();

    void setAllControllerComponentsState(bool state);  ///< Everything that moves or controls the character.
    ref<soundSource> getAudioSourceElement(const std::string& name) const;
    void disableVehicleDrivenRemotely();
    void setPlayerStateByName(const std::string& stateName);

    // For tools.
    void setInitialPlayerModeByNameFromEditor(const std::string& modeName);

    void enablePlayerModeByNameFromEditor(const std::string& modeName) { enableOrDisablePlayerModeByNameFromEditor(modeName, true); }

    void disablePlayerModeByNameFromEditor(const std::string& modeName) { enableOrDisablePlayerModeByNameFromEditor(modeName, false); }

    void enableOrDisablePlayerModeByNameFromEditor(const std::string& modeName, bool state);

    void setFirstPersonEditor() {}

    void setThirdPersonEditor() {}

protected:
    void start() override;

private:
    bool playerIsBusy() const;  // driving, at a device or in a menu
    void setVehicleCameraPaused(bool state);

    exclusiveChoice playerModeChoice, controlModeChoice;
    ref<vehicleCameraController> pausedVehicleCamera;
};
