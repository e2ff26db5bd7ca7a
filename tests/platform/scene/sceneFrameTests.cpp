#include "platform/scene/loading.h"
#include "platform/storage/files.h"
#include "tests/support/allocations.h"
#include "tests/support/puppet.h"
#include "tests/support/testScene.h"
#include "tests/support/things.h"

class frameOrder : public testScene {
protected:
    frameOrder() { diary::text.clear(); }  // what was torn down before wrote in it, too

    ref<diary> keeper(const std::string& name, ref<sceneObject> parent = {}) {
        const scene::callbackDeferral complete;
        auto d = world().create(name, parent)->add<diary>();
        d->name = name;
        return d;
    }

    std::string written() { return std::exchange(diary::text, ""); }
};

TEST_F(frameOrder, createsAllBeforeItStartsAny) {
    {
        const scene::callbackDeferral complete;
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
        const scene::callbackDeferral complete;
        auto a = keeper("a");
        a->adds = "new";
        keeper("child", &a->object());
    }
    EXPECT_EQ(written(), ".created .on a.created a.on child.created child.on");
    frames(1, 0.001f);
    EXPECT_EQ(written(), "new.start a.start child.start new.frame a.frame child.frame new.late a.late child.late");
}

/// Each road on which several things come to life together, in whatever order their classes have their turns.
class rollCalls : public frameOrder {
protected:
    ~rollCalls() override { rollCall::whenCreated = rollCall::whenTold = nullptr; }

    static constexpr const char* family = R"({ "name": "top", "rollCall": {}, "thing": {}, "children": [
        { "name": "a", "rollCall": {} }, { "name": "sleeper", "active": false, "rollCall": {}, "children": [ { "name": "below", "rollCall": {} } ] },
        { "name": "b", "rollCall": { "enabled": false }, "diary": {} } ] })";

    static ref<rollCall> at(const std::string& path) { return world().find(path)->get<rollCall>(); }

    static void expectTold(const std::string& path, int times) {
        EXPECT_EQ(at(path)->told, times) << path;
        EXPECT_EQ(at(path)->missing, 0) << path;
    }
};

TEST_F(rollCalls, comeOnceWhenAllWhoCameTogetherAreCreated) {
    const std::pair<const char*, std::function<void()>> roads[] = {
            {"a scene file", [this] { build(std::string("[ ") + family + R"(, { "name": "last", "rollCall": {} } ])"); }},
            {"a copy",
                    [this] {
                        const auto original = build(family);
                        world().copy(original)->name = "copied";
                        world().destroyNow(original);
                        world().find("copied")->name = "top";
                        world().create("last")->add<rollCall>();
                    }},
            {"a construction",
                    [this] {
                        const scene::callbackDeferral complete;
                        build(family);
                        world().create("last")->add<rollCall>();
                    }},
    };
    for (auto& [name, come] : roads) {
        SCOPED_TRACE(name);
        come();
        for (const char* path : {"top", "top/a", "top/b", "last"}) expectTold(path, 1);
        expectTold("top/sleeper", 0);
        EXPECT_TRUE(at("top/a")->awaitsStart() && !at("top/b")->awaitsStart() && !at("top/sleeper")->awaitsStart());
        frames(2);
        EXPECT_FALSE(at("top/a")->awaitsStart());
        at("top/sleeper")->object().setActive(true);
        EXPECT_TRUE(at("top/sleeper/below")->awaitsStart());
        world().keepAcrossScenes(world().find("last"));
        world().clear();  // who survives has heard it
        build(family);
        expectTold("last", 1);
        frames(1);
        for (const auto& r : world().all<rollCall>()) EXPECT_FALSE(r->startedUntold) << r->label();
        world().clear(true);
    }
}

TEST_F(rollCalls, countWhoIsWokenOrPutToSleepMeanwhile) {
    std::string told;
    rollCall::whenTold = [&told](rollCall& r) { told += r.object().name + " "; };
    rollCall::whenCreated = [](rollCall& r) {
        if (r.object().name != "a") return;
        at("top/sleeper")->object().setActive(true);  // he came with the others, and is told with them
        r.object().setActive(false);
        world().create("guest")->add<rollCall>();  // a group of its own
    };
    build(family);
    EXPECT_EQ(told, "guest top sleeper below b ");
    for (const char* path : {"top", "top/sleeper", "top/sleeper/below", "top/b"}) expectTold(path, 1);
    world().find("top/a")->setActive(true);
    expectTold("top/a", 1);
}

