// How several players come into a scene and share its screen.
#include "blocks/named.h"
#include "camera/dynamicSplitScreenSystem.h"
#include "camera/playerCamera.h"
#include "character/locomotion/playerController.h"
#include "core/gameManager.h"
#include "core/playerCharactersManager.h"
#include "core/playerComponentsManager.h"
#include "core/playerStatesManager.h"
#include "input/playerInputManager.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/renderer.h"
#include "platform/scene/layers.h"
#include "platform/ui/canvas.h"
#include "ui/hud/playerHUDManager.h"
#include "ui/menuPause.h"
#include "vehicles/seats/IKDrivingSystem.h"
#include "world/map/mapCreator.h"
#include "world/map/mapSystem.h"

/// The other players are in the scene from its beginning, inactive. Missing ones are copies of the first.
void playerCharactersManager::createOtherPlayers() {
    // This guard lives until the method returns, so it spans both the copying and the switching
    // off of each copy.
    const scene::callbackDeferral asleep;
    // The signed size matters: with currentNumberOfPlayers at 0 the right side is -1 and the loop
    // does not run. With 3 players and one extra already listed, one copy is made.
    while (mainCharacter && std::ssize(extraCharacterList) < currentNumberOfPlayers - 1) {
        const auto player = extraCharacterList.emplace_back(world().copy(mainCharacter, &object()));
        // The copy is already in the list when it gets its name, so the first one, at size 1,
        // becomes "Player 2".
        player->name = "Player " + std::to_string(extraCharacterList.size() + 1);
        player->setActive(false);
    }
    // The pool remembers every extra player, while setNumberOfPlayers() shortens
    // extraCharacterList and refills it from here. Without it, a player who left could not come
    // back.
    extraCharacterPool = extraCharacterList;
}

// Rebuilds playerList from the bodies found in the scene. Each entry is a new playerInfo, so one
// fetched before this call no longer belongs to the list afterwards. With creatingNewPlayers the
// extra players are also lined up beside the first.
void playerCharactersManager::searchPlayersOnTheLevel(bool creatingNewPlayers, bool) {
    // The body is remembered, not the index or the info, because both of those are replaced below.
    const auto controlled = currentPlayeraInfoActive ? currentPlayeraInfoActive->playerControllerSceneObject : nullptr;
    auxPlayerList.clear();
    // The two searches can find the same body. It is kept once, at the place where it was first
    // found.
    const auto addCharacter = [this](const ref<sceneObject>& body) {
        if (body && !contains(auxPlayerList, body)) auxPlayerList.push_back(body);
    };
    for (const auto& player : playerList)  // a body that rides or hangs on something is no longer below its player
        if (player->playerParentSceneObject && player->playerParentSceneObject->isActiveInScene())
            addCharacter(player->playerControllerSceneObject);
    // Newcomers come after the players already known, who thereby keep their order. If the second
    // of three has left, the third moves up and becomes "Player 2".
    for (const auto& controller : object().allBelow<playerController>()) addCharacter(&controller->object());
    playerList.clear();
    currentCharacterPosition = vector3::zero;
    for (const auto& character : auxPlayerList) {
        const auto player = std::make_shared<playerInfo>();
        // Must be read before the push, after which the list is no longer empty.
        const bool isFirst = playerList.empty();
        playerList.push_back(player);
        // More than a label: showBodyToOthers() looks for a layer of this name.
        player->Name = "Player " + std::to_string(playerList.size());
        player->playerControllerSceneObject = character;
        if (const auto parts = player->mainPlayerComponentsManager = character->get<playerComponentsManager>()) {
            player->playerControllerManager = parts->getPlayerController();
            player->playerCameraManager = parts->getPlayerCamera();
            player->playerInput = parts->getPlayerInputManager();
            player->pauseManager = parts->getPauseManager();
            player->mainFriendListManager = parts->getFriendListManager();
            player->mainSaveGameSystem = parts->getSaveGameSystem();
        }
        // This number is provisional; setPlayerID() hands out new ones that leave out players on
        // the keyboard only.
        if (const auto controller = player->playerControllerManager) {
            player->playerCameraSceneObject = controller->getPlayerCameraSceneObject();
            controller->setPlayerID(getPlayerListCount());
        }
        // The parent is found by way of the pause menu's object. A player without a pause manager
        // gets none here, and isIn() in setNumberOfPlayers() then finds him in no list.
        if (player->pauseManager) player->playerParentSceneObject = player->pauseManager->object().parent();
        if (player->playerParentSceneObject) player->playerParentSceneObject->name = player->Name;

        if (isFirst) currentCharacterPosition = character->transform.position();
        if (!creatingNewPlayers || player->playerParentSceneObject == mainCharacter) continue;
        // The position adds up from player to player. With the main character first at x = 10 and
        // an offset of 2, the second stands at 12 and the third at 14.
        currentCharacterPosition += newPlayerPositionOffset;
        character->transform.setPosition(currentCharacterPosition);
        if (player->playerCameraSceneObject) player->playerCameraSceneObject->transform.setPosition(currentCharacterPosition);
    }
    // Finds the remembered body in the new order. A negative result becomes 0, so control falls to
    // the first player when that body is gone.
    currentCharacterToControlIndex =
            std::max(nextIndexWhere(playerList, -1,
                             [&](const auto& player) { return controlled && player->playerControllerSceneObject == controlled; }),
                    0);
    currentPlayeraInfoActive = playerList.empty() ? nullptr : playerList[currentCharacterToControlIndex];
    playerListValue = playerList;
    playerListCount = getPlayerListCount();
}

