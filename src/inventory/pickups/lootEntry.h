#pragma once
#include "blocks/named.h"
#include "inventory/pickups/pickUpElementInfo.h"
#include "platform/math/random.h"

/// One kind of pickup in a chest or in whoever falls: how many of them, and how much each gives. It is named by its place in
/// the registry's groups, or by its name there.
struct lootEntry {
    std::string name;
    int amount = 1, quantity = 1;
    vector2 amountLimits, quantityLimits;  ///< For random contents.
    int nameIndex = 0;

    static int randomIn(vector2 limits) { return toInt(randomFloat(limits.x, limits.y)); }

    int rollCount(bool isRandom) const { return isRandom ? randomIn(amountLimits) : amount; }

    int rollStackSize(bool isRandom) const { return isRandom ? randomIn(quantityLimits) : quantity; }
};

/// What `findDataFaults` says of random contents, which have limits of their own: what is drawn lies below the upper one.
template <class Groups, class Entries>
std::string findRandomLootFault(bool isRandom, const Groups& contents, Entries entryList) {
    const auto givesNothing = [](vector2 limits) { return limits.x < 1 && limits.y <= 1; };
    if (isRandom)
        for (const auto& group : contents)
            for (const auto& entry : (*group).*entryList)
                if (givesNothing(entry->amountLimits) || givesNothing(entry->quantityLimits))
                    return "randomContent: there is never any \"" + entry->name
                            + "\": give it amountLimits and quantityLimits, and an upper one above 1";
    return {};
}

/// The pickup that an entry means; none when there is no such place.
inline ref<sceneObject> lootTemplate(const std::vector<shared<pickUpElementInfo>>& registry, int groupIndex, int entryIndex) {
    if (groupIndex < 0 || groupIndex >= static_cast<int>(registry.size())) return {};
    const auto& list = registry[groupIndex]->pickUpTypeList;
    return entryIndex >= 0 && entryIndex < static_cast<int>(list.size()) ? list[entryIndex]->pickUpObject : nullptr;
}

/// Data may name groups and pickups instead of counting them: a name that the registry has goes before the number.
template <class Groups, class Entries>
void resolveIndices(const Groups& contents, Entries entryList, const std::vector<shared<pickUpElementInfo>>& registry) {
    for (const auto& group : contents) {
        if (const int namedIndex = indexNamed(registry, group->pickUpType, &pickUpElementInfo::pickUpType); namedIndex >= 0)
            group->typeIndex = namedIndex;
        if (group->typeIndex < 0 || group->typeIndex >= static_cast<int>(registry.size())) continue;
        for (const auto& entry : (*group).*entryList)
            if (const int namedIndex = indexNamed(registry[group->typeIndex]->pickUpTypeList, entry->name); namedIndex >= 0)
                entry->nameIndex = namedIndex;
    }
}
