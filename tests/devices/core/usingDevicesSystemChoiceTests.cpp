#include "devices/core/usingDevicesSystem.h"
#include "camera/playerCamera.h"
#include "devices/core/electronicDevice.h"
#include "melee/grab/grabObjects.h"
#include "tests/camera/fixedViewTest.h"

/// The game's own player, and things whose zones he stands in.
class thingsOfWriters : public fixedViewTest {
protected:
    static std::string thing(const std::string& name, float z, const std::string& label = "") {
        return R"({ "name": ")" + name + R"(", "template": "devices/button", "localPosition": [0, 1.6, )" + toText(z)
                + R"(], "boxCollider": { "center": [0, 0, 0], "size": [14, 3, 14] }, "deviceStringAction": { )" + label + " } }, ";
    }

    ref<usingDevicesSystem> devices() const { return body().object().get<usingDevicesSystem>(); }

    std::string chosen() const { return devices()->objectToUse ? devices()->objectToUse->name : ""; }
};

TEST_F(thingsOfWriters, areUsedFromAsNearAsTheirLabelSays) {
    makePlayer(thing("lamp", 4, R"("useCustomMinDistanceToUseDevice": true, "customMinDistanceToUseDevice": 2)"));
    EXPECT_EQ(chosen(), "");
    body().setPosition({0, body().position().y, 2.8f});
    play(0.2f);
    EXPECT_EQ(chosen(), "lamp");
}

TEST_F(thingsOfWriters, areNotUsedThroughAWallIfTheirLabelForbidsIt) {
    makePlayer(thing("lamp", 4, R"("checkIfObstacleBetweenDeviceAndPlayer": true)")
            + R"({ "name": "wall", "localPosition": [0, 2, 2], "boxCollider": { "size": [10, 4, 0.3] } }, )");
    EXPECT_EQ(chosen(), "");
    world().destroyNow(world().find("wall"));
    play(0.2f);
    EXPECT_EQ(chosen(), "lamp");
}

TEST_F(thingsOfWriters, aheadComeBeforeThoseBehindTheCamera) {
    makePlayer(thing("behind", -5) + thing("ahead", 3));
    devices()->getClosestDeviceToCameraCenter = true;
    world().find("behind")->transform.setPosition(eye().position() - eye().forward() * 2);
    play(0.2f);
    EXPECT_EQ(chosen(), "ahead");
}

TEST_F(thingsOfWriters, onACrateAreTakenBeforeIt) {
    makePlayer(
            R"({ "name": "crate", "template": "playground/carrying/crate", "localPosition": [0, 0.28, 1.1] }, { "name": "ammo", "template": "things/pistolAmmo", "localPosition": [0.1, 0.65, 1.2] }, )");
    const auto crate = world().find("crate");
    play(0.5f);
    hands.tap(keyCode::E), play(0.5f);
    EXPECT_FALSE(world().find("ammo"));
    hands.tap(keyCode::E), play(0.5f);
    EXPECT_EQ(body().object().get<grabObjects>()->getGrabbedObject(), crate);
}

/// Whatever else could be used there came first, also from behind his back.
TEST_F(thingsOfWriters, leaveTheCrateThatHeLooksAtToHisHands) {
    makePlayer(thing("behind", -1)
            + R"({ "name": "crate", "template": "playground/carrying/crate", "localPosition": [0.4, 0.28, 1.2] }, )");
    const auto crate = world().find("crate");
    for (int i = 0; i < 60; ++i) {
        const vector3 at = seen(crate->transform.position());
        hands.moveMouse({(at.x - 0.5f) * 400, (at.y - 0.5f) * 300}), play(0.02f);
    }
    hands.tap(keyCode::E), play(0.5f);
    EXPECT_EQ(body().object().get<grabObjects>()->getGrabbedObject(), crate);
}

TEST_F(thingsOfWriters, leaveTheCrateAtHisFeetToHisHands) {
    makePlayer(
            R"({ "name": "car", "template": "vehicles/car", "localPosition": [1.9, 0.3, 0.5] }, { "name": "crate", "template": "playground/carrying/crate", "localPosition": [0.1, 0.28, 0.9] }, )");
    play(0.5f);
    EXPECT_EQ(chosen(), "");
    hands.moveMouse({400, 0}), play(0.5f);
    EXPECT_EQ(chosen(), "body") << "he looks at the car";
}

