#include "core/playerCharactersManager.h"
#include "blocks/named.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "input/playerInputManager.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/brain/friendListManager.h"
#include "platform/storage/preferences.h"
#include "save/saveGameSystem.h"
#include "ui/menuPause.h"

std::vector<shared<playerCharactersManager::playerInfo>> playerCharactersManager::playerListValue;
int playerCharactersManager::playerListCount = 0;

void playerCharactersManager::created() { configurePlayers(); }

void playerCharactersManager::configurePlayers() {
    if (std::exchange(playersConfigured, true)) return;
    const bool wasMultiplayer = gamePreferences().integer("players") > 1;
    gamePreferences().remove("players");
    if (configureLocalMultiplayerCharactersOnAwake) {
        currentNumberOfPlayers = numberOfPlayersOnAwake;
        cameraStateNameToUse = cameraStateNameOnAwake;
    }
    createOtherPlayers();
    if (searchPlayersAtStart) searchPlayersOnTheLevel(false, false);
    if (playerList.empty()) logWarning("a scene needs at least one player", this);
    else currentPlayeraInfoActive = playerList.front();
    if (configureLocalMultiplayerCharactersOnAwake || (wasMultiplayer && currentNumberOfPlayers > 1)) {
        setNumberOfPlayers(false);
        setCameraConfiguration(false);
        updateHUD(false);
        setPlayerID(false);
        assignMapSystem(false);
        if (mainDynamicSplitScreenSystem) {
            enableOrDisableSingleCameraState(true, false);
            enableOrDisableDynamicSplitCameraState(true, false);
        }
    }
    playerListValue = playerList;
    playerListCount = getPlayerListCount();
}

void playerCharactersManager::frame() {
    if (menusHaveOwnInput != playersHaveOwnInput()) assignMenuInput();  // a gamepad has come or gone
    if (!setCurrentCharacterToControlAndAIAtStart || characterToControlAtStartConfigured || now() <= 0.1f || playerList.size() < 2) return;
    characterToControlAtStartConfigured = true;
    setAsCurrentCharacterToControlByName(std::string(currentCharacterToControlName));
}

// Whom the human controls

/// All parts of a character hear who leads it, those too that hang in a seat or on a lift. Menus close first.
static void broadcastUsedByAI(const playerCharactersManager::playerInfo& player, bool usedByAI) {
    if (player.pauseManager) player.pauseManager->setUsedByAIState(usedByAI);
    std::vector<ref<sceneObject>> notified;
    for (const auto& part : {player.playerParentSceneObject, player.playerControllerSceneObject, player.playerCameraSceneObject}) {
        if (!part || std::any_of(notified.begin(), notified.end(), [&](const auto& t) {
                return t && part->transform.isSameOrBelow(&t->transform);
            }))
            continue;
        part->broadcast("setUsedByAIState", usedByAI);
        notified.push_back(part);
    }
}

void playerCharactersManager::setAsCurrentCharacterToControlByName(const std::string& playerName) {
    const int chosenIndex = indexNamed(playerList, playerName);
    if (chosenIndex < 0) return logWarning("no player is called " + playerName, this);
    const auto players = playerList;
    const auto chosen = players[chosenIndex];
    previousCharacterInfoActive = currentPlayeraInfoActive;
    if (chosen->playerParentSceneObject) chosen->playerParentSceneObject->setActive(true);  // another may stand in his place

    const auto previousCamera = previousCharacterInfoActive ? previousCharacterInfoActive->playerCameraManager : nullptr;
    if (previousCamera && previousCamera->mainCameraTransform && chosen->playerCameraManager)
        chosen->playerCameraManager->setPreviousCharacterControl(previousCharacterInfoActive->playerControllerSceneObject,
                previousCamera->mainCameraTransform->position(), previousCamera->mainCameraTransform->rotation(),
                previousCamera->firstPersonActive);
    for (const auto& player : players) {
        const bool isChosen = player == chosen;
        if (const auto friends = player->mainFriendListManager) friends->removeAllFriends();
        if (player->playerInput) player->playerInput->switchPlayerID(1);
        if (isChosen) {
            currentPlayeraInfoActive = player;
            currentCharacterToControlIndex = chosenIndex;
        }
        broadcastUsedByAI(*player, !isChosen);
        player->useByAI = !isChosen;
        if (const auto friends = player->mainFriendListManager)
            (isChosen ? friends->eventToSetCharacterAsPlayer : friends->eventToSetCharacterAsAI)();
        (isChosen ? player->eventToSetCharacterAsPlayer : player->eventToSetCharacterAsAI)();
    }
    for (const auto& player : players)
        if (player != chosen) makeFollow(*player, chosen->playerControllerSceneObject);
}

