#include "abilities/abilities/playerAbilitiesSystem.h"
#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "devices/core/usingDevicesSystem.h"
#include "melee/grab/attrackObjectsSystem.h"
#include "melee/grab/dragObjectSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabObjectsPowerSystem.h"
#include "platform/graphics/particles.h"
#include "platform/input/scriptedInput.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/testScene.h"

/// The place of the playground where things are carried and thrown, played by a player's keys.
class carryingPlace : public testScene {
protected:
    scriptedInput keys;

    void standAt(vector3 place) {
        world().clear(true);
        build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "name": "place", "template": "playground/carrying" }, { "template": "input/actions" } ])");
        build(R"({ "name": "player", "template": "character" })")->transform.setPose(place, rotation::fromEuler({0, 180, 0}));
        seconds(1);
    }

    void use() { keys.tap(keyCode::E), seconds(1); }

    static sceneObject& thing(const char* path) { return *world().find(std::string("place/") + path); }

    static grabObjects& hands() { return *world().find("player/body")->get<grabObjects>(); }
};

TEST_F(carryingPlace, whatOneTakesStaysInTheHands) {
    struct taken {
        const char* name;
        vector3 from;
    };

    for (const auto& [name, from] :
            {taken{"hoop/ball", {1.07f, 0.05f, 3.1f}}, {"tower/a", {-3.4f, 0.05f, -2}}, {"torch", {-5.6f, 0.05f, 3.6f}}}) {
        SCOPED_TRACE(name);
        standAt(from);
        use();
        ASSERT_TRUE(hands().carryingPhysicalObject);
        const ref<sceneObject> held = hands().getGrabbedObject();
        const transform& wrist = *hands().playerControllerManager->getCharacterHumanBone(static_cast<int>(bodyBone::rightHand));
        keys.press(keyCode::S);
        for (int i = 0; i < 60; ++i) {
            frames(1);
            EXPECT_LT(distance(wrist.position(), held->transform.find("right")->position()), 0.05f);
        }
        keys.release(keyCode::S);
        EXPECT_EQ(hands().getGrabbedObject(), held);
    }
}

TEST_F(carryingPlace, theSwordMakesRoomAndComesBack) {
    standAt({-3.4f, 0.05f, -2});
    const ref<sceneObject> crate = &thing("tower/a"), sword = build(R"({ "template": "blades/sword", "localPosition": [-3.4, 0.3, -2] })");
    hands().grabPhysicalObjectExternally(sword), seconds(1);
    ASSERT_EQ(hands().getGrabbedObject(), sword);
    use();
    EXPECT_EQ(hands().getGrabbedObject(), crate);
    use(), seconds(1);
    EXPECT_TRUE(hands().isCarryingMeleeWeapon());
}

TEST_F(carryingPlace, besideADeviceTheKeyUsesThat) {
    standAt({3.8f, 0.05f, 3});
    ASSERT_TRUE(hands().usingDevicesManager->hasDeviceToUse());
    use();
    EXPECT_FALSE(hands().isGrabbedObject());
    EXPECT_TRUE(thing("heavy/block").get<dragObjectSystem>()->objectGrabbed);
}

TEST_F(carryingPlace, whoLosesTheBlockMovesFreelyAgain) {
    const std::pair<const char*, std::function<void()>> ends[] = {
            {"taken by another",
                    [&] {
                        build(R"({ "name": "other", "template": "character", "localPosition": [5.8, 0.05, 1.4] })")
                                ->transform.find("body")
                                ->object()
                                .get<usingDevicesSystem>()
                                ->useCurrentDevice(&thing("heavy/block/handle"));
                    }},
            {"switched off", [&] { thing("heavy/block").setActive(false); }},
            {"destroyed", [&] { world().destroy(&thing("heavy/block")); }},
            {"led by the game", [&] { hands().playerControllerManager->usedByAI = true; }},
            {"dead", [&] { hands().object().get<health>()->killByButton(); }},
            {"limp", [&] { hands().object().get<ragdollActivator>()->pushCharacterWithoutForce(); }},
            {"jumps", [&] { keys.tap(keyCode::Space); }}};
    for (const auto& [what, end] : ends) {
        SCOPED_TRACE(what);
        standAt({3.8f, 0.05f, 3});
        use();
        const auto walker = hands().playerControllerManager;
        const auto block = thing("heavy/block").get<dragObjectSystem>();
        ASSERT_TRUE(walker->isLookAlwaysInCameraDirectionActive());
        end();
        seconds(0.5f);
        EXPECT_FALSE(walker->isLookAlwaysInCameraDirectionActive());
        const auto other = world().find("other/body");
        EXPECT_EQ(block && block->objectGrabbed, bool(other));
        if (other) EXPECT_TRUE(other->get<playerController>()->isLookAlwaysInCameraDirectionActive());
    }
}