/// Out of his seat and off the deck that carries him: there he would stay active.
void playerCharactersManager::deactivatePlayer(const playerInfo& player) {
    // The parent must exist, as it is used below without a test. setNumberOfPlayers() sees to
    // that, since isIn() is false for a player without one.
    const ref<sceneObject> body = player.playerControllerSceneObject, playerParent = player.playerParentSceneObject;
    for (const auto& seats : world().all<IKDrivingSystem>()) seats->putOut(body);
    if (player.playerControllerManager) player.playerControllerManager->setPlayerAndCameraParent(nullptr);
    // Body and camera have to be back below the parent before it is switched off, or that would
    // not reach them.
    for (const auto& part : {body, player.playerCameraSceneObject})
        if (part) part->transform.setParent(&playerParent->transform);
    playerParent->setActive(false);
}

// Fits the players in the scene to currentNumberOfPlayers: shortens the list, sends away who is no
// longer in it, wakes who is new, rebuilds playerList and then shares out the input. The order
// counts, as the leaving are found in the old playerList and the joining in the new one.
void playerCharactersManager::setNumberOfPlayers(bool) {
    // The inner limit stops a negative number from turning into a huge unsigned one, the outer
    // keeps the range below inside the pool. Asking for 4 players with 2 in the pool gives 2.
    const auto wantedCount = std::min(extraCharacterPool.size(), static_cast<std::size_t>(std::max(currentNumberOfPlayers - 1, 0)));
    // The test keeps the unsigned subtraction from wrapping around.
    if (extraCharacterList.size() >= wantedCount) logInformation(std::to_string(extraCharacterList.size() - wantedCount), this);
    // It is the front of the pool that stays. With three in the pool and one wanted, the first
    // remains and the other two leave.
    extraCharacterList.assign(extraCharacterPool.begin(), extraCharacterPool.begin() + static_cast<std::ptrdiff_t>(wantedCount));
    const auto isIn = [](const auto& list, const playerInfo& player) {
        return player.playerParentSceneObject && contains(list, player.playerParentSceneObject);
    };
    for (const auto& player : playerList) {
        // Only extras from the pool can be sent away; whoever else is in the list stays.
        if (!isIn(extraCharacterPool, *player) || isIn(extraCharacterList, *player)) continue;
        if (const auto states = partOf(player->playerControllerSceneObject, &playerComponentsManager::mainPlayerStatesManager))
            states->letGoOfEverything();
        deactivatePlayer(*player);
    }
    // Gathered before anyone is woken, because being inactive is what marks a newcomer. The list
    // is needed again after the search to tell whom to place.
    std::vector<ref<sceneObject>> joining;
    for (const auto& player : extraCharacterList)
        if (player && !player->isActive()) joining.push_back(player);
    for (const auto& player : joining) player->setActive(true);
    // At the beginning the search itself lines the players up. Later it must leave those in play
    // where they are, and only the newcomers are placed, by bringIntoGame().
    const auto first = getMainPlayerController();
    const bool isBeginning = !first || !first->playerTransform;
    searchPlayersOnTheLevel(isBeginning, false);
    // Starts at 1, since the first player is the one the others are put beside.
    for (std::size_t i = 1; i < playerList.size() && !isBeginning; ++i)
        if (isIn(joining, *playerList[i])) bringIntoGame(*playerList[i], static_cast<float>(i));
    if (const auto input = world().first<inputManager>()) {  // whoever joins later shares the input, too
        // Filled anew from the current players, so that those who left drop out.
        input->playerInputManagerList.clear();
        for (const auto& player : playerList)
            if (player->playerInput) input->playerInputManagerList.push_back(player->playerInput);
    }
    logInformation("Players configured: " + std::to_string(playerList.size()), this);
}

