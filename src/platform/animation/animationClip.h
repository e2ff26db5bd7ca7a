#pragma once
#include "platform/reflection/setting.h"
#include "platform/scene/asset.h"
#include <memory>

struct bodySkeleton;
class bakedClip;

/// A movement over time: of a body, or of any objects below the one that plays it. Data names it by its file in
/// data/animations without folder and ending, "walk", or as one of a model: "models/gate.glb#open". All times are
/// fractions of its length, so that it can be made slower or quicker with one number. docs/animations.md shows how to
/// write one.
class animationClip : public asset {
public:
    setting<float> length = 1;  ///< Seconds.
    setting<bool> loops = false;

    struct bodyKey {
        float at = 0;
        std::string pose;  ///< "spine 10, arm 20 30, leftFootAt 0 0.1 0.2": what the pose text of the docs allows.
    };

    std::vector<bodyKey> keys;
    ref<animationClip> base;    ///< Its start gives what no key names; by default "stand".
    bool mirroredHalf = false;  ///< The keys are the first half; the second is their mirror image.

    bool touchesGround = false;  ///< The body is lifted or lowered until its lowest part lies on the ground: for rolls and falls.

    /// Steps of both feet, worked out so that no foot slides: for whatever walks, runs or turns.
    struct stepping {
        vector3 speed;          ///< Metres a second, as seen by the body.
        float turn = 0;         ///< Degrees a second, to the right.
        float turnBesides = 0;  ///< The same, but turned by others than the clip; the feet allow for it.
        float ground = 0.6f;    ///< For which part of the time a foot stands; below 0.5 the body flies between steps.
        float lift = 0.08f;     ///< Metres.
        float roll = 1;         ///< How much the foot rolls from heel to toes; 0 keeps it flat.
        float apart = 1;        ///< Distance of the feet, against standing.
    };

    shared<stepping> steps;

    /// A part of a door, a machine, a weapon. Positions count from where the scene has put it, turns and sizes too.
    struct partKey {
        float at = 0;
        vector3 position, turn, scale = vector3::one;
    };

    struct part {
        std::string path;  ///< From the object that plays: "leaf/handle"; "" is itself.
        std::vector<partKey> keys;
    };

    std::vector<part> parts;

    /// A call of an operation of the object's components when the clip passes this point.
    struct call {
        float at = 0;
        std::string operation, with;
    };

    std::vector<call> calls;

    animationClip();
    ~animationClip() override;
    std::string name() const;            ///< "openDoor"
    std::string label() const override;  ///< "animations/openDoor.json"

    bool movesBody() const { return !keys.empty() || steps; }

    const bakedClip& bakedFor(const bodySkeleton&, bool mirrored) const;

protected:
    bool load(const std::string& path) override;
    std::string closestExistingName() const override;

private:
    mutable std::vector<std::unique_ptr<bakedClip>> baked_;
};
