#include "platform/physics/characterJoint.h"
#include "platform/physics/hingeJoint.h"
#include "platform/physics/springJoint.h"
#include "platform/scene/loading.h"
#include "tests/platform/physics/physicsScene.h"

class joints : public physicsScene {
protected:
    /// Links of a chain, each 1 m below the one before; the first hangs on the world.
    std::vector<ref<rigidBody>> chain(int count) {
        std::vector<ref<rigidBody>> links;
        for (int i = 0; i < count; ++i) {
            const auto c = capsule("link", {0, 10 - static_cast<float>(i), 0});
            c->setRadius(0.1f);
            c->setHeight(0.9f);
            const auto j = c->object().add<characterJoint>();
            j->anchor = {0, 0.5f, 0};
            j->setLimits(-80, 80, 80, 80);
            links.push_back(free(c));
            if (i) j->connect(links[i - 1]);
        }
        return links;
    }

    /// How far the links' ends are apart, at most.
    static float gap(const std::vector<ref<rigidBody>>& links) {
        float most = 0;
        for (std::size_t i = 1; i < links.size(); ++i) {
            const transform &a = links[i - 1]->object().transform, &b = links[i]->object().transform;
            most = std::max(most, distance(a.position() - a.up() * 0.5f, b.position() + b.up() * 0.5f));
        }
        return most;
    }
};

TEST_F(joints, aChainHoldsTogetherWhateverIsDoneToIt) {
    const auto links = chain(5);
    EXPECT_EQ(links[2]->object().get<joint>()->connectedBody, links[1]);
    const auto holds = [&](const char* after) {
        links[4]->setVelocity({8, 0, 0});
        for (int i = 0; i < 100; ++i) {
            frames(1);
            ASSERT_LT(gap(links), 0.05f) << after;
        }
        EXPECT_NEAR(distance(placeOf(*links[0]) + links[0]->object().transform.up() * 0.5f, {0, 10.5f, 0}), 0, 0.05f) << after;
    };
    holds("hanging");
    links[2]->setMass(3);
    links[3]->object().get<capsuleCollider>()->setRadius(0.2f);
    holds("a new mass and shape");
    links[1]->setKinematic(true);
    frames(5);
    links[1]->setKinematic(false);
    holds("held for a while");
    for (const auto& l : links) l->object().setActive(false);
    frames(5);
    for (const auto& l : links) l->object().setActive(true);
    holds("switched off and on");
}

TEST_F(joints, surviveTheLoadingOfAnotherScene) {
    const auto links = chain(3);
    for (const auto& l : links) world().keepAcrossScenes(&l->object());
    seconds(0.5f);
    world().clear();
    seconds(2);
    EXPECT_LT(gap(links), 0.05f);
    EXPECT_GT(placeOf(*links[2]).y, 7.5f);
}

TEST_F(joints, whoseOtherBodyIsGoneFalls) {
    const auto links = chain(3);
    frames(5);
    world().destroy(&links[1]->object());
    seconds(1);
    EXPECT_LT(placeOf(*links[2]).y, 5);
    EXPECT_GT(placeOf(*links[0]).y, 9.9f);
}

/// A limb that is pushed as far as it goes, each way.
TEST_F(joints, limbsTwistAndSwingAsFarAsTheyMay) {
    const struct {
        vector3 push;
        float angle;
    } cases[] = {// the connected body turns the other way, so the high limit is against the axis
            {{-1, 0, 0}, 70}, {{1, 0, 0}, 20}, {{0, 1, 0}, 30}, {{0, -1, 0}, 30}, {{0, 0, 1}, 0}, {{0, 0, -1}, 0}};

    for (const auto& c : cases) {
        const auto trunk = free(box("trunk", {})), limb = free(box("limb", {0, -1, 0}, {0.2f, 0.8f, 0.2f}));
        trunk->setKinematic(true);
        limb->setUseGravity(false);
        const auto j = limb->object().add<characterJoint>();
        j->anchor = {0, 0.5f, 0};
        j->setLimits(-20, 70, 30, 0);
        j->connect(trunk);
        for (int i = 0; i < 150; ++i) limb->addTorque(c.push * 2.f), frames(1);
        EXPECT_NEAR(angleBetween(limb->object().transform.rotation(), {}), c.angle, 2) << c.push.x << " " << c.push.y << " " << c.push.z;
        world().clear(true);
    }
}

