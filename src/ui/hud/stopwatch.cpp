/*
 * Adds up frame time, passes the sum to the player's stats and writes minutes and padded seconds:
 * 65 becomes "1:05".
 */
#include "ui/hud/stopwatch.h"
#include "abilities/stats/playerStatsSystem.h"

void stopwatch::frame() {
    seconds += frameTime();
    if (playerStatsManager) playerStatsManager->updateStatValue(statName, seconds);
    const int totalSeconds = toInt(seconds), secondsPart = totalSeconds % 60;
    if (text) text->setText(std::to_string(totalSeconds / 60) + (secondsPart < 10 ? ":0" : ":") + std::to_string(secondsPart));
}
