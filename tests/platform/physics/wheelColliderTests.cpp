#include "platform/physics/wheelPicture.h"
#include "tests/platform/physics/physicsScene.h"
#include "tests/support/puppet.h"

class wheels : public physicsScene {
protected:
    struct car {
        ref<rigidBody> body;
        std::vector<ref<wheelCollider>> wheels;  // front left, front right, behind

        void brake(float torque) const {
            for (const auto& w : wheels) w->brake = torque;
        }

        void drive(float motor, float steering = 0) const {
            for (std::size_t i = 0; i < 4; ++i) (i < 2 ? wheels[i]->steering : wheels[i]->motor) = i < 2 ? steering : motor;
        }

        transform& place() const { return body->object().transform; }

        float speed() const { return dot(body->velocity(), place().forward()); }
    };

    /// Of 3 tonnes, with its wheels on a ground at that place.
    car park(vector3 at, rotation turn = {}) {
        car c;
        const auto hull = box("car", {}, {1.9f, 1, 4.4f});
        c.body = free(hull);
        c.body->setMass(3000);
        c.body->setCenterOfMass({0, -0.35f, 0});
        for (const float z : {1.4f, -1.4f})
            for (const float x : {-0.8f, 0.8f}) {
                const auto o = world().create("wheel", &hull->object());
                o->transform.setLocalPosition({x, -0.2f, z});
                c.wheels.push_back(o->add<wheelCollider>());
                if (z < 0) c.wheels.back()->grip *= 1.2f;
            }
        c.place().setPose(at + turn * vector3{0, 0.73f, 0}, turn);
        return c;
    }

    static constexpr float handBrake = 10000;
};

TEST_F(wheels, aHundredParkedCarsSleepOnTheirSprings) {
    floor();
    std::vector<car> cars;
    for (int i = 0; i < 100; ++i)
        cars.push_back(park({static_cast<float>(i % 10) * 4 - 20, 0, static_cast<float>(i / 10) * 6 - 30})), cars.back().brake(handBrake);
    seconds(6);
    for (const car& c : cars) {
        ASSERT_TRUE(c.body->isAsleep());
        float load = 0;
        for (const auto& w : c.wheels) load += w->groundContact().load;
        ASSERT_NEAR(load, 3000 * 9.81f, 30);
        ASSERT_NEAR(c.place().position().y, 0.73f, 0.01f);
    }
    cars[0].brake(0);
    frames(1);
    EXPECT_FALSE(cars[0].body->isAsleep());
    EXPECT_TRUE(cars[1].body->isAsleep());
}

TEST_F(wheels, aParkedCarStaysOnASlopeAndSleeps) {
    for (const float heading : {0.f, 60.f, 90.f, 180.f})
        atAllRates([&] {
            const rotation slope = rotation::fromEuler(28, 0, 0);
            box("slope", {}, {30, 1, 30})->object().transform.setPose(slope * vector3{0, -0.5f, 0}, slope);
            const car c = park({}, slope * rotation::fromEuler(0, heading, 0));
            c.brake(4000);
            seconds(1);  // it settles on its springs
            const vector3 place = placeOf(*c.body);
            seconds(5);
            EXPECT_LT(distance(placeOf(*c.body), place), 0.01f) << heading;
            EXPECT_TRUE(c.body->isAsleep()) << heading;
            c.brake(0);
            seconds(1);
            EXPECT_EQ(distance(placeOf(*c.body), place) > 1, heading != 90) << heading;
        });
}

TEST_F(wheels, fallWhenTheirGroundGoesOrMoves) {
    const auto bridge = box("bridge", {0, 4.5f, 0}, {20, 1, 20});
    floor();
    const car c = park({0, 5, 0});
    c.brake(handBrake);
    seconds(5);
    ASSERT_TRUE(c.body->isAsleep());
    bridge->object().transform.move({0, -1, 0});
    seconds(4);
    EXPECT_NEAR(placeOf(*c.body).y, 4.73f, 0.01f);
    ASSERT_TRUE(c.body->isAsleep());
    bridge->setEnabled(false);
    frames(1);
    EXPECT_FALSE(c.body->isAsleep());
    seconds(3);
    EXPECT_NEAR(placeOf(*c.body).y, 0.73f, 0.02f);
}

