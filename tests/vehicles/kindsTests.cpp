#include "damage/applyDamage.h"
#include "damage/health.h"
#include "input/inputActionManager.h"
#include "platform/physics/queries.h"
#include "platform/ui/uiGroup.h"
#include "platform/ui/uiRect.h"
#include "platform/ui/uiText.h"
#include "tests/vehicles/vehicleScene.h"
#include "vehicles/cockpit/shipInterfaceInfo.h"
#include "vehicles/driving/airCraftController.h"
#include "vehicles/driving/flyingController.h"
#include "vehicles/driving/hoverBoardController.h"
#include "vehicles/driving/hoverBoardWayPoints.h"
#include "vehicles/driving/turretController.h"
#include "vehicles/driving/vehicleGravityControl.h"
#include "vehicles/seats/vehicleCameraController.h"
#include "vehicles/weapons/vehicleWeaponSystem.h"
#include "world/map/mapSystem.h"

/// Every kind of vehicle does what only it does, and lets its driver out again.
class kinds : public vehicleScene {
protected:
    kinds() { beside = 1.7f; }

    vector3 place() const { return car->transform.position(); }

    void ride(const std::string& kind, std::string_view more = "") {
        makeVehicle(kind, more);
        getIn();
        ASSERT_EQ(seats->driver(), body) << kind;
    }
};

TEST_F(kinds, driveAheadStandUprightAndLetGo) {
    for (const char* kind : {"bike", "ball", "hovercraft", "board", "flyer"}) {
        SCOPED_TRACE(kind);
        ride(kind);
        const vector3 parked = place();
        hold({keyCode::W}, 3);
        EXPECT_GT(place().z - parked.z, 8);
        EXPECT_LT(std::fabs(place().x - parked.x), 1.5f);
        if (std::string_view(kind) != "ball") EXPECT_GT(car->transform.up().y, 0.9f);
        hold({keyCode::S}, 1);
        seconds(3);
        getIn();
        EXPECT_FALSE(hub->isBeingDriven);
        expectFree();
        world().clear(true);
    }
}

TEST_F(kinds, boostTakesThemBeyondTheirUsualSpeed) {
    for (const char* kind : {"hovercraft", "board", "ball"}) {
        ride(kind);
        hold({keyCode::W}, 3);
        const float usual = length(hub->currentVehicleVelocity());
        hold({keyCode::W, keyCode::LeftShift}, 1.5f);
        EXPECT_GT(length(hub->currentVehicleVelocity()), usual + 2) << kind;
        world().clear(true);
    }
}

TEST_F(kinds, takeNoHarmFromJumpsAndWallsToDriveUp) {
    for (const char* kind : {"car", "bike", "hovercraft", "board", "ball"}) {
        ride(kind,
                R"({ "name": "jump", "localPosition": [0, 0, 35], "meshRenderer": { "mesh": "ramp 6 1.1 6" }, "meshCollider": {} }, { "name": "wall", "template": "playground/roads/wall", "localPosition": [0, 0, 75] })");
        hold({keyCode::W, keyCode::LeftShift}, 6);
        EXPECT_GT(place().z, 75) << kind;
        EXPECT_EQ(hub->healthAmount, hub->maxhealthAmount) << kind;
        world().clear(true);
    }
}

TEST_F(kinds, bikesLeanThroughBendsAndStayUp) {
    atAllRates([&] {
        ride("bike");
        hold({keyCode::W}, 2);
        for (int i = 0; i < 4; ++i) {
            hold({keyCode::W, i % 2 ? keyCode::D : keyCode::A}, 0.7f);
            EXPECT_GT(car->transform.up().y, 0.75f);
        }
        hold({keyCode::Space}, 2);
        getIn();
        seconds(6);
        EXPECT_GT(car->transform.up().y, 0.9f);  // parked, it does not fall over
    });
}

