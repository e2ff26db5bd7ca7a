/*
 * Keeps one effect of a list current and runs it over the pictures that are drawn. The methods
 * that take a name set the index first and then go through setCameraEffectActiveState, which
 * applies the permission check, the main effect rule and the events. Cycling swaps the effect
 * itself and goes there just when effects are off. Extra cameras hold no effect of their own; they
 * borrow the current one through extraRenderImage.
 */
#include "camera/effects/cameraEffectSystem.h"
#include "blocks/named.h"
#include "camera/effects/cameraEffect.h"
#include "platform/graphics/camera.h"

void cameraEffectSystem::start() {
    if (startWithCameraEffectActive) setCameraEffectActiveState(true);
    else if (!cameraEffectActive) setEnabled(false);  // somebody may have switched it on already
}

// With changes disabled, a system that starts active still gets one pass: the first successful
// setCameraEffectActiveState sets cameraEffectAtStartConfigured, and from then on this returns
// false.
bool cameraEffectSystem::canUseCameraEffect() const {
    return cameraEffectEnabled && (!cameraEffectChangeDisabled || (startWithCameraEffectActive && !cameraEffectAtStartConfigured));
}

// An empty list also gives 0, which is no valid index, so callers rule that out first.
void cameraEffectSystem::resetInvalidIndex() {
    if (currentCameraEffectIndex < 0 || currentCameraEffectIndex >= static_cast<int>(cameraEffectInfoList.size()))
        currentCameraEffectIndex = 0;
}

void cameraEffectSystem::setCameraEffectActiveState(bool state) {
    if (!canUseCameraEffect() || cameraEffectInfoList.empty()) return;
    resetInvalidIndex();
    if (startWithCameraEffectActive) cameraEffectAtStartConfigured = true;
    // Turning off with a main effect marked becomes turning that one on: state flips to true, so
    // its enable event runs below and no disable event does. If several are marked, the last wins.
    if (!state)  // a main effect stays when the others go
        for (std::size_t i = 0; i < cameraEffectInfoList.size(); ++i) {
            if (!cameraEffectInfoList[i]->activeAsMainCameraEffect) continue;
            logInformation("main camera effect active " + cameraEffectInfoList[i]->Name, this);
            currentCameraEffectIndex = static_cast<int>(i);
            state = true;
        }
    cameraEffectActive = state;
    setEnabled(state);
    if (renderExtraCameras)
        for (const auto& extra : extraCameraEffectSystemList)
            if (extra) extra->setEnabled(state);
    const auto current = cameraEffectInfoList[currentCameraEffectIndex];
    // On switching off, the old effect stays here; cameraEffectActive is what stops it from being
    // drawn.
    if (state) currentCameraEffect = current->mainCameraEffect;
    state ? current->eventToEnableEffect() : current->eventToDisableEffect();
}

void cameraEffectSystem::setCameraEffectByName(const std::string& cameraEffectName) {
    const int i = indexNamed(cameraEffectInfoList, cameraEffectName);
    if (i < 0) return;
    currentCameraEffectIndex = i;
    setCameraEffectActiveState(true);
}

void cameraEffectSystem::setMainCameraEffectByName(const std::string& cameraEffectName) {
    const auto chosen = firstNamed(cameraEffectInfoList, cameraEffectName);
    if (!chosen) return;
    // Marks the chosen one and clears the rest, so there is a single main effect afterwards.
    for (const auto& e : cameraEffectInfoList) e->activeAsMainCameraEffect = e == chosen;
    setCameraEffectByName(cameraEffectName);
}

void cameraEffectSystem::disableMainCameraEffectActiveState(const std::string& cameraEffectName) {
    const int i = indexNamed(cameraEffectInfoList, cameraEffectName);
    if (i < 0) return;
    currentCameraEffectIndex = i;
    // Must come before the call below, whose search would otherwise find this effect still marked
    // and switch it on again.
    cameraEffectInfoList[i]->activeAsMainCameraEffect = false;
    setCameraEffectActiveState(false);
}

void cameraEffectSystem::checkIfMainCameraEffectsAreActive() {
    // Walks a copy, since the call runs events that may change the list while the entry's name is
    // still in use. It ends at the first marked effect.
    for (const auto& e : std::vector(cameraEffectInfoList)) {
        if (!e->activeAsMainCameraEffect) continue;
        logInformation("main camera effect active " + e->Name, this);
        return setCameraEffectByName(e->Name);
    }
}

void cameraEffectSystem::cycleEffect(int by) {
    const int count = static_cast<int>(cameraEffectInfoList.size());
    if (!canUseCameraEffect() || count == 0) return;
    resetInvalidIndex();
    cameraEffectInfoList[currentCameraEffectIndex]->eventToDisableEffect();
    // Adding count keeps the remainder from going negative: from index 0 of 3, a step of -1 gives
    // (0 - 1 + 3) % 3 = 2.
    currentCameraEffectIndex = (currentCameraEffectIndex + by + count) % count;
    currentCameraEffect = cameraEffectInfoList[currentCameraEffectIndex]->mainCameraEffect;
    cameraEffectInfoList[currentCameraEffectIndex]->eventToEnableEffect();
    if (!cameraEffectActive) setCameraEffectActiveState(true);
}

void cameraEffectSystem::imageDrawn(renderedImage& image) {
    // Without an assigned camera, the one that drew the picture serves.
    extraRenderImage(image.source, image.destination, mainCamera ? mainCamera : image.viewCamera);
}

void cameraEffectSystem::extraRenderImage(ref<texture> source, ref<texture> destination, ref<camera> currentCamera) {
    if (renderEffectActive && cameraEffectActive && currentCameraEffect && currentCameraEffect->useRenderEffect)
        currentCameraEffect->renderEffect(source, destination, currentCamera);
}

void extraCameraEffectSystem::imageDrawn(renderedImage& image) {
    if (maincameraEffectSystem && maincameraEffectSystem->renderEffectActive && mainCamera && mainCamera->isEnabled())
        maincameraEffectSystem->extraRenderImage(image.source, image.destination, mainCamera);
}
