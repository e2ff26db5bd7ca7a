#pragma once
#include "platform/math/math.h"

// One generator for the whole game; a seed makes it repeat.
void seedRandom(unsigned seed);
float randomFloat(float low, float high);  ///< Both ends included.
int randomIntBelow(int low, int high);     ///< Without the upper end; an empty range answers its lower end.
vector2 randomInUnitCircle();
vector3 randomInUnitSphere();
