#pragma once
#include "platform/scene/sceneObject.h"

/// Switches whole lists; what is missing is passed over, and what a switch wakes may change them.
namespace PlixModules::PlixCommonGameLibrary {

inline void setAllActive(const std::vector<ref<sceneObject>>& objects, bool state) {
    for (const auto& o : std::vector(objects))
        if (o) o->setActive(state);
}

inline void setAllEnabled(const std::vector<ref<component>>& behaviours, bool state) {
    for (const auto& b : std::vector(behaviours))
        if (b) b->setEnabled(state);
}

}
