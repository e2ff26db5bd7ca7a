#include "devices/world/solarSystem.h"

static void collectPlanets(transform& root, std::vector<ref<transform>>& planets) {
    if (root.object().hasTag("moving")) planets.push_back(&root);
    for (transform* child : root.children()) collectPlanets(*child, planets);
}

void solarSystem::start() { collectPlanets(object().transform, planets); }

void solarSystem::frame() {
    if (!sun) return;
    const vector3 sunPosition = sun->transform.position();
    for (const auto& planet : planets) {
        if (!planet) continue;
        const float sunDistance = distance(planet->position(), sunPosition);
        if (useDistance && sunDistance < 0.001f) continue;
        planet->rotateAround(sunPosition, planet->up(), speed / (useDistance ? sunDistance / 20 : 1) * frameTime());
    }
}
