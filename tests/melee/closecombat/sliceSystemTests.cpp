#include "abilities/effects/timeBullet.h"
#include "abilities/stats/staminaSystem.h"
#include "blocks/timeScale.h"
#include "camera/playerCamera.h"
#include "character/actions/playerActionSystem.h"
#include "character/locomotion/playerController.h"
#include "damage/applyDamage.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "melee/closecombat/cuttingModeSystem.h"
#include "melee/closecombat/meshHalves.h"
#include "melee/closecombat/perfectDodgeSystem.h"
#include "melee/closecombat/sliceSystem.h"
#include "melee/closecombat/sliceSystemUtils.h"
#include "melee/closecombat/surfaceToSlice.h"
#include "platform/animation/animator.h"
#include "platform/graphics/meshRenderer.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/hurtable.h"
#include "tests/support/testScene.h"
#include "tests/support/witness.h"

class edgesTests : public testScene {
protected:
    /// A level cut at a height of one metre that pushes to the right.
    ref<sliceSystem> blade(const std::string& settings = "") {
        return build(
                R"({ "name": "blade", "localPosition": [0, 1, 0], "sliceSystem": { "cutOverlapBoxSize": [2, 0.1, 2], "targetToDamageLayer": ["Default"], "activateDamageOnSlice": true,
            "damageAmountToApplyOnSlice": 5, "applyForcesOnObjectsDetected": true, "addForceMultiplier": 3, "forceMode": "impulse", "cutPositionTransform": ".", "cutDirectionTransform": ".",
            "planeDefiner1": ".", "planeDefiner2": "ahead", "planeDefiner3": "aside")"
                + settings
                + R"( }, "children": [{ "name": "ahead", "localPosition": [0, 0, 1] }, { "name": "aside", "localPosition": [1, 0, 0] }] })")
                ->get<sliceSystem>();
    }

    ref<sceneObject> crate(const std::string& surface) {
        return build(
                R"({ "name": "crate", "localPosition": [0, 1.2, 0], "meshRenderer": { "mesh": "box 1 1 1" }, "boxCollider": {}, "rigidBody": { "mass": 10, "useGravity": false }, "hurtable": {}, )"
                + surface + R"("witness": {} })");
    }

    /// What a closed shape holds; the faces of an open one, or of one inside out, add up to something else.
    static float volume(const meshShape& shape) {
        float sum = 0;
        for (const auto& part : shape.submeshIndices)
            for (std::size_t i = 0; i + 2 < part.size(); i += 3)
                sum += dot(shape.positions[part[i]], cross(shape.positions[part[i + 1]], shape.positions[part[i + 2]])) / 6;
        return sum;
    }
};

TEST_F(edgesTests, bothHalvesOfAShapeAreClosed) {
    struct {
        const char* shape;
        vector3 point, normal;
        float upper, lower;
    } cases[] = {
            {"box 1 1 1", {0, 0.2f, 0}, vector3::up, 0.3f, 0.7f},
            {"box 2 1 1", {}, normalized(vector3{1, 1, 0}), 1, 1},
            {"box 1 1 1", {0.5f, 0.5f, 0.5f}, normalized(vector3{1, 1, 1}), 0, 1},
            {"tube 1 4 0.1", {0, 1, 0}, vector3::up, 0, 0},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.shape);
        const meshShape& whole = assetNamed<mesh>(c.shape)->shape();
        const meshHalves halves(whole, c.point, c.normal);
        EXPECT_NEAR(volume(halves.upper) + volume(halves.lower), volume(whole), 0.001f);
        if (c.upper + c.lower == 0) continue;
        EXPECT_NEAR(volume(halves.upper), c.upper, 0.001f);
        EXPECT_EQ(halves.areThickerThan(0.01f), c.upper > 0);
    }
}

TEST_F(edgesTests, aCutPartsWhatMayBeCutAndStrikesTheRest) {
    struct {
        const char* surface;
        bool isCut;
        int hits;
        float speed;
    } cases[] = {
            {R"("surfaceToSlice": {}, )", true, 0, 0},
            {R"("surfaceToSlice": { "useLimitedNumberOfCuts": true }, )", false, 1, 3},
            {R"("surfaceToSlice": { "cutSurfaceEnabled": false }, )", false, 1, 0},
            {"", false, 1, 3},
    };

    for (const auto& c : cases) {
        SCOPED_TRACE(c.surface);
        const auto cut = blade();
        const auto thing = crate(c.surface);
        seconds(0.4f);
        cut->activateCut();
        EXPECT_EQ(cut->anyObjectDetectedOnLastSlice(), c.isCut);
        EXPECT_EQ(cut->getLastCollidersListDetected().size(), 1u);
        EXPECT_TRUE(cut->getLastCollidersListDetected().empty());
        frames(2);
        EXPECT_EQ(thing->isActive(), !c.isCut);
        EXPECT_EQ(thing->get<hurtable>()->hits, c.hits);
        if (!c.isCut) EXPECT_NEAR(thing->get<rigidBody>()->velocity().x, c.speed, 0.1f);
        EXPECT_EQ(world().all<surfaceToSlice>().size(), c.isCut ? 2u : *c.surface ? 1u : 0u);
        world().clear(true);
    }
}

