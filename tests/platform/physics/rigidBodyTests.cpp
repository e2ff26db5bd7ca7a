#include "platform/graphics/mesh.h"
#include "platform/physics/frictionMaterial.h"
#include "platform/physics/meshCollider.h"
#include "platform/physics/terrainCollider.h"
#include "tests/platform/physics/physicsScene.h"
#include "tests/support/puppet.h"

class bodies : public physicsScene {
protected:
    ref<frictionMaterial> surfaceOf(float friction, float bounciness = 0) {
        expectLog("cannot be read");  // there is no such file
        static int made = 0;
        const auto m = assetNamed<frictionMaterial>("friction/" + std::to_string(made++) + ".json");
        m->friction = friction;
        m->bounciness = bounciness;
        return m;
    }

    ref<rigidBody> floating(const std::string& name, vector3 at = {}) {
        const auto b = free(box(name, at));
        b->setUseGravity(false);
        b->angularDrag = 0;
        return b;
    }
};

TEST_F(bodies, fallAndRestOnTheFloorWithinAMillimetre) {
    floor();
    const auto b = free(box("crate", {0, 3, 0}));
    const auto s = free(ball("ball", {5, 3, 0}));
    const auto c = free(capsule("barrel", {-5, 3, 0}));
    c->setFreezeRotation(true);
    seconds(0.5f);
    EXPECT_NEAR(placeOf(*b).y, 3 - 0.5f * 9.81f * 0.25f, 0.1f);
    EXPECT_NEAR(b->velocity().y, -9.81f * 0.5f, 0.01f);
    seconds(4);
    EXPECT_NEAR(placeOf(*b).y, 0.5f, 0.001f);
    EXPECT_NEAR(placeOf(*s).y, 0.5f, 0.001f);
    EXPECT_NEAR(placeOf(*c).y, 1, 0.001f);
    EXPECT_TRUE(b->isAsleep() && s->isAsleep() && c->isAsleep());
}

TEST_F(bodies, aTowerStandsAndFallsAsleepAndWakesWhenItsGroundGoes) {
    const auto ground = floor();
    std::vector<ref<rigidBody>> tower;
    for (int i = 0; i < 8; ++i) tower.push_back(free(box("crate", {0, 0.5f + 1.01f * i, 0})));
    seconds(6);
    for (int i = 0; i < 8; ++i) {
        EXPECT_TRUE(tower[i]->isAsleep());
        EXPECT_NEAR(distance(placeOf(*tower[i]), {0, 0.5f + i, 0}), 0, 0.02f);
    }
    ground->setEnabled(false);
    seconds(1);
    EXPECT_LT(placeOf(*tower[7]).y, 4.5f);
}

TEST_F(bodies, fallWhenWhatTheySleepOnIsSentElsewhere) {
    floor();
    const auto low = free(box("low", {0, 0.5f, 0})), high = free(box("high", {0, 1.5f, 0}));
    seconds(3);
    ASSERT_TRUE(high->isAsleep());
    low->object().transform.move({3, 0, 0});
    seconds(1);
    EXPECT_NEAR(placeOf(*high).y, 0.5f, 0.02f);
}

TEST_F(bodies, whatALevelBeginsWithSleepsWithinASecondAndWhatBeginsToRollDoesNot) {
    floor();
    std::vector<ref<rigidBody>> lying;
    for (int i = 0; i < 6; ++i)
        lying.push_back(free(box("crate", {1.5f * static_cast<float>(i % 3), 0.52f + static_cast<float>(i / 3), 0})));
    const auto slope = box("slope", {50, 0, 0}, {20, 1, 20});
    slope->object().transform.setEulerAngles({0, 0, 1});
    const auto rolling = free(ball("ball", {50, 1, 0}));
    seconds(1);
    for (const auto& b : lying) EXPECT_TRUE(b->isAsleep()) << placeOf(*b).x;
    seconds(2);
    EXPECT_LT(placeOf(*rolling).x, 49.7f);
}

TEST_F(bodies, forcesWaitForTheStepAndAddToAVelocityWrittenLater) {
    struct {
        forceMode mode;
        float gain;
    } const cases[] = {{forceMode::force, 10 * step / 2}, {forceMode::acceleration, 10 * step}, {forceMode::impulse, 10 / 2.f},
            {forceMode::velocityChange, 10}};

    for (const auto& c : cases) {
        const auto b = floating("block", {0, 0, static_cast<float>(10 * static_cast<int>(c.mode))});
        b->setMass(2);
        b->addForce({10, 0, 0}, c.mode);
        EXPECT_EQ(b->velocity(), vector3::zero);
        b->setVelocity({1, 0, 0});
        EXPECT_EQ(b->velocity(), vector3::right);
        frames(1);
        EXPECT_NEAR(b->velocity().x, 1 + c.gain, 1e-4f);
        frames(1);
        EXPECT_NEAR(b->velocity().x, 1 + c.gain, 1e-4f) << "a force acts once";
        b->object().setActive(false);
    }
}

