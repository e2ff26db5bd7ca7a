#include "tests/character/testCharacter.h"
#include "character/actions/playerActionSystem.h"
#include "core/playerComponentsManager.h"
#include "tests/support/witness.h"

/// An event that the log hears as this word.
static std::string says(const std::string& word) { return R"([ { "on": "scene:log", "call": "hear", "with": ")" + word + R"(" } ])"; }

/// A character on a floor that knows acts by name and finds others in places. The log hears how they begin ("dodge") and end ("/dodge").
class choosing : public characterScene {
protected:
    using custom = playerActionSystem::customActionStateInfo;
    ref<playerActionSystem> acts;
    ref<witness> told;

    void SetUp() override {
        told = build(R"({ "name": "log", "witness": {} })")->get<witness>();
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        makeActor();
    }

    void makeActor() {
        makeCharacter();
        character->firstPersonActive = false;
        auto& o = character->object();
        acts = o.add<playerActionSystem>();
        acts->mainPlayerController = character;
        acts->playerTransform = &o.transform;
        character->mainPlayerActionSystem = o.add<playerComponentsManager>()->mainPlayerActionSystem = acts;
    }

    /// Of half a second, if the steps say nothing else.
    ref<actionSystem> act(const std::string& name, const std::string& settings = "", const std::string& steps = "{}") {
        const auto made =
                build(R"({ "name": ")" + name + R"(", "actionSystem": { "useEventsOnStartEndAction": true, "eventOnStartAction": )"
                        + says(name) + R"(, "eventOnEndAction": )" + says("/" + name) + R"(, "actionInfoList": [ )" + steps + " ]"
                        + (settings.empty() ? "" : ", ") + settings + " } }")
                        ->get<actionSystem>();
        for (const auto& step : made->actionInfoList) {
            if (step->Name.empty()) step->Name = name;
            if (step->animationDuration == 0) step->animationDuration = 0.5f;
            if (!step->waitForNextPlayerInteractionButtonPress) step->resumePlayerAfterAction = true;
        }
        return made;
    }

    custom& knows(const std::string& name, ref<actionSystem> which) {
        const auto record = std::make_shared<custom>();
        record->Name = name;
        record->categoryName = name + "s";
        record->mainActionSystem = which;
        acts->customActionStateCategoryInfoList.front()->actionStateInfoList.push_back(record);
        acts->updateActionList(true);
        return *record;
    }

    custom& knows(const std::string& name) { return knows(name, act(name, "", R"({ "removeActionOnEnd": true })")); }

    std::string after(float time) { return seconds(time), told->take(); }

    void enter(const ref<actionSystem>& place) { place->setPlayerActionActive(&character->object()); }

    void leave(const ref<actionSystem>& place) { place->setPlayerActionDeactivate(&character->object()); }
};

// Places

TEST_F(choosing, aPlaceHearsOfTheFirstToComeAndTheLastToGo) {
    const auto lever = act("lever",
            R"("useEventsOnPlayerInsideOutside": true, "eventOnPlayerInside": )" + says("inside") + R"(, "eventOnPlayerOutside": )"
                    + says("outside"));
    const auto ann = world().create("ann"), ben = world().create("ben");
    lever->setPlayerActionActive(ann);
    lever->setPlayerActionActive(ben);
    lever->setPlayerActionActive(ben);
    lever->setPlayerActionDeactivate(ann);
    EXPECT_EQ(told->take(), "inside");
    lever->setPlayerActionDeactivate(ben);
    lever->setPlayerActionDeactivate(ben);
    EXPECT_EQ(told->take(), "outside");
    lever->setPlayerActionActive(ann);
    lever->object().setActive(false);
    EXPECT_EQ(told->take(), "inside outside");
    lever->setPlayerActionActive(ann);
    lever->setPlayerActionActive(ben);
    world().destroyNow(ann);  // it never leaves
    lever->setPlayerActionDeactivate(ben);
    EXPECT_EQ(told->take(), "inside outside");

    lever->actionInfoList[0]->removeActionOnEnd = true;  // it works once, and has nothing more to say to who stays
    frames(3);
    enter(lever);
    acts->playCurrentAnimation();
    EXPECT_EQ(after(1), "inside lever /lever outside");
    leave(lever);
    EXPECT_EQ(told->take(), "");
}

