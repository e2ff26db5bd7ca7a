#include "weapons/bow/bowHolderSystem.h"

void bowHolderSystem::callEvent(event<>& eventToCall, const char* name) {
    if (showDebugPrint) logInformation(name, this);
    eventToCall();
}
