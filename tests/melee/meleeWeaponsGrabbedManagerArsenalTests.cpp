#include "inventory/inventoryManager.h"
#include "melee/closecombat/closeCombatSystem.h"
#include "melee/grab/grabObjects.h"
#include "melee/grabPhysicalObjectMeleeAttackSystem.h"
#include "melee/grabbedObjectMeleeAttackSystem.h"
#include "melee/meleeWeaponsGrabbedManager.h"
#include "platform/input/scriptedInput.h"
#include "platform/physics/boxCollider.h"
#include "tests/camera/viewTest.h"
#include "tests/character/testCharacter.h"
#include "weapons/manager/playerWeaponsManager.h"

/// Somebody who owns what he takes, and a few blades and shields.
class arsenals : public characterScene {
protected:
    void SetUp() override {
        characterScene::SetUp();
        makeBox({0, -0.5f, 0}, {40, 1, 40});
        const scene::callbackDeferral complete;
        makeCharacter();
        const ref<sceneObject> body = &character->object();
        hands = body->add<grabObjects>();
        hands->grabObjectsEnabled = true;
        hands->ableToGrabTags = {"box"};
        const auto hand = world().create("hand", body);
        hand->transform.setLocalPosition({0.3f, 1.2f, 0.4f});
        hands->placeToCarryPhysicalObjectsThirdPerson = hands->placeToCarryPhysicalObjectsFirstPerson = &hand->transform;
        fighter = body->add<grabbedObjectMeleeAttackSystem>();
        fighter->mainGrabObjects = hands;
        fighter->mainPlayerController = character;
        fighter->playerControllerSceneObject = body;
        arms = body->add<meleeWeaponsGrabbedManager>();
        fighter->mainMeleeWeaponsGrabbedManager = arms;
        fighter->grabbedWeaponInfoList = {std::make_shared<grabbedWeaponInfo>()};
        fighter->grabbedWeaponInfoList.front()->Name = "blade";
        fighter->grabbedWeaponInfoList.front()->weaponCanUseShield = true;
        arms->meleeWeaponsGrabbedManagerActive = arms->storeEachGrabbedWeapon = true;
        for (const std::string name : {"sword", "axe", "club"}) {
            const auto original = makeBlade(name);
            original->setActive(false);
            arms->addNewMeleeWeaponTemplate(original, name);
        }
    }

    ref<sceneObject> makeBlade(const std::string& name) {
        return build(R"({ "name": ")" + name
                + R"(", "tag": "box", "localPosition": [0, 0.1, 1], "rigidBody": { "mass": 2 }, "boxCollider": { "size": [0.1, 0.1, 0.6] },
            "grabPhysicalObjectSystem": { "layerForUsers": ["Ignore Raycast"], "useMeleeAttackSystem": true, "mainGrabPhysicalObjectMeleeAttackSystem": "." },
            "grabPhysicalObjectMeleeAttackSystem": { "weaponName": ")"
                + name
                + R"(", "weaponInfoName": "blade", "attackInfoList": [ { "attackDuration": 1 } ], "weaponMesh": "model", "mainGrabPhysicalObjectSystem": ".", "referencePositionToKeepObjectMesh": "onBack" },
            "children": [ { "name": "model" }, { "name": "onBack", "localPosition": [0, 0.3, -0.2] } ] })");
    }

    ref<sceneObject> inHand() const { return fighter->carryingObject ? hands->getGrabbedObject() : nullptr; }

    std::string nameInHand() const { return inHand() ? inHand()->get<grabPhysicalObjectMeleeAttackSystem>()->weaponName : "nothing"; }

    /// One at most is current, awake and without a likeness on the body; all others are away.
    void expectOrder() {
        for (const auto& its : arms->meleeWeaponGrabbedInfoList) {
            SCOPED_TRACE(its->Name);
            EXPECT_EQ(its->isCurrentWeapon, its->Name == nameInHand());
            if (its->weaponStored) EXPECT_EQ(its->weaponStored->isActive(), its->isCurrentWeapon);
            if (its->weaponMesh) EXPECT_EQ(its->weaponMesh->isActive(), !its->isCurrentWeapon);
        }
    }

    ref<grabObjects> hands;
    ref<grabbedObjectMeleeAttackSystem> fighter;
    ref<meleeWeaponsGrabbedManager> arms;
};