TEST_F(wheels, noBrakeTurnsThemBack) {
    floor();
    for (const float brake : {300.f, 3000.f, 60000.f})
        for (const float height : {0.f, 30.f}) {
            const car c = park({0, height, -30});
            c.drive(height > 0 ? 50.f : 2000.f);
            seconds(2);
            c.drive(0);
            c.brake(brake);
            ASSERT_GT(c.wheels[2]->rpm(), 50);
            for (int i = 0; i < 25; ++i) {
                frames(1);
                for (const auto& w : c.wheels) ASSERT_GE(w->rpm(), -0.001f) << brake;
                ASSERT_GE(c.speed(), -0.02f) << brake;
            }
            if (brake > 50000) EXPECT_EQ(c.wheels[2]->rpm(), 0);
            c.body->object().setActive(false);
        }
}

TEST_F(wheels, tellByTheirSlipWhetherTheyDrift) {
    box("floor", {0, -0.5f, 0}, {2000, 1, 2000});

    const struct {
        const char* what;
        float sideways, steering;
        bool locked;
        float least, most;
    } cases[] = {{"straight on", 0, 0, false, 0, 0.01f}, {"through a bend", 0, 3, false, 0.02f, 0.12f},
            {"thrown sideways", 0.25f, 0, false, 0.22f, 0.25f},  // a quarter of its speed
            {"with the hand brake in a bend", 0, 12, true, 0.25f, 1}};

    for (const auto& c : cases) {
        const car car = park({});
        seconds(1);
        car.body->setVelocity({15 * std::sin(c.sideways), 0, 15 * std::cos(c.sideways)});
        car.drive(0, c.steering);
        if (c.locked)
            for (int i : {2, 3}) car.wheels[i]->brake = handBrake;
        float slip = 0, forwardSlip = 0;
        for (int i = 0; i < (c.sideways > 0 ? 1 : 60); ++i) {
            frames(1);
            const wheelCollider::contact& ground = car.wheels[2]->groundContact();
            slip = std::max(slip, std::fabs(ground.sidewaysSlip)), forwardSlip = std::min(forwardSlip, ground.forwardSlip);
        }
        EXPECT_GE(slip, c.least) << c.what;
        EXPECT_LE(slip, c.most) << c.what;
        if (c.locked) EXPECT_LT(forwardSlip, -0.8f);
        car.body->object().setActive(false);
    }
}

TEST_F(wheels, driveTheSameWayOnAnyGroundAtAnyRate) {
    const struct {
        const char* name;
        vector3 up;
        std::function<void(transform&)> move;
    } grounds[] = {{"ground", {0, 1, 0}, nullptr}, {"wall", {1, 0, 0}, nullptr}, {"ceiling", {0, -1, 0}, nullptr},
            {"lift", {0, 1, 0},
                    [](transform& t) {
                        t.move({0, 3 * frameTime(), 0});
                    }},
            {"ferry", {0, 1, 0}, [](transform& t) {
                 t.move({4 * frameTime(), 0, 2 * frameTime()});
             }}};

    std::optional<vector3> first;
    for (const auto& g : grounds)
        atAllRates([&] {
            const rotation turn = rotation::between(vector3::up, g.up);
            const auto ground = box("ground", {}, {80, 1, 80});
            ground->object().transform.setPose(turn * vector3{0, -0.5f, 0}, turn);
            const car c = park({}, turn);
            c.body->setGravity(g.up * -9.81f);
            seconds(1);
            if (g.move) ground->object().add<puppet>()->at(callbackKind::frame, [&] { g.move(ground->object().transform); });
            c.drive(1200, 8);
            seconds(3);
            c.drive(0, 0);
            c.brake(1500);
            seconds(4);
            const vector3 place = ground->object().transform.pointToLocal(placeOf(*c.body));
            if (!first) first = place;
            EXPECT_GT(length(place), 5);
            EXPECT_LT(distance(place, *first), 0.3f) << g.name << ": " << place.x << " " << place.y << " " << place.z;
            EXPECT_LT(length(c.body->velocity()), 0.01f) << g.name;
            if (!g.move) EXPECT_TRUE(c.body->isAsleep()) << g.name;
        });
}

