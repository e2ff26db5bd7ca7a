#pragma once
#include "platform/ui/uiText.h"

class playerStatsSystem;

/// Writes how long it has run, such as "20:36".
class stopwatch : public component {
public:
    ref<uiText> text;
    float seconds = 0;
    ref<playerStatsSystem> playerStatsManager;  ///< Keeps the time in saved games …
    std::string statName;                       ///< … under this name.

    void initializeSeconds(float newValue) { seconds = newValue; }

protected:
    void frame() override;
};
