#pragma once
#include "platform/scene/ref.h"
#include <utility>
#include <vector>

/// One entry of a list holds, the others do not, whatever those who hear of a change ask for meanwhile. As others end,
/// the next one is chosen already: nobody can choose then. Who chooses again as the next one begins gets that.
class onlyOne {
public:
    bool canChoose() const { return !othersEnd_; }       ///< To be asked before anything is changed for a choice.

    /// Changes all flags first. Then calls `onEnd(entry, whether it was chosen)` for the others and `onBegin()` for the chosen one, in the order of the list.
    template <class T, class Ends, class Begins>
    void choose(const std::vector<shared<T>>& among, const shared<T>& chosen, bool T::*holds, Ends ends, Begins begins) {
        std::vector<std::pair<shared<T>, bool>> before;
        for (const auto& entry : among) before.emplace_back(entry, std::exchange((*entry).*holds, entry == chosen));
        for (const auto& [entry, held] : before) {
            if (entry == chosen) begins();
            else if (!((*entry).*holds)) {                   // it may have been chosen again by now
                const ending now{othersEnd_};
                ends(*entry, held);
            }
        }
    }
    /// For those whose chosen one begins after all others have ended: the caller tells it then.
    template <class T, class Ends>
    void choose(const std::vector<shared<T>>& among, const shared<T>& chosen, bool T::*holds, Ends ends) { choose(among, chosen, holds, ends, [] {}); }

private:
    struct ending {                                          // however it goes
        explicit ending(bool& flag) : flag_(flag) { flag_ = true; }
        ~ending() { flag_ = false; }
        bool& flag_;
    };
    bool othersEnd_ = false;
};