TEST_F(choosing, theStepOfAnActStaysAmongItsSteps) {
    const auto three = act("three", "", "{}, {}, {}");
    for (const auto& [asked, is] : {std::pair{7, 2}, {-3, 0}, {1, 1}}) {
        three->setCurrentActionInfoIndex(asked);
        EXPECT_EQ(three->getCurrentActionInfoIndex(), is);
    }
    three->increaseCurrentActionInfoIndex();
    three->increaseCurrentActionInfoIndex();
    EXPECT_EQ(three->getCurrentActionInfoIndex(), 2);
}

TEST_F(choosing, aPlaceWaitsForTheKeyAsLongAsSomebodyIsThere) {
    const auto lever = act("lever"), other = act("other"), empty = build(R"({ "name": "empty", "actionSystem": {} })")->get<actionSystem>();
    frames(3);
    acts->playCurrentAnimation();
    enter(lever);
    enter(empty);
    EXPECT_EQ(after(0.1f), "");
    acts->playCurrentAnimation();
    acts->playCurrentAnimation();
    EXPECT_EQ(after(1), "lever /lever");
    acts->playCurrentAnimation();  // once more
    enter(lever);
    EXPECT_EQ(after(1), "lever /lever");

    enter(other);
    leave(lever);  // areas may overlap
    acts->playCurrentAnimation();
    leave(other);
    EXPECT_EQ(after(1), "other /other");
    acts->playCurrentAnimation();
    EXPECT_EQ(after(1), "");
    enter(lever);
    enter(other);
    leave(other);
    acts->playCurrentAnimation();
    EXPECT_EQ(after(1), "lever /lever");
}

TEST_F(choosing, aPlaceSaysFromWhereItsActCanBegin) {
    const auto from = [this](const std::string& settings, vector3 position, float turned, const std::string& step = "") {
        const auto place = act("place", settings, "{ " + step + " }");
        character->object().transform.setPosition(position);
        frames(3);
        character->object().transform.setRotation(rotation::fromEuler(0, turned, 0));
        enter(place);
        acts->playCurrentAnimation();
        const bool plays = after(1) != "";
        world().destroyNow(&place->object());
        return plays;
    };
    const std::string near = R"("useMinDistanceToActivateAction": true, "minDistanceToActivateAction": 2)",
                      facing = R"("useMinAngleToActivateAction": true, "minAngleToActivateAction": 30)";
    EXPECT_TRUE(from(near, {1, 0, 0}, 0));
    EXPECT_FALSE(from(near, {3, 0, 0}, 0));
    EXPECT_TRUE(from(facing, {}, 20));
    EXPECT_FALSE(from(facing, {}, -40));
    EXPECT_FALSE(from(facing, {}, 170));
    EXPECT_TRUE(from(facing + R"(, "checkOppositeAngle": true)", {}, 170));
    EXPECT_FALSE(from(facing + R"(, "checkOppositeAngle": true)", {}, 140));
    EXPECT_FALSE(from("", {0, 3, 0}, 0));
    EXPECT_TRUE(from("", {0, 3, 0}, 0, R"("checkIfPlayerOnGround": false)"));
    acts->usingAINavmesh = true;  // NPCs come by themselves
    EXPECT_TRUE(from(near + ", " + facing, {3, 0, 0}, 90));
    EXPECT_FALSE(from(facing, {}, 90, R"("checkUseMinAngleToActivateAction": true)"));
}