TEST_F(kinds, bikesAreFollowedByTheirViewAndSlowDownWithoutTheHandBrake) {
    ride("bike");
    hold({keyCode::W}, 3);
    hold({keyCode::W, keyCode::D}, 1.5f);
    const transform& rig = hub->vehicleCameraManager->object().transform;
    EXPECT_GT(car->transform.eulerAngles().y, 20);
    EXPECT_LT(angleBetween(rig.forward(), projectOnPlane(car->transform.forward(), vector3::up)), 20);
    seconds(0.5f);
    const float fast = length(hub->currentVehicleVelocity());
    seconds(1);
    const float rolling = length(hub->currentVehicleVelocity());
    EXPECT_LT(rolling, fast - 0.4f);
    hold({keyCode::S}, 1);
    EXPECT_LT(length(hub->currentVehicleVelocity()), rolling - 3);
}

TEST_F(kinds, bikesRollOutWhenTheirRiderJumpsOff) {
    ride("bike");
    hold({keyCode::W}, 2);
    EXPECT_GT(length(hub->currentVehicleVelocity()), 6);
    tap(keyCode::E);
    seconds(10);
    EXPECT_FALSE(hub->isBeingDriven);
    EXPECT_LT(length(hub->currentVehicleVelocity()), 0.1f);
    EXPECT_LT(place().z, 45);
}

TEST_F(kinds, hovercraftsGoWhereTheyPointAndStopWithoutTheirDriver) {
    ride("hovercraft");
    hold({keyCode::W}, 2);
    hold({keyCode::W, keyCode::D}, 0.5f);
    hold({keyCode::W}, 0.5f);
    ASSERT_GT(angleBetween(car->transform.forward(), vector3::forward), 20);
    EXPECT_LT(angleBetween(hub->currentVehicleVelocity(), car->transform.forward()), 10);
    const vector3 left = place();
    getIn();
    ASSERT_FALSE(seats->driver());
    seconds(5);
    EXPECT_LT(distance(left, place()), 40);
}

/// They crept away.
TEST_F(kinds, hovercraftsStayOnTheSlopeWhereTheyAreLeft) {
    for (const char* kind : {"hovercraft", "board"}) {
        build(R"([ { "name": "slope", "localRotation": [25, 0, 0], "boxCollider": { "size": [20, 1, 80], "center": [0, -0.5, 0] } }, { "name": "it", "template": "vehicles/)"
                + std::string(kind)
                + R"(", "localPosition": [0, 0.8, 0], "localRotation": [25, 0, 0] }, { "template": "input/actions" } ])");
        const transform& its = world().find("it/body")->transform;
        seconds(3);
        const vector3 before = its.position();
        seconds(5);
        EXPECT_LT(distance(its.position(), before), 0.1f) << kind;
        world().clear(true);
    }
}

TEST_F(kinds, getUpFromTheirSideOrRoofOnceLeftThere) {
    for (const char* kind : {"car", "hovercraft", "board", "flyer"})
        for (const float roll : {90.f, 180.f}) {
            makeVehicle(kind);
            car->transform.setPose({10, 1, 0}, rotation::fromEuler(0, 0, roll));
            seconds(8);
            EXPECT_GT(car->transform.up().y, 0.9f) << kind << " " << roll;
            world().clear(true);
        }
}

TEST_F(kinds, boardsAreOnlyAsHighAsTheirRider) {
    makeVehicle("board");
    const auto isSolidAbove = [this] {
        rayHit hit;
        return findSolid(place() + vector3{3, 1, 0}, {-1, 0, 0}, hit, 6, layerMask::all, {&body->transform});
    };
    EXPECT_FALSE(isSolidAbove());
    getIn();
    EXPECT_TRUE(isSolidAbove());
    getIn();
    EXPECT_FALSE(isSolidAbove());
}

/// A thumb is never quite in the middle of its stick.
TEST_F(kinds, hovercraftsTurnNoFurtherOnceTheStickPointsAlmostAhead) {
    for (const char* kind : {"hovercraft", "board"}) {
        ride(kind);
        const auto stick = seats->object().get<inputActionManager>();
        stick->overrideInputValues({1, 1}, 0, 0, true), seconds(0.7f);
        EXPECT_GT(hub->object().get<drivenVehicle>()->turnRate(), 0.5f) << kind;
        stick->overrideInputValues({0.03f, 1}, 0, 0, true), seconds(0.7f);
        EXPECT_LT(hub->object().get<drivenVehicle>()->turnRate(), 0.15f) << kind;
        world().clear(true);
    }
}