TEST_F(edgesTests, thePiecesAreWhereTheWholeWasAndFallApart) {
    build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "layer": "Ground", "boxCollider": { "size": [20, 1, 20] } })");
    const auto cut = blade();
    build(R"({ "name": "post", "localPosition": [0, 1, 0], "localScale": [0.5, 2, 0.5], "meshRenderer": { "mesh": "box 1 1 1" }, "boxCollider": {}, "surfaceToSlice": { "setNewTagOnCut": true, "newTagOnCut": "box" } })");
    cut->object().transform.setPosition({0, 1.5f, 0});
    seconds(0.4f);
    cut->activateCut();
    const auto pieces = world().allWithTag("box");
    ASSERT_EQ(pieces.size(), 2u);
    const auto top = pieces[0]->get<rigidBody>() ? pieces[0] : pieces[1], foot = top == pieces[0] ? pieces[1] : pieces[0];
    EXPECT_FALSE(foot->get<rigidBody>());
    EXPECT_NEAR(top->get<meshRenderer>()->box().low().y, 1.5f, 0.01f);
    EXPECT_NEAR(foot->get<meshRenderer>()->box().high().y, 1.5f, 0.01f);
    cut->activateCut();  // too soon for them
    EXPECT_EQ(world().allWithTag("box").size(), 2u);
    seconds(0.4f);
    top->get<rigidBody>()->addForce({2, 0, 0}, forceMode::velocityChange);
    cut->object().transform.setPosition({0, 0.7f, 0});
    cut->activateCut();
    EXPECT_EQ(world().allWithTag("box").size(), 3u);
}

TEST_F(edgesTests, whatStillRestsOnSomethingStays) {
    struct {
        const char* what;
        std::vector<float> heights;
    } cases[] = {{"low", {0.3f}}, {"twice", {1.5f, 0.9f}}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "layer": "Ground", "boxCollider": { "size": [20, 1, 20] } })");
        const auto cut = blade();
        build(R"({ "name": "post", "localPosition": [0, 1, 0], "localScale": [0.5, 2, 0.5], "meshRenderer": { "mesh": "box 1 1 1" }, "boxCollider": {}, "surfaceToSlice": {} })");
        for (const float height : c.heights) {
            seconds(0.4f);
            cut->object().transform.setPosition({0, height, 0});
            cut->activateCut();
        }
        for (const auto& piece : world().all<surfaceToSlice>()) {
            const auto seen = piece->object().get<meshRenderer>()->box();
            EXPECT_EQ(static_cast<bool>(piece->object().get<rigidBody>()), seen.low().y > 0.01f) << seen.low().y;
        }
        world().clear(true);
    }
}

TEST_F(edgesTests, theLivingFallAndDieOrGetUpAgain) {
    for (const bool staysInside : {true, false}) {
        SCOPED_TRACE(staysInside);
        build(R"({ "name": "floor", "localPosition": [0, -0.5, 0], "layer": "Ground", "boxCollider": { "size": [60, 1, 60] } })");
        const auto victim = build(
                R"({ "name": "victim", "template": "characterBody", "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true }, "witness": {},
            "surfaceToSlice": { "objectIsCharacter": true, "useEventOnCut": true, "eventOnCut": [ { "call": "hear", "with": "cut" } ] } })");
        const auto cut = blade();
        cut->targetToDamageLayer = layerMask::all;
        seconds(0.3f);
        cut->activateCut();
        EXPECT_TRUE(applyDamage::isCharacterInRagdollState(victim));
        if (!staysInside) cut->currentCutPosition = {0, 40, 0};
        seconds(0.2f);
        EXPECT_EQ(applyDamage::checkIfDead(victim), staysInside);
        EXPECT_EQ(victim->get<witness>()->take(), staysInside ? "cut" : "");
        EXPECT_FALSE(victim->get<ragdollActivator>()->checkGetUpPaused);
        world().clear(true);
    }
}

