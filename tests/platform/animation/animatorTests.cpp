#include "platform/animation/animatorController.h"
#include "platform/graphics/camera.h"
#include "platform/graphics/renderer.h"
#include "platform/scene/dataReader.h"
#include "platform/scene/loading.h"
#include "tests/support/animated.h"
#include "tests/support/pictureTest.h"
#include "tests/support/puppet.h"

/// A figure with a controller made for the test.
class animators : public testScene {
protected:
    using state = animatorController::state;

    animators() {
        auto base = std::make_shared<animatorController::layer>();
        base->name = "base";
        controller_.layers.push_back(base);
    }

    state& add(const std::string& name, const std::string& clip, int layer = 0) {
        auto s = std::make_shared<state>();
        s->name = name;
        if (!clip.empty()) s->clip = assetNamed<animationClip>(clip);
        controller_.layers[layer]->states.push_back(s);
        return *s;
    }

    ref<animator> figure(bool withPuppeteer = false) {
        const scene::callbackDeferral complete;
        const auto o = world().copy(templateNamed("figure"), vector3{});
        const auto a = o->get<animator>();
        if (withPuppeteer) o->add<puppeteer>();
        a->setController(&controller_);
        return a;
    }

    static vector3 place(const ref<animator>& a, bodyBone b) { return a->bone(b)->position(); }

    animatorController controller_;
};

TEST_F(animators, tellAndTakeAllTheirValuesAtOnce) {
    controller_.floats = {"Speed = 0.5", "Turn"};
    controller_.integers = {"Action ID = 3"};
    controller_.bools = {"OnGround = true"};
    controller_.triggers = {"Hit"};
    add("Idle", "idle").ways = {{"Air", {"!OnGround"}, -1, 0.1f, 0}};
    add("Air", "walk");
    const auto a = figure(), other = figure();
    EXPECT_EQ(a->values(), (std::vector<float>{0.5f, 0, 3, 1, 0}));
    frames(2);
    a->setFloat("Turn", -2);
    a->setBool("OnGround", false);
    other->setValues(a->values());
    frames(2);
    EXPECT_TRUE(other->isInTransition(0) && other->getFloat("Turn") == -2);
    other->setValues({1, std::nanf(""), 4});
    EXPECT_EQ(other->values(), (std::vector<float>{1, -2, 4, 0, 0}));
    other->setValues(std::vector<float>(50, 1));  // of another game's controller
    EXPECT_EQ(other->values(), std::vector<float>(5, 1));
}

TEST_F(animators, takeTheWayWhoseConditionsHold) {
    controller_.bools = {"OnGround = true"};
    controller_.floats = {"Speed"};
    controller_.integers = {"Action ID"};
    controller_.triggers = {"Hit"};
    state &idle = add("Idle", "idle"), &air = add("Air", "walk"), &action = add("Action", "walk"), &hit = add("Hit", "walk");
    idle.ways = {{"Air", {"!OnGround", "Speed > 0.5"}, -1, 0.1f, 0}};
    air.ways = {{"Idle", {"OnGround"}, -1, 0.1f, 0}};
    action.whenever = {"Action ID = 3"};
    action.ways = {{"Idle", {}, -1, 0.1f, 0}};
    hit.whenever = {"Hit"};
    hit.ways = {{"Idle", {}, 0.1f, 0.1f, 0}};
    const auto a = figure();
    frames(3);
    a->setBool("OnGround", false);
    frames(3);
    EXPECT_TRUE(a->isInState("Idle") && !a->isInTransition(0));
    a->setFloat("Speed", 1);
    frames(2);
    EXPECT_TRUE(a->isInState("Idle") && a->isInTransition(0));  // the old one until the fade is over
    frames(6);
    EXPECT_TRUE(a->isInState("Air") && !a->isInTransition(0));
    a->setInteger("Action ID", 3);
    frames(8);
    EXPECT_TRUE(a->isInState("Action"));
    a->setInteger("Action ID", 0);
    a->setBool("OnGround", true);
    a->setTrigger("Hit");
    frames(2);
    EXPECT_FALSE(a->getBool("Hit"));  // a trigger serves one transition
    seconds(1);
    EXPECT_TRUE(a->isInState("Idle"));
    a->crossFade("Action", 0.1f);
    a->crossFade("nobody has this", 0.1f);
    a->setFloat("nor this", 1);
    seconds(0.5f);
    EXPECT_TRUE(a->isInState("Action"));
    seconds(1);
    EXPECT_TRUE(a->isInState("Idle"));  // by itself after one round
}