/// Beside the first player. Who comes back has what he left with.
void playerCharactersManager::bringIntoGame(const playerInfo& player, float playerIndex) {
    const auto game = world().first<gameManager>();
    // An entry for his controller means he has played before: he is only made ready for the move.
    // Otherwise his state is loaded or set up, provided he has a save system.
    if (std::ranges::any_of(saveIDByPlayer, [&](const auto& entry) { return entry.first == player.playerControllerManager; }))
        gameManager::prepareTeleport(player.playerControllerSceneObject);
    else if (game && player.mainSaveGameSystem) game->loadOrInitializePlayer(*player.mainSaveGameSystem);
    // The first player's controller must exist here; the caller makes sure by not coming here at
    // the beginning. With an offset of 2, the player at index 2 is placed 4 away.
    gameManager::placeBeside(player.playerControllerSceneObject, *getMainPlayerController(), newPlayerPositionOffset * playerIndex);
}

void playerCharactersManager::setCameraConfiguration(bool) {
    for (std::size_t i = 0; i < playerList.size(); ++i) {
        playerInfo& player = *playerList[i];
        const auto layout = firstNamed(cameraStatesList, cameraStateNameToUse);
        // The layout must serve the expected number of players and also hold entry i. With 2
        // expected, 3 in the list and 2 entries, the first two get their part of the screen and
        // the third a warning.
        if (layout && static_cast<int>(layout->cameraInfoList.size()) >= std::max(currentNumberOfPlayers, static_cast<int>(i) + 1))
            setUpScreen(player, *layout->cameraInfoList[i]);
        else logWarning("WARNING: Camera state called " + cameraStateNameToUse + " is not assigned", this);
        // The first player's listener is left as it is, the others are turned off.
        if (i > 0 && player.playerCameraManager) player.playerCameraManager->enableOrDisableCameraAudioListener(false);
    }
    logInformation("Player cameras configured", this);
}

/// The others see the body and its movement, also while its player is in first person.
void playerCharactersManager::showBodyToOthers(const playerInfo& player) {
    const auto controller = player.playerControllerManager;
    const int layer = layerIndexNamed(player.Name);
    // Without a layer named after the player, nothing about his body is changed.
    if (layer < 0 || !controller || !controller->characterMeshSceneObject || !player.playerCameraManager) return;
    controller->usingAnimatorInFirstMode = true;
    controller->characterMeshSceneObject->setLayer(layer);
    for (const auto& extraMesh : controller->extraCharacterMeshSceneObject)
        if (extraMesh) extraMesh->setLayerBelow(layer);
    static const color playerColors[] = {
            {0.5f, 0.82f, 0.42f}, {0.72f, 0.56f, 0.9f}, {0.95f, 0.76f, 0.3f}};  // the first one keeps the colour of its material
    // Relies on the player layers following one another. If "Player 1" is layer 20, a body on
    // layer 22 has index 2 and takes the second colour.
    const int playerIndex = layer - layerIndexNamed("Player 1");
    if (const auto skin = controller->characterMeshSceneObject->get<renderer>(); skin && playerIndex >= 1 && playerIndex <= 3)
        skin->setColor(playerColors[playerIndex - 1]);
    player.playerCameraManager->layerOfOwnBody = layer;
}

