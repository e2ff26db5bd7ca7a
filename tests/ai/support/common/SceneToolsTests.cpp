#include "ai/support/common/CharacterMovementAnimation.h"
#include "ai/support/common/ComponentWithEvents.h"
#include "ai/support/common/InputManager.h"
#include "ai/support/common/LodHandler.h"
#include "ai/support/common/ParticleEffect.h"
#include "ai/support/common/PoolManager.h"
#include "ai/support/common/TransformVelocity.h"
#include "ai/support/common/Trigger.h"
#include "ai/support/common/movers.h"
#include "ai/support/common/networkRoles.h"
#include "platform/animation/animator.h"
#include "platform/audio/soundSource.h"
#include "platform/graphics/meshRenderer.h"
#include "tests/support/testScene.h"
#include "tests/support/turnTaker.h"
#include "tests/support/witness.h"

using namespace PlixModules::PlixCommonGameLibrary;
using Rendering::LodHandler;

class sceneTools : public testScene {
protected:
    ref<transform> eye(vector3 place) {
        const auto o = build(R"({ "camera": {} })");
        o->transform.setPosition(place);
        return &o->transform;
    }
};

TEST_F(sceneTools, showLessFromAfar) {
    const auto first = eye({0, 0, -0.2f});
    const auto statue = build(
            R"({ "name": "statue", "meshRenderer": { "mesh": "sphere 1" }, "MeshSwitcher": { "lodMeshes": ["sphere 1", null, "box 1 1 1"] },
        "LodHandler": { "automaticallySetRangeBasedOnSize": false } })")
                                ->get<LodHandler>();
    const ref<meshRenderer> shown = statue->object().get<meshRenderer>();
    frames(1);
    EXPECT_TRUE(statue->CurrentLod() == 0 && shown->isEnabled()) << "at once, not after a second";

    const struct {
        float away;
        int level;
        bool drawn;
    } cases[] = {{0.4f, 1, false}, {5, 2, true}, {99, 2, true}, {101, 2, false}, {0.2f, 0, true}};

    seconds(2);
    for (const auto& c : cases) {
        first->setPosition({0, 0, -c.away});
        gameTime().scale = 0;  // one flies through a world that stands still
        seconds(1.2f);
        EXPECT_TRUE(statue->CurrentLod() == c.level && shown->isEnabled() == c.drawn) << c.away;
    }
    gameTime().scale = 1;
    EXPECT_EQ(shown->mesh(), assetNamed<mesh>("sphere 1"));
    first->setPosition({0, 0, -500});
    eye({0, 0, -5});  // the second player stands before it
    seconds(1.5f);
    EXPECT_TRUE(shown->isEnabled() && !statue->Culled());
    statue->Hide();
    seconds(1);
    EXPECT_FALSE(shown->isEnabled());
    statue->Show();
    EXPECT_TRUE(shown->isEnabled());
    statue->CullDistanceMul(0.5f);
    EXPECT_EQ(statue->CullDistance(), 100);
}

TEST_F(sceneTools, showOneChildALevel) {
    const auto near = eye({0, 0, -0.1f});
    const auto tree = build(R"({ "name": "tree", "LodHandler": { "gosToSwitch": "levels" }, "children": [ { "name": "levels", "children": [
        { "name": "0", "meshRenderer": { "mesh": "box 1 1 1" } }, { "name": "1" }, { "name": "2" }, { "name": "3" } ] } ] })");
    EXPECT_NEAR(tree->get<LodHandler>()->range, 17.3f, 0.1f);  // ten times its size
    const auto shown = [&] {
        std::string all;
        for (const transform* child : tree->transform.child(0)->children())
            if (child->object().isActive()) all += child->object().name;
        return all;
    };
    frames(1);
    EXPECT_EQ(shown(), "0");
    tree->get<LodHandler>()->Hide();
    EXPECT_EQ(shown(), "");
    tree->get<LodHandler>()->Show();
    EXPECT_EQ(shown(), "0") << "at once";
    seconds(2);
    for (const auto& [away, all] : {std::pair{0.6f, "2"}, {10.f, "3"}, {30.f, ""}, {0.3f, "1"}}) {
        near->setPosition({0, 0, -away});
        seconds(1.2f);
        EXPECT_EQ(shown(), all) << away;
    }
    world().clear();  // the settings stay, their camera does not
    build(R"({ "name": "tree", "LodHandler": {} })");
    seconds(1.5f);
}