TEST_F(bodies, dragIsARateThatTheSameForceCancels) {
    const auto b = floating("block");
    b->drag = 5;
    b->setVelocity({10, 0, 0});
    frames(1);
    EXPECT_NEAR(b->velocity().x, 9, 1e-4f);
    b->addForce(b->velocity() * b->drag * b->mass());
    frames(1);
    EXPECT_NEAR(b->velocity().x, 9, 1e-4f);
    b->drag = 1000;
    frames(1);
    EXPECT_EQ(b->velocity(), vector3::zero);
}

TEST_F(bodies, turnByTorqueAndByForcesBesideTheCentre) {
    const auto b = floating("block");
    b->addTorque({0, 3, 0}, forceMode::velocityChange);
    frames(1);
    EXPECT_NEAR(b->angularVelocity().y, 3, 0.001f);
    EXPECT_NEAR(b->velocityAt({1, 0, 0}).z, -3, 0.1f);
    b->setAngularVelocity({});
    b->addForceAt({0, 0, 1}, placeOf(*b) + vector3::right * 0.5f, forceMode::impulse);
    frames(1);
    EXPECT_NEAR(b->velocity().z, 1, 1e-3f);
    EXPECT_NEAR(b->angularVelocity().y, -0.5f / (1 / 6.f), 0.01f);  // of a cube: mass × side² ÷ 6
    b->setFreezeRotation(true);
    b->addTorque({0, 3, 0}, forceMode::velocityChange);
    frames(1);
    EXPECT_EQ(b->angularVelocity(), vector3::zero);
}

TEST_F(bodies, explosionsFadeWithTheDistanceAndLift) {
    const auto near = floating("near", {2.5f, 0, 0}), far = floating("far", {0, 0, 12}), own = floating("own", {0, 0, -20});
    near->addExplosionForce(10, {}, 10, 0, forceMode::velocityChange);  // its side is 2 away
    far->addExplosionForce(10, {}, 10, 0, forceMode::velocityChange);
    own->addExplosionForce(10, placeOf(*own), 10, 3, forceMode::velocityChange);
    frames(1);
    EXPECT_NEAR(distance(near->velocity(), {8, 0, 0}), 0, 1e-3f);
    EXPECT_EQ(far->velocity(), vector3::zero);
    EXPECT_NEAR(distance(own->velocity(), {0, 10, 0}), 0, 1e-3f);
    near->addExplosionForce(10, placeOf(*near) - vector3::right, 10, 1, forceMode::velocityChange);
    near->setVelocity({});
    frames(1);
    EXPECT_NEAR(near->velocity().x, near->velocity().y, 1e-3f) << "as if the centre lay a metre lower";
}

TEST_F(bodies, explosionsMakeThingsTumble) {
    const auto thing = floating("thing", {2.5f, 0, 0});
    thing->addExplosionForce(10, {0, -2, 0}, 10, 0, forceMode::velocityChange);  // from below its middle, so its near edge goes first
    frames(1);
    EXPECT_GT(length(thing->angularVelocity()), 1);
}

TEST_F(bodies, writingTheTransformMovesThemAtOnceAndKeepsTheirSpeed) {
    floor();
    const auto b = free(box("crate", {0, 0.5f, 0}));
    seconds(4);
    ASSERT_TRUE(b->isAsleep());
    b->object().transform.setPosition({20, 5, 0});
    EXPECT_TRUE(castRay({20, 9, 0}, vector3::down, 4));
    frames(1);
    EXPECT_LT(b->velocity().y, 0);
    b->setVelocity({1, 0, 0});
    b->object().transform.setPosition({-20, 5, 0});
    frames(1);
    EXPECT_NEAR(placeOf(*b).x, -20 + step, 1e-3f);
}

TEST_F(bodies, leaveTheWallThatTheyTouchedWhereItIs) {
    floor();
    for (int i = 0; i < 30; ++i) free(box("crate", {i * 1.5f - 20, 0.5f, 10}));
    box("wall", {0, 2, 1}, {10, 4, 1});
    const auto b = free(capsule("figure", {0, 1, 0}));
    b->setFreezeRotation(true);
    b->setVelocity({0, 0, 1});
    seconds(0.5f);
    b->object().transform.setPosition({0, 1, 40});  // beyond the wall
    seconds(0.5f);
    EXPECT_NEAR(placeOf(*b).z, 40, 0.01f);
}

TEST_F(bodies, kinematicOnesIgnoreForcesAndCarryAndPushOthers) {
    const auto lift = free(box("lift", {0, 0, 0}, {4, 1, 4}));
    lift->setKinematic(true);
    const auto b = free(box("crate", {0, 1, 0}));
    seconds(1);
    lift->addForce({0, 1000, 0});
    lift->setVelocity({0, 5, 0});
    frames(1);
    EXPECT_EQ(lift->velocity(), vector3::zero);
    for (int i = 0; i < 100; ++i) {
        lift->object().transform.move({0.03f, 0.02f, 0});
        frames(1);
    }
    EXPECT_NEAR(placeOf(*lift).x, 3, 1e-4f);
    EXPECT_NEAR(distance(placeOf(*b), {3, 3, 0}), 0, 0.08f) << placeOf(*b).x << " " << placeOf(*b).y;
    b->setVelocity({0, 5, 0});
    b->setKinematic(true);
    b->setKinematic(false);
    EXPECT_EQ(b->velocity(), vector3::zero);
}

