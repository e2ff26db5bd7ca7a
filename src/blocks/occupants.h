#pragma once
#include "platform/scene/ref.h"
#include <vector>

class collider;
class sceneObject;

/// Who is inside a trigger. Bodies with several colliders come in with their first and leave with their last one.
/// Physics does not report who is switched off or destroyed inside: `takeGone` finds them.
class occupants {
public:
    /// Whom a collider belongs to: the object of its body, else its own.
    static ref<sceneObject> ownerOf(const ref<collider>&);
    static bool isPart(const ref<collider>&);          ///< A trigger that its owner carries, as the sole of a foot: he comes himself.

    bool enter(const ref<collider>& c) { return enter(c, ownerOf(c)); }   ///< True when its owner was not inside yet.
    bool enter(const ref<collider>&, const ref<sceneObject>& who);        ///< For whoever sees other owners in them.
    bool leave(const ref<collider>&);                  ///< True when its owner has left altogether.
    std::vector<ref<sceneObject>> takeGone();          ///< Those who are inside no more without having left; once.
    std::vector<ref<sceneObject>> keepOnly(const std::vector<ref<collider>>& stillInside);  ///< Answers who has left.
    bool has(const ref<sceneObject>&) const;
    std::vector<ref<sceneObject>> all() const;         ///< In the order in which they came.
    bool empty() const { return inside_.empty(); }
    void clear() { inside_.clear(); }
    void forget(const ref<sceneObject>& who) { std::erase_if(inside_, [&](const entry& e) { return e.who == who; }); }  ///< Its next collider brings it in anew.

private:
    template <class F> std::vector<ref<sceneObject>> takeThose(F&& gone);
    struct entry { ref<collider> with; ref<sceneObject> who; int placing; };  // switched off and on again it may be elsewhere: the next step tells
    std::vector<entry> inside_;
};
