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

    bool enter(const ref<collider>&);                  ///< True when its owner was not inside yet.
    bool leave(const ref<collider>&);                  ///< True when its owner has left altogether.
    std::vector<ref<sceneObject>> takeGone();          ///< Those who are inside no more without having left; once.
    bool has(const ref<sceneObject>&) const;
    std::vector<ref<sceneObject>> all() const;         ///< In the order in which they came.
    bool empty() const { return inside_.empty(); }
    void clear() { inside_.clear(); }

private:
    struct entry { ref<collider> with; ref<sceneObject> who; };
    std::vector<entry> inside_;
};
