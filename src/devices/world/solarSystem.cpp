#include "devices/world/solarSystem.h"

static void gather(transform& from, std::vector<ref<transform>>& planets) {
    if (from.object().hasTag("moving")) planets.push_back(&from);
    for (transform* below : from.children()) gather(*below, planets);
}
void solarSystem::start() { gather(object().transform, planets); }
void solarSystem::frame() {
    if (!sun) return;
    const vector3 middle = sun->transform.position();
    for (const auto& planet : planets) {
        if (!planet) continue;
        const float away = distance(planet->position(), middle);
        if (useDistance && away < 0.001f) continue;
        planet->turnAround(middle, planet->up(), speed / (useDistance ? away / 20 : 1) * frameTime());
    }
}
