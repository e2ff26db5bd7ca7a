#pragma once
#include "platform/math/math.h"
#include "platform/reflection/event.h"
#include <functional>
#include <string>
#include <vector>

namespace PlixModules::PlixUtilities {

class Utilities {
public:
    static constexpr color PlixOrange{0.984f, 0.69f, 0.25f, 1};
    static int MeasureMs(const std::function<void()>& act);  ///< How long it takes.
    static void LogMs(const std::function<void()>& act, const std::string& textBeforeMs);
    /// What stands before the marker; empty without one.
    static std::string GetAfter(const std::string& input, const std::string& marker);
};

/// Distances and directions on the ground, which lies along x and z.
class VectorUtilities {
public:
    static float ManhattanDistance(vector2 a, vector2 b) { return std::fabs(a.x - b.x) + std::fabs(a.y - b.y); }

    static float ManhattanDistance2d(vector3 a, vector3 b) { return ManhattanDistance(ToVector2(a), ToVector2(b)); }

    static vector2 ToVector2(vector3 v) { return {v.x, v.z}; }

    static vector3 ToVector3(vector2 v) { return {v.x, 0, v.y}; }
};

class RandomChance {
public:
    static bool Get(float percentChance);  ///< 0 is never, 100 always.
};

class Cast {
public:
    /// The same thing as a T, which the callback gets as well; empty when it is none.
    template <class T>
    static ref<T> Try(const ref<objectBase>& data, const std::function<void(ref<T>)>& callback = {}) {
        const ref<T> typed = as<T>(data);
        if (typed && callback) callback(typed);
        return typed;
    }
};

/// A flag that tells when it changes: first, while it still has its old value.
class ActionBool {
public:
    explicit ActionBool(delegate<bool> callback) : onValueChange(callback) {}

    bool BoolValue() const { return boolValue; }

    void BoolValue(bool value) {
        if (value != boolValue) onValueChange(value);
        boolValue = value;
    }

    operator bool() const { return boolValue; }

private:
    bool boolValue = false;
    delegate<bool> onValueChange;
};

struct ID2 {
    int x = 0, y = 0;

    ID2 operator+(ID2 o) const { return {x + o.x, y + o.y}; }

    bool operator==(const ID2&) const = default;

    std::string ToString() const { return std::to_string(x) + ", " + std::to_string(y); }
};

class DebugUtilities {};

}
