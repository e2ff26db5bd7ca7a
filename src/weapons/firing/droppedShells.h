#pragma once
#include "platform/math/math.h"
#include "platform/scene/ref.h"
#include <vector>

class collider;
class sceneObject;
class soundClip;
class transform;

/// The shells that a gun has ejected: the oldest makes room for the newest, and three seconds after the last shot all are gone.
class droppedShells {
public:
    struct ejection {
        ref<sceneObject> shell;  ///< The template.
        ref<transform> port;
        vector3 force;
        ref<collider> shooterCollider;  ///< They do not bump into him.
        ref<soundClip> sound;           ///< None: the pooled shell keeps its last one.
        int poolSize = 30;              ///< 0: it comes from no pool.
        int maxCount = 30;              ///< On the ground at once; -1: they stay for good.
    };

    void eject(const ejection&);

    void postponeRemoval() { secondsSinceShot_ = 0; }

    void updateRemoval(float deltaTime);
    void removeAll();

    std::size_t count() const { return shells_.size(); }

private:
    std::vector<ref<sceneObject>> shells_;
    float secondsSinceShot_ = 0;
};
