#pragma once
#include "tests/support/testScene.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"

/// A character on a floor, driven like an NPC: no camera, no animator, one metre of capsule radius 0.4.
class characterScene : public testScene {
protected:
    ref<playerController> makeCharacter(vector3 place = {});
    ref<sceneObject> makeBox(vector3 middle, vector3 size, vector3 turned = {});
    void go(vector3 way);  ///< Holds the stick that way from now on.

    void walk(vector3 way, float time) { go(way), seconds(time), go({}); }

    void mainBodyAtRest() { character->setPlayerVelocityToZero(); }

    vector3 position() const { return character->object().transform.position(); }

    ref<playerController> character;
};