TEST_F(animators, stayWhereTheFirstOfSeveralReasonsHolds) {
    controller_.bools = {"Dead", "Acting"};
    add("Idle", "idle");
    state &dead = add("Dead", "idle"), &acting = add("Acting", "idle");
    dead.whenever = {"Dead"}, dead.entered = {{"tell", "dies"}};
    acting.whenever = {"Acting"}, acting.entered = {{"tell", "acts"}};
    atAllRates([&] {
        const auto a = figure(true);
        a->setBool("Acting", true);
        seconds(0.5f);
        a->setBool("Dead", true);
        seconds(2);
        a->setBool("Dead", false);
        seconds(0.5f);
        EXPECT_EQ(a->object().get<puppeteer>()->told, "acts dies acts ");
    });
}

TEST_F(animators, goOnAlongWaysThatTakeNoTime) {
    controller_.bools = {"Go"};
    add("A", "idle").ways = {{"B", {"Go"}, -1, 0, 0}};
    add("B", "idle").ways = {{"C", {"Go"}, -1, 0, 0}};
    add("C", "idle");
    const auto a = figure();
    frames(2);
    a->setBool("Go", true);
    frames(3);
    EXPECT_TRUE(a->isInState("C"));
}

TEST_F(animators, answerBeforeTheirOwnCreationCallback) {
    const auto model = templateNamed("figure");
    EXPECT_EQ(model->get<animator>()->bone(bodyBone::head)->object().name, "head");  // a template can be asked too
    const scene::callbackDeferral complete;
    const auto a = world().copy(model, vector3{})->get<animator>();
    a->setFloat("Forward", 1);
    EXPECT_EQ(a->getFloat("Forward"), 1);
}

TEST_F(animators, explainWhatCannotBeRead) {
    add("Idle", "idle").ways = {{"Ide", {}, -1, 0, 0}, {"Idle", {"Jump > 3"}, -1, 0, 0}};
    expectLog("there is no state 'Ide'");
    expectLog("there is no parameter 'Jump'");
    figure();
    frames(2);
}

TEST_F(animators, callOperationsOnceARound) {
    animationClip beat;
    beat.loops.change(true);
    beat.length.change(0.2f);
    beat.keys = {{0, "head 0"}};
    beat.calls = {{0.5f, "tell", "beat"}};
    state &idle = add("Idle", ""), &other = add("Other", "idle");
    idle.clip = &beat;
    idle.entered = {{"tell", "in"}};
    idle.left = {{"tell", ""}};
    other.entered = {{"tell", "other"}};
    const auto a = figure(true);
    const auto p = a->object().get<puppeteer>();
    frames(27);
    a->crossFade("Other", 0);
    frames(20);
    EXPECT_EQ(p->told, "in beat beat beat . other ");
}

TEST_F(animators, callOnceWhatAClipPassesOnceInEitherDirection) {
    animationClip once;
    once.length.change(0.2f);
    once.keys = {{0, "head 0"}};
    once.calls = {{0, "tell", "begins"}, {0.5f, "tell", "half"}};
    state &forward = add("Forward", ""), &back = add("Back", "");
    forward.clip = back.clip = &once;
    back.speed = -1;
    const auto a = figure(true);
    frames(30);
    a->crossFade("Back", 0);
    frames(30);
    EXPECT_EQ(a->object().get<puppeteer>()->told, "begins half half begins ");
}

TEST_F(animators, callAsOftenAndInTheOrderInWhichTheClipPassesHoweverLongAFrame) {
    animationClip beat;
    beat.loops.change(true);
    beat.length.change(0.2f);
    beat.keys = {{0, "head 0"}};
    beat.calls = {{0.3f, "tell", "tick"}, {0.8f, "tell", "tock"}};
    state &forward = add("Forward", ""), &back = add("Back", "");
    forward.clip = back.clip = &beat;
    back.speed = -1;
    const auto a = figure(true);
    const auto p = a->object().get<puppeteer>();
    gameTime().longestCatchUp = 0.5f;
    frames(1, 0.5f);
    EXPECT_EQ(p->told, "tick tock tick tock tick ");
    p->told.clear();
    a->crossFade("Back", 0);
    frames(1, 0.5f);
    EXPECT_EQ(p->told, "tock tick tock tick tock ");
}

