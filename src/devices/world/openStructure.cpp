#include "devices/world/openStructure.h"
#include "blocks/getFrom.h"
#include "platform/graphics/renderer.h"
#include "platform/physics/collider.h"

static std::vector<ref<material>> ownMaterialsOf(const ref<sceneObject>& object) {
    const auto thingRenderer = getFrom<renderer>(object);
    return thingRenderer ? thingRenderer->useOwnMaterials() : std::vector<ref<material>>();
}

void openStructure::changeStructureState() {
    activate = true;
    option = -option;
}

void openStructure::frame() {
    if (!activate) return;
    if (!changed) changeShader();
    bool isDone = true;
    for (const auto& object : objectsToFade) {
        for (const auto& ownMaterial : ownMaterialsOf(object)) {
            const color c = ownMaterial->mainColor();
            const float alpha = clamp01(c.a + frameTime() * 0.5f * static_cast<float>(option));
            ownMaterial->setMainColor(c.withAlpha(alpha));
            isDone &= alpha == (option < 0 ? 0 : 1);
        }
    }
    if (!isDone) return;
    activate = false;
    disableObjects();
}

void openStructure::changeShader() {
    if (option < 0 && transparent)
        for (const auto& object : objectsToFade)
            for (const auto& ownMaterial : ownMaterialsOf(object)) ownMaterial->setShader(transparent);
    changed = true;
}

void openStructure::disableObjects() {
    for (const auto& object : objectsToFade) {
        if (const auto solid = getFrom<collider>(object)) solid->setEnabled(option > 0);
        if (option < 0) continue;
        for (const auto& ownMaterial : ownMaterialsOf(object)) {
            if (normalShader) ownMaterial->setShader(normalShader);
            ownMaterial->setMainColor(color::white);
        }
    }
    if (option > 0) changed = false;
}
