/*
 * Moves items between holders and builds the records that inventories and shops work with.
 * moveItems asks the source how much it has and the target how much it takes, and then removes,
 * adds and notifies both. Amounts passed between containers are in pieces, and a listContainer
 * that counts boxes converts them at its own edge. itemFrom and shopItemFrom turn a catalogue
 * reference into a fresh record, so changes to it leave the catalogue's own entry alone. Stacks
 * merge by name, except where a weapon has a state of its own.
 */
#include "inventory/itemContainer.h"
#include "blocks/named.h"
#include "inventory/inventoryListElement.h"
#include "inventory/inventoryListManager.h"
#include <limits>

int moveItems(itemContainer& from, itemContainer& to, shared<inventoryInfo> item, int amount) {
    if (!item || amount < 1) return 0;
    if (item->isFireWeapon() && amount > 1) {  // one by one: each has its own rounds
        // A call for one piece skips this branch, so the recursion is one level deep. The loop
        // ends at the first weapon that cannot be moved, and total holds those that did move.
        int total = 0;
        while (total < amount && moveItems(from, to, item, 1) == 1) ++total;
        return total;
    }
    const inventoryInfo itemCopy = from.copyWithContents(*item);  // its slot may be empty in a moment, or hold something else
    const int available = std::min(amount, from.amountOf(*item));
    // If 10 are asked for, 6 are there and the target accepts 4, then 4 move. Nothing has changed
    // on either side up to here, so giving up needs no undoing.
    const int moved = available > 0 ? std::min(available, to.acceptedAmount(itemCopy, available)) : 0;
    if (moved < 1) return 0;
    from.remove(item, moved);
    to.add(itemCopy, moved);
    // Both holders are told after both have changed, so neither reacts to a half-finished move.
    from.contentsChanged();
    to.contentsChanged();
    return moved;
}

// The largest int lets the std::min in moveItems settle on the amount that was asked for.
int infiniteContainer::amountOf(const inventoryInfo&) { return std::numeric_limits<int>::max(); }

/// Items of one name stack, unless one has a state of its own.
static shared<inventoryInfo> findMergeable(const std::vector<shared<inventoryInfo>>& list, const inventoryInfo& item) {
    const auto found = std::find_if(list.begin(), list.end(),
            [&](const auto& entry) { return entry->Name == item.Name && !entry->hasWeaponState() && !item.hasWeaponState(); });
    return found == list.end() ? nullptr : *found;
}

shared<inventoryInfo> listContainer::entryOf(const inventoryInfo& item) const {
    // The very record is looked for before the name, since several weapons of one name can lie in
    // the list, each with its own rounds.
    for (const auto& entry : list_)
        if (entry.get() == &item) return entry;
    return firstNamed(list_, item.Name);
}

int listContainer::amountOf(const inventoryInfo& item) {
    const auto entry = entryOf(item);
    // Three boxes of 20 answer 60. An endless entry reports the largest int whatever its amount
    // says.
    return !entry ? 0 : isEndless(*entry) ? std::numeric_limits<int>::max() : entry->amount * piecesPerUnit(*entry);
}

void listContainer::remove(const shared<inventoryInfo>& item, int amount) {
    const auto entry = entryOf(*item);
    expects(entry && amountOf(*item) >= amount, "only what lies there is taken out: else things multiply");
    // Amounts arrive in pieces, so 40 pieces from boxes of 20 take 2 off the entry. When boxes are
    // counted, callers should pass multiples of the box size, as this is a whole-number division.
    if (!isEndless(*entry)) entry->amount -= amount / piecesPerUnit(*entry);
}

void listContainer::add(const inventoryInfo& item, int amount) {
    auto entry = findMergeable(list_, item);
    if (!entry) {
        entry = std::make_shared<inventoryInfo>(item);
        // The copy still carries the source's amount: without the reset, moving 4 out of a stack
        // of 6 could leave 10 here. The equipped mark and the button belong to the former holder.
        entry->amount = 0;
        entry->isEquiped = false;
        entry->button = nullptr;
        list_.push_back(entry);
    }
    entry->amount += amount / piecesPerUnit(*entry);
}