TEST_F(rollCalls, mayCreateAndSwitchOff) {
    rollCall::whenTold = [](rollCall& r) {
        if (r.object().name != "top") return;
        world().find("top/b")->setActive(false);
        world().destroyNow(world().find("top/a"));
        const auto more = world().copy(world().find("top/sleeper"));
        more->setActive(true);
        EXPECT_EQ(more->get<rollCall>()->told, 1);
    };
    build(family);
    expectTold("top/b", 0);
    EXPECT_FALSE(world().find("top/a"));
    world().find("top/b")->setActive(true);
    expectTold("top/b", 1);
    frames(1);
    for (const auto& r : world().all<rollCall>()) EXPECT_FALSE(r->startedUntold) << r->label();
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

/// Every callback does everything that can be done to a scene, and the rest goes on.
TEST_F(frameOrder, survivesWhateverACallbackDoes) {
    const std::pair<const char*, void (*)(meddler&)> acts[] = {
            {"throw", [](meddler&) { throw std::runtime_error("thrown"); }},
            {"throw a number", [](meddler&) { throw 1; }},
            {"remove itself", [](meddler& m) { world().destroyNow(&m); }},
            {"remove itself later", [](meddler& m) { world().destroy(&m); }},
            {"destroy its object", [](meddler& m) { world().destroyNow(&m.object()); }},
            {"destroy its parent", [](meddler& m) { world().destroyNow(m.object().parent()); }},
            {"destroy all later", [](meddler& m) { world().destroy(&m.object().transform.root()->object()); }},
            {"switch itself off", [](meddler& m) { m.setEnabled(false); }},
            {"deactivate", [](meddler& m) { m.object().parent()->setActive(false); }},
            {"deactivate and activate",
                    [](meddler& m) {
                        m.object().setActive(false);
                        m.object().setActive(true);
                    }},
            {"go to the top", [](meddler& m) { m.object().transform.setParent({}); }},
            {"go below its neighbour",
                    [](meddler& m) { m.object().transform.setParent(m.object().parent()->transform.find("neighbour")); }},
            {"add a component", [](meddler& m) { m.object().add<meddler>(); }},
            {"create below",
                    [](meddler& m) {
                        if (const auto o = world().create("new", &m.object())) o->add<meddler>();
                    }},
            {"create above",
                    [](meddler& m) {
                        if (const auto o = world().create("new", m.object().parent())) o->add<meddler>();
                    }},
            {"copy itself", [](meddler& m) { world().copy(&m.object(), m.object().parent()); }},
            {"clear the scene", [](meddler&) { world().clear(); }},
            {"copy its parent", [](meddler& m) { world().copy(m.object().parent()); }},
    };
    auto witness = world().create("witness")->add<thing>();
    world().keepAcrossScenes(&witness->object());
    int passed = 0;
    const auto go = [&](int count) {
        frames(count);
        passed += count;
        ASSERT_EQ(witness->frames, passed);
    };
    for (callbackKind when :
            {callbackKind::created, callbackKind::allCreated, callbackKind::switchedOn, callbackKind::start, callbackKind::step,
                    callbackKind::frame, callbackKind::lateFrame, callbackKind::switchedOff, callbackKind::removedFromScene})
        for (auto& [what, act] : acts) {
            meddler::when = when;
            meddler::act = act;
            if (what == std::string("throw")) expectLog("thrown");
            if (what == std::string("throw a number")) expectLog("an unknown exception");
            const auto top = build(R"({ "name": "top", "children": [ { "name": "parent", "children": [
                { "name": "o", "meddler": {}, "thing": {}, "meddler#2": {} }, { "name": "neighbour", "meddler": {} } ] } ] })");
            const auto parent = world().find("top/parent");
            go(2);
            if (parent) parent->setActive(false);
            go(1);
            if (parent) parent->setActive(true);
            go(1);
            if (top) world().destroy(top);
            go(2);
            EXPECT_EQ(std::exchange(meddler::wrong, ""), "") << what << " at moment " << static_cast<int>(when);
            EXPECT_FALSE(std::exchange(meddler::act, nullptr)) << what << " never happened at moment " << static_cast<int>(when);
            for (transform* t : std::vector(world().roots()))
                if (&t->object() != &witness->object()) world().destroyNow(&t->object());
        }
}

TEST_F(frameOrder, aComponentThatIsTakenAwayMayTakeItsObjectAlong) {
    const auto p = world().create("o")->add<puppet>();
    const ref<sceneObject> o = &p->object();
    p->at(callbackKind::removedFromScene, [&] { world().destroyNow(o); });
    world().destroyNow(p);
    EXPECT_FALSE(o);
}

TEST_F(frameOrder, whoHasDestroyedItselfEntersNoTree) {
    const auto pool = world().create("pool");
    const std::function<void(transform&)> ways[] = {
            [&](transform& t) { t.setParent(&pool->transform); }, [](transform& t) { t.moveToLast(); }};
    for (const auto& go : ways) {
        const auto p = world().create("o")->add<puppet>();
        p->at(callbackKind::frame, [&go, self = p.get()] {
            world().destroyNow(&self->object());
            go(self->object().transform);
        });
        frames(2);
        EXPECT_EQ(pool->transform.childCount(), 0);
        EXPECT_EQ(world().roots().size(), 1u);
    }
}