TEST_F(thingsOfWriters, beforeHimAreMeantThoughACrateLiesBesideThemOrAtHisFeet) {
    makePlayer(thing("board", 1.2f)
            + R"({ "name": "crate", "template": "playground/carrying/crate", "localPosition": [0.9, 0.28, 0.8] }, )");
    world().find("board")->transform.setPosition({0, 0, 1.2f});
    play(0.5f);
    EXPECT_EQ(chosen(), "board");
    world().clear(true);
    makePlayer(
            R"({ "name": "car", "template": "vehicles/car", "localPosition": [-1.4, 0.3, 1.9], "localRotation": [0, 90, 0] }, { "name": "crate", "template": "playground/carrying/crate", "localPosition": [0, 0.28, 0.7] }, )");
    play(0.5f);
    EXPECT_EQ(chosen(), "body") << "he stands before its bonnet";
}

/// What is done at once is gone before the hands hear of the same press.
TEST_F(thingsOfWriters, leaveTheHandsAsTheyAre) {
    for (const bool carries : {false, true}) {
        SCOPED_TRACE(carries);
        makePlayer(
                R"({ "name": "chest", "template": "playground/market/chest", "localPosition": [0, 0, 1.7] }, { "name": "crate", "template": "playground/carrying/crate", "localPosition": [0.1, 0.28, 0.7] }, )");
        const auto grab = body().object().get<grabObjects>();
        if (carries) grab->grabObject();
        play(1);
        ASSERT_EQ(chosen(), "chest");
        hands.press(keyCode::E), play(0.1f), hands.release(keyCode::E), play(1);
        EXPECT_TRUE(world().findByName("apple(Clone)")) << "it is open";
        if (!carries) EXPECT_EQ(chosen(), "apple(Clone)") << "before the crate at his feet";
        EXPECT_EQ(grab->isGrabbedObject(), carries);
        world().clear(true);
    }
}

/// From his own eyes there is no sign for what is behind his back; and beside a door he puts his crate down, not before it.
TEST_F(thingsOfWriters, areLeftAloneWhereHeDoesNotMeanThem) {
    makePlayer(thing("door", 1.2f) + R"({ "name": "crate", "template": "playground/carrying/crate", "localPosition": [0, 0.28, 9] }, )");
    const auto grab = body().object().get<grabObjects>();
    const auto stands = [this](vector3 place) { world().find("door")->transform.setPosition(place), play(0.3f); };
    hands.tap(keyCode::V), stands({0.4f, 1.6f, 1.2f});
    EXPECT_EQ(chosen(), "door");
    stands({0.1f, 0.1f, -0.4f});
    EXPECT_EQ(chosen(), "door") << "at his feet";
    stands({0.4f, 1.6f, -1.2f});
    EXPECT_EQ(chosen(), "");
    hands.tap(keyCode::V), play(1);
    EXPECT_EQ(chosen(), "door") << "the camera sees it";
    grab->grabPhysicalObjectExternally(world().find("crate")), play(1);
    EXPECT_EQ(chosen(), "");
    hands.tap(keyCode::E), play(0.5f);
    EXPECT_FALSE(grab->isGrabbedObject());
}

/// Over his shoulder he sees it in the middle, and stands nearer to the next one.
TEST_F(thingsOfWriters, lookedAtComeBeforeNearerOnes) {
    makePlayer(thing("wanted", 1.5f) + thing("nearer", 1.2f));
    world().find("nearer")->transform.setPosition(body().pointToWorld({-0.6f, 1, 0.8f}));
    world().find("wanted")->transform.setPosition(eye().position()
            + eye().forward() * (dot(body().position() - eye().position(), eye().forward()) + 1.5f));
    play(0.2f);
    EXPECT_EQ(chosen(), "wanted");
    devices()->forgivesHands = false, play(0.2f);
    EXPECT_EQ(chosen(), "nearer");
}

/// He goes right up to it, and his feet are nearer to its neighbour.
TEST_F(thingsOfWriters, facedComeBeforeNearerOnes) {
    makePlayer(thing("wanted", 1.15f) + thing("nearer", 1.15f));
    world().find("wanted")->transform.setPosition(body().pointToWorld({0, 0.9f, 1.15f}));
    world().find("nearer")->transform.setPosition(body().pointToWorld({-0.45f, 0.9f, 0.9f}));
    play(0.2f);
    EXPECT_EQ(chosen(), "wanted");
}