TEST_F(sceneTools, countWhoIsInside) {
    const auto gate = build(R"([ { "name": "gate", "boxCollider": { "isTrigger": true, "size": [4, 4, 4] }, "witness": {},
        "Trigger": { "tags": ["ball"], "invokeOnlyOnFirstEnter": true, "invokeOnlyOnLastExit": true,
            "onTriggerEnter": [ { "call": "hear", "with": "open" } ], "onTriggerExit": [ { "call": "hear", "with": "close" } ] } } ])");
    const auto ball = [&](const char* tag) {
        return build(R"({ "tag": ")" + std::string(tag)
                + R"(", "localPosition": [9, 0, 0], "sphereCollider": { "radius": 0.2 }, "rigidBody": { "useGravity": false } })");
    };
    const auto first = ball("ball"), second = ball("ball"), other = ball("box");
    const auto to = [&](const ref<sceneObject>& what, float x) { what->transform.setPosition({x, 0, 0}), frames(3); };
    const auto heard = gate->get<witness>();
    to(other, 0);
    EXPECT_EQ(heard->take(), "");
    to(first, 1), to(second, -1);
    EXPECT_EQ(heard->take(), "open");
    to(first, 9);
    EXPECT_EQ(heard->take(), "");
    world().destroyNow(second);
    frames(3);
    EXPECT_EQ(heard->take(), "close") << "nobody tells of who is destroyed inside";
    to(first, 0);
    first->setActive(false);
    frames(3);
    EXPECT_EQ(heard->take(), "open close");
}

TEST_F(sceneTools, signalAndFollow) {
    atAllRates([&] {
        const auto bell =
                build(R"({ "witness": {}, "TimedSignal": { "invokeAfter": 1, "signal": [ { "call": "hear", "with": "now" } ] } })");
        const auto cart = build(
                R"([ { "name": "cart", "TransformTranslate": { "translation": [0, 0, 2] }, "TransformVelocity": { "calculateLerpedVelocity": true, "calculateSmoothVelocity": true, "selectedVelocity": "Smoothed" } },
            { "name": "middle", "SetPositionToAverage": { "transforms": ["../cart", null, "../post"] } }, { "name": "post", "localPosition": [2, 0, 0] },
            { "name": "dog", "InterpolateTransform": { "targetTransform": "../post" } },
            { "name": "body", "localPosition": [0, 3, 0], "SceneObjectViewHandler": { "viewSceneObjects": ["shell"], "interpolateTransform": "." }, "InterpolateTransform": { "enabled": false, "targetTransform": "." },
                "children": [ { "name": "shell" } ] } ])");
        seconds(0.9f);
        EXPECT_EQ(bell->get<witness>()->heard, "");
        seconds(1.1f);
        EXPECT_EQ(bell->get<witness>()->heard, "now");
        EXPECT_FALSE(bell->get<Gameplay::TimedSignal>());
        const auto speed = cart->get<Gameplay::TransformVelocity>();
        for (const vector3 v : {speed->Velocity(), speed->LerpedVelocity(), speed->SelectedVelocity()}) EXPECT_NEAR(v.z, 2, 0.02f);
        EXPECT_NEAR(world().find("middle")->transform.position().z, cart->transform.position().z / 2, 0.1f);
        EXPECT_NEAR(cart->transform.position().z, 4, 0.15f);
        EXPECT_NEAR(world().find("dog")->transform.position().x, 2, 0.01f);

        gameTime().scale = 0;  // nothing becomes "not a number"
        frames(3);
        gameTime().scale = 1;
        cart->get<Gameplay::TransformTranslate>()->setEnabled(false);
        seconds(0.1f);
        EXPECT_EQ(speed->Velocity(), vector3::zero);
        EXPECT_TRUE(speed->SelectedVelocity().z > 0.5f && speed->SelectedVelocity().z < 1.5f);

        const auto body = world().find("body"), shell = world().find("body/body view/shell");
        ASSERT_TRUE(shell);
        body->transform.setPosition({0, 3, 5});
        seconds(0.1f);
        EXPECT_TRUE(shell->transform.position().z > 2 && shell->transform.position().z < 4.5f) << shell->transform.position().z;
        seconds(1);
        EXPECT_NEAR(shell->transform.position().z, 5, 0.02f);
    });
}

TEST_F(sceneTools, showHowOneMoves) {
    atAllRates([&] {
        const auto walker = build(
                R"({ "localPosition": [50, 0, 0], "animator": {}, "CharacterMovementAnimation": {}, "TransformTranslate": { "translation": [0, 0, 2] } })");
        const auto shown = walker->get<Animation::CharacterMovementAnimation>();
        seconds(0.1f);
        EXPECT_LT(length(shown->CurrentVelocity()), 2.5f) << "it does not come from afar";
        seconds(1.5f);
        EXPECT_NEAR(shown->CurrentVelocity().y, 2, 0.05f);
        EXPECT_NEAR(shown->CurrentVelocity().x, 0, 0.01f);
    });
}

