#include "npc/brain/findObjectivesSystem.h"
#include "npc/combat/AIFireWeaponsSystemBrain.h"
#include "platform/scene/loading.h"
#include "tests/support/witness.h"
#include "weapons/firing/playerWeaponSystem.h"
#include "weapons/manager/playerWeaponsManager.h"

/// A whole guard with a rifle, and a player who stands still.
class guardInterrupted : public testScene {
protected:
    void meet(const std::string& settings = "") {
        loadScene(findOrListScene("playground"));
        seconds(0.3f);
        const auto guard = build(
                R"({ "name": "guard", "template": "npc/withRifle", "localRotation": [0, 180, 0], "children": [ { "name": "body", "witness": {}, "AIFireWeaponsSystemBrain": { )"
                + settings + " } } ] }");
        guard->transform.setPosition(world().find("players/Player 1/body")->transform.position() + vector3{0, 0, 6});
        const sceneObject& body = guard->transform.find("body")->object();
        brain = body.get<findObjectivesSystem>();
        fighter = body.get<AIFireWeaponsSystemBrain>();
        arms = body.get<playerWeaponsManager>();
    }

    template <class F>
    void waitFor(F state) {
        for (int i = 0; i < 600 && !state(); ++i) frames(1);
        ASSERT_TRUE(state());
    }

    ref<findObjectivesSystem> brain;
    ref<AIFireWeaponsSystemBrain> fighter;
    ref<playerWeaponsManager> arms;
};

TEST_F(guardInterrupted, asHeRaisesHisWeaponHeLowersIt) {
    meet(R"("keepWeaponsIfNotTargetsToAttack": false)");
    waitFor([&] { return arms->aimWhenItIsReady; });
    brain->pauseAction(true);
    seconds(2);
    EXPECT_FALSE(arms->isAimingWeapons());
}

TEST_F(guardInterrupted, whoHasARifleThatIsLoadedByHandLoadsIt) {
    meet();
    waitFor([&] { return arms->isAimingWeapons(); });
    weaponInfo& rifle = arms->currentWeaponSystem->weaponSettings;
    rifle.autoReloadWhenClipEmpty = false;
    rifle.clipSize = 0;
    waitFor([&] { return rifle.clipSize > 0; });
}

TEST_F(guardInterrupted, switchedOffHeNeitherAimsNorStepsAside) {
    for (const bool walks : {false, true}) {
        SCOPED_TRACE(walks);
        meet(R"("randomWalkWaitTime": [1, 1], "randomWalkDuration": [1, 1])");
        waitFor([&] { return walks ? fighter->walkActive : arms->isAimingWeapons(); });
        fighter->setWeaponsSystemActiveState(false);
        seconds(2);
        EXPECT_FALSE(arms->isAimingWeapons());
        EXPECT_FALSE(brain->randomWalkPositionActive);
        world().clear(true);
    }
}

TEST_F(guardInterrupted, eachTimeHeLosesHisWeaponTheSceneHearsOfIt) {
    meet(R"("useEventsOnNoWeaponsAvailable": true, "eventOnNoWeaponsAvailable": [ { "call": "hearNothing" } ])");
    const auto ears = brain->object().get<witness>();
    for (int i = 0; i < 2; ++i) {
        waitFor([&] { return arms->isUsingWeapons(); });
        seconds(1);
        brain->dropWeapon();
        seconds(1);
        EXPECT_EQ(ears->take(), "-") << i;
    }
}