TEST_F(animators, canBePlayedOnByWhatTheirClipsCall) {
    animationClip beat;
    beat.keys = {{0, "head 0"}};
    beat.calls = {{0.5f, "act", ""}};
    add("Beat", "").clip = &beat;
    const auto a = figure();
    const auto p = a->object().add<puppet>();
    int calls = 0;
    p->whenTold([&] {
        if (++calls < 50) a->advance(0.1f);
    });
    seconds(1);
    EXPECT_EQ(calls, 1);
}

TEST_F(animators, noticeWhoComesAndGoesBesideThem) {
    animationClip beat;
    beat.keys = {{0, "head 0"}};
    beat.calls = {{0.5f, "act", ""}};
    add("Beat", "").clip = &beat;
    const auto a = figure();
    const auto former = a->object().add<bystander>();
    frames(2);
    world().destroy(former);
    frames(1);
    const auto p = a->object().add<puppeteer>();
    p->handPlace = {0.3f, 1.3f, 0.4f}, p->handWeight = 1;
    frames(1);
    EXPECT_LT(distance(place(a, bodyBone::rightHand), p->handPlace), 0.001f) << "it came in the place of the former one";
    a->object().add<puppet>()->whenTold([&] { world().destroyNow(&a->object()); });
    seconds(1);
    EXPECT_FALSE(a);
}

TEST_F(animators, controllersFromDataBringTheirBehaviors) {
    const auto c = asset::make<animatorController>("noted");
    dataReader r("noted");
    r.readFields(classOf<animatorController>(), c.get(), r.parse(R"({ "layers": [ { "name": "base", "states": [
        { "name": "One", "clip": "idle", "behaviors": [ { "stateNote": { "text": "one" } } ] },
        { "name": "Two", "clip": "idle", "behaviors": [ { "stateNote": { "text": "two" } } ] } ] } ] })"));
    EXPECT_EQ(r.faultCount(), 0);
    const auto a = figure(true);
    a->setController(c);
    a->crossFade("Two", 0.1f);
    seconds(0.2f);
    std::string& told = a->object().get<puppeteer>()->told;
    EXPECT_EQ(std::exchange(told, ""), "+one -one +two ");
    a->restart();
    frames(1);
    EXPECT_EQ(std::exchange(told, ""), "-two +one ");
    a->setController(nullptr);
    frames(1);
    EXPECT_EQ(told, "-one ");
    expectLog("expected a stateBehavior, found {");
    r.readFields(classOf<animatorController>(), c.get(),
            r.parse(R"({ "layers": [ { "states": [ { "behaviors": [ { "animator": {} } ] } ] } ] })"));
}

TEST_F(animators, moveTheirObjectAsFarAsTheFeetWalk) {
    add("Walk", "walk");
    const auto alone = figure(), held = figure(true);
    held->object().get<puppeteer>()->movesObject = false;
    held->object().transform.setEulerAngles({0, 90, 0});
    seconds(2);
    EXPECT_NEAR(alone->object().transform.position().z, 3, 0.05f);
    EXPECT_LT(distance(held->object().get<puppeteer>()->moved, {3, 0, 0}), 0.05f);
    EXPECT_EQ(held->object().transform.position(), vector3::zero);
    alone->useRootMotion = false;
    const vector3 before = alone->object().transform.position();
    seconds(1);
    EXPECT_EQ(alone->object().transform.position(), before);
    EXPECT_EQ(alone->motion().deltaPosition, vector3::zero);
}

TEST_F(animators, walkAsFastAfterHours) {
    add("Walk", "walk");
    atAllRates([&] {
        const auto a = figure();
        for (const float rounds : {0.f, 2e4f, 2e5f}) {  // the last takes two days
            a->crossFade("Walk", 0, -1, rounds);
            frames(1);
            const vector3 start = a->object().transform.position();
            seconds(2);
            EXPECT_NEAR(distance(a->object().transform.position(), start), 3, 0.05f) << rounds;
        }
    });
}

TEST_F(animators, takeNumbersThatAreNoneAsZero) {
    add("Walk", "walk");
    add("Run", "run");

    const struct {
        const char* what;
        void (*act)(animator&);
    } cases[] = {{"speed", [](animator& a) { a.speed = NAN; }}, {"endless speed", [](animator& a) { a.speed = INFINITY; }},
            {"start", [](animator& a) { a.crossFade("Run", 0.1f, -1, NAN); }}, {"fade", [](animator& a) { a.crossFade("Run", NAN); }}};

    for (const auto& c : cases) {
        const auto a = figure();
        frames(2);
        c.act(*a);
        frames(20);
        EXPECT_TRUE(isFinite(place(a, bodyBone::head)) && std::isfinite(a->normalizedTime(0))) << c.what;
        a->speed = 1;
        const vector3 before = a->object().transform.position();
        frames(10);
        EXPECT_GT(distance(a->object().transform.position(), before), 0.1f) << c.what;
    }
}

