#include "character/ik/IKSystem.h"
#include "devices/world/IKZiplineInfo.h"
#include "melee/grab/dragObjectSystem.h"
#include "melee/grab/grabObjectsSettings.h"
#include "melee/grab/grabbedObjectState.h"
#include "tests/character/testCharacter.h"
#include "vehicles/seats/IKDrivingInformation.h"

/// A crate of half a ton with a handle for who drags it.
class dragging : public characterScene {
protected:
    void prepare() {
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        person = build(R"({ "name": "person" })");
        build(R"({ "name": "ear", "active": false })");
        crate = build(R"({ "name": "crate", "localPosition": [0, 0.5, 2], "boxCollider": {}, "rigidBody": { "mass": 500 },
            "dragObjectSystem": { "mainRigidbody": ".", "distanceToPlayer": 1.2, "playerDragPosition": "place", "eventOnFarFromObject": [ { "on": "scene:ear", "call": "setActive", "with": true } ] },
            "children": [ { "name": "place" } ] })");
        drag = crate->get<dragObjectSystem>();
    }

    void take() {
        drag->setCurrentPlayer(person);
        drag->grabObject();
        seconds(2);
    }

    void walkPerson(vector3 velocity, float time) {
        for (const float end = now() + time; now() < end; frames(1)) person->transform.move(velocity * frameTime());
    }

    bool isLost() const { return world().find("ear")->isActive(); }

    vector3 place() const { return crate->transform.position(); }

    ref<sceneObject> person, crate;
    ref<dragObjectSystem> drag;
};

TEST_F(dragging, itComesSquarelyAndFollows) {
    for (const auto& [turned, wanted] : {std::pair{100.f, 90.f}, {170.f, 180.f}, {30.f, 0.f}, {-100.f, -90.f}}) {
        SCOPED_TRACE(turned);
        prepare();
        crate->transform.setEulerAngles({0, turned, 0});
        take();
        EXPECT_NEAR(distance(place(), {0, 0.5f, 1.2f}), 0.1f, 0.02f);
        EXPECT_LT(angleBetween(crate->transform.rotation(), rotation::fromEuler(0, wanted, 0)), 2);
        world().clear(true);
    }
    atAllRates([&] {
        prepare();
        take();
        walkPerson({0, 0, -2}, 2);
        EXPECT_NEAR(place().z - person->transform.position().z, 1.3f, 0.1f);
        for (int i = 0; i < 45; ++i) person->transform.turn({0, 2, 0}), frames(2);
        seconds(0.5f);
        const vector3 held = person->transform.pointToLocal(place());
        EXPECT_NEAR(held.z, 1.25f, 0.1f);
        EXPECT_NEAR(held.x, 0, 0.12f);
        EXPECT_LT(angleBetween(crate->transform.rotation(), person->transform.rotation()), 3);
        EXPECT_NEAR(place().y, 0.5f, 0.02f);
        person->transform.turn({0, 180, 0});  // it goes around, not through the person
        for (const float end = now() + 1.5f; now() < end; frames(1))
            ASSERT_GT(distance(place(), person->transform.position() + vector3::up * 0.5f), 0.9f);
        EXPECT_GT(person->transform.pointToLocal(place()).z, 1);
        EXPECT_FALSE(isLost());
    });
}

TEST_F(dragging, wallsStopItAndWhoGoesOnLosesIt) {
    atAllRates([&] {
        prepare();
        makeBox({0, 1, 4}, {6, 2, 0.1f});
        take();
        walkPerson({0, 0, 3}, 2);
        EXPECT_LT(place().z, 3.5f);
        EXPECT_TRUE(isLost());
        drag->dropObject();
        const vector3 left = place();
        walkPerson({0, 0, -3}, 1);

        EXPECT_LT(distance(place(), left), 0.06f);
    });
}

TEST_F(dragging, whatCannotComeIsLost) {
    prepare();
    makeBox({0, 1, 1.2f}, {6, 2, 0.1f});
    drag->setCurrentPlayer(person);
    drag->grabObject();
    walkPerson({0, 0, -3}, 1);
    seconds(1);
    EXPECT_TRUE(isLost());
    EXPECT_FALSE(drag->objectGrabbed);
}

TEST_F(dragging, handsAreFreeWhateverBecomesOfIt) {
    const std::pair<const char*, std::function<void()>> ends[] = {{"switched off", [&] { crate->setActive(false); }},
            {"lifted by another", [&] { crate->add<grabbedObjectState>()->setGrabbedState(true); }},
            {"the person is gone", [&] { person->setActive(false); }}};
    for (const auto& [what, end] : ends) {
        SCOPED_TRACE(what);
        prepare();
        take();
        drag->setObstacleFoundState(true);
        ASSERT_FALSE(isLost());
        end();
        frames(2);
        EXPECT_TRUE(isLost());
        EXPECT_FALSE(drag->objectGrabbed);
        EXPECT_FALSE(crate->get<rigidBody>()->isKinematic);
        world().clear(true);
    }
}

/// A whole body, posed though nobody sees it.
class armsIk : public characterScene {
protected:
    void SetUp() override {
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        character =
                build(R"({ "template": "characterBody", "animator": { "posedUnseen": true }, "playerController": { "usedByAI": true } })")
                        ->get<playerController>();
        ik = character->IKSystemManager;
        seconds(1);
    }

