#pragma once
#include "platform/scene/component.h"

/// What a thing or a whole character is made of, for blades, fists and arrows that meet it.
class meleeAttackSurfaceInfo : public component {
public:
    bool surfaceEnabled = true;
    std::string surfaceName;
    bool useEventOnSurfaceDetected = false;
    event<> eventOnSurfaceDeteceted;
    bool useRemoteEvent = false;  ///< On itself, as far as the weapon lets them through.
    std::vector<std::string> remoteEventNameList;
    bool useRemoteEventOnWeapon = false;
    std::vector<std::string> remoteEventOnWeaponNameList;
    bool ignoreSurfaceActive = false;  ///< For now it is none.

    std::string getSurfaceName() const { return surfaceName; }

    bool isSurfaceEnabled() const { return surfaceEnabled && !ignoreSurfaceActive; }

    void setNewSurfaceName(const std::string& newSurfaceName) { surfaceName = newSurfaceName; }

    void setOriginalSurfaceName() { surfaceName = originalSurfaceName; }

    void setIgnoreSurfaceActiveState(bool state) { ignoreSurfaceActive = state; }

    void setUseRemoteEventState(bool state) { useRemoteEvent = state; }

    void setUseRemoteEventOnWeaponState(bool state) { useRemoteEventOnWeapon = state; }

    void checkEventOnSurfaceDetected() {
        if (useEventOnSurfaceDetected) eventOnSurfaceDeteceted();
    }

protected:
    void created() override { originalSurfaceName = surfaceName; }

private:
    std::string originalSurfaceName;
};