TEST_F(animators, bringAPartOfTheBodyToItsTarget) {
    add("Idle", "idle");
    const auto a = figure();
    frames(2);
    const vector3 target{0.4f, 1.2f, 1};
    animator::targetMatch m;
    m.position = target;
    m.part = matchedPart::rightHand;
    m.from = 0.1f, m.to = 0.3f;
    a->matchTarget(m);
    m.position = {9, 9, 9};
    a->matchTarget(m);  // one at a time
    int steps = 0;
    while (a->isMatchingTarget() && ++steps < 100) frames(1);
    EXPECT_LT(distance(place(a, bodyBone::rightHand), target), 0.02f);
    EXPECT_NEAR(static_cast<float>(steps) * step, 0.3f * 4, 0.1f);
}

TEST_F(animators, reachForWhatThePassAsksFor) {
    add("Idle", "idle");
    const auto a = figure(true);
    const auto p = a->object().get<puppeteer>();
    frames(2);
    const vector3 resting = place(a, bodyBone::rightHand), elbow = place(a, bodyBone::rightLowerArm);
    p->handPlace = {0.3f, 1.3f, 0.4f};
    p->handWeight = 1;
    frames(1);
    EXPECT_LT(distance(place(a, bodyBone::rightHand), p->handPlace), 0.001f);
    EXPECT_NEAR(distance(place(a, bodyBone::rightHand), place(a, bodyBone::rightLowerArm)), 0.26f, 0.001f);
    EXPECT_LT(place(a, bodyBone::rightLowerArm).y, 1.3f);  // elbows hang, and do not break
    EXPECT_LT(angleBetween(a->bone(bodyBone::rightHand)->rotation(), rotation::identity), 0.2f);
    p->handWeight = 0.001f;  // a little weight changes little
    frames(1);
    EXPECT_LT(distance(place(a, bodyBone::rightHand), resting), 0.01f);
    EXPECT_LT(distance(place(a, bodyBone::rightLowerArm), elbow), 0.01f);
    p->handPlace = {0, 1.5f, 9};  // out of reach: a straight arm toward it
    p->handWeight = 1;
    frames(1);
    EXPECT_NEAR(distance(place(a, bodyBone::rightHand), place(a, bodyBone::rightUpperArm)), 0.55f, 0.001f);
    p->handWeight = 0;  // nobody asks any more
    frames(1);
    EXPECT_LT(distance(place(a, bodyBone::rightHand), resting), 0.01f);
}

TEST_F(animators, reachForNothingThatIsNoPlace) {
    add("Stand", "stand");
    const auto a = figure(true);
    const auto p = a->object().get<puppeteer>();
    frames(1);
    const vector3 hand = place(a, bodyBone::rightHand), head = place(a, bodyBone::head);
    p->handPlace = p->kneePlace = p->lookPlace = {0, 1, 1};
    p->handWeight = p->kneeWeight = p->lookWeight = NAN;
    frames(1);
    EXPECT_LT(distance(place(a, bodyBone::rightHand), hand), 0.01f);
    p->handWeight = p->kneeWeight = p->lookWeight = 1;
    for (const float nowhere : {std::numeric_limits<float>::lowest(), 1e12f, NAN}) {  // the first often says "none yet"
        p->handPlace = p->kneePlace = p->lookPlace = vector3::one * nowhere;
        frames(1);
        EXPECT_LT(distance(place(a, bodyBone::rightHand), hand), 0.01f) << nowhere;
        EXPECT_LT(distance(place(a, bodyBone::head), head), 0.01f) << nowhere;
        EXPECT_TRUE(isFinite(place(a, bodyBone::leftFoot))) << nowhere;
    }
}

TEST_F(animators, lookAtAPointWithinTheirLimits) {
    add("Idle", "stand");
    const auto a = figure(true);
    const auto p = a->object().get<puppeteer>();
    p->lookWeight = 1;
    p->lookPlace = {2, 1.6f, 2};
    frames(1);
    const auto head = a->bone(bodyBone::head);
    EXPECT_LT(angleBetween(head->forward(), p->lookPlace - head->position()), 1);
    EXPECT_GT(a->bone(bodyBone::chest)->forward().x, 0.1f);  // the body helps
    p->lookPlace = {0.2f, 1.6f, -3};                         // behind: as far as the clamp allows
    frames(1);
    EXPECT_NEAR(angleBetween(head->forward(), vector3::forward), 90, 2);
}

