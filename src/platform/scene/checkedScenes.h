#pragma once
#include "platform/scene/sceneObject.h"
#include <string>

/// What a whole scene may lack: `checkData` asks with all its top objects, and tells any answer that isn't empty.
///     static const checkedScenes listener([](const std::vector<sceneObject*>& all) -> std::string { … });
class checkedScenes {
public:
    checkedScenes(std::string (*whatIsWrong)(const std::vector<sceneObject*>&));
    inline static std::string file;            ///< The scene that is asked about, as game.json names it.
    template <class T> static ref<T> find(const std::vector<sceneObject*>& all) {
        for (const sceneObject* o : all) if (const auto found = o->getBelow<T>(true)) return found;
        return {};
    }
    /// What to tell of the first T that is wrong.
    template <class T, class Question> static std::string wrong(const std::vector<sceneObject*>& all, Question isWrong, const std::string& words) {
        for (const sceneObject* o : all) for (const auto& c : o->allBelow<T>(true)) if (isWrong(*c)) return c->object().path() + ": " + words;
        return {};
    }
};
