#include "camera/playerCamera.h"
#include "devices/core/cameraPerspectiveSystem.h"
#include "devices/core/flashlight.h"
#include "devices/core/smartphoneDevice.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/lightSource.h"
#include "tests/weapons/armed.h"
#include "world/missions/eventObjectFoundOnCaptureSystem.h"

/// What one carries like a weapon without being one.
class carriedLenses : public armedTests {
protected:
    template <class T>
    T& drawn(const char* name, const char* more = "") {
        makePlayer("armedPlayer", more);
        arms->enableWeaponByName(name);
        seconds(2);
        if (!arms->isUsingWeapons()) draw();
        return *part<T>();
    }
};

TEST_F(carriedLenses, aPhotographFromTheRightSpotSolvesTheRiddleOnce) {
    smartphoneDevice& phone = drawn<smartphoneDevice>("Smartphone",
            R"({ "name": "riddle", "localPosition": [1, 0, 0], "boxCollider": { "isTrigger": true, "size": [6, 6, 6] },
        "cameraPerspectiveSystem": { "objectToLookList": ["scene:post"], "maxDistance": 1.5, "maxAngle": 20, "layerForUsers": "all", "positionToStay": ".", "positionToLook": "scene:post", "disableObjectOnCapture": true, "objectToDisableList": ["scene:seal"] } },
        { "name": "post", "localPosition": [0, 1.5, 12] }, { "name": "seal" }, { "name": "friend", "template": "characterBody", "localPosition": [2, 0.05, 0], "playerController": { "usedByAI": true } })");  // who came first, without a phone
    cameraPerspectiveSystem& riddle = *world().first<cameraPerspectiveSystem>();
    ASSERT_TRUE(phone.isActivated && phone.smartphoneCamera->isActiveInScene());
    EXPECT_TRUE(phone.currentPerspectiveSystem == ref<cameraPerspectiveSystem>(&riddle) && riddle.currentPlayer == body);
    phone.storeCapturesEnabled = false;
    const auto post = world().find("post"), seal = world().find("seal");

    const struct {
        const char* what;
        vector3 post;
        float maxDistance;
    } wrong[] = {{"behind him", {0, 1.5f, -12}, 1.5f}, {"too far aside", {9, 1.5f, 12}, 1.5f}, {"from elsewhere", {0, 1.5f, 12}, 0.5f}};

    for (const auto& c : wrong) {
        post->transform.setPosition(c.post);
        riddle.maxDistance = c.maxDistance;
        phone.takePhoto();
        EXPECT_TRUE(!riddle.captureTakenCorrectly && seal->isActive()) << c.what;
    }
    riddle.maxDistance = 2;
    post->transform.setPosition(phone.smartphoneCamera->transform.pointToWorld({0, 0, 12}));
    phone.takePhoto();
    EXPECT_TRUE(riddle.captureTakenCorrectly && !seal->isActive() && !phone.perspectiveSystemLocated);
}

/// His body is hidden before a lock, and his lamp went out with it; in first person his weapon lay over the keys.
TEST_F(carriedLenses, aFlashlightShinesOnWhatHeWorksAt) {
    for (const bool inFirstPerson : {false, true}) {
        SCOPED_TRACE(inFirstPerson);
        drawn<flashlight>("Flashlight", R"({ "name": "lock", "template": "devices/padlock", "localPosition": [0, 1.4, 1.3] })");
        if (inFirstPerson) tap(keyCode::V), seconds(1);
        const auto lamps = [&] {
            const auto all = world().all<lightSource>();
            return std::ranges::count_if(all, [&](const auto& its) {
                return its->object().isActiveInScene()
                        && distance(its->object().transform.position(), part<playerCamera>()->mainCamera->object().transform.position())
                        < 0.1f;
            });
        };
        tap(keyCode::E), seconds(2);
        EXPECT_EQ(lamps(), 1);
        EXPECT_EQ(arms->isUsingWeapons(), !inFirstPerson);
        world().find("lock")->send("stopUseDeviceToPlayer"), seconds(3);
        EXPECT_TRUE(arms->isUsingWeapons());
        EXPECT_EQ(lamps(), 0);
        world().clear(true);
    }
}

