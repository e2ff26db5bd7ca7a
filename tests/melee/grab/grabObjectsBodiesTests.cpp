#include "core/behaviours/outlineObjectSystem.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "melee/grab/grabObjects.h"
#include "platform/animation/animator.h"
#include "platform/input/scriptedInput.h"
#include "platform/physics/collider.h"
#include "platform/ui/uiText.h"
#include "tests/support/testScene.h"

/// Somebody with a fallen foe in the arms.
class carriedBodies : public testScene {
protected:
    void fell(bool dies = true) {
        build(R"([ { "name": "ground", "boxCollider": { "size": [40, 1, 40] }, "localPosition": [0, -0.5, 0] }, { "template": "input/actions" }, { "name": "player", "template": "character", "localPosition": [0, 0.05, 0] },
            { "name": "foe", "template": "characterBody", "localPosition": [0, 0.05, 1.2], "playerController": { "usedByAI": true }, "health": { "settings": { "allyName": "Guard" } } } ])");
        hands = world().find("player/body")->get<grabObjects>();
        foe = world().find("foe");
        seconds(0.3f);
        dies ? foe->get<health>()->killByButton() : foe->get<ragdollActivator>()->pushCharacterWithoutForceXAmountOfTime(20);
        seconds(1.5f);
    }

    void takeUp(bool dies = true) {
        fell(dies);
        hands->grabObject();
        seconds(0.5f);
        ASSERT_TRUE(hands->carryingPhysicalObject);
    }

    ref<grabObjects> hands;
    ref<sceneObject> foe;
};

TEST_F(carriedBodies, areOutlinedAndNamedBefore) {
    fell();
    EXPECT_EQ(hands->objectNameText->text(), "Guard");
    EXPECT_TRUE(foe->getBelow<outlineObjectSystem>()->isOutlineActive());
    EXPECT_EQ(hands->keyText->text(), "E");
    scriptedInput fingers;
    fingers.connectGamepad(), seconds(2);
    fingers.tap(keyCode::Joystick1Button1), seconds(0.2f);
    EXPECT_EQ(hands->keyText->text(), "X") << "he has taken up a gamepad";
}

/// His limbs swung against a fence, and that killed him.
TEST_F(carriedBodies, bumpIntoThingsUnhurt) {
    takeUp(false);
    ragdollActivator& his = *foe->get<ragdollActivator>();
    his.ragdollCanReceiveDamageOnImpact = true;
    const auto hit = [&] {
        return his.setImpactReceivedInfo({0, 0, 28}, world().find("ground")->get<collider>()), his.healthManager->healthAmount;
    };
    const float before = his.healthManager->healthAmount;
    EXPECT_EQ(hit(), before);
    hands->dropObject();
    EXPECT_LT(hit(), before) << "thrown, he is hurt";
}

/// Along a thin wall an arm hung behind it, another wall there held it back, and he was carried on without it.
TEST_F(carriedBodies, stayWholeAlongWalls) {
    takeUp();
    const ref<sceneObject> bearer = world().find("player/body");
    build(R"([ { "name": "wall", "localPosition": [6, 2, -1], "boxCollider": { "size": [12, 4, 0.16] } }, { "name": "behind", "localPosition": [5, 2, -2.5], "boxCollider": { "size": [0.3, 4, 3] } } ])");
    scriptedInput fingers;
    fingers.moveMouse({438, 0}), seconds(0.3f);
    fingers.press(keyCode::W), seconds(6);
    EXPECT_GT(bearer->transform.position().x, 6);
    const auto place = [&](bodyBone b) { return foe->get<animator>()->bone(b)->position(); };
    for (const bodyBone b : {bodyBone::head, bodyBone::leftHand, bodyBone::rightHand})
        EXPECT_LT(distance(place(bodyBone::hips), place(b)), 1.2f);
}

TEST_F(carriedBodies, handsAreFreeWhenTheBodyInThemIsTakenFromTheScene) {
    for (const bool isDestroyed : {true, false}) {
        SCOPED_TRACE(isDestroyed ? "destroyed" : "switched off");
        takeUp();
        isDestroyed ? world().destroy(foe) : foe->setActive(false);
        frames(3);
        EXPECT_FALSE(hands->carryingPhysicalObject);
        world().clear(true);
    }
}

TEST_F(carriedBodies, whoIsRevivedInSomebodysArmsStandsOnTheGround) {
    const std::pair<const char*, void (*)(ragdollActivator&)> ways[] = {{"at once", [](auto& b) { b.quickGetUp(); }},
            {"slowly", [](auto& b) { b.getUp(); }},
            {"a player, by the menu", [](auto& b) { b.usedByAI = false, b.setcheckToGetUpState(); }}};
    for (const auto& [how, revive] : ways) {
        SCOPED_TRACE(how);
        takeUp();
        revive(*foe->get<ragdollActivator>());
        seconds(5);
        EXPECT_LT(foe->get<animator>()->bone(bodyBone::hips)->position().y, 1.2f);
        EXPECT_TRUE(foe->get<ragdollActivator>()->canMove);
        world().clear(true);
    }
}

/// Who only fell, or has just gone on, could be carried about for ever.
TEST_F(carriedBodies, aLivingPlayerSlipsFreeAfterAWhile) {
    takeUp();
    const auto body = foe->get<ragdollActivator>();
    body->usedByAI = false;
    body->getUp();
    seconds(0.3f);
    hands->grabPhysicalObjectExternally(&body->getRootMotion()->object());
    ASSERT_TRUE(hands->carryingPhysicalObject);
    seconds(3);
    EXPECT_TRUE(hands->carryingPhysicalObject);
    seconds(6);
    EXPECT_FALSE(hands->carryingPhysicalObject);
    EXPECT_TRUE(body->canMove);
}

TEST_F(carriedBodies, aPlayerWhomTheSceneKeepsDownLiesUntilItLetsHimRise) {
    takeUp();
    const auto body = foe->get<ragdollActivator>();
    body->usedByAI = false;
    body->getUp();
    seconds(3);
    applyDamage::pushCharacterWithoutForceAndPauseGetUp(foe);
    seconds(12);
    EXPECT_FALSE(body->canMove);
    hands->grabPhysicalObjectExternally(&body->getRootMotion()->object());
    seconds(3);
    EXPECT_TRUE(hands->carryingPhysicalObject) << "his time in the arms has just begun";
    hands->dropObject();
    seconds(5);
    EXPECT_TRUE(body->canMove);
}
