#include "ui/hud/stopwatch.h"
#include "abilities/stats/playerStatsSystem.h"

void stopwatch::frame() {
    seconds += frameTime();
    if (playerStatsManager) playerStatsManager->updateStatValue(statName, seconds);
    const int whole = toInt(seconds), rest = whole % 60;
    if (text) text->setText(std::to_string(whole / 60) + (rest < 10 ? ":0" : ":") + std::to_string(rest));
}
