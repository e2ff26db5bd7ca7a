/*
 * Swaps the shaders of an object's materials for an outline or a see-through one, and puts the
 * first ones back. The first switch-on gathers the materials and their shaders into lists that
 * match index for index; after that a switch sets the applied flags and has updateShaders write
 * the materials anew. Transparency ranks above an outline. Objects that share materials are
 * linked, so that a change on one does not wipe out a stronger effect of another. A copy of an
 * object that shows an effect notes in copiedFrom what to undo, and created undoes it.
 */
#include "core/behaviours/outlineObjectSystem.h"
#include "platform/graphics/lineDrawer.h"
#include "platform/graphics/particles.h"
#include "platform/graphics/worldText.h"

bool outlineObjectSystem::checkChildsObjectsToIgnore(ref<transform> obj) const {
    // The second list holds what storeRenderElements found below the ignored meshes, so before
    // that has run just the meshes themselves match.
    return contains(meshesToIgnore, obj) || contains(objectsToIgnoreChildren, obj);
}

void outlineObjectSystem::storeRenderElements() {
    // The flag is set only once there is a meshParent, so a call without one can be made again
    // later. After that the lists stay as they are: a second pass would take an outline shader for
    // an original.
    if (!meshParent || std::exchange(renderElementsStored, true)) return;
    if (useMeshesToIgnore)
        for (const auto& ignored : meshesToIgnore)
            if (ignored)
                for (const auto& t : ignored->object().allBelow<transform>(true)) objectsToIgnoreChildren.push_back(t);
    for (const auto& r : meshParent->allBelow<renderer>(true)) {
        const sceneObject& part = r->object();
        if (part.get<worldText>()) continue;  // letters would turn into boxes
        if ((ignoreParticles && part.get<particles>()) || (ignoreLineRenderer && part.get<lineDrawer>())) continue;
        if (useMeshesToIgnore && checkChildsObjectsToIgnore(&r->object().transform)) continue;
        const auto& own = r->useOwnMaterials();
        // A renderer without materials, or whose first one has no shader, is left out with all its
        // slots.
        if (own.empty() || !own.front()->shader()) continue;
        rendererParts.push_back(r);
        for (const auto& m : own) {
            materials.push_back(m);
            originalShader.push_back(m->shader());
        }
    }
    // Another outline that has not stored yet has no materials and so does not match; it makes the
    // link itself when it stores. So a pair is linked once.
    for (const auto& other : world().all<outlineObjectSystem>())
        if (other != this) linkIfMaterialsShared(*other);
}

/// A shared material may have the other's outline now.
void outlineObjectSystem::linkIfMaterialsShared(outlineObjectSystem& other) {
    bool shares = false;
    for (std::size_t i = 0; i < materials.size(); ++i) {
        const auto at = std::find(other.materials.begin(), other.materials.end(), materials[i]);
        if (at == other.materials.end()) continue;
        // The other one stored first and knows the shader from before its effect. If materials[2]
        // is its materials[0], originalShader[2] becomes its originalShader[0].
        originalShader[i] = other.originalShader[at - other.materials.begin()];
        shares = true;
    }
    if (!shares) return;
    linkedOutlines.push_back(&other);
    other.linkedOutlines.push_back(this);
}

/// Nobody looks at the copy yet. It is plain as soon as its materials are there.
void outlineObjectSystem::copiedFrom(const component& original) {
    outlineActive = transparencyActive = false;
    playerControllerList.clear();
    const auto& source = static_cast<const outlineObjectSystem&>(original);
    // There is nothing to undo when the source shows no effect, or when both work on the same
    // objects, whose effect still belongs to the source.
    if (!source.effectPriority() || !meshParent || meshParent == source.meshParent) return;
    // Both lists are walked by one index, which relies on the copy having its renderers in the
    // same order as the source.
    const auto sourceRenderers = source.meshParent->allBelow<renderer>(true), ownRenderers = meshParent->allBelow<renderer>(true);
    for (std::size_t rendererIndex = 0; rendererIndex < sourceRenderers.size(); ++rendererIndex) {
        const auto& rendererMaterials = sourceRenderers[rendererIndex]->materials();
        for (std::size_t slot = 0; slot < rendererMaterials.size(); ++slot) {
            const std::size_t at =
                    std::find(source.materials.begin(), source.materials.end(), rendererMaterials[slot]) - source.materials.begin();
            if (rendererMaterials[slot] && at < source.materials.size())
                materialsToReset.push_back({ownRenderers[rendererIndex], static_cast<int>(slot), source.originalShader[at],
                        source.transparencyApplied ? source.originalAlpha[at] : rendererMaterials[slot]->mainColor().a});
        }
    }
}