TEST_F(choosing, anActCanWaitUntilOneMoves) {
    const std::string running =
            R"("checkConditionsToStartActionOnUpdate": true, "playerMovingToStartAction": true, "removeActionOnEnd": true)";
    knows("slide", act("slide", "", "{ " + running + " }"));
    const auto lever = act("lever");
    frames(3);
    acts->activateCustomAction("slide");
    EXPECT_EQ(after(0.3f), "");
    go({0, 0, 1});
    EXPECT_EQ(after(0.3f), "slide");
    go({});
    EXPECT_EQ(after(1), "/slide");
    acts->activateCustomAction("slide");
    character->object().transform.setPosition({0, 3, 0});
    frames(3);
    go({0, 0, 1});
    EXPECT_EQ(after(0.3f), "");  // not in the air
    EXPECT_EQ(after(2), "slide /slide");
    go({});
    enter(lever);
    for (const bool byName : {true, false}) {
        acts->activateCustomAction("slide");
        byName ? acts->stopCustomAction("slide") : acts->stopAllActions();
        go({0, 0, 1});
        EXPECT_EQ(after(0.3f), "");
        go({});
        acts->playCurrentAnimation();
        EXPECT_EQ(after(1), "lever /lever");  // it is on offer again
    }
}

// By name

TEST_F(choosing, aNameIsFoundInAnyCase) {
    knows("Dodge");
    frames(3);
    acts->activateCustomAction("DODGE");
    EXPECT_EQ(after(1), "Dodge /Dodge");
    acts->disableCustomActionByName("Dodge");
    acts->activateCustomAction("dodge");
    EXPECT_EQ(after(1), "");
}

TEST_F(choosing, anActMayBeAskedForBeforeAnybodyHasStarted) {
    knows("sit", act("sit", "", R"({ "checkIfPlayerOnGround": false })"));
    acts->activateCustomAction("sit");
    EXPECT_EQ(after(1), "sit /sit");
}

TEST_F(choosing, severalNamesCanStandForOneAct) {
    const auto roll = knows("left").mainActionSystem;
    knows("right", roll);
    frames(3);
    for (const std::string name : {"right", "left"}) {
        acts->activateCustomAction(name);
        EXPECT_EQ(acts->currentCustomActionName + " " + acts->getCurrentActionCategoryActive(), name + " " + name + "s");
        seconds(1);
    }
}

TEST_F(choosing, oneNameCanStandForSeveralActs) {
    custom& blow = knows("blow", act("left"));
    blow.useRandomActionSystemList = blow.followActionsOrder = true;
    blow.randomActionSystemList = {blow.mainActionSystem, act("right"), act("kick")};
    custom& roll = knows("roll");
    roll.useActionOnAir = true;
    roll.mainActionSystemOnAir = act("somersault", "", R"({ "checkIfPlayerOnGround": false })");
    frames(3);
    std::string all;
    for (int i = 0; i < 4; ++i) acts->activateCustomAction("blow"), all += after(1) + " ";
    EXPECT_EQ(all, "left /left right /right kick /kick left /left ");
    acts->activateCustomAction("roll");
    EXPECT_EQ(after(1), "roll /roll");
    character->object().transform.setPosition({0, 5, 0});
    frames(3);
    acts->activateCustomAction("roll");
    EXPECT_EQ(after(0.1f), "somersault");
}

TEST_F(choosing, chanceAimAndCameraHaveASay) {
    custom& parry = knows("parry");
    frames(3);
    const auto plays = [this] { return acts->activateCustomAction("parry"), after(1) != ""; };
    parry.useProbabilityToActivateAction = true;
    seedRandom(1);
    EXPECT_FALSE(plays());
    EXPECT_EQ(acts->getCurrentActionCategoryActive(), "parrys");
    parry.probablityToActivateAction = 1;
    for (int i = 0; i < 5; ++i) EXPECT_TRUE(plays());
    parry.checkAimingState = parry.aimingState = true;
    EXPECT_FALSE(plays());
    character->aimingInThirdPerson = true;
    EXPECT_TRUE(plays());
    parry.checkLockedCameraState = parry.lockedCameraState = true;
    EXPECT_FALSE(plays());
    character->lockedCameraActive = true;
    EXPECT_TRUE(plays());
}

