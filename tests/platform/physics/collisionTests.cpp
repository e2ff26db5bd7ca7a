#include "tests/platform/physics/physicsScene.h"
#include "tests/support/allocations.h"

class contacts : public physicsScene {
protected:
    ref<touchDiary> diaryOf(const component& c) { return c.object().add<touchDiary>(); }

    ref<boxCollider> zone(const std::string& name, vector3 at, vector3 size = {2, 2, 2}) {
        const auto z = box(name, at, size);
        z->setTrigger(true);
        return z;
    }

    /// Moved by the test only.
    ref<boxCollider> visitor(const std::string& name, vector3 at) {
        const auto c = box(name, at);
        free(c)->setKinematic(true);
        return c;
    }

    void put(const component& c, vector3 at) {
        c.object().transform.setPosition(at);
        frames(1);
    }
};

TEST_F(contacts, aZoneAndItsVisitorsHearOfComingStayingAndGoing) {
    const auto door = zone("door", {}), guest = visitor("guest", {5, 0, 0});
    const auto d = diaryOf(*door), g = diaryOf(*guest);
    frames(2);
    EXPECT_EQ(d->read(), "");
    put(*guest, {1, 0, 0});
    EXPECT_EQ(d->read(), "+guest");
    EXPECT_EQ(g->read(), "+door");
    d->stays = true;
    frames(2);
    EXPECT_EQ(d->read(), "=guest =guest");
    const auto late = diaryOf(*guest);
    late->stays = true;
    frames(1);
    EXPECT_EQ(late->read(), "=door") << "whoever came after them";
    d->read();
    put(*guest, {50, 0, 0});
    EXPECT_EQ(d->read(), "-guest") << "also by a jump";
    EXPECT_EQ(g->read(), "-door");
}

TEST_F(contacts, whoIsInAZoneNowCanBeAskedFor) {
    const auto door = zone("door", {}), guest = visitor("guest", {5, 0, 0}), wall = box("wall", {});
    EXPECT_FALSE(guest->touches(door));
    guest->object().transform.setPosition({1, 0, 0});
    EXPECT_TRUE(guest->touches(door) && door->touches(guest)) << "before anybody is told";
    EXPECT_FALSE(guest->touches(wall)) << "which is no zone";
    guest->ignore(door);
    EXPECT_FALSE(guest->touches(door));
    guest->ignore(door, false);
    door->setEnabled(false);
    EXPECT_FALSE(guest->touches(door));
}

TEST_F(contacts, whoWasThereFirstHearsFirstWhoeverOfThemComes) {
    for (const bool firstComes : {true, false}) {
        const auto first = zone("first", {});
        free(first)->setKinematic(true);
        frames(1);
        const auto second = zone("second", {5, 0, 0});
        for (const auto& z : {first, second}) diaryOf(*z)->removes = true;
        frames(1);
        put(firstComes ? *first : *second, {firstComes ? 4.f : 1.f, 0, 0});
        EXPECT_TRUE(first && !second) << firstComes;
        if (first) world().destroyNow(&first->object());
    }
}

TEST_F(contacts, whoIsInsideFromTheStartCountsAsComing) {
    visitor("guest", {});
    const auto d = diaryOf(*zone("door", {}));
    EXPECT_EQ(d->read(), "");
    frames(1);
    EXPECT_EQ(d->read(), "+guest");
}

TEST_F(contacts, whoIsOffMeetsNobodyAndWhoeverIsThereOnceItIsOn) {
    const auto door = zone("door", {}), guest = visitor("guest", {5, 0, 0});
    const auto d = diaryOf(*door), other = diaryOf(*door);
    d->setEnabled(false);
    put(*guest, {1, 0, 0});
    EXPECT_EQ(d->read() + other->read(), "+guest");
    d->setEnabled(true);
    frames(2);
    EXPECT_EQ(d->read(), "+guest");
    EXPECT_EQ(other->read(), "") << "which knows it";
    d->setEnabled(false);
    put(*guest, {5, 0, 0});
    EXPECT_EQ(d->read(), "-guest") << "whom it lets go all the same";
}

TEST_F(contacts, whoIsSwitchedOnByThemHearsOfThemOnce) {
    const auto door = build(
            R"({ "name": "door", "boxCollider": { "isTrigger": true }, "eventTriggerSystem": { "justCallOnTrigger": true, "dontUseDelay": true,
        "eventList": [ { "useEventFunction": true, "eventFunction": [ { "call": "touchDiary.setEnabled", "with": true } ] } ] }, "touchDiary": { "enabled": false } })");
    visitor("guest", {});
    frames(4);
    EXPECT_EQ(door->get<touchDiary>()->read(), "+guest");
}

