#include "core/playerComponentsManager.h"
#include "platform/physics/collider.h"
#include "platform/scene/rules.h"

/// The character's own part of this class, when that stands elsewhere.
static const component* ownPartElsewhere(const playerComponentsManager& character, const component& candidate) {
    for (const auto& f : character.type().fields) {
        if (f.type->kind != reflection::valueType::reference || f.type->name != candidate.type().name) continue;
        const auto& field = *reinterpret_cast<const refBase*>(static_cast<const char*>(dynamic_cast<const void*>(&character)) + f.offset);
        const auto own = dynamic_cast<const component*>(resolve(field.id));
        if (own && &own->object() != &candidate.object()) return own;
    }
    return nullptr;
}

/// Settings that a scene gives to the character or to his body, while the part that works stands elsewhere, make a second
/// one, which does nothing. What is solid above him is no part of him: a tower has a health of its own.
static std::string describeStrayPart(const playerComponentsManager& character) {
    std::vector<component*> candidates = character.object().components();
    const auto above = character.object().parent();
    if (above && !above->get<collider>()) candidates.insert(candidates.end(), above->components().begin(), above->components().end());
    for (const component* c : candidates)
        if (const component* const own = ownPartElsewhere(character, *c))
            return std::string(c->type().name) + " on " + c->object().path() + ": the character's own stands on " + own->object().path();
    return {};
}

static const faults parts[] = {{describeStrayPart}};
