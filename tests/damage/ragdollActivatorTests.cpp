#include "character/locomotion/playerController.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/physics/capsuleCollider.h"
#include "platform/physics/rigidBody.h"
#include "tests/support/testScene.h"

class fallenBody : public testScene {
protected:
    using states = ragdollActivator::healthState;
    void floor(const std::string& more = "") { build(R"([ { "name": "floor", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } })" + more + "]"); }
    ref<ragdollActivator> stand(const std::string& where = "", const std::string& how = "") {
        const auto o = build(R"({ "name": "victim", "template": "characterBody")" + where + R"(, "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true)" + how + " } }");
        seconds(0.5f);
        return o->get<ragdollActivator>();
    }
    static vector3 placeOf(const ref<ragdollActivator>& r) { return r->object().transform.position(); }
    static vector3 hipsOf(const ref<ragdollActivator>& r) { return r->getRootMotion()->position(); }
    static bool isInControl(const ref<ragdollActivator>& r) {
        const auto& c = *r->playerControllerManager;
        return r->canMove && c.canMove && !c.isDead && c.canRagdollMove && c.isMainColliderEnabled() && r->mainAnimator->isEnabled();
    }
    /// Until it is in control again; how long that took.
    float wait(const ref<ragdollActivator>& r, float most = 20) {
        float time = 0;
        for (; time < most && !isInControl(r); time += 0.1f) seconds(0.1f);
        return time;
    }
};

TEST_F(fallenBody, fallsLiesAndStandsUpWhereItLay) {
    atAllRates([&] {
        floor();
        const auto r = stand();
        ASSERT_TRUE(isInControl(r));
        const auto feet = r->leftFootTransform->localPosition();
        r->pushCharacter({0, 0, 1});
        EXPECT_EQ(r->playerState, states::fallen);
        EXPECT_FALSE(isInControl(r));
        seconds(1.5f);
        EXPECT_LT(hipsOf(r).y, 0.4f);
        EXPECT_LT(distance(hipsOf(r), placeOf(r)), 0.1f);
        const vector3 lay = hipsOf(r);
        const float took = wait(r);
        EXPECT_GT(took, 1.5f);
        EXPECT_LT(took, 6);
        EXPECT_NEAR(placeOf(r).y, 0, 0.05f);
        EXPECT_LT(distance(placeOf(r), {lay.x, 0, lay.z}), 0.4f);
        seconds(1);
        EXPECT_NEAR(hipsOf(r).y, 0.95f, 0.07f);
        EXPECT_LT(distance(feet, r->leftFootTransform->localPosition()), 0.001f);
        for (const auto& b : r->getBodyRigidbodyList()) EXPECT_FALSE(b->isEnabled());
        for (const auto& c : r->getBodyColliderList()) EXPECT_FALSE(c->isEnabled());
    });
}
TEST_F(fallenBody, diesLimpAndRisesOnlyWhenCalled) {
    floor();
    const auto r = stand();
    r->die(hipsOf(r));
    EXPECT_EQ(r->playerState, states::dead);
    seconds(15);
    EXPECT_EQ(r->playerState, states::dead);
    EXPECT_TRUE(r->isRagdollActive());
    r->getUp();
    wait(r);
    EXPECT_TRUE(isInControl(r));
    r->damageToFall();
    seconds(1);
    r->quickGetUp();
    EXPECT_TRUE(isInControl(r));
    seconds(0.5f);
    EXPECT_NEAR(placeOf(r).y, 0, 0.05f);
    EXPECT_NEAR(hipsOf(r).y, 0.95f, 0.07f);
}