TEST_F(carriedLenses, beepsOnTheRightSpotCanBeTold) {
    build(R"([ { "name": "riddle", "boxCollider": { "isTrigger": true, "size": [6, 6, 6] }, "soundSource": {}, "cameraPerspectiveSystem": { "layerForUsers": "all", "positionToStay": ".", "bipAudioSource": ".", "useProximitySound": true, "proximitySound": "sounds/click.ogg" } },
        { "name": "guest", "localPosition": [2, 0, 0], "sphereCollider": {}, "rigidBody": { "isKinematic": true } } ])");
    seconds(0.2f);
    world().find("guest")->transform.setPosition({});
    seconds(1.2f);
    const auto source = world().find("riddle")->get<soundSource>();
    int beeps = 0;
    for (int frame = 0; frame < 50; ++frame) {
        if (source->pitch > 0) ++beeps;
        source->pitch = 0;  // until the next one
        frames(1);
    }
    EXPECT_GT(beeps, 4);
    EXPECT_LT(beeps, 12);
}

TEST_F(carriedLenses, riddlesMayOverlap) {
    const std::string riddle =
            R"("boxCollider": { "isTrigger": true, "size": [6, 6, 6] }, "cameraPerspectiveSystem": { "maxDistance": 5, "maxAngle": 60, "layerForUsers": "all", "positionToStay": ".", "positionToLook": "scene:post" } }, )";
    for (const bool leavesSecond : {false, true}) {
        SCOPED_TRACE(leavesSecond);
        smartphoneDevice& phone = drawn<smartphoneDevice>("Smartphone",
                (R"({ "name": "first", )" + riddle + R"({ "name": "second", "localPosition": [1, 0, 0], )" + riddle
                        + R"({ "name": "post", "localPosition": [0, 1.5, 12] })")
                        .c_str());
        phone.storeCapturesEnabled = false;
        const auto isSolved = [&](const char* name) { return world().find(name)->get<cameraPerspectiveSystem>()->captureTakenCorrectly; };
        if (leavesSecond) body->transform.setPosition({-2.7f, 0.05f, 0}), seconds(1);
        for (int i = 0; i < 3; ++i) phone.takePhoto(), seconds(1);
        EXPECT_TRUE(isSolved("first"));
        EXPECT_EQ(isSolved("second"), !leavesSecond);
        world().clear(true);
    }
}

TEST_F(carriedLenses, aPhotographIsTakenThroughTriggers) {
    smartphoneDevice& phone = drawn<smartphoneDevice>("Smartphone",
            R"({ "name": "statue", "localPosition": [0, 1.5, 10], "boxCollider": { "size": [9, 9, 1] }, "eventObjectFoundOnCaptureSystem": { "callEventMultipleTimes": true, "eventToCallOnCapture": [ { "on": "scene:seen", "call": "move", "with": [1, 0, 0] } ] } },
        { "name": "seen" }, { "name": "zone", "localPosition": [0, 1.5, 6], "boxCollider": { "isTrigger": true, "size": [9, 9, 1] } })");
    phone.storeCapturesEnabled = false;
    phone.takePhoto();
    EXPECT_EQ(world().find("seen")->transform.position().x, 1);
    build(R"({ "name": "wall", "layer": "See Through", "localPosition": [0, 1.5, 7], "boxCollider": { "size": [9, 9, 1] } })");
    frames(2);
    phone.takePhoto();
    EXPECT_EQ(world().find("seen")->transform.position().x, 1) << "through a wall";
}

TEST_F(carriedLenses, whoseZoneIsSeenIsNotSeenHimself) {
    smartphoneDevice& phone = drawn<smartphoneDevice>("Smartphone",
            R"({ "name": "statue", "localPosition": [0, 1.5, 10], "boxCollider": { "size": [2, 4, 1] }, "eventObjectFoundOnCaptureSystem": {},
        "children": [ { "boxCollider": { "isTrigger": true, "size": [9, 4, 9] } } ] }, { "localPosition": [0, 1.5, 7], "boxCollider": { "size": [9, 9, 1] } })");
    phone.storeCapturesEnabled = false;
    phone.takePhoto();
    EXPECT_FALSE(world().find("statue")->get<eventObjectFoundOnCaptureSystem>()->eventTriggered);
}

