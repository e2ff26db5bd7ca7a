#pragma once
#include "inventory/inventoryInfo.h"

struct inventoryListElement;
struct inventoryManagerStringInfo;
class inventoryListManager;

/// Whoever has things: pockets, a shelf, the world. What is in boxes counts by its content.
class thingHolder {
public:
    virtual ~thingHolder() = default;
    virtual int has(const inventoryInfo& what) = 0;                        ///< Of this very record if it is one of its own, else of all that are called so.
    virtual int hasRoomFor(const inventoryInfo& what, int amount) = 0;     ///< How many of so many.
    virtual void give(const shared<inventoryInfo>& what, int amount) = 0;
    virtual void take(const inventoryInfo& what, int amount) = 0;
    virtual inventoryInfo asItLeaves(const inventoryInfo& what) { return what; }           ///< One of these, with all that is in it.
    virtual void settle() {}                   ///< Both sides have changed: what hangs on it follows, and others hear of it.
};

/// The one way in which things change hands: so many leave one holder and reach the other, or as many as both can.
/// Answers how many. Nothing is made or lost by it.
int moveThings(thingHolder& from, thingHolder& to, shared<inventoryInfo> what, int amount);

/// Where things come from that nobody had, and go that nobody will have: level data and the one who gives answer for them.
class elsewhere : public thingHolder {
public:
    int has(const inventoryInfo&) override;
    int hasRoomFor(const inventoryInfo&, int amount) override { return amount; }
    void give(const shared<inventoryInfo>&, int) override {}
    void take(const inventoryInfo&, int) override {}
};

/// A plain list, one entry for each name and for each firearm that somebody has had: a bank, a shop's stock. An entry may come to hold nothing; it stays.
class shelf : public thingHolder {
public:
    enum class counting { pieces, boxes };     ///< Shops have whole boxes, and some have no end of them.
    explicit shelf(std::vector<shared<inventoryInfo>>& list, counting in = counting::pieces) : list_(list), in_(in) {}
    int has(const inventoryInfo& what) override;
    int hasRoomFor(const inventoryInfo&, int amount) override { return amount; }
    void give(const shared<inventoryInfo>& what, int amount) override;
    void take(const inventoryInfo& what, int amount) override;

private:
    int contentOf(const inventoryInfo& entry) const { return in_ == counting::boxes ? entry.content() : 1; }
    bool isEndless(const inventoryInfo& entry) const { return in_ == counting::boxes && entry.infiniteVendorAmountAvailable; }
    shared<inventoryInfo> entryOf(const inventoryInfo& what) const;
    std::vector<shared<inventoryInfo>>& list_;
    counting in_;
};

/// What a reference means, as a record of its own; none when the catalogue has no such thing.
shared<inventoryInfo> thingFrom(const inventoryListManager& catalogue, const inventoryListElement& reference);
/// The same for a shop, which has prices.
struct shopPrices {
    bool useGeneralBuyPriceMultiplier = false;
    float generalBuyPriceMultiplayerPercentage = 0;                        onlyWith(useGeneralBuyPriceMultiplier)
    bool useGeneralSellPriceMultiplier = false;
    float generalSellPriceMultiplayerPercentage = 0;                       onlyWith(useGeneralSellPriceMultiplier)
    bool infiniteVendorAmountAvailable = false;
    float paidFor(const inventoryInfo& what, float named) const;           ///< 0: the usual price.
};
shared<inventoryInfo> goodsFrom(const inventoryListManager& catalogue, const inventoryListElement& reference, const shopPrices& prices);
/// One entry for each name, the first one, with all that the others have. Firearms that somebody has had stay apart.
void joinSameNames(std::vector<shared<inventoryInfo>>& list, bool showDebugPrint);
/// For tools: what stands in the catalogue, by name.
void listNames(const inventoryListManager& catalogue, std::vector<std::string>& categories, std::vector<shared<inventoryManagerStringInfo>>& things);
/// Puts words in the place of a mark that stands for them: "-AMOUNT-".
std::string withWords(std::string message, std::string_view mark, const std::string& words);
