#include "devices/puzzles/pressObjectsInOrderSystem.h"
#include "tests/devices/puzzles/riddleTest.h"

class pressObjectsInOrderSystemTests : public riddleTest {
protected:
    void sit() {
        sitAt("playground/riddles/symbols", std::string(R"("pressObjectsInOrderSystem": { "allPositionsPressedEvent": )") + opens + " }");
        order = thing->get<pressObjectsInOrderSystem>();
    }

    int active() const {
        int count = 0;
        for (const auto& position : order->positionInfoList) count += position->positionActive;
        return count;
    }

    ref<pressObjectsInOrderSystem> order;
};

TEST_F(pressObjectsInOrderSystemTests, wantsOneOrder) {
    atAllRates([&] {
        sit();
        click("frost"), click("flame");
        EXPECT_EQ(active(), 2);
        click("heart");
        EXPECT_EQ(active(), 0);
        for (const char* sign : {"frost", "flame", "storm", "heart"}) click(sign);
        EXPECT_TRUE(isOpen());
        click("frost");
        EXPECT_EQ(order->correctPressedIndex, 4) << "solved for good";
    });
}

TEST_F(pressObjectsInOrderSystemTests, followsAFingerThatIsDrawnOverThem) {
    atAllRates([&] {
        sit();
        drag(part("frost")->transform.position(), part("flame")->transform.position());
        EXPECT_EQ(active(), 2);
        drag(part("storm")->transform.position(), part("heart")->transform.position());
        EXPECT_TRUE(isOpen());
    });
}

TEST_F(pressObjectsInOrderSystemTests, isDeafToWhoStandsBesideIt) {
    sit();
    use();
    order->checkPressedPosition("frost");
    EXPECT_EQ(active(), 0);
}