TEST_F(contacts, triggersNoticeEachOtherAndWhatStandsStill) {
    box("wall", {});
    const auto lamp = zone("lamp", {}, {8, 8, 8});
    const auto lonely = diaryOf(*lamp);
    frames(2);
    EXPECT_EQ(lonely->read(), "") << "without a body nobody notices anything";
    const auto foot = visitor("foot", {0.8f, 0, 0});
    foot->setTrigger(true);
    const auto f = diaryOf(*foot);
    frames(1);
    EXPECT_EQ(f->read(), "+wall +lamp");
    EXPECT_EQ(lonely->read(), "+foot");
}

TEST_F(contacts, theObjectOfTheBodyHearsItTooButOnce) {
    const auto body = visitor("body", {0, 10, 0});
    const auto hand = box("hand", {0, 5, 0}, vector3::one, &body->object());
    const auto b = diaryOf(*body), h = diaryOf(*hand), d = diaryOf(*zone("door", {}));
    frames(1);
    put(*body, {0, 5, 0});
    EXPECT_EQ(h->read(), "+door");
    EXPECT_EQ(b->read(), "+door");
    EXPECT_EQ(d->read(), "+hand") << "the collider that came, not its body";
    hand->object().transform.setParent({});
    frames(1);
    EXPECT_EQ(d->read(), "-hand") << "without a body it is nobody's guest";
}

TEST_F(contacts, onAndOffWithinOneCallReportsComingAgainAndOffReportsNothing) {
    const auto door = zone("door", {}), guest = visitor("guest", {});
    const auto d = diaryOf(*door);
    frames(1);
    d->read();
    door->setEnabled(false);
    door->setEnabled(true);
    frames(1);
    EXPECT_EQ(d->read(), "+guest");
    guest->object().setActive(false);
    guest->object().setActive(true);
    frames(1);
    EXPECT_EQ(d->read(), "+guest");
    guest->setEnabled(false);
    frames(2);
    EXPECT_EQ(d->read(), "");
    guest->setEnabled(true);
    frames(1);
    EXPECT_EQ(d->read(), "+guest");
    world().destroy(&guest->object());
    frames(2);
    EXPECT_EQ(d->read(), "");
}

TEST_F(contacts, aBodyThatTurnsIntoATriggerLeavesNothing) {
    floor();
    const auto ledge = zone("ledge", {0, 1, 0});
    const auto guest = ball("guest", {0, 0.5f, 0});
    const auto d = diaryOf(*ledge), g = diaryOf(*guest);
    free(guest)->setFreezeRotation(true);
    frames(2);
    EXPECT_EQ(d->read(), "+guest");
    EXPECT_EQ(g->read(), "[+floor] +ledge");
    guest->body()->setUseGravity(false);
    guest->body()->setVelocity({});
    guest->setTrigger(true);
    frames(2);
    EXPECT_EQ(d->read(), "");
    EXPECT_EQ(g->read(), "+floor") << "the floor is inside the new trigger";
    guest->setTrigger(false);
    frames(2);
    EXPECT_EQ(d->read(), "");
}

TEST_F(contacts, collisionsTellTheImpactToBothSides) {
    const auto ground = floor();
    const auto b = ball("ball", {3, 2, 0});
    free(b);
    const auto g = diaryOf(*ground), d = diaryOf(*b);
    seconds(1);
    EXPECT_EQ(d->read(), "[+floor]");
    EXPECT_EQ(g->read(), "[+ball]");
    EXPECT_NEAR(d->velocity.y, -std::sqrt(2 * 9.81f * 1.5f), 0.2f) << "before the impact";
    EXPECT_NEAR(d->relativeVelocity.y, -d->velocity.y, 1e-4f);
    EXPECT_NEAR(g->relativeVelocity.y, d->velocity.y, 1e-4f);
    EXPECT_EQ(g->velocity, vector3::zero);
    EXPECT_NEAR(distance(d->normal, vector3::up), 0, 1e-3f);
    EXPECT_NEAR(distance(g->normal, vector3::down), 0, 1e-3f);
    EXPECT_NEAR(distance(d->point, {3, 0, 0}), 0, 0.01f);
    seconds(4);
    ASSERT_TRUE(b->body()->isAsleep());
    d->stays = true;
    frames(2);
    EXPECT_EQ(d->read(), "[=floor] [=floor]") << "also while it sleeps";
    put(*b, {3, 5, 0});
    EXPECT_EQ(d->read(), "[-floor]");
}

TEST_F(contacts, whoListensToASleeperHearsOnWhatItLies) {
    floor();
    const auto crate = box("crate", {0, 0.5f, 0});
    const auto body = free(crate);
    seconds(4);
    ASSERT_TRUE(body->isAsleep());
    for (int i = 0; i < 2; ++i) {
        const auto d = diaryOf(*crate);
        d->stays = true;
        frames(4);
        EXPECT_EQ(d->read(), "[+floor] [=floor] [=floor] [=floor]") << "also when somebody listened before";
        EXPECT_TRUE(body->isAsleep());
        world().destroyNow(d.get());
        frames(4);
    }
    const auto d = diaryOf(*crate);
    frames(4);
    d->read();
    body->setEnabled(false);
    frames(4);
    EXPECT_EQ(d->read(), "[-floor]") << "what doesn't move touches nothing";
}

