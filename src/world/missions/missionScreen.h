#pragma once
#include "platform/scene/component.h"

/// What missions and courses tell a player over the game: a name, what is to be done, the time that is left. The newest entry with
/// words shows them, the newest with a time its clock: a course has only that, and its mission the rest. When one is
/// removed, the one before it is shown again.
class missionScreen : public component {
public:
    struct lines {
        std::string name, description, time;
        bool showsName = false, showsDescription = false, showsTime = false;
    };

    /// That of this player, beside his `showGameInfoHud`; he may have none.
    static ref<missionScreen> of(const ref<sceneObject>& player);

    void write(const ref<component>& owner, const lines&);
    void writeTime(const ref<component>& owner, const std::string& time);  ///< It runs, and takes nobody's place.
    void remove(const ref<component>& owner);

private:
    struct entry {
        ref<component> owner;
        lines content;
    };

    std::vector<entry> entries;  // the newest last
    void showNewest();
    void setLine(const char* group, const char* element, bool isShown, const std::string& text) const;
};