TEST_F(bodies, areNotPushedByWhatHangsStiffOnThem) {
    box("floor", {0, -0.5f, 0}, {20, 1, 20});
    const auto b = free(box("truck", {0, 1, 0}, {2, 2, 4}));
    free(box("gun", {0, 2, 0}, vector3::one, &b->object()))->setKinematic(true);
    const auto other = free(box("crate", {0, 4, 0}));  // lands on the gun
    seconds(2);
    EXPECT_LT(distance(placeOf(*b), {0, 1, 0}), 0.02f);
    EXPECT_NEAR(placeOf(*other).y, 3, 0.05f);
}

TEST_F(bodies, areNotPushedOnByWhatTouchedThemAndHangsOnThemNow) {
    floor();
    const auto b = free(capsule("man", {0, 1, 0}));
    b->setFreezeRotation(true);
    const auto thing = free(box("thing", {0.9f, 0.5f, 0}));
    thing->setKinematic(true);
    frames(2);
    thing->object().transform.setParent(&b->object().transform);
    seconds(2);
    EXPECT_LT(distance(placeOf(*b), {0, 1, 0}), 0.2f);
}

TEST_F(bodies, aMovingParentCarriesThemWhileTheyGoOn) {
    const auto deck = box("deck", {0, -0.5f, 0}, {20, 1, 20});
    const auto b = free(box("crate", {0, 0.5f, 0}, vector3::one, &deck->object()));
    seconds(1);
    const auto drive = [&](int steps) {
        while (steps--) {
            deck->object().transform.move({0.05f, 0, 0});
            frames(1);
        }
    };
    drive(100);
    EXPECT_NEAR(placeOf(*b).x, 5, 0.01f) << "friction must not carry it once more";
    EXPECT_EQ(b->velocity(), vector3::zero);
    deck->setMaterial(surfaceOf(0));
    b->setVelocity({0, 0, 1});
    drive(50);
    EXPECT_NEAR(placeOf(*b).x, 7.5f, 0.01f);
    EXPECT_NEAR(placeOf(*b).z, 1, 0.02f);
    deck->object().transform.turn({0, 90, 0});
    EXPECT_NEAR(placeOf(*b).z, 0, 0.02f);
    EXPECT_NEAR(b->velocity().z, 1, 0.01f);
}

TEST_F(bodies, ridersDoNotShakeBetweenSteps) {
    const auto deck = box("deck", {0, -0.5f, 0}, {20, 1, 20});
    const auto b = free(box("crate", {0, 0.5f, 0}, vector3::one, &deck->object()));
    seconds(1);
    frames(1, 0.013f);
    for (int i = 0; i < 200; ++i) {
        deck->object().transform.move({0.02f, 0.01f, 0});
        deck->object().transform.turn({0, 0.2f, 0});
        ASSERT_NEAR(distance(b->object().transform.localPosition(), {0, 1, 0}), 0, 0.004f) << i;
        frames(1, 0.007f);
    }
}

TEST_F(bodies, noFrictionWinsOverAnySurface) {
    floor()->setMaterial(surfaceOf(1));
    const auto smooth = box("smooth", {0, 0.5f, 0}), rough = box("rough", {0, 0.5f, 5});
    smooth->setMaterial(surfaceOf(0));
    const auto a = free(smooth), b = free(rough);
    a->setVelocity({3, 0, 0});
    b->setVelocity({3, 0, 0});
    seconds(1);
    EXPECT_NEAR(a->velocity().x, 3, 0.001f);
    EXPECT_NEAR(b->velocity().x, 0, 0.001f);
    smooth->setMaterial(surfaceOf(1));
    seconds(1);
    EXPECT_NEAR(a->velocity().x, 0, 0.001f) << "the surface changes while it moves";
}

