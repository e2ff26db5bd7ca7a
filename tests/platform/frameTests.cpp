#include "tests/support/testScene.h"
#include "tests/support/things.h"

class frameOrder : public testScene {
protected:
    ref<diary> keeper(const std::string& name, ref<sceneObject> parent = {}) {
        const scene::construction complete;
        auto d = world().create(name, parent)->add<diary>();
        d->name = name;
        return d;
    }
    std::string written() { return std::exchange(diary::text, ""); }
};

TEST_F(frameOrder, createsAllBeforeItStartsAny) {
    {
        const scene::construction complete;
        auto a = keeper("a");
        keeper("b", &a->object());
        EXPECT_EQ(written(), "");
    }
    EXPECT_EQ(written(), "a.created a.on b.created b.on");
    frames(1);
    EXPECT_EQ(written(), "a.start b.start a.step b.step a.frame b.frame a.late b.late");
    frames(1, 0.001f);
    EXPECT_EQ(written(), "a.frame b.frame a.late b.late");
}

TEST_F(frameOrder, aNeighbourAddedDuringCreationDisturbsNobody) {
    {
        const scene::construction complete;
        auto a = keeper("a");
        a->adds = "new";
        keeper("child", &a->object());
    }
    EXPECT_EQ(written(), ".created .on a.created a.on child.created child.on");
    frames(1, 0.001f);
    EXPECT_EQ(written(), "new.start a.start child.start new.frame a.frame child.frame new.late a.late child.late");
}

TEST_F(frameOrder, tellsOfActivityAndRemoval) {
    auto a = keeper("a"), b = keeper("b", &a->object());
    frames(1);
    written();
    a->object().setActive(false);
    EXPECT_EQ(written(), "a.off b.off");
    frames(1);
    EXPECT_EQ(written(), "");
    b->setEnabled(false);
    a->object().setActive(true);
    EXPECT_EQ(written(), "a.on");
    frames(1, 0.001f);
    EXPECT_EQ(written(), "a.frame a.late");
    world().destroyNow(&a->object());
    EXPECT_EQ(written(), "a.off a.removed b.removed");
}

TEST_F(frameOrder, goesOnAfterAnException) {
    auto a = keeper("a");
    keeper("b");
    frames(1);
    written();
    a->throws = true;
    expectLog("thrown by a");
    expectLog("thrown by a");
    frames(1, 0.001f);
    EXPECT_EQ(written(), "a.frame b.frame a.late b.late");
    a->throws = false;
}

TEST_F(frameOrder, survivesWhatCallbacksDoToTheScene) {
    auto a = world().create("a")->add<thing>();
    a->begin("endNow");
    auto root = world().create("root");
    for (int i = 0; i < 50; ++i) world().create("x", root)->add<thing>()->begin(i % 2 ? "end" : "despawn");
    frames(4);
    EXPECT_EQ(root->transform.childCount(), 25);
    EXPECT_EQ(world().all<thing>().size(), 0u);
}

TEST_F(frameOrder, parentsMoveWhatHangsBelow) {
    auto a = world().create("a"), b = world().create("b", a), c = world().create("c", b);
    b->transform.setLocalPosition({1, 0, 0});
    c->transform.setLocalPosition({1, 0, 0});
    EXPECT_EQ(c->transform.position(), (vector3{2, 0, 0}));
    a->transform.setEulerAngles({0, 90, 0});
    EXPECT_EQ(c->transform.position(), (vector3{0, 0, -2}));
    a->transform.setLocalScale({2, 1, 0});
    EXPECT_EQ(c->transform.position(), (vector3{0, 0, -4}));
    EXPECT_TRUE(isFinite(c->transform.pointToLocal({5, 5, 5})));
    expectLog("cannot hang below itself");
    a->transform.setParent(&c->transform);
    EXPECT_FALSE(a->parent());
    a->transform.setLocalScale({2, 2, 2});
    const vector3 before = c->transform.position();
    c->transform.setParent({});
    EXPECT_EQ(c->transform.position(), before);
    EXPECT_EQ(c->transform.worldScale(), (vector3{2, 2, 2}));
}

TEST_F(frameOrder, aPoseOfItsOwnIgnoresTheParents) {
    auto a = world().create("a"), b = world().create("b", a), c = world().create("c", b);
    b->transform.setFollowsParent(false);
    b->transform.setPose({4, 3, 0}, {});
    c->transform.setLocalPosition({1, 0, 0});
    a->transform.setPose({5, 5, 5}, rotation::fromEuler(0, 90, 0));
    EXPECT_EQ(c->transform.position(), (vector3{5, 3, 0}));
    c->transform.setPosition({4, 3, 0});
    EXPECT_EQ(c->transform.localPosition(), vector3::zero);
    b->transform.setFollowsParent(true);
    EXPECT_EQ(b->transform.position(), (vector3{5, 8, 1}));
}

TEST_F(frameOrder, aSystemMayComeWhileOthersHaveTheirTurn) {
    static int turns = 0;
    struct late : frameSystem { void frameEnded() override { ++turns; } };
    struct early : frameSystem {
        bool done = false;
        void frameEnded() override { if (!std::exchange(done, true)) for (int i = 0; i < 100; ++i) world().install(*new late); }
    };
    world().install(*new early);              // they stay as long as the program
    frames(2);
    EXPECT_EQ(turns, 200);
}
