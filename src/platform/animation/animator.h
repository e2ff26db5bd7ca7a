#pragma once
#include "platform/animation/bodyBone.h"
#include "platform/animation/rootMotionInfo.h"
#include "platform/scene/component.h"
#include <memory>

class animatorController;
class transform;
struct animatorInternals;

/// The number that stands for a parameter or a state (FNV-1a, 32 bits); work it out once, the calls below take either.
constexpr int animatorId(std::string_view name) {
    unsigned h = 2166136261u;
    for (char c : name) h = (h ^ static_cast<unsigned char>(c)) * 16777619u;
    return static_cast<int>(h);
}

/// The name of a parameter or a state, as text or as its number.
class animatorName {
public:
    constexpr animatorName(int number) : id(number) {}

    constexpr animatorName(std::string_view name) : id(animatorId(name)) {}

    constexpr animatorName(const char* name) : id(animatorId(name)) {}

    animatorName(const std::string& name) : id(animatorId(name)) {}

    const int id;
};

/// Brings a body to life: plays the states of its controller, moves its bones, and lets other components take part
/// through their callbacks `rootMotion` (once a frame; without one the animator moves the object itself) and `ikPass`.
/// The bones are the objects below that are called like a bodyBone. Switched off, it leaves them alone.
class animator : public component {
public:
    animator();
    ~animator() override;

    setting<ref<animatorController>> controller;
    void setController(ref<animatorController>);  ///< Starts from its first states.
    std::vector<std::string> parameters;          ///< Their values at the start, where the controller's own do not fit: "Forward = 1".
    float speed = 1;                              ///< 0 freezes the pose.
    bool useRootMotion = true;                    ///< Whether clips move the object, and not only its bones.
    bool sendsEvents = true;                      ///< Whether clips call operations of the object's components.
    bool posedUnseen = false;                     ///< Bones move even while no camera sees the body.

    // Parameters of the controller. One that it does not have is ignored, and reads as 0.
    void setFloat(animatorName, float value);
    void setFloat(animatorName, float target, float dampingTime, float deltaTime);  ///< Eases toward the target.
    void setInteger(animatorName, int value);
    void setBool(animatorName, bool value);

    void setTrigger(const std::string& name) { setTrigger(animatorId(name)); }

    void setTrigger(int id);  ///< On until a transition has used it.
    void resetTrigger(int id);
    float getFloat(animatorName) const;
    int getInteger(animatorName) const;
    bool getBool(animatorName) const;
    std::vector<float> values() const;          ///< All of them, in the controller's order: floats, integers, bools, triggers.
    void setValues(const std::vector<float>&);  ///< What is missing, or no number, stays as it is.

    // States. Layer -1 is the first one that has the state; a name that none has is ignored.
    void crossFade(animatorName state, float seconds, int layer = -1, float normalizedTime = 0);

    void play(const std::string& state) { crossFade(state, 0); }

    bool isInState(animatorName state, int layer = 0) const;  ///< By name; during a transition still the old one.
    int currentState(int layer) const;                        ///< Its id; during a transition the new one's.
    float normalizedTime(int layer) const;                    ///< 0 at its start, 1 after one round, then on.
    bool isInTransition(int layer) const;
    int layerCount() const;
    int layerIndex(const std::string& name) const;  ///< -1: none of that name.
    void setLayerWeight(int layer, float weight);
    void advance(float seconds);  ///< Plays on at once, bones included.
    void restart();               ///< All layers in their first states, all parameters as in the data.

    ref<transform> bone(bodyBone) const;   ///< Empty when the body has none.
    void findBones();                      ///< Anew, after the body was exchanged.
    const rootMotionInfo& motion() const;  ///< Of the present frame.

    /// Brings a part of the body to a place while the current state's normalised time runs from `from` to `to`,
    /// by changing the root motion. Ignored while one runs and during a transition.
    struct targetMatch {
        vector3 position;
        rotation orientation;
        matchedPart part = matchedPart::root;
        vector3 positionWeights = vector3::one;
        float rotationWeight = 0;
        float from = 0, to = 1;
    };

    void matchTarget(const targetMatch&);
    bool isMatchingTarget() const;
    void stopMatchingTarget();

    // Only within `ikPass`, which starts with all weights at 0; the last writer wins.
    vector3 ikPosition(ikGoal) const;  ///< As the clips have it, or as set in this pass.
    rotation ikRotation(ikGoal) const;
    void setIkPosition(ikGoal, vector3 inWorld);
    void setIkRotation(ikGoal, rotation inWorld);
    void setIkPositionWeight(ikGoal, float);
    void setIkRotationWeight(ikGoal, float);
    void setIkGoal(ikGoal, vector3 position, rotation, float weight);  ///< All four at once.
    void setIkHint(ikHint, vector3 position, float weight);
    void setLookAtPosition(vector3 inWorld);
    /// `clamp` 0 lets the head turn as far as it likes, 1 not at all.
    void setLookAtWeight(float weight, float body = 0, float head = 1, float eyes = 0, float clamp = 0.5f);

private:
    friend class animationSystem;
    friend struct animatorInternals;
    void created() override;
    void switchedOn() override;
    void switchedOff() override;
    animatorInternals& initializedInternals() const;
    std::unique_ptr<animatorInternals> internals_;
};
