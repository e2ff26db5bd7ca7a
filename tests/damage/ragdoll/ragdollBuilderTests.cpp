#include "damage/ragdoll/ragdollBuilder.h"
#include "platform/animation/animator.h"
#include "platform/physics/boxCollider.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/characterJoint.h"
#include "platform/physics/rigidBody.h"
#include "platform/physics/sphereCollider.h"
#include "tests/support/testScene.h"

class limpBody : public testScene {
protected:
    ref<ragdollBuilder> drop(const std::string& where = "") {
        return build(R"({ "template": "figure", "name": "limp", "animator": { "enabled": false }, "ragdollBuilder": { "animator": "." })"
                + where + " }")
                ->get<ragdollBuilder>();
    }

    /// How far a bone has come off the one that it hangs on.
    static float gap(const ragdollBuilder& r) {
        float most = 0;
        for (const auto& b : r.bones)
            if (b->parent) {
                const auto& rest = b->joint->restPose;  // the parent as the bone sees it
                const vector3 anchor = inverse(rest.orientation) * -rest.position;
                most = std::max(most, distance(b->parent->position() + b->parent->rotation() * anchor, b->boneTransform->position()));
            }
        return most;
    }
};

TEST_F(limpBody, hasTheShapesMassesAndJointsOfABody) {
    const auto r = drop();
    ASSERT_EQ(r->bones.size(), 11u);
    float mass = 0;
    for (const auto& b : r->bones) {
        mass += b->boneRigidbody->mass;
        EXPECT_EQ(b->mass, b->boneRigidbody->mass);
        EXPECT_EQ(bool(b->joint), b->name != "pelvis");
    }
    EXPECT_NEAR(mass, 70, 0.01f);
    const auto knee = r->getBoneParent("left knee");
    EXPECT_EQ(knee->parent, r->leftHips);
    EXPECT_EQ(knee->joint->connectedBody, r->leftHips->object().get<rigidBody>());
    EXPECT_EQ(knee->joint->lowTwistLimit, -80);
    const auto thigh = r->leftHips->object().get<capsuleCollider>();
    EXPECT_NEAR(thigh->height, 0.43f, 0.001f);
    EXPECT_NEAR(thigh->radius, 0.086f, 0.001f);
    EXPECT_NEAR(r->head->object().get<sphereCollider>()->center().y, 0.095f, 0.001f);
    const auto pelvis = r->pelvis->object().get<boxCollider>(), chest = r->middleSpine->object().get<boxCollider>();
    EXPECT_NEAR(pelvis->box().high().y, chest->box().low().y, 0.001f);
    EXPECT_TRUE(r->createRagdoll());  // again: one set, not two
    EXPECT_EQ(r->pelvis->object().all<rigidBody>().size(), 1u);
}

TEST_F(limpBody, hasWhatASceneSaysOfATemplate) {
    const auto r = build(
            R"({ "name": "ogre", "template": "characterBody", "playerController": { "usedByAI": true }, "ragdollBuilder": { "totalMass": 200, "upperArmsScale": 0.5 } })")
                           ->get<ragdollBuilder>();
    EXPECT_NEAR(r->head->object().get<rigidBody>()->mass, 20, 0.01f);
    EXPECT_NEAR(r->leftArm->object().get<capsuleCollider>()->radius, 0.145f, 0.001f);
    EXPECT_EQ(r->pelvis->object().all<rigidBody>().size(), 1u);
}

TEST_F(limpBody, isNotBuiltWithoutAllItsBones) {
    expectLog("WARNING: not all bones necessary");
    const auto r =
            build(R"({ "name": "stump", "animator": {}, "ragdollBuilder": { "animator": "." }, "children": [ { "name": "hips" } ] })")
                    ->get<ragdollBuilder>();
    EXPECT_TRUE(r->bonesTransforms.empty() && r->bones.empty() && !r->ragdollAdded);
}

TEST_F(limpBody, fallsHoldsTogetherAndComesToRest) {
    struct {
        const char *what, *place, *around;
    } cases[] = {{"upright", R"(, "localPosition": [0, 3, 0])", ""},
            {"head first", R"(, "localPosition": [0, 4, 0], "localRotation": [170, 20, 0])", ""},
            {"on its side", R"(, "localPosition": [0, 3, 0], "localRotation": [0, 0, 90])", ""},
            {"beside a wall", R"(, "localPosition": [0, 3, 0])",
                    R"(, { "name": "wall", "localPosition": [0, 2, 0.7], "boxCollider": { "size": [10, 4, 1] } })"},
            {"onto stairs", R"(, "localPosition": [0, 4, 0])",
                    R"(, { "name": "step", "localPosition": [0, 0.2, 0], "boxCollider": { "size": [4, 0.4, 1] } },
            { "name": "step", "localPosition": [0, 0.4, 1], "boxCollider": { "size": [4, 0.8, 1] } }, { "name": "step", "localPosition": [0, 0.6, 2], "boxCollider": { "size": [4, 1.2, 1] } })"}};

    for (const auto& c : cases) {
        build(std::string(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [40, 1, 40] } })") + c.around
                + "]");
        const auto r = drop(c.place);
        float most = 0, asleep = 0;
        for (int i = 0; i < 400 && !asleep; ++i) {
            frames(1);
            most = std::max(most, gap(*r));
            if (std::all_of(r->bones.begin(), r->bones.end(), [](const auto& b) { return b->boneRigidbody->isAsleep(); }))
                asleep = static_cast<float>(i) * step;
        }
        EXPECT_LT(most, 0.05f) << c.what;
        EXPECT_GT(asleep, 0) << c.what;
        EXPECT_LT(r->pelvis->position().y, 1.5f) << c.what;
        EXPECT_GT(r->pelvis->position().y, 0.03f) << c.what;
        world().clear(true);
    }
}

/// Whatever its bones had before.
TEST_F(limpBody, aBuiltBodyHasNoSecondShapes) {
    const auto r = build(
            R"({ "template": "figure", "animator": { "enabled": false }, "ragdollBuilder": { "animator": "." }, "children": [ { "name": "hips", "children": [ { "name": "leftUpperLeg", "boxCollider": {} } ] } ] })")
                           ->get<ragdollBuilder>();
    ASSERT_TRUE(r->ragdollAdded);
    r->disableRagdollColliders();
    for (const auto& c : r->leftHips->object().all<collider>()) EXPECT_FALSE(c->isEnabled());
}
