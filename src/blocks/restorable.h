#pragma once
#include <optional>

/// What a setting was before somebody changed it for a while. Further changes keep what the first one found, and
/// putting back twice, or what was never changed, does nothing.
template <class T> class restorable {
public:
    void change(T& setting, const T& value) {
        if (!before_) before_ = setting;
        setting = value;
    }
    void restore(T& setting) {
        if (before_) setting = *before_;
        before_.reset();
    }
    bool isChanged() const { return before_.has_value(); }

private:
    std::optional<T> before_;
};
