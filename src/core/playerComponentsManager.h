/*
 * Keeps links to the parts of a character, so that code which holds just the character's object
 * can reach its controller, camera, input, menus and the rest. Data goes one way: the links are
 * filled from outside and read through const getters that hand out the link itself, or through
 * partOf(), which takes the object and the wanted member and copes with a missing object, registry
 * or part in one step. The getters check nothing, so an empty link comes out empty and the caller
 * has to test it.
 */
#pragma once
#include "platform/scene/component.h"

// Names alone are enough for the links below, so this header pulls in none of the parts. Code that
// calls something on a part must include that part's own header.
class cameraCaptureSystem;
class characterFactionManager;
class characterPropertiesSystem;
class climbLedgeSystem;
class currencySystem;
class damageHitReactionSystem;
class damageInScreen;
class damageScreenSystem;
class dialogSystem;
class examineObjectSystemPlayerManagement;
class externalControllerBehavior;
class flySystem;
class footStepManager;
class friendListManager;
class grabbedObjectMeleeAttackSystem;
class grabObjects;
class grapplingHookTargetsSystem;
class gravitySystem;
class headBob;
class headTrack;
class health;
class hideCharacterFixedPlaceSystemPlayerManagement;
class IKSystem;
class inventoryBankUISystem;
class inventoryManager;
class inventoryWeightManager;
class jetpackSystem;
class mapSystem;
class meleeWeaponsGrabbedManager;
class menuPause;
class MVXConditionSystem;
class objectiveLogSystem;
class objectiveStationUISystem;
class otherPowers;
class overrideElementControlSystem;
class oxygenSystem;
class padlockSystemPlayerManagement;
class paragliderSystem;
class pickUpsScreenInfo;
class playerAbilitiesSystem;
class playerActionSystem;
class playerCamera;
class playerController;
class playerExperienceSystem;
class playerHUDManager;
class playerInfoPanelOnScreenSystem;
class playerInputManager;
class playerLadderSystem;
class playerOptionsEditorSystem;
class playerScreenObjectivesSystem;
class playerSkillsSystem;
class playerStatesManager;
class playerStatsSystem;
class playerTutorialSystem;
class playerWeaponsManager;
class projectilesOnCharacterBodyManager;
class puzzleSystemPlayerManagement;
class ragdollActivator;
class remoteEventSystem;
class remotePlayerNavmeshOverride;
class saveGameSystem;
class setTransparentSurfaces;
class showGameInfoHud;
class staminaSystem;
class travelStationUISystem;
class usingDevicesSystem;
class vendorUISystem;
class weaponsAttachmentUIManager;

