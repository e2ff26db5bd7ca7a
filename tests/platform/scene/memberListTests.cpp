#include "tests/support/testScene.h"
#include "tests/support/things.h"

class memberLists : public testScene {
public:
    memberList<diary> all;
    ref<diary> member(const std::string& name) {
        const auto d = world().create(name)->add<diary>();
        d->name = name;
        all.enter(*d);
        return d;
    }
    std::string names() const {
        std::string r;
        for (const diary& d : all) r += d.name;
        return r;
    }
};

TEST_F(memberLists, canBeWalkedWhileMembersComeAndGo) {
    const auto a = member("a"), b = member("b"), c = member("c"), d = member("d");
    all.enter(*a);                            // once is enough
    std::string met;
    for (diary& now : all) {
        met += now.name;
        if (&now == b.get()) all.leave(*a), all.leave(*b), all.leave(*c), all.leave(*c), member("e");
    }
    EXPECT_EQ(met, "abd");
    EXPECT_EQ(names(), "de");
    all.enter(*a);
    frames(1);                                // the gaps are closed
    EXPECT_EQ(all.size(), 3u);
    EXPECT_EQ(names(), "dea");
    EXPECT_EQ(all.last(), a.get());
    all.leave(*a);
    all.sortBy([](const diary& x) { return -x.name[0]; });
    EXPECT_EQ(names(), "ed");
    all.leave(*d);
    EXPECT_EQ(all.last()->name, "e");
    all.leave(*all.last());
    EXPECT_TRUE(all.empty() && !all.last());
}
