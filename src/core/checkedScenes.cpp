#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"
#include "platform/scene/checkedScenes.h"

/// The character's own part of this class, when that stands elsewhere.
static const component* ownPart(const playerComponentsManager& who, const component& asked) {
    for (const auto& f : who.type().fields) {
        if (f.type->kind != reflection::valueType::reference || f.type->name != asked.type().name) continue;
        const auto& its = *reinterpret_cast<const refBase*>(static_cast<const char*>(dynamic_cast<const void*>(&who)) + f.offset);
        const auto own = dynamic_cast<const component*>(entityAt(its.id));
        if (own && &own->object() != &asked.object()) return own;
    }
    return nullptr;
}
/// `--check-data` tells settings that a scene gives to the character or to his body, while the part that works stands
/// elsewhere: they make a second one, which does nothing. What is solid above him is no part of him: a tower has a health of its own.
static const checkedScenes strayParts([](const std::vector<sceneObject*>& all) -> std::string {
    for (const sceneObject* o : all) for (const auto& who : o->allBelow<playerComponentsManager>(true)) {
        std::vector<component*> his = who->object().components();
        const auto above = who->object().parent();
        if (above && !above->get<collider>()) his.insert(his.end(), above->components().begin(), above->components().end());
        for (const component* c : his) if (const component* const own = ownPart(*who, *c))
            return c->object().path() + ": " + std::string(c->type().name) + ": the character's own stands on " + own->object().path();
    }
    return {};
});