/// The parts of one character, on the object that carries its controller. Whoever has a character finds the rest of it
/// here. Any part may be missing; scene and template data set them, nothing else does.
class playerComponentsManager : public component {
public:
    // The links are public members because partOf() picks one by a pointer to member. They also
    // feed describeStrayPart(), which walks the reference fields of this class: a new link takes
    // part in that check without further code. searchPlayersOnTheLevel() copies this one into
    // playerInfo, and without it the player gets no ID and no camera object there.
    ref<playerController> mainPlayerController;
    ref<inventoryManager> mainInventoryManager;
    // Where this is empty, the player is left out of the shared input list. In a group without a
    // keyboard-only player, one such gap is enough for playersHaveOwnInput() to say no, and all
    // menus are then steered together.
    ref<playerInputManager> mainPlayerInputManager;
    ref<playerWeaponsManager> mainPlayerWeaponsManager;
    ref<usingDevicesSystem> mainUsingDevicesSystem;
    ref<footStepManager> mainFootStepManager;
    ref<headTrack> mainHeadTrack;
    ref<otherPowers> mainOtherPowers;
    ref<gravitySystem> mainGravitySystem;
    ref<grabObjects> mainGrabObjects;
    ref<IKSystem> mainIKSystem;
    // Used when a player leaves the game: he lets go of everything through it before he is
    // switched off. If it is empty, that step is passed over and he leaves all the same.
    ref<playerStatesManager> mainPlayerStatesManager;
    // An object above the character may have a health of its own. describeStrayPart() therefore
    // skips a parent that carries a collider and reports a second health only on the character's
    // object or on a parent without one.
    ref<health> mainHealth;
    ref<characterFactionManager> mainCharacterFactionManager;
    ref<playerInfoPanelOnScreenSystem> mainPlayerInfoPanelOnScreenSystem;
    ref<ragdollActivator> mainRagdollActivator;
    ref<playerActionSystem> mainPlayerActionSystem;
    ref<remoteEventSystem> mainRemoteEventSystem;
    ref<damageHitReactionSystem> mainDamageHitReactionSystem;
    ref<characterPropertiesSystem> mainCharacterPropertiesSystem;
    ref<MVXConditionSystem> mainMVXConditionSystem;
    // Its camera list receives the player's part of the screen. Without it showBodyToOthers()
    // changes nothing either, since the layer of the body has to be told to this camera.
    ref<playerCamera> mainPlayerCamera;
    ref<headBob> mainHeadBob;
    ref<playerExperienceSystem> mainPlayerExperienceSystem;
    ref<currencySystem> mainCurrencySystem;
    ref<inventoryBankUISystem> mainInventoryBankUISystem;
    ref<vendorUISystem> mainVendorUISystem;
    // setUpScreen() reads this through partOf() to move the display of an extra player to the
    // right corner when the whole screen is shared.
    ref<playerHUDManager> mainPlayerHUDManager;
    ref<staminaSystem> mainStaminaSystem;
    ref<oxygenSystem> mainOxygenSystem;
    ref<playerStatsSystem> mainPlayerStatsSystem;
    ref<playerSkillsSystem> mainPlayerSkillsSystem;
    ref<inventoryWeightManager> mainInventoryWeightManager;
    ref<playerAbilitiesSystem> mainPlayerAbilitiesSystem;
    // Needed for a player who joins for the first time, because his state is loaded or set up
    // through it. A player who comes back does without.
    ref<saveGameSystem> mainSaveGameSystem;
    // assignMapSystem() does not read this link; it takes the map system from the pause manager's
    // object. The two agree only if the scene data puts the same part in both places.
    ref<mapSystem> mainMapSystem;
    // More hangs on this link than the menu: the player's parent object is found as the parent of
    // the object that carries it. If it is empty, the player cannot be taken out by
    // setNumberOfPlayers() and his canvases are not set up.
    ref<menuPause> mainPauseManager;
    // The name lacks the "main" of its neighbours, which matters to whoever writes a pointer to
    // this member for partOf().
    ref<showGameInfoHud> gameInfoHudManager;
    ref<objectiveStationUISystem> mainObjectiveStationUISystem;
    ref<objectiveLogSystem> mainObjectiveLogSystem;
    ref<playerTutorialSystem> mainPlayerTutorialSystem;
    ref<playerScreenObjectivesSystem> mainPlayerScreenObjectivesSystem;
    ref<playerLadderSystem> mainPlayerLadderSystem;
    ref<pickUpsScreenInfo> mainPickUpsScreenInfo;
    ref<friendListManager> mainFriendListManager;
    ref<overrideElementControlSystem> mainOverrideElementControlSystem;
    ref<travelStationUISystem> mainTravelStationUISystem;
    ref<playerOptionsEditorSystem> mainPlayerOptionsEditorSystem;
    ref<grabbedObjectMeleeAttackSystem> mainGrabbedObjectMeleeAttackSystem;
    ref<meleeWeaponsGrabbedManager> mainMeleeWeaponsGrabbedManager;
    ref<remotePlayerNavmeshOverride> mainRemotePlayerNavmeshOverride;
    ref<jetpackSystem> mainJetpackSystem;
    ref<flySystem> mainFlySystem;
    ref<hideCharacterFixedPlaceSystemPlayerManagement> mainHideCharacterFixedPlaceSystemPlayerManagement;
    ref<examineObjectSystemPlayerManagement> mainExamineObjectSystemPlayerManagement;
    ref<puzzleSystemPlayerManagement> mainPuzzleSystemPlayerManagement;
    ref<padlockSystemPlayerManagement> mainPadlockSystemPlayerManagement;
    ref<grapplingHookTargetsSystem> mainGrapplingHookTargetsSystem;
    ref<setTransparentSurfaces> mainSetTransparentSurfaces;
    ref<weaponsAttachmentUIManager> mainWeaponsAttachmentUIManager;
    ref<climbLedgeSystem> mainClimbLedgeSystem;
    ref<damageInScreen> mainDamageInScreen;
    ref<damageScreenSystem> mainDamageScreenSystem;
    ref<dialogSystem> mainDialogSystem;
    ref<projectilesOnCharacterBodyManager> mainProjectilesOnCharacterBodyManager;
    ref<paragliderSystem> mainParagliderSystem;
    ref<cameraCaptureSystem> mainCameraCaptureSystem;
    // This link and the next have the same type, so the type alone does not tell them apart; only
    // the member does. The check for stray parts compares exact type names, so a part whose own
    // type has another name than externalControllerBehavior is not matched with either.
    ref<externalControllerBehavior> wallRunningExternalControllerBehavior;
    ref<externalControllerBehavior> swimExternalControllerBehavior;

