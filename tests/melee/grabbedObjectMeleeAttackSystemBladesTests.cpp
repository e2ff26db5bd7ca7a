#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "platform/animation/animator.h"
#include "platform/scene/loading.h"
#include "tests/character/testCharacter.h"
#include "tests/support/hurtable.h"

/// The game's own blades, in the hands of a whole body.
class forgedBlades : public characterScene {};

TEST_F(forgedBlades, eachBlowIsSeenAndMeetsWhoStandsBeforeIt) {
    makeBox({0, -0.5f, 0}, {40, 1, 40});
    for (const std::string name : {"sword", "axe"}) {
        const auto body = build(
                R"({ "template": "characterBody", "playerController": { "usedByAI": true }, "ragdollActivator": { "usedByAI": true } })");
        const auto blade = build(R"({ "template": "blades/)" + name + R"(", "localPosition": [0.5, 0.5, 0] })")
                                   ->get<grabPhysicalObjectMeleeAttackSystem>();
        seconds(0.3f);
        body->get<grabObjects>()->grabPhysicalObjectExternally(&blade->object());
        seconds(0.7f);
        const auto fighter = body->get<grabbedObjectMeleeAttackSystem>();
        ASSERT_TRUE(fighter->carryingObject) << name;
        for (const auto& blow : blade->attackInfoList) {
            SCOPED_TRACE(name + ", " + blow->Name);
            const auto foe =
                    makeBox(body->transform.position() + body->transform.forward() * 1.3f + vector3{0, 0.9f, 0}, {0.5f, 1.8f, 0.3f});
            const auto hurt = foe->add<hurtable>();
            fighter->activateGrabbedObjectMeleeAttack("");
            seconds(0.25f);
            EXPECT_TRUE(body->get<animator>()->isInState(blow->customActionName, 0));
            seconds(blow->duration());
            EXPECT_FALSE(fighter->attackInProcess);
            EXPECT_EQ(hurt->hits, 1);
            world().destroy(foe);
            seconds(0.1f);  // longer, and the blows would begin anew
        }
        world().destroy(body);
        seconds(0.1f);
    }
}

TEST_F(forgedBlades, leaveNothingOfTheirSparksBehind) {
    const auto sparks = world().copy(templateNamed("blades/sparks"));
    sparks->setActive(true);
    seconds(1);
    EXPECT_FALSE(sparks);
}