TEST_F(bodies, whatGlidesDoesNotStumbleOverSeams) {
    constexpr int side = 40;
    meshShape grid;
    grid.submeshIndices.emplace_back();
    for (int z = 0; z <= side; ++z)
        for (int x = 0; x <= side; ++x) {
            grid.positions.push_back({static_cast<float>(x), 0, static_cast<float>(z)});
            const int i = z * (side + 1) + x;
            if (x < side && z < side)
                grid.submeshIndices[0].insert(grid.submeshIndices[0].end(), {i, i + side + 1, i + 1, i + 1, i + side + 1, i + side + 2});
        }
    const auto shape = assetNamed<mesh>("box");
    shape->setShape(grid);
    const auto smooth = surfaceOf(0);
    for (const char* ground : {"mesh", "heights", "tiles"}) {
        const auto top = world().create(ground);
        if (top->name == "mesh") top->add<meshCollider>()->setMesh(shape);
        else if (top->name == "heights") top->add<terrainCollider>()->setHeights(std::vector<float>(441, 0.f), 21, {40, 1, 40});
        else
            for (int x = 0; x < 20; ++x)
                for (int z = 0; z < 4; ++z) box("tile", {x + 0.5f, -0.5f, z + 0.5f}, vector3::one, top);
        for (int kind = 0; kind < 3; ++kind) {
            const ref<collider> c = kind == 0 ? ref<collider>(capsule("capsule", {2, 1, 1.5f}))
                    : kind == 1               ? ref<collider>(ball("ball", {2, 0.5f, 1.5f}))
                                              : ref<collider>(box("crate", {2, 0.5f, 1.5f}));
            c->setMaterial(smooth);
            const auto b = free(c);
            b->setFreezeRotation(true);
            b->setVelocity({5, 0, 0.3f});
            const float height = placeOf(*b).y;
            for (int i = 0; i < 120; ++i) {
                frames(1);
                ASSERT_NEAR(placeOf(*b).y, height, 0.006f) << c->object().name << " on " << ground;
            }
            EXPECT_GT(b->velocity().x, 4.85f) << c->object().name << " on " << ground;
            c->object().setActive(false);
        }
        top->setActive(false);
    }
}

/// Its nose sinks into them, below which the next one begins.
TEST_F(bodies, slideUpACurveOfPlates) {
    const auto smooth = surfaceOf(0);
    constexpr float radius = 9, speed = 15;
    for (const float each : {10.f, 5.f}) {
        const auto curve = world().create("curve");
        box("floor", {0, -0.5f, -20}, {8, 1, 40}, curve);
        for (float angle = each / 2; angle < 90; angle += each) {
            const float a = angle * degreesToRadians, outside = radius + 0.3f, length = 2 * outside * std::tan(each / 2 * degreesToRadians);
            const auto plate = box("plate", {0, radius - outside * std::cos(a), outside * std::sin(a)}, {8, 0.6f, length}, curve);
            plate->object().transform.setRotation(rotation::fromEuler(-angle, 0, 0));
        }
        const auto sledge = box("sledge", {0, 0.3f, -5}, {1.8f, 0.56f, 4.1f});
        sledge->setMaterial(smooth);
        const auto b = free(sledge);
        b->setVelocity({0, 0, speed});
        float highest = 0;
        for (int i = 0; i < 200; ++i) frames(1), highest = std::max(highest, placeOf(*b).y);
        EXPECT_GT(highest, 0.7f * speed * speed / (2 * 9.81f)) << each;
        sledge->object().setActive(false);
        curve->setActive(false);
    }
}

/// Their edge meets both sides at once, each of which goes on below the other.
TEST_F(bodies, areStoppedByAGroove) {
    for (const float side : {-1.f, 1.f}) {
        transform& slope = box("slope", {}, {10, 1, 10})->object().transform;
        slope.setRotation(rotation::fromEuler(0, 0, side * 30));
        slope.setPosition(slope.directionToWorld({side * 4, -0.5f, 0}));
    }
    for (float speed = 1; speed < 10; ++speed) {
        const auto b = free(box("crate", {0, 2, 0}));
        b->object().transform.setRotation(rotation::fromEuler(0, 0, 45));
        b->setFreezeRotation(true);
        b->setVelocity({0, -speed, 0});
        for (int i = 0; i < 100; ++i) {
            frames(1);
            ASSERT_GT(placeOf(*b).y, 0.45f) << speed;
        }
        b->object().setActive(false);
    }
}

TEST_F(bodies, fallWhereTheirOwnWeightPullsThemAndSleepThere) {
    floor();
    box("ceiling", {0, 10.5f, 0}, {100, 1, 100});
    const auto b = free(box("crate", {0, 5, 0}));
    b->setGravity({0, 4, 0});
    seconds(0.5f);
    EXPECT_NEAR(b->velocity().y, 2, 0.01f);
    seconds(5);
    EXPECT_NEAR(placeOf(*b).y, 9.5f, 0.001f);
    ASSERT_TRUE(b->isAsleep());
    b->setGravity({0, 4, 0});
    EXPECT_TRUE(b->isAsleep());
    b->setGravity({0, -1, 0});
    seconds(0.5f);
    EXPECT_NEAR(b->velocity().y, -0.5f, 0.01f);
    b->setUseGravity(false);
    seconds(0.5f);
    EXPECT_NEAR(b->velocity().y, -0.5f, 0.01f);
    b->setUseGravity(true);
    b->resetGravity();
    seconds(5);
    EXPECT_NEAR(placeOf(*b).y, 0.5f, 0.001f);
}

