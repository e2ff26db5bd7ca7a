#include "abilities/powers/otherPowers.h"
#include "character/gravity/setGravity.h"
#include "core/MVX_Utils.h"
#include "melee/grab/attrackObjectsSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabObjectsPowerSystem.h"
#include "platform/physics/boxCollider.h"
#include "tests/character/testCharacter.h"
#include "tests/support/witness.h"
#include "weapons/thrown/launchedObjects.h"

/// A character with one of the two tools, whose things hang two metres before it.
class pullTests : public characterScene {
protected:
    void arm(bool byWill) {
        makeBox({0, -0.5f, 0}, {80, 1, 80});
        makeCharacter();
        const ref<sceneObject> place = world().create("place", &character->object());
        place->transform.setLocalPosition({0, 1.5f, 2});
        eye = &world().create("eye")->transform;
        eye->setPosition({0, 1.6f, 0});
        if (byWill) armWithPower(place);
        else armWithPull(place);
    }

    void armWithPull(const ref<sceneObject>& place) {
        const auto pull = character->object().add<attrackObjectsSystem>();
        pull->tagToLocate = {"box"};
        pull->attractionEnabled = true;
        pull->attractionPosition = &place->transform;
        pull->playerCollider = character->getMainCollider();
        take = [=] { pull->inputGrabObjects(); };
        charge = [=] { pull->inputHoldToLaunchObject(); };
        release = [=] { pull->inputReleaseToLaunchObject(); };
        tool = pull;
        tool->mainCameraTransform = eye;
    }

    void armWithPower(const ref<sceneObject>& place) {
        const auto power = character->object().add<grabObjectsPowerSystem>();
        power->ableToGrabTags = {"box"};
        power->grabObjectsEnabled = true;
        power->carryObjectsTransform = &character->object().transform;
        power->carryObjectsTransformFirstPersonList = power->carryObjectsTransformThirdPersonList = {&place->transform};
        power->mainPlayerCollider = character->getMainCollider();
        power->grabObjectsManager = world().create("hands")->add<grabObjects>();
        power->mainOtherPowers = character->object().add<otherPowers>();
        power->mainOtherPowers->playerControllerManager = character;
        take = [=] { power->inputGrabObjects(); };
        charge = [=] { power->inputHoldToLaunchObjects(); };
        release = [=] { power->inputReleaseToLaunchObjects(); };
        tool = power;
        tool->mainCameraTransform = eye;
    }

    ref<sceneObject> crate(vector3 middle) {
        const auto box = makeBox(middle, vector3::one * 0.5f);
        box->setTag("box");
        box->add<rigidBody>()->setMass(20);
        return box;
    }

    float off(const ref<sceneObject>& thing) const { return distance(thing->transform.position(), position() + vector3{0, 1.5f, 2}); }

    static bool isFree(const ref<sceneObject>& thing) {
        return thing->tag() == "box" && thing->layer() == 0 && thing->get<rigidBody>()->useGravity;
    }

    /// Both tools, each at the frame rates of players.
    template <class F>
    void withBoth(F test) {
        for (const bool byWill : {false, true}) {
            SCOPED_TRACE(byWill ? "the power" : "the firearm");
            atAllRates([&] { arm(byWill), test(); });
        }
    }

    ref<closeObjectsGrabber> tool;
    ref<transform> eye;
    std::function<void()> take, charge, release;
};

TEST_F(pullTests, whatIsNearComesToRestBeforeItsHolderAndGoesAlong) {
    withBoth([&] {
        const auto box = crate({3, 0.25f, 7}), tooFar = crate({0, 0.25f, 35});
        take();
        seconds(4);
        EXPECT_LT(off(box), 0.9f);
        EXPECT_LT(length(box->get<rigidBody>()->velocity()), 0.05f);
        EXPECT_NEAR(position().y, 0, 0.01f);
        EXPECT_TRUE(isFree(tooFar));
        go({0, 0, 1});
        seconds(2);
        EXPECT_GT(position().z, 3);
        EXPECT_LT(off(box), 1.2f);
        const float before = off(box);
        frames(1);
        EXPECT_NEAR(off(box), before, 0.06f);  // it does not shake
        go({});
    });
}

TEST_F(pullTests, aWallStaysBetween) {
    withBoth([&] {
        makeBox({0, 2, 4}, {30, 4, 0.2f});
        const auto box = crate({0, 0.25f, 9});
        take();
        seconds(3);
        EXPECT_TRUE(tool->carryingObjects);
        EXPECT_GT(box->transform.position().z, 4.2f);
    });
}

TEST_F(pullTests, chargedTheyFlyWhereOneLooks) {
    withBoth([&] {
        makeBox({0, 3, 20}, {6, 6, 0.5f});
        const auto box = crate({0, 0.25f, 5});
        take();
        seconds(2);
        for (const float begin = now(); now() < begin + 1;) charge(), frames(1);
        release();
        EXPECT_FALSE(tool->carryingObjects);
        EXPECT_TRUE(isFree(box));
        EXPECT_TRUE(box->get<launchedObjects>());
        seconds(0.5f);
        EXPECT_GT(box->transform.position().z, 12);
        seconds(2);
        EXPECT_LT(box->transform.position().z, 20);
    });
}

