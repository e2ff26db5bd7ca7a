#include "online/MoneyManager.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/getFrom.h"
#include "core/MVX_Utils.h"
#include "platform/ui/uiText.h"

int MoneyManager::readMoney() {
    const auto stats = playerStatsManager ? playerStatsManager : getFrom<playerStatsSystem>(MVX_Utils::findMainPlayerOnScene());
    return stats ? toInt(stats->getStatValue("Money")) : -1;
}

void MoneyManager::showMoney() {
    if (!moneyText) moneyText = object().get<uiText>();
    if (moneyText) moneyText->setText(toText(moneyAmount) + " $");
}

void MoneyManager::UpdateMoney() {
    moneyAmount = readMoney();
    showMoney();
}

routine MoneyManager::pollMoney() {
    while (true) {
        if (const int currentMoney = readMoney(); currentMoney != moneyAmount) UpdateMoney();
        co_await realSeconds(2);  // shops pause the game's time
    }
}