TEST_F(bodies, tellHowHardTheyAreToTurn) {
    const auto b = free(box("beam", {}, {1, 1, 4}));
    b->setUseGravity(false);
    b->setMass(12);
    b->object().transform.turn({0, 90, 0});        // now it is long along x
    EXPECT_NEAR(b->inertia({3, 0, 0}), 2, 0.05f);  // mass × (side² + side²) ÷ 12
    EXPECT_NEAR(b->inertia(vector3::up), 17, 0.1f);
    EXPECT_NEAR(b->inertia(vector3::forward), 17, 0.1f);
    b->addTorque({0, 17 / step, 0});
    frames(1);
    EXPECT_NEAR(b->angularVelocity().y, 1, 0.01f);
    b->setFreezeRotation(true);
    EXPECT_EQ(b->inertia(vector3::up), endless);
}

TEST_F(bodies, bouncyOnesComeBack) {
    floor();
    const auto s = ball("ball", {0, 2.5f, 0});
    s->setMaterial(surfaceOf(0.5f, 1));
    const auto b = free(s);
    seconds(1.2f);
    EXPECT_NEAR(placeOf(*b).y, 2.4f, 0.2f);
}

TEST_F(bodies, whatIsFastDoesNotPassAThinWall) {
    box("wall", {10, 0, 0}, {0.1f, 10, 10});
    const auto b = free(ball("bullet", {}, 0.05f));
    b->setUseGravity(false);
    b->setVelocity({200, 0, 0});
    seconds(0.5f);
    EXPECT_LT(placeOf(*b).x, 10);
}

TEST_F(bodies, ownTheCollidersBelowThemThatHaveNoNearerBody) {
    playAt(50);
    const auto hull = free(box("hull", {}));
    hull->setUseGravity(false);
    const auto arm = box("arm", {3, 0, 0}, vector3::one, &hull->object());
    EXPECT_EQ(arm->body(), hull);
    EXPECT_NEAR(distance(hull->centerOfMass(), {1.5f, 0, 0}), 0, 1e-4f);
    hull->setAngularVelocity({0, 1, 0});
    seconds(0.5f);
    EXPECT_NEAR(distance(placeOf(*arm), placeOf(*hull)), 3, 1e-3f);
    EXPECT_NEAR(distance(hull->worldCenterOfMass(), {1.5f, 0, 0}), 0, 0.01f) << "it turns about its centre of mass";
    hull->setAngularVelocity({});

    const auto own = free(arm);  // blown off
    own->setUseGravity(false);
    EXPECT_EQ(arm->body(), own);
    EXPECT_EQ(hull->centerOfMass(), vector3::zero);
    own->setVelocity({0, 2, 0});
    hull->setVelocity({0, -2, 0});
    seconds(1);
    EXPECT_NEAR(placeOf(*own).y - placeOf(*hull).y, 4, 0.01f) << "nested bodies go their own ways";

    world().destroyNow(own);
    EXPECT_EQ(arm->body(), hull);
    arm->object().transform.setParent({});
    EXPECT_FALSE(arm->body());
}

TEST_F(bodies, aCharacterThatCrouchesKeepsItsFeetOnTheGround) {
    floor();
    const auto c = capsule("character", {});
    c->setCenter(vector3::up);
    const auto b = free(c);
    b->setFreezeRotation(true);
    seconds(1);
    for (int i = 0; i <= 20; ++i) {  // smoothly down
        c->setHeight(2 - 0.04f * i);
        c->setCenter(vector3::up * (1 - 0.02f * i));
        frames(1);
        ASSERT_NEAR(placeOf(*b).y, 0, 0.002f) << i;
    }
    EXPECT_NEAR(length(b->velocity()), 0, 0.05f);
    EXPECT_FALSE(castRay({0, 5, 0}, vector3::down, 3.7f));
}

TEST_F(bodies, turnAboutTheCentreOfMassTheyAreGiven) {
    const auto b = floating("block");
    b->setCenterOfMass({0, 0, 2});
    b->setAngularVelocity({0, 3, 0});
    seconds(1);
    EXPECT_NEAR(distance(b->worldCenterOfMass(), {0, 0, 2}), 0, 0.01f);
    EXPECT_GT(distance(placeOf(*b), {}), 1);
}

TEST_F(bodies, framesBetweenStepsSeeThemOnTheirWay) {
    const auto b = floating("block");
    b->setVelocity({1, 0, 0});
    frames(1);
    EXPECT_NEAR(placeOf(*b).x, 0.02f, 1e-5f) << "a frame of whole steps sees the true pose";
    float last = placeOf(*b).x;
    frames(1, 0.03f);
    std::vector<float> ways;
    for (int i = 0; i < 40; ++i) {
        frames(1, 0.007f);
        if (i == 20) b->setMass(3);  // builds it anew, from what frames see
        ways.push_back(placeOf(*b).x - std::exchange(last, placeOf(*b).x));
    }
    for (std::size_t i = 1; i < ways.size(); ++i) EXPECT_NEAR(ways[i], 0.007f, 1e-4f) << i;
    b->object().transform.setPosition({50, 0, 0});
    EXPECT_EQ(placeOf(*b).x, 50);
    frames(1, 0.001f);
    EXPECT_NEAR(placeOf(*b).x, 50, 0.0211f) << "a jump shows at once";
}

