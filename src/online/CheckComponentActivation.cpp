#include "online/CheckComponentActivation.h"
#include "online/ControllerCheckNetViewIsMine.h"

static void enable(const std::vector<ref<component>>& all) {
    for (const auto& c : std::vector(all))
        if (c) c->setEnabled(true);
}

void CheckComponentActivation::created() {
    isObjMine = _firstCheckScript && _firstCheckScript->isObjMine;
    if (isObjMine) return;
    const auto stays = [this](const component& c) {
        return std::any_of(_componentToSave.begin(), _componentToSave.end(), [&](const auto& s) { return s && &s->type() == &c.type(); });
    };
    for (component* c : std::vector(object().components()))
        if (!stays(*c)) world().destroyNow(ref<component>(c));
}

void CheckComponentActivation::ActivateMineComponents() { enable(_mineComponents); }

void CheckComponentActivation::ActivateOtherComponents() { enable(_otherComponents); }

void CheckComponentActivation::DestroyOtherComponents() {
    for (const auto& c : std::vector(_destroyComponents))
        if (c) world().destroy(c);
}
