/*
 * Makes characters inside a zone invisible to AI, either all the time or only while they crouch.
 * Trigger events keep zoneOccupants and hiddenCharacterInfoList up to date, and frame decides anew
 * for each listed character whether he is hidden. State changes go through setHidden, which keeps
 * the stored flag, the controller and the icon in step. The zone itself is a mesh that is built
 * once, when the component is created, from the corners in vertexPosition; later changes to the
 * corners don't rebuild it.
 */
#include "npc/brain/hideFromEnemiesSystem.h"
#include "character/locomotion/playerController.h"
#include "core/MVX_Triangulator_Utils.h"
#include "core/playerComponentsManager.h"
#include "npc/brain/characterFactionManager.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/rigidBody.h"
#include "platform/scene/layers.h"

// Who is in it

void hideFromEnemiesSystem::checkTriggerInfo(ref<collider> col, bool isEnter) {
    const ref<sceneObject> character = &col->object();
    // The layer matters only on entry, so a character whose layer changes inside the zone can
    // still be removed when he leaves.
    if (!isEnter) {
        if (zoneOccupants.leave(col)) removeCharacter(character);
    } else if (layerToCharacters.has(character->layer()) && zoneOccupants.enter(col, character)) addCharacter(character);
}

void hideFromEnemiesSystem::addCharacter(const ref<sceneObject>& character) {
    const auto controller = partOf(character, &playerComponentsManager::mainPlayerController);
    if (!controller) return;
    const auto info = std::make_shared<hiddenCharacterInfo>();
    info->name = character->name;
    info->characterSceneObject = character;
    info->playerControllerManager = controller;
    info->factionManager = partOf(character, &playerComponentsManager::mainCharacterFactionManager);
    hiddenCharacterInfoList.push_back(info);
    // He is hidden at once, even if standing; where crouching is needed, frame makes him visible
    // again.
    setHidden(*info, true);
}

void hideFromEnemiesSystem::removeCharacter(const ref<sceneObject>& character) {
    // Goes through a copy, because the erase below changes the list.
    for (const auto& info : std::vector(hiddenCharacterInfoList)) {
        if (info->characterSceneObject != character) continue;
        std::erase(hiddenCharacterInfoList, info);
        // This makes him visible even if another hiding place still covers him; that place notices
        // it in its own frame and decides again.
        setHidden(*info, false);
    }
}

void hideFromEnemiesSystem::switchedOff() {
    for (const auto& character : zoneOccupants.all()) removeCharacter(character);
    zoneOccupants.clear();
}

// Who can be seen

void hideFromEnemiesSystem::setHidden(hiddenCharacterInfo& info, bool state) {
    info.hidden = state;
    // Having been hidden clears an earlier discovery: he may stand up and crouch again without a
    // wait, unless he is detected in between.
    if (state) info.canBeHidden = true;
    const auto& controller = info.playerControllerManager;
    if (!controller) return;
    controller->setVisibleToAIState(!state);
    if (useCharacterStateIcon) controller->setCharacterStateIcon(state ? notVisibleCharacterStateName : visibleCharacterStateName);
}

void hideFromEnemiesSystem::setCharacterState(const std::string& stateName, int characterIndex) {
    // The index is a position in hiddenCharacterInfoList, which shifts when someone leaves; one
    // out of range throws.
    const auto& controller = hiddenCharacterInfoList.at(characterIndex)->playerControllerManager;
    if (useCharacterStateIcon && controller) controller->setCharacterStateIcon(stateName);
}

/// Detected characters must escape first, and then wait.
bool hideFromEnemiesSystem::checkCanHide(hiddenCharacterInfo& info) {
    // Runs in each frame of being detected, so the wait counts from the last such frame, not the
    // first.
    if (info.factionManager && info.factionManager->isCharacterDetectedAsEnemyByOtherFaction(info.characterSceneObject)) {
        info.canBeHidden = false;
        info.lastTimeDiscovered.setToNow();
    }
    if (info.canBeHidden) return true;
    // The wait is looked at only at this interval, so it can last longer than its setting: with a
    // delay of 3 s and a rate of 0.5 s, hiding is possible again after 3 to about 3.5 s.
    if (!info.lastTimeCheckIfCharacterCanBeHiddenAgain.hasElapsed(checkIfCharacterCanBeHiddenAgainRate)) return false;
    info.lastTimeCheckIfCharacterCanBeHiddenAgain.setToNow();
    // True here doesn't set canBeHidden; only setHidden does. So someone who crouches after the
    // wait hides at the next interval, not necessarily at once.
    return info.lastTimeDiscovered.hasElapsed(timeDelayToHidenAgainIfDiscovered);
}

