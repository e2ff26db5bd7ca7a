#pragma once
#include "platform/physics/inside/physicsCollider.h"
#include "platform/scene/transform.h"

/// Who first needs to know of a change; each also needs what those before it do.
enum class neededBy { query, step, contact };

/// Colliders that changed, each until somebody needs it as it is now:
/// - rays and other queries need all in layers that rays see, and whatever is new or has become a trigger or solid;
/// - a step of the physics needs the solid ones of bodies, too;
/// - whoever looks for contacts after a step needs the triggers, too.
///
/// So only what lies in the layer that rays ignore can wait at all. Its transform is watched quietly: its moves are not even
/// asked for until a step.
class dirtyColliders {
public:
    static constexpr int watcherIndex = 0, quietWatcherIndex = 5;  ///< Their numbers among those who watch transforms.
    static void watch(transform&);

    static bool isWatchedQuietly(const transform& t) { return t.isWatchedBy(quietWatcherIndex); }

    static void endQuietWatch(transform&);  ///< It got another layer, or has something below it that rays see.
    static void unwatch(transform&);

    void add(physicsCollider&);
    void remove(physicsCollider&);
    void clear();

    /// Carries out all that is needed by then, also what is added meanwhile.
    template <class F>
    void flush(neededBy need, F&& flushOne) {
        for (int i = 0; i <= static_cast<int>(need); ++i) {
            auto& list = lists_[i];
            for (std::size_t n = 0; n < list.size(); ++n) {
                list[n]->isDirty = false;
                flushOne(*list[n]);
            }
            list.clear();
        }
    }

private:
    static neededBy computeNeed(const physicsCollider&);

    std::vector<physicsCollider*>& listOf(const physicsCollider& c) { return lists_[static_cast<int>(c.neededFirstBy)]; }

    std::vector<physicsCollider*> lists_[static_cast<int>(neededBy::contact) + 1];
};
