#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <optional>
#include <vector>

class collider;
class sceneObject;

/// Who is inside a trigger. Bodies with several colliders come in with their first and leave with their last one.
/// Physics does not report who is switched off or destroyed inside: `removeGone` finds them.
class occupants {
public:
    /// Whom a collider belongs to: the object of its body, else its own.
    static ref<sceneObject> ownerOf(const ref<collider>&);
    /// A body hears of the zones of all things on it, too: a button's may reach ashore, and who only steps back from one is still aboard.
    static bool isInside(const sceneObject& zone, const ref<collider>&);
    static bool isDisabled(const sceneObject& zone);        ///< It tells of nobody who leaves it, and then anew of all who are there.
    static bool isBodyTrigger(const ref<collider>&);          ///< A trigger that its owner carries, as the sole of a foot: he comes himself.

    bool enter(const ref<collider>& c) { return enter(c, ownerOf(c)); }   ///< True when its owner was not inside yet, or was switched off since.
    bool enter(const ref<collider>&, const ref<sceneObject>& owner);        ///< For whoever sees other owners in them.
    bool leave(const ref<collider>&);                  ///< True when its owner has left altogether.
    /// Those who are inside no more without having left; once. Of a zone that is off these are all.
    std::vector<ref<sceneObject>> removeGone(const sceneObject* zone = nullptr);
    /// For events: who lies or sits there without a collider stays until he is elsewhere, and comes in anew as he gets up.
    /// A zone that is off forgets them in silence.
    std::vector<ref<sceneObject>> removeMovedAway(const sceneObject& zone);
    std::vector<ref<sceneObject>> keepOnly(const std::vector<ref<collider>>& stillInside);  ///< Answers who has left.
    bool has(const ref<sceneObject>&) const;
    std::vector<ref<sceneObject>> all() const;         ///< In the order in which they came.
    bool empty() const { return inside_.empty(); }
    void clear() { inside_.clear(); }
    void forget(const ref<sceneObject>& owner) { std::erase_if(inside_, [&](const entry& e) { return e.owner == owner; }); }  ///< Its next collider brings it in anew.

private:
    struct entry {
        ref<collider> part;
        ref<sceneObject> owner;
        mutable int generation;                   // switched off and on again it may be elsewhere: the next step tells. 0: he lies there
        bool isStillValid() const;                     // as he came, but for a moment without this collider
        mutable std::optional<vector3> lastOffset = {};   // where he lay, seen from the zone, when it last looked for him
    };
    static bool isNear(const sceneObject& zone, const entry&);
    template <class F> std::vector<ref<sceneObject>> removeIf(F&& isGone);
    std::vector<ref<sceneObject>> removeAbsent(const sceneObject* restingZone);
    std::vector<entry> inside_;
    int colliderGeneration_ = 0;                       // when all of them were there; 0: look again
};
