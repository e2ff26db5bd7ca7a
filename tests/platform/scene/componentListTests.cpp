#include "tests/support/testScene.h"
#include "tests/support/things.h"

class componentLists : public testScene {
public:
    componentList<diary> all;

    ref<diary> member(const std::string& name) {
        const auto d = world().create(name)->add<diary>();
        d->name = name;
        all.add(*d);
        return d;
    }

    std::string names() const {
        std::string r;
        for (const diary& d : all) r += d.name;
        return r;
    }
};

TEST_F(componentLists, canBeWalkedWhileMembersComeAndGo) {
    const auto a = member("a"), b = member("b"), c = member("c"), d = member("d");
    all.add(*a);  // once is enough
    std::string met;
    for (diary& now : all) {
        met += now.name;
        if (&now == b.get()) all.remove(*a), all.remove(*b), all.remove(*c), all.remove(*c), member("e");
    }
    EXPECT_EQ(met, "abd");
    EXPECT_EQ(names(), "de");
    all.add(*a);
    frames(1);  // the gaps are closed
    EXPECT_EQ(all.slotCount(), 3u);
    EXPECT_EQ(names(), "dea");
    EXPECT_EQ(all.last(), a.get());
    all.remove(*a);
    all.sortBy([](const diary& x) { return -x.name[0]; });
    EXPECT_EQ(names(), "ed");
    all.remove(*d);
    EXPECT_EQ(all.last()->name, "e");
    all.remove(*all.last());
    EXPECT_TRUE(all.empty() && !all.last());
}
