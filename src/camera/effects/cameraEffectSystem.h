#pragma once
#include "platform/scene/component.h"

class camera;
class cameraEffect;
class extraCameraEffectSystem;
class texture;

/// The effects that a camera can lay over its picture, one at a time. One of them may be marked as the main one: it stays
/// on when the others go.
class cameraEffectSystem : public component {
public:
    struct cameraEffectInfo {
        std::string Name;
        bool activeAsMainCameraEffect = false;
        ref<cameraEffect> mainCameraEffect;
        event<> eventToEnableEffect, eventToDisableEffect;
    };

    bool cameraEffectEnabled = true;
    bool renderEffectActive = true;
    bool startWithCameraEffectActive = false;
    bool cameraEffectChangeDisabled = false;  ///< What it starts with stays.
    int currentCameraEffectIndex = 0;
    bool renderExtraCameras = false;
    std::vector<ref<extraCameraEffectSystem>> extraCameraEffectSystemList;
    bool cameraEffectActive = false;
    ref<cameraEffect> currentCameraEffect;
    std::vector<shared<cameraEffectInfo>> cameraEffectInfoList;
    ref<camera> mainCamera;

    void setCameraEffectActiveState(bool state);

    void enableOrDisableCameraEffectActive() { setCameraEffectActiveState(!cameraEffectActive); }

    void inputEnableOrDisableCameraEffectActive() { enableOrDisableCameraEffectActive(); }

    void setCameraEffectByName(const std::string& cameraEffectName);
    void setMainCameraEffectByName(const std::string& cameraEffectName);
    void disableMainCameraEffectActiveState(const std::string& cameraEffectName);
    void checkIfMainCameraEffectsAreActive();
    bool canUseCameraEffect() const;

    void setNextCameraEffect() { cycleEffect(1); }

    void setPreviousCameraEffect() { cycleEffect(-1); }

    void inputSetNextCameraEffect() { setNextCameraEffect(); }

    void inputSetPreviousCameraEffect() { setPreviousCameraEffect(); }

    void setCurrentCameraEffect(ref<cameraEffect> newCameraEffect) { currentCameraEffect = newCameraEffect; }

    void extraRenderImage(ref<texture> source, ref<texture> destination, ref<camera> currentCamera);

protected:
    void start() override;
    void imageDrawn(renderedImage&) override;

private:
    void cycleEffect(int by);
    void resetInvalidIndex();  // data and others may set any
    bool cameraEffectAtStartConfigured = false;
};

/// Lays the main camera's effect over the picture of another one.
class extraCameraEffectSystem : public component {
public:
    ref<cameraEffectSystem> maincameraEffectSystem;
    ref<camera> mainCamera;

protected:
    void imageDrawn(renderedImage&) override;
};
