#pragma once
#include "weapons/firing/simpleWeaponSystem.h"

/// A launcher on a post. While its trigger is held it marks whom one looks at, one for each rocket that is loaded; letting go
/// sends one to each.
class lockingLauncher : public simpleWeaponSystem {
public:
    std::vector<ref<sceneObject>> marks;  ///< Shown on the targets.
    ref<soundClip> markSound;
    float farthest = 60;

    void press();
    void release();

protected:
    void created() override;
    void frame() override;
    void beforeDrawing() override;

private:
    void limitMuzzles(std::size_t maxCount);
    std::vector<ref<transform>> allMuzzles;
};