void outlineObjectSystem::created() {
    if (!meshParent) meshParent = &object();
    // The exchange empties the list, so the reset is done once.
    for (const auto& [ownRenderer, slot, baseShader, alpha] : std::exchange(materialsToReset, {})) {
        const auto m = ownRenderer ? ownRenderer->useOwnMaterial(slot) : nullptr;
        if (!m) continue;
        m->setShader(baseShader);
        m->setMainColor(m->mainColor().withAlpha(alpha));
    }
}

void outlineObjectSystem::setOutlineState(bool state, ref<shader> shaderToApply, float shaderOutlineWidth, color shaderOutlineColor,
        ref<playerController> newPlayerToCheck) {
    outlineActive = state;
    // The request is noted in outlineActive even when outlines are disabled, but nothing is
    // applied. Switching off goes on regardless, so an effect can still be ended.
    if (state && !useOutlineEnabled) return;
    if (state) {
        storeRenderElements();
        currentOutlineShader = shaderToApply;
        currentOutlineWidht = shaderOutlineWidth;
        currentOutlieColor = shaderOutlineColor;
        if (newPlayerToCheck && !contains(playerControllerList, newPlayerToCheck)) playerControllerList.push_back(newPlayerToCheck);
    } else {
        // Players that no longer exist go too, or they would keep the outline for good. With A and
        // B looking, A's leaving keeps it on; B's leaving empties the list and ends it.
        std::erase_if(playerControllerList, [&](const auto& p) { return !p || p == newPlayerToCheck; });
        outlineActive = !playerControllerList.empty();
    }
    const bool wasOutlined = std::exchange(outlineApplied, outlineActive);
    if (wasOutlined || outlineApplied) updateShaders();  // or another outline's shader would go
}

void outlineObjectSystem::setTransparencyState(bool state, ref<shader> shaderToApply, float alphaTransparency) {
    transparencyActive = state;
    if (state && !useTransparencyActive) return;
    if (state) {
        storeRenderElements();
        currentTransparencyShader = shaderToApply;
        transparencyAlpha = useCustomTransparencyValues ? customAlphaTransparency : alphaTransparency;
    }
    const bool wasTransparent = std::exchange(transparencyApplied, state);
    // Only a real change may store: a second switch-on would take the faded alpha, say 0.3, for
    // the original 1. It also has to come before updateShaders, which overwrites the alpha.
    if (wasTransparent != state) storeOrRestoreAlpha(state);
    if (wasTransparent || state) updateShaders();
}

void outlineObjectSystem::storeOrRestoreAlpha(bool stores) {
    if (stores) originalAlpha.clear();
    for (std::size_t i = 0; i < materials.size(); ++i) {
        const auto& m = materials[i];
        // A missing material still gets an entry, to keep the indices in step with materials.
        if (stores) originalAlpha.push_back(m ? m->mainColor().a : 1);
        else if (m) m->setMainColor(m->mainColor().withAlpha(originalAlpha[i]));
    }
}

void outlineObjectSystem::disableOutlineAndRemoveUsers() {
    // The list goes first, since setOutlineState keeps the outline while a player is left in it.
    playerControllerList.clear();
    setOutlineState(false, nullptr, 0, color::white, nullptr);
    setTransparencyState(false, nullptr, 1);
    useOutlineEnabled = useTransparencyActive = false;
}

/// The thing may outlive the place from which it is looked at.
void outlineObjectSystem::removedFromScene() {
    if (effectPriority() > 0) disableOutlineAndRemoveUsers();
}

// The applied flags must be set before this, as they give the rank. If this one falls back to
// plain (0) while a linked one is outlined (1), the other writes its outline again; at equal rank
// the last caller's stays.
void outlineObjectSystem::updateShaders() {
    applyCurrentShader();
    for (const auto& other : linkedOutlines)
        if (other && other->effectPriority() > effectPriority()) other->applyCurrentShader();
}

/// Who sees through it sees no line; afterwards it is there again.
void outlineObjectSystem::applyCurrentShader() {
    for (std::size_t i = 0; i < materials.size(); ++i) {
        const auto& m = materials[i];
        if (!m) continue;
        m->setShader(transparencyApplied ? currentTransparencyShader : outlineApplied ? currentOutlineShader : originalShader[i]);
        if (transparencyApplied) m->setMainColor(m->mainColor().withAlpha(transparencyAlpha));
        else if (outlineApplied) {
            // Custom outline values are read at each writing, whereas a custom alpha is taken over
            // when transparency is switched on.
            m->setNumber(shaderOutlineWidthName, useCustomOutlineValues ? customOutlineWidth : currentOutlineWidht);
            m->setColor(shaderOutlineColorName, useCustomOutlineValues ? customOutlineColor : currentOutlieColor);
        }
    }
}
