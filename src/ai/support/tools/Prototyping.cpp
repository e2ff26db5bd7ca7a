/*
 * Holds small scene helpers that act on their own object at creation, at start or in a frame, and
 * a few that their owner calls directly. Those that work on demand wait for a flag, which they
 * clear as they begin. Copying poses and changing fonts both walk the tree of transforms from a
 * given root.
 */
#include "ai/support/tools/Prototyping.h"
#include "ai/support/tools/Extensions.h"
#include "platform/graphics/camera.h"
#include "platform/input/devices.h"
#include "platform/physics/queries.h"
#include "platform/physics/terrainCollider.h"
#include "platform/ui/uiText.h"

namespace PlixModules::PlixUtilities::Prototyping {

void Destroyer::frame() {
    // Compares before it counts: with `frames` at 2, two frames pass and the third destroys the
    // object; with 0 the first one does.
    if (framesCount++ >= frames) world().destroy(&object());
}

void DisableOnStart::start() { object().setActive(false); }

void DontDestroy::created() { world().keepAcrossScenes(&object()); }

void SnapToGround::start() {
    transform& ownTransform = object().transform;
    // If nothing is found below, the object stays where it is.
    if (rayHit hit; findSolid(ownTransform.position() + startPointOffset, vector3::down, hit, endless, raymask, {&ownTransform}))
        ownTransform.setPosition(hit.point + targetPosOffet);
}

void TerrainDataAssigner::frame() {
    // The flag is cleared before the checks, so a missing terrain is logged once and not in each
    // frame. Setting it again tries anew.
    if (!std::exchange(work, false)) return;
    const auto ground = object().get<terrainCollider>();
    if (!ground || !terrainDataAsset) return logError("there is no terrain to change, or none to copy", this);
    ground->setHeights(terrainDataAsset->heights, terrainDataAsset->columns, terrainDataAsset->size);
    ground->textureCount = terrainDataAsset->textureCount;
    ground->texelColumns = terrainDataAsset->texelColumns;
    ground->textureWeights = terrainDataAsset->textureWeights;
    logInformation("done!");
}

void TransformValuesCopy::Work(const ref<transform>& from, const ref<transform>& to) {
    // Parts are paired by their place in these lists, not by name, so both trees need the same
    // shape. One extra child near the root shifts every pair behind it.
    const auto source = Extensions::TransformExtensions::GetTransformsRecursive(from),
               target = Extensions::TransformExtensions::GetTransformsRecursive(to);
    // Surplus parts of the source are ignored. If the target has more, `at` throws, and the parts
    // before that keep their new pose. Poses are local, so the roots take on each other's place
    // relative to their parents too.
    for (std::size_t i = 0; i < target.size(); ++i) target[i]->setLocalPose(source.at(i)->localPosition(), source.at(i)->localRotation());
}

bool ScreenToWorldRaycaster::RaycastCheck(rayHit& hit) const {
    const auto mainCamera = world().first<camera>();
    // Without a camera there is no ray, and `hit` stays as the caller left it.
    if (!mainCamera) return false;
    const ray viewRay = mainCamera->screenRay(mousePosition());
    return castRay(viewRay.origin, viewRay.direction, hit, 1000, mask);
}

void CheckTerrainAlphaMapName::Update() const {
    if (rayHit hit; keyWentDown(keyCode::G)) RaycastCheck(hit);
}

void RecursiveChangeFont::frame() {
    if (std::exchange(work, false)) Work(&object().transform);
}

void RecursiveChangeFont::Work(ref<transform> from) const {
    // Asked on entering a transform, when the caller has already changed its text; this is why an
    // excluded child changes but nothing below it does. If the starting transform is excluded,
    // nothing happens at all.
    if (!from || !label || contains(excludedChildren, from)) return;
    // Only children are looked at, so a text on the starting object itself keeps its look.
    for (transform* child : from->children()) {
        if (const auto text = child->object().get<uiText>()) {
            if (changeFont) text->setFont(label->font);
            if (changeFontStyle) text->setFontStyle(label->fontStyle);
            if (changeFontSize) text->setFontSize(label->fontSize);
            if (changeFontColor) text->setColor(label->color);
            if (changeOverflowType) text->setWraps(label->wraps), text->setCutsOff(label->cutsOff);
        }
        // Goes on below children without a text too, as texts may lie deeper.
        Work(child);
    }
}

}