TEST_F(edgesTests, whoCutsIsSpared) {
    const auto cut = blade();
    const auto owner = crate("");
    cut->playerSceneObject = owner;
    frames(1);
    cut->activateCut();
    EXPECT_EQ(owner->get<hurtable>()->hits, 0);
}

TEST_F(edgesTests, onlyTheThingItselfIsCut) {
    bool sliced = false;
    ref<sceneObject> upper, lower;
    const auto axe = build(
            R"({ "name": "axe", "localPosition": [0, 1.2, 0], "meshRenderer": { "mesh": "box 0.2 0.2 2" }, "rigidBody": { "isKinematic": true } })");
    const auto thing = crate("");
    axe->transform.setParent(&thing->transform);
    sliceSystemUtils::sliceObject({0, 1.2f, 0}, thing, vector3::up, {}, sliced, upper, lower);
    ASSERT_TRUE(sliced);
    EXPECT_NEAR(volume(upper->get<meshRenderer>()->mesh()->shape()), 0.5f, 0.001f);
    const auto person = build(
            R"({ "name": "person", "template": "characterBody", "playerController": { "usedByAI": true }, "children": [ { "name": "hat", "localPosition": [0, 1, 0], "meshRenderer": { "mesh": "box 1 1 1" } } ] })");
    sliceSystemUtils::sliceObject({0, 1, 0}, person, vector3::up, {}, sliced, upper, lower);
    EXPECT_FALSE(sliced);
}

TEST_F(edgesTests, aThingShattersIntoThatManyPieces) {
    const auto thing = crate("");
    EXPECT_TRUE(sliceSystemUtils::shatterObject(thing, 6, {}, 0, forceMode::impulse, {}, thing->transform.position(), {}, {}));
    float sum = 0;
    for (const auto& piece : world().all<meshRenderer>())
        if (&piece->object() != &*thing) sum += volume(piece->mesh()->shape());
    EXPECT_NEAR(sum, 1, 0.01f);
    EXPECT_EQ(world().all<meshRenderer>().size(), 7u);
    EXPECT_FALSE(sliceSystemUtils::shatterObject(build(R"({ "name": "air" })"), 6, {}, 0, forceMode::impulse, {}, {}, {}, {}));
}

/// A whole player, and somebody led by the game.
class edgesPlayerTests : public testScene {
protected:
    void play() {
        build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "template": "input/actions" }, { "name": "time", "timeBullet": { "timeBulletEnabled": true } },
            { "name": "player", "template": "character", "localPosition": [0, 0.05, 0] },
            { "name": "other", "template": "characterBody", "localPosition": [5, 0.05, 0], "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } } ])");
        seconds(0.3f);
        body = world().find("player/body");
        cutting = body->get<cuttingModeSystem>();
        view = cutting->mainPlayerCamera;
    }

    float swing() const { return cutting->cuttingPanelFirstReferenceTransform->localPosition().x; }

    ref<sceneObject> body;
    ref<cuttingModeSystem> cutting;
    ref<playerCamera> view;
};

TEST_F(edgesPlayerTests, cutsSwingFromSideToSideOneAtATime) {
    atAllRates([&] {
        play();
        cutting->setBulletTime = false;
        cutting->setCuttingModeActiveState(true);
        EXPECT_NEAR(swing(), 1.3f, 0.001f);
        cutting->inputActivateCut();
        seconds(0.1f);
        cutting->inputActivateCut();  // too soon
        seconds(0.25f);
        EXPECT_NEAR(swing(), -1.3f, 0.02f);
        EXPECT_FALSE(cutting->cuttingInProcess);
        cutting->inputActivateCut();
        seconds(0.1f);
        cutting->setCuttingModeActiveState(true);  // begins anew
        EXPECT_NEAR(swing(), 1.3f, 0.001f);
        EXPECT_FALSE(cutting->cuttingInProcess);
    });
}

TEST_F(edgesPlayerTests, eachCutCostsBreath) {
    play();
    const auto breath = body->get<staminaSystem>();
    const float before = breath->staminaAmount;
    cutting->setCuttingModeActiveState(true);
    cutting->inputActivateCut();
    EXPECT_NEAR(breath->staminaAmount, before - cutting->staminaToUseOnSlice, 0.1f);
}

