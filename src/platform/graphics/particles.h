#pragma once
#include "platform/graphics/renderer.h"
#include <cstdint>

class collider;
class sceneObject;

/// What particles have hit in 0.02 s, for `particlesHit`; told to the object that was hit and to the particles' own.
struct particleHits {
    ref<sceneObject> hitObject;
    ref<collider> hitCollider;
    std::vector<vector3> points;
};

/// Sparks, smoke, flames. They start with their object, again when it is reused, along its forward axis.
class particles : public renderer {
public:
    enum class shapes { cone, sphere, box };
    bool playsAtOnce = true;
    bool loop = true;
    float duration = 1;                         ///< Seconds of one round; without `loop` the only one.
    float rate = 20;                            ///< A second.
    int burst = 0;                              ///< All at once when a round begins.
    int most = 500;                             ///< Alive at a time.
    float lifetime = 1, lifetimeSpread = 0.2f;  ///< Seconds; the spread is a share of it, either way.
    float startSpeed = 2, speedSpread = 0.2f;   ///< Metres a second.
    float startSize = 0.1f, endSize = 0;        ///< Metres.
    float sizeMultiplier = 1;
    ::color startColor, endColor = {1, 1, 1, 0};
    shapes shape = shapes::cone;
    float angle = 20;             ///< Degrees of the cone's half opening.
    float radius = 0.05f;         ///< Metres, where they come from; half the side of the box.
    float gravity = 0;            ///< Times the world's.
    float drag = 0;               ///< Share of the speed lost in a second.
    float stretch = 0;            ///< Seconds of their way that a streak shows; 0: round.
    bool inWorld = true;          ///< Otherwise they move along with the object.
    bool collides = false;        ///< Bounce off whatever is solid, characters too, and tell `particlesHit`.
    bool destroysObject = false;  ///< When it has run out.

    void play();  ///< These also reach the particles on objects below it.
    void stop();  ///< No new ones; those alive fade.
    void clear();

    bool isPlaying() const { return emitting_ || aliveCount() > 0; }

    bool isEmitting() const { return emitting_; }

    int aliveCount() const;
    bounds box() const override;

protected:
    ref<material> defaultMaterial(int part) const override;
    void advance(float seconds) override;
    void addQuads(billboards&) const override;
    void switchedOn() override;
    void switchedOff() override;

private:
    class particle {
    public:
        vector3 position, velocity;
        float age, life, sizeFactor;
    };

    void simulate(float seconds);
    void emitOne();
    void notify(particleHits&);
    std::vector<particle> particles_;
    std::vector<particleHits> hits_;  // not yet told
    float roundTime_ = 0, toEmit_ = 0, sinceNotified_ = 0;
    bool emitting_ = false, burstDone_ = false, hasPlayed_ = false;
};