TEST_F(frameOrder, whatIsSetFreeInTimeOutlivesItsParent) {
    const auto truck = world().create("truck"), cargo = world().create("cargo", truck);
    const auto driver = world().create("driver", truck)->add<puppet>();
    cargo->transform.moveToLast();  // the driver goes first
    driver->at(callbackKind::removedFromScene, [&] { cargo->transform.setParent({}); });
    world().destroyNow(truck);
    EXPECT_TRUE(cargo && cargo->isActiveInScene());

    const auto train = world().create("train"), player = world().create("player");
    world().keepAcrossScenes(player);
    player->transform.setOutlivesParent(true);
    player->transform.setParent(&train->transform);
    const auto conductor = world().create("conductor", train)->add<puppet>();
    const auto luggage = world().create("luggage", train);
    conductor->at(callbackKind::removedFromScene, [&] {
        if (luggage) luggage->transform.setParent({});
    });
    world().clear();  // another scene is loaded
    EXPECT_TRUE(player && player->isActiveInScene());
    EXPECT_FALSE(luggage || cargo) << "what belongs to a scene goes with it";
    EXPECT_EQ(world().roots().size(), 1u);
}

/// Whatever was played before.
TEST_F(frameOrder, classesHaveTheirTurnInTheOrderOfThePresentScene) {
    if (std::getenv("ANTIPODE_ORDER")) GTEST_SKIP() << "it is shuffled";
    const auto story = [&](bool puppetFirst) {
        const auto o = world().create("o");
        if (!puppetFirst) o->add<diary>()->name = "diary";
        o->add<puppet>()->at(callbackKind::frame, [] { diary::text += " puppet"; });
        if (puppetFirst) o->add<diary>()->name = "diary";
        frames(1);
        written();
        frames(1, 0.001f);
        const std::string told = written();
        world().clear();
        return told;
    };
    EXPECT_EQ(story(true), " puppet diary.frame diary.late");
    EXPECT_EQ(story(false), "diary.frame puppet diary.late");
}

