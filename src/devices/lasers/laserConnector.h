#pragma once
#include "devices/lasers/laser.h"
#include "devices/lasers/passThroughBeam.h"
#include "platform/scene/layers.h"

/// Leads an emitter's beam from where a player's shield met it to its goal, a receiver or a cube, and keeps it there until
/// something crosses it. It sleeps in between.
class laserConnector : public laser {
public:
    layerMask layer = layersCalled("Can Be Hit");
    ref<sceneObject> currentLaser;         ///< The emitter.
    ref<sceneObject> cubeRefractionLaser;  ///< The cube that it feeds.

    /// `redirectedLaser` has met the target. If that accepts it, this beam is put out and the emitter's connector
    /// keeps the target; without an emitter a receiver is only told. True: the emitter was linked.
    static bool tryLink(ref<sceneObject> emitter, vector3 from, ref<sceneObject> target, ref<laser> redirectedLaser);

    void setCurrentLaser(ref<sceneObject> emitter) { currentLaser = emitter; }

    void setCubeRefractionLaser(ref<sceneObject> cube) { cubeRefractionLaser = cube; }

    void setColor();                ///< The emitter's.
    void disableRefractionState();  ///< It and all that it feeds go out.

    void ignore(ref<sceneObject> player) { ownBeam.ignore(player); }

protected:
    void start() override;
    void frame() override;

private:
    void activateCubeBeam();
    passThroughBeam ownBeam;
    ref<sceneObject> receiver;  // what it has reached
    ref<sceneObject> laser2;    // the cube's beam
};
