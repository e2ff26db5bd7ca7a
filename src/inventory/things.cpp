/*
 * Moves things between holders, and builds the entries that they hold from the catalogue.
 * moveThings moves no more than the giver has and the receiver has room for, and settles both only
 * after both have changed. A shelf counts its entries in its own units, while the amounts that go
 * through has, give and take are multiplied by contentOf. thingFrom makes a plain entry, and
 * goodsFrom adds prices and conditions of sale to it.
 */
#include "inventory/things.h"
#include "blocks/named.h"
#include "inventory/inventoryListElement.h"
#include "inventory/inventoryListManager.h"
#include <limits>

// what is held by value, so the entry stays alive even if the giver drops it from its list. The
// result is the number moved, 0 if none.
int moveThings(thingHolder& from, thingHolder& to, shared<inventoryInfo> what, int amount) {
    if (!what || amount < 1) return 0;
    // The loop ends at the first one that can't be moved, so the result may be less than amount.
    // The inner calls ask for 1 and don't come back here.
    if (what->isFireWeapon() && amount > 1) {  // one by one: each has its own rounds
        int all = 0;
        while (all < amount && moveThings(from, to, what, 1) == 1) ++all;
        return all;
    }
    const inventoryInfo kind = from.asItLeaves(*what);           // its slot may be empty in a moment, or hold something else
    const int available = std::min(amount, from.has(*what));
    // Asked for 10, with 6 there and room for 4, it moves 4. The outer minimum holds even if the
    // receiver reports more room than was asked for.
    const int moved = available > 0 ? std::min(available, to.hasRoomFor(kind, available)) : 0;
    if (moved < 1) return 0;
    from.give(what, moved);
    to.take(kind, moved);
    from.settle();
    to.settle();
    return moved;
}

// The giver never sets the limit here; only the amount asked for and the receiver's room do.
int elsewhere::has(const inventoryInfo&) { return std::numeric_limits<int>::max(); }

/// What nobody could tell apart from these lies on one heap with them.
static shared<inventoryInfo> alikeIn(const std::vector<shared<inventoryInfo>>& list, const inventoryInfo& what) {
    const auto found = std::find_if(list.begin(), list.end(), [&](const auto& entry) { return entry->Name == what.Name && !entry->isUsed() && !what.isUsed(); });
    return found == list.end() ? nullptr : *found;
}
shared<inventoryInfo> shelf::entryOf(const inventoryInfo& what) const {
    // The very same entry comes before one of the same name, because used things of one name lie
    // in separate entries.
    for (const auto& entry : list_) if (entry.get() == &what) return entry;
    return firstNamed(list_, what.Name);
}
int shelf::has(const inventoryInfo& what) {
    const auto entry = entryOf(what);
    // An amount of 3 with a content of 20 counts as 60.
    return !entry ? 0 : isEndless(*entry) ? std::numeric_limits<int>::max() : entry->amount * contentOf(*entry);
}
void shelf::give(const shared<inventoryInfo>& what, int amount) {
    // Expects an entry to be there; moveThings makes sure of it by asking has first.
    const auto entry = entryOf(*what);
    // Turns single pieces back into the units of the entry: with a content of 20, 40 pieces take 2
    // off. The division is whole, so amount should be a multiple of the content. An entry that
    // reaches 0 stays in the list.
    if (!isEndless(*entry)) entry->amount -= amount / contentOf(*entry);
}
void shelf::take(const inventoryInfo& what, int amount) {
    auto entry = alikeIn(list_, what);
    if (!entry) {
        // Copies the description but not the state it had at its old place: it starts at 0, not
        // equipped and without a button. The amount is added below, as for an entry that was
        // found.
        entry = std::make_shared<inventoryInfo>(what);
        entry->amount = 0;
        entry->isEquiped = false;
        entry->button = nullptr;
        list_.push_back(entry);
    }
    entry->amount += amount / contentOf(*entry);
}

