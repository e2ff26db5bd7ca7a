#pragma once
#include "platform/scene/sceneObject.h"
#include <functional>
#include <string>

/// What a whole scene may lack: `checkData` asks with all its top objects, and tells any answer that isn't empty.
///     static const checkedScenes listener([](const std::vector<sceneObject*>& all) -> std::string { … });
class checkedScenes {
public:
    checkedScenes(std::function<std::string(const std::vector<sceneObject*>&)> whatIsWrong);
    inline static std::string file;            ///< The scene that is asked about, as game.json names it …
    inline static std::vector<sceneObject*> roots;         ///< … and its top objects.
    static void tell(const component&, const std::string& fault);
    template <class T> static ref<T> find(const std::vector<sceneObject*>& all = roots) {
        for (const sceneObject* o : all) if (const auto found = o->getBelow<T>(true)) return found;
        return {};
    }
};

/// Parts that do nothing as they are set: `checkData` tells each with its place, and what to write. A table of them:
///     static const checkedParts devices[] = {{[](const jumpPlatform& pad) { return !pad.useWithPlayer; }, "it throws nobody: say \"useWithPlayer\": true"}};
class checkedParts {
public:
    template <class Question> checkedParts(Question isWrong, const char* fault) { ask(+isWrong, fault); }

private:
    template <class T> static void ask(bool (*isWrong)(const T&), const char* fault) {
        checkedScenes([=](const std::vector<sceneObject*>& all) -> std::string {
            for (const sceneObject* o : all) for (const auto& part : o->allBelow<T>(true)) if (isWrong(*part)) checkedScenes::tell(*part, fault);
            return {};
        });
    }
};