TEST_F(kinds, anotherViewIsAsWideAsEverForWhoHadLookedCloser) {
    ride("flyer");
    const camera& eye = *part<playerCamera>()->mainCamera;
    const float wide = eye.fieldOfView;
    tap(keyCode::Mouse1);
    seconds(1);
    EXPECT_LT(eye.fieldOfView, wide - 20);
    tap(keyCode::V);
    seconds(1);
    EXPECT_FLOAT_EQ(eye.fieldOfView, wide);
}

/// On a phone the other thumb still points ahead.
TEST_F(kinds, ballsStopForTheBrakeThoughTheyArePushed) {
    ride("ball");
    hold({keyCode::W}, 2);
    hold({keyCode::W, keyCode::Space}, 2);
    EXPECT_LT(length(hub->currentVehicleVelocity()), 0.3f);
}

TEST_F(kinds, ballsTakeNoHarmFromRolling) {
    ride("ball");
    hold({keyCode::W}, 5);
    EXPECT_GT(length(hub->currentVehicleVelocity()), 15);
    EXPECT_EQ(hub->healthAmount, hub->maxhealthAmount);
    EXPECT_GT(body->transform.up().y, 0.99f) << "who sits in it doesn't roll";
    EXPECT_LT(distance(body->transform.position(), place()), 0.46f) << "nor does it leave him behind";
}

TEST_F(kinds, aircraftTakeOffFlyAndLand) {
    for (const bool realistic : {false, true}) {
        SCOPED_TRACE(realistic);
        ride("plane");
        airCraftController& plane = *car->get<airCraftController>();
        plane.realisticMovements = realistic;
        EXPECT_EQ(hub->vehicleCameraManager->currentStateName, "Behind");  // the view turns with it
        const vector3 parked = place();
        tap(keyCode::F);
        seconds(1);
        EXPECT_FALSE(plane.enginesOn);
        seconds(1);
        EXPECT_TRUE(plane.enginesOn);
        hold({keyCode::S}, 0.8f);  // nose up
        seconds(2);
        EXPECT_GT(distance(place(), parked), 12);
        EXPECT_GT(place().y, 10);
        hold({keyCode::Space}, 0.5f);
        tap(keyCode::F);  // landed or fallen: it comes down
        seconds(9);
        EXPECT_FALSE(plane.enginesOn);
        EXPECT_LT(length(hub->currentVehicleVelocity()), 1);
        EXPECT_LT(place().y, 1.5f);
        getIn();
        expectFree();
        world().clear(true);
    }
}

TEST_F(kinds, aircraftFlyLowUntilTheirPilotClimbs) {
    atAllRates([&] {
        ride("plane");
        hands.press(keyCode::W);
        tap(keyCode::F);
        seconds(7);
        EXPECT_GT(place().z, 50);
        EXPECT_GT(place().y, 2);
        hands.release(keyCode::W);
        hold({keyCode::S}, 1);
        seconds(1);
        const float high = place().y;
        EXPECT_GT(high, 12);
        hold({keyCode::W}, 2);
        EXPECT_GT(car->get<airCraftController>()->PitchAngle, 0.2f);
    });
}

TEST_F(kinds, aircraftLevelByThemselves) {
    for (const bool realistic : {false, true}) {
        SCOPED_TRACE(realistic);
        ride("plane");
        airCraftController& plane = *car->get<airCraftController>();
        plane.realisticMovements = realistic;
        tap(keyCode::F);
        seconds(2);
        car->transform.setPose({0, 200, 0}, rotation::fromEuler(0, 0, 50));
        plane.mainRigidbody->setVelocity(car->transform.forward() * 25);
        seconds(4);
        EXPECT_LT(std::fabs(plane.RollAngle) * radiansToDegrees, 20);
        EXPECT_GT(car->transform.up().y, 0.8f);
        world().clear(true);
    }
}

