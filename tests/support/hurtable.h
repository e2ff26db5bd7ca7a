#pragma once
#include "damage/healthManagement.h"

/// Only for tests: remembers what was done to it.
class hurtable : public healthManagement {
public:
    int hits = 0, kills = 0;
    hitInfo last;
    bool dead = false, character = false;

    void setDamageWithHealthManagement(const hitInfo& hit) override {
        last = hit;
        ++hits;
    }

    void killCharacterWithHealthManagement(const hitInfo& hit) override {
        last = hit;
        ++kills;
    }

    bool checkIfDeadWithHealthManagement() override { return dead; }

    bool isCharacterWithHealthManagement() override { return character; }

    ref<transform> getPlaceToShootWithHealthManagement() override { return &object().transform; }
};
