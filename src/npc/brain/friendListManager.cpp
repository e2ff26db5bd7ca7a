#include "npc/brain/friendListManager.h"
#include "blocks/assignMissing.h"
#include "blocks/screenParts.h"
#include "character/locomotion/playerController.h"
#include "core/playerCharactersManager.h"
#include "core/remoteEventSystem.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "npc/brain/findObjectivesSystem.h"
#include "npc/movement/AIHidePositionsManager.h"
#include "platform/physics/collider.h"
#include "platform/physics/queries.h"
#include "platform/ui/uiButton.h"
#include "ui/menus/mayOpenMenu.h"
#include "vehicles/hub/vehicleHUDManager.h"
#include "vehicles/seats/IKDrivingSystem.h"

void friendListManager::start() {
    assignMissingFromScene(mainPlayerCharactersManager);
    setActiveIfPresent(friendListElement, false);
    setActiveIfPresent(friendsMenuContent, false);
    if (!usedByAI && !friendManagerEnabled) checkEventOnSystemDisabled();
}

void friendListManager::checkEventOnSystemDisabled() {
    if (useEventIfSystemDisabled) eventIfSystemDisabled();
}

// Who is in it

static ref<findObjectivesSystem> brainOf(const friendInfo& entry) {
    return entry.friendTransform->object().getBelow<findObjectivesSystem>();
}

/// Local players may share their friends.
std::vector<ref<friendListManager>> friendListManager::listsSharingFriends() {
    const ref<friendListManager> own = this;
    std::vector<ref<friendListManager>> lists;
    if (mainPlayerCharactersManager)
        for (const auto& player : mainPlayerCharactersManager->playerList)
            if (const auto& list = player->mainFriendListManager; !player->useByAI && list && list->sharesFriends) lists.push_back(list);
    return contains(lists, own) ? lists : std::vector{own};
}

void friendListManager::addFriend(ref<sceneObject> friend_) {
    for (const auto& list : listsSharingFriends()) list->addToOwnList(friend_);
}

void friendListManager::addToOwnList(const ref<sceneObject>& friend_) {
    removeLostFriends();
    if (checkIfContains(&friend_->transform)) return;
    const ref<sceneObject> row = friendListElement ? copyTemplate(friendListElement, friendListElement->parent()) : nullptr;
    // orders work without a menu, too
    const auto entry = row ? row->get<::friendListElement>()->friendListElementInfo : std::make_shared<friendInfo>();
    const auto friendHealth = friend_->get<health>();
    entry->Name = friendHealth ? friendHealth->settings.allyName : friend_->name;
    entry->friendTransform = &friend_->transform;
    entry->friendRemoteEventSystem = friend_->get<remoteEventSystem>();
    entry->friendListElement = row;
    friendsList.push_back(entry);
    if (row) row->name = "New Friend List Element " + std::to_string(friendsList.size());
    if (entry->attackButton) entry->attackButton->object().setActive(canAIAttack(friend_));
    if (entry->switchCharacterButton)
        entry->switchCharacterButton->object().setActive(mainPlayerCharactersManager
                && mainPlayerCharactersManager->isCharacterInList(friend_));
    setCurrentStateText(static_cast<int>(friendsList.size()) - 1, followTargetOrderName);
    setFriendListName();
}

template <class Condition>
void friendListManager::removeWhere(Condition&& condition) {
    std::erase_if(friendsList, [&](const auto& entry) {
        const bool isRemoved = condition(*entry);
        if (isRemoved && entry->friendListElement) world().destroy(entry->friendListElement);
        return isRemoved;
    });
}

/// A dead player's friends stay with the others.
void friendListManager::removeFriend(ref<transform> friend_) {
    const bool isDead = applyDamage::checkIfDead(&object());
    for (const auto& list : listsSharingFriends())
        if (!isDead || list == this) list->removeWhere([&](const friendInfo& entry) { return entry.friendTransform == friend_; });
}

void friendListManager::removeAllFriends() {
    removeWhere([](const friendInfo&) { return true; });
}

void friendListManager::removeLostFriends() {
    removeWhere([](const friendInfo& entry) {
        const auto brain = entry.friendTransform ? brainOf(entry) : nullptr;
        return !entry.friendTransform || (brain && brain->AIDead && !brain->partnerFound);
    });
}

bool friendListManager::checkIfContains(ref<transform> friend_) const {
    return std::any_of(friendsList.begin(), friendsList.end(), [&](const auto& entry) { return entry->friendTransform == friend_; });
}

void friendListManager::findFriendsInRadius(float radius) {
    for (const auto& found : overlapSphere(object().transform.position(), radius)) {
        const auto brain = found ? found->object().getBelow<findObjectivesSystem>() : nullptr;
        if (brain && brain->isEnabled()) brain->checkTriggerInfo(mainCollider, true);
    }
}

void friendListManager::setFriendListName() {
    for (int number = 1; const auto& entry : friendsList) writeText(entry->nameText, std::to_string(number++) + ".- " + entry->Name);
}

void friendListManager::setCurrentStateText(int index, const std::string& state) {
    if (index < 0 || index >= static_cast<int>(friendsList.size())) return;
    for (const auto& list : listsSharingFriends())
        for (const auto& entry : list->friendsList)
            if (entry->friendTransform == friendsList[index]->friendTransform) writeText(entry->currentState, "State: " + state);
}

// Orders

