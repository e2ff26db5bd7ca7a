#pragma once
#include "platform/scene/ref.h"
#include <utility>
#include <vector>

/// One entry of a list is chosen, the others are not, even if a callback chooses again: `onBegin` may do so,
/// `onEnd` may not.
class exclusiveChoice {
public:
    bool isFreeToChoose() const { return !isEndingOthers_; }  ///< To be asked before anything is changed for a choice.

    /// Changes all flags first. Then calls `onEnd(entry, whether it was chosen)`
    /// for the others and `onBegin()` for the chosen one, in the order of the list.
    template <class T, class Ends, class Begins>
    void choose(const std::vector<shared<T>>& among, const shared<T>& chosen, bool T::*isChosen, Ends onEnd, Begins onBegin) {
        std::vector<std::pair<shared<T>, bool>> previousChoices;
        for (const auto& entry : among) previousChoices.emplace_back(entry, std::exchange((*entry).*isChosen, entry == chosen));
        for (const auto& [entry, wasChosen] : previousChoices) {
            if (entry == chosen) onBegin();
            else if (!((*entry).*isChosen)) {  // it may have been chosen again by now
                const flagGuard guard{isEndingOthers_};
                onEnd(*entry, wasChosen);
            }
        }
    }

    /// Without `onBegin`, for callers that begin the chosen one themselves after all others have ended.
    template <class T, class Ends>
    void choose(const std::vector<shared<T>>& among, const shared<T>& chosen, bool T::*isChosen, Ends onEnd) {
        choose(among, chosen, isChosen, onEnd, [] {});
    }

private:
    struct flagGuard {  // also after exceptions

        explicit flagGuard(bool& flag) : flag_(flag) { flag_ = true; }

        ~flagGuard() { flag_ = false; }

        bool& flag_;
    };

    bool isEndingOthers_ = false;
};
