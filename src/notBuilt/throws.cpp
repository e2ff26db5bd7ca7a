// Bodies to come; each goes when the real one stands.
#include "weapons/thrown/launchTrayectory.h"

void launchTrayectory::changeParableState(bool state) {}
void launchTrayectory::created() {}
void launchTrayectory::beforeDrawing() {}
vector3 launchTrayectory::getParablePoint(vector3 start, vector3 end, float t) const { return {}; }
