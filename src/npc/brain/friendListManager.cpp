#include "npc/brain/friendListManager.h"
#include "blocks/fill.h"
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
    fillFromScene(mainPlayerCharactersManager);
    show(friendListElement, false);
    show(friendsMenuContent, false);
    if (!usedByAI && !friendManagerEnabled) checkEventOnSystemDisabled();
}
void friendListManager::checkEventOnSystemDisabled() { if (useEventIfSystemDisabled) eventIfSystemDisabled(); }

// Who is in it

static ref<findObjectivesSystem> brainOf(const friendInfo& its) { return its.friendTransform->object().getBelow<findObjectivesSystem>(); }
/// Those who play at one screen may have their friends together.
std::vector<ref<friendListManager>> friendListManager::together() {
    const ref<friendListManager> own = this;
    std::vector<ref<friendListManager>> lists;
    if (mainPlayerCharactersManager)
        for (const auto& player : mainPlayerCharactersManager->playerList)
            if (const auto& his = player->mainFriendListManager; !player->useByAI && his && his->sharesFriends) lists.push_back(his);
    return contains(lists, own) ? lists : std::vector{own};
}
void friendListManager::addFriend(ref<sceneObject> friend_) { for (const auto& list : together()) list->add(friend_); }
void friendListManager::add(const ref<sceneObject>& friend_) {
    dropGone();
    if (checkIfContains(&friend_->transform)) return;
    const ref<sceneObject> row = friendListElement ? oneMore(friendListElement, friendListElement->parent()) : nullptr;
    const auto its = row ? row->get<::friendListElement>()->friendListElementInfo : std::make_shared<friendInfo>();   // without a menu there are orders yet
    const auto body = friend_->get<health>();
    its->Name = body ? body->settings.allyName : friend_->name;
    its->friendTransform = &friend_->transform;
    its->friendRemoteEventSystem = friend_->get<remoteEventSystem>();
    its->friendListElement = row;
    friendsList.push_back(its);
    if (row) row->name = "New Friend List Element " + std::to_string(friendsList.size());
    if (its->attackButton) its->attackButton->object().setActive(canAIAttack(friend_));
    if (its->switchCharacterButton) its->switchCharacterButton->object().setActive(mainPlayerCharactersManager && mainPlayerCharactersManager->isCharacterInList(friend_));
    setCurrentStateText(static_cast<int>(friendsList.size()) - 1, followTargetOrderName);
    setFriendListName();
}
template <class Condition> void friendListManager::removeWhere(Condition&& isMet) {
    std::erase_if(friendsList, [&](const auto& entry) {
        const bool isRemoved = isMet(*entry);
        if (isRemoved && entry->friendListElement) world().destroy(entry->friendListElement);
        return isRemoved;
    });
}
/// Whoever has fallen leaves him to the others.
void friendListManager::removeFriend(ref<transform> friend_) {
    const bool hasFallen = applyDamage::checkIfDead(&object());
    for (const auto& list : together()) if (!hasFallen || list == this) list->removeWhere([&](const friendInfo& its) { return its.friendTransform == friend_; });
}
void friendListManager::removeAllFriends() { removeWhere([](const friendInfo&) { return true; }); }
void friendListManager::dropGone() {
    removeWhere([](const friendInfo& its) {
        const auto brain = its.friendTransform ? brainOf(its) : nullptr;
        return !its.friendTransform || (brain && brain->AIDead && !brain->partnerFound);
    });
}
bool friendListManager::checkIfContains(ref<transform> friend_) const {
    return std::any_of(friendsList.begin(), friendsList.end(), [&](const auto& its) { return its->friendTransform == friend_; });
}
void friendListManager::findFriendsInRadius(float radius) {
    for (const auto& found : overlapSphere(object().transform.position(), radius)) {
        const auto brain = found ? found->object().getBelow<findObjectivesSystem>() : nullptr;
        if (brain && brain->isEnabled()) brain->checkTriggerInfo(mainCollider, true);
    }
}
void friendListManager::setFriendListName() { for (int number = 1; const auto& its : friendsList) write(its->nameText, std::to_string(number++) + ".- " + its->Name); }
void friendListManager::setCurrentStateText(int index, const std::string& state) {
    if (index < 0 || index >= static_cast<int>(friendsList.size())) return;
    for (const auto& list : together()) for (const auto& his : list->friendsList) if (his->friendTransform == friendsList[index]->friendTransform) write(his->currentState, "State: " + state);
}

