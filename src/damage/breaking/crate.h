#pragma once
#include "damage/breaking/breakableObject.h"
#include "platform/physics/forceMode.h"

/// Breaks when it hits something hard enough or when it is told to.
class crate : public breakableObject {
public:
    ref<soundClip> brokenSound;    ///< Played by the broken crate.
    float minVelocityToBreak = 0;  ///< Its own speed when it hits something, metres a second.
    float timeToRemove = 3;        ///< Seconds until its pieces fade.
    float breakForce = 10;         ///< Times a piece's distance from the middle.
    ::forceMode forceMode = ::forceMode::force;
    bool canBeBroken = true;       ///< By hitting something.
    ref<sceneObject> brokenCrate;  ///< A template.
    bool broken = false;

    void breakCrate();

    void crateCanBeBrokenState(bool state) { canBeBroken = state; }

    void getCrateRigidbody();

    void setBarrelRigidbody(ref<rigidBody> rigidbodyToUse) { mainRigidbody = rigidbodyToUse; }

protected:
    void frame() override;
    void collisionEntered(const collision&) override;

private:
    void breakApart(vector3 velocity);
};
