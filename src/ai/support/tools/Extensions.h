#pragma once
#include "platform/scene/sceneObject.h"

namespace PlixModules::PlixUtilities::Extensions {

class StringExtensions {
public:
    static std::string FirstCharToUpper(const std::string& input);                       ///< Throws when it is empty.
    static std::string GetWithoutIllegal(const std::string& path);                       ///< Without what no file's name may contain.
    static std::string RemoveAfter(const std::string& text, const std::string& marker);  ///< With the marker; throws without one.
    static std::vector<std::string> GetWords(const std::string& text, const std::vector<std::string>& separators);
    static std::string RemoveMany(std::string text, const std::vector<std::string>& strings);  ///< Until none is left.
    /// Between spaces, whatever the separators.
    static std::vector<std::string> GetWordsByWhitespaces(const std::string& text, const std::vector<std::string>& separators = {});
    static int GetWordCount(const std::string& text);
};

enum class MoveDirection { Up, Down };

class ListExtensions {
public:
    /// Changes places with its neighbour, if it has one there.
    template <class T>
    static void Move(std::vector<T>& list, int index, MoveDirection direction) {
        const int otherIndex = index + (direction == MoveDirection::Down ? 1 : -1), count = static_cast<int>(list.size());
        if (index >= 0 && index < count && otherIndex >= 0 && otherIndex < count)
            std::swap(list[static_cast<std::size_t>(index)], list[static_cast<std::size_t>(otherIndex)]);
    }
};

class TransformExtensions {
public:
    /// It and all below it, depth first, behind what the list holds.
    static std::vector<ref<transform>> GetTransformsRecursive(const ref<transform>&, std::vector<ref<transform>> list = {});
};

class SceneObjectExtensions {
public:
    template <class T>
    static ref<T> AddOrGetComponent(const ref<sceneObject>& object) {
        return object->getOrAdd<T>();
    }
};

}
