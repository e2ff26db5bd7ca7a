#include "damage/ragdoll/ragdollActivator.h"
#include "camera/playerCamera.h"
#include "character/gravity/gravitySystem.h"
#include "character/locomotion/playerController.h"
#include "damage/health.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/testScene.h"

/// Who was down is the same as before, wherever he fell and whatever happened meanwhile.
class afterAFall : public testScene {
protected:
    static constexpr const char* fire =
            R"(, { "name": "fire", "localPosition": [0, 1, 0], "boxCollider": { "size": [8, 4, 8], "isTrigger": true },
        "applyDamageOnArea": { "mainCollider": ".", "activateAreaEffectAtStart": true, "layerToAffect": "all", "useEffectRate": true, "effectRate": 0.2, "effectAmount": 2 } })";

    void floor(const std::string& more = "") {
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [120, 1, 120] } })" + more + "]");
    }

    ref<ragdollActivator> stand(const std::string& more = "") {
        const auto o = build(
                R"({ "name": "victim", "template": "characterBody", "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true })"
                + more + " }");
        seconds(0.5f);
        return o->get<ragdollActivator>();
    }

    ref<ragdollActivator> player(const std::string& more = "", const std::string& place = "[0, 0, 0]") {
        floor(R"(, { "template": "input/actions" }, { "name": "player", "template": "character", "localPosition": )" + place + " }" + more);
        seconds(1);
        return world().find("player/body")->get<ragdollActivator>();
    }

    static vector3 hipsOf(const ref<ragdollActivator>& r) { return r->getRootMotion()->position(); }
};

TEST_F(afterAFall, whoIsThrownOutOfAWeightlessRoomHasWeightAgain) {
    const auto r = player(R"(, { "template": "playground/course" })", "[29, 0.1, 14]");
    ASSERT_TRUE(r->playerControllerManager->isPlayerOnZeroGravityMode());
    r->pushCharacter({0, 0, 2});
    seconds(14);
    EXPECT_TRUE(r->canMove);
    EXPECT_GT(r->object().transform.position().z, 17.5f);
    EXPECT_FALSE(r->playerControllerManager->isPlayerOnZeroGravityMode());
}

/// His limbs gathered speed until one of them killed him.
TEST_F(afterAFall, whoSleepsFromHisFirstMomentLivesOn) {
    player(R"(, { "name": "beast", "template": "npc/withFists", "localPosition": [0, 0.05, 4], "localRotation": [0, 180, 0], "children": [ { "name": "body",
        "simpleEventSystem": { "callOnStart": true, "useEventsOnActivateAndDisabled": false, "regularEventToCall": [ { "call": "health.sedateCharacterUntilReceiveDamage", "with": 9 } ] } } ] })");
    seconds(4);
    const auto beast = world().find("beast/body");
    EXPECT_TRUE(beast->get<ragdollActivator>()->sedateActive);
    EXPECT_EQ(beast->get<health>()->healthAmount, 100);
}

TEST_F(afterAFall, aConvertStaysOneWhenHeFalls) {
    floor();
    const auto r = stand(R"(, "tag": "enemy")");
    r->object().setTag("friend");
    r->pushCharacter({0, 0, 1});
    seconds(8);
    EXPECT_EQ(r->object().tag(), "friend");
    r->healthManager->killByButton();
    seconds(1);
    r->getUp();
    EXPECT_EQ(r->object().tag(), "friend");
}

TEST_F(afterAFall, dwarfsAndGiantsFallInTheirOwnSize) {
    for (const float size : {0.6f, 1.6f}) {
        SCOPED_TRACE(size);
        floor();
        const std::string s = toText(size);
        const auto r = stand(R"(, "localScale": [)" + s + "," + s + "," + s + "]");
        const float stood = hipsOf(r).y;
        r->pushCharacter({0, 0, 1});
        seconds(1.5f);
        EXPECT_NEAR(r->characterBody->transform.worldScale().x, size, 0.01f);
        EXPECT_LT(hipsOf(r).y, 0.4f * size);
        seconds(8);
        EXPECT_NEAR(hipsOf(r).y, stood, 0.07f * size);
        world().clear(true);
    }
}

/// Some deaths leave the capsule where it was.
TEST_F(afterAFall, whoeverComesBackToLifeInAFireBurns) {
    struct {
        const char* what;
        bool firstPerson, byClip;
    } cases[] = {{"limp", false, false}, {"in first person", true, false}, {"by a clip", false, true}};

    for (const auto& c : cases) {
        const auto r = player(fire);
        r->cameraManager->changeCameraToThirdOrFirstView(c.firstPerson);
        r->setDeathWithRagdollActiveState(!c.byClip);
        r->healthManager->regenerateHealth = false;
        r->healthManager->killByButton();
        seconds(3);
        r->getUp();
        seconds(5);
        EXPECT_LT(r->healthManager->healthAmount, 100) << c.what;
        world().clear(true);
    }
}

TEST_F(afterAFall, theEyesOfWhoIsPutBackAreInPlaceAtOnce) {
    const auto r = player();
    r->cameraManager->changeCameraToThirdOrFirstView(true);
    seconds(1);
    const vector3 eye = r->mainCameraTransform->localPosition();
    r->healthManager->killByButton();
    seconds(3);
    r->quickGetUp();
    r->object().transform.setPosition({20, 0, 0});
    frames(1);
    EXPECT_LT(distance(r->mainCameraTransform->localPosition(), eye), 0.05f);
    EXPECT_NEAR(r->cameraManager->getLastTimeMoved(), gameTime().time, 0.1f);  // not idle already
}

/// The gravity of his bones came back while he lay.
TEST_F(afterAFall, whoWasWithoutWeightForAWhileFallsAsEverNextTime) {
    floor();
    const auto r = stand();
    r->enableOrDisableRagdollGravityState(false);
    r->pushCharacter({0, 0, 1});
    seconds(0.5f);
    r->enableOrDisableRagdollGravityState(true);
    seconds(8);
    r->pushCharacter({0, 0, 1});
    seconds(1.5f);
    EXPECT_LT(hipsOf(r).y, 0.4f);
}

/// He stood on it, outside of the world.
TEST_F(afterAFall, whoFloatsUnderAThinRoofGetsUpBelowIt) {
    const auto r = player();
    r->object().get<gravitySystem>()->setZeroGravityModeOnState(true), seconds(0.5f);
    r->pushCharacter({0, 5, 0}), seconds(1);
    const float height = hipsOf(r).y;
    ASSERT_GT(height, 3);
    const auto roof = build(R"({ "boxCollider": { "size": [60, 0.1, 60] } })");
    roof->transform.setPosition({0, height + 1.5f, 0});
    for (int i = 0; i < 16 && !r->canMove; ++i) {
        for (const auto& limb : r->object().allBelow<rigidBody>(false)) limb->setVelocity({0, 1, 0});
        seconds(1);
    }
    EXPECT_TRUE(r->canMove);
    EXPECT_LT(r->object().transform.position().y, height);
}