    ref<transform> node(vector3 place, ref<transform> parent = {}) {
        const auto o = build(R"({ "name": "node" })");
        if (parent) o->transform.setParent(parent, false), o->transform.setLocalPosition(place);
        else o->transform.setPosition(place);
        return &o->transform;
    }

    float away(bodyBone hand, const ref<transform>& from) const {
        return distance(character->animator->bone(hand)->position(), from->position());
    }

    ref<IKSystem> ik;
};

TEST_F(armsIk, handsHoldAThingUntilItIsGone) {
    const auto thing = node({0, 1.2f, 0.4f}), left = node({-0.15f, 0, 0}, thing), right = node({0.15f, 0, 0}, thing);
    std::vector<shared<handInfo>> hands;
    for (const bool isRight : {true, false}) {
        auto& hand = *hands.emplace_back(std::make_shared<handInfo>());
        hand.IKGoal = isRight ? ikGoal::rightHand : ikGoal::leftHand;
        hand.useHand = true;
        hand.handTransform = isRight ? right : left;
    }
    ik->setGrabedObjectState(true, true, hands);
    seconds(0.2f);
    EXPECT_LT(away(bodyBone::leftHand, left), 0.05f);
    EXPECT_LT(away(bodyBone::rightHand, right), 0.05f);
    world().destroy(&thing->object());
    seconds(0.2f);
    EXPECT_LT(character->animator->bone(bodyBone::leftHand)->position().y, 1.1f);
    ik->setGrabedObjectState(false, false, {});
    frames(2);
    EXPECT_FALSE(ik->getUsingHands());
}

TEST_F(armsIk, anAimingArmGivesWayToWalls) {
    const auto shoulder = node({0.2f, 1.4f, 0.1f}, &character->object().transform);
    shoulder->setLocalEulerAngles({90, 0, 0});  // its y axis looks ahead
    ik->currentHandIKPos = node({}, shoulder);
    ik->currentElbowIKPos = node({}, shoulder);
    ik->rightHandIKPos = ik->leftHandIKPos = node({0, 0.45f, 0}, shoulder);
    ik->rightElbowIKPos = ik->leftElbowIKPos = node({0.2f, 0.2f, 0.2f}, shoulder);
    ik->changeArmSide(true);
    ik->changeArmState(1);
    seconds(1);
    EXPECT_LT(away(bodyBone::rightHand, ik->rightHandIKPos), 0.05f);
    build(R"({ "localPosition": [0, 1, 0.9], "boxCollider": { "isTrigger": true, "size": [2, 2, 0.4] } })");
    const auto wall = makeBox({0, 1, 0.85f}, {2, 2, 1});  // the hand is in it
    const auto reach = [&] { return ik->currentHandIKPos->localPosition().y; };
    seconds(2);
    EXPECT_LT(reach(), 0.25f);
    EXPECT_GE(reach(), 0.1f);
    wall->setActive(false);
    seconds(2);
    EXPECT_NEAR(reach(), 0.45f, 0.01f);
    ik->startRecoil(10, 0.2f);
    seconds(0.1f);
    EXPECT_LT(reach(), 0.4f);
    seconds(2);
    EXPECT_NEAR(reach(), 0.45f, 0.01f);
    ik->changeArmState(0);
    seconds(1);
    EXPECT_FALSE(ik->usingArms);
}

TEST_F(armsIk, aSeatAndAZiplineTakeTheWholeBody) {
    const auto place = node({5, 1, 5}), hand = node({5.2f, 2.2f, 5.3f});
    const auto seat = std::make_shared<IKDrivingInformation>();
    seat->vehicleSeatInfo.seatTransform = place;
    seat->IKDrivingPos = {{"", ikGoal::rightHand, hand}};
    const auto look = node({});
    look->setEulerAngles({0, 40, 0});
    seat->useHeadLookDirection = true;
    seat->headLookDirection = look;
    character->object().get<rigidBody>()->setKinematic(true);
    ik->setDrivingState(true, seat);
    seconds(0.2f);
    EXPECT_EQ(character->object().transform.position(), place->position());
    EXPECT_LT(away(bodyBone::rightHand, hand), 0.05f);
    EXPECT_LT(angleBetween(character->animator->bone(bodyBone::head)->forward(), look->forward()), 1);
    seat->shakePlayerBodyOnCollision = true;
    seat->playerBodyParent = node({});
    const std::function<void()> ends[] = {
            [&] { ik->setDrivingState(true, std::make_shared<IKDrivingInformation>()); }, [&] { ik->disableAllIKStates(); }};
    for (const auto& end : ends) {
        ik->setDrivingState(true, seat);
        seat->playerBodyParent->setLocalEulerAngles({20, 0, 0});
        end();
        EXPECT_EQ(seat->playerBodyParent->localRotation(), rotation());
    }

    const auto line = std::make_shared<IKZiplineInfo>();
    line->bodyPosition = node({-5, 1, 5});
    line->IKGoals = {{"", ikGoal::leftHand, node({-5.2f, 2.3f, 5.2f})}};
    for (const char* time : {"first", "second"}) {
        SCOPED_TRACE(time);
        ik->ziplineState(true, line);
        frames(2);
        EXPECT_LT(ik->IKWeight, 0.5f);
        seconds(1);
        EXPECT_EQ(character->object().transform.position(), line->bodyPosition->position());
        EXPECT_LT(away(bodyBone::leftHand, line->IKGoals[0].position), 0.05f);
        ik->ziplineState(false, nullptr);
        frames(2);
    }
}