    // Like the getters after it, this returns the link by value. Assigning to the result changes
    // the caller's copy and leaves the registry as it was.
    ref<playerController> getPlayerController() const { return mainPlayerController; }

    ref<inventoryManager> getInventoryManager() const { return mainInventoryManager; }

    // The result goes into playerInfo, and from there into the list that the scene's inputManager
    // works with.
    ref<playerInputManager> getPlayerInputManager() const { return mainPlayerInputManager; }

    ref<playerWeaponsManager> getPlayerWeaponsManager() const { return mainPlayerWeaponsManager; }

    ref<usingDevicesSystem> getUsingDevicesSystem() const { return mainUsingDevicesSystem; }

    ref<footStepManager> getFootStepManager() const { return mainFootStepManager; }

    ref<headTrack> getHeadTrack() const { return mainHeadTrack; }

    ref<otherPowers> getOtherPowers() const { return mainOtherPowers; }

    ref<gravitySystem> getGravitySystem() const { return mainGravitySystem; }

    ref<grabObjects> getGrabObjects() const { return mainGrabObjects; }

    ref<IKSystem> getIKSystem() const { return mainIKSystem; }

    ref<playerStatesManager> getPlayerStatesManager() const { return mainPlayerStatesManager; }

    ref<health> getHealth() const { return mainHealth; }

    ref<characterFactionManager> getCharacterFactionManager() const { return mainCharacterFactionManager; }

    ref<playerInfoPanelOnScreenSystem> getPlayerInfoPanelOnScreenSystem() const { return mainPlayerInfoPanelOnScreenSystem; }

    ref<ragdollActivator> getRagdollActivator() const { return mainRagdollActivator; }

    ref<playerActionSystem> getPlayerActionSystem() const { return mainPlayerActionSystem; }

    ref<remoteEventSystem> getRemoteEventSystem() const { return mainRemoteEventSystem; }

    ref<damageHitReactionSystem> getDamageHitReactionSystem() const { return mainDamageHitReactionSystem; }

    ref<characterPropertiesSystem> getCharacterPropertiesSystem() const { return mainCharacterPropertiesSystem; }

    ref<MVXConditionSystem> getMVXConditionSystem() const { return mainMVXConditionSystem; }

    // Gives the camera's component. The object that is moved along with a new player comes from
    // the controller instead, by getPlayerCameraSceneObject().
    ref<playerCamera> getPlayerCamera() const { return mainPlayerCamera; }

    ref<headBob> getHeadBob() const { return mainHeadBob; }

    ref<playerExperienceSystem> getPlayerExperienceSystem() const { return mainPlayerExperienceSystem; }

    ref<currencySystem> getCurrencySystem() const { return mainCurrencySystem; }

    ref<inventoryBankUISystem> getInventoryBankUISystem() const { return mainInventoryBankUISystem; }

    ref<vendorUISystem> getVendorUISystem() const { return mainVendorUISystem; }

    ref<playerHUDManager> getPlayerHUDManager() const { return mainPlayerHUDManager; }

    ref<staminaSystem> getStaminaSystem() const { return mainStaminaSystem; }

    ref<oxygenSystem> getOxygenSystem() const { return mainOxygenSystem; }

    ref<playerStatsSystem> getPlayerStatsSystem() const { return mainPlayerStatsSystem; }

    ref<playerSkillsSystem> getPlayerSkillsSystem() const { return mainPlayerSkillsSystem; }

    ref<inventoryWeightManager> getInventoryWeightManager() const { return mainInventoryWeightManager; }

    ref<playerAbilitiesSystem> getPlayerAbilitiesSystem() const { return mainPlayerAbilitiesSystem; }

    // bringIntoGame() tests the copy of this link in playerInfo before it loads anything, so an
    // empty one skips the loading but not the placing.
    ref<saveGameSystem> getSaveGameSystem() const { return mainSaveGameSystem; }

    ref<mapSystem> getMapSystem() const { return mainMapSystem; }

    // searchPlayersOnTheLevel() must have this result before it can look for the player's parent,
    // which is why it reads the registry first.
    ref<menuPause> getPauseManager() const { return mainPauseManager; }

    // Follows the name of its field, which has no "main" either.
    ref<showGameInfoHud> getGameInfoHudManager() const { return gameInfoHudManager; }

    ref<objectiveStationUISystem> getObjectiveStationUISystem() const { return mainObjectiveStationUISystem; }

    ref<objectiveLogSystem> getObjectiveLogSystem() const { return mainObjectiveLogSystem; }

    ref<playerTutorialSystem> getPlayerTutorialSystem() const { return mainPlayerTutorialSystem; }