TEST_F(bodies, goOnEvenlyWhileTheGameTurnsAndNudgesThem) {
    atAllRates([&] {
        const auto turned = floating("turned"), nudged = floating("nudged", {0, 0, 9});
        turned->setVelocity({5, 0, 0});
        nudged->setVelocity({5, 0, 0});
        seconds(0.2f);
        float last = placeOf(*turned).x, lastNudged = placeOf(*nudged).x;
        for (int i = 0; i < 60; ++i) {
            turned->object().transform.turn({0, 1, 0});
            nudged->object().transform.move({0.001f, 0, 0});
            frames(1);
            ASSERT_NEAR(placeOf(*turned).x - std::exchange(last, placeOf(*turned).x), 5 * frameTime(), 1e-3f) << i;
            ASSERT_NEAR(placeOf(*nudged).x - std::exchange(lastNudged, placeOf(*nudged).x), 5 * frameTime() + 0.001f, 1e-3f) << i;
        }
        EXPECT_NEAR(toEuler(turned->object().transform.rotation()).y, 60, 0.01f);
    });
}

TEST_F(bodies, stayWhereTheyArePutWhenTheyStopThere) {
    const std::function<void(rigidBody&)> ways[] = {[](rigidBody& b) {
                                                        b.setVelocity({}), b.object().transform.setPosition({1, 2, 3});
                                                    },
            [](rigidBody& b) {
                b.object().transform.setPosition({1, 2, 3}), b.setVelocity({});
            },
            [](rigidBody& b) {
                b.object().transform.setPosition({1, 2, 3}), b.setKinematic(true);
            },
            [](rigidBody& b) {
                b.setKinematic(true), b.object().transform.setPosition({1, 2, 3});
            }};
    for (const auto& put : ways)
        atAllRates([&] {
            const auto b = floating("block", {1, 2, 2});
            b->setVelocity({0, 0, 5});
            seconds(0.21f);
            put(*b);
            for (int i = 0; i < 9; ++i) {
                frames(1);
                ASSERT_LT(distance(placeOf(*b), {1, 2, 3}), 1e-5f) << i;
            }
        });
}

TEST_F(bodies, whatStepsLiftAndFramesPushComesAsHighAtAnyRate) {
    atAllRates([&] {
        const auto b = floating("block", {});
        const auto game = b->object().add<puppet>();
        game->at(callbackKind::step, [&] { b->object().transform.move({0, 0.01f, 0}); });
        game->at(callbackKind::frame, [&] { b->object().transform.move({frameTime(), 0, 0}); });
        seconds(1);
        EXPECT_LT(distance(placeOf(*b), {1, 0.5f, 0}), 0.015f);
    });
}

TEST_F(bodies, glideWhenTheGameMovesThemInSteps) {
    const auto platform = box("platform", {}), door = box("door", {0, 0, 5}, vector3::one, &platform->object());
    free(platform)->setKinematic(true);
    free(door)->setKinematic(true);
    platform->object().add<puppet>()->at(callbackKind::step, [&] { platform->object().transform.move({3 * frameTime(), 0, 0}); });
    playAt(144);
    seconds(0.2f);
    float last = placeOf(*platform).x;
    for (int i = 0; i < 60; ++i) {
        frames(1);
        ASSERT_NEAR(placeOf(*platform).x - std::exchange(last, placeOf(*platform).x), 3 / 144.f, 1e-4f) << i;
        ASSERT_EQ(door->object().transform.localPosition(), (vector3{0, 0, 5})) << i;
    }
}

TEST_F(bodies, aSceneBuiltAgainGoesTheSameWayBitForBit) {
    const auto run = [this] {
        floor();
        std::vector<ref<rigidBody>> all;
        for (int i = 0; i < 60; ++i) all.push_back(free(box("crate", {0.3f * (i % 4), 1 + 1.1f * i, 0.2f * (i % 3)})));
        seconds(3);
        std::vector<float> places;
        for (const auto& b : all)
            for (const float f : {placeOf(*b).x, placeOf(*b).y, placeOf(*b).z, b->velocity().y}) places.push_back(f);
        world().clear(true);
        return places;
    };
    const auto first = run();
    EXPECT_EQ(first, run());
}

TEST_F(bodies, survivorsOfASceneGoOnInTheNext) {
    floor();
    const auto b = free(box("crate", {0, 4, 0}));
    const auto still = box("shelf", {10, 1, 0});
    world().keepAcrossScenes(&b->object());
    world().keepAcrossScenes(&still->object());
    seconds(0.3f);
    const vector3 speed = b->velocity();
    world().clear();
    EXPECT_EQ(b->velocity(), speed);
    EXPECT_TRUE(castRay({10, 5, 0}, vector3::down));
    EXPECT_FALSE(castRay({20, 5, 0}, vector3::down));
    floor();
    seconds(3);
    EXPECT_NEAR(placeOf(*b).y, 0.5f, 0.001f);
}

