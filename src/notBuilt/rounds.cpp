// Bodies to come; each goes when the real one stands.
#include "weapons/firing/weaponShellSystem.h"
#include "devices/lasers/laser.h"
#include "weapons/firing/magazine.h"

void weaponShellSystem::setShellValues(vector3 forceDirection, ref<collider> playerCollider, ref<soundClip> clipToUse) {}
void laser::animateLaser() {}
void laser::created() {}
routine laser::laserAnimation() { co_return; }
int magazine::take(int) { return 0; }
int magazine::refill(int) { return 0; }
int magazine::refillOne(int) { return 0; }
std::string magazine::text() const { return {}; }
