#pragma once
#include "platform/scene/component.h"

class rigidBody;
class jointLimits;
class physicsJoint;

/// Hangs the body of its object on another one, or on the place where it stands. The two pass through each other.
/// It gives way by its kind's limits, counted from how the two stood to each other when the data was read, or at
/// `connect`; it goes on counting from there however often it, a body or a shape is switched off and on.
class joint : public component {
public:
    ref<rigidBody> connectedBody;  ///< None: its parent's place, or the world's, which do not feel it.
    vector3 anchor;                ///< The point that both share, in its own frame.

    void connect(ref<rigidBody> to);  ///< As the two stand to each other now.

    /// How the connected one stood, seen from here. Copies have it from their original.
    struct relativePose {
        bool known = false;
        vector3 position;
        rotation orientation;
    };

    relativePose restPose;

protected:
    void dataLoaded() override;
    void copiedFrom(const component&) override;
    void created() override;
    void switchedOn() override;
    void switchedOff() override;
    void rebuildConstraint();  ///< After a change of what `fillLimits` reads.

private:
    friend class physicsJoint;
    friend class physicsSystem;
    virtual void fillLimits(jointLimits&) const = 0;
    void captureRestPose();
    physicsJoint* physicsJoint_ = nullptr;  // in the physics; none while switched off
    handle attachedTo_;                     // whose pose `restPose` is; none: the world's
};