TEST_F(bodies, fallAsUsualInTheNextScene) {
    setWorldGravity({0, 3, 0});
    const auto b = free(ball("balloon", {0, 0, 0}));
    world().keepAcrossScenes(&b->object());
    seconds(0.5f);
    const float up = b->velocity().y;
    EXPECT_GT(up, 1);
    world().clear();
    EXPECT_EQ(worldGravity(), (vector3{0, -9.81f, 0}));
    seconds(0.5f);
    EXPECT_NEAR(b->velocity().y, up - 4.9f, 0.1f);
}

TEST_F(bodies, whatIsNoNumberIsRefused) {
    const auto b = floating("block");
    expectLog("not a number");
    b->addForce({NAN, 0, 0});
    b->setVelocity({INFINITY, 0, 0});
    frames(2);
    EXPECT_EQ(placeOf(*b), vector3::zero);
}

/// Leaves numbers that are none where the next calls have their variables.
[[gnu::noinline]] static void litterStack() {
    volatile float litter[4000];
    for (volatile float& f : litter) f = NAN;
}

TEST_F(bodies, thatRunAwayRestAndLeaveTheOthersAlone) {
    floor();
    const auto runner = free(ball("runner", {0, 5, 0})), lost = free(ball("lost", {5, 5, 0}));
    for (const float speed : {1e9f, 1e38f}) {
        const auto other = free(ball("other", {10, 5, 0}));
        expectLog("has run away");
        expectLog("too far away neither moves");
        runner->setVelocity({0, speed, 0});
        lost->object().transform.setPosition({0, speed, 0});
        seconds(2);
        EXPECT_TRUE(runner->velocity() == vector3::zero && runner->isAsleep());
        EXPECT_NEAR(placeOf(*other).y, 0.5f, 0.01f);
        for (const auto& b : {runner, lost}) {
            b->object().transform.setPosition({0, 5, 0});
            b->setVelocity({});
            seconds(2);
            EXPECT_NEAR(placeOf(*b).y, 0.5f, 0.01f) << "back again";
            b->object().transform.setPosition({20, 5, 0});
        }
        world().destroy(&other->object());
    }
}

TEST_F(bodies, aMovingPlatformMayHaveHollowParts) {
    build(R"({ "name": "platform", "rigidBody": { "isKinematic": true }, "meshRenderer": { "mesh": "cylinder 3 0.2" }, "meshCollider": {},
               "children": [ { "name": "post", "localPosition": [0, 1, 0], "boxCollider": {} } ] })");
    const auto top = free(ball("ball", {1.5f, 1, 0}));
    litterStack();
    seconds(1);
    EXPECT_NEAR(placeOf(*top).y, 0.6f, 0.01f);
}

TEST_F(bodies, aCentreOfMassHoldsHoweverEarlyItIsSetAndAfterASleep) {
    const auto o = build(R"({ "name": "car", "active": false, "puppet": {}, "boxCollider": {}, "rigidBody": {} })");
    const auto body = o->get<rigidBody>();
    o->get<puppet>()->at(callbackKind::created, [&] { body->setCenterOfMass({0, -1, 0}); });
    o->setActive(true);
    EXPECT_NEAR(body->centerOfMass().y, -1, 0.01f);
    body->setCenterOfMass({0, -2, 0});
    o->setActive(false);
    o->setActive(true);
    EXPECT_NEAR(body->centerOfMass().y, -2, 0.01f);
}

TEST_F(bodies, whoeverReplacesAnotherTakesOver) {
    const auto o = &ball("ball", {0, 10, 0})->object();
    const auto first = o->add<rigidBody>();
    world().destroy(first);  // when the frame ends
    expectLog("one body at most");
    const auto second = o->add<rigidBody>();
    frames(1);
    EXPECT_EQ(o->get<collider>()->body(), second);
    seconds(0.5f);
    EXPECT_LT(o->transform.position().y, 9);
}

TEST_F(bodies, leaveTheirCollidersSolidWhenTheyGo) {
    const auto shelf = free(box("shelf", {0, 1, 0}, {4, 0.2f, 4}));
    shelf->setKinematic(true);
    seconds(0.1f);
    world().destroy(shelf);
    seconds(0.1f);
    const auto apple = free(ball("apple", {0, 2, 0}, 0.2f));
    seconds(2);
    EXPECT_NEAR(placeOf(*apple).y, 1.3f, 0.01f);
}

