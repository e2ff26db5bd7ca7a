#include "character/ik/upperBodyRotationSystem.h"
#include "core/buildPlayer.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grab/grabPhysicalObjectSystem.h"
#include "platform/animation/animator.h"
#include "tests/support/testScene.h"
#include "weapons/manager/playerWeaponsManager.h"

class builtBones : public testScene {};

TEST_F(builtBones, fightsAimsAndCarriesWithItsNewBody) {
    const auto o = build(
            R"({ "name": "guard", "template": "characterBody", "animator": { "posedUnseen": true }, "playerController": { "usedByAI": true },
        "buildPlayer": { "isAI": true, "ignoreSettings": true, "currentCharacterModel": "gravityCenter/COM/model", "newCharacterModel": "stranger" },
        "children": [ { "name": "stranger", "template": "figure" } ] })");
    frames(2);
    const auto on = [&](const ref<transform>& part, bodyBone bone) { return part && part->isSameOrBelow(o->get<animator>()->bone(bone)); };
    const auto& limbs = o->get<closeCombatSystem>()->combatLimbList;
    ASSERT_EQ(limbs.size(), 4u);
    EXPECT_TRUE(limbs[0]->limb && on(&limbs[0]->limb->transform, bodyBone::leftHand)) << "no fist";
    EXPECT_TRUE(on(o->get<upperBodyRotationSystem>()->chestTransform, bodyBone::chest)) << "it does not bend toward its aim";
    EXPECT_TRUE(on(o->get<playerWeaponsManager>()->weaponsParent, bodyBone::chest)) << "no place for weapons";
    EXPECT_TRUE(on(o->get<grabObjects>()->placeToCarryPhysicalObjectsThirdPerson, bodyBone::chest)) << "no place for crates";
    const auto limp = o->getBelow<grabPhysicalObjectSystem>(true);
    EXPECT_TRUE(limp && on(&limp->objectToGrabParent->transform, bodyBone::hips)) << "nobody can carry it away";
}