TEST_F(arsenals, whatIsTakenIsOwnedAndWornUntilItIsDrawnAgain) {
    for (const std::string name : {"sword", "axe", "club"}) {
        arms->checkToKeepWeapon();  // the hand must be free
        hands->grabPhysicalObjectExternally(makeBlade(name));
        EXPECT_EQ(nameInHand(), name);
    }
    ASSERT_EQ(arms->meleeWeaponGrabbedInfoList.size(), 3u);
    for (const int key : {1, 2, 1, 0, 7, -1, 0}) arms->checkWeaponByNumber(key), expectOrder();  // within one frame
    EXPECT_EQ(nameInHand(), "sword");
    arms->drawOrKeepMeleeWeapon(true);
    EXPECT_EQ(nameInHand(), "nothing");
    expectOrder();
    const auto likeness = arms->getCurrentWeaponMeshByName("sword");
    ASSERT_TRUE(likeness);
    EXPECT_LT(distance(likeness->transform.localPosition(), {0, 0.3f, -0.2f}), 0.001f);
    arms->drawOrKeepMeleeWeapon(true);
    EXPECT_EQ(nameInHand(), "sword");
    seconds(1);
    fighter->activateGrabbedObjectMeleeAttack("");  // struck down as he strikes
    EXPECT_TRUE(fighter->attackInProcess);
    hands->checkToDropObjectIfNotPhysicalWeaponElseKeepWeapon();
    EXPECT_EQ(nameInHand(), "nothing");
    expectOrder();
    arms->checkWeaponByNumber(0);
    seconds(1);
    hands->dropObject();  // for good
    EXPECT_EQ(arms->meleeWeaponGrabbedInfoList.size(), 2u);
    expectOrder();
}

TEST_F(arsenals, aSecondOneOfAKindReplacesTheFirst) {
    for (const bool onlyOne : {false, true}) {
        arms->storeOnlyOneWeapon = onlyOne;
        const auto first = makeBlade("sword"), second = makeBlade(onlyOne ? "axe" : "sword");
        hands->grabPhysicalObjectExternally(first);
        arms->checkToKeepWeapon();
        hands->grabPhysicalObjectExternally(second);
        EXPECT_EQ(inHand(), second);
        EXPECT_EQ(arms->meleeWeaponGrabbedInfoList.size(), 1u);
        ASSERT_TRUE(first && first->isActive());  // it lies before him
        EXPECT_LT(distance(first->transform.position(), position() + vector3{0, 1, 1}), 0.3f);
        hands->checkIfDropObject(second);
        seconds(1);  // they fall out of the way
    }
}

TEST_F(arsenals, aReplacedOneStaysOnHisSideOfAWall) {
    makeBox({0, 2, 0.8f}, {20, 4, 0.2f});
    const auto first = makeBlade("sword");
    hands->grabPhysicalObjectExternally(first);
    arms->checkToKeepWeapon();
    hands->grabPhysicalObjectExternally(makeBlade("sword"));
    EXPECT_LT(first->transform.position().z, 0.7f);
}

TEST_F(arsenals, drawWhatTheyLackFromTemplatesOnly) {
    EXPECT_FALSE(arms->checkMeleeWeaponToUse("spoon", false));
    EXPECT_FALSE(arms->checkMeleeWeaponToUse("axe", true));
    EXPECT_TRUE(arms->checkMeleeWeaponToUse("axe", false));
    EXPECT_EQ(nameInHand(), "axe");
    EXPECT_TRUE(arms->checkMeleeWeaponToUse("club", false));
    EXPECT_EQ(nameInHand(), "club");
    expectOrder();  // the axe hasn't been left on the ground
    arms->checkWeaponByNumber(0);
    EXPECT_TRUE(arms->equipMeleeWeapon("sword", false));  // the hand is full
    EXPECT_EQ(nameInHand(), "axe");
    arms->enableOrDisableMeleeWeaponsGrabbedManager(false);
    EXPECT_EQ(nameInHand(), "nothing");
    EXPECT_FALSE(arms->currentMeleeWeaponSheathedOrCarried);
    arms->enableOrDisableMeleeWeaponsGrabbedManager(true);
    EXPECT_EQ(nameInHand(), "axe");
    EXPECT_TRUE(arms->unEquipMeleeWeapon("axe", false));
    EXPECT_EQ(nameInHand(), "nothing");
    EXPECT_FALSE(arms->getWeaponGrabbedByName("axe"));
}

TEST_F(arsenals, oneShieldIsWorn) {
    fighter->shieldLeftHandMountPoint = &world().create("arm", &character->object())->transform;
    for (const std::string name : {"round", "tower"}) {
        const auto original = world().create(name);
        original->setActive(false);
        arms->addNewMeleeShieldTemplate(original, name);
    }
    EXPECT_FALSE(arms->setShieldActiveState(true, "lid"));
    EXPECT_FALSE(arms->currentShieldGrabbedInfo);
    EXPECT_TRUE(arms->checkMeleeWeaponToUse("axe", false));
    EXPECT_TRUE(arms->setShieldActiveState(true, "round"));
    const auto round = arms->currentShieldGrabbedInfo;
    EXPECT_TRUE(round->shieldStored->isActive() && fighter->shieldActive);
    EXPECT_LT(distance(round->shieldStored->transform.position(), position()), 3);  // not where it was made
    EXPECT_TRUE(arms->setShieldActiveState(true, "tower"));
    EXPECT_FALSE(round->isCurrentShield || round->shieldStored->isActive());
    EXPECT_EQ(fighter->currentShieldName, "tower");
    arms->unequipeShield("tower");
    EXPECT_FALSE(arms->currentShieldGrabbedInfo->isCurrentShield || fighter->carryingShield || fighter->shieldActive);
}

