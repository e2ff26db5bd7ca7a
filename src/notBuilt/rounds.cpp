// Bodies to come; each goes when the real one stands.
#include "devices/lasers/laser.h"

void laser::animateLaser() {}
void laser::created() {}
routine laser::laserAnimation() { co_return; }