TEST_F(carriedLenses, threePiecesMakeAGateInEitherView) {
    for (const bool firstPerson : {false, true}) {
        SCOPED_TRACE(firstPerson);
        drawn<smartphoneDevice>("Smartphone",
                R"({ "template": "managers/things" }, { "name": "riddle", "template": "playground/lenses/riddle", "localPosition": [0, 0, 20] })");
        const cameraPerspectiveSystem& riddle = *world().find("riddle")->get<cameraPerspectiveSystem>();
        body->transform.setPose(riddle.positionToStay->position(), rotation::about(vector3::up, 180));
        player->getBelow<playerCamera>(true)->object().transform.setRotation(body->transform.rotation());
        if (firstPerson) tap(keyCode::V), seconds(1);
        aim();
        seconds(0.5f);
        tap(keyCode::Mouse0);
        seconds(0.3f);
        EXPECT_TRUE(riddle.captureTakenCorrectly && world().find("riddle/solved")->isActive());
        world().clear(true);
    }
}

TEST_F(carriedLenses, thePhonesZoomSwingsUntilAPhotographIsTaken) {
    smartphoneDevice& phone = drawn<smartphoneDevice>("Smartphone");
    phone.storeCapturesEnabled = false;
    float least = 180, most = 0;
    phone.changeZoom();
    for (int i = 0; i < 300; ++i) {
        frames(1);
        least = std::min(least, phone.smartphoneMainCamera->fieldOfView);
        most = std::max(most, phone.smartphoneMainCamera->fieldOfView);
    }
    EXPECT_TRUE(std::fabs(least - 15) < 1 && std::fabs(most - 60) < 1) << least << ' ' << most;
    phone.takePhoto();
    EXPECT_FALSE(phone.changingZoom);
    arms->drawOrKeepWeapon(false);
    seconds(2);
    EXPECT_FALSE(phone.isActivated || phone.smartphoneCamera->isActiveInScene());
}

TEST_F(carriedLenses, theFlashlightLastsAsLongAsItsBattery) {
    atAllRates([&] {
        flashlight& torch = drawn<flashlight>("Flashlight");
        ASSERT_TRUE(torch.isActivated && torch.mainLight->isActiveInScene());
        playerWeaponSystem& battery = *torch.weaponManager;
        battery.weaponSettings.autoReloadWhenClipEmpty = battery.weaponSettings.infiniteAmmo = false;
        battery.weaponSettings.remainAmmo = 0;
        torch.useEnergyRate = 0.2f;
        battery.weaponSettings.clipSize = 10;
        seconds(1.7f);
        EXPECT_TRUE(torch.isActivated);
        seconds(0.5f);
        EXPECT_FALSE(torch.isActivated || torch.mainLight->isActive());
        torch.setFlashlightState(true);
        EXPECT_FALSE(torch.isActivated);
        battery.weaponSettings.clipSize = 5;
        frames(2);
        EXPECT_TRUE(torch.isActivated && torch.mainLight->isActive());
        torch.changeFlashLightState();
        EXPECT_FALSE(torch.isActivated);
    });
}

TEST_F(carriedLenses, aFlashlightPutAwayWhileItReloadsCanBeSwitchedOffLater) {
    const flashlight& torch = drawn<flashlight>("Flashlight");
    seconds(3);
    tap(keyCode::R), seconds(0.2f);
    ASSERT_FALSE(torch.isActivated);
    arms->drawOrKeepWeapon(false), seconds(2.5f);
    draw();
    ASSERT_TRUE(torch.isActivated);
    tap(keyCode::Mouse0), seconds(0.5f);
    EXPECT_FALSE(torch.isActivated);
}