TEST_F(choosing, whereNoneIsAllowedALeverChangesNothing) {
    const auto lever = act("lever");
    knows("dodge");
    frames(3);
    acts->setActivateCustomActionsPausedState(true);
    enter(lever);
    acts->playCurrentAnimation();
    EXPECT_EQ(after(1), "lever /lever");
    acts->activateCustomAction("dodge");
    EXPECT_EQ(after(1), "");
}

// One after the other, and one instead of the other

TEST_F(choosing, anActCutsOnlyWhatItMay) {
    custom &drink = knows("drink"), &dodge = knows("dodge"), &roll = knows("roll");
    drink.useEventOnInterruptedAction = true;
    drink.eventOnInterruptedAction.bindWithArgument(told, "hear", anyValue(std::string("spilt")));
    dodge.eventOnInterrupOtherActionActive.bindWithArgument(told, "hear", anyValue(std::string("cuts")));
    frames(3);
    const auto both = [this] {
        acts->activateCustomAction("drink");
        seconds(0.1f);
        acts->activateCustomAction("dodge");
        EXPECT_TRUE(acts->customActionActive);
        const std::string playing = acts->currentCustomActionName;
        return playing + ": " + after(2);
    };
    EXPECT_EQ(both(), "drink: drink /drink dodge /dodge");  // in its turn
    dodge.canInterruptOtherActionActive = true;
    dodge.actionListToInterrupt = {"eat"};
    EXPECT_EQ(both(), "drink: drink /drink dodge /dodge");
    dodge.actionListToInterrupt = {"drink"};
    EXPECT_EQ(both(), "dodge: drink cuts dodge /dodge");
    dodge.useCategoryToCheckInterrupt = true;
    dodge.actionCategoryListToInterrupt = {"drinks"};
    EXPECT_EQ(both(), "dodge: drink cuts spilt dodge /dodge");
    dodge.useRandomActionSystemList = true;  // the rules are those of the name
    dodge.randomActionSystemList = {act("duck", "", R"({ "removeActionOnEnd": true })")};
    EXPECT_EQ(both(), "dodge: drink cuts spilt duck /duck");

    acts->activateCustomAction("drink");
    acts->forceActivateCustomAction("roll");
    EXPECT_EQ(after(1), "drink roll /roll");
    roll.mainActionSystem->canForceToPlayCustomAction = true;
    roll.mainActionSystem->actionInfoList[0]->checkPlayerToNotCrouch = true;
    acts->activateCustomAction("drink");
    character->crouching = true;
    acts->activateCustomAction("roll");  // now or never
    EXPECT_EQ(after(2), "drink /drink");
}

TEST_F(choosing, whatMayStopAnythingAnnouncesItOnlyByName) {
    knows("drink");
    custom& dodge = knows("dodge");
    dodge.eventOnInterrupOtherActionActive.bindWithArgument(told, "hear", anyValue(std::string("cuts")));
    dodge.canInterruptOtherActionActive = true;
    dodge.actionListToInterrupt = {"drink"};
    frames(3);

    const struct {
        bool stopsAnything, isForced, saysSo;
        const char* heard;
    } cases[] = {{false, true, false, "drink cuts dodge /dodge"}, {true, false, false, "drink cuts dodge /dodge"},
            {true, true, false, "drink dodge /dodge"}, {true, true, true, "drink cuts dodge /dodge"}};

    for (const auto& c : cases) {
        dodge.mainActionSystem->canStopPreviousAction = c.stopsAnything;
        dodge.mainActionSystem->canForceToPlayCustomAction = c.isForced;
        dodge.canForceInterruptOtherActionActive = c.saysSo;
        acts->activateCustomAction("drink");
        acts->activateCustomAction("dodge");
        EXPECT_EQ(after(2), c.heard);
    }
    dodge.mainActionSystem->canForceToPlayCustomAction = dodge.canInterruptOtherActionActive = false;
    dodge.mainActionSystem->canInterruptOtherActionActive = false;
    acts->activateCustomAction("dodge");
    seconds(0.3f);
    acts->activateCustomAction("dodge");  // but not itself
    EXPECT_EQ(after(0.3f), "dodge /dodge");
}