TEST_F(frameOrder, startsWhatAFrameCreatesBeforeItsFirstFrame) {
    world().create("maker")->add<meddler>();
    frames(1);
    written();
    meddler::when = callbackKind::frame;
    meddler::act = [](meddler&) { world().create("new")->add<diary>()->name = "new"; };
    frames(2, 0.001f);
    EXPECT_EQ(written(), ".created .on new.start new.frame new.late");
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

TEST_F(frameOrder, whatIsPlacedBeforeDrawingSeesAllLateFrames) {
    const auto bone = world().create("bone"), label = world().create("label", bone);
    const auto c = label->add<collector>();  // its callback comes before the mover's class is known
    meddler::when = callbackKind::lateFrame;
    meddler::act = [](meddler& m) { m.object().transform.setPosition({0, 3, 0}); };
    bone->add<meddler>();
    frames(1);
    EXPECT_EQ(c->seen, (vector3{0, 3, 0}));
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
    EXPECT_EQ(world().copy(b, a)->transform.position(), b->transform.position());
    b->transform.setFollowsParent(true);
    EXPECT_EQ(b->transform.position(), (vector3{5, 8, 1}));
}

TEST_F(frameOrder, whatShrinksToNothingHoldsSoundChildren) {
    const auto o = world().create("o"), child = world().create("child");
    child->transform.setPosition({3, 0, 0});
    float size = 1;
    for (int i = 0; i < 900; ++i) size = lerp(size, 0, 0.1f);  // fifteen seconds
    o->transform.setLocalScale({size, size, size});
    child->transform.setParent(&o->transform);
    EXPECT_TRUE(isFinite(child->transform.localScale()) && isFinite(child->transform.worldScale())
            && isFinite(child->transform.position()));
}

TEST_F(frameOrder, namesEveryObjectThatIsSentNowhere) {
    const auto a = world().create("a"), b = world().create("b");
    for (const auto& o : {a, b}) {
        expectLog("a pose that is not a number was refused");
        for (int i = 0; i < 3; ++i) o->transform.setPosition({NAN, 0, 0});
    }
    EXPECT_EQ(logged().size(), 2u);
}

TEST_F(frameOrder, aSystemMayComeWhileOthersHaveTheirTurn) {
    static int turns = 0;

    struct late : frameSystem {
        void frameEnded() override { ++turns; }
    };

    struct early : frameSystem {
        bool done = false;

        void frameEnded() override {
            if (!std::exchange(done, true))
                for (int i = 0; i < 100; ++i) world().install(*new late);
        }
    };

    world().install(*new early);  // they stay as long as the program
    frames(2);
    EXPECT_EQ(turns, 200);
}

/// Whatever a tower of objects goes through, the stack holds.
TEST_F(frameOrder, standsTenThousandLevels) {
#ifdef __SANITIZE_ADDRESS__
    constexpr int levels = 2000;  // calls take ten times the room there
#else
    constexpr int levels = 10000;
#endif
    const auto bottom = world().create("o");
    ref<sceneObject> top = bottom;
    for (int i = 1; i < levels; ++i) {
        top = world().create("o", top);
        top->transform.setLocalPosition({0, 1, 0});
    }
    const auto witness = top->add<thing>();
    bottom->transform.setPosition({5, 0, 0});
    EXPECT_EQ(top->transform.position(), (vector3{5, levels - 1, 0}));
    EXPECT_EQ(top->path().size(), 2u * levels - 1);
    EXPECT_EQ(bottom->getBelow<thing>(), witness);
    bottom->setActive(false);
    bottom->broadcast("drop");
    EXPECT_EQ(witness->last, "drop");
    const auto copy = world().copy(bottom);
    copy->setActive(true);
    EXPECT_EQ(world().all<thing>().size(), 1u);
    EXPECT_TRUE(world().find(copy->getBelow<thing>()->object().path()));
    world().destroyNow(bottom);
    EXPECT_FALSE(witness);
}

/// A pool switches its objects on and off all the time.
TEST_F(frameOrder, takesNoMemoryToSwitchThingsOnAndOff) {
    const auto pooled = build(R"({ "name": "shot", "thing": {}, "meddler": {}, "children": [ { "name": "glow", "thing": {} } ] })");
    const auto cycle = [&] {
        for (bool on : {false, true}) {
            pooled->setActive(on);
            frames(1);
        }
    };
    for (int i = 0; i < 5; ++i) cycle();
    const long before = allocations();
    for (int i = 0; i < 50; ++i) cycle();
    EXPECT_EQ(allocations(), before);
}

TEST_F(frameOrder, leavesTemplatesAlone) {
    setDataFolder("tests/data");
    const auto box = templateNamed("box");
    const auto t = box->get<thing>();
    const auto d = box->add<diary>();
    box->setActive(false);
    box->setActive(true);
    d->setEnabled(false);
    d->setEnabled(true);
    t->begin("blink");
    const int frameCount = t->frames;
    frames(3);
    EXPECT_TRUE(diary::text.empty() && !t->running() && t->frames == frameCount);
    EXPECT_FALSE(world().find("box") || world().findByName("box") || world().first<diary>());
    box->send("drop");
    EXPECT_EQ(t->last, "drop");
    const auto inTemplate = world().copy(box, box);
    EXPECT_TRUE(inTemplate->isTemplate() && diary::text.empty());
    world().destroyNow(inTemplate);
    const auto copy = world().copy(box);
    frames(1);
    EXPECT_EQ(written(), ".created .on .start .step .frame .late");
    EXPECT_TRUE(copy->get<thing>()->frames == frameCount + 1 && t->frames == frameCount);
}

TEST_F(frameOrder, keepsItsClocksWhateverIsWrittenToThem) {
    gameClock& clock = gameTime();
    keeper("a");
    frames(1);

    const struct {
        float scale, step;
        const char* story;
        float frameTime;
    } cases[] = {{0, 0.02f, "a.frame a.late", 0}, {1, 0, "a.step a.frame a.late", 0.02f},
            {1, std::nanf(""), "a.step a.frame a.late", 0.02f}, {-1, 0.02f, "a.frame a.late", 0},
            {std::nanf(""), 0.02f, "a.step a.frame a.late", 0.02f}, {2, 0.02f, "a.step a.step a.frame a.late", 0.04f}};

    for (auto& c : cases) {
        written();
        clock.scale = c.scale;
        clock.fixedStep = c.step;
        const double time = clock.time, real = clock.realTime;
        frames(1);
        EXPECT_EQ(written(), c.story) << c.scale << " " << c.step;
        EXPECT_TRUE(clock.frameTime == c.frameTime && clock.fixedStep == 0.02f && clock.realTime > real
                && std::fabs(clock.time - time - c.frameTime) < 1e-6);
    }
    clock.scale = 1;
    world().create("o")->add<puppet>()->at(callbackKind::start, [&] { clock.scale = NAN; });
    auto steps = clock.stepCount;
    frames(10);
    EXPECT_EQ(clock.stepCount - steps, 10u) << "a moment without a number";
    clock.scale = 1e-8f;  // very slow motion takes no more steps than frames
    clock.fixedStep = 0.02f * clock.scale;
    steps = clock.stepCount;
    frames(10);
    EXPECT_EQ(clock.stepCount - steps, 10u);
}
