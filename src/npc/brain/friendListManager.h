#pragma once
#include "npc/brain/friendListElement.h"

class AIHidePositionsManager;
class menuPause;
class playerCharactersManager;
class playerController;

/// The partners who follow a character: their rows in a menu, and the orders that they get there.
class friendListManager : public component {
public:
    bool friendManagerEnabled = false;  ///< The menu opens.
    std::string attackTargetOrderName = "Attacking", followTargetOrderName = "Following", waitOrderName = "Waiting",
                hideOrderName = "Hiding";
    std::string switchCharacterOrderName = "Switch Character";
    std::vector<std::string> tagToLocate;  ///< Of foes.
    bool useBlurUIPanel = true;
    bool usedByAI = false;
    bool sharesFriends = false;  ///< With other local players who share theirs.
    event<> eventToSetCharacterAsAI, eventToSetCharacterAsPlayer;
    bool useEventIfSystemDisabled = false;
    event<> eventIfSystemDisabled;
    bool menuOpened = false;
    std::vector<shared<friendInfo>> friendsList;
    ref<menuPause> pauseManager;
    ref<playerController> playerControllerManager;
    ref<collider> mainCollider;
    ref<sceneObject> friendsMenuContent, friendListContent;
    ref<sceneObject> friendListElement;                                ///< The template of a row.
    ref<uiButton> attackButton, followButton, waitButton, hideButton;  ///< For all.
    ref<playerCharactersManager> mainPlayerCharactersManager;
    ref<AIHidePositionsManager> hidePositionsManager;  ///< None: all that the scene has.

    // Who is in it
    void addFriend(ref<sceneObject> friend_);
    void removeFriend(ref<transform> friend_);
    void removeAllFriends();
    bool checkIfContains(ref<transform> friend_) const;
    void findFriendsInRadius(float radius);  ///< They detect this character, wherever they look.
    void setFriendListName();
    void setCurrentStateText(int index, const std::string& state);

    // Orders
    void setIndividualOrder(ref<uiButton> pressedButton);
    void setGeneralOrder(ref<uiButton> pressedButton);
    void switchToCharacter(ref<transform> character);  ///< The player takes control of him.

    void callToFriends() { giveOrderToAll(followTargetOrderName); }

    bool canAIAttack(ref<sceneObject> AIFriend) const;
    ref<transform> getClosestEnemy() const;
    ref<transform> getClosestHidePosition(ref<transform> AIFriend);

    // The menu
    void openOrCloseFriendMenu(bool state);

    void openOrCLoseFriendMenuFromTouch() { openOrCloseFriendMenu(!menuOpened); }

    void closeFriendMenu() { openOrCloseFriendMenu(false); }

    void inputOpenOrCloseFriendListMenu();
    void inputSwitchToNextCharacter();
    void checkEventOnSystemDisabled();
    void setUsedByAIState(bool state);

    void setFriendManagerEnabledState(bool state) { friendManagerEnabled = state; }

protected:
    void start() override;
    void switchedOff() override;

private:
    std::vector<ref<friendListManager>> listsSharingFriends();
    void addToOwnList(const ref<sceneObject>& friend_);
    template <class Buttons>
    std::string orderForButton(const Buttons&, const ref<uiButton>& pressed) const;
    void giveOrderToAll(const std::string& name);
    void giveOrder(int index, const std::string& orderName);
    template <class Condition>
    void removeWhere(Condition&&);
    void removeLostFriends();  // destroyed or dead friends
    bool canOpenMenu() const;
    bool acceptsSwitchKey() const;  // also when dead
    template <class OrderFor>
    void giveOrders(OrderFor&& orderFor);
};