TEST_F(contacts, whatRollsFastMeetsItsFloorOnce) {
    box("floor", {0, -0.5f, 0}, {200, 1, 200});
    const auto b = ball("ball", {-90, 0.75f, 0}, 0.75f);
    box("core", {-90, 0.75f, 0}, {0.5f, 0.5f, 0.5f}, &b->object());
    const auto body = free(b);
    const auto d = diaryOf(*b);
    for (int i = 0; i < 500; ++i) {
        if (length(body->velocity()) < 16) body->addForce({10, 0, 0}, forceMode::acceleration);
        frames(1);
    }
    EXPECT_EQ(d->read(), "[+floor]");
}

TEST_F(contacts, ignoredPairsPassUntilTheyAreSwitchedBack) {
    const auto ground = floor();
    const auto whole = box("cart", {0, 0.5f, 0}), wheel = box("wheel", {3, 0.5f, 0}, vector3::one, &whole->object());
    const auto single = box("crate", {0, 0.5f, 5});
    free(whole)->setFreezeRotation(true);
    free(single);
    for (const auto& c : {whole, wheel, single}) c->ignore(ground);
    seconds(0.5f);
    EXPECT_LT(placeOf(*single).y, -0.5f);
    EXPECT_LT(placeOf(*whole).y, -0.5f);
    put(*single, {0, 0.5f, 5});
    put(*whole, {0, 0.5f, 0});
    single->ignore(ground, false);
    ground->ignore(wheel, false);
    single->body()->setVelocity({});
    whole->body()->setVelocity({});
    seconds(2);
    EXPECT_NEAR(placeOf(*single).y, 0.5f, 0.01f);
    EXPECT_NEAR(placeOf(*whole).y, 0.5f, 0.01f) << "held by its wheel alone";
    const auto door = zone("door", {0, 0.5f, 5});
    const auto d = diaryOf(*door);
    door->ignore(single);
    frames(2);
    EXPECT_EQ(d->read(), "");
    door->ignore(single, false);
    frames(2);
    EXPECT_EQ(d->read(), "+crate") << "though nothing has moved";
}

/// Switches the other one off when it touches it.
TEST_F(contacts, nobodyHearsOfOneThatIsGoneMeanwhile) {
    const auto first = zone("first", {}), second = zone("second", {});
    visitor("guest", {});
    const auto f = diaryOf(*first), s = diaryOf(*second);
    f->removes = true;
    frames(1);
    EXPECT_EQ(f->read(), "+guest");
    EXPECT_EQ(s->read(), "");
}

TEST_F(contacts, whoeverIgnoredSomebodyIsForgottenEvenIfItNeverWoke) {
    const auto ground = floor();
    const auto shot = world().create("shot");
    shot->setActive(false);
    shot->add<sphereCollider>()->ignore(ground);
    world().destroyNow(shot);
    std::vector<ref<rigidBody>> later;
    for (int i = 0; i < 3; ++i) later.push_back(free(ball("ball", {3.f * i, 1, 0})));
    seconds(2);
    for (auto& b : later) EXPECT_NEAR(placeOf(*b).y, 0.5f, 0.01f);
}

TEST_F(contacts, survivorsStayInTouchWhenTheSceneEnds) {
    const auto zone = box("zone", {}, {5, 5, 5}), guest = box("guest", {1, 0, 0});
    zone->setTrigger(true);
    free(guest)->setUseGravity(false);
    const auto diary = zone->object().add<touchDiary>();
    for (int i = 0; i < 10; ++i) free(ball("ball", {0.3f * i, 0, 0}))->setUseGravity(false);
    for (const component* c : {static_cast<component*>(zone.get()), static_cast<component*>(guest.get())})
        world().keepAcrossScenes(&c->object());
    frames(2);
    diary->read();
    world().clear();
    frames(2);
    EXPECT_EQ(diary->read(), "");
    guest->object().transform.setPosition({50, 0, 0});
    frames(1);
    EXPECT_EQ(diary->read(), "-guest");
}

TEST_F(contacts, whatLiesOnTheGroundTakesNoMemory) {
    box("ground", {}, {10, 1, 10});
    const auto d = diaryOf(*free(box("crate", {0, 1, 0})));
    frames(20);
    EXPECT_EQ(d->read(), "[+ground]");
    const long before = allocations();
    frames(20);
    EXPECT_EQ(allocations(), before);
}