TEST_F(kinds, aircraftGetUpFromTheirNose) {
    atAllRates([&] {
        ride("plane");
        tap(keyCode::F);
        seconds(2);
        car->transform.setPose({0, 12, 0}, rotation::fromEuler(85, 0, 0));
        seconds(5);
        EXPECT_GT(car->transform.up().y, 0.9f);
        EXPECT_GT(length(hub->currentVehicleVelocity()), 10);  // and on it flies
    });
}

TEST_F(kinds, aircraftTurnAwayFromAWall) {
    atAllRates([&] {
        ride("plane", R"({ "name": "wall", "localPosition": [0, 20, 45], "boxCollider": { "size": [100, 60, 1] } })");
        tap(keyCode::F);
        for (int i = 0; i < 50 && !(place().z > 35 && length(hub->currentVehicleVelocity()) < 1); ++i) seconds(0.1f);
        ASSERT_GT(place().z, 35);  // its nose is in it
        hold({keyCode::D}, 2.5f);
        seconds(1);
        EXPECT_GT(length(hub->currentVehicleVelocity()), 8);
        EXPECT_LT(place().z, 41);
    });
}

TEST_F(kinds, aircraftLeaveTheSlopeBehind) {
    ride("plane",
            R"({ "name": "hill", "localPosition": [0, 20, 300], "localRotation": [-20, 0, 0], "boxCollider": { "size": [300, 1, 100] } })");
    const auto horizon = [&] { return car->get<vehicleGravityControl>()->getCurrentNormal().y; };
    tap(keyCode::F);
    seconds(1.5f);
    car->transform.setPose({0, 26, 300}, rotation::fromEuler(0, 90, 0));
    seconds(0.1f);
    tap(keyCode::F);
    seconds(4);
    EXPECT_LT(horizon(), 0.95f);  // it stands square on it, and slides nowhere
    EXPECT_LT(length(hub->currentVehicleVelocity()), 0.1f);
    tap(keyCode::F);
    seconds(3);
    EXPECT_GT(horizon(), 0.999f);
    EXPECT_GT(car->transform.up().y, 0.98f);
}

TEST_F(kinds, aircraftFallWithoutEngines) {
    ride("plane");
    airCraftController& plane = *car->get<airCraftController>();
    tap(keyCode::F);
    seconds(0.5f);
    getIn();  // out, before the engines push
    seconds(8);
    EXPECT_FALSE(plane.enginesOn);
    EXPECT_LT(place().y, 1.5f);
    EXPECT_TRUE(car->get<vehicleGravityControl>()->useGravity);
}

TEST_F(kinds, flyersStayWhereTheyAre) {
    atAllRates([&] {
        ride("flyer");
        hold({keyCode::Space}, 1.5f);
        seconds(2);
        const vector3 up = place();
        EXPECT_GT(up.y, 5);
        seconds(5);
        EXPECT_LT(std::fabs(place().y - up.y), 1.5f);  // it only bobs
        tap(keyCode::E);
        EXPECT_GT(body->transform.position().y, 3);  // who gets off falls
        seconds(4);
        EXPECT_LT(place().y, 2);  // nobody holds it
    });
}

TEST_F(kinds, flyersTurnNoFurtherInAViewThatDoesNotSteer) {
    ride("flyer");
    hold({keyCode::Space}, 1);
    hands.moveMouse({900, 0});
    seconds(0.1f);
    tap(keyCode::V);  // while it still turns after his look
    seconds(1);
    const vector3 ahead = car->transform.forward();
    seconds(2);
    EXPECT_LT(angleBetween(ahead, car->transform.forward()), 1);
}

TEST_F(kinds, turretsTurnFireAndSwingBack) {
    ride("turret",
            R"({ "name": "target", "localPosition": [1.7, 1.6, 18], "boxCollider": { "size": [3, 3, 0.5] }, "health": { "healthAmount": 100, "maxHealthAmount": 100 } })");
    const auto head = world().find("it/body/chassis");
    const auto target = world().find("target")->get<health>();
    hold({keyCode::Mouse0}, 1);
    EXPECT_LT(target->healthAmount, 100);
    hold({keyCode::D}, 1);
    EXPECT_GT(head->transform.localEulerAngles().y, 20);
    EXPECT_LT(head->transform.localEulerAngles().y, 170);
    getIn();
    seconds(1);
    EXPECT_LT(angleBetween(head->transform.localRotation(), rotation()), 1);
    EXPECT_FALSE(hub->isBeingDriven);
    EXPECT_FALSE(world().find("player/hud/aim")->isActiveInScene());
}

