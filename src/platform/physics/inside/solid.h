#pragma once
#include "platform/physics/inside/placedCollider.h"
#include "platform/physics/rigidBody.h"

/// What Bullet moves: a rigidBody with its colliders, or a single collider that has none above it.
/// A body has a true pose in each step, the simulation's or, when it is kinematic, the game's. Frames between two steps
/// see it on its way.
class solid : public recycled<solid> {
public:
    solid(rigidBody*, transform&);
    static solid& of(const btCollisionObject* o) { return *static_cast<solid*>(o->getUserPointer()); }

    static constexpr float fastest = 50;      ///< Metres a second: more than that is a jump, which nobody sees or feels.
    rigidBody* const owner;                   ///< Null for a collider that stands alone.
    transform& place;

    // What steps and frames ask of those at rest, too, lies together.
    std::uint64_t movedIn = 0;                ///< The last step in which it moved; frames of that one see it on its way.
    solid* above = nullptr;                   ///< The nearest body of which its object is a descendant.
    solid* carrier = nullptr;                 ///< The moving thing on which it stands, maybe with others between.
    solid* under = nullptr;                   ///< While carriers are looked for: what it stands on itself …
    float aside = 0;                          ///< … and how far beside its middle.
    int still = 3;                            ///< Steps since others took it along last, at most one a frame; from 3 on it rests.
    bool inWorld = false, listed = false, moving = false, woke = false, isLimb = false;
    std::vector<class placedWheel*> wheels;

    btRigidBody bullet;
    std::vector<placedCollider*> parts;       ///< All its colliders, triggers too.
    std::vector<class placedJoint*> joints;   ///< Which tie it to others while it is in the world.
    int depth = 0;                            ///< Of its object in the scene.

    btTransform now, before;                  ///< The object after the last step and before it, if it moved in that one; else both are the same.
    btTransform frame;                        ///< Bullet's frame in the object's: centre of mass, and axes in which it turns evenly.
    btVector3 velocityBefore{0, 0, 0};        ///< Before the last step.
    btVector3 weight{0, 0, 0};                ///< What pulls at it, as an acceleration.
    vector3 seenPosition, seenLocalPosition;  ///< Where its transform was when the physics last looked.
    rotation seenTurn, seenLocalTurn;
    bool isLost = false, isStranded = false;  ///< Out of reach, by the game or by itself.

    // Others take it along: the game, a moving parent, or what it stands on.
    struct motion { btVector3 way{0, 0, 0}, turn{0, 0, 0}; };
    motion drift;                             ///< How fast, in this step. It has gone that way already.
    bool carries = false;                     ///< Is a carrier, or was one.
    bool swayed = false;                      ///< Moved, which its riders have not followed yet …
    btTransform swayedFrom;                   ///< … from where.
    void standOn(solid& ground, const btPersistentManifold&, float sign);  ///< It stands there if the contacts say so and nothing is more `under` it.
    void standOnWheels();
    motion driftOn(const solid& carrier) const;
    // A character that hangs on a free body, a cart on which it stands, goes with it: its velocity counts from there, too.
    solid* cart = nullptr;                    ///< As in the last step …
    btVector3 cartSpeed{0, 0, 0};             ///< … and how fast that went where the character is.
    void feelCart(solid*);

    bool isDynamic() const { return owner && !owner->isKinematic; }
    bool isAwake() const { return woke || bullet.isActive(); }  ///< Also in the step in which it falls asleep.
    bool isAtRest() const { return still >= 3; }
    btTransform seen() const { return btTransform(toBullet(seenTurn), toBullet(seenPosition)); }
    bool hasMoved() const;                    ///< Its transform is elsewhere …
    bool hasMovedItself() const;              ///< … and not only because a parent is.
    void beginStep();                         ///< Before it moves in one.
    bool isOnItsWay() const;                  ///< Frames see it between its two poses.
    void show(float fraction);
    void placed();                            ///< The game put a dynamic one where its transform is.
    void taken(bool itself);                  ///< The game or a parent took it there.
    void takenFrom(const btTransform&);       ///< Bullet's body was there before.
    /// The frames since their last step covered so many seconds; none: this is not the first step of a frame.
    void measure(std::optional<float> frames, float step);
    void rebuild();                           ///< Shape, centre of mass and inertia from its parts; not while in the world.
    void follow() { bullet.setWorldTransform(now * frame); }  ///< Puts Bullet's body where the object is.
    void rest();                              ///< Finds how slow it must be to fall asleep …
    void restAsLimb() { bullet.setSleepingThresholds(0.8f, 3); }  ///< … or, in this step, what lies among limbs.
    void look();
    void write(const btTransform&);

private:
    motion inFrames_, inStep_, pace_;         // since the last step; what the frames add to `drift`
    btVector3 corrected_{0, 0, 0};            // by the game, in the last step
    vector3 leftAt_;                          // by the game, in its parent
    rotation leftTurned_;
    btCollisionShape* shapeOf(const std::vector<placedCollider*>& hard, float mass, btVector3& inertia);
    std::unique_ptr<btCompoundShape> compound_;
    btEmptyShape none_;
};