void hideFromEnemiesSystem::frame() {
    for (const auto& character : zoneOccupants.removeInactive(&object())) removeCharacter(character);
    // The copy keeps the loop valid if a call inside it adds or removes a character.
    for (const auto& info : std::vector(hiddenCharacterInfoList)) {
        const auto& controller = info->playerControllerManager;
        if (!controller) continue;
        if (controller->isCharacterVisibleToAI()) info->hidden = false;  // another hiding place made it visible
        // Someone already hidden isn't tested for detection. For the others the test runs even
        // while they stand, so that a discovery is noted before they crouch.
        const bool canHide = info->hidden || checkCanHide(*info);
        // Without the need to crouch, canHide is ignored and the character stays hidden even when
        // detected.
        const bool shouldHide = !characterNeedToCrouch || (canHide && controller->isCrouching());
        if (shouldHide != info->hidden) setHidden(*info, shouldHide);
        else if (!shouldHide && useCharacterStateIcon && controller->isCrouching())
            controller->setCharacterStateIcon(visibleCharacterStateName);  // keeps the icon shown
    }
}

// The zone

void hideFromEnemiesSystem::created() {
    // An existing wallRenderer means that the zone is already built.
    if (!vertexPosition.empty() && !wallRenderer) createTileElement();
}

/// The object needs a rigid body to get its child's trigger events.
void hideFromEnemiesSystem::createTileElement() {
    // Both lists are filled in the same order, because the triangle indices are worked out from
    // corners but used for shape.positions.
    std::vector<vector2> corners;
    meshShape shape;
    for (const auto& corner : vertexPosition) {
        corners.push_back({corner->localPosition().x, corner->localPosition().y});
        shape.positions.push_back({corners.back().x, corners.back().y, 0});
    }
    shape.submeshIndices = {MVX_Triangulator_Utils(corners).Triangulate()};
    // Kinematic, so that physics doesn't move the object. This also changes a rigid body that it
    // already has.
    object().getOrAdd<rigidBody>()->setKinematic(true);
    wallRenderer = world().create("Wall Renderer", &object());
    // A negative index means that no layer has this name; the child then keeps its default one.
    if (const int layer = layerIndexNamed(triggerLayer); layer >= 0) wallRenderer->setLayer(layer);
    mainMeshRenderer = wallRenderer->add<meshRenderer>();
    // The renderer stays off: it only holds the mesh that the collider uses.
    mainMeshRenderer->setEnabled(false);
    mainMeshRenderer->setMaterial(0, triggerMaterial);
    mainMeshRenderer->useOwnMesh()->setShape(std::move(shape));
    const auto zone = wallRenderer->add<meshCollider>();
    zone->setTrigger(true);
    zone->setMesh(mainMeshRenderer->useOwnMesh());
}

// Its corners

void hideFromEnemiesSystem::addNewVertex(int insertAtIndex) {
    // A negative index appends. Otherwise the new corner goes right after the given one and starts
    // at its position: index 1 makes it number 2 in the list and moves the later ones up.
    const bool isInserted = insertAtIndex >= 0 && !vertexPosition.empty();
    const ref<transform> added = &world().create("", &object())->transform;
    if (isInserted) {
        const auto& previous = vertexPosition.at(insertAtIndex);
        added->setLocalPosition(previous->localPosition());
        // Keeps the order of the children in line with that of the list.
        added->setSiblingIndex(previous->siblingIndex() + 1);
    } else if (!vertexPosition.empty()) {
        const vector3 last = vertexPosition.back()->localPosition();
        added->setLocalPosition({last.x + newPositionOffset.x, 0, last.z + newPositionOffset.y});
    }
    vertexPosition.insert(isInserted ? vertexPosition.begin() + insertAtIndex + 1 : vertexPosition.end(), added);
    renameAllVertex();
}

void hideFromEnemiesSystem::renameAllVertex() {
    for (int number = 0; const auto& corner : vertexPosition) {
        ++number;
        // Corner 7 gives 1007 and, without the first digit, "007". Three digits are enough for 999
        // corners.
        if (corner) corner->object().name = std::to_string(1000 + number).substr(1);  // "001"
    }
}

void hideFromEnemiesSystem::removeVertex(int vertexIndex) {
    // A copy, since the erase takes the entry out of the list before its object is destroyed. The
    // other corners keep their names until the next renameAllVertex.
    const auto corner = vertexPosition.at(vertexIndex);
    vertexPosition.erase(vertexPosition.begin() + vertexIndex);
    if (corner) world().destroyNow(&corner->object());
}

void hideFromEnemiesSystem::removeAllVertex() {
    while (!vertexPosition.empty()) removeVertex(0);
}

void hideFromEnemiesSystem::removeUpOffset() {
    // The zone's shape doesn't depend on this, as createTileElement reads only x and y.
    for (const auto& corner : vertexPosition) corner->setLocalPosition({corner->localPosition().x, corner->localPosition().y, 0});
}
