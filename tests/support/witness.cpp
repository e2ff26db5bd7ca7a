#include "tests/support/witness.h"
#include "platform/platform.h"

void witness::hear(float f) { hear(toText(f)); }

void witness::hear(bool b) { hear(toText(b)); }

void witness::hear(vector3 v) { hear("(" + toText(v.x) + ", " + toText(v.y) + ", " + toText(v.z) + ")"); }

void witness::hearObject(ref<sceneObject> o) { hear(o ? o->name : "nothing"); }

void witness::hearPlace(ref<transform> t) { hear(t ? t->object().name : "nowhere"); }