// Orders

template <class Buttons> std::string friendListManager::orderOf(const Buttons& its, const ref<uiButton>& pressed) const {
    if (!pressed) return {};
    if (pressed == its.attackButton) return attackTargetOrderName;
    if (pressed == its.followButton) return followTargetOrderName;
    if (pressed == its.waitButton) return waitOrderName;
    if (pressed == its.hideButton) return hideOrderName;
    return {};
}
void friendListManager::setIndividualOrder(ref<uiButton> pressedButton) {
    orderEach([&](const friendInfo& its) { return pressedButton && pressedButton == its.switchCharacterButton ? switchCharacterOrderName : orderOf(its, pressedButton); });
}
void friendListManager::setGeneralOrder(ref<uiButton> pressedButton) { order(orderOf(*this, pressedButton)); }
void friendListManager::order(const std::string& name) {
    const std::string same = name;
    orderEach([&](const friendInfo&) { return same; });
}
/// Some leave the list over an order.
template <class What> void friendListManager::orderEach(What&& what) {
    dropGone();
    for (const auto& its : std::vector(friendsList))
        if (const auto at = std::ranges::find(friendsList, its); at != friendsList.end()) order(static_cast<int>(at - friendsList.begin()), what(*its));
}
void friendListManager::order(int index, const std::string& name) {
    const auto its = friendsList[index];
    ref<transform> about;
    if (name == attackTargetOrderName) about = canAIAttack(&its->friendTransform->object()) ? getClosestEnemy() : nullptr;
    else if (name == hideOrderName) about = getClosestHidePosition(its->friendTransform);
    else if (name == switchCharacterOrderName) about = its->friendTransform;
    else if (!name.empty()) about = &object().transform;
    if (!about) return;
    setCurrentStateText(index, name);
    if (const auto brain = brainOf(*its); brain && brain->isEnabled() && brain->partner != &object()) brain->goAlongWith(&object());
    if (its->friendRemoteEventSystem) its->friendRemoteEventSystem->callRemoteEventWithTransform(name, about);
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
    const ref<transform> here = &object().transform;
    ref<transform> closest;
    for (const std::string& tag : tagToLocate)
        for (const auto& found : world().allWithTag(tag)) {
            const ref<transform> place = &found->transform;
            if (applyDamage::checkIfDead(found) || checkIfContains(place)) continue;       // who has changed sides keeps his tag
            if (!closest || distanceTo(here, place) < distanceTo(here, closest)) closest = place;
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

/// An open one can always be closed.
bool friendListManager::canOpen() const { return mayOpenMenu(playerControllerManager.get(), pauseManager.get()); }
bool friendListManager::isFree() const { return isFreeForMenu(playerControllerManager.get(), pauseManager.get()); }
void friendListManager::openOrCloseFriendMenu(bool state) {
    if (state == menuOpened || (state && !canOpen())) return;
    menuOpened = state;
    if (state) dropGone();
    const ref<transform> panel = friendsMenuContent ? &friendsMenuContent->transform : nullptr;
    if (pauseManager) pauseManager->openOrCloseIngameMenu("Friend List Manager", state, panel, useBlurUIPanel, true);
    else show(friendsMenuContent, state);
    const auto vehicle = playerControllerManager && playerControllerManager->isPlayerDriving() ? playerControllerManager->getCurrentVehicle() : nullptr;
    const auto hub = vehicle ? vehicle->get<vehicleHUDManager>() : nullptr;
    if (hub && hub->IKDrivingManager) hub->IKDrivingManager->setCameraAndWeaponsPauseState(state);
}
void friendListManager::inputOpenOrCloseFriendListMenu() {
    const bool isBlocked = pauseManager && pauseManager->isOpenOrClosePlayerOpenMenuByNamePaused();
    if (friendManagerEnabled && !isBlocked) openOrCloseFriendMenu(!menuOpened);
}
void friendListManager::inputSwitchToNextCharacter() { if (mainPlayerCharactersManager && isFree()) mainPlayerCharactersManager->inputSetNextCharacterToControl(); }
void friendListManager::setUsedByAIState(bool state) {
    if (state) closeFriendMenu();
    usedByAI = state;
}
void friendListManager::switchedOff() { if (!world().isClosing()) closeFriendMenu(); }
