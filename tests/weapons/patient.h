#pragma once
#include "tests/support/hurtable.h"

/// Only for tests: one who can be healed.
class patient : public hurtable {
public:
    float health = 50;

    void setHealWithHealthManagement(float amount) override { health += amount; }

    bool checkIfMaxHealthWithHealthManagement() override { return health >= 60; }

    bool isCharacterWithHealthManagement() override { return true; }
};