TEST_F(animators, leaveLateWritesForOneFrameAndScalesForEver) {
    add("Idle", "stand");
    const auto a = figure();
    frames(1);
    const auto head = a->bone(bodyBone::head);
    const rotation posed = head->localRotation();
    head->setLocalRotation(rotation::fromEuler(50, 0, 0));
    head->setLocalPosition({1, 1, 1});
    head->setLocalScale({2, 2, 2});
    frames(1);
    EXPECT_EQ(head->localRotation(), posed);
    EXPECT_EQ(head->localPosition(), (vector3{0, 0.075f, 0.01f}));
    EXPECT_EQ(head->localScale(), (vector3{2, 2, 2}));
    a->setEnabled(false);  // others have the bones now
    head->setLocalRotation(rotation::fromEuler(50, 0, 0));
    frames(1);
    EXPECT_FALSE(head->localRotation() == posed);
}

TEST_F(animators, leaveTheBodyAsTheSceneHasItWhileNothingPlays) {
    add("Nothing", "");
    add("Crouch", "crouch");
    const auto a = figure(true);
    const auto p = a->object().get<puppeteer>();
    const auto chest = a->bone(bodyBone::chest);
    const vector3 hand = place(a, bodyBone::rightHand);
    const auto expectRest = [&](const char* when) {
        EXPECT_LT(distance(place(a, bodyBone::rightHand), hand), 0.001f) << when;
        EXPECT_EQ(chest->rotation(), rotation::identity) << when;
    };
    frames(3);
    expectRest("at first");
    p->lookPlace = {2, 1.6f, 2}, p->lookWeight = 0.5f;
    frames(1);
    const rotation looking = chest->rotation();
    frames(20);
    EXPECT_EQ(chest->rotation(), looking) << "it turns no further";
    p->lookWeight = 0;
    frames(1);
    expectRest("after a look aside");
    a->crossFade("Crouch", 0.2f);
    seconds(0.5f);
    EXPECT_GT(distance(place(a, bodyBone::rightHand), hand), 0.2f);
    a->crossFade("Nothing", 0.2f);
    seconds(0.1f);
    EXPECT_GT(distance(place(a, bodyBone::rightHand), hand), 0.05f) << "it rises slowly";
    seconds(0.2f);
    expectRest("afterwards");
}

TEST_F(animators, keepTheirFeetAboveTheGroundWhileTheyCrouch) {
    add("Stand", "stand");
    add("Crouch", "crouch");
    const auto a = figure();
    frames(1);
    a->crossFade("Crouch", 0.4f);
    for (int i = 0; i < 20; ++i) {
        frames(1);
        EXPECT_GT(std::min(place(a, bodyBone::leftFoot).y, place(a, bodyBone::rightFoot).y), 0.08f) << i;
    }
}

TEST_F(animators, playUpperLayersOnTheirBonesOnly) {
    animationClip wave;
    wave.keys = {{0, "upperArm 0 150, leg 90 90"}};
    auto upper = std::make_shared<animatorController::layer>();
    upper->name = "upper";
    upper->bones = {bodyBone::chest};
    controller_.layers.push_back(upper);
    add("Idle", "stand");
    add("Nothing", "", 1);
    add("Wave", "", 1).clip = &wave;
    const auto a = figure();
    frames(1);
    const vector3 hand = place(a, bodyBone::leftHand), knee = place(a, bodyBone::leftLowerLeg);
    a->crossFade("Wave", 0.1f);
    EXPECT_LT(distance(place(a, bodyBone::leftHand), hand), 0.001f);
    frames(10);
    EXPECT_GT(place(a, bodyBone::leftHand).y, 1.6f);
    EXPECT_LT(distance(place(a, bodyBone::leftLowerLeg), knee), 0.001f);
    a->setLayerWeight(a->layerIndex("upper"), 0);
    frames(1);
    EXPECT_LT(distance(place(a, bodyBone::leftHand), hand), 0.001f);
}

TEST_F(animators, standOnTheFootThatIsLeft) {
    add("Stand", "stand");
    const auto whole = figure();
    frames(1);
    for (const bodyBone lost : {bodyBone::rightFoot, bodyBone::leftFoot, bodyBone::rightLowerLeg}) {
        const auto other = figure();
        world().destroyNow(&other->bone(lost)->object());
        other->findBones();
        frames(1);
        EXPECT_NEAR(place(other, bodyBone::hips).y, place(whole, bodyBone::hips).y, 0.01f) << static_cast<int>(lost);
    }
}

