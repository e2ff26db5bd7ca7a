#pragma once
#include "platform/scene/component.h"
#include "platform/scene/inside/poseFlags.h"

/// Where an object is. Writing it costs little; the poses below it are worked out when somebody reads them.
class transform final : public component {
public:
    transform() = default;
    ~transform() override;

    vector3 position() const { return pose().position; }

    ::rotation rotation() const { return pose().orientation; }

    vector3 eulerAngles() const { return toEuler(pose().orientation); }

    vector3 worldScale() const;

    vector3 localPosition() const { return localPosition_; }

    ::rotation localRotation() const { return localRotation_; }

    vector3 localEulerAngles() const { return toEuler(localRotation_); }

    vector3 localScale() const { return localScale_; }

    void setPosition(vector3);
    void setRotation(::rotation);

    void setEulerAngles(vector3 degrees) { setRotation(::rotation::fromEuler(degrees)); }

    void setPose(vector3 position, ::rotation);
    void setLocalPosition(vector3);
    void setLocalRotation(::rotation);

    void setLocalEulerAngles(vector3 degrees) { setLocalRotation(::rotation::fromEuler(degrees)); }

    void setLocalScale(vector3);
    void setLocalPose(vector3 position, ::rotation);

    /// The same for whoever writes thousands in a frame and knows that both are sound: finite, the rotation of length 1.
    void setLocalPoseUnchecked(const vector3& position, const ::rotation& orientation) {
        expects(isFinite(position), "an unchecked position is finite");
        expects(std::fabs(lengthSquared(orientation) - 1) < 1e-3f, "an unchecked rotation has the length 1");
        localPosition_ = position;
        localRotation_ = orientation;
        if (isFresh()) invalidate();
    }

    vector3 right() const { return pose().orientation * vector3::right; }

    vector3 up() const { return pose().orientation * vector3::up; }

    vector3 forward() const { return pose().orientation * vector3::forward; }

    vector3 pointToWorld(vector3 local) const;  ///< With scale.
    vector3 pointToLocal(vector3 world) const;  ///< An axis scaled to 0 gives 0.

    vector3 directionToWorld(vector3 local) const { return pose().orientation * local; }  ///< Turned only.

    vector3 directionToLocal(vector3 inWorld) const { return inverse(pose().orientation) * inWorld; }

    vector3 vectorToWorld(vector3 local) const;  ///< Turned and scaled.

    void move(vector3 inWorld) { setPosition(position() + inWorld); }

    void moveInOwnAxes(vector3 local) { setPosition(position() + directionToWorld(local)); }

    void turn(vector3 degrees) { setLocalRotation(localRotation_ * ::rotation::fromEuler(degrees)); }  ///< About its own axes.

    void turnInWorld(vector3 degrees) { setRotation(::rotation::fromEuler(degrees) * rotation()); }

    void rotateAround(vector3 point, vector3 axis, float degrees);
    void lookAt(vector3 point, vector3 up = vector3::up);

    ref<transform> parent() const;
    /// Keeps the pose in the world, unless asked to keep the local one. None
    /// is the top of the scene. Itself and its descendants are refused.
    void setParent(ref<transform>, bool keepWorldPose = true);
    /// Off: its pose is one in the world, whatever its parents do; a sheet over the screen hangs below a character like that.
    void setFollowsParent(bool);

    int childCount() const { return static_cast<int>(children_.size()); }

    ref<transform> child(int index) const;  ///< Empty when there is none.

    const std::vector<transform*>& children() const { return children_; }

    /// Set free, in its place, when what it hangs on is destroyed or switched off: who rides a platform outlives it.
    void setOutlivesParent(bool);
    int siblingIndex() const;
    void setSiblingIndex(int);

    void moveToFirst() { setSiblingIndex(0); }

    void moveToLast();
    bool isSameOrBelow(ref<transform>) const;
    ref<transform> root() const;
    ref<transform> find(std::string_view path) const;  ///< "leaf/hinge", "../switch"; "." is itself.

    /// The pose in the world as one matrix: the three axes with scale and shear, and the position.
    struct worldPose {
        vector3 xAxis = vector3::right, yAxis = vector3::up, zAxis = vector3::forward, position;
        ::rotation orientation;
    };

    const worldPose& pose() const {
        if (!isFresh()) refresh();
        return pose_;
    }

    /// A system of the platform (0 physics, 1 picture, 2 navigation … 6) asks to hear of its moves; see scene::takeMovedTransforms.
    void addWatcher(unsigned system);  ///< Unsigned, as the next two: no event can hand that over.

    bool isWatchedBy(unsigned system) const { return *flags_ & 1u << system; }

    void removeWatcher(unsigned system) { *flags_ &= static_cast<std::uint8_t>(~(1u << system)); }

private:
    friend class scene;
    friend class sceneObject;

    bool isFresh() const { return *flags_ & poseFlags::fresh; }

    void refresh() const;
    void refreshOne() const;
    void invalidate();  // its pose and all below it must be worked out again
    void invalidateByWalking();
    void queueForWatchers(unsigned systemBits);
    void onSubtreeChanged();  // something hangs there now, or no longer does
    void gatherSubtreeFlags(std::size_t maxFlags);
    bool rejectUnless(bool finite);
    template <class field>
    void assign(field& own, const field& given);

    const transform* poseParent() const { return followsParent_ ? parent_ : nullptr; }  // what its local pose counts from

    std::vector<transform*> children_;
    poseFlags* sharedFlags_ = nullptr;  // to which the flags belong, if they aren't its own

    // Two cache lines are all that a move needs of it: crowds don't fit into the caches.
    alignas(64) mutable worldPose pose_;
    vector3 localPosition_, localScale_ = vector3::one;
    ::rotation localRotation_;
    transform* parent_ = nullptr;
    std::uint8_t* flags_ = &ownFlags_;  // whatever lies below a stale one is stale too
    unsigned packedFlagCount_ = 1;      // so many flags from there are those of its tree; 0: they lie scattered
    std::uint8_t ownFlags_ = poseFlags::fresh;
    std::uint8_t treeWalkCount_ = 0;                      // how often scattered flags were looked for
    bool followsParent_ = true, hasRefusedPose_ = false;  // whether it was given a pose that is no number
};