TEST_F(joints, aDoorTurnsAboutItsHingeAndASpringClosesIt) {
    for (const float drag : {0.05f, 2.f}) {  // stiff as limbs are, it stopped half open
        const auto door = build(
                R"({ "name": "frame", "localPosition": [5, 1, 0], "localRotation": [0, 30, 0], "children": [ { "name": "door", "localPosition": [0.5, 0, 0],
            "boxCollider": { "size": [1, 2, 0.1] }, "rigidBody": { "mass": 10 }, "hingeJoint": { "anchor": [-0.5, 0, 0], "useLimits": true, "lowLimit": -100, "highLimit": 0, "spring": 20, "damper": 10 } } ] })")
                                  ->transform.child(0);
        const auto body = door->object().get<rigidBody>();
        body->angularDrag = drag;
        for (int i = 0; i < 100; ++i) body->addForceAt(door->forward() * 200.f, door->position()), frames(1);
        const float open = signedAngle(vector3::forward, door->localRotation() * vector3::forward, vector3::up);
        EXPECT_NEAR(open, -100, 3);
        EXPECT_NEAR(distance(door->pointToWorld({-0.5f, 0, 0}), {5, 1, 0}), 0, 0.02f);
        seconds(8);
        EXPECT_NEAR(angleBetween(door->localRotation(), {}), 0, 3);
        world().clear(true);
    }
}

TEST_F(joints, aPlateSinksUnderAWeightAndComesBack) {
    const auto plate = build(R"({ "name": "plate", "localPosition": [0, 1, 0], "boxCollider": { "size": [2, 0.2, 2] },
        "rigidBody": { "mass": 5 }, "springJoint": { "lowLimit": -0.3, "spring": 2000, "damper": 200 } })");
    seconds(1);
    const float empty = plate->transform.position().y;
    EXPECT_GT(empty, 0.95f);
    const auto crate = free(box("crate", {0.5f, 2, 0.5f}));
    crate->setMass(40);
    seconds(3);
    EXPECT_NEAR(plate->transform.position().y, 1 - 45 * 9.81f / 2000, 0.03f);
    EXPECT_NEAR(angleBetween(plate->transform.rotation(), {}), 0, 1);
    world().destroy(&crate->object());
    seconds(3);
    EXPECT_NEAR(plate->transform.position().y, empty, 0.01f);
}

TEST_F(joints, whatHangsOnAPlaceGoesWithIt) {
    atAllRates([&] {
        const auto lift =
                build(R"({ "name": "lift", "localPosition": [0, 5, 0], "children": [ { "name": "lamp", "localPosition": [0, -1, 0],
            "boxCollider": { "size": [0.2, 1, 0.2] }, "rigidBody": {}, "characterJoint": { "anchor": [0, 0.5, 0] } } ] })");
        const auto lamp = lift->transform.child(0);
        const auto gap = [&] { return distance(lamp->pointToWorld({0, 0.5f, 0}), lift->transform.position() - vector3::up * 0.5f); };
        seconds(0.5f);
        for (float x = 0; x < 4; x += frameTime()) lift->transform.setPosition({x, 5, 0}), frames(1);
        EXPECT_LT(gap(), 0.05f);
        lift->transform.setPosition({20, 5, 0});
        seconds(1);
        EXPECT_LT(gap(), 0.05f);
    });
}

TEST_F(joints, whatSleepsOnACraneGoesWithIt) {
    const auto crane = free(box("crane", {0, 6, 0})), load = free(box("load", {0, 3, 0}));
    crane->setKinematic(true);
    load->object().add<characterJoint>()->connect(crane);
    seconds(3);
    ASSERT_TRUE(load->isAsleep());
    for (int i = 0; i < 100; ++i) crane->object().transform.move({0, 0.02f, 0}), frames(1);
    EXPECT_NEAR(placeOf(*load).y, 5, 0.1f);
}

TEST_F(joints, aCopyHangsWhereItIsPut) {
    const auto sign = build(
            R"({ "name": "sign", "localPosition": [3, 4, 0], "boxCollider": { "size": [1, 1, 0.1] }, "rigidBody": {}, "hingeJoint": { "axis": [1, 0, 0], "anchor": [0, 0.5, 0] } })");
    const auto wall = build(R"({ "name": "wall", "localPosition": [10, 0, 0] })");
    for (const auto& parent : {ref<sceneObject>(), wall}) {
        const auto copy = world().copy(sign, {12, 3, 1}, {}, parent);
        seconds(1);
        EXPECT_NEAR(distance(copy->transform.position(), {12, 3, 1}), 0, 0.05f) << bool(parent);
        world().destroyNow(copy);
    }
}

