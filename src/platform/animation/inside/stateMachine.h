#pragma once
#include "platform/animation/animatorController.h"
#include "platform/animation/inside/pose.h"

/// An animator controller with all names turned into indices.
class stateMachine {
public:
    explicit stateMachine(const animatorController&);

    struct parameter {
        int id;
        float initialValue;
        bool isTrigger;
    };

    struct condition {
        int parameterIndex;

        enum { above, below, equal, different } test;

        float value;
    };

    struct transition {
        int targetIndex;
        std::vector<condition> conditions;
        float exitTime, fadeTime, normalizedStart;
    };

    struct motion {
        ref<animationClip> clip;
        float speed = 1;
        bool mirrored = false;
        int xParameter = -1, yParameter = -1;
        std::vector<motion> children;
        vector2 blendPosition;
        /// To each neighbour in a blend by two parameters, scaled: a dot product gives the share of the way there.
        std::vector<vector2> neighbourAxes;

        bool isEmpty() const { return !clip && children.empty(); }
    };

    struct state {
        int id;
        motion playedMotion;
        std::vector<transition> transitions;
        const animatorController::state* definition;
        bool hasTimedTransition = false;
    };

    struct layer {
        std::vector<state> states;
        std::vector<transition> anyStateTransitions;
        alignas(16) std::array<float, bodyPose::paddedBoneCount> mask{};  ///< By bone: 1 or 0.
        float weight;
        const std::string* name;
    };

    std::vector<parameter> parameters;       ///< Sorted by id.
    std::vector<int> parametersInFileOrder;  ///< Their indices, in the order of the data.
    std::vector<layer> layers;

    int findParameterIndex(int id) const;  ///< -1: it has none.
    static int findStateIndex(const layer&, int id);

    struct namedValue {
        std::string name;
        float value;
    };

    static namedValue parseNamedValue(const std::string&);  ///< "Air Speed = 1"; 0 when it says nothing.

private:
    void addParameters(const std::vector<std::string>& namedValues, bool areTriggers);
    int parameterIndexNamed(const std::string&);
    condition conditionFrom(const std::string&);
    transition transitionFrom(const animatorController::transition&, const layer&);
    motion motionFrom(const animatorController::motion&);
    void logFault(const std::string&);
    const animatorController& controller_;
};