TEST_F(choosing, aPlaceMayCutAnActOnlyIfItsOwnBeginsAtOnce) {
    knows("drink");
    const std::string cuts = R"("canInterruptOtherActionActive": true, "actionListToInterrupt": [ "drink" ])",
                      atOnce = R"({ "useInteractionButtonToActivateAnimation": false, "removeActionOnEnd": true })";
    frames(3);
    const auto meets = [&](const std::string& settings, const std::string& step) {
        const auto trap = act("trap", settings, step);
        acts->activateCustomAction("drink");
        seconds(0.1f);
        enter(trap);
        const std::string heard = after(2);
        leave(trap);
        return heard;
    };
    EXPECT_EQ(meets("", atOnce), "drink /drink trap /trap");
    EXPECT_EQ(meets(cuts, atOnce), "drink trap /trap");
    EXPECT_EQ(meets(R"("canStopPreviousAction": true)", atOnce), "drink trap /trap");
    EXPECT_EQ(meets(cuts, "{}"), "drink /drink");  // it waits for the key
}

TEST_F(choosing, aLeverIsStillThereAfterADodgeButNotFromAfar) {
    const auto lever = act("lever");
    knows("dodge");
    frames(3);
    enter(lever);
    acts->activateCustomAction("dodge");
    seconds(1);
    acts->playCurrentAnimation();
    EXPECT_EQ(after(0.1f), "dodge /dodge lever");
    acts->activateCustomAction("dodge");  // in its turn
    leave(lever);
    EXPECT_EQ(after(2), "/lever dodge /dodge");
    acts->playCurrentAnimation();
    EXPECT_EQ(after(1), "");

    enter(lever);
    acts->activateCustomAction("dodge");
    leave(lever);
    seconds(1);
    acts->playCurrentAnimation();
    EXPECT_EQ(after(1), "dodge /dodge");

    lever->actionInfoList[0]->removeActionOnEnd = true;  // it works once
    enter(lever);
    acts->playCurrentAnimation();
    acts->activateCustomAction("dodge");
    seconds(2);
    acts->playCurrentAnimation();
    EXPECT_EQ(after(1), "lever /lever dodge /dodge");
}

TEST_F(choosing, theNextStepComesWithTheNextKey) {
    const std::string steps =
            R"({ "Name": "sit", "waitForNextPlayerInteractionButtonPress": true, "increaseActionIndexAfterComplete": true }, { "Name": "rise", "removeActionOnEnd": true })";
    const auto bench = act("bench", "", steps);
    knows("rest", act("rest", "", steps));
    knows("dodge");
    frames(3);
    enter(bench);
    acts->playCurrentAnimation();
    seconds(1);
    acts->activateCustomAction("dodge");  // does not throw anybody off the bench
    seconds(1);
    EXPECT_EQ(acts->getCurrentActionName(), "sit");
    acts->playCurrentAnimation();
    EXPECT_EQ(acts->getCurrentActionName(), "rise");
    EXPECT_EQ(after(2), "bench bench /bench dodge /dodge");
    acts->activateCustomAction("rest");
    seconds(1);
    acts->activateCustomAction("rest");
    EXPECT_EQ(after(1), "rest rest /rest");
}

TEST_F(choosing, whoStopsAnActNamesIt) {
    knows("aim");
    knows("dodge");
    frames(3);
    acts->activateCustomAction("aim");
    acts->activateCustomAction("dodge");
    acts->stopCustomAction("dodge");  // not begun yet
    EXPECT_EQ(after(0.1f), "aim");
    acts->stopCustomAction("Aim");
    EXPECT_EQ(after(1), "/aim");
    acts->stopCustomAction("aim");
    EXPECT_EQ(after(1), "");
    EXPECT_FALSE(acts->actionFound);

    acts->activateCustomAction("aim");
    acts->disableCustomActionByName("aim");
    acts->stopCustomAction("aim");
    EXPECT_EQ(after(0.1f), "aim /aim") << "one that goes on until it is stopped would never end";
}

