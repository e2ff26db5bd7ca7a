#pragma once
#include "platform/scene/component.h"

/// What missions and courses tell a player over the game: a name, what is to be done, the time that is left. Whoever wrote
/// last has the place, that of the words and that of the clock: a course knows the time only, and its mission the rest.
/// When he is done, the newest of the others has it again.
class missionScreen : public component {
public:
    struct lines {
        std::string name, description, time;
        bool showsName = false, showsDescription = false, showsTime = false;
    };
    /// That of this player, beside his `showGameInfoHud`; he may have none.
    static ref<missionScreen> of(const ref<sceneObject>& player);

    void write(const ref<component>& owner, const lines&);
    void writeTime(const ref<component>& owner, const std::string& time);     ///< It runs, and takes nobody's place.
    void remove(const ref<component>& owner);

private:
    struct entry { ref<component> owner; lines content; };
    std::vector<entry> entries;                // the newest last
    void showNewest();
    void showLine(const char* group, const char* element, bool isShown, const std::string& text) const;
};
