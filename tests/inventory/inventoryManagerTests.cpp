#include "inventory/trade/currencySystem.h"
#include "tests/inventory/pocketTest.h"

TEST_F(pocketTest, stacksAreFilledFromTheLastOne) {
    makePlayer();
    EXPECT_EQ(take("Apple", 13), 13);
    EXPECT_EQ(slots(), "Apple 10, Apple 3");
    EXPECT_EQ(take("Apple", 4), 4);
    EXPECT_EQ(slots(), "Apple 10, Apple 7");
    EXPECT_EQ(take("Plum", 1), -1);
    pockets->removeObjectAmountFromInventoryByName("Apple", 12);
    EXPECT_EQ(slots(), "Apple 5") << "one removal takes from several stacks";
    pockets->removeObjectAmountFromInventoryByName("Apple", 6);
    EXPECT_EQ(has("Apple"), 5) << "all or nothing";
}

TEST_F(pocketTest, whatFindsNoRoomStaysWithTheGiver) {
    makePlayer();
    pockets->checkWeightLimitToPickObjects = false;
    for (int i = 0; i < 18; ++i) take("Gem", 10);
    take("Apple", 8), take("Bread", 10);
    EXPECT_EQ(take("Apple", 3), 2);
    EXPECT_TRUE(pockets->isInventoryFull());
    EXPECT_EQ(take("Apple", 1), 0);
}
