#pragma once
#include "platform/animation/animationClip.h"
#include "platform/animation/bodyBone.h"
#include <memory>

class stateBehavior;

class stateMachine;

/// Which clips a body plays when. Data names it by its file in data/controllers without folder and ending.
/// Files in a folder of the same name add to it. docs/animations.md shows how to write one.
class animatorController : public asset {
public:
    // The parameters by name, 0 or false unless "Air Speed = 1" says otherwise.
    std::vector<std::string> floats, integers, bools, triggers;

    /// One clip, or several that blend by the value of one or two float parameters.
    struct motion {
        ref<animationClip> clip;
        float speed = 1;
        bool mirrored = false;  ///< Left and right exchanged.
        std::string by, and_;   ///< The parameters that choose among `of`.
        std::vector<shared<motion>> of;
        float x = 0, y = 0;  ///< The values of the parameters at which this one of `of` plays alone.
    };

    /// A way out of a state, taken when all conditions hold: "OnGround", "!OnGround", "Forward > 0.5", "Action ID = 3".
    struct transition {
        std::string to;
        std::vector<std::string> when;
        float after = -1;    ///< Not before so many rounds of the state; without any condition 1.
        float over = 0.15f;  ///< Seconds of cross-fade.
        float startAt = 0;   ///< Where in the next state, in rounds.
    };

    /// To the components of the animator's object.
    struct message {
        std::string operation, with;
    };

    /// Without a motion, a layer lets those below show through, the first one the body as the scene has it.
    struct state : motion {
        std::string name;
        std::vector<transition> ways;  ///< The first that is open is taken.
        std::vector<std::string>
                whenever;   ///< It is entered from any other state as soon as all these hold. Of several states the first wins.
        float over = 0.1f;  ///< Seconds of cross-fade when `whenever` brought it.
        std::vector<message> entered, left;
        std::vector<ref<stateBehavior>> behaviors;
    };

    struct layer {
        std::string name;
        std::vector<bodyBone> bones;  ///< Those that it moves, with all that hang on them; none: the whole body.
        float weight = 1;
        std::vector<shared<state>> states;  ///< It begins in the first.
    };

    std::vector<shared<layer>> layers;

    animatorController();
    ~animatorController() override;
    std::string label() const override;   ///< "controllers/guard.json"
    const stateMachine& machine() const;  ///< What the data says, checked and quick to run; made on first use.

protected:
    bool load(const std::string& path) override;

private:
    void merge(const animatorController& part);
    mutable std::unique_ptr<stateMachine> machine_;
};
