#include "ai/character/CharacterAnimation.h"
#include "ai/character/CharacterSpawner.h"
#include "ai/character/characterProviders.h"
#include "ai/character/examples.h"
#include "ai/graph/Ai.h"
#include "platform/animation/animationClip.h"
#include "platform/animation/animator.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/deeds.h"
#include "tests/support/mindScene.h"

using namespace PlixVorhalAI;

class bodyParts : public mindScene {};

TEST_F(bodyParts, pushEachOtherAndComeToRest) {
    floor(R"(, { "name": "dollTemplate", "active": false, "rigidBody": {}, "sphereCollider": { "radius": 0.2 }, "children": [ { "name": "arm", "localPosition": [0.6, 0, 0],
        "rigidBody": {}, "sphereCollider": { "radius": 0.2 } },
        { "name": "leg", "localPosition": [0, 0, 2], "rigidBody": {}, "sphereCollider": { "radius": 0.2 } } ], "DisableRigidbodiesOnSleep": { "forceDisableAfter": 3,
            "removeRigidbody": true } })");
    const auto living = world().create("living");
    living->transform.setPosition({0, 1, 0});
    RagdollCreator creator;
    creator.ragdollTemplate = world().find("dollTemplate");
    creator.sourceRoot = &living->transform;
    const auto doll = creator.Create({0, 0, 1});
    ASSERT_TRUE(doll && doll->isActive());
    creator.ApplyPointForce({12, 0, 0}, doll->transform.position(), 1);
    frames(1);
    const auto speed = [&](const char* part) { return doll->transform.find(part)->object().get<rigidBody>()->velocity(); };
    const float near = speed(".").x, arm = speed("arm").x, far = speed("leg").x;
    EXPECT_NEAR(near + arm + far, 12, 0.2f) << "the whole push, shared";
    EXPECT_NEAR(near / far, 10, 0.3f);
    EXPECT_NEAR(near / arm, 1 / 0.46f, 0.1f);
    EXPECT_NEAR(speed("arm").z, 1, 0.1f) << "and what he had";
    seconds(3.2f);
    EXPECT_FALSE(doll->getBelow<rigidBody>() || doll->get<DisableRigidbodiesOnSleep>());
}

TEST_F(bodyParts, mirrorClipsThatAreMissing) {
    MovementAnimations clips;
    clips.walkingLeftAnimation = std::make_shared<ClipConfig>(assetNamed<animationClip>("walkRight"), 1.5f);
    const auto all = clips.GetMovementAnimations();
    ASSERT_EQ(all.size(), 6u);
    EXPECT_TRUE(all[3]->mirror && all[3]->animSpeed == 1.5f && all[3]->clip == all[4]->clip && !all[4]->mirror);
    EXPECT_NE(clips.Copy().walkingLeftAnimation, clips.walkingLeftAnimation);
    EXPECT_TRUE(clips.Copy().idleAnimation);
    const auto custom = world().create("custom")->add<CustomCharacterAnimation>();
    EXPECT_THROW(custom->PlayAttackAnim(), std::logic_error);
}

TEST_F(bodyParts, areFollowedByCamerasAndEyes) {
    floor(R"(, { "name": "spawner", "localPosition": [4, 0, 0], "CharacterSpawner": { "characterTemplate": "template:graphs/character", "spawnCount": 2, "layerMask": ["Default"],
        "radius": 3 } },
        { "name": "middle", "SetPositionToAverage": { "transformToSetPosition": "." }, "AddSpawnedCharsToCalcAvgPos": { "spawners": ["scene:spawner"], "positionToAverage": "." } },
        { "name": "eye", "localPosition": [0, 5, -5], "PlixVorhalAI::Examples::LookAt": { "transformToLookAt": "scene:middle" } })");
    frames(5);
    const auto all = world().all<Character>();
    ASSERT_EQ(all.size(), 2u);
    const auto middle = world().find("middle"), eye = world().find("eye");
    EXPECT_NEAR(distance(middle->transform.position(), (all[0]->object().transform.position() + all[1]->object().transform.position()) / 2),
            0, 0.05f);
    EXPECT_LT(angleBetween(eye->transform.forward(), middle->transform.position() - eye->transform.position()), 1);
    const auto shows = all[0]->object().add<Content::Ai::TargetInfoAiDebugger>();
    frames(2);
    EXPECT_EQ(shows->DebuggedGraph(), mind(*all[0]).Ai()->MainAiGraph());
    EXPECT_FALSE(shows->ValidateData({}));
    const auto other = build(R"({ "template": "playground/minds/walker", "AiAgentGenericContext": null, "itsOwnContext": {} })");
    frames(2);
    EXPECT_TRUE(other->getBelow<Cognet::Ai>()->MainAiGraph()->Context() == other->get<itsOwnContext>())
            << "what his template named is gone";
}

TEST_F(bodyParts, keepTheirSizeWhenTheyFallLimp) {
    for (const float size : {0.5f, 1.f, 1.6f}) {
        const std::string s = toText(size);
        floor();
        auto& who = someone("who", {0, 0, 0},
                ", \"localScale\": [" + s + ", " + s + ", " + s
                        + R"(], "Character": { "useRagdoll": true, "ragdollCreator": { "ragdollTemplate": "template:graphs/limp" } })");
        seconds(0.5f);
        const ref<animator> limp = who.ragdollCreator.Ragdoll()->get<animator>();
        const auto thigh = [&] {
            return distance(limp->bone(bodyBone::leftUpperLeg)->position(), limp->bone(bodyBone::leftLowerLeg)->position());
        };
        who.Kill();
        const float before = thigh();
        seconds(2);
        EXPECT_NEAR(thigh(), before, before * 0.1f) << "of size " << s;
        world().clear(true);
    }
}
