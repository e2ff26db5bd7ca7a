#pragma once
#include "inventory/inventoryInfo.h"

struct inventoryListElement;
struct inventoryManagerStringInfo;
class inventoryListManager;

/// Whatever holds items: an inventory, a shelf, the world. What is in boxes counts by its content.
class itemContainer {
public:
    virtual ~itemContainer() = default;
    virtual int amountOf(const inventoryInfo& item) = 0;  ///< Of this very record if it is one of its own, else of all with that name.
    virtual int acceptedAmount(const inventoryInfo& item, int amount) = 0;  ///< How many of so many.
    virtual void remove(const shared<inventoryInfo>& item, int amount) = 0;
    virtual void add(const inventoryInfo& item, int amount) = 0;

    virtual inventoryInfo copyWithContents(const inventoryInfo& item) { return item; }  ///< One of these, with all that is in it.

    virtual void contentsChanged() {}  ///< After a move: weights, icons and events follow.
};

/// The one way in which things change hands: so many leave one holder and reach the other, or as many as both can.
/// Answers how many. Nothing is made or lost by it.
int moveItems(itemContainer& from, itemContainer& to, shared<inventoryInfo> item, int amount);

/// Has as many as are asked for, and takes all: for items that level data hands out, and for those that are used up.
class infiniteContainer : public itemContainer {
public:
    int amountOf(const inventoryInfo&) override;

    int acceptedAmount(const inventoryInfo&, int amount) override { return amount; }

    void remove(const shared<inventoryInfo>&, int) override {}

    void add(const inventoryInfo&, int) override {}
};

/// A plain list, one entry for each name and for each firearm that somebody has
/// had: a bank, a shop's stock. An entry may come to hold nothing; it stays.
class listContainer : public itemContainer {
public:
    enum class counting { pieces, boxes };  ///< Shops have whole boxes, and some have no end of them.

    explicit listContainer(std::vector<shared<inventoryInfo>>& list, counting unit = counting::pieces) : list_(list), unit_(unit) {}

    int amountOf(const inventoryInfo& item) override;

    int acceptedAmount(const inventoryInfo&, int amount) override { return amount; }

    void remove(const shared<inventoryInfo>& item, int amount) override;
    void add(const inventoryInfo& item, int amount) override;

private:
    int piecesPerUnit(const inventoryInfo& entry) const { return unit_ == counting::boxes ? entry.piecesPerBox() : 1; }

    bool isEndless(const inventoryInfo& entry) const { return unit_ == counting::boxes && entry.infiniteVendorAmountAvailable; }

    shared<inventoryInfo> entryOf(const inventoryInfo& item) const;
    std::vector<shared<inventoryInfo>>& list_;
    counting unit_;
};

/// What a reference means, as a record of its own; none when the catalogue has no such thing.
shared<inventoryInfo> itemFrom(const inventoryListManager& catalogue, const inventoryListElement& reference);

/// How a shop works out its prices.
struct shopPriceRules {
    bool useGeneralBuyPriceMultiplier = false;
    onlyWith(useGeneralBuyPriceMultiplier) float generalBuyPriceMultiplayerPercentage = 0;
    bool useGeneralSellPriceMultiplier = false;
    onlyWith(useGeneralSellPriceMultiplier) float generalSellPriceMultiplayerPercentage = 0;
    bool infiniteVendorAmountAvailable = false;
    float sellPriceOf(const inventoryInfo& item, float listedPrice) const;  ///< 0: the usual price.
};

shared<inventoryInfo> shopItemFrom(const inventoryListManager& catalogue, const inventoryListElement& reference,
        const shopPriceRules& prices);
/// One entry for each name, the first one, with all that the others have. Firearms that somebody has had stay apart.
void mergeStacks(std::vector<shared<inventoryInfo>>& list, bool showDebugPrint);
/// For tools: what stands in the catalogue, by name.
void collectItemNames(const inventoryListManager& catalogue, std::vector<std::string>& categories,
        std::vector<shared<inventoryManagerStringInfo>>& namesByCategory);
/// Puts words in the place of a mark that stands for them: "-AMOUNT-".
std::string replaceAll(std::string message, std::string_view placeholder, const std::string& replacement);