void playerCharactersManager::makeFollow(playerInfo& player, ref<sceneObject> partner) {
    const auto brain = player.playerControllerSceneObject ? player.playerControllerSceneObject->getBelow<findObjectivesSystem>() : nullptr;
    if (!brain) return;
    if (brain->partnerFound) brain->removePartner();
    brain->addPlayerAsPartner(partner);
}

void playerCharactersManager::setAsCurrentCharacterToControlBySceneObject(ref<sceneObject> character) {
    for (const auto& player : playerList)
        if (character && player->playerControllerSceneObject == character)
            return setAsCurrentCharacterToControlByName(std::string(player->Name));
}

void playerCharactersManager::setAsCurrentCharacterToControlByPlayerTransform(ref<transform> character) {
    if (character) setAsCurrentCharacterToControlBySceneObject(&character->object());
}

void playerCharactersManager::setNextCharacterToControl() {
    const int next = nextIndexWhere(playerList, currentCharacterToControlIndex, [](const auto& player) {
        const auto& body = player->playerControllerSceneObject;
        return body && body->isActiveInScene() && !applyDamage::checkIfDead(body);
    });
    if (next >= 0 && next != currentCharacterToControlIndex) setAsCurrentCharacterToControlByName(std::string(playerList[next]->Name));
}

/// Of several humans each keeps their own.
void playerCharactersManager::inputSetNextCharacterToControl() {
    if (currentNumberOfPlayers > 1 || now() <= lastTimeCharacterChange + delayTimeToChangeBetweenCharacters) return;
    setNextCharacterToControl();
    lastTimeCharacterChange = now();
}

void playerCharactersManager::setAsCurrentPlayerActive(const std::string& playerName) {
    const auto next = firstNamed(playerList, playerName), current = currentPlayeraInfoActive;
    if (!next || !current) return logWarning("no player is called " + playerName, this);
    if (next == current) return;
    const transform& body = current->playerControllerSceneObject->transform;
    const vector3 position = body.position();
    const rotation facing = body.rotation(), view = current->playerCameraSceneObject->transform.rotation();
    deactivatePlayer(*current);

    currentPlayeraInfoActive = next;
    next->playerControllerSceneObject->transform.setPose(position, facing);
    next->playerCameraSceneObject->transform.setRotation(view);
    next->playerParentSceneObject->setActive(true);
    if (const auto gravity = partOf(next->playerControllerSceneObject, &playerComponentsManager::mainGravitySystem))
        gravity->changeGravityDirectionDirectly(next->playerControllerSceneObject->transform.up(), false);  // they may stand on a wall
    if (next->useByAI) setAsCurrentCharacterToControlByName(playerName);
}

// To each player

void playerCharactersManager::setCharactersManagerPauseState(bool state) {
    for (const auto& player : std::vector(playerList))
        if (!player->useByAI && player->pauseManager && player->pauseManager->gamePaused != state)
            player->pauseManager->setMenuPausedState(state);
}

template <class F>
static void forEachSaveSystem(const std::vector<shared<playerCharactersManager::playerInfo>>& players, F&& call) {
    for (const auto& player : std::vector(players))
        if (player->mainSaveGameSystem) call(*player->mainSaveGameSystem);
}

void playerCharactersManager::checkGameInfoToLoad(int slot, const std::string& saveFolderPath, const std::string& fileSuffix) {
    configurePlayers();
    forEachSaveSystem(playerList, [&](saveGameSystem& s) { s.checkGameInfoToLoad(slot, saveFolderPath, fileSuffix); });
}

void playerCharactersManager::checkComponentsToInitialize() {
    configurePlayers();
    forEachSaveSystem(playerList, [](saveGameSystem& s) { s.checkComponentsToInitialize(); });
}