TEST_F(joints, aStiffSpringStaysInBounds) {
    for (const float spring : {1e4f, 1e6f, 1e9f}) {
        const auto plate = build(
                R"({ "name": "plate", "localPosition": [0, 1, 0], "boxCollider": { "size": [1, 0.2, 1] }, "rigidBody": {}, "springJoint": { "lowLimit": -0.3, "highLimit": 0.3, "damper": 100 } })");
        const auto door = build(
                R"({ "name": "door", "localPosition": [5, 1, 0], "boxCollider": { "size": [1, 2, 0.1] }, "rigidBody": {}, "hingeJoint": { "anchor": [-0.5, 0, 0], "damper": 100 } })");
        plate->get<springJoint>()->spring = spring;
        door->get<hingeJoint>()->spring = spring;
        frames(1);
        door->get<rigidBody>()->addForceAt({0, 0, 50}, {5.4f, 1, 0});
        float most = 0;
        for (int i = 0; i < 200; ++i) {
            frames(1);
            if (i > 100)
                most = std::max({most, length(plate->get<rigidBody>()->velocity()), length(door->get<rigidBody>()->angularVelocity())});
        }
        EXPECT_LT(most, 0.2f) << spring;
        world().clear(true);
    }
}

TEST_F(joints, aLockedBodyMovesAlongItsFreeAxesOnly) {
    playAt(50);
    const auto crate = free(box("crate", {}));
    crate->setLocks({.moveY = true, .moveZ = true, .turnX = true, .turnY = true, .turnZ = true});
    const axisLocks before = crate->locks();
    crate->addForceAt({100, 50, 70}, {0.3f, 0.4f, 0});
    seconds(1);
    EXPECT_GT(placeOf(*crate).x, 1);
    EXPECT_EQ(placeOf(*crate).y, 0);
    EXPECT_EQ(placeOf(*crate).z, 0);
    EXPECT_EQ(crate->object().transform.rotation(), rotation::identity);
    crate->setLocks({});
    seconds(0.5f);
    EXPECT_LT(placeOf(*crate).y, -1);
    crate->setLocks(before);
    const float height = placeOf(*crate).y;
    seconds(0.5f);
    EXPECT_NEAR(placeOf(*crate).y, height, 0.001f);
}

TEST_F(joints, limitsHoldInEitherOrderAndHoweverWide) {
    const auto trunk = free(box("trunk", {})), limb = free(box("limb", {0, -1, 0}, {0.2f, 0.8f, 0.2f}));
    trunk->setKinematic(true);
    limb->setUseGravity(false);
    const auto j = limb->object().add<characterJoint>();
    j->anchor = {0, 0.5f, 0};
    j->setLimits(70, -20, -30, 0);
    j->connect(trunk);
    const auto door = build(
            R"({ "name": "door", "localPosition": [5, 0, 0], "boxCollider": { "size": [1, 2, 0.1] }, "rigidBody": { "useGravity": false },
        "hingeJoint": { "anchor": [-0.5, 0, 0], "useLimits": true, "lowLimit": -200, "highLimit": 0 } })");
    float turned = 0, before = 0;
    for (int i = 0; i < 300; ++i) {
        limb->addTorque({-2, 0, 0});
        door->get<rigidBody>()->addTorque({0, -0.3f, 0});
        frames(1);
        const float now = door->transform.eulerAngles().y;
        turned += std::remainder(now - std::exchange(before, now), 360.f);
    }
    EXPECT_NEAR(angleBetween(limb->object().transform.rotation(), {}), 70, 2);
    EXPECT_NEAR(turned, -180, 3);
}

TEST_F(joints, whoLosesTheParentItHungOnStaysInItsPlace) {
    const auto lift = build(R"({ "name": "lift", "localPosition": [3, 5, 0], "children": [ { "name": "lamp", "localPosition": [0, -1, 0],
        "boxCollider": { "size": [0.2, 1, 0.2] }, "rigidBody": {}, "characterJoint": { "anchor": [0, 0.5, 0] } } ] })");
    const auto lamp = &lift->transform.child(0)->object();
    seconds(0.5f);
    world().keepAcrossScenes(lamp);
    world().clear();
    seconds(1);
    EXPECT_LT(distance(lamp->transform.position(), {3, 4, 0}), 0.1f);
}
