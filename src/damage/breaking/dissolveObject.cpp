#include "damage/breaking/dissolveObject.h"
#include "blocks/getFrom.h"
#include "character/locomotion/playerController.h"
#include "core/behaviours/outlineObjectSystem.h"
#include "core/playerCharactersManager.h"
#include "damage/applyDamage.h"
#include "platform/graphics/particles.h"
#include "platform/physics/rigidBody.h"
#include "vehicles/hub/vehicleHUDManager.h"

void dissolveObject::activateDissolve(ref<sceneObject> newOjectToDissolve) {
    if (!dissolveObjectEnabled || !newOjectToDissolve) return;
    if (objectToDissolveFound) restoreShaders();
    currentFadeValue = 0;
    lastTimeDissolveActivated.setToNow();
    objectToDissolveFound = findObjectToDissolve(newOjectToDissolve);
    if (!objectToDissolveFound) return;
    for (const auto& outline : objectToDissolve->allBelow<outlineObjectSystem>(true)) outline->disableOutlineAndRemoveUsers();
    storeRenderElements();
}

/// A part stands for its character or vehicle.
bool dissolveObject::findObjectToDissolve(ref<sceneObject> part) {
    objectToDissolve = part;
    if (applyDamage::isCharacter(part)) {
        objectToDissolve = applyDamage::getCharacter(part);
        currentTypeObjectFound = typeObjectFound::npc;
    } else if (applyDamage::isVehicle(part)) {
        objectToDissolve = applyDamage::getVehicle(part);
        currentTypeObjectFound = typeObjectFound::vehicle;
    } else {
        currentTypeObjectFound = typeObjectFound::regularObject;
        return bool(getFrom<rigidBody>(part));
    }
    return bool(objectToDissolve);
}

void dissolveObject::storeRenderElements() {
    rendererParts.clear();
    originalShader.clear();
    materialList.clear();
    for (const auto& root : useSceneObjectList ? sceneObjectList : std::vector{objectToDissolve}) {
        if (!root) continue;
        for (const auto& r : root->allBelow<renderer>()) {
            if (r->object().get<particles>()) continue;
            const auto ownMaterials = r->useOwnMaterials();
            if (ownMaterials.empty() || !ownMaterials[0] || !ownMaterials[0]->shader()) continue;
            rendererParts.push_back(r);
            for (const auto& m : ownMaterials) {
                if (!m) continue;
                originalShader.push_back(m->shader());
                materialList.push_back(m);
                m->setShader(shaderToApply ? shaderToApply : shaderNamed("dissolve"));
                m->setTexture(dissolveShaderTextureFieldName, dissolveTexture);
                m->setColor(dissolveShaderColorFieldName, dissolveColor);
                m->setNumber(dissolveShaderAlphaColorFieldName, dissolveColorAlpha);
                m->setNumber(dissolveShaderFieldName, currentFadeValue);
            }
        }
    }
}

void dissolveObject::frame() {
    if (!objectToDissolveFound || !lastTimeDissolveActivated.hasElapsed(dissolveDelay)) return;
    currentFadeValue += frameTime() * dissolveSpeed;
    if (currentFadeValue <= 1)
        for (const auto& m : materialList)
            if (m) m->setNumber(dissolveShaderFieldName, currentFadeValue);
    if (lastTimeDissolveActivated.hasElapsed(timeToDestroyObject)) destroyObject();
}

void dissolveObject::destroyObject() {
    objectToDissolveFound = false;
    if (!objectToDissolve) return;
    if (useSceneObjectList) {
        for (const auto& one : sceneObjectList) world().destroy(one);
        return;
    }
    const auto controller = getFrom<playerController>(objectToDissolve);
    const auto players = world().first<playerCharactersManager>();
    const bool isPlayed =
            controller && (!controller->isCharacterUsedByAI() || (players && players->isCharacterInList(&controller->object())));
    const auto vehicle = getFrom<vehicleHUDManager>(objectToDissolve);
    if (currentTypeObjectFound == typeObjectFound::vehicle && vehicle) vehicle->destroyVehicleAtOnce();
    else if (currentTypeObjectFound == typeObjectFound::npc && isPlayed) {
        restoreShaders();
        applyDamage::killCharacter(objectToDissolve);  // a player comes back
    } else if (currentTypeObjectFound == typeObjectFound::npc && controller) controller->destroyCharacterAtOnce();
    else world().destroy(objectToDissolve);
}

void dissolveObject::cancelDissolve() {
    if (!objectToDissolveFound) return;
    objectToDissolveFound = false;
    restoreShaders();
}

void dissolveObject::restoreShaders() {
    for (std::size_t i = 0; i < materialList.size(); ++i)
        if (materialList[i]) materialList[i]->setShader(originalShader[i]);
}
