#pragma once
#include "platform/scene/sceneObject.h"
#include <functional>
#include <map>
#include <string>

/// The scene whose parts `findDataFaults` asks about: all is made, and nothing has lived yet.
class checkedScene {
public:
    static inline std::string file;  ///< As game.json names it.
    static inline std::map<std::string_view, std::vector<component*>> componentsByClass;

    template <class T>
    static std::vector<ref<T>> all() {
        std::vector<ref<T>> found;
        for (const auto& [type, list] : componentsByClass)
            if (list[0]->type().is(classOf<T>()))
                for (component* c : list) found.push_back(sceneObject::refAs<T>(c));
        return found;
    }

    template <class T>
    static ref<T> find() {
        const auto found = all<T>();
        return found.empty() ? ref<T>() : found[0];
    }

    /// For the tables below.
    static void addRule(const classInfo& (*type)(), bool isFault, std::function<std::string(component&)> whatIsWrong);
};

/// What `findDataFaults` tells of a component's settings. The rules stand in the component's own .cpp, one a row: a question, and the
/// words if it is so, which also say what to write instead; or a function that answers with the words, or with none.
///     static const faults rings[] = {{[](const checkpointElement& its) { return its.tagToSave.empty(); }, "it is for nobody: say tagToSave"}, {duplicateIdFault}};
///     static const advice plates[] = {{[](const fallingPlatform& its) { return its.movementSpeed <= 0; }, "it never comes back: say its movementSpeed"}};
/// `faults` can't be meant so: settings contradict each other, or somebody needed is missing. They are counted, and `./check`
/// fails. `advice` does nothing as it is set, and somebody may want just that: it is told, and counted apart.
/// Each is asked once for every such component of a scene, and only by `findDataFaults`: a game that runs pays nothing.
template <bool isFault>
class rules {
public:
    template <class Question>
    rules(Question isWrong, const char* words) {
        add(+isWrong, words);
    }

    template <class Answer>
    rules(Answer whatIsWrong) {
        add(+whatIsWrong);
    }

private:
    template <class T>
    static void add(bool (*isWrong)(const T&), const char* text) {
        addRule<T>([=](const T& its) { return isWrong(its) ? text : std::string(); });
    }

    template <class T>
    static void add(std::string (*whatIsWrong)(const T&)) {
        addRule<T>(whatIsWrong);
    }
    template <class T>
    static void add(bool (*)(const T&)) = delete;  // it needs words

    template <class T, class Answer>
    static void addRule(Answer whatIsWrong) {
        static_assert(std::is_base_of_v<component, T>, "a rule asks about a component, as in (const doorSystem& its)");
        checkedScene::addRule(&classOf<T>, isFault, [=](component& c) { return whatIsWrong(*sceneObject::refAs<T>(&c)); });
    }
};

using faults = rules<true>;
using advice = rules<false>;