/// A blade that poison makes worse for two seconds.
TEST_F(arsenals, aBuffRunsOutInTheSheath) {
    const auto blade = build(
            R"({ "name": "sword", "grabPhysicalObjectMeleeAttackSystem": { "generalDamageTypeID": 1, "damageTypeAndReactionInfoList": [
        { "buffObjectName": "poison", "damageTypeID": 5, "useDamageTypeDuration": true, "damageTypeDuration": 2, "useEventToDeactivateDamageType": true, "eventToDeactivateDamageType": [ { "call": "setNewGeneralDamageTypeID", "with": 1 } ] },
        { "buffObjectName": "fire", "damageTypeID": 6 } ] } })")
                               ->get<grabPhysicalObjectMeleeAttackSystem>();
    EXPECT_FALSE(blade->setDamageTypeAndReactionInfo("honey"));
    EXPECT_EQ(blade->generalDamageTypeID, 1);
    EXPECT_TRUE(blade->setDamageTypeAndReactionInfo("poison"));
    seconds(1);
    EXPECT_EQ(blade->generalDamageTypeID, 5);
    blade->object().setActive(false);
    seconds(1.5f);
    blade->object().setActive(true);
    frames(2);
    EXPECT_EQ(blade->generalDamageTypeID, 1);
    blade->setDamageTypeAndReactionInfo("poison");
    blade->setDamageTypeAndReactionInfo("fire");
    seconds(2.5f);
    EXPECT_EQ(blade->generalDamageTypeID, 6);  // the time of the poison is not its own
}

class bladesOfPlayer : public viewTest {};

TEST_F(bladesOfPlayer, aThrownOneStaysWhereItLiesButDoesNotHangInTheAir) {
    makePlayer(R"({ "name": "wall", "localPosition": [0, 1.5, 6], "boxCollider": { "size": [20, 5, 1] } }, )");
    sceneObject& player = *rig->playerControllerSceneObject;
    const auto arms = player.get<meleeWeaponsGrabbedManager>();
    const auto fighter = player.get<grabbedObjectMeleeAttackSystem>();

    struct {
        float after;
        bool stays;
    } const cases[]{{0.1f, false}, {0.3f, false}, {1.2f, true}};  // in the hand, in flight, in the wall

    for (const auto& [after, stays] : cases) {
        SCOPED_TRACE(after);
        arms->checkMeleeWeaponToUse("Sword", false);
        play(1);
        ASSERT_TRUE(fighter->carryingObject && !fighter->objectThrown);
        EXPECT_LT(angleBetween(fighter->objectRotationPoint->localRotation(), rotation::identity), 1) << "it no longer turns";
        fighter->inputThrowOrReturnObject();
        play(after);
        arms->keepWeapon(0);
        EXPECT_NE(arms->getCurrentWeaponMeshByName("Sword")->transform.isSameOrBelow(&player.transform), stays);
    }
    arms->checkWeaponByNumber(0);
    play(2);
    EXPECT_TRUE(fighter->carryingObject && !fighter->objectThrown) << "it came back";
}

class bladesInPockets : public testScene {
protected:
    void SetUp() override {
        testScene::SetUp();
        build(R"([ { "name": "ground", "localPosition": [0, -0.5, 0], "boxCollider": { "size": [60, 1, 60] } }, { "name": "wall", "localPosition": [0, 2, 8], "boxCollider": { "size": [20, 6, 1] } },
            { "template": "input/actions" }, { "name": "player", "template": "playgroundPlayer" } ])");
        seconds(1);
    }

    void press(keyCode key, float time) { keys.tap(key), seconds(time); }

    void takeSword() {
        player().get<grabObjects>()->grabPhysicalObjectExternally(build(R"({ "template": "blades/sword" })"));
        seconds(1);
    }

    static sceneObject& player() { return *world().find("player/body"); }

    void expectOnlyFirearm() {
        EXPECT_FALSE(player().get<grabbedObjectMeleeAttackSystem>()->carryingObject);
        EXPECT_TRUE(player().get<playerWeaponsManager>()->isUsingWeapons());
    }

    scriptedInput keys;
};