TEST_F(sceneTools, playEffectsToTheirEnd) {
    const auto original = build(
            R"({ "name": "sparks", "active": false, "ParticleEffect": {}, "particles": { "loop": false, "playsAtOnce": false, "duration": 0.1, "rate": 0, "burst": 9, "lifetime": 0.5 } })");
    Pooling::PoolSceneObjectExtensions::CreatePoolIfDoesntExist(original);
    const auto take = [&] { return Pooling::PoolSceneObjectExtensions::GetFromPool<Effects::ParticleEffect>(original); };
    const auto effect = take();
    seconds(0.3f);
    EXPECT_TRUE(effect->object().isActive() && take() != effect);
    seconds(3);
    EXPECT_TRUE(!effect->object().isActive() && take() == effect);
}

TEST_F(sceneTools, goByTheirRoleInARoom) {
    const auto thing = build(R"({ "name": "thing", "witness": {}, "roomRole": {}, "SetupNetworkedObject": { "configs": [
            { "configType": "IsHost", "ifTrue": [ { "call": "hear", "with": "host" } ], "activateSceneObjects": ["lamp"], "deactivateSceneObjects": ["dark"] },
            { "configType": "IsDedicatedServer", "isNot": true, "ifTrue": [ { "call": "hear", "with": "player" } ] } ] },
        "SetupNetworkedPlayer": { "localPlayer": [ { "call": "hear", "with": "me" } ], "notLocalPlayer": [ { "call": "hear", "with": "you" } ] },
        "children": [ { "name": "lamp", "active": false }, { "name": "dark" } ] })");
    frames(1);
    EXPECT_EQ(thing->get<witness>()->heard, "me host player me");
    EXPECT_TRUE(thing->transform.child(0)->object().isActive() && !thing->transform.child(1)->object().isActive());
    expectLog("No InetworkObject detected!");
    build(R"({ "SetupNetworkedObject": {} })");
    frames(1);
}

TEST_F(sceneTools, askWhoNeedsTheKeys) {
    const auto manager = Input::InputManager::Instance();
    EXPECT_TRUE(manager->KeyboardLocked() && !manager->MouseButtonLocked(0));
    const auto writer = world().create("writer")->add<turnTaker>();
    const Input::InputManager::keyboardLock keys(&*writer, &turnTaker::needKeys);
    const Input::InputManager::mouseButtonLock buttons(&*writer, &turnTaker::needButton);
    manager->AddKeyboardLock(keys), manager->AddMouseButtonLock(buttons);
    EXPECT_TRUE(!manager->KeyboardLocked() && manager->MouseButtonLocked(1) && !manager->MouseButtonLocked(0));
    manager->RemoveKeyboardLock(keys);
    EXPECT_TRUE(manager->KeyboardLocked());
    world().destroyNow(writer);
    EXPECT_FALSE(manager->MouseButtonLocked(1)) << "who is gone needs nothing";
}

TEST_F(sceneTools, tellWhatTheyMeet) {
    const auto thing = build(
            R"([ { "name": "floor", "boxCollider": { "size": [9, 1, 9] }, "witness": {}, "ComponentWithEvents": { "onStart": [ { "call": "hear", "with": "start" } ], "onDestroy": [ { "call": "hear", "with": "end" } ],
        "onCollisionEnter": [ { "call": "hear", "with": "hit" } ] } }, { "localPosition": [0, 1.2, 0], "sphereCollider": {}, "rigidBody": {} } ])");
    const auto heard = thing->get<witness>();
    seconds(0.5f);
    EXPECT_EQ(heard->take(), "start hit");
    world().destroyNow(thing->get<Gameplay::ComponentWithEvents>());
    EXPECT_EQ(heard->take(), "end");
}

TEST_F(sceneTools, playASingleClip) {
    const auto radio =
            build(R"({ "name": "radio", "soundSource": {}, "AudioPlayer": { "audioSource": ".", "range": 12, "volume": 0.5, "pitch": 2 },
        "TimedSignal": { "invokeAfter": 0.1, "signal": [ { "call": "PlaySound", "with": "sounds/wind.ogg" } ] } })")
                    ->get<soundSource>();
    seconds(0.2f);
    EXPECT_TRUE(radio->isPlaying());
    EXPECT_EQ(radio->maxDistance, 12);
    EXPECT_EQ(radio->pitch, 2);
    EXPECT_EQ(radio->volume(), 0.5f);
}

