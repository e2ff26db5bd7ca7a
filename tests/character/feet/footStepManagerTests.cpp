#include "character/feet/footStepManager.h"
#include "character/feet/freeFallCharacterActivator.h"
#include "character/feet/playerIdleSystem.h"
#include "character/feet/rollOnLandingSystem.h"
#include "character/locomotion/playerControllerHeld.h"
#include "platform/audio/soundClip.h"
#include "tests/character/testCharacter.h"
#include "tests/support/witness.h"

class feet : public characterScene {
protected:
    void SetUp() override {
        wood = build(
                R"({ "name": "wood", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [20, 1, 60] }, "footStepSurfaceSystem": { "surfaceName": "Wood" } })");
        build(R"({ "name": "print" })");
        makeCharacter();
        steps = build(
                R"({ "name": "steps", "footStepManager": { "useFootStepStateList": true, "currentFootStepStateName": "Walking", "layer": ["Default"], "useFootPrints": true, "maxFootPrintDistance": 1,
            "footStepStateList": [
              { "Name": "Walking", "stepInterval": 0.3, "feetVolumeRange": [0.2, 0.4] },
              { "Name": "Jumping", "playSoundOnce": true, "playCustomSound": true, "customSound": "sounds/jump.ogg", "checkPlayerOnGround": false, "feetVolumeRange": [0.3, 0.4] },
              { "Name": "Air Landing", "feetVolumeRange": [0.9, 1], "setNewStateAfterDelay": true, "newStateDelay": 0.2, "newStateName": "Walking" } ],
            "footSteps": [
              { "Name": "Concrete", "poolSounds": ["sounds/stepStone1.ogg"] },
              { "Name": "Wood", "poolSounds": ["sounds/stepWood1.ogg", "sounds/stepWood2.ogg", "sounds/stepWood3.ogg"] } ] } })")
                        ->get<footStepManager>();
        steps->object().transform.setParent(&character->object().transform);
        steps->playerManager = character;
        steps->leftFootPrint = steps->rightFootPrint = world().findByName("print");
        character->stepManager = steps;
        seconds(1.1f);  // the first second is silent
    }

    int sound(const ref<sceneObject>& ground) {
        const auto clip = steps->getSound({}, ground, footStep::footSideType::center);
        const auto& pool = steps->footSteps[1]->poolSounds;
        return static_cast<int>(std::find(pool.begin(), pool.end(), clip) - pool.begin());
    }

    int prints() const {
        const auto parent = world().findByName("Foot Prints Parent");
        return static_cast<int>(std::count_if(parent->transform.children().begin(), parent->transform.children().end(),
                [](const transform* t) { return t->object().isActive(); }));
    }

    ref<sceneObject> wood;
    ref<footStepManager> steps;
};

TEST_F(feet, soundLikeWhatTheyStepOn) {
    EXPECT_EQ(sound(wood), 1);
    EXPECT_EQ(sound(wood), 2);
    EXPECT_EQ(sound(wood), 0);
    EXPECT_EQ(steps->getSound({}, makeBox({}, {1, 1, 1}), footStep::footSideType::center), steps->footSteps[0]->poolSounds[0]);
    character->isDead = true;
    EXPECT_FALSE(steps->getSound({}, wood, footStep::footSideType::center));
}

TEST_F(feet, leaveTheirPrintsOnALiftThatGoes) {
    const auto lift = build(
            R"({ "name": "lift", "localPosition": [0, 0.02, 0], "boxCollider": { "size": [4, 0.1, 4] }, "rigidBody": { "isKinematic": true } })");
    frames(2);
    sound(lift);
    EXPECT_EQ(lift->transform.children().size(), 1u);
}

TEST_F(feet, landHardAndWalkOn) {
    steps->setFootStepState("Air Landing");
    EXPECT_TRUE(steps->isDelayToNewStateActive());
    character->setCurrentFootStepsState();  // the controller waits
    EXPECT_EQ(steps->currentFootStepStateName, "Air Landing");
    seconds(0.3f);
    EXPECT_EQ(steps->currentFootStepStateName, "Walking");
    EXPECT_FALSE(steps->isDelayToNewStateActive());
}

TEST_F(feet, areHeardWhenTheyLeaveTheGround) {
    steps->changeFootStespType(false);  // as in first person
    character->activateJump();
    seconds(0.1f);
    EXPECT_EQ(steps->currentFootStepStateName, "Jumping");
    EXPECT_TRUE(steps->footStepStateList[1]->soundPlayed);
}

TEST_F(feet, haveTriggersOnlyIfTheySoundByThem) {
    const auto other =
            build(R"({ "footStepManager": { "typeOfFootStep": "raycast", "leftFoot": "left" }, "children": [ { "name": "left" } ] })");
    frames(1);
    EXPECT_FALSE(other->transform.find("left")->object().isActive());
}

