#pragma once
#include "platform/scene/ref.h"
#include <vector>

class sceneObject;

/// Characters who have come to a place or left it, so that another gravity is theirs. Who is in the middle of a turn
/// turns to the end first: a gravity that changed back at once would throw him to and fro at the border. Who drives gets out first.
class pendingGravityChanges {
public:
    void add(const ref<sceneObject>& object);
    std::vector<ref<sceneObject>> takeReady();  ///< Those who neither turn nor drive now; each once.

    const std::vector<ref<sceneObject>>& all() const { return waiting_; }

private:
    std::vector<ref<sceneObject>> waiting_;
};
