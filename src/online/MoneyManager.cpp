#include "online/MoneyManager.h"
#include "abilities/stats/playerStatsSystem.h"
#include "blocks/getFrom.h"
#include "core/MVX_Utils.h"
#include "platform/ui/uiText.h"

int MoneyManager::money() {
    if (!playerStatsManager) playerStatsManager = getFrom<playerStatsSystem>(MVX_Utils::findMainPlayerOnScene());
    return playerStatsManager ? toInt(playerStatsManager->getStatValue("Money")) : -1;
}
void MoneyManager::show() {
    if (!moneyText) moneyText = object().get<uiText>();
    if (moneyText) moneyText->setText(toText(moneyAmount) + " $");
}
void MoneyManager::UpdateMoney() {
    moneyAmount = money();
    show();
}
routine MoneyManager::watch() {
    while (true) {
        if (const int now = money(); now != moneyAmount) UpdateMoney();
        co_await realSeconds(2);              // shops pause the game's time
    }
}
