#pragma once
#include "platform/scene/ref.h"
#include <string>
#include <vector>

/// Records as saved games hold them, by slot and player.
struct savedMission {
    int scene = 0, id = 0;
    bool complete = false, inProcess = true, accepted = true;
    std::string name, description, location, rewards;
    std::vector<bool> steps;
};

struct savedObject {
    std::string name;
    int amount = 1;
    std::string catalogueName;
    int category = 0, element = 0;
    bool equipped = false;
    float price = 0;
    bool weapon = false;
    int magazine = -1;
};

struct savedPlayer {
    int id = 0;
    std::vector<shared<savedMission>> missions;
    std::vector<shared<savedObject>> objects;
};