shared<inventoryInfo> thingFrom(const inventoryListManager& catalogue, const inventoryListElement& reference) {
    // A negative amount gives no thing at all, while 0 gives an entry with nothing in it.
    const auto entry = reference.amount >= 0 ? catalogue.entryOf(reference) : nullptr;
    if (!entry) return nullptr;
    // A copy, so the changes below don't reach the catalogue.
    const auto made = std::make_shared<inventoryInfo>(*entry);
    made->amount = reference.amount;
    made->projectilesInMagazine = reference.projectilesInMagazine;
    made->attachments = reference.attachments;
    if (made->storeTotalAmountPerUnit) made->amountPerUnit = 0;
    return made;
}
// A price named for the single thing wins and isn't multiplied. With a usual price of 100 and a
// factor of 0.5, the result is 50, but a named 80 stays 80.
static float priced(float named, float usual, bool isMultiplied, float factor) { return named > 0 ? named : isMultiplied ? usual * factor : usual; }
float shopPrices::paidFor(const inventoryInfo& what, float named) const { return priced(named, what.sellPrice, useGeneralSellPriceMultiplier, generalSellPriceMultiplayerPercentage); }
shared<inventoryInfo> goodsFrom(const inventoryListManager& catalogue, const inventoryListElement& reference, const shopPrices& prices) {
    const auto made = thingFrom(catalogue, reference);
    if (!made) return nullptr;
    // thingFrom may have set this to 0, so it is read from the catalogue again. The entry must
    // exist, or made would be null.
    made->amountPerUnit = catalogue.entryOf(reference)->amountPerUnit;     // in boxes yet
    made->vendorPrice = priced(reference.vendorPrice, made->vendorPrice, prices.useGeneralBuyPriceMultiplier, prices.generalBuyPriceMultiplayerPercentage);
    made->sellPrice = prices.paidFor(*made, reference.sellPrice);
    made->infiniteVendorAmountAvailable = prices.infiniteVendorAmountAvailable || reference.infiniteAmount;
    // If the reference sets no level, the one copied from the catalogue stays.
    if (reference.useMinLevelToBuy) {
        made->useMinLevelToBuy = true;
        made->minLevelToBuy = reference.minLevelToBuy;
    }
    made->spawnObject = reference.spawnObject;
    return made;
}
// Keeps the order in which names first appear and leaves used things separate. The sum goes into
// the first entry itself, so whoever shares that pointer sees the new amount.
void joinSameNames(std::vector<shared<inventoryInfo>>& list, bool showDebugPrint) {
    std::vector<shared<inventoryInfo>> joined;
    for (const auto& entry : list) {
        const auto first = alikeIn(joined, *entry);
        if (!first) {
            joined.push_back(entry);
            continue;
        }
        if (showDebugPrint) logInformation(first->Name + " " + entry->Name);
        first->amount += entry->amount;
    }
    list = joined;
}
// Both lists run in parallel: the names in things[i] belong to categories[i]. What they held
// before is dropped.
void listNames(const inventoryListManager& catalogue, std::vector<std::string>& categories, std::vector<shared<inventoryManagerStringInfo>>& things) {
    categories.clear();
    things.clear();
    for (const auto& category : catalogue.inventoryCategoryInfoList) {
        categories.push_back(category->Name);
        const auto names = std::make_shared<inventoryManagerStringInfo>();
        names->Name = category->Name;
        for (const auto& entry : category->inventoryList) names->inventoryManagerListString.push_back(entry->Name);
        things.push_back(names);
    }
}
std::string withWords(std::string message, std::string_view mark, const std::string& words) {
    // The search goes on behind the inserted words, so a mark that occurs within them isn't
    // replaced again. The mark must not be empty, since an empty one is found at every position.
    for (std::size_t at = 0; (at = message.find(mark, at)) != std::string::npos; at += words.size()) message.replace(at, mark.size(), words);
    return message;
}
