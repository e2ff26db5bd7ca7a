#pragma once
#include "platform/animation/animator.h"
#include "platform/animation/inside/bakedClip.h"
#include "platform/animation/inside/objectPoses.h"
#include "platform/animation/inside/stateMachine.h"
#include "platform/graphics/renderer.h"
#include "platform/scene/transform.h"

/// What an animator is doing.
struct animatorInternals {
    explicit animatorInternals(animator& a) : owner(a) {}

    static animatorInternals& of(animator& a) { return *a.internals_; }

    animator& owner;
    bool isInitialized = false;
    void update(float seconds, bool posesBones);  ///< A frame; without `posesBones` they stay as they are.
    std::uint64_t objectCallbacks();
    std::size_t cachedComponentCount = 0;
    ref<component> cachedLastComponent;
    std::uint64_t cachedCallbacks = 0;  ///< What the components of the object override.

    // States (animatorStates.cpp)
    struct playingState {
        int state = 0;
        double normalizedTime = 0;  ///< In loops of its clip; it may go on for days.
        float weight = 0, startWeight = 0;
        int firstClip = 0, clipCount = 0, heaviestClip = 0;  ///< In `clips`.
        float loopDuration = 1;                              ///< Of one loop, in seconds.
    };

    struct layer {
        bool isIdle = false;  ///< Nothing plays, and no time will change that.
        int playingCount = 0, sourceState = 0;
        float fadeElapsed = 0, fadeTime = 0;  ///< Seconds of the cross-fade; 0: there is none.
        float weight = 1;
        int firstClip = 0, clipCount = 0;           ///< In `clips`.
        std::array<playingState, 4> playingStates;  ///< The last one is where it is going.

        playingState& newestState() { return playingStates[playingCount - 1]; }
    };

    const stateMachine* machine = nullptr;
    std::vector<float> parameters;
    std::vector<layer> layers;
    std::vector<blendedClip> clips;  ///< All that play in this frame, layer by layer.

    void resetFromController();
    void queueExitCalls();        ///< Of all it leaves as it begins anew; sent with those of the new states.
    void advance(float seconds);  ///< Everything but the bones.
    void enter(int layerIndex, int state, float fadeTime, float normalizedStart);
    void sendQueuedCalls();
    void updateFade(layer&, float seconds);
    bool areMet(const std::vector<stateMachine::condition>&) const;
    void checkTransitions(int layerIndex);
    void addClips(const stateMachine::motion&, float weight);
    void collectClips(playingState&, const stateMachine::motion&);
    void advanceState(playingState&, float seconds);
    void queueCalls(const animatorController::state&, int layer, bool entered);

    struct call {
        const std::string *operation, *with;
        stateBehavior* behavior = nullptr;
        bool entered = false;
        int layer = 0;
    };

    std::vector<call> calls;                   ///< Yet to be made.
    bool defersCalls = false, isDirty = true;  ///< `isDirty`: a parameter changed, or what plays.

    // Root motion (animatorMotion.cpp)
    rootMotionInfo rootMotion;

    struct {
        bool isActive = false;
        animator::targetMatch target;
        int state = 0;
        double startLoop = 0;
    } targetMatching;

    bakedClip::rootPose blendedRootDelta(float firstFrameOffset, float lastFrameOffset) const;
    bool updateRootMotion();  ///< Whether the clips move their object.
    void matchTarget();

    // Bones (animatorPose.cpp)
    const bodySkeleton* skeleton = nullptr;  ///< None: the controller moves parts only.
    std::array<ref<transform>, bodyPose::paddedBoneCount> bones;
    bodyPose pose, restPose;  ///< `restPose`: as the scene has it, for when nothing plays.
    objectPoses movedObjects;
    ref<renderer> bodyRenderer;                   ///< What cameras see of it.
    bool hasBeenPosed = false, wasDrawn = false;  ///< `wasDrawn`: by the last picture.
    bool needsPosing() const;
    void findBones();
    const transform& hipsParent() const;  ///< What the hips hang on: poses and goals count from there.
    void blendPose();
    void writeBones();

    // Inverse kinematics of this frame (animatorIk.cpp)
    struct goal {
        vector3 position;
        rotation orientation;
        float positionWeight = 0, rotationWeight = 0;
        bool hasPosition = false, hasRotation = false;
    };

    struct hint {
        vector3 position;
        float weight = 0;
    };

    std::array<goal, 4> goals;
    std::array<hint, 4> hints;

    struct {
        vector3 position;
        float weight = 0, bodyWeight = 0, headWeight = 1, clampWeight = 0.5f;
        bool hasPosition = false;
    } look;

    void runIk();
    void setBoneRotation(int, rotation);
    void turnBonePair(int first, int second, rotation delta, float firstShare);
    void solveLimbs();
    void lookAt();
};