TEST_F(sceneTools, standStillAfterACurve) {
    const auto walker = build(
            R"({ "animator": { "controller": "graphs" }, "CharacterMovementAnimation": {}, "TransformTranslate": { "translation": [0, 0, 2] }, "TransformRotate": { "axis": [0, 1, 0], "angle": 60 } })");
    seconds(2);
    walker->get<Gameplay::TransformTranslate>()->setEnabled(false);
    walker->get<Gameplay::TransformRotate>()->setEnabled(false);
    seconds(10);
    EXPECT_FALSE(walker->get<animator>()->getBool("rotating"));
    EXPECT_NEAR(walker->get<Animation::CharacterMovementAnimation>()->CurrentVelocity().y, 0, 0.05f);
}

TEST_F(sceneTools, measureSpeedAtAnyPace) {
    atAllRates([&] {
        const auto cart = build(
                R"({ "TransformTranslate": { "translation": [0, 0, 2] }, "TransformVelocity": { "velocityLbc": { "loadBalancerType": "XtimesPerSecond", "valueX": 50 } } })");
        seconds(3);
        float least = 9;
        for (int i = 0; i < 200; ++i) frames(1), least = std::min(least, cart->get<Gameplay::TransformVelocity>()->Velocity().z);
        EXPECT_NEAR(least, 2, 0.1f);
    });
}

TEST_F(sceneTools, areSeenWhenTheirOriginalIsNot) {
    build(R"({ "camera": {}, "localPosition": [0, 0, -50] })");
    const auto tree = build(
            R"({ "name": "tree", "LodHandler": { "gosToSwitch": "levels", "automaticallySetRangeBasedOnSize": false, "range": 20 }, "children": [
        { "name": "levels", "children": [ { "name": "fine", "meshRenderer": { "mesh": "box 1 1 1" } }, { "name": "coarse", "meshRenderer": { "mesh": "box 1 1 1" } } ] } ] })");
    frames(1);
    ASSERT_TRUE(tree->get<Rendering::LodHandler>()->Culled());
    const auto copy = world().copy(tree, vector3{0, 0, -49.9f});
    seconds(2);
    const sceneObject& fine = copy->transform.child(0)->child(0)->object();
    EXPECT_TRUE(fine.isActiveInScene());
    EXPECT_TRUE(fine.get<meshRenderer>()->isEnabled());
    copy->transform.setPosition({0, 0, -48});
    seconds(2);
    const sceneObject& coarse = copy->transform.child(0)->child(1)->object();
    EXPECT_TRUE(!fine.isActiveInScene() && coarse.isActiveInScene() && coarse.get<meshRenderer>()->isEnabled());
}

TEST_F(sceneTools, keepTheirSizeInAView) {
    build(R"({ "name": "body", "localScale": [2, 2, 2], "SceneObjectViewHandler": { "viewSceneObjects": ["shell"] }, "children": [ { "name": "shell", "localPosition": [0, 1, 0] } ] })");
    const auto shell = world().find("body/shell");
    const vector3 place = shell->transform.position();
    frames(2);
    EXPECT_NEAR(shell->transform.worldScale().y, 2, 0.01f);
    EXPECT_NEAR(shell->transform.position().y, place.y, 0.01f);
}

TEST_F(sceneTools, keepTheRangeThatTheyAreGiven) {
    eye({0, 0, -30});
    const auto crate = build(R"({ "meshRenderer": { "mesh": "box 1 1 1" }, "LodHandler": { "range": 50 } })");
    frames(1);
    EXPECT_TRUE(crate->get<meshRenderer>()->isEnabled());
}

TEST_F(sceneTools, hideTheWordsOnThingsAndShowNothingThatIsOff) {
    const auto near = eye({0, 0, -3});
    const auto sign = build(
            R"({ "name": "post", "meshRenderer": { "mesh": "box 1 1 1" }, "LodHandler": { "automaticallySetRangeBasedOnSize": false, "range": 20 }, "children": [
        { "name": "words", "worldText": { "text": "Inn" } }, { "name": "lamp", "meshRenderer": { "enabled": false, "mesh": "sphere 0.1" } } ] })");
    const auto shown = [&] {
        std::string all;
        for (const auto& part : sign->allBelow<renderer>())
            if (part->isEnabled()) all += part->object().name + ";";
        return all;
    };
    frames(1);
    EXPECT_EQ(shown(), "post;words;");
    for (const auto& [away, all] : {std::pair{50.f, ""}, {3.f, "post;words;"}}) {
        near->setPosition({0, 0, -away});
        seconds(2);
        EXPECT_EQ(shown(), all) << away;
    }
}