/// He presses for what he has read, and is past it by then.
TEST_F(thingsOfWriters, areMeantAMomentLonger) {
    makePlayer(thing("read", 1) + thing("next", 1));
    const auto read = world().find("read"), next = world().find("next");
    const auto isOn = [](const ref<sceneObject>& thing) { return thing->get<electronicDevice>()->usingDevice; };
    read->transform.setPosition({-3, 1.6f, 1}), next->transform.setPosition({13, 1.6f, 1});
    for (const bool isFirst : {true, false}) {  // also what he has used before
        play(0.5f);
        ASSERT_EQ(chosen(), "read");
        body().setPosition({5, 0.05f, 0}), play(0.1f);
        ASSERT_EQ(chosen(), "");
        hands.tap(keyCode::E), play(0.1f);
        EXPECT_EQ(isOn(read), isFirst);
        body().setPosition({0, 0.05f, 0});
    }
    play(0.5f);
    body().setPosition({8, 0.05f, 0}), play(0.1f);
    hands.tap(keyCode::E), play(0.1f);
    EXPECT_TRUE(!isOn(read) && isOn(next)) << "where there is something else, that is meant";
}

/// Who aims at a crate far away pulls it, though a lever is at hand; from his own eyes only if that lies beside him.
TEST_F(thingsOfWriters, areLeftAloneByWhoAimsPastThem) {
    for (const keyCode aims : {keyCode::Mouse1, keyCode::V}) {
        makePlayer(thing("lever", 1.2f)
                + R"({ "name": "crate", "template": "playground/carrying/crate", "localPosition": [0, 0.28, 6] }, )");
        const auto crate = world().find("crate"), lever = world().find("lever");
        lever->transform.setPosition({0.5f, 1, 1});
        aims == keyCode::V ? hands.tap(aims) : hands.press(aims);
        for (int i = 0; i < 80; ++i) {
            const vector3 at = seen(crate->transform.position());
            hands.moveMouse({(at.x - 0.5f) * 400, (at.y - 0.5f) * 300}), play(0.02f);
        }
        EXPECT_EQ(chosen(), aims == keyCode::V ? "lever" : "");
        lever->transform.setPosition({1.4f, 1, 0.1f}), play(0.3f);
        hands.tap(keyCode::E), play(0.5f);
        EXPECT_EQ(body().object().get<grabObjects>()->getGrabbedObject(), crate);
        hands.release(aims), world().clear(true);
    }
}

/// The level shows him from outside: he looks where he faces, and the lever behind his back is nearer.
TEST_F(thingsOfWriters, areMeantWhereHeFacesOnAFixedView) {
    for (const bool fromAbove : {false, true})
        for (const bool isLever : {true, false}) {
            SCOPED_TRACE(toText(fromAbove) + toText(isLever));
            makePlayer(thing("behind", 0)
                    + (isLever ? thing("ahead", 0)
                               : R"({ "name": "ahead", "template": "playground/carrying/crate", "localPosition": [0.9, 0.28, 0] }, )"));
            const axis view = fromAbove ? makeView({}, {0, 12, 0}, 90) : makeView({}, {0, 1.5f, -9});
            view->useTopDownView = fromAbove;
            lock(view), play(0.5f);
            hold({keyCode::D}, 0.12f), play(0.7f);
            const auto grab = body().object().get<grabObjects>();
            const auto ahead = world().find("ahead");
            if (isLever) ahead->transform.setPosition(body().position() + vector3(1.6f, 1, 0));
            world().find("behind")->transform.setPosition(body().position() + vector3(-1.3f, 1, 0)), play(0.2f);
            EXPECT_EQ(chosen(), isLever ? "ahead" : "");
            // up, and down again
            if (!isLever)
                for (const auto& has : {ahead, ref<sceneObject>()}) {
                    hands.tap(keyCode::E), play(1);
                    EXPECT_EQ(grab->getGrabbedObject(), has);
                }
            world().clear(true);
        }
}

/// After a duel at a gate he changed one sword for the other with each press, and it stayed shut.
TEST_F(thingsOfWriters, comeBeforeASwordAtTheFeetOfWhoHasOne) {
    makePlayer(
            R"({ "name": "own", "template": "blades/sword", "localPosition": [0, 0.1, 0.8] }, { "name": "fallen", "template": "blades/sword", "localPosition": [6, 0.1, 0.8] }, )"
            + thing("gate", 9));
    play(0.5f), hands.tap(keyCode::E), play(1.5f);
    world().find("fallen")->transform.setPosition({0.1f, 0.1f, 0.6f}), world().find("gate")->transform.setPosition({0, 1.2f, 1.3f}),
            play(0.5f);
    EXPECT_EQ(chosen(), "gate");
    world().find("gate")->transform.setPosition({0, 1.2f, 9}), play(0.5f);
    hands.tap(keyCode::E), play(1.5f);
    EXPECT_EQ(body().object().get<grabObjects>()->getGrabbedObject()->name, "fallen");
}
