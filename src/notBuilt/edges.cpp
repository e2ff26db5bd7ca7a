// Not built yet: whoever builds a thing deletes its line here.
#include "abilities/stats/staminaSystem.h"

void staminaSystem::activeStaminaStateWithCustomAmount(const std::string&, float, float) {}