TEST_F(wheels, carryACarRoundAPlanet) {
    atAllRates([&] {
        ball("planet", {}, 30);
        const car c = park({0, 30, 0});
        c.body->object().add<puppet>()->at(callbackKind::step, [&] { c.body->setGravity(normalized(placeOf(*c.body)) * -24.5f); });
        float low = 99, high = 0;
        bool below = false;
        for (int i = 0; i < 100; ++i) {
            c.drive(c.speed() < 12 ? 800.f : 0.f);
            seconds(0.2f);
            low = std::min(low, length(placeOf(*c.body))), high = std::max(high, length(placeOf(*c.body)));
            below |= placeOf(*c.body).y < -25;
        }
        EXPECT_TRUE(below);
        EXPECT_GT(low, 30.4f);
        EXPECT_LT(high, 30.9f);
        c.drive(0);
        c.brake(handBrake);
        seconds(6);
        EXPECT_TRUE(c.body->isAsleep());
    });
}

TEST_F(wheels, runOverACrateWithoutThrowingTheirCar) {
    for (const vector3 at : {vector3{-1, 0.3f, 0}, {-0.8f, 0.3f, 0.4f}, {-0.6f, 0.3f, 0.2f}}) {
        world().clear();
        floor();
        const car c = park({0, 0, -10});
        c.body->object().get<boxCollider>()->setSize({1.9f, 0.5f, 4.4f});
        const auto crate = free(box("crate", at, vector3::one * 0.56f));
        crate->object().transform.setRotation(rotation::fromEuler(45, 0, 0));
        crate->setMass(14);
        c.body->setVelocity({0, 0, 22});
        float upright = 1;
        for (int i = 0; i < 100; ++i) frames(1), upright = std::min(upright, c.place().up().y);
        EXPECT_GT(upright, 0.9f) << "over the one at " << at.x;
    }
}

TEST_F(wheels, standOnLooseThingsButOnNothingThatTheirCarCarries) {
    floor();
    const car c = park({});
    const auto plank = free(box("plank", {-0.8f, 0.05f, 1.4f}, {1, 0.1f, 1}));
    plank->setMass(20);
    const auto rider = box("rider", {0.8f, 0.1f, 1.4f}, {0.4f, 0.1f, 0.4f}, &c.body->object());
    free(rider)->setKinematic(true);
    c.brake(handBrake);
    seconds(2);
    EXPECT_EQ(c.wheels[0]->groundContact().ground->body(), plank);
    EXPECT_NEAR(c.wheels[0]->groundContact().point.y, 0.1f, 0.01f);
    EXPECT_NEAR(c.wheels[1]->groundContact().point.y, 0, 0.01f);
    rider->object().setActive(false);
    seconds(5);
    EXPECT_TRUE(c.body->isAsleep() && plank->isAsleep());
}

TEST_F(wheels, showTheirPicturesWhereTheyStandAndRollEvenly) {
    box("floor", {0, -0.5f, 0}, {2000, 1, 2000});
    const car c = park({});
    seconds(1);
    c.body->setVelocity({0, 0, 7});
    const auto picture = world().create("picture", &c.wheels[0]->object())->add<wheelPicture>();
    picture->wheel = c.wheels[0];
    playAt(144);
    seconds(1);
    vector3 place;
    rotation turn, last;
    c.wheels[0]->getVisualPose(place, last);
    EXPECT_NEAR(place.y, 0.35f, 0.01f);
    for (int i = 0; i < 50; ++i) {
        frames(1);
        c.wheels[0]->getVisualPose(place, turn);
        ASSERT_NEAR(angleBetween(last, turn), 7 / 0.35f * radiansToDegrees / 144, 0.3f) << i;
        ASSERT_EQ(placeOf(*picture), place);
        last = turn;
    }
}
