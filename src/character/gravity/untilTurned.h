#pragma once
#include "platform/scene/ref.h"
#include <vector>

class sceneObject;

/// Characters who have come to a place or left it, so that another gravity is theirs. Who is in the middle of a turn
/// turns to the end first: a gravity that changed back at once would throw him to and fro at the border.
class untilTurned {
public:
    void add(const ref<sceneObject>& who);
    void forget(const ref<sceneObject>& who) { std::erase(waiting_, who); }
    std::vector<ref<sceneObject>> take();     ///< Those who do not turn, or no more; each once.

private:
    std::vector<ref<sceneObject>> waiting_;
};