TEST_F(kinds, turretsTurnAfterTheLookInEveryView) {
    ride("turret");
    const auto head = world().find("it/body/chassis");
    for (const float look : {200.f, -500.f}) {
        hands.moveMouse({look, 0});
        seconds(3);
        const float turned = signedAngle(vector3::forward, head->transform.forward(), vector3::up);
        EXPECT_GT(turned * look, 40 * std::fabs(look));
        tap(keyCode::V);
        seconds(1);
        EXPECT_NEAR(signedAngle(vector3::forward, head->transform.forward(), vector3::up), turned, 3) << "another view looks the same way";
    }
}

TEST_F(kinds, boardsRideRailsToTheirEnd) {
    constexpr auto rail =
            R"({ "name": "rail", "rigidBody": { "isKinematic": true }, "hoverBoardWayPoints": { "movementSpeed": 8, "forceAtEnd": 4 }, "localPosition": [1.7, 0, 0], "children": [
        { "name": "001", "template": "vehicles/rail", "localPosition": [0, 0.8, 6] }, { "name": "002", "template": "vehicles/rail", "localPosition": [0, 3, 14] }, { "name": "003", "template": "vehicles/rail", "localPosition": [6, 3, 20] } ] })";
    ride("board", rail);
    const auto way = world().find("rail")->get<hoverBoardWayPoints>();
    const auto board = car->get<hoverBoardController>();
    hold({keyCode::W}, 2.2f);
    ASSERT_TRUE(way->inside);
    float highest = 0;
    for (int i = 0; i < 400 && way->inside; ++i) {
        frames(1);
        highest = std::max(highest, place().y);
    }
    EXPECT_FALSE(way->inside);
    EXPECT_GT(highest, 2.9f);
    EXPECT_GT(place().x, 7);
    EXPECT_FALSE(board->mainRigidbody->isKinematic);
    EXPECT_TRUE(board->vehicleGravityControlManager->isEnabled());

    seconds(3);
    car->transform.setPose({1.7f, 0.8f, 3}, {});  // again, and off in the middle
    seconds(0.5f);
    hold({keyCode::W}, 1);
    ASSERT_TRUE(way->inside);
    tap(keyCode::J);
    EXPECT_FALSE(way->inside);
    EXPECT_FALSE(board->usingHoverBoardWaypoint);

    seconds(3);
    car->transform.setPose({1.7f, 0.8f, 3}, {});  // who asks for a flight on the rail rides on
    seconds(0.5f);
    hold({keyCode::W}, 1);
    ASSERT_TRUE(way->inside);
    tap(keyCode::F);
    for (int i = 0; i < 400 && way->inside; ++i) frames(1);
    seconds(0.5f);
    EXPECT_FALSE(way->inside || board->vehicleGravityControlManager->powerActivated);
}

TEST_F(kinds, boardsTurnNoFasterThanOneCanFollow) {
    atAllRates([&] {
        ride("board");
        hold({keyCode::W}, 1.5f);
        hands.press(keyCode::W);
        hands.press(keyCode::D);
        float fastest = 0;
        for (int i = 0; i < 30; ++i) {
            seconds(0.1f);
            fastest = std::max(fastest, std::fabs(car->get<rigidBody>()->angularVelocity().y));
        }
        hands.release(keyCode::W);
        hands.release(keyCode::D);
        EXPECT_GT(fastest, 1);
        EXPECT_LT(fastest, 3);
        EXPECT_GT(length(hub->currentVehicleVelocity()), 6);
        seconds(1);
        EXPECT_GT(car->transform.up().y, 0.97f);  // out of the bend it lies level
    });
}