TEST_F(bladesInPockets, whoAsksForAFirearmAsHeThrowsHasItOnceTheBladeHasLanded) {
    takeSword();
    press(keyCode::R, 0.4f);
    press(keyCode::Alpha1, 2);
    expectOnlyFirearm();
}

TEST_F(bladesInPockets, aFirearmTakesTheirPlaceAlsoAfterFists) {
    takeSword();
    press(keyCode::G, 0.5f);
    for (int i = 0; i < 2; ++i) press(keyCode::F4, 0.5f);
    press(keyCode::G, 1);
    if (!player().get<grabbedObjectMeleeAttackSystem>()->carryingObject) press(keyCode::Alpha4, 1);
    press(keyCode::Alpha1, 2);
    expectOnlyFirearm();
}

TEST_F(bladesInPockets, arePutAwayForFists) {
    takeSword();
    press(keyCode::F4, 0.5f);
    EXPECT_FALSE(player().get<grabbedObjectMeleeAttackSystem>()->carryingObject);
    EXPECT_TRUE(player().get<closeCombatSystem>()->currentPlayerMode);
}

TEST_F(bladesInPockets, stayInTheHandAlsoIfTakingOneUpChangesToThem) {
    world().first<inventoryManager>()->changeToMeleeWeaponsModeWhenPickingMeleeWeapon = true;
    takeSword();
    EXPECT_TRUE(player().get<grabbedObjectMeleeAttackSystem>()->carryingObject);
}

TEST_F(bladesInPockets, staySheathedWhileEmptyHandsStrikeAndInTheHandWhenNothingIsToBeTaken) {
    takeSword();
    keys.press(keyCode::E);
    seconds(0.5f);
    keys.release(keyCode::E);
    seconds(0.5f);
    EXPECT_TRUE(player().get<grabbedObjectMeleeAttackSystem>()->carryingObject);
    press(keyCode::G, 1);
    keys.press(keyCode::Mouse0);
    frames(2);
    EXPECT_TRUE(player().get<closeCombatSystem>()->combatPlaying);
    keys.release(keyCode::Mouse0);
    seconds(1);
    press(keyCode::Alpha1, 2);
    press(keyCode::Mouse0, 0.5f);
    expectOnlyFirearm();
}

TEST_F(bladesInPockets, aShieldAloneIsDrawnAndPutAwayWithTheHandThatHeldNothing) {
    const auto arms = player().get<meleeWeaponsGrabbedManager>();
    const auto fighter = player().get<grabbedObjectMeleeAttackSystem>();
    arms->equipShield("Shield");
    seconds(0.5f);
    for (const bool isUp : {true, false, true, false}) {
        EXPECT_EQ(fighter->shieldActive, isUp);
        EXPECT_EQ(fighter->carryingObject, isUp);
        EXPECT_TRUE(fighter->currentShieldSceneObject->isActive());
        arms->toggleDrawOrSheatheShield("Shield");
        seconds(0.5f);
    }
}

/// It hung on what it had been thrown into, and went wherever that went.
TEST_F(bladesInPockets, oneThatAnotherReplacesLiesThereLikeAnyThing) {
    const auto crate = build(R"({ "localPosition": [0, 1.5, 6], "boxCollider": { "size": [3, 3, 1] }, "rigidBody": { "mass": 50 } })");
    takeSword();
    const auto first = player().get<grabObjects>()->getGrabbedObject();
    press(keyCode::R, 1.5f);
    press(keyCode::G, 1);
    takeSword();
    EXPECT_FALSE(first->get<grabPhysicalObjectMeleeAttackSystem>()->objectThrown) << "it would have to fly to his hand first";
    crate->transform.move({9, 0, 0}), seconds(0.5f);
    EXPECT_LT(distance(first->transform.position(), player().transform.position()), 2);
}

/// A swimmer's back lies before his eyes.
TEST_F(bladesInPockets, arePutAwayOutOfTheirOwnersSight) {
    const auto arms = player().get<meleeWeaponsGrabbedManager>();
    const auto fighter = player().get<grabbedObjectMeleeAttackSystem>();
    const auto areSeen = [&] {
        const bool isSeen = arms->getCurrentWeaponMeshByName("Sword")->isActiveInScene();
        EXPECT_EQ(fighter->currentShieldSceneObject->isActiveInScene(), isSeen);
        return isSeen;
    };
    takeSword();
    press(keyCode::G, 1);
    arms->equipShield("Shield");
    EXPECT_TRUE(areSeen());
    press(keyCode::V, 1.5f);
    EXPECT_FALSE(areSeen());
    press(keyCode::G, 1);
    EXPECT_TRUE(fighter->currentShieldSceneObject->isActiveInScene()) << "on his arm";
    press(keyCode::G, 1);
    EXPECT_FALSE(areSeen());
    press(keyCode::V, 1.5f);
    EXPECT_TRUE(areSeen());
}
