// Not built yet: whoever builds a thing deletes its line here.
#include "abilities/powers/playerTeleportSystem.h"

void playerTeleportSystem::teleportPlayer(ref<transform>, vector3, bool, bool, float, float, float, bool, bool, bool, bool, float) {}
void playerTeleportSystem::resumeIfTeleportActive() {}