/// Gives a player a part of the screen, for the cameras and what is drawn over them.
void playerCharactersManager::setUpScreen(playerInfo& player, const cameraInfo& viewport) {
    // A single player has nobody to be shown to, so his body keeps its layer.
    if (playerList.size() > 1) showBodyToOthers(player);
    if (player.playerCameraManager)
        for (const auto& c : player.playerCameraManager->cameraList)
            if (c) c->viewport = {viewport.newX, viewport.newY, viewport.newW, viewport.newH};
    const auto pauseManager = player.pauseManager;
    if (!pauseManager) return;
    // Sizes are fractions of the screen: 1 by 1 is all of it, 0.5 by 1 is half.
    const bool hasSeveralPlayers = playerList.size() > 1, fullScreen = viewport.newW >= 1 && viewport.newH >= 1;
    if (pauseManager->mainCanvasCamera) pauseManager->mainCanvasCamera->object().setActive(hasSeveralPlayers);
    // Makes sure that the loop below reaches at least the main canvas.
    if (pauseManager->canvasInfoList.empty()) pauseManager->addNewCanvasToList(pauseManager->mainCanvas);
    for (const auto& info : pauseManager->canvasInfoList) {
        if (!info->mainCanvas) continue;
        info->mainCanvas->setDrawnBy(pauseManager->mainCanvasCamera);
        info->mainCanvas->setReferenceResolution(hasSeveralPlayers ? splitReferenceResolution : regularReferenceResolution);
        // A canvas is tied to the camera only where the screen is really divided. Several players
        // who each have a 1 by 1 viewport keep the overlay.
        info->mainCanvas->setKind(hasSeveralPlayers && !fullScreen ? canvas::kinds::camera : canvas::kinds::overlay);
    }
    const auto hud = partOf(player.playerControllerSceneObject, &playerComponentsManager::mainPlayerHUDManager);
    const auto hudRect = hud && hud->playerHUD ? hud->playerHUD->get<uiRect>() : nullptr;
    if (!fullScreen || !hudRect || player.playerParentSceneObject == mainCharacter) return;
    hudRect->setPlace(uiRect::places::topRight);  // two who share the whole screen have theirs in two corners
    // The absolute value makes repeated calls harmless: 20 becomes -20 and stays -20.
    hudRect->setAnchoredPosition({-std::fabs(hudRect->anchoredPosition().x), hudRect->anchoredPosition().y});
}

void playerCharactersManager::updateHUD(bool creatingCharactersOnEditor) {
    for (const auto& player : playerList)
        if (player->pauseManager) player->pauseManager->setCanvasInfo(creatingCharactersOnEditor);
    logInformation("Player HUD Updated", this);
}

bool playerCharactersManager::playersHaveOwnInput() const {
    const auto usesKeyboard = [](const auto& player) { return player->playerInput && player->playerInput->useOnlyKeyboard; };
    const auto hasGamepad = [](const auto& player) {
        return player->playerInput && !player->useByAI && !player->playerInput->lacksGamepad();
    };
    // One player on the keyboard only is enough. Otherwise there must be at least two, each with a
    // gamepad and none played by AI.
    return std::ranges::any_of(playerList, usesKeyboard) || (playerList.size() > 1 && std::ranges::all_of(playerList, hasGamepad));
}

/// Each player's input drives his own menus, unless they share it.
void playerCharactersManager::assignMenuInput() {
    menusHaveOwnInput = playersHaveOwnInput();
    for (const auto& player : playerList) {
        const auto& input = player->playerInput;
        if (!input || !player->playerParentSceneObject) continue;
        // -1 stands for shared input and 0 for the keyboard. The 0 is written out because the ID
        // of a keyboard player is merely the count reached so far.
        for (const auto& c : player->playerParentSceneObject->allBelow<canvas>(true))
            c->steeredBy = !menusHaveOwnInput ? -1 : input->useOnlyKeyboard ? 0 : input->getPlayerID();
    }
}

