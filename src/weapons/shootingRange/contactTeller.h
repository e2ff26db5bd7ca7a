#pragma once
#include "platform/scene/component.h"
#include "weapons/shootingRange/specialShots.h"

/// On a projectile with an ability of its own: tells `listener`, too, what it meets.
class contactTeller : public component {
public:
    ref<specialShots> listener;

    void checkObjectDetected(ref<collider> col) {
        if (listener) listener->noteContact(col);
    }
};
