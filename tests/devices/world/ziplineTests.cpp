#include "devices/world/zipline.h"
#include "character/locomotion/playerControllerHeld.h"
#include "core/playerComponentsManager.h"
#include "damage/health.h"
#include "damage/ragdoll/ragdollActivator.h"
#include "platform/physics/collider.h"
#include "tests/camera/viewTest.h"

/// Its handle hangs 2.2 metres over him, and goes 20 metres along z at 5 metres a second.
class ziplineTests : public viewTest {
protected:
    void make(const std::string& settings = "") {
        makePlayer();
        build(R"({ "name": "line", "localPosition": [0, 6, 1], "tag": "device", "boxCollider": { "isTrigger": true, "size": [3, 9, 3], "center": [0, -3, 0] }, "deviceStringAction": { "deviceAction": "Hold on", "showIcon": true },
            "electronicDevice": { "useOnlyForTrigger": true, "sendCurrentPlayerOnEvent": true, "setCurrentPlayerEvent": [ { "call": "setCurrentPlayer" } ], "functionToUseDevice": [ { "call": "activateZipLine" } ] },
            "zipline": { "speed": 5, "minSpeed": 1, "maxSpeed": 20, "initialPosition": "from", "finalPosition": "to", "movingTransform": "handle", "middleLine": "from", "middleLinePivot": "cable",
                "IKZipline": { "bodyPosition": "handle/body", "IKGoals": [ { "limb": "rightHand", "position": "handle/hand" } ] })"
                + settings + R"( },
            "children": [ { "name": "from" }, { "name": "to", "localPosition": [0, 0, 20] }, { "name": "cable" }, { "name": "handle", "children": [ { "name": "body", "localPosition": [0, -2.2, 0] }, { "name": "hand", "localPosition": [0.2, 0, 0] } ] } ] })");
        line = world().find("line")->get<zipline>();
        seconds(0.4f);
    }

    void use() { hands.tap(keyCode::E), seconds(0.2f); }

    playerController& walker() { return *body().object().get<playerController>(); }

    vector3 handle() const { return line->movingTransform->position(); }

    void expectFree() {
        playerController& c = walker();
        EXPECT_FALSE(line->usingZipline || c.isUsingDevice() || c.getRigidbody()->isKinematic || c.isHeld(playerController::held::gravity)
                || c.isPlayerSetAsChildOfParent());
        EXPECT_FALSE(body().parent());
        EXPECT_TRUE(!c.mainCollider || !c.mainCollider->isTrigger);
    }

    ref<zipline> line;
};

TEST_F(ziplineTests, carriesHimToItsEndAndComesBack) {
    atAllRates([&] {
        make();
        use();
        ASSERT_TRUE(line->usingZipline);
        seconds(1.8f);
        EXPECT_NEAR(handle().z, 11, 0.6f);
        EXPECT_LT(distance(body().position(), handle() - vector3(0, 2.2f, 0)), 0.1f);
        seconds(2.2f);
        expectFree();
        EXPECT_NEAR(body().position().z, 21, 0.7f);
        seconds(4.3f);
        EXPECT_NEAR(handle().z, 1, 0.15f);
        EXPECT_TRUE(line->trigger->isEnabled());
        EXPECT_NEAR(body().position().y, 0, 0.1f);
    });
}

TEST_F(ziplineTests, goesFasterAsHeLikes) {
    atAllRates([&] {
        make();
        use();
        hold({keyCode::W}, 0.693f);
        EXPECT_NEAR(line->speed, 10, 0.8f);
        hold({keyCode::S}, 0.693f);
        EXPECT_NEAR(line->speed, 5, 0.8f);
    });
}

TEST_F(ziplineTests, whoLetsGoIsThrownAheadAndWhoIsPulledOffFalls) {
    struct {
        const char* what;
        bool thrown;
        std::function<void()> happens;
    } const cases[] = {{"lets go", true, [&] { hands.tap(keyCode::E); }},
            {"falls", false, [&] { body().object().get<ragdollActivator>()->pushCharacterWithoutForce(); }},
            {"is led by the game", false,
                    [&] { walker().setUsedByAIState(true), body().object().get<usingDevicesSystem>()->setUsedByAIState(true); }},
            {"the line is off", false, [&] { line->object().setActive(false); }},
            {"the handle is gone", false, [&] { world().destroy(&line->movingTransform->object()); }},
            {"the handle is gone at once", false, [&] { world().destroyNow(&line->movingTransform->object()); }},
            {"it is cut", false, [&] { line->setZiplineConnectedState(false); }}};

    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        make();
        use();
        seconds(1);
        ASSERT_TRUE(line->usingZipline);
        c.happens();
        frames(4);
        expectFree();
        const float speed = walker().getRigidbody()->velocity().z;
        if (c.thrown) EXPECT_GT(speed, 1);
        else EXPECT_LT(speed, 1);
        seconds(9);
        EXPECT_NEAR(body().position().y, 0, 0.2f);
        world().clear(true);
    }
}

TEST_F(ziplineTests, takesNobodyAlongWhoReachesForItAsItVanishes) {
    make();
    line->object().setActive(false);
    use();
    EXPECT_TRUE(body().object().isActiveInScene());
}

TEST_F(ziplineTests, aNewCableGrowsBeforeItIsWhole) {
    atAllRates([&] {
        make(R"(, "ziplineConnected": false, "extraDistance": 0.1)");
        use();
        EXPECT_FALSE(line->usingZipline);
        line->setZiplineConnectedState(true);
        seconds(2);
        EXPECT_NEAR(line->middleLinePivot->localScale().z, 11, 0.4f);
        seconds(2.5f);
        EXPECT_NEAR(line->middleLinePivot->localScale().z, 22.5f, 0.001f);
        use();
        EXPECT_TRUE(line->usingZipline);
    });
}

TEST_F(ziplineTests, withoutLimitsKeepsItsSpeed) {
    make();
    line->minSpeed = line->maxSpeed = 0;
    const float from = handle().z;
    use();
    ASSERT_TRUE(line->usingZipline);
    seconds(1);
    EXPECT_GT(handle().z, from + 4);
}

TEST_F(ziplineTests, itsHandleHangsUprightAlongIt) {
    for (const vector3 turn : {vector3(), {90, 0, 0}, {0, 0, 180}}) {
        SCOPED_TRACE(testing::PrintToString(std::pair(turn.x, turn.z)));
        const auto cable = build(R"({ "zipline": { "initialPosition": "from", "finalPosition": "to", "movingTransform": "handle" },
            "children": [ { "name": "from" }, { "name": "to", "localPosition": [20, -7, 0] }, { "name": "handle", "localRotation": [19, 0, 0] } ] })");
        cable->transform.setEulerAngles(turn), frames(1);
        const transform& handle = *cable->get<zipline>()->movingTransform;
        EXPECT_GT(dot(handle.forward(), cable->transform.right()), 0.9f);
        EXPECT_NEAR(dot(handle.right(), cable->transform.up()), 0, 0.01f) << "he does not lean to a side";
    }
}
