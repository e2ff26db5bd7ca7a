#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <optional>
#include <vector>

class collider;
class sceneObject;

/// Who is inside a trigger. Bodies with several colliders come in with their first and leave with their last one.
/// Physics does not report who is switched off or destroyed inside: `removeInactive` finds them.
class occupants {
public:
    /// Whom a collider belongs to: the object of its body, else its own.
    static ref<sceneObject> bodyObjectOf(const ref<collider>&);
    /// Whether it touches one of the zone's own triggers: a body also gets the events of its children's.
    static bool isInZone(const sceneObject& zone, const ref<collider>&);
    static bool isZoneOff(const sceneObject& zone);  ///< Physics reports nobody who leaves it then, and everybody anew once it is on.
    /// A trigger on somebody's body, such as a foot's sole: his solid colliders report him.
    static bool isTriggerOnBody(const ref<collider>&);

    /// True when its owner was not inside yet, or was switched off since.
    bool enter(const ref<collider>& c) { return enter(c, bodyObjectOf(c)); }

    bool enter(const ref<collider>&, const ref<sceneObject>& owner);  ///< For callers that determine the owner themselves.
    bool leave(const ref<collider>&);                                 ///< True when its owner has left altogether.
    /// Removes and answers those who were switched off or destroyed inside; of a zone that is off, all.
    std::vector<ref<sceneObject>> removeInactive(const sceneObject* zone = nullptr);
    /// For events: whoever lies or sits there without colliders stays until he is elsewhere, and enters anew as he gets up.
    /// A zone that is off forgets all without answering them.
    std::vector<ref<sceneObject>> removeGone(const sceneObject& zone);
    std::vector<ref<sceneObject>> removeAllExcept(const std::vector<ref<collider>>& stillInside);  ///< Answers who has left.
    bool has(const ref<sceneObject>&) const;
    std::vector<ref<sceneObject>> all() const;  ///< In the order in which they came.

    bool empty() const { return inside_.empty(); }

    void clear() { inside_.clear(); }

    /// Its next collider brings it in anew.
    void forget(const ref<sceneObject>& owner) {
        std::erase_if(inside_, [&](const entry& e) { return e.owner == owner; });
    }

private:
    struct entry {
        ref<collider> enteredCollider;
        ref<sceneObject> owner;
        mutable int activationId;                        // the collider's as it entered. 0: that is off, but its owner still lies there
        bool hasStayedActive() const;                    // its object was not switched off since
        mutable std::optional<vector3> lastOffset = {};  // of the owner from the zone, when he was last found lying there
    };

    static bool isNear(const sceneObject& zone, const entry&);
    template <class F>
    std::vector<ref<sceneObject>> removeIf(F&& isGone);
    std::vector<ref<sceneObject>> removeSwitchedOff(const sceneObject* zoneToSearch);
    std::vector<entry> inside_;
    int seenActivationChanges_ = 0;  // of all colliders at the last look; 0: look again
};