/// The character's own controller: what its movement code relies on.
TEST_F(animators, characterFollowsItsParameters) {
    const auto a = world().copy(templateNamed("figure"), vector3{})->get<animator>();
    frames(2);
    EXPECT_TRUE(a->isInState("Grounded"));
    const auto speedWith = [&](float forward, float turn) {
        a->setFloat("Forward", forward);
        a->setFloat("Turn", turn);
        seconds(0.5f);
        return length(a->motion().deltaPosition) / frameTime();
    };
    EXPECT_EQ(speedWith(0, 0), 0);
    EXPECT_NEAR(speedWith(0.5f, 0), 1.5f, 0.01f);
    EXPECT_NEAR(speedWith(1, 0), 4.5f, 0.01f);
    EXPECT_NEAR(speedWith(2, 0), 7, 0.01f);
    EXPECT_LT(speedWith(0, 1), 0.01f);
    EXPECT_GT(toEuler(a->motion().deltaRotation).y, 0.5f);

    const struct {
        const char *parameter, *state;
        bool value;
    } cases[] = {{"Crouch", "Crouch", true}, {"Strafe Mode Active", "Crouch Strafe", true}, {"Crouch", "Strafe", false},
            {"Strafe Mode Active", "Grounded", false}, {"OnGround", "Airborne", false}, {"OnGround", "Landing", true},
            {"Moving", "Grounded", true}};

    for (auto& c : cases) {
        a->setBool(c.parameter, c.value);
        seconds(c.state == std::string("Landing") ? 0.12f : 0.26f);  // which is soon over
        EXPECT_TRUE(a->isInState(c.state)) << c.parameter << " " << c.value;
    }
    a->setTrigger("Quick Turn Left Direction");
    seconds(0.3f);
    EXPECT_TRUE(a->isInState("Quick Turn Left"));
}

/// Bones rest while no camera sees the body.
class watchedAnimators : public pictureTest {
protected:
    ref<animator> figure(float howFar) {
        world().create("eye")->add<camera>()->object().transform.setPosition({0, 1, -howFar});
        const auto a = world().copy(templateNamed("figure"), vector3{})->get<animator>();
        a->useRootMotion = false;
        a->setFloat("Forward", 1);
        return a;
    }
};

TEST_F(watchedAnimators, moveABodyThatWasExchanged) {
    const auto a = figure(5);
    const auto old = a->object().transform.find("body");
    const auto other = world().copy(&old->object(), &a->object());
    old->object().setActive(false);
    frames(5);
    ASSERT_TRUE(other->get<renderer>()->isVisible());
    const vector3 before = a->bone(bodyBone::leftHand)->position();
    frames(10);
    EXPECT_GT(distance(a->bone(bodyBone::leftHand)->position(), before), 0.01f);
}

TEST_F(watchedAnimators, takeBackLateWritesUnseenToo) {
    const auto a = figure(-50);
    const auto spine = a->bone(bodyBone::spine);
    a->object().add<puppet>()->at(callbackKind::lateFrame, [&] { spine->turn({0, 10, 0}); });
    frames(20);
    EXPECT_LT(angleBetween(spine->localRotation(), rotation::identity), 20);
}

/// Or the same hands would lead to another end as soon as somebody wants to see it.
TEST_F(watchedAnimators, moveAlikeWhateverIsDrawn) {
    const struct {
        float howFar;
        bool moves;
        const char* which;
    } cases[] = {{-3, true, "only the shadow is in view"}, {-50, false, "only a photographer sees it"}};

    for (auto& c : cases)
        for (const bool draws : {true, false}) {
            world().clear(true);
            setDrawing(draws);
            const auto a = figure(c.howFar);
            const auto photographer = world().create("photographer")->add<camera>();
            photographer->setEnabled(false);
            photographer->object().transform.setPosition({0, 1, -5});
            a->object().add<puppet>()->at(callbackKind::frame, [&] { photographer->drawNow(); });
            frames(5);
            const vector3 before = a->bone(bodyBone::leftHand)->position();
            frames(10);
            EXPECT_EQ(distance(a->bone(bodyBone::leftHand)->position(), before) > 0.01f, c.moves)
                    << c.which << (draws ? ", drawn" : ", not drawn");
        }
}