TEST_F(choosing, actsFollowEachOther) {
    const std::string last = R"({ "removeActionOnEnd": true })";
    knows("jab", act("jab", R"("activateCustomActionAfterActionComplete": true, "customActionToActiveAfterActionComplete": "hook")", last));
    knows("hook", act("hook", R"("addActionToListStoredToPlay": true, "playActionAutomaticallyIfStoredAtEnd": true)", last));
    custom& duck = knows("duck");
    duck.canInterruptOtherActionActive = true;
    duck.actionListToInterrupt = {"hook"};
    frames(3);
    acts->activateCustomAction("jab");
    EXPECT_EQ(after(3), "jab /jab hook /hook");  // and not for ever
    acts->activateCustomAction("hook");
    acts->activateCustomAction("duck");
    EXPECT_EQ(after(3), "hook duck /duck hook /hook");  // what was cut comes back
}

TEST_F(choosing, whatWaitsDoesNotCutWhatTheEndOfAnActHasBegun) {
    const auto lever = act("lever", "", R"({ "removeActionOnEnd": true })");
    lever->eventOnEndAction.bindWithArgument(acts, "activateCustomAction", anyValue(std::string("cheer")));
    knows("cheer");
    knows("dodge");
    frames(3);
    enter(lever);
    acts->playCurrentAnimation();
    acts->activateCustomAction("dodge");
    EXPECT_EQ(after(3), "lever /lever cheer /cheer dodge /dodge");
    acts->playCurrentAnimation();
    EXPECT_EQ(after(1), "");
}

TEST_F(choosing, nobodyGoesOnWithWhatIsGone) {
    for (const bool destroyed : {false, true}) {
        const auto lever = act("lever");
        frames(3);
        enter(lever);
        acts->playCurrentAnimation();
        leave(lever);
        frames(3);
        if (destroyed) world().destroyNow(&lever->object());
        else lever->object().setActive(false);
        EXPECT_FALSE(acts->actionFound);
        EXPECT_EQ(after(1), "lever /lever");
    }
    const auto fruit = act("fruit", "", R"({ "destroyActionOnEnd": true })");
    enter(fruit);
    acts->playCurrentAnimation();
    seconds(1);
    EXPECT_FALSE(fruit);
    EXPECT_FALSE(acts->actionFound);
}

TEST_F(choosing, twoWhoPlayOneActHearItsEventsOnceEach) {
    const auto bell = act("bell", "",
            R"({ "useEventInfoList": true, "eventInfoList": [ { "delayToActivate": 0.1, "eventToUse": )" + says("ding")
                    + R"( }, { "delayToActivate": 0.4, "eventToUse": )" + says("dong") + " } ] }");
    for (int i = 0; i < 2; ++i) {
        if (i > 0) makeActor();
        frames(3);
        enter(bell);
        acts->playCurrentAnimation();
        seconds(0.2f);
    }
    EXPECT_EQ(after(1), "bell ding bell ding dong /bell dong /bell");
}

TEST_F(choosing, whoStaysInAStepGoesOnWithTheNext) {
    const auto& steps =
            knows("sit", act("sit", "", R"({ "stayInState": true, "increaseActionIndexAfterComplete": true }, { "Name": "rise" })"))
                    .mainActionSystem->actionInfoList;
    steps[0]->resumePlayerAfterAction = false;
    frames(3);
    acts->activateCustomAction("sit");
    seconds(0.7f);
    EXPECT_EQ(acts->currentActionName, "sit");
    acts->forceActivateCustomAction("sit");
    EXPECT_EQ(acts->currentActionName, "rise");
    seconds(0.7f);
    EXPECT_FALSE(acts->actionActive);
}