/// They went on as their holder moved, and passed below whom he looked at.
TEST_F(pullTests, whoRunsHitsWhatHeLooksAtToo) {
    withBoth([&] {
        const auto plate = makeBox({0, 3, 12}, {1.2f, 1.2f, 0.5f});
        eye->lookAt(plate->transform.position());
        const auto box = crate({0, 0.25f, 5});
        take();
        go({1, 0, 0});
        seconds(1);
        for (const float begin = now(); now() < begin + 1.5f;) charge(), frames(1);
        release();
        float nearest = 100;
        for (const float begin = now(); now() < begin + 1.5f; frames(1))
            nearest = std::min(nearest, distance(box->transform.position(), plate->transform.position()));
        EXPECT_LT(nearest, 1);
        go({});
    });
}

TEST_F(pullTests, unchargedTheyFall) {
    withBoth([&] {
        const auto box = crate({0, 0.25f, 5});
        take();
        seconds(0.3f);
        charge(), release();  // too early
        EXPECT_TRUE(tool->carryingObjects);
        seconds(2);
        charge(), release();
        EXPECT_TRUE(isFree(box));
        EXPECT_FALSE(box->get<launchedObjects>());
        seconds(1.5f);
        EXPECT_LT(box->transform.position().y, 0.3f);
    });
}

TEST_F(pullTests, aTapLetsGo) {
    atAllRates([&] {
        arm(false);
        const auto box = crate({0, 0.25f, 5});
        const auto tap = [&] { take(), release(), seconds(1); };  // without a frame in between
        tap();
        EXPECT_FALSE(isFree(box));
        release();  // of a weapon that is lowered
        EXPECT_FALSE(isFree(box));
        tap();
        EXPECT_TRUE(isFree(box));
    });
}

TEST_F(pullTests, whatIsCaughtInItsFlightHurtsNobodyAndPassesItsHolder) {
    withBoth([&] {
        const auto box = crate({0, 1, 5});
        box->add<launchedObjects>()->setCurrentPlayerAndCollider(&character->object(), character->getMainCollider());
        seconds(0.6f);  // it has met the ground, and would end soon
        ASSERT_TRUE(box->get<launchedObjects>());
        take();
        seconds(1.5f);
        EXPECT_FALSE(box->get<launchedObjects>());
        box->transform.setPosition(position() + vector3{0, 0.8f, 0.2f});
        seconds(0.05f);
        EXPECT_NEAR(length(position()), 0, 0.01f);
    });
}

TEST_F(pullTests, howeverAThingIsLostTheOthersStayAndTheLastOneFreesTheTool) {
    withBoth([&] {
        const auto destroyed = crate({-2, 0.25f, 5}), pooled = crate({0, 0.25f, 5}), wanted = crate({2, 0.25f, 5});
        take();
        seconds(1);
        world().destroy(&*destroyed);
        pooled->setActive(false);
        seconds(0.05f);
        EXPECT_EQ("box", pooled->tag());
        EXPECT_TRUE(tool->carryingObjects);
        MVX_Utils::checkDropObject(wanted);  // as somebody else does who takes it
        EXPECT_TRUE(isFree(wanted));
        seconds(0.05f);
        EXPECT_FALSE(tool->carryingObjects);
        take();
        seconds(0.5f);
        EXPECT_FALSE(isFree(wanted));
        tool->object().setActive(false);
        EXPECT_TRUE(isFree(wanted));
    });
}

/// Round a small planet they fell at its border, and nothing was left to throw.
TEST_F(pullTests, whatIsHeldStaysWhereverGravityChanges) {
    withBoth([&] {
        const auto planet =
                build(R"({ "name": "planet", "template": "playground/planet", "localPosition": [0, 40, 0] })")->transform.find("pull");
        const auto box = crate({0, 0.25f, 5});
        take();
        seconds(2);
        const int layer = box->layer();
        for (const auto& border : planet->object().all<setGravity>()) border->checkObjectGravityOnEnter(box), seconds(0.3f);
        EXPECT_TRUE(tool->carryingObjects);
        EXPECT_EQ(box->layer(), layer);
        EXPECT_LT(off(box), 1);
        tool->letGo();
        EXPECT_TRUE(isFree(box));
    });
}

TEST_F(pullTests, liftingSaysWhenThereIsNothing) {
    arm(true);
    const auto ear = world().create("ear")->add<witness>();
    character->object().get<otherPowers>()->eventOnNothingDone.bind(ear, "hear");
    take();
    EXPECT_EQ(ear->take(), "Nothing there");
    release();
    crate({0, 0.3f, 3});
    take();
    EXPECT_EQ(ear->take(), "");
}
