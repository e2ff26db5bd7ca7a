#include "tests/support/testScene.h"
#include "tests/support/things.h"

using stockList = testScene;

TEST_F(stockList, areEmptyOnceTheirTargetIsDestroyedAndStillEqualThemselves) {
    auto o = world().create("a");
    const ref<thing> r = o->add<thing>();
    const ref<component> c = r;
    const ref<scannable> s = r, s2 = static_cast<scannable*>(r.get());
    EXPECT_TRUE(s == r && s2 == s && s->scan() == "thing" && o->get<scannable>() == s && o->get<thingBase>() == r);
    std::unordered_map<ref<scannable>, int> map{{s, 1}};

    world().destroy(o);
    EXPECT_TRUE(r && c && o->get<thing>());  // until the frame ends
    frames(1);
    EXPECT_TRUE(!o && !r && !c && !s && s == nullptr && s == s2);
    EXPECT_TRUE(r.isLost() && !ref<thing>().isLost());
    EXPECT_EQ(map.erase(s), 1u);
    EXPECT_THROW(r->act(), std::runtime_error);
}

TEST_F(stockList, inACopiedTreePointIntoTheCopy) {
    auto a = world().create("a"), b = world().create("b", a), outside = world().create("outside");
    auto t = a->add<thing>(), below = b->add<thing>();
    t->other = below;
    below->other = outside->add<thing>();
    t->hands = {std::make_shared<thing::hand>()};
    t->hands.push_back(t->hands[0]);
    t->onAct.bindWithArgument(below, "drop", "x");
    t->bits = {true, false};

    auto copy = world().copy(a, {1, 2, 3})->get<thing>();
    EXPECT_EQ(copy->object().name, "a(Clone)");
    auto copyBelow = copy->object().transform.find("b")->object().get<thing>();
    EXPECT_EQ(copy->other, copyBelow);
    EXPECT_EQ(copyBelow->other, below->other);
    EXPECT_EQ(copy->bits, t->bits);
    EXPECT_TRUE(copy->hands[0] == copy->hands[1] && copy->hands[0] != t->hands[0]);  // shared records stay shared
    copy->act();
    EXPECT_EQ(copyBelow->last, "drop named x");
    EXPECT_EQ(below->last, "");
}