/// A pistol dropped on a hill was gone: it touched its triangles with one corner at a time, and sank in.
TEST_F(bodies, whatIsThinLiesOnHollowGround) {
    for (const char* ground : {R"("meshRenderer": { "mesh": "plane 60 60" }, "meshCollider": {})",
                 R"("localPosition": [-30, 0, -30], "terrainCollider": { "size": [60, 1, 60], "columns": 2, "heights": [0, 0, 0, 0] })"}) {
        SCOPED_TRACE(ground);
        build(std::string(R"({ "name": "ground", )") + ground + " }");
        std::vector<ref<rigidBody>> things;
        for (int i = 0; i < 40; ++i) {
            const float x = -24 + 1.23f * static_cast<float>(i);
            things.push_back(free(box("thing", {x, i % 2 ? 0.3f : 1, 7 * std::sin(x)},
                    i % 4 < 2 ? vector3{0.035f, 0.13f, 0.2f} : vector3{0.16f, 0.08f, 0.16f})));
        }
        seconds(2);
        for (int i = 0; i < 100; ++i) {  // fast, and on one corner
            things.push_back(free(box("thing", {-24 + 2.3f * static_cast<float>(i % 20), 3, 20 - 1.7f * static_cast<float>(i / 20)},
                    i % 2 ? vector3{0.035f, 0.13f, 0.2f} : vector3::one * 0.03f)));
            things.back()->object().transform.setRotation(rotation::fromEuler(static_cast<float>(i) * 37, static_cast<float>(i) * 53, 0));
        }
        seconds(3);
        for (const auto& b : things) EXPECT_TRUE(placeOf(*b).y > 0 && b->isAsleep());
        world().clear(true);
    }
}

/// A torch that was put down rolled away for ever. A plank that was thrown and landed flat stayed in the ground, and never slept.
TEST_F(bodies, rodsComeToRest) {
    const struct {
        const char* shape;
        vector3 place, velocity;
        std::vector<float> pitches;
        float farthest;
    } cases[] = {{R"("capsuleCollider": { "radius": 0.05, "height": 0.7 })", {0, 0.35f, 0}, {}, {90}, 0.1f},
            {R"("capsuleCollider": { "radius": 0.03, "height": 2.2 })", {0, 0.35f, 0}, {}, {90}, 0.1f},
            {R"("boxCollider": { "size": [0.06, 1, 0.02] })", {0, 1.5f, -6}, {0.3f, 0, 10}, {40, 80, 100}, 20},
            {R"("boxCollider": { "size": [0.2, 2, 0.05] })", {0, 1.5f, -6}, {0.3f, 0, 10}, {40, 80, 100}, 20}};

    for (const auto& c : cases)
        for (const float pitch : c.pitches)
            for (const float yaw : {0.f, 45.f}) {
                SCOPED_TRACE(c.shape + (" " + toText(pitch)) + " " + toText(yaw));
                floor();
                const auto rod = build(R"({ "rigidBody": { "angularDrag": 2 }, )" + std::string(c.shape) + " }")->get<rigidBody>();
                rod->object().transform.setPose(c.place, rotation::fromEuler({pitch, yaw, 0}));
                rod->setVelocity(c.velocity);
                seconds(8);
                EXPECT_LT(std::hypot(placeOf(*rod).x, placeOf(*rod).z), c.farthest);
                EXPECT_LT(length(rod->velocity()), 0.1f);
                world().clear(true);
            }
}

/// Who put his torch down on the island never saw it again.
TEST_F(bodies, rodsLieOnHillsWhereBarrelsRoll) {
    floor()->object().transform.setRotation(rotation::fromEuler(8, 0, 0));
    for (const float radius : {0.05f, 0.3f}) {
        const auto rod = capsule("rod", {0, 0.5f, 0});
        rod->setRadius(radius), rod->setHeight(0.8f);
        rod->object().transform.setRotation(rotation::fromEuler(0, 0, 90));
        const auto body = free(rod);
        seconds(5);
        EXPECT_EQ(body->isAsleep(), radius < 0.1f) << placeOf(*body).z;
        world().destroyNow(&rod->object());
    }
}

/// What was past an edge counted as sunk in: a spear that leaned against a table flew up, and a car stopped dead in a gate.
TEST_F(bodies, passEdgesOfHollowGround) {
    floor();
    const auto ground = [&](vector3 size, vector3 place) {
        build(R"({ "meshRenderer": { "mesh": "box )" + toText(size.x) + " " + toText(size.y) + " " + toText(size.z)
                + R"(" }, "meshCollider": {} })")
                ->transform.setPosition(place);
    };
    ground({2, 0.1f, 2}, {0, 0.8f, 0});
    const auto spear = build(R"({ "rigidBody": {}, "boxCollider": { "size": [0.04, 2.2, 0.04] } })");
    spear->transform.setPose({1.18f, 1.04f, 0}, rotation::fromEuler(0, 0, -17.6f));
    for (int i = 0; i < 100; ++i) {
        frames(1);
        ASSERT_LT(spear->transform.position().y, 1.1f);
    }

    for (const float side : {-5.f, 5.f}) ground({6, 3, 0.3f}, {side, 1.5f, 20});
    const auto car = build(R"({ "rigidBody": { "useGravity": false, "mass": 1000 }, "boxCollider": { "size": [1.8, 0.56, 4.1] } })");
    car->transform.setPose({-6.6f, 1, 9.9f}, rotation::fromEuler(0, 35, 0));
    car->get<rigidBody>()->setVelocity(car->transform.forward() * 10);
    seconds(2);
    EXPECT_GT(car->transform.position().z, 25);
}