TEST_F(feet, areHeardAsOftenAsTheWalkWants) {
    steps->changeFootStespType(false);  // nobody has feet in first person
    seconds(1);
    EXPECT_EQ(prints(), 0);
    walk({0, 0, 1}, 1.55f);
    EXPECT_NEAR(prints(), 5, 1);
    steps->footSteps[1]->poolSounds.clear();  // on ground without a sound as well
    walk({0, 0, 1}, 1.5f);
    EXPECT_NEAR(prints(), 10, 1);
    steps->useFootPrintMaxAmount = true;
    steps->footPrintMaxAmount = 12;
    walk({0, 0, -1}, 3);
    EXPECT_LE(prints(), 12);
    steps->removeFootPrintsInTime = true;
    steps->timeToRemoveFootPrints = 1;
    seconds(1.2f);
    EXPECT_EQ(prints(), 0);
}

TEST_F(feet, ofAWalkingCharacterTouchTheGroundInTurn) {
    world().clear();
    build(R"([{ "localPosition": [0, -0.5, 0], "boxCollider": { "size": [40, 1, 40] } }, { "name": "print" }])");
    const auto walker = build(
            R"({ "template": "characterBody", "animator": { "posedUnseen": true }, "playerController": { "usedByAI": true }, "footStepManager": { "useFootPrints": true, "leftFootPrint": "scene:print", "rightFootPrint": "scene:print" } })");
    character = walker->get<playerController>();
    seconds(1.5f);
    const int before = prints();
    walk({0, 0, 1}, 2);
    const auto& all = world().findByName("Foot Prints Parent")->transform.children();
    ASSERT_GE(all.size() - before, 5u);
    for (std::size_t i = before + 1; i < all.size(); ++i) {
        EXPECT_LT(all[i]->position().x * all[i - 1]->position().x, 0) << i;  // left, right
        EXPECT_NEAR(all[i]->position().y, 0.013f, 0.002f);
    }
    character->usingAnimatorInFirstMode = true;  // by his own eyes he hears himself as well
    character->setFootStepManagerState(true);
    character->checkAnimatorIsEnabled(true);
    const auto made = all.size();
    walk({0, 0, 1}, 1.5f);
    EXPECT_GE(all.size(), made + 3);
}

// Standing, falling, landing

TEST_F(feet, standingOnesShiftNowAndThen) {
    const auto idle =
            build(R"({ "witness": {}, "playerIdleSystem": { "eventOnStopIdle": [ { "call": "hear", "with": "stop" } ], "idleInfoList": [
        { "Name": "look", "duration": 1, "eventToSetIdle": [ { "call": "hear", "with": "look" } ] }, { "Name": "yawn", "duration": 0.5, "eventToSetIdle": [ { "call": "hear", "with": "yawn" } ] } ] } })")
                    ->get<playerIdleSystem>();
    idle->mainPlayerController = character;
    const auto heard = idle->object().get<witness>();
    seconds(1.2f);
    EXPECT_EQ(heard->take(), "stop look stop yawn");
    seconds(0.5f);
    EXPECT_EQ(heard->take(), "stop look");
    walk({0, 0, 1}, 1);
    EXPECT_EQ(heard->take(), "stop");
    seconds(0.1f);
    EXPECT_EQ(heard->take(), "stop look");  // from the first again
    idle->object().setActive(false);
    seconds(2);
    idle->object().setActive(true);
    EXPECT_EQ(heard->take(), "stop look");
    seconds(1.1f);
    EXPECT_EQ(heard->take(), "stop yawn");
    idle->deactivateIdle();
    heard->take();
    seconds(2);
    EXPECT_EQ(heard->take(), "");
}

TEST_F(feet, aLongFallLooksDifferent) {
    const auto fall = character->object().add<freeFallCharacterActivator>();
    fall->mainPlayerController = character;
    character->currentAirID = fall->regularAirID = 0;
    character->activateJump();
    for (int i = 0; i < 100; ++i) {
        frames(1);
        ASSERT_FALSE(fall->freeFallActive);
    }
    for (const bool paused : {false, true}) {
        character->object().transform.setPosition({0, 60, 0});
        seconds(2.2f);
        EXPECT_TRUE(fall->freeFallActive);
        EXPECT_EQ(character->currentAirID, 3);
        fall->setFreeFallPausedState(paused);
        seconds(3);
        EXPECT_FALSE(fall->freeFallActive);
        EXPECT_EQ(character->currentAirID, 0);
        fall->setFreeFallPausedState(false);
    }
}

TEST_F(feet, aRollInTimeSoftensALanding) {
    const auto heard = character->object().add<witness>();
    const auto roll = character->object().add<rollOnLandingSystem>();
    roll->mainPlayerController = character;
    roll->eventsOnRollOnLandingFirstPerson.bindWithArgument(heard, "hear", anyValue(std::string("roll")));
    character->fallDamageEnabled = character->callEventOnFallDamage = true;
    character->eventOnFallDamage.bindWithArgument(heard, "hear", anyValue(std::string("ouch")));
    for (const char* what : {"ouch", "roll"}) {
        character->object().transform.setPosition({0, 15, 0});
        for (int i = 0; i < 150; ++i) {
            frames(1);
            if (what == std::string("roll") && position().y < 6) roll->inputActivateRollOnLanding();
        }
        EXPECT_EQ(heard->take(), what);
    }
    EXPECT_FALSE(roll->rollOnLandingCheckActive);
    EXPECT_FALSE(character->isHeld(playerController::held::fallDamage));
}
