#include "weapons/bow/bowHolderSystem.h"
#include "platform/log.h"

void bowHolderSystem::tell(event<>& what, const char* name) {
    if (showDebugPrint) logInformation(name, this);
    what();
}