    ref<playerScreenObjectivesSystem> getPlayerScreenObjectivesSystem() const { return mainPlayerScreenObjectivesSystem; }

    ref<playerLadderSystem> getPlayerLadderSystem() const { return mainPlayerLadderSystem; }

    ref<pickUpsScreenInfo> getPickUpsScreenInfo() const { return mainPickUpsScreenInfo; }

    // Copied into playerInfo together with the controller, camera, input, pause menu and save
    // system; the remaining parts are fetched from here when needed.
    ref<friendListManager> getFriendListManager() const { return mainFriendListManager; }

    ref<overrideElementControlSystem> getOverrideElementControlSystem() const { return mainOverrideElementControlSystem; }

    ref<travelStationUISystem> getTravelStationUISystem() const { return mainTravelStationUISystem; }

    ref<playerOptionsEditorSystem> getPlayerOptionsEditorSystem() const { return mainPlayerOptionsEditorSystem; }

    ref<grabbedObjectMeleeAttackSystem> getGrabbedObjectMeleeAttackSystem() const { return mainGrabbedObjectMeleeAttackSystem; }

    ref<meleeWeaponsGrabbedManager> getMeleeWeaponsGrabbedManager() const { return mainMeleeWeaponsGrabbedManager; }

    ref<remotePlayerNavmeshOverride> getRemotePlayerNavmeshOverride() const { return mainRemotePlayerNavmeshOverride; }

    ref<jetpackSystem> getJetpackSystem() const { return mainJetpackSystem; }

    ref<flySystem> getFlySystem() const { return mainFlySystem; }

    ref<hideCharacterFixedPlaceSystemPlayerManagement> getHideCharacterFixedPlaceSystemPlayerManagement() const {
        return mainHideCharacterFixedPlaceSystemPlayerManagement;
    }

    ref<examineObjectSystemPlayerManagement> getExamineObjectSystemPlayerManagement() const {
        return mainExamineObjectSystemPlayerManagement;
    }

    ref<puzzleSystemPlayerManagement> getPuzzleSystemPlayerManagement() const { return mainPuzzleSystemPlayerManagement; }

    ref<padlockSystemPlayerManagement> getPadlockSystemPlayerManagement() const { return mainPadlockSystemPlayerManagement; }

    ref<grapplingHookTargetsSystem> getGrapplingHookTargetsSystem() const { return mainGrapplingHookTargetsSystem; }

    ref<setTransparentSurfaces> getSetTransparentSurfaces() const { return mainSetTransparentSurfaces; }

    ref<weaponsAttachmentUIManager> getWeaponsAttachmentUIManager() const { return mainWeaponsAttachmentUIManager; }

    ref<climbLedgeSystem> getClimbLedgeSystem() const { return mainClimbLedgeSystem; }

    ref<damageInScreen> getDamageInScreen() const { return mainDamageInScreen; }

    ref<damageScreenSystem> getDamageScreenSystem() const { return mainDamageScreenSystem; }

    // Here the "Main" is part of the getter's name, unlike in the getters around it.
    ref<dialogSystem> getMainDialogSystem() const { return mainDialogSystem; }

    ref<projectilesOnCharacterBodyManager> getProjectilesOnCharacterBodyManager() const { return mainProjectilesOnCharacterBodyManager; }

    ref<paragliderSystem> getParagliderSystem() const { return mainParagliderSystem; }

    ref<cameraCaptureSystem> getCameraCaptureSystem() const { return mainCameraCaptureSystem; }

    // Gives the link for wall running alone. The one for swimming has the same type, so a mix-up
    // of the two would compile.
    ref<externalControllerBehavior> getWallRunningExternalControllerBehavior() const { return wallRunningExternalControllerBehavior; }

    ref<externalControllerBehavior> getSwimExternalControllerBehavior() const { return swimExternalControllerBehavior; }
};

/// One part of a character, or of whatever else has a registry: `partOf(character, &playerComponentsManager::mainHealth)`.
/// Empty when there is no such object, registry or part.
template <class T>
ref<T> partOf(const ref<sceneObject>& character, ref<T> playerComponentsManager::*part) {
    // The object is tested before it is asked for its registry, so an empty reference may be
    // passed. setUpScreen() and setNumberOfPlayers() hand over a player's body without a test of
    // their own.
    const auto registry = character ? character->get<playerComponentsManager>() : nullptr;
    // The member pointer selects the field, and T follows from it:
    // &playerComponentsManager::mainPlayerStatesManager yields a ref<playerStatesManager>. A
    // missing registry and an unset field both give an empty reference, so the caller needs one
    // test but cannot tell the two cases apart.
    return registry ? (*registry).*part : ref<T>();
}
