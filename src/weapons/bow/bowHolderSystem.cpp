#include "weapons/bow/bowHolderSystem.h"

void bowHolderSystem::tell(event<>& what, const char* name) {
    if (showDebugPrint) logInformation(name, this);
    what();
}
