#include "tests/character/playedCourse.h"
#include "character/traversal/climbLedgeSystem.h"
#include "platform/animation/animator.h"
using enum keyCode;

/// A player who jumps at a block and hangs on its edge.
class ledgeHands : public playedCourse {
protected:
    /// `data` places the block as seen from the player's feet, who looks along −z; its front is its z.
    void hangOn(const std::string& data, float framesPerSecond = 60) {
        beginOnPlain(framesPerSecond);
        block = build(data);
        block->transform.setPosition(block->transform.position() + body().position());
        hold({W}, 0.4f);
        hold({W, Space}, 0.1f);
        hold({W}, 0.4f);
        play(0.8f);
        ASSERT_TRUE(ledges().climbingLedge);
    }

    climbLedgeSystem& ledges() const { return *body().object().get<climbLedgeSystem>(); }

    const transform& bone(bodyBone b) const { return *player().animator->bone(b); }

    /// In the middle of the block, a radius says that it is round.
    float fromFront(vector3 p) const {
        const vector3 l = block->transform.pointToLocal(p);
        return radius > 0 ? length(vector2(l.x, l.z)) - radius : std::fabs(l.z) - depth;
    }

    float fromEdge(vector3 p) const { return length(vector2(fromFront(p), block->transform.pointToLocal(p).y - top)); }

    /// The palm, from the wrist to where the fingers begin.
    float handFromEdge(bodyBone wrist, bodyBone fingers) const {
        float nearest = 1;
        for (float t = 0; t <= 1; t += 0.1f)
            nearest = std::min(nearest, fromEdge(lerp(bone(wrist).position(), bone(fingers).position(), t)));
        return nearest;
    }

    void expectToTouch() const {
        using enum bodyBone;
        EXPECT_LT(handFromEdge(leftHand, leftFingers), 0.03f);
        EXPECT_LT(handFromEdge(rightHand, rightFingers), 0.03f);
        for (const bodyBone toes : {leftToes, rightToes}) EXPECT_NEAR(fromFront(bone(toes).position()), 0.02f, 0.03f);
    }

    ref<sceneObject> block;
    float top = 1.3f, depth = 1, radius = 0;  // of the block, from its middle
};

TEST_F(ledgeHands, holdEdgesOfAllKindsAndFeetTheWall) {
    static constexpr const char* cases[] = {R"({ "localPosition": [0, 1.3, -2], "boxCollider": { "size": [4, 2.6, 2] } })",
            R"({ "localPosition": [0, 1.1, -2], "localRotation": [0, 25, 0], "boxCollider": { "size": [6, 2.6, 2] } })",
            R"({ "localPosition": [0, 1.2, -2], "localRotation": [0, 0, 15], "boxCollider": { "size": [6, 2.6, 2] } })",
            R"({ "localPosition": [0, 1.2, -2], "localRotation": [0, -30, -12], "boxCollider": { "size": [6, 2.6, 2] } })",
            R"({ "localPosition": [0, 1.2, -2], "localRotation": [8, 0, 0], "boxCollider": { "size": [6, 2.6, 2] } })",
            R"({ "localPosition": [-1.85, 1.3, -2], "boxCollider": { "size": [4, 2.6, 2] } })"};  // one hand near its end
    for (const char* data : cases) {
        SCOPED_TRACE(data);
        hangOn(data);
        expectToTouch();
    }
    radius = 1;
    SCOPED_TRACE("round");
    hangOn(R"({ "localPosition": [0, 1.3, -2], "meshRenderer": { "mesh": "cylinder 1 2.6" }, "meshCollider": {} })");
    expectToTouch();
}

TEST_F(ledgeHands, lieFlatOnABareWall) {
    using enum bodyBone;
    beginOnPlain();
    block = build(R"({ "boxCollider": { "size": [4, 12, 2] } })");
    block->transform.setPosition(body().position() + vector3{0, 0, -2});
    hold({W}, 0.4f);
    hold({W, Space}, 0.3f);
    tap(E);
    play(1);
    ASSERT_TRUE(ledges().grabbingSurface);
    for (const bodyBone b : {leftHand, rightHand, leftFingers, rightFingers, leftToes, rightToes})
        EXPECT_NEAR(fromFront(bone(b).position()), 0.02f, 0.01f);
}

TEST_F(ledgeHands, keepTheEdgeWhileTheBodyComesUpOverIt) {
    using enum bodyBone;
    for (const float rate : {30.f, 60.f, 144.f}) {
        SCOPED_TRACE(rate);
        hangOn(R"({ "localPosition": [0, 1.3, -2], "boxCollider": { "size": [4, 2.6, 2] } })", rate);
        ledges().startClimbLedgeAction();
        for (float height = bone(hips).position().y - 0.05f, t = 0; t < 1.1f; t += 0.1f) {
            play(0.1f);
            EXPECT_LT(handFromEdge(rightHand, rightFingers), 0.03f) << t;
            EXPECT_GT(bone(hips).position().y, height) << t;
            height = bone(hips).position().y - 0.02f;
        }
        play(2);
        EXPECT_NEAR(gone().y, 2.6f, 0.02f);
    }
}

TEST_F(ledgeHands, rideOnMovingEdges) {
    for (const float rate : {30.f, 60.f, 144.f}) {
        SCOPED_TRACE(rate);
        hangOn(R"({ "localPosition": [0, 1.3, -2], "boxCollider": { "size": [8, 2.6, 2] }, "rigidBody": { "isKinematic": true }, "moveObject": { "speed": 1.5, "moveAmount": 1.5, "direction": [1, 0.2, 0] } })",
                rate);
        float least = 9, most = -9;
        for (int i = 0; i < 20; ++i) {
            play(0.15f);
            expectToTouch();
            least = std::min(least, gone().x);
            most = std::max(most, gone().x);
        }
        EXPECT_GT(most - least, 1);
    }
}