TEST_F(edgesPlayerTests, cuttingGivesBackWhatItBorrows) {
    struct {
        const char* how;
        std::function<void()> end;
    } ends[] = {
            {"a key", [&] { cutting->setCuttingModeActiveState(false); }},
            {"switched off", [&] { body->setActive(false); }},
    };

    for (const auto& c : ends) {
        SCOPED_TRACE(c.how);
        play();
        cutting->useCameraStateOnCuttingMode = true;
        cutting->cameraStateNameOnCuttingMode = "Move Away";
        cutting->playerCanMoveOnCuttingModeActive = false;
        const std::string before = view->getCurrentStateName();
        cutting->setCuttingModeActiveState(true);
        cutting->setCuttingModeActiveState(true);
        seconds(0.5f);
        EXPECT_EQ(view->getCurrentStateName(), "Move Away");
        EXPECT_FALSE(view->cameraCanRotate);
        EXPECT_FALSE(cutting->mainPlayerController->canPlayerMove());
        EXPECT_TRUE(cutting->mainPlayerController->isLookAlwaysInCameraDirectionActive());
        EXPECT_NEAR(gameTime().scale, 0.25f, 0.001f);
        EXPECT_EQ(cutting->mainAnimator->getInteger("Action ID"), 50000);
        c.end();
        EXPECT_EQ(view->getCurrentStateName(), before);
        EXPECT_TRUE(view->cameraCanRotate);
        EXPECT_TRUE(cutting->mainPlayerController->canPlayerMove());
        EXPECT_FALSE(cutting->mainPlayerController->isLookAlwaysInCameraDirectionActive());
        EXPECT_EQ(cutting->mainAnimator->getInteger("Action ID"), 0);
        EXPECT_FALSE(cutting->cuttingPanelSceneObject->isActive());
        frames(1);
        EXPECT_EQ(gameTime().scale, 1);
        world().clear(true);
    }
}

TEST_F(edgesPlayerTests, anAimedCutHurtsWhoStandsInItsWay) {
    play();
    const auto other = world().find("other");
    other->transform.setPosition({0, 0.05f, 1.3f});
    seconds(0.2f);
    const float before = other->get<health>()->healthAmount;
    cutting->setCuttingModeActiveState(true);
    cutting->inputActivateCut();
    EXPECT_EQ(other->get<health>()->healthAmount, before - 30);
}

TEST_F(edgesPlayerTests, slowMotionDoesNotBeginOnceCuttingIsOver) {
    play();
    cutting->setCuttingModeActiveState(true);
    seconds(0.1f);
    cutting->setCuttingModeActiveState(false);
    seconds(0.5f);
    EXPECT_EQ(gameTime().scale, 1);
}

TEST_F(edgesPlayerTests, aBlowDodgedInTimeSlowsTheOthers) {
    play();
    const auto dodge = body->get<perfectDodgeSystem>();
    dodge->useCoolDown = false;
    const auto other = world().find("other")->get<playerController>();
    const auto own = body->get<playerController>();
    hitInfo blow;
    blow.damageAmount = 10;
    blow.attacker = &other->object();
    blow.projectile = world().create("fist");
    body->get<playerActionSystem>()->activateCustomAction("Roll");
    seconds(0.1f);
    applyDamage::checkCanBeDamaged(body, blow);
    EXPECT_TRUE(dodge->perfectDodgeActive);
    EXPECT_NEAR(other->getAnimSpeedMultiplier(), 0.2f, 0.001f);
    EXPECT_NEAR(own->getAnimSpeedMultiplier(), 1, 0.001f);
    seconds(4.2f);
    EXPECT_FALSE(dodge->perfectDodgeActive);
    EXPECT_NEAR(other->getAnimSpeedMultiplier(), 1, 0.001f);
}

TEST_F(edgesTests, aSecondDodgeStartsAnewAfterAWhile) {
    const auto dodge = build(
            R"({ "name": "dodger", "witness": {}, "perfectDodgeSystem": { "useEventsOnStateChange": true, "eventOnPerfectDodgeEnabled": [ { "call": "hear", "with": "on" } ], "eventOnPerfectDodgeDisabled": [ { "call": "hear", "with": "off" } ] } })")
                               ->get<perfectDodgeSystem>();
    const auto heard = dodge->object().get<witness>();
    seconds(0.6f);
    dodge->activatePerfectDodge();
    seconds(0.3f);
    dodge->activatePerfectDodge();
    EXPECT_EQ(heard->take(), "on");
    seconds(0.3f);
    dodge->activatePerfectDodge();
    EXPECT_EQ(heard->take(), "off on");
    dodge->object().setActive(false);
    EXPECT_EQ(heard->take(), "off");
}