TEST_F(carryingPlace, whoLiesLimpIsCarriedAway) {
    standAt({0, 0.05f, 8});
    const auto friend_ = build(
            R"({ "name": "friend", "template": "characterBody", "localPosition": [0, 0.05, 6.8], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
    seconds(0.5f);
    use();
    EXPECT_FALSE(hands().isGrabbedObject());  // not while he stands
    friend_->get<grabObjects>()->grabPhysicalObjectExternally(build(R"({ "template": "blades/sword", "localPosition": [0.5, 0.2, 6.8] })"));
    friend_->get<ragdollActivator>()->pushCharacterWithoutForce();
    seconds(0.8f);
    use();
    ASSERT_TRUE(hands().carryingPhysicalObject);
    EXPECT_GT(friend_->get<ragdollActivator>()->getRootMotion()->position().y, 0.7f) << "not his sword is taken, but he with it";
    const transform& arm = *friend_->get<ragdollActivator>()->getRootMotion()->find("spine/chest/leftShoulder/leftUpperArm/leftLowerArm");
    const vector3 elbow = arm.localPosition();
    keys.tap(keyCode::Space);
    for (int i = 0; i < 60; ++i) {
        frames(1);
        ASSERT_LT(distance(arm.localPosition(), elbow), 0.15f) << "his arm is torn off";
    }
    hands().dropObject();
    seconds(8);
    EXPECT_TRUE(friend_->get<ragdollActivator>()->canMove);
    EXPECT_TRUE(hands().physicalObjectToGrabFoundList.empty());
}

TEST_F(carryingPlace, theRingCheersAndTheSpotLightsUp) {
    standAt({0, 0.05f, 4});
    const auto& cheers = *thing("hoop/through/cheers").get<particles>();
    sceneObject &ball = thing("hoop/ball"), &light = thing("heavy/spot/light");
    EXPECT_FALSE(cheers.isPlaying());
    EXPECT_FALSE(light.isActive());
    ball.transform.setPosition(thing("hoop/through").transform.position() + vector3{0, 0, 1});
    ball.get<rigidBody>()->setVelocity({0, 1, -8});
    thing("heavy/block").transform.setPosition(thing("heavy/spot").transform.position() + vector3{0, 0.8f, 0});
    seconds(0.3f);
    EXPECT_TRUE(cheers.isPlaying());
    EXPECT_TRUE(light.isActive());
}

TEST_F(carryingPlace, whatAMagnetHoldsIsNotOfferedToItsHands) {
    standAt({-3.4f, 0.05f, -2});
    ASSERT_TRUE(hands().currentPhysicalObjectToGrabFound);
    const auto magnet = world().create("magnet", &hands().object())->add<attrackObjectsSystem>();
    magnet->attractionPosition = &magnet->object().transform;
    magnet->tagToLocate = {"box"};
    magnet->attractionEnabled = true;
    magnet->inputGrabObjects();
    seconds(0.2f);
    EXPECT_TRUE(magnet->carryingObjects);
    EXPECT_FALSE(hands().currentPhysicalObjectToGrabFound);
}

TEST_F(carryingPlace, aKeyOrAnAbilityLiftsAllAroundAndHurlsThem) {
    for (const keyCode key : {keyCode::End, keyCode::B}) {
        standAt({-2, 0.05f, 1.5f});
        ASSERT_TRUE(hands().object().get<playerAbilitiesSystem>()->chooseToUse("Lift"));
        const auto power = hands().object().get<grabObjectsPowerSystem>();
        const ref<sceneObject> crate = &thing("tower/c");
        keys.tap(key), seconds(2);
        ASSERT_TRUE(power->carryingObjects);
        EXPECT_GT(crate->transform.position().y, 1.5f);
        keys.press(key), seconds(1.5f), keys.release(key), seconds(0.1f);
        EXPECT_FALSE(power->carryingObjects);
        EXPECT_GT(length(crate->get<rigidBody>()->velocity()), 8);
    }
}

TEST_F(carryingPlace, onlyACrateLeadsUpTheTower) {
    for (const bool hasCrate : {false, true}) {
        standAt({-2.5f, 0.05f, -3.4f});
        if (hasCrate) thing("tower/a").transform.setPose({-3.4f, 0.28f, -3.4f}, {});
        const rotation toTower = rotation::fromEuler({0, 270, 0});
        world().find("player")->transform.setRotation(toTower);
        transform& body = world().find("player/body")->transform;
        body.setPose({-3.4f, hasCrate ? 0.6f : 0.05f, -3.4f}, toTower);
        seconds(0.3f);
        keys.press(keyCode::W);
        for (int jumps = 0; jumps < 2; ++jumps) keys.press(keyCode::Space), seconds(0.5f), keys.release(keyCode::Space), frames(1);
        seconds(1.5f);
        keys.release(keyCode::W);
        seconds(1);
        EXPECT_NEAR(body.position().y, hasCrate ? 3.33f : 0, 0.05f);
    }
}
