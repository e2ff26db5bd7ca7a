/*
 * Starts routines by name on a test component, steps the world frame by frame and compares the
 * text they leave in the shared thing::story. The letters there mark points a routine has reached,
 * so the text shows how far it got and in what order. The last test instead hands conditions to a
 * puppet and checks that what they captured is released.
 */
#include "tests/support/puppet.h"
#include "tests/support/testScene.h"
#include "tests/support/things.h"

using routines = testScene;

TEST_F(routines, runStopAndRestart) {
    auto o = world().create("a");
    auto t = o->add<thing>();

    const struct {
        const char* which;
        int frames;
        const char* story;
    } cases[] = {{"blink", 0, "b"}, {"blink", 6, "bbe"}, {"twice", 12, "be-bbbedone"}, {"restart", 8, "bafterbe"}, {"despawn", 3, "off"}};

    for (auto& c : cases) {
        // An object that is switched off starts no routine, as the next test shows, so it is
        // switched on before each case.
        o->setActive(true);
        t->begin(c.which);
        frames(c.frames, 0.05f);
        EXPECT_EQ(thing::story, c.story) << c.which;
        t->begin("stop");
        EXPECT_TRUE(!t->running() && !t->busy) << c.which;
    }
    t->object().setActive(true);
    t->begin("restart");
    frames(2, 0.05f);
    EXPECT_TRUE(t->running() && t->busy);  // the successor's flag is not cleared by the one it replaced
    frames(8, 0.05f);
    EXPECT_TRUE(!t->running() && !t->busy);
}

TEST_F(routines, endWithTheirObjectButNotWithTheEnabledFlag) {
    auto o = world().create("a");
    auto t = o->add<thing>();
    o->setActive(false);
    t->begin("blink");
    EXPECT_TRUE(thing::story.empty() && !t->running());
    o->setActive(true);
    t->setEnabled(false);
    t->begin("blink");
    frames(6, 0.05f);
    EXPECT_EQ(thing::story, "bbe");
    t->last = "here";
    t->begin("end");
    frames(3);
    EXPECT_EQ(thing::story, "here");
    auto u = world().create("b")->add<thing>();
    u->last = "now";
    u->begin("endNow");
    frames(3);
    EXPECT_EQ(thing::story, "now");
}

TEST_F(routines, inARecordEndWithIt) {
    auto t = world().create("a")->add<thing>();
    t->hands.push_back(std::make_shared<thing::hand>());
    t->begin("hand");
    // The copy stays alive past clear(), so a routine that had been copied along would go on and
    // lengthen the story.
    const auto copy = std::make_shared<thing::hand>(*t->hands[0]);
    EXPECT_TRUE(t->hands[0]->move.running() && !copy->move.running());
    t->hands.clear();
    frames(9, 0.05f);
    EXPECT_EQ(thing::story, "b");
}

TEST_F(routines, standStillWhileTheGameIsPaused) {
    gameTime().scale = 0;
    auto t = world().create("a")->add<thing>();
    t->begin("blink");
    // Twenty frames are a whole second of unscaled time and blink is through after six, so a wait
    // that ignored the scale would show here.
    frames(20, 0.05f);
    EXPECT_EQ(thing::story, "b");
    gameTime().scale = 1;
    frames(3, 0.05f);
    EXPECT_EQ(thing::story, "bb");
}

TEST_F(routines, goOnAFrameLaterWhenTheAwaitedOneIsRefusedOrStopped) {
    auto t = world().create("a")->add<thing>(), other = world().create("b")->add<thing>();
    t->other = other;
    other->object().setActive(false);
    t->begin("askAgain");
    // One question as it begins and one in each of the two frames make three.
    frames(2);
    EXPECT_EQ(thing::story, "???");  // it never starts there, and nothing hangs
    other->object().setActive(true);
    // The fourth question finds the other object active, and the awaited routine writes its first
    // letter within the same frame.
    frames(1);
    EXPECT_EQ(thing::story, "????b");
    other->object().setActive(false);
    EXPECT_EQ(thing::story, "????b");
    frames(1);
    EXPECT_EQ(thing::story, "????b?");
    world().destroyNow(other);
    frames(1);
    EXPECT_EQ(thing::story, "????b?gone");
}

TEST_F(routines, thatWaitLessThanNothingKeepNobodyElseWaiting) {
    auto hasty = world().create("a")->add<thing>(), t = world().create("b")->add<thing>();
    hasty->begin("hurry");
    t->begin("blink");
    frames(12);
    EXPECT_EQ(thing::story, "bbe");
}

TEST_F(routines, aConditionMayEndItsOwnRoutine) {
    const auto p = world().create("a")->add<puppet>();
    const ref<sceneObject> o = &p->object();
    const auto captured = std::make_shared<std::string>(100, 'x');  // freed with the routine
    p->waitUntil([captured, o] {
        // Destroys the object whose routine is asking, then still reads the capture: the function
        // must outlive its own routine until it returns.
        world().destroyNow(o);
        return captured->empty();
    });
    frames(2);
    EXPECT_FALSE(o);
    EXPECT_EQ(captured.use_count(), 1);

    const auto q = world().create("b")->add<puppet>();
    int asked = 0;
    q->waitUntil([&, captured] {
        // The new wait takes the place of the one that is asking, so the count stays at 2 although
        // four frames pass.
        if (++asked == 2) q->waitUntil([] { return true; });
        return captured->empty();
    });
    frames(4);
    EXPECT_EQ(asked, 2);
    EXPECT_EQ(captured.use_count(), 1);
}