void playerCharactersManager::setPlayerID(bool) {
    int playerID = 0;  // who plays on the keyboard only takes no gamepad's number
    for (const auto& player : playerList) {
        if (!player->playerInput || !player->playerInput->useOnlyKeyboard) ++playerID;
        if (player->playerControllerManager) player->playerControllerManager->setPlayerID(playerID);
        if (player->playerInput) player->playerInput->switchPlayerID(playerID);
    }
    // Has to come after the loop, as it reads the IDs just given.
    assignMenuInput();
    logInformation("Player IDs configured", this);
}

void playerCharactersManager::assignMapSystem(bool creatingCharactersOnEditor) {
    const auto map = world().first<mapCreator>();
    for (const auto& player : playerList) {
        if (!map)
            logWarning(
                    "WARNING: There is no map creator in the scene, make sure to drag and drop the template and configure as you need "
                    "if you want to use the map system",
                    this);
        else if (player->pauseManager)
            map->addNewPlayer(player->pauseManager->object().get<mapSystem>(), player->playerControllerSceneObject,
                    creatingCharactersOnEditor);
    }
    logInformation("Map systems configured", this);
}

// One camera for all, and a split that follows two

void playerCharactersManager::enableOrDisableSingleCameraState(bool state, bool creatingCharactersOnEditor) {
    // Stays empty when the state is turned off, so the cameras are handed an empty list in place
    // of their old targets.
    std::vector<ref<transform>> targets;
    if (state)
        for (const auto& player : playerList)
            if (player->playerControllerSceneObject) targets.push_back(&player->playerControllerSceneObject->transform);
    for (const auto& player : playerList) {
        if (!player->playerCameraManager) continue;
        player->playerCameraManager->setFollowingMultipleTargetsState(state, creatingCharactersOnEditor);
        player->playerCameraManager->setMultipleTargetsToFollowList(targets, creatingCharactersOnEditor);
    }
    logInformation("Single Camera State configured as " + toText(state), this);
}

void playerCharactersManager::enableOrDisableDynamicSplitCameraState(bool state, bool creatingCharactersOnEditor) {
    // The split follows the first two in the list. With fewer it is turned off, whatever state was
    // asked for.
    const bool hasTwoPlayers = playerList.size() > 1;
    if (mainDynamicSplitScreenSystem) {
        if (hasTwoPlayers)
            mainDynamicSplitScreenSystem->setDynamicSplitScreenActiveState(state, playerList[0]->playerControllerSceneObject,
                    playerList[1]->playerControllerSceneObject, creatingCharactersOnEditor);
        else mainDynamicSplitScreenSystem->setDynamicSplitScreenActiveState(false);
    }
    for (std::size_t i = 0; i < (hasTwoPlayers ? 2 : playerList.size()); ++i)
        if (playerList[i]->pauseManager)
            playerList[i]->pauseManager->hold({menuPause::held::dynamicElements}, this,
                    state);  // over a shared view its marks would be misplaced
}

// For tools

void playerCharactersManager::toogleUseOnlyKeyboardGamepad(const std::string& playerName) {
    const auto player = firstNamed(playerList, playerName);
    if (!player) return;
    player->useOnlyKeyboard = !player->useOnlyKeyboard;
    if (player->playerInput) player->playerInput->useOnlyKeyboard = player->useOnlyKeyboard;
    // The switch changes who takes a gamepad's number, so all are numbered again and the menus
    // follow.
    setPlayerID(true);
}

void playerCharactersManager::setExtraCharacterList() {
    extraCharacterList.clear();
    // Stores the parents, not the bodies, to match what createOtherPlayers() puts into this list.
    for (const auto& player : playerList)
        if (player->playerParentSceneObject != mainCharacter) extraCharacterList.push_back(player->playerParentSceneObject);
}

void playerCharactersManager::getCameraStateListString() {
    // Rebuilt in the order of cameraStatesList, so an index into one fits the other.
    cameraStatesListString.clear();
    for (const auto& layout : cameraStatesList) cameraStatesListString.push_back(layout->Name);
}