/// "Run" stays down after a tap, and is the same button.
TEST_F(kinds, boostOnAPhoneForWhoRanThere) {
    hands.setTouchPlatform(true);
    makeVehicle("car");
    const auto tap = [&](const std::string& button, float wait) {
        const vector3 at = world().find("player/controls/panel/actions/" + button)->transform.position();
        hands.placeFinger({at.x, at.y}, 1), seconds(0.1f), hands.liftFinger(1), seconds(wait);
    };
    tap("Run", 0.3f), tap("Use", 1);
    hands.placeFinger({200, 200}), frames(1), hands.placeFinger({200, 300}), seconds(0.5f);
    tap("Run", 0.2f);
    EXPECT_TRUE(car->get<drivenVehicle>()->usingBoost);
    hands.liftFinger(), tap("Use", 1);
    EXPECT_FALSE(body->get<playerController>()->isPlayerRunning());
}

TEST_F(kinds, nameTheButtonsOfAPhone) {
    hands.setTouchPlatform(true);
    for (const auto& [kind, button, says] : {std::tuple{"car", "Jump", "Brake"}, {"ball", "Fire", "Hop"}, {"flyer", "Crouch", "Sink"},
                 {"plane", "Jump", "Slow"}, {"turret", "Fire", "Fire"}}) {
        SCOPED_TRACE(kind);
        makeVehicle(kind);
        const auto isShown = [&](const std::string& what) {
            const auto part = world().find("player/controls/panel/actions/" + what);
            const auto hidden = part->getAbove<uiGroup>();
            return part->isActiveInScene() && !(hidden && hidden->isEnabled());
        };
        const auto notLearnedYet = world().find("player/controls/panel/actions/Draw Weapon");
        notLearnedYet->setActive(false);
        const vector3 at = world().find("player/controls/panel/actions/Use")->transform.position();
        const auto use = [&] {
            hands.placeFinger({at.x, at.y});
            seconds(0.1f);
            hands.liftFinger();
            seconds(1);
        };
        use();
        ASSERT_EQ(seats->driver(), body);
        EXPECT_TRUE(isShown(std::string(button) + "/atWheel") && !isShown(std::string(button) + "/caption") && !isShown("Lock On"));
        EXPECT_EQ(std::string(world().find(std::string("player/controls/panel/actions/") + button + "/atWheel")->get<uiText>()->text),
                says);
        EXPECT_EQ(isShown("Reload/atWheel"), std::string_view(kind) != "turret");  // its engine
        use();
        for (const char* b : {"Jump", "Run", "Crouch", "Fire", "Dash", "Reload"})
            EXPECT_TRUE(isShown(std::string(b) + "/caption") && !isShown(std::string(b) + "/atWheel")) << b;
        EXPECT_TRUE(isShown("Lock On") && isShown("Fly To Surface") && !isShown("Draw Weapon"));
        if (std::string_view(kind) == "car") {  // he rides along
            seats->playerIsAlwaysDriver = seats->IKVehiclePassengersList[0]->vehicleSeatInfo.seatIsFree = false;
            use();
            EXPECT_TRUE(body->get<playerController>()->isPlayerDriving() && isShown("Use"));
            for (const char* b : {"Jump", "Run", "Fire", "Dash", "Reload", "Lock On"}) EXPECT_FALSE(isShown(b)) << b;
            use();
            EXPECT_TRUE(isShown("Jump/caption") && isShown("Lock On"));
        }
        world().clear(true);
    }
}

TEST_F(kinds, showTheirInstruments) {
    makeVehicle("plane");
    const auto display = world().find("it/body/cockpit")->get<shipInterfaceInfo>();
    EXPECT_FALSE(display->interfaceEnabled);
    getIn();
    EXPECT_TRUE(display->interfaceEnabled);
    const auto engines = [&] { return std::string(display->enginesState->text); };
    EXPECT_EQ(engines(), "OFF");
    tap(keyCode::F);
    seconds(2);
    EXPECT_EQ(engines(), "ON");
    for (const auto& [yaw, heading, around] : {std::tuple{0.f, 0, 0}, {90.f, 90, 90}, {270.f, 270, -90}}) {
        car->transform.setEulerAngles({0, yaw + 0.2f, 0});
        frames(1);
        EXPECT_EQ(display->compassDirection, heading);
        EXPECT_EQ(display->compassDirectionAux, around);
    }
}