void playerCharactersManager::saveGameInfoFromEditor(int slot, const std::string& infoTypeName, const std::string& fileSuffix) {
    forEachSaveSystem(playerList, [&](saveGameSystem& s) { s.saveGameInfoFromEditor(slot, infoTypeName, fileSuffix); });
}

/// One saves everybody, at his own place: whom the human controls; of several humans, who came to the last checkpoint.
void playerCharactersManager::saveGameWhenReturningHomeMenu() {
    auto saver = currentPlayeraInfoActive && currentPlayeraInfoActive->mainSaveGameSystem ? currentPlayeraInfoActive
            : playerList.empty()                                                          ? nullptr
                                                                                          : playerList.front();
    for (const auto& player : playerList)
        if (lastAtCheckpoint && !player->useByAI && player->mainSaveGameSystem == lastAtCheckpoint) saver = player;
    if (saver && saver->mainSaveGameSystem) saver->mainSaveGameSystem->saveGameWhenReturningHomeMenu();
}

/// A station may have a list of its own of what is saved of its user. Who has left keeps what he had then.
void playerCharactersManager::saveEverybody(int slot, ref<saveGameSystem> requester) {
    forEachSaveSystem(playerList, [&](saveGameSystem& saveSystem) {
        const bool isUser = requester && requester->playerControllerSceneObject == saveSystem.playerControllerSceneObject;
        (isUser && !requester->saveInfoList.empty() ? *requester : saveSystem).saveParts(slot);
    });
    for (const auto& [controller, savedID] : std::vector(saveIDByPlayer)) {
        const auto saveSystem = controller && !isCharacterInList(&controller->object())
                ? partOf(&controller->object(), &playerComponentsManager::mainSaveGameSystem)
                : nullptr;
        if (saveSystem) saveSystem->saveParts(slot);
    }
}

/// His own number as the scene began, or the next that nobody has: later it changes with who holds the gamepad.
int playerCharactersManager::claimSavedID(const ref<playerController>& controller) {
    if (!controller) return 0;
    for (const auto& [knownController, savedID] : saveIDByPlayer)
        if (knownController == controller) return savedID;
    int savedID = controller->playerID;
    while (std::ranges::any_of(saveIDByPlayer, [&](const auto& taken) { return taken.second == savedID; })) ++savedID;
    saveIDByPlayer.emplace_back(controller, savedID);
    return savedID;
}

// Who is there

bool playerCharactersManager::isCharacterInList(ref<sceneObject> character) const {
    return std::any_of(playerList.begin(), playerList.end(),
            [&](const auto& p) { return character && p->playerControllerSceneObject == character; });
}

bool playerCharactersManager::anyCharacterDead() const {
    return std::any_of(playerList.begin(), playerList.end(),
            [](const auto& p) { return !p->useByAI && applyDamage::checkIfDead(p->playerControllerSceneObject); });
}

ref<playerController> playerCharactersManager::getMainPlayerController() const {
    return playerList.empty() ? nullptr : playerList.front()->playerControllerManager;
}

ref<sceneObject> playerCharactersManager::getMainPlayerSceneObject() const {
    return playerList.empty() ? nullptr : playerList.front()->playerControllerSceneObject;
}

ref<menuPause> playerCharactersManager::getPauseManagerFromPlayerByIndex(int index) const {
    return index >= 0 && index < getPlayerListCount() ? playerList[index]->pauseManager : nullptr;
}

void playerCharactersManager::checkPanelsActiveOnGamepadOrKeyboard(bool checkKeyboard, int playerID) {
    for (const auto& player : playerListValue)
        if (!player->useByAI && player->playerInput && player->playerInput->getPlayerID() == playerID)
            return player->playerInput->checkPanelsActiveOnGamepadOrKeyboard(checkKeyboard);
    const auto onlyPlayer = world().first<playerCharactersManager>() ? nullptr : MVX_Utils::findMainPlayerOnScene();
    if (const auto input = partOf(onlyPlayer, &playerComponentsManager::mainPlayerInputManager))
        input->checkPanelsActiveOnGamepadOrKeyboard(checkKeyboard);
}
