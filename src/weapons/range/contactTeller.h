#pragma once
#include "platform/scene/component.h"
#include "weapons/range/specialShots.h"

/// On a projectile with an ability of its own: hears of what it meets, as the ability does.
class contactTeller : public component {
public:
    ref<specialShots> listener;

    void checkObjectDetected(ref<collider> col) { if (listener) listener->noteContact(col); }
};