shared<inventoryInfo> itemFrom(const inventoryListManager& catalogue, const inventoryListElement& reference) {
    // A negative amount in the reference yields no item, just as an unknown one does.
    const auto entry = reference.amount >= 0 ? catalogue.entryOf(reference) : nullptr;
    if (!entry) return nullptr;
    const auto newItem = std::make_shared<inventoryInfo>(*entry);
    newItem->amount = reference.amount;
    newItem->projectilesInMagazine = reference.projectilesInMagazine;
    newItem->attachments = reference.attachments;
    // From here on the amount counts single pieces, so no box size may multiply it again.
    if (newItem->storeTotalAmountPerUnit) newItem->amountPerUnit = 0;
    return newItem;
}

static float resolvePrice(float listedPrice, float usualPrice, bool isMultiplied, float factor) {
    // A listed price above 0 wins, and the multiplier does not touch it. With nothing listed, a
    // usual price of 100 and a factor of 0.5 give 50.
    return listedPrice > 0 ? listedPrice : isMultiplied ? usualPrice * factor : usualPrice;
}

float shopPriceRules::sellPriceOf(const inventoryInfo& item, float listedPrice) const {
    return resolvePrice(listedPrice, item.sellPrice, useGeneralSellPriceMultiplier, generalSellPriceMultiplayerPercentage);
}

shared<inventoryInfo> shopItemFrom(const inventoryListManager& catalogue, const inventoryListElement& reference,
        const shopPriceRules& prices) {
    const auto newItem = itemFrom(catalogue, reference);
    if (!newItem) return nullptr;
    // itemFrom may have set this to 0, so it is fetched again. The entry is sure to exist, because
    // itemFrom returns null without one.
    newItem->amountPerUnit = catalogue.entryOf(reference)->amountPerUnit;  // still in boxes
    newItem->vendorPrice = resolvePrice(reference.vendorPrice, newItem->vendorPrice, prices.useGeneralBuyPriceMultiplier,
            prices.generalBuyPriceMultiplayerPercentage);
    newItem->sellPrice = prices.sellPriceOf(*newItem, reference.sellPrice);
    newItem->infiniteVendorAmountAvailable = prices.infiniteVendorAmountAvailable || reference.infiniteAmount;
    if (reference.useMinLevelToBuy) {
        newItem->useMinLevelToBuy = true;
        newItem->minLevelToBuy = reference.minLevelToBuy;
    }
    newItem->spawnObject = reference.spawnObject;
    return newItem;
}

void mergeStacks(std::vector<shared<inventoryInfo>>& list, bool showDebugPrint) {
    std::vector<shared<inventoryInfo>> joined;
    for (const auto& entry : list) {
        const auto first = findMergeable(joined, *entry);
        if (!first) {
            joined.push_back(entry);
            continue;
        }
        if (showDebugPrint) logInformation(first->Name + " " + entry->Name);
        // The first record is changed in place, so whoever shares it sees the sum: entries of 3, 2
        // and 5 become one of 10. The later records drop out of the list, and the order of the
        // first ones stays.
        first->amount += entry->amount;
    }
    list = joined;
}

void collectItemNames(const inventoryListManager& catalogue, std::vector<std::string>& categories,
        std::vector<shared<inventoryManagerStringInfo>>& namesByCategory) {
    categories.clear();
    namesByCategory.clear();
    for (const auto& category : catalogue.inventoryCategoryInfoList) {
        // Both lists grow together, so an index into categories finds its names at the same index
        // in namesByCategory.
        categories.push_back(category->Name);
        const auto names = std::make_shared<inventoryManagerStringInfo>();
        names->Name = category->Name;
        for (const auto& entry : category->inventoryList) names->inventoryManagerListString.push_back(entry->Name);
        namesByCategory.push_back(names);
    }
}

std::string replaceAll(std::string message, std::string_view placeholder, const std::string& replacement) {
    // The search goes on behind the inserted text; otherwise a replacement that contains the
    // placeholder would be found again without end.
    for (std::size_t at = 0; (at = message.find(placeholder, at)) != std::string::npos; at += replacement.size())
        message.replace(at, placeholder.size(), replacement);
    return message;
}
