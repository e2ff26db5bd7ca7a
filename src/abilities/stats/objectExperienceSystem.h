#pragma once
#include "platform/physics/forceMode.h"
#include "platform/scene/component.h"

/// The reward for destroying this: experience, money, items, inventory space, skill points, a skill, an ability.
/// An event passes the receiver: `eventWithAttackerOnDeath` of its `health`, or a mission's reward.
class objectExperienceSystem : public component {
public:
    struct inventoryElementInfo {
        std::string Name;
        int inventoryObjectAmount = 0;  ///< 0 is 1.
    };

    bool useExperienceRandomRange = false;
    vector2 experienceRandomRange;
    int experienceAmount = 0;
    bool useTransformAsExpTextPosition = true;
    ref<transform> objectTransform;  ///< From here the number flies to the bar; its own place when empty.
    std::string extraExperienceText;
    bool useMoneyRandomRange = false;
    vector2 moneyRandomRange;
    int moneyAmount = 0;  ///< 0: none, random or not.
    bool giveInventoryObject = false;
    std::string inventoryObjectName;
    int inventoryObjectAmount = 0;                              ///< 0 is 1.
    ref<transform> positionToInstantiateInventoryObjectPickup;  ///< Where items are dropped that don't fit in.
    float maxRadiusToInstantiate = 0, forceAmount = 0, forceRadius = 0;
    forceMode inventoryObjectForceMode{};
    bool giveInventoryObjectList = false;  ///< All of these in place of the one.
    std::vector<shared<inventoryElementInfo>> inventoryElementInfoList;
    bool increaseInventorySlotsAmount = false;
    int extraInventorySlotsAmount = 0;
    bool increaseInventoryWeightLimit = false;
    float extraWeightLimit = 0;
    bool getSkillPoints = false, useSkillPointsRandomRange = false;
    vector2 skillPointsRandomRange;
    int skillPointsAmount = 0;
    bool getSkill = false;
    std::string skillToGetName;
    bool showMessageOnGetSkill = false;
    std::string messageOnGetSkill;  ///< With "-SKILLNAME-" for its name.
    bool getAbility = false;
    std::string abilityToGetName;
    bool showMessageOnGetAbility = false;
    std::string messageOnGetAbility;  ///< With "-ABILITYNAME-" for its name.
    bool setPlayerManually = false;   ///< For `playerToConfigure`.
    bool searchPlayerByTagIfNotAssigned = true;
    ref<sceneObject> playerToConfigure;

    void sendExperienceToAttacker(ref<sceneObject> attackerSceneObject);
    void sendExperienceToPlayer(ref<sceneObject> playerToUse);
    void sendExperienceToPlayerManually();

private:
    void giveExperienceAndMoney(const ref<sceneObject>& receiver);
    void giveItemsAndSpace(const ref<sceneObject>& receiver);
    void giveSkills(const ref<sceneObject>& receiver);
};
