#pragma once
#include "platform/physics/inside/colliderTree.h"
#include "platform/physics/inside/solid.h"
#include "platform/physics/inside/waitingColliders.h"
#include "platform/scene/memberList.h"
#include "platform/platform.h"

class bulletWorld;
class joint;
class placedJoint;
class placedWheel;
class wheelCollider;

/// The physics' part in a frame. Changes are only noted when they happen; `settle` carries them out before the next
/// query or step.
class physicsSystem : public frameSystem {
public:
    physicsSystem();
    ~physicsSystem() override;
    static physicsSystem& get();

    void carry() override;
    void beforeSteps() override;
    void simulate(float step) override;
    void afterSteps() override;
    void sceneCleared() override;

    void enter(collider&);
    void leave(collider&);
    void enter(rigidBody&);
    void leave(rigidBody&);
    void enter(joint&);
    void leave(joint&);
    void enter(wheelCollider&);
    void leave(wheelCollider&);
    void loosen(placedJoint&);                ///< It gives way otherwise now: it is made anew.
    void reshape(placedCollider&);            ///< Its shape is another now.
    void note(solid&);                        ///< Its mass or its centre is.
    void changeKind(solid&);                  ///< It became kinematic or dynamic.
    void note(placedCollider& c) { waiting_.add(c); }  ///< It became a trigger or solid.
    void surfacesChanged() { newSurfaces_ = true; }
    void settle(neededBy = neededBy::contact);  ///< Carries out what they need to know; by default everything.
    /// For whoever looks for those layers alone. Characters move a dozen times a frame, and few who look for something see them.
    void settleFor(layerMask);
    const colliderTree& tree(layerMask layers = layerMask::all) { settleFor(layers); return *tree_; }

    solid* bodyOf(placedCollider&);           ///< The nearest one at its object or above.
    placedCollider* numbered(int number) const { return colliders_[number]; }
    static unsigned orderOf(const collider& c) { return c.placed_ ? c.placed_->order : 0; }

    /// How much of what moved in that step frames see by now.
    float seenPart(unsigned step) const { return step == steps_ ? seen_ : 1; }

    bulletWorld& bullet() { settle(); return *bullet_; }

    /// From now on `takeGroundChanges` answers where something came, went or moved that ways lead over or round:
    /// colliders without a body, and those of obstacles.
    void watchGround();
    std::vector<bounds> takeGroundChanges();
    void obstacleChanged(sceneObject& o);

    void setGravity(vector3);
    vector3 gravity() const { return gravity_; }
    void ignore(collider&, collider&, bool ignored);
    static bool ignores(const collider&, const collider&);
    /// Whether the two are told when they overlap, as triggers are.
    static bool canNotice(const placedCollider&, const placedCollider&);

private:
    struct site { placedCollider* colliders = nullptr; solid* body = nullptr; };  // what an object has
    struct happening {                        // callbacks to come
        callback what;
        ref<collider> a, b;
        unsigned first, second;
        vector3 velocity, otherVelocity;
        std::size_t firstContact, contactCount;      // in `contacts_`: as `a` sees them, then as `b` does
        bool isNewsForA = true, isNewsForB = true;
        std::size_t number = 0;               // in the order in which it was noted
    };

    site& at(const transform&);
    template <class F> void eachOf(const sceneObject&, F&& visit);  // its colliders, and those of its body
    void forgetIfBare(transform&);
    solid* bodyAbove(const transform*);
    void noteBelow(const transform&);
    void moved(transform&);
    void moved(solid&);
    void settleCollider(placedCollider&);
    bool giveShape(placedCollider&, const solid* body);  // these two answer whether it is another one now
    bool giveRole(placedCollider&, solid* body);
    void putInPlace(placedCollider&, solid* body, bool isOther);
    void settleBody(solid&);
    void detach(placedCollider&);
    void takeOut(solid&);
    void emptyWorld();
    void loosen(solid&);                      // Bullet must not meet a joint without its body
    void settleJoints();
    void hang(placedWheel&, solid*);
    void hangWheels();
    void roll(solid&, float step);
    void wakeAround(solid&);
    void forgetContacts(solid&);
    template <class F> void eachBody(F&& visit) { for (rigidBody& b : bodies_) visit(*b.solid_); }
    const std::vector<solid*>& freeBodies();  // which forces move, parents first
    void notice();
    void notice(int watched);
    void settleNoted(neededBy);
    void sway(solid&);
    void startMoving(solid&);
    void stopMoving(solid&);
    void strand(solid&);
    void follow(solid& rider);
    void findRiders(bool also = false);
    void ride(solid&, solid* carrier);
    void letGo(solid&);
    void push(solid&, float step);
    void move(solid&);
    void show(float fraction);
    void settleGround(placedCollider&);
    void changed(placedCollider& c) { if (!std::exchange(c.hasChanged, true)) changed_.push_back(c.number); }
    void findTriggers();
    void findCollisions();
    void tellLate();
    void tell();
    void happens(callback, const placedCollider& a, const placedCollider& b, std::span<const contactPoint> = {});
    void changes(callback, const touch& overlap);

    std::unique_ptr<bulletWorld> bullet_;
    std::unique_ptr<colliderTree> tree_;
    std::vector<site> sites_;                 // by the transform's slot
    std::vector<placedCollider*> colliders_;  // by number
    std::vector<int> freeNumbers_;
    memberList<rigidBody> bodies_;            // parents first
    std::vector<solid*> free_;                // as `freeBodies` found them last
    std::vector<solid*> movers_;              // moved by the game, not by forces
    std::vector<solid*> riders_;              // who stands on them
    waitingColliders waiting_;
    std::vector<solid*> notedSolids_;
    std::vector<placedJoint*> loose_;         // which wait for one of their bodies
    memberList<wheelCollider> wheels_;
    unsigned wheelsHungIn_ = 0;               // for which arrangement their bodies were looked for
    touchList touches_;
    std::vector<int> changed_;                // numbers of the colliders that may overlap others than in the last step
    std::vector<happening> happenings_;
    std::vector<contactPoint> contacts_;      // of all of these
    std::vector<ref<component>> late_;        // switched on among what touches them already
    collision told_;                          // the last one, kept for its room
    static constexpr vector3 usualGravity{0, -9.81f, 0};
    vector3 gravity_ = usualGravity;
    std::vector<bounds> groundChanges_;
    bool watchesGround_ = false;
    unsigned order_ = 0, steps_ = 1, hearing_ = 0, heardAnewIn_ = 0;
    bool jointsToMake_ = false, unordered_ = false, whole_ = true, newSurfaces_ = false, swayed_ = false, newMovers_ = false, empty_ = false;
    float seen_ = 1;                          // of the last step, by frames
    std::optional<float> seconds_ = 0;        // covered by the frames since the last one that had a step
};
