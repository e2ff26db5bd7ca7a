#pragma once
#include "weapons/firing/firingComponent.h"

/// Weapons without a rig: they load by a mere wait, and see to themselves each frame.
class simpleFiringComponent : public firingComponent {
public:
    ref<soundSource> weaponsEffectsSource;

    void reloadWeapon(float waitTimeAmount);
    void manualReload() override;
    void getAmmo(int amount) override;
    void playSound(ref<soundClip> clipToPlay) override;

protected:
    void created() override;
    ref<soundSource> nextSoundSource() override;
    float emptyClickPitch() const override;
    virtual float reloadTime() const = 0;

    virtual bool isRaised() const { return true; }  // else it waits with shells and reloads

    void updateShellsAndReload();

private:
    routine waitToReload(float waitTimeAmount);
};
