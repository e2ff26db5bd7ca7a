#include "abilities/stats/objectExperienceSystem.h"
#include "abilities/abilities/playerAbilitiesSystem.h"
#include "abilities/stats/playerExperienceSystem.h"
#include "abilities/stats/playerSkillsSystem.h"
#include "core/MVX_Utils.h"
#include "core/playerComponentsManager.h"
#include "damage/applyDamage.h"
#include "inventory/pickups/pickUpsScreenInfo.h"
#include "inventory/trade/currencySystem.h"
#include "platform/scene/rules.h"

static const faults rewards[] = {
        {[](const objectExperienceSystem& reward) { return reward.giveInventoryObjectList && !reward.giveInventoryObject; },
                "its list is given only with \"giveInventoryObject\": true"},
        {[](const objectExperienceSystem& reward) { return reward.useMoneyRandomRange && reward.moneyAmount <= 0; },
                "its moneyRandomRange counts only with a moneyAmount"},
};

using components = playerComponentsManager;

static int randomOrFixed(bool isRandom, vector2 range, int fixed) { return isRandom ? roundToInt(randomFloat(range.x, range.y)) : fixed; }

void objectExperienceSystem::sendExperienceToPlayer(ref<sceneObject> playerToUse) { sendExperienceToAttacker(playerToUse); }

void objectExperienceSystem::sendExperienceToPlayerManually() {
    if (setPlayerManually) sendExperienceToAttacker(playerToConfigure);
}

void objectExperienceSystem::sendExperienceToAttacker(ref<sceneObject> attackerSceneObject) {
    ref<sceneObject> receiver = setPlayerManually && playerToConfigure ? playerToConfigure : attackerSceneObject;
    if (!receiver && setPlayerManually && searchPlayerByTagIfNotAssigned) receiver = MVX_Utils::findMainPlayerOnScene();
    if (const auto driver = applyDamage::getVehicleDriver(receiver)) receiver = driver;
    if (!receiver || !receiver->get<playerComponentsManager>()) return;
    giveExperienceAndMoney(receiver);
    giveItemsAndSpace(receiver);
    giveSkills(receiver);
}

void objectExperienceSystem::giveExperienceAndMoney(const ref<sceneObject>& receiver) {
    const auto experience = partOf(receiver, &components::mainPlayerExperienceSystem);
    const bool isRandom = useExperienceRandomRange && !(experienceRandomRange == vector2());
    const ref<transform> from = objectTransform ? objectTransform : &object().transform;
    if (experience && (experienceAmount > 0 || isRandom))
        experience->getExperienceAmount(randomOrFixed(useExperienceRandomRange, experienceRandomRange, experienceAmount), from,
                useTransformAsExpTextPosition, extraExperienceText);
    const auto money = partOf(receiver, &components::mainCurrencySystem);
    if (money && moneyAmount > 0)
        money->increaseTotalMoneyAmount(static_cast<float>(randomOrFixed(useMoneyRandomRange, moneyRandomRange, moneyAmount)));
}

void objectExperienceSystem::giveItemsAndSpace(const ref<sceneObject>& receiver) {
    const ref<transform> dropPosition =
            positionToInstantiateInventoryObjectPickup ? positionToInstantiateInventoryObjectPickup : &object().transform;
    const auto give = [&](const std::string& name, int& amount) {
        if (amount == 0) amount = 1;
        applyDamage::giveInventoryObjectToCharacter(receiver, name, amount, dropPosition, forceAmount, maxRadiusToInstantiate,
                inventoryObjectForceMode, forceRadius);
    };
    if (giveInventoryObject && giveInventoryObjectList)
        for (const auto& thing : inventoryElementInfoList) give(thing->Name, thing->inventoryObjectAmount);
    else if (giveInventoryObject) give(inventoryObjectName, inventoryObjectAmount);
    if (increaseInventorySlotsAmount) applyDamage::addInventoryExtraSpace(receiver, extraInventorySlotsAmount);
    if (increaseInventoryWeightLimit) applyDamage::increaseInventoryBagWeight(extraWeightLimit, receiver);
}

static void showMessage(const ref<sceneObject>& receiver, std::string message, const std::string& placeholder, const std::string& name) {
    const auto messages = partOf(receiver, &components::mainPickUpsScreenInfo);
    if (!messages) return;
    for (auto at = message.find(placeholder); at != std::string::npos; at = message.find(placeholder, at + name.size()))
        message.replace(at, placeholder.size(), name);
    messages->recieveInfo(message);
}

void objectExperienceSystem::giveSkills(const ref<sceneObject>& receiver) {
    const auto experience = partOf(receiver, &components::mainPlayerExperienceSystem);
    if (getSkillPoints && experience)
        experience->getSkillPoints(randomOrFixed(useSkillPointsRandomRange, skillPointsRandomRange, skillPointsAmount));
    const auto skills = partOf(receiver, &components::mainPlayerSkillsSystem);
    if (getSkill && skills) {
        skills->getSkillByName(skillToGetName);
        if (showMessageOnGetSkill) showMessage(receiver, messageOnGetSkill, "-SKILLNAME-", skillToGetName);
    }
    const auto abilities = partOf(receiver, &components::mainPlayerAbilitiesSystem);
    if (getAbility && abilities) {
        abilities->enableAbilityByName(abilityToGetName);
        if (showMessageOnGetAbility) showMessage(receiver, messageOnGetAbility, "-ABILITYNAME-", abilityToGetName);
    }
}