TEST_F(kinds, turnTheCompassWithTheirView) {
    makeVehicle("plane", "", R"("children": [ { "name": "menus", "mapSystem": { "compassEnabled": true } } ])");
    getIn();
    const auto north = part<mapSystem>()->north;
    const auto aside = [&](float yaw) {
        hub->vehicleCameraManager->object().transform.setEulerAngles({0, yaw, 0});
        car->transform.setEulerAngles({0, yaw, 0});
        seconds(1);
        return north->anchoredPosition().x;
    };
    const float ahead = aside(0);
    EXPECT_LT(aside(50), ahead - 10);
    EXPECT_GT(aside(-50), ahead + 10);
}

TEST_F(kinds, aimWithACursorWhereTheirGunsPoint) {
    ride("plane");
    const auto cursor = world().find("player/hud/aim")->get<uiRect>();
    const float before = cursor->anchoredPosition().y;
    car->get<rigidBody>()->setKinematic(true);
    car->transform.setEulerAngles({350, 0, 0});
    seconds(0.2f);
    EXPECT_GT(cursor->anchoredPosition().y, before + 20);  // the nose is up, the view is not
}

TEST_F(kinds, markNobodyWhoIsDead) {
    makeVehicle("turret",
            R"({ "name": "foe", "tag": "enemy", "localPosition": [1.7, 1.5, 25], "boxCollider": { "size": [3, 3, 1] }, "health": { "healthAmount": 50, "maxHealthAmount": 50 } })",
            "",
            R"("children": [ { "name": "body", "children": [ { "name": "chassis", "children": [ { "name": "guns", "vehicleWeaponSystem": { "weapons": [
            { "Name": "Volley", "numberKey": 1, "enabled": true, "isHommingProjectile": true, "tagToLocate": ["enemy"], "clipSize": 6, "projectilesPerShoot": 1, "projectileToShoot": "template:vehicles/rocket",
              "projectilePosition": ["side/barrel/left", "side/barrel/right"] } ] } } ] } ] } ])");
    getIn();
    const vehicleWeaponSystem& guns = *hub->weaponsManager;
    hands.press(keyCode::Mouse0);
    seconds(0.3f);
    EXPECT_EQ(guns.locatedEnemies.size(), 1u);
    applyDamage::killCharacter(world().find("foe"));
    seconds(0.3f);
    EXPECT_TRUE(guns.locatedEnemies.empty());
    hands.release(keyCode::Mouse0);
    seconds(0.1f);
    EXPECT_EQ(guns.getCurrentWeaponClipSize(), 6);
}

TEST_F(kinds, knowADriverOfWhomNobodyElseLearns) {
    makeVehicle("turret", "", "", R"("children": [ { "name": "seats", "IKDrivingSystem": { "hidePlayerFromNPCs": true } } ])");
    getIn();
    ASSERT_EQ(seats->driver(), body);
    EXPECT_EQ(hub->getCurrentDriver(), nullptr);
    EXPECT_EQ(hub->weaponsManager->currentDriver, body);  // they aim by his camera
}

TEST_F(kinds, shootWithoutInstruments) {
    makeVehicle("turret");
    hub->showVehicleHUD = false;
    getIn();
    EXPECT_TRUE(hub->weaponsManager->weaponsActivate);
}

/// He hung in the air over its seats, and could not jump.
TEST_F(kinds, holdWhoLeapsOntoThem) {
    makeVehicle("car");
    body->transform.setPosition(world().find("it/body/cage")->transform.position() + vector3::up * 0.5f);
    seconds(1);
    const float roof = body->transform.position().y;
    EXPECT_TRUE(body->get<playerController>()->isPlayerOnGround());
    hold({keyCode::Space}, 0.3f);
    EXPECT_GT(body->transform.position().y, roof + 0.7f);
}