template <class Buttons>
std::string friendListManager::orderForButton(const Buttons& buttons, const ref<uiButton>& pressed) const {
    if (!pressed) return {};
    if (pressed == buttons.attackButton) return attackTargetOrderName;
    if (pressed == buttons.followButton) return followTargetOrderName;
    if (pressed == buttons.waitButton) return waitOrderName;
    if (pressed == buttons.hideButton) return hideOrderName;
    return {};
}

void friendListManager::setIndividualOrder(ref<uiButton> pressedButton) {
    giveOrders([&](const friendInfo& entry) {
        return pressedButton && pressedButton == entry.switchCharacterButton ? switchCharacterOrderName
                                                                             : orderForButton(entry, pressedButton);
    });
}

void friendListManager::setGeneralOrder(ref<uiButton> pressedButton) { giveOrderToAll(orderForButton(*this, pressedButton)); }

void friendListManager::giveOrderToAll(const std::string& name) {
    const std::string orderName = name;
    giveOrders([&](const friendInfo&) { return orderName; });
}

/// An order may remove entries from the list.
template <class OrderFor>
void friendListManager::giveOrders(OrderFor&& orderFor) {
    removeLostFriends();
    for (const auto& entry : std::vector(friendsList))
        if (const auto at = std::ranges::find(friendsList, entry); at != friendsList.end())
            giveOrder(static_cast<int>(at - friendsList.begin()), orderFor(*entry));
}

void friendListManager::giveOrder(int index, const std::string& orderName) {
    const auto entry = friendsList[index];
    ref<transform> target;
    if (orderName == attackTargetOrderName) target = canAIAttack(&entry->friendTransform->object()) ? getClosestEnemy() : nullptr;
    else if (orderName == hideOrderName) target = getClosestHidePosition(entry->friendTransform);
    else if (orderName == switchCharacterOrderName) target = entry->friendTransform;
    else if (!orderName.empty()) target = &object().transform;
    if (!target) return;
    setCurrentStateText(index, orderName);
    if (const auto brain = brainOf(*entry); brain && brain->isEnabled() && brain->partner != &object()) brain->goAlongWith(&object());
    if (entry->friendRemoteEventSystem) entry->friendRemoteEventSystem->callRemoteEventWithTransform(orderName, target);
}

void friendListManager::switchToCharacter(ref<transform> character) {
    if (mainPlayerCharactersManager) mainPlayerCharactersManager->setAsCurrentCharacterToControlByPlayerTransform(character);
}

bool friendListManager::canAIAttack(ref<sceneObject> AIFriend) const {
    const auto brain = AIFriend->getBelow<findObjectivesSystem>();
    return brain && brain->attackType != AIAttackType::none;
}

static float distanceTo(const ref<transform>& one, const ref<transform>& other) { return distance(one->position(), other->position()); }

ref<transform> friendListManager::getClosestEnemy() const {
    const ref<transform> ownTransform = &object().transform;
    ref<transform> closest;
    for (const std::string& tag : tagToLocate)
        for (const auto& found : world().allWithTag(tag)) {
            const ref<transform> enemyTransform = &found->transform;
            if (applyDamage::checkIfDead(found) || checkIfContains(enemyTransform)) continue;  // converted enemies keep their tag
            if (!closest || distanceTo(ownTransform, enemyTransform) < distanceTo(ownTransform, closest)) closest = enemyTransform;
        }
    return closest;
}

ref<transform> friendListManager::getClosestHidePosition(ref<transform> AIFriend) {
    const auto all = hidePositionsManager ? std::vector{hidePositionsManager} : world().all<AIHidePositionsManager>();
    ref<transform> closest;
    for (const auto& places : all)
        for (const auto& place : places->hidePositionList)
            if (place && (!closest || distanceTo(AIFriend, place) < distanceTo(AIFriend, closest))) closest = place;
    return closest;
}

// The menu

bool friendListManager::canOpenMenu() const { return mayOpenMenu(playerControllerManager.get(), pauseManager.get()); }

bool friendListManager::acceptsSwitchKey() const { return areKeysFree(playerControllerManager.get(), pauseManager.get()); }

void friendListManager::openOrCloseFriendMenu(bool state) {
    if (state == menuOpened || (state && !canOpenMenu())) return;
    menuOpened = state;
    if (state) removeLostFriends();
    const ref<transform> panel = friendsMenuContent ? &friendsMenuContent->transform : nullptr;
    if (pauseManager) pauseManager->openOrCloseIngameMenu("Friend List Manager", state, panel, useBlurUIPanel, true);
    else setActiveIfPresent(friendsMenuContent, state);
    const auto vehicle =
            playerControllerManager && playerControllerManager->isPlayerDriving() ? playerControllerManager->getCurrentVehicle() : nullptr;
    const auto hub = vehicle ? vehicle->get<vehicleHUDManager>() : nullptr;
    if (hub && hub->IKDrivingManager) hub->IKDrivingManager->setCameraAndWeaponsPauseState(state);
}

void friendListManager::inputOpenOrCloseFriendListMenu() {
    const bool isBlocked = pauseManager && pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused();
    if (friendManagerEnabled && !isBlocked) openOrCloseFriendMenu(!menuOpened);
}

void friendListManager::inputSwitchToNextCharacter() {
    if (mainPlayerCharactersManager && acceptsSwitchKey()) mainPlayerCharactersManager->inputSetNextCharacterToControl();
}

void friendListManager::setUsedByAIState(bool state) {
    if (state) closeFriendMenu();
    usedByAI = state;
}

void friendListManager::switchedOff() {
    if (!world().isClearing()) closeFriendMenu();
}
